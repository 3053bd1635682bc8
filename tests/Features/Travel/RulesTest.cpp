/*
 * Checks the travel rules on small made-up tables, payload bytes and flight lines, without a
 * running game. Tests on the Rules fixture first Put a table into a test folder and then query
 * ZelkK7Logic or ZelkDurusData, which read it and keep the result. The others hand their input
 * straight to the parsers and to ZelkFlightPath. Several inputs lie just on either side of a
 * limit, so a moved comparison fails here.
 */
#include "Features/Travel/ZelkDurusData.h"
#include "Features/Travel/ZelkFlightPath.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "TestData/AssetFolder.h"
#include "TestData/Hex.h"

#include <gtest/gtest.h>

using namespace Zelk::Game;
using TestData::Hex;
using Zelk::Engine::Color;
using Zelk::Engine::Vec3;

namespace {

// What the tables leave in the caches outlives a test object. Emptied before, a test reads its own
// files; emptied after, it leaves nothing to the next.
struct Rules : TestData::AssetFolder, testing::Test {
    Rules() { Forget(); }
    ~Rules() override { Forget(); }
    static void Forget()
    {
        ZelkK7Logic::ResetCaches();
        ZelkDurusData::Reset();
    }
};

TEST_F(Rules, MountsAreReadUpToTheFirstDamagedRow)
{
    // The second row repeats 450001, and the asserts below still find the first row's 6 and 99.
    // The third has a word among its numbers; 450003 is well formed but comes after it, so it
    // isn't taken.
    Put("Zelk/binek.txt", "450001\t6\t99\t4\t0\t2.5\t0\t12,13:Rider,-1\t1:Horse,1:Horse,1\t5:mane,6\n"
                          "450001\t1\t1\t1\t0\t9\t0\t1\t1\n"
                          "450002\tfast\t1\t1\t0\t9\t0\t1\t1\n"
                          "450003\t1\t1\t1\t0\t9\t0\t1\t1\n");
    EXPECT_THROW(ZelkK7Logic::Rides(), Zelk::Base::DataFormatError);
    ASSERT_EQ(ZelkK7Logic::Rides().size(), 1u);

    const ZelkRideDef& def = *ZelkK7Logic::Ride(450001);
    EXPECT_EQ(def.ToString(), "kamçı 450001 (yürüme 6 / koşu 99 düzeyi, T 2.5 sn)");
    EXPECT_FLOAT_EQ(def.RunSpeed(), 15.3f);
    EXPECT_EQ(def.riderFigure[1], "Rider");
    for (const auto [profession, can] : {std::pair{-1, false}, {0, true}, {1, true}, {2, false}, {3, false}, {16, false}})
        EXPECT_EQ(def.CanRide(profession), can) << profession;
    const std::vector<std::string> defaults{"a", "b", "c", "d", "e", "f", "g", "h", "tail"};
    EXPECT_EQ(ZelkK7Logic::HorseSkinParts(&def, "Horse", &defaults), (ZelkK7Logic::PartSet{"mane", "tail"}));
}

TEST_F(Rules, RedNamesComeByOtherThresholdsFromUpdatesThanFromCreation)
{
    Put("Zelk/pk_ayar.txt", "levels\t10,20,30,40,50,60,70,80\nRedName_2\t255,200,0,0\nRedName_1\t255,100,0,0\nbuy\t1.5\n");
    const auto& pk = ZelkK7Logic::Pk();
    // Value, level, tier on creation, tier on update. The level counts the thresholds reached: 39
    // has passed 10, 20 and 30, which makes 3. At level 8 creation gives tier 4, an update 5.
    for (const auto [value, level, created, updated] :
         {std::array{9, 0, 0, 0}, {10, 1, 1, 0}, {39, 3, 3, 2}, {40, 4, 4, 2}, {81, 8, 4, 5}}) {
        EXPECT_EQ(ZelkK7Logic::PkLevel(float(value), pk), level) << value;
        EXPECT_EQ(ZelkK7Logic::RedTierFromInit(float(value), pk), created) << value;
        EXPECT_EQ(ZelkK7Logic::RedTierFromUpdate(float(value), pk), updated) << value;
    }
    EXPECT_EQ(ZelkK7Logic::NameColor(7, false, pk), Color::Of(200, 0, 0));
    EXPECT_EQ(pk.BuyRate(1), 1.5f);
    EXPECT_EQ(pk.BuyRate(2), 1);
}

TEST_F(Rules, SafeZonesAreBlocksWithTheirEdges)
{
    // Corners are block numbers in either order, four units to a block: 5,5,2,2 runs from 2 * 4 =
    // 8 to just below 6 * 4 = 24. The triple is skipped. -0.1 must round down to block -1, not
    // towards zero.
    Put("Zelk/harita_k7.txt", "Town\t0\t5,5,2,2;1,2,3;-1,0,-1,0\n");
    for (const auto [x, z, inside] :
         {std::tuple{7.9f, 9.0f, false}, {8, 9, true}, {23.9f, 23.9f, true}, {24, 9, false}, {-0.1f, 1, true}})
        EXPECT_EQ(ZelkK7Logic::InSafeZone(ZelkK7Logic::Map("TOWN"), x, z), inside) << x;
    EXPECT_EQ(ZelkK7Logic::InSafeZone(ZelkK7Logic::Map("Wood"), 9, 9), std::nullopt);
}

TEST_F(Rules, StancesAndSeatsGoByAnyCaseAndTheLastRow)
{
    Put("Zelk/durus_eylem.txt", "Man\tMOUNT\t1\told\t1\nMan\tMOUNT\tx\tup+sit\t2\nMan\tMINE1\t3\tYOK\t0\n");
    Put("Zelk/binek_ofset.txt", "Horse\t9\t-\t1,2,3;4,5\t2\n");
    EXPECT_EQ(ZelkDurusData::Clip("MAN", "mount"), "up");
    EXPECT_EQ(ZelkDurusData::Get("Man", "MOUNT")->attack, -1);
    EXPECT_EQ(ZelkDurusData::Clip("Man", "MINE1"), std::nullopt);
    EXPECT_EQ(*ZelkDurusData::HorseOffset("horse", 9), (std::vector<Vec3>{{2, 4, 6}, {}}));
}

TEST(RidePayloads, OnlyTheirSizeAndTagAreTaken)
{
    // Little-endian words: E8030000 is the tag 1000, D9DD0600 is 0x6DDD9 = 450009. A byte more, a
    // byte less or tag 999 is refused.
    const std::string ride = Hex("07000000 E8030000 D9DD0600 01000000");
    EXPECT_EQ(ZelkK7Logic::ParseRide(ride), std::pair(450009u, 1));
    for (const std::string& other : {ride + '\0', ride.substr(1), Hex("07000000 E7030000 D9DD0600 01000000")})
        EXPECT_FALSE(ZelkK7Logic::ParseRide(other));
    EXPECT_EQ(ZelkK7Logic::ParseRideEquip(Hex("07000000 E8030000 03000000 05000000")), std::pair(3, 5u));
    EXPECT_EQ(ZelkFlightPath::EndFlyPayload(-2), Hex("FE FF FF FF"));
}

// The all-zero row is dropped, which leaves points 0 to 2; hence the far end is 2, not 3.
const ZelkFlightPath::Raw Corner{{10, 5, 10, 0}, {0, 0, 0, 0}, {10, 5, 110, 0}, {110, 25, 110, 4}};

TEST(FlightPath, BeginsAtTheNearerEndAndEndsAtTheOther)
{
    for (const auto [start, end] : {std::pair{Vec3{12, 1, 12}, 2}, {Vec3{100, 1, 100}, 0}}) {
        auto path = *ZelkFlightPath::Build(Corner, start, [](float, float) { return 1.0f; });
        Vec3 pos = path.Points[size_t(path.Cur)];
        EXPECT_EQ(pos, start + (Vec3{0, 4, 0}));
        for (int frame = 0; frame < 1000 && !path.Finished; frame++)
            path.Step(pos, 6, 0.05f);
        EXPECT_TRUE(path.Finished);
        EXPECT_EQ(path.EndIndex(), end);
        EXPECT_LT(Distance(pos, path.Points[size_t(end)]), 1);
    }
    EXPECT_FALSE(ZelkFlightPath::Build({Corner[0], Corner[1]}, {}, {}));
}

TEST(FlightPath, BanksIntoTheShorterTurnAndOutOfIt)
{
    auto path = *ZelkFlightPath::Resume(Corner, {}, 1, 0, 1, 0.1f);
    path.SetMaxDirOffset(6.2f, 0.1f);
    EXPECT_EQ(path.Roll(), 0);
    // 6.2 lies at 6.2 - 2π = -0.083, so the shorter way from 0.1 leads down through 0. This step
    // turns 0.08 of the 0.183; the next one arrives, and the roll is gone.
    path.TurnAndPitch(6.2f, 0.2f);
    EXPECT_NEAR(path.Heading, 0.02f, 1e-5f);
    EXPECT_NEAR(path.Roll(), 0.08f, 1e-5f);
    path.TurnAndPitch(6.2f, 1);
    EXPECT_EQ(path.Heading, 6.2f);
    EXPECT_EQ(path.Roll(), 0);
}

TEST(FlightPath, IsPickedUpOnlyOnASegmentOfItsLine)
{
    // Direction, current point, next point, fits. 255 is -1 as a byte. The next point must be one
    // step along and within 0 to 2: from 0, 255 matches the byte sum but lies off the line.
    for (const auto [dir, cur, next, fits] :
         {std::array{1, 1, 2, 1}, {255, 2, 1, 1}, {2, 0, 2, 0}, {1, 0, 2, 0}, {1, 2, 3, 0}, {255, 0, 255, 0}})
        EXPECT_EQ(ZelkFlightPath::Resume(Corner, {}, uint8_t(dir), uint8_t(cur), uint8_t(next), 0).has_value(), fits)
            << dir << cur << next;
}

}
