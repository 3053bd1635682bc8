/*
 * Builds five boxes on Scaled: the waiting box, the tip box, the rank button, the exchange window
 * and the report. Each of the five is switched off before its widgets are added, stores the labels
 * and bars that are filled later, and sets its Rect member at the end. The two windows work out
 * their positions from a few anchors below the header, so their parts shift together. Clicks go to
 * methods of ZelkW5ContestUi, and the report's refresh button asks the battlefield system
 * directly.
 */
#include "UI/Contest/ZelkW5ContestUi.h"
#include "Engine/Ui/Button.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OnWorld.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

// A box is handed to its member last, so that one which is half built stays hidden and unused.
namespace Zelk::UI {

using namespace ZelkW5Pieces;
using ZelkW5Ui::Th;
using ZelkW5Ui::Up;
namespace Yapi = ZelkW5KitYapi;

namespace {

constexpr float Margin = 12, Inner = ZelkW5ContestUi::RepW - 2 * Margin, FrameAlpha = 0.55f;
constexpr Color Well{0, 0, 0, 0.45f};

struct SmallBox {
    Ref<Box> Rect;
    std::array<Ref<Image>, 4> Frame = {};
    ZelkW5ContestUi::Lines Lines = {};
};

// Shared by the waiting and tip boxes, which therefore start out at the same spot. The box is
// switched off before anything is added to it. Lines lie 20 apart, so with a firstLine of 13 the
// second starts at 33.
SmallBox MakeSmallBox(const Ref<Box>& parent, std::string_view name, Vec2 size, float firstLine)
{
    SmallBox box{Area(parent, name, {1280, ZelkW5ContestUi::WaitTop, size.X, size.Y})};
    box.Rect->SetActive(false);
    ZelkW5Ui::Panel(box.Rect, /*shadow*/ true, /*opaque*/ true);
    box.Frame = ZelkW5Ui::Edges(ZelkW5Ui::Stretch("Kenar", box.Rect), Th().gold.WithAlpha(FrameAlpha), 1,
                                {"Cizgi", "Cizgi", "Cizgi", "Cizgi"});
    for (size_t i = 0; i < box.Lines.size(); i++)
        box.Lines[i] = Caption(box.Rect, "Lable" + std::to_string(i + 1), {6, firstLine + 20 * float(i), size.X - 12, 20}, "",
                               {.size = Th().sizeSecondary, .align = Align::Center});
    return box;
}

// The rule lies 24 below y, so callers pass a y about 30 above their content: for the camps, camps
// - 30 puts the line at camps - 6.
void Section(const Ref<Box>& window, const std::string& name, float y, std::string_view key)
{
    Caption(window, name, {Margin + 6, y, Inner - 12, 22}, Up(ContestTexts::T(key)),
            {.size = 14, .color = Th().gold, .spacing = 2});
    ZelkW5Ui::Img(Area(window, name + "_Cizgi", {Margin, y + 24, Inner, 1}), ZelkW5Ui::Fade(), Th().goldLo);
}

Ref<Label> Cell(const Ref<Box>& window, const std::string& name, const Engine::Rect& at, std::string_view text,
                const Color& color, Align align = Align::Center)
{
    return Caption(window, name, at, text, {.size = Th().sizeSecondary, .color = color, .align = align, .minSize = 10});
}

// Returns only the fill, which lies 1 inside a dark track on each side. It starts at 0, so the bar
// looks empty until its amount is set; from is the end it grows out of.
Ref<Image> Bar(const Ref<Box>& window, std::string_view name, const Engine::Rect& at, const Color& color, Image::Side from)
{
    const Ref<Image> fill = ZelkW5Ui::Filled(
        ZelkW5Ui::Stretch("Dolu", &Patch(window, name, at, {0, 0, 0, 0.5f})->Box(), 1, 1, 1, 1), ZelkW5Ui::White(), color);
    fill->SetFill({.From = from, .Amount = 0});
    return fill;
}

}

void ZelkW5ContestUi::BuildWait()
{
    const bool isPhone = ZelkW5Mobil::On();    // there it fits above the target's frame: notices pass by below that
    const SmallBox box = MakeSmallBox(Scaled, "NUIHappyFightingWaitDlg", {WaitW, isPhone ? 70 : WaitH}, isPhone ? 5 : 13);
    ZelkW5OnWorld::KeepBelowWindows(box.Rect);
    const Ref<Box> catcher = ZelkW5Ui::Stretch("Tik", box.Rect);
    MakeClickable(catcher, [this] { WaitClicked(); });
    // Makes one painter for each colour. The frame is captured by value because box is a local,
    // while the painters live on in the hover relay.
    const auto paints = [frame = box.Frame](Color color) {
        return [frame, color] {
            for (const Ref<Image>& edge : frame)
                edge->SetColor(color);
        };
    };
    const Ref<ZelkHoverRelay> hover = catcher->Add<ZelkHoverRelay>();
    hover->enter = paints(Th().goldHi);
    // The same colour and alpha MakeSmallBox gave the frame, so leaving restores it.
    hover->exit = paints(Th().gold.WithAlpha(FrameAlpha));
    _waitLines = box.Lines;
    WaitRect = box.Rect;
}

void ZelkW5ContestUi::BuildTip()
{
    const SmallBox box = MakeSmallBox(Scaled, "NUIHappyFightingTipDlg", {TipW, TipH}, 10);
    // The handle is stretched over the whole box, so it can be dragged from anywhere.
    _tipDrag = ZelkW5WindowDragAny::Within(box.Rect, ZelkW5Ui::Stretch("Tutamak", box.Rect));
    _tipLines = box.Lines;
    TipRect = box.Rect;
}

void ZelkW5ContestUi::BuildRankButton()
{
    const Ref<Box> button = Area(Scaled, "NUISHOWZHANGCHANGUI", {1470, 8, 150, 34});
    button->SetActive(false);
    ZelkW5OnWorld::KeepBelowWindows(button);
    ZelkW5Ui::Panel(button);
    MakeClickable(ZelkW5Ui::Stretch("Tik", button), [this] { RankClicked(); });
    Drawn(Area(button, "Kalkan", {4, 2, 28, 30}), ContestTexts::ButtonShield())->SetKeepsAspect(true);
    Caption(button, "Yazi", {34, 0, 108, 34}, Up(ContestTexts::T("RANK_BTN")),
            {.size = 14, .color = Th().goldHi, .align = Align::Center, .spacing = 2, .minSize = 10});
    RankButtonRect = button;
}

void ZelkW5ContestUi::BuildExchange()
{
    constexpr float Left = 24.5f, PageW = 56, Gap = 8;
    const float top = Yapi::HeaderH(), honourY = top + 257, pagesY = top + 293;
    const Ref<ZelkUiWindow> kit = Yapi::Window(Scaled, "NUI_BSCORE_CHG_ITEM", {ExW, ExH()}, Middle, {1, 0.5f});
    const Ref<Box> window = &kit->Rect();
    window->SetActive(false);
    ZelkW5WindowDragAny::Within(window, ZelkW5Ui::TopStrip("Tutamak", window, 0, 40, 0, top));
    Yapi::Header(kit, Up(ContestTexts::T("EX_TITLE")), "bn_close")->Clicked.Add([this] { CloseExchange(); });

    // This callback holds the locals window and top by reference, so it is good only until
    // BuildExchange returns. Clicked below outlives the method and captures just this.
    _grid = ExchangeGrid::Create(window, Scaled, ExchangeGrid::Currency::Honour, 3, [&](const std::string& name, Vec2 offset) {
        return Yapi::CellFrame(window, name, Left + offset.X, top + 10 + offset.Y);
    });
    _grid->Clicked = [this](int32_t k, bool right) { ClickCell(k, right); };

    const Ref<Label> honour = Caption(window, "pic_my_honour", {Left, honourY, 100, 28}, ContestTexts::T("EX_HONOUR"),
                                      {.size = Th().sizeBody, .color = Th().gold});
    // The well starts where the caption's text ends, whatever its length: a preferred width of
    // 61.3 is rounded up to 62, and 10 more gives x = 24.5 + 72 = 96.5.
    const Ref<Box> total =
        &Patch(window, "num_back", {Left + std::ceil(honour->PreferredWidth()) + 10, honourY, 150, 28}, Well)->Box();
    Patch(total, "Cizgi", {0, 27, 150, 1}, Th().goldLo);
    _exScore = Caption(total, "my_honour", {8, 0, 134, 28}, "",
                       {.size = Th().sizeBody, .color = Th().goldHi, .align = Align::MidlineRight});

    // Both page buttons are made at x 0 and placed further down, since their common width can only
    // be measured once they exist.
    const auto back =
        Yapi::Button(window, "bn_page_up", ContestTexts::T("EX_PREV"), /*primary*/ false, [this] { TurnPage(false); }, 0, pagesY);
    const auto on = Yapi::Button(
        window, "bn_page_down", ContestTexts::T("EX_NEXT"), /*primary*/ false, [this] { TurnPage(true); }, 0, pagesY);
    // The row ends at the right margin as long as it fits. With 100 to spare, 100 - 24.5 = 75.5
    // beats the centred 50; with 40 to spare, 15.5 loses to 20 and the row is centred instead.
    const float width = Yapi::CommonWidth({back, on}), row = 2 * width + PageW + 2 * Gap,
                start = std::max(ExW - Left - row, (ExW - row) / 2);    // a phone's larger letters need both margins
    ZelkW5Ui::PlaceTL(back->Rect(), start, pagesY, width, Yapi::BtnH);
    ZelkW5Ui::PlaceTL(on->Rect(), start + width + PageW + 2 * Gap, pagesY, width, Yapi::BtnH);
    _exPage = Cell(&Patch(window, "page_bk", {start + width + Gap, pagesY, PageW, 28}, Well)->Box(), "page",
                   {2, 0, PageW - 4, 28}, "", Th().txt);
    ExchangeRect = window;
}

void ZelkW5ContestUi::BuildReport()
{
    const Ref<ZelkUiWindow> kit = Yapi::Window(Scaled, "NUIHonorSortZCYHResDlg", {RepW, RepH}, Middle, Middle);
    const Ref<Box> window = &kit->Rect();
    window->SetActive(false);
    Yapi::Header(kit, Up(ContestTexts::T("RP_TITLE")), "BK_CLOSE")->Clicked.Add([this] { CloseReport(); });

    // Each anchor is the top of a section's content, and its heading lies about 30 above. The
    // camps need 121 of their 160, and the next heading starts at 128; the two personal rows need
    // 52 of their 92, with the next heading at 62.
    const float camps = Yapi::HeaderH() + 36, personal = camps + 160, heroes = personal + 92;
    Section(window, "ZHANCHANGBK5", camps - 30, "RP_OVERVIEW");
    BuildCamps(window, camps);
    Section(window, "ZHANCHANGBK13", personal - 32, "RP_PERSONAL");
    BuildPersonal(window, personal);
    Section(window, "ZHANCHANGBK22", heroes - 30, "RP_HEROES");
    BuildHeroes(window, heroes);

    const auto ask = [this] {
        if (Contest::ZelkBattlefield* field = _battlefield.Now())
            field->QueryReport(/*force*/ false);
    };
    const auto refresh = Yapi::Button(window, "BK_REFRESH", ContestTexts::T("RP_REFRESH"), /*primary*/ true, ask, 0, 0);
    const float width = Yapi::CommonWidth({refresh});
    ZelkW5Ui::PlaceTL(refresh->Rect(), RepW - Margin - width, 582, width, Yapi::BtnH);
    ReportRect = window;
}

void ZelkW5ContestUi::BuildCamps(const Ref<Box>& window, float top)
{
    Drawn(Area(window, "ZHANCHANGBK6", {16, top, 126, ContestTexts::RedDragonH}), ContestTexts::RedDragon());
    Drawn(Area(window, "ZHANCHANGBK7", {537, top - 6, 127, ContestTexts::BlueDragonH}), ContestTexts::BlueDragon());
    Drawn(Area(window, "ZHANCHANGBK10", {318.5f, top + 8, 43, 38}), ContestTexts::Swords());
    const auto camp = [&](std::string_view name, const Engine::Rect& at, std::string_view key, const Color& color) {
        Caption(window, name, at, Up(ContestTexts::T(key)),
                {.size = 15, .color = color, .align = Align::Center, .spacing = 2, .minSize = 10})
            ->SetOutline(0.12f, Color::Of(0, 0, 0, 200));
    };
    camp("Kamp_Kizil", {6, top + 95, 147, 22}, "RP_RED", RedCol);
    camp("Kamp_Mavi", {527, top + 99, 147, 22}, "RP_BLUE", BlueCol);
    // The two bars meet at x = 340 (172 + 168) and fill from their outer ends, red from the left
    // and blue from the right, so growing bars run towards each other.
    _red = {Caption(window, "CHISCORE", {162, top + 46, 158, 30}, "", {.size = 26, .color = RedCol, .spacing = 4}),
            Bar(window, "HONGTIAO", {172, top + 80, 168, 12}, RedCol, Image::Side::Left)};
    _blue = {Caption(window, "LANSCORE", {350, top + 46, 158, 30}, "",
                     {.size = 26, .color = BlueCol, .align = Align::MidlineRight, .spacing = 4}),
             Bar(window, "LANTIAO", {340, top + 80, 168, 12}, BlueCol, Image::Side::Right)};
    _time = Cell(window, "LB_TIME", {190, top + 98, 300, 20}, "-", RowCol);
}

void ZelkW5ContestUi::BuildPersonal(const Ref<Box>& window, float top)
{
    // Runs in step with RoleKeys and _role: the same index gives a caption and its value, so an
    // entry moved in one has to move in all.
    constexpr const char* Values[] = {"LB_ROLE_RONGYU",      "LB_ROLE_TYPE",   "LB_ROLE_PAIMING",
                                      "LB_ROLE_SHAOTHEROLE", "LB_ROLE_SHANPC", "LB_ROLE_ZONGRONGYU"};
    constexpr float Gap = 8, Width = (Inner - 2 * Gap) / 3, CaptionW = Width * 0.55f;
    for (size_t i = 0; i < _role.size(); i++) {
        // Three to a line: i = 4 gives column 1, row 1, so x = Margin + Width + 8 and y = top +
        // 28.
        const float x = Margin + float(i % 3) * (Width + Gap), y = top + float(i / 3) * 28;
        Patch(window, "Satir" + std::to_string(i), {x, y, Width, 24}, {1, 1, 1, 0.05f});
        Cell(window, std::string("Cap_") + RoleKeys[i], {x + 8, y, CaptionW, 24}, Up(ContestTexts::T(RoleKeys[i])), Th().gold,
             Align::MidlineLeft);
        _role[i] = Cell(window, Values[i], {x + CaptionW, y, 88, 24}, "", RowCol);
    }
}

void ZelkW5ContestUi::BuildHeroes(const Ref<Box>& window, float top)
{
    // X counts from Margin, and each is the X plus Width of the column before (56 + 180 = 236), up
    // to 656 at the end. A changed width has to shift the columns after it.
    constexpr struct {
        const char *Key, *Prefix;
        float X, Width;
    } Columns[] = {{"RP_COL_RANK", "PAIMINGBK_", 0, 56},        {"RP_COL_PLAYER", "LB_HERO_NAME_", 56, 180},
                   {"RP_COL_TEAM", "HEROTYPE_", 236, 94},       {"RP_COL_SCORE", "LB_HERO_SHAROLE_", 330, 110},
                   {"RP_COL_MOB", "LB_HERO_SHANPC_", 440, 110}, {"RP_COL_HONOUR", "LB_HERO_RONGYU_", 550, 106}};
    constexpr float RowH = 21;
    for (const auto& column : Columns)
        Cell(window, std::string("Bas_") + column.Key, {Margin + column.X, top, column.Width, 20},
             Up(ContestTexts::T(column.Key)), Th().gold);
    Patch(window, "Cizgi", {Margin, top + 22, Inner, 1}, Th().gold.WithAlpha(0.5f));
    for (size_t row = 0; row < _hero.size(); row++) {
        const float y = top + 25 + RowH * float(row);
        const std::string place = std::to_string(row + 1);
        if (row % 2 == 0)
            Patch(window, "Bant" + std::to_string(row), {Margin, y, Inner, RowH}, {1, 1, 1, 0.04f});
        // Names and ranks count from 1, so row 0 holds LB_HERO_NAME_1. Column 0 gets its number
        // now; the others stay blank until they are filled.
        for (size_t c = 0; c < std::size(Columns); c++)
            _hero[row][c] = Cell(window, Columns[c].Prefix + place, {Margin + Columns[c].X, y, Columns[c].Width, RowH},
                                 c ? "" : place, c ? RowCol : Th().goldHi);
        _hero[row][0]->SetBold(true);
    }
}

}
