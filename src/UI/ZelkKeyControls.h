#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Settings/ZelkKeyRepeat.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <functional>
#include <optional>

namespace Zelk::UI {

/// Keys walk the own character, as the camera sees it, and turn, tilt and zoom the camera.
class ZelkKeyControls : public Engine::Component {
public:
    static constexpr float MoveCmdInterval = 0.5f;                   // seconds between requests to walk on
    static constexpr float TurnSpeedPitch = 0.8f, ZoomSpeed = 20;    // radians and metres a second
    static float TurnSpeedYaw();

    static Ref<ZelkKeyControls> Attach(Node& host, const Ref<ZelkGameClient>& client);

    static bool Typing(const Ref<ZelkGameClient>& client);    // the player writes: letters move nothing
    bool InWorld() const;

    // Points on the ground: x and z.
    static Vec2 KeyDirection(float x, float z, float camYawDeg);    // x to the right, z ahead; length 1, or 0
    using Walkable = std::function<bool(float x, float z)>;
    static std::optional<Vec2> TryGetMovePos(const Walkable& walkable, Vec2 from, Vec2 dir, float maxDist);

    Vec2 MoveDir;
    Vec2 LastKeyTarget;
    bool MoveKeyDown() const { return _moveKeyDown; }
    int32_t KeyMovesSent = 0, KeyStopsSent = 0, FalseMoves = 0, CameraKeyEvents = 0;

    void Update() override;
    void Disable() override;

private:
    static constexpr size_t CameraKeys = 12;

    void OnFocus(bool gained);
    void GuardNavigation(bool inWorld);
    void WalkingKeys(bool typing);
    void Walk(int32_t keys);
    void StandAndTurn();
    void StopWalking();
    void TurnCamera(bool typing);

    Ref<ZelkGameClient> _client;
    std::array<Settings::ZelkKeyRepeat, CameraKeys> _rep;
    std::optional<bool> _navigated;    // whether arrow keys moved the selection, before they walked

    bool _moveKeyDown = false;
    bool _falseMove = false;    // the last step led nowhere
    bool _cacheCmd = false;     // a request waits for its time
    bool _perform = false;      // it was made to stand where it is
    int32_t _cacheKeyFlag = 0;
    double _cachedTime = -100;
};

}
