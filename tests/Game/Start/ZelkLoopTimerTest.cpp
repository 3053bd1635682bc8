/*
 * Drives the loop timer with a clock that moves only when a test says so, which makes a frame
 * exactly as long as wanted. The fixture adds a step before "Cameras" and one before "Layout" that
 * push the clock on, and Frame() adds the rest once the engine's frame is over. That rest still
 * belongs to the frame, so a frame can be told only when the next one runs, and each test runs one
 * more before it looks at the result.
 */
#include "Game/Start/ZelkLoopTimer.h"

#include "Base/Clock.h"
#include "Engine/Core/World.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

using namespace Zelk;
namespace LoopTimer = Game::ZelkLoopTimer;

namespace {

class ZelkLoopTimerTest : public testing::Test, public TestData::AssetFolder {
protected:
    ZelkLoopTimerTest()
    {
        Base::Clock::Source = [this] { return Base::Clock::Reading{.Nanoseconds = _now}; };
        LoopTimer::Installed = false;
        LoopTimer::Install();
        Engine::World::InsertBefore("Cameras", "TestCameras", [this] { Pass(_cameras); });
        Engine::World::InsertBefore("Layout", "TestLayout", [this] { Pass(_layout); });
    }
    ~ZelkLoopTimerTest() override
    {
        LoopTimer::ToplaBasla();    // forgets the last average
        LoopTimer::ToplaBitir(0);
        LoopTimer::Installed = false;
        // The source holds a pointer to this fixture and must not outlive it.
        Base::Clock::Source = nullptr;
    }

    void Pass(double ms) { _now += int64_t(ms * 1e6); }
    void Frame(double layout, double cameras, double rest)    // milliseconds in each
    {
        _layout = layout;
        _cameras = cameras;
        Engine::World::Frame(0.01f);
        Pass(rest);
    }

private:
    int64_t _now = 1;
    double _cameras = 0, _layout = 0;
};

}

TEST_F(ZelkLoopTimerTest, ALongFrameSaysWhatItWasSpentIn)
{
    EXPECT_TRUE(Log.back().starts_with("[ZELK-UZUN] kare zamanlayici kuruldu: ") && Log.back().ends_with(", esik 250 ms"))
        << Log.back();
    Log.clear();
    Frame(10, 20, 30);
    // Marked after a frame of 60 ms, so it belongs to that one and is dropped with it.
    LoopTimer::Mark("gone with the frame before", 100);
    Frame(0.4, 200, 49.6);    // exactly as long as it takes
    Frame(1, 1, 1);
    ASSERT_EQ(Log.size(), 1u);
    // 60 and 250 ms make 310 ms on the clock, hence t 0.31; 49.6 is shown as 50.
    EXPECT_NE(Log[0].find(" 250 ms (t 0.31): "), std::string::npos) << Log[0];
    EXPECT_NE(Log[0].find("Cameras 200, Rest 50 | gc +"), std::string::npos) << Log[0];
    EXPECT_EQ(Log[0].find("gone with"), std::string::npos) << Log[0];
}

TEST_F(ZelkLoopTimerTest, MarksAreToldWithTheirFrame)
{
    Frame(0, 0, 1);
    Engine::World::InsertBefore("Updates", "TestMarks", [] {
        LoopTimer::Mark("trifle", 19.9);
        // Of these thirty, olay0 to olay23 are told: the first 24. A mark of 20 ms counts, 19.9
        // does not.
        for (int i = 0; i < 30; i++)
            LoopTimer::Mark("olay" + std::to_string(i), 20);
    });
    Log.clear();
    Frame(0, 0, 300);
    Frame(0, 0, 1);
    ASSERT_EQ(Log.size(), 1u);
    EXPECT_NE(Log[0].find(" MB | olay0 20, olay1 20, "), std::string::npos) << Log[0];
    EXPECT_TRUE(Log[0].ends_with(", olay23 20")) << Log[0];
}

TEST_F(ZelkLoopTimerTest, AveragesOverManyFrames)
{
    EXPECT_EQ(LoopTimer::ToplaBitir(5), std::nullopt);
    LoopTimer::ToplaBasla();
    EXPECT_EQ(LoopTimer::ToplaBitir(5), std::nullopt) << "no frame has passed";
    LoopTimer::ToplaBasla();
    // Layout takes 0, 1, 2 and 3 ms, which is 6 over 4 frames. The empty frame after the loop
    // closes the fourth and is not counted itself.
    for (int i = 0; i < 4; i++)
        Frame(i, 0, 0.04);
    Frame(0, 0, 0);
    const auto average = LoopTimer::ToplaBitir(5);
    ASSERT_TRUE(average);
    EXPECT_TRUE(average->ends_with("Layout 1.5")) << *average;
    // Asking again gives the same average. The number limits what is named, so 0 gives an empty
    // text, which is not the same as nullopt.
    EXPECT_EQ(LoopTimer::ToplaBitir(5), average);
    EXPECT_EQ(LoopTimer::ToplaBitir(0), "");
}
