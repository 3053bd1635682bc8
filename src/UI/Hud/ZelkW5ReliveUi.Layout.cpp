/*
 * Builds the two panels shown after death: one with three ways back, and one with a single way for
 * the red case. BuildChoice makes every row alike, with a picture, a clock over it, a button and
 * tips, and stores the parts in _choices under their Which. The other half of the class finds them
 * there to lock, count down and relabel. Both panels start hidden. The pictures are cut out of the
 * grounds of legacy dialogs.
 */
#include "UI/Hud/ZelkW5ReliveUi.h"
#include "Base/Log.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Presentation/ZelkSheets.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;

namespace {

constexpr float FirstRow = 64, Margin = 14;
// Indexed by Which, like CaptionKeys and _choices, so all of them must keep the order here, spot,
// city, red.
constexpr const char* Names[] = {"here", "spot", "city", "red"};
constexpr const char* CaptionKeys[] = {"W5.DIRILT.BURADA", "W5.DIRILT.NOKTA", "W5.DIRILT.JIANGDU", "W5.DIRILT.DIRIL"};

/// An icon that is painted into the ground of a legacy dialog of that size.
std::shared_ptr<Sprite> CutIcon(int32_t sheet, const char* ground, Vec2 dialog, Vec2 place)
{
    const auto whole = ZelkSheets::Named(sheet, ground);
    if (!whole)
        return nullptr;
    // Dialog units to sheet pixels: a ground 165 wide for a dialog of 330 gives 0.5, and an x of
    // 97 becomes 48.5 before rounding.
    const Vec2 scale{whole->Area.Width / dialog.X, whole->Area.Height / dialog.Y};
    const Vec2 size = scale * ZelkW5ReliveUi::Icon;
    // The place counts down from the dialog's top, but the cut counts up from the bottom. Hence
    // the way from the top edge, less the place and the icon's own height. Rounding keeps the cut
    // on whole pixels.
    return ZelkSheets::CutFromBottom(sheet, {std::nearbyint(whole->Area.X + place.X * scale.X),
                                             std::nearbyint(whole->Area.Top() - place.Y * scale.Y - size.Y),
                                             std::nearbyint(size.X), std::nearbyint(size.Y)});
}

Ref<ZelkUiWindow> HiddenPanel(const Ref<Box>& parent, const char* name, const char* plate, float height, Vec2 anchor)
{
    const Ref<ZelkUiWindow> window = ZelkW5KitYapi::Window(parent, name, {ZelkW5ReliveUi::W, height}, anchor, anchor);
    window->MyNode().FindChild("W5Plaka")->Name = plate;
    window->MyNode().SetActive(false);
    return window;
}

Ref<Label> Paragraph(const char* name, const Ref<ZelkUiWindow>& panel, float y)
{
    // Taking the margin off twice leaves the same gap on both sides.
    return Caption(&panel->Rect(), name, {Margin, y, ZelkW5ReliveUi::W - 2 * Margin, ZelkW5ReliveUi::TitleH}, "",
                   {.size = Th().sizeSecondary, .color = Th().txt, .align = Align::Center, .wraps = true});
}

}

void ZelkW5ReliveUi::Build()
{
    BuildNormal();
    BuildRed();
    Base::Log::Info("[W5-DIRILIS] kuruldu");
}

void ZelkW5ReliveUi::BuildNormal()
{
    _n = HiddenPanel(Scaled, "NUI_RELIVE", "back_image", 218, {0.5f, 1});
    _n->Rect().SetPosition({0, -100});
    _title = Paragraph("show_clock_text", _n, Margin);
    BuildChoice(Here, NormalRect(), "tips_old_pos", "BN_RELIVE_PLAYER_POS", FirstRow, &ZelkW5ReliveUi::ClickHere);
    // Rows follow at a distance of one icon and one gap, so the second starts at 64 + Icon +
    // RowGap.
    BuildChoice(Spot, NormalRect(), "tips_relive_point", "BN_RELIVE", FirstRow + Icon + RowGap, &ZelkW5ReliveUi::ClickSpot);
    BuildChoice(City, NormalRect(), "tips_main_city", "BN_RELIVE_CITY", FirstRow + 2 * (Icon + RowGap),
                &ZelkW5ReliveUi::ClickCity);
    // The number lies inside the icon cell of the first row, reached as the parent of its picture,
    // so that row must have been built already.
    _count = Caption(Box::Of(*_choices[Here].Picture->MyNode().Parent()), "item_number", {4, 25, 34, 13}, "0",
                     {.size = Th().sizeMin, .color = Th().txt});
    _count->SetOutline(0.25f, {0, 0, 0});
}

void ZelkW5ReliveUi::BuildRed()
{
    _r = HiddenPanel(Scaled, "NUI_RED_NAME_RELIVE", "BK_COLOR", 168, {0.5f, 0.5f});
    _rTitle = Paragraph("show_clock_text", _r, Margin);
    BuildChoice(Red, RedRect(), "tips", "BTN_RELIVE", FirstRow, &ZelkW5ReliveUi::ClickRed);
    _rDesc = Paragraph("TEXT_DESC", _r, FirstRow + Icon + RowGap);
}

void ZelkW5ReliveUi::BuildChoice(Which which, const Ref<Box>& panel, const char* iconName, const char* buttonName, float y,
                                 void (ZelkW5ReliveUi::*click)())
{
    constexpr float roomForSeconds = 126;    // behind the caption, while the button is locked
    Choice& choice = _choices[which];
    const Ref<Box> cell = TL(iconName, panel, 74, y, Icon, Icon);
    Img(cell, Th().line);
    // For the red row this is a first picture; BeginRed sets it again when the kind of death scene
    // is known.
    choice.Picture = Img(Stretch("Resim", cell, 1, 1, 1, 1), PictureOf(which, _kind));
    choice.Picture->PointerTarget = true;
    choice.Clock = Img(Stretch("Saat", cell, 1, 1, 1, 1), White(), {0, 0, 0, 0.62f});
    // SetClock drives the amount of this dark cover: 1 hides the whole picture, and it shrinks
    // towards 0 as the lock runs out.
    choice.Clock->SetFill({.From = Image::Side::Top, .Radial = true, .Clockwise = false});
    choice.Clock->SetEnabled(false);

    choice.Button = ZelkW5KitYapi::Button(panel, buttonName, ZelkUiText::T(CaptionKeys[which]), true,
                                          std::bind_front(click, this), 130, y + 6, roomForSeconds);
    // SetOn colours the label of a locked button itself.
    choice.Button->dimWhenDisabled = false;
    // Kept without seconds, so RedrawNormal can add them while locked and put the plain caption
    // back afterwards.
    choice.Caption = choice.Button->label->ShownText();
    // The tip is given as a function, as its words depend on the items, the cost and the kind,
    // which change after building.
    for (const Ref<Box>& part :
         {Ref<Box>(&choice.Picture->Box()), Ref<Box>(choice.Button->Rect())})    // where it leads, and the price
        ZelkW5TipOn::AddRich(part, ZelkW5Tooltip::Of(Scaled),
                             [this, which] { return Game::ZelkTexts::Format(TipOf(Names[which])); });
}

std::shared_ptr<Sprite> ZelkW5ReliveUi::PictureOf(Which which, RedKind kind)
{
    // The legacy rows lie 50 apart: y is 92 for Here, 142 for Spot and 192 for City.
    if (which != Red)
        return CutIcon(90, "PIC_XX_RELIVE_BACK", {330, 267}, {97, 92 + 50 * float(which)});
    const bool isPrison = kind == RedKind::Prison;
    return CutIcon(isPrison ? 90 : 750, isPrison ? "PIC_XX_RED_BACK" : "PIC_XX_DouChangRED_BACK", {330, 265}, {100, 97});
}

}
