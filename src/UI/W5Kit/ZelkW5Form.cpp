#include "UI/W5Kit/ZelkW5Form.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Slider.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Columns.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::ZelkW5Form {

using namespace ZelkW5Ui;

namespace {

constexpr Vec2 LeftMiddle{0, 0.5f}, RightMiddle{1, 0.5f};
constexpr float LeastText = 10;

Color Black(float alpha) { return {0, 0, 0, alpha}; }

/// As wide as its parent, in its middle.
Ref<Box> Band(std::string_view name, const Ref<Box>& parent, float height)
{
    return Box::Create(std::string(name), parent, {LeftMiddle, RightMiddle, {0.5f, 0.5f}, {}, {0, height}});
}

}

Ref<Label> Caption(const Ref<Box>& box, const Markup& text, float size, float leastSize, const Color& color)
{
    const Ref<Label> label = Text(box, text, size, color);
    label->SetAutoSize(leastSize, size);
    label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return label;
}

void Mark::Show(bool on) const { mark->SetActive(on); }

Mark CheckBox(const Ref<Box>& box, Action click)
{
    Img(box, Th().line)->PointerTarget = true;
    Img(Stretch("Ic", box, 1, 1, 1, 1), Th().inkSolid);
    const Ref<Box> tick = Stretch("Isaret", box, 5, 5, 5, 5);
    Img(tick, Th().goldHi);
    return {MakeClickable(box, std::move(click)), tick};
}

Mark Radio(const Ref<Box>& box, const Markup& text, float textSize, Action click)
{
    Img(R("Halka", box, LeftMiddle, {7, 0}, {13, 13}), Ring(70), Th().gold);
    const Ref<Box> dot = R("Nokta", box, LeftMiddle, {7, 0}, {7, 7});
    Img(dot, Circle(), Th().goldHi);
    Caption(Stretch("Yazi", box, 17), text, textSize, LeastText);
    return {MakeClickable(box, std::move(click)), dot};
}

Switch::Switch(const Ref<Box>& box, Action click) : track(Img(box, Black(0.6f)))
{
    track->PointerTarget = true;
    knob = R("Dugme", box, LeftMiddle, {2, 0}, Vec2{1, 1} * (box->Height() - 4), LeftMiddle);
    Img(knob, ZelkW5Skin::Gold);
    button = MakeClickable(box, std::move(click));
}

void Switch::Show(bool on) const
{
    if (ZelkW5Skin::On())
        return ZelkW5Skin::SetSwitch({track, knob}, on);
    knob->SetPosition({on ? knob->Parent()->Width() - knob->Width() - 2 : 2, 0});
    track->SetColor(on ? ZelkW5Skin::Gold.WithAlpha(0.6f) : Black(0.6f));
}

Ref<Engine::Ui::Slider> Slider(const Ref<Box>& box, float min, float max, std::function<void(float)> changed)
{
    Img(box, Black(0))->PointerTarget = true;    // the track alone is too thin to hit
    Img(Band("Ray", box, 4), Black(0.7f))->PointerTarget = true;
    const Ref<Box> fill = Stretch("D", Band("Dolgu", box, 4));
    Img(fill, Th().goldLo);
    const Ref<Box> way = Stretch("TutamakAlani", box, 5, 0, 5, 0);
    const Ref<Box> handle = R("Tutamak", way, LeftMiddle, {}, {9, 13});

    const auto slider = box->Add<Engine::Ui::Slider>();
    slider->SetTarget(Img(handle, Th().gold));
    slider->SetFill(fill);
    slider->SetHandle(handle);
    handle->SetSize({9, 13});
    slider->SetWhole(true);
    slider->SetRange(min, max);
    slider->Changed.Add(std::move(changed));
    return slider;
}

Choice::Choice(const Ref<Box>& parent, std::string_view name, const Place& place, const Ref<Box>& root, Options options)
    : button(ZelkW5Button::Create(parent, name, "", ZelkW5Button::Kind::Ghost, {}, place.width, place.height))
{
    const Ref<Box> box = button->Rect();
    PlaceTL(box, place.x, place.y, place.width, place.height);
    value = Caption(Stretch("Deger", box, 5, 0, 14, 0), {}, place.textSize, LeastText);
    arrow = R("Ok", box, RightMiddle, {-9, 0}, {6, 6});
    Img(arrow, Th().gold);
    arrow->Turn(45);
    button->button->Clicked.Add([=] { ZelkW5Popup::Show(root, box, options(), place.menuWidth); });
}

KeyCell::KeyCell(const Ref<Box>& box, float textSize, Action click)
{
    Img(box, Black(0.55f))->PointerTarget = true;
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
