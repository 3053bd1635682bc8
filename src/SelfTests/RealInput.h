#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Keys.h"

#include <cstdint>
#include <string>

/// A player's hands, from as far outside as there is: the window system sends the input where it lets a program ask for that;
/// elsewhere, and without a window, it enters where the window would put it. On a phone nothing happens. Effects are seen from
/// the next frame on. Points are pixels from the lower left corner.
namespace Zelk::SelfTests::RealInput {

/// Virtual keys, as in the player's settings. A letter is its capital, a digit itself.
namespace Vk {
constexpr uint16_t Backspace = 8, Tab = 9, Enter = 13, Shift = 16, Control = 17, Escape = 27, Space = 32, PageUp = 33,
                   PageDown = 34, Left = 37, Up = 38, Right = 39, Down = 40;
}
constexpr int32_t Notch = 120;    // of the wheel

bool ComesFromSystem();
void Focus();
bool IsForeground();    // else nothing is sent: another program would get it
int32_t Dropped();
bool LegacyInputSeesInjectedKeys();

uint16_t VkOf(Engine::Key key);    // of a letter, a digit or one of those above
void Key(uint16_t vk);
void KeyDown(uint16_t vk);
void KeyUp(uint16_t vk);
void Chord(uint16_t modifier, uint16_t vk);
void Type(const std::string& text);

void MoveTo(Base::Vec2 point);
void MoveBy(int32_t dx, int32_t dy);    // to the right, and down
void Click(Base::Vec2 point);
void RightDown();
void RightUp();
void Wheel(int32_t delta);

}
