/*
 * Checks routines that a component runs across frames: what they wait for, and how they clean up
 * when they finish, fail, are stopped or are dropped. A guard object in each routine writes a
 * letter as its scope ends, so the log shows when and in what order the routines were left. An
 * inner routine's letter must come before that of the one awaiting it.
 */
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct Leaving {
    std::string& Log;
    const char* Name;
    ~Leaving() { Log += Name; }
};

struct Walker : Component {
    std::string Log;
    bool Arrived = false;

    Routine Inner(bool fail)
    {
        const Leaving leaving{Log, "i"};
        co_await NextFrame();
        // Reached on the second step, so the failure has to travel through the waiting Outer.
        if (fail)
            throw Base::InvalidState("lost");
        co_await Until([this] { return Arrived; });
    }
    Routine Outer(bool fail)
    {
        const Leaving leaving{Log, "o"};
        co_await Inner(fail);
        co_await Seconds(1);
        Log += "!";
    }
    Routine SwitchOff()
    {
        const Leaving leaving{Log, "s"};
        Log += "1";
        co_await EndOfFrame();
        SetEnabled(false);
        Log += "2";
        co_await NextFrame();
        Log += "never";
    }
};

class RoutineTest : public testing::Test {
protected:
    TestData::CleanWorld Clean;
    Ref<Walker> Who = Node::Create("Home")->Add<Walker>();
};

}

TEST_F(RoutineTest, WaitsForFramesConditionsRoutinesAndSeconds)
{
    const Ref<RunningRoutine> running = Who->Run(Who->Outer(false));
    // Frames of 0.5 must count in full, or the second of waiting would take more of them.
    Time::SetLargestDelta(1);
    World::Frame(0.5f);
    World::Frame(0.5f);
    EXPECT_EQ(Who->Log, "");
    // The third frame ends Inner and starts the wait of one second; the fourth brings 0.5 of it,
    // the fifth the rest.
    Who->Arrived = true;
    World::Frame(0.5f);
    EXPECT_EQ(Who->Log, "i");
    World::Frame(0.5f);
    EXPECT_TRUE(running);
    World::Frame(0.5f);
    EXPECT_EQ(Who->Log, "i!o");
    EXPECT_FALSE(running);
}

TEST_F(RoutineTest, CleansUpInnermostFirstHoweverItEnds)
{
    std::string reported;
    const auto before = std::exchange(Base::Guard::Report, [&](const std::string& line) { reported = line; });
    Who->Run(Who->Outer(true));
    World::Frame(0.1f);
    EXPECT_EQ(std::exchange(Who->Log, {}), "io");
    EXPECT_EQ(reported, "Walker routine: InvalidState: lost");

    Who->Run(Who->Outer(false))->Stop();
    EXPECT_EQ(std::exchange(Who->Log, {}), "io") << "stopped from outside: at once";

    Who->Run(Who->Outer(false));
    Who->MyNode().SetActive(false);
    EXPECT_EQ(std::exchange(Who->Log, {}), "io");
    EXPECT_FALSE(Who->Run(Who->Outer(false))) << "an inactive component runs nothing";
    Base::Guard::Report = before;

    // Declared outside the block, because dropping the routine still writes to its log.
    Walker alone;    // stepped by hand, dropped half-way
    {
        Routine routine = alone.Outer(false);
        EXPECT_TRUE(routine.Step());
        EXPECT_EQ(alone.Log, "");
    }
    EXPECT_EQ(alone.Log, "io");
}

TEST_F(RoutineTest, MayDisableItsOwnComponent)
{
    // Runs up to the first wait at once, hence the "1" before any frame.
    Who->Run(Who->SwitchOff());
    EXPECT_EQ(Who->Log, "1");
    World::Frame(0.1f);
    World::Frame(0.1f);
    EXPECT_EQ(Who->Log, "12s") << "it reaches its next wait and is cleaned up there";
}
