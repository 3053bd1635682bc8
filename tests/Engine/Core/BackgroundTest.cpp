/*
 * Checks work that runs on other threads and hands its results to the main thread in World::Frame.
 * A job returns a function, which the frame then calls, or Start keeps its value or error for
 * Result. The tests hold jobs back with atomics and wait for them without running a frame, so that
 * the order and number of results don't depend on the machine's speed.
 */
#include "Engine/Core/Background.h"
#include "Base/Clock.h"
#include "Base/Random.h"

#include "TestData/CleanWorld.h"
#include "TestData/ErrorOf.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace Zelk;
using namespace Zelk::Engine;

TEST(Background, ResultsComeToTheMainThreadWithAFrame)
{
    const TestData::CleanWorld clean;
    const auto main = std::this_thread::get_id();
    std::thread::id calledOn;
    const auto worked = Background::Start<std::thread::id>([] { return std::this_thread::get_id(); });
    worked->Then([&](const auto&) { calledOn = std::this_thread::get_id(); });
    const auto failed = Background::Start<int>([]() -> int { throw Base::EndOfData("row 7"); });
    // Holds even if the job has already run, because it counts as done only once a frame has taken
    // it in.
    EXPECT_FALSE(worked->Done());
    TestData::Until([&] { return worked->Done() && failed->Done(); });
    EXPECT_NE(worked->Result(), main);
    EXPECT_EQ(calledOn, main);
    // The error thrown on the other thread is kept and thrown again by whoever asks for the
    // result.
    EXPECT_EQ(TestData::ErrorOf([&] { failed->Result(); }), "EndOfData: row 7");
}

TEST(Background, PlayersGetWhatIsReadyFirstAndARunWithANumberKeepsTheOrder)
{
    // Returns the order in which two results arrive. The large job is given first but waits for
    // the small one and then sleeps, so the small one is ready earlier. With number 0 that
    // decides; with 1 the order of giving does.
    const auto order = [](uint64_t number) {
        const TestData::CleanWorld clean;
        Base::Random::BeginRun(number);
        std::atomic<bool> allGiven = false, isSmallRead = false;
        std::string came;
        for (int i = 0; i < 4; i++)    // each thread has something to do until then
            Background::Run([&]() -> std::function<void()> {
                allGiven.wait(false);
                return {};
            });
        Background::Run([&] {
            isSmallRead.wait(false);
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
            return [&] { came += "large "; };
        });
        // Lets the small job overtake the large one in the queue. On a single thread the large one
        // would otherwise wait forever for a job that can't start.
        const Background::Rank before(1);    // where there is only one thread, too
        Background::Run([&] {
            isSmallRead = true;
            isSmallRead.notify_one();
            return [&] { came += "small "; };
        });
        allGiven = true;
        allGiven.notify_all();
        // No frame runs in this loop, so both results lie ready and a single frame takes them in.
        // They refer to locals here and have to be called before the return.
        while (!Background::Rests())
            std::this_thread::yield();
        World::Frame(0.01f);
        return came;
    };
    EXPECT_EQ(order(0), "small large ");
    EXPECT_EQ(order(1), "large small ");
}

TEST(Background, APriorityLimitsWhatAFrameTakesIn)
{
    const TestData::CleanWorld clean;
    const Base::Clock::Stopped stopped;    // a busy machine would take longer
    constexpr int jobs = 40;
    // Counts the frames that took something in. Every job is read first, and the stopped clock
    // moves by 0.001 seconds for each result, so just the share of a frame given to results
    // matters.
    const auto framesFor = [](Background::Priority priority) {
        Background::SetPriority(priority);
        std::atomic<int> read = 0;
        int done = 0, frames = 0;
        for (int i = 0; i < jobs; i++)
            Background::Run([&]() -> std::function<void()> {
                read++;
                return [&] {
                    Base::Clock::Skip(0.001);
                    done++;
                };
            });
        while (read < jobs)
            std::this_thread::yield();
        while (done < jobs) {
            const int before = done;
            World::Frame(0.01f);
            frames += done > before;
        }
        Background::SetPriority(Background::Priority::Normal);
        return frames;
    };
    // 40 jobs in at least 20 frames mean two or fewer a frame on average; in at most 10 frames,
    // four or more.
    EXPECT_GE(framesFor(Background::Priority::Low), jobs / 2);
    EXPECT_LE(framesFor(Background::Priority::High), jobs / 4);
}
