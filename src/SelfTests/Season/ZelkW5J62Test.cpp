/*
 * Tests the events centre, the queue card and the ready box without a server: it injects hand-made
 * messages into the events module and compares what the interface then shows with the expected
 * texts. Steps builds the SeasonStage, puts the module on it and runs the phases in a fixed order
 * on one module and one window. State is carried over on purpose: the queue place won in Join is
 * what Queued and Ready work with, the free refusal used up in Decline changes the next warning,
 * and news from earlier phases is counted later. A phase moved or left out therefore changes what
 * later ones see.
 */
#include "Engine/Ui/Box.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Season/EventLists.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Chat/ZelkW5PublicBand.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5QueueCard.h"
#include "UI/Season/ZelkW5ReadyBox.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Contains;
using Base::Format;
using Engine::Key;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::ZelkTalvorEvents;
using UI::ZelkW5Pieces::TextOf;
using UI::ZelkW5Ui::Up;

/// The events centre and the queue: joining, the ready check, what it costs to decline, the timetable and the news.
class ZelkW5J62Test final : public Scenario {
    Routine Steps() override;
    Routine Off();
    Routine Loading();
    Routine Today();
    Routine Join();
    Routine Queued();
    Routine Ready();
    Routine Decline();
    Routine Limits();
    Routine WeekAndNews();
    Routine Empty();

    using Card = UI::ZelkW5EventsWin::Card;
    // Throws when the card is missing, so that a phase stops with the activity's number in the
    // report instead of following a null pointer.
    const Card& CardFor(uint16_t activity) const
    {
        const Card* const card = _center->CardOf(activity);
        return card ? *card : throw Base::MissingObject(Format("etkinlik kartı {0} yok", activity));
    }
    void List(const TalvorEventsInfo& info) const
    {
        // Asks first, so that there is a fresh request id for the injected list to carry as its
        // answer.
        _events->RequestList();
        _events->Inject(TalvorMessages::Events(_events->LastRequestId(), info));
    }
    // A req of 0 stands for a message the server pushes by itself; an answer carries the id of the
    // request. The joining time lies 134 seconds before Evening, so at Evening the player has
    // waited 2:14.
    void Queue(uint8_t state, uint16_t req = 0) const
    {
        _events->Inject(TalvorMessages::QueueState(
            0, req, {.Activity = EventLists::Battlefield, .State = state, .JoinedUnix = EventLists::Evening - 134}));
    }
    // What extra holds depends on the result: Decline passes the seconds of the cooldown, Limits
    // the ticket price.
    void Refuse(uint16_t result, uint32_t extra = 0, uint16_t req = 0) const
    {
        _events->Inject(TalvorMessages::QueueState(result, req, {.Extra = extra}));
    }
    // The deadline is counted from the module's own clock, so the 30 seconds are still ahead even
    // after earlier phases have moved the time on.
    void CallReady() const
    {
        constexpr uint16_t seconds = 30;
        _events->Inject(TalvorMessages::Ready(EventLists::Battlefield, seconds, false, _events->ServerNow() + seconds));
    }
    bool Said(const std::string& text) const { return SeasonStage::Has(_ui->Shown, text); }
    // Builds the line as the details panel writes it, label, colon and value, with the label
    // looked up under the \"M.\" prefix. Callers pass the key without that prefix.
    bool HasFact(std::string_view key, const std::string& value) const
    {
        return SeasonStage::Has(_center->DetFacts(), UI::TalvorTexts::T("M." + std::string(key)) + ": " + value);
    }

    std::unique_ptr<SeasonStage> _season;
    // Points to the module that _season hands out in Steps, so it is null before that and must not
    // be used without the stage.
    ZelkTalvorEvents* _events = nullptr;
    Ref<UI::ZelkW5TalvorUi> _ui;
    Ref<UI::ZelkW5EventsWin> _center;
};

namespace {

// The player's GlobalId and name here are the same as those given to SeasonStage in Steps; change
// them together.
const Scenario::Entry<ZelkW5J62Test> w5J62Test({.Switch = "-zelkW5J62Test",
                                                .Tag = "[W5-J62]",
                                                .Kind = ScenarioKind::Offline,
                                                .World = {.Place = {454, 763},
                                                          .Name = "Gülşığın",
                                                          .Level = 42,
                                                          .Crid = 2129420801,
                                                          .GlobalId = 900621,
                                                          .CameraDistance = 18,
                                                          .Detail = "çevrimdışı J62 testi"},
                                                .Form = ReportForm::Lines,
                                                .Files = "j62_",
                                                .Folder = "j62_ekran",
                                                .CountsGlyphs = true});

const std::string Battle = "Kraliyet Savaş Alanı";

// Uses the item tip's own money format, so expected prices follow the interface if that format
// changes.
std::string Money(int64_t copper) { return std::string(Base::Trim(UI::ZelkW5ItemTip::Money(copper).Shown())); }
std::string Pill(const UI::ZelkW5EventsWin::Card& card) { return TextOf(card.chip); }
std::string Caption(const UI::ZelkW5EventsWin::Card& card) { return SeasonStage::Plain(TextOf(card.button->label)); }
bool CanPress(const UI::ZelkW5EventsWin::Card& card) { return card.button->button->Usable(); }
// Fills the placeholder with nothing and trims, which leaves the fixed words of a text. Used with
// starts_with where the rest is a running time, so it suits texts whose changing part comes last.
std::string Lead(std::string_view key) { return std::string(Base::Trim(UI::TalvorTexts::T(key, ""))); }

}

Routine ZelkW5J62Test::Steps()
{
    co_await Await([] { return bool(UI::ZelkW5TalvorUi::Instance); }, 8);
    co_await Seconds(1);
    _ui = UI::ZelkW5TalvorUi::Instance;
    _center = _ui ? _ui->Center : nullptr;
    Check(_center && _ui->Card && _ui->ReadyBox, "J62 arayüzü kuruldu (merkez, kuyruk kartı, hazır kutusu)");
    // The phases use _center without testing it, so there is nothing to run without it.
    if (!_center)
        co_return;
    _season = std::make_unique<SeasonStage>(*this, SeasonStage::Player{.GlobalId = 900621, .Name = "Gülşığın"});
    _events = &_season->Put<ZelkTalvorEvents>();
    co_await Off();
    co_await Loading();
    co_await Today();
    co_await Join();
    co_await Queued();
    co_await Ready();
    co_await Decline();
    co_await Limits();
    co_await WeekAndNews();
    co_await Empty();
}

Routine ZelkW5J62Test::Off()
{
    // The request comes first because the refusal has to carry its id.
    _events->RequestList();
    _events->Inject(TalvorMessages::EventsUnavailable(_events->LastRequestId()));
    co_await Frames(2);
    Check(!_events->Enabled() && !_ui->Visible, "14910 {1} → Talvor kapalı, J62 görünmez");
    // The card and the ready box stay built while the season is off; they are merely not shown.
    // The radar dot may not exist at all.
    Check(!_ui->Card->Shown() && !(_ui->RadarDot && _ui->RadarDot->Shown()) && !_ui->ReadyBox->Shown(),
          "kuyruk kartı / radar noktası / hazır kutusu yok");
    co_await _season->OpensLegacyActivities();
}

Routine ZelkW5J62Test::Loading()
{
    // A pushed queue state is enough to switch the module from disabled to enabled. No list is
    // requested here, so Loading() being true shows that the module asked for one itself.
    _events->Inject(TalvorMessages::QueueState(0, 0, {}));
    co_await Frames(2);
    Check(_events->Enabled() && _ui->Visible && _events->Loading(), "itilen 14911 → Talvor açık, liste isteniyor");
    co_await Hands::Click(UI::ZelkW5HudRadar::Instance->RadarButtonRect("Etkinlik"));
    co_await Seconds(0.7);
    Check(_center->IsShown() && !client->ui->Activity->Open(),
          "radar «Etkinlik» → Etkinlikler merkezi (orijinal pencere açılmadı)");
    // Cards also holds entries that are not in use, so the active nodes are counted: two
    // placeholders are expected while the list is on its way.
    const auto waiting = std::ranges::count_if(_center->Cards, [](const Card& card) { return card.rect->MyNode().Active(); });
    Check(_center->StateText() == UI::TalvorTexts::T("LOADING") && waiting == 2,
          "yükleniyor: «" + _center->StateText() + "» + iskelet kartlar");
    co_await Shot("01_yukleniyor");
    // Not awaited, so no real seconds are spent. One second past the answer limit makes the open
    // request overdue, and Tick(0) then lets the module notice it.
    _season->Wait(ZelkTalvorEvents::AnswerSeconds + 1);
    _events->Tick(0);
    co_await Frames(2);
    Check(_events->LoadFailed && _center->StateText() == UI::TalvorTexts::T("ERR_TIMEOUT") && _center->RetryShown(),
          "cevap yok → «" + _center->StateText() + "» + «" + UI::TalvorTexts::T("RETRY") + "»");
    co_await Shot("02_hata");
}

Routine ZelkW5J62Test::Today()
{
    // Also brings the window out of the failed state that Loading left behind.
    List(EventLists::BattlesAndArena(EventLists::Evening));
    co_await Frames(4);
    const Card &battle = CardFor(EventLists::Battlefield), &arena = CardFor(EventLists::Arena);
    // The list is made for 19:50, as the footer check below confirms, and the first battle starts
    // at 20:00, so the pill must read 10:00. The button can be pressed before the start, because
    // joining early is allowed.
    Check(Judges::IsSeen(*battle.name) && SeasonStage::Reads(battle.name->Text(), Battle)
              && Pill(battle) == Up(UI::TalvorTexts::T("M.PILL_QUEUE_IN", "10:00")) && CanPress(battle)
              && SeasonStage::Reads(Caption(battle), UI::TalvorTexts::T("JOIN")),
          "savaş alanı: «" + battle.name->Text() + "», «" + Pill(battle) + "», «" + Caption(battle) + "»");
    Check(_center->SelectedKey == "r1"
              && HasFact("F_TICKET", UI::TalvorTexts::T("M.V_TICKET_MONEY", Money(EventLists::TicketPrice))),
          "ayrıntı bilet satırı: " + Base::Join(_center->DetFacts(), " | "));
    // Chips not in use stay in the vector with an inactive label; reading them too would mix old
    // text into the hours.
    std::vector<std::string> hours;
    for (const auto& chip : battle.chips)
        if (chip.label->Active())
            hours.push_back(TextOf(chip.label));
    Check(SeasonStage::Has(hours, "20:00 · 21:00 · +1") && _center->DetCountdown().ends_with("10:00"),
          "oturumlar «" + Base::Join(hours, " | ") + "», sayaç «" + _center->DetCountdown() + "»");
    // The arena's next session is on another day, so its pill names weekday and hour instead of
    // counting down, and the button is closed.
    Check(Judges::IsSeen(*arena.name) && SeasonStage::Reads(arena.name->Text(), "Kaplan vs Ejderha") && Pill(arena) == "Paz 14:00"
              && !CanPress(arena) && SeasonStage::Reads(Caption(arena), UI::TalvorTexts::T("M.BTN_CLOSED_REG")),
          "arena: «" + Pill(arena) + "», «" + Caption(arena) + "»");
    Check(SeasonStage::Plain(_center->Footer()).starts_with("Cumartesi 19:50"), "sunucu saati «" + _center->Footer() + "»");
    co_await Shot("03_bugun");
}

Routine ZelkW5J62Test::Join()
{
    // Without a ticket this click may only bring up the question about the price. PendingJoin
    // still being 0 shows that nothing has been sent to the server yet.
    co_await Hands::Click(*CardFor(EventLists::Battlefield).button);
    co_await Frames(2);
    const auto question = UI::ZelkW5Modal::Current;
    const std::string asked = SeasonStage::Plain(Judges::Asked());
    Check(Contains(asked, Money(EventLists::TicketPrice)) && _events->PendingJoin == 0, "biletsiz giriş → onay: «" + asked + "»");
    co_await Shot("04_bilet_onay");
    // Tested after the picture, so that a missing question can be seen in the folder as well.
    if (!question)
        throw Base::MissingObject("onay kutusu yok");
    co_await Hands::Click(question->ok->Rect());
    co_await Frames(1);
    Check(_events->PendingJoin == EventLists::Battlefield, "onay → 19910 {2 gir} + u16 1");
    // Answers with the id of the join just sent, unlike the pushed states elsewhere, which use 0.
    Queue(TalvorQueueState::Queued, _events->LastRequestId());
    co_await Frames(3);
    const Card& battle = CardFor(EventLists::Battlefield);
    // The same button now serves for leaving, so it must be usable again under its new caption.
    // The pill is compared by its beginning, which leaves room for what follows the fixed words.
    Check(Pill(battle).starts_with(Up(UI::TalvorTexts::T("M.PILL_MINE")))
              && SeasonStage::Reads(Caption(battle), UI::TalvorTexts::T("LEAVE")) && CanPress(battle),
          "kart «" + Pill(battle) + "», düğme «" + Caption(battle) + "»");
    Check(Said(UI::TalvorTexts::T("JOINED", Battle)), "sohbet: kuyruğa girdin");
    co_await Seconds(0.5);
    Check(_ui->Card->Shown(), "Kuyruk kartı sağ sütunda (pencerenin yanında)");
    co_await Shot("05_kuyrukta");
}

Routine ZelkW5J62Test::Queued()
{
    // The centre is closed first, so that the card and the band are judged on the plain screen.
    _center->Win->Close();
    co_await Seconds(0.5);
    _events->Inject(TalvorMessages::Announce(TalvorAnnounceKind::Soon, EventLists::Battlefield, 10));
    co_await Seconds(2.2);
    const auto card = _ui->Card;
    // The second line goes on with the waiting time, which changes while the test runs, so its
    // fixed beginning is compared.
    Check(card->Shown() && SeasonStage::Plain(card->Line1()) == UI::TalvorTexts::T("CARD_IN", Battle)
              && SeasonStage::Plain(card->Line2()).starts_with(Lead("CARD_WAIT")) && card->LeaveShown(),
          "kuyruk kartı «" + card->Line1() + "» / «" + card->Line2() + "», [×]");
    const auto band = UI::ZelkW5PublicBand::Instance;
    Check(Said(UI::TalvorTexts::T("STARTING", Battle, 10)) && band && band->Activity.Shown(),
          "«kuyruk başlıyor» → ② bant + sohbet");
    Check(_ui->RadarPulse && _ui->RadarPulse->MyNode().Active(), "radar «Etkinlik» nabız");
    // Being a child of the tracker column and less than one unit from its top edge means first
    // place in it; the margin allows for rounding.
    Check(card->Rect()->MyNode().Parent() == &UI::HudPlaces::Instance->TrackerRect()->MyNode()
              && std::abs(card->Rect()->Position().Y) < 1,
          "kart sağ sütunun en üstünde (geri sayım kartlarının altı)");
    co_await ShotWithNotices("06_kart_bant");
}

Routine ZelkW5J62Test::Ready()
{
    const auto box = _ui->ReadyBox;
    // No click comes before the check below: the message alone has to open the box.
    CallReady();
    co_await Seconds(0.3);
    Check(box->Shown() && box->Body() == UI::TalvorTexts::T("READY_BODY")
              && box->Ticket() == UI::TalvorTexts::T("READY_PRICE", Money(EventLists::TicketPrice))
              && box->Warn() == UI::TalvorTexts::T("READY_FREE"),
          "hazır kutusu kendiliğinden: «" + box->Body() + "» / «" + box->Ticket() + "» / «" + box->Warn() + "»");
    // The checks above ask the box what it holds. This one reads its node through Eyes, so text
    // that is set but cannot be seen is noticed.
    const std::string seen = Eyes::Read(box->MyNode());
    Check(Base::Contains(seen, SeasonStage::Plain(UI::TalvorTexts::T("READY_BODY")))
              && Base::Contains(seen, SeasonStage::Plain(UI::TalvorTexts::T("READY_PRICE", Money(EventLists::TicketPrice)))),
          "hazır kutusunda soru ve ücret görünür");
    Check(SeasonStage::Plain(_ui->Card->Line2()) == UI::TalvorTexts::T("CARD_READY"), "kart: «Hazır kontrolü sürüyor»");
    // A ready check wants a clear yes or no, so the key that closes the centre in Empty must leave
    // this box open.
    co_await Hands::Press(Key::Escape);
    co_await Frames(1);
    Check(box->Shown(), "ESC hazır kutusunu kapatmaz");
    co_await Shot("07_hazir");
    // Accepting does not close the box. It stays with the waiting text and without usable buttons,
    // so a second answer cannot be given, until the server's messages below arrive.
    box->ClickOk();
    co_await Frames(2);
    Check(box->Shown() && box->Body() == UI::TalvorTexts::T("READY_WAIT") && !box->OkInteractable() && !box->NoShown(),
          "Hazırım → «Onaylandı; savaş alanına giriliyor…»");
    co_await Shot("08_hazir_onay");
    // Entering takes two messages: the queue state that takes the card away, then a ready message
    // with no time left and its flag set, which ends the check.
    Queue(TalvorQueueState::Entered);
    _events->Inject(TalvorMessages::Ready(EventLists::Battlefield, 0, true, 0));
    co_await Seconds(0.5);
    Check(!box->Shown() && !_ui->Card->Shown() && Said(UI::TalvorTexts::T("ENTERED_1")),
          "girdi → kutu ve kart kapandı, «Savaş alanına giriliyor.»");
}

/// The first time is free; after that the queue stays closed for a while.
Routine ZelkW5J62Test::Decline()
{
    const auto box = _ui->ReadyBox;
    // Ready ended with the player inside the battle, so a new place in the queue is needed before
    // the next call.
    Queue(TalvorQueueState::Queued);
    CallReady();
    co_await Frames(1);
    box->ClickNo();
    co_await Frames(1);
    // Without extra the refusal carries no cooldown, which is the free first time.
    Refuse(TalvorQueueResult::Declined);
    co_await Frames(1);
    Check(!box->Shown() && Said(UI::TalvorTexts::T("RET_14")) && _events->CooldownLeft() == 0, "ilk ret: kutu kapandı, ceza yok");
    Queue(TalvorQueueState::Queued);
    CallReady();
    co_await Seconds(0.3);
    // The warning has changed from the READY_FREE text seen in Ready, because the free refusal is
    // now used up.
    Check(box->Shown() && box->Warn() == UI::TalvorTexts::T("READY_WARN"), "ikinci kutu kırmızı uyarı: «" + box->Warn() + "»");
    co_await Shot("09_hazir_uyari");
    // 300 seconds must come out as 05:00 in the chat line below. The card's text is compared by
    // its beginning, since its time is already running down.
    constexpr uint32_t cooldown = 300;
    box->ClickNo();
    co_await Frames(1);
    Refuse(TalvorQueueResult::Declined, cooldown);
    co_await Seconds(1.2);
    const auto card = _ui->Card;
    // With the cooldown running the player is no longer in the queue, so the card has a single
    // line and no button for leaving.
    Check(card->Shown() && SeasonStage::Plain(card->Line1()).starts_with(Lead("CARD_COOLDOWN")) && card->Lines() == 1
              && !card->LeaveShown(),
          "kart «" + card->Line1() + "»");
    Check(Said(UI::TalvorTexts::T("RET_14_WAIT", "05:00")), "sohbet: «… 05:00 boyunca kuyruğa giremezsin»");
    _ui->OpenCenter(UI::ZelkW5TalvorUi::TodayTab);
    co_await Seconds(0.6);
    // Made for the module's present time and not for Evening, so that the list agrees with the
    // cooldown that is running.
    List(EventLists::BattlesAndArena(_events->ServerNow()));
    co_await Frames(3);
    const Card& battle = CardFor(EventLists::Battlefield);
    Check(!CanPress(battle) && Caption(battle).starts_with(Up(Lead("M.BTN_COOLDOWN"))),
          "bekleme süresince düğme pasif: «" + Caption(battle) + "»");
    co_await Shot("10_bekleme");
    // One second more than the cooldown, 301 in all. Otherwise Limits would find the button
    // disabled for this reason and not for lack of money.
    _season->Wait(cooldown + 1);
}

Routine ZelkW5J62Test::Limits()
{
    // Has to stay below EventLists::TicketPrice, or the checks for missing money lose their
    // ground. Being constexpr, it can be used in the lambda without a capture.
    constexpr int64_t tooLittle = 1800;
    // Holds the replaced money and level sources for the length of this routine; the later phases
    // are not meant to run with them.
    Restores poorAndStrong;
    poorAndStrong.Set(UI::ZelkW5TalvorUi::MoneyOf, [] { return tooLittle; });
    poorAndStrong.Set(UI::ZelkW5TalvorUi::LevelOf, [] { return 52; });
    co_await Seconds(0.4);
    const Card &battle = CardFor(EventLists::Battlefield), &arena = CardFor(EventLists::Arena);
    const std::string noMoney = UI::TalvorTexts::T("M.V_TICKET_NOMONEY", Money(EventLists::TicketPrice));
    Check(HasFact("F_TICKET", noMoney) && !CanPress(battle)
              && SeasonStage::Reads(Caption(battle), UI::TalvorTexts::T("M.BTN_NOMONEY")),
          "para yetmez: " + Base::Join(_center->DetFacts(), " | ") + ", «" + Caption(battle) + "»");
    // Level 52 lies above the arena's upper limit of 49, so it is locked. The battlefield is not
    // locked by this level; there the money is what stops the player.
    Check(Pill(arena) == Up(UI::TalvorTexts::T("M.PILL_LOCKED"))
              && SeasonStage::Reads(Caption(arena), UI::TalvorTexts::T("M.BTN_HIGH", 49)),
          "arena sv. 40–49, oyuncu 52 → «" + Pill(arena) + "» / «" + Caption(arena) + "»");
    // Called on the module directly, since the button is disabled. This way the server's own
    // refusal can be tried, with the price in extra for the chat text.
    _events->Join(EventLists::Battlefield);
    Refuse(TalvorQueueResult::NoTicket, uint32_t(EventLists::TicketPrice), _events->LastRequestId());
    co_await Seconds(0.4);
    const std::string refusal = UI::TalvorTexts::T("RET_8", Money(EventLists::TicketPrice));
    Check(HasFact("F_TICKET", noMoney) && Said(refusal), "sunucu reddi 8: sohbette «" + refusal + "», ayrıntıda tek satır");
    co_await Shot("11_para_yok");
}

Routine ZelkW5J62Test::WeekAndNews()
{
    _center->ShowTab(_center->TabBattle);
    co_await Frames(2);
    const auto next = std::ranges::count(_center->GridBlocks, true, &UI::ZelkW5EventsWin::GridBlock::Next);
    // Finds the highlighted block in the node tree by its name and its \"Sec\" child. The count of
    // Next flags checks the data, this one what was built from it.
    const auto isMarked = [](const auto& box) { return box->MyNode().Name == "Blok" && box->MyNode().FindChild("Sec"); };
    const auto marks = std::ranges::count_if(_center->MyNode().All<Engine::Ui::Box>(), isMarked);
    // The sessions known beforehand are 23 + 2 + 3 = 28; bosses come on top, hence at least 28.
    // The grid has one cell for each of 7 days, and exactly one block may be the next.
    Check(_center->GridCells == 7 && _center->GridMarked() >= 28 && next == 1 && marks == 1,
          Format("ızgara: {0} gün, {1} oturum (savaş alanı 23 + arena 2 + kuşatma 3 + boss), sıradaki {2}", _center->GridCells,
                 _center->GridMarked(), next));
    // 20:00 is still the next start: from 19:50, the 301 seconds passed in Decline lead to a
    // little after 19:55.
    const std::string battle = _center->BattleNext();
    Check(battle.starts_with("KRALİYET SAVAŞ ALANI") && Contains(battle, "20:00") && _center->NowLineY > 0,
          Format("«{0}», şimdi çizgisi {1}", battle, _center->NowLineY));
    co_await Shot("12_takvim");

    // One notice is added but two unread ones are expected; the other was left by an earlier
    // phase. The dots are checked before the news tab is opened, because opening it marks the
    // notices as read.
    _events->AddNews(
        {.Kind = Talvor::TalvorNoticeKind::Public, .Text = "Sunucu bakımı pazartesi 06:00-08:00 arasında yapılacaktır."});
    co_await Frames(2);
    Check(_ui->RadarDot && _ui->RadarDot->Count == 2 && _center->NewsDot && _center->NewsDot->Count == 2,
          "okunmamış duyuru: radar 2, sekme 2");
    co_await Shot("13a_nokta");
    _center->ShowTab(_center->TabNews);
    co_await Frames(2);
    Check(_center->NewsRows == 2 && _events->Unread() == 0, Format("duyurular listesi ({0}), açınca okundu", _center->NewsRows));
    co_await Shot("13_duyurular");
}

Routine ZelkW5J62Test::Empty()
{
    TalvorEventsInfo none{.ServerNowUnix = _events->ServerNow()};
    // Minute 1200 is 20:00. The timetable names the battlefield while the list of activities stays
    // empty, so this entry alone must not produce a card.
    none.Calendar = {{.Weekday = 1, .Minute = 1200, .Activity = EventLists::Battlefield, .Length = 20}};
    List(none);
    _center->ShowTab(_center->TabToday);
    co_await Frames(2);
    // The two cards found by key do not depend on the activities sent, so they remain when the
    // list is empty.
    Check(!_center->CardOf(EventLists::Battlefield) && !_center->CardOf(EventLists::Arena) && _center->CardByKey("veldran")
              && _center->CardByKey("kusatma"),
          "kuyruk etkinliği yok: yalnız sabit takvimli kartlar (Veldran Sahnesi, Kuşatma) ve orijinaller");
    co_await Shot("14_bos");
    co_await Hands::Press(Key::Escape);
    co_await Seconds(0.6);
    Check(!_center->IsShown(), "ESC Etkinlikler merkezini kapatır");
}

}
