/*
 * Checks that Lazy runs its maker once, however many threads ask, and remembers a failure as
 * firmly as a value.
 */
#include "Base/Lazy.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using Zelk::Base::Lazy;

TEST(Lazy, ThreadsThatComeTogetherShareOneMaking)
{
    const Lazy<std::string> lazy;
    std::atomic<int> made = 0;
    // Sized up front, since the threads keep references to its elements.
    std::vector<const std::string*> seen(8);
    std::vector<std::thread> threads;
    for (const std::string*& place : seen)
        threads.emplace_back([&] {
            place = &lazy.Get([&] {
                made++;
                // Keeps the making under way long enough for other threads to arrive in the middle
                // of it.
                std::this_thread::sleep_for(std::chrono::milliseconds(5));
                return std::string("value");
            });
        });
    for (std::thread& thread : threads)
        thread.join();

    EXPECT_EQ(made, 1);
    for (const std::string* place : seen)
        EXPECT_EQ(place, seen[0]);
    EXPECT_EQ(*seen[0], "value");
}

TEST(Lazy, AFailureIsKept)
{
    const Lazy<int> lazy;
    EXPECT_THROW(lazy.Get([]() -> int { throw Zelk::Base::MissingFile("gone"); }), Zelk::Base::MissingFile);
    // This maker would succeed, but the first exception is thrown again.
    EXPECT_THROW(lazy.Get([] { return 1; }), Zelk::Base::MissingFile);
}
