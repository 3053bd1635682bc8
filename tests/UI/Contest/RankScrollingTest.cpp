/*
 * Counts heap allocations by replacing the global operator new, then scrolls the ranking list from
 * top to bottom twice and expects the second pass to make none.
 */
#include "Engine/Ui/ScrollView.h"
#include "Stage/PlayedGame.h"
#include "UI/Contest/ZelkW5RankUi.h"
#include "UI/W5Kit/ZelkW5LongList.h"

#include <cstdlib>
#include <gtest/gtest.h>

using namespace Zelk::UI;

namespace {

// Kept per thread, so that work on other threads does not disturb the count.
thread_local int64_t allocations = 0;

}

void* operator new(size_t bytes, const std::nothrow_t&) noexcept
{
    allocations++;
    // malloc(0) may return null, which the throwing form would take for a lack of memory.
    return std::malloc(std::max<size_t>(bytes, 1));
}

void* operator new(size_t bytes)
{
    if (void* memory = operator new(bytes, std::nothrow))
        return memory;
    throw std::bad_alloc();
}

void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

TEST(RankWindows, ScrollingAsksForNoMemory)
{
    PlayedGame game;
    ZelkW5RankUi& ranks = *ZelkW5RankUi::Instance;
    ranks.Show(true);
    game.Settle();
    game.Wait(0.5f);
    const auto list = ranks.ListRect()->Find<ZelkW5LongList>();
    const auto labels = list->MyNode().All<Label>();
    const auto scrollThrough = [&] {
        const int64_t before = allocations;
        for (int32_t row = 0; row <= list->Count(); row++) {
            list->Scroll->SetVerticalPosition(1 - float(row) / float(list->Count()));
            list->LateUpdate();
            for (const auto& label : labels)
                label->Layout();
        }
        return allocations - before;
    };
    // Also proves that the counter works; without it the zero below could mean that nothing was
    // counted.
    EXPECT_GT(scrollThrough(), 0) << "the first time, titles are looked up and labels grow to their longest text";
    EXPECT_EQ(scrollThrough(), 0);
}
