/*
 * Builds small layouts by hand and checks what stands in the node tree afterwards. The first test
 * writes a template, a picture and a sheet to a temporary folder, makes that folder the asset
 * root, loads the template and clones it beneath a canvas. The second needs no files: it creates
 * boxes directly, then calls Arrange or Fit itself before reading sizes and corners.
 */
#include "Base/Files.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Fitters.h"
#include "Engine/Ui/Grid.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

constexpr const char* Layout = R"(
layer 5
Box { place { anchor 0.5 0.5, sizeDelta 300 200 } }
Image { sprite "Parts#frame", kind Sliced, color #FFFFFF80 }
node TITLE {
    Box { place 10 4 280 24 }
    Label { text "Üç Çınar <Han>", style { size 14, align MidlineLeft, wrap false, margins 2 }, effects { underlay { softness 0.5 } } }
}
node BTN_OK {
    active false
    Box { place 100 160 96 30 }
    Image { fill { from Top, radial true, amount 0.25 }, kind Filled }
}
)";

}

TEST(UiAssets, ALayoutBecomesAWindow)
{
    const TestData::CleanWorld world;
    const Base::Files::TemporaryFolder folder;
    Base::Files::Write(folder.At() / "ZelkUI/Win/Han.template", Layout);
    Base::Files::Write(folder.At() / "Parts.png", Picture(32, 32).Png());
    Base::Files::Write(folder.At() / "Parts.sheet", "sprites { frame { area 0 0 16 16, border 4 4 4 4 } }");
    Assets::SetRoots({folder.At().string()});

    const auto layout = Assets::Load<Template>("ZelkUI/Win/Han");
    ASSERT_TRUE(layout);
    EXPECT_TRUE(layout->Root().Find<Image>()->Sprite()) << "pictures are taken from layouts that never stand anywhere";
    const Ref<Node> window = layout->Clone(&Canvas::Create("Canvas")->MyNode());
    EXPECT_EQ(Box::Of(*window)->Size(), (Vec2{300, 200}));
    EXPECT_EQ(window->Find<Image>()->Kind(), ImageKind::Sliced);

    const Ref<Node> title = window->FindChild("TITLE"), button = window->FindChild("BTN_OK");
    // The short form "place 10 4 280 24" counts from the parent's upper left corner with y
    // downwards. It becomes anchors and pivot at {0, 1}, and the 4 turns into -4 because boxes
    // count y upwards.
    EXPECT_EQ(Box::Of(*title)->Place(), (Placement{{0, 1}, {0, 1}, {0, 1}, {10, -4}, {280, 24}}));
    const Ref<Label> label = title->Find<Label>();
    EXPECT_EQ(label->ShownText(), "Üç Çınar <Han>");
    // One number after "margins" holds for the four sides.
    EXPECT_EQ(label->Style().Margins, (Insets{2, 2, 2, 2}));
    EXPECT_EQ(label->Effects().Underlay->Softness, 0.5f);
    EXPECT_FALSE(button->Active());
    EXPECT_EQ(button->Find<Image>()->Fill(), (Image::Filling{Image::Side::Top, true, true, 0.25f}));
    // The roots outlive this test while the folder does not, so they are emptied before it goes.
    Assets::SetRoots({});
}

TEST(UiLayout, GridsAndFittersFollowWhatIsThere)
{
    const TestData::CleanWorld world;
    const Ref<Box> list = Box::Create("List", {}, {{}, {}, {0, 1}, {}, {200, 100}});
    const Ref<Grid> grid = list->Add<Grid>();
    grid->Columns = 2;
    grid->Cell = {40, 20};
    grid->Spacing = {5, 2};
    std::vector<Ref<Box>> cells;
    for (int i = 0; i < 4; i++)
        cells.push_back(Box::Create("Cell", list));
    // An inactive cell takes no place, so cells 0, 2 and 3 fill the first three. With two columns,
    // cell 2 stands at x = 40 + 5 = 45 and cell 3 begins the second row at y = -(20 + 2) = -22.
    cells[1]->SetActive(false);
    grid->Arrange();
    const auto corner = [](const Ref<Box>& box) { return Vec2{box->WorldCorners()[1].X, box->WorldCorners()[1].Y}; };
    EXPECT_EQ(corner(cells[2]), (Vec2{45, 0}));
    EXPECT_EQ(corner(cells[3]), (Vec2{0, -22}));
    EXPECT_EQ(cells[3]->Size(), (Vec2{40, 20}));

    const Ref<Label> label = Box::Create("Text", list, {{0, 1}, {0, 1}, {0, 1}, {}, {100, 10}})->Add<Label>();
    label->Box().IgnoresLayout = true;
    label->SetText("a\nb\nc");
    label->Box().Add<TextFitter>()->Fit();
    EXPECT_FLOAT_EQ(label->Box().Height(), label->Style().Font->LineHeight() * label->Style().Size * 3);

    const Ref<Box> picture = Box::Create("Picture", list);
    const Ref<CoverFitter> cover = picture->Add<CoverFitter>();
    cover->Aspect = 16 / 9.0f;
    cover->Fit();
    // The fitter covers the parent of 200 by 100. At 16:9 the full width gives 200 / (16 / 9) =
    // 112.5, which is high enough. At 3:1 it would give only 66.7, so the height of 100 decides
    // and the width grows to 300.
    EXPECT_EQ(picture->Size(), (Vec2{200, 112.5f}));
    cover->Aspect = 3;
    cover->Fit();
    EXPECT_EQ(picture->Size(), (Vec2{300, 100}));
}
