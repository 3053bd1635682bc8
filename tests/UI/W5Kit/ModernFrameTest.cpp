/*
 * Checks that a frame's material takes over the size of its box as soon as that changes, without
 * waiting for a frame, and that C reads colours written as hex digits but turns a colour's name
 * into black, keeping the alpha.
 */
#include "Engine/Render/Material.h"
#include "Stage.h"
#include "UI/W5Kit/ZelkW5ModernFrame.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

struct ModernFrame : KitStage {};

TEST_F(ModernFrame, FollowsItsBox)
{
    const Ref<Box> row = ZelkW5Ui::TL("Row", &Game->Box(), 0, 0, 200, 30);
    ZelkW5ModernFrame::Make(row, ZelkW5ModernFrame::Kind::RowHover, 4);
    const auto material = row->Find<ZelkW5ModernFrame>()->Material();
    ASSERT_TRUE(material);
    EXPECT_NEAR(material->Float("_GlowW"), 2.4f, 0.0001f);
    row->SetSize({300, 40});
    EXPECT_EQ(material->Vector("_RectSize"), (Engine::Vec4{300, 40, 0, 0}));
    EXPECT_EQ(ZelkW5ModernFrame::C("#FF0000", 0.5f), (Color{1, 0, 0, 0.5f}));
    EXPECT_EQ(ZelkW5ModernFrame::C("red", 0.5f), (Color{0, 0, 0, 0.5f}));
}

}
