/*
 * Puts the model into the pose of a given frame and places the camera so that the picture holds
 * it. PoseAt starts from _rest, samples the clips, mixes where one clip or the rest pose meets
 * another, and ends with Face, which holds heading and hips in place. All this needs _bones,
 * _rest, _parts, _yaw and _hips, which Portray fills first. FrameStill sets up the view for a
 * single picture; FrameJobs plays every job once at low resolution to measure it, then leaves the
 * camera where Film needs it.
 */
#include "SelfTests/Hud/ZelkW5CharStudio.h"
#include "Base/Files.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Application.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Render/Renderer.h"
#include "UI/W5Kit/ZelkW5Motion.h"

#include <cmath>
#include <numbers>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Routine;

namespace {

constexpr float DegreesPerRadian = 180 / std::numbers::pi_v<float>;

bool IsFoot(const Ref<Engine::Node>& bone) { return bone->Name.ends_with("Foot") || bone->Name.ends_with("Toe0"); }

}

// ---- poses

Ref<Engine::Node> ZelkW5CharStudio::Bone(std::string_view ending) const
{
    const auto found = std::ranges::find_if(_bones, [&](const auto& bone) { return bone->Name.ends_with(ending); });
    return found == _bones.end() ? nullptr : *found;
}

// Entries follow the order of _bones and Put matches them by index, so a pose is of use only while
// _bones stays as it was.
ZelkW5CharStudio::Pose ZelkW5CharStudio::Capture() const
{
    Pose pose;
    for (const auto& bone : _bones)
        pose.push_back({bone->Position(), bone->Rotation(), bone->Scale(), bone->ActiveSelf()});
    return pose;
}

void ZelkW5CharStudio::Put(const Pose& from, const Pose& to, float share) const
{
    for (size_t i = 0; i < _bones.size(); i++) {
        _bones[i]->SetPosition(Lerp(from[i].Position, to[i].Position, share));
        _bones[i]->SetRotation(Slerp(from[i].Rotation, to[i].Rotation, share));
        _bones[i]->SetScale(Lerp(from[i].Scale, to[i].Scale, share));
        // On and off can't be mixed, so a bone switches halfway.
        if (const bool isOn = (share < 0.5f ? from : to)[i].IsOn; _bones[i]->ActiveSelf() != isOn)
            _bones[i]->SetActive(isOn);
    }
}

/// Clips run into each other; those that don't loop begin and end in the pose of rest.
void ZelkW5CharStudio::PoseAt(const Job& job, int32_t frame) const
{
    constexpr float crossing = 0.2f, nearEnd = 0.0001f, beginning = 5, ending = 7;
    _model->SetPosition({});
    _model->SetRotation({});
    // Bones that a clip doesn't move would otherwise keep what the frame before left in them.
    Put(_rest, _rest, 0);
    // Frames past the job's end hold its last moment, from which the way back to rest starts.
    float time = float(std::min(frame, job.Frames - 1)) / FramesPerSecond;
    if (job.Loops) {
        // A job longer than its clip starts it over: with a clip of 1.2 s, frame 45 is at 1.5 s
        // and samples 0.3 s.
        Engine::Sample(*job.Clips[0], std::fmod(time, job.Clips[0]->Length), *_model);
        ShowPartsOfRest();
        return Face();
    }
    size_t clip = 0;
    // Takes whole clips off the time: with clips of 1 s and 0.8 s, 1.3 s becomes 0.3 s into the
    // second. The last clip keeps what is left over, and sample holds it near its end.
    for (; clip + 1 < job.Clips.size() && time >= job.Clips[clip]->Length; clip++)
        time -= job.Clips[clip]->Length;
    const auto sample = [&](size_t which, float at) {
        Engine::Sample(*job.Clips[which], std::min(at, job.Clips[which]->Length - nearEnd), *_model);
        return Capture();
    };
    // The first 0.2 s of a following clip are mixed with the end of the one before. Sampling
    // writes to the model itself, so both poses are captured before the mixture is put on.
    if (clip > 0 && time < crossing) {
        const Pose before = sample(clip - 1, job.Clips[clip - 1]->Length), now = sample(clip, time);
        Put(before, now, UI::ZelkW5Motion::Smooth(time / crossing));
    } else {
        sample(clip, time);
    }
    // Share of the clip against rest: frames 0 to 4 give 1/6 to 5/6; in a job of 30 frames, frame
    // 30 gives 6/7 and frame 36 gives 0. The ending has to match blendOut in FrameJobs and Film,
    // or the last of those frames isn't at rest.
    const float share = frame < beginning    ? float(frame + 1) / (beginning + 1)
                        : frame < job.Frames ? 1
                                             : 1 - float(frame - job.Frames + 1) / ending;
    if (share < 1)
        Put(_rest, Capture(), UI::ZelkW5Motion::Smooth(share));
    if (share < 0.5f)
        ShowPartsOfRest();
    // Comes last, because it measures thighs and hips of the finished pose.
    Face();
}

// Angle, seen from above, of the line from left to right thigh: 0 when the right one lies towards
// +x, and also when a thigh is missing.
float ZelkW5CharStudio::Yaw() const
{
    const auto left = Bone("L Thigh"), right = Bone("R Thigh");
    if (!left || !right)
        return 0;
    const Vec3 across = right->WorldPosition() - left->WorldPosition();
    return std::atan2(across.Z, across.X) * DegreesPerRadian;
}

void ZelkW5CharStudio::Face() const
{
    // The shorter way round: a difference of 350 becomes -10. Less than 1 degree isn't corrected.
    const float turn = std::remainder(Yaw() - _yaw, 360.0f);
    const auto hips = Bone("Pelvis");
    if (std::abs(turn) >= 1) {
        const Vec3 about = hips ? hips->WorldPosition() : _model->WorldPosition();
        const Engine::Quat rotation = Engine::Quat::Euler(0, turn, 0);
        _model->SetWorldPosition(about + rotation * (_model->WorldPosition() - about));
        _model->SetWorldRotation(rotation * _model->WorldRotation());
    }
    if (hips) {
        const Vec3 at = hips->WorldPosition();
        // Height is left alone, so jumps and crouches stay in the movement. _hips.Y holds a z.
        _model->SetWorldPosition(_model->WorldPosition() + Vec3{_hips.X - at.X, 0, _hips.Y - at.Z});
    }
}

float ZelkW5CharStudio::FeetY() const
{
    constexpr float sole = 0.04f;
    float lowest = std::numeric_limits<float>::max();
    for (const auto& bone : _bones)
        if (IsFoot(bone))
            lowest = std::min(lowest, bone->WorldPosition().Y - sole);
    return lowest == std::numeric_limits<float>::max() ? _rig->WorldPosition().Y : lowest;
}

// ---- the camera

/// So that a height of `height` is seen, of which `below` lies under the feet.
void ZelkW5CharStudio::Place(float centre, float feet, float below, float height) const
{
    // Half the height over the tangent of half the angle: at 24 degrees, a height of 3 needs 1.5 /
    // tan 12° ≈ 7.06.
    const float distance = height / 2 / std::tan(_camera->FieldOfView / 2 / DegreesPerRadian);
    const Vec3 at{centre, feet - below + height / 2, _rig->WorldPosition().Z};
    _camera->MyNode().SetWorldPosition(at + Vec3{0, 0, distance});
    _camera->MyNode().LookAt(at);
}

std::string ZelkW5CharStudio::FrameStill() const
{
    constexpr float tall = 3, ground = 0.3f, towardsMiddle = 0.7f;
    Engine::Bounds bounds;
    for (bool isFirst = true; const auto& part : _model->All<Engine::Renderer>())
        if (part->Shown()) {
            // The first part replaces the default bounds; including those would stretch the box by
            // a place that has nothing to do with the model.
            if (std::exchange(isFirst, false))
                bounds = part->WorldBounds();
            bounds.Include(part->WorldBounds());
        }
    const auto feet = std::ranges::count_if(_bones, &IsFoot);
    const float floor = feet ? FeetY() : bounds.Min().Y;
    const auto hips = Bone("Pelvis");
    // A part that sticks out on one side moves the picture by 70% of its pull: hips at 0 and a box
    // centred at 0.5 give 0.35.
    const float middle = hips ? std::lerp(hips->WorldPosition().X, bounds.Center.X, towardsMiddle) : bounds.Center.X;
    Place(middle, floor, ground, tall);
    const Vec3 origin = _rig->WorldPosition(), eye = _camera->MyNode().WorldPosition() - origin, centre = bounds.Center - origin;
    return Format("gövde {0:0.00} m, kare {1:0.00} m, ayak {2:0.00} ({3} kemik), kalça x {4:0.00}, kamera ({5:0.00}, {6:0.00}, "
                  "{7:0.00}), sınırlar ({8:0.00}, {9:0.00}, {10:0.00}) / ({11:0.00}, {12:0.00}, {13:0.00})",
                  bounds.Size().Y, tall, floor - origin.Y, feet, middle, eye.X, eye.Y, eye.Z, centre.X, centre.Y, centre.Z,
                  bounds.Size().X, bounds.Size().Y, bounds.Size().Z);
}

/// All movements of a character share a frame, which none of them leaves.
Routine ZelkW5CharStudio::FrameJobs(int32_t profession, std::vector<Job> jobs)
{
    constexpr int32_t side = 384, blendOut = 7;
    constexpr uint8_t faint = 9;
    constexpr float room = 7, under = 0.7f, tall = 3;
    const auto target = std::exchange(_camera->Target, std::make_shared<Engine::RenderTexture>(side, side));
    const float middle = _rig->WorldPosition().X;
    float feet = FeetY(), ground = 0, left = room, right = -room, bottom = room, top = -room;
    Place(middle, feet, under, room);
    for (const Job& job : jobs)
        for (int32_t frame = 0; frame < job.Frames + (job.Loops ? 0 : blendOut); frame++) {
            // Posed before the frame for whatever follows the bones during it, and again after it,
            // so that the picture shows this pose whatever the frame changed.
            PoseAt(job, frame);
            co_await Engine::NextFrame();
            PoseAt(job, frame);
            const Picture seen = Shot(~0u);
            float lowest = room;
            for (int32_t y = 0; y < side; y++)
                for (int32_t x = 0; x < side; x++)
                    if (seen.At(x, y).A >= faint) {
                        // Pixels become metres from the middle and from the feet: 384 pixels span
                        // 7 m, so column 0 is -3.5 and column 192 is 0. Row 0 is the lowest, at
                        // -0.7.
                        left = std::min(left, room * (float(x) / side - 0.5f));
                        right = std::max(right, room * (float(x + 1) / side - 0.5f));
                        lowest = std::min(lowest, room * float(y) / side - under);
                        top = std::max(top, room * float(y + 1) / side - under);
                    }
            bottom = std::min(bottom, lowest);
            if (job.Loops && frame == 0 && lowest < room)
                ground = lowest;    // who stands shows where the ground is
        }
    _camera->Target = target;
    // Left and right start crossed over and stay so if no pixel was seen. The camera then keeps
    // the wide view used for measuring.
    if (right < left)
        co_return Step(Format("meslek {0}: hiçbir karede görünmedi", profession));
    feet += ground;
    bottom -= ground;
    top -= ground;
    constexpr float aside = 1.18f, above = 0.79f, below = 0.12f, feetAt = 0.14f;
    const auto factors = ValuesFor("-zelkW5FrameMul", profession);
    // The greatest need wins, with 3 m as the least. At 1920 by 1440, a width of 4 m needs 4 *
    // 1.18 * 0.75 = 3.54; a top at 2.6 m needs 2.6 / 0.79 ≈ 3.29; 0.3 m below the ground need 0.3
    // / 0.12 = 2.5. So the frame is 3.54 m high, before the factor for this profession.
    const float frame = std::max({tall, (right - left) * aside * float(height) / float(width), top / above, -bottom / below})
                        * (factors.empty() ? 1 : factors.back());
    // A camera that looks along -z has +x on its left.
    const float centre = middle - (left + right) / 2;
    Place(centre, feet, feetAt * frame, frame);
    const Vec3 chest{centre, feet + 1.2f, _rig->WorldPosition().Z};
    for (const float degrees : ValuesFor("-zelkW5Tilt", profession)) {
        Engine::Node& eye = _camera->MyNode();
        const Engine::Quat tilt = Engine::Quat::Euler(degrees, 0, 0);
        // Camera and heading turn together about the chest, so that point stays put in the
        // picture. Several values add up.
        eye.SetWorldPosition(chest + tilt * (eye.WorldPosition() - chest));
        eye.SetWorldRotation(tilt * eye.WorldRotation());
    }
    Base::Files::Write(ShotPath(Format("meslek_{0}_kadraj.txt", profession)),
                       Format("{0:0.000} {1:0.000}", frame, _hips.X - centre));
    Step(Format("meslek {0} kadraj: kapsam {1:0.00}×{2:0.00} m (ayak altı {3:0.00}, üst {4:0.00}) → kare {5:0.00} m", profession,
                right - left, top - bottom, -bottom, top, frame));
}

}
