/*
 * Checks the arithmetic of a character's battle power on small numbers, then one path that runs
 * through files. The terms are given lambdas and short rows in place of tables, so a result shows
 * which index or row was asked for. The last test swaps process-wide folders, lets a background
 * read fill the caches, and puts the folders back at its end.
 */
#include "Features/Character/ZelkBattleAbility.h"

#include "Engine/Core/Background.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/Tables/SkillTables.h"
#include "TestData/RuleTable.h"
#include "TestData/SkillFiles.h"
#include "TestData/Until.h"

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
    // Fractions go before the level multiplies: 38.7 + 144 is cut to 182, and five times that is
    // 910, where 182.7 would have led to 913.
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
    // A divisor of zero drops its term instead of dividing, so only the 6 is left.
    EXPECT_EQ(Sum(803, 0, 0, 0, 0, 6, 0, 0), 6);
    EXPECT_EQ(Sum(0, 8, 0, 0, -9, 0, 0, 0), 0);

    // Echoes the index, so the results are the indexes picked: level 31 stays at 29, and level 60
    // is held at 49.
    const auto unitAt = [](int32_t index) { return std::optional(index); };
    for (const auto& [level, unit] : {std::pair(0, 0), {2, 1}, {30, 29}, {31, 29}, {32, 31}, {60, 49}})
        EXPECT_EQ(SkillTerm(level, unitAt), unit) << level;

    const auto valueOf = [](int32_t soul) { return soul > 0 ? std::optional<int64_t>(soul) : std::nullopt; };
    // The lambda numbers the cells row by row from 1, three to a row; the total of 15 is that of
    // the first five.
    EXPECT_EQ(StarScore([](int32_t x, int32_t y) { return std::optional(1 + x + 3 * y); }, valueOf), 1 + 2 + 3 + 4 + 5);
    // Souls 1 and 2 do have a value here, but a single soul without one empties the whole score.
    EXPECT_EQ(StarScore([](int32_t x, int32_t) { return std::optional(x); }, valueOf), 0);    // a soul that no row values

    const std::vector<std::array<int32_t, 8>> rows{{0, 0, 1, 0, 0, 0, 0, 80}, {0, 0, 1, 0, 0, 0, 0, 160}};
    EXPECT_EQ(Housecarl({{490'001, 7}}, rows, 8), 10);
    // 20 is what the second row alone gives, 160 / 8.
    EXPECT_EQ(Housecarl({{490'001, 12}, {500'000, 12}}, rows, 8), 20);
}

TEST(BattlePower, FindsTheSkillsThatWereReadInTheBackground)
{
    using namespace Zelk;
    using GameData::Tables::SkillTables;
    using Items::ZelkItemTipData;
    const Base::Files::TemporaryFolder client;
    const Base::Files::Path folder = client.At() / "erdata" / "Data";
    Base::Files::Write(folder / ZelkItemTipData::Tables[0], TestData::RuleTable({{1}}).Bytes());
    Base::Files::Write(folder / SkillTables::SkillFile,
                       TestData::RecordTable<GameData::Tables::SkillDef>({{.Id = 5, .UnitIds = {50, 51}}}));
    Base::Files::Write(folder / SkillTables::UnitFile, TestData::RecordTable<GameData::Tables::SkillUnitDef>(
                                                           {{.Id = 50, .FightAbility = 7}, {.Id = 51, .FightAbility = 9}}));
    const std::string root = std::exchange(Game::ZelkClientData::Root, client.At().string());
    const std::string before = std::exchange(ZelkItemTipData::DirOverride, folder.string());
    ZelkItemTipData::Reset();

    // The folder must be set and the old cache reset before this, and the files must stay until
    // the background rests.
    ZelkItemTipData::PreloadAsync();
    TestData::Until(&Engine::Background::Rests);
    for (const char* file : {SkillTables::SkillFile, SkillTables::UnitFile})
        Base::Files::Delete(folder / file);
    // Level 2 takes the second unit, 51, whose value is 9. With both files deleted it can only
    // come from memory.
    EXPECT_EQ(SkillFight(5, 2), 9) << "the first look at the character would stop the picture";

    ZelkItemTipData::Reset();
    Items::ZelkItemBaseEffects::Reset();
    ZelkItemTipData::DirOverride = before;
    Game::ZelkClientData::Root = root;
}
