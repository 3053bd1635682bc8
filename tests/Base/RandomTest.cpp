/*
 * Checks the repeatable side of Random, from a seed or a numbered run, and the sides that must
 * differ each time. Ranges are tested at their ends.
 */
#include "Base/Random.h"

#include <gtest/gtest.h>

#include <climits>
#include <set>
#include <thread>
#include <vector>

using Zelk::Base::Random;

TEST(Random, ASeedGivesTheSameNumbersEverywhere)
{
    // The exact numbers are pinned: another algorithm would change the outcome of every stored
    // seed.
    Random random(1234567);
    EXPECT_EQ(random.Next(), 6457827717110365317u);
    EXPECT_EQ(random.Next(), 3203168211198807973u);
    EXPECT_NE(Random().Next(), Random().Next());
}

TEST(Random, ARunHasTheSameLuckAgainWhateverOtherThreadsDraw)
{
    // Draws the first number of three generators made without a seed. They follow from the run's
    // number and their order, so all three differ, yet the same run gives them again.
    const auto luck = [](uint64_t run, bool othersDraw) {
        Random::BeginRun(run);
        std::vector<uint64_t> drawn;
        for (int i = 0; i < 3; i++) {
            drawn.push_back(Random().Next());
            // Another thread makes a generator between the draws; it must not use up a place in
            // this thread's sequence.
            if (othersDraw)
                std::thread([] { Random(); }).join();
        }
        return drawn;
    };
    const std::vector<uint64_t> seventh = luck(7, false);
    EXPECT_EQ(luck(7, true), seventh);
    EXPECT_NE(luck(8, false), seventh);
    EXPECT_EQ(std::set(seventh.begin(), seventh.end()).size(), 3u);
    // Run 0 means no fixed luck, so two such runs differ.
    EXPECT_NE(luck(0, false), luck(0, false)) << "players have no number";
}

TEST(Random, RangesHoldTheirEnds)
{
    Random random(1);
    std::set<int32_t> seen;
    for (int i = 0; i < 200; i++) {
        seen.insert(random.Range(-1, 3));
        const float real = random.Range(-2.0f, 0.5f);
        EXPECT_TRUE(real >= -2.0f && real <= 0.5f) << real;
    }
    // For whole numbers the upper end is left out: Range(-1, 3) gives -1 to 2. An empty or
    // reversed range gives its first end.
    EXPECT_EQ(seen, (std::set<int32_t>{-1, 0, 1, 2}));
    EXPECT_EQ(random.Range(5, 5), 5);
    EXPECT_EQ(random.Range(5, 1), 5);
    bool negative = false, positive = false;
    // The distance from INT_MIN to INT_MAX doesn't fit an int, so both signs must turn up.
    for (int i = 0; i < 50; i++)
        (random.Range(INT_MIN, INT_MAX) < 0 ? negative : positive) = true;
    EXPECT_TRUE(negative && positive) << "the widest range must not overflow";
}

TEST(Random, SecureBytesDiffer)
{
    EXPECT_EQ(Random::SecureBytes(16).size(), 16u);
    EXPECT_NE(Random::SecureBytes(16), Random::SecureBytes(16));
}
