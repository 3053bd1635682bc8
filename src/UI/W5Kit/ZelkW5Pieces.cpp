#include "UI/W5Kit/ZelkW5Pieces.h"

#include "Engine/Ui/ScrollBar.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Theme.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI::ZelkW5Pieces {

Ref<Box> Area(const Ref<Box>& parent, std::string_view name, const Rect& at)
{
    return ZelkW5Ui::TL(name, parent, at.X, at.Y, at.Width, at.Height);
}

Ref<Label> Caption(const Ref<Box>& parent, std::string_view name, const Rect& at, std::string_view text, const TextLook& look)
{
    const Ref<Label> label = ZelkW5Ui::Text(Area(parent, name, at), text, look.size, look.color, look.align);
    if (look.spacing > 0)
        ZelkW5Ui::Title(label, look.size, look.color, look.spacing);
    constexpr float moreOnPhones = 1.4f, smallThere = 18;    // small letters grow as far as their place allows
    const float size = label->Style().Size;                  // that is larger on small screens
    const float most = ZelkW5Mobil::On() ? std::max(size, std::min(size * moreOnPhones, smallThere)) : size;
    if (look.minSize > 0 || most > size)
        label->SetAutoSize(look.minSize > 0 ? look.minSize : size, most);
    if (look.minSize > 0)
        label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    if (look.wraps)
        label->SetWrap(true);
    if (look.cut)
        label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return label;
}

Ref<ZelkW5Button> ButtonAt(const Ref<Box>& parent, std::string_view name, const Rect& at, std::string_view text,
                           std::function<void()> click, ZelkW5Button::Kind kind)
{
    const auto button = ZelkW5Button::Create(parent, name, text, kind, std::move(click), at.Width, at.Height);
    ZelkW5Ui::PlaceTL(button->Rect(), at.X, at.Y, at.Width, at.Height);
    return button;
}

Ref<UI::Button> Close(const Ref<Box>& box, std::function<void()> click)
{
    const auto& pictures = ZelkW5Ui::Th().win;
    const Ref<Image> cross = ZelkW5Ui::Img(box, pictures ? pictures->closeBg : nullptr);
    cross->SetKeepsAspect(true);
    cross->PointerTarget = true;
    const Ref<UI::Button> button = box->Add<UI::Button>();
    if (pictures)
        button->SetPictures({.Highlighted = pictures->closeHover, .Pressed = pictures->closePress});
    if (click)
        button->Clicked.Add(std::move(click));
    return button;
}

Ref<Image> Patch(const Ref<Box>& parent, std::string_view name, const Rect& at, const Color& color)
{
    return ZelkW5Ui::Img(Area(parent, name, at), color);
}

Ref<Image> Framed(const Ref<Box>& box, const Color& frame, const Color& fill)
{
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
    image->SetEnabled(sprite != nullptr);
    image->SetSprite(std::move(sprite));
}

void LayGround(const Ref<Box>& panel)
{
    using namespace ZelkW5Ui;
    constexpr float alpha = 0.95f;
    int aboveShadows = 0;
    for (const auto& child : panel->MyNode().Children())
        if (child->Name.ends_with("_Golge"))
            aboveShadows = child->SiblingIndex() + 1;
    Img(Stretch("OpakZemin", panel), Th().ink.WithAlpha(alpha))->MyNode().SetSiblingIndex(aboveShadows);
    const auto art = Th().hud ? Th().hud->tooltipBackground : nullptr;
    Img(Stretch("PanelSanat", panel), art, Th().inkTint)->MyNode().SetSiblingIndex(aboveShadows + 1);
}

Ref<ScrollBar> Bar(const Ref<Box>& way, bool upright)
{
    ZelkW5Ui::Img(way, {0, 0, 0, 0.45f})->PointerTarget = true;
    const Ref<Box> handle = ZelkW5Ui::Stretch("Tutamak", ZelkW5Ui::Stretch("Alan", way, 1, 1, 1, 1));
    const Ref<Image> knob = ZelkW5Ui::Img(handle, Color());
    knob->PointerTarget = true;

    const Ref<ScrollBar> bar = way->Add<ScrollBar>();
    bar->SetTarget(knob);
    bar->SetDirection(upright ? ScrollBar::Direction::BottomToTop : ScrollBar::Direction::LeftToRight);
    Selectable::Tints tints;
    tints.Normal = tints.Selected = ZelkW5Ui::Th().gold;
    tints.Highlighted = tints.Pressed = ZelkW5Ui::Th().goldHi;
    bar->SetColors(tints);
    ZelkW5Ui::ScrollMin(bar);
    bar->SetHandle(handle);
    return bar;
}

void SetShown(const Ref<Box>& box, bool shown)
{
    if (box)
        box->SetActive(shown);
}

std::vector<Ref<Box>> ShownOf(std::initializer_list<Ref<Box>> boxes)
{
    std::vector<Ref<Box>> shown;
    std::ranges::copy_if(boxes, std::back_inserter(shown), &IsShown);
    return shown;
}

}

namespace Zelk::UI {

Ref<ZelkW5DragInside> ZelkW5DragInside::On(const Ref<Box>& handle, const Ref<Box>& target)
{
    ZelkW5Ui::Img(handle, Color{0, 0, 0, 0})->PointerTarget = true;
    const Ref<ZelkW5DragInside> drag = handle->Add<ZelkW5DragInside>();
    drag->target = target;
    return drag;
}

void ZelkW5DragInside::Dragged(PointerEvent& e)
{
    const Ref<Box> parent = target->Parent();
    const auto now = parent->FromScreen(e.Position, parent->CanvasCamera());
    const auto before = parent->FromScreen(e.Position - e.Delta, parent->CanvasCamera());
    if (!now || !before)
        return;
    Moved = true;
    target->SetPosition(target->Position() + *now - *before);
    ZelkW5WindowDrag::KeepInside(target);
}

}
