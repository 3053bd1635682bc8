/*
 * Drives the modules for soul stones, curses, compounding, production and repair over a simulated
 * server link, and checks what they refuse, send, announce and record. Items and answers reach a
 * module as fed messages, its requests are read back from the link as text, and reasons for a
 * refusal land in Why. The client data root and the system switches are static and outlive a test,
 * so the fixture sets the root up front and clears both afterwards. Waiting is simulated by
 * skipping the clock and then ticking the module.
 */
#include "Base/Clock.h"
#include "Features/Forge/ZelkCurse.h"
#include "Features/Forge/ZelkGemCompose.h"
#include "Features/Forge/ZelkNpcCompound.h"
#include "Features/Forge/ZelkPharmacy.h"
#include "Features/Forge/ZelkRepair.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Items/MaterialComposeTable.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Items/RepairMessages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using Compound = Craft::ZelkNpcCompound;
using Craft::ZelkPharmacy;
using Curse::ZelkCurse;
using GemCompose::ZelkGemCompose;
using TestData::Hex;

namespace {

constexpr uint32_t Stone = 582540, Hat = 290017, Water = ZelkCurse::WaterId, NoId = Compound::NoId;

class Crafts : public testing::Test {
protected:
    Crafts()
    {
        Game::ZelkClientData::Root = TestData::SampleClient();
        Game::ZelkTexts::Init(TestData::SampleClient());
        Server.EnterWorld();
        // Drops what entering the world has sent, so that a later TakeSent shows just what the
        // test itself caused.
        Server.TakeSent();
    }
    ~Crafts() override
    {
        Game::ZelkClientData::Root.clear();
        // The production test turns MaterialCompose off in this static state; left there, it would
        // make a later test of the same process fail.
        Game::ZelkSystemSwitcher::Live.clear();
    }

    void Say(const SPackMessage& m) { Server.Link.Feed(Net::RawGameEvent{m}); }
    static std::string Told() { return UI::ZelkUiNotify::Recent().back().TextKey; }

    Items::ItemPtr Lay(uint8_t panel, uint8_t x, uint32_t kind, int32_t count = 1, uint8_t curse = 0)
    {
        ItemWholeInfo item;
        // The id follows from the cell: panel 75, x 0 gives 7500. Laying into the same cell again
        // therefore updates the same item instead of adding a second one, which the curse test
        // relies on.
        item.Erid = panel * 100u + x;
        item.ExcelId = kind;
        item.Panel = panel;
        item.X = x;
        item.Count = count;
        item.CurseLevel = curse;
        Say(ItemMessages::UpdateUiItem(panel, {item}, false, false).front());
        return Store.Find(item.Erid);
    }

    // The clock moves before the tick, so a wait that runs out within these seconds is already
    // handled when the call returns.
    void Pass(Systems::ZelkModule& module, double seconds)
    {
        Base::Clock::Skip(seconds);
        module.Tick(Server.Link.Now());
    }

    TestData::ModuleLink Server;
    // Must stay below Server: members are initialised in the order of declaration, and this one is
    // looked up through Server's link.
    Economy::ZelkEcoItems& Store = Economy::ZelkEcoItems::For(Server.Link);
    // Taken writes the reason of a refusal here and leaves it empty after a success, as the cases
    // of the recipe order show.
    std::string Why;
};

TEST_F(Crafts, AnAdditiveRaisesTheChanceOfSoulStones)
{
    Ztl::ZelkCrystalParams params;
    params.Rows = {{.Material0 = 1, .Material1 = 1, .Material2 = 1, .StoneGroup = 7, .Rate = 300'000, .Product = 2, .Money = 50},
                   {.Material0 = 2, .Material1 = 2, .Material2 = 2, .StoneGroup = 8, .Rate = 100'000, .Product = 3}};
    // Rates are millionths. Group 7 adds its additive to the row: 300'000 + 500'000 gives 0.8, and
    // 300'000 + 900'000 gives 1.2, which isn't capped at 1. Group 8 starts with 1 instead of 0, so
    // its row stays at 100'000, or 0.1.
    params.Groups = {{7, {0, {{90, 500'000}, {91, 900'000}}}}, {8, {1, {{90, 500'000}}}}};
    const struct {
        GemCompose::CellIds cells;
        float chance;
        const char* word;
        int64_t cost;
    } cases[] = {{{1, 1, 1, -1, -1}, 0.3f, "860_2512", 50},
                 {{1, 1, 1, 90, -1}, 0.8f, "861_2513", 50},
                 {{1, 1, 1, 91, -1}, 1.2f, "791_2443", 50},
                 {{2, 2, 2, 90, -1}, 0.1f, "853_2505", 0}};    // that group's additives do something else
    for (const auto& c : cases) {
        const auto preview = ZelkGemCompose::PreviewOf(c.cells, params);
        EXPECT_FLOAT_EQ(preview.Chance, c.chance) << preview.ToString();
        EXPECT_EQ(preview.RateText, Game::ZelkTexts::ByKey(std::string("MISC_CHENGXU_XIESI_") + c.word)) << preview.ToString();
        EXPECT_EQ(preview.Cost, c.cost);
        EXPECT_FALSE(preview.Block);
    }
    // Blocked in turn for a missing third material, for materials that fit no row together, and
    // for an additive that group 7 doesn't list.
    for (const GemCompose::CellIds& cells : {GemCompose::CellIds{1, 1, -1, 90, -1}, {1, 1, 2, -1, -1}, {1, 1, 1, 92, -1}})
        EXPECT_EQ(ZelkGemCompose::PreviewOf(cells, params).Block, Game::ZelkTexts::Get(73805));
}

TEST_F(Crafts, EachCellOfTheSoulMasterTakesOnlyWhatBelongsThere)
{
    ZelkGemCompose gems(Server.Link);
    const auto stone = Lay(1, 0, Stone), helm = Lay(1, 1, Hat);
    const auto refusal = [&](const Items::ItemPtr& item, int32_t cell) {
        return Taken(gems.Put(item, cell), Why) ? "taken" : Why;
    };
    EXPECT_EQ(refusal(stone, 4), "bu hücreye eşya konamaz");
    EXPECT_EQ(refusal(helm, 0), "290017 ruh taşı değil");
    EXPECT_EQ(refusal(helm, 3), "önce ruh taşı koy");
    // With a stone on the panel the hat's refusal changes from the missing stone to the hat
    // itself, so the check for a stone comes first.
    Lay(83, 1, Stone);
    EXPECT_EQ(refusal(helm, 3), "bu eşya konamaz");
    EXPECT_EQ(refusal(stone, 1), "(83,1) dolu");
    EXPECT_FALSE(Taken(gems.Compose(), Why));
    EXPECT_EQ(gems.RollTexts.size(), 5u);
    EXPECT_EQ(Server.TakeSent(), "");
}

TEST_F(Crafts, AnAnswerAboutSoulStonesNamesTheCellsOfItsRequest)
{
    ZelkGemCompose gems(Server.Link);
    Lay(83, 0, Stone);
    Server.Say(13372, {2, 7}, Hex("01000000"));    // of something else
    // With true the request goes out although just cell 0 is filled; without it, the test above
    // has a single stone refused.
    EXPECT_TRUE(Taken(gems.Compose(true), Why)) << Why;
    EXPECT_EQ(Server.TakeSent(), "4773 {65535, 65535, 65535}");
    Lay(83, 1, Stone);
    Pass(gems, 11);
    Server.Say(13372, {2, 7}, Hex("02000000"));
    Server.Say(13229, {2});
    // The stone laid into cell 1 after the request isn't listed: the cells are those of the moment
    // of sending, and they outlast the 11 seconds without an answer.
    EXPECT_EQ(gems.LastResult.value().CellsBefore, (GemCompose::CellIds{Stone, -1, -1, -1, -1}));
    EXPECT_EQ(gems.LastResult->GotExcelId, -1);
    EXPECT_EQ(Told(), "91964:I.MUCEVHER.SENTEZ");
}

TEST_F(Crafts, ACurseIsFollowedFromTheSecondSightOfItsItem)
{
    ZelkCurse curse(Server.Link);
    std::string changes;
    // Declared after the string it writes to, so the subscription is destroyed first.
    const auto heard = curse.CurseChanged.Subscribe(
        [&](const Items::ItemPtr&, int32_t before, int32_t now) { changes += Base::Format("{0}>{1} ", before, now); });
    EXPECT_FALSE(ZelkCurse::TooltipLine(Lay(1, 0, Hat)));
    EXPECT_EQ(ZelkCurse::TooltipLine(Lay(75, 0, Hat, 1, 3)).value().Source(), "<color=#FF0000>Lanet Seviyesi: 3</color>");
    EXPECT_FALSE(Taken(curse.Undo(), Why));
    EXPECT_EQ(Why, "eşya ve kutsal su gerekli");

    Lay(75, 1, Water);
    EXPECT_FALSE(Taken(curse.AutoPut(Lay(1, 1, Water, 5)), Why));
    EXPECT_EQ(Why, "(75,1) dolu");
    EXPECT_TRUE(Taken(curse.Undo(), Why));
    // The second sight of item 7500. The first, with level 3, raised no event because there was
    // nothing to compare it with; now 3 becomes 2.
    Lay(75, 0, Hat, 1, 2);
    // FF*4 stands for four bytes of FF, which read as -1 and appear as such in the result's text.
    Server.Say(13202, {1}, Hex("FF*4"));
    EXPECT_EQ(curse.LastResult.value().ToString(), "13202 {1} + -1: lanet 3 → 2 (ERID 7500) [istemci hata sesi 321]");
    EXPECT_EQ(changes, "3>2 ");
    curse.Close();
    EXPECT_EQ(Server.TakeSent(),
              "4743 {65535, 65535, 65535}\n4553 {17, 65535, 65535}\n4273 {65535, 65535, 65535}\n4215 {75, 0, 65535}");

    // The three points fit 1 - level / 10 held between 0 and 1: level 4 leaves 0.6, while -2 and
    // 12 run into the limits.
    for (const auto& [level, left] : {std::pair{-2, 1.0f}, {4, 0.6f}, {12, 0.0f}})
        EXPECT_FLOAT_EQ(ZelkCurse::Factor(level), left) << level;
}

TEST_F(Crafts, APageOfRecipesEndsAtAGapOrWhenItIsFull)
{
    // Sixty rows of one group are more than a page takes; it stops at 48.
    Compound::Table rows(60, {1, 10, {.ProductId = 5}});
    for (const uint32_t product : {6u, 7u, NoId, 8u})
        rows.push_back({2, 20 + product, {.ProductId = product}});
    Compound::Page page;
    // Group 2 takes its title from its first row, 20 + 6 = 26, and ends at the NoId row, so
    // product 8 behind it is left out. The page is reused, which shows that FillPage drops the
    // items and title of the previous group.
    for (const auto& [group, title, count] : {std::tuple{1u, 10u, 48u}, {2u, 26u, 2u}, {3u, NoId, 0u}}) {
        Compound::FillPage(page, group, rows);
        EXPECT_EQ(page.TitleId, title) << group;
        EXPECT_EQ(page.Items.size(), count) << group;
    }
}

TEST_F(Crafts, AnOrderOfRecipesNeedsItsMaterialsAndItsWholePrice)
{
    Compound compound(Server.Link);
    // Nineteen bytes, one fewer than the two messages that follow, which hold five 32-bit numbers.
    Server.Say(13281, {}, Hex("87000000 FF*15"));
    Server.Say(13281, {}, Hex("01000000 FF*16"));
    EXPECT_FALSE(compound.IsOpen());
    EXPECT_EQ(Server.TakeSent(), "4801 {1, 65535, 65535}");

    // The number 0x87 now stands in the second of the five places, and the page with index 1
    // opens.
    Server.Say(13281, {}, Hex("FF*4 87000000 FF*12"));
    ASSERT_EQ(compound.CurrentPage, 1);
    Compound::Item& recipe = compound.Pages[1].Items.at(0);
    recipe = {.Row = 9, .ProductId = 70001, .StuffIds = {1, 2, NoId, NoId, NoId}, .StuffCounts = {3, 1}};
    compound.Bag1Pieces = [](uint32_t id) { return id == 1 ? 200 : 48; };
    compound.Choose(0);
    // One piece takes 3 of stuff 1 and 1 of stuff 2. For 49 pieces the 200 of stuff 1 suffice
    // (147), but 49 of stuff 2 exceed the 48 in the bag. Two pieces at 3 gold cost 2 * 3 * 10'000
    // = 60'000, and exactly that much is enough. Money of -1 doesn't block the order.
    const struct {
        int32_t count, gold;
        int64_t money;
        const char* refusal;
    } cases[] = {{49, 0, 0, "malzeme yetmiyor"},
                 {2, 3, 59'999, "para yetmiyor"},
                 {48, 8948, 100'000, "para yetmiyor"},    // 72,704 in 32 bits
                 {2, 3, (int64_t(1) << 32) + 1, ""},
                 {2, 3, -1, ""},
                 {2, 3, 60'000, ""}};
    for (const auto& c : cases) {
        recipe.Money = c.gold;
        compound.SetCount(c.count);
        compound.SysAvMoney = [&c] { return c.money; };
        EXPECT_EQ(Taken(compound.Compose(), Why), !*c.refusal) << c.money;
        EXPECT_EQ(Why, c.refusal);
    }
    ASSERT_EQ(Server.Sent.size(), 3u);
    const Net::CmdRaw& order = *Server.Sent.back().As<Net::CmdRaw>();
    // The data starts with product 70001, 0x11171 with its low byte first, followed by row 9; the
    // count of 2 travels in P2.
    EXPECT_EQ(std::tuple(order.Cmd, order.P1, order.P2, order.Data), std::tuple(4801, 0, 2, Hex("71110100 09000000 01000000")));
}

TEST_F(Crafts, ProductionWaitsForItsAnswerAndFollowsTheServersSwitch)
{
    ZelkPharmacy pharmacy(Server.Link);
    const Craft::Recipe recipe{.ProductId = 70001, .ProductType = 21, .PlayerLevelRequire = 10};
    const auto refusal = [&](int32_t level = 10) { return Taken(pharmacy.Compose(&recipe, level), Why) ? "" : Why; };
    EXPECT_NE(refusal(), "");
    // A full value has five bytes: one for the type and four for the level, here 1 and 3.
    for (const char* value : {"00 010000", "01 03000000"})    // the first is too short
        Server.Link.Feed(Net::PropUpdateEvent{.Crid = Server.SelfCrid, .Props = {{.Id = 170, .Raw = Hex(value)}}});
    // Another character's property, which must not overwrite the player's own type and level.
    Server.Link.Feed(Net::PropUpdateEvent{.Crid = 2, .Props = {{.Id = 170, .Raw = Hex("00 09000000")}}});
    EXPECT_EQ(std::pair(int(pharmacy.ProType), pharmacy.Level), std::pair(1, 3));
    EXPECT_EQ(pharmacy.Catalog().size(), 4u);

    EXPECT_EQ(refusal(9), "seviye 10 gerekli");
    EXPECT_EQ(refusal(), "");
    EXPECT_EQ(refusal(), "önceki üretim sürüyor");
    // Three calls but one message, since the first two reasons for refusal hold it back. Product
    // 70001 is split into 16-bit halves: 4465 + 1 * 65536.
    EXPECT_EQ(Server.TakeSent(), "4690 {21, 4465, 1}");
    Pass(pharmacy, 5.1);
    EXPECT_FALSE(pharmacy.Busy());
    EXPECT_EQ(refusal(), "");
    // One request is waiting for these three answers, yet the player is told of the later two as
    // well.
    for (const auto& [success, code, text] : {std::tuple{0, 5, "9466"}, {0, 9, "9463"}, {1, 0, "9457"}}) {
        Server.Say(13846, {uint16_t(success), uint16_t(code)});
        EXPECT_EQ(Told(), std::string(text) + ":I.URETIM.SONUC");
    }
    Game::ZelkSystemSwitcher::SetLive("MaterialCompose", false);
    EXPECT_EQ(refusal(), ZelkPharmacy::Text("LABEL_CHENGXUSHENQING_0202_006", "?"));
}

TEST_F(Crafts, WithoutTheirTablesThereAreNoRecipes)
{
    // A folder without the tables. Earlier tests may have loaded them in this process, so the
    // result also shows that they follow the root.
    Game::ZelkClientData::Root = TestData::SampleClient() / "map";
    EXPECT_EQ(Compound::TableRows(), 0);
    EXPECT_EQ(ZelkPharmacy::Table().Count(), 0);
    EXPECT_TRUE(ZelkPharmacy::Source().starts_with("okuma hatası: "));
}

TEST_F(Crafts, AnAnswerBelongsToTheRepairThatWaits)
{
    using Kind = Repair::ZelkRepairKind;
    Repair::ZelkRepair repair(Server.Link);
    std::vector<std::pair<Kind, std::optional<int32_t>>> results;
    const auto heard = repair.RepairDone.Subscribe([&](const auto& result) { results.emplace_back(result.Kind, result.Code); });
    repair.SetTrade(0, 1);
    ASSERT_TRUE(Taken(repair.RepairBody(), Why));
    EXPECT_FALSE(Taken(repair.RepairAll(), Why));
    Pass(repair, 3.1);
    ASSERT_TRUE(Taken(repair.RepairAll(), Why));
    // 65529 is -7 as a signed 16-bit number and answers the waiting RepairAll. After that nothing
    // waits: 0 is still reported as a body repair, 5 as unsolicited. The first result, without a
    // code, is the RepairBody that ran out of time.
    for (const uint16_t code : {65529, 0, 5})
        Server.Say(13564, {code});
    EXPECT_EQ(results, (decltype(results){{Kind::Body, {}}, {Kind::All, -7}, {Kind::Body, 0}, {Kind::Unsolicited, 5}}));
}

TEST_F(Crafts, AWornItemIsMentionedTwiceTenSecondsApart)
{
    Repair::ZelkRepair repair(Server.Link);
    Lay(1, 0, Hat);
    // An empty wear lets time pass without a message. The tip comes at 590 but not at 650, is
    // repeated once after 9 + 2 seconds, and then rests until the wear changes again.
    const auto tipsAfter = [&](std::optional<int32_t> wear, double seconds) {
        if (wear)
            Say(RepairMessages::UpdateItemWear(1, 0, 0, Server.SelfCrid, Hat, *wear, 0));
        Pass(repair, seconds);
        return repair.WearTipsShown;
    };
    EXPECT_EQ(tipsAfter(650, 0), 0);
    EXPECT_EQ(tipsAfter(590, 0), 1);
    EXPECT_EQ(tipsAfter({}, 9), 1);
    EXPECT_EQ(tipsAfter({}, 2), 2);
    EXPECT_EQ(tipsAfter({}, 11), 2);
    EXPECT_EQ(tipsAfter(500, 0), 3);
}

}
