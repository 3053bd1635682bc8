/*
 * Drives the furnace, pet bag, soul and guide modules without a network: messages enter a link as
 * if the server had sent them, and the requests that the modules write are read back as text. The
 * fixture binds the item store and three modules to one link and enters the world before a test
 * begins. Items are laid by a server update, so modules meet them through the shared store.
 * Reading the sent text also empties it, so a look covers what went out since the last one.
 */
#include "Base/Clock.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Items/ZelkFaBaoGuide.h"
#include "Game/Client/ZelkClientData.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Items/SoulPearlMessages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using JiLian::ZelkJiLian;
using JiLian::ZelkQianKun;
using TestData::Hex;
using XingHun::ZelkXingHun;

namespace {

template <typename Message>
auto Parts(const Message& m)
{
    return std::tuple<int, int, int, int, std::string>(m.Cmd, m.Para1, m.Para2, m.Para3, m.Data);
}

TEST(SoulMessages, AreLaidOutAsTheServerExpects)
{
    constexpr int none = 0xFFFF;
    HPackChainWriter w;
    // Numbers travel with the low byte first: 20000 is 0x4E20 and becomes 20 4E 00 00. For the
    // shop results the kind decides what is written of 7 and 8: kind 1 writes neither, kind 3
    // both, kind 4 the first.
    const std::pair<decltype(Parts(SPackMessage())), decltype(Parts(SPackMessage()))> cases[] = {
        {Parts(JiLianRequest::AddBeginSuck(w, 3)), {4557, 20, none, 0, Hex("03 00 00 00")}},
        {Parts(JiLianRequest::AddRandEffect(w, 0x0102, true)), {4557, 15, 1, none, Hex("02 01 00 00")}},
        {Parts(JiLianRequest::AddCompose(w, 1, 2)), {4557, 9, none, none, Hex("01 00 00 00 02 00 00 00")}},
        {Parts(JiLianMessages::RandEffectDone(5)), {13790, 15, 1, 0, Hex("05 00 00 00")}},
        {Parts(SoulPearlRequest::AddRouse(w, SoulPearlOp::StopRouse, -1)), {4753, 2, none, none, Hex("FF*4")}},
        {Parts(SoulPearlRequest::AddOp(w, SoulPearlOp::StoneCompose)), {4753, 7, none, none, ""}},
        {Parts(SoulPearlMessages::Return(SoulPearlOp::EquipUpdateFail, SoulPearlError::NoMoney)), {13206, 10, 0, 6, ""}},
        {Parts(SoulPearlMessages::SoulEquipNum(200)), {13205, 200, none, none, ""}},
        {Parts(XingHunMessages::AuguryReturn(4, 256)), {13273, 4, none, none, Hex("00 01 00 00")}},
        {Parts(XingHunMessages::Sold(3, 1, 20000)), {13273, 2, none, none, Hex("03 00 00 00 01 00 00 00 20 4E 00 00")}},
        {Parts(XingHunMessages::AuguryNum(9)), {13278, none, none, none, Hex("09 00 00 00")}},
        {Parts(XingHunMessages::UpdateLevelResult(4)), {13274, 4, none, none, ""}},
        {Parts(XingHunMessages::ShopResult(1, 7, 8)), {13275, 1, none, none, ""}},
        {Parts(XingHunMessages::ShopResult(3, 7, 8)), {13275, 3, none, none, Hex("07 00 00 00 08 00 00 00")}},
        {Parts(XingHunMessages::ShopResult(4, 7, 8)), {13275, 4, none, none, Hex("07 00 00 00")}}};
    for (const auto& [made, expected] : cases)
        EXPECT_EQ(made, expected);

    // Both start at 9, so the zeros found afterwards must have been written by the failed parse.
    uint32_t main = 9, side = 9;
    EXPECT_FALSE(JiLianRequest{.Data = Hex("01*12")}.TryCompose(main, side));
    EXPECT_EQ(main | side, 0u);
    EXPECT_FALSE(XingHunMessages::ParsePos(Hex("00*7")));
}

class SoulModules : public testing::Test {
protected:
    // The members are built before this body runs, so the modules are already bound when the world
    // is entered. What entering sends is thrown away, or it would show up in a test's first look.
    SoulModules()
    {
        Game::ZelkClientData::Root = TestData::SampleClient();
        Server.EnterWorld();
        Store.Level = 90;
        Server.TakeSent();
    }

    // An erid that is already known means the same item, so laying it again moves or changes that
    // item. The result is fetched from the store and shows what became of the update.
    Items::ItemPtr Lay(uint32_t erid, uint32_t kind, Items::ZelkCell at, uint8_t colour = 2)
    {
        ItemWholeInfo item;
        item.Erid = erid;
        item.ExcelId = kind;
        item.X = uint8_t(at.X);
        item.Y = uint8_t(at.Y);
        item.MatchingLevel = colour;
        item.Hire.emplace();
        Server.Link.Feed(Net::RawGameEvent{ItemMessages::UpdateUiItem(at.Panel, {item}, false, false).front()});
        return Store.Find(erid);
    }

    /// Whether a request that begins so has gone out since the last look.
    bool Asked(std::string_view request) { return Server.TakeSent().find(request) != std::string::npos; }

    // The link must be declared first: the store and the modules are built from it, and members
    // are destroyed in reverse order.
    TestData::ModuleLink Server;
    Economy::ZelkEcoItems& Store = Economy::ZelkEcoItems::For(Server.Link);
    ZelkJiLian Cimelia{Server.Link};
    ZelkQianKun Bag{Server.Link};
    ZelkXingHun Souls{Server.Link};
    std::string Why;
};

TEST_F(SoulModules, TheFurnaceSaysWhyItTakesNoCimelia)
{
    Server.Say(13818, {4, 3});
    Lay(1, 490001, {46, 0, 0});
    // The rows fail in turn on kind, level, lock and occupied slot. Kind 495000 is allowed at
    // level 20, so the last two rows get as far as the slot.
    const std::tuple<uint32_t, int32_t, int32_t, const char*> cases[] = {{150001, 30, 1, "ruh kabı değil (hire bloğu yok)"},
                                                                         {490001, 29, 1, "seviye 29 bu biçimi kullanamaz"},
                                                                         {493000, 90, 1, "seviye 90 bu biçimi kullanamaz"},
                                                                         {495000, 20, 3, "yuva 3 kilitli (açık 3)"},
                                                                         {495000, 20, 0, "yuva 0 dolu"}};
    for (const auto& [kind, level, slot, reason] : cases) {
        Store.Level = level;
        EXPECT_FALSE(Taken(Cimelia.Place(Lay(2, kind, {1, 0, 0}), slot), Why));
        EXPECT_EQ(Why, reason);
    }
    Server.Say(13860, {0, 0, 1}, Hex("00 20 00*6"));
    EXPECT_FALSE(Taken(Cimelia.Place(Store.Find(2)), Why));
    EXPECT_EQ(Why, "özel bayrak 11 yok (görev 20252)");
    EXPECT_EQ(Server.TakeSent(), "");
}

TEST_F(SoulModules, OnlyTheServerRejectsAPlacedCimelia)
{
    std::vector<int32_t> rejected;
    const auto listening =
        Cimelia.PlaceRejected.Subscribe([&](const Items::ItemPtr&, int32_t slot) { rejected.push_back(slot); });
    ASSERT_TRUE(Taken(Cimelia.Place(Lay(7, 490001, {1, 0, 0}), 1), Why));
    ASSERT_TRUE(Taken(Cimelia.TakeOut(Store.Find(7)), Why));
    ASSERT_TRUE(Taken(Cimelia.Place(Store.Find(7), 2), Why));
    // The update puts the item into panel 23 instead of the furnace, which rejects the placing in
    // slot 2. Taking it out of slot 1 was the player's own doing and is not reported.
    Lay(7, 490001, {23, 0, 0});
    EXPECT_EQ(rejected, std::vector{2});
    Cimelia.Tick(Server.Link.Now() + 100);
    EXPECT_FALSE(Asked("4557 {15"));
}

TEST_F(SoulModules, ARollWaitsForTheLivingAndIsTriedAgainWhenRefused)
{
    const auto rollsAfter = [&](double seconds) {
        Base::Clock::Skip(seconds);
        Cimelia.Tick(Server.Link.Now());
        return Asked("4557 {15, 0, 65535}");
    };
    bool dead = true;
    Cimelia.Dead = [&] { return dead; };
    rollsAfter(0);
    EXPECT_TRUE(Taken(Cimelia.Place(Lay(7, 490001, {1, 0, 0})), Why)) << Why;    // half a minute
    // The hundred seconds spent dead do not count. Afterwards 25 seconds are too few, and 25 + 6 =
    // 31 exceed the thirty that are needed.
    EXPECT_FALSE(rollsAfter(100));
    dead = false;
    EXPECT_FALSE(rollsAfter(25));
    EXPECT_TRUE(rollsAfter(6));
    EXPECT_TRUE(Cimelia.RollSent(7));

    // A refusal clears the sent mark and starts a short wait: nothing goes out after 1 second, a
    // new request does by the eleventh.
    Server.Say(13790, {15, 0, 9});
    EXPECT_FALSE(Cimelia.RollSent(7));
    EXPECT_FALSE(rollsAfter(1));
    EXPECT_TRUE(rollsAfter(10));
    EXPECT_FALSE(rollsAfter(15)) << "this one is lost, and is waited for longer";
    EXPECT_TRUE(rollsAfter(6));
    Server.Say(13790, {15, 1, 0}, Hex("07 00 00 00"));
    EXPECT_FALSE(rollsAfter(1000));
}

TEST_F(SoulModules, ARefiningAndAStarChangeThePiece)
{
    // The reference points into the block that the store keeps for item 7, so it shows later
    // changes as long as the handlers alter that block in place.
    const auto& pet = *Lay(7, 490001, {31, 0, 0})->Raw->Hire;
    // After the erid come the successes 2, the total 9 and the match count 4, then 16-bit values
    // of which the second is 3.
    const std::string result = Hex("07 00 00 00 | 02 00 00 00 | 09 00 00 00 | 04 00 00 00 | 01 00 03 00 00*12");
    Server.Say(13790, {21, 1, 0}, result);
    Server.Say(13790, {9, 1, 0}, result);
    Server.Say(13790, {9, 0, 105}, result);
    EXPECT_EQ(std::tuple(pet.ComposeSucNumb, pet.ComposeTotalNumb, pet.PiPeiNum, pet.EfMatchNum[1]), std::tuple(2, 9, 4, 3));
    EXPECT_EQ(Cimelia.HunQiUpLevelNum, 1);
    // The message carries nothing but the erid, so the star is added and the counters are cleared
    // on this side.
    Server.Say(13790, {29, 1, 0}, Hex("07 00 00 00"));
    EXPECT_EQ(std::tuple(pet.StarLevel, pet.ComposeSucNumb, pet.EfMatchNum[1]), std::tuple(1, 0, 0));

    const std::array<int32_t, 4> texts[] = {{9, 0, 105, 3297}, {9, 0, 200, 3786}, {15, 0, 9, 3273}, {40, 0, 3, 0}, {15, 1, 0, 0}};
    for (const auto& [op, success, error, text] : texts)
        EXPECT_EQ(ZelkJiLian::ReturnText(op, success, error).TextId, uint32_t(text)) << op << " " << error;
}

TEST_F(SoulModules, ThePetBagGroupsItsEffectsAndRollsOnceForABatch)
{
    // After three bytes comes 99 8D 07 00, which is kind 495001. Effects 11 and 13 both carry a 3
    // and are brought together at the front; 10 with its 7 and 12 with its 5 follow. The row of FF
    // bytes becomes id -1 and stays last.
    Server.Say(13790, {39},
               Hex("00 02 01 | 99 8D 07 00") + Hex("10 00 0A 00 00 00 07 00 00 00 00 00 80 3F")
                   + Hex("11 00 0B 00 00 00 03 00 00 00 00*4") + Hex("12 00 0C 00 00 00 05 00 00 00 00*4")
                   + Hex("13 00 0D 00 00 00 03 00 00 00 00*4") + Hex("00 00 FF*8 00*4"));
    EXPECT_EQ(Bag.CopyExcelId, 495001u);
    EXPECT_EQ(Bag.CopyRows, (std::array<ZelkQianKun::Row, 5>{{{11, 0}, {13, 0}, {10, 1}, {12, 0}, {-1, 0}}}));

    Lay(7, 495001, {55, 0, 0});
    Lay(8, 495001, {55, 1, 0});
    Bag.SendHatchBegin();
    Server.TakeSent();
    // Both clocks run out in the same tick, which must give one request for the two. The count is
    // read before Asked, because Asked empties the sent list.
    Bag.Tick(Server.Link.Now() + 16);
    EXPECT_EQ(Server.Sent.size(), 1u);
    EXPECT_TRUE(Asked("4557 {15, 1, 65535}"));
    EXPECT_TRUE(Bag.ClockEnded(7) && Bag.ClockEnded(8));
}

TEST_F(SoulModules, ClosingDestroysThePetBagOnlyAfterTwoFreshEmptyAnswers)
{
    Server.Say(13790, {42, 0xFFFF, 4});
    // Destroying needs count 0, flag 1 and no data. The other rows fail by a counted item, by
    // bytes after a zero count, or by a flag of 0.
    const struct {
        uint16_t Count, Flags;
        const char* Data;
        bool Destroys;
    } answers[] = {{0, 1, "", true}, {1, 1, "00 01", false}, {0, 1, "00 01", false}, {0, 0, "", false}};
    for (const auto& answer : answers) {
        // The panels are asked for here and again by the closing, so the first answer for panel 55
        // belongs to the older request and must not count.
        Bag.RequestPanels();
        ASSERT_TRUE(Bag.BeginClose());
        for (const uint16_t panel : {uint16_t(55), uint16_t(56), uint16_t(56)})
            Server.Say(13324, {panel, 0, 1});
        EXPECT_FALSE(Asked("4557 {41")) << "the hatch panel has only answered the earlier request";
        Server.Say(13324, {55, answer.Count, answer.Flags}, Hex(answer.Data));
        EXPECT_EQ(Asked("4557 {41"), answer.Destroys) << answer.Count << " " << answer.Data;
    }
}

// The price grows by 8% with each thirty auguries, and the growth compounds: 30000 becomes 32400
// at 30, and 100000 x 1.08 x 1.08 gives 116640 at 60. At 900 the limit of five times holds it at
// 4000000. Sky 5 is out of range and costs 0.
TEST_F(SoulModules, TheAugurysPriceRisesByStepsToFiveTimes)
{
    const std::array<int32_t, 3> cases[] = {{0, 29, 30000}, {0, 30, 32400}, {1, 60, 116640}, {4, 900, 4000000}, {5, 0, 0}};
    for (const auto& [sky, count, price] : cases)
        EXPECT_EQ(ZelkXingHun::Cost(sky, count), price) << sky << " " << count;
}

// Both messages are 13273 with a 2 in front: twelve bytes are a sale, four bytes are a score for
// sky 2. The sale must therefore leave the level at -1.
TEST_F(SoulModules, ASaleIsToldFromTheThirdSkyByItsSize)
{
    Server.Say(13273, {2}, Hex("03 00 00 00 01 00 00 00 20 4E 00 00"));
    EXPECT_EQ(Souls.Sales.at(0).Money, 20000);
    EXPECT_EQ(Souls.AuguryLevel, -1);
    Server.Say(13273, {2}, Hex("09 00 00 00"));
    EXPECT_EQ(std::pair(Souls.AuguryLevel, Souls.Score), std::pair(2, 9));
    EXPECT_FALSE(Taken(Souls.AuguryOnce(3), Why));
    EXPECT_TRUE(Taken(Souls.AuguryOnce(2), Why)) << "the money is not known";
    Store.BoundMoney = 249'999;
    EXPECT_FALSE(Taken(Souls.AuguryOnce(2), Why));
    EXPECT_EQ(Why, "para yetmiyor (249999 < 250000)");
}

TEST_F(SoulModules, APageTakesOneSoulOfAKindOnItsOpenPlaces)
{
    Lay(1, 800210, {88, 0, 1});
    const std::tuple<uint8_t, Items::ZelkCell, const char*> cases[] = {
        {1, {1, 0, 2}, "beyaz ruh haritaya konamaz"},
        {2, {1, 0, 0}, "yuva (0,0) kapalı"},
        {2, {7, 0, 0}, "yuva (0,0) kapalı (sayfa 7: XingPanPos_6)"},
        {2, {1, 0, 2}, "sayfada aynı tür ruh var"}};
    for (const auto& [colour, to, reason] : cases) {
        EXPECT_FALSE(Taken(Souls.PutOnPage(Lay(2, 800240, {95, 0, 0}, colour), to.Panel, to.X, to.Y), Why));
        EXPECT_EQ(Why, reason);
    }

    // The souls go to cells (1,0), (2,0), (0,1) and (1,1). The set is looked up before a soul is
    // laid, so -1 is expected with zero to three of them; the fifth, at (0,0), completes it.
    for (uint32_t kind = 1; kind < 5; kind++) {
        EXPECT_EQ(Souls.PageSetRow(2), -1);
        Lay(10 + kind, 800212 + 4000 * kind, {89, int32_t(kind % 3), int32_t(kind / 3)});
    }
    Lay(10, 800211, {89, 0, 0});
    EXPECT_EQ(Souls.PageSetRow(2), 9) << "page 2, level 2";
}

TEST(TreasureGuide, RunsASecondTimeAndEndsWithoutItsItem)
{
    Items::ZelkFaBaoGuide guide;
    // The second run shows that leaving the world clears the progress, as the same calls must lead
    // to the same tip again.
    for (int run = 0; run < 2; run++) {
        guide.Start(guide.KindWakeUp, 490001);
        guide.HatchPlaced();
        guide.HatchPlaced();
        guide.MainDrawn();
        guide.HatchSlotDrawn(0, true);
        guide.HatchSlotDrawn(0, true);
        guide.HatchDrawn();
        EXPECT_EQ(guide.Tip, Items::ZelkFaBaoTip::WakePutBack) << run;
        guide.LeaveWorld();
    }
    guide.Start(guide.KindUpdate, 490001);
    guide.BagTip(guide.KindUpdate, false, 0);
    guide.BagDrawn(10);
    EXPECT_EQ(guide.UpdateStep, 0);
}

}
