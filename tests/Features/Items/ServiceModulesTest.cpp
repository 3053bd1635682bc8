/*
 * Tests the smaller item services, the war flag and the inspection of other players: what they
 * refuse, what they send, and how they read an answer. Most tests lay items through a server
 * message, call the module and compare the sent text. The chest check and the base effects are
 * called directly, without a link. The base effects read a file from a temporary folder, and their
 * cache is reset before and after.
 */
#include "Base/Files.h"
#include "Features/Forge/ZelkWarFlag.h"
#include "Features/Items/ZelkImpart.h"
#include "Features/Items/ZelkItemBaseEffects.h"
#include "Features/Items/ZelkLottery.h"
#include "Features/Items/ZelkSuperBox.h"
#include "Features/Items/ZelkTransferStone.h"
#include "Features/Social/ZelkPlayerInfo.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Items;
using TestData::Hex;
using TestData::ModuleLink;

namespace {

/// Lays an item into a cell, and gives it.
ItemPtr Lay(ModuleLink& server, uint8_t panel, uint8_t x, uint32_t excelId, int32_t upgrade = 0)
{
    // The erid follows from the cell, so panel 1, x 2 gives 102. Laying into the same cell again
    // therefore changes the item there instead of adding another.
    ItemWholeInfo item;
    item.Erid = panel * 100u + x;
    item.ExcelId = excelId;
    item.Panel = panel;
    item.X = x;
    item.LevelupItemLevel = upgrade;
    server.Say(13324, {panel, 1, 0}, item.ToArray());
    return Economy::ZelkEcoItems::For(server.Link).Find(item.Erid);
}

TEST(Imparting, TakesOnlyWhatEachPaneCanWorkWith)
{
    constexpr uint32_t sword = 150001, card = 651452, reel12 = 423203, potion = 412000;
    // Pane 85 takes a sword at +10 but not at +9 or +21, and a card once a sword lies there. Pane
    // 86 takes a reel that beats the sword lying there: this one is accepted over +11 and refused
    // over +12.
    const struct {
        const char* What;
        uint8_t Pane;
        int32_t LyingUpgrade;    // of a sword that lies there; -1: none does
        uint32_t Kind;
        int32_t Upgrade;
        bool Taken;
    } cases[] = {{"+9", 85, -1, sword, 9, false},
                 {"+10", 85, -1, sword, 10, true},
                 {"+21", 85, -1, sword, 21, false},
                 {"a card first", 85, -1, card, 0, false},
                 {"a card second", 85, 10, card, 0, true},
                 {"a potion", 86, -1, potion, 0, false},
                 {"a better reel", 86, 11, reel12, 0, true},
                 {"an equal reel", 86, 12, reel12, 0, false}};
    for (const auto& each : cases) {
        ModuleLink server;
        ZelkImpart impart(server.Link);
        server.EnterWorld();
        if (each.LyingUpgrade >= 0)
            Lay(server, each.Pane, 0, sword, each.LyingUpgrade);
        const ItemPtr item = Lay(server, 1, 0, each.Kind, each.Upgrade);
        EXPECT_EQ(each.Pane == 85 ? impart.PutImpart(item) : impart.PutInherit(item), each.Taken) << each.What;
    }
}

TEST(Chest, SaysWhatIsMissingToOpenIt)
{
    using Box = Protocol::Game::ItemBoxInfo;
    // The one free opening is used, so the next costs 100: with 70 in hand the code is 8 and 30
    // are missing.
    const Box paid{
        .UsedNum = 1, .FreeNum = 1, .OverCount = 2, .ChargeExpendType = ZelkSuperBox::ExpendMoney, .ChargeExpendParam = 100};
    // The free opening is still there but needs three of item 440001. The counter passed below
    // reports one, so two are missing.
    const Box locked{.UsedNum = 0, .FreeNum = 1, .OverCount = 1, .FreeExpendType = 440001, .FreeExpendParam = 3};
    const struct {
        Box Chest;
        bool Room;
        int32_t Money, Code;
        uint32_t Missing;
    } cases[] = {{paid, true, 100, 0, 0},
                 {paid, true, 70, 8, 30},
                 {paid, false, 100, 11, 0},
                 {locked, true, 0, 7, 2},
                 {{}, true, 0, 9, 0}};
    for (const auto& each : cases) {
        uint32_t info = 0, missing = 0;
        EXPECT_EQ(
            ZelkSuperBox::OpenCheck(each.Chest, each.Room, each.Money, [](int32_t) { return 1; }, info, missing), each.Code);
        EXPECT_EQ(missing, each.Missing) << each.Code;
    }
}

TEST(Lottery, ThanksAreCountedAndSplitInUnitsOfTheWire)
{
    ModuleLink server;
    ZelkLottery lottery(server.Link);
    // The text is UTF-16, and the 2 counts its units: the first two make "Şa" and the rest, up to
    // the zero, is "b". Counting UTF-8 bytes would split it wrongly, as "Şa" has three. The 900
    // further down exceeds the text, which must leave the records empty.
    server.Say(13286, {7, 2}, Hex("5E 01 | 61 00 | 62 00 | 00 00"));
    EXPECT_EQ(lottery.Awarders, "Şa");
    EXPECT_EQ(lottery.Records, "b");
    server.Say(13286, {7, 900}, Hex("61 00"));
    EXPECT_EQ(lottery.Records, "");
    // In UTF-8 both texts have 21 bytes, but this one has 20 units on the wire and fits, while the
    // next has 21 and is too long.
    EXPECT_EQ(ZelkLottery::ThanksCheck(std::string(19, 'a') + "ş", {}), 0u);
    EXPECT_EQ(ZelkLottery::ThanksCheck(std::string(21, 'a'), {}), ZelkLottery::TooLongText);
}

TEST(TransferStone, GoesOnlyToAPlaceThatIsRecorded)
{
    ModuleLink server;
    ZelkTransferStone stones(server.Link);
    server.EnterWorld();
    const ItemPtr stone = Lay(server, 1, 2, 619002);
    stone->Raw->MulTransfer[4] = {.Grp = 0, .Phy = 31, .X = 5, .Z = 6};
    // Without a Z this place does not count as recorded, so slot 5 is refused.
    stone->Raw->MulTransfer[5] = {.Grp = 0, .Phy = 31, .X = 5, .Z = 0};
    server.TakeSent();
    std::string why;
    for (const int32_t slot : {-1, 5, 7})
        EXPECT_FALSE(Taken(stones.Go(stone, slot), why)) << slot;
    EXPECT_TRUE(Taken(stones.Go(stone, 4), why));
    // The request names cell 2 and slot 4, and 66 00 00 00 is the erid 102.
    EXPECT_EQ(server.TakeSent(), "4734 {2, 4, 0} 66000000");
}

TEST(WarFlag, SavesWithTheCodeOfTheLastWholeRoll)
{
    ModuleLink server;
    Ztl::ZelkWarFlag flag(server.Link);
    server.EnterWorld();
    EXPECT_FALSE(flag.Feed(true, true));
    Lay(server, 87, 0, 720001, 30);
    EXPECT_FALSE(flag.Feed(true, true));
    Lay(server, 87, 0, 720001, 29);
    server.TakeSent();
    EXPECT_TRUE(flag.Feed(false, true));

    // Four pairs of zeros fill 32 bytes, so 7 and 300 land at index 4, followed by the score 10.0
    // and the code 0x1234, which is the 4660 that saving sends back. The next message is one byte
    // short of these 46 and must leave the last roll as it is.
    server.Say(13405, {2}, Hex("00*32 | 07 00 00 00 | 2C 01 00 00 | 00 00 20 41 | 34 12"));
    server.Say(13405, {2}, Hex("FF*45"));
    ASSERT_TRUE(flag.Last);
    EXPECT_EQ(std::tuple(flag.Last->EffectIds[4], flag.Last->Values[4], flag.Last->Score), std::tuple(7, 300, 10.0f));
    EXPECT_TRUE(flag.Save());
    EXPECT_EQ(server.TakeSent(), "4368 {2, 1, 65535}\n4368 {3, 65535, 4660}");
}

TEST(BaseEffects, GrowWithTheStarsByTheLineThatBeginsWithTheirName)
{
    using Effects = ZelkItemBaseEffects;
    const Base::Files::TemporaryFolder client;
    // With a base of 10, star 1 gives 10 x 0.5 = 5 and star 2 gives 10 x 3 = 30; star 0 and star
    // 3, which is past the list, leave 10. The line above is a decoy: its 9 would give 90.
    Base::Files::Write(client.At() / "erdata/FormulaParameter.cfg", "Macting = (9)\nItemMacting_rate_P = (0.5, 3f)\n");
    Effects::DirOverride = (client.At() / "erdata/Data").string();
    // Values read earlier must be dropped for the new folder to take effect, and again at the end
    // so that later tests do not see these.
    Effects::Reset();
    for (const auto& [star, value] : {std::pair(0, 10), {1, 5}, {2, 30}, {3, 10}}) {
        Effects::Eff effect{.Id = 1};
        EXPECT_EQ(Effects::Value(effect, 10, -1, star).Value, value) << star;
    }
    Effects::DirOverride.clear();
    Effects::Reset();
}

TEST(Inspection, AsksForEachThingOnce)
{
    ModuleLink server;
    Social::ZelkPlayerInfo info(server.Link);
    server.EnterWorld();
    server.Link.SelfInit = nullptr;
    server.TakeSent();
    std::string why;
    ASSERT_TRUE(Taken(info.InspectPlayer(2, 0x0102), why));
    info.QueryItem(3, 5);
    info.QueryItem(3, 5);
    info.QueryPrivateEquip(9);
    info.QueryPrivateEquip(9);
    // The two repeated queries add nothing: the inspection itself accounts for two lines, the item
    // and the private equipment for one each.
    EXPECT_EQ(server.TakeSent(), "4395 {126, 1, 0} 000000000000000002010000\n"
                                 "4395 {126, 1, 1} 80ff7d000000000002010000\n"
                                 "4375 {65535, 65535, 65535} 02010000030000000500000000000000\n"
                                 "4395 {163, 1, 1} 80ff7d000000000009000000");

    int32_t items = 0;
    const auto counting = info.InspectItem.Subscribe([&](int32_t, int32_t, const ItemWholeInfo&) { items++; });
    // The first head alone has both the inspected player, 0x0102, and the 3 that was asked for.
    for (const char* head : {"02 01 00 00 | 03 00 00 00", "03 01 00 00 | 03 00 00 00", "02 01 00 00 | 05 00 00 00"})
        server.Say(13511, {}, Hex(head) + Hex("00*8") + ItemWholeInfo().ToArray());
    EXPECT_EQ(items, 1) << "not another player's, nor one of his depot";
}

TEST(Inspection, TheAnswerForThePlayerBeforeIsDropped)
{
    using namespace Protocol::Game;
    ModuleLink server;
    Social::ZelkPlayerInfo info(server.Link);
    server.EnterWorld();
    std::string why;
    const auto answer = [&](uint32_t gid) {
        OtherPlayerInfo view;
        view.CridOrGid = gid;
        const auto basic = PlayerInfoMessages::State(126, 1, 0, view);
        const auto equipment = PlayerInfoMessages::State(126, 1, 1, OtherPlayerEquip{.GlobalId = gid});
        for (const auto& m : {basic, equipment})
            server.Say(m);
    };
    EXPECT_TRUE(Taken(info.InspectPlayer(2, 102), why)) << why;
    EXPECT_TRUE(Taken(info.InspectPlayer(3, 103), why)) << why;
    answer(102);
    EXPECT_FALSE(info.InspectBasic || info.InspectEquip);
    // The 102 above was dropped because it belongs to the player asked for before. An id that was
    // not asked for, such as 999, is still taken as the answer for 103.
    for (const uint32_t gid : {103u, 999u}) {    // a server may name him otherwise
        EXPECT_TRUE(Taken(info.InspectPlayer(3, 103), why)) << why;
        answer(gid);
        EXPECT_TRUE(info.InspectBasic && info.InspectEquip) << gid;
    }
}

}
