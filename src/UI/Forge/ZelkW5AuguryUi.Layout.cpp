/*
 * Builds the window over a ready dialog layout: the layout's controls are kept, wired to the
 * class's click handlers and moved, while the ground, cards, bar and colour list are made around
 * them. Everything is placed from the top left with y growing downwards. The link texts are
 * measured first, the column pitch and the window's width follow from them, and only then is
 * anything laid out. Parts of the layout that may be absent are tested before use, so their
 * handles can stay null.
 */
#include "UI/Forge/ZelkW5AuguryUi.h"
#include "Base/Format.h"
#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/Kit/ZelkPanelWindowKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using Base::Format;
using SoulDialog::TextPx;
using ZelkW5Ui::PlaceTL;
using ZelkW5Ui::Th;

namespace {

constexpr float DialogW = 697, DialogH = 533;    // the window grows in width, and the dialog's layout stays in its middle
constexpr float Margin = 16, BtnRowY = 386, BarY = 310, BarH = 60, PanelW = 605, EdgeFade = 64;
constexpr float OrbY = 430, OrbW = 88, OrbGap = 16, PlateGap = 32, RulesY = 486;
constexpr float NameH = 54, LinkH = 18, RowPitch = 112, GridTop = 86, LinkInGap = 6, CellGap = 16, FingerH = 50;
constexpr uint32_t SellUpToText = 92167, StarChartTip = 92586;
constexpr bool Shadow = true, Flat = false;
constexpr int AboveGround = 3;    // among the window's parts

// FitWidth walks this table in order to make the buttons, so a row here needs a control in the
// layout, a caption key and a handler without arguments.
constexpr struct {
    const char *Control, *Key;
    void (ZelkW5AuguryUi::*Click)();
} Buttons[] = {{"BTNHeCheng", "W5.WIN.FAL_COMPOSE_ALL", &ZelkW5AuguryUi::ClickCompose},
               {"BTNHeZhanBu", "W5.WIN.FAL_AUGURY_ALL", &ZelkW5AuguryUi::ClickAuguryAll},
               {"BTNHeSold", "W5.WIN.FAL_SELL_ALL", &ZelkW5AuguryUi::ClickSellAll},
               {"BTNHeShiQu", "W5.WIN.FAL_PICK_ALL", &ZelkW5AuguryUi::ClickPickAll},
               {"BTNHeShop", "W5.WIN.FAL_SHOP", &ZelkW5AuguryUi::ClickShop}};

void PlaceLabel(const Ref<Label>& label, const Engine::Rect& at, Align align)
{
    // The label is null when the layout has no such control.
    if (!label)
        return;
    PlaceTL(&label->Box(), at.X, at.Y, at.Width, at.Height);
    label->SetAlign(align);
}

}

void ZelkW5AuguryUi::Build()
{
    _dialog = SoulDialog::Place(Scaled, Pf, "W5Fal_LookStarDlg", "LookStarBK");
    WindowRect = &_dialog->Rect();
    ZelkLayouts::OnClick(_dialog, "BTNClose", [this] { Hide(); });
    _dialog->Show("BTNClose", false);
    // Only the image is switched off. The box of PICHeCheng is still needed: BuildBar places it,
    // and Show hangs an effect on it.
    for (const char* picture : {"PICHeCheng", "PICSold"})
        if (const Ref<Image> image = _dialog->Image(picture))
            image->SetEnabled(false);

    // This has to run before FitWidth, because it measures PickW and SellW, from which the column
    // pitch is worked out.
    WireResults();
    // Half of the extra width, so that parts with fixed positions stay in the middle: a window 797
    // wide gives a shift of 50.
    const float width = FitWidth(), shift = (width - DialogW) / 2;
    SoulDialog::Frame(_dialog, "W5.WIN.FAL_TITLE", [this] { Hide(); });
    BuildGround(width, shift);
    LayResults(width / 2);
    BuildBar(width);

    float x = shift + 46;
    for (int32_t sky = 0; const char* control : Sky) {
        _dialog->Place(control, x, OrbY);
        // bind_front copies sky, so each button keeps its own number while the loop counts on.
        ZelkLayouts::OnClick(_dialog, control, std::bind_front(&ZelkW5AuguryUi::ClickSky, this, sky));
        if (const Ref<Box> button = _dialog->Get(control)) {
            ZelkW5TipOn::AddRich(button, ZelkW5Tooltip::Of(Scaled), std::bind_front(SkyTip, sky));
            if (ZelkW5Mobil::On())    // a phone's list of colours reaches down to them
                button->Add<Engine::Ui::FirstPressOnly>();
        }
        x += OrbW + OrbGap;
        sky++;
    }
    // After the loop x stands one whole step past the last sky, so the gap is taken back before
    // the wider one is added. With shift 0 and five skies x ends at 566, and the plate goes to
    // 582.
    _dialog->Place("BTNStarPlate", x - OrbGap + PlateGap, OrbY + 9);
    ZelkLayouts::OnClick(_dialog, "BTNStarPlate", [this] { ClickStarPlate(); });
    if (const Ref<Box> button = _dialog->Get("BTNStarPlate"))
        ZelkW5TipOn::AddRich(button, ZelkW5Tooltip::Of(Scaled), [] { return ZelkW5Wording::Text(StarChartTip); });
    Caption(WindowRect, "W5TahminKurali", {Margin, RulesY, width - 2 * Margin, 36}, ZelkUiText::T("W5.WIN.FAL_AUGURY_RULES"),
            {.size = TextPx, .color = Th().txt2, .align = Align::Center, .wraps = true});

    // Moved to the end once all the other parts exist, so that none of them is drawn over it.
    WindowRect->MyNode().FindChild("W5Kapat")->SetLastSibling();
    WindowRect->SetActive(false);
    KeepDressed();
    CloseOnEscape([this] { return Open(); }, [this] { Hide(); });
    CountAsLeftWindow(&WindowRect->MyNode(), [this] { return Open(); }, [this] { Hide(); });
    Base::Log::Info("[W5-FAL] kuruldu");
}

ZelkW5AuguryUi::Cell ZelkW5AuguryUi::MakeCell(std::string_view control, bool single, int32_t x, int32_t y)
{
    // The cell does not exist until the return below, so the handlers keep its coordinates and
    // look it up when they are called. They work only once the result has been stored in
    // SingleCell or the grid.
    const auto made = [=, this]() -> const Cell& { return single ? SingleCell : GridCell(x, y); };
    const auto click = [this, made](bool right) {
        if (!right)
            LeftClick(made());
    };
    const auto hover = [this, made](bool on) { on ? ShowTip(made()) : _tip.HideAt(made()); };
    return {SoulCell::On(_dialog->Get(control), click, hover), single, x, y};
}

void ZelkW5AuguryUi::WireResults()
{
    // Turns a label of the layout into a clickable link and writes its width to the caller's
    // variable. All links of a kind carry the same text, so each pass writes the same width again;
    // a missing label leaves it as it was.
    const auto link = [this](const std::string& control, uint32_t text, float& width, std::function<void()> click) {
        const Ref<Label> label = SoulDialog::Text(_dialog, control, LinkCol, Shadow);
        if (label) {
            label->SetText(ZelkW5Wording::Text(text));
            label->PointerTarget = true;
            label->MyNode().Add<ZelkClickRelay>()->onLeft = std::move(click);
            constexpr float letterRoom = 1.1f;    // the skin's letters are wider
            // A preferred width of 31 becomes 34.1, is rounded up to 35 and ends as 37.
            width = std::ceil(label->PreferredWidth() * letterRoom) + 2;
        }
        return label;
    };
    for (int32_t i = 0; Result & result : _results) {
        // The layout counts its controls from 1 and the grid from 0, row by row. The coordinates
        // are taken before i goes up: control W8 + 1 is x 0, y 1.
        const int32_t x = i % W8, y = i / W8, number = ++i;
        result = {MakeCell(Format("PICIcon{0}", number), /*single*/ false, x, y),
                  SoulDialog::Text(_dialog, Format("LabelName{0}", number), Color(), Shadow),
                  link(Format("LabelShiQu{0}", number), PickLink, PickW, [=, this] { ClickPick(x, y); }),
                  link(Format("LabelSold{0}", number), SellLink, SellW, [=, this] { ClickSell(x, y); })};
    }
    SingleCell = MakeCell("PICIconHeCheng", /*single*/ true, 0, 0);
}

// As wide as the row of buttons and the links below the results need it.
float ZelkW5AuguryUi::FitWidth()
{
    std::vector<Ref<ZelkW5Button>> buttons;
    for (const auto& word : Buttons) {
        buttons.push_back(SoulDialog::MainButton(_dialog, word.Control, word.Key, std::bind_front(word.Click, this)));
        if (buttons.back())
            buttons.back()->MyNode().Add<Engine::Ui::FirstPressOnly>();    // the list of colours opens over them
    }
    // Both links sit side by side under a cell, so each half must hold the wider one and half the
    // gap between them. Widths of 40 and 52 give (52 + 3) * 2 + 16 = 126; two links of 30 would
    // give 82, and the pitch stays at 104.
    CellPitch = std::max(104.0f, (std::max(PickW, SellW) + LinkInGap / 2) * 2 + CellGap);
    // The gaps stand only between the buttons, so one fewer than there are buttons counts.
    const float row =
        (ZelkW5KitYapi::CommonWidth(buttons) + ZelkW5KitYapi::BtnGap) * float(buttons.size()) - ZelkW5KitYapi::BtnGap;
    // The widest need wins, and the window is never narrower than the dialog. Eight columns of 126
    // need 1008 + 32 = 1040.
    const float width = std::max({DialogW, row + 2 * Margin, W8 * CellPitch + 2 * Margin});
    WindowRect->SetSize({width, DialogH});
    ZelkW5KitYapi::EvenRow(width, BtnRowY, buttons);
    return width;
}

void ZelkW5AuguryUi::BuildGround(float width, float shift)
{
    // Each piece takes the next place among the siblings: ground 1, sky 2, bar 3. Without the
    // picture the bar takes 2.
    int index = 1;    // above the frame, below the dialog's controls
    Patch(WindowRect, "W5IcerikZemin", {Margin, 58, width - 2 * Margin, 312}, Th().inkSolid)->MyNode().SetSiblingIndex(index++);
    if (const auto picture = SoulDialog::Cut(_dialog->SpriteOf("LookStarBK"), {41, 203, PanelW, 252})) {
        const Ref<Box> sky = Area(WindowRect, "W5Gokyuzu", {shift + 46, 58, PanelW, 252});
        ZelkW5Ui::Img(sky, picture);
        sky->MyNode().SetSiblingIndex(index++);
        ZelkW5Ui::Img(Area(sky, "SolGecis", {0, 0, EdgeFade, sky->Height()}), ZelkW5Ui::Fade(), Th().inkSolid);
        // This is the left fade mirrored: it is set at the picture's right edge, and the scale of
        // -1 turns it back over the last 64 units.
        const Ref<Box> right = Area(sky, "SagGecis", {PanelW, 0, EdgeFade, sky->Height()});
        ZelkW5Ui::Img(right, ZelkW5Ui::Fade(), Th().inkSolid);
        right->MyNode().SetScale({-1, 1, 1});
    }
    const Ref<Box> bar = Area(WindowRect, "W5BilgiCubugu", {Margin, BarY, width - 2 * Margin, BarH});
    bar->MyNode().SetSiblingIndex(index);
    Patch(bar, "Cizgi", {0, 0, bar->Width(), 1}, Th().goldLo);
}

void ZelkW5AuguryUi::LayResults(float middle)
{
    const float shift = middle - DialogW / 2, nameW = ZelkW5Mobil::On() ? CellPitch - 8 : 88;
    for (int32_t number = 1; const Result& result : _results) {
        // The columns spread evenly around the middle, from -3.5 to 3.5 pitches for eight of them.
        // At a pitch of 104 column 0 has its centre at 348.5 - 364 = -15.5, which the shift brings
        // back into the window. The second row starts at 86 + 112 = 198.
        const float centre = DialogW / 2 + (float(result.cell.x) - 3.5f) * CellPitch,
                    top = GridTop + RowPitch * float(result.cell.y);
        const auto at = [&](float offset) { return shift + std::rint(centre + offset); };
        const Ref<Image> card = Patch(WindowRect, "W5Kart", {at(3 - CellPitch / 2), top - 5, CellPitch - 6, RowPitch - 3},
                                      {0, 0, 0, 0.4f});    // the links are nearer to the next row than to their own
        // Every card goes in at the same place and pushes the earlier ones up, so they all stay
        // above the ground and the sky.
        card->MyNode().SetSiblingIndex(AboveGround);
        Patch(&card->Box(), "Cizgi", {0, RowPitch - 4, CellPitch - 6, 1}, Th().gold.WithAlpha(0.35f));
        PlaceTL(result.cell.frame, at(-18.5f), top);
        SoulDialog::CellGround(result.cell, Format("W5Hucre{0}", number++), {at(-18.5f) - 2, top - 2, 41, 41});
        // The two links meet around the centre of the column: this one ends 3 units left of it,
        // and the other begins 3 units right of it.
        PlaceLabel(result.sell, {at(-LinkInGap / 2 - SellW), top + 93, SellW, LinkH}, Align::MidlineRight);
        PlaceLabel(result.pick, {at(LinkInGap / 2), top + 93, PickW, LinkH}, Align::MidlineLeft);
        if (ZelkW5Mobil::On() && result.sell && result.pick) {    // no other control is near them but the next row's cells
            // How far a link may reach from its inner edge to the edge of its column. Negative
            // insets enlarge the area that takes the press: at a pitch of 104 this is 49, so a
            // link 40 wide gains 9 outwards, 3 towards the centre and 32 upwards, which makes it
            // 50 high. The two areas touch at the centre without overlapping.
            const float outwards = CellPitch / 2 - LinkInGap / 2;
            result.sell->SetHitInsets({.Left = SellW - outwards, .Right = -LinkInGap / 2, .Top = LinkH - FingerH});
            result.pick->SetHitInsets({.Left = -LinkInGap / 2, .Right = PickW - outwards, .Top = LinkH - FingerH});
        }
        // The name runs from 38 to 92 below the top and the links begin at 93, so a name too long
        // for its box is cut with an ellipsis instead of running into them.
        PlaceLabel(result.name, {at(-nameW / 2), top + 38, nameW, NameH}, Align::Top);
        if (result.name) {
            result.name->SetWrap(true);
            result.name->SetLineSpacing(-14);
            result.name->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        }
    }
}

void ZelkW5AuguryUi::BuildBar(float width)
{
    _dialog->Place("PICHeCheng", 29.5f, 316);
    PlaceTL(SingleCell.frame, 36, 321.5f);
    SoulDialog::CellGround(SingleCell, "W5BirlesmeYuvasi", {32, 317.5f, 45, 45});

    float titleWidth = 116;
    if (const Ref<Label> title = SoulDialog::Text(_dialog, "LabelSold", Th().gold, Flat)) {
        title->SetBold(true);
        title->SetText(ZelkW5Wording::Text(SellUpToText));
        // The list of colours stands right behind this title, so its place depends on the measured
        // text: at the least width of 116 it begins at 213.
        titleWidth = std::max(titleWidth, std::ceil(title->PreferredWidth()) + 4);
        PlaceLabel(title, {93, 328, titleWidth, 22}, Align::MidlineLeft);
    }
    BuildDrop(93 + titleWidth + 4);

    // Both lines are placed from the right edge, so they move with the window's width; the caption
    // ends 4 units before its value begins.
    const auto line = [&](std::string_view caption, std::string_view key, std::string_view control, float y) {
        Caption(WindowRect, caption, {width - 276, y, 140, 18}, ZelkUiText::T(key),
                {.size = TextPx, .color = Th().gold, .bold = true, .align = Align::MidlineRight});
        const Ref<Label> value = SoulDialog::Text(_dialog, control, Th().txt, Flat);
        PlaceLabel(value, {width - 132, y, 100, 18}, Align::MidlineLeft);
        return value;
    };
    _money = line("W5AltinYazi", "W5.WIN.FAL_MONEY", "bindmoneylabel", 321);
    _rate = line("W5TuketimYazi", "W5.WIN.FAL_COST", "costrateylabel", 341);
}

void ZelkW5AuguryUi::BuildDrop(float x)
{
    // The layout's own list only tells whether there should be one. Without it _drop is not set
    // here, and ShowDrop then opens nothing.
    if (!_dialog->Get("DropList"))
        return;
    if (const Ref<Image> image = _dialog->Image("DropList"))
        image->SetEnabled(false);
    const auto button =
        ZelkW5Button::Create(WindowRect, "W5RenkListesi", "", ZelkW5Button::Kind::Ghost, [this] { ShowDrop(!DropOpen()); });
    _drop = button->Rect();
    const float higher = ZelkW5Mobil::On() ? 6 : 0;    // for a finger
    // The extra height is shared between top and bottom, so the middle stays at 340: 24 high from
    // 328, or 30 high from 325.
    PlaceTL(_drop, x, 328 - higher / 2, 100, 24 + higher);
    // The chosen colour is written to _dropValue, which leaves room for the arrow, so the button's
    // own label is not shown.
    button->label->MyNode().SetActive(false);
    _dropValue = Caption(ZelkW5Ui::Stretch("Deger", _drop, 8, 0, 18, 0), "", {.size = TextPx, .color = Th().txt});
    const Ref<Box> arrow = ZelkW5Ui::R("Ok", _drop, {1, 0.5f}, {-8, 2}, {6, 6});
    ZelkW5Ui::Img(arrow, Th().gold);
    // The arrow is a plain square of 6 units stood on its corner.
    arrow->Turn(45);
}

// The position counts downwards from the window's top. Whoever takes the label must also destroy
// it, as MoveFlying and Hide do for those in _flying.
Ref<Label> ZelkW5AuguryUi::MakeFlying(const Vec2& at, const Markup& text) const
{
    const Ref<Label> label = Caption(WindowRect, "Uc", {at.X, at.Y, 200, 30}, text,
                                     {.size = 24, .color = FlyCol, .bold = true, .align = Align::TopLeft});
    label->SetOutline(0.3f, {0, 0, 0, 1});
    label->SetUnderlay(Engine::Ui::TextShade{.Color = {0, 0, 0, 0.85f}, .Offset = {0.8f, -0.8f}, .Softness = 0.3f});
    return label;
}

}
