/*
 * Checks the camera's conversions between world, viewport and screen, and its test of what lies in
 * view. The fixture moves and turns the eye away from the origin, so that a forgotten or reversed
 * transform shows, and test points are given in the eye's own space and carried into the world by
 * ToWorld.
 */
#include "Engine/Render/Camera.h"
#include "Engine/Core/Screen.h"

#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk::Engine;

namespace {

struct CameraTest : testing::Test {
    TestData::CleanWorld World;
    Ref<Camera> Eye = Node::Create("Camera")->Add<Camera>();

    CameraTest()
    {
        Screen::PutSize(800, 400);
        Eye->MyNode().SetPosition({10, 5, -20});
        Eye->MyNode().SetRotation(Quat::Euler(15, -30, 0));
    }
};

void ExpectNear(const Vec3& a, const Vec3& b, float within = 1e-3f)
{
    EXPECT_LT(Distance(a, b), within) << a.X << " " << a.Y << " " << a.Z;
}

}

TEST_F(CameraTest, PointsGoToTheScreenAndBack)
{
    for (const bool orthographic : {false, true}) {
        Eye->Orthographic = orthographic;
        const Vec3 ahead = Eye->MyNode().ToWorld({0, 0, 12});
        // Straight ahead is the middle of 800 x 400, and Z keeps the distance along the view.
        ExpectNear(Eye->WorldToScreen(ahead), {400, 200, 12}, 0.01f);
        const Vec3 upperRight = Eye->WorldToViewport(Eye->MyNode().ToWorld({1, 1, 12}));
        EXPECT_GT(upperRight.X, 0.5f);
        EXPECT_GT(upperRight.Y, 0.5f);
        EXPECT_LT(Eye->WorldToScreen(Eye->MyNode().ToWorld({0, 0, -3})).Z, 0) << "behind";

        const Vec3 point = Eye->MyNode().ToWorld({2, -1, 30});
        ExpectNear(Eye->ScreenToWorld(Eye->WorldToScreen(point)), point, 0.02f);
        const Vec3 on = Eye->WorldToScreen(point);
        const Ray ray = Eye->ScreenRay({on.X, on.Y});
        // The dot product finds the spot on the ray closest to the point, which needs a direction
        // of length 1.
        ExpectNear(ray.At(Dot(point - ray.Origin, ray.Direction)), point, 0.02f);
    }
}

TEST_F(CameraTest, SeesWhatItsFrustumTouches)
{
    const auto sees = [&](const Vec3& local) { return Eye->Sees({Eye->MyNode().ToWorld(local), {0.5f, 0.5f, 0.5f}}); };
    EXPECT_TRUE(sees({0, 0, 10}));
    EXPECT_FALSE(sees({0, 0, -10}));
    // The box reaches 0.5 each way, so its near face at 1001.5 must already be past the far plane.
    EXPECT_FALSE(sees({0, 0, 1002}));
    EXPECT_FALSE(sees({30, 0, 10}));
    EXPECT_TRUE(sees({11, 0, 10})) << "half outside";
}
