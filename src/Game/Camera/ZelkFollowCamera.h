#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Game/Camera/ZelkCameraAlpha.h"

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>

namespace Zelk::Game {

class IZelkPointerInput;
class ZelkAvatar;
class ZelkCameraBoxes;

/// Moves its node, which carries the camera, behind the player's character. The player turns and zooms it; what stands in
/// the way pulls it in, or is seen through. Yaw and pitch are degrees, steps of them radians, distances metres.
class ZelkFollowCamera : public Engine::Component {
public:
    using Vec3 = Engine::Vec3;
    using Object = Engine::Ref<Engine::Node>;

    static constexpr float DefaultPitchRad = 0.61f, PitchLimitRad = 1.3962634f;
    static constexpr float DefaultDistance = 20, MinDistance = 0.5f;
    static constexpr float LookAtAlt = 0.8f;
    static constexpr float MaxLockAngleDeg = 35;
    static constexpr int32_t Eye3D = 0, Eye25D = 1, Eye2D = 2;
    static constexpr const char* LegacyFlag = "-zelkKameraEski";    // orbit and zoom, nothing else
    static constexpr const char* AutoFollowKey = "ui_IsAutoFollow";

    // Set by the scene and by who wires it.
    Object target;
    int32_t profession = -1;    // of the target
    float minDistance = MinDistance;
    float maxDistance = -1;    // above 0: in place of the usual one
    std::shared_ptr<IZelkPointerInput> input;
    std::function<float(float x, float z)> groundAt;
    std::function<std::string()> mapName;
    std::function<bool()> middleHeld;                    // the player drags the camera; unset: as the device says
    std::shared_ptr<ZelkCameraBoxes> boxes;              // in place of the map's own
    std::function<Object(int32_t index)> mapObjectOf;    // in place of a search through the scene

    float yaw = 0;    // 0 .. 360. Its character's own: it stands behind it
    float pitch = DefaultPitchRad * Degrees;
    float distance = DefaultDistance;

    // What the player asks for. Zoom outwards is positive.
    void YawEx(float radians);
    void PitchEx(float radians);
    void ZoomEx(float metres);
    void ResetPitch();
    void ResetSpeed() { _yawSpeed = StartYawSpeed; }

    // Swings behind the character while that finds its way alone.
    bool FollowMode = false;
    void AutoPathWalking(bool walking);
    void SetEyeTypeFollow();
    void SetEyeTypeFree();

    static int32_t EyeState();
    static bool Legacy();
    static bool AutoFollowOption();
    static inline std::optional<int32_t> EyeStateOverride;                   // for tests
    static inline std::optional<bool> LegacyOverride, AutoFollowOverride;    // for tests

    void Step(float dt, double now);    // once a frame
    void SnapNow();                     // to its place at once
    void Place();

    static float MaxDistance();
    float MaxDist();    // how far it may zoom out
    float PitchRad() const { return pitch * Radians; }
    float LookAtHeight();    // above the character's feet
    Vec3 Focus();            // what it looks at
    Vec3 ToEye() const;      // from there, of length 1
    float PlayerDirRad();
    static float LockPitchDeg2D() { return LockPitch(1); }
    static float LockPitchDeg25D(float far);
    static float Norm(float a);      // 0 .. 2 pi
    static float NormEx(float a);    // -pi .. pi

    // What stands in its way.
    float SaveDistance() const { return _saveDist; }                            // that the player wants
    bool Limited() const { return _limited; }                                   // pulled in
    bool Locked() const { return _lock; }                                       // zooming has to wait
    bool Recovering() const { return _recovering; }                             // on its way back out
    float ObstacleDistance(float yawDeg, float pitchDeg, float far);            // to the first one; 0: none
    bool DoEarthBlock(const Vec3& look, const Vec3& eye, const Vec3& toEye);    // pulls it in; whether it had to
    const std::set<int32_t>& SeeThroughNow() const { return _seeThrough; }
    void ShowWhole() { _alphaObjs.Clear(); }    // what is seen through now, until its next step
    ZelkCameraBoxes* Boxes();                   // null: the map has none
    Object MapObject(int32_t index);

    // The whole view shakes.
    static void Shock(float altitude, float maxTime, float frequency);
    static float ShockOffset(double now);
    static std::optional<float> ShockOffsetAt(float t, float a, float maxTime, float cyc, float minish);    // none: it is over
    static inline int32_t Shocks = 0;

    void LateUpdate() override;
    void Disable() override;

private:
    static constexpr float Degrees = 57.29578f, Radians = 0.017453292f;
    static constexpr float StartYawSpeed = 0.7853982f;
    struct Hit {
        float Distance = 0;
        bool Any = false;
    };
    struct Line {
        Engine::Vec3 Look, ToEye;
        float Rate = 0, Limit = 0;    // how much it climbs a metre
        bool operator==(const Line&) const = default;
    };

    static float LockPitch(float share);
    void Changed();    // by the player
    void TakeInput();
    void FollowStep(float dt);
    void TurnBehind(float byRadians, float dt);
    void TakeSteps(bool legacy);
    void PlaceAt(const Vec3& look);
    Engine::Ref<ZelkAvatar> Avatar();

    void CameraState(const Vec3& look);
    Hit GroundHit(const Line& line);
    Hit FindGround(const Line& line) const;
    float FrontBlock(const Vec3& look, const Vec3& eye, const Vec3& toEye, float far);
    std::optional<float> DoTestCameraBack(const Vec3& look, const Vec3& eye, const Vec3& toEye);
    std::optional<float> RoomBehind(const Vec3& look, const Vec3& eye, const Vec3& toEye);
    void DoCameraBack(float returnDist);
    void SeeThrough(const Vec3& look);
    bool IsInside(const Vec3& toEye) const;    // from where it looks: within the character

    double _now = 0;                                   // seconds
    float _curYaw = 0, _curPitch = 0, _curZoom = 0;    // asked for in this frame
    float _dYaw = 0, _dPitch = 0, _dZoom = 0;          // done in this frame
    float _maxDist = -1;

    // The follow mode
    double _endChangeTime = 0;    // until then the player has the camera
    float _yawSpeed = StartYawSpeed;
    int32_t _roundType = 0;    // the way it turns: 1, -1, or 0 while it doesn't

    // Obstacles. Times are milliseconds
    bool _limited = false, _lock = false, _recovering = false;
    double _startMoveFrontMs = 0, _recoveredMs = 0;
    float _startPointDist = 0;
    float _saveDist = DefaultDistance;
    float _distAfter = std::numeric_limits<float>::quiet_NaN();    // at the end of the last step: who else changes it is obeyed
    std::shared_ptr<ZelkCameraBoxes> _mapBoxes;
    std::optional<std::string> _boxesMap;
    std::optional<std::unordered_map<int32_t, Object>> _mapObjects;
    double _mapObjectsAt = 0;
    Line _groundLine;    // that was looked along last
    Hit _groundHit;      // what was found along that line
    double _groundTime = -1;
    std::set<int32_t> _seeThrough;
    ZelkCameraAlpha _alphaObjs, _alphaPlayer;

    Engine::Ref<ZelkAvatar> _avatar;
    Object _avatarOf;

    static inline float _shockA = 0, _shockMax = 0, _shockCyc = 0, _shockMinish = 0;
    static inline double _shockT0 = -1;    // below 0: none
};

}
