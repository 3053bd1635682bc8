/*
 * Drives the death panels with injected events and hooks that read this class's fields, so time,
 * scene, PK level, VIP level and points are whatever a stage sets. Play installs the hooks and
 * then runs the stages in order. Die injects a death at clock zero, At moves the clock, and Live
 * brings the character back. The stages from Locked to SpotAndCity share one death and rely on the
 * lock having run out in the first; the later panel stages die and return by themselves. What a
 * stage changes it puts back, or the next one sets anew.
 */
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkRelive.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "Protocol/Game/Core/Nucl.h"
#include "SelfTests/Eyes.h"
#include "SelfTests/Fights/DeathFacts.h"
#include "SelfTests/Fights/Questions.h"
#include "SelfTests/Hands.h"
#include "SelfTests/Items/TezgahStep.h"
#include "UI/Hud/ZelkCombatUi.h"
#include "UI/Hud/ZelkW5ReliveAskUi.h"
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "UI/Social/ZelkW5KilledTipsUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Game::ZelkTexts::TryGet;
namespace FmiCmd = Protocol::Game::FmiCmd;
using Questions::Answer;
using Questions::Asked;
using Questions::Wording;
using UI::ZelkW5KilledTipsUi;
using UI::ZelkW5ReliveAskUi;
using UI::ZelkW5ReliveUi;
namespace Facts = DeathFacts;
using Game::ZelkRelive::RedKind;

/// What the dead see, on a clock, in places and with a purse of the scenario's own. No server answers, so the character stays dead
/// until it is told to live.
class ZelkW5J57Test final : public TezgahStep {
    Routine Play() override;
    Routine Locked();
    Routine HereForPoints();
    Routine HereForVip();
    Routine HereWithWater();
    Routine SpotAndCity();
    Routine ShorterLock();
    Routine Prison();
    Routine Offer();
    Routine Criminal();
    Routine Arena();
    Routine Battle();
    Routine Killers();

    // The argument is how many seconds ago the death is to seem, not a time to wait.
    Routine Die(float since);
    Routine Live();
    Routine At(float since);
    Routine Press(std::string_view name) { return Hands::Click(Panel().ButtonOf(name)); }

    // Needs the panel to exist; Play checks that before the first stage.
    static ZelkW5ReliveUi& Panel() { return *ZelkW5ReliveUi::Instance; }
    static bool IsOn(std::string_view name) { return Panel().ButtonOf(name)->Interactable(); }
    static std::string Caption(std::string_view name) { return Eyes::Read(Panel().ButtonOf(name)->MyNode()); }
    int32_t Requests() const { return client->combat->ReliveRequests; }

    // What the panel sees in place of the game's own.
    float _since = 0;    // the death
    // Read through the hooks at each call, so a new value counts at once. The defaults stand for
    // an ordinary death in the city.
    int32_t _vip = 0, _pk = 0, _scene = City;
    int64_t _points = 0, _boundPoints = 0;

    // Declared after its use in the default of _scene, which is allowed because such defaults see
    // the whole class.
    static constexpr int32_t City = 1;
};

namespace {

constexpr Base::Vec2 Home{454, 763};
// The first id is also the one the offline world gives the player's own character, so deaths
// injected for it are the player's.
constexpr uint32_t Fallen = 0x7EEC5701, Healer = 90057, ReliveSkill = 1001309;
constexpr int32_t Price = Facts::InPlacePoints;
// The three buttons of the normal panel, by the names that ButtonOf takes.
constexpr std::string_view Ways[] = {"here", "spot", "city"};

const Scenario::Entry<ZelkW5J57Test>
    w5J57Test({.Switch = "-zelkW5J57Test",
               .Tag = "[W5-J57]",
               .Kind = ScenarioKind::Offline,
               .World = {.Place = Home, .Level = 30, .Crid = Fallen, .CameraDistance = 20, .Detail = "çevrimdışı J57 testi"},
               .Form = ReportForm::Lines,
               .Files = "j57_",
               .Folder = "j57_test",
               .CountsGlyphs = true});

}

Routine ZelkW5J57Test::Play()
{
    co_await WaitFor([] { return ZelkW5ReliveUi::Instance && ZelkW5KilledTipsUi::Instance && ZelkW5ReliveAskUi::Instance; }, 7,
                     "W5 diriliş + katil pencereleri, bağlantı, savaş modülü");
    // The wait also ends when its time is up, so the instances are looked at again before anything
    // uses them.
    if (!ZelkW5ReliveUi::Instance || !ZelkW5KilledTipsUi::Instance || !ZelkW5ReliveAskUi::Instance)
        co_return;
    bag->client = client;    // the dead may use only some things, and it is to know
    // The death falls at 1000, as Die sets _since to zero first; 2 seconds into it the panel reads
    // 1002.
    undo.Set(ZelkW5ReliveUi::NowHook, [this] { return 1000 + _since; });
    undo.Set(ZelkW5ReliveUi::VipHook, [this] { return _vip; });
    undo.Set(ZelkW5ReliveUi::PkLevelHook, [this] { return _pk; });
    undo.Set(ZelkW5ReliveUi::SceneHook, [this] { return _scene; });
    undo.Set(ZelkW5ReliveUi::PointsHook, [this] { return _points; });
    undo.Set(ZelkW5ReliveUi::BindPointsHook, [this] { return _boundPoints; });
    // A fixed clock makes the time written in the killer list the same on each run, so Killers can
    // compare it as text.
    undo.Set(ZelkW5KilledTipsUi::ClockHook, [] { return Base::DateTime(2026, 11, 20, 14, 7, 0); });

    co_await Locked();
    co_await HereForPoints();
    co_await HereForVip();
    co_await HereWithWater();
    co_await SpotAndCity();
    co_await ShorterLock();
    co_await Prison();
    co_await Criminal();
    co_await Arena();
    co_await Battle();
    co_await Killers();
}

// ---- life and death

Routine ZelkW5J57Test::Die(float since)
{
    // Must come before the event. With 10.2 left from the last stage, the panel would take 1010.2
    // for the time of death and the lock would be measured from there.
    _since = 0;
    Inject(Net::DeathEvent{.Crid = Fallen, .Info = {.PosX = Home.X, .PosZ = Home.Y, .ReliveTime = 0, .ReliveType = 0}});
    // Lets the panel see the death at clock zero before At jumps ahead.
    co_await Frames(2);
    co_await At(since);
}

Routine ZelkW5J57Test::Live()
{
    // An open box would stay in the way of the next stage, so each is declined first.
    while (!Asked().empty())
        co_await Answer(false);
    // No server will send a return, so an idle state for the same character takes its place.
    Inject(Net::ObjPosEvent{.Crid = Fallen, .X = Home.X, .Z = Home.Y, .Nucl = Protocol::Game::Nucl::NUCL_IDLE});
    co_await Frames(2);
    Check(!Panel().Open() && !client->combat->Dead(), "NUCL_IDLE → canlı, pencere kapalı");
}

// Jumps the clock with no real waiting; two frames then let the panel take in the new time.
Routine ZelkW5J57Test::At(float since)
{
    _since = since;
    co_await Frames(2);
}

// ---- three ways back

Routine ZelkW5J57Test::Locked()
{
    co_await Die(2);
    Check(Panel().NormalOpen() && !Panel().RedOpen(), "ölüm (sahne 1, beyaz isim) → üç düğmeli W5 pencere NUI_RELIVE");
    Check(!client->ui->Combat->RelivePanel->Active(), "eski yer tutucu (ZelkCombatUi) W5'de açılmıyor");
    Check(std::ranges::none_of(Ways, IsOn), "ilk 10 sn üç düğme gri (ReliveBegin :508-513)");
    // Shows the part of the lock that is left: 2 of 10 seconds gone makes 0.8, with some slack on
    // both sides.
    const float fill = Panel().ClockFill("here");
    Check(fill > 0.7f && fill < 0.9f, Format("saat süpürmesi ikonların üstünde ({0:0.00})", fill));
    const std::string title = Plain(Panel().Title());
    // The number counts down from 500, so 2 seconds after the death the title must say 498.
    Check(title == Plain(Base::Replace(*TryGet(Facts::TxtClock), "%d", std::to_string(Facts::HelpComesAfter - 2))),
          Format("başlık 52793, %d = 500 − 2 → «{0}»", title));
    Check(Panel().CountText() == "0", "Dirilme Suyu sayısı «" + Panel().CountText() + "»");
    Check(Panel().CostText() == Facts::SpotCostText(City), "ücret «" + Panel().CostText() + "»");
    Check(Plain(Panel().TipOf("here")) == Wording(Facts::TxtNoSupport), "su yok → ipucu 1024");
    CheckTexts(*Panel().NormalRect(), "kilitli pencere");
    Panel().TipTest("here");
    co_await Shot("01_normal_kilitli_ipucu");
    // An empty name puts the tip away again after the picture.
    Panel().TipTest({});

    const int32_t before = Requests();
    for (const std::string_view way : Ways)
        co_await Press(way);
    // One reading covers all three presses: neither a request nor a question box may come of them.
    Check(Requests() == before && Asked().empty(), "gri düğmeler bir şey göndermiyor");
    co_await At(10);
    // The limit itself still counts as locked. The buttons open after more than 10 seconds, which
    // is why 10.2 is tried next.
    Check(!IsOn("here"), "tam 10 sn: hâlâ kilitli");
    co_await At(10.2f);
    Check(std::ranges::all_of(Ways, IsOn) && Panel().ClockFill("here") == 0, "10 sn sonra düğmeler açık, saat bitti");
    Check(Caption("here") == "BURADA" && Caption("spot") == "DİRİL" && Caption("city") == "JİANGDU",
          Format("düğme yazıları: {0} / {1} / {2}", Caption("here"), Caption("spot"), Caption("city")));
    co_await Shot("02_normal_acik");
}

// Starts from the state Locked leaves: dead, buttons open, no water and no points. No request is
// answered, so the same death serves for each try.
Routine ZelkW5J57Test::HereForPoints()
{
    const int32_t before = Requests();
    const std::string question = Wording(Facts::TxtNoWater, {std::to_string(Price)});
    co_await Press("here");
    Check(Asked() == question, "su yok → 68795: «" + Asked() + "»");
    co_await Shot("03_burada_puan_onayi");
    co_await Answer(true);
    // Agreeing with an empty purse swaps the question for a notice with one button, and nothing is
    // sent.
    Check(Asked() == Wording(Facts::TxtNoPoints) && Questions::HasOneButton() && Requests() == before,
          "puan 0 → 1067 kutusu, yalnız Tamam, 4309 yok: «" + Asked() + "»");
    co_await Shot("04_burada_puan_yok");
    co_await Answer(true);

    struct Purse {
        int64_t Points, Bound;
        bool Agrees;
        int32_t Sends;
        const char* What;
    };
    // Own points enough, bound points enough, and enough points but a refusal. The amounts 150 and
    // 100 lie above and exactly at the price, so the price itself must do.
    for (const Purse& purse : {Purse{150, 0, true, 1, "puan 150 → Tamam → 4309 {3}"},
                               Purse{0, 100, true, 1, "bağlı puan 100 → istemci 4309 {3} gönderir"},
                               Purse{150, 0, false, 0, "68795 İptal → hiçbir şey"}}) {
        _points = purse.Points;
        _boundPoints = purse.Bound;
        // Read afresh in each round, so a row is judged by its own press alone.
        const int32_t sent = Panel().Sent3;
        co_await Press("here");
        co_await Answer(purse.Agrees);
        Check(Panel().Sent3 == sent + purse.Sends && Asked().empty(), purse.What);
    }
    // Two of the three rows agree, and the refusals add nothing, so the module's counter must have
    // grown by exactly 2.
    Check(Requests() == before + 2, "her 4309 savaş modülünden geçti");
    _points = _boundPoints = 0;
}

// At the free level the first press asks the server by a message of its own; a second press soon
// after falls back to points.
Routine ZelkW5J57Test::HereForVip()
{
    _vip = Facts::FreeVipLevel;
    // Starts a new count of sent messages, which the two checks below share.
    Mark();
    co_await Press("here");
    Check(since->Sent(FmiCmd::FMI_CTOS_BEFORE_RELIVE_VIP) == 1 && Asked().empty(), "VIP 4 → 4339, kutu yok");
    co_await Press("here");
    // The clock has not moved between the presses, so the second comes within the pause. The count
    // stays at 1 and the question about points opens.
    Check(since->Sent(FmiCmd::FMI_CTOS_BEFORE_RELIVE_VIP) == 1 && Base::Contains(Asked(), std::to_string(Price)),
          "5 sn içinde ikinci tık: 4339 yok, puan yolu");
    co_await Answer(false);
    const int32_t sent = Panel().Sent3;
    // Plays the server's consent by hand. The panel then sends the request for a return on the
    // spot, while the VIP level is still set.
    Say(FmiCmd::FMI_STOC_BEFORE_RELIVE_VIP_OK);
    co_await Frames(1);
    Check(Panel().Sent3 == sent + 1, "13297 → VIP 4 → 4309 {3}");
    _vip = 0;
}

Routine ZelkW5J57Test::HereWithWater()
{
    const int32_t water = Questions::ReliveItem();
    const ItemPtr two = Put(water, {Items::ZelkPanels::Bag, 7, 9}, 22433, 2);
    // Together with the stack of 2 in the bag this makes 3, so the count must cover both places.
    const ItemPtr one = Put(water, {Items::ZelkPanels::Special, 0, 0}, 22434);
    // The items are put in directly, so the change has to be announced for the panel to count
    // again.
    bag->onChanged.Raise();
    co_await Frames(2);
    Check(Panel().CountText() == "3" && Panel().ItemTotal() == 3, "çanta + özel çanta: su sayısı «" + Panel().CountText() + "»");
    Check(Plain(Panel().TipOf("here")) == Wording(Facts::TxtWaterTip), "su var → ipucu 68797");
    Panel().TipTest("here");
    co_await Shot("05_su_var_ipucu");
    Panel().TipTest({});

    const int32_t uses = bag->UsesSent, ownUses = Panel().ItemUses, requests = Requests();
    co_await Press("here");
    // Both counters must move, the bag's and the panel's own, which shows that the use came from
    // this button.
    Check(bag->UsesSent == uses + 1 && Panel().ItemUses == ownUses + 1 && Asked().empty() && Requests() == requests,
          "«Burada» + su → 4218 eşya kullan, kutu yok, 4309 yok");
    // No server takes the item after its use, so both are removed here; otherwise the following
    // stages would start with water.
    Drop(two);
    Drop(one);
    bag->onChanged.Raise();
    co_await Frames(2);
    Check(Panel().CountText() == "0", "eşyalar gidince sayı 0");
}

Routine ZelkW5J57Test::SpotAndCity()
{
    // Two counters, one for each kind of request, so the two buttons cannot be mistaken for each
    // other.
    const int32_t atSpot = Panel().Sent1, inCity = Panel().Sent2;
    co_await Press("spot");
    Check(Asked() == Wording(Facts::TxtSpotConfirm, {Facts::SpotCostText(City)}) && Panel().Sent1 == atSpot,
          "«Diril» → 68796: «" + Asked() + "»");
    co_await Shot("06_diril_onay");
    co_await Answer(true);
    Check(Panel().Sent1 == atSpot + 1, "Tamam → 4309 {1}");
    // The character is still dead, since nothing answered the request before, so the next button
    // can be pressed at once.
    co_await Press("city");
    Check(Panel().Sent2 == inCity + 1 && Asked().empty(), "«Jiangdu» → 4309 {2} hemen, kutu yok");
    Check(Plain(Panel().TipOf("city")) == Wording(Facts::TxtCityTip), "şehir ipucu 68799");
    // This message closes the red panel, as Prison shows, but the normal one has to stay while the
    // character is dead.
    Say(FmiCmd::FMI_STOC_RELIVE_CLOSE_PANEL);
    co_await Frames(2);
    Check(Panel().NormalOpen(), "13728 ölüyken normal pencereyi kapatmaz");
    co_await Live();
}

Routine ZelkW5J57Test::ShorterLock()
{
    // Comes before the death, so the whole lock runs at a third: 10 / 3 is about 3.33 seconds,
    // still locked at 3.2 and open at 3.4.
    Say(FmiCmd::FMI_STOC_SET_RAND_ACTIVITY, Facts::ShorterReliveActivity);
    co_await Die(3.2f);
    Check(!IsOn("here"), "13723 {10}: 3.2 sn hâlâ kilitli");
    co_await At(3.4f);
    Check(IsOn("here"), Format("13723 {{10}}: süre × 1/3 → 3.4 sn açık (oran {0:0.000})", Panel().TimeRate()));
    // Sets the rate back to 1. The later stages expect the full 10 seconds.
    Say(FmiCmd::FMI_STOC_SET_RAND_ACTIVITY, 0);
    co_await Live();
    Check(Panel().TimeRate() == 1, "13723 {0} → oran 1");
}

// ---- a single way back

Routine ZelkW5J57Test::Prison()
{
    // The scene alone calls for the red panel here; the PK level is still 0.
    _scene = Facts::PvpScene;
    co_await Die(3);
    Check(Panel().RedOpen() && !Panel().NormalOpen() && Panel().Kind() == RedKind::Prison,
          "147 → NUI_RED_NAME_RELIVE, ilk dal (hapis metinleri, :1435)");
    Check(Caption("red") == "ÜCRETLİ" && !IsOn("red"), "düğme PIC_XX_JIANYU «" + Caption("red") + "», 10 sn gri");
    const std::string title = Plain(Panel().Title());
    // Three seconds after the death 500 − 3 makes 497, which goes into the title's placeholder.
    Check(title == Wording(Facts::TxtPrisonTitle, {std::to_string(Facts::HelpComesAfter - 3)})
              && Plain(Panel().Desc()) == Wording(Facts::TxtPrisonDesc),
          Format("68801 (&001 = {0}) / 68802: «{1}» / «{2}»", Facts::HelpComesAfter - 3, title, Plain(Panel().Desc())));
    Check(Plain(Panel().TipOf("red")) == Wording(Facts::TxtPrisonTip), "ipucu 68800");
    co_await Shot("07_147_kilitli");
    const int32_t sent = Panel().Sent1;
    co_await Press("red");
    Check(Panel().Sent1 == sent, "kilitliyken tık gönderilmez (:1319)");
    // Played while the button is still locked, so the offer is checked above an open red panel.
    co_await Offer();
    co_await At(10.2f);
    Check(IsOn("red") && Panel().ClockFill("red") == 0, "10 sn sonra açık");
    co_await Shot("09_147_acik");
    co_await Press("red");
    Check(Panel().Sent1 == sent + 1, "147 → 4309 {1} (sunucu: mavi kamp / 声誉 ≤ 0 → 江都)");
    // Sent while still dead, so the panel closes because of the message and not because of a
    // return.
    Say(FmiCmd::FMI_STOC_RELIVE_CLOSE_PANEL);
    co_await Frames(2);
    Check(!Panel().RedOpen(), "13728 kırmızı pencereyi kapatır");
    co_await Live();
}

/// It comes while the panel of the dead is open, and has to be within reach.
Routine ZelkW5J57Test::Offer()
{
    const auto healer = std::make_shared<Net::SoldierInitData>();
    healer->IdCard = 5057;
    healer->PlayerName = "Umay";
    healer->PosX = healer->DestX = Home.X + 2;
    healer->PosZ = healer->DestZ = Home.Y;
    // The healer is made known first: the offer carries just an id and a skill, and the name in
    // its text has to come from this player.
    Inject(Net::PlayerObjectEvent{.Crid = Healer, .Init = healer});
    Say(FmiCmd::FMI_STOC_BEUSERRELIVESKILL_INFO, None, None, None, Protocol::Game::ArchiveExtensions::Pack(Healer, ReliveSkill));
    co_await Frames(2);
    const auto offer = ZelkW5ReliveAskUi::Instance;
    Check(offer->Open() && Eyes::IsUncovered(*offer->WindowRect()) && Base::Contains(Plain(offer->Text()), healer->PlayerName),
          "J52 diriltme teklifi (13200) kırmızı pencerenin üstünde: «" + Plain(offer->Text()) + "»");
    co_await Shot("08_147_diriltme_teklifi");
    // Puts the box away, so that it does not lie over the red button which Prison presses next.
    offer->Click("close");
    Inject(Net::ObjRemovedEvent{.Crid = Healer});
    co_await Frames(1);
}

Routine ZelkW5J57Test::Criminal()
{
    // The city scene rules out the arena and prison scenes, so the PK level is what brings the red
    // panel.
    _scene = City;
    _pk = 1;
    co_await Die(1);
    Check(Panel().RedOpen() && Panel().Kind() == RedKind::Prison, "kırmızı isim (PK seviyesi 1) sahne 1 → hapis penceresi");
    co_await Shot("10_kirmizi_isim");
    co_await Live();
    _pk = 0;
}

// The arena's button works from the start, and after 10 seconds the panel sends the request by
// itself.
Routine ZelkW5J57Test::Arena()
{
    _scene = Game::ZelkBattleScenes::PkScene();
    co_await Die(1);
    // Grows by one for the press at 1 second and by one more when the clock passes 10; at 20 it
    // must still be 2 ahead.
    const int32_t sent = Panel().Sent1;
    Check(Panel().RedOpen() && Panel().Kind() == RedKind::Arena && Caption("red").starts_with("KULLAN") && IsOn("red"),
          Format("{0} arena: «{1}», düğme hemen açık", _scene, Caption("red")));
    Check(Plain(Panel().Desc()) == Wording(Facts::TxtArenaDesc) && Plain(Panel().Title()) == Wording(Facts::TxtArenaTitle),
          "90419 / 83455");
    co_await Shot("11_arena_112");
    co_await Press("red");
    Check(Panel().Sent1 == sent + 1, std::to_string(_scene) + ": kilitliyken de tık gönderir");
    co_await At(10.2f);
    Check(Panel().Sent1 == sent + 2, std::to_string(_scene) + ": 10 sn'de kendiliğinden 4309 {1} (:1384-1411)");
    co_await At(20);
    Check(Panel().Sent1 == sent + 2, "zorunlu diriliş bir kez");
    co_await Live();

    _vip = Facts::FreeVipLevel;
    co_await Die(0.5f);
    const int32_t asks = Panel().VipAsks, before = Panel().Sent1;
    // Steps the clock from 0.5 to 10 seconds and calls the automatic relive at each step. Twenty
    // calls may make a single VIP question.
    for (int32_t half = 1; half <= 20; half++) {
        co_await At(0.5f * float(half));
        Panel().AutoRelive();
    }
    Check(Panel().VipAsks == asks + 1, Format("VIP 4 oto-av: 9.5 sn'de bir 4339 ({0})", Panel().VipAsks - asks));
    co_await At(10.2f);
    Panel().AutoRelive();
    // The forced request still comes after 10 seconds from the death, so the VIP question in
    // between has not restarted that clock.
    Check(Panel().Sent1 == before + 1,
          Format("VIP 4 oto-av sorusu kırmızı pencerenin 10 sn saatini sıfırlamaz: {0} zorunlu diriliş 10 sn'de", _scene));
    co_await Live();
    _vip = 0;
}

Routine ZelkW5J57Test::Battle()
{
    _scene = Game::ZelkBattleScenes::ABattleScene();
    co_await Die(0.5f);
    // Half a second after the death the button is open and its clock is empty: there is no lock
    // here.
    Check(Panel().RedOpen() && Panel().Kind() == RedKind::Battle && Caption("red") == "DİRİL" && IsOn("red")
              && Panel().ClockFill("red") == 0,
          Format("savaş alanı {0}: «{1}», kilit yok", _scene, Caption("red")));
    Check(Plain(Panel().Desc()) == Wording(Facts::TxtBattleDesc) && Plain(Panel().Title()) == Wording(Facts::TxtBattleTitle),
          "92602 / 83269");
    co_await Shot("12_savas_alani");
    co_await Live();
    // Puts the scene back, so nothing after this sees a battlefield.
    _scene = City;
}

// ---- who it was

Routine ZelkW5J57Test::Killers()
{
    const auto killers = ZelkW5KilledTipsUi::Instance;
    const std::string first = "Kara Şövalye", last = "Gece Kurdu";
    // The names are handed straight to the window, so no death is needed for this stage.
    killers->Killed(first);
    co_await Frames(1);
    Check(killers->IconShown() && Plain(killers->Tip()) == Wording(Facts::TxtKiller, {first}),
          "13702 {1} → simge, ipucu 79654: «" + Plain(killers->Tip()) + "»");
    killers->TipTest(true);
    co_await Shot("13_katil_simge");
    killers->TipTest(false);
    // A second name makes the order of the list visible.
    killers->Killed(last);
    co_await Frames(1);
    co_await Hands::Click(killers->IconRect());
    const auto& shown = killers->Shown();
    // The front is read only from a list that has something in it; an empty one gives an empty
    // text and fails the check.
    const std::string newest = shown.empty() ? "" : Plain(shown.front());
    // Opening the list hides the icon, holds both names with the latest first, and ends the entry
    // with the time from the fixed clock.
    Check(killers->ListOpen() && !killers->IconShown() && shown.size() == 2 && Base::Contains(newest, last)
              && newest.ends_with("2026-11-20 14:07"),
          "tık → kayıt penceresi, en yeni üstte: «" + newest + "»");
    co_await Shot("14_katil_kayit");
    co_await Hands::Click("KilledTip/BN_Close");
    // Closing the window clears the records too, so the next opening would start from none.
    Check(!killers->ListOpen() && killers->Records() == 0, "kapatınca liste boşalır (:1459-1462)");
}

}
