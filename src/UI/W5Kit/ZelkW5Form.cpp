/*
 * Builds the controls of a form from plain boxes and wires the player's action to them. The
 * builders hand back the parts that the window needs later, and the Show methods change nothing
 * but the look. A click on a check box, radio, switch or key cell only calls the action, so the
 * window has to call Show afterwards to make the change visible.
 */
#include "UI/W5Kit/ZelkW5Form.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::ZelkW5Form {

using namespace ZelkW5Ui;

namespace {

constexpr float LeastText = 10;

Color Black(float alpha) { return {0, 0, 0, alpha}; }

/// As wide as its parent, in its middle.
Ref<Box> Band(std::string_view name, const Ref<Box>& parent, float height)
{
    // The anchors span the parent from left to right, so a width of 0 here means no difference
    // from the parent's width.
    return Box::Create(std::string(name), parent, {MiddleLeft, MiddleRight, {0.5f, 0.5f}, {}, {0, height}});
}

}

void Mark::Show(bool on) const { mark->SetActive(on); }

Mark CheckBox(const Ref<Box>& box, Action click)
{
    Img(box, Th().line)->PointerTarget = true;
    // An inset of 1 lets the line colour beneath show as a thin border.
    Img(Stretch("Ic", box, 1, 1, 1, 1), Th().inkSolid);
    const Ref<Box> tick = Stretch("Isaret", box, 5, 5, 5, 5);
    Img(tick, Th().goldHi);
    return {MakeClickable(box, std::move(click)), tick};
}

Mark Radio(const Ref<Box>& box, const Markup& text, float textSize, Action click)
{
    Img(R("Halka", box, MiddleLeft, {7, 0}, {13, 13}), Ring(70), Th().gold);
    const Ref<Box> dot = R("Nokta", box, MiddleLeft, {7, 0}, {7, 7});
    Img(dot, Circle(), Th().goldHi);
    ZelkW5Pieces::Caption(Stretch("Yazi", box, 17), text, {.size = textSize, .minSize = LeastText});
    return {MakeClickable(box, std::move(click)), dot};
}

Switch::Switch(const Ref<Box>& parent, std::string_view name, const Engine::Rect& at, Action click)
{
    const auto parts = ZelkW5KitDress::Switch(parent, name, at.X, at.Y, at.Width, at.Height);
    track = parts.Track;
    knob = parts.Knob;
    button = MakeClickable(&track->Box(), std::move(click));
}

void Switch::Show(bool on) const { ZelkW5KitDress::SetSwitch({track, knob}, on); }

Ref<Engine::Ui::Slider> Slider(const Ref<Box>& box, float min, float max, std::function<void(float)> changed)
{
    // A wholly transparent image still takes the pointer.
    Img(box, Black(0))->PointerTarget = true;    // the track alone is too thin to hit
    Img(Band("Ray", box, 4), Black(0.7f))->PointerTarget = true;
    const Ref<Box> fill = Stretch("D", Band("Dolgu", box, 4));
    Img(fill, Th().goldLo);
    // The handle is 9 wide and the way ends 5 before either edge, so a handle centred on an end
    // reaches 4.5 beyond the way and stays inside the box.
    const Ref<Box> way = Stretch("TutamakAlani", box, 5, 0, 5, 0);
    const Ref<Box> handle = R("Tutamak", way, MiddleLeft, {}, {9, 13});

    const auto slider = box->Add<Engine::Ui::Slider>();
    slider->SetTarget(Img(handle, Th().gold));
    slider->SetFill(fill);
    slider->SetHandle(handle);
    handle->SetSize({9, 13});
    slider->SetWhole(true);
    slider->SetRange(min, max);
    // Added after the range is set, so the setup above cannot reach the window's handler.
    slider->Changed.Add(std::move(changed));
    return slider;
}

Choice::Choice(const Ref<Box>& parent, std::string_view name, const Place& place, const Ref<Box>& root, Options options)
    : button(ZelkW5Button::Create(parent, name, "", ZelkW5Button::Kind::Ghost, {}, place.width, place.height))
{
    const Ref<Box> box = button->Rect();
    PlaceTL(box, place.x, place.y, place.width, place.height);
    value = ZelkW5Pieces::Caption(Stretch("Deger", box, 5, 0, 14, 0), "", {.size = place.textSize, .minSize = LeastText});
    arrow = R("Ok", box, MiddleRight, {-9, 0}, {6, 6});
    Img(arrow, Th().gold);
    arrow->Turn(45);
    // Captures copies of the parameters and not this Choice, which may be copied or moved
    // afterwards. The options are asked for at each click, so the menu shows them as they are
    // then.
    button->button->Clicked.Add([=] { ZelkW5Popup::Show(root, box, options(), place.menuWidth); });
}

KeyCell::KeyCell(const Ref<Box>& box, float textSize, Action click)
{
    Img(box, Black(0.55f))->PointerTarget = true;
    // Lies 1 outside the cell, so showing it does not shift or cover the text.
    frame = Stretch("Cerceve", box, -1, -1, -1, -1);
    Edges(frame, Th().gold);
    frame->SetActive(false);
    text = Text(Stretch("Yazi", box, 6, 0, 6, 0), "", textSize, {});
    button = MakeClickable(box, std::move(click));
}

void KeyCell::Show(std::string_view key, bool waiting) const
{
    text->SetText(key);
    frame->SetActive(waiting);
}

}
