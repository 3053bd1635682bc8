/*
 * Tests that a render thread replays command lists in order, finishes them before it ends, and
 * passes errors on to the thread that waits. SlowDevice stands at the far end and writes the
 * programs it meets into a vector owned by the test. That vector is read only after Finish() or
 * after the thread is destroyed, since the device fills it meanwhile.
 */
#include "Engine/Render/Device/RenderThread.h"

#include <gtest/gtest.h>

#include <chrono>

using namespace Zelk;
using namespace Zelk::Engine::Device;

namespace {

/// Notes which programs were drawn with, slowly.
struct SlowDevice : GraphicsDevice {
    explicit SlowDevice(std::vector<Handle>& seen) : Seen(seen) {}
    Engine::Graphics::Facts Begin() override { return {.Name = "slow"}; }
    // No test draws with program 0, so a 0 in the notes marks the end of the device.
    void End() override { Seen.push_back(0); }
    void Run(const CommandList& list) override
    {
        // The delay lets lists be handed over faster than they are run, so waiting is really put
        // to the test.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        for (const Command& command : list.Commands) {
            const Handle program = std::get<Draw>(command).Program;
            if (program == 13)
                throw Base::InvalidState("unlucky");
            Seen.push_back(program);
        }
    }
    std::vector<Handle>& Seen;
};

struct NoDevice : SlowDevice {
    using SlowDevice::SlowDevice;
    Engine::Graphics::Facts Begin() override { throw Base::NotSupported("no device"); }
};

}

TEST(RenderThread, ReplaysListsInTheirOrder)
{
    std::vector<Handle> seen, expected;
    {
        RenderThread thread(std::make_unique<SlowDevice>(seen), true);
        CommandList list;
        for (Handle program = 1; program <= 12; program++) {
            list.Commands.emplace_back(Draw{.Program = program});
            thread.Take(list);
            // Take() leaves the list empty, so the same one can be filled again.
            EXPECT_TRUE(list.Commands.empty());
            expected.push_back(program);
        }
        thread.Finish();
        EXPECT_EQ(seen, expected);
        list.Commands.emplace_back(Draw{.Program = 14});
        // No Finish() follows: leaving the block must still run program 14 and then End(), which
        // adds the 0.
        thread.Take(list);
    }
    expected.insert(expected.end(), {14, 0});
    EXPECT_EQ(seen, expected) << "ending waits for what was handed over";
}

TEST(RenderThread, WhoWaitsLearnsWhatWentWrong)
{
    std::vector<Handle> seen;
    RenderThread thread(std::make_unique<SlowDevice>(seen), true);
    CommandList list;
    list.Commands.emplace_back(Draw{.Program = 13});
    thread.Take(list);
    EXPECT_THROW(thread.Finish(), Base::InvalidState);
    // An error is reported once; the next wait starts afresh.
    EXPECT_NO_THROW(thread.Finish());
    // A failure in Begin() already comes out of the constructor.
    EXPECT_THROW(RenderThread(std::make_unique<NoDevice>(seen), true), Base::NotSupported);
}
