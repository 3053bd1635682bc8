/*
 * Carries a flyer along a line of map points, in either direction. Build starts a flight at the
 * nearer end and Resume takes one up from stored indices; both end in a current segment from Cur
 * to Next. Step is then called each frame: it turns, moves the position, and goes through ToPoint
 * when the segment's end is passed. Length and direction of the segment are cached, so Plane must
 * run after Cur, Next or their points change. Roll and PitchX read the angles that TurnAndPitch
 * leaves behind.
 */
#include "Features/Travel/ZelkFlightPath.h"

namespace Zelk::Game {

using Engine::Quat;
using Engine::Vec3;

namespace {

constexpr float Pi = ZelkFlightPath::TwoPi / 2, Degrees = 57.29578f;
constexpr float Hair = 0.001f;       // of an angle or a distance: as good as none
constexpr float Acceleration = 4;    // of the bonus to the speed

float Wrapped(float angle)
{
    constexpr float turn = ZelkFlightPath::TwoPi;
    // Rounding can push the remainder a hair outside the turn, hence the clamp. For -1 the floor
    // is -1, which gives about 5.283; NaN and infinity become 0.
    return std::isfinite(angle) ? std::clamp(angle - std::floor(angle / turn) * turn, 0.0f, turn) : 0;
}

/// The shorter way from one yaw to another, with its sign.
float Turn(float to, float from)
{
    // Both yaws must already lie within one turn. From 6.2 to 0.1 the difference is -6.1, lifted
    // to about 0.183: a small turn across zero instead of nearly a full one back.
    const float turn = to - from + (to < from ? ZelkFlightPath::TwoPi : 0);
    return turn > Pi ? turn - ZelkFlightPath::TwoPi : turn;
}

// Lands exactly on the target once it is within reach. A negative step would hand std::clamp its
// bounds in the wrong order.
float Towards(float value, float target, float most) { return std::clamp(target, value - most, value + most); }

}

std::optional<Protocol::Game::FlyStateInfo> ZelkFlightPath::Parse(std::string_view data)
{
    return Protocol::Game::FlyStateInfo::TryParse(data);
}

std::string ZelkFlightPath::EndFlyPayload(int32_t index) { return Protocol::Game::ArchiveExtensions::Pack(index); }

float ZelkFlightPath::YawOf(float x, float z) { return Wrapped(std::atan2(x, z)); }

float ZelkFlightPath::Flat2(const Vec3& a, const Vec3& b) { return Vec3{a.X - b.X, 0, a.Z - b.Z}.LengthSquared(); }

// ---- beginning

ZelkFlightPath::Raw ZelkFlightPath::Usable(Raw raw)
{
    // One test of the sum finds NaN or infinity in each coordinate, as opposite infinities add up
    // to NaN.
    std::erase_if(raw, [](const RawPoint& p) { return p.X < 0.5f || p.Z < 0.5f || !std::isfinite(p.X + p.Y + p.Z); });
    return raw;
}

ZelkFlightPath::ZelkFlightPath(const Raw& raw, const Ground& ground)
{
    for (const RawPoint& point : Usable(raw)) {
        Points.push_back({point.X, point.Y + (ground ? ground(point.X, point.Z) : 0), point.Z});
        HSpeeds.push_back(point.HSpeed);
    }
}

std::optional<ZelkFlightPath> ZelkFlightPath::Build(const Raw& raw, const Vec3& start, const Ground& ground)
{
    ZelkFlightPath path(raw, ground);
    if (path.Points.size() < 2)
        return std::nullopt;
    // With three points and the start nearer to the last, this gives Dir -1, Cur 2 and Next 1. A
    // tie flies forwards.
    if (Flat2(start, path.Points.back()) < Flat2(start, path.Points.front())) {
        path.Dir = -1;
        path.Cur = int32_t(path.Points.size()) - 1;
        path.Next = path.Cur - 1;
    }
    // The end point gives way to the flyer's own place, lifted. This must come before Plane, which
    // measures from it.
    path.Points[size_t(path.Cur)] = start + Vec3{0, TakeOffRise, 0};
    path.Plane();
    path.Heading = YawOf(path.Segment().X, path.Segment().Z);
    path.SetMaxPitch(path.Segment());
    return path;
}

std::optional<ZelkFlightPath> ZelkFlightPath::Resume(const Raw& raw, const Ground& ground, uint8_t dir, uint8_t cur, uint8_t next,
                                                     float heading)
{
    ZelkFlightPath path(raw, ground);
    // The direction arrives as an unsigned byte, so 255 means -1: 255 with cur 3 and next 2 is
    // accepted.
    path.Dir = int8_t(dir);
    path.Cur = cur;
    path.Next = next;
    if (std::abs(path.Dir) != 1 || !path.Has(cur) || !path.Has(next) || cur + path.Dir != next)
        return std::nullopt;
    path.Plane();
    path.Heading = Wrapped(heading);
    // The turn still to be made is measured from Heading, which therefore has to be set first.
    path.AimAlongSegment();
    return path;
}

// ---- segments

void ZelkFlightPath::Plane()
{
    _length = Segment().Length();
    _direction = Segment().Normalized();
}

void ZelkFlightPath::SetMaxDirOffset(float dirNew, float dirOld) { MaxDirOffset = CurDirOffset = Turn(dirNew, dirOld); }

void ZelkFlightPath::SetMaxPitch(const Vec3& v)
{
    // The length test also keeps the division below away from zero. A steep (3, 4, 0) has a pitch
    // of about 0.927 and is cut to MaxClimb.
    const bool isLevel = std::abs(v.Y) <= 0.0001f || v.LengthSquared() < 0.0001f;
    MaxPitch = isLevel ? 0 : std::clamp(std::asin(std::clamp(v.Y / v.Length(), -1.0f, 1.0f)), -MaxClimb, MaxClimb);
}

void ZelkFlightPath::AimAlongSegment()
{
    SetMaxDirOffset(YawOf(Segment().X, Segment().Z), Heading);
    SetMaxPitch(Segment());
}

bool ZelkFlightPath::ToPoint(float offset, Vec3& pos)
{
    // Distance left over is carried across short segments: 5 over segments of 3 and 4 ends 2 into
    // the second. At the path's end pos stays untouched and Cur is the last point, which EndIndex
    // then reports.
    for (;; offset -= _length) {
        Cur = Next;
        Next += Dir;
        if (!Has(Next)) {
            Finished = true;
            return false;
        }
        Plane();
        if (offset < _length)
            break;
    }
    pos = Points[size_t(Cur)] + _direction * offset;
    AimAlongSegment();
    return true;
}

// ---- a frame

void ZelkFlightPath::Step(Vec3& pos, float runSpeed, float dt)
{
    Finished = Finished || !Has(Next);
    // Standing on the next point leaves no direction to fly in, so such points are passed before
    // one is worked out.
    while (!Finished && Distance(Points[size_t(Next)], pos) < Hair)
        ToPoint(0, pos);
    if (Finished)
        return;

    const Vec3 ahead = Points[size_t(Next)] - pos;
    TurnAndPitch(YawOf(ahead.X, ahead.Z), dt);
    if (const float bonus = float(HSpeeds[size_t(Next)]); std::abs(bonus - HSpeedOffset) > 0.1f)
        HSpeedOffset = Towards(HSpeedOffset, bonus, Acceleration * dt);

    const Vec3 moved = pos + ahead.Normalized() * ((runSpeed * FlySpeedRate + HSpeedOffset) * dt);
    // Progress is projected onto the segment, so a position beside the line still counts: 10.5
    // along a segment of 10 carries 0.5 on.
    if (const float overshoot = Dot(moved - Points[size_t(Cur)], _direction) - _length; overshoot >= 0)
        ToPoint(overshoot, pos);
    else
        pos = moved;
}

void ZelkFlightPath::TurnAndPitch(float targetDir, float dt)
{
    if (const float turn = Turn(targetDir, Heading); std::abs(turn) > Hair) {
        const float made = Towards(0, turn, TurnRate * dt);
        // Taking the target itself on the last step keeps rounding errors out of Heading.
        Heading = made == turn ? targetDir : Wrapped(Heading + made);
        CurDirOffset = std::abs(turn - made) <= Hair ? 0 : turn - made;
    }
    if (std::abs(MaxPitch - CurPitch) > Hair)
        CurPitch = Towards(CurPitch, MaxPitch, PitchRate * dt);
}

/// Grows until the middle of a turn and is gone at its end.
float ZelkFlightPath::Roll() const
{
    if (std::abs(CurDirOffset) < Hair)
        return 0;
    // For a whole turn of 1, the roll is -0.2 with 0.8 left, -0.5 at the middle and -0.2 again
    // with 0.2 left.
    const bool inFirstHalf = MaxDirOffset >= 0 ? CurDirOffset > MaxDirOffset / 2 : CurDirOffset <= MaxDirOffset / 2;
    const float roll = inFirstHalf ? CurDirOffset - MaxDirOffset : -CurDirOffset;
    // A roll with the same sign as the turn would bank outwards. It arises when more is left than
    // the whole turn, and counts as none.
    return MaxDirOffset * roll > 0 ? 0 : std::clamp(roll, -MaxRoll, MaxRoll);
}

float ZelkFlightPath::PitchX() const { return std::abs(CurPitch) < Hair ? 0 : -CurPitch; }

Quat ZelkFlightPath::Tilt() const
{
    return Quat::AngleAxis(Roll() * Degrees, {0, 0, 1}) * Quat::AngleAxis(PitchX() * Degrees, {1, 0, 0});
}

}
