/*
 * Plays the guild's tasks offline, with the scenario itself in the server's place. _info is the
 * state such a server would hold: a step clicks or moves the clock, edits _info as the server
 * would, and sends it to the module through Put, Reply or AnswerIfAsked, then compares the panel,
 * the card and the notices. The modules live on a SeasonStage whose clock can be set, so day and
 * week turn without waiting. The steps form one story in a fixed order, each starting from the
 * state, the clock and the window that the one before left behind.
 */
#include "Features/Season/TalvorCorpsData.h"
#include "Features/Season/TalvorCorpsRules.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/Social/ZelkGuild.h"
#include "Protocol/Game/Season/TalvorMessages.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Records.h"
#include "SelfTests/Season/DemoGuild.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Social/ZelkW5CorpsCard.h"
#include "UI/Social/ZelkW5CorpsTasksPanel.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::TalvorTierState;
using Talvor::ZelkTalvorCorps;
using UI::ZelkW5Pieces::TextOf;
namespace TaskTexts = UI::TalvorTaskTexts;

/// The guild's tasks: the board, the tiers of the week, the turns of day and week, and leaving the guild.
class ZelkW5J66Test final : public Scenario {
    Routine Steps() override;
    Routine Closed();
    Routine Board();
    Routine Take();
    Routine WhileClosed();
    Routine Deliver();
    Routine Renew();
    Routine AsMember();
    Routine NewDay();
    Routine NewWeek();
    Routine LeaveGuild();
    Routine Recover();

    void Join(std::optional<uint16_t> rank);
    Routine Put(uint16_t result = 0, uint16_t req = 0, uint16_t arg = 0);    // the state as it is now
    // Answers the newest request, so something must have been sent before. arg repeats what the
    // request was about: the slot for a take or delivery, the tier for a claim, 0 for a refresh.
    Routine Reply(uint16_t arg, uint16_t result = 0) { return Put(result, _module->Sent.back().Id, arg); }
    void AnswerIfAsked() const;
    // Slots count from 1 and the board from 0, so Slot(3) is Board[2]. This relies on the board
    // being kept in slot order, and at() throws while NewDay has the board emptied.
    TalvorCorpsSlotInfo& Slot(uint8_t slot) { return _info.Board.at(size_t(slot) - 1); }
    void SetOwnShare(uint32_t points);
    Ref<UI::ZelkW5CorpsSlotRow> Row(uint8_t slot) const { return _panel->Row(slot); }
    int32_t Sent(uint16_t op) const { return SeasonStage::Sent(*_module, op); }
    bool Said(const std::string& text) const { return SeasonStage::Has(_season->Shown, text); }

    // Declared before _guild, so it is destroyed after it: the guild was built on the stage's
    // link. _module and _tasks only point to what was put on the stage.
    std::unique_ptr<SeasonStage> _stage;
    std::unique_ptr<Social::ZelkGuild> _guild;
    ZelkTalvorCorps* _module = nullptr;
    Talvor::ZelkTalvorTasks* _tasks = nullptr;
    TalvorCorpsInfo _info;    // what the server would say
    Ref<UI::ZelkW5GuildUi> _ui;
    Ref<UI::ZelkW5TalvorUi> _season;
    Ref<UI::ZelkW5CorpsTasksPanel> _panel;
};

namespace {

constexpr uint32_t LeaderGid = 900541;
// The day ends 15000 seconds after Evening, and the week exactly 86400 seconds after that. One
// more day therefore fits into the week, which lets NewDay turn the day alone before NewWeek turns
// both.
constexpr int64_t Evening = 1795279800, EndOfDay = 1795294800, EndOfWeek = 1795381200;
constexpr uint32_t ThisWeek = 202647;
// The checks pick members by index: 0 is the player, 1 took slot 2 and leads the contributions, 2
// delivered slot 5. Changing the order breaks them.
constexpr DemoGuild::Member Guildmates[] = {{LeaderGid, "Çağrı", DemoGuild::Leader, 9, 40},
                                            {900542, "Şükrüye", DemoGuild::Vice, 2, 37},
                                            {900543, "Öykü", DemoGuild::Common, 12, 33},
                                            {900545, "Işık", DemoGuild::Common, 9, 31},
                                            {900544, "Mert", DemoGuild::Common, 5, 35}};
constexpr uint16_t AnyQuest = 0xFFFF, QuestsOfARing = 3;
using SlotState = uint8_t;
constexpr SlotState Free = TalvorCorpsSlotState::Free, Accepted = TalvorCorpsSlotState::Taken, Done = TalvorCorpsSlotState::Done,
                    Delivered = TalvorCorpsSlotState::Delivered;

const Scenario::Entry<ZelkW5J66Test> w5J66Test({.Switch = "-zelkW5J66Test",
                                                .Tag = "[W5-J66]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = Guildmates[0].Name,
                                                          .Crid = 2129421825,
                                                          .GlobalId = LeaderGid,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J66 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j66_",
                                                .Folder = "j66_ekran",
                                                .CountsGlyphs = true});

// For a text built with an empty last argument: trimming leaves its fixed beginning, which can be
// compared without knowing what follows. A pattern like "X: {0}" gives "X:".
std::string Lead(const std::string& text) { return std::string(Base::Trim(text)); }

/// The board has a finished task of one's own first, then others' and free ones. Their ids are those of the client's table.
TalvorCorpsInfo FirstState()
{
    TalvorCorpsInfo info;
    info.ServerNowUnix = Evening;
    info.CorpsId = DemoGuild::Id;
    info.WeekKey = ThisWeek;
    info.DayKey = 20261121;
    info.WeekEndUnix = EndOfWeek;
    info.DayEndUnix = EndOfDay;
    // 640 points lie between the goals 300 and 900, so only tier 1 is reached, which is bit 1 in
    // Reached. The own contribution of 12 is below the minimum of 30, so even that tier cannot be
    // claimed yet. One of the two takes of the day is used, which leaves room for exactly one in
    // Take.
    info.Points = 640;
    info.Reached = 1;
    info.MyContribution = 12;
    info.MinContribution = 30;
    info.MyTakenToday = 1;
    info.PerMember = 2;
    info.CanRefresh = true;
    info.Tiers = {{1, 300}, {2, 900}, {3, 2000}};
    // After the quest come target, progress, taker and state: slot 7 stands at 35 of 120. Slots 3,
    // 4, 6 and 8 are free, which gives the 4 of 8 that Board expects. The rows must stay in slot
    // order for Slot().
    info.Board = {{1, 202, TalvorEventCode::MonsterKill, AnyQuest, 80, 80, LeaderGid, Done},
                  {2, 205, TalvorEventCode::QuestDone, QuestsOfARing, 5, 2, 900542, Accepted},
                  {3, 203, TalvorEventCode::Gather, AnyQuest, 10, 0, 0, Free},
                  {4, 206, TalvorEventCode::BgJoin, AnyQuest, 1, 0, 0, Free},
                  {5, 210, TalvorEventCode::OnlineMinutes, AnyQuest, 60, 60, 900543, Delivered},
                  {6, 201, TalvorEventCode::MonsterKill, AnyQuest, 200, 0, 0, Free},
                  {7, 201, TalvorEventCode::MonsterKill, AnyQuest, 120, 35, 900544, Accepted},
                  {8, 208, TalvorEventCode::DungeonClear, AnyQuest, 1, 0, 0, Free}};
    info.Top = {
        {900542, 210, "Şükrüye"}, {900544, 160, "Mert"}, {900543, 120, "Öykü"}, {900545, 105, "Işık"}, {LeaderGid, 12, "Çağrı"}};
    return info;
}

}

// An empty rank tells the link that the player is in no guild. _guild was built on the same link,
// and the module asks _guild, so one call changes both the window and the module; callers give it
// some frames.
void ZelkW5J66Test::Join(std::optional<uint16_t> rank) { DemoGuild::Tell(_stage->Link, rank, Guildmates); }

// The message goes in at once, when the function is called; only the two frames for the redraw are
// left to await. Without arguments it is a state that nobody asked for, with request number 0.
Routine ZelkW5J66Test::Put(uint16_t result, uint16_t req, uint16_t arg)
{
    _module->Inject(TalvorCorpsMessages::Info(result, req, arg, _info));
    return Frames(2);
}

void ZelkW5J66Test::AnswerIfAsked() const
{
    // Does nothing unless a request for the state is open, so it can be called where a step may or
    // may not have caused one. It does not wait; the caller adds the frames.
    if (_module->Loading())
        _module->Inject(TalvorCorpsMessages::Info(0, _module->LastRequestId(), 0, _info));
}

void ZelkW5J66Test::SetOwnShare(uint32_t points)
{
    // The own share stands in two places, and both must agree. The player has to be in Top, since
    // the result of find is used untested. With 140 the player moves up to third, behind 210 and
    // 160; with 32 the last place stays.
    _info.MyContribution = points;
    std::ranges::find(_info.Top, LeaderGid, &TalvorCorpsContributor::Role)->Points = points;
    std::ranges::stable_sort(_info.Top, std::greater(), &TalvorCorpsContributor::Points);
}

Routine ZelkW5J66Test::Steps()
{
    co_await Await([] { return UI::ZelkW5GuildUi::Instance && UI::ZelkW5TalvorUi::Instance; }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5GuildUi::Instance;
    _season = UI::ZelkW5TalvorUi::Instance;
    Check(_ui && _ui->TasksPanel && _season && _season->CorpsCard,
          "J66 arayüzü kuruldu (lonca penceresi «Görevler» sayfası, Veldran Görevleri kartı)");
    // The condition is tested again because the lines below go through these pointers, and a
    // failed check alone does not leave the routine.
    if (!_ui || !_ui->TasksPanel || !_season || !_season->CorpsCard)
        co_return;
    _panel = _ui->TasksPanel;
    _stage = std::make_unique<SeasonStage>(
        *this, SeasonStage::Player{.GlobalId = LeaderGid, .Name = std::string(Guildmates[0].Name), .Level = 40});
    _guild = std::make_unique<Social::ZelkGuild>(_stage->Link);
    // The window now reads the guild made here and not the game's own. It gets a bare pointer,
    // while _guild stays the owner.
    undo.Set(_ui, &UI::ZelkW5GuildUi::Override, _guild.get());
    _module = &_stage->Put<ZelkTalvorCorps>();
    // Asks _guild anew on every call, so that the module sees a rank changed by Join without being
    // told separately.
    _module->GuildState = [this]() -> ZelkTalvorCorps::Membership {
        return {_guild->InGuild(), _guild->CorpsId, _guild->RankLevel()};
    };
    _tasks = &_stage->Put<Talvor::ZelkTalvorTasks>();
    // Runs beside the steps from here on. Both modules are on the stage by then, and the frames
    // and seconds awaited below give them time to work.
    Run(_stage->KeepTicking());
    co_await Closed();
    co_await Board();
    co_await Take();
    co_await WhileClosed();
    co_await Deliver();
    co_await Renew();
    co_await AsMember();
    co_await NewDay();
    co_await NewWeek();
    co_await LeaveGuild();
    co_await Recover();
}

Routine ZelkW5J66Test::Closed()
{
    const auto card = _season->CorpsCard;
    Join(DemoGuild::Leader);
    co_await Frames(2);
    // The refusal carries the number of the request just made, so that it counts as its answer. It
    // switches the feature off, and the guild window has to go on working without the tab.
    _module->RequestInfo();
    _module->Inject(TalvorCorpsMessages::Bare(TalvorCorpsResult::Unavailable, _module->LastRequestId(), 0));
    if (!_ui->Shown())
        _ui->Toggle();
    co_await Seconds(0.7);
    Check(!_module->Enabled() && _ui->Shown() && !_ui->TasksTabShown() && !_ui->TasksTab(),
          "14940 {1} → «Görevler» sekmesi yok, lonca penceresi eskisi gibi");
    Check(!card->Shown() && card->Height() == 0, "Veldran Görevleri kartı yok");
    co_await Shot("00_kapali");
    _ui->Toggle();
    co_await Seconds(0.5);

    Join({});
    co_await Frames(2);
    // These are taken before the key action, as the check wants exactly one more refusal and a
    // notice told after this point.
    const int32_t refusals = UI::ZelkW5GuildUi::NoGuildRefusals;
    const size_t sent = _module->Sent.size();
    const Records since(*this);
    _ui->Toggle();
    co_await Seconds(0.4);
    const auto* const told = since.ToldKey("9645:I.LONCA.PENCERE");
    Check(!_ui->Shown() && UI::ZelkW5GuildUi::NoGuildRefusals == refusals + 1 && told
              && told->Kind == UI::ZelkUiNotify::Kind::Modal,
          "loncasız: G → modal 9645 «Bir veldrana üye değilsin!», pencere açılmadı");
    // RequestInfo is called first in the chain, so the comparison of Sent covers it: without a
    // guild it must return false and send nothing.
    Check(!_module->RequestInfo() && _module->Sent.size() == sent && !_module->Shows() && !card->Shown(),
          "loncasız: 19913 sorulmaz, kart yok");
    co_await ShotWithNotices("01_loncasiz");
    // The modal is dismissed here, or it would still be open when the next step shows the window.
    UI::ZelkMsgBallUi::EscCancel();
    co_await Frames(1);
}

Routine ZelkW5J66Test::Board()
{
    _info = FirstState();
    Join(DemoGuild::Leader);
    co_await Frames(2);
    // Closed left the feature switched off. A successful answer has to bring it back, and the tab
    // with it.
    _module->RequestInfo();
    AnswerIfAsked();
    co_await Frames(1);
    _ui->Toggle();
    co_await Seconds(0.7);
    Check(_ui->Shown() && _ui->TasksTabShown(), "14940 {0} → dördüncü sekme «Görevler» göründü");
    _ui->ShowTasks();
    co_await Frames(1);
    // Checked before the answer is given: choosing the tab must ask for the state again even
    // though one is already there, because the own contribution may be out of date.
    Check(_module->Loading(), "sekme seçildi → durum yeniden soruldu (katkım taze)");
    AnswerIfAsked();
    co_await Frames(2);
    Check(_ui->TasksTab() && _panel->MyNode().Active() && _panel->GoalShown(), "«Görevler» seçildi: haftalık hedef + tahta");
    // 260 is what is missing to tier 2, 900 - 640, and the bar measures against the last goal: 640
    // / 2000 = 0.32.
    Check(_panel->PointsText().starts_with(UI::TalvorCorpsTexts::T("POINTS", "640", "2.000"))
              && Contains(_panel->PointsText(), "260") && std::abs(_panel->BarValue() - 0.32f) < 0.01f,
          Format("«{0}», çubuk %32 ({1:0.00})", _panel->PointsText(), _panel->BarValue()));
    Check(_panel->Tiers[0]->StateText() == UI::TalvorCorpsTexts::T("TIER_LOW")
              && _panel->Tiers[1]->StateText() == UI::TalvorCorpsTexts::T("TIER_LOCKED")
              && Contains(_panel->MyText(), UI::TalvorCorpsTexts::T("MY_MIN", 30)),
          "kademe 1 «" + _panel->Tiers[0]->StateText() + "»; «" + _panel->MyText() + "»");
    Check(_panel->WeekLeftText().starts_with(Lead(UI::TalvorCorpsTexts::T("WEEK_LEFT", "")))
              && _panel->DayLeftText().starts_with(Lead(UI::TalvorCorpsTexts::T("DAY_LEFT", ""))),
          "«" + _panel->WeekLeftText() + "», «" + _panel->DayLeftText() + "»");
    const auto rows = _panel->Rows();
    Check(rows.size() == 8 && rows[0]->Slot == 1, Format("8 yuva; benim bitmiş yuvam en üstte ({0})", rows.size()));

    const auto own = Row(1), other = Row(2), free = Row(3);
    Check(SeasonStage::Reads(own->ButtonText(), UI::TalvorCorpsTexts::T("DELIVER")) && own->ButtonOn()
              && TextOf(own->taker) == UI::TalvorCorpsTexts::T("TAKEN_ME")
              && SeasonStage::Reads(TextOf(own->title), "80 canavar avla"),
          "yuva 1: «" + TextOf(own->title) + "» «" + TextOf(own->taker) + "» «Teslim et»");
    Check(TextOf(other->taker) == UI::TalvorCorpsTexts::T("TAKEN_BY", Guildmates[1].Name) && !other->button->MyNode().ActiveSelf()
              && SeasonStage::Reads(TextOf(other->title), "5 halka görevi bitir"),
          "yuva 2: «" + TextOf(other->taker) + "», düğme yok");
    const auto* const task = Talvor::TalvorCorpsData::Task(free->TaskId);
    Check(SeasonStage::Reads(free->ButtonText(), UI::TalvorCorpsTexts::T("TAKE")) && free->ButtonOn() && task
              && Judges::IsSeen(*free->contrib) && TextOf(free->contrib) == UI::TalvorCorpsTexts::T("CONTRIB", task->contribution)
              && free->TipText == TaskTexts::T("D_4"),
          "yuva 3: «Al», «" + TextOf(free->contrib) + "», ipucu «" + Short(free->TipText) + "»");
    // Only the active cells count, as a row may hold more than it shows. Money and experience fill
    // the first two, so the first item of the reward is in cells[2].
    const auto cells = size_t(std::ranges::count_if(free->cells, [](const auto& cell) { return cell->MyNode().Active(); }));
    Check(cells == UI::ZelkW5RewardCell::Of(&task->reward).size() && cells == 3
              && free->cells[2]->ItemId == task->reward.items.at(0).id,
          "ödül hücreleri (corps_goals.json): para, deneyim, eşya");
    const auto cut = Judges::TextsIn(*_panel->Rect).Faults;
    Check(cut.empty(), "yazılar çizildi, kesilmedi" + Judges::Named(cut));
    const auto top = _panel->TopRows();
    Check(top.size() == 5 && top[0].starts_with(Format("1. {0}", Guildmates[1].Name)), "en çok katkı: " + Base::Join(top, " | "));
    Check(_panel->RefreshShown() && _panel->RefreshOn(), "lider: «Tahtayı yenile» etkin");
    // Only the finished slot 1 counts. Tier 1 is reached too, but with a contribution of 12 there
    // is nothing to claim.
    Check(_ui->TasksDot && _ui->TasksDot->Count == 1, "sekme noktası 1 (teslim)");
    Check(_panel->BoardSubText() == UI::TalvorCorpsTexts::T("BOARD_SUB", 1, 2, 4, 8), "«" + _panel->BoardSubText() + "»");
    co_await Shot("02_lider_dolu");
}

Routine ZelkW5J66Test::Take()
{
    const int32_t before = Sent(TalvorCorpsOp::Take);
    // Four clicks on three rows, all before an answer. The first blocks not just its own button
    // but the whole page, so neither the free slot 4 nor the finished slot 1 may send anything.
    Row(3)->ClickButton();
    Row(3)->ClickButton();
    Row(4)->ClickButton();
    Row(1)->ClickButton();
    co_await Frames(2);
    Check(Sent(TalvorCorpsOp::Take) == before + 1 && Sent(TalvorCorpsOp::Deliver) == 0, "dört tık → tek 19913 {2}");
    Check(SeasonStage::Reads(Row(3)->ButtonText(), UI::TalvorCorpsTexts::T("WAIT")) && !Row(3)->ButtonOn() && !Row(4)->ButtonOn()
              && !Row(1)->ButtonOn(),
          "«BEKLE…», diğer düğmeler pasif");
    Check(_ui->TasksDot->Count == 1, "istek sürerken nokta düşmez");
    co_await Shot("03_al_bekle");

    // What the server does on a take: the daily count goes from 1 to 2 and slot 3 gets a taker, so
    // the free slots drop from 4 to 3. It must be written into _info before Reply sends it.
    _info.MyTakenToday = 2;
    Slot(3).TakenBy = LeaderGid;
    Slot(3).State = Accepted;
    Slot(3).Progress = 3;
    co_await Reply(3);
    Check(_panel->ResultText() == UI::TalvorCorpsTexts::T("RES_OK_2")
              && TextOf(Row(3)->taker) == UI::TalvorCorpsTexts::T("TAKEN_ME")
              && TextOf(Row(3)->state) == TaskTexts::T("ST_PROGRESS")
              && _panel->BoardSubText() == UI::TalvorCorpsTexts::T("BOARD_SUB", 2, 2, 3, 8),
          "«" + _panel->ResultText() + "», «" + _panel->BoardSubText() + "»");
    co_await Shot("04_alindi");
    Check(!Row(4)->button->MyNode().ActiveSelf() && TextOf(Row(4)->state) == UI::TalvorCorpsTexts::T("ST_LIMIT"),
          "günlük sınır: «" + TextOf(Row(4)->state) + "»");
    // The button is already hidden, so the module is called directly to show that it keeps the
    // limit itself and does not lean on the page.
    _module->Take(4);
    co_await Frames(1);
    Check(Sent(TalvorCorpsOp::Take) == before + 1, "sınırda «Al» gönderilmez");
    co_await Shot("05_sinir");
    // 0 is the end of the list and 1 its start. The delivered slot 5 can only be judged as seen
    // after scrolling down and two frames for the layout; the list is scrolled back afterwards.
    _panel->ScrollBoard(0);
    co_await Frames(2);
    const auto cut = Judges::TextsIn(*_panel->Rect).Faults;
    Check(cut.empty() && Judges::IsSeen(*Row(5)->state) && Judges::IsSeen(*Row(5)->taker)
              && TextOf(Row(5)->state) == UI::TalvorCorpsTexts::T("DELIVERED")
              && TextOf(Row(5)->taker) == UI::TalvorCorpsTexts::T("TAKEN_BY", Guildmates[2].Name),
          "liste sonu: «" + TextOf(Row(5)->taker) + "»" + Judges::Named(cut));
    co_await Shot("05b_liste_sonu");
    _panel->ScrollBoard(1);
    // Closes the window, because the next step is about notices and the card while it is shut.
    _ui->Toggle();
    co_await Seconds(0.6);
}

Routine ZelkW5J66Test::WhileClosed()
{
    Slot(3).Progress = 9;
    co_await Put();
    // A progress message changes only one thing in the module. _info is brought to the same state
    // by hand right after it, since the full state sent below would otherwise set slot 3 back to 9
    // of 10.
    _module->Inject(TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::Slot, 3, Done, 10));
    Slot(3).Progress = 10;
    Slot(3).State = Done;
    _module->Inject(TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::TierReached, 2, 0, 905));
    _info.Points = 905;
    // 3 is the bits of tiers 1 and 2 together, as 905 points have passed both 300 and 900.
    _info.Reached = 3;
    Check(_module->Loading(), "kademe açıldı → katkım için durum soruldu");
    AnswerIfAsked();
    co_await Seconds(1.6);
    // The contribution is still 12, below 30, so the notice may say that tier 2 is open but not
    // that a reward is ready.
    Check(Said(UI::TalvorCorpsTexts::T("N_READY", "10 kez toplama yap")) && Said(UI::TalvorCorpsTexts::T("N_TIER", 2))
              && !Said(UI::TalvorCorpsTexts::T("N_TIER_CLAIM", 2)) && UI::ZelkW5PublicBand::Instance->Activity.Shown(),
          "«" + UI::TalvorCorpsTexts::T("N_TIER", 2) + "» → ② bant + sohbet (katkım 12: «ödülün hazır» yok)");
    const auto card = _season->CorpsCard;
    Check(card->Shown() && card->Line1() == UI::TalvorCorpsTexts::T("CARD_DELIVER", "80 canavar avla")
              && card->Line2() == UI::TalvorCorpsTexts::T("CARD_DELIVER", "10 kez toplama yap")
              && card->Line3() == UI::TalvorCorpsTexts::T("CARD_GOAL", "905", "2.000", 2, 3),
          "kart: «" + card->Line1() + "» / «" + card->Line2() + "» / «" + card->Line3() + "»");
    // Slots 1 and 3 wait for delivery, which makes 2; the two open tiers add nothing while the
    // contribution is too low.
    Check(card->Dot() == 2 && card->Rect()->MyNode().Parent() == &UI::HudPlaces::Instance->TrackerRect()->MyNode(),
          Format("kart sağ sütunda, nokta 2 ({0})", card->Dot()));
    co_await ShotWithNotices("06_bildirim");
    co_await Hands::Click(card->Rect());
    co_await Seconds(0.7);
    Check(_ui->Shown() && _ui->TasksTab(), "kart tıkı → lonca penceresi «Görevler»");
    AnswerIfAsked();
    co_await Frames(1);
}

Routine ZelkW5J66Test::Deliver()
{
    co_await Hands::Click(Row(1)->button->Rect());
    co_await Frames(1);
    Check(Sent(TalvorCorpsOp::Deliver) == 1, "«Teslim et» → 19913 {3}");
    Slot(1).State = Delivered;
    // The delivery is worth 20, to the guild and to the player alike: 905 becomes 925 and 12
    // becomes 32. That passes the minimum of 30, so both reached tiers can be claimed at once.
    _info.Points = 925;
    SetOwnShare(32);
    // The reward is a message of its own and goes to the tasks module, not to this one. Its source
    // names the guild, the day, slot 1 and the player.
    _tasks->Inject(TalvorMessages::Reward(Format("cb:{0}:20261121:1:{1}", DemoGuild::Id, LeaderGid), 15000, 8000, 0, {}));
    co_await Reply(1);
    Check(_panel->ResultText() == UI::TalvorCorpsTexts::T("RES_OK_3")
              && TextOf(Row(1)->state) == UI::TalvorCorpsTexts::T("DELIVERED") && _panel->Tiers[0]->ClaimOn()
              && _panel->Tiers[1]->ClaimOn(),
          "«" + _panel->ResultText() + "», kademe 1 ve 2 alınabilir");
    Check(SeasonStage::HasStart(_season->Shown, Lead(TaskTexts::T("N_REWARD", ""))), "sohbet: «Ödül alındı: …» (14970)");
    co_await ShotWithNotices("07_teslim");

    _panel->Tiers[1]->Click();
    co_await Frames(1);
    Check(Sent(TalvorCorpsOp::ClaimTier) == 1
              && SeasonStage::Reads(_panel->Tiers[1]->ButtonText(), UI::TalvorCorpsTexts::T("WAIT")),
          "kademe 2 «Ödülü al» → 19913 {4}, «BEKLE…»");
    // A bit for each tier, as in Reached, and not a count: 2 means that tier 2 is claimed and tier
    // 1 is still open.
    _info.MyClaimed = 2;
    co_await Reply(2);
    Check(_panel->ResultText() == UI::TalvorCorpsTexts::T("RES_OK_4") && _panel->Tiers[1]->State == TalvorTierState::Claimed
              && _panel->Tiers[1]->StateText() == UI::TalvorCorpsTexts::T("TIER_CLAIMED") && _panel->Tiers[0]->ClaimOn(),
          "«" + _panel->ResultText() + "», kademe 2 ✓");
    co_await Shot("08_kademe");
}

Routine ZelkW5J66Test::Renew()
{
    _panel->ClickRefresh();
    _panel->ClickRefresh();
    co_await Frames(1);
    Check(Sent(TalvorCorpsOp::Refresh) == 1, "«Tahtayı yenile» iki tık → tek 19913 {5}");
    // Only slots 4, 6 and 8 get a new task, since nobody had taken them. Slots 1, 2, 3, 5 and 7
    // keep theirs, and the right to refresh is spent.
    _info.CanRefresh = false;
    Slot(4) = {4, 205, TalvorEventCode::QuestDone, QuestsOfARing, 10, 0, 0, Free};
    Slot(6) = {6, 204, TalvorEventCode::Gather, AnyQuest, 20, 0, 0, Free};
    Slot(8) = {8, 209, TalvorEventCode::ArenaJoin, AnyQuest, 1, 0, 0, Free};
    co_await Reply(0);
    Check(_panel->ResultText() == UI::TalvorCorpsTexts::T("RES_OK_5") && _panel->RefreshShown() && !_panel->RefreshOn()
              && _panel->RefreshNote() == UI::TalvorCorpsTexts::T("REFRESHED"),
          "«" + _panel->ResultText() + "», «" + _panel->RefreshNote() + "»");
    const std::string arena = TaskTexts::Name(Talvor::TalvorCorpsRules::AsTask(Slot(8)));
    Check(SeasonStage::Reads(TextOf(Row(8)->title), arena) && TextOf(Row(1)->state) == UI::TalvorCorpsTexts::T("DELIVERED")
              && TextOf(Row(3)->taker) == UI::TalvorCorpsTexts::T("TAKEN_ME"),
          "alınmamış yuvalar yeniden çekildi (yuva 8 = arena), alınmışlar kaldı");
    co_await Shot("09_yenile");
    // A refused claim: _info stays as it was, so the page must show the reason and switch the
    // button on again. Tier 1 remains unclaimed, which NewWeek builds on.
    _panel->Tiers[0]->Click();
    co_await Frames(1);
    co_await Reply(1, TalvorCorpsResult::Busy);
    Check(_panel->ResultText() == UI::TalvorCorpsTexts::T("RES_14") && _panel->Tiers[0]->ClaimOn(),
          "sonuç 14: «" + _panel->ResultText() + "», yeniden etkin");
    co_await Shot("10_ret");
}

Routine ZelkW5J66Test::AsMember()
{
    Join(DemoGuild::Common);
    co_await Frames(2);
    _ui->ShowTasks();
    AnswerIfAsked();
    _ui->Redraw();
    co_await Frames(2);
    Check(_ui->TasksTab() && !_panel->RefreshShown() && _panel->ResultText().empty(),
          "üye: «Tahtayı yenile» yok, eski sonuç satırı gitti");
    // The right to claim comes from the contribution, now 32, and not from the rank. Only the
    // refresh button depends on the rank.
    Check(_panel->Tiers[0]->ClaimOn() && _panel->Tiers[1]->StateText() == UI::TalvorCorpsTexts::T("TIER_CLAIMED")
              && _panel->Tiers[2]->StateText() == UI::TalvorCorpsTexts::T("TIER_LOCKED"),
          "üye de kademe ödülünü alır (katkı ≥ 30)");
    co_await Shot("11_uye");
    // Back to leader, because NewDay expects the refresh button to be there and switched on.
    Join(DemoGuild::Leader);
    co_await Frames(2);
    _ui->ShowTasks();
    AnswerIfAsked();
    co_await Frames(1);
}

Routine ZelkW5J66Test::NewDay()
{
    // The clock passes the end of the day while the module still holds yesterday's state. Until a
    // new one arrives the page must say that the day is turning and let nothing be claimed.
    _stage->WaitUntil(*_module, EndOfDay + 2);
    co_await Frames(2);
    Check(_module->DayTurning() && _panel->StateText() == UI::TalvorCorpsTexts::T("TURNING") && _module->Pending() == 0
              && !_panel->Tiers[0]->ClaimOn(),
          "gün sonu geçti: «" + _panel->StateText() + "», alım pasif");
    co_await Shot("12_gun_donumu");

    _info.ServerNowUnix = EndOfDay + 6;
    _info.DayKey = 20261122;
    // The new day is the last of the week, so both end at the same time.
    _info.DayEndUnix = EndOfWeek;
    _info.MyTakenToday = 0;
    _info.CanRefresh = true;
    // Moves the slots out and leaves the board empty, to show the page without tasks first. The
    // same slots return below, cleared of taker and progress.
    auto slots = std::exchange(_info.Board, {});
    co_await Put();
    Check(_panel->StateText() == UI::TalvorCorpsTexts::T("EMPTY"), "yeni gün, boş tahta: «" + _panel->StateText() + "»");
    co_await Shot("12b_bos");
    for (TalvorCorpsSlotInfo& slot : slots) {
        slot.Progress = slot.TakenBy = 0;
        slot.State = Free;
    }
    _info.Board = std::move(slots);
    co_await Put();
    const auto rows = _panel->Rows();
    // Only what belongs to the day starts over. Points, contribution and claims were left alone in
    // _info, so tier 1 can still be claimed.
    Check(_panel->StateText().empty() && rows.size() == 8
              && std::ranges::all_of(
                  rows, [](const auto& row) { return TextOf(row->taker).starts_with(UI::TalvorCorpsTexts::T("FREE")); })
              && _panel->Tiers[0]->ClaimOn() && _panel->RefreshOn(),
          "yeni gün: 8 boş yuva, hafta sürüyor (kademe 1 hâlâ alınabilir), yenileme hakkı geri geldi");
    co_await Shot("13_yeni_gun");
}

Routine ZelkW5J66Test::NewWeek()
{
    _stage->WaitUntil(*_module, EndOfWeek + 1);
    // Tier 1 was reached and not claimed, so its reward comes by itself when the week ends. Its
    // source names the old week, where a slot's reward names the day.
    const auto reward =
        TalvorMessages::Reward(Format("ct:{0}:{1}:1:{2}", DemoGuild::Id, ThisWeek, LeaderGid), 10000, 2000, 0, {});
    _tasks->Inject(reward);
    // The same message goes to both modules: the tasks module lists the reward, and this one may
    // need it for its own state.
    _module->Inject(reward);
    co_await Frames(1);
    _info.ServerNowUnix = EndOfWeek + 3;
    _info.WeekKey = ThisWeek + 1;
    // Seven days after EndOfWeek; the day below ends one day after it.
    _info.WeekEndUnix = 1795986000;
    _info.DayKey = 20261123;
    _info.DayEndUnix = 1795467600;
    _info.Points = _info.MyContribution = 0;
    _info.Reached = _info.MyClaimed = 0;
    // Emptied for the check of a week without contributions, but kept, because SetOwnShare further
    // down needs the player in the list.
    auto top = std::exchange(_info.Top, {});
    co_await Put(0, _module->LastRequestId());
    const std::string rewarded = Lead(TaskTexts::T("N_REWARD", ""));
    // At least two: the lines shown earlier are still in the list, so the delivery's reward counts
    // along with the one for tier 1.
    const auto rewards = std::ranges::count_if(_season->Shown, [&](const auto& line) { return line.starts_with(rewarded); });
    Check(Said(UI::TalvorCorpsTexts::T("N_WEEK")) && rewards >= 2
              && _panel->PointsText().starts_with(UI::TalvorCorpsTexts::T("POINTS", "0", "2.000"))
              && std::ranges::all_of(_panel->Tiers, [](const auto& tier) { return tier->State == TalvorTierState::Locked; }),
          "hafta döndü: «" + UI::TalvorCorpsTexts::T("N_WEEK") + "», alınmamış ödül kendiliğinden, kademeler kilitli");
    Check(_panel->TopRows().empty(), "yeni hafta: en çok katkı boş");
    co_await ShotWithNotices("14_hafta");

    _stage->Wait(3 * 86400);
    // Read from the module after the clock has moved three days on, so that the state carries the
    // same time as the stage.
    _info.ServerNowUnix = _module->ServerNow();
    _info.DayKey = 20261126;
    _info.DayEndUnix = 1795726800;
    // Past the last goal of 2000, so the bar must stop at full and the text changes. 7 is all
    // three tiers reached, 3 is tiers 1 and 2 claimed, which leaves only tier 3 to claim.
    _info.Points = 2350;
    _info.Reached = 7;
    _info.MyClaimed = 3;
    _info.Top = std::move(top);
    // Top has to be back in _info before this call. 140 is above the minimum of 30, without which
    // tier 3 could not be claimed.
    SetOwnShare(140);
    co_await Put();
    Check(_panel->PointsText() == UI::TalvorCorpsTexts::T("POINTS_ALL", "2.350") && _panel->Tiers[2]->ClaimOn()
              && _panel->Tiers[0]->State == TalvorTierState::Claimed && _panel->BarValue() > 0.999f,
          "bütün kademeler: «" + _panel->PointsText() + "»");
    co_await Shot("15_dolu");
}

Routine ZelkW5J66Test::LeaveGuild()
{
    // Counts instead of just looking for the text, so that an earlier line with the same words
    // cannot pass for this one.
    const auto lost = [this] { return std::ranges::count(_season->Shown, UI::TalvorCorpsTexts::T("N_LOST")); };
    const auto before = lost();
    Join({});
    co_await Seconds(0.6);
    Check(!_ui->Shown() && !_module->Info && !_module->Shows() && !_season->CorpsCard->Shown(),
          "loncadan çıkış → pencere kapandı, durum düştü, kart yok");
    Check(lost() == before + 1, "sohbet: «" + UI::TalvorCorpsTexts::T("N_LOST") + "»");
    co_await ShotWithNotices("16_ayrildi");
}

Routine ZelkW5J66Test::Recover()
{
    Join(DemoGuild::Leader);
    co_await Frames(2);
    // Left without an answer on purpose: first the page has to show that it is loading, then that
    // time has run out.
    _module->RequestInfo();
    _ui->Toggle();
    co_await Seconds(0.7);
    _ui->ShowTasks();
    co_await Frames(2);
    Check(_ui->TasksTabShown() && _ui->TasksTab() && _panel->StateText() == UI::TalvorTexts::T("LOADING"),
          "yeniden üye: «" + _panel->StateText() + "»");
    co_await Shot("17_yukleniyor");
    // Moves the stage's clock one second past the time allowed for an answer, so the wait costs
    // only a few frames.
    _stage->Wait(ZelkTalvorCorps::AnswerSeconds + 1);
    co_await Frames(3);
    Check(_module->Failed && _panel->StateText() == UI::TalvorTexts::T("ERR_TIMEOUT") && _panel->RetryShown(),
          "cevap yok → «" + _panel->StateText() + "» + «" + UI::TalvorTexts::T("RETRY") + "»");
    co_await Shot("18_hata");
    _panel->ClickRetry();
    co_await Frames(1);
    // The clock has moved on since the last state, so the time is taken anew before the retry is
    // answered. The board is still the one from NewDay, hence 8 rows.
    _info.ServerNowUnix = _module->ServerNow();
    AnswerIfAsked();
    co_await Frames(2);
    Check(_panel->StateText().empty() && _panel->Rows().size() == 8, "«Tekrar dene» → sayfa geldi");
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.6);
    Check(!_ui->Shown(), "ESC lonca penceresini kapatır");
}

}
