/*
 * Plays the collection through on a live server: it clears the earned state, triggers a title by
 * chat command, wears that title, a frame and a badge through the character window, then logs in a
 * second client and checks that the two see each other's look. Steps awaits the stages in a fixed
 * order, because later stages read what earlier ones left behind: WearTitle puts on the title that
 * Earn obtained, and MeetOther expects the frame and badge worn before it.
 */
#include "Engine/Core/Application.h"
#include "Features/Character/ZelkTitleVisual.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Season/SeasonStage.h"
#include "UI/Character/ZelkW5CharWin.h"
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/Season/ZelkW5TalvorCollectionUi.h"
#include "UI/Social/ZelkW5PlayerMenuUi.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using namespace Protocol::Game;
using Base::Format;
using Engine::Ref;
using Engine::Routine;
using Engine::Seconds;
using Talvor::TalvorLook;
using Talvor::ZelkTalvorCollection;

/// The collection on a server: a title is earned, worn with a frame and a badge, and another player sees all of it.
class ZelkW5J67CanliTest final : public Scenario {
    Routine Steps() override;
    Routine Reset();
    Routine Earn();
    Routine WearTitle();
    Routine WearFrame();
    Routine WearBadge();
    Routine BringOther();
    Routine MeetOther();

    static ZelkTalvorCollection& Module() { return *ZelkTalvorCollection::Get(); }
    Routine Asked();
    // Waits up to 10 seconds until the module has neither a request in flight nor a catalogue
    // loading. Both flags are also clear before anything is asked, so call it after the request
    // has gone out.
    Routine Settled()
    {
        return WaitFor([] { return !Module().IsBusy() && !Module().Loading(); }, 10, "koleksiyon cevabı");
    }
    int32_t Sent(uint16_t op) const { return SeasonStage::Sent(Module(), op); }

    Titles::ZelkTitles* _titles = nullptr;
    Ref<UI::ZelkW5TalvorCollectionUi> _ui;
    // Stays unset until Steps has opened the character window, so Reset and Earn, which run before
    // that, have to do without it.
    Ref<UI::ZelkW5CollectionPanel> _panel;
    std::unique_ptr<OtherPlayer> _other;
};

namespace {

constexpr uint16_t FlagBearer = 2001;                                   // a title
constexpr uint16_t PlainFrame = 1, RuviFrame = 3, FrameOfSeason = 5;    // frames
constexpr uint16_t BattleTier = 1, PveTier = 4;

const Scenario::Entry<ZelkW5J67CanliTest> w5J67CanliTest({.Switch = "-zelkW5J67Canli",
                                                          .Tag = "[W5-J67-CANLI]",
                                                          .Report = "j67canli.txt",
                                                          .Form = ReportForm::Lines,
                                                          .Files = "j67canli_",
                                                          .Pictures = "j67canli_{0:00}_{1}.png",
                                                          .Folder = "j67_canli",
                                                          .Width = 1920,
                                                          .Height = 1080,
                                                          .MostSeconds = 900});

}

Routine ZelkW5J67CanliTest::Steps()
{
    // Get() is tested first because Module() dereferences it without a check; the && chain stops
    // there while the module does not exist yet.
    const auto known = [] {
        return ZelkTalvorCollection::Get() && Module().Enabled() && Module().Info && UI::ZelkW5TalvorCollectionUi::Instance;
    };
    co_await WaitFor(known, 20, "koleksiyon modülü açık (14950)");
    _titles = Systems::ZelkSystems::Instance->Title();
    _ui = UI::ZelkW5TalvorCollectionUi::Instance;
    if (!known())
        co_return;
    const TalvorCollectionInfo& info = *Module().Info;
    // Frames and badges are compared exactly, titles by a lower bound of 13, so a sixth frame or
    // an eleventh badge in the server's catalogue fails here while extra titles pass.
    Check(info.Titles.size() > 12 && info.Frames.size() == 5 && info.Badges.size() == 10,
          Format("katalog {0} unvan / {1} çerçeve / {2} rozet", info.Titles.size(), info.Frames.size(), info.Badges.size()));
    co_await Reset();
    co_await Earn();
    client->ui->Items->ToggleEquip();
    co_await Seconds(1);
    UI::ZelkW5CharWin* const window = UI::ZelkW5CharWin::Current();
    Check(window->CollectionTabShown(), "C → KOLEKSİYON sekmesi var");
    window->ShowCollection();
    co_await Settled();
    _panel = window->Collection;
    co_await WearTitle();
    co_await WearFrame();
    co_await WearBadge();
    client->ui->Items->ToggleEquip();
    co_await Seconds(0.5);
    if (Engine::Application::HasArgument("-zelkNoPeer"))
        co_return Skip("ikinci oyuncu", "-zelkNoPeer");
    co_await BringOther();
    // BringOther returns early when the login fails, leaving _other allocated but outside the
    // world, so presence is tested before the meeting.
    if (_other->InWorld())
        co_await MeetOther();
}

// Reloads the catalogue and waits for the answer, so that ownership queries after it reflect what
// the chat commands changed on the server.
Routine ZelkW5J67CanliTest::Asked()
{
    Module().RequestInfo();
    co_await Settled();
}

Routine ZelkW5J67CanliTest::Reset()
{
    Chat(Format(".unvan sil {0}", FlagBearer));
    Chat(".koleksiyon sifirla");
    co_await Seconds(1.5);
    co_await Asked();
    const TalvorCatalogTitle* const title = Module().Title(FlagBearer);
    Check(title && !title->Owned && !Module().OwnsBadge(BattleTier),
          title ? Format("sıfırlandı: 2001 {0}/{1}, rozet 1 yok", title->Progress, title->Target) : "2001 katalogda yok");
}

Routine ZelkW5J67CanliTest::Earn()
{
    // Baselines and the subscription are in place before the counter command is sent, so an answer
    // that comes back quickly is not missed.
    const int32_t asked = Sent(TalvorCollectionOp::Catalog);
    const auto collected = Module().Info->Collection;
    int32_t added = 0;
    // Adds 1 for a matching new title and 0 otherwise. The handler writes to added by reference;
    // watch is declared after it and is therefore destroyed first.
    const auto watch =
        _titles->Added.Subscribe([&](const Titles::TitleEntry& title, bool isNew) { added += isNew && title.Id == FlagBearer; });
    Chat(".sayac ekle BgFlagCapture 20");
    // Loading() alone would be false before the reload starts, so the wait also needs a sent count
    // above the baseline: if 4 were sent before, a fifth must have gone out and the loading must
    // be over.
    co_await WaitFor([&] { return added > 0 && Sent(TalvorCollectionOp::Catalog) > asked && !Module().Loading(); }, 10,
                     "13543 {3} 2001 → katalog yeniden soruldu");
    // The wait accepts any count above zero; this pause leaves room for a repeated event, which
    // would make added 2 and fail the exact comparison.
    co_await Seconds(1.2);
    Check(added == 1 && _titles->Has(FlagBearer), Format("2001 orijinal unvan yoluyla verildi ({0})", added));
    Check(Module().Title(FlagBearer)->Owned && Module().OwnsBadge(BattleTier) && Module().Info->Collection > collected,
          Format("2001 açık, Savaş Alanı rozeti açıldı, koleksiyon {0} → {1}", collected, Module().Info->Collection));
    Check(SeasonStage::Has(_ui->Shown, UI::TalvorCollectionTexts::T("N_TITLE", "Bayraktar"))
              && SeasonStage::Has(_ui->Shown,
                                  UI::TalvorCollectionTexts::T("N_BADGE", UI::TalvorCollectionTexts::T("BADGE_SAVAS_ALANI"))),
          "bildirimler: " + Base::Join(_ui->Shown, " | "));
    co_await ShotWithNotices("unvan_acildi");
}

Routine ZelkW5J67CanliTest::WearTitle()
{
    _panel->SelectCategory("bg");
    _panel->SelectTitle(FlagBearer);
    // If the title were already worn, the wait for Main() further down would succeed at once and
    // prove nothing, so the slot is emptied first.
    if (_titles->Hide(0))    // a first title is put on at once
        co_await WaitFor([this] { return _titles->Main() != FlagBearer; }, 8, "onur yuvası boşaldı");
    co_await WaitFor([this] { return _panel->EquipOn(); }, 5, "2001 «Tak» etkin");
    _panel->ClickEquipForTest();
    _panel->ClickEquipForTest();
    co_await WaitFor([this] { return _titles->Main() == FlagBearer; }, 10, "orijinal 4383 → 13543 {0}: onur yuvası 2001");
    co_await Seconds(1);
    _titles->Visual->Refresh();
    Check(_titles->Visual->DrawnIcon(Module().SelfCrid()) == FlagBearer, "baş üstünde onur şeridi unvan_2001");
    co_await Shot("unvan_takildi");
}

Routine ZelkW5J67CanliTest::WearFrame()
{
    Chat(Format(".cerceve ver {0}", FrameOfSeason));
    co_await Seconds(1.5);
    co_await Asked();
    Check(Module().OwnsFrame(FrameOfSeason), "GM .cerceve ver 5 → Sezon 1 çerçevesi açık");
    _panel->ShowSub(_panel->TabFrames);
    co_await Frames(1);
    _panel->SelectFrame(FrameOfSeason);
    co_await Seconds(0.4);
    int32_t looks = 0;
    const auto watch = Module().LookChanged.Subscribe(
        [&](uint32_t crid, const TalvorLook& look) { looks += crid == Module().SelfCrid() && look.Frame == FrameOfSeason; });
    const int32_t before = Sent(TalvorCollectionOp::Select);
    _panel->ClickEquipForTest();
    _panel->ClickEquipForTest();
    // No co_await separates the two clicks from this count, so the second click falls directly on
    // the first: 7 sent before must give 8, not 9.
    Check(Sent(TalvorCollectionOp::Select) == before + 1, "«Tak» iki tık → tek 19914 {2}");
    co_await WaitFor([&] { return !Module().IsBusy() && looks > 0; }, 10, "14950 {0} + 14952 kendime");
    const auto result = Module().LastResult();
    Check(result && result->Result == TalvorCollectionResult::Ok && Module().Equipped(TalvorLookKind::Frame) == FrameOfSeason,
          "çerçeve 5 takılı");
    co_await Seconds(0.8);
    Check(_ui->PlayerFrame->FrameId == FrameOfSeason && _ui->PlayerFrame->Animated(), "HUD portresi hareketli Sezon 1 çerçevesi");
    Check(_ui->RingOf(Module().SelfCrid()) == FrameOfSeason, "kendi ad halkam (Sezon 1)");
    co_await Shot("cerceve_takildi");
}

Routine ZelkW5J67CanliTest::WearBadge()
{
    _panel->ShowSub(_panel->TabBadges);
    co_await Frames(1);
    _panel->SelectBadge(BattleTier);
    co_await Seconds(0.3);
    // The frame from WearFrame stays on; MeetOther later expects the second client to see frame 5
    // and badge 1 together.
    _panel->ClickEquipForTest();
    co_await Settled();
    co_await Seconds(0.6);
    Check(Module().Equipped(TalvorLookKind::Badge) == BattleTier && _ui->PlayerFrame->BadgeId == BattleTier,
          "rozet 1 takılı, HUD köşesinde");
    co_await Shot("rozet_takildi");
}

Routine ZelkW5J67CanliTest::BringOther()
{
    _other =
        std::make_unique<OtherPlayer>(*this, Seat{Engine::Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
    co_await _other->LogIn("U17Ikinci");
    if (!_other->InWorld())
        co_return Fail("B oyunda değil");
    co_await _other->Goto(client->SceneId);
    // The look is chosen here, before MeetOther moves this player next to the first one, so that
    // the first client has to learn it on meeting rather than from a later change.
    co_await _other->Tp({200, 200});
    ZelkTalvorCollection& module = *_other->Modules->TalvorCollection;
    module.RequestInfo();
    co_await PeerWait([&] { return module.Enabled(); }, 20, "B'nin koleksiyon modülü açık");
    // Each item is granted before it is selected. The literals 3 and 4 have to match RuviFrame and
    // PveTier, which MeetOther compares with.
    for (const char* const command : {".cerceve ver 3", ".rozet ver 4", ".cerceve sec 3", ".rozet sec 4"})
        _other->Command(command);
    co_await Seconds(1.5);
}

Routine ZelkW5J67CanliTest::MeetOther()
{
    const uint32_t other = _other->SelfCrid;
    const auto look = [=] { return Module().Look(other); };
    co_await _other->Tp(Here() + Vec2{3, 1.5f});
    // Presence and look are waited for together because the look arrives separately from the
    // player object; Frame stays 0 until it does.
    co_await WaitFor([=, this] { return client->Others.Has(other) && look().Frame != 0; }, 15, "B görüş alanına girdi");
    co_await Seconds(1);
    Check(look() == TalvorLook{.Frame = RuviFrame, .Badge = PveTier},
          "geç giren: 14952 ACTIVE_OBJ ardından geldi → B " + look().ToString());
    Check(_ui->RingOf(other) == RuviFrame, "B'nin ad halkası (Ruvi)");
    const TalvorLook mine = _other->Modules->TalvorCollection->Look(Module().SelfCrid());
    Check(mine == TalvorLook{.Frame = FrameOfSeason, .Badge = BattleTier}, "B de A'yı görür: " + mine.ToString());
    const auto menu = UI::ZelkW5PlayerMenuUi::Instance;
    menu->Select(other);
    co_await Seconds(0.6);
    Check(_ui->TargetFrame && _ui->TargetFrame->FrameId == RuviFrame && _ui->TargetFrame->BadgeId == PveTier,
          "oyuncu hedef çerçevesi B");
    co_await Shot("b_gorunur");
    // The second player stays where it is, so the new frame has to arrive as an update and not
    // through entering view again.
    _other->Command(Format(".cerceve sec {0}", PlainFrame));
    co_await WaitFor([=] { return look().Frame == PlainFrame; }, 8, "B görüş alanındayken değiştirdi → 14952");
    co_await Seconds(0.8);
    Check(_ui->RingOf(other) == PlainFrame, Format("halka {0}", _ui->RingOf(other)));
    co_await Shot("b_degisti");
    menu->Deselect();
}

}
