/*
 * Builds the radar: a strip with the place's name, a round map that takes over the legacy picture,
 * and buttons on an arc around it. BuildRadar fixes the map's centre and the arc's radius first,
 * since both the map and the buttons are placed by them. The order of building is also the order
 * of drawing within the map, from the picture up to the marks. Clicks are turned into offsets from
 * the map's middle here and handed to the radar, which knows what they mean in the world.
 */
#include <cmath>
#include <numbers>

#include "Engine/Ui/EventSystem.h"
#include "Engine/Ui/ShapeMask.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudTips.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkRadarView.h"
#include "UI/Hud/ZelkVipBadge.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5HudRadar.h"
#include "UI/Hud/ZelkW5HudTaskMarks.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;
using Engine::Ui::PointerButton;
using HudTips::Tip;

namespace {

constexpr Color MapGround{0.05f, 0.04f, 0.03f};
constexpr float ButtonSize = 30, ZoomButtonSize = 24, ThumbSize = 44;

// Sits on the zone strip and opens the menu of radar marks where the pointer is; other buttons do
// nothing.
class ZoneMenuClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    Ref<ZelkW5HudRadar> hud;

    void PointerClicked(PointerEvent& e) override
    {
        if (hud && e.Button == PointerButton::Right)
            hud->ShowRadarMarkMenu(e.Position);
    }
};

class RadarClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    Ref<ZelkW5HudRadar> hud;

    void PointerClicked(PointerEvent& e) override
    {
        const Box& disc = *Box::Of(MyNode());
        // Empty when the position can't be brought into the disc's plane, in which case the click
        // is dropped below.
        const auto point = disc.FromScreen(e.Position, disc.CanvasCamera());
        // Drags and swipes also end in a click, and must not send the player walking.
        if (!hud || !point || e.Button != PointerButton::Left || e.Dragging || Engine::Ui::HasSwiped(e))
            return;
        // Measured from the middle, in the same units as the width passed along, so the receiver
        // can divide one by the other whatever the HUD's scale.
        const Vec2 offset = *point - disc.Area().Center();
        if (AltHeld())
            hud->RadarAltClick(offset.X, offset.Y, disc.Width());
        else
            hud->RadarMoveClick(offset.X, offset.Y, disc.Width());
    }
};

void AddNorth(const Ref<Box>& frame)
{
    const Ref<Box> north = Square("Kuzey", frame, 22, {0, 4}, TopCenter);
    Disc(north, Th().ink);
    Hoop(Inset("Kenar", north, -1), 86, Th().gold);
    ZelkW5Ui::Title(Caption(Stretch("Yazi", north, 0, 0, 0, 1), "N", {.color = Th().goldHi, .align = Align::Midline}), 13,
                    Th().goldHi, 0);
}

}

Ref<Box> ZelkW5HudRadar::BuildRadar(ZelkW5HudTaskMarks& marks)
{
    const ZelkW5Theme& look = Th();
    const bool old = ZelkW5HudGlow::Eski();
    const float diameter = look.radarMap;
    // Depth of the map's centre below the top of the radar's box. With a map of 200 and a strip of
    // 24 it is 100 + 24 + 8 = 132, and the arc's radius is 120: 20 outside the map, 14 outside its
    // frame.
    _arcCy = diameter / 2 + look.radarZoneH + 8;
    _arcR = diameter / 2 + 20;
    _mini = ZelkW5Ui::TR("Radar", _scaled, look.safeEdge, look.radarTop, look.radarWidth, diameter + look.radarZoneH + 48);
    _hits.push_back(_mini);
    BuildZoneStrip();

    const Ref<Box> frame = Square("Harita", _mini, diameter + 12, {0, -_arcCy}, TopCenter);
    if (old) {
        Hoop(Stretch("Lake", frame), 90, look.lacquer);
        Hoop(Inset("Siyah", frame, 4), 94, {0, 0, 0});
        Hoop(Inset("Altin", frame, 4), 97, look.gold);
    } else {
        Hoop(Inset("Taban", frame, 4), 94, {0.045f, 0.035f, 0.03f});
    }
    // Takes back the 12 added to the frame, so the mask is exactly as wide as the map. The width
    // kept in _flashD relies on this.
    const Ref<Box> mask = Inset("Maske", frame, 6);
    Disc(mask, MapGround);
    mask->Add<Engine::Ui::ShapeMask>();
    // Has to come before the shade, the flash and the marks, which would otherwise lie beneath the
    // picture.
    AdoptRadarPicture(mask);
    Hoop(Stretch("Golge", mask), 80, {0, 0, 0, 0.35f});
    _flashMask = mask;
    _flashD = diameter;
    BuildTeamFlash();
    if (const Ref<Node> self = mask->MyNode().FindDeep("Oyuncu"))    // over the marks of all others
        Borrow(Box::Of(*self))->MyNode().SetParent(&mask->MyNode());
    marks.Build(mask);
    if (!old)
        ZelkW5HudGlow::Add(Inset("Cerceve", frame, 5), "Parilti", ZelkW5HudGlow::Kind::Ring);
    AddNorth(frame);
    BuildRadarButtons();

    if (const Ref<Box> badge = _ui->Vip ? Borrow(_ui->Vip->Rect) : nullptr) {    // the icons of boosts find its final place
        badge->MyNode().SetParent(&_mini->MyNode());
        ZelkW5Ui::Place(badge, TopLeft, TopRight, {-4, 0});
    }
    return _mini;
}

void ZelkW5HudRadar::BuildZoneStrip()
{
    constexpr float width = 208;
    const Ref<Box> strip = FlatPlate(TL("Bolge", _mini, (Th().radarWidth - width) / 2, 0, width, Th().radarZoneH));
    Catch(strip);
    strip->Add<ZoneMenuClick>()->hud = this;
    // The name leaves 80 on the right to the coordinates. Of the 208 it gets 118, less the margin
    // of 37, and so ends at 91; the north marker with its rim begins at 92. Longer names shrink to
    // size 10 first, then end in an ellipsis.
    _zone = ZelkW5Ui::PlainName(Caption(Stretch("Ad", strip, 10, 0, 80, 1), "", {.size = 14, .color = Th().gold}));
    _zone->SetMargins({.Right = 37});    // the north marker is there
    _zone->SetAutoSize(10, 14);
    _zone->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    _coord = Caption(Stretch("Koordinat", strip, 10, 0, 10, 1), "", {.color = Th().txt, .align = Align::MidlineRight});
}

void ZelkW5HudRadar::AdoptRadarPicture(const Ref<Box>& mask)
{
    const Ref<Box> picture = Borrow(Control(_hud->Radar, "RadarDlgViewPic"));
    if (!picture)
        return;
    // Must be read before the adoption, which fits the picture to the new mask.
    const float widthBefore = picture->Width();
    ZelkW5Ui::Adopt(picture, mask);
    Img(picture, MapGround);
    RadarAdopted = true;

    const Ref<Engine::Ui::ShapeMask> ownMask = picture->Find<Engine::Ui::ShapeMask>();
    const Ref<ZelkRadarView> view = RadarView();
    // Without a mask or a view _baseSpan stays 0, and Zoom then does nothing.
    if (!ownMask || !view)
        return;
    // The span is captured here, before it is scaled below, so the legacy radar gets its own value
    // back.
    AtRestore([ownMask, view, span = view->viewMeters] {
        if (view) {
            ownMask->SetEnabled(true);
            view->viewMeters = span;
        }
    });
    ownMask->SetEnabled(false);
    // A picture 150 wide that showed 100 metres shows 200 on a map of 300. The result is also the
    // middle of the zoom's range. The floor of 1 guards against a picture without width.
    _baseSpan = view->viewMeters *= Th().radarMap / std::max(1.0f, widthBefore);    // as many metres a unit as before
}

void ZelkW5HudRadar::BuildRadarButtons()
{
    // The prefixed name is the key by which RadarButtonRect finds a button, and the order of the
    // calls is the order along the arc. No position is given here, as LayoutRadarArc sets it.
    const auto add = [this](const std::string& name, std::function<std::string()> tip, std::shared_ptr<Sprite> icon,
                            const char* glyph) {
        const Ref<Box> box = Square("Dugme_" + name, _mini, ButtonSize, {}, TopCenter);
        const Ref<Button> button = MakeClickable(box, {});
        ZelkW5Button::Style(button, "", ZelkW5Button::Kind::Round, ButtonSize, ButtonSize, icon);
        if (!icon)
            Caption(Stretch("Glif", box, 0, 0, 0, 2), glyph,
                    {.size = 16, .color = Th().goldHi, .bold = true, .align = Align::Midline});
        Tip(box, std::move(tip));
        _radarBtns.push_back(box);
        return button;
    };
    // The tip keeps the pointer to its action, so the table must outlive the buttons.
    for (const PlayerAction* const action : PlayerAction::In(ActionMenu::Radar)) {
        const Ref<Button> button =
            add(action->Row.Name, [action] { return action->Tip(); }, action->Row.Picture ? action->Row.Picture() : nullptr, "?");
        if (action->Row.Gilded)
            button->MyNode().FindChild("Simge")->Find<Image>()->SetColor(Th().goldHi);
        PlayerActionButton::Make(button, *action, _ui);
        button->MyNode().SetActive(action->IsOffered());
    }
    // 0.8 and 1.25 cancel out: one step in and one out lead back to the same span, unless a limit
    // was met.
    add("Yakin", [] { return ZelkUiText::T("W5.TIP.ZOOM_IN"); }, nullptr, "+")->Clicked.Add([this] { Zoom(0.8f); });
    add("Uzak", [] { return ZelkUiText::T("W5.TIP.ZOOM_OUT"); }, nullptr, "−")->Clicked.Add([this] { Zoom(1.25f); });

    Conceal(Control(_hud->Radar, "RadarDlgHelpBn"));
    if (ZelkW5Mobil::On())
        for (const char* name : {"Harita", "Bul", "Binek"})    // in the menu they are enough: no news ever comes to them
            RadarButtonRect(name)->SetActive(false);
    // Last, because the arc leaves out hidden buttons and has to know which ones those are.
    LayoutRadarArc();
}

// Spreads the shown buttons counterclockwise from 158 degrees, at the left and a little above the
// middle, down and around the map. A hidden button uses up no angle, so the others close the gap;
// whoever shows or hides one must lay the arc again.
void ZelkW5HudRadar::LayoutRadarArc()
{
    const bool isPhone = ZelkW5Mobil::On();
    const float step = isPhone ? 31 : 19;    // degrees
    float degrees = 158;
    for (const Ref<Box>& button : _radarBtns) {
        if (!IsOn(button))
            continue;
        const std::string& name = button->MyNode().Name;
        const bool zooms = name == "Dugme_Yakin" || name == "Dugme_Uzak";
        const float size = isPhone ? ThumbSize : zooms ? ZoomButtonSize : ButtonSize;
        // Takes the current angle and moves on for the next: 158, 177, 196 with a mouse, 158, 189,
        // 220 on a phone. At a radius of 120 the first stands 111 left of the centre and 45 above
        // it.
        const float angle = std::exchange(degrees, degrees + step) * std::numbers::pi_v<float> / 180;
        ZelkW5Ui::Place(button, TopCenter, Middle, {_arcR * std::cos(angle), _arcR * std::sin(angle) - _arcCy}, Vec2{size, size});
    }
}

void ZelkW5HudRadar::BuildTeamFlash()
{
    // Gives the pointer something to hit across the whole map. The click then rises to the handler
    // on the mask, whose width is the map's diameter.
    Catch(Stretch("TakimHedefTik", _flashMask));
    _flashMask->Add<RadarClick>()->hud = this;    // a click on a mark is one on the radar
    _flash = RadarFlash::Make("TakimHedefi", _flashMask);
    const Ref<Box> core = Square("Cekirdek", _flash.Rect, 8);
    Disc(Inset("Kenar", core, -1), Th().ink);
    Disc(Stretch("Ic", core), Th().goldHi);
}

}
