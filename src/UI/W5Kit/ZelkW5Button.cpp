/*
 * Turns a plain button into one of the kit. Create builds a box with image and button and hands it
 * to Style, which switches off older pictures and lets Disc or Frame draw the new look. Pointer
 * events only set a flag and tell the hooks; Update then moves the glow towards its target and
 * dims the label while the button can't be used.
 */
#include "UI/W5Kit/ZelkW5Button.h"

#include "Base/Numbers.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Hooks.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI {

Ref<Box> ZelkW5Button::Rect() const { return Box::Of(MyNode()); }

Ref<ZelkW5Button> ZelkW5Button::Create(const Ref<Box>& parent, std::string_view name, std::string_view text,
                                       ZelkW5Button::Kind kind, std::function<void()> onClick, float minW, float h)
{
    const Ref<Box> box = ZelkW5Ui::TL(name, parent, 0, 0, minW, h);
    box->Add<Image>();
    const Ref<Button> button = box->Add<Button>();
    if (onClick)
        button->Clicked.Add(std::move(onClick));
    return Style(button, text, kind, minW, h);
}

Ref<ZelkW5Button> ZelkW5Button::Style(const Ref<Button>& b, std::string_view text, ZelkW5Button::Kind kind, float minW, float h,
                                      std::shared_ptr<Sprite> icon)
{
    if (!b)
        return {};
    Node& node = b->MyNode();
    // Must come before Disc and Frame, or the pictures and letters they add would be switched off
    // too. The graphic on the node itself is spared, as its image is used again.
    for (const Ref<Graphic>& old : node.All<Graphic>(true))
        if (&old->MyNode() != &node)
            old->SetEnabled(false);
    const Ref<Image> image = node.Get<Image>();
    image->PointerTarget = true;
    b->SetTarget(image);
    const Ref<ZelkW5Button> styled = node.Add<ZelkW5Button>();
    styled->button = b;
    styled->kind = kind;
    if (kind == Kind::Round)
        styled->Disc(image, std::move(icon));
    else
        styled->Frame(image, text, minW, h);
    // Only Frame makes this child, after the image was turned into a mere rim. The hover effect
    // therefore goes to the ground of framed buttons and to the image itself on round ones.
    const Ref<Node> ground = node.FindChild("W5Zemin");
    ZelkW5UiFx::HoverGlow(b, kind == Kind::Round || !ground ? Ref<Graphic>(image) : ground->Find<Graphic>());
    return styled;
}

void ZelkW5Button::Disc(const Ref<Image>& image, std::shared_ptr<Sprite> icon)
{
    const auto& hud = ZelkW5Ui::Th().hud;
    image->SetSprite(hud ? hud->roundButton : nullptr);
    image->SetKind(Engine::Ui::ImageKind::Simple);
    image->SetColor({});
    // Without a HUD theme the disc has neither a sprite nor pictures for hover and press.
    if (hud)
        button->SetPictures({.Highlighted = hud->roundButtonHover, .Pressed = hud->roundButtonPress});
    if (icon)
        ZelkW5Ui::Img(ZelkW5Ui::Stretch("Simge", Rect(), 5, 5, 5, 5), std::move(icon))->SetKeepsAspect(true);
}

void ZelkW5Button::Frame(const Ref<Image>& image, std::string_view text, float minW, float h)
{
    constexpr float textSize = 13, around = 28, letterRoom = 1.2f;
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const bool primary = kind == Kind::Primary;
    image->SetSprite(nullptr);
    image->SetKind(Engine::Ui::ImageKind::Simple);
    image->SetColor(primary ? look.gold : look.line);    // seen as the rim around what lies on it
    button->SetTransition(Selectable::Transition::None);

    // Both leave 1 unit free on all sides, and there the image's colour shows as the rim.
    const Ref<Box> ground = ZelkW5Ui::Stretch("W5Zemin", Rect(), 1, 1, 1, 1),
                   light = ZelkW5Ui::Stretch("W5Isik", Rect(), 1, 1, 1, 1);
    ZelkW5Ui::Img(ground, primary ? Color{0.35f, 0.24f, 0.08f, 1} : look.ghostFill);
    glow = ZelkW5Ui::Img(light, look.goldHi.WithAlpha(0));
    // Ground at the bottom, light right above it. The letters are made later and so lie over both:
    // the glow tints the ground and not the text.
    ground->MyNode().SetFirstSibling();
    light->MyNode().SetSiblingIndex(1);

    const Color ink = primary ? look.goldHi : look.txt;
    const bool isPhone = ZelkW5Mobil::On();
    const float above = isPhone ? 3 : 0, beside = isPhone ? 3 : 6;    // letters grow there until they touch the edges
    label =
        ZelkW5Ui::Text(ZelkW5Ui::Stretch("W5Yazi", Rect(), beside, above, beside, above), text, textSize, ink, Align::Midline);
    ZelkW5Ui::Title(label, textSize, ink, 4);
    if (ZelkW5Skin::CaptionFont())    // the same letters on all buttons, dressed or not
        label->SetFont(ZelkW5Skin::CaptionFont());
    // Measured last, since the font set above changes the width. A text 60 wide needs 60 * 1.2 +
    // 28 = 100 and widens a button of 96; one of 50 needs 88 and leaves it at 96.
    Rect()->SetSize({std::max(minW, label->PreferredWidth() * letterRoom + around), h});
}

void ZelkW5Button::Update()
{
    constexpr float lit = 0.22f, perSecond = 2, dimmed = 0.4f;
    // The clamp keeps the fade from overshooting. With frames of 0.02 s a step is 0.04, so from 0
    // to 0.22 it takes five full steps and a last one of about 0.02. Unscaled time keeps it going
    // while the game's time is slowed or stopped.
    if (const float target = _over ? lit : 0; glow && _g != target) {
        const float step = perSecond * Engine::Time::UnscaledDelta();
        _g += std::clamp(target - _g, -step, step);
        glow->SetAlpha(_g);
    } else {
        Engine::Rest();
    }
    // Asked again on every update, because nothing here reports a change of Interactable.
    if (label && button)
        label->SetAlpha(!button->Interactable() && dimWhenDisabled ? dimmed : 1);
}

void ZelkW5Button::PointerEntered(PointerEvent&)
{
    _over = true;
    ZelkW5Hooks::RaiseHover(*this, true);
}

void ZelkW5Button::PointerLeft(PointerEvent&)
{
    _over = false;
    ZelkW5Hooks::RaiseHover(*this, false);
}

void ZelkW5HoverRelay::PointerEntered(PointerEvent&) { ZelkW5Hooks::RaiseHover(*this, true); }
void ZelkW5HoverRelay::PointerLeft(PointerEvent&) { ZelkW5Hooks::RaiseHover(*this, false); }

}
