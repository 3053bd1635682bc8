/*
 * Turns one finger's place on a round base into a direction. The pointer handlers store it in
 * _touch, as a share of the radius, and LateUpdate draws the knob from Value(), so a scripted
 * direction moves the knob just as a finger does. Build uses the phone art and paints plain
 * circles where a picture is missing.
 */
#include "UI/Hud/ZelkJoystick.h"

#include "Base/Numbers.h"
#include "Engine/Ui/PointerEvent.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMobileHud.h"
#include "UI/Kit/ZelkUiKit.h"

namespace Zelk::UI {

using namespace HudParts;

Ref<ZelkJoystick> ZelkJoystick::Build(const Ref<Box>& parent, float x, float y, float size)
{
    const Ref<Box> base = Square("Joystick", parent, size, {x, y}, BottomLeft);
    if (const auto ground = ZelkMobileHud::Art("zemin")) {
        Icon(base, ground, {1, 1, 1, 0.72f});
    } else {
        Img(base, Circle(false), {0.05f, 0.04f, 0.03f, 0.45f});
        Img(Inset("Halka", base, -3), Circle(true), ZelkUiKit::FrameColor);
    }
    Catch(base);
    if (const auto directions = ZelkMobileHud::Art("yonler"))
        Icon(Inset("Yonler", base, 0.04f * size), directions, {1, 1, 1, 0.85f});

    const Ref<ZelkJoystick> stick = base->Add<ZelkJoystick>();
    // At a size of 200 the knob's middle goes 76 far, and the knob, 88 wide, then reaches 20
    // beyond the base.
    stick->radius = 0.38f * size;
    stick->knob = Square("Topuz", base, 0.44f * size);
    const auto knob = ZelkMobileHud::Art("topuz");
    Icon(stick->knob, knob ? knob : Circle(false), knob ? Color() : Color::Of(200, 158, 84, 224));
    return stick;
}

const std::shared_ptr<Sprite>& ZelkJoystick::Circle(bool ring)
{
    const auto draw = [](const char* name, float hole) {
        return Painted(name, 64, 64, [hole](int x, int y) {
            // 31.5 is the middle of pixels 0 to 63. The outer edge fades between 31 and 32, the
            // ring's inner one between 28 and 29; a hole of -1 leaves the disc full.
            const float away = Vec2{float(x) - 31.5f, float(y) - 31.5f}.Length();
            return Color{1, 1, 1, Base::Clamp01(32 - away) * Base::Clamp01(away - hole)};
        });
    };
    static const auto filled = draw("MobilDaire", -1), hollow = draw("MobilHalka", 28);
    return ring ? hollow : filled;
}

void ZelkJoystick::PointerDown(PointerEvent& e)
{
    if (e.Button != Engine::Ui::PointerButton::Left)
        return;
    // The latest finger takes the stick over; moves and lifts of an earlier one are then ignored.
    _finger = e.Pointer;
    knob->SetScale(1.1f);
    Dragged(e);
}

void ZelkJoystick::Dragged(PointerEvent& e)
{
    const auto point = Box::Of(MyNode())->FromScreen(e.Position, e.PressCamera());
    // Inside the radius the direction is proportional, outside it has length 1: with 76, a finger
    // 38 away gives 0.5 and one 152 away gives 1.
    if (_finger == e.Pointer && point)
        _touch = *point / std::max(radius, point->Length());
}

void ZelkJoystick::PointerUp(PointerEvent& e)
{
    if (_finger == e.Pointer)
        LetGo();
}

void ZelkJoystick::LetGo()
{
    _finger.reset();
    _touch = {};
    // Disable also comes here, possibly before Build has set the knob.
    if (knob)
        knob->SetScale(1);
}

void ZelkJoystick::LateUpdate() { knob->SetPosition(Value() * radius); }

}
