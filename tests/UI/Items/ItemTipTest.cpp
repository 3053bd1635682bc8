/*
 * Item tips are built and checked for their text, their colours and their place on the screen.
 * Tip::Build turns an item id and a Ctx into lines, Show and ShowText lay lines out in boxes, and
 * functions such as ShownText and VisibleBoxes read back what is visible. Item rows, the suit
 * override and the match rows are shared beyond a single test. The fixture therefore resets the
 * item rows when it ends, and a test that changes one of the others puts it back itself.
 */
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Game/Texts/ZelkEffectTips.h"
#include "Stage/AtTheArtisan.h"
#include "UI/Items/ZelkW5HebiUi.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkMsgBallUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Items::ZelkItemTipData;
namespace Tip = UI::ZelkW5ItemTip;

namespace {

constexpr int32_t Blade = AtTheArtisan::Sword, Drink = 412000;

std::string Text(int32_t id, const Tip::Ctx& ctx = {})
{
    std::string text;
    for (const Tip::Line& line : Tip::Build(id, ctx))
        text += line.ToString() + "\n";
    return text;
}

bool Has(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

// Puts an item straight into the client's inventory, without the server. The id serves as both
// Erid and ExcelId, so each item in a test needs an id of its own. Panel and X come from the cell,
// while Y stays at its default, which fits the callers because they all pass 0. The name looks
// like markup, so that a test can see it shown as plain letters.
Items::ItemPtr Cimelia(int32_t id, Items::ZelkCell at, int32_t star = 0)
{
    Items::ItemWholeInfo record;
    record.Erid = uint32_t(id);
    record.ExcelId = uint32_t(id);
    record.Panel = uint8_t(at.Panel);
    record.X = uint8_t(at.X);
    record.Hire = {.RandAdEffect = true, .Name = "<b>&2255000000Kül", .StarLevel = star};
    record.SetEffect(16, 1, 25, 0, 1);
    ZelkItemTipData::InjectForTest({.Id = id, .TipDisplayType = 6, .Table = {}});
    const Items::ItemPtr item = Items::ZelkItem::From(record);
    Items::ZelkInventory::Instance->Table.Put(item);
    return item;
}

class ItemTip : public testing::Test {
protected:
    ItemTip() { ZelkItemTipData::Get(Blade); }
    // Rows put in by InjectForTest would otherwise still be there for the next test.
    ~ItemTip() override { ZelkItemTipData::Reset(); }

    UI::Ref<UI::Box> Root() const { return UI::ZelkW5Windows::Instance->Scaled; }
    UI::Ref<UI::Box> Anchor(float x, float y) const { return UI::ZelkW5Ui::BL("Capa", Root(), x, y, 50, 50); }

    PlayedGame Game;
};

TEST_F(ItemTip, AnOwnedItemTellsItsBonusItsGemsAndItsSuit)
{
    AtTheArtisan shop(Game);
    Game.Point(shop.CellOf(Blade));
    Game.Frame();
    for (const char* part :
         {"Şafak Kılıcı [+10]", "Dayanıklılık 120/120", "\tSaldırı +50 \nGeliştirme: Saldırı +155", "Şafak Takımı"})
        EXPECT_TRUE(Has(Tip::ShownText(), part)) << part << " in\n" << Tip::ShownText();
    EXPECT_GT(Tip::Narrowed, 0);

    Game.Point(shop.CellOf(AtTheArtisan::Mail));
    Game.Frame();
    for (const char* part : {"[resim ×3: QX_PIC_GEM_LEVEL3,QX_PIC_GEM_LEVEL0,QX_PIC_GEM_LEVEL0]", "Su Kartı", "Azami can +40"})
        EXPECT_TRUE(Has(Tip::ShownText(), part)) << part << " in\n" << Tip::ShownText();
    EXPECT_EQ(Tip::InstanceGaps, std::vector<std::string>());

    // Nothing with a tip lies here, so moving the pointer away has to hide the one just shown.
    Game.Point(PlayedGame::Vec2{600, 600});
    Game.Frame();
    EXPECT_FALSE(Tip::IsShown());
}

TEST_F(ItemTip, EachCardStandsInItsOwnSocket)
{
    auto record = std::make_shared<Items::ItemWholeInfo>();
    record->CardHoleCount = 3;
    // The card for the second socket is listed first. A tip that went by the order of the list
    // would exchange the two names, so it has to go by HoleIndex. The third socket stays empty and
    // gets the picture of level 0.
    for (const uint8_t hole : {2, 1}) {
        Protocol::Game::ItemChildInfo& card = record->Gems.emplace_back();
        card.ExcelId = hole == 1 ? 430001 : uint32_t(AtTheArtisan::Mail);
        card.CardRank = card.HoleIndex = hole;
        // Sockets count from one and this array from zero.
        record->CardHoleIndex[size_t(hole - 1)] = 1;
    }
    const std::string text = Text(Blade, {.Instance = record});
    for (const char* part :
         {"[resim ×3: QX_PIC_GEM_LEVEL3,QX_PIC_GEM_LEVEL4,QX_PIC_GEM_LEVEL0]", "1. Soket: Pürüzlü Yakut", "2. Soket: Şafak"})
        EXPECT_TRUE(Has(text, part)) << part << " in\n" << text;
}

TEST_F(ItemTip, ASuitGivesAllButTheLastEffectUntilItIsWhole)
{
    // Each pair holds the number of parts worn and the number of effect lines expected. Two parts
    // give one effect, and the third brings the other two at once.
    const std::tuple<int32_t, int32_t> wornAndEffects[] = {{0, 0}, {1, 0}, {2, 1}, {3, 3}};
    for (const auto& [worn, effects] : wornAndEffects) {
        // The function counts down as it is asked: the first parts are answered with 2, as worn,
        // and the rest with 0. The count is used up by one Build, so each case gets a new
        // function.
        Tip::SuitStateOverride = [left = worn](int32_t) mutable { return left-- > 0 ? 2 : 0; };
        EXPECT_EQ(std::ranges::count(Tip::Build(Blade), ZelkItemTipData::Color("EffectSuit"), &Tip::Line::Color), effects)
            << worn;
    }
    // The override would otherwise decide about the suits in later tips too.
    Tip::SuitStateOverride = {};
}

TEST_F(ItemTip, EveryKindFillsAllPlacesOfItsTexts)
{
    auto record = std::make_shared<Items::ItemWholeInfo>();
    record->CardType = record->CardRank = record->MedalNeedRepute = record->CurseLevel = 2;
    record->Hire.emplace();
    // These types need an id of their own, and the others share one. All take their texts from the
    // row of the blade, with just the fields below changed.
    const std::map<int32_t, int32_t> idOfType = {{5, 450009}, {6, 490001}, {11, 650001}, {16, 720201}, {17, 449400}};
    for (int32_t type = 0; type <= 19; type++) {
        Items::ZelkItemTipRow row = *ZelkItemTipData::Get(Blade);
        row.Id = idOfType.contains(type) ? idOfType.at(type) : 150999;
        row.TipDisplayType = type;
        row.NeedPro = row.NeedRace = row.NeedSex = row.BesetPoint = row.WearTimeLost = 1;
        ZelkItemTipData::InjectForTest(row);
        for (int32_t price = 0; price <= int32_t(Tip::PriceKind::Honour); price++) {
            const std::string text =
                Text(row.Id, {.Price = Tip::PriceKind(price), .PriceValue = 123456, .PricePoints = 7, .Instance = record});
            EXPECT_TRUE(Has(text, "Şafak Kılıcı")) << type;
            // What is left of a format or of markup means that a text was shown without its value
            // being filled in.
            for (const char* left : {"%d", "%s", "%6d", "&", "#"})
                EXPECT_FALSE(Has(text, left)) << "type " << type << ", price " << price << ":\n" << text;
        }
    }
    // An id without a row still gets a tip, with its number in place of the name.
    EXPECT_EQ(Text(777), "#777        \n----\n");
}

TEST_F(ItemTip, PricesAndRequirementsFollowWhoLooks)
{
    using enum Tip::PriceKind;
    const std::string money = Tip::Money(123456).Shown();
    // Two digits go to each of the lower coins: 123456 is 12 times 10000, 34 times 100 and 56.
    EXPECT_EQ(money, "12 Altın 34 Gümüş 56 Bakır");
    EXPECT_TRUE(Has(Text(Drink, {.Price = Sell, .PriceValue = 123456}), money));
    EXPECT_FALSE(Has(Text(Drink, {.Price = Sell, .PriceValue = 123456, .DealType = 1}), money));
    // Seven points for each of three pieces make 21, set to a width of six.
    EXPECT_TRUE(Has(Text(Drink, {.Price = Stall, .PricePoints = 7, .Count = 3}), "    21"));

    const struct {
        int32_t Needs, Level;
        bool Unmet;
    } cases[] = {{50, 49, true}, {50, 50, false}, {50, -1, false}, {-50, 50, true}, {-50, 49, false}};
    // A positive need is the lowest level allowed, while a negative one shuts out that level and
    // those above: with -50 level 50 is too high and 49 is fine. The level -1 meets the need of
    // 50, so nothing is marked.
    for (const auto& [needs, level, unmet] : cases) {
        ZelkItemTipData::InjectForTest({.Id = 412999, .NeedLevel = needs, .CanSplice = 1, .TipDisplayType = 1, .Table = {}});
        EXPECT_EQ(Tip::Build(412999, {.PlayerLevel = level}).at(2).Color, ZelkItemTipData::Color(unmet ? "Useless" : "Normal"))
            << needs << " at " << level;
    }
}

TEST_F(ItemTip, StaysWithinItsRoot)
{
    Tip::Show(Root(), Anchor(100, 800), Blade);
    // The tip stands beside its anchor: 100 plus the width of 50 plus a gap of 6 makes 156. Y
    // grows upwards and names the upper edge, which lines up with that of the anchor at 850.
    EXPECT_NEAR(Tip::Box->Position().X, 156, 0.1);
    EXPECT_NEAR(Tip::Box->Position().Y, 850, 0.1);
    Tip::Show(Root(), Anchor(1850, 0), Blade);
    // There is no room at the right, so the tip changes sides and ends 6 before the anchor's left
    // edge at 1850.
    EXPECT_NEAR(Tip::Box->Position().X + Tip::LastWidth, 1844, 0.1);
    // The upper edge equals the height, so the lower edge rests on the bottom of the root.
    EXPECT_NEAR(Tip::Box->Position().Y, Tip::Box->Height(), 0.1);

    Tip::ShowText(Root(), Anchor(0, 0), Blade, {{.Text = UI::Markup("a"), .Right = UI::Markup::Plain(std::string(900, 'w'))}});
    // The text is too wide for any screen here, so the width stops 32 short of the root's, and the
    // single line comes out as two rows.
    EXPECT_EQ(Tip::LastWidth, Root()->Width() - 32);
    EXPECT_FALSE(Tip::IconShown());
    EXPECT_EQ(Tip::RowRects().size(), 2u);
}

TEST(ItemTipOnAPhone, HasLargeLettersAsLongAsAllOfItIsSeen)
{
    PlayedGame game({.Phone = true, .Arguments = {"-zelkMobileMul", "1.87"}, .Screen = Engine::Vec2{1600, 720}});
    const UI::Ref<UI::Box> root = UI::ZelkW5Windows::Instance->Scaled, anchor = UI::ZelkW5Ui::BL("Capa", root, 100, 300, 50, 50);
    const auto scaleOf = [&](size_t lines) {
        Tip::ShowText(root, anchor, Blade, std::vector<Tip::Line>(lines, {.Text = UI::Markup("a")}));
        EXPECT_LE(Tip::Box->Height(), root->Height() + 0.5f) << lines;
        return Tip::Scale;
    };
    EXPECT_GT(scaleOf(5), scaleOf(29));

    // Forty lines don't fit even when shrunk. The lower end may then leave the root, but the upper
    // edge may not.
    Tip::ShowText(root, anchor, Blade, std::vector<Tip::Line>(40, {.Text = UI::Markup("a")}));
    EXPECT_GT(Tip::Box->Height(), root->Height());
    EXPECT_LE(Tip::Box->Position().Y, root->Height()) << "it is shrunk from its upper edge, where the name is";
}

TEST_F(ItemTip, ACimeliaIsComparedWithThoseWornOfItsElement)
{
    const auto inBag = Cimelia(490010, {1, 0, 0}), worn = Cimelia(490011, {29, 0, 0});
    // This one is worn as well but is of another element, so it must not appear as a third box.
    Cimelia(490210, {29, 1, 0});
    Tip::Show(Root(), Anchor(1800, 500), inBag->ExcelId, Tip::Owned(inBag));
    const auto boxes = Tip::VisibleBoxes();
    ASSERT_EQ(boxes.size(), 2u);
    // The worn one stands directly to the left of the first box, edge to edge.
    EXPECT_NEAR(boxes[1]->Position().X + boxes[1]->Width(), boxes[0]->Position().X, 0.1);
    EXPECT_TRUE(Has(Tip::ShownText(), "b>&2255000000Kül")) << Tip::ShownText();
    EXPECT_TRUE(Has(Tip::ShownText(), "Saldırı » +25")) << Tip::ShownText();

    // A tip for the worn one itself has nothing to be compared with.
    Tip::Show(Root(), Anchor(1800, 500), worn->ExcelId, Tip::Owned(worn));
    EXPECT_EQ(Tip::VisibleBoxes().size(), 1u);
}

TEST_F(ItemTip, RunesCountInTens)
{
    const std::tuple<int32_t, size_t, const char*> cases[] = {{10, 10, "1"}, {15, 6, "2"}, {20, 10, "3"}, {80, 10, "8"}};
    for (const auto& [runes, pictures, first] : cases) {
        // The rows are static, so each case replaces them as a whole, and they are emptied at the
        // end for later tests.
        JiLian::ZelkJiLian::MatchRows = {{runes, 0, 1, 0, 0, 0, 0, 0}};
        const auto shown = Tip::CimeliaRunePics(5);
        ASSERT_EQ(shown.size(), pictures) << runes;
        EXPECT_EQ(shown.front(), Tip::Rune(first[0] - '0')) << runes;
    }
    EXPECT_TRUE(Tip::CimeliaRunePics(10).empty());
    JiLian::ZelkJiLian::MatchRows.clear();
}

TEST_F(ItemTip, TheFirstRowOfAnEffectWinsUntilTheFileIsReadAgain)
{
    int32_t prefix = 0, suffix = 0;
    // Two rows share the id 1. The first one gives its third number as prefix and its second as
    // suffix, so 11 and 10 are expected and not 21 and 20.
    Game::ZelkEffectTips::SetTable({{{1, 10, 11}, {1, 20, 21}}});
    ASSERT_TRUE(Game::ZelkEffectTips::TryGet(1, prefix, suffix));
    EXPECT_EQ(std::pair(prefix, suffix), std::pair(11, 10));
    // An empty table makes the next lookup read the file again, which also removes the rows made
    // up here.
    Game::ZelkEffectTips::SetTable({});
    ASSERT_TRUE(Game::ZelkEffectTips::TryGet(1, prefix, suffix));
    EXPECT_EQ(Game::ZelkEffectTips::Text(prefix), "Saldırı");
}

TEST_F(ItemTip, ATreasureGoesToItsSlotOnlyAfterTheQuestion)
{
    using UI::ZelkW5HebiUi;
    const auto panel = ZelkW5HebiUi::Build(Root(), Root(), {{{0, 0, 52, 52}, {0, 60, 52, 52}, {0, 120, 52, 52}}}, nullptr, {});
    JiLian::ZelkJiLian& module = *ZelkW5HebiUi::Model();
    module.PetNums = {10, 0, 2, 0, 4, 0};
    module.SpecialFlags = 1 << module.FlagEquip;
    Cimelia(490210, {29, 0, 0}, 5);
    const auto treasure = Cimelia(490010, {1, 0, 0});
    // The first slot already holds one of the same element, so the new one is sent there and not
    // to a free slot.
    EXPECT_EQ(ZelkW5HebiUi::PickSlot(Cimelia(490211, {1, 1, 0})), 0) << "of the same element";
    EXPECT_FALSE(ZelkW5HebiUi::CanPut(treasure, 1, "test")) << "level 12";
    // With the level raised, the lock on the third slot is what still stands in the way.
    module.Items.Level = 30;
    EXPECT_FALSE(ZelkW5HebiUi::CanPut(treasure, 2, "test")) << "a locked slot";

    // The click is accepted as soon as the question is put. The slot has to stay empty until the
    // answer, or a no would come too late.
    ASSERT_TRUE(ZelkW5HebiUi::BagClick(treasure));
    EXPECT_FALSE(ZelkW5HebiUi::ItemAt(1));
    ASSERT_TRUE(UI::ZelkMsgBallUi::AnswerPending(true));
    panel->Refresh();
    EXPECT_EQ(panel->SlotState(1), "dolu");
    EXPECT_TRUE(panel->SlotLocked(2));
    ZelkW5HebiUi::ClickSlot(2, /*right*/ false);
    EXPECT_TRUE(UI::ZelkUiNotify::Find("Bu yuva henüz açılmadı.")) << "a click on a lock is answered";
}

}
