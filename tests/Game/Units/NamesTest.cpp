/*
 * Checks when names are shown over heads, and how high they stand. The rules for showing are plain
 * functions of flags. The heights come from a text table by art model, with 2 for whoever has no
 * usable row, and grow with the scale of the figure. Table and class catalog are cached, so the
 * fixture forgets both around each test, and the table must be put before the first height is
 * asked for.
 */
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkNameRules.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkPlayerScale.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Game;

namespace {

TEST(ZelkNameRules, HiddenNamesShowWithAltAndWhereTheyMatter)
{
    enum Who { Monster, Talker, Other };
    // Each switch hides its own kind: hideMonster leaves talkers alone, hideNpc leaves monsters
    // alone, and Other is shown under both. Alt brings back either kind, while selecting brings
    // back a monster but not a talker.
    const struct {
        Who who;
        bool selected, alt, hideMonster, hideNpc, shows;
    } cases[] = {
        {Monster, false, false, false, false, true}, {Monster, false, false, true, false, false},
        {Monster, true, false, true, false, true},   {Monster, false, true, true, false, true},
        {Monster, false, false, false, true, true},  {Talker, false, false, true, false, true},
        {Talker, false, false, false, true, false},  {Talker, true, false, false, true, false},
        {Talker, true, true, false, true, true},     {Other, false, false, true, true, true},
    };
    for (size_t i = 0; i < std::size(cases); i++) {
        const auto& c = cases[i];
        EXPECT_EQ(ZelkNameRules::ShowNpc(c.who == Monster, c.who == Talker, c.selected, c.alt, c.hideMonster, c.hideNpc), c.shows)
            << "case " << i;
    }
    // One of the first two flags is enough to show a player in spite of the third.
    EXPECT_TRUE(ZelkNameRules::ShowPlayer(true, false, true));
    EXPECT_FALSE(ZelkNameRules::ShowPlayer(false, false, true));
    EXPECT_TRUE(ZelkNameRules::ShowPlayer(false, true, true));
}

class ZelkHeaderHeightTest : public TestData::AssetFolder, public testing::Test {
public:
    ZelkHeaderHeightTest() { Forget(); }
    ~ZelkHeaderHeightTest() override { Forget(); }

private:
    static void Forget()
    {
        ZelkHeaderHeight::ResetCache();
        ZelkClassCatalog::ResetCache();
    }
};

TEST_F(ZelkHeaderHeightTest, HeadsAreAsHighAsTheTableSaysForTheirModel)
{
    // A height has to be a number above 0, so 103, 104 and 105 fall back to 2. The later row of
    // 101 holds, and a carriage return at the end of a line does no harm.
    Put("Zelk/aktor_ad_yuksekligi.txt", "# art model, height\n101\t1.8\r\n102\t1.5e0\n103\t0\n104\n105\thigh\n101\t1.9\n");
    const std::pair<int32_t, float> cases[] = {{101, 1.9f}, {102, 1.5f}, {103, 2}, {104, 2}, {105, 2}, {106, 2}, {-1, 2}};
    for (const auto& [actor, height] : cases)
        EXPECT_FLOAT_EQ(ZelkHeaderHeight::Of(actor), height) << actor;
}

TEST_F(ZelkHeaderHeightTest, WithoutATableAllAreTwoHigh)
{
    EXPECT_EQ(ZelkHeaderHeight::Of(101), 2);
    EXPECT_EQ(ZelkHeaderHeight::Of(102), 2);
    // Two questions but one line: the missing table is reported once.
    EXPECT_EQ(Log, std::vector<std::string>{"[ZELK] Resources/Zelk/aktor_ad_yuksekligi yok: ad yüksekliği 2.0"});
}

TEST_F(ZelkHeaderHeightTest, PlatesGrowWithWhoTheyBelongTo)
{
    Put("Zelk/aktor_ad_yuksekligi.txt", "301\t1.2\n");
    const auto avatar = Engine::Node::Create("Player")->Add<ZelkAvatar>();
    avatar->profession = 9;
    avatar->erScale = 1.5f;
    // 2 times the erScale of 1.5 gives the 3 for damage; the plate stands 1.33 times as high, at
    // 3.99.
    EXPECT_FLOAT_EQ(ZelkHeaderHeight::Plate(avatar), 3.99f);
    EXPECT_FLOAT_EQ(ZelkHeaderHeight::Damage(avatar), 3);
    const auto npc = Engine::Node::Create("Wolf")->Add<ZelkNpc>();
    npc->artModelId = 301;
    npc->MyNode().SetScale(2);
    // 1.2 from the table times the node's scale of 2.
    EXPECT_FLOAT_EQ(ZelkHeaderHeight::Npc(npc), 2.4f);
    // A reference to nobody gives the same 2 as a missing row.
    EXPECT_EQ(ZelkHeaderHeight::Plate({}), 2);
    EXPECT_EQ(ZelkHeaderHeight::Npc({}), 2);
    EXPECT_EQ(ZelkPlayerScale::Of(1), 1.32f);
    EXPECT_EQ(ZelkPlayerScale::Of(16), 1);
    EXPECT_EQ(ZelkPlayerScale::Of(-1), 1);
}

}
