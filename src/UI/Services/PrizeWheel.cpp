/*
 * Holds the window, the ring of cells and the light for wheels that a derived class drives.
 * BuildWindow has to come before Present, which switches on the layer made there. The derived
 * class fills _ring and then calls Turn repeatedly, which moves a spin on by the Clock and lights
 * the cell it has reached.
 */
#include "UI/Services/PrizeWheel.h"

#include "Engine/Core/Input.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Esc.h"
#include "UI/W5Kit/ZelkW5Feature.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

PrizeWheel::PrizeWheel() : Clock([] { return Engine::Time::Unscaled(); }) {}

void PrizeWheel::BuildWindow(ZelkW5FeatureBase& feature, std::string_view name, Vec2 size)
{
    _layer = ZelkW5F2Kit::ModalLayer(feature.Root);
    // With the scaled box inside the layer, and the window inside that box, switching the layer
    // shows or hides them together.
    feature.Scaled->MyNode().SetParent(&_layer->MyNode(), false);
    _w = ZelkW5KitYapi::Window(feature.Scaled, name, size, {0.5f, 0.5f}, {0.5f, 0.5f});
    feature.KeepDressed();
}

Ref<ZelkW5Button> PrizeWheel::AddButton(std::string_view name, std::string_view textKey, std::function<void()> click) const
{
    return ZelkW5KitYapi::Button(WindowRect(), name, ZelkUiText::T(textKey), true, std::move(click), 0, 0);
}

void PrizeWheel::ShareAPlace(const std::vector<Ref<ZelkW5Button>>& buttons, Vec2 topCentre, float leastWidth)
{
    // Takes the widest caption plus 8, or leastWidth if that is more. With a result of 150 and a
    // centre at 203, every button starts at 128, one on top of the other, so the caller must show
    // only one at a time.
    const float width = std::max(ZelkW5KitYapi::CommonWidth(buttons) + 8, leastWidth);
    for (const Ref<ZelkW5Button>& button : buttons)
        ZelkW5Ui::PlaceTL(button->Rect(), topCentre.X - width / 2, topCentre.Y, width, ZelkW5KitYapi::BtnH);
}

void PrizeWheel::SetButton(const Ref<ZelkW5Button>& button, bool shown, bool enabled)
{
    button->Rect()->SetActive(shown);
    button->button->SetInteractable(enabled);
}

bool PrizeWheel::StopKeyDown()
{
    using Engine::Key;
    // Typing is a hook that may be unset, so it is tested before it is called.
    return std::ranges::any_of(std::array{Key::Space, Key::Return, Key::PadEnter}, Engine::Input::KeyDown)
           && !(ZelkW5Esc::Typing && ZelkW5Esc::Typing()) && !ZelkW5Esc::OverlayOpen();
}

// Present switches the layer and not the window, so this relies on Active counting the parents
// too.
bool PrizeWheel::Shown() const { return _w && _w->MyNode().Active(); }
Ref<Box> PrizeWheel::WindowRect() const { return _w ? &_w->Rect() : nullptr; }

void PrizeWheel::Present()
{
    _layer->SetActive(true);
    _openedAt = Engine::Time::Unscaled();
}

void PrizeWheel::Light(int32_t cell, const Color& color)
{
    for (size_t i = 0; i < _ring.size(); i++)
        _ring[i].SetMark(int32_t(i) == cell, color);
}

bool PrizeWheel::Turn(Items::ZelkBoxSpin& spin)
{
    // The tick comes first, so the light also stands on the right cell in the frame that lands.
    const bool landed = spin.Tick(Clock());
    Light(spin.Pos, ZelkW5Ui::Th().goldHi);
    return landed;
}

}
