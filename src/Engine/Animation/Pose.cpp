/*
 * Samples clips into bone places and blends two poses. The constructor of BoundClip does the slow
 * work once: it matches names to bone numbers and puts still values into _base. Sample then copies
 * _base, lays the figure's own places over what the clip leaves free, and lets Move write the
 * moving values last. Rotations come out unnormalised, which Rows::Of allows for.
 */
#include "Engine/Animation/Pose.h"

#include <cstring>

namespace Zelk::Engine {

namespace {

Four Load(const Quat& q)
{
    Four four;
    std::memcpy(&four, &q, sizeof(four));
    return four;
}
// The fourth number must be 1: Rows::Of multiplies the position's column by the scale's fourth
// number.
Four Load(const Vec3& v) { return {v.X, v.Y, v.Z, 1}; }

/// Between two frames of a channel.
template <typename Value>
void Move(const AnimationClip::Channel<Value>& channel, const std::vector<uint16_t>& bones, Four BonePlace::* part, size_t frame,
          float share, BonePlace* into)
{
    if (bones.empty())
        return;
    // Each frame has one value per moving bone, so with 3 bones frame 2 begins at 6. At share 0
    // the next frame isn't touched, as the last frame has none.
    const Value *from = &channel.Frames[frame * bones.size()], *to = share > 0 ? from + bones.size() : from;
    for (size_t i = 0; i < bones.size(); i++) {
        const Four a = Load(from[i]), b = Load(to[i]);
        into[bones[i]].*part = a + (b - a) * share;
    }
}

}

BoundClip::BoundClip(std::shared_ptr<const AnimationClip> clip, std::span<const std::string> bones,
                     std::span<const BonePlace> rest)
    : _clip(std::move(clip)), _base(rest.begin(), rest.end())
{
    // With 20 bones a missing name gets 20. The place added to _base below takes such values, so
    // that Move needs no test for them.
    std::vector<uint16_t> boneOf;    // of each target; one past the last for those that this figure lacks
    for (const std::string& target : _clip->Targets)
        boneOf.push_back(uint16_t(std::find(bones.begin(), bones.end(), target) - bones.begin()));
    _base.emplace_back();

    const auto bind = [&](const auto& channel, Four BonePlace::* part, std::vector<uint16_t>& moving,
                          std::vector<uint16_t>& free) {
        std::vector<bool> taken(_base.size());
        for (const uint16_t target : channel.Moving) {
            moving.push_back(boneOf.at(target));
            taken[moving.back()] = true;
        }
        for (size_t i = 0; i < channel.Still.size(); i++) {
            const uint16_t bone = boneOf.at(channel.Still[i]);
            _base[bone].*part = Load(channel.Values[i]);
            taken[bone] = true;
        }
        for (size_t bone = 0; bone < bones.size(); bone++)
            if (!taken[bone])
                free.push_back(uint16_t(bone));
    };
    bind(_clip->Rotations, &BonePlace::Rotation, _rotations, _freeRotations);
    bind(_clip->Positions, &BonePlace::Position, _positions, _freePositions);
    bind(_clip->Scales, &BonePlace::Scale, _scales, _freeScales);
}

void BoundClip::Sample(float share, std::span<const BonePlace> own, BonePlace* into) const
{
    // Copies one place more than there are bones, so `into` must have that room.
    std::copy(_base.begin(), _base.end(), into);
    if (!own.empty()) {
        for (const uint16_t bone : _freeRotations)
            into[bone].Rotation = own[bone].Rotation;
        for (const uint16_t bone : _freePositions)
            into[bone].Position = own[bone].Position;
        for (const uint16_t bone : _freeScales)
            into[bone].Scale = own[bone].Scale;
    }
    // With 31 frames a share of 0.55 gives 16.5: frame 16, and half of the way to 17. Share 1
    // gives frame 30 with nothing between.
    const float at = std::clamp(share, 0.0f, 1.0f) * float(_clip->FrameCount - 1);
    const size_t frame = std::min(size_t(at), size_t(_clip->FrameCount - 1));
    const float between = at - float(frame);
    Move(_clip->Rotations, _rotations, &BonePlace::Rotation, frame, between, into);
    Move(_clip->Positions, _positions, &BonePlace::Position, frame, between, into);
    Move(_clip->Scales, _scales, &BonePlace::Scale, frame, between, into);
}

void Mix(BonePlace* into, const BonePlace* with, size_t count, float share)
{
    for (size_t i = 0; i < count; i++) {
        BonePlace& a = into[i];
        const BonePlace& b = with[i];
        const Four product = a.Rotation * b.Rotation;
        // A quaternion and its negative are the same rotation. With a share of 0.25 and a product
        // of -0.8 the sum is 0.75 a - 0.25 b.
        const float side = product[0] + product[1] + product[2] + product[3] < 0 ? -share : share;    // the short way round
        a.Rotation = a.Rotation * (1 - share) + b.Rotation * side;
        a.Position += (b.Position - a.Position) * share;
        a.Scale += (b.Scale - a.Scale) * share;
    }
}

}
