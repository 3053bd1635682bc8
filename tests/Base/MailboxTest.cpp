/*
 * Checks Mailbox with several posting threads and one taker: nothing is lost, the order of each
 * poster holds, and items left inside are released with the box.
 */
#include "Base/Mailbox.h"

#include <gtest/gtest.h>

#include <thread>

using Zelk::Base::Mailbox;

TEST(Mailbox, GivesOneThreadWhatManyPostInTheOrderOfEach)
{
    constexpr int Posters = 4, Each = 20'000;
    struct Letter {
        int From, Number;
    };
    Mailbox<std::unique_ptr<Letter>> box;
    std::vector<std::thread> posters;
    for (int from = 0; from < Posters; from++)
        posters.emplace_back([&box, from] {
            for (int number = 0; number < Each; number++)
                box.Post(std::make_unique<Letter>(Letter{from, number}));
        });

    std::vector<int> next(Posters);
    // Counts letters, not tries: an empty Take goes round again until all 80,000 have come.
    for (int taken = 0; taken < Posters * Each;)
        if (const auto letter = box.Take()) {
            // next holds the number due from each poster. Letters of different posters may mix
            // freely.
            ASSERT_EQ((*letter)->Number, next[size_t((*letter)->From)]++) << "from " << (*letter)->From;
            taken++;
        }
    for (std::thread& poster : posters)
        poster.join();
    EXPECT_EQ(box.Take(), std::nullopt);
    EXPECT_EQ(box.Count(), 0u);
}

TEST(Mailbox, DropsWhatNobodyTook)
{
    const auto item = std::make_shared<int>();
    {
        Mailbox<std::shared_ptr<int>> box;
        box.Post(item);
        box.Post(item);
        EXPECT_EQ(box.Count(), 2u);
        // Two posted, one taken and one more posted leaves two for the destructor to release.
        box.Take();
        box.Post(item);
        EXPECT_EQ(box.Count(), 2u);
    }
    EXPECT_EQ(item.use_count(), 1);
}
