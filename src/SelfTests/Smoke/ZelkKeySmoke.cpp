/*
 * Plays real key and mouse input into the running game and judges it by what the camera, the
 * avatar and the components' counters do. Run makes sure that the window is in front and the
 * components exist, then takes one Round through the camera, the mouse, walking, the chat line and
 * jumping. A step notes the old values, gives its input, waits and compares. The avatar has to be
 * in the world already, and the chat line has to be closed again before the jumps, which need the
 * keys back.
 */
#include "SelfTests/Smoke/ZelkKeySmoke.h"

#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Features/Character/ZelkStanceVisual.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/RealInput.h"
#include "SelfTests/Scenario.h"
#include "UI/ZelkKeyControls.h"
#include "UI/ZelkStanceKeys.h"

#include <cmath>

namespace Zelk::SelfTests::ZelkKeySmoke {

using Base::Format;
using Base::Vec2;
using Engine::RealSeconds;
using Engine::Ref;
using Engine::Routine;
using UI::ZelkKeyControls;
namespace Vk = RealInput::Vk;

namespace {

struct WalkingKey {
    char Letter;
    float X, Z;    // as the camera sees it
};
// X points to the right and Z ahead. Run tries the keys in this order and stops at the first one
// that walks.
constexpr WalkingKey WalkingKeys[] = {{'W', 0, 1}, {'S', 0, -1}, {'A', -1, 0}, {'D', 1, 0}};

/// Lets go however the routine ends: the window system would hold the key for ever.
struct HeldKey {
    explicit HeldKey(uint16_t vk) : Vk(vk) { RealInput::KeyDown(vk); }
    // A copy would let the key go a second time, while the first holder still counts on it being
    // down.
    HeldKey(const HeldKey&) = delete;
    ~HeldKey() { RealInput::KeyUp(Vk); }
    uint16_t Vk;
};

// Run fills this and checks the keys, the rig and the client's Self before the first step; the
// steps then use them without asking.
struct Round {
    Ref<Scenario> test;
    Ref<Game::ZelkGameClient> client;
    Ref<ZelkKeyControls> keys;
    Ref<Game::ZelkFollowCamera> rig;

    Routine CameraKeys();
    Routine Mouse();
    Routine WalkWith(WalkingKey key, bool* walked);
    Routine ChatLine();
    Routine Jumps(Ref<Character::ZelkStanceVisual> visual, Ref<UI::ZelkStanceKeys> stance);
    // The signed turn by the shorter way, from -180 to 180. From 350° to 10° the plain difference
    // is -340 and the result is 20.
    float TurnSince(float yaw) const { return std::remainder(rig->yaw - yaw, 360.0f); }
};

Routine Round::CameraKeys()
{
    // 0.61 rad in degrees. The pitch has to be compared before any input here changes it.
    constexpr float openingPitch = 34.950428f;
    test->Step(Format("tuş turu: kamera yaw {0:0.0}°, pitch {1:0.0}°, uzaklık {2:0.00} m (en çok {3:0.#})", rig->yaw, rig->pitch,
                      rig->distance, rig->MaxDist()));
    test->Check(std::abs(rig->pitch - openingPitch) < 0.5f, Format("açılış pitch'i orijinal 0.61 rad ({0:0.0}°)", rig->pitch));

    float yaw = rig->yaw;
    const int32_t eventsBefore = keys->CameraKeyEvents;
    co_await Hold(Vk::Right, 1.2);
    const int32_t events = keys->CameraKeyEvents - eventsBefore;
    // A press without repeats would count as one event, so more than nine show that the held key
    // repeats. The right arrow lowers the yaw.
    test->Check(TurnSince(yaw) < -2 && events > 9,
                Format("→ 1.2 sn: yaw {0:+0.0;-0.0}° (VIDICON_TURN_LEFT1 → görüş sola), {1} tuş olayı (tekrarla)", TurnSince(yaw),
                       events));
    yaw = rig->yaw;
    co_await Hold(Vk::Left, 1.2);
    test->Check(TurnSince(yaw) > 2, Format("← 1.2 sn: yaw {0:+0.0;-0.0}° (görüş sağa)", TurnSince(yaw)));

    float pitch = rig->pitch;
    co_await Hold(Vk::PageDown, 1);
    test->Check(rig->pitch > pitch + 2, Format("PgDn 1 sn: pitch {0:0.0}° → {1:0.0}° (kamera yükselir)", pitch, rig->pitch));
    pitch = rig->pitch;
    co_await Hold(Vk::PageUp, 1);
    test->Check(rig->pitch < pitch - 2, Format("PgUp 1 sn: pitch {0:0.0}° → {1:0.0}° (kamera alçalır)", pitch, rig->pitch));

    // Zooming in comes first, which makes room for the zoom out after it.
    float distance = rig->distance;
    co_await Hold(Vk::Up, 0.8);
    test->Check(rig->distance < distance - 1,
                Format("↑ 0.8 sn: uzaklık {0:0.00} → {1:0.00} m (yaklaşır)", distance, rig->distance));
    distance = rig->distance;
    co_await Hold(Vk::Down, 0.8);
    // Ending at the far limit passes too, since less than a metre may be left up to it.
    test->Check(rig->distance > distance + 1 || rig->distance >= rig->MaxDist() - 0.01f,
                Format("↓ 0.8 sn: uzaklık {0:0.00} → {1:0.00} m (uzaklaşır)", distance, rig->distance));
}

Routine Round::Mouse()
{
    constexpr float metresANotch = 0.72f;
    constexpr int32_t moves = 12, pixels = 14;
    RealInput::MoveTo({float(Engine::Screen::Width()) / 2, float(Engine::Screen::Height()) * 0.6f});
    co_await RealSeconds(0.2);
    const float distance = rig->distance;
    RealInput::Wheel(RealInput::Notch);
    co_await RealSeconds(0.6);
    const float gained = distance - rig->distance;
    // The margin tells one notch from none (0 m) and from two (1.44 m).
    test->Check(std::abs(gained - metresANotch) < 0.06f,
                Format("teker 1 çentik: {0:0.00} m yaklaştı (orijinal 120·0.006 = 0.72)", gained));

    const float yaw = rig->yaw, pitch = rig->pitch;
    RealInput::RightDown();
    co_await RealSeconds(0.15);
    // Twelve moves to the right, then twelve down, 168 pixels each way. The frames between them
    // spread the drag out instead of making it one leap.
    for (int32_t move = 0; move < 2 * moves; move++) {
        move < moves ? RealInput::MoveBy(pixels, 0) : RealInput::MoveBy(0, pixels);
        co_await Scenario::Frames(2);
    }
    // Has to be read before the button goes up, because the cursor is expected back after that.
    const bool wasHidden = !Engine::Screen::CursorVisible();
    RealInput::RightUp();
    co_await RealSeconds(0.4);
    const bool isShown = Engine::Screen::CursorVisible();
    // Dragging to the right raises the yaw, while the right arrow key lowers it.
    test->Check(TurnSince(yaw) > 3, Format("sağ tuş sürükle sağa: yaw {0:+0.0;-0.0}°", TurnSince(yaw)));
    test->Check(rig->pitch > pitch + 1,
                Format("sağ tuş sürükle aşağı: pitch {0:0.0}° → {1:0.0}° (kamera yükselir)", pitch, rig->pitch));
    test->Check(wasHidden && isShown, Format("sürüklerken imleç gizli ({0}), bırakınca görünür ({1})", wasHidden, isShown));
    co_await test->Shot("build_tus_kamera.png");
}

// Sets walked by the moves sent, not by the distance covered. A blocked way is no failure: walked
// stays false and Run goes on to the next key. The flag belongs to the caller and must outlive the
// routine.
Routine Round::WalkWith(WalkingKey key, bool* walked)
{
    const std::string name(1, key.Letter);
    const Vec2 from = test->Here(), wanted = ZelkKeyControls::KeyDirection(key.X, key.Z, rig->yaw);
    const int32_t movesBefore = keys->KeyMovesSent, stopsBefore = keys->KeyStopsSent, turnsBefore = keys->FalseMoves;
    // Optional, so that reset can let go halfway through, while a routine that ends early still
    // releases the key.
    std::optional<HeldKey> held(std::in_place, key.Letter);
    co_await RealSeconds(1.6);
    const Vec2 way = test->Here() - from;
    // Read while the key is down; otherwise an avatar that never set off would pass below as one
    // that has stopped.
    const bool wasMoving = client->Self->Moving();
    held.reset();
    co_await RealSeconds(1.2);

    const int32_t moves = keys->KeyMovesSent - movesBefore, stops = keys->KeyStopsSent - stopsBefore;
    *walked = moves > 0;
    if (!*walked)
        co_return test->Step(Format("  {0}: yol kapalı ({1} yerinde dönüş), sonraki tuş", name, keys->FalseMoves - turnsBefore));
    // The cosine between the way gone and the way wanted, if the latter has length one: (3, 4)
    // against (0, 1) gives 4 / 5 = 0.8, just too little. The lower bound on the length avoids
    // dividing by zero when nothing moved.
    const float match = (way.X * wanted.X + way.Y * wanted.Y) / std::max(way.Length(), 0.001f);
    test->Check(way.Length() > 2 && match > 0.8f,
                Format("{0} 1.6 sn: {1:0.0} m, kameraya göre yön uyumu {2:0.00}, {3} CMD_UNIT_MOVE (0.5 sn aralık)", name,
                       way.Length(), match, moves));
    test->Check(wasMoving && stops > 0 && !client->Self->Moving(),
                Format("{0} bırakılınca durdu (CMD_UNIT_STOP {1})", name, stops));
}

Routine Round::ChatLine()
{
    RealInput::Key(Vk::Enter);
    co_await RealSeconds(0.5);
    const bool typing = ZelkKeyControls::Typing(client);
    const Vec2 from = test->Here();
    const int32_t movesBefore = keys->KeyMovesSent;
    co_await Hold('W', 0.8);
    const int32_t moves = keys->KeyMovesSent - movesBefore;
    const float slip = (test->Here() - from).Length();
    // Typing has to be true as well, or the missing moves would prove nothing about the chat line.
    test->Check(typing && moves == 0 && slip < 0.3f,
                Format("sohbet yazarken W: yazıyor {0}, hareket paketi {1}, kayma {2:0.00} m", typing, moves, slip));
    RealInput::Key(Vk::Escape);
    co_await RealSeconds(0.5);
    test->Check(!ZelkKeyControls::Typing(client), "Esc ile sohbet kapandı");
}

Routine Round::Jumps(Ref<Character::ZelkStanceVisual> visual, Ref<UI::ZelkStanceKeys> stance)
{
    int32_t jumpsBefore = visual->JumpArcs;
    RealInput::Key(Vk::Space);
    // Short enough to look while the avatar is still in the air.
    co_await RealSeconds(0.3);
    test->Check(visual->JumpArcs == jumpsBefore + 1 && visual->Jumping(*client->Self),
                Format("Space → zıplama (yükseklik {0:0.0} m, süre {1:0.00} sn)", visual->jumpHeight, visual->jumpTime));
    co_await test->Shot("build_tus_ziplama.png");

    // Lets the first jump end, so that it does not count in the next round.
    co_await RealSeconds(1.2);
    jumpsBefore = visual->JumpArcs;
    const int32_t refusedBefore = stance->JumpRefused;
    co_await Hold(Vk::Space, 2.5);
    co_await RealSeconds(1);
    const int32_t jumps = visual->JumpArcs - jumpsBefore, refused = stance->JumpRefused - refusedBefore;
    // More than one jump shows that the repeating key starts a new one after landing; a refusal
    // shows that a repeat in mid-air is turned down.
    test->Check(jumps > 1 && refused > 0,
                Format("Space basılı 2.5 sn: {0} zıplama (inince tuş tekrarıyla yeniden), {1} tekrar reddedildi (zaten zıplıyor)",
                       jumps, refused));
}

}

Routine Hold(uint16_t vk, double seconds)
{
    {
        // The inner block lets the key go before the last wait, so callers read their values after
        // the release has had time to work.
        const HeldKey held(vk);
        co_await RealSeconds(seconds);
    }
    co_await RealSeconds(0.35);
}

Routine Run(Ref<Scenario> scenario, Ref<Game::ZelkGameClient> client)
{
    RealInput::Focus();
    co_await RealSeconds(0.5);
    // Real input goes to whichever window is in front, so without the focus the round is left out
    // with a warning.
    if (!RealInput::IsForeground())
        co_return scenario->Warn("tuş turu atlandı: oyun penceresi önde değil (gerçek girdi gönderilemez)");
    Round round{scenario, client, Engine::FindAny<ZelkKeyControls>(), client->camRig};
    if (!round.keys || !round.rig || !client->Self)
        co_return scenario->Fail(Format("tuş turu: bileşen yok (tuş {0}, kamera {1})", bool(round.keys), bool(round.rig)));
    // Only a note: the round still runs, with its keys put into the engine's own queue.
    if (!RealInput::ComesFromSystem())
        scenario->Skip("pencere sisteminden girdi", "pencere yok ya da X11 değil; tuşlar motorun girdi kuyruğuna konuyor");

    co_await round.CameraKeys();
    co_await round.Mouse();
    bool walked = false;
    for (size_t i = 0; i < std::size(WalkingKeys) && !walked; i++) {
        // Asked before each key, because the connection may have been lost during the walk before.
        if (!client->Self || client->Phase != Net::NetPhase::InWorld)
            co_return scenario->Fail("tuş turu: oyundan düşüldü");
        co_await round.WalkWith(WalkingKeys[i], &walked);
    }
    if (!walked)
        scenario->Warn("W/A/S/D: dört yön de kapalı, yürüme denetlenemedi");
    co_await round.ChatLine();

    const auto visual = Engine::FindAny<Character::ZelkStanceVisual>();
    const auto stance = Engine::FindAny<UI::ZelkStanceKeys>();
    if (!visual || !stance)
        co_return scenario->Fail("zıplama bileşeni yok");
    co_await round.Jumps(visual, stance);
    scenario->Step(Format("tuş turu bitti; bırakılan girdi {0}", RealInput::Dropped()));
}

}
