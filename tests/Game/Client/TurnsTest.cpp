/*
 * Checks that Turns gives each unit its turn and accounts for all time: with 5 units a turn comes
 * every frame, with 300 every third, so 12 / 3 = 4 turns.
 */
#include "Game/Client/Turns.h"
#include "Engine/Core/World.h"

#include <gtest/gtest.h>

using namespace Zelk;

TEST(Turns, NobodyMissesOneAndNoTimeIsLost)
{
    constexpr uint32_t Somebody = 7001, Frames = 12;
    for (const auto& [units, every] : {std::pair<size_t, uint32_t>(5, 1), {300, 3}})
        for (uint32_t crid = Somebody; crid < Somebody + 3; crid++) {
            Game::Turns turns;
            float passed = 0, told = 0, atLastTurn = 0;
            uint32_t had = 0;
            for (uint32_t i = 0; i < Frames; i++) {
                Engine::World::Frame(0.01f * float(i % 4 + 1));
                turns.Next(units);
                passed += Engine::Time::Delta();
                if (!turns.Has(crid))
                    continue;
                had++;
                told += turns.Seconds();
                // Time since the last turn hasn't been told yet, so it is left out of the
                // comparison.
                atLastTurn = passed;
            }
            EXPECT_EQ(had, Frames / every) << units << " units, " << crid;
            EXPECT_FLOAT_EQ(told, atLastTurn) << units << " units, " << crid;
        }
}
