/*
 * Checks how far the letters in a panel grow towards a wanted size without leaving the panel or
 * touching other texts. Tests place labels in one panel, call Grow once, and compare the font size
 * in use and the ink in the panel's own coordinates. Later changes of a text or its style are made
 * after Grow, followed by enough frames for the sizes to be worked out anew, without a second call
 * of Keep.
 */
#include "UI/W5Kit/ZelkW5Letters.h"

#include "Engine/Ui/Text/Label.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5Scale.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using Engine::Rect;

struct Letters : KitStage {
    static constexpr float Wanted = 20;
    Ref<Box> Panel = ZelkW5Ui::TL("Panel", &Game->Box(), 100, 100, 400, 300);

    Ref<Label> Text(std::string_view text, const Rect& at, Align align = Align::MidlineLeft, float size = 14)
    {
        return ZelkW5Ui::Text(ZelkW5Ui::TL("Text", Panel, at.X, at.Y, at.Width, at.Height), text, size, Color(), align);
    }
    void Grow()
    {
        // Keep has to come after the labels are made and before the frames, since the sizes are
        // read only once those frames have run.
        ZelkW5Letters::Keep(Panel, Wanted);
        Frames(8);
    }
    // Only the lower left corner is converted; width and height are taken over as they are, which
    // holds as long as the label is neither scaled nor turned against the panel.
    Rect Seen(const Ref<Label>& label) const    // in the panel
    {
        const Rect ink = label->Ink();
        const Vec3 low = Panel->MyNode().ToLocal(label->MyNode().ToWorld({ink.X, ink.Y, 0}));
        return {low.X, low.Y, ink.Width, ink.Height};
    }
};

TEST_F(Letters, GrowAsFarAsThereIsRoomAroundThem)
{
    // The text is the same in each case, so only the place decides. The last box ends at 390 in a
    // panel 400 wide and its text can grow only to the right, while the second one, also ending at
    // 390, has the panel's whole width on its left.
    const struct {
        const char* Name;
        Rect At;
        Align Side;
        bool HasRoom;
    } cases[] = {{"a low box with room around it", {20, 40, 60, 14}, Align::MidlineLeft, true},
                 {"at the right edge, towards the left", {320, 80, 70, 16}, Align::MidlineRight, true},
                 {"in the middle", {150, 120, 60, 14}, Align::Midline, true},
                 {"at the right edge, and aligned to the left", {330, 160, 60, 14}, Align::MidlineLeft, false}};
    std::vector<Ref<Label>> labels;
    for (const auto& each : cases)
        labels.push_back(Text("Kritik Ha", each.At, each.Side));
    Grow();
    for (size_t i = 0; i < labels.size(); i++) {
        SCOPED_TRACE(cases[i].Name);
        EXPECT_EQ(labels[i]->FontSizeInUse() >= Wanted, cases[i].HasRoom) << labels[i]->FontSizeInUse();
        EXPECT_GE(labels[i]->FontSizeInUse(), 14);
        const Rect seen = Seen(labels[i]), panel = Panel->Area();
        EXPECT_GE(seen.X, panel.X);
        EXPECT_LE(seen.Right(), panel.Right());
    }
}

TEST_F(Letters, NeverReachANeighbour)
{
    // The boxes of name and value overlap on purpose: what must not meet is the ink, not the
    // boxes. The row below starts 1 unit under the first one, which ends at 40 + 16 = 56.
    const Ref<Label> name = Text("Kritik Hasar Direnci", {20, 40, 160, 16}),
                     value = Text("1250", {20, 40, 170, 16}, Align::MidlineRight),
                     below = Text("Kritik Hasar Direnci", {20, 57, 160, 16});
    Grow();
    EXPECT_GT(below->FontSizeInUse(), 14);
    EXPECT_LE(Seen(name).Right(), Seen(value).X);
    EXPECT_GE(Seen(name).Y, Seen(below).Top());
}

TEST_F(Letters, LeaveASpaceBetweenNeighboursWords)
{
    // The boxes are 92 - 86 = 6 units apart. The gap that has to remain is a fifth of the wanted
    // size, 4 units.
    const Ref<Label> left = Text("Koruyucu", {20, 40, 66, 16}), right = Text("Kahraman", {92, 40, 66, 16});
    Grow();
    EXPECT_GE(Seen(right).X - Seen(left).Right(), 0.2f * Wanted) << "they read like one word";
}

/// A question has grown by itself, in a root that looks after the size of its panels, too.
TEST_F(Letters, OfAQuestionAreAsLargeAsThoseOfWindows)
{
    BePhone();
    const Ref<Box> root = ZelkW5Scale::Root("W5Deneme", &Game->Box());
    ZelkW5Modal::Show(root, ZelkW5Modal::YesOrNo(Markup("Alınsın mı?"), ZelkW5Modal::AcceptOrRefuse(), [] {}));
    Frames(60);
    const Ref<Label>& text = ZelkW5Modal::Current->text;
    const auto corners = Game->Box().WorldCorners();
    // The size is turned into a share of the screen's height: the font size times the label's
    // scale in the world, divided by the canvas's height from its lower left to its upper left
    // corner. This way the root's and the panel's scales are counted too.
    const float share = text->FontSizeInUse() * text->MyNode().World().Up.Y / (corners[1].Y - corners[0].Y);
    EXPECT_GE(share, 0.029f) << "two millimetres";
    EXPECT_LE(share, 0.036f);
}

TEST_F(Letters, OfATurnedTextStay)
{
    const Ref<Label> upright = Text("Kritik", {20, 40, 60, 16});
    // There is plenty of room around this label, so the turn alone is what keeps it at 14.
    upright->Box().Turn(-90);
    Grow();
    EXPECT_EQ(upright->FontSizeInUse(), 14);
}

TEST_F(Letters, GiveWayToANeighbourThatGetsItsTextLater)
{
    // The empty value takes up no room at first, so name may grow over its place. Once value has a
    // text, name must shrink again, but not below the 14 it was made with.
    const Ref<Label> name = Text("Kritik Hasar", {20, 40, 80, 16}), value = Text("", {110, 40, 80, 16});
    Grow();
    const float alone = name->FontSizeInUse();
    value->SetText("1250");
    Frames(60);
    EXPECT_LE(Seen(name).Right(), Seen(value).X);
    EXPECT_LT(name->FontSizeInUse(), alone);
    EXPECT_GE(name->FontSizeInUse(), 14);
}

TEST_F(Letters, OfAListGrowToOneSize)
{
    Panel->Add<ZelkW5LettersAlike>();
    const Ref<Label> brief = Text("Okçu", {20, 40, 100, 16}), lengthy = Text("Kızıl Büyücü", {20, 70, 100, 16}),
                     heading = Text("Sınıf", {20, 100, 100, 14}, Align::MidlineLeft, 12);
    // The numbers start 2 units after the boxes to their left, which end at 120, and so limit how
    // far those can grow. The longer name then sets the size for the shorter one as well.
    for (const float y : {40.0f, 70.0f, 100.0f})
        Text("9", {122, y, 20, 16});
    Grow();
    EXPECT_EQ(brief->FontSizeInUse(), lengthy->FontSizeInUse());
    EXPECT_GT(lengthy->FontSizeInUse(), 14);
    EXPECT_LT(lengthy->FontSizeInUse(), Wanted);
    EXPECT_EQ(heading->FontSizeInUse(), Wanted) << "it was made in another size";
}

TEST_F(Letters, FollowTheirTextAndTheirStyle)
{
    const Ref<Label> label = Text("12", {300, 40, 80, 16});
    Grow();
    EXPECT_EQ(label->FontSizeInUse(), Wanted);
    label->SetText("12 bin 500");
    Frames(60);
    EXPECT_LE(Seen(label).Right(), Panel->Area().Right());
    EXPECT_GE(label->FontSizeInUse(), 14) << "no smaller than it was made";
    label->SetText("12");
    Frames(60);
    EXPECT_EQ(label->FontSizeInUse(), Wanted);
    // Without this call a size set by hand could be replaced by the fitted one; afterwards 30
    // stays, even though it is above the wanted size.
    label->StopAutoSize();
    label->SetFontSize(30);
    Frames(60);
    EXPECT_EQ(label->FontSizeInUse(), 30);
}

}
