/*
 * Pins down the conventions of the math types: order and sense of rotations, looking along a
 * direction, turning by the shorter way, and matrices with their inverses and bounds. Results that
 * pass through sines and roots are compared with a tolerance. Exact equality is kept for values
 * such as an identity or a reached target.
 */
#include "Engine/Core/Math.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

namespace {

void ExpectNear(const Vec3& is, const Vec3& should, const char* what, float within = 1e-4f)
{
    EXPECT_LT(Distance(is, should), within) << what << ": " << is.X << " " << is.Y << " " << is.Z;
}

}

TEST(Math, AnglesTurnAboutZThenXThenY)
{
    ExpectNear(Quat::Euler(0, 90, 0) * Vec3{0, 0, 1}, {1, 0, 0}, "a yaw of 90 looks right");
    ExpectNear(Quat::Euler(90, 0, 0) * Vec3{0, 0, 1}, {0, -1, 0}, "a positive pitch looks down");
    ExpectNear(Quat::Euler(0, 0, 90) * Vec3{1, 0, 0}, {0, 1, 0}, "a roll of 90 lifts the right hand");
    // Turned about y first, the hand would end at {0, 1, 0}.
    ExpectNear(Quat::Euler(90, 90, 0) * Vec3{1, 0, 0}, {0, 0, -1}, "x before y");

    // At a pitch of 90 or 270, yaw and roll turn about the same axis and can't be told apart;
    // those two cases have a roll of 0.
    const Vec3 angles[] = {{0, 0, 0}, {30, 200, 70}, {350, 10, 300}, {89, 45, 20}, {90, 45, 0}, {270, 120, 0}};
    for (const Vec3& each : angles)
        ExpectNear(Quat::Euler(each).EulerAngles(), each, "there and back", 0.05f);
}

TEST(Math, LookPutsForwardAlongTheDirection)
{
    const Vec3 directions[] = {{0, 0, 1}, {0, 0, -1}, {1, 2, 3}, {-4, 0.5f, 0}, {0, 1, 0}, {0, -2, 0}};
    for (const Vec3& each : directions) {
        const Quat look = Quat::Look(each);
        ExpectNear(look * Vec3{0, 0, 1}, each.Normalized(), "forward");
        EXPECT_NEAR((look * Vec3{1, 0, 0}).Y, 0, 1e-4f) << "the horizon stays level";
    }
    EXPECT_EQ(Quat::Look({}), Quat());
}

TEST(Math, TurnsTakeTheShortWay)
{
    // The way leads through 0 and is 40 long, not 320: a quarter of it ends at 0, and 15 of it at
    // 5.
    const Quat from = Quat::Euler(0, 350, 0), to = Quat::Euler(0, 30, 0);
    EXPECT_NEAR(Angle(from, to), 40, 0.01f);
    EXPECT_NEAR(Slerp(from, to, 0.25f).Yaw(), 0, 0.01f);
    EXPECT_NEAR(TurnTowards(from, to, 15).Yaw(), 5, 0.01f);
    EXPECT_EQ(TurnTowards(from, to, 60), to);
}

TEST(Math, AnInverseUndoesItsMatrix)
{
    const Matrix m = Matrix::Of({1, 2, 3}, Quat::Euler(20, 130, 40), {2, -1, 0.5f});
    ExpectNear(m.Inverse().Point(m.Point({5, -6, 7})), {5, -6, 7}, "there and back");
    EXPECT_EQ(Matrix::Of({1, 2, 3}, {}, {1, 0, 1}).Inverse().Point({1, 1, 1}), Vec3());

    // The centre turns to {0, 0, -1} before the move adds 5; the extents swap x and z and stay
    // positive.
    const Bounds turned = Bounds{{1, 0, 0}, {1, 2, 3}}.Through(Matrix::Of({0, 0, 5}, Quat::Euler(0, 90, 0), {1, 1, 1}));
    ExpectNear(turned.Center, {0, 0, 4}, "centre");
    ExpectNear(turned.Extents, {3, 2, 1}, "extents");
}
