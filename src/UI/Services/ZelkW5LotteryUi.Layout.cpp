/*
 * Builds the lottery window: the frame first, then cells and texts, then the buttons and the
 * Escape handler. Places are fixed offsets in a window of 662 by 590. Price and list labels start
 * empty and the cells get their items later, when Show and the spins write to the widgets kept
 * here.
 */
#include "UI/Services/ZelkW5LotteryUi.h"
#include "Base/Log.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkLottery.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkW5Pieces::Caption;

namespace {

// Sixteen places, clockwise from the top. BuildCells keeps this order in _ring and Light compares
// a spin's position with that index, so the order here is the path of the light.
constexpr Vec2 Ring[] = {{181, 121}, {227, 134}, {273, 166}, {303, 211}, {317, 256}, {305, 302}, {277, 348}, {229, 384},
                         {183, 400}, {134, 386}, {87, 355},  {53, 308},  {39, 258},  {52, 210},  {87, 163},  {133, 132}};
// Each row is its y and the x of its five cells, which makes fifteen cells for what can be won.
constexpr std::pair<float, std::array<float, 5>> ShowRows[] = {
    {101, {407, 453, 499, 545, 591}}, {168, {406, 452, 498, 544, 590}}, {232, {407, 453, 498, 543, 588}}};

}

void ZelkW5LotteryUi::Build()
{
    constexpr float middle = 203;
    // Has to come first, since WindowRect is null until the window exists and the cells, texts and
    // buttons are all made in it.
    BuildWindow(*this, "UINewSuperBox", Size);
    _close = ZelkW5KitYapi::Header(_w, ZelkW5Ui::Capitals("W5.CEKILIS.TITLE"), "BN_Close");
    _close->Clicked.Add([this] { ClickClose(); });
    BuildCells();
    BuildTexts();
    _start = AddButton("BN_Start", "W5.CEKILIS.START", [this] { ClickStart(); });
    _stop = AddButton("BN_Stop", "W5.CEKILIS.STOP", [this] { ClickStop(); });
    _get = AddButton("BN_Get", "W5.CEKILIS.GET", [this] { ClickGet(); });
    _start2 = AddButton("BN_Start2", "W5.CEKILIS.START17", [this] { ClickStart17(); });
    _get2 = AddButton("BN_Get2", "W5.CEKILIS.GET17", [this] { ClickGet17(); });
    for (const Ref<ZelkW5Button>& paid : {_start, _start2})    // they come up where the prize was taken
        paid->MyNode().Add<Engine::Ui::FirstPressOnly>();
    const bool isPhone = ZelkW5Mobil::On();
    // Apply shows exactly one of these three in every phase, so they can lie on one another. The
    // same holds for the two below. The rows stand 51 apart on a phone and 38 otherwise.
    ShareAPlace({_start, _stop, _get}, {middle, isPhone ? 458.0f : 466}, 0);
    ShareAPlace({_start2, _get2}, {middle, isPhone ? 509.0f : 504}, 150);
    // Escape goes straight to CloseNow, so a disabled close button does not stop it; only the
    // guard time after the start of a spin does.
    CloseOnEscape([this] { return Shown(); }, [this] { CloseNow(); });
    Base::Log::Info("[W5-CEKILIS] kuruldu");
}

void ZelkW5LotteryUi::BuildCells()
{
    constexpr float ringArea = 41, area = 44;
    const Ref<Box> win = WindowRect();
    // The size is read before the new cell is added, so the number in the name equals the cell's
    // index, from Item_Get0 to Item_Get15.
    for (const Vec2& at : Ring)
        _ring.push_back(ZelkW5F2ItemCell::Create(win, "Item_Get" + std::to_string(_ring.size()), at.X, at.Y, ringArea, ringArea));
    _centre = ZelkW5F2ItemCell::Create(win, "Item_Get", Centre.X, Centre.Y, area, area);
    for (const auto& [y, columns] : ShowRows)
        for (const float x : columns) {
            // Levels count from 0 and items from 1. The eighth cell finds a size of 7: 7 / 5 = 1
            // and 7 % 5 + 1 = 3, so it is Level1_Item3.
            const std::string name =
                Base::Format("Level{0}_Item{1}", _show.size() / columns.size(), _show.size() % columns.size() + 1);
            _show.push_back(ZelkW5F2ItemCell::Create(win, name, x, y, area, area));
        }
}

void ZelkW5LotteryUi::BuildTexts()
{
    using ZelkW5Ui::TL;
    const Ref<Box> win = WindowRect();
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const auto heading = [&](const Ref<Box>& place, uint32_t text) {
        Caption(place, ZelkW5Wording::Text(text), {.size = look.sizeSecondary, .color = {0, 1, 0, 1}, .align = Align::Center});
    };
    // The lists have a fixed height, so text that is too long wraps and is then cut instead of
    // running out of the box.
    const auto list = [&](const Ref<Box>& place, Align align) {
        const Ref<Label> label = Caption(place, "", {.size = look.sizeMin, .color = {1, 1, 0, 1}, .align = align, .wraps = true});
        label->SetOverflow(Engine::Ui::Overflow::Cut);
        return label;
    };
    heading(TL("Awarder", win, 390, 312, 98, 20), Items::ZelkLottery::AwarderTitle);
    heading(TL("GanYan", win, 501, 312, 152, 20), Items::ZelkLottery::WordsTitle);
    _awarders = list(TL("ListAwarders", win, 390, 340, 98, 220), Align::Top);
    _records = list(TL("ListRecords", win, 501, 340, 152, 220), Align::TopLeft);
    // Both prices stay empty until Show works them out, so each opening shows the current price.
    _price = Caption(win, "Spend_Tip", {12, 562, 176, 20}, "", {.size = look.sizeSecondary, .color = look.txt});
    _price2 = Caption(win, "Spend_Tip2", {192, 562, 300, 20}, "", {.size = look.sizeSecondary, .color = look.txt});
}

}
