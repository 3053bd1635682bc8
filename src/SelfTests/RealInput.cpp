/*
 * Turns requests for keys, buttons, text and pointer moves into input, by one of two ways. They
 * all end in Send, which uses the window system where that can be asked and otherwise feeds the
 * engine's Input directly. What the system way withholds or fails to deliver is counted in
 * dropped. The engine way keeps the pointer's position here, for relative moves to build on.
 */
#include "SelfTests/RealInput.h"

#include "Base/Errors.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/SystemInput.h"
#include "Engine/Core/Window.h"

namespace Zelk::SelfTests::RealInput {

using Base::Vec2;
using Engine::SystemInput;
namespace Input = Engine::Input;

namespace {

// One key under its three names: the virtual key that callers use, the engine's key and the X11
// symbol for the system.
struct KnownKey {
    uint16_t Vk;
    Engine::Key Key;
    uint32_t Symbol;    // of X11
};
constexpr KnownKey NamedKeys[] = {
    {Vk::Backspace, Engine::Key::Backspace, 0xFF08},
    {Vk::Tab, Engine::Key::Tab, 0xFF09},
    {Vk::Enter, Engine::Key::Return, 0xFF0D},
    {Vk::Shift, Engine::Key::LeftShift, 0xFFE1},
    {Vk::Control, Engine::Key::LeftControl, 0xFFE3},
    {Vk::Escape, Engine::Key::Escape, 0xFF1B},
    {Vk::Space, Engine::Key::Space, ' '},
    {Vk::PageUp, Engine::Key::PageUp, 0xFF55},
    {Vk::PageDown, Engine::Key::PageDown, 0xFF56},
    {Vk::Left, Engine::Key::Left, 0xFF51},
    {Vk::Up, Engine::Key::Up, 0xFF52},
    {Vk::Right, Engine::Key::Right, 0xFF53},
    {Vk::Down, Engine::Key::Down, 0xFF54},
};

struct MouseButton {
    int InEngine;
    unsigned InSystem;
};
constexpr MouseButton LeftButton{0, 1}, RightButton{1, 3};
constexpr unsigned WheelUp = 4, WheelDown = 5;

int32_t dropped = 0;
// Followed only on the engine way; the system keeps its own position.
Vec2 pointer;

// A letter comes as its capital but goes out small: 'A' (65) becomes 'a' (97) for both engine and
// system. A digit has the same number everywhere, and a key in neither range nor table throws.
KnownKey Find(uint16_t vk)
{
    if (vk >= 'A' && vk <= 'Z')
        return {vk, Engine::Key(vk - 'A' + 'a'), uint32_t(vk - 'A' + 'a')};
    if (vk >= '0' && vk <= '9')
        return {vk, Engine::Key(vk), vk};
    const auto found = std::ranges::find(NamedKeys, vk, &KnownKey::Vk);
    if (found == std::end(NamedKeys))
        throw Base::ArgumentError("no such key: " + std::to_string(vk));
    return *found;
}

SystemInput System() { return SystemInput(Engine::Window::Current() ? Engine::Window::Current()->Native() : nullptr); }

/// What is let go of always reaches the system, which would hold it for ever.
void Send(const std::function<bool(SystemInput)>& bySystem, const std::function<void()>& byEngine, bool letsGo = false)
{
    if (Engine::Application::IsMobile())
        return;
    // Without focus a press is not even tried and counts as dropped, because && stops before
    // bySystem. A release skips the focus test.
    if (ComesFromSystem())
        dropped += !((letsGo || IsForeground()) && bySystem(System()));
    else
        byEngine();
}

void PutKey(uint16_t vk, bool down)
{
    const KnownKey key = Find(vk);
    Send([&](SystemInput system) { return system.Key(key.Symbol, down); }, [&] { Input::PutKey(key.Key, down); }, !down);
}

void PutButton(MouseButton button, bool down)
{
    Send([&](SystemInput system) { return system.Button(button.InSystem, down); },
         [&] { Input::PutButton(button.InEngine, down); }, !down);
}

}

bool ComesFromSystem() { return System().Exists(); }
bool IsForeground() { return !Engine::Application::IsMobile() && (!ComesFromSystem() || System().HasFocus()); }
int32_t Dropped() { return dropped; }
bool LegacyInputSeesInjectedKeys() { return IsForeground(); }

void Focus()
{
    if (ComesFromSystem())
        System().Focus();
}

// ---- the keyboard

uint16_t VkOf(Engine::Key key)
{
    // The way back from Find: the table first, then 'a' (97) to 'A' (65). Another key passes with
    // its number unchanged, which is right for digits.
    const auto found = std::ranges::find(NamedKeys, key, &KnownKey::Key);
    if (found != std::end(NamedKeys))
        return found->Vk;
    return key >= Engine::Key::A && key <= Engine::Key::Z ? uint16_t(int(key) - 'a' + 'A') : uint16_t(key);
}

void KeyDown(uint16_t vk) { PutKey(vk, true); }
void KeyUp(uint16_t vk) { PutKey(vk, false); }

void Key(uint16_t vk)
{
    KeyDown(vk);
    KeyUp(vk);
}

void Chord(uint16_t modifier, uint16_t vk)
{
    KeyDown(modifier);
    Key(vk);
    KeyUp(modifier);
}

void Type(const std::string& text)
{
    Send([&](SystemInput system) { return system.Type(text); }, [&] { Input::PutText(text); });
}

// ---- the mouse

void MoveTo(Vec2 point)
{
    // The system takes shares of the window measured from the top, while points count from the
    // bottom. At a height of 1080, a Y of 270 becomes 0.75.
    const Vec2 share{point.X / float(Engine::Screen::Width()), 1 - point.Y / float(Engine::Screen::Height())};
    Send([&](SystemInput system) { return system.MoveTo(share.X, share.Y); }, [&] { Input::PutMouse(pointer = point); });
}

void MoveBy(int32_t dx, int32_t dy)
{
    // Positive dy means down, but the pointer's Y grows upwards, hence the minus sign.
    Send([&](SystemInput system) { return system.MoveBy(dx, dy); }, [&] { Input::PutMouse(pointer += {float(dx), float(-dy)}); });
}

void Click(Vec2 point)
{
    MoveTo(point);
    PutButton(LeftButton, true);
    PutButton(LeftButton, false);
}

void RightDown() { PutButton(RightButton, true); }
void RightUp() { PutButton(RightButton, false); }

void Wheel(int32_t delta)
{
    const unsigned button = delta > 0 ? WheelUp : WheelDown;
    // Whole notches only: 240 turns the wheel twice, 100 not at all. To the system each notch is a
    // press and release of button 4 or 5.
    for (int32_t notch = 0; notch < std::abs(delta) / Notch; notch++)
        Send([&](SystemInput system) { return system.Button(button, true) && system.Button(button, false); },
             [&] { Input::PutWheel(delta > 0 ? 1 : -1); });
}

}
