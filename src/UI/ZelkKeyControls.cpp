/*
 * Walks the character and turns the camera by keys while the character is in the world. Each frame
 * Update first sees to the navigation among controls, then reads the walking keys, then the camera
 * keys. Walking keys become a direction relative to the camera, then a reachable point a little
 * ahead, then a request to the client, which is limited in rate while the keys stay the same. What
 * was sent, held back or blocked is kept in flags between frames, and StopWalking reads them to
 * decide whether a release needs a stop.
 */
#include "UI/ZelkKeyControls.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/EventSystem.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Running.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Settings/ZelkSettings.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkFollow.h"
#include "UI/Chat/ZelkChatBox.h"
#include "UI/PlayerAction.h"
#include "UI/UiPart.h"
#include "UI/ZelkGameUi.h"

#include <cmath>
#include <numbers>

namespace Zelk::UI {

namespace Keys = Settings::ZelkKeyBindings;
using Game::ZelkFollowCamera;

namespace {

struct Direction {
    const char* Key;
    int32_t Flag;
    float X, Z;
};
// The flags add up to one number for the held keys, and the ways add up too: up and right give 5
// and (1, 1). Up and down give 3 and no way at all, which ends in StandAndTurn without a turn.
constexpr Direction Directions[] = {
    {Keys::MoveUp, 1, 0, 1},
    {Keys::MoveDown, 2, 0, -1},
    {Keys::MoveRight, 4, 1, 0},
    {Keys::MoveLeft, 8, -1, 0},
};

enum class Turn { Yaw, Zoom, Pitch };
struct CameraKey {
    const char* Key;
    Turn What;
    float Way;
};
// TurnCamera uses one index for this table and for the repeats in _rep, so CameraKeys has to fit
// its length.
constexpr CameraKey CamNames[] = {
    {Keys::CamTurnLeft1, Turn::Yaw, -1}, {Keys::CamTurnLeft2, Turn::Yaw, -1}, {Keys::CamTurnRight1, Turn::Yaw, 1},
    {Keys::CamTurnRight2, Turn::Yaw, 1}, {Keys::CamTurnUp1, Turn::Zoom, -1},  {Keys::CamTurnUp2, Turn::Zoom, -1},
    {Keys::CamTurnDown1, Turn::Zoom, 1}, {Keys::CamTurnDown2, Turn::Zoom, 1}, {Keys::CamExtend1, Turn::Pitch, -1},
    {Keys::CamExtend2, Turn::Pitch, -1}, {Keys::CamCut1, Turn::Pitch, 1},     {Keys::CamCut2, Turn::Pitch, 1},
};

// These rows only list the keys and have no Do: walking depends on keys being held, which
// WalkingKeys reads itself. Of each pair of camera keys the first is listed.
const PlayerAction moveActions[]{{{.Place = 10, .Key = Keys::MoveUp, .Listed = KeyHeading::Walking, .GameText = 7091}},
                                 {{.Place = 11, .Key = Keys::MoveDown, .Listed = KeyHeading::Walking, .GameText = 7095}},
                                 {{.Place = 12, .Key = Keys::MoveLeft, .Listed = KeyHeading::Walking, .GameText = 7092}},
                                 {{.Place = 13, .Key = Keys::MoveRight, .Listed = KeyHeading::Walking, .GameText = 7094}}};
const PlayerAction cameraActions[]{{{.Place = 600, .Key = Keys::CamTurnDown1, .Listed = KeyHeading::Camera, .GameText = 5257}},
                                   {{.Place = 601, .Key = Keys::CamTurnUp1, .Listed = KeyHeading::Camera, .GameText = 5258}},
                                   {{.Place = 602, .Key = Keys::CamTurnRight1, .Listed = KeyHeading::Camera, .GameText = 5260}},
                                   {{.Place = 603, .Key = Keys::CamTurnLeft1, .Listed = KeyHeading::Camera, .GameText = 5261}},
                                   {{.Place = 604, .Key = Keys::CamCut1, .Listed = KeyHeading::Camera, .GameText = 5262}},
                                   {{.Place = 605, .Key = Keys::CamExtend1, .Listed = KeyHeading::Camera, .GameText = 5263}}};

// Unscaled, so the limits on requests and repeats don't stretch when the game's time is slowed.
double Now() { return Engine::Time::Unscaled(); }

}

const UiPart keyControlsPart =
    OnCanvas<ZelkKeyControls>(570, [](ZelkGameUi& ui) { ZelkKeyControls::Attach(ui.MyNode(), ui.client); });

Ref<ZelkKeyControls> ZelkKeyControls::Attach(Node& host, const Ref<ZelkGameClient>& client)
{
    const Ref<ZelkKeyControls> keys = host.Add<ZelkKeyControls>();
    keys->_client = client;
    Engine::Application::FocusChanged.Subscribe<&ZelkKeyControls::OnFocus>(keys.Get());
    return keys;
}

/// The keys are up then, but the character goes on to where it was sent.
void ZelkKeyControls::OnFocus(bool gained) { _moveKeyDown = _moveKeyDown && gained; }

float ZelkKeyControls::TurnSpeedYaw() { return Settings::ZelkSettings::GetFloat("ui_TurnSpeedYaw"); }

bool ZelkKeyControls::Typing(const Ref<ZelkGameClient>& client)
{
    return (client && client->ui && client->ui->Chat && client->ui->Chat->Typing()) || Keys::Typing();
}

bool ZelkKeyControls::InWorld() const { return _client && _client->InTheWorld(); }

void ZelkKeyControls::Update()
{
    const bool inWorld = InWorld();
    // This stands before the early return, since leaving the world is when navigation has to be
    // given back.
    GuardNavigation(inWorld);
    if (!inWorld) {
        // Nothing may carry over into the next stay: an old flag could send a stop for a walk that
        // ended with the last one.
        _moveKeyDown = _falseMove = _cacheCmd = _perform = false;
        for (auto& repeat : _rep)
            repeat.Reset();
        return;
    }
    const bool typing = Typing(_client);
    WalkingKeys(typing);
    TurnCamera(typing);
}

// A component that is switched off gets no more updates, so navigation is given back here.
void ZelkKeyControls::Disable() { GuardNavigation(false); }

/// Keys that walk must not move the selection among the controls as well.
void ZelkKeyControls::GuardNavigation(bool inWorld)
{
    const auto system = Engine::Ui::EventSystem::Current();
    // _navigated has a value exactly while navigation is held back. If that already fits, there is
    // nothing to do, and the system's own setting is not overwritten by the false set here.
    if (!system || inWorld == _navigated.has_value())
        return;
    if (inWorld) {
        _navigated = system->Navigates;
        system->Navigates = false;
    } else {
        system->Navigates = *std::exchange(_navigated, {});
    }
}

// ---- walking

void ZelkKeyControls::WalkingKeys(bool typing)
{
    // No stop is sent here: a character on its way keeps going while the player types.
    if (typing || (_client->combat && _client->combat->Dead())) {
        _moveKeyDown = false;
        return;
    }
    int32_t keys = 0;
    Vec2 way;
    for (const Direction& direction : Directions)
        if (Keys::HeldLoose(direction.Key)) {
            keys |= direction.Flag;
            way += {direction.X, direction.Z};
        }
    if (keys == 0)
        return StopWalking();
    MoveDir = KeyDirection(way.X, way.Y, _client->camRig ? _client->camRig->yaw : 0);
    _moveKeyDown = true;
    Walk(keys);
}

void ZelkKeyControls::Walk(int32_t keys)
{
    constexpr const char* reason = "klavyeyle yürüme";
    constexpr float slowest = 1.5f, ahead = 0.8f;    // seconds
    // With key walking switched off, neither a running auto path nor a follow is broken off.
    if (!Settings::ZelkSettings::GetBool("ui_UseKeyMove"))
        return;
    if (auto* const path = Systems::Running<World::ZelkAutoPath>())
        path->Cancel(reason);
    Game::ZelkFollow::Stop(reason);

    const Game::ZelkAvatar& self = *_client->Self;
    // It remembers the last point asked for, so each call checks the stretch in between as well.
    // That works only if the points come in order from the character outwards, as TryGetMovePos
    // asks for them.
    const auto isFree = [this, before = self.Pos2()](float x, float z) mutable {
        const Vec2 last = std::exchange(before, {x, z});
        return _client->IsWalkable(x, z) && (!_client->Paths || _client->Paths->IsOpenBetween(last, before));    // no fence
    };
    // At a speed of 5 the limit is 4, so the furthest point tried is 3.5 ahead. A speed below 1.5
    // counts as 1.5, which gives a limit of 1.2 and a point 1 ahead.
    const auto target = TryGetMovePos(isFree, self.Pos2(), MoveDir, std::max(self.MoveSpeed(), slowest) * ahead);
    if (!target)
        return StandAndTurn();
    LastKeyTarget = *target;
    _falseMove = false;
    // The same keys within the interval send nothing and are only noted as held back. Other keys
    // get through at once, so a change of direction isn't delayed.
    if (Now() - _cachedTime <= MoveCmdInterval && keys == _cacheKeyFlag) {
        _cacheCmd = true;
        return;
    }
    if (_client->RequestKeyMove(*target)) {
        _perform = false;
        KeyMovesSent++;
    }
    // The time counts from the attempt, even a refused one, so a refusal isn't repeated every
    // frame.
    _cachedTime = Now();
    _cacheCmd = false;
    _cacheKeyFlag = keys;
}

/// It can't go there: it looks there.
void ZelkKeyControls::StandAndTurn()
{
    FalseMoves++;
    _falseMove = true;
    Game::ZelkAvatar& self = *_client->Self;
    if (MoveDir != Vec2())
        self.SetDir(std::atan2(MoveDir.X, MoveDir.Y));
    // _perform marks that this was done: while the way stays blocked, later frames turn the
    // character but don't stop it again.
    if (self.Moving() && !_perform)
        self.Stop();
    _perform = true;
}

void ZelkKeyControls::StopWalking()
{
    const bool isMoving = _client->Self->Moving();
    // After a blocked step a stop is sent only if a command was held back. Otherwise the keys must
    // have been down and the character moving, so a walk begun by a click goes on when no key was
    // touched.
    const bool stops = _falseMove ? _cacheCmd && (isMoving || _perform) : _moveKeyDown && isMoving;
    if (stops) {
        _client->StopKeyMove();
        KeyStopsSent++;
        _cacheCmd = false;
    }
    _moveKeyDown = _falseMove = _perform = false;
}

Vec2 ZelkKeyControls::KeyDirection(float x, float z, float camYawDeg)
{
    if (x == 0 && z == 0)
        return {};
    // The way is turned by the camera's yaw: forward (0, 1) at 90 degrees becomes (1, 0). Dividing
    // by the length keeps diagonals from reaching further: (1, 1) at 0 degrees becomes about
    // (0.71, 0.71).
    const float yaw = camYawDeg * std::numbers::pi_v<float> / 180, sine = std::sin(yaw), cosine = std::cos(yaw);
    const Vec2 way{x * cosine + z * sine, z * cosine - x * sine};
    return way / way.Length();
}

/// As far as the ground allows without a gap, and at least into the next unit.
std::optional<Vec2> ZelkKeyControls::TryGetMovePos(const Walkable& walkable, Vec2 from, Vec2 dir, float maxDist)
{
    constexpr float step = 0.5f;
    constexpr int mostSteps = 32;
    // Walk can't fall below this, its limit being at least 1.2.
    if (dir.Length() < 1e-3f || maxDist <= step)
        return {};
    std::optional<Vec2> target;
    for (int i = 1; i <= mostSteps && (i == 1 || float(i) * step < maxDist); i++) {
        const Vec2 point = from + dir * (float(i) * step);
        // The first closed point ends the search, even if the ground beyond it is open; the last
        // open one stays the target.
        if (!walkable(point.X, point.Y))
            break;
        target = point;
    }
    const auto cell = [](float at) { return std::trunc(at); };
    // From 10.2 to 10.7 is the same unit and counts as no way, while 11.2 would do. One axis that
    // changes is enough.
    if (target && cell(target->X) == cell(from.X) && cell(target->Y) == cell(from.Y))
        return {};
    return target;
}

// ---- the camera

void ZelkKeyControls::TurnCamera(bool typing)
{
    const double now = Now();
    // Half of what a repeat lasts: the same turn a second at any frame rate.
    const float step = std::max(Engine::Time::Delta(), Settings::ZelkKeyRepeat::Interval) / 2;
    for (size_t i = 0; i < CameraKeys; i++) {
        const CameraKey& key = CamNames[i];
        bool held = Keys::HeldExact(key.Key);
        // While the player types, a key counts only if it is bound with a modifier; a plain one
        // belongs to the text.
        if (held && typing) {
            Engine::Key code;
            int32_t modifiers = 0;
            held = Keys::TryGet(key.Key, code, modifiers) && modifiers != Keys::FlagNone;
        }
        const Ref<ZelkFollowCamera> camera = _client->camRig;
        // Fire comes first in the condition, so the repeat follows its key even while there is no
        // camera.
        if (!_rep[i].Fire(held, now) || !camera)    // without the gate: held keys would shut it for those that are pressed
            continue;
        CameraKeyEvents++;
        switch (key.What) {
        case Turn::Yaw: camera->YawEx(key.Way * step * TurnSpeedYaw()); break;
        case Turn::Zoom: camera->ZoomEx(key.Way * step * ZoomSpeed); break;
        case Turn::Pitch: camera->PitchEx(key.Way * step * TurnSpeedPitch); break;
        }
    }
}

}
