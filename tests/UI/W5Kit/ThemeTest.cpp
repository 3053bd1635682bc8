/*
 * Checks which theme is in use and what the builders of ZelkW5Ui make: boxes placed by corner,
 * adopted controls, capitals, ring pictures and a scroll view. The box tests hang what they build
 * under Parent, 400 by 300, so the expected offsets and sizes can be worked out from that box and
 * the arguments. Frames are run where a result is only due after the interface has been updated.
 */
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"

#include "Stage.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

TEST(ZelkW5Theme, IsUsedAsItIs)
{
    const auto own = std::make_shared<ZelkW5Theme>();
    ZelkW5Theme::Use(own);
    EXPECT_EQ(&ZelkW5Theme::Current(), own.get());
    EXPECT_FALSE(own->hud);
    // Null takes the local theme out of use, so later tests do not meet it. Current still answers
    // after that, with the usual theme.
    ZelkW5Theme::Use(nullptr);
    EXPECT_TRUE(ZelkW5Theme::Current().body) << "the usual one is completed";
}

struct KitBoxes : KitStage {
    Ref<Box> Parent = ZelkW5Ui::TL("Parent", &Game->Box(), 0, 0, 400, 300);
};

TEST_F(KitBoxes, LieWhereTheBuilderSays)
{
    const auto at = [](const Ref<Box>& box) { return std::pair(box->OffsetMin(), box->OffsetMax()); };
    // Offsets count upwards from the anchor, while the TL arguments count down from the top: 20
    // down and 30 high gives a top of -20 and a bottom of -(20 + 30) = -50. TopStrip likewise ends
    // at -(3 + 38) = -41. R is centred on its point: 4 - 20 / 2 = -6 and 4 + 20 / 2 = 14.
    const struct {
        const char* What;
        Ref<Box> Made;
        Vec2 Min, Max;
    } cases[] = {
        {"TL", ZelkW5Ui::TL("a", Parent, 10, 20, 100, 30), {10, -50}, {110, -20}},
        {"TR", ZelkW5Ui::TR("a", Parent, 10, 20, 100, 30), {-110, -50}, {-10, -20}},
        {"BL", ZelkW5Ui::BL("a", Parent, 10, 20, 100, 30), {10, 20}, {110, 50}},
        {"BR", ZelkW5Ui::BR("a", Parent, 10, 20, 100, 30), {-110, 20}, {-10, 50}},
        {"Stretch", ZelkW5Ui::Stretch("a", Parent, 4, 5, 6, 7), {4, 7}, {-6, -5}},
        {"TopStrip", ZelkW5Ui::TopStrip("a", Parent, 3, 5, 3, 38), {3, -41}, {-5, -3}},
        {"R", ZelkW5Ui::R("a", Parent, {0.5f, 0}, {4, 0}, {20, 10}), {-6, -5}, {14, 5}},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(at(each.Made), std::pair(each.Min, each.Max)) << each.What;
        EXPECT_EQ(each.Made->MyNode().Layer, 5);
    }
    ZelkW5Ui::PlaceTL(cases[3].Made, 1, 2, 50);
    EXPECT_EQ(cases[3].Made->Size(), (Vec2{100, 30})) << "one size alone changes none";
}

TEST_F(KitBoxes, AdoptedControlsFillTheirNewParent)
{
    const Ref<Box> legacy = ZelkW5Ui::TL("Legacy", &Game->Box(), 700, 300, 50, 20);
    // Scale and activity are set wrong on purpose, because Adopt has to undo both.
    legacy->SetScale(2);
    legacy->SetActive(false);
    ZelkW5Ui::Adopt(legacy, Parent, 10, 20, 30, 40);
    EXPECT_EQ(legacy->Parent(), Parent);
    // The four numbers are margins, so the old 50 by 20 is dropped: 400 - 10 - 30 = 360 and 300 -
    // 20 - 40 = 240.
    EXPECT_EQ(legacy->Size(), (Vec2{360, 240}));
    EXPECT_EQ(legacy->MyNode().Scale().X, 1);
    EXPECT_TRUE(legacy->MyNode().Active());
}

TEST_F(KitBoxes, CapitalsFollowTheLanguageAndSpareTags)
{
    // Turkish has two letters here: the dotted i becomes İ and the dotless ı becomes I.
    EXPECT_EQ(ZelkW5Ui::Up("istanbul ısı"), "İSTANBUL ISI");
    EXPECT_EQ(ZelkW5Ui::UpText("ab<color=red>cd</color>e"), "AB<color=red>CD</color>E");
    // Without a closing bracket this is no tag, so the letter behind it is raised like the others.
    EXPECT_EQ(ZelkW5Ui::UpText("a<b"), "A<B");
    const auto title = ZelkW5Ui::Header(Parent, "bilgi");
    title->SetText("çanta");
    Frames(2);
    EXPECT_EQ(title->Text(), "ÇANTA") << "also what is written later";
}

TEST_F(KitBoxes, RingsAreDrawnOnce)
{
    EXPECT_EQ(ZelkW5Ui::Ring(50), ZelkW5Ui::Ring(50));
    EXPECT_NE(ZelkW5Ui::Ring(50), ZelkW5Ui::Ring(60));
    EXPECT_EQ(ZelkW5Ui::Ring(50)->Name, "W5Halka50");
    EXPECT_FALSE(ZelkW5Ui::Ring(50)->Texture->HasColors()) << "they take most of a large one's memory";
    const auto small = ZelkW5Ui::Round("Small", 256, 0.5f);
    const Engine::Picture& ring = small->Texture->Pixels();
    EXPECT_EQ(ring.At(128, 128).A, 0);
    // This point is 128 - 30 = 98 pixels from the middle, which puts it on the ring, while the
    // middle itself stays clear.
    EXPECT_EQ(ring.At(128, 30).A, 255);
}

TEST_F(KitBoxes, LongContentKeepsAHandleThatCanBeGrabbed)
{
    Ref<Engine::Ui::ScrollView> scroll;
    const Ref<Box> content = ZelkW5Ui::ScrollView(Parent, scroll, 19, true);
    Frames(2);
    EXPECT_FALSE(scroll->VerticalBar()->MyNode().Active()) << "all of it is seen";
    // A handle in true proportion would be at most 300 / 100000 = 0.003 of the bar, so the size
    // checked below is the lower limit.
    content->SetHeight(100000);
    Frames(2);
    EXPECT_TRUE(scroll->VerticalBar()->MyNode().Active());
    EXPECT_FLOAT_EQ(scroll->VerticalBar()->HandleSize(), 0.12f);
}

}
