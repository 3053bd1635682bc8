#include "Features/Character/ZelkBattleAbility.h"

#include <gtest/gtest.h>

using namespace Zelk::Character::ZelkBattleAbility;

/// Worked out by hand: the server's program counts in the same way.
TEST(BattlePower, OfAPieceOfEquipment)
{
    struct Case {
        int32_t Star, Refine, Son, NeedLevel;
        Numbers Stones;
        int32_t Value;
    };
    for (const Case& c : {
             Case{0, 0, 0, 5, {}, 13},         // 33 * 0.4
             Case{0, 0, 0, 20, {}, 26},        // doubled from level 20 on
             Case{3, 2, 2, 9, {}, 182},        // 2.25 * 43 * 0.4, and 3 * 3 * 16
             Case{3, 2, 2, 49, {}, 910},       // five times that
             Case{10, 1, 0, 0, {}, 17},        // 1.5 * 29 * 0.4: no such star
             Case{1, 0, 1, 10, {7, 5}, 41},    // 13, 16 and the stones
         })
        EXPECT_EQ(EquipValuation(c.Star, c.Refine, c.Son, c.NeedLevel, c.Stones), c.Value) << c.Star << " " << c.NeedLevel;
    EXPECT_EQ(SonLevel(Numbers(21, 4), 0b10111u << 16), 4);
}

TEST(BattlePower, IsASumOfItsTerms)
{
    EXPECT_EQ(Sum(803, 8, 10, 4, 30, 6, 0.5f, 9), 146);    // 100 and 2, 4, 30, 6, and half of 9
    EXPECT_EQ(Sum(803, 0, 0, 0, 0, 6, 0, 0), 6);
    EXPECT_EQ(Sum(0, 8, 0, 0, -9, 0, 0, 0), 0);

    const auto unitAt = [](int32_t index) { return std::optional(index); };
    for (const auto& [level, unit] : {std::pair(0, 0), {2, 1}, {30, 29}, {31, 29}, {32, 31}, {60, 49}})
        EXPECT_EQ(SkillTerm(level, unitAt), unit) << level;

    const auto valueOf = [](int32_t soul) { return soul > 0 ? std::optional<int64_t>(soul) : std::nullopt; };
    EXPECT_EQ(StarScore([](int32_t x, int32_t y) { return std::optional(1 + x + 3 * y); }, valueOf), 1 + 2 + 3 + 4 + 5);
    EXPECT_EQ(StarScore([](int32_t x, int32_t) { return std::optional(x); }, valueOf), 0);    // a soul that no row values

    const std::vector<std::array<int32_t, 8>> rows{{0, 0, 1, 0, 0, 0, 0, 80}, {0, 0, 1, 0, 0, 0, 0, 160}};
    EXPECT_EQ(Housecarl({{490'001, 7}}, rows, 8), 10);
    EXPECT_EQ(Housecarl({{490'001, 12}, {500'000, 12}}, rows, 8), 20);
}
