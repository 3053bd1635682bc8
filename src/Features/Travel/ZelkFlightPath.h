#pragma once

#include "Engine/Core/Math.h"
#include "Protocol/Game/World/RideMessages.h"

#include <functional>
#include <optional>
#include <vector>

namespace Zelk::Game {

/// One flight along a line of the map: it turns and climbs smoothly, and banks in its turns. Angles are radians; a yaw is 0
/// towards +z and grows towards +x.
class ZelkFlightPath {
public:
    using Vec3 = Engine::Vec3;
    using Ground = std::function<float(float x, float z)>;    // may be unset

    struct RawPoint {
        float X = 0, Y = 0, Z = 0;    // y is above the ground
        int32_t HSpeed = 0;
    };
    using Raw = std::vector<RawPoint>;

    static constexpr float FlySpeedRate = 1.5f, TakeOffRise = 4;
    static constexpr float TurnRate = 0.4f, PitchRate = 1.2f;    // a second
    static constexpr float MaxRoll = 0.7853982f, MaxClimb = 0.3926991f, TwoPi = 6.2831855f;

    static std::optional<Protocol::Game::FlyStateInfo> Parse(std::string_view data);
    static std::string EndFlyPayload(int32_t index);

    static Raw Usable(Raw raw);    // without the points that lie off the map
    static std::optional<ZelkFlightPath> Build(const Raw& raw, const Vec3& start, const Ground& ground);    // from the nearer end
    static std::optional<ZelkFlightPath> Resume(const Raw& raw, const Ground& ground, uint8_t dir, uint8_t cur, uint8_t next,
                                                float heading);

    std::vector<Vec3> Points;
    std::vector<int32_t> HSpeeds;    // how much faster it goes towards each
    int32_t Dir = 1, Cur = 0, Next = 1;
    bool Finished = false;
    float HSpeedOffset = 0;
    float Heading = 0;
    float MaxDirOffset = 0, CurDirOffset = 0;    // the whole turn of this segment, and what is left of it
    float MaxPitch = 0, CurPitch = 0;

    void Step(Vec3& pos, float runSpeed, float dt);
    int32_t EndIndex() const { return Cur; }
    float Roll() const;
    float PitchX() const;
    Engine::Quat Tilt() const;

    static float YawOf(float x, float z);
    static float Flat2(const Vec3& a, const Vec3& b);    // the squared distance on the ground
    void SetMaxDirOffset(float dirNew, float dirOld);
    void SetMaxPitch(const Vec3& v);
    void Plane();                             // works out the segment
    bool ToPoint(float offset, Vec3& pos);    // so far behind the next point; false: the path ends there
    void TurnAndPitch(float targetDir, float dt);

private:
    ZelkFlightPath(const Raw& raw, const Ground& ground);
    bool Has(int32_t index) const { return size_t(index) < Points.size(); }
    Vec3 Segment() const { return Points[size_t(Next)] - Points[size_t(Cur)]; }
    void AimAlongSegment();

    float _length = 0;
    Vec3 _direction;
};

}
