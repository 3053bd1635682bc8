#include "Engine/Core/Time.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

TEST(World, StepsRunInOrderAndMayChangeWhileTheyRun)
{
    const TestData::CleanWorld clean;
    std::string ran;
    World::InsertBefore("LateUpdates", "b", [&] { ran += "b"; });
    World::InsertBefore("b", "a", [&] {
        ran += "a";
        World::Remove("a");
        World::InsertBefore("Destruction", "c", [&] { ran += "c"; });
    });
    EXPECT_THROW(World::InsertBefore("d", "e", [] {}), Base::MissingKey);
    World::Frame(0.1f);
    EXPECT_EQ(ran, "ab");
    World::Frame(0.1f);
    EXPECT_EQ(ran, "abbc");
    World::Reset();
    World::Frame(0.1f);
    EXPECT_EQ(ran, "abbc");
}

TEST(World, GameTimeIsScaledCappedAndCaptured)
{
    const struct {
        float scale, capture, real, delta;
    } cases[] = {
        {1, 0, 0.1f, 0.1f},   {2, 0, 0.1f, 0.2f}, {1, 0, 5, 0.25f},    // a long hitch
        {0, 0, 0.1f, 0},                                               // paused
        {1, 0.05f, 5, 0.05f}, {-1, 0, 0.1f, 0},                        // time never runs back
    };
    for (const auto& c : cases) {
        const TestData::CleanWorld clean;
        Time::SetLargestDelta(0.25f);
        Time::SetScale(c.scale);
        Time::SetCaptureStep(c.capture);
        const int64_t before = Time::Frame();
        World::Frame(c.real);
        EXPECT_FLOAT_EQ(Time::Delta(), c.delta) << "scale " << c.scale << " real " << c.real;
        EXPECT_FLOAT_EQ(Time::Now(), c.delta);
        EXPECT_FLOAT_EQ(Time::UnscaledDelta(), c.real);
        EXPECT_EQ(Time::Frame(), before + 1) << "none comes twice, not even in a new world";
    }
}
