/*
 * Two offline scenarios fill older windows with items and compare what the cells show with the
 * item tables and the grid. The first puts one item of each icon family into the bag, plus one
 * without a shape, and looks at the picture in each cell. The second fills the depot of the star
 * chart except for one cell, to prove both its size and the search for a free place. Both put the
 * items in by hand, take a picture and close the window they opened.
 */
#include "Engine/Core/Application.h"
#include "Engine/Ui/Image.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Items/TezgahStep.h"
#include "SelfTests/Judges.h"
#include "UI/Character/ZelkStarChartUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ZelkItemDb;
using Items::ZelkItemDef;

namespace {

/// Icons of the bag: an item of each family of pictures, and one that has none.
class ZelkSimgeShotTest final : public TezgahStep {
    static std::vector<const ZelkItemDef*> Chosen();
    Routine Play() override;
};

/// The depot of the star chart: four columns, six rows, all within the window.
class ZelkStarGridTest final : public TezgahStep {
    static constexpr int32_t Columns = 4, Rows = 6;
    Routine Play() override;
};

const Scenario::Entry<ZelkSimgeShotTest> iconEntry({.Switch = "-zelkSimgeShot",
                                                    .Tag = "[SIMGE-SHOT]",
                                                    .Kind = ScenarioKind::Offline,
                                                    .World = {.Crid = 800112, .Detail = "simge"},
                                                    .Form = ReportForm::Lines,
                                                    .Files = "ui_simge_",
                                                    .Folder = "b_simge"});
const Scenario::Entry<ZelkStarGridTest> gridEntry({.Switch = "-zelkStarGridTest",
                                                   .Tag = "[YILDIZ-IZGARA-TEST]",
                                                   .Kind = ScenarioKind::Offline,
                                                   .World = {.Place = {454, 763}, .Crid = 800113, .Detail = "yıldız ızgarası"},
                                                   .Form = ReportForm::Lines,
                                                   .Files = "ui_yildiz_",
                                                   .Folder = "b_yildiz"});

std::vector<const ZelkItemDef*> ZelkSimgeShotTest::Chosen()
{
    constexpr int32_t family = 10;    // icons of one kind have ids side by side
    constexpr size_t families = 5;
    // Sorting by id makes the choice the same on every run, whatever order the table has.
    std::vector<const ZelkItemDef*> all = ZelkItemDb::All();
    std::ranges::sort(all, {}, &ZelkItemDef::Id);
    std::map<int32_t, const ZelkItemDef*> first;
    const ZelkItemDef* shapeless = nullptr;
    // Integer division makes the family: icons 1230 to 1239 all give 123, and try_emplace keeps
    // the item with the lowest id. A shape without an icon id fits neither branch, so its item is
    // passed over.
    for (const ZelkItemDef* kind : all)
        if (const auto* const shape = ZelkItemDb::Shape(kind->ShapeId); shape && shape->IconId > 0)
            first.try_emplace(shape->IconId / family, kind);
        else if (!shape && !shapeless)
            shapeless = kind;
    // The map is ordered by family, so these are the five lowest ones. With the shapeless item
    // last there are six at most.
    std::vector<const ZelkItemDef*> chosen;
    for (const auto& [icons, kind] : first)
        if (chosen.size() < families)
            chosen.push_back(kind);
    if (shapeless)
        chosen.push_back(shapeless);
    return chosen;
}

Routine ZelkSimgeShotTest::Play()
{
    const auto kinds = Chosen();
    UI::ZelkBagUi& windows = *client->ui->Items;
    Check(kinds.size() > 1, Format("{0} simge ailesi", kinds.size()));
    // Item i goes to column i of the first row, and the loop after the redraw relies on that to
    // find both the item and its cell.
    for (size_t i = 0; i < kinds.size(); i++)
        Put(kinds[i]->Id, {Items::ZelkPanels::Bag, int32_t(i), 0}, 980000 + uint32_t(i));
    windows.OpenBag();
    windows.Redraw();
    co_await Engine::Seconds(0.6);
    for (size_t i = 0; i < kinds.size(); i++) {
        const ItemPtr item = At(Items::ZelkPanels::Bag, int32_t(i), 0);
        const auto icon = item->Icon();
        const auto& shown = BagCell(int32_t(i), 0)->icon;
        // The shape decides what is expected: with one, the cell must show the very sprite the
        // item gives; without one, the item has no icon and the cell's picture must be switched
        // off.
        const bool hasShape = ZelkItemDb::Shape(kinds[i]->ShapeId) != nullptr;
        Check(bool(icon) == hasShape && (icon ? shown->Enabled() && shown->Sprite() == icon : !shown->Enabled()),
              Format("{0} '{1}' şekil {2}: simge {3}", item->ExcelId, item->Name(), kinds[i]->ShapeId,
                     icon ? "var" : "yok (boş hücre)"));
    }
    // The command line can name the picture, so runs with different tags don't overwrite each
    // other's; otherwise it ends in "sonra".
    co_await Shot("canta_" + Engine::Application::Argument("-zelkShotTag", "sonra"));
    windows.HideBag();
}

Routine ZelkStarGridTest::Play()
{
    constexpr int32_t depot = XingHun::ZelkXingHun::Main, soul = 800000;
    // Stays empty during the loop, so that the search for a free cell has exactly one right
    // answer.
    constexpr Items::ZelkCell last{depot, 2, 4};
    UI::ZelkStarChartUi& window = *client->ui->StarChart;
    undo.SwitchOff(client->ui->StarChart);
    window.ToggleLegacy();
    co_await Frames(2);
    std::vector<std::string> missing, outside;
    for (int32_t y = 0; y < Rows; y++)
        for (int32_t x = 0; x < Columns; x++) {
            const int32_t cell = window.CellIndex(depot, x, y);
            if (cell < 0)
                missing.push_back(Format("{0},{1}", x, y));
            else if (!Judges::IsInside(Judges::ScreenRect(window.CellRect(size_t(cell))), Judges::ScreenRect(window.Win), 0.5f))
                outside.push_back(Format("{0},{1}", x, y));
            // Fills 23 of the 24 cells. The last argument is different for each: x 3, y 2 gives 3
            // + 2 * 4 = 11, so 990011. The item put in afterwards has 990100, well past the
            // highest, 990023.
            if (x != last.X || y != last.Y)
                Put(soul, {depot, x, y}, 990000 + uint32_t(x + y * Columns));
        }
    // Column 4 and row 6 are the first beyond the grid and must have no cell, so a larger grid
    // fails as well as a smaller one.
    Check(missing.empty() && window.CellIndex(depot, Columns, 0) < 0 && window.CellIndex(depot, 0, Rows) < 0,
          "depo 4 sütun × 6 satır (24 hücre; x 4-5 yok, 5. satır var)" + Judges::Named(missing));
    Check(outside.empty(), "24 depo hücresinin hepsi pencerenin içinde (5. satır görünür)" + Judges::Named(outside));
    // The order matters: the search runs while one cell is free, then that cell is filled, and the
    // second search in the check must find nothing.
    const auto free = window.FreeCell(depot, Columns, Rows);
    Put(soul, last, 990100);
    Check(free && free->X == last.X && free->Y == last.Y && !window.FreeCell(depot, Columns, Rows),
          "sayfadan depoya dönüş boş hücreyi 4 × 6 alanında arar");
    co_await Shot("depo");
    window.ToggleLegacy();
}

}

}
