/*
 * Feeds server messages to the item store, the unbinding, the lottery and the chest, then checks
 * their state and the requests they send. A test makes its own link, and the store and modules
 * live on it. The chest's spin needs no link: it is driven by the times passed to its ticks.
 */
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/Items/ZelkUnbind.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk::Items;
using TestData::Hex;
using TestData::ModuleLink;
using Zelk::Economy::ZelkEcoItems;

namespace {

// The record leaves the panel unset; the message that carries it names the panel.
std::string Record(uint32_t erid, uint8_t x, uint32_t excelId = 280001, uint8_t dealType = 0)
{
    ItemWholeInfo item;
    item.Erid = erid;
    item.ExcelId = excelId;
    item.X = x;
    item.DealType = dealType;
    return item.ToArray();
}

TEST(ItemStore, KeepsWhatItCouldReadAndLosesNothingToAMove)
{
    ModuleLink server;
    ZelkEcoItems& store = ZelkEcoItems::For(server.Link);
    // Three records are announced, but the third is thirty bytes that form no item. It is counted
    // as bad, and the two before it stay.
    server.Say(13324, {1, 3, 3}, Record(7, 0) + Record(8, 1) + Hex("15*30"));
    EXPECT_EQ(store.BadRecords, 1);
    EXPECT_FALSE(store.KeyMap);
    // Moves cell (0,0) of panel 1 to (1,0), where item 8 lies, so the two items change places.
    server.Say(13325, {1}, Hex("01 00 00 00 | 00*8 | 01 00 00 00 | 01 00 00 00 | 00*4"));
    ASSERT_EQ(store.Bag().size(), 2u);
    EXPECT_EQ(store.At(1, 1, 0)->Erid, 7u);
    EXPECT_EQ(store.At(1, 0, 0)->Erid, 8u);
    // 00 00 00 80 is 2147483648, one more than a signed 32-bit number can hold, so the sum must
    // not turn negative.
    server.Say(13899, {1}, Hex("00*4 | 00 00 00 80 | 00*16"));
    EXPECT_EQ(store.FreeMoney, 2147483648);
}

TEST(ItemStore, EndsWithItsLink)
{
    // A weak pointer watches the item without keeping it alive.
    std::weak_ptr<ZelkItem> item;
    {
        ModuleLink server;
        const ZelkEcoItems& store = ZelkEcoItems::For(server.Link);
        server.Say(13324, {1, 1, 0}, Record(7, 0));
        item = store.Find(7);
        ASSERT_FALSE(item.expired());
    }
    EXPECT_TRUE(item.expired());
}

TEST(Unbinding, OnlyBoundItemsCostAndOnlyWithThePointsIsItAskedFor)
{
    ModuleLink server;
    ZelkUnbind unbind(server.Link);
    server.Say(13293, {107}, Hex("05 00 00 00 | 00*80 | 02 00 00 00 | 00*20"));
    // The two records with deal type 8 cost 14 together and the third adds nothing, so 13 points
    // are one short and 14 just enough.
    server.Say(13324, {107, 3, 1}, Record(1, 0, 280001, 8) + Record(2, 1, 280001, 8) + Record(3, 2));
    EXPECT_EQ(unbind.Cost(), 14);
    unbind.Points = [] { return 13; };
    EXPECT_FALSE(unbind.Unbind());
    unbind.Points = [] { return 14; };
    EXPECT_TRUE(unbind.Unbind());
    EXPECT_EQ(server.TakeSent(), "4811 {65535, 65535, 65535}");
}

TEST(Lottery, ClosingTakesSeventeenPrizesThatWereLeft)
{
    ModuleLink server;
    ZelkLottery lottery(server.Link);
    // 68 bytes are seventeen prizes of four bytes.
    server.Say(13286, {4, 17}, Hex("01*68"));
    lottery.Close();
    EXPECT_EQ(server.TakeSent(), "4804 {7, 65535, 65535}\n4804 {2, 65535, 65535}\n4804 {3, 65535, 65535}");
}

TEST(Chest, TheRingStopsOnTheServersPrizeAfterPassingItOnce)
{
    ModuleLink server;
    ZelkSuperBox chest(server.Link);
    server.Say(13808, {0, 4, 1}, Record(1, 0) + Record(2, 0) + Record(3, 0) + Record(4, 0));
    server.Say(13810, {0, 3, 0});
    ASSERT_TRUE(chest.WonItem());
    EXPECT_EQ(chest.WonItem()->Erid, 4u);
    ZelkBoxSpin spin;
    spin.Begin(chest.RandPos, 0);
    spin.Stop();
    for (float now = 0; now < 60 && !spin.Tick(now);)
        now += 0.02f;
    EXPECT_EQ(spin.Steps, 18);
}

TEST(Chest, TheLightRunsRoundAtAnyFrameRate)
{
    for (const int frameRate : {30, 60, 144, 240}) {
        ZelkBoxSpin spin;
        spin.Begin(0, 0);
        int32_t before = 0;
        for (int frame = 1; frame <= 5 * frameRate; frame++) {
            // Counting from the fourth to the fifth second leaves out the start. That span has 31
            // ticks at 30 frames a second and 241 at 240, yet the steps must stay between 30 and
            // 67.
            if (frame == 4 * frameRate)
                before = spin.Steps;    // it runs at full speed
            spin.Tick(double(frame) / frameRate);
        }
        EXPECT_GE(spin.Steps - before, 30) << frameRate;
        EXPECT_LE(spin.Steps - before, 67) << "nobody sees more, at " << frameRate;
    }
}

}
