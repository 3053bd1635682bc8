#include "Game/Camera/ZelkFollowCamera.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/SunShadow.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Map/ZelkMapObject.h"

// What stands between the camera and the character: the ground and boxes pull it in, some things are seen through.
namespace Zelk::Game {

using Engine::Vec3;

namespace {

constexpr float MoveBackBufferMs = 800;    // after it was pulled in
constexpr float RecoverMs = 4500;
constexpr float MinEyeZoom = 1;                                    // nearer, the character itself is in the way
constexpr float SeeThroughAlpha = 63 / 255.0f, PlayerAlpha = 0;    // one would see the inside of the head
constexpr float Nothing = 0.00001f;

}

/// The ground that rises above a line. Mostly a frame asks for the same one twice.
ZelkFollowCamera::Hit ZelkFollowCamera::GroundHit(const Line& line)
{
    if (std::exchange(_groundTime, _now) != _now || line != _groundLine) {
        _groundHit = FindGround(line);
        _groundLine = line;
    }
    return _groundHit;
}

ZelkFollowCamera::Hit ZelkFollowCamera::FindGround(const Line& line) const
{
    constexpr float step = 0.1f, aboveGround = 0.1f;
    if (!groundAt)
        return {};
    const auto& [look, toEye, rate, limit] = line;
    for (float a = step; a < limit; a += step) {
        const float ground = groundAt(look.X + toEye.X * a, look.Z + toEye.Z * a) + aboveGround;
        if ((ground - look.Y) / a > rate) {
            const float before = a - step > step ? a - step : 0;
            return {before, before > 0};
        }
    }
    return {};
}

float ZelkFollowCamera::FrontBlock(const Vec3& look, const Vec3& eye, const Vec3& toEye, float far)
{
    const Hit ground = GroundHit({look, toEye, (eye.Y - look.Y) / far, far});
    const ZelkCameraBoxes* all = Boxes();
    const float box = all ? all->FrontHit(look, toEye, far) : 0;
    return ground.Any && box > 0 ? std::min(ground.Distance, box) : std::max(ground.Distance, box);
}

bool ZelkFollowCamera::DoEarthBlock(const Vec3& look, const Vec3& eye, const Vec3& toEye)
{
    const float block = FrontBlock(look, eye, toEye, distance);
    if (block > 0)
        distance = block;
    return block > 0;
}

float ZelkFollowCamera::ObstacleDistance(float yawDeg, float pitchDeg, float far)
{
    if (!(far > 0) || !target)
        return 0;
    const auto before = std::tuple(yaw, pitch, distance);
    std::tie(yaw, pitch, distance) = std::tuple(yawDeg, pitchDeg, far);
    const Vec3 look = Focus(), toEye = ToEye();
    std::tie(yaw, pitch, distance) = before;
    return FrontBlock(look, look + toEye * far, toEye, far);
}

/// How far it may go back out; none when it is there, 0 when nothing keeps it from where it is.
std::optional<float> ZelkFollowCamera::DoTestCameraBack(const Vec3& look, const Vec3& eye, const Vec3& toEye)
{
    const Hit ground = GroundHit({look, toEye, (eye.Y - look.Y) / distance, _saveDist});
    float free = ground.Distance;
    const ZelkCameraBoxes* all = Boxes();
    if (const bool isBox = all && all->BackHit(look, toEye, _saveDist, free); !ground.Any && !isBox)
        return std::abs(_saveDist - distance) <= 0.0001f ? 0 : _saveDist;
    if (free <= distance + Nothing)
        return std::nullopt;
    return std::min(free, _saveDist);
}

/// Further out it looks at a lower point, or from higher. What would be in the way there counts too, or it would come and go
/// for ever.
std::optional<float> ZelkFollowCamera::RoomBehind(const Vec3& look, const Vec3& eye, const Vec3& toEye)
{
    const std::optional<float> room = DoTestCameraBack(look, eye, toEye);
    if (!room || *room < Nothing)
        return room;
    const auto before = std::tuple(pitch, distance);
    distance = _saveDist;
    if (EyeState() == Eye25D)
        pitch = LockPitchDeg25D(distance);
    const Vec3 farLook = Focus(), farToEye = ToEye();
    std::tie(pitch, distance) = before;
    const std::optional<float> farRoom = DoTestCameraBack(farLook, farLook + farToEye * distance, farToEye);
    return farRoom ? std::min(*room, *farRoom) : farRoom;
}

void ZelkFollowCamera::CameraState(const Vec3& look)
{
    const double now = _now * 1000;
    const Vec3 toEye = ToEye(), eye = look + toEye * distance;
    if (DoEarthBlock(look, eye, toEye)) {
        _limited = _lock = true;
        _recovering = false;
        _startMoveFrontMs = now;
        return;
    }
    const std::optional<float> back = RoomBehind(look, eye, toEye);
    const bool isFree = back && *back > Nothing;
    const bool isHigh = eye.Y > target->WorldPosition().Y + LookAtAlt, hasWaited = now - _startMoveFrontMs > MoveBackBufferMs;
    if (_limited) {
        if (!back || (isFree && !(hasWaited && isHigh)))
            return;
        _limited = _lock = false;
    }
    if (!isHigh || !isFree) {
        _recovering = _lock = false;
        return;
    }
    _lock = false;
    if (!hasWaited)
        return;
    if (_recovering) {
        DoCameraBack(*back);
    } else {
        _recoveredMs = now;
        _startPointDist = distance;
        _recovering = true;
    }
}

void ZelkFollowCamera::DoCameraBack(float returnDist)
{
    const double now = _now * 1000;
    const float passed = float(now - std::exchange(_recoveredMs, now));
    distance = std::min(distance + (returnDist - _startPointDist) * passed / RecoverMs, returnDist);
    _recovering = distance < returnDist;
}

// ---- the map's boxes and things

ZelkCameraBoxes* ZelkFollowCamera::Boxes()
{
    if (boxes)
        return boxes.get();
    if (std::string map = mapName ? mapName() : ""; _boxesMap != map) {
        _mapBoxes = ZelkCameraBoxes::Load(map);
        _boxesMap = std::move(map);
        _mapObjects.reset();
        _alphaObjs.Clear();
    }
    return _mapBoxes.get();
}

ZelkFollowCamera::Object ZelkFollowCamera::MapObject(int32_t index)
{
    constexpr float lookAgainAfter = 1;    // the map may still be on its way
    if (mapObjectOf)
        return mapObjectOf(index);
    if (!_mapObjects || (_mapObjects->empty() && Engine::Time::Unscaled() - _mapObjectsAt > lookAgainAfter)) {
        _mapObjects.emplace();
        _mapObjectsAt = Engine::Time::Unscaled();
        for (const auto& object : Engine::FindAll<Map::ZelkMapObject>())
            _mapObjects->emplace(object->index, &object->MyNode());
    }
    const auto found = _mapObjects->find(index);
    return found == _mapObjects->end() ? nullptr : found->second;
}

void ZelkFollowCamera::SeeThrough(const Vec3& look)
{
    const std::set<int32_t> before = std::exchange(_seeThrough, {});
    const Vec3 way = MyNode().WorldPosition() - look;
    if (const ZelkCameraBoxes* all = Boxes(); all && way.Length() > 0.0001f) {
        all->AlphaObjects(look, way / way.Length(), distance, _seeThrough);
        std::set<int32_t> stay;    // the long step may pass over what is still there: it would flicker
        if (!before.empty())
            all->AlphaObjects(look, way / way.Length(), distance, stay, ZelkCameraBoxes::Step);
        std::set_intersection(before.begin(), before.end(), stay.begin(), stay.end(),
                              std::inserter(_seeThrough, _seeThrough.end()));
    }
    std::vector<Object> objects;
    for (const int32_t index : _seeThrough)
        if (const Object object = MapObject(index))
            objects.push_back(object);
    _alphaObjs.Apply(objects, SeeThroughAlpha);
    _alphaPlayer.Apply(distance < MinEyeZoom || IsInside(way) ? std::vector{target} : std::vector<Object>(), PlayerAlpha);
}

/// The ground may stop an eye that looks up within the figure's own clothes. Once hidden, the figure stays so a little farther
/// out: on uneven ground it would flicker.
bool ZelkFollowCamera::IsInside(const Vec3& toEye) const
{
    constexpr float hem = 0.55f, outside = 0.65f;    // of a figure of size 1; nearer, the cloth is cut open
    const float reach = (_alphaPlayer.Count() > 0 ? outside : hem) * target->Scale().X;
    return toEye.Y < 0 && toEye.X * toEye.X + toEye.Z * toEye.Z < reach * reach;
}

void ZelkFollowCamera::Disable()
{
    _alphaObjs.Clear();
    _alphaPlayer.Clear();
    Engine::SunShadow::Subject = 0;
}

}
