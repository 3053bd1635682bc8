/*
 * Fits windows to a phone's screen: it keeps them within the safe area, enlarges those that are
 * small and widens the touch areas of small controls up to half-way to their neighbours. Pass does
 * this for the children of a root, moving panels first and then padding what has changed since the
 * last look. GrowPanel treats a single panel in a fixed order: scale, move by the final size, pad.
 * Pads are worked out in screen pixels and turned into units of the control or its picture only
 * when they are written.
 */
#include "UI/W5Kit/ZelkW5Mobil.h"

#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Rects.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Selectable.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Start/ZelkMobileMode.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Fx/ZelkW5FxWindow.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Letters.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

#include <array>
#include <map>
#include <typeinfo>
#include <unordered_map>

namespace Zelk::UI::ZelkW5Mobil {

namespace {

// ---- the safe area

using SafeInsets = std::array<float, 4>;    // left, right, top, bottom

std::optional<Rect> simulated;
// True until the first SimulateSafeArea. From then on the argument is ignored, even when that call
// passed nothing and the device's own area is used.
bool argumentHolds = true;
// The outer optional tells whether the argument has been read, the inner one whether it was given.
// Without the outer one, a missing argument would be parsed again at each question.
std::optional<std::optional<SafeInsets>> readInsets;    // asked in each frame, and so read once a start

const Engine::StartHook forgetInsets("ZelkW5Mobil.Insets", Engine::Wave::BeforeFirstScene, [] { readInsets.reset(); });

const Base::Switch safeInsets("-zelkGuvenliAlan", "what a phone's notch takes of the screen: left,right,top,bottom", "PIXELS");

std::optional<SafeInsets> ReadInsets()
{
    const std::string text = safeInsets.Value();
    if (text.empty())
        return {};
    // Parts that are missing or no numbers stay 0, and those after the fourth are dropped:
    // "90,0,x" takes 90 from the left and nothing else.
    SafeInsets read{};
    const std::vector<std::string_view> parts = Base::Split(text, ',');
    for (size_t i = 0; i < std::min(parts.size(), read.size()); i++)
        read[i] = Base::ParseFloat(parts[i]).value_or(0);
    return read;
}

const std::optional<SafeInsets>& ArgumentInsets()
{
    if (!readInsets)
        readInsets = ReadInsets();
    return *readInsets;
}

Rect Less(const Vec2& screen, const SafeInsets& insets)
{
    const auto& [left, right, top, bottom] = insets;
    // A Rect starts at its lower left, so the bottom inset becomes Y: 2400 x 1080 with 90 at the
    // left and 40 at the bottom gives {90, 40, 2310, 1040}. Sides stay at least 1, since
    // RoomBeside divides by the height.
    return {left, bottom, std::max(1.0f, screen.X - left - right), std::max(1.0f, screen.Y - top - bottom)};
}

Vec2 ScreenSize() { return {float(Engine::Screen::Width()), float(Engine::Screen::Height())}; }

}

bool On() { return Game::ZelkMobileMode::On() && ZelkMobileHud::Wanted(); }
float Text(float size) { return On() ? size * TextMul : size; }
float Legible(float size) { return On() ? std::max(size, 17.1f) : size; }

float Grown(float size)
{
    constexpr float most = 1.6f, legible = 19;    // two millimetres
    // Small sizes grow by the factor, middling ones only up to the legible size, and large ones
    // stay: 10 becomes 16, 15 becomes 19, 22 remains 22.
    return On() ? std::max(size, std::min(size * most, legible)) : size;
}

const Base::Switch pictureWidth("-zelkW", "the width of a self-test's pictures", "PIXELS"),
    pictureHeight("-zelkH", "the height of a self-test's pictures", "PIXELS");

std::optional<Vec2> SimScreen()
{
    const auto side = [](const Base::Switch& given) { return Base::ParseFloat(given.Value()).value_or(0); };
    const Vec2 size{side(pictureWidth), side(pictureHeight)};
    return size.X > 1 && size.Y > 1 ? std::optional(size) : std::nullopt;
}

void SimulateSafeArea(std::optional<Rect> r)
{
    simulated = r;
    argumentHolds = false;
}

Rect SafeArea()
{
    // The argument goes first, then a simulated area, then what the device reports.
    if (argumentHolds && ArgumentInsets())
        return Less(ScreenSize(), *ArgumentInsets());
    return simulated.value_or(Engine::Screen::SafeArea());
}

Rect SafeFrac()
{
    Vec2 screen = ScreenSize();
    Rect safe = SafeArea();
    // The insets are pixels of the picture being made, which may differ in size from the real
    // screen. Both the screen and the safe area are therefore replaced, or the shares would mix
    // two sizes.
    if (argumentHolds && ArgumentInsets())
        if (const std::optional<Vec2> played = SimScreen()) {
            screen = *played;
            safe = Less(screen, *ArgumentInsets());
        }
    if (safe.Width < 2 || safe.Height < 2)
        return {0, 0, 1, 1};
    // Edges are clamped before widths are taken from them, so an area that reaches beyond the
    // screen still gives shares from 0 to 1. An area from 120 to 2400 on 2400 pixels starts at
    // 0.05 and is 0.95 wide.
    const auto share = [](float at, float all) { return Base::Clamp01(at / (all < 2 ? 1 : all)); };
    const Vec2 low{share(safe.X, screen.X), share(safe.Y, screen.Y)};
    return {low.X, low.Y, share(safe.Right(), screen.X) - low.X, share(safe.Top(), screen.Y) - low.Y};
}

Rect SafeRect(const Rect& root)
{
    const Rect share = SafeFrac();
    return {root.X + root.Width * share.X, root.Y + root.Height * share.Y, root.Width * share.Width, root.Height * share.Height};
}

Rect PanelRoom(const Rect& root)
{
    const Rect all = SafeRect(root);
    // The same margin on all four sides, taken from the height alone: if PageShare were 0.96, a
    // safe height of 1000 would leave 20 on each side.
    const float edge = all.Height * (1 - PageShare) / 2;    // frames stand out of their windows a little
    return Engine::Ui::Insets{edge, edge, edge, edge}.Within(all);
}

// ---- windows

void Pass(const Ref<Box>& root)
{
    struct Look {
        double Time = 0;
        uint32_t Changes = 0;    // of all canvases, when it was looked at
    };
    // Outlives the calls, so that a child that was looked at a moment ago can be skipped. It holds
    // ids, not references, and so keeps no closed window alive.
    static std::map<int, Look> looks;    // by the child's id
    const Rect safe = PanelRoom(root->Area());
    for (size_t i = 0; i < root->MyNode().ChildCount(); i++) {
        const Node& node = *root->MyNode().Child(i);
        const Ref<Box> child = node.ActiveSelf() ? Box::Of(node) : nullptr;
        if (!child)
            continue;
        const bool isPanel = child->Find<ZelkW5Window>() || child->Find<ZelkUiWindow>() || child->Find<ZelkW5ModernWin>()
                             || child->Find<ZelkW5ScaleCapGrows>();
        // KeepInside reckons from a single anchor point. A panel stretched between two anchors has
        // none, and one that ZelkW5LeftPlace holds is left where it is.
        if (isPanel && child->Place().AnchorMin == child->Place().AnchorMax && !ZelkW5LeftPlace::Holds(child))
            KeepInside(child, root->Area(), safe);
        const auto [look, added] = looks.try_emplace(node.Id());
        const double since = Engine::Time::Unscaled() - look->second.Time;    // below 0 in a new world, which gives ids anew
        // A new child is padded at once. A known one waits for PassEvery and is then skipped if no
        // canvas has changed. A change during the wait isn't lost, because the stored count still
        // differs when the wait is over.
        if (!added && ((since >= 0 && since < PassEvery) || Canvas::Changes() == look->second.Changes))
            continue;
        // The count is taken before Pad, so changes counted while it runs lead to one more look
        // later.
        look->second = {Engine::Time::Unscaled(), Canvas::Changes()};
        Pad(child);
    }
    constexpr size_t most = 512;
    // Ids of children that are gone pile up here. Clearing the map only means that each child
    // counts as new in the next pass and is padded again.
    if (looks.size() > most)
        looks.clear();
}

namespace {

/// `size`: that it takes, or will take once it has opened.
void KeepInside(const Ref<Box>& w, const Rect& root, const Rect& safe, const Vec2& size)
{
    const Engine::Ui::Placement& place = w->Place();
    // Works on one axis and returns how far the pivot has to move. A panel of 400 with its pivot
    // in the middle, in a safe range from 100 to 1100, may have it between 300 and 900; at 250 it
    // moves by 50.
    const auto correction = [](float rootLow, float rootSize, float safeLow, float safeSize, float size, float pivot,
                               float anchor, float position) {
        const float low = safeLow + size * pivot, high = safeLow + safeSize - size * (1 - pivot);
        const float at = rootLow + rootSize * anchor + position;
        // A panel larger than the range has low above high, which std::clamp doesn't allow. It is
        // centred instead: 1200 in the range from 100 to 1100 stands out by 100 on both sides.
        return (low > high ? safeLow + safeSize / 2 + size * (pivot - 0.5f) : std::clamp(at, low, high)) - at;
    };
    const Vec2 move{
        correction(root.X, root.Width, safe.X, safe.Width, size.X, place.Pivot.X, place.AnchorMin.X, place.Position.X),
        correction(root.Y, root.Height, safe.Y, safe.Height, size.Y, place.Pivot.Y, place.AnchorMin.Y, place.Position.Y)};
    // Without this threshold, rounding alone could set the position again in each pass.
    constexpr float visible = 0.1f;
    if (move.Length() > visible)
        w->SetPosition(place.Position + move);
}

}

void KeepInside(const Ref<Box>& w, const Rect& root, const Rect& safe)
{
    const Vec3& scale = w->MyNode().Scale();
    // A mirrored panel has a negative scale but takes just as much room.
    KeepInside(w, root, safe, w->Size() * Vec2{std::fabs(scale.X), std::fabs(scale.Y)});
}

Vec2 WindowSize(const Ref<Box>& root, Vec2 size)
{
    if (!On())
        return size;
    const Vec2 room = root->Size() * SafeFrac().Size() * PageShare;
    return {std::min(size.X, std::floor(room.X)), std::min(size.Y, std::floor(room.Y))};
}

float RoomBeside(Vec2 size, float most)
{
    const Rect safe = SafeArea();
    // The width that brings a window to the proportions of the safe area: 1000 x 500 in an area of
    // 2200 x 1000 could be 1100 wide, so 100 is left, limited by `most`.
    return On() ? std::clamp(std::floor(size.Y * safe.Width / safe.Height) - size.X, 0.0f, most) : 0;
}

float LegibleIn(float height, float size)
{
    constexpr float hair = 1.005f;
    // Smallest is a share of the screen's height, while a page of this height fills only PageShare
    // of it, hence the division. If PageShare were 0.96, a page 600 high would need letters of
    // about 18.7.
    return On() ? std::max(size, ZelkW5Letters::Smallest * hair * height / PageShare) : size;
}

Ref<Box> Page(const Ref<Box>& region, Vec2 size, float above)
{
    if (!On())
        return region;
    const Ref<Box> page = ZelkW5Ui::TL("Sayfa", region, 0, 0, size.X, size.Y);
    // The page is laid out in its own units and scaled to the region's width: 500 units in a
    // region of 1100 are scaled by 2.2. What then exceeds the height is reached by scrolling.
    page->SetScale(region->Width() / size.X);
    ZelkW5Ui::Img(page, Color{0, 0, 0, 0})->PointerTarget = true;    // a finger draws it between the controls, too
    region->Add<Engine::Ui::RectMask>()->SetInsets({.Top = -above});
    region->Add<Engine::Ui::ScrollView>()->SetContent(page);
    return page;
}

namespace {

/// How much of it the screen shows, in its own units: a curtain reaches far beyond.
float HeightOnScreen(const Box& box)
{
    const auto corners = box.Canvas()->Root()->Box().WorldCorners();
    return std::min(box.Height(), box.MyNode().ToLocal(corners[2]).Y - box.MyNode().ToLocal(corners[0]).Y);
}

}

float Growth(const Ref<Box>& window, const Vec2& root)
{
    constexpr float most = 1.4f;
    if (!On() || !(window->Find<ZelkW5Window>() || window->Find<ZelkUiWindow>() || window->Find<ZelkW5ScaleCapGrows>()))
        return 1;
    Vec2 room = root * SafeFrac().Size() * PageShare;
    // A window whose pivot isn't in the middle gets half the room less the dock: of 1800 with a
    // dock of 20, that is 880.
    if (window->Place().Pivot.X != 0.5f)    // another one may stand beside it
        room.X = room.X / 2 - ZelkW5Theme::Current().windowDock;
    // The tighter side decides, and a window is never made smaller here: 600 x 500 in a room of
    // 1800 x 1000 could double but stops at 1.4.
    return std::clamp(std::min(room.X / window->Width(), room.Y / window->Height()), 1.0f, most);
}

Vec2 GrowMenu(const Ref<Box>& menu)
{
    constexpr float wanted = 1.7f, most = 0.96f;
    const float share = std::min(most, SafeFrac().Height * PageShare);
    // The height on the screen limits the growth: a menu of 700 in 1000 visible units with a share
    // of 0.96 gets 1.37 instead of 1.7. Off phones the scale is at most 1, so a menu that is too
    // high still shrinks.
    const float scale = std::min(On() ? wanted : 1, HeightOnScreen(*menu->Parent()) * share / menu->Height());
    if (const auto effect = menu->Find<ZelkW5FxWindow>())    // it may still open
        effect->Rescale(scale);
    else
        menu->SetScale(scale);
    if (On())
        for (const Ref<Engine::Ui::Label>& label : menu->MyNode().All<Engine::Ui::Label>(true))    // they grow with it
            if (const auto& style = label->Style(); style.AutoSize)
                label->SetAutoSize(std::min(style.MinSize, style.Size), style.Size);
    if (On())
        ZelkW5Letters::Keep(menu, HeightOnScreen(*menu->Parent()) * ZelkW5Letters::Smallest / scale);
    return menu->Size() * scale;
}

void GrowPanel(const Ref<Box>& panel)
{
    if (!On())
        return;
    // The size after opening. The panel's present scale may still be that of the effect, and
    // measuring it would place the panel for a size that it doesn't keep.
    const Vec2 size = GrowMenu(panel);
    const Rect& root = panel->Parent()->Area();
    KeepInside(panel, root, PanelRoom(root), size);
    Pad(panel);
}

// ---- touch areas

namespace {

using Engine::Ui::Insets;

constexpr float Noticeable = 0.5f;

bool Differ(const Insets& a, const Insets& b)
{
    const float left = a.Left - b.Left, bottom = a.Bottom - b.Bottom, right = a.Right - b.Right, top = a.Top - b.Top;
    // Measures all four sides together: 0.3 on each makes 0.6 and counts as a difference. Smaller
    // ones are left alone, so that rounding doesn't cause a write in each pass.
    return left * left + bottom * bottom + right * right + top * top > Noticeable * Noticeable;
}

/// What a type of component is for the pointer. Asked of every component of a window, so each type is looked at once.
struct Role {
    bool Control, Touched, Picture;

    static const Role& Of(const Engine::Component& component)
    {
        // The casts depend only on the dynamic type, so one answer holds for all components of
        // that type. References to the entries stay valid while the map grows, as unordered_map
        // doesn't move its elements.
        static std::unordered_map<const std::type_info*, Role> roles;
        const auto [known, added] = roles.try_emplace(&typeid(component));
        if (added)
            known->second = {.Control = Is<Selectable>(component),
                             .Touched = Is<Engine::Ui::ClickHandler>(component) || Is<Engine::Ui::BeginDragHandler>(component)
                                        || Is<Engine::Ui::DropHandler>(component),
                             .Picture = Is<Graphic>(component)};
        return known->second;
    }

private:
    template <typename T>
    static bool Is(const Engine::Component& component)
    {
        return dynamic_cast<const T*>(&component);
    }
};

/// The controls of a tree, and what else is touched in it. What lists and the like cut off is in nobody's way.
struct Touchables {
    const Ref<Engine::Camera>& Camera;
    Engine::Scratch<Ref<Selectable>> Controls{};
    // Seen runs parallel to Controls, and Pad relies on equal indices to leave a control out of
    // its own neighbours.
    Engine::Scratch<Rect> Seen{}, Others{};    // of the controls, and of what else is touched

    // The room is passed by value: each mask narrows it for the nodes below it, while siblings
    // keep the wider one.
    void Gather(const Node& node, Rect room)
    {
        if (!node.Active())
            return;
        const Ref<Box> box = Box::Of(node);
        if (box && node.Find<Engine::Ui::RectMask>())
            room = Common(room, ScreenRect(box, Camera));
        Selectable* control = nullptr;
        bool touched = false, target = false;
        // The handler and the picture that takes the pointer may be separate components of one
        // node, so all of them are looked at before deciding.
        for (const auto& component : node.Components()) {
            const Role& role = Role::Of(*component);
            if (role.Control && !control)
                control = static_cast<Selectable*>(component.get());
            touched = touched || role.Touched;
            target = target || (role.Picture && static_cast<Graphic*>(component.get())->PointerTarget);
        }
        if (control) {
            Controls.emplace_back(control);
            Seen.push_back(Common(room, ScreenRect(box, Camera)));
        } else if (touched && target && node.Name != PadName) {
            Others.push_back(Common(room, ScreenRect(box, Camera)));
        }
        for (const auto& child : node.Children())
            Gather(*child, room);
    }
};

/// What a control lacks on each side, but no further than half-way to a neighbour.
struct Pads {
    const Rect& Own;
    Insets Sides;

    Pads(const Rect& own, float min) : Own(own)
    {
        // Half of what is lacking goes to each side: with a minimum of 100, a control of 40 x 120
        // starts with 30 at the left and right and none above or below.
        Sides.Left = Sides.Right = std::max(0.0f, (min - own.Width) / 2);
        Sides.Bottom = Sides.Top = std::max(0.0f, (min - own.Height) / 2);
    }

    void KeepOff(const Rect& neighbour)
    {
        if (neighbour.Width <= 0 || neighbour.Height <= 0)
            return;
        constexpr float hair = 0.01f;    // rows that touch must not overlap by a rounding
        const Rect other{neighbour.X + hair, neighbour.Y + hair, neighbour.Width - 2 * hair, neighbour.Height - 2 * hair};
        // The hair by which the neighbour was shrunk is taken off the distance again, so a gap of
        // 20 leaves exactly 10. The neighbour reckons in the same way, and the two pads meet
        // without overlapping.
        const auto halve = [](float& side, float distance) { side = std::min(side, std::max(distance - hair, 0.0f) / 2); };
        if (Overlap(Own, other))
            return KeepOffRound(other);
        // Sideways neighbours come first, and the test below uses the sides they have narrowed.
        // For a control from 0 to 40 with pads of 30, a neighbour that starts at 60, 60 cuts the
        // right pad to 10; it is then out of the upper pad's way, which stays 30.
        if (other.Top() > Own.Y - Sides.Bottom && other.Y < Own.Top() + Sides.Top) {
            if (other.Right() <= Own.X)
                halve(Sides.Left, Own.X - other.Right());
            else if (other.X >= Own.Right())
                halve(Sides.Right, other.X - Own.Right());
        }
        if (other.Right() > Own.X - Sides.Left && other.X < Own.Right() + Sides.Right) {
            if (other.Top() <= Own.Y)
                halve(Sides.Bottom, Own.Y - other.Top());
            else if (other.Y >= Own.Top())
                halve(Sides.Top, other.Y - Own.Top());
        }
    }

    /// Of round ones on an arc only the corners overlap. What lies around this control, or within it, is no neighbour.
    void KeepOffRound(const Rect& other)
    {
        if (Own.Contains(other.Center()) || other.Contains(Own.Center()))
            return;
        const Vec2 way = other.Center() - Own.Center();
        // Only a side that clearly faces the neighbour loses its pad: for a control of 80 x 80 and
        // a centre 30 to the right and 10 up, the right one goes and the upper one stays.
        if (std::fabs(way.X) > Own.Width / 4)
            (way.X < 0 ? Sides.Left : Sides.Right) = 0;
        if (std::fabs(way.Y) > Own.Height / 4)
            (way.Y < 0 ? Sides.Bottom : Sides.Top) = 0;
    }
};

bool IsNone(const Insets& pads) { return std::max({pads.Left, pads.Bottom, pads.Right, pads.Top}) <= Noticeable; }

/// For a control whose own picture isn't touched: an invisible one around it.
void ChildPad(Box& control, const Insets& pads, const Vec2& pixelsPerUnit)
{
    Ref<Node> pad = control.MyNode().FindChild(PadName);
    // A pad that is no longer needed is only hidden, and found again by its name when the control
    // needs one.
    if (IsNone(pads)) {
        if (pad)
            pad->SetActive(false);
        return;
    }
    if (!pad) {
        const Ref<Box> box = ZelkW5Ui::Stretch(PadName, &control);
        // Otherwise a layout on the control would arrange the pad among its contents.
        box->IgnoresLayout = true;
        ZelkW5Ui::Img(box, Color{0, 0, 0, 0})->PointerTarget = true;
        pad = &box->MyNode();
    }
    pad->SetActive(true);
    const float x = std::max(0.01f, pixelsPerUnit.X), y = std::max(0.01f, pixelsPerUnit.Y);
    Box& box = *Box::Of(*pad);
    // The pad is stretched over the control, so left and bottom have to be negative to reach
    // outwards: 20 pixels at 2 pixels per unit become -10.
    const Insets wanted{-pads.Left / x, -pads.Bottom / y, pads.Right / x, pads.Top / y};
    if (Differ({box.OffsetMin().X, box.OffsetMin().Y, box.OffsetMax().X, box.OffsetMax().Y}, wanted))
        box.SetOffsets({wanted.Left, wanted.Bottom}, {wanted.Right, wanted.Top});
}

void SetPad(const Selectable& control, const Rect& own, const Insets& pads, const Ref<Engine::Camera>& cam)
{
    const auto unit = [](float pixels, float units) { return pixels / std::max(1.0f, units); };
    const Ref<Graphic> target = control.Target();
    // Only a picture that takes the pointer can have its own hit area widened. Without one, the
    // control gets a child that does.
    if (!target || !target->PointerTarget) {
        Box& box = *Box::Of(control.MyNode());
        ChildPad(box, pads, {unit(own.Width, box.Width()), unit(own.Height, box.Height())});
        return;
    }
    const Rect shown = ScreenRect(&target->Box(), cam);
    const float x = std::max(0.01f, target->Box().Width() > 1 ? shown.Width / target->Box().Width() : 1);
    const float y = std::max(0.01f, target->Box().Height() > 1 ? shown.Height / target->Box().Height() : 1);
    // Stays zero when no pads are wanted, which takes back those of an earlier look. Otherwise it
    // holds only what the picture doesn't cover already: with the control at 100, a pad of 30 and
    // the picture starting at 90, 20 pixels are lacking, or -10 at 2 pixels per unit.
    Insets reach;
    if (!IsNone(pads))
        reach = {-std::max(0.0f, shown.X - (own.X - pads.Left)) / x, -std::max(0.0f, shown.Y - (own.Y - pads.Bottom)) / y,
                 -std::max(0.0f, own.Right() + pads.Right - shown.Right()) / x,
                 -std::max(0.0f, own.Top() + pads.Top - shown.Top()) / y};
    if (Differ(target->HitInsets(), reach))
        target->SetHitInsets(reach);
}

}

// TouchRef applies to a screen 1080 pixels high and grows with it, by a third at 1440.
float TouchPx(float pxH) { return std::max(1.0f, pxH) * TouchRef / 1080; }

Rect ScreenRect(const Ref<Box>& r, const Ref<Engine::Camera>& cam)
{
    const Rect& area = r->Area();
    const Vec2 a = r->ToScreen({area.X, area.Y}, cam), b = r->ToScreen({area.Right(), area.Top()}, cam);
    // Sorted by hand, because a mirrored box swaps its corners on the screen and would give
    // negative sizes.
    return {std::min(a.X, b.X), std::min(a.Y, b.Y), std::fabs(b.X - a.X), std::fabs(b.Y - a.Y)};
}

int Pad(const Ref<Box>& tree)
{
    const Ref<Canvas> canvas = On() && tree ? tree->Canvas() : nullptr;
    if (!canvas)
        return 0;
    // A nested canvas is measured by its root, whose camera and pixel height apply to the whole
    // tree.
    const Ref<Canvas> root = canvas->Root();
    return Pad(tree, root->Camera(), TouchPx(root->PixelRect().Height));
}

int Pad(const Ref<Box>& tree, const Ref<Engine::Camera>& cam, float min)
{
    constexpr float endless = 1e6f;
    Touchables found{cam};
    found.Gather(tree->MyNode(), {-endless / 2, -endless / 2, endless, endless});
    const std::vector<Ref<Selectable>>& controls = found.Controls;
    int padded = 0;
    for (size_t i = 0; i < controls.size(); i++) {
        const Rect own = ScreenRect(Box::Of(controls[i]->MyNode()), cam);
        const Vec2 size = Box::Of(controls[i]->MyNode())->Size();
        // A box without extent, such as one that is still scaled to nothing, gives no usable ratio
        // of pixels to units. It keeps the pads it has.
        if (size.X <= 1 || size.Y <= 1 || own.Width <= 1 || own.Height <= 1)
            continue;
        // Empty pads are written here too, so that a control that was disabled or has grown large
        // enough loses its earlier ones.
        if (!controls[i]->Interactable() || (own.Width >= min && own.Height >= min)) {
            SetPad(*controls[i], own, {}, cam);
            continue;
        }
        Pads pads(own, min);
        for (size_t other = 0; other < controls.size(); other++)
            if (other != i)
                pads.KeepOff(found.Seen[other]);
        for (const Rect& other : found.Others)
            pads.KeepOff(other);
        SetPad(*controls[i], own, pads.Sides, cam);
        padded++;
    }
    // Counts the controls that were given pads in this call, including those whose pads came out
    // the same as before.
    PadsMade += padded;
    return padded;
}

}
