/*
 * Three hosted scenarios drive the running client and judge what the HUD then shows: state
 * pictures in the strip, a trip to the login screen and back, and two effects that are filmed
 * frame by frame. Each works in the same way: it forces a situation through a test call or a
 * simulated event, waits until the screen has followed, then hands a condition and a Turkish
 * message to Check and takes pictures. What a scenario changes on the character or in the settings
 * is registered with undo beside the change. They share the client and the HUD instances, so they
 * rely on a character that is already in the world.
 */
#include "Base/EnumName.h"
#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/PointerEvent.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillStates.h"
#include "Features/Skills/ZelkStateDb.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/ZelkSystemSet.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Hud/Film.h"
#include "SelfTests/Judges.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkBuffStrip.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudCamera.h"
#include "UI/Hud/ZelkW5HudPlayer.h"
#include "UI/Login/ZelkW5LoginUi.h"
#include "UI/Settings/ZelkSystemMenuUi.h"
#include "UI/W5Fx/ZelkW5FxHover.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using UI::HudPlaces;
using UI::ZelkW5HudPlayer;

namespace {

/// What works on the character shows in the strip, with its picture.
class HudStatesTest final : public Scenario {
    Routine Steps() override
    {
        constexpr int32_t poison = 0, slow = 3, potionOfLife = 208, potionOfMana = 210;
        constexpr float longEnough = 45;
        const auto states = Skills::ZelkSkillStates::Instance;
        const auto strip = client->ui->MainHud->Buffs;
        if (!states || !strip)
            co_return Fail("durum modülü / durum çubuğu yok");
        std::vector<std::string> lines;
        bool havePictures = true;
        // One pass per state shows it, registers its removal and notes what the table knows of it.
        // A state without a row is logged with an empty name and icon -1 instead of ending the
        // test.
        for (const int32_t state : {poison, slow, potionOfLife, potionOfMana}) {
            states->TestShowSelf(state, longEnough);
            // The lambda copies the pointer and the number, since the loop variable is gone by the
            // time it runs.
            undo.Later([=] { states->TestClearSelf(state); });
            const auto* const row = Skills::ZelkSkillDb::State(state);
            const bool hasPicture = bool(Skills::ZelkSkillDb::StateIcon(state));
            // Once false this stays false, so a single missing picture among the four fails the
            // check below.
            havePictures &= hasPicture;
            lines.push_back(Format("{0} '{1}' ICONID {2} → {3}", state, row ? row->name : "", row ? row->icon : -1,
                                   hasPicture ? "simge" : "YOK"));
        }
        // Counts anew at each call, because the strip needs time to draw. It is asked while
        // waiting, for the verdict and for the message.
        const auto icons = [&] { return Judges::PicturesIn(strip->MyNode()); };
        // The wait may end at its two seconds without four pictures, which is why the check asks
        // for the count again.
        co_await Await([&] { return icons() >= 4; }, 2);
        Check(havePictures && icons() >= 4,
              Format("durum çubuğu: canavar zehri/yavaşlatma + iksir durumları paylaşılan tablodan simgeli ({0} gösterilen): {1} "
                     "(yalnız görüntü)",
                     icons(), Base::Join(lines, " · ")));
        co_await Shot("_durum_cubugu");
    }
};

/// Back to the login screen and in again: the HUD is there once more, and in front of the world. What the player refuses holds.
class HudReloginTest final : public Scenario {
    Routine Steps() override
    {
        // Set before leaving, so that the team check at the end shows whether the refusal outlived
        // the new login.
        undo.Setting("ui_RejectTroop", true);
        client->ui->SystemMenu->ToLogin();
        Disconnect();    // it was meant
        // May be null; the lines below test it before each use, so a missing login screen becomes
        // a failed check.
        const auto login = client->ui->Login->MyNode().Find<UI::ZelkW5LoginUi>();
        co_await Await([&] { return login && login->Visible(); }, 20);
        co_await Seconds(1.5f);
        const std::string screen = login ? Base::EnumName(login->Current()) : "yok";
        const auto canvas = login ? Engine::Ui::Box::Of(login->MyNode())->Canvas()->Root() : nullptr;
        const auto graphics =
            canvas ? canvas->MyNode().All<Engine::Ui::Graphic>() : std::vector<Engine::Ref<Engine::Ui::Graphic>>();
        // Counts the login graphics that carry the on-top treatment of the HUD camera. The check
        // wants exactly 0: one such graphic means the treatment has reached a canvas that isn't
        // the HUD's.
        const auto onTop = std::ranges::count_if(graphics, [](const auto& each) { return UI::ZelkW5HudCamera::IsOnTop(*each); });
        Check(login && login->Visible() && login->Current() == UI::ZelkW5LoginUi::Screen::Login && onTop == 0,
              Format(
                  "çıkış → giriş ekranı görünür ({0}), giriş tuvaline dokunulmadı (ZTest Always grafik {1}), tuval düzlemi {2} m",
                  screen, onTop, canvas ? canvas->PlaneDistance() : -1));
        Check(!HudPlaces::Instance->Shown(), "giriş ekranında HUD yok");
        co_await Shot("_cikis_giris");
        // With the 1.5 seconds above this makes the 6.5 seconds named in the step, long enough to
        // picture a login screen that has been left alone.
        co_await Seconds(5);
        Step(Format("giriş ekranı 6.5 sn: ekran {0}, faz {1}", screen, Base::EnumName(client->Phase)));
        co_await Shot("_cikis_giris_6sn");
        client->Connect();
        co_await WaitFor([this] { return InWorld(); }, 120, "yeniden giriş");
        // Being in the world doesn't mean that the HUD is up. The instance is tested first, as it
        // may be null while the HUD is being built again.
        co_await WaitFor([] { return HudPlaces::Instance && HudPlaces::Instance->Shown(); }, 20, "W5 HUD yeniden görünür");
        co_await Seconds(3);
        std::string first;
        // Fetched after the return, not kept from before, so that it is the camera of the new HUD
        // which is asked.
        const auto keeper = UI::ZelkW5HudCamera::Current;
        const auto shown = client->ui->canvas->MyNode().All<Engine::Ui::Graphic>().size();
        Check(InWorld() && keeper && keeper->AllOnTop(first),
              Format("yeniden giriş: oyunda {0}, HUD yine her zaman önde ({1} grafik)", Base::EnumName(client->Phase), shown)
                  + (first.empty() ? "" : " — ilk eksik: " + first));
        Check(Systems::ZelkSystems::Instance->Set->Team->RejectInvites, "grup davetlerini reddetme yeniden girişte de geçerli");
        co_await Shot("_yeniden_giris");
    }
};

/// Low health pulses, and a button of the menu glows below the pointer.
class HudEffectsTest final : public Scenario {
    Routine Steps() override;
};

// The three entries name the same host switch and take places 8 to 10, after the 6 and 7 of the
// target scenarios.
const Scenario::Entry<HudStatesTest>
    states({.Switch = "-zelkW5Durum", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 8});
const Scenario::Entry<HudReloginTest>
    relogin({.Switch = "-zelkW5Relogin", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 9});
const Scenario::Entry<HudEffectsTest>
    effects({.Switch = "-zelkW5Video", .Kind = ScenarioKind::Hosted, .Host = "-zelkW5HudTest", .Order = 10});

Routine HudEffectsTest::Steps()
{
    constexpr float low = 0.18f;
    const auto hud = HudPlaces::Instance;
    const auto player = ZelkW5HudPlayer::Instance;
    // Searched upwards from the health fill, as the pulse sits on a node above it. It may be null,
    // and then no pulse is counted.
    const auto pulse = player->HpFillImage()->MyNode().FindAbove<UI::ZelkW5FxPulse>();
    co_await Film(this, "video_akis", 120);
    player->TestPlayerHp(low);
    // Registered right after health is forced, so that the forced value doesn't stay when a later
    // step ends the scenario.
    undo.Later([player] { player->TestPlayerHp(-1); });
    bool pulses = false;
    // One pulsing frame of the film is enough, so the result doesn't hang on which phase of the
    // pulse a frame happens to meet.
    co_await Film(this, "video_dusuk_can", 105, [&](int32_t) { pulses |= pulse && pulse->Pulsing(); });
    // With the effects switched off no pulse can be asked for, so the check passes then.
    Check(pulses || !UI::ZelkW5UiFx::Enabled(), "düşük can nabzı: HP dolgusu + portre halkası (HP 0.18, yalnız görüntü)");
    player->TestPlayerHp(1);
    co_await Seconds(2);
    Check(pulse && !pulse->Pulsing(), "can dolunca nabız söner");

    const auto glow = hud->MenuRect()->MyNode().FindBelow<UI::ZelkW5FxHover>();
    if (!glow)
        co_return Fail("menüde üstünde ışıması (ZelkW5FxHover) yok");
    // Frame numbers of the film below: the pointer stays from frame 8 to frame 44, which leaves 36
    // frames for the glow to rise and 16 of the 60 to show it fading.
    constexpr int32_t comes = 8, leaves = 44;
    float lit = 0;
    co_await Film(this, "video_ustunde", 60, [&](int32_t frame) {
        Engine::Ui::PointerEvent pointer;
        if (frame == comes)
            glow->PointerEntered(pointer);
        if (frame == leaves) {
            // Read before the pointer leaves, while the glow is still at its height. Read after
            // that call, it could already be the start of the fade.
            lit = glow->Amount();
            glow->PointerLeft(pointer);
        }
    });
    co_await Seconds(0.5f);
    // The glow must have risen and then sunk, but needn't be gone: 1.00 falling to 0.20 passes,
    // and 0 at the height fails.
    Check(lit > 0 && glow->Amount() < lit,
          Format("üstünde ışıması: '{0}' (menü) {1:0.00} → {2:0.00}", glow->MyNode().Name, lit, glow->Amount()));
}

}

}
