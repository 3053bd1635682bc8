#include "Engine/Core/Background.h"
#include "Base/Clock.h"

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
    EXPECT_FALSE(worked->Done());
    TestData::Until([&] { return worked->Done() && failed->Done(); });
    EXPECT_NE(worked->Result(), main);
    EXPECT_EQ(calledOn, main);
    EXPECT_EQ(TestData::ErrorOf([&] { failed->Result(); }), "EndOfData: row 7");
}

TEST(Background, APriorityLimitsWhatAFrameTakesIn)
{
    const TestData::CleanWorld clean;
    const Base::Clock::Stopped stopped;    // a busy machine would take longer
    constexpr int jobs = 40;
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
    EXPECT_GE(framesFor(Background::Priority::Low), jobs / 2);
    EXPECT_LE(framesFor(Background::Priority::High), jobs / 4);
}
