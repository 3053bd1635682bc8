#pragma once

#include "Figure.h"

#include <functional>
#include <vector>

namespace Figures {

/// How a person stands, as one would tell an actor. Degrees and metres; all zero: upright, arms hanging.
struct Pose {
    struct Arm {
        float Swing = 0;     // forwards
        float Spread = 0;    // away from the body
        float Twist = 0;     // the elbow's inside turns towards the body
        float Bend = 0;      // of the elbow
        float Roll = 0;      // of the forearm: the palm turns backwards
        float Wrist = 0;     // towards the palm
        float Tip = 0;       // of what the hand holds: from across the forearm to along it
    };
    struct Leg {
        Vec3 Foot;          // from where it stands at rest
        float Pitch = 0;    // toes down
        float Yaw = 0;      // toes outwards
        float Toe = 0;      // bent up
        float Knee = 0;     // outwards
    };
    Vec3 Hips, HipTurn;    // turns: forwards, to the right, onto the left side
    Vec3 Chest, Head;      // from the hips; from the chest
    Arm Left, Right;
    Leg LeftLeg, RightLeg;

    /// How much later than the hips a value comes, in steps of the lag.
    static float Late(size_t value) { return value < 6 || value >= 26 ? 0 : value < 9 ? 1 : value < 12 ? 1.5f : 2; }
};

template <typename P>
struct KeyOf {
    float Time;    // seconds
    P Pose;
};
using Key = KeyOf<Pose>;

/// One number through its keys without overshooting: what stays the same from one to the next stays still.
float Through(const std::vector<float>& times, const std::vector<float>& numbers, float time);

/// `lag`: how many seconds the chest comes later than the hips, and the arms and head later still. Poses hold only floats.
template <typename P>
std::function<P(float time)> Keyed(const std::vector<KeyOf<P>>& keys, bool loops, float lag = 0)
{
    constexpr size_t Count = sizeof(P) / sizeof(float);
    std::vector<float> times;
    std::vector<std::vector<float>> numbers(Count);
    const auto add = [&](const KeyOf<P>& key, float later) {
        times.push_back(key.Time + later);
        for (size_t i = 0; i < Count; i++)
            numbers[i].push_back(reinterpret_cast<const float*>(&key.Pose)[i]);
    };
    const float length = keys.back().Time;
    if (loops)    // the first key comes again at the end, and both ends know their neighbours
        add(keys[keys.size() - 2], -length);
    for (const KeyOf<P>& key : keys)
        add(key, 0);
    if (loops)
        add(keys[1], length);
    return [=](float time) {
        P pose;
        for (size_t i = 0; i < Count; i++)
            reinterpret_cast<float*>(&pose)[i] = Through(times, numbers[i], time - lag * P::Late(i));
        return pose;
    };
}

/// All bones in the figure's space.
struct Stand {
    std::vector<Quat> Turns;
    std::vector<Vec3> Places;

    explicit Stand(const Skeleton& skeleton) : Turns(skeleton.Bones.size()), Places(skeleton.Bones.size()) {}
    void Set(const Skeleton& skeleton, int bone, const Quat& turn);    // after its parent
};

/// Turns what points along `rest` to `way`, and its front along with it.
Quat Aim(const Vec3& rest, const Vec3& restFront, const Vec3& way, const Vec3& front);

/// Where the joint between two bones is, so that the second one ends at `end`; it bends to the `front`.
Vec3 Joint(const Vec3& root, Vec3& end, float upper, float lower, const Vec3& front);

/// Records a movement frame by frame; `stand` may remember what was before.
Take Record(const Skeleton& skeleton, std::string name, float length, bool loops,
            const std::function<Stand(float time, float step)>& stand);

/// Of a person. Hair and cloth follow by themselves; `wind`: metres a second that he runs forwards.
Take Record(const Skeleton& skeleton, const Build& build, std::string name, float length, bool loops,
            const std::function<Pose(float time)>& pose, float wind = 0);

}
