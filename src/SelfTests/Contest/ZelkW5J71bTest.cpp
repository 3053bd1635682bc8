/*
 * Plays a made-up Saturday evening to the events window, offline, and checks what a player would
 * see. Steps builds a season, feeds it a task board, the evening's activities and the daily counts
 * as if a server had answered, and then runs Today, Grid, Join and SwitchOff. They share one
 * window and one season: each leaves the tab, the selection or the queue as the next one expects
 * it, and SwitchOff comes last because it ends the season. Answers are injected under the id of a
 * request, so the request has to go out before its answer is built.
 */
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Season/TalvorTaskMessages.h"
#include "SelfTests/Contest/MadeUpSeason.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5QueueCard.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Contains;
using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorTasks;
using UI::ZelkW5EventsWin;
namespace TalvorMessages = Protocol::Game::TalvorMessages;
namespace TaskMessages = Protocol::Game::TalvorTaskMessages;

/// The events window on a Saturday evening: its cards, the week's battles, the queue, and the legacy window without a season.
class ZelkW5J71bTest final : public Scenario {
    Routine Steps() override;
    Routine Today();
    void CheckDetail();
    Routine Grid();
    Routine Join();
    Routine SwitchOff();

    // Steps gives up early if the instance or its Center is null, so the other routines
    // dereference both without asking again.
    static ZelkW5EventsWin& Window() { return *UI::ZelkW5TalvorUi::Instance->Center; }
    static std::string Tell(std::string_view key);    // "its state / its button / how often today"
    // Null until Steps makes it. It is a member and not a local of Steps because Join and
    // SwitchOff go on feeding the same season.
    std::unique_ptr<MadeUpSeason> _season;
};

namespace {

// Day of the month for MadeUpSeason::At; it has to agree with DayKey 20261121 in Steps. Saturday +
// 2 is the Monday on which the arena plays next and the week ends.
constexpr int32_t Saturday = 21;
// The card keys follow these numbers: r1, r2 and r3 are the cards of the three kinds, while keys
// such as o142 carry the activity ids of the daily counts.
constexpr uint16_t BattleKind = 1, ArenaKind = 2, Hell = 3;
// Goes into the battlefield's row and is looked for again, written as money, in the question that
// Join reads.
constexpr int64_t TicketPrice = 2500;

// The level 42 is written a second time in Steps, where the season is made; change both together.
const Scenario::Entry<ZelkW5J71bTest>
    w5J71bTest({.Switch = "-zelkW5J71bTest",
                .Tag = "[W5-J71b]",
                .Kind = ScenarioKind::Offline,
                .World = {.Place = {454, 763}, .Level = 42, .Crid = 0x7EEC7101, .Detail = "çevrimdışı J71b testi"},
                .Form = ReportForm::Lines,
                .Files = "j71b_",
                .Folder = "j71b_ekran",
                .CountsGlyphs = true});

/// It is 19:47:56, and the battlefield opens at 20:00.
Protocol::Game::TalvorEventsInfo Evening()
{
    // 12 minutes and 4 seconds are 724 s, and 20:00 less 724 s is 19:47:56. The card and the
    // detail are expected to say 12:04 and the footer 19:47, so those checks move with this
    // number.
    constexpr int64_t untilEight = 12 * 60 + 4;
    const int64_t eight = MadeUpSeason::At(Saturday, 20);
    Protocol::Game::TalvorEventsInfo info{.ServerNowUnix = eight - untilEight};
    // Three different cases for the cards: a battlefield with a countdown, an arena that plays on
    // Monday and can't be pressed yet, and an activity that is open without a start or an end.
    info.Activities = {{BattleKind, 1, 30, 0, 1, eight, eight + 20 * 60, 590411, TicketPrice, 37},
                       {ArenaKind, 2, 40, 0, 0, MadeUpSeason::At(Saturday + 2, 20), MadeUpSeason::At(Saturday + 2, 21)},
                       {Hell, 3, 30, 0, 2}};
    // Days count from Sunday here, while the window counts its columns from Monday: Saturday is
    // day 6 in this calendar but column 5 in CheckDetail and Grid. Times are minutes since
    // midnight, so 20 * 60 is 20:00, and the last number is the length in minutes.
    for (uint8_t day = 0; day < 7; day++) {
        info.Calendar.push_back({day, 20 * 60, BattleKind, 20});
        info.Calendar.push_back({day, 22 * 60, BattleKind, 20});
        // At the weekend the arena plays at 14:00, which is over by 19:47 and gives the strip its
        // past chip «14–15». On weekdays it starts at 20:00 together with the battlefield, which
        // gives the grid two blocks that overlap.
        info.Calendar.push_back({day, uint16_t(day == 0 || day == 6 ? 14 * 60 : 20 * 60), ArenaKind, 60});
    }
    return info;
}

std::string Up(const std::string& text) { return UI::ZelkW5Ui::Up(text); }

}

std::string ZelkW5J71bTest::Tell(std::string_view key)
{
    const auto* const card = Window().CardByKey(key);
    // An unknown key gives a readable word instead of a null access, so the comparison fails and
    // its message shows why.
    if (!card)
        return "yok";
    // The count is added only while its box is active. For r1 two parts are expected, which also
    // proves that no count shows there; o142 has three and ends in BUGÜN 1.
    const bool counted = card->countR->MyNode().Active();
    return card->chip->Text() + " / " + card->button->label->Text() + (counted ? " / " + card->count->Text() : "");
}

Routine ZelkW5J71bTest::Steps()
{
    if (!UI::ZelkW5TalvorUi::Instance || !UI::ZelkW5TalvorUi::Instance->Center || !Activity::ZelkActivity::Table())
        co_return Fail("J71b Etkinlikler penceresi kuruldu");
    _season = std::make_unique<MadeUpSeason>(*this, 42);
    // The clock gives one value for good, because the checks compare the countdown with 12:04
    // after waits that add up to more than a second.
    _season->Events.Clock = [] { return 10.0f; };
    // A local of this routine to which ZelkTalvorTasks::Current points from outside, so the
    // pointer has to be put back before the routine ends.
    ZelkTalvorTasks tasks(_season->Link);
    // The board is requested by hand below, and no request of the object's own should come between
    // that and the LastRequestId which the answer copies.
    tasks.AutoProbe = false;
    undo.Set(ZelkTalvorTasks::Current, &tasks);
    tasks.RequestBoard();
    // The board speaks of the same moment as Evening. The day ends at midnight before Sunday the
    // 22nd, as it does for the counts below, and the week at midnight before Monday the 23rd.
    tasks.Inject(TaskMessages::Board(0, tasks.LastRequestId(), 0,
                                     {.ServerNowUnix = Evening().ServerNowUnix,
                                      .DayKey = 20261121,
                                      .WeekKey = 202647,
                                      .DayEndUnix = MadeUpSeason::At(Saturday + 1, 0),
                                      .WeekEndUnix = MadeUpSeason::At(Saturday + 2, 0)}));
    _season->Tell(Evening());
    // Each entry is an activity's id, how often it was done today and the most allowed. A limit of
    // 3 reads BUGÜN 0/3 on o112, -1 shows no limit, as on o142, and -2 marks an activity whose
    // entries are counted by dungeon.
    const std::vector<Protocol::Game::TalvorActivityCount> counts{{105, 0, 1}, {106, 0, 100}, {111, 1, -2}, {112, 0, 3},
                                                                  {118, 0, 3}, {121, 0, 2},   {137, 0, 10}, {142, 1, -1}};
    // Comes after the evening has been told, since the answer takes the id of the last request the
    // events have made by then.
    _season->Events.Inject(
        TalvorMessages::ActivityCounts(0, _season->Events.LastRequestId(), MadeUpSeason::At(Saturday + 1, 0), counts));
    co_await Frames(3);
    Check(Activity::ZelkActivity::Table()->Count() > 0,
          Format("ActivityInfo tablosu: {0} satır", Activity::ZelkActivity::Table()->Count()));
    Check(_season->Events.Enabled() && _season->Events.Counts.size() == counts.size(),
          Format("14910 + 14914 ({0} sayaç)", _season->Events.Counts.size()));
    Check(UI::ZelkW5TalvorUi::Instance->Visible, "Talvor açık → yeni öğeler görünür");
    co_await Today();
    co_await Grid();
    co_await Join();
    co_await SwitchOff();
    undo.Undo();    // the season ends before what it is made of
}

// Leaves the window open on its first tab with r1 selected, and Grid and Join build on that.
Routine ZelkW5J71bTest::Today()
{
    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(1);
    Check(Window().IsShown() && Window().Tab == ZelkW5EventsWin::TabToday, "radar «Etkinlik» → modern Etkinlikler, «Bugün»");
    std::vector<std::string> order, blank, names;
    // The art is asked of each active card, but order and names only of the first six, so a change
    // further down doesn't fail those two checks. A name that can't be seen is noted as a dash and
    // fails the comparison even if its text is right.
    for (const auto& card : Window().Cards)
        if (card.rect->MyNode().Active()) {
            if (order.size() < 6) {
                order.push_back(card.key);
                names.push_back(Judges::IsSeen(*card.name) ? card.name->ShownText() : "—");
            }
            if (!card.art->Sprite())
                blank.push_back(card.name->Text());
        }
    Check(blank.empty(), "her kartın resmi var" + Judges::Named(blank));
    Check(order == std::vector<std::string>{"r1", "r3", "veldran", "kusatma", "o142", "r2"},
          "maketin kart sırası: " + Base::Join(order, ", "));
    Check(names
              == std::vector<std::string>{"KRALİYET SAVAŞ ALANI", "CEHENNEM ARENASI", "VELDRAN SAHNESİ", "KUŞATMA", "EJDER AVI",
                                          "KAPLAN VS EJDERHA"},
          "kart adları: " + Base::Join(names, ", "));
    const std::tuple<std::string_view, const char*, std::string> cards[] = {
        {"r1", "Savaş Alanı",
         Up(UI::ZelkW5EventsModel::T("PILL_QUEUE_IN", "12:04")) + " / " + Up(UI::ZelkUiText::T("W5.TALVOR.ETK.JOIN"))},
        {"o142", "Boss Avı", "23:00 / " + Up(UI::ZelkW5EventsModel::T("BTN_REMIND")) + " / BUGÜN 1"}};
    for (const auto& [key, name, wanted] : cards)
        Check(Tell(key) == wanted, Format("{0}: «{1}»", name, Tell(key)));
    const auto* const arena = Window().CardOf(ArenaKind);
    Check(arena && Tell("r2").starts_with("Pzt 20:00") && !arena->button->button->Interactable(),
          "Kaplan vs Ejderha: «" + Tell("r2") + "» kapalı");
    // For these three only the state at the start of the text is compared; what their buttons say
    // is left open.
    const std::pair<std::string_view, std::string> states[] = {{"veldran", Up(UI::ZelkW5EventsModel::T("PILL_REG"))},
                                                               {"kusatma", Up(UI::ZelkW5EventsModel::T("PILL_PREP", "21:00"))},
                                                               {"r3", Up(UI::ZelkW5EventsModel::T("PILL_OPEN"))}};
    Check(std::ranges::all_of(states, [](const auto& state) { return Tell(state.first).starts_with(state.second); }),
          "Veldran «KAYIT AÇIK», Kuşatma «HAZIRLIK 21:00», Cehennem «AÇIK»");
    // Nothing has been selected so far, so this also proves that the window opens with r1 selected
    // by itself. It has to run before the selections below.
    CheckDetail();
    co_await Shot("01_bugun");
    Window().Select("o142");
    co_await Seconds(0.4);
    Check(Contains(Base::Join(Window().DetFacts(), " | "), "bugün 1"),
          Format("Boss Avı ayrıntısı: {0}; ödül {1}; oturum {2}", Base::Join(Window().DetFacts(), " | "),
                 Window().DetRewards().size(), Base::Join(Window().DetSessions(), ", ")));
    co_await Shot("03_boss");
    Check(Tell("o112").ends_with("BUGÜN 0/3"), "Şeytan Kulesi «" + Tell("o112") + "»");
    Window().Select("o112");
    Window().Cards.front().rect->MyNode().FindAbove<Engine::Ui::ScrollView>()->SetVerticalPosition(0.55f);
    co_await Seconds(0.4);
    co_await Shot("04_asagi");
    // Back to where the first cards are, because Join will click the button of r1.
    Window().Cards.front().rect->MyNode().FindAbove<Engine::Ui::ScrollView>()->SetVerticalPosition(1);
    Window().Select("r1");
}

void ZelkW5J71bTest::CheckDetail()
{
    // The two sessions expected here are the battlefield's 20:00 and 22:00 from the calendar.
    const auto facts = Window().DetFacts(), sessions = Window().DetSessions(), rewards = Window().DetRewards();
    Check(Window().SelectedKey == "r1" && Window().DetCountdown().ends_with("12:04") && facts.size() == 6 && sessions.size() == 2
              && rewards.size() == 3,
          Format("ayrıntı: «{0}», «{1}», {2} kural, {3} oturum, ödüller {4}", Window().DetTitle(), Window().DetCountdown(),
                 facts.size(), sessions.size(), Base::Join(rewards, ", ")));
    Check(Window().NextPill() == UI::ZelkW5EventsModel::T("SHORT_BATTLEFIELD"), "başlık hapı «" + Window().NextPill() + "»");
    Check(Window().Footer().starts_with("Cumartesi 19:47") && Window().TabShown(ZelkW5EventsWin::TabTasks)
              && Window().TabShown(ZelkW5EventsWin::TabNews),
          "sekmeler + saat «" + Window().Footer() + "»");
    // A second chip marked as next would lengthen the string and fail the comparison with «5:20:00
    // », whose closing space comes from the format. Past chips are gathered for Saturday alone,
    // day 5.
    std::string next, past;
    for (const auto& chip : Window().StripChips)
        if (chip.Next)
            next += Format("{0}:{1} ", chip.Day, chip.Text);
        else if (chip.Past && chip.Day == 5)
            past += chip.Text;
    // The mark is recognised by structure, a box named C with a child named Sec, and exactly one
    // may exist.
    const auto isMarked = [](const auto& box) { return box->MyNode().Name == "C" && box->MyNode().FindChild("Sec"); };
    const auto marks = std::ranges::count_if(Window().MyNode().All<Engine::Ui::Box>(), isMarked);
    Check(next == "5:20:00 " && marks == 1 && Contains(past, "14–15"),
          Format("Bu hafta: sıradaki Cmt 20:00, Cmt 14–15 soluk ({0} çip)", Window().StripChips.size()));
}

Routine ZelkW5J71bTest::Grid()
{
    constexpr int32_t saturdayColumn = 5;
    Window().ShowTab(ZelkW5EventsWin::TabBattle);
    co_await Seconds(0.4);
    const auto& blocks = Window().GridBlocks;
    const auto next = std::ranges::find_if(blocks, &ZelkW5EventsWin::GridBlock::Next);
    // The count is tested before next is dereferenced; with no marked block, next would be the end
    // of the list.
    Check(Window().GridCells == 7 && std::ranges::count_if(blocks, &ZelkW5EventsWin::GridBlock::Next) == 1
              && next->Day == saturdayColumn && Contains(next->Text, "20:00"),
          Format("ızgara: {0} blok, sıradaki Cmt 20:00", Window().GridMarked()));
    // Two lanes on a block mean that it stands beside another. On Monday, column 0, the battle of
    // 20:00 to 20:20 meets the arena of 20:00 to 21:00. On Saturday the 22:00 battle has the
    // province block beside it, which Evening's calendar doesn't list.
    const auto isBeside = [&](int32_t day, const std::string& start) {
        return std::ranges::any_of(blocks, [&](const auto& block) {
            return block.Day == day && block.Lanes == 2 && SeasonStage::Plain(block.Text).starts_with(start);
        });
    };
    Check(isBeside(0, "20:00") && isBeside(saturdayColumn, UI::ZelkW5EventsModel::T("CITY_PROVINCE")),
          "çakışanlar yan yana (Pzt 20:00 ∥ 20–21, Cmt Eyalet ∥ 22:00)");
    Check(Window().NowLineY > 0 && Window().BattleNext().starts_with(Up(UI::ZelkUiText::T("W5.TALVOR.ETK.NAME_ID_1"))),
          Format("ŞİMDİ çizgisi {0:0}, sıradaki «{1}»", Window().NowLineY, Window().BattleNext()));
    co_await Shot("02_haftalik");
    co_await Hands::Click("Bildirimler");
    co_await Seconds(0.3);
    Check(bool(Eyes::Find("BildirimListesi")), "«Bildirimleri ayarla» listesi");
    co_await Shot("06_bildirim");
    co_await Hands::Click("Bildirimler");
    // Join looks for the battlefield's card and clicks it, so the tab with the cards has to be
    // back.
    Window().ShowTab(ZelkW5EventsWin::TabToday);
    co_await Frames(2);
}

Routine ZelkW5J71bTest::Join()
{
    auto& events = _season->Events;
    const auto* const battle = Window().CardOf(BattleKind);
    if (!battle)
        co_return Fail("savaş alanı kartı yok");
    co_await Hands::Click(battle->button);
    co_await Frames(2);
    // The first press may only ask: PendingJoin stays 0 until the price is agreed to. The price is
    // trimmed so that spaces around it can't hide it in the question.
    Check(events.PendingJoin == 0
              && Contains(SeasonStage::Plain(Judges::Asked()),
                          std::string(Base::Trim(UI::ZelkW5ItemTip::Money(TicketPrice).Shown()))),
          "biletsiz giriş → J62 onayı (NPC fiyatı)");
    if (!UI::ZelkW5Modal::IsOpen())
        co_return;
    co_await Hands::Click(UI::ZelkW5Modal::Current->ok);
    co_await Frames(2);
    Check(events.PendingJoin == BattleKind, "onay → 19910 {2}");
    // By now the last request is the join sent by the click on ok, so the made-up answer carries
    // its id.
    events.Inject(TalvorMessages::QueueState(0, events.LastRequestId(),
                                             {.Activity = BattleKind, .State = 1, .JoinedUnix = events.ServerNow()}));
    co_await Seconds(0.4);
    Check(Tell("r1").starts_with(Up(UI::ZelkW5EventsModel::T("PILL_MINE")))
              && Contains(Tell("r1"), Up(UI::ZelkUiText::T("W5.TALVOR.ETK.LEAVE")))
              && UI::ZelkW5TalvorUi::Instance->Card->LeaveShown(),
          "kuyrukta: «" + Tell("r1") + "», kuyruk kartı");
    co_await Shot("05_kuyrukta");
    events.Leave();
    // Leave has to be called first, as its request gives the id used here. An empty queue state
    // stands for being in no queue.
    events.Inject(TalvorMessages::QueueState(0, events.LastRequestId(), {}));
    co_await Seconds(0.3);
    Check(!events.InQueue(), "kuyruktan çıkıldı");
    // SwitchOff expects this window to be shut after the radar button is pressed, so it mustn't
    // still be open from here.
    Window().Hide();
}

Routine ZelkW5J71bTest::SwitchOff()
{
    // Clears just the pointer; the object lives on in Steps until that routine ends.
    ZelkTalvorTasks::Current = nullptr;
    _season->SwitchOff();
    co_await Frames(2);
    Check(!UI::ZelkW5TalvorUi::Instance->Visible, "14910 {1} → Talvor kapalı, modern pencere görünmez");
    co_await Hands::Click("Dugme_Etkinlik");
    co_await Seconds(0.8);
    // Both halves matter: the same button must leave the modern window shut and open the old one.
    Check(!Window().IsShown() && client->ui->Activity->Open(), "radar «Etkinlik» → ESKİ etkinlik penceresi (aynen)");
    co_await Shot("07_kapali");
    client->ui->Activity->Toggle();
}

}
