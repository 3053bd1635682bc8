/*
 * Checks the storage, the mall, the stall and the trade between two players by speaking the
 * server's part and reading the packets that come back. Say delivers a message, Feed an event, and
 * TakeSent returns and clears what was sent, which is why it is often called just to drop the
 * traffic of the setup. Waiting is tested either by handing a later time to Tick or by
 * Clock::Skip. The mall's table and the level function of the trade are static, so they are shared
 * between tests and reset after each one.
 */
#include "Base/Clock.h"
#include "Features/Trade/ZelkDepot.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkStall.h"
#include "Features/Trade/ZelkTrade.h"
#include "Protocol/Game/Items/DepotKeyMap.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk::Economy;
using namespace Zelk::Shop;
using namespace Zelk::Protocol::Game;
using TestData::Hex;
using TestData::ModuleLink;

namespace {

// Gives one item as bytes. Several can be joined with + into one message, as the stall test does.
std::string Record(uint32_t erid, uint8_t x)
{
    ItemWholeInfo item;
    item.Erid = erid;
    item.ExcelId = 280001;
    item.X = x;
    return item.ToArray();
}

struct TradeModules : testing::Test {
    ModuleLink Server;
    std::string Why;

    // Both are static and would otherwise reach into the next test.
    ~TradeModules() override
    {
        ZelkGameShop::SetTable(nullptr);
        ZelkTrade::OwnLevel = {};
    }
    // Replaces the whole table by one row. Goods fetched earlier keep the price they were fetched
    // with, which the mall test relies on.
    static void Sell(int32_t price)
    {
        ZelkGameShop::SetTable(std::make_shared<MallTable>(std::vector<MallRow>{{0, 1, 0x0102, 2, price, -1}}));
    }
};

TEST(DepotKeypad, SendsPlacesInsteadOfCharacters)
{
    // A code is row * 32 + place * 2 + shift.
    EXPECT_EQ(DepotKeyMap::Encode(DepotKeyMap::Identity(), "1qS/"), Hex("02 20 43 72"));
    // Picking the last of the remaining places each time mirrors a row: 1 goes from place 1 to
    // place 12, so its code becomes 12 * 2 = 24, or 0x18. The shift bit stays, as S shows by going
    // from 0x43 to 0x53.
    const std::string reversed = DepotKeyMap::Generate([](int32_t left) { return left - 1; });
    EXPECT_EQ(DepotKeyMap::Encode(reversed, "1qS/"), Hex("18 36 53 62"));
    int32_t bad = 0;
    // 0x18 is place 12 of row 0 and exists. 0x1C is place 14 there and 0x38 is place 12 of row 1,
    // both one past the end.
    DepotKeyMap::DecodeString(reversed, Hex("18 1C 38"), bad);    // two places beyond the ends of their rows
    EXPECT_EQ(bad, 2);
}

TEST_F(TradeModules, ADepotPasswordWaitsForTheKeypadButNotForEver)
{
    ZelkDepot depot(Server.Link);
    Server.EnterWorld();
    Server.TakeSent();
    // Without a key map the password is accepted but held back. If the map comes after 16 seconds
    // the password has been given up and nothing is sent; after 14 it still goes out. The late
    // round comes first and must leave nothing for the second to send.
    for (const float late : {16.0f, 14.0f}) {
        depot.Items.KeyMap.reset();
        ASSERT_TRUE(Taken(depot.Verify("abc"), Why));
        depot.Tick(Server.Link.Now() + late);
        EXPECT_EQ(Server.TakeSent(), "");
        depot.Items.KeyMap = DepotKeyMap::Identity();
        depot.Tick(Server.Link.Now() + late);
        EXPECT_EQ(Server.Sent.size(), late < 15 ? 1u : 0u);
    }
}

TEST_F(TradeModules, TheMallWaitsSixSecondsForAnAnswer)
{
    Sell(30);
    ZelkGameShop mall(Server.Link);
    Server.EnterWorld();
    Server.TakeSent();
    const ZelkShopGoods goods = ZelkGameShop::Tab(1).at(0);
    ASSERT_TRUE(Taken(mall.Buy(&goods, 3), Why)) << Why;
    // The 3 in the head is the amount. In the body 1e000000 is the price of 30 and 02010000 the
    // goods 0x0102, both with the low byte first.
    EXPECT_EQ(Server.TakeSent(), "4502 {1, 3, 0} 001e0000000201000000000000");
    // A second purchase is refused while the first is unanswered: still at 5 seconds, no longer at
    // 7.
    mall.Tick(Server.Link.Now() + 5);
    EXPECT_FALSE(Taken(mall.Buy(&goods, 3), Why));
    mall.Tick(Server.Link.Now() + 7);
    EXPECT_TRUE(Taken(mall.Buy(&goods, 3), Why));
    EXPECT_EQ(Server.TakeSent(), "4502 {1, 3, 0} 001e0000000201000000000000");
    // 0x5A is 90, the price of 30 for each of 3 pieces. This answer also ends the wait, so the
    // refusals below have other causes: a changed price, and an amount above 100.
    Server.Say(13862, {14, 0}, Hex("02 01 00 00 | 5A 00 00 00 | 03 00 00 00"));
    EXPECT_EQ(mall.LastBuy.value().Total, 90);

    Sell(31);    // not the price that the player has seen
    EXPECT_FALSE(Taken(mall.Buy(&goods, 1), Why));
    Sell(30);
    EXPECT_FALSE(Taken(mall.Buy(&goods, 101), Why));
    EXPECT_EQ(Server.TakeSent(), "");
    EXPECT_TRUE(Taken(mall.Buy(&goods, 100), Why));
}

TEST_F(TradeModules, GoodsThatAskForOneCellOfAStallGetOneEach)
{
    ZelkStall stall(Server.Link);
    Server.EnterWorld();
    Server.Say(13324, {1, 3, 1}, Record(7, 0) + Record(8, 1) + Record(9, 2));
    Server.Say(13125, {1, 0});
    const ZelkEcoItems& items = stall.Items;
    // Items 8 and 9 both ask for cell 0, 0 and item 7 for 0, -1. The first to ask for a real cell
    // gets it, which is 8, and the others are still given one of their own.
    ASSERT_TRUE(
        Taken(stall.Open("Pazar", {{items.Find(7), 10, 0, -1}, {items.Find(8), 20, 0, 0}, {items.Find(9), 30, 0, 0}}), Why));
    EXPECT_EQ(stall.MyGoods().size(), 3u);
    EXPECT_EQ(items.At(39, 0, 0)->Erid, 8u);
    // Each of the three entries is the item, its price and four zero bytes: 0a, 14 and 1e are 10,
    // 20 and 30. Packets sent before this one aren't compared.
    EXPECT_TRUE(Server.TakeSent().ends_with("4265 {0, 1, 3} 070000000a00000000000000"
                                            "080000001400000000000000"
                                            "090000001e00000000000000"));
}

TEST_F(TradeModules, AWithdrawnOrFailedTradeRequestLeavesNothingBehind)
{
    ZelkTrade trade(Server.Link);
    Server.EnterWorld();
    // Puts him exactly at the lowest level allowed, so that level can't be the reason for a
    // refusal.
    ZelkTrade::OwnLevel = [] { return ZelkTrade::RequestMinLevel; };
    Server.TakeSent();
    Server.Say(13175, {0}, Hex("05 00 00 00"));
    Server.Say(13175, {0}, Hex("06 00 00 00"));
    // 6 takes his request back, so Accept must fall to 5, who asked earlier.
    Server.Say(13175, {1}, Hex("06 00 00 00"));
    ASSERT_TRUE(Taken(trade.Accept(), Why));
    EXPECT_EQ(Server.TakeSent(), "18204 {2, 0, 0} 05000000");
    Server.Say(13314, {2, 0, 1});
    EXPECT_TRUE(trade.IsIdle());
    EXPECT_FALSE(Taken(trade.Accept(), Why));
}

TEST_F(TradeModules, AConfirmationWaitsUntilHeHasSeenWhatCameBeforeHisLock)
{
    constexpr const char* confirms = "4235 {6, 65535, 65535}";
    ZelkTrade trade(Server.Link);
    Server.EnterWorld();
    // Leaves both sides locked and the own confirmation accepted but unsent. An ASSERT in here
    // leaves the lambda and not the test.
    const auto lockAndConfirm = [&] {
        Server.Say(13175, {2}, Hex("05 00 00 00 | 00*4"));
        Server.Say(13175, {4});
        ASSERT_TRUE(Taken(trade.Lock(), Why)) << Why;
        Server.TakeSent();
        ASSERT_TRUE(Taken(trade.Confirm(), Why)) << Why;
        EXPECT_EQ(Server.TakeSent(), "");
    };
    const Zelk::Net::ItemUpdateEvent answer{.Panel = 2, .Clear = true};
    for (const bool changes : {false, true}) {
        SCOPED_TRACE(changes);
        lockAndConfirm();
        // He changes his offer and locks again before the answer comes. The own lock is then
        // undone, and the waiting confirmation must be dropped with it.
        if (changes) {
            Server.Say(13175, {5});
            Server.Say(13175, {12}, Hex("00*4"));
            Server.Say(13175, {4});
        }
        Server.Link.Feed(answer);
        EXPECT_EQ(Server.TakeSent(), changes ? "" : confirms);
        EXPECT_EQ(trade.MyLocked, !changes);
        if (!changes) {
            Server.Say(13175, {4});
            EXPECT_EQ(Server.TakeSent(), confirms) << "his first lock had crossed a change";
        }
    }

    lockAndConfirm();    // at a server that gives no answer during a trade
    // Without an answer the line itself decides. A round trip of 4500 ms is longer than the 4
    // seconds waited, so an answer could still be on its way; one of 100 ms shows that it would
    // have been here.
    Zelk::Base::Clock::Skip(4);
    Server.Link.Feed(Zelk::Net::PingEvent{.RttMs = 4500});
    EXPECT_EQ(Server.TakeSent(), "") << "the line was held";
    Server.Link.Feed(Zelk::Net::PingEvent{.RttMs = 100});
    EXPECT_EQ(Server.TakeSent(), confirms);
}

TEST_F(TradeModules, ARowOfTheStorageIsPaidOnceHoweverOftenHePresses)
{
    ZelkDepot depot(Server.Link);
    Server.EnterWorld();
    Server.Say(13523, {5, 1}, Hex("00*4"));
    Server.TakeSent();
    // The first press pays and the second is refused until the server answers or, further down,
    // until 6 seconds have gone by.
    EXPECT_TRUE(depot.AddLineConfirmed());
    EXPECT_FALSE(depot.AddLineConfirmed());
    EXPECT_EQ(Server.TakeSent(), "4756 {65535, 65535, 65535}");
    Server.Say(13216, {8, 40});
    EXPECT_TRUE(depot.AddLineConfirmed());
    Zelk::Base::Clock::Skip(6);
    EXPECT_TRUE(depot.AddLineConfirmed()) << "no answer comes any more";
}

TEST_F(TradeModules, AChangedOfferUndoesTheLocksAndAFalseOneEndsTheTrade)
{
    ZelkTrade trade(Server.Link);
    Server.EnterWorld();
    Server.Say(13175, {2}, Hex("05 00 00 00 | 00*4"));
    Server.Say(13175, {10, 1, 0}, Record(7, 0));
    Server.Say(13175, {4});
    ASSERT_TRUE(Taken(trade.Lock(), Why));
    Server.Say(13175, {12}, Hex("01 00 00 00"));
    EXPECT_FALSE(Taken(trade.Confirm(), Why));
    Server.TakeSent();

    // Item 7 is the one he put in, so the final list matches and nothing is sent. With 8 it
    // doesn't, and the packet with 8 in its head goes out.
    Server.Say(13175, {14}, Hex("07 00 00 00 01 00"));
    EXPECT_EQ(Server.TakeSent(), "");
    Server.Say(13175, {14}, Hex("08 00 00 00 01 00"));    // another item than the one shown
    EXPECT_EQ(Server.TakeSent(), "4235 {8, 65535, 65535}");
}

}
