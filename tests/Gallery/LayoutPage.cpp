/*
 * Builds a sample storage dialog from a text description and fills its grid with slots, so that
 * parsed layout, cloning, partial image fill and outlined text appear in one picture. The text is
 * read into a template, a copy of the template is hung under a new canvas, and the slots are then
 * added in code to the copy's GRID node.
 */
#include "Gallery/Page.h"

#include "Engine/Assets/Template.h"
#include "Engine/Assets/TreeReader.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"

using namespace Zelk::Engine;
using namespace Zelk::Engine::Ui;

namespace {

/// A dialog as the files under ZelkUI/Win describe them.
constexpr const char* Depot = R"(
layer 5
Box { place { anchor 0.5 0.5, sizeDelta 420 360 } }
Image { color #2A2018F2 }
node FRAME { Box { place 0 0 420 2 }, Image { color #C9A24A, pointerTarget false } }
node TITLE {
    Box { place 0 8 420 28 }
    Label { text "Depo", color #F2D58A, style { size 20, bold true, align Midline, characterSpacing 8 }, effects { underlay { softness 0.5, dilate 0.35 } } }
}
node BN_CLOSE {
    Box { place 388 8 24 24 }
    Image { color #7A2E22 }
    Button { }
    node X { Box { place 0 0 24 24 }, Label { text "×", style { size 20, align Midline } } }
}
node GRID {
    Box { place 20 48 380 230 }
    Grid { columns 8, cell 44 44, spacing 4 3 }
}
node MONEY {
    Box { place 20 286 200 24 }
    Label { text "1.250 altın 40 gümüş", color #C9A24A, style { size 15, align MidlineLeft } }
}
node BTN_SORT {
    Box { place 160 318 100 30 }
    Image { color #5A452A }
    Button { }
    node TEXT { Box { place 0 0 100 30 }, Label { text "Düzenle", style { size 15, align Midline } } }
}
node BTN_LOCK {
    Box { place 280 318 100 30 }
    Image { color #5A452A }
    Button { interactable false }
    node TEXT { Box { place 0 0 100 30 }, Label { text "Kilitle", color #FFFFFF80, style { size 15, align Midline } } }
}
)";

// The template is static, so the text is parsed on the first visit only; a later visit clones it
// again under that visit's new canvas. Whatever is added below goes into the clone and leaves the
// template as it was read.
void Build()
{
    const auto canvas = Canvas::Create("Canvas");
    canvas->SetReferenceSize({960, 540});
    static const Template layout("DepotDlg", [](Node& root) { TreeReader::Read(Depot, "DepotDlg", root); });
    const Ref<Node> window = layout.Clone(&canvas->MyNode());
    const Ref<Node> grid = window->FindChild("GRID");
    for (int i = 0; i < 40; i++) {
        const Ref<Box> slot = Box::Create("Slot", Box::Of(*grid));
        slot->Add<Image>()->SetColor(Color::Of(20, 16, 12));
        // Leaves the last four of each seven slots empty: 0, 1 and 2 are filled, 3 to 6 are not, 7
        // is filled again.
        if (i % 7 > 2)
            continue;
        const Ref<Image> sweep = Box::Create("Sweep", slot, {{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {-6, -6}})->Add<Image>();
        sweep->SetColor(Color::Of(70 + i * 3, 90, 150 - i * 2));
        // Runs from 1/41 for slot 0 to 38/41 for slot 37, so no sweep is quite empty or quite
        // full.
        sweep->SetFill({Image::Side::Top, true, false, float(i + 1) / 41});
        const Ref<Label> count = Box::Create("Count", slot, {{0, 0}, {1, 1}, {0.5f, 0.5f}, {}, {-6, -4}})->Add<Label>();
        count->SetText(std::to_string(i + 1));
        count->SetFontSize(12);
        count->SetAlign(Align::BottomRight);
        count->SetOutline(0.25f, {0, 0, 0, 1});
    }
}

const Gallery::Page page("ui-layout", &Build);

}
