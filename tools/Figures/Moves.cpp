#include "Moves.h"

#include "SampleWorld/Paint.h"

#include <cmath>
#include <numbers>

namespace Figures {

using SampleWorld::Smooth;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

float Wave(float phase) { return std::sin(phase * Turn); }

/// Weight on the left leg, the right one relaxed.
Pose Relaxed(const Build& build, Arms arms)
{
    Pose pose;
    const float w = build.Woman;
    pose.Hips = {-0.018f - 0.012f * w, -0.014f, 0};
    pose.HipTurn = {0, -4, 2.5f + 2 * w};
    pose.Chest = {1, 5, -4 - 3 * w};
    pose.Head = {2, 3, 1 + w};
    pose.Left = {.Swing = 2, .Spread = 9, .Twist = 30, .Bend = 16, .Roll = 10, .Wrist = 8};
    pose.Right = {.Swing = -2, .Spread = 10, .Twist = 34, .Bend = 20, .Roll = 10, .Wrist = 8};
    pose.LeftLeg = {.Foot = {-0.02f, 0, -0.01f}, .Yaw = 10};
    pose.RightLeg = {.Foot = {0.015f, 0, 0.05f}, .Yaw = 24, .Knee = 4};
    switch (arms) {
    case Arms::Blade:
        pose.Right = {.Swing = -6, .Spread = 15, .Twist = 24, .Bend = 20, .Roll = 10, .Tip = 46};
        break;    // the point down
    case Arms::Spear:
    case Arms::Staff:
        pose.Right = {.Swing = 8, .Spread = 7, .Twist = -26, .Bend = 84, .Tip = -2};
        break;    // upright on the ground
    case Arms::Torch: pose.Right = {.Swing = 14, .Spread = 8, .Twist = -14, .Bend = 80, .Tip = 4}; break;
    case Arms::Fan:
        pose.Right = {.Swing = 14, .Spread = 10, .Twist = 48, .Bend = 92, .Roll = 20, .Tip = -10};
        break;    // before the chest
    case Arms::Fists:
    case Arms::None: break;
    }
    return pose;
}

/// Left foot ahead, knees bent, ready.
Pose Guard(Arms arms)
{
    Pose pose;
    pose.Hips = {0, -0.085f, -0.02f};
    pose.HipTurn = {6, 34, 0};
    pose.Chest = {6, -8, 0};
    pose.Head = {-6, -24, 0};
    pose.LeftLeg = {.Foot = {0.02f, 0, 0.2f}, .Yaw = 4, .Knee = 6};
    pose.RightLeg = {.Foot = {0.09f, 0, -0.2f}, .Yaw = 52, .Knee = 4};
    switch (arms) {
    case Arms::None:
    case Arms::Blade:
        pose.Left = {.Swing = 52, .Spread = 16, .Twist = 20, .Bend = 62, .Roll = -30, .Wrist = -20};
        pose.Right = {.Swing = -18, .Spread = 34, .Twist = 30, .Bend = 62, .Roll = 20};
        break;
    case Arms::Spear:    // low, pointing at the enemy
        pose.Left = {.Swing = 40, .Spread = -4, .Twist = 24, .Bend = 62, .Roll = 20};
        pose.Right = {.Swing = -16, .Spread = 26, .Twist = 20, .Bend = 66, .Tip = 52};
        break;
    case Arms::Staff:
    case Arms::Torch:
        pose.Left = {.Swing = 52, .Spread = 14, .Twist = 10, .Bend = 58, .Roll = -60, .Wrist = -34};
        pose.Right = {.Swing = 14, .Spread = 34, .Twist = 10, .Bend = 70, .Tip = 18};
        break;
    case Arms::Fists:
        pose.Left = {.Swing = 46, .Spread = 12, .Twist = 26, .Bend = 86, .Roll = 30};
        pose.Right = {.Swing = 18, .Spread = 14, .Twist = 34, .Bend = 112, .Roll = 20};
        break;
    case Arms::Fan:
        pose.Left = {.Swing = 16, .Spread = 38, .Twist = 10, .Bend = 58, .Roll = -60, .Wrist = -30};
        pose.Right = {.Swing = 58, .Spread = 16, .Twist = 40, .Bend = 78, .Roll = 20};
        break;
    }
    return pose;
}

Pose Breathing(Pose pose, float phase, float depth)
{
    const float in = 0.5f - 0.5f * std::cos(phase * Turn), late = 0.5f - 0.5f * std::cos((phase - 0.09f) * Turn);
    pose.Hips.Y -= 0.006f * depth * (1 - in);
    pose.Hips.X += 0.006f * depth * Wave(phase - 0.2f);
    pose.Chest.X += -2.4f * depth * in;
    pose.Chest.Y += 0.8f * depth * Wave(phase);
    pose.Head.X += 1.6f * depth * late;
    pose.Head.Y += 1.2f * Wave(phase - 0.3f);
    for (Pose::Arm* arm : {&pose.Left, &pose.Right}) {
        arm->Spread += 1.8f * depth * late;
        arm->Swing += 1.2f * depth * Wave(phase - 0.15f);
        arm->Bend += 2 * depth * late;
    }
    return pose;
}

struct Gait {
    float Stride, Stance, Lift;    // half length, share of the cycle on the ground, height of the heel
    float Bounce, Lean, Sway;
    float Swing, Bend;    // of the arms
    float Low = 0;        // how much lower the hips are
};

/// The foot of a leg that touches down at phase 0.
Pose::Leg Step(const Gait& gait, float phase)
{
    phase -= std::floor(phase);
    Pose::Leg leg;
    const float s = gait.Stance;
    if (phase < s) {    // back under the body with the ground
        const float t = phase / s;
        leg.Foot.Z = gait.Stride * (1 - 2 * t);
        const float off = Smooth(0.58f, 1, t);
        leg.Pitch = -16 * Smooth(0.2f, 0, t) + 42 * off;
        leg.Toe = 34 * off;
        leg.Foot.Y = 0.085f * off;
        leg.Foot.Z += 0.05f * off;
    } else {
        const float t = (phase - s) / (1 - s), forward = Smooth(t);
        leg.Foot.Z = -gait.Stride + 0.05f + (2 * gait.Stride - 0.05f) * forward;
        leg.Foot.Y = 0.085f * (1 - Smooth(0, 0.6f, t)) + gait.Lift * std::sin(std::pow(t, 0.8f) * Turn / 2);
        leg.Pitch = 42 + 26 * std::sin(std::min(t * 2.2f, 1.0f) * Turn / 2) * (gait.Lift * 4) - 58 * Smooth(0.25f, 0.95f, t);
        leg.Toe = 34 * Smooth(0.3f, 0, t);
    }
    leg.Yaw = 6;
    return leg;
}

Pose Walking(const Build& build, Arms arms, const Gait& gait, float phase)
{
    Pose pose;
    const float w = build.Woman;
    pose.LeftLeg = Step(gait, phase);
    pose.RightLeg = Step(gait, phase + 0.5f);
    const float narrow = 0.03f + 0.025f * w;
    pose.LeftLeg.Foot.X = pose.RightLeg.Foot.X = -narrow;
    const float middle = phase - gait.Stance / 2;    // of the left leg's stance: 0
    pose.Hips = {-gait.Sway * std::cos(middle * Turn), gait.Bounce * std::cos(middle * 2 * Turn) - gait.Low, 0};
    pose.HipTurn = {gait.Lean * 0.5f, -9 * std::cos((phase + 0.02f) * Turn), (3 + 3 * w) * std::cos(middle * Turn)};
    pose.Chest = {gait.Lean * 0.5f + 1.5f * std::cos((middle - 0.06f) * 2 * Turn), 17 * std::cos((phase - 0.03f) * Turn),
                  -(3.5f + 3.5f * w) * std::cos((middle - 0.03f) * Turn)};
    pose.Head = {-gait.Lean * 0.75f - 1.2f * std::cos((middle - 0.12f) * 2 * Turn), -8 * std::cos((phase - 0.03f) * Turn),
                 0.8f * std::cos(middle * Turn)};
    const auto arm = [&](float at) {
        const float swing = std::cos((at - 0.04f) * Turn), late = std::cos((at - 0.12f) * Turn);
        return Pose::Arm{.Swing = 3 + gait.Swing * swing,
                         .Spread = 11,
                         .Twist = 32 + 10 * swing,
                         .Bend = gait.Bend + gait.Swing * 0.5f * late,
                         .Roll = 8,
                         .Wrist = 6 + 8 * late};
    };
    pose.Right = arm(phase);    // with the left leg
    pose.Left = arm(phase + 0.5f);
    const float held = std::cos((phase - 0.04f) * Turn);
    if (arms == Arms::Blade)
        pose.Right.Tip = 34 + gait.Bend * 0.4f, pose.Right.Spread = 17;
    if (arms == Arms::Spear || arms == Arms::Staff || arms == Arms::Torch)    // carried level with the ground, or upright
        pose.Right = {.Swing = 4 + gait.Swing * 0.3f * held,
                      .Spread = 20,
                      .Twist = 8,
                      .Bend = 74 + gait.Swing * 0.2f * held,
                      .Tip = gait.Lean + (gait.Swing > 30 ? 46.0f : 4.0f)};
    if (arms == Arms::Fan && gait.Swing < 30)
        pose.Right = {.Swing = 24 + 5 * held, .Spread = 10, .Twist = 50, .Bend = 100 + 3 * held, .Roll = 20, .Tip = -10};
    return pose;
}

using Strikes = std::vector<std::vector<Key>>;

Pose With(Pose pose, const std::function<void(Pose&)>& change)
{
    change(pose);
    return pose;
}

// Each begins and ends on guard and hits after a third of its length.

Strikes BladeStrikes(const Pose& guard)
{
    const Pose lifted = With(guard, [](Pose& p) {    // high to the right
        p.Hips = {0, -0.05f, -0.05f}, p.HipTurn = {0, 58, -3};
        p.Chest = {-6, 30, -6}, p.Head = {2, -74, 0};
        p.Right = {.Swing = 152, .Spread = 28, .Twist = -10, .Bend = 74, .Tip = 10};
        p.Left = {.Swing = 74, .Spread = 6, .Twist = 20, .Bend = 26, .Wrist = -30};
        p.LeftLeg.Foot = {0.02f, 0.09f, 0.26f}, p.LeftLeg.Pitch = 12;
    });
    const Pose cut = With(guard, [](Pose& p) {    // low to the left
        p.Hips = {0, -0.15f, 0.13f}, p.HipTurn = {14, -6, 2};
        p.Chest = {16, -34, 6}, p.Head = {-18, 32, 0};
        p.Right = {.Swing = 48, .Spread = -30, .Twist = 10, .Bend = 14, .Roll = 20, .Tip = 58};
        p.Left = {.Swing = -34, .Spread = 34, .Twist = 20, .Bend = 50, .Wrist = -20};
        p.LeftLeg.Foot = {0.02f, 0, 0.42f}, p.LeftLeg.Yaw = 0;
        p.RightLeg.Foot = {0.07f, 0.05f, -0.18f}, p.RightLeg.Pitch = 26, p.RightLeg.Toe = 24, p.RightLeg.Yaw = 30;
    });
    const Pose after = With(cut, [](Pose& p) {
        p.Chest = {18, -42, 7}, p.Head = {-20, 38, 0};
        p.Right.Swing = 26, p.Right.Spread = -38, p.Right.Bend = 30;
    });
    const Pose wound = With(guard, [](Pose& p) {    // across the body, for a cut to the right
        p.Hips = {0, -0.13f, 0.02f}, p.HipTurn = {8, -22, 0};
        p.Chest = {8, -40, 4}, p.Head = {-8, 56, 0};
        p.Right = {.Swing = 92, .Spread = -52, .Twist = 30, .Bend = 78, .Roll = 30, .Tip = 10};
        p.Left = {.Swing = 60, .Spread = -10, .Twist = 30, .Bend = 90};
        p.RightLeg.Foot = {0.06f, 0.07f, 0.06f};
    });
    const Pose swept = With(guard, [](Pose& p) {
        p.Hips = {0, -0.17f, 0.1f}, p.HipTurn = {10, 40, 0};
        p.Chest = {4, 36, -6}, p.Head = {-8, -66, 0};
        p.Right = {.Swing = 64, .Spread = 62, .Twist = -10, .Bend = 8, .Tip = 64};
        p.Left = {.Swing = -30, .Spread = 46, .Twist = 10, .Bend = 30, .Wrist = -24};
        p.RightLeg.Foot = {0.08f, 0, 0.3f}, p.RightLeg.Yaw = 20;
        p.LeftLeg.Foot = {0.05f, 0.03f, -0.22f}, p.LeftLeg.Pitch = 22, p.LeftLeg.Toe = 20, p.LeftLeg.Yaw = 40;
    });
    const Pose sweptOut = With(swept, [](Pose& p) { p.Chest.Y = 46, p.Head.Y = -74, p.Right.Spread = 84, p.Right.Swing = 48; });
    const Pose crouched = With(guard, [](Pose& p) {
        p.Hips = {0, -0.24f, -0.04f}, p.HipTurn = {18, 20, 0}, p.Chest = {18, 16, 0}, p.Head = {-26, -30, 0};
        p.Right = {.Swing = -30, .Spread = 40, .Bend = 60, .Tip = 10}, p.Left = {.Swing = 30, .Spread = 20, .Bend = 80};
    });
    const Pose leap = With(guard, [](Pose& p) {
        p.Hips = {0, 0.34f, 0.1f}, p.HipTurn = {-8, 24, 0}, p.Chest = {-20, 14, 0}, p.Head = {16, -34, 0};
        p.Right = {.Swing = 172, .Spread = 6, .Twist = 10, .Bend = 66, .Tip = -10},
        p.Left = {.Swing = 150, .Spread = -6, .Twist = 20, .Bend = 76};
        p.LeftLeg = {.Foot = {0, 0.62f, 0.16f}, .Pitch = 20},
        p.RightLeg = {.Foot = {0.04f, 0.42f, -0.26f}, .Pitch = 50, .Yaw = 20};
    });
    const Pose smashed = With(guard, [](Pose& p) {
        p.Hips = {0, -0.3f, 0.16f}, p.HipTurn = {30, 8, 0}, p.Chest = {34, -4, 0}, p.Head = {-44, -4, 0};
        p.Right = {.Swing = 58, .Spread = -8, .Twist = 10, .Bend = 6, .Tip = 60},
        p.Left = {.Swing = 52, .Spread = -16, .Twist = 20, .Bend = 26};
        p.LeftLeg.Foot = {0.03f, 0, 0.4f}, p.RightLeg.Foot = {0.08f, 0.06f, -0.24f}, p.RightLeg.Pitch = 34, p.RightLeg.Toe = 30;
    });
    return {{{0, guard}, {0.17f, lifted}, {0.22f, lifted}, {0.32f, cut}, {0.44f, after}, {0.56f, after}, {0.9f, guard}},
            {{0, guard}, {0.16f, wound}, {0.2f, wound}, {0.31f, swept}, {0.42f, sweptOut}, {0.54f, sweptOut}, {0.9f, guard}},
            {{0, guard}, {0.14f, crouched}, {0.3f, leap}, {0.35f, leap}, {0.45f, smashed}, {0.72f, smashed}, {1.2f, guard}}};
}

Strikes SpearStrikes(const Pose& guard)
{
    const Pose drawn = With(guard, [](Pose& p) {    // back, for a thrust
        p.Hips = {0, -0.1f, -0.1f}, p.HipTurn = {4, 56, 0}, p.Chest = {2, 22, 0}, p.Head = {-4, -68, 0};
        p.Right = {.Swing = -46, .Spread = 24, .Twist = 20, .Bend = 84, .Tip = 62},
        p.Left = {.Swing = 58, .Spread = -14, .Twist = 20, .Bend = 34, .Roll = 20};
        p.LeftLeg.Foot = {0.02f, 0.06f, 0.24f};
    });
    const Pose thrust = With(guard, [](Pose& p) {
        p.Hips = {0, -0.17f, 0.2f}, p.HipTurn = {12, 6, 0}, p.Chest = {10, -26, 0}, p.Head = {-18, 18, 0};
        p.Right = {.Swing = 78, .Spread = -4, .Twist = 16, .Bend = 8, .Tip = 84},
        p.Left = {.Swing = 34, .Spread = 8, .Twist = 24, .Bend = 84, .Roll = 20};
        p.LeftLeg.Foot = {0.02f, 0, 0.5f}, p.RightLeg.Foot = {0.08f, 0.05f, -0.2f}, p.RightLeg.Pitch = 26, p.RightLeg.Toe = 24;
    });
    const Pose low = With(guard, [](Pose& p) {
        p.Hips = {0, -0.2f, 0}, p.HipTurn = {10, 66, 0}, p.Chest = {14, 34, 0}, p.Head = {-16, -84, 0};
        p.Right = {.Swing = -10, .Spread = 62, .Twist = 10, .Bend = 24, .Tip = 40},
        p.Left = {.Swing = 66, .Spread = -20, .Twist = 20, .Bend = 50};
    });
    const Pose swung = With(guard, [](Pose& p) {
        p.Hips = {0, -0.13f, 0.08f}, p.HipTurn = {6, -24, 0}, p.Chest = {0, -46, 4}, p.Head = {-6, 62, 0};
        p.Right = {.Swing = 96, .Spread = -34, .Twist = 10, .Bend = 22, .Tip = 52},
        p.Left = {.Swing = -10, .Spread = 30, .Twist = 20, .Bend = 76};
        p.RightLeg.Foot = {0.05f, 0, 0.22f}, p.RightLeg.Yaw = 16;
    });
    const Pose high = With(guard, [](Pose& p) {
        p.Hips = {0, 0.26f, 0.06f}, p.HipTurn = {-6, 40, 0}, p.Chest = {-16, 20, 0}, p.Head = {10, -56, 0};
        p.Right = {.Swing = 156, .Spread = 16, .Bend = 60, .Tip = 30},
        p.Left = {.Swing = 120, .Spread = -10, .Twist = 20, .Bend = 70};
        p.LeftLeg = {.Foot = {0, 0.56f, 0.14f}, .Pitch = 20},
        p.RightLeg = {.Foot = {0.04f, 0.34f, -0.26f}, .Pitch = 50, .Yaw = 20};
    });
    const Pose down =
        With(thrust, [](Pose& p) { p.Hips.Y = -0.28f, p.Chest.X = 32, p.Head.X = -38, p.Right.Swing = 54, p.Right.Tip = 70; });
    return {{{0, guard}, {0.17f, drawn}, {0.21f, drawn}, {0.3f, thrust}, {0.46f, thrust}, {0.86f, guard}},
            {{0, guard}, {0.19f, low}, {0.23f, low}, {0.36f, swung}, {0.54f, swung}, {0.96f, guard}},
            {{0, guard},
             {0.14f, With(guard, [](Pose& p) { p.Hips.Y = -0.24f, p.Chest.X = 20, p.Head.X = -22; })},
             {0.3f, high},
             {0.35f, high},
             {0.45f, down},
             {0.7f, down},
             {1.2f, guard}}};
}

Strikes Spells(const Pose& guard)
{
    const Pose gathered = With(guard, [](Pose& p) {    // power is drawn in
        p.Hips = {0, -0.07f, -0.07f}, p.HipTurn = {2, 48, 0}, p.Chest = {8, 18, 0}, p.Head = {-4, -56, 0};
        p.Right = {.Swing = -24, .Spread = 36, .Twist = 10, .Bend = 92, .Tip = -14},
        p.Left = {.Swing = 30, .Spread = -6, .Twist = 40, .Bend = 104, .Wrist = 20};
    });
    const Pose thrown = With(guard, [](Pose& p) {    // the staff points, the palm pushes
        p.Hips = {0, -0.1f, 0.12f}, p.HipTurn = {8, -4, 0}, p.Chest = {4, -14, 0}, p.Head = {-10, 16, 0};
        p.Right = {.Swing = 84, .Spread = 6, .Twist = 10, .Bend = 16, .Tip = 72},
        p.Left = {.Swing = 66, .Spread = 36, .Twist = 0, .Bend = 18, .Roll = -70, .Wrist = -50};
        p.LeftLeg.Foot = {0.02f, 0, 0.36f}, p.RightLeg.Foot = {0.08f, 0.04f, -0.18f}, p.RightLeg.Pitch = 20, p.RightLeg.Toe = 18;
    });
    const Pose circled = With(guard, [](Pose& p) {
        p.Hips = {0, -0.02f, 0}, p.HipTurn = {0, 20, 0}, p.Chest = {-10, 30, -6}, p.Head = {4, -44, 0};
        p.Right = {.Swing = 110, .Spread = 64, .Bend = 40, .Tip = 20},
        p.Left = {.Swing = 20, .Spread = 54, .Twist = 0, .Bend = 30, .Roll = -60, .Wrist = -30};
    });
    const Pose swept = With(guard, [](Pose& p) {
        p.Hips = {0, -0.13f, 0.08f}, p.HipTurn = {10, -16, 0}, p.Chest = {12, -30, 4}, p.Head = {-14, 38, 0};
        p.Right = {.Swing = 70, .Spread = -30, .Twist = 10, .Bend = 26, .Tip = 54},
        p.Left = {.Swing = -20, .Spread = 60, .Bend = 20, .Roll = -60, .Wrist = -30};
        p.RightLeg.Foot = {0.06f, 0, 0.1f};
    });
    const Pose raised = With(guard, [](Pose& p) {    // both arms to the sky, off the ground
        p.Hips = {0, 0.2f, 0}, p.HipTurn = {-4, 6, 0}, p.Chest = {-20, 0, 0}, p.Head = {-16, -6, 0};
        p.Right = {.Swing = 164, .Spread = 20, .Bend = 18, .Tip = 66},
        p.Left = {.Swing = 158, .Spread = 26, .Bend = 20, .Roll = -60, .Wrist = -20};
        p.LeftLeg = {.Foot = {0, 0.2f, 0.06f}, .Pitch = 44, .Toe = 10}, p.RightLeg = {.Foot = {0, 0.3f, -0.14f}, .Pitch = 56};
    });
    const Pose struck = With(guard, [](Pose& p) {
        p.Hips = {0, -0.22f, 0.06f}, p.HipTurn = {16, 4, 0}, p.Chest = {20, 0, 0}, p.Head = {-30, -4, 0};
        p.Right = {.Swing = 62, .Spread = 10, .Bend = 20, .Tip = -8},
        p.Left = {.Swing = 48, .Spread = 50, .Bend = 18, .Roll = -70, .Wrist = -40};
    });
    return {{{0, guard}, {0.19f, gathered}, {0.23f, gathered}, {0.33f, thrown}, {0.55f, thrown}, {0.9f, guard}},
            {{0, guard}, {0.2f, circled}, {0.24f, circled}, {0.36f, swept}, {0.56f, swept}, {0.96f, guard}},
            {{0, guard}, {0.16f, gathered}, {0.36f, raised}, {0.46f, raised}, {0.56f, struck}, {0.86f, struck}, {1.3f, guard}}};
}

Strikes FanStrikes(const Pose& guard)
{
    const Pose folded = With(guard, [](Pose& p) {
        p.Hips = {0, -0.06f, -0.04f}, p.HipTurn = {4, -20, 0}, p.Chest = {4, -34, 4}, p.Head = {-6, 48, 0};
        p.Right = {.Swing = 74, .Spread = -46, .Twist = 40, .Bend = 96, .Roll = 20, .Tip = -10},
        p.Left = {.Swing = -10, .Spread = 44, .Bend = 50, .Roll = -50, .Wrist = -20};
    });
    const Pose opened = With(guard, [](Pose& p) {    // a wide wave
        p.Hips = {0, -0.1f, 0.1f}, p.HipTurn = {6, 38, 0}, p.Chest = {0, 26, -8}, p.Head = {-4, -56, 0};
        p.Right = {.Swing = 72, .Spread = 56, .Bend = 10, .Roll = -30, .Wrist = -20, .Tip = 40},
        p.Left = {.Swing = 20, .Spread = 40, .Twist = 20, .Bend = 76, .Roll = -50, .Wrist = -30};
        p.RightLeg.Foot = {0.05f, 0, 0.2f}, p.LeftLeg.Foot = {0.04f, 0.04f, -0.12f}, p.LeftLeg.Pitch = 22, p.LeftLeg.Toe = 20;
    });
    const Pose above = With(guard, [](Pose& p) {
        p.Hips = {0, -0.03f, -0.05f}, p.HipTurn = {-2, 40, 0}, p.Chest = {-12, 16, -8}, p.Head = {4, -50, 0};
        p.Right = {.Swing = 150, .Spread = 30, .Bend = 50, .Tip = -10},
        p.Left = {.Swing = 60, .Spread = 0, .Twist = 20, .Bend = 40, .Wrist = -30};
    });
    const Pose pressed = With(guard, [](Pose& p) {
        p.Hips = {0, -0.16f, 0.12f}, p.HipTurn = {14, 0, 0}, p.Chest = {14, -16, 4}, p.Head = {-22, 14, 0};
        p.Right = {.Swing = 62, .Spread = -8, .Bend = 14, .Tip = 46},
        p.Left = {.Swing = -20, .Spread = 56, .Bend = 30, .Roll = -50, .Wrist = -30};
        p.LeftLeg.Foot = {0.02f, 0, 0.4f}, p.RightLeg.Foot = {0.08f, 0.05f, -0.18f}, p.RightLeg.Pitch = 26, p.RightLeg.Toe = 24;
    });
    const auto turned = [&](Pose pose, float yaw) {
        pose.HipTurn.Y += yaw, pose.LeftLeg.Yaw -= yaw, pose.RightLeg.Yaw += yaw;
        return pose;
    };
    const Pose spin = With(opened, [](Pose& p) {
        p.Hips = {0, 0.16f, 0.04f}, p.Left = {.Swing = 30, .Spread = 80, .Bend = 10}, p.Right.Spread = 84, p.Right.Swing = 30;
        p.LeftLeg = {.Foot = {0, 0.2f, 0.02f}, .Pitch = 40}, p.RightLeg = {.Foot = {0.02f, 0.34f, -0.16f}, .Pitch = 60};
    });
    return {{{0, guard}, {0.17f, folded}, {0.21f, folded}, {0.32f, opened}, {0.5f, opened}, {0.86f, guard}},
            {{0, guard}, {0.17f, above}, {0.21f, above}, {0.31f, pressed}, {0.48f, pressed}, {0.86f, guard}},
            {{0, guard},
             {0.16f, folded},
             {0.26f, turned(spin, 30)},
             {0.34f, turned(spin, 190)},
             {0.44f, turned(opened, 360)},
             {0.7f, turned(opened, 360)},
             {1.2f, turned(guard, 360)}}};
}

Strikes FistStrikes(const Pose& guard)
{
    const Pose cocked = With(guard, [](Pose& p) {
        p.Hips = {0, -0.1f, -0.05f}, p.HipTurn = {4, 56, 0}, p.Chest = {4, 20, 0}, p.Head = {-6, -68, 0};
        p.Right = {.Swing = -40, .Spread = 16, .Twist = 20, .Bend = 118};
    });
    const Pose punch = With(guard, [](Pose& p) {
        p.Hips = {0, -0.15f, 0.14f}, p.HipTurn = {10, -10, 0}, p.Chest = {8, -34, 0}, p.Head = {-14, 40, 0};
        p.Right = {.Swing = 86, .Spread = -8, .Twist = 30, .Bend = 4, .Roll = 70},
        p.Left = {.Swing = -36, .Spread = 14, .Twist = 20, .Bend = 120};
        p.LeftLeg.Foot = {0.02f, 0, 0.4f}, p.RightLeg.Foot = {0.07f, 0.05f, -0.16f}, p.RightLeg.Pitch = 28, p.RightLeg.Toe = 26,
        p.RightLeg.Yaw = 20;
    });
    const Pose hook = With(guard, [](Pose& p) {
        p.Hips = {0, -0.2f, 0.02f}, p.HipTurn = {14, -30, 0}, p.Chest = {18, -20, 6}, p.Head = {-24, 46, 0};
        p.Left = {.Swing = -20, .Spread = 40, .Twist = 20, .Bend = 90};
    });
    const Pose upper = With(guard, [](Pose& p) {
        p.Hips = {0, 0.02f, 0.08f}, p.HipTurn = {-6, 44, 0}, p.Chest = {-16, 26, -6}, p.Head = {6, -62, 0};
        p.Left = {.Swing = 132, .Spread = -14, .Twist = 20, .Bend = 62, .Roll = -60},
        p.Right = {.Swing = -20, .Spread = 20, .Twist = 20, .Bend = 110};
        p.LeftLeg.Foot = {0.02f, 0.03f, 0.2f}, p.LeftLeg.Pitch = 16, p.LeftLeg.Toe = 14, p.RightLeg.Foot = {0.08f, 0, -0.12f};
    });
    const Pose chambered = With(guard, [](Pose& p) {    // the knee comes up
        p.Hips = {0.02f, 0, -0.02f}, p.HipTurn = {-8, -30, 0}, p.Chest = {0, 4, 0}, p.Head = {4, 22, 0};
        p.RightLeg = {.Foot = {0.02f, 0.62f, 0.2f}, .Pitch = 40, .Yaw = 10}, p.LeftLeg.Foot = {0, 0, 0.02f}, p.LeftLeg.Yaw = 50;
    });
    const Pose kick = With(guard, [](Pose& p) {
        p.Hips = {0.04f, 0.02f, 0.08f}, p.HipTurn = {-24, -62, -8}, p.Chest = {-12, 10, -4}, p.Head = {14, 50, 0};
        p.Left = {.Swing = 20, .Spread = 40, .Twist = 20, .Bend = 80}, p.Right = {.Swing = -30, .Spread = 50, .Bend = 30};
        p.RightLeg = {.Foot = {-0.06f, 1.12f, 0.84f}, .Pitch = -30, .Yaw = -10}, p.LeftLeg.Foot = {0, 0.03f, 0.02f},
        p.LeftLeg.Yaw = 80, p.LeftLeg.Pitch = 14, p.LeftLeg.Toe = 14;
    });
    return {{{0, guard}, {0.12f, cocked}, {0.15f, cocked}, {0.22f, punch}, {0.34f, punch}, {0.66f, guard}},
            {{0, guard}, {0.14f, hook}, {0.17f, hook}, {0.26f, upper}, {0.4f, upper}, {0.74f, guard}},
            {{0, guard}, {0.17f, chambered}, {0.3f, kick}, {0.4f, kick}, {0.56f, chambered}, {0.96f, guard}}};
}

Strikes StrikesWith(Arms arms, const Pose& guard)
{
    switch (arms) {
    case Arms::Spear: return SpearStrikes(guard);
    case Arms::Staff:
    case Arms::Torch: return Spells(guard);
    case Arms::Fan: return FanStrikes(guard);
    case Arms::Fists: return FistStrikes(guard);
    default: return BladeStrikes(guard);
    }
}

// ---- what isn't fighting

std::vector<Key> Falling(const Pose& guard)
{
    const Pose hit = With(guard, [](Pose& p) {
        p.Hips = {0, -0.04f, -0.1f}, p.HipTurn = {-12, 10, 4}, p.Chest = {-18, -12, 0}, p.Head = {-16, 10, 0};
        p.Right = {.Swing = 40, .Spread = 50, .Bend = 50, .Tip = 40}, p.Left = {.Swing = 50, .Spread = 44, .Bend = 40};
    });
    const Pose kneeling = With(guard, [](Pose& p) {
        p.Hips = {0, -0.5f, -0.12f}, p.HipTurn = {-8, 6, 6}, p.Chest = {14, 0, 6}, p.Head = {30, 0, 0};
        p.Right = {.Swing = 10, .Spread = 20, .Bend = 20, .Tip = 50}, p.Left = {.Swing = 16, .Spread = 16, .Bend = 24};
        p.LeftLeg = {.Foot = {0.04f, 0.07f, -0.36f}, .Pitch = 70, .Toe = 40, .Knee = 8},
        p.RightLeg = {.Foot = {0.06f, 0.07f, -0.4f}, .Pitch = 72, .Toe = 40, .Knee = 14};
    });
    const Pose lying = With(guard, [](Pose& p) {    // on the back, an arm above the head
        p.Hips = {0, -0.8f, -0.3f}, p.HipTurn = {-86, 4, 0}, p.Chest = {-3, 4, 0}, p.Head = {4, 24, 0};
        p.Right = {.Swing = -6, .Spread = 62, .Bend = 4, .Tip = 84}, p.Left = {.Swing = -4, .Spread = 112, .Bend = 6};
        p.LeftLeg = {.Foot = {0.05f, 0.02f, 0.5f}, .Pitch = -62, .Yaw = 20, .Knee = 10},
        p.RightLeg = {.Foot = {0.16f, 0.02f, 0.34f}, .Pitch = -40, .Yaw = 40, .Knee = 60};
    });
    const Pose bounced = With(lying, [](Pose& p) { p.Hips.Y += 0.045f, p.Chest.X = 4, p.Head.X = 14; });
    return {{0, guard},    {0.16f, hit},    {0.5f, kneeling}, {0.62f, kneeling},
            {1.0f, lying}, {1.1f, bounced}, {1.24f, lying},   {1.6f, lying}};
}

/// On one knee, the hands at what grows there.
Pose Picking(float work)
{
    Pose p;
    p.Hips = {0, -0.47f, -0.06f}, p.HipTurn = {20, 8, 0}, p.Chest = {30 + 5 * Wave(work), -4 + 6 * Wave(work * 0.5f), 0},
    p.Head = {10 - 3 * Wave(work), 6, 0};
    p.Right = {
        .Swing = 46 + 10 * Wave(work), .Spread = 2, .Twist = 20, .Bend = 30 + 22 * Wave(work + 0.2f), .Roll = 20, .Tip = 70};
    p.Left = {.Swing = 50 - 9 * Wave(work + 0.4f),
              .Spread = 0,
              .Twist = 24,
              .Bend = 26 + 16 * Wave(work + 0.6f),
              .Roll = 20,
              .Wrist = 10};
    p.LeftLeg = {.Foot = {0.03f, 0, 0.24f}, .Yaw = 8, .Knee = 8},
    p.RightLeg = {.Foot = {0.05f, 0.07f, -0.36f}, .Pitch = 66, .Yaw = 4, .Toe = 44, .Knee = 10};
    return p;
}

/// Astride: hips as high as when standing.
Pose Riding(float lean)
{
    Pose p;
    p.HipTurn = {lean, 0, 0}, p.Chest = {lean * 0.6f - 2, 0, 0}, p.Head = {-lean * 1.2f, 0, 0};
    p.Right = {.Swing = 34, .Spread = 8, .Twist = 26, .Bend = 58, .Roll = 30, .Tip = 40},
    p.Left = {.Swing = 34, .Spread = 8, .Twist = 26, .Bend = 58, .Roll = 30};
    p.LeftLeg = p.RightLeg = {.Foot = {0.2f, 0.24f, 0.08f}, .Pitch = -12, .Yaw = 12, .Knee = 34};
    return p;
}

Pose Galloping(float phase)
{
    Pose p = Riding(16 + 5 * Wave(phase));
    p.Hips = {0, 0.035f + 0.045f * Wave(phase + 0.25f), 0.02f * Wave(phase)};
    for (Pose::Arm* arm : {&p.Left, &p.Right})
        arm->Swing += 9 * Wave(phase + 0.1f), arm->Bend -= 8 * Wave(phase + 0.1f);
    return p;
}

std::vector<Key> Mounting(const Pose& relaxed)
{
    const Pose bent = With(
        relaxed, [](Pose& p) { p.Hips = {-0.1f, -0.24f, 0}, p.Chest = {24, 0, 0}, p.Left.Swing = -40, p.Right.Swing = -40; });
    const Pose leap = With(Riding(4), [](Pose& p) {
        p.Hips = {-0.08f, 0.34f, 0}, p.HipTurn = {6, 0, -14}, p.LeftLeg.Foot = {0.02f, 0.44f, 0.02f},
        p.RightLeg.Foot = {0.4f, 0.66f, -0.1f};
        p.Left = {.Swing = 40, .Spread = 30, .Bend = 40}, p.Right = {.Swing = 30, .Spread = 70, .Bend = 30};
    });
    const Pose landed = With(Riding(10), [](Pose& p) { p.Hips.Y = -0.05f; });
    return {{0, relaxed}, {0.2f, bent}, {0.46f, leap}, {0.66f, landed}, {0.9f, Riding(0)}};
}

std::vector<Key> Jumping(const Pose& relaxed)
{
    const Pose bent = With(relaxed, [](Pose& p) {
        p.Hips = {0, -0.28f, -0.04f}, p.HipTurn = {14, 0, 0}, p.Chest = {22, 0, 0}, p.Head = {-20, 0, 0},
        p.Left.Swing = p.Right.Swing = -46, p.Left.Spread = p.Right.Spread = 20;
    });
    const Pose up = With(relaxed, [](Pose& p) {    // the world lifts the figure; here it only stretches
        p.Hips = {0, 0.05f, 0}, p.HipTurn = {-4, 0, 0}, p.Chest = {-10, 0, 0}, p.Head = {-6, 0, 0};
        p.Left = {.Swing = 30, .Spread = 66, .Bend = 20}, p.Right = {.Swing = 20, .Spread = 74, .Bend = 20, .Tip = 40};
        p.LeftLeg = {.Foot = {0, 0.3f, 0.16f}, .Pitch = 20}, p.RightLeg = {.Foot = {0, 0.12f, -0.16f}, .Pitch = 54};
    });
    const Pose falling = With(up, [](Pose& p) {
        p.Left.Swing = 60, p.Right.Swing = 50, p.LeftLeg.Foot = {0.03f, 0.08f, 0.12f}, p.LeftLeg.Pitch = 24,
        p.RightLeg.Foot = {0.03f, 0.12f, -0.04f}, p.Chest.X = 8;
    });
    return {{0, relaxed}, {0.06f, bent}, {0.22f, up}, {0.52f, up}, {0.84f, falling}, {1.02f, bent}, {1.25f, relaxed}};
}

/// On the heels, as one does in a long gown.
Pose Sitting(float breath)
{
    Pose p;
    p.Hips = {0, -0.57f, -0.08f}, p.HipTurn = {-4, 0, 0}, p.Chest = {6 - 2 * Wave(breath), 0, 0},
    p.Head = {4 + Wave(breath - 0.1f), 0, 0};
    p.Right = {.Swing = 8, .Spread = 18 + 1.5f * Wave(breath), .Twist = 16, .Bend = 46, .Roll = -50, .Tip = 76},
    p.Left = {.Swing = 8, .Spread = 18 + 1.5f * Wave(breath), .Twist = 16, .Bend = 46, .Roll = -50};
    p.LeftLeg = p.RightLeg = {.Foot = {-0.02f, 0, -0.13f}, .Pitch = 160, .Knee = 12};
    return p;
}

/// Collects the takes of one figure.
class Takes {
public:
    Takes(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms)
        : _skeleton(skeleton), _build(build), _stem(stem), _arms(arms), Rest(Relaxed(build, arms)), OnGuard(Guard(arms))
    {}

    void Add(const std::string& name, float length, bool loops, const std::function<Pose(float)>& pose, float wind = 0)
    {
        All.push_back(Record(_skeleton, _build, _stem + "_" + name, length, loops, pose, wind));
    }
    void Add(const std::string& name, const std::vector<Key>& keys, float lag = 0.02f)
    {
        Add(name, keys.back().Time, false, Keyed(keys, false, lag));
    }

    void Basics()
    {
        Add("HuXi_001", 3.2f, true, [this](float time) { return Breathing(Rest, time / 3.2f, 1); });
        const Gait walk{.Stride = 0.42f,
                        .Stance = 0.56f,
                        .Lift = 0.07f,
                        .Bounce = 0.018f,
                        .Lean = 3,
                        .Sway = 0.022f,
                        .Swing = 22,
                        .Bend = 14,
                        .Low = 0.034f};
        Add("Zou_001", 0.9f, true, [=, this](float time) { return Walking(_build, _arms, walk, time / 0.9f); }, 1.6f);
        const Gait run{.Stride = 0.5f,
                       .Stance = 0.26f,
                       .Lift = 0.24f,
                       .Bounce = -0.034f,
                       .Lean = 17,
                       .Sway = 0.012f,
                       .Swing = 42,
                       .Bend = 62,
                       .Low = 0.05f};
        constexpr float Length = 22 / Take::FramesPerSecond;    // the left foot touches down after a third of a second
        Add("Pao_001", Length, true, [=, this](float time) { return Walking(_build, _arms, run, time / Length - 0.4545f); }, 5);
    }

    void Fighting()
    {
        Add("ZhanDouHuXi", 1.6f, true, [this](float time) { return Breathing(OnGuard, time / 1.6f, 1.5f); });
        int number = 0;
        for (const std::vector<Key>& strike : StrikesWith(_arms, OnGuard))
            Add("GongJi_00" + std::to_string(++number), strike);
        Add("SiWang_001", Falling(OnGuard));
    }

    std::vector<Take> All;

private:
    const Skeleton& _skeleton;
    const Build& _build;
    const std::string& _stem;
    const Arms _arms;

public:
    const Pose Rest, OnGuard;
};

/// A blow from above, a thrust and raised arms, which all take effect half way through; and the reach over the shoulder.
void AddSkills(Takes& takes)
{
    const Pose &guard = takes.OnGuard, &rest = takes.Rest;
    const auto both = [&](Pose::Arm arm, float bow, float crouch) {
        return With(
            guard, [&](Pose& p) { p.Left = p.Right = arm, p.Chest = {bow, 0, 0}, p.Head = {bow / 2, 0, 0}, p.Hips.Y -= crouch; });
    };
    const Pose high = both({.Swing = 160, .Spread = 14, .Bend = 50}, -16, -0.03f);
    const Pose low = both({.Swing = 45, .Spread = 4, .Bend = 10, .Tip = 60}, 38, 0.2f);
    takes.Add("JiNeng_001", {{0, guard}, {0.32f, high}, {0.5f, low}, {0.7f, low}, {1, guard}}, 0.015f);
    const Pose drawn = both({.Swing = -25, .Spread = 16, .Bend = 115}, -8, 0.07f);
    const Pose pushed = both({.Swing = 88, .Spread = -4, .Bend = 6, .Tip = 55}, 14, 0.1f);
    takes.Add("JiNeng_002", {{0, guard}, {0.33f, drawn}, {0.5f, pushed}, {0.72f, pushed}, {1, guard}}, 0.015f);
    const Pose gathered = both({.Swing = 40, .Spread = -10, .Twist = 40, .Bend = 110}, 14, 0.08f);
    const Pose opened = both({.Swing = 135, .Spread = 48, .Bend = 18}, -14, -0.04f);
    takes.Add("JiNeng_003", {{0, guard}, {0.25f, gathered}, {0.5f, opened}, {0.75f, opened}, {1, guard}}, 0.02f);

    const Pose reaches = With(rest, [](Pose& p) { p.Right = {.Swing = 150, .Spread = 18, .Bend = 125}, p.Chest.Y = 14; });
    takes.Add("BaDao_001", {{0, rest}, {0.35f, reaches}, {0.8f, guard}}, 0.03f);
    takes.Add("ShouDao_001", {{0, guard}, {0.4f, reaches}, {0.85f, rest}}, 0.03f);
}

}

std::vector<Take> PlayerMoves(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms)
{
    Takes takes(skeleton, build, stem, arms);
    takes.Basics();
    takes.Fighting();
    AddSkills(takes);
    takes.Add("TiaoYue_001", Jumping(takes.Rest));
    const auto looks = [&](float aside) {
        return With(takes.Rest, [&](Pose& p) { p.Head = {-4, aside, 0}, p.Chest.Y = aside / 3; });
    };
    takes.Add("XiuXian_001",
              {{0, takes.Rest}, {0.6f, looks(-48)}, {1.2f, looks(-48)}, {2.1f, looks(48)}, {2.7f, looks(48)}, {3.3f, takes.Rest}},
              0.04f);
    const Pose stretches = With(takes.Rest, [](Pose& p) {
        p.Left = {.Swing = 150, .Spread = 30, .Bend = 24}, p.Chest = {-12, 0, 6}, p.Head = {-14, 0, 6};
    });
    takes.Add("XiuXian_002", {{0, takes.Rest}, {0.8f, stretches}, {1.7f, stretches}, {2.6f, takes.Rest}}, 0.04f);
    takes.Add("CaiJi_001", {{0, takes.Rest}, {0.7f, Picking(0)}}, 0);
    takes.Add("CaiJi_002", 1.6f, true, [](float time) { return Picking(time / 0.8f); });
    takes.Add("CaiJi_003", {{0, Picking(0)}, {0.7f, takes.Rest}}, 0);
    const Pose halfWay = With(Picking(0), [](Pose& p) { p.Chest.X = 20, p.Left.Swing = p.Right.Swing = 20; });
    takes.Add("ZuoXia_001", {{0, takes.Rest}, {0.4f, halfWay}, {0.9f, Sitting(0)}}, 0);
    takes.Add("ZuoHuXi_001", 3.6f, true, [](float time) { return Sitting(time / 3.6f); });
    takes.Add("ZhanQi_001", {{0, Sitting(0)}, {0.5f, halfWay}, {0.9f, takes.Rest}}, 0);
    takes.Add("QiCheng_001", Mounting(takes.Rest));
    const Pose whistles = With(takes.Rest, [](Pose& p) {    // for the mount
        p.Left = {.Swing = 58, .Spread = 12, .Twist = 46, .Bend = 138, .Wrist = 20};
        p.Head = {-10, -14, 0}, p.Chest.X = -5;
    });
    takes.Add("Islik_001", {{0, takes.Rest}, {0.4f, whistles}, {1.6f, whistles}, {2.1f, takes.Rest}}, 0.04f);
    takes.Add("QiChengHuXi_001", 3, true, [](float time) { return Breathing(Riding(0), time / 3, 0.8f); });
    takes.Add("QiChengPao_001", 0.6f, true, [](float time) { return Galloping(time / 0.6f); }, 7);
    return std::move(takes.All);
}

std::vector<Take> TownMoves(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms)
{
    Takes takes(skeleton, build, stem, arms);
    takes.Basics();
    const Pose& rest = takes.Rest;
    const Pose greets = With(rest, [](Pose& p) {    // fist in palm, a bow
        p.HipTurn = {10, 0, 0}, p.Chest = {22, 0, 0}, p.Head = {12, 0, 0};
        p.Right = {.Swing = 62, .Spread = -14, .Twist = 30, .Bend = 62, .Roll = 40},
        p.Left = {.Swing = 62, .Spread = -14, .Twist = 30, .Bend = 62, .Roll = 40};
    });
    takes.Add("XiuXian_001", {{0, rest}, {0.6f, greets}, {1.3f, greets}, {2, rest}}, 0.04f);
    const Pose looks = With(rest, [](Pose& p) {
        p.Chest.Y = 24, p.Head = {-6, 40, 4}, p.Left = {.Swing = 118, .Spread = 20, .Twist = 20, .Bend = 104, .Roll = 30};
    });
    const Pose other = With(looks, [](Pose& p) { p.Chest.Y = -16, p.Head.Y = -30; });
    takes.Add("XiuXian_002", {{0, rest}, {0.6f, looks}, {1.2f, looks}, {1.8f, other}, {2.4f, other}, {3.1f, rest}}, 0.05f);
    return std::move(takes.All);
}

std::vector<Take> FoeMoves(const Skeleton& skeleton, const Build& build, const std::string& stem, Arms arms)
{
    Takes takes(skeleton, build, stem, arms);
    takes.Basics();
    takes.Fighting();
    const Pose& guard = takes.OnGuard;
    const std::vector<Key> falls = Falling(guard);
    const Pose &hit = falls[1].Pose, &kneels = falls[2].Pose, &lies = falls.back().Pose;
    takes.Add("XiuXian_001",
              {{0, takes.Rest},
               {0.5f, With(takes.Rest, [](Pose& p) { p.Chest = {-6, 20, 0}, p.Head = {-4, 36, 6}; })},
               {1.4f, With(takes.Rest,
                           [](Pose& p) {
                               p.Chest = {4, -18, 0}, p.Head = {6, -34, -4},
                               p.Left = {.Swing = 70, .Spread = 10, .Twist = 30, .Bend = 120};
                           })},
               {2.2f, takes.Rest}},
              0.05f);
    takes.Add("ShouJi_001",
              {{0, guard},
               {0.08f, With(guard, [&](Pose& p) { p.Chest = hit.Chest * 0.8f, p.Head = hit.Head, p.Hips.Z -= 0.06f; })},
               {0.4f, guard}},
              0.01f);
    takes.Add("JiTui_001", {{0, guard},
                            {0.12f, hit},
                            {0.4f, With(guard, [](Pose& p) { p.Hips.Y = -0.2f, p.Chest.X = 24, p.Head.X = -20; })},
                            {0.8f, guard}});
    takes.Add("DaoDi_001", {{0, guard},
                            {0.12f, hit},
                            {0.5f, lies},
                            {0.58f, With(lies, [](Pose& p) { p.Hips.Y += 0.06f; })},
                            {0.7f, lies},
                            {1.2f, lies}});
    takes.Add("ZhanQi_001", {{0, lies}, {0.5f, kneels}, {1, guard}});
    takes.Add("ChuSheng_001",
              {{0, kneels},
               {0.3f, kneels},
               {0.7f, With(guard, [](Pose& p) { p.Chest.X = -16, p.Head.X = -10, p.Left.Spread = p.Right.Spread = 60; })},
               {1.1f, guard}});
    return std::move(takes.All);
}

}
