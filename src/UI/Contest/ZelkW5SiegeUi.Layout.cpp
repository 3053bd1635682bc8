/*
 * Builds the widgets of the siege windows and leaves them hidden, for other methods of the class
 * to fill, place and show. BuildPage makes the map page with its city icons and name plates when a
 * map window is attached, while Build runs BuildInfo, BuildResult and BuildStrip for the city
 * window, the result window and the victory or defeat strip. Pointer events on the map picture
 * pass through Catcher, which turns them into map pixels for HoverPx and ClickPx. PowerPage,
 * InfoRect, ResultRect and StripRect are assigned at the end of their methods, so a set reference
 * stands for a finished widget tree.
 */
#include "UI/Contest/ZelkW5SiegeUi.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RawImage.h"
#include "Features/Contest/ZelkSiege.h"
#include "UI/Contest/SiegeTexts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Contest::ZelkSiege;
using ZelkW5Ui::Stretch;
using ZelkW5Ui::Th;
using ZelkW5Ui::Up;
namespace Yapi = ZelkW5KitYapi;

namespace {

const Color Shade = Color::Of(0, 0, 0, 200);

/// Tells the window where on the map the pointer is.
class Catcher : public Engine::Component,
                public Engine::Ui::MoveHandler,
                public Engine::Ui::ExitHandler,
                public Engine::Ui::ClickHandler {
public:
    // Must be set before the first pointer event, as the handlers use it unchecked; BuildPage does
    // so right after adding the component.
    Ref<ZelkW5SiegeUi> owner;

    void PointerMoved(PointerEvent& e) override { owner->HoverPx(PointOf(e)); }
    void PointerLeft(PointerEvent&) override { owner->SetHover(-1); }
    void PointerClicked(PointerEvent& e) override
    {
        if (e.Button == Engine::Ui::PointerButton::Left)
            owner->ClickPx(PointOf(e));
    }

private:
    Vec2 PointOf(const PointerEvent& e) const
    {
        // ShareAt counts Y upwards while map pixels count downwards, hence the flip: a share of
        // (0.5, 0.25) lands at half of MapW and three quarters of MapH. With no share, the -1 pair
        // becomes (-MapW, 2 * MapH), a point outside the map.
        const Vec2 share = Box::Of(MyNode())->ShareAt(e.Position).value_or(Vec2{-1, -1});
        return {share.X * ZelkW5SiegeUi::MapW, (1 - share.Y) * ZelkW5SiegeUi::MapH};
    }
};

/// A kit window through which the map doesn't shine; hidden.
Ref<ZelkUiWindow> OpaqueWindow(const Ref<Box>& parent, std::string_view name, Vec2 size)
{
    const Ref<ZelkUiWindow> window = Yapi::Window(parent, name, size, Middle, Middle);
    window->MyNode().SetActive(false);
    // The backing is made after the kit's own children, so it has to be moved to first sibling or
    // it would cover them. Its alpha is forced to 1 whatever the theme colour carries.
    ZelkW5Ui::Img(Stretch("W5OpakZemin", &window->Rect(), 2, 2, 2, 2), Th().inkSolid.WithAlpha(1))->MyNode().SetFirstSibling();
    return window;
}

Ref<Label> TallyCell(const Ref<Box>& window, const std::string& name, const Engine::Rect& at, std::string_view text,
                     const Color& color, Align align)
{
    // Text starts at the secondary size and may shrink to 10 when the cell is too narrow for it.
    return Caption(window, name, at, text, {.size = Th().sizeSecondary, .color = color, .align = align, .minSize = 10});
}

}

ZelkW5SiegeUi::Portrait ZelkW5SiegeUi::MakePortrait(const Ref<Box>& window, std::string_view name, float x, float y)
{
    // The frame stays hidden until Portrait::Show receives a sprite. The picture sits 1 pixel
    // inside it, so a 92 by 97 frame holds 90 by 95.
    const Ref<Box> frame = Area(window, name, {x, y, 92, 97});
    Framed(frame, Th().line, Th().inkSolid);
    frame->SetActive(false);
    return {frame, Drawn(Stretch("Resim", frame, 1, 1, 1, 1), nullptr)};
}

void ZelkW5SiegeUi::BuildPage(const Ref<Box>& parent)
{
    // City plates and the hover tag share this size, which ZelkW5Mobil may adjust for legibility.
    const float nameSize = ZelkW5Mobil::Legible(Th().sizeSecondary);
    const Ref<Box> page = Area(parent, "W5GucHaritasi", {0, 0, MapW, MapH});
    page->SetActive(false);
    ZelkW5Ui::Img(Stretch("Cerceve", page, -1, -1, -1, -1), Th().line);
    // Without a ground picture the image is filled with the dark theme colour, so the page still
    // has a surface that takes the pointer.
    const Ref<Image> ground =
        ZelkW5Ui::Img(Stretch("PIC_BG", page), SiegeTexts::Ground(), SiegeTexts::Ground() ? Color{} : Th().inkSolid);
    ground->PointerTarget = true;
    ground->Box().Add<Catcher>()->owner = this;
    _glow = Stretch("Vurgu", page)->Add<Engine::Ui::RawImage>();
    // The glow covers the whole ground, so as a pointer target it would keep move and click events
    // from the Catcher below it.
    _glow->PointerTarget = false;
    _glow->SetEnabled(false);

    // Icons are made in a loop of their own, before any plate, so that a neighbouring city's icon
    // can't lie over a name plate. IconAt holds top left corners, whereas PlateAt holds centres.
    for (size_t i = 0; i < _cities.size(); i++)
        _cities[i].Icon = Drawn(Area(page, "PIC_Kong_" + std::to_string(i), {IconAt[i].X, IconAt[i].Y, 42, 38}), nullptr);
    for (size_t i = 0; i < _cities.size(); i++) {
        const Ref<Box> plate =
            Area(page, "NAMEBK" + std::to_string(i), {PlateAt[i].X - PlateW / 2, PlateAt[i].Y - PlateH / 2, PlateW, PlateH});
        // Keeps the border image, because SetHover recolours it; it starts in the unlit colour,
        // which fits HoverScene being -1 after AttachMap.
        _cities[i].Plate = Framed(plate, Th().goldLo, Th().ink.WithAlpha(0.86f));
        Drawn(Area(plate, "Tur", {3, 3, IconPx, IconPx}), SiegeTexts::TypeIcon(ZelkSiege::Types[i]))->SetKeepsAspect(true);
        // The insets of 26 for the type icon and 6 on the right take 32 pixels from the plate.
        // RedrawPower adds 38 to the measured text, which leaves 6 spare; change these numbers
        // together.
        _cities[i].Owner = Caption(Stretch("Label", plate, 26, 0, 6, 0), "",
                                   {.size = nameSize, .color = OwnerCol, .align = Align::Center, .cut = true});
        _cities[i].Owner->SetOutline(0.18f, Shade);
    }

    // Position and width are placeholders, as SetHover places the tag anew for the city under the
    // pointer. The text insets of 8 on both sides are covered by the 20 pixels added there.
    _hoverTag = Area(page, "SehirAdi", {0, 0, 160, 24});
    Framed(_hoverTag, Th().gold, Th().inkSolid.WithAlpha(0.94f));
    _hoverText =
        Caption(Stretch("Yazi", _hoverTag, 8, 0, 8, 0), "", {.size = nameSize, .color = Th().goldHi, .align = Align::Center});
    _hoverTag->SetActive(false);
    PowerPage = page;
}

void ZelkW5SiegeUi::BuildInfo()
{
    // Right edge that the button row is aligned to, 12 pixels inside the window.
    constexpr float Right = InfoW - 12;
    const float top = Th().windowHeaderH;
    const Ref<ZelkUiWindow> kit = OpaqueWindow(Scaled, "NUI_PowerMap_Info", {InfoW, InfoH});
    const Ref<Box> window = &kit->Rect();
    // The title goes onto the kit window's own plate, found by child name and dereferenced
    // unchecked, so the kit has to supply a child called W5Plaka.
    _infoTitle = ZelkW5Ui::PlainName(ZelkW5Ui::Header(Box::Of(*window->MyNode().FindChild("W5Plaka")), "", top));
    _infoTitle->SetColor(Th().goldHi);
    Yapi::Close(kit, "BN_Close")->Clicked.Add([this] { CloseInfo(); });

    const Ref<Box> picture = &Patch(window, "PIC_PowerMap_Kong", {12, top + 8, 240, 240}, Th().line)->Box();
    _infoMap = ZelkW5Ui::Img(Stretch("Resim", picture, 1, 1, 1, 1), Th().inkSolid);
    _infoKing = MakePortrait(window, "King", 381, top + 8);
    _infoType = Drawn(Area(window, "Tur", {337, top + 40, 32, 32}), nullptr);
    _infoType->SetKeepsAspect(true);
    // Rows are 20 high from top + 113, so row 3 starts at top + 173; odd rows get a faint band.
    // InfoKeys sets the order, which has to match the values array in RedrawInfo.
    for (size_t row = 0; row < InfoKeys.size(); row++) {
        const float y = top + 113 + 20 * float(row);
        const std::string key = InfoKeys[row];
        if (row % 2)
            Patch(window, "Satir" + std::to_string(row), {266, y, 322, 20}, {1, 1, 1, 0.04f});
        TallyCell(window, "Cap_" + key, {270, y, 104, 20}, SiegeTexts::T(key), Th().gold, Align::MidlineLeft);
        _infoVal[row] = TallyCell(window, "Lable_" + key, {376, y, 208, 20}, "", {}, Align::MidlineRight);
    }

    // Both buttons are made at 0, 0 because their common width is known only once both captions
    // exist; the real places follow below.
    const auto result =
        Yapi::Button(window, "BN_Result", SiegeTexts::T("BTN_RESULT"), /*primary*/ true, [this] { AskResult(); }, 0, 0);
    _back = Yapi::Button(window, "BN_Back", SiegeTexts::T("BTN_BACK"), /*primary*/ false, [this] { ReturnToCity(); }, 0, 0);
    const float width = Yapi::CommonWidth({result, _back});
    // Laid out from the right edge: with a width of 100, the back button starts at Right - 100 and
    // the result button at Right - 200 - BtnGap.
    ZelkW5Ui::PlaceTL(result->Rect(), Right - 2 * width - Yapi::BtnGap, top + 258, width, Yapi::BtnH);
    ZelkW5Ui::PlaceTL(_back->Rect(), Right - width, top + 258, width, Yapi::BtnH);
    // Returning stays disabled until RedrawInfo learns from the siege whether it is allowed. This
    // needs _back, so it can't move above the button's creation.
    SetReturn(false);
    InfoRect = window;
}

void ZelkW5SiegeUi::BuildResult()
{
    // Indexed by row alongside RowKeys, so it needs a name for every key, in the order in which
    // RedrawResult lists its cells.
    constexpr const char* CellNames[] = {"Bangpai_", "Gongxun_", "Killnum_", "Money_", "Mvp_"};
    constexpr float RowH = 22, CellW = ColW + 16;
    // Vertical positions build on one another: portraits at top + 44, leader names at top + 145,
    // the first row at top + 169. Moving one shifts whatever lies below it.
    const float top = Th().windowHeaderH, portraits = top + 44, leaders = portraits + 101, rows = leaders + 24;
    const Ref<ZelkUiWindow> kit = OpaqueWindow(Scaled, "BattleResultDlg", {ResW, ResH});
    const Ref<Box> window = &kit->Rect();
    Yapi::Header(kit, Up(SiegeTexts::T("RES_TITLE")), "CLOSE")->Clicked.Add([this] { CloseResult(); });

    const TextLook heading{.size = 16, .color = Th().gold, .spacing = 2};
    // Kept as a member because ShowWinner measures this heading to put the win or lose word beside
    // it.
    _attack = Caption(window, "PIC_GONGJI", {16, top + 8, 150, 24}, Up(SiegeTexts::T("RES_ATTACK")), heading);
    Caption(window, "PIC_FANGSHOU", {543, top + 8, 150, 24}, Up(SiegeTexts::T("RES_DEFEND")), heading);
    // The win and lose words have no place of their own yet. ShowWinner decides which side gets
    // which and moves them, before RedrawResult opens the window.
    _resWin = Caption(window, "PIC_WIN", {0, 0, 130, 26}, Up(SiegeTexts::T("RES_WIN")),
                      {.size = 20, .color = Th().goldHi, .spacing = 2});
    _resLose = Caption(window, "PIC_DEFEAT", {0, 0, 130, 26}, Up(SiegeTexts::T("RES_LOSE")),
                       {.size = 20, .color = Color::Of(255, 122, 102), .spacing = 2});
    _resWin->SetOutline(0.15f, Shade);
    _resLose->SetOutline(0.15f, Shade);
    Patch(window, "Cizgi", {12, top + 34, 776, 1}, Th().gold.WithAlpha(0.5f));
    _resCity = Caption(window, "Sehir", {MidX, portraits - 6, MidW, 24}, "",
                       {.size = 18, .color = Th().goldHi, .align = Align::Center, .minSize = 12});
    const Ref<Label> versus = Caption(window, "VS", {MidX, portraits + 18, MidW, 60}, SiegeTexts::T("RES_VS"),
                                      {.size = 44, .color = Th().goldHi, .bold = true, .align = Align::Center, .spacing = 2});
    versus->SetItalic(true);

    for (size_t row = 0; row < RowKeys.size(); row++) {
        const float y = rows + RowH * float(row);
        // The bands are made before the side columns' cells, so the cell texts lie on top of them.
        Patch(window, "Satir" + std::to_string(row), {12, y, 776, RowH}, {1, 1, 1, row % 2 ? 0.02f : 0.05f});
        TallyCell(window, std::string("Cap_") + RowKeys[row], {MidX, y, MidW, RowH}, SiegeTexts::T(RowKeys[row]), Th().gold,
                  Align::Center);
    }
    for (size_t i = 0; i < _sides.size(); i++) {
        const std::string column = std::to_string(i);
        _sides[i].King = MakePortrait(window, "Pic_Bangzhu_" + column, ColX[i] + 13, portraits);
        _sides[i].Leader =
            TallyCell(window, "Bangzhu_" + column, {ColX[i] - 8, leaders, CellW, 20}, "", Th().nameCol, Align::Center);
        // Cells start 8 pixels left of the column and are 16 wider than it, so the text stays
        // centred on the column while gaining room on both sides.
        for (size_t row = 0; row < RowKeys.size(); row++)
            _sides[i].Cells[row] = TallyCell(window, CellNames[row] + column,
                                             {ColX[i] - 8, rows + RowH * float(row), CellW, RowH}, "", {}, Align::Center);
    }

    // A badge shared by both sides; ShowWinner moves it to the winner's column and brings it in
    // front of the portraits.
    _lord = Area(window, "PIC_CHENGZHU", {0, 0, 104, 20});
    Framed(_lord, Th().gold, Th().lacquer);
    Caption(_lord, "Yazi", {4, 0, 96, 20}, SiegeTexts::T("RES_LORD"),
            {.size = Th().sizeMin, .color = Th().goldHi, .align = Align::Center, .minSize = 9});
    ResultRect = window;
}

void ZelkW5SiegeUi::BuildStrip()
{
    // The strip hangs on the scaled root rather than in a kit window. A 760 wide strip with 1024
    // by 380 art would be 282.03125 high; OnOutcome sets the height again from the art it loads.
    const Ref<Box> strip = ZelkW5Ui::R("KusatmaSonucSeridi", Scaled, Middle, {0, 90}, {StripW, 282.03125f});
    strip->SetActive(false);
    // Lets clicks pass through the strip to what lies below. UpdateStrip also uses this group to
    // fade art and text together.
    strip->Add<Group>()->SetBlocksPointer(false);
    _stripArt = ZelkW5Ui::Img(Stretch("Resim", strip), Color{});
    // WinBox is in art pixels here, still unscaled; OnOutcome replaces it with a scaled box before
    // the strip is raised.
    _stripText = Caption(strip, "Yazi", WinBox, "", {.size = 40, .color = Th().goldHi, .align = Align::Center, .spacing = 8});
    _stripText->SetOutline(0.2f, Color::Of(0, 0, 0, 220));
    StripRect = strip;
}

}
