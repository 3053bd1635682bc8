/*
 * Builds the parts of a layout on top of ZelkW5Ui: a function takes a box, gives it pictures,
 * letters or controls, and mostly hands the piece back for further setup. Both kinds of Caption
 * here pass their label through Styled, and the one in the header that takes a rectangle adds
 * Grown. Where a piece has to catch the pointer, its picture is made a pointer target explicitly,
 * as for buttons, solid panels, curtains and scroll bars. Curtain and IsCurtain share a private
 * component, by which SeePress in ZelkW5Front's code knows a curtain.
 */
#include "UI/W5Kit/ZelkW5Pieces.h"

#include "Engine/Ui/ScrollBar.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5PictureButton.h"
#include "UI/W5Kit/ZelkW5Theme.h"

namespace Zelk::UI::ZelkW5Pieces {

Ref<Box> Area(const Ref<Box>& parent, std::string_view name, const Rect& at)
{
    return ZelkW5Ui::TL(name, parent, at.X, at.Y, at.Width, at.Height);
}

namespace {

Ref<Label> Styled(const Ref<Label>& label, const TextLook& look)
{
    // Comes before the automatic size, whose upper bound is read from the label and so includes
    // what was set here.
    if (look.spacing > 0)
        ZelkW5Ui::Title(label, look.size, look.color, look.spacing);
    if (look.minSize > 0)
        label->SetAutoSize(look.minSize, label->Style().Size);    // that is larger on small screens
    if (look.wraps)
        label->SetWrap(true);
    // A text that may shrink also needs the ellipsis, for it can still be too long at its smallest
    // size.
    if (look.cut || look.minSize > 0)
        label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return label;
}

}

Ref<Label> Caption(const Ref<Box>& box, std::string_view text, const TextLook& look)
{
    return Styled(ZelkW5Ui::Text(box, text, look.size, look.color, look.align, look.bold), look);
}

Ref<Label> Caption(const Ref<Box>& box, const Markup& text, const TextLook& look)
{
    return Styled(ZelkW5Ui::Text(box, text, look.size, look.color, look.align, look.bold), look);
}

Ref<Label> Grown(const Ref<Label>& label, const TextLook& look)
{
    const float size = label->Style().Size;
    // Replaces the range that Styled may have set. With a size of 13 and no `minSize` the letters
    // go from 13 up to the grown size, so they never get smaller than before; with a `minSize` of
    // 9 they may go down to 9. Elsewhere than on phones the label stays as it is.
    if (ZelkW5Mobil::On())
        label->SetAutoSize(look.minSize > 0 ? look.minSize : size, ZelkW5Mobil::Grown(size));
    return label;
}

float WidthFor(const Ref<Label>& label, const std::vector<std::string>& texts)
{
    // The label itself does the measuring, so its text is kept and put back at the end. Keeping it
    // as markup or as plain text makes sure that tags are read, or shown, as they were.
    const Markup own = label->Rich() ? Markup::Trusted(label->Text()) : Markup::Plain(label->Text());
    float width = 0;
    for (const std::string& text : texts) {
        label->SetText(text);
        // Rounded up, so that 41.2 gives 42 and the longest text still fits. An empty list gives
        // 0.
        width = std::max(width, std::ceil(label->PreferredWidth()));
    }
    label->SetText(own);
    return width;
}

Ref<ZelkW5Button> ButtonAt(const Ref<Box>& parent, std::string_view name, const Rect& at, std::string_view text,
                           std::function<void()> click, const ButtonLook& look)
{
    const auto button = ZelkW5Button::Create(parent, name, text, look.kind, std::move(click), at.Width, at.Height);
    ZelkW5Ui::PlaceTL(button->Rect(), at.X, at.Y, at.Width, at.Height);
    // With the default look this changes nothing, and the button keeps its usual letters.
    SetLetters(*button, look);
    return button;
}

void SetLetters(const ZelkW5Button& button, const ButtonLook& look)
{
    const Ref<Label>& label = button.label;
    // Here `size` is the upper bound: 9 and 14 let the letters range between those two. A `size`
    // without `minSize` is fixed instead.
    if (look.minSize > 0) {
        label->SetAutoSize(look.minSize, look.size);
    } else if (look.size > 0) {
        // The automatic size has to stop first, or it would go on choosing the size itself.
        label->StopAutoSize();
        label->SetFontSize(look.size);
    }
    // Optional, because 0 is a spacing of its own and differs from leaving the usual one.
    if (look.spacing)
        label->SetCharacterSpacing(*look.spacing);
    if (look.fills)
        label->Box().Stretch();
}

Ref<UI::Button> PictureButton(const Ref<Box>& box, std::shared_ptr<Sprite> picture, const Engine::Ui::Selectable::Sprites& others,
                              std::function<void()> click)
{
    // The picture is what the pointer hits; without this, presses would pass through the button.
    ZelkW5Ui::Img(box, std::move(picture))->PointerTarget = true;
    const Ref<UI::Button> button = box->Add<UI::Button>();
    button->SetPictures(others);
    if (click)
        button->Clicked.Add(std::move(click));
    return button;
}

Ref<UI::Button> Close(const Ref<Box>& box, std::function<void()> click)
{
    // A theme without window pictures gives an empty kit, so that the button is still made and can
    // be clicked.
    const ZelkW5WinKit pictures = ZelkW5Ui::Th().win ? *ZelkW5Ui::Th().win : ZelkW5WinKit();
    const auto button = PictureButton(box, pictures.closeBg, {.Highlighted = pictures.closeHover, .Pressed = pictures.closePress},
                                      std::move(click));
    box->Get<Image>()->SetKeepsAspect(true);
    return button;
}

Ref<Image> Patch(const Ref<Box>& parent, std::string_view name, const Rect& at, const Color& color)
{
    return ZelkW5Ui::Img(Area(parent, name, at), color);
}

Ref<Image> Framed(const Ref<Box>& box, const Color& frame, const Color& fill)
{
    // The fill leaves out one unit on each side, where the frame's colour shows: a box of 100 by
    // 30 gets a fill of 98 by 28.
    ZelkW5Ui::Img(ZelkW5Ui::Stretch("Ic", box, 1, 1, 1, 1), fill);
    return ZelkW5Ui::Img(box, frame);
}

Ref<Image> Drawn(const Ref<Box>& box, std::shared_ptr<Sprite> sprite)
{
    const Ref<Image> image = ZelkW5Ui::Img(box, Color{});
    image->SetKind(Engine::Ui::ImageKind::Simple);
    SetDrawn(image, std::move(sprite));
    return image;
}

void SetDrawn(const Ref<Image>& image, std::shared_ptr<Sprite> sprite)
{
    // Has to come before the next line, which moves the sprite away and leaves the pointer empty.
    image->SetEnabled(sprite != nullptr);
    image->SetSprite(std::move(sprite));
}

void LayGround(const Ref<Box>& panel)
{
    using namespace ZelkW5Ui;
    constexpr float alpha = 0.95f;
    int aboveShadows = 0;
    // Shadows are known by the end of their name, and the last one decides. With shadows at 0 and
    // 1 the ground goes to 2 and the art to 3, below the rest of the contents; without shadows
    // they take 0 and 1.
    for (const auto& child : panel->MyNode().Children())
        if (child->Name.ends_with("_Golge"))
            aboveShadows = child->SiblingIndex() + 1;
    Img(Stretch("OpakZemin", panel), Th().ink.WithAlpha(alpha))->MyNode().SetSiblingIndex(aboveShadows);
    const auto art = Th().hud ? Th().hud->tooltipBackground : nullptr;
    Img(Stretch("PanelSanat", panel), art, Th().inkTint)->MyNode().SetSiblingIndex(aboveShadows + 1);
}

Ref<Box> Solid(const Ref<Box>& box)
{
    ZelkW5Ui::Panel(box)->Find<Image>()->PointerTarget = true;
    LayGround(box);
    return box;
}

namespace {

/// What is pressed there, and the wheel, reaches nobody behind it.
class KeepsAll : public Engine::Component, public Engine::Ui::DownHandler, public Engine::Ui::ScrollHandler {
    void PointerDown(PointerEvent&) override {}
    void PointerScrolled(PointerEvent&) override {}
};

}

Ref<Box> Curtain(const Ref<Box>& scaled, std::string_view name, float dark)
{
    constexpr float beyond = -2000;    // on any screen
    // Negative insets reach out over the parent: one of 1280 by 720 gets a curtain of 5280 by
    // 4720.
    const Ref<Box> curtain = ZelkW5Ui::Stretch(name, scaled, beyond, beyond, beyond, beyond);
    ZelkW5Ui::Img(curtain, Color{0, 0, 0, dark})->PointerTarget = true;
    curtain->Add<KeepsAll>();
    return curtain;
}

// Goes by the component and not by the name, which callers of Curtain choose freely.
bool IsCurtain(const Node& node) { return bool(node.Find<KeepsAll>()); }

Ref<ScrollBar> Bar(const Ref<Box>& way, bool upright)
{
    ZelkW5Ui::Img(way, {0, 0, 0, 0.45f})->PointerTarget = true;
    // The handle moves in an inner area that is one unit smaller on each side, so the track stays
    // visible around it.
    const Ref<Box> handle = ZelkW5Ui::Stretch("Tutamak", ZelkW5Ui::Stretch("Alan", way, 1, 1, 1, 1));
    const Ref<Image> knob = ZelkW5Ui::Img(handle, Color());
    knob->PointerTarget = true;

    const Ref<ScrollBar> bar = way->Add<ScrollBar>();
    bar->SetTarget(knob);
    bar->SetDirection(upright ? ScrollBar::Direction::BottomToTop : ScrollBar::Direction::LeftToRight);
    Selectable::Tints tints;
    // Selected looks like Normal, so a bar that was used last doesn't stay lit after the pointer
    // has left.
    tints.Normal = tints.Selected = ZelkW5Ui::Th().gold;
    tints.Highlighted = tints.Pressed = ZelkW5Ui::Th().goldHi;
    bar->SetColors(tints);
    ZelkW5Ui::ScrollMin(bar);
    bar->SetHandle(handle);
    return bar;
}

std::string TextOf(const Ref<Label>& label)
{
    // Looks at the label's own node and not at its parents, so unlike ReadIfShown it still answers
    // inside a hidden window. Fully clear letters count as off.
    const bool isOn = label && label->Enabled() && label->MyNode().ActiveSelf() && label->Color().A > 0;
    return isOn ? label->ShownText() : std::string();
}

std::string ReadIfShown(const Ref<Label>& label) { return label && label->Active() ? label->Text() : ""; }

void SetShown(const Ref<Box>& box, bool shown)
{
    if (box)
        box->SetActive(shown);
}

std::vector<Ref<Box>> ShownOf(std::initializer_list<Ref<Box>> boxes)
{
    std::vector<Ref<Box>> shown;
    // Unset boxes drop out too, as IsShown is false for them; the others keep their order.
    std::ranges::copy_if(boxes, std::back_inserter(shown), &IsShown);
    return shown;
}

}

namespace Zelk::UI {

Ref<Button> MakeClickable(const Ref<Box>& box, std::function<void()> action)
{
    // A picture that is already there becomes the ground, so the box looks as before. The clear
    // one exists just to be hit by the pointer.
    Ref<Graphic> ground = box->Find<Graphic>();
    if (!ground)
        ground = ZelkW5Ui::Img(box, Color{0, 0, 0, 0});
    ground->PointerTarget = true;
    const Ref<Button> button = box->Get<Button>();
    button->SetTarget(ground);
    // A transition would change the ground, which may be the row's own picture.
    button->SetTransition(Selectable::Transition::None);
    if (action)
        button->Clicked.Add(std::move(action));
    return button;
}

}
