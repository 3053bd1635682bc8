/*
 * Checks the frame itself: its named steps, the components that rest between calls, and the
 * clocks. World::Frame takes the real time passed and from it derives game time, which is scaled,
 * capped or replaced by a fixed capture step. Several tests build their own clean world so that
 * steps, time settings and components don't carry over.
 */
#include "Base/Clock.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

TEST(World, StepsRunInOrderAndMayChangeWhileTheyRun)
{
    const TestData::CleanWorld clean;
    std::string ran;
    World::InsertBefore("LateUpdates", "b", [&] { ran += "b"; });
    // The first frame runs a, then b. As c is added while the steps run, it waits for the second
    // frame, by which time a is gone: "ab" grows to "abbc".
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
    // Removes the added steps too, so the last frame adds no letter.
    World::Reset();
    World::Frame(0.1f);
    EXPECT_EQ(ran, "abbc");
}

namespace {

struct Resting : Component {
    int Calls = 0;
    void Update() override
    {
        Calls++;
        // Asked for anew in each update, so Calls shows how often the world still comes by.
        Rest();
    }
};

}

TEST(World, WhoRestsIsCalledNowAndThenAndAtOnceWhenSomethingStirs)
{
    const TestData::CleanWorld clean;
    const Ref<Ui::Canvas> canvas = Ui::Canvas::Create("Canvas");
    const Ref<Node> window = canvas->MyNode().AddChild("Window");
    window->Add<Ui::Image>();
    std::vector<Ref<Resting>> resting;
    for (int i = 0; i < 12; i++)
        resting.push_back(Node::Create("Closed")->Add<Resting>());
    // Gives the calls of each component within these frames: the old count goes in as a negative
    // number and the new one is added.
    const auto callsIn = [&](int frames) {
        std::vector<int> calls;
        for (const Ref<Resting>& one : resting)
            calls.push_back(-one->Calls);
        for (int i = 0; i < frames; i++)
            World::Frame(0.01f);
        for (size_t i = 0; i < calls.size(); i++)
            calls[i] += resting[i]->Calls;
        return calls;
    };
    const std::vector<int> each(resting.size(), 1);
    // Lets the effects of creation fade before counting.
    callsIn(10);
    // Each is called once in 6 frames; with 12 components that makes 2 per frame.
    EXPECT_EQ(callsIn(6), each);
    EXPECT_EQ(std::ranges::count(callsIn(1), 1), 2) << "they take turns";

    // The order matters: the window has to be closed by one entry before the next can open it.
    const std::pair<const char*, std::function<void()>> stirs[] = {
        {"a key", [] { Input::PutKey(Key::A, true); }},
        {"a click", [] { Input::PutButton(0, true); }},
        {"a window that closes", [&] { window->SetActive(false); }},
        {"one that opens", [&] { window->SetActive(true); }},
    };
    for (const auto& [name, stir] : stirs) {
        callsIn(10);
        stir();
        EXPECT_EQ(callsIn(1), each) << name;
        EXPECT_EQ(std::ranges::count(callsIn(3), 3), 0) << "they rest again after " << name;
    }
}

TEST(World, GameTimeIsScaledCappedAndCaptured)
{
    // A real time of 5 is cut to 0.25, or replaced by 0.05 when capturing; a scale of 2 turns 0.1
    // into 0.2, and a negative one counts as a standstill.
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
        // A new world starts its game time at the age of the clock, so after one frame it is ahead
        // by one delta.
        EXPECT_NEAR(Time::Now() - Base::Clock::Age(), c.delta, 1e-6);
        EXPECT_FLOAT_EQ(Time::UnscaledDelta(), c.real);
        EXPECT_EQ(Time::Frame(), before + 1) << "none comes twice, not even in a new world";
    }
}

TEST(World, TimeDoesNotWearOut)
{
    const double before = Base::Clock::Age(), frame = 1 / 144.0;
    // Thirty days are 2,592,000 seconds, where neighbouring floats lie 0.25 apart and a frame of
    // 1/144 would vanish. Set before the world is made, since its time starts from here.
    Base::Clock::SetAge(30 * 24 * 60 * 60);
    {
        const TestData::CleanWorld clean;
        double now = Time::Now(), unscaled = Time::Unscaled();
        for (int i = 0; i < 10; i++) {
            World::Frame(float(frame));
            // The exchange returns the last reading and stores the new one, so this is the length
            // of a single frame.
            EXPECT_NEAR(Time::Now() - std::exchange(now, Time::Now()), frame, 1e-6);
            EXPECT_NEAR(Time::Unscaled() - std::exchange(unscaled, Time::Unscaled()), frame, 1e-6);
        }
        EXPECT_NEAR(Time::ForShaders().Now, 10 * frame, 1e-5) << "a shader counts in floats";
        EXPECT_NEAR(Time::ForShaders().Unscaled, 10 * frame, 1e-5);
        Time::RestartForShaders();
        EXPECT_EQ(Time::ForShaders().Now, 0);
        // After seven hours the count for shaders starts again by itself, without a call to
        // restart it.
        World::Frame(7 * 60 * 60);
        EXPECT_EQ(Time::ForShaders().Unscaled, 0) << "nor for somebody who stays on his map";
    }
    // The clock is shared with other tests, and the world built on it is gone by now.
    Base::Clock::SetAge(before);
}
