/*
 * Builds the legacy star chart window: a frame with three tabs, one region for each, and an info
 * text below. The cells of the chart and augury regions go into one flat _cells list, and a cell's
 * index in it is what its right click passes on. Buttons hand their requests to Run, FuseAll or
 * AskBuy. The shop region starts empty, and its rows are added by BuildShopRows once Redraw first
 * shows that tab.
 */
#include "UI/Character/ZelkStarChartUi.h"
#include "Base/Format.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkXingHunParams.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/UiPart.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;
using ZelkUiKit::PlacedButton;

namespace {

constexpr float CellSize = 40, SoulPitch = 44;

// Row height, row position, list height and scroll step all derive from this, so they stay in
// agreement. Phones get taller rows.
float OfferPitch() { return ZelkW5Mobil::On() ? 48 : 28; }

// The y of a place counts upwards from the parent's top edge, so places inside the parent have a
// negative y.
Ref<Box> AtTopLeft(std::string_view name, const Ref<Box>& parent, Vec2 at, Vec2 size)
{
    return ZelkUiKit::Rect(name, parent, TopLeft, TopLeft, TopLeft, at, size);
}

// The box is anchored to both upper corners, so size.x is added to the parent's width: 0 fills it,
// and -6 leaves 6 units free.
Ref<Box> AcrossTop(std::string_view name, const Ref<Box>& parent, float y, Vec2 size)
{
    return ZelkUiKit::Rect(name, parent, {0, 1}, {1, 1}, {0.5f, 1}, {0, y}, size);
}

void LabelAt(const Ref<Box>& region, std::string_view text, Vec2 at, float width)
{
    ZelkUiKit::Text(AtTopLeft("Yazi", region, at, {width, 16}), text, 11, {0.7f, 0.7f, 0.7f}, Align::MidlineLeft)->SetWrap(false);
}

}

const UiPart legacyStarChartPart =
    OnCanvas<ZelkStarChartUi>(420, [](ZelkGameUi& ui) { ui.StarChart = ZelkStarChartUi::Build(ui.canvas, ui.client); });

Ref<ZelkStarChartUi> ZelkStarChartUi::Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client)
{
    const Ref<ZelkStarChartUi> ui = Hold<ZelkStarChartUi>("YildizHaritasi", canvas, client);
    ui->BuildWindow();
    // Closing goes through ToggleLegacy, not straight to ShowWin, so that leaving an open shop is
    // reported to the module. It is a toggle, so it closes the window only because Esc asks Open
    // first.
    ZelkW5Esc::Register(
        ui, ZelkW5Esc::Window, [ui] { return ui->Open(); },
        [ui] {
            ui->ToggleLegacy();
            return true;
        });
    return ui;
}

// The order matters: UsePanel comes before whatever is placed in Win, the regions before their
// contents, and the font pass after the texts it must reach.
void ZelkStarChartUi::BuildWindow()
{
    UsePanel("YildizPenceresi", {0.5f, 0.5f}, {-80, 20}, {460, 560});
    Title = ZelkUiKit::Text(AcrossTop("Baslik", Win, -10, {0, 24}), "YILDIZ RUHU", 18, ZelkUiKit::OptionColor, Align::Center);
    PlacedButton(Win, "Kapat", {{1, 1}, {-8, -8}, {66, 22}}, [this] { ToggleLegacy(); });

    constexpr struct {
        const char *Caption, *Region;
    } tabs[] = {{"Harita", "Harita"}, {"Kehanet", "Kehanet"}, {"Puan dükkânı", "PuanDukkani"}};
    const bool isPhone = ZelkW5Mobil::On();    // larger letters, and a finger
    // On a phone the third tab starts at 12 + 124 * 2 = 260 and ends at 380; otherwise it starts
    // at 232 and ends at 338. Both fit the panel's width of 460.
    const float tabW = isPhone ? 120 : 106, top = isPhone ? 94 : 70;
    for (int32_t tab = 0; const auto& [caption, region] : tabs) {
        _tabs.push_back(PlacedButton(Win, caption, {TopLeft, {12 + (tabW + 4) * float(tab), isPhone ? -42.0f : -40}, {tabW, 24}},
                                     [this, tab] { ShowTab(tab); }));
        // The counter moves on only here, after the button has copied its own number. The table's
        // order must match ChartTab, AuguryTab and ShopTab, which index _regions.
        _regions[size_t(tab++)] = ZelkUiKit::Stretch(region, Win, 12, 12, top, 90);
    }
    BuildChart(_regions[ChartTab]);
    BuildAugury(_regions[AuguryTab]);
    BuildShop(_regions[ShopTab]);
    // The text takes up 10 + 74 = 84 units at the bottom, within the 90 the regions leave free.
    _info = ZelkUiKit::Text(ZelkUiKit::Rect("Bilgi", Win, {0, 0}, {1, 0}, {0.5f, 0}, {0, 10}, {-24, 74}), "", 12, Color(),
                            Align::TopLeft);
    ZelkPanelWindowKit::UseGameFont(&Win->MyNode());
    // A regular refresh also picks up values that are read without a subscription, such as the
    // player's level that opens page tabs.
    RefreshEvery(1);
}

void ZelkStarChartUi::AddCells(const Ref<Box>& region, int32_t panel, int32_t width, int32_t height, Vec2 at)
{
    for (int32_t y = 0; y < height; y++)
        for (int32_t x = 0; x < width; x++) {
            // Cells step right by x and down by y: with at = {4, -30}, cell (2, 1) lands at {92,
            // -74}. A pitch of 44 leaves a gap of 4 between cells of 40.
            const Ref<Box> box = AtTopLeft(Format("H{0}_{1}_{2}", panel, x, y), region,
                                           at + Vec2{float(x), float(-y)} * SoulPitch, {CellSize, CellSize});
            // The size before push_back is the index this cell is about to get, so the handler
            // must be set first.
            box->Add<ZelkClickRelay>()->onRight = [this, index = _cells.size()] { RightClick(index); };
            _cells.push_back({{panel, x, y},
                              ZelkUiKit::Panel(box, CellColor, /*frame*/ false),
                              Drawn(ZelkUiKit::Stretch("Simge", box, 3, 3, 3, 3), nullptr),
                              ZelkUiKit::Text(ZelkUiKit::Stretch("Sv", box, 2, 2, 1, 1), "", 10, Color(), Align::BottomRight)});
            _cells.back().Icon->SetKeepsAspect(true);
        }
}

void ZelkStarChartUi::BuildChart(const Ref<Box>& region)
{
    // Pages count from 1. The button of page 3 starts at 80, and a width of 36 leaves 4 units
    // between buttons.
    for (int32_t page = 1; page <= Module::Pages; page++)
        _pageTabs.push_back(PlacedButton(region, std::to_string(page), {TopLeft, {40 * float(page - 1), 0}, {36, 22}},
                                         [this, page] { ShowPage(page); }));
    // One grid serves all pages: CurrentPage is a placeholder that CellPanel turns into the panel
    // of the chosen page, so changing the page needs no new cells.
    AddCells(region, CurrentPage, Module::PageSize.Width, Module::PageSize.Height, {4, -30});
    AddCells(region, Module::Single, 1, 1, {180, -74});
    LabelAt(region, "Tekli", {180, -112}, 60);
    AddCells(region, Module::Main, Module::MainSize.Width, Module::MainSize.Height, {250, -30});
    PlacedButton(region, "Hepsini birleştir", {BottomLeft, {}, {150, 24}},
                 [this] { FuseAll(Module::Single, Module::Main, &Module::ComposeAllIntoSingle); });
}

void ZelkStarChartUi::BuildAugury(const Ref<Box>& region)
{
    AddCells(region, Module::Augury, Module::AugurySize.Width, Module::AugurySize.Height, {4, -10});
    AddCells(region, Module::AuguryOne, 1, 1, {4, -110});
    LabelAt(region, "Birleştirme yuvası", {50, -116}, 200);

    // Lambdas and member functions both fit Op. The level is raised to at least 0, just as Info
    // does for the price it shows.
    const struct {
        const char* Caption;
        Vec2 At;
        float Width;
        Op Request;
    } buttons[] = {
        {"Kehanete bak", {0, 30}, 84, [](Module& module) { return module.AuguryOnce(std::max(0, module.AuguryLevel)); }},
        {"Hepsine bak", {88, 30}, 84, &Module::AuguryAll},
        {"Beyazları sat", {176, 30}, 110, [](Module& module) { return module.SellAll(1); }},
        {"Hepsini al", {0, 0}, 84, &Module::PickAll}};
    for (const auto& button : buttons)
        PlacedButton(region, button.Caption, {BottomLeft, button.At, {button.Width, 24}},
                     [this, request = button.Request] { Run(request); });
    // Kept out of the table because it goes through FuseAll instead of straight to Run.
    PlacedButton(region, "Birleştir", {BottomLeft, {88, 0}, {84, 24}},
                 [this] { FuseAll(Module::AuguryOne, Module::Augury, &Module::ComposeAugury); });
}

void ZelkStarChartUi::BuildShop(const Ref<Box>& region)
{
    ZelkUiKit::Panel(region, {0, 0, 0, 0.35f}, /*frame*/ false);
    // Cuts off the rows that are scrolled out of the region.
    region->Add<Engine::Ui::RectMask>();
    _shopList = AcrossTop("Icerik", region, 0, {});
    const Ref<Engine::Ui::ScrollView> scroll = region->Add<Engine::Ui::ScrollView>();
    scroll->SetContent(_shopList);
    scroll->Step = OfferPitch();
}

// Must not run again once it has added rows, since it appends and ShopRows goes on counting. With
// no offers ShopRows stays 0, and Redraw tries again next time.
void ZelkStarChartUi::BuildShopRows()
{
    for (const auto& offer : Module::Params().Shop.Rows) {
        // With a pitch of 28 the fourth row sits at -28 * 3 - 2 = -86 and is 26 high, which leaves
        // 2 units between rows.
        const Ref<Box> row =
            AcrossTop(Format("Mal{0}", ShopRows), _shopList, -OfferPitch() * float(ShopRows) - 2, {-6, OfferPitch() - 2});
        ZelkUiKit::Panel(row, {0.15f, 0.12f, 0.1f, 0.55f}, /*frame*/ false);
        const Markup text = ZelkUiKit::Own(Markup("{0}  <size=85%><color=#FFD84A>{1} puan</color></size>"))
                                .With(ZelkUiKit::ItemName(offer.ItemId), offer.Value);
        ZelkUiKit::Text(ZelkUiKit::Stretch("Ad", row, 8, 70, 0, 0), text, 13, Color(), Align::MidlineLeft)->SetWrap(false);
        PlacedButton(row, "Al", {{1, 0.5f}, {-4, 0}, {56, OfferPitch() - 6}},
                     [this, offer] { AskBuy(offer.Id, offer.ItemId, offer.Value); });
        ShopRows++;
    }
    _shopList->SetHeight(OfferPitch() * float(ShopRows) + 4);
    // These rows are made after the font pass in BuildWindow and need their own.
    ZelkPanelWindowKit::UseGameFont(&_shopList->MyNode());
    ZelkW5Mobil::GrowPanel(Win);
}

}
