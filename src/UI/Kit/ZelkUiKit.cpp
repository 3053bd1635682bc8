/*
 * Builds boxes, frames, labels and buttons in code. Rect and Stretch make the boxes; the other
 * builders add components to a box that they are given or have just made, and return the component
 * so that the caller can go on shaping it. Captions pass through Own on their way into a label, so
 * callers hand over the Turkish text. PlacedButton takes what Button has built and then overrides
 * its place, alignment and overflow.
 */
#include "UI/Kit/ZelkUiKit.h"

#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Items/ZelkItem.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkLabel.h"

namespace Zelk::UI::ZelkUiKit {

const std::shared_ptr<Engine::Ui::Font>& Font() { return Game::ZelkLabel::Font(); }

Markup ItemName(int32_t excelId) { return Game::ZelkTexts::Format(Items::ZelkItemDb::Name(excelId)); }
Markup ItemName(const std::shared_ptr<Items::ZelkItem>& item) { return item ? Game::ZelkTexts::Format(item->Name()) : Markup(); }

Ref<Box> Rect(std::string_view name, const Ref<Box>& parent, Vec2 anchorMin, Vec2 anchorMax, Vec2 pivot, Vec2 pos, Vec2 size)
{
    return Box::Create(std::string(name), parent, {anchorMin, anchorMax, pivot, pos, size});
}

Ref<Box> Stretch(std::string_view name, const Ref<Box>& parent, float l, float r, float t, float b)
{
    const Ref<Box> box = Box::Create(std::string(name), parent);
    // The order changes here: this function takes left, right, top, bottom, but the box wants
    // left, top, right, bottom.
    box->Stretch(l, t, r, b);
    return box;
}

Ref<Image> Ornament(const Ref<Box>& on, std::string_view picture)
{
    const auto sprite = Engine::Assets::Load<Engine::Sprite>("ZelkUI/Tex/ui_win#" + std::string(picture));
    if (!sprite)
        return nullptr;
    const Ref<Image> image = Stretch("Sus", on, 0, 0, 0, 0)->Add<Image>();
    image->SetSprite(sprite);
    image->SetKind(Engine::Ui::ImageKind::Sliced);
    // Lies over the whole box, so it must not take the pointer from what is under it.
    image->PointerTarget = false;
    return image;
}

Ref<Image> Panel(const Ref<Box>& rt, const Color& c, bool frame)
{
    constexpr Color ground{0.03f, 0.025f, 0.02f};
    constexpr float width = 2, leastForCorners = 48;
    if (frame) {
        // The outer box reaches 2 beyond rt on each side and the ground is inset by 2 again, which
        // leaves a gold edge 2 wide around rt's own area.
        const Ref<Box> outer = Stretch("Cerceve", rt, -width, -width, -width, -width);
        outer->Add<Image>()->SetColor(FrameColor);
        Stretch("Zemin", outer, width, width, width, width)->Add<Image>()->SetColor(ground);
        Ornament(outer, rt->Height() < leastForCorners ? "rim" : "window");
        // The frame is added last but has to come before the children that rt already holds.
        outer->MyNode().SetFirstSibling();
    }
    // With a frame the ground is already painted, so this image turns transparent and stays for
    // the pointer's sake; of `c` nothing is seen then.
    const Ref<Image> image = rt->Add<Image>();
    image->SetColor(frame ? c.WithAlpha(0) : c);
    return image;
}

Markup Own(const Markup& turkish)
{
    const std::string& text = turkish.Source();
    const std::string_view words = Base::Trim(text);
    // The lookup gets the words without the blanks around them, and the blanks are kept: of "
    // Kapat " just "Kapat" is exchanged. Text of nothing but blanks comes back as it is.
    return words.empty() ? turkish : Markup::Trusted(Base::Replace(text, words, ZelkUiText::T(words)));
}

Ref<Label> Text(const Ref<Box>& rt, std::string_view text, float size, const Color& color, Align align)
{
    return Text(rt, Markup::Plain(text), size, color, align);
}

Ref<Label> Text(const Ref<Box>& rt, const Markup& text, float size, const Color& color, Align align)
{
    const Ref<Label> label = rt->Add<Label>();
    if (Font())
        label->SetFont(Font());
    label->SetFontSize(size);
    label->SetColor(color);
    label->SetAlign(align);
    label->PointerTarget = false;
    label->SetText(Own(text));
    return label;
}

Ref<UI::Button> Button(std::string_view name, const Ref<Box>& parent, std::string_view label, float fontSize,
                       const Color& textColor, Ref<Label>* text)
{
    // A size and place to start with, centred in the parent; PlacedButton sets its own afterwards.
    const Ref<Box> box = Rect(name, parent, {0.5f, 0.5f}, {0.5f, 0.5f}, {0.5f, 0.5f}, {}, {200, 34});
    box->Add<Image>()->SetColor({0.22f, 0.17f, 0.10f, 0.9f});
    const Ref<UI::Button> button = box->Add<UI::Button>();
    Selectable::Tints tints;
    tints.Highlighted = {1, 0.9f, 0.6f};
    tints.Pressed = {0.8f, 0.7f, 0.5f};
    tints.Disabled = {0.6f, 0.6f, 0.6f, 0.6f};
    button->SetColors(tints);
    Ornament(box, "rim");

    const Ref<Label> caption = Text(Stretch("Metin", box, 10, 10, 2, 2), label, fontSize, textColor, Align::MidlineLeft);
    caption->SetWrap(false);
    caption->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    if (text)
        *text = caption;
    if (label == "X")
        if (const Ref<Image> cross = Ornament(box, "close_up")) {    // as all windows close
            cross->SetKind(Engine::Ui::ImageKind::Simple);
            cross->SetKeepsAspect(true);
            // The tints now act on the cross instead of the ground. If the picture can't be
            // loaded, the button keeps its first target and the letter serves as the sign.
            button->SetTarget(cross);
        }
    return button;
}

Ref<UI::Button> PlacedButton(const Ref<Box>& parent, std::string_view caption, const ButtonPlace& place,
                             std::function<void()> action)
{
    Ref<Label> text;
    const Ref<UI::Button> button =
        Button(place.name.empty() ? caption : place.name, parent, caption, place.fontSize, OptionColor, &text);
    // One corner serves as both anchors and as pivot, so the offset runs between like corners:
    // with corner {1, 0.5} and offset {-10, 0} the button's right edge ends 10 before the
    // parent's.
    Box::Of(button->MyNode())->SetPlace({place.corner, place.corner, place.corner, place.offset, place.size});
    text->SetAlign(Align::Center);
    if (place.tight) {
        text->SetOverflow(Engine::Ui::Overflow::Show);
        text->Box().Stretch();
    } else {    // a long word comes closer to the rim and gets smaller letters before it is cut
        constexpr float mostAside = 10, shareAside = 0.08f, smallest = 9;
        // A button 80 wide leaves 6.4 on each side; one 200 wide would leave 16 and is held at 10.
        const float aside = std::min(mostAside, shareAside * place.size.X);
        text->Box().Stretch(aside, 0, aside, 0);
        text->SetAutoSize(smallest, place.fontSize);
    }
    if (action)
        button->Clicked.Add(std::move(action));
    return button;
}

}
