/*
 * Exercises refining, dismantling, compounding, cards, crystals, identification and success
 * boosts, first as plain rules on loaded tables and then as modules on a simulated link. A test
 * lays items by feeding messages, makes a request through Outcome, and compares the message sent
 * or the notice shown. Several modules read the same item store, and the client root, the
 * confirmation callback and the boost clock are static, so whatever a test changes there has to be
 * put back. Results that depend on several messages are completed by later messages or by a tick
 * after a time limit.
 */
#include "Base/Clock.h"
#include "Base/Files.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Forge/ZelkRepair.h"
#include "Features/Forge/ZelkSuccessBoost.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Forge/ZelkZtlCrystal.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkSystemSwitcher.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Items/ForgeMessages.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Ztl;
using namespace Zelk::Protocol::Game;
using namespace Zelk::Protocol::Game::EquipStoveMessages;
using ArchiveExtensions::Pack;

namespace {

constexpr uint32_t Helm = 290017, Ring = 310201, Crystal = 423128, SealStone = 424739, Card = 582000;

/// A client data folder that holds only these formulas.
struct Formulas {
    // The text becomes the formula file of a folder that this object owns, so the object has to
    // live for as long as its Root() is loaded from.
    explicit Formulas(std::string_view text) { Base::Files::Write(Folder.At() / "erdata/FormulaParameter.cfg", text); }
    std::string Root() const { return Folder.At().string(); }
    Base::Files::TemporaryFolder Folder;
};

class Forge : public testing::Test {
protected:
    Forge()
    {
        Game::ZelkClientData::Root = TestData::SampleClient();
        Game::ZelkTexts::Init(TestData::SampleClient());
        Server.EnterWorld();
        Server.TakeSent();
    }
    ~Forge() override
    {
        Game::ZelkClientData::Root.clear();
        // Tests store lambdas here that refer to their local variables; one left behind would be
        // called with dangling references.
        ZelkZtl::AskConfirm = {};
    }

    void Say(const SPackMessage& m) { Server.Link.Feed(Net::RawGameEvent{m}); }
    // Sets the store directly, without a message. Until this is called the amount counts as
    // unknown, which doesn't block refining.
    void Money(uint32_t amount) { Store.BoundMoney = amount; }

    ItemPtr Lay(uint8_t panel, uint8_t x, uint32_t kind, const std::function<void(ItemWholeInfo&)>& change = {})
    {
        ItemWholeInfo item;
        item.Erid = panel * 100u + x;
        item.ExcelId = kind;
        item.Panel = panel;
        item.X = x;
        item.MatchingLevel = 3;
        // Runs after the defaults, so a test can override even the id: with Erid = 7 the same cell
        // receives a different item. The lookup below uses the changed id.
        if (change)
            change(item);
        Say(ItemMessages::UpdateUiItem(panel, {item}, false, false).front());
        return Store.Find(item.Erid);
    }

    void LayRing(int32_t holes, uint32_t card = 0)
    {
        Lay(65, 0, Ring, [&](ItemWholeInfo& ring) {
            ring.CardHoleCount = holes;
            if (card == 0)
                return;
            // The gem is added first, and its hole number 1 is then copied to the ring's first
            // hole and to the gem count. These must agree for the card to count as set into hole
            // 1.
            ring.GemNumber = ring.CardHoleIndex[0] = ring.Gems.emplace_back().HoleIndex = 1;
            ring.Gems[0].ExcelId = card;
        });
    }

    /// What comes of a request: its message, else the key of the player's notice, else nothing.
    std::string Outcome(const std::function<Base::Refusal()>& request)
    {
        std::string told;
        // Listens just for the duration of this call, so notices of other steps don't get into the
        // answer.
        const auto listening = UI::ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told = notice.TextKey; });
        // Clears messages of earlier steps, so that what is taken after the request belongs to it.
        Server.TakeSent();
        UI::ZelkNotice::Tell("test", request());
        std::string sent = Server.TakeSent();
        // A sent message takes precedence over a notice; an empty result means that neither came,
        // as when a confirmation is being asked for.
        return sent.empty() ? told : sent;
    }

    // Server comes first because the members below are built from its link, and it is destroyed
    // after them. They are also built before the constructor's body sets the client root.
    TestData::ModuleLink Server;
    Economy::ZelkEcoItems& Store = Economy::ZelkEcoItems::For(Server.Link);
    ZelkZtl Anvil{Server.Link};
    ZelkZtlCard Cards{Server.Link};
    ZelkZtlCrystal Crystals{Server.Link};
};

TEST_F(Forge, QuickClicksLayACrystalIntoEachSlot)
{
    const ItemPtr crystals = Lay(1, 0, Crystal, [](ItemWholeInfo& item) { item.Count = 9; });
    const auto put = [&] {    // the cell that a piece is split off into
        const std::string sent = Outcome([&] { return Anvil.PutRefineGem(crystals); });
        // Skips "} " and 32 hex digits, the first four 32-bit numbers, and takes the low digit of
        // the next byte. That works for cells 0 to 9. A text under 56 characters has no such
        // number and gives 0.
        return sent.size() < 56 ? 0 : sent.at(sent.find("} ") + 2 + 2 * 4 * 4 + 1) - '0';
    };
    // The three slots are handed out in turn although none is filled yet, so quick clicks don't
    // aim at the same one. The fourth click finds no slot left.
    for (const int32_t cell : {1, 2, 3, 0})    // no piece has come yet
        EXPECT_EQ(put(), cell);
    // After this time an unanswered slot is free again, and the count restarts at 1.
    Base::Clock::Skip(1.1);
    EXPECT_EQ(put(), 1) << "the server has refused it";
}

TEST(ForgeRules, GiveTheFiguresWorkedOutByHand)
{
    const auto rules = ZelkZtlParams::Load(TestData::SampleClient());
    EXPECT_NEAR(rules.UpdateChance(11, 0), 0.5439f, 0.0001f);    // (11 / 12) ^ 7
    EXPECT_EQ(rules.UpdateChance(9, 0), 0);                      // 0.13 is hopeless
    // The chance may exceed 1; UpdateChance doesn't cap it.
    EXPECT_GT(rules.UpdateChance(30, 1), 1);
    for (const auto& [base, level, value] :
         {std::tuple(100, 1, 116), {100, 6, 231}, {100, 14, 794}, {100, 16, 1171}, {-10, 3, -26}})
        EXPECT_EQ(rules.RefineValue(float(base), false, level), float(value)) << level;
    EXPECT_NEAR(rules.RefineValue(1.05f, true, 3), 1.0659856f, 1e-6f);
    EXPECT_EQ(rules.UpdateCost(28, Helm, 2), 30);
    EXPECT_EQ(rules.UpdateCost(29, Helm, 2), 120);
    EXPECT_EQ(rules.UpdateCost(1, Helm, 30), 0);
    EXPECT_EQ(rules.CompoundCost(20, 3), 140);    // 139 in double precision
    EXPECT_EQ(rules.CompoundCost(20, 6), 600);
    // No price is something else than a price of zero, which UpdateCost gives above.
    EXPECT_EQ(rules.CompoundCost(60, 3), std::nullopt);
    EXPECT_EQ(rules.NoticeTextId(15), 68201);

    const auto cards = ZelkCardParams::Load(TestData::SampleClient());
    EXPECT_EQ(cards.Row(582009)->Cost(), 52500);
    EXPECT_EQ(cards.Row(582003)->Cost(), 3500);    // 3499 in double precision
    EXPECT_EQ(cards.AccountEffect(26, 2), 32);
    EXPECT_EQ(cards.BlessingCost(-2), 22);
    // The boost is a share of the rate, not an addition: 40 * 1.10 = 44. 95 * 1.10 = 104.5 is held
    // at 100.
    EXPECT_EQ(ZelkSuccessBoost::Apply(10, 40), 44);
    EXPECT_EQ(ZelkSuccessBoost::Apply(10, 95), 100);
}

/// The server's program has the same rules, so nothing else would tell a wrong one.
TEST(ForgeRules, FollowFromIds)
{
    std::string fitting;
    // Both loops run past the ends of the valid types, so the expected text also proves that -1, 0
    // and 12 take no card. Types 1 to 11 each take exactly one kind.
    for (int32_t equipment = -1; equipment <= 12; equipment++)
        for (int32_t card = -1; card <= 4; card++)
            if (ZelkCardRules::CanEmbedByType(equipment, card))
                fitting += Base::Format("{0}:{1} ", equipment, card);
    EXPECT_EQ(fitting, "1:1 2:0 3:3 4:1 5:3 6:0 7:2 8:0 9:1 10:1 11:2 ");
    // The rank is star - 1 held between 1 and 5: 3 gives 2, 0 is raised to 1 and 9 is lowered to
    // 5.
    for (const auto& [star, rank] : {std::pair(0, 1), {2, 1}, {3, 2}, {5, 4}, {6, 5}, {9, 5}})
        EXPECT_EQ(ZelkCardRules::Rank(star), rank) << star;
    // The thousands decide: 583'100 lies 1'100 above 582'000, which gives type 1.
    for (const auto& [id, type] : {std::pair(582'000, 0), {583'100, 1}, {584'000, 2}, {585'000, 3}})
        EXPECT_EQ(ZelkCardRules::Type(id), type) << id;
    // Millionths become whole percent by cutting, so 49'999 is 4 and not 5, and the result stays
    // within 0 to 100.
    for (const auto& [rate, percent] : {std::pair(900'000, 90), {49'999, 4}, {2'000'000, 100}, {-5, 0}})
        EXPECT_EQ(ZelkCrystalParams::UpRate(rate), percent) << rate;
    // The last two ids mark the upper edge: 679'998 still counts, 679'999 no longer does. 130'000
    // shows that the ids below it have a gap.
    for (const auto& [id, isIdentified] :
         {std::pair(40'000, true), {130'000, false}, {290'017, true}, {679'998, true}, {679'999, false}})
        EXPECT_EQ(Repair::ZelkRepair::IdentifiableId(id), isIdentified) << id;
    EXPECT_EQ(ZelkZtl::ColorOf(0x3F'FFFFu), 5);
    for (const auto& [bag, pets] : {std::pair(0, 0), {1, 8}, {2, 8}, {3, 20}, {4, 30}, {5, 0}})
        EXPECT_EQ(JiLian::ZelkQianKun::HatchPosNumOf(bag), pets) << bag;
}

TEST(ForgeRules, ReadWhatAFormulaHasAndKeepTheRest)
{
    // Odd spellings on purpose: a remark after a semicolon, a repeated key, a lower-case key,
    // broken numbers and a word where a number belongs.
    const Formulas file("Item_Update_Score_P = 5 ; not 6\nItem_Update_Score_P = 9\nlevel_limit_maxrefinelevel = 3\n"
                        "Item_Compound_Price_P3 = (40, 59)\nItem_Update_Score_collocate_P = 4.9,-2.,x7\n"
                        "stilettomax = 6\nStilettoCostItemNum = 1,2 ; 8\nBlessingProportion = none\n");
    const auto rules = ZelkZtlParams::Load(file.Root());
    // The first of two equal keys wins, and the remark is dropped.
    EXPECT_EQ(rules.UpdateScorePow, 5);
    EXPECT_EQ(rules.MaxRefineLevel, 16);
    EXPECT_EQ(rules.CompoundCost(45, 1), std::nullopt);
    // 4.9 is cut to 4, "-2." reads as -2 and "x7" as 7. The fourth place isn't in the file and
    // keeps its default of 3.
    EXPECT_EQ(std::vector(rules.UpdateNeedScore.begin(), rules.UpdateNeedScore.begin() + 4), (std::vector{4, -2, 7, 3}));
    const auto cards = ZelkCardParams::Load(file.Root());
    EXPECT_EQ(cards.StilettoMax, 6);
    EXPECT_EQ(cards.StilettoCostItemNum, (std::array{1, 2, 0, 0}));
    // A word that isn't a number leaves the default in place.
    EXPECT_EQ(cards.BlessingProportion, 1.5f);

    // A table that can't be read is reported in Source, while the formulas beside it are still
    // loaded.
    Base::Files::Write(file.Folder.At() / "erdata/Data/GemItemUpdate.bin", "damaged");
    const auto damaged = ZelkZtlParams::Load(file.Root());
    EXPECT_TRUE(damaged.Source.starts_with("okuma hatası: "));
    EXPECT_EQ(damaged.UpdateScorePow, 5);
}

TEST(ForgeRules, RecipesAreSoughtThreeWays)
{
    ZelkCrystalParams rules;
    rules.Rows = {{1, 1, 2, 7, -1, 509'999, 10, 0, true}, {1, 1, 2, -1, -1, 0, 11}, {3, 3, -1, -1, -1, 0, 12}};
    rules.Groups[7] = {0, {{50, 209'999}}};
    // Without an additive the row without a stone group is found, although the first row has the
    // same materials.
    EXPECT_EQ(rules.FindCompose(1, 1, 2, -1)->Product, 11);
    // One material and a listed additive are enough to find the first row.
    EXPECT_EQ(rules.FindCompose(1, -1, -1, 50)->Product, 10);
    // 509'999 is cut to 50 and 209'999 to 20. Adding before cutting would give 719'998 and thus
    // 71.
    EXPECT_EQ(rules.ComposeRate(rules.Rows[0], 50), 70);    // each is cut by itself
    EXPECT_FALSE(rules.FindCompose(1, 1, 2, 51));
    EXPECT_FALSE(rules.ComposeEnough(1, 1, -1, -1));
    // The third row needs two materials, so the 9 in the third cell does no harm.
    EXPECT_TRUE(rules.ComposeEnough(3, 3, 9, -1));
    EXPECT_TRUE(rules.HasCompose(1, -1, -1, -1));
    EXPECT_FALSE(rules.HasCompose(-1, -1, -1, -1));
}

TEST_F(Forge, RefiningIsRefusedUntilAllIsThere)
{
    const auto refine = [&] { return Anvil.Refine(); };
    EXPECT_EQ(Outcome(refine), "66480:A.40");
    Lay(16, 0, Helm);
    EXPECT_EQ(Outcome(refine), "66491:A.41");
    Lay(16, 1, Crystal);
    Lay(16, 2, Crystal);
    EXPECT_EQ(Outcome(refine), "66489:A.42");
    // Refining needs slots 1 to 3 filled; with two crystals it was still refused.
    Lay(16, 3, Crystal);
    EXPECT_EQ(Outcome(refine), "4331 {65535, 65535, 65535}") << "money that isn't known yet";
    Money(19);
    EXPECT_EQ(Outcome(refine), "53309:A.43");
    EXPECT_EQ(Anvil.PreviewRefine().Block, "para yetmiyor (19 < 20)");
    // Money is still one short, yet the notice is about the level: that check comes before the
    // price.
    Lay(16, 0, Helm, [](auto& helm) { helm.LevelupItemLevel = 20; });
    EXPECT_EQ(Outcome(refine), "2072:A.43");
}

TEST_F(Forge, NothingIsPaidForWithoutItsTable)
{
    Lay(16, 0, Helm);
    for (const uint8_t x : {1, 2, 3})
        Lay(16, x, Crystal);
    LayRing(2, Card);
    Lay(65, 2, Card);
    // Proves that embedding is possible while the tables are there, so the refusal below can come
    // from nothing but their absence.
    ASSERT_EQ(Cards.PreviewEmbed(2).Block, std::nullopt);
    const Base::Files::TemporaryFolder empty;
    // Changing the root in mid-test takes effect at the next request, without building the modules
    // anew.
    Game::ZelkClientData::Root = empty.At().string();
    const char* const told = "W5.ZTL.NO_PRICES";
    EXPECT_EQ(Outcome([&] { return Anvil.Refine(); }), told);
    EXPECT_EQ(Outcome([&] { return Cards.UpLevel(1, false); }), told);
    EXPECT_EQ(Outcome([&] { return Cards.Embed(2); }), told);
}

TEST_F(Forge, AResultWaitsForItsItemAndItsMoney)
{
    // The price is spread over two amounts that add up to -copper: for 20 they are -15 and -5.
    const auto paid = [&](int32_t copper) { Say(ItemMessages::SetMoneyChanged(17, 0, 5 - copper, 0, -5)); };
    Lay(16, 0, Helm);
    Say(ItemUpdateReturn(UpdateCode::Success));
    Lay(16, 0, Helm, [](auto& helm) { helm.LevelupItemLevel = 1; });
    Say(ItemUpdateReturn(UpdateCode::Fail));
    Say(ItemUpdateReturn(UpdateCode::NoPatch));
    // Three results have come, but none is recorded while its payment is open, even though the
    // first already has its changed item.
    EXPECT_TRUE(Anvil.History.empty());
    paid(20);
    paid(25);
    ASSERT_EQ(Anvil.History.size(), 1u);
    EXPECT_EQ(Anvil.History[0].ToString(), "arıtma {1} : arıtma 0→1, ücret 20");

    // Payments go to the results in order, 20 to the first and 25 to the second. The others stay
    // open after 2.0 seconds and are closed by 2.6, with whatever is known by then. Tick gets 0
    // both times, so the limit is measured by the clock and not by the argument.
    for (const double seconds : {2.0, 0.6}) {    // the second one's item never comes
        EXPECT_EQ(Anvil.History.size(), 1u);
        Base::Clock::Skip(seconds);
        Anvil.Tick(0);
    }
    ASSERT_EQ(Anvil.History.size(), 3u);
    EXPECT_EQ(Anvil.History[1].ToString(), "arıtma {2} : arıtma 1→1, ücret 25");
}

TEST_F(Forge, YesIsOnlyForTheItemsThatWereAskedAbout)
{
    std::function<void()> yes;
    // Keeps the callback in yes instead of running it, and returns true because the stored
    // function isn't empty, which tells the module that the question was put.
    ZelkZtl::AskConfirm = [&](uint32_t, const auto&, std::function<void()> onOk) { return bool(yes = onOk); };
    // The exchange empties yes before the callback runs, so one question can't be answered twice.
    // The comma then supplies the empty refusal that Outcome expects.
    const auto answer = [&] { return std::exchange(yes, {})(), Base::Refusal(); };
    const auto precious = [](ItemWholeInfo& item) { item.SubEffectFlag = 0xF0000; };

    Lay(13, 0, Helm, precious);
    EXPECT_EQ(Outcome([&] { return Anvil.Decompose(); }), "");
    // The panel has changed since the question, so the answer sends nothing and the player has to
    // be asked again.
    Lay(13, 1, Ring);
    EXPECT_EQ(Outcome(answer), "");
    Outcome([&] { return Anvil.Decompose(); });
    EXPECT_EQ(Outcome(answer), "4320 {65535, 65535, 65535}");

    Lay(8, 0, Helm);
    Lay(8, 1, SealStone, [](auto& stones) { stones.Count = 5, stones.DealType = 10; });
    EXPECT_EQ(Outcome([&] { return Anvil.Compound(true); }), "");
    // The same kind in the same cell but with another id: what was agreed to is the item, not its
    // kind.
    Lay(8, 0, Helm, [](auto& another) { another.Erid = 7; });
    EXPECT_EQ(Outcome(answer), "");
    Outcome([&] { return Anvil.Compound(true); });
    EXPECT_EQ(Outcome(answer), "4319 {1, 65535, 65535}");
}

TEST_F(Forge, DismantlingAsksForWhatHasCostWork)
{
    int32_t questions = 0;
    // Counts the question and reports it as put, but doesn't run the callback. A case that asks
    // therefore sends nothing, and one that doesn't ask sends at once.
    ZelkZtl::AskConfirm = [&](uint32_t, const auto&, const std::function<void()>&) { return bool(++questions); };
    const struct {
        const char* What;
        std::function<void(ItemWholeInfo&)> Worked;
        bool Asks;
    } cases[] = {{"as it was found", [](ItemWholeInfo&) {}, false},
                 {"refined once", [](ItemWholeInfo& item) { item.LevelupItemLevel = 1; }, true},
                 {"sealed once", [](ItemWholeInfo& item) { item.SubEffectFlag = 0x10000; }, true}};
    for (const auto& c : cases) {
        questions = 0;
        Lay(13, 0, Helm, c.Worked);
        EXPECT_EQ(Outcome([&] { return Anvil.Decompose(); }) == "", c.Asks) << c.What;
        EXPECT_EQ(questions, int32_t(c.Asks)) << c.What;
    }
}

TEST_F(Forge, TheFlagsOfTheCimeliaDoNotShutIt)
{
    Say(SpecialFlag(8, false));
    Say(SpecialFlag(0, true));
    EXPECT_EQ(Anvil.WindowFlag(), true);
    // 7 has the three lowest bits but not 8, so the window closes. The earlier zero belonged to
    // the other mask and left this one alone.
    Say(SpecialFlag(7, false));
    EXPECT_EQ(Anvil.WindowFlag(), false);
}

TEST_F(Forge, CardsAreRefusedForTheFirstReasonThatHolds)
{
    const auto embed = [&] { return Cards.Embed(1); };
    const auto twoStars = [](ItemWholeInfo& card) { card.MatchingLevel = 2; };
    LayRing(1);
    EXPECT_EQ(Outcome([&] { return Cards.Stiletto(3); }), "92216:L.54");
    EXPECT_EQ(Outcome([&] { return Cards.StilettoNext(); }), "4480:L.54");
    EXPECT_EQ(Outcome(embed), "66492:L.62");
    Lay(65, 1, Card);
    EXPECT_EQ(Outcome(embed), "22184:L.67");
    // The card now has few enough stars but is of type 1, which this ring doesn't take; the next
    // one, of type 0, goes through.
    Lay(65, 1, 583000, twoStars);
    EXPECT_EQ(Outcome(embed), "22186:L.69");
    Lay(65, 1, Card, twoStars);
    EXPECT_EQ(Outcome(embed), "4729 {1, 1, 1}");
    LayRing(1, Card);
    EXPECT_EQ(Outcome(embed), "66482:L.68");
    EXPECT_EQ(Outcome([&] { return Cards.Clear(1); }), "4481:L.72");
    EXPECT_EQ(Outcome([&] { return Cards.UpLevel(1, true); }), "4729 {4, 1, 1} 01");

    // Adds a row with no chance of success to the table that the module itself reads. The table is
    // reached through a static call and isn't part of the fixture, so the row is erased again at
    // the end.
    auto& rows = const_cast<ZelkCardParams&>(ZelkZtlCard::Params()).UpLevel;
    rows[585999] = {.Id = 585999, .Succeed = 0};
    LayRing(1, 585999);
    EXPECT_EQ(Outcome([&] { return Cards.UpLevel(1, false); }), "82858:L.80");
    rows.erase(585999);
}

TEST_F(Forge, ACrystalTakesItsOwnKindOfStoneAndFollowsTheServersSwitch)
{
    const auto upgrade = [&] { return Crystals.UpLevel(); };
    const auto two = [](ItemWholeInfo& stones) { stones.Count = 2; };
    Lay(60, 4, Crystal + 3);
    EXPECT_EQ(Outcome(upgrade), "81321:X.41");
    Lay(60, 4, Crystal + 6);
    EXPECT_EQ(Outcome(upgrade), "92226:X.43");
    Lay(1, 0, 586101, two);
    EXPECT_TRUE(Crystals.PreviewUpLevel().WillBind);
    // With both stones in the bag a free crystal takes 586100, which spares it from being bound.
    // Once the crystal has DealType 8, the choice falls on 586101.
    Lay(1, 1, 586100, two);
    EXPECT_EQ(Crystals.PreviewUpLevel().StoneId, 586100);
    Lay(60, 4, Crystal + 6, [](auto& crystal) { crystal.DealType = 8; });
    EXPECT_EQ(Crystals.PreviewUpLevel().StoneId, 586101);
    EXPECT_EQ(Outcome(upgrade), "4780 {65535, 65535, 65535}");
    Game::ZelkSystemSwitcher::SetLive("QXJingShiUpLevel", false);
    EXPECT_EQ(Outcome(upgrade), "92223:X.41");
    // This fixture's destructor doesn't clear the switches, so the test has to do it before the
    // next one runs.
    Game::ZelkSystemSwitcher::Live.clear();
}

TEST_F(Forge, AnAnswerBelongsToTheIdentificationThatWaits)
{
    Repair::ZelkRepair repair(Server.Link);
    std::string why;
    const ItemPtr helm = Lay(19, 0, Helm);
    ASSERT_TRUE(Taken(repair.Identify(helm), why));
    // The module takes the time from the argument, so the wait runs out without the clock being
    // skipped.
    repair.Tick(Server.Link.Now() + 3.1f);
    EXPECT_EQ(repair.LastIdentify->Code, std::nullopt);

    ASSERT_TRUE(Taken(repair.Identify(Lay(19, 0, Ring, [](auto& ring) { ring.Erid = 7; })), why));
    // The same id as in the request, now with an effect: the new effects are found by comparing
    // the item before and after.
    Lay(19, 0, Ring, [](auto& ring) { ring.Erid = 7, ring.SetEffect(16, 1, 5, 0, 1); });
    Say(CheckupReturn(CheckupCode::Success));
    EXPECT_EQ(repair.LastIdentify->ExcelId, int32_t(Ring));
    EXPECT_EQ(repair.LastIdentify->NewEffects.size(), 1u);
    // No identification is waiting any more, so this late answer goes to the helm's, which had run
    // out of time.
    Say(CheckupReturn(CheckupCode::Fail));
    EXPECT_EQ(repair.LastIdentify->ExcelId, int32_t(Helm));
}

TEST_F(Forge, BoostsRunOutAndTheLongestFiveCount)
{
    using Kind = ZelkSuccessBoost::BoostKind;
    float now = 0;
    const auto clock = std::exchange(ZelkSuccessBoost::Clock, [&] { return now += 0.0001f; });    // it runs while they are sorted
    ZelkSuccessBoost boosts(Server.Link);
    std::string list = TestData::Hex("00 06");
    // The seconds double as the player's id, and the time is given in milliseconds. An entry ends
    // with the length of the name, the letter A (0x41) and one more byte.
    for (const uint32_t seconds : {10, 60, 20, 50, 30, 40})
        list += Pack(seconds, seconds * 1000, int64_t(9)) + TestData::Hex("01 41 00");
    // One byte is missing at the very end, and the whole list is dropped, including the five
    // complete entries.
    Server.Say(13269, {0}, list.substr(0, list.size() - 1));
    EXPECT_TRUE(boosts.Entries(Kind::JingShi).empty());
    Server.Say(13269, {0}, list);
    // Six boosts are running, but the five longest count, at 5 each: 25.
    EXPECT_EQ(boosts.SuccessRate(Kind::JingShi), 25);
    EXPECT_EQ(boosts.SuccessRate(Kind::LingShi), 0);
    Server.Say(13269, {2}, Pack(60, int64_t(9)));
    // The boosts of 10, 20 and 30 seconds are over and that of 60 was removed by message, which
    // leaves 50 and 40: 2 * 5 = 10, with the longest in front.
    now = 35;
    EXPECT_EQ(boosts.SuccessRate(Kind::JingShi), 10);
    EXPECT_EQ(boosts.Entries(Kind::JingShi).front().PlayerId, 50u);
    EXPECT_EQ(boosts.Entries(Kind::JingShi).front().Name, "A");
    // The replaced clock refers to a local variable, so the old one must be back before the test
    // returns.
    ZelkSuccessBoost::Clock = clock;
}

}
