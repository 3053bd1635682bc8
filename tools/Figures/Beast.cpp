/*
 * Builds the skeleton of a four-footed figure and works out its animations. A move is a function
 * from time to a BeastPose, either calculated from waves and a pace or blended between key poses.
 * StandOf turns the pose into turns and places of the bones, with the legs reaching for hoofs that
 * the pose sets down, and Record makes a Take of the result. Bone numbers tie all this together,
 * so the bones must be added in the order of BeastBone. Many poses are shares of the build's
 * height, so skeleton and build must belong together.
 */
#include "Beast.h"

#include "SampleWorld/Paint.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

float Wave(float phase) { return std::sin(phase * Turn); }

}

Skeleton BeastSkeleton(const BeastBuild& b)
{
    Skeleton s;
    const Vec3 hips{0, b.Height * b.Hips, -b.Length / 2}, shoulders{0, b.Height, b.Length / 2}, neck = shoulders + b.Neck,
                                                                                                head = neck + b.Head;
    s.Add("Bip01", -1, hips);
    s.Add("Bip01 Pelvis", BeastBip, hips);
    s.Add("Bip01 Spine", BeastPelvis, hips + (shoulders - hips) * 0.45f);
    s.Add("Bip01 Spine1", BeastSpine, shoulders - Vec3{0, 0, b.Length * 0.12f});
    s.Add("Bip01 Neck", BeastChest, shoulders + b.Neck * 0.1f);
    s.Add("Bip01 Head", BeastNeck, head);
    s.Add("Bip01 Jaw", BeastHead, head + b.Nose * 0.25f + Vec3{0, -0.02f, 0});
    s.Add("Bip01 Tail", BeastPelvis, hips + b.Tail);
    s.Add("Bip01 Tail1", BeastTail, hips + b.Tail + Vec3{0, -b.Height * 0.28f, -0.05f});
    // The order is front left, front right, hind left, hind right, with four bones each. StandOf
    // relies on it: it finds leg i at BeastLegs + i * 4 and takes an odd i for the right side.
    for (const bool front : {true, false})
        for (const float side : {-1.0f, 1.0f}) {
            const std::string name = side < 0 ? "Bip01 L " : "Bip01 R ";
            const Vec3 top = (front ? shoulders : hips) + Vec3{b.Wide * side, -b.Height * 0.2f, 0};
            // With a height of 1 and a foot of 0.3, the hock is at 0.3, the top of the leg at 0.8
            // and the knee halfway between, at 0.55.
            const float hock = b.Height * b.Foot, back = front ? 0.0f : -0.09f * b.Height;
            // The knee is set off the line to the hock, backwards in front and forwards behind.
            // StandOf bends the legs to the same sides, so the signs there and here must agree.
            const Vec3 knee{top.X, hock + (top.Y - hock) * 0.5f, top.Z + (front ? -0.05f : 0.08f) * b.Height};
            const int first = s.Add(name + (front ? "Upperarm" : "Thigh"), front ? BeastChest : BeastPelvis, top);
            s.Add(name + (front ? "Forearm" : "Calf"), first, knee);
            s.Add(name + (front ? "Hand" : "Foot"), first + 1, {top.X, hock, top.Z + back});
            s.Add(name + (front ? "Finger0" : "Toe0"), first + 2, {top.X, 0.02f * b.Height, top.Z + back});
        }
    return s;
}

Stand StandOf(const Skeleton& skeleton, const BeastPose& pose)
{
    Stand stand(skeleton);
    // Turns are absolute, not relative to the parent: the neck's is made from the chest's and the
    // head's from the neck's. So parents must be set before their children.
    const auto set = [&](int bone, const Quat& turn) { stand.Set(skeleton, bone, turn); };
    const Quat body = Quat::Euler(pose.Turn), half = Quat::Euler(pose.Back * 0.5f);
    stand.Turns[BeastBip] = body;
    stand.Places[BeastBip] = skeleton.Bones[BeastBip].At + pose.Body;
    set(BeastPelvis, body);
    set(BeastSpine, body * half);
    set(BeastChest, body * half * half);
    set(BeastNeck, stand.Turns[BeastChest] * Quat::Euler(pose.Neck));
    set(BeastHead, stand.Turns[BeastNeck] * Quat::Euler(pose.Head));
    set(BeastJaw, stand.Turns[BeastHead] * Quat::Euler(pose.Jaw, 0, 0));
    set(BeastTail, body * Quat::Euler(pose.Tail));
    set(BeastTailEnd, stand.Turns[BeastTail] * Quat::Euler(pose.Tail * 0.7f));
    for (int i = 0; i < 4; i++) {
        const int bone = BeastLegs + i * 4;
        const auto rest = [&](int joint) { return skeleton.Bones[size_t(bone + joint)].At; };
        const BeastPose::Leg& leg = pose.Legs[i];
        set(bone, {});
        // Setting the leg's first bone without a turn gives its place on the moved body. Its real
        // turn follows once the knee is known.
        const Vec3 top = stand.Places[size_t(bone)];
        // The hoof is where it should be, the lowest part leans as told, the others reach for it.
        const float side = i % 2 ? 1 : -1;
        // Measured from the rest place on the ground, not from the body: when the body moves, the
        // hoofs stay where they were. A positive X goes outwards on either side.
        const Vec3 hoof = Vec3{rest(2).X, 0, rest(2).Z} + Vec3{leg.Foot.X * side, leg.Foot.Y, leg.Foot.Z};
        const Quat lowest = Quat::Euler(leg.Fold, 0, 0);
        // The hock stands above the hoof by its height at rest, tilted by the fold. Without fold
        // and shift it falls on its rest place again.
        Vec3 hock = hoof + lowest * Vec3{0, rest(2).Y, 0};
        const Vec3 front = body * Vec3{0, 0, i < 2 ? -1.0f : 1.0f};
        const Vec3 knee = Joint(top, hock, (rest(1) - rest(0)).Length(), (rest(2) - rest(1)).Length(), front);
        const Vec3 ahead{0, 0, i < 2 ? -1.0f : 1.0f};
        set(bone, Aim(rest(1) - rest(0), ahead, knee - top, front));
        set(bone + 1, Aim(rest(2) - rest(1), ahead, hock - knee, front));
        set(bone + 2, lowest);
        set(bone + 3, lowest);
    }
    return stand;
}

// ---- moves

namespace {

struct Pace {
    // Stride is half the way that a foot covers, Stance the share of the cycle it spends on the
    // ground, Lift its highest point in the air.
    float Stride, Stance, Lift;
    float Phases[4];    // when each foot touches down
    float Pitch = 0, Bend = 0;
};

BeastPose Going(const Pace& pace, float phase)
{
    BeastPose p;
    for (int i = 0; i < 4; i++) {
        float at = phase - pace.Phases[i];
        // Brings the value into 0 to 1, also from below: at phase 0.5, a foot that touches down at
        // 0.75 is at -0.25, which becomes 0.75.
        at -= std::floor(at);
        BeastPose::Leg& leg = p.Legs[i];
        if (at < pace.Stance) {
            const float t = at / pace.Stance;
            // On the ground the foot goes back at an even speed, from +Stride to -Stride, to match
            // ground that passes evenly below; with easing it would seem to slide.
            leg.Foot.Z = pace.Stride * (1 - 2 * t);
            leg.Fold = -14 + 30 * t;
        } else {
            const float t = (at - pace.Stance) / (1 - pace.Stance), forward = Smooth(t);
            leg.Foot.Z = pace.Stride * (2 * forward - 1);
            leg.Foot.Y = pace.Lift * std::sin(std::pow(t, 0.75f) * Turn / 2);
            // The fold starts at 16 and ends at -14, just where the time on the ground ends and
            // begins, so the leg does not jerk. Between them it rises, with a Lift of 0.2 or more
            // to 78 degrees at t = 0.4.
            leg.Fold = 16 + 74 * std::sin(std::min(t * 1.25f, 1.0f) * Turn / 2) * std::min(pace.Lift * 5, 1.0f) - 30 * t;
        }
    }
    return p;
}

BeastPose Resting(float phase, float heavy)
{
    BeastPose p;
    // A breath is one unit of phase, but the swaying takes two. A looping move must therefore
    // cover an even number of units, as 3 seconds at 1.5 each or 4 seconds at 2 do.
    const float in = 0.5f - 0.5f * std::cos(phase * Turn);
    p.Body = {0.004f * Wave(phase * 0.5f), -0.008f * (1 - in), 0};
    p.Back = {-1.5f * in, 0, 0};
    p.Neck = {3 * in + 2, 5 * Wave(phase * 0.5f), 0};
    p.Head = {4 - 3 * in, 5 * Wave(phase * 0.5f - 0.1f), 2 * Wave(phase * 0.5f)};
    p.Tail = {6 + 4 * Wave(phase), (16 - 6 * heavy) * Wave(phase * 0.5f + 0.2f), 0};
    return p;
}

BeastPose With(BeastPose pose, const std::function<void(BeastPose&)>& change)
{
    change(pose);
    return pose;
}

BeastPose Lying(const BeastBuild& b, float side)
{
    BeastPose p;
    p.Body = {0, -b.Height * b.Hips + b.Wide * 1.25f, 0}, p.Turn = {0, 0, 84 * side}, p.Neck = {14, 0, 10 * side},
    p.Head = {10, 0, 0}, p.Jaw = 12;
    for (int i = 0; i < 4; i++) {
        const bool upper = (i % 2 == 1) == (side > 0);
        // StandOf mirrors X for the left legs and the sign here undoes that, so all four hoofs go
        // the same way, to where the belly faces. Those of the upper side are held higher.
        p.Legs[i] = {{(i % 2 ? 1.0f : -1.0f) * side * b.Height * 0.6f, upper ? b.Wide * 1.7f : 0.05f, i < 2 ? 0.12f : -0.04f}, 0};
    }
    return p;
}

}

std::vector<Take> BeastMoves(const Skeleton& skeleton, const BeastBuild& b, const std::string& stem, float heavy)
{
    std::vector<Take> takes;
    const auto add = [&](const char* name, float length, bool loops, const std::function<BeastPose(float)>& pose) {
        takes.push_back(
            Record(skeleton, stem + "_" + name, length, loops, [&](float time, float) { return StandOf(skeleton, pose(time)); }));
    };
    using Keys = std::vector<KeyOf<BeastPose>>;
    const float h = b.Height;
    const BeastPose stands;
    // Attacks and hits start and end in this pose, falls start in it and getting up ends in it, so
    // that one can follow another without a jump.
    const BeastPose fierce = With(stands, [&](BeastPose& p) {    // low in front, showing teeth
        p.Body = {0, -0.06f * h, -0.04f * h}, p.Turn = {5, 0, 0}, p.Neck = {16, 0, 0}, p.Head = {-14, 0, 0}, p.Jaw = 14,
        p.Tail = {26, 0, 0};
    });
    add("HuXi_001", 3, true, [&](float time) { return Resting(time / 1.5f, heavy); });
    add("XiuXian_001", 3, false,
        Keyed(Keys{{0, stands},    // sniffs the ground, then looks up
                   {0.6f,
                    With(stands,
                         [&](BeastPose& p) { p.Turn.X = 5, p.Body.Y = -0.05f * h, p.Neck = {52, 10, 0}, p.Head = {14, 6, 0}; })},
                   {1.2f, With(stands,
                               [&](BeastPose& p) {
                                   p.Turn.X = 5, p.Body.Y = -0.05f * h, p.Neck = {54, -14, 0}, p.Head = {16, -8, 0},
                                   p.Tail = {10, 20, 0};
                               })},
                   {1.9f, With(stands, [](BeastPose& p) { p.Neck = {-18, 22, 0}, p.Head = {4, 16, 8}, p.Tail = {10, -20, 0}; })},
                   {2.5f, With(stands, [](BeastPose& p) { p.Neck = {-16, 18, 0}, p.Head = {4, 12, 6}; })},
                   {3, stands}},
              false, 0.05f));
    add("ZhanDouHuXi", 1.2f, true, [&](float time) {
        BeastPose p = fierce;
        p.Body.Y -= 0.012f * h * Wave(time / 1.2f), p.Neck.X += 3 * Wave(time / 1.2f - 0.1f), p.Jaw += 5 * Wave(time / 0.6f),
            p.Tail.Y = 10 * Wave(time / 1.2f);
        return p;
    });
    // Touchdowns a quarter of the cycle apart, with 0.62 of it on the ground, keep two or three
    // feet down at any time.
    const Pace walk{.Stride = 0.24f * h, .Stance = 0.62f, .Lift = 0.1f * h, .Phases = {0, 0.5f, 0.75f, 0.25f}};
    add("Zou_001", 1.0f, true, [&](float time) {
        BeastPose p = Going(walk, time);
        p.Body.Y = -0.03f * h + 0.014f * h * Wave(time * 2), p.Back.Y = 5 * Wave(time), p.Turn.Y = -2.5f * Wave(time),
        p.Turn.Z = 2 * Wave(time + 0.25f);
        p.Neck = {10 + 3 * Wave(time * 2 + 0.2f), -4 * Wave(time), 0}, p.Head = {-2 - 2 * Wave(time * 2), -2 * Wave(time), 0},
        p.Tail = {14, 14 * Wave(time - 0.1f), 0};
        return p;
    });
    // The hind feet are down from 0 to 0.4 of the cycle and the front ones from 0.5 to 0.9, so the
    // beast is in the air twice in each.
    const Pace run{.Stride = 0.52f * h, .Stance = 0.3f, .Lift = 0.28f * h, .Phases = {0.5f, 0.6f, 0, 0.1f}};
    const float runs = 0.5f + 0.06f * heavy;
    add("Pao_001", runs, true, [&](float time) {    // gathers itself, stretches, flies
        const float t = time / runs;
        BeastPose p = Going(run, t);
        p.Body.Y = -0.05f * h + 0.07f * h * Wave(t + 0.1f), p.Turn.X = 7 * Wave(t + 0.42f), p.Back.X = -15 * Wave(t + 0.3f);
        p.Neck = {16 + 11 * Wave(t + 0.1f), 0, 0}, p.Head = {-8 - 7 * Wave(t), 0, 0},
        p.Tail = {48 + 14 * Wave(t), 5 * Wave(t * 2), 0}, p.Jaw = 8;
        return p;
    });
    const BeastPose back = With(fierce, [&](BeastPose& p) {
        p.Body = {0, -0.16f * h, -0.26f * h}, p.Turn.X = -4, p.Neck = {-12, 0, 0}, p.Head = {16, 0, 0}, p.Jaw = 4;
    });
    const BeastPose bite = With(fierce, [&](BeastPose& p) {
        p.Body = {0, 0.06f * h, 0.5f * h}, p.Turn.X = -8, p.Neck = {12, 0, 0}, p.Head = {-20, 0, 10}, p.Jaw = 46,
        p.Tail = {50, 0, 0};
        // The hoofs do not follow the body, so a leap of half the height needs the front feet
        // thrown ahead as well, or they would stay behind.
        p.Legs[0].Foot = {0, 0.2f * h, 0.62f * h}, p.Legs[1].Foot = {0, 0.12f * h, 0.5f * h},
        p.Legs[0].Fold = p.Legs[1].Fold = 30, p.Legs[2].Foot.Z = 0.1f * h;
    });
    const BeastPose snapped = With(bite, [&](BeastPose& p) {
        p.Body = {0, -0.08f * h, 0.48f * h}, p.Turn.X = 8, p.Neck = {30, 0, 0}, p.Head = {10, 0, -8}, p.Jaw = 0,
        p.Legs[0].Foot.Y = p.Legs[1].Foot.Y = 0, p.Legs[0].Fold = p.Legs[1].Fold = 0;
    });
    // A pose given twice in a row is held: the beast stays drawn back from 0.18 to 0.22, and then
    // the bite comes within 0.09 seconds.
    add("GongJi_001", 0.9f, false,
        Keyed(Keys{{0, fierce}, {0.18f, back}, {0.22f, back}, {0.31f, bite}, {0.38f, snapped}, {0.52f, snapped}, {0.9f, fierce}},
              false, 0.02f));
    const BeastPose reared = With(fierce, [&](BeastPose& p) {
        p.Turn = {-34, 12, 0}, p.Body = {0, -0.1f * h, 0}, p.Back.X = -8, p.Neck = {24, -8, 0}, p.Head = {12, 0, 0}, p.Jaw = 24;
        p.Legs[0] = {{0, 0.75f * h, 0.12f * h}, 70}, p.Legs[1] = {{0, 0.95f * h, 0.3f * h}, 40};
    });
    // Built on fierce and not on reared, so the front hoofs are back on the ground without being
    // told.
    const BeastPose slammed = With(fierce, [&](BeastPose& p) {
        p.Body = {0, -0.14f * h, 0.16f * h}, p.Turn = {14, -8, 0}, p.Neck = {26, 14, 0}, p.Jaw = 30, p.Legs[1].Foot.Z = 0.34f * h,
        p.Legs[0].Foot.Z = 0.12f * h;
    });
    add("GongJi_002", 1.0f, false,
        Keyed(Keys{{0, fierce}, {0.24f, reared}, {0.3f, reared}, {0.39f, slammed}, {0.56f, slammed}, {1, fierce}}, false, 0.02f));
    const BeastPose struck = With(fierce, [&](BeastPose& p) {
        p.Body = {0.03f, -0.05f * h, -0.1f * h}, p.Back = {-8, 14, 0}, p.Neck = {-16, 22, 0}, p.Head = {-10, 12, 10}, p.Jaw = 30,
        p.Tail = {40, -20, 0};
    });
    add("ShouJi_001", 0.4f, false, Keyed(Keys{{0, fierce}, {0.08f, struck}, {0.4f, fierce}}, false, 0.01f));
    const BeastPose thrown = With(struck, [&](BeastPose& p) {
        p.Body = {0, 0.05f * h, -0.2f * h}, p.Turn = {-16, 0, 8}, p.Legs[0].Foot = {0, 0.2f * h, 0},
        p.Legs[1].Foot = {0, 0.26f * h, 0};
    });
    add("JiTui_001", 0.8f, false,
        Keyed(Keys{{0, fierce}, {0.14f, thrown}, {0.44f, With(back, [](BeastPose& p) { p.Body.Z *= 0.3f; })}, {0.8f, fierce}},
              false, 0.02f));
    const BeastPose down = Lying(b, 1);
    const BeastPose bounced = With(down, [](BeastPose& p) { p.Body.Y += 0.05f, p.Turn.Z -= 8, p.Neck.X -= 12; });
    const BeastPose buckled = With(struck, [&](BeastPose& p) { p.Body = {0, -0.34f * h, 0}, p.Turn = {8, 0, 26}; });
    // Two moves share these keys, and getting up starts from their last pose, so a change to down
    // reaches all three.
    const Keys falls{{0, fierce}, {0.1f, struck}, {0.3f, buckled}, {0.52f, down}, {0.62f, bounced}, {0.74f, down}, {1.3f, down}};
    add("DaoDi_001", 1.3f, false, Keyed(falls, false, 0.02f));
    add("ZhanQi_001", 0.9f, false,
        Keyed(Keys{{0, down}, {0.36f, With(buckled, [](BeastPose& p) { p.Neck = {10, 0, 0}, p.Jaw = 0; })}, {0.9f, fierce}},
              false, 0.03f));
    add("SiWang_001", 1.3f, false, Keyed(falls, false, 0.03f));
    // The front feet rise to only 0.4 of what they do in reared, 0.3 and 0.38 of the height.
    add("ChuSheng_001", 1.0f, false,
        Keyed(Keys{{0, With(stands, [&](BeastPose& p) { p.Body.Y = -0.5f * h, p.Neck = {50, 0, 0}, p.Head = {20, 0, 0}; })},
                   {0.4f, With(reared, [](BeastPose& p) { p.Turn.X = -14, p.Legs[0].Foot.Y *= 0.4f, p.Legs[1].Foot.Y *= 0.4f; })},
                   {0.7f, fierce},
                   {1, stands}},
              false, 0.03f));
    return takes;
}

std::vector<Take> HorseMoves(const Skeleton& skeleton, const BeastBuild& b, const std::string& stem)
{
    std::vector<Take> takes;
    const auto add = [&](const char* name, float length, bool loops, const std::function<BeastPose(float)>& pose) {
        takes.push_back(
            Record(skeleton, stem + "_" + name, length, loops, [&](float time, float) { return StandOf(skeleton, pose(time)); }));
    };
    const float h = b.Height;
    add("HuXi_001", 4, true, [&](float time) {
        BeastPose p = Resting(time / 2, 1);
        // Over the 4 seconds this rises from 2.2 to 2.6 and falls from 3 to 3.4. It is 0 at both
        // ends, so the foot is at rest there and the loop closes.
        const float paws = Smooth(0.55f, 0.65f, time / 4) * Smooth(0.85f, 0.75f, time / 4);    // it scrapes the ground
        p.Legs[1] = {{0, 0.14f * h * paws, 0.1f * h * paws + 0.07f * h * paws * Wave(time * 2)}, 50 * paws};
        p.Neck.X += 10 * paws, p.Tail.Y *= 2;
        return p;
    });
    const Pace walk{.Stride = 0.22f * h, .Stance = 0.62f, .Lift = 0.1f * h, .Phases = {0, 0.5f, 0.75f, 0.25f}};
    add("Zou_001", 1.1f, true, [&](float time) {
        const float t = time / 1.1f;
        BeastPose p = Going(walk, t);
        p.Body.Y = -0.02f * h + 0.01f * h * Wave(t * 2), p.Back.Y = 3 * Wave(t), p.Turn.Z = 1.5f * Wave(t + 0.25f);
        p.Neck = {6 + 5 * Wave(t * 2 + 0.2f), -2 * Wave(t), 0}, p.Head = {-3 * Wave(t * 2), 0, 0}, p.Tail = {10, 12 * Wave(t), 0};
        return p;
    });
    // Hind and front feet overlap here, from 0.42 to 0.44, so unlike the beast's run this one
    // leaves the ground only once, from 0.86 to the end of the cycle.
    const Pace gallop{.Stride = 0.46f * h, .Stance = 0.3f, .Lift = 0.28f * h, .Phases = {0.42f, 0.56f, 0, 0.14f}};
    add("Pao_001", 0.6f, true, [&](float time) {
        const float t = time / 0.6f;
        BeastPose p = Going(gallop, t);
        p.Body.Y = -0.03f * h + 0.04f * h * Wave(t + 0.25f), p.Turn.X = 5 * Wave(t + 0.42f), p.Back.X = -5 * Wave(t + 0.3f);
        p.Neck = {20 + 8 * Wave(t + 0.1f), 0, 0}, p.Head = {-10 - 5 * Wave(t), 0, 0},
        p.Tail = {52 + 12 * Wave(t), 4 * Wave(t * 2), 0};
        return p;
    });
    return takes;
}

}
