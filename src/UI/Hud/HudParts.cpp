/*
 * Builds the small boxes, pictures and masks that HUD pieces are composed of, and answers simple
 * questions about them. Most helpers add to a box they are given and return the new part, so calls
 * can be nested and the order of calls decides what lies on top. A portrait takes its ground
 * first, then its content at the inset the ground returned, then the rim. The painted sprites are
 * made on first use and shared from then on.
 */
#include "UI/Hud/HudParts.h"

#include "Base/Numbers.h"
#include "Engine/Core/Input.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/ShapeMask.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5GuideBalloon.h"

namespace Zelk::UI::HudParts {

const ZelkW5HudKit& Kit()
{
    // Static because a reference to it is returned. Callers need no null check, but the fields of
    // an empty kit may be unset.
    static const ZelkW5HudKit empty;
    return Th().hud ? *Th().hud : empty;
}

Ref<Box> Inset(std::string_view name, const Ref<Box>& parent, float inset)
{
    return Stretch(name, parent, inset, inset, inset, inset);
}

Ref<Box> Pinned(std::string_view name, const Ref<Box>& parent, Vec2 at, Vec2 pos, Vec2 size)
{
    return ZelkW5Ui::R(name, parent, at, pos, size, at);
}

Ref<Box> Square(std::string_view name, const Ref<Box>& parent, float side, Vec2 pos, Vec2 anchor)
{
    return ZelkW5Ui::R(name, parent, anchor, pos, {side, side});
}

Ref<Image> Disc(const Ref<Box>& box, const Color& color) { return Img(box, ZelkW5Ui::Circle(), color, 1); }
Ref<Image> Hoop(const Ref<Box>& box, int holePercent, const Color& color)
{
    return Img(box, ZelkW5Ui::Ring(holePercent), color, 1);
}

Ref<Image> Icon(const Ref<Box>& box, std::shared_ptr<Sprite> sprite, const Color& color)
{
    const Ref<Image> image = Img(box, std::move(sprite), color);
    image->SetKind(Engine::Ui::ImageKind::Simple);
    image->SetKeepsAspect(true);
    return image;
}

void ShowSprite(Image& image, const std::shared_ptr<Sprite>& sprite)
{
    // Each setter runs only on a difference, so repeating a call with the same sprite touches
    // nothing.
    if (image.Sprite() != sprite)
        image.SetSprite(sprite);
    if (image.Enabled() != bool(sprite))
        image.SetEnabled(bool(sprite));
}

Ref<Box> RoundMask(std::string_view name, const Ref<Box>& parent, float inset)
{
    const Ref<Box> box = Inset(name, parent, inset);
    // The disc gives the mask its shape. Its colour does not matter, since the mask is told not to
    // show it.
    Disc(box, {});
    box->Add<Engine::Ui::ShapeMask>()->SetShowsGraphic(false);
    return box;
}

float PortraitGround(const Ref<Box>& ring)
{
    const Ref<Box> touch = Inset("Tik", ring, 0);    // a tap on a face means nobody behind it
    Catch(touch);
    touch->Add<ZelkW5RowPress>();
    if (!ZelkW5HudGlow::Eski()) {
        ZelkW5HudGlow::Base(ring, 0);
        return 3;
    }
    // Each disc covers the middle of the one before, which leaves rims 3, 2 and 1 wide around the
    // content. In a ring of 60 the discs measure 60, 54 and 50, and the content 48. Keep the
    // returned 6 in step with these insets.
    Disc(Inset("Lake", ring, 0), Th().lacquer);
    Disc(Inset("Altin", ring, 3), Th().gold);
    Disc(Inset("Siyah", ring, 5), {0.03f, 0.02f, 0.02f});
    return 6;
}

void PortraitRim(const Ref<Box>& ring)
{
    // With Eski the discs of PortraitGround already form the rim, so nothing is added.
    if (!ZelkW5HudGlow::Eski())
        ZelkW5HudGlow::Add(ring, "Parilti", ZelkW5HudGlow::Kind::Ring);
}

Ref<Box> FlatPlate(const Ref<Box>& box)
{
    constexpr bool shadow = false;
    return ZelkW5Ui::Panel(box, shadow);
}

Ref<Box> SolidPlate(const Ref<Box>& box)
{
    constexpr bool shadow = true, opaque = true;
    return ZelkW5Ui::Panel(box, shadow, opaque);
}

Ref<Box> FramedPanel(const Ref<Box>& box)
{
    constexpr bool frame = true;
    return BoxOf(ZelkUiKit::Panel(box, ZelkUiKit::PanelColor, frame));
}

Ref<Box> CooldownShade(const Ref<Box>& icon, const Color& color)
{
    // Both anchors lie on the lower edge, so the shade is as wide as the icon but has no height
    // until ShowCooldown raises the upper one.
    return BoxOf(Img(Box::Create("Bekleme", icon, {BottomLeft, BottomRight, BottomCenter, {}, {}}), color));
}

// A share of 0.25 covers the lowest quarter of the icon; 1.2 is cut to 1 and covers it all.
void ShowCooldown(Box& shade, float share) { shade.SetAnchors(BottomLeft, {1, Base::Clamp01(share)}); }

void ShowAsGroup(const Ref<Box>& box, bool shown)
{
    const Ref<Group> group = box->Get<Group>();
    // Alpha alone would leave an unseen box that still takes taps, so the pointer and the controls
    // are switched along with it.
    group->SetAlpha(shown ? 1 : 0);
    group->SetBlocksPointer(shown);
    group->SetInteractable(shown);
}

const std::shared_ptr<Sprite>& Pill()
{
    // Alpha is 24 minus the distance from the centre at 23.5, so the edge softens over about one
    // pixel: pixel (0, 23) gets about 0.5, while the middle lies far above 1 and the corners below
    // 0. Borders of 23 leave 2 of the 48 pixels to stretch, which keeps the ends round.
    const auto pixel = [](int x, int y) { return Color{1, 1, 1, 24 - Vec2{float(x) - 23.5f, float(y) - 23.5f}.Length()}; };
    static const auto pill = Painted("W5Hap", 48, 48, pixel, {23, 23, 23, 23});
    return pill;
}

const std::shared_ptr<Sprite>& TrackerShade()
{
    const auto pixel = [](int x, int y) {
        // The first factor fades 16 rows in at the top and the bottom, matching the borders of 16,
        // so stretching leaves these fades alone. The second rises from 0 at the left edge and has
        // its full argument of 1 from about x = 28 (63 * 0.45).
        return Color{1, 1, 1, Smooth(std::min(float(y) + 0.5f, 47.5f - float(y)) / 16) * Smooth(float(x) / 63 / 0.45f)};
    };
    static const auto shade = Painted("W5TakipGolge", 64, 48, pixel, {0, 16, 0, 16});
    return shade;
}

std::shared_ptr<Sprite> Painted(std::string name, int width, int height, const std::function<Color(int x, int y)>& pixel,
                                const Sprite::Edges& border)
{
    Engine::Picture picture(width, height);
    // Calls the function once for each pixel, 2304 times for 48 by 48, so keep the sprite instead
    // of painting it again.
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            picture.At(x, y) = Engine::Pixel::Of(pixel(x, y));
    const auto texture = std::make_shared<Engine::Texture>(std::move(picture));
    // Copied here because the name is moved into the sprite below; the other order would leave the
    // texture without it.
    texture->Name = name;
    const std::shared_ptr<Sprite> sprite = Sprite::Of(texture);
    sprite->Name = std::move(name);
    sprite->Border = border;
    return sprite;
}

Ref<Image> Catch(const Ref<Box>& box)
{
    // A picture that is there already is reused and keeps its looks; a box without one gets an
    // unseen one, to have something the pointer can hit.
    Ref<Image> image = box->Find<Image>();
    if (!image)
        image = Img(box, Unseen);
    image->PointerTarget = true;
    return image;
}

Ref<Box> Control(const Ref<ZelkUiWindow>& window, std::string_view name) { return window ? window->Get(name) : nullptr; }

const std::string& WrittenIn(const Ref<Label>& label)
{
    static const std::string none;
    return label ? label->Text() : none;
}

std::vector<Ref<Box>> SeenOf(std::initializer_list<Ref<Box>> boxes)
{
    std::vector<Ref<Box>> seen;
    // Unset boxes drop out as well, since IsSeen is false for them; the rest keep their order.
    std::ranges::copy_if(boxes, std::back_inserter(seen), IsSeen);
    return seen;
}

Engine::Rect RectIn(const Box& box, const Box& space) { return ZelkW5GuideBalloon::RectIn(box, space); }

bool AltHeld() { return Engine::Input::KeyHeld(Engine::Key::LeftAlt) || Engine::Input::KeyHeld(Engine::Key::RightAlt); }

}
