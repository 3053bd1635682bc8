/*
 * Builds a framed window and leads it through opening, closing, dragging and docking. A window is
 * shown while its node is active and _closing is false; Close() only sets _closing and starts the
 * fade, and the callback at its end hides the node and raises Toggled(false). The close button and
 * Escape go through RequestClose(), so that CloseRequest can step in, while Toggle() and Follow()
 * call Close() directly. Each change of place that could push the window out ends in KeepInside().
 */
#include "UI/W5Kit/ZelkW5Window.h"

#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Hooks.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5ScaleCap.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

Ref<ZelkW5Window> ZelkW5Window::Create(const Ref<Box>& parent, std::string_view name, std::string_view titleKey, Vec2 size)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const Ref<Box> root = ZelkW5Ui::R(name, parent, {0.5f, 0.5f}, {}, size);
    // It begins closed, as IsOpen() reads just this flag of the node.
    root->SetActive(false);
    const Ref<ZelkW5Window> window = root->Add<ZelkW5Window>();
    parent->Resized.Subscribe<&ZelkW5Window::StayInside>(window.Get());

    const Ref<Box> frame = ZelkW5Ui::Panel(ZelkW5Ui::Stretch("Cerceve", root), true, true);
    frame->Find<Image>()->PointerTarget = true;
    window->TitleText = ZelkW5Ui::Header(frame, ZelkUiText::T(titleKey), look.windowHeaderH);

    constexpr float closeRoom = 40;
    const Ref<Box> strip = ZelkW5Ui::TopStrip("Tutamak", root, 0, closeRoom, 0, look.windowHeaderH);
    // Invisible, but it has to be a pointer target, or the drag component on it would get no
    // events.
    ZelkW5Ui::Img(strip, Color{0, 0, 0, 0})->PointerTarget = true;
    strip->Add<ZelkW5WindowDrag>()->window = window;

    window->CloseButton = ZelkW5Pieces::Close(ZelkW5Ui::TR("Kapat", root, 9, 8, 26, 26), [window] { window->RequestClose(); });

    window->Body = ZelkW5Ui::Stretch("Govde", root, 16, look.windowHeaderH + 8, 16, 16);
    return window;
}

Ref<Box> ZelkW5Window::Rect() const { return Box::Of(MyNode()); }
Ref<Box> ZelkW5Window::Whole() const
{
    const Ref<Box> layer = ZelkW5Ui::Stretch("Icerik", Rect());
    // The layer takes the button's index and pushes the button up by one. In a fresh window the
    // button is at 2, after "Cerceve" and "Tutamak"; the layer then gets 2, the button 3 and Body
    // 4.
    layer->MyNode().SetSiblingIndex(CloseButton->MyNode().SiblingIndex());
    return layer;
}

bool ZelkW5Window::IsOpen() const { return MyNode().ActiveSelf(); }

void ZelkW5Window::Open()
{
    if (IsShown())
        return;
    // A window that is still fading can be opened again: with this cleared, the pending end of
    // Close() does nothing.
    _closing = false;
    BringToFront();
    _openedAt = Engine::Time::Unscaled();
    StayInside();    // the screen may be smaller than when it got its place
    if (ZelkW5Hooks::EffectsEnabled() && ZelkW5Hooks::WindowTransition) {
        MyNode().SetActive(true);
        ZelkW5Hooks::WindowTransition(*this, true, nullptr);
    } else
        ZelkW5UiFx::Open(Rect(), dissolve);
    Toggled.Raise(true);
}

void ZelkW5Window::StayInside()
{
    // With both anchors equal the window has a fixed size and a place to correct. A stretched one
    // follows its parent, and KeepInside() counts from AnchorMin alone.
    if (Rect()->Place().AnchorMin == Rect()->Place().AnchorMax)
        ZelkW5WindowDrag::KeepInside(Rect());
}

void ZelkW5Window::Close()
{
    if (!IsShown())
        return;
    _closing = true;
    // The fade may end after the window has gone, so self is tested before any member is used.
    // Taking _closing back makes a second call, or one after a new Open(), do nothing.
    const auto done = [this, self = Ref<ZelkW5Window>(this)] {
        if (!self || !std::exchange(_closing, false))
            return;
        MyNode().SetActive(false);
        Toggled.Raise(false);
    };
    if (!ZelkW5Hooks::EffectsEnabled() || !ZelkW5Hooks::WindowTransition)
        ZelkW5UiFx::Close(Rect(), done);
    else if (!ZelkW5Hooks::WindowTransition(*this, false, done))
        done();
}

void ZelkW5Window::RequestClose()
{
    if (CloseRequest)
        CloseRequest();
    else
        Close();
}

void ZelkW5Window::Toggle()
{
    if (IsShown())
        Close();
    else
        Open();
}

void ZelkW5Window::Follow(bool legacyOpen)
{
    // May be called every frame. A window that is fading counts as closed, so it isn't closed
    // twice.
    if (legacyOpen != IsShown())
        Toggle();
}

namespace {
std::vector<Ref<ZelkW5Window>> onScreen;
}

const std::vector<Ref<ZelkW5Window>>& ZelkW5Window::OnScreen() { return onScreen; }
void ZelkW5Window::Enable() { onScreen.emplace_back(this); }
void ZelkW5Window::Disable()
{
    std::erase_if(onScreen, [this](const Ref<ZelkW5Window>& window) { return !window || window.Get() == this; });
    // When done hides the node, _closing is already false here, so Toggled(false) is raised only
    // once.
    if (std::exchange(_closing, false)) {    // hidden with all around it, it would fade no further
        MyNode().SetActive(false);
        Toggled.Raise(false);
    }
}

void ZelkW5Window::Update()
{
    if (!escCloses)
        return;
    // Looked up every frame, so escCloses may be set at any time after Create().
    if (!ZelkW5Esc::Find(this, ZelkW5Esc::Window))
        ZelkW5Esc::Register(
            this, ZelkW5Esc::Window, [this] { return IsShown(); },
            [this] {
                RequestClose();
                return true;
            },
            [this] { return _openedAt; });
    // The key goes to the common list instead of closing this window directly, since other things
    // may be registered there too.
    if (IsShown() && Settings::ZelkKeyBindings::EscDown())
        ZelkW5Esc::Press();
}

void ZelkW5Window::BringToFront() { ZelkW5Front::ToTop(&MyNode()); }

void ZelkW5Window::DockAt(Dock d)
{
    const float gap = ZelkW5Ui::Th().windowDock;
    // The pivot is the edge that faces the middle. With a gap of 20, a left window ends at -20 and
    // a right one begins at 20.
    const auto [pivot, x] = d == Dock::Left    ? std::pair(1.0f, -gap)
                            : d == Dock::Right ? std::pair(0.0f, gap)
                                               : std::pair(0.5f, 0.0f);
    ZelkW5Ui::Place(Rect(), {0.5f, 0.5f}, {pivot, 0.5f}, {x, 0});
}

void ZelkW5WindowDrag::Dragged(PointerEvent& e)
{
    if (!window || !Move(window->Rect(), e))
        return;
    window->Dragged = true;
    KeepInside(window->Rect());
}

bool ZelkW5WindowDrag::Move(const Ref<Box>& box, const PointerEvent& e)
{
    const Ref<Box> parent = box ? box->Parent() : nullptr;
    if (!parent)
        return false;
    // Both points are converted to the parent's units, so the window keeps up with the pointer at
    // any scale. Either can be unset, and then nothing moves.
    const auto now = parent->FromScreen(e.Position, e.PressCamera()),
               before = parent->FromScreen(e.Position - e.Delta, e.PressCamera());
    if (now && before)
        box->SetPosition(box->Position() + *now - *before);
    return now && before;
}

void ZelkW5WindowDrag::KeepInside(const Ref<Box>& w)
{
    const Ref<Box> parent = w ? w->Parent() : nullptr;
    if (!parent)
        return;
    const Engine::Ui::Placement& place = w->Place();
    const float scale = ZelkW5ScaleCap::RestScale(w);
    // One that is larger than its parent shows its lower left corner.
    const auto correction = [](float low, float room, float size, float pivot, float anchor, float position) {
        // The pivot may lie between least and most. From 0 with room 100, size 30, and pivot and
        // anchor 0.5, that is 15 to 85; a position of 45 puts it at 95, so the correction is -10.
        const float at = low + room * anchor + position, least = low + size * pivot, most = low + room - size * (1 - pivot);
        return (least > at ? least : at > most ? std::max(most, least) : at) - at;
    };
    const Engine::Rect& area = parent->Area();
    w->SetPosition(
        place.Position
        + Vec2{correction(area.X, area.Width, w->Width() * scale, place.Pivot.X, place.AnchorMin.X, place.Position.X),
               correction(area.Y, area.Height, w->Height() * scale, place.Pivot.Y, place.AnchorMin.Y, place.Position.Y)});
}

}
