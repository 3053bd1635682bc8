/*
 * Checks that Parallel::Run covers the indices below a count exactly once, in ranges that exclude
 * their end, and that an exception from a range reaches the caller.
 */
#include "Engine/Core/Parallel.h"

#include <gtest/gtest.h>

#include <atomic>

using namespace Zelk::Engine;

TEST(ParallelTest, EveryItemIsWorkedOnOnce)
{
    // Nothing at all, counts on both sides of the block size of 16, and many blocks.
    for (const size_t count : {0, 1, 15, 16, 17, 5000}) {
        std::vector<std::atomic<int>> done(count);
        Parallel::Run(count, 16, [&](size_t first, size_t end) {
            for (size_t i = first; i < end; i++)
                done[i]++;
        });
        for (const std::atomic<int>& each : done)
            ASSERT_EQ(each, 1);
    }
}

TEST(ParallelTest, AFailureReachesTheCaller)
{
    // Repeated, since threads may interleave differently each time.
    for (int again = 0; again < 100; again++)
        EXPECT_THROW(Parallel::Run(100, 1,
                                   [](size_t first, size_t) {
                                       if (first == 50)
                                           throw std::runtime_error("fifty");
                                   }),
                     std::runtime_error);
}
