/*
 * Builds the frame of the current target: a plate with name and bars at the left, a round portrait
 * over its right end, and ornaments that start hidden. Most measures follow from the ring's size,
 * the plate's width and the middle line, so the frame can change its size in one place. The wings
 * are not loaded but painted disc by disc, once for each number of blades, and then shared. Pieces
 * made earlier lie beneath later ones, which is why the wings come first and the portrait's rim
 * last.
 */
#include <cmath>
#include <numbers>

#include "Base/Numbers.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/RawImage.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudGlow.h"
#include "UI/Hud/ZelkW5HudTarget.h"
#include "UI/Kit/ZelkUiBar.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/W5Kit/ZelkW5Bar.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5UiPost.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace HudParts;

namespace {

/// The frame was designed 160 high.
float Scaled(float designed) { return float(Base::RoundToInt(designed * Th().targetSize.Y / 160)); }

// Roots are measured from the frame's left edge and Y downwards from its top; AddWings turns the
// sign.
struct WingPair {
    const char* Name;
    int32_t Blades;
    Vec2 Size;
    float Y, LeftRoot, RightRoot;
    Color Tint;
};

// Each wing hangs by its upper right corner, the root. With a root of 16 and a width of 66 the
// left one spans -50 to 16. The right one is mirrored about its own root and so grows outwards.
// Both share an empty parent, so one switch shows the pair.
Ref<Box> AddWings(const Ref<Box>& frame, const WingPair& wings)
{
    const Ref<Box> pair = TL(wings.Name, frame, 0, 0, 0, 0);
    const auto add = [&](const char* name, float root) {
        return Img(ZelkW5Ui::R(name, pair, TopLeft, {root, -wings.Y}, wings.Size, TopRight), ZelkW5HudTarget::Wing(wings.Blades),
                   wings.Tint);
    };
    add("Sol", wings.LeftRoot);
    add("Sag", wings.RightRoot)->MyNode().SetScale({-1, 1, 1});
    pair->SetActive(false);
    return pair;
}

Ref<Box> Hidden(const Ref<Image>& image)
{
    image->Box().SetActive(false);
    return &image->Box();
}

/// Blades fan out to the left from one root, each a row of discs that grow smaller towards its tip.
class WingPainter {
public:
    static constexpr int Width = 192, Height = 136;

    void AddBlade(float place, bool first)
    {
        // Enough that neighbouring discs lie less than a pixel apart even on the longest blade,
        // 168 plus its bend, and leave no notches.
        constexpr int steps = 220;
        // Place runs from 0 to 1, giving 148 to 205 degrees. The cosine is negative over that
        // whole range, so every blade points left.
        const float angle = (148 + 57 * place) * std::numbers::pi_v<float> / 180, sine = std::sin(angle),
                    cosine = std::cos(angle);
        // Longest at place 0.38 with 168; the last blade, at 1, has about 135. The first is
        // shortened by another twentieth.
        const float length = 168 * (1 - 0.32f * std::abs(place - 0.38f)) * (first ? 0.95f : 1), bend = 0.3f * length;
        const float rootWidth = Height * (0.15f - 0.06f * std::abs(place - 0.4f));
        for (int step = 0; step <= steps; step++) {
            // Thickens the root: 1.36 times at the very start, fading to 1 at 0.12 of the length.
            const float t = float(step) / steps, swell = t < 0.12f ? 1 + 3 * (0.12f - t) : 1;
            // The bend is at right angles to the blade and grows with the square of t, so the
            // blade leaves the root straight and curves towards its tip.
            const Vec2 center{178 + cosine * length * t + (cosine < 0 ? sine : -sine) * bend * t * t,
                              57.12f + sine * length * t + std::abs(cosine) * bend * t * t};
            // The floor of 0.8 keeps the tip from vanishing as the width runs to 0.
            AddDisc(center, std::max(0.8f, rootWidth * std::pow(1 - t, 1.1f) * swell), 1 - 0.25f * t);
        }
    }

    Color At(int x, int y) const
    {
        const Dot& dot = _dots[size_t(y * Width + x)];
        // Pixels at the soft edge, covered by half or less, never received a shade and take a
        // middle grey instead of black.
        const float grey = dot.Shade > 0 ? std::min(1.0f, dot.Shade) : 0.6f;
        return {grey, grey, grey, dot.Cover};
    }

private:
    struct Dot {
        float Cover = 0, Shade = 0;
    };

    void AddDisc(Vec2 center, float radius, float light)
    {
        const float reach = radius + 2;
        // Clipped to the image, since a blade's tip may reach beyond it.
        for (int y = std::max(0, int(center.Y - reach)); y <= std::min(Height - 1, int(center.Y + reach)); y++)
            for (int x = std::max(0, int(center.X - reach)); x <= std::min(Width - 1, int(center.X + reach)); x++) {
                const float away = (Vec2{float(x), float(y)} - center).Length();
                // Softens the rim over one pixel: for a radius of 10, full at 9.5, half at 10 and
                // nothing at 10.5.
                const float cover = std::clamp(radius - away + 0.5f, 0.0f, 1.0f);
                Dot& dot = _dots[size_t(y * Width + x)];
                // The larger value wins instead of a sum, so hundreds of overlapping discs don't
                // add up to a hard edge, and their order doesn't matter.
                dot.Cover = std::max(dot.Cover, cover);
                if (cover > 0.5f)
                    dot.Shade = std::max(dot.Shade, light * (1 - 0.5f * std::min(away / radius, 1.0f)));
            }
    }

    std::vector<Dot> _dots = std::vector<Dot>(Width * Height);
};

}

const std::shared_ptr<Sprite>& ZelkW5HudTarget::Wing(int32_t blades)
{
    static std::map<int32_t, std::shared_ptr<Sprite>> wings;
    // A map keeps its entries in place, so the returned reference survives later insertions.
    std::shared_ptr<Sprite>& wing = wings[blades];
    if (!wing) {
        WingPainter painter;
        // Three blades stand at 0, 0.5 and 1. A single one is put in the middle, which also avoids
        // dividing by 0.
        for (int32_t blade = 0; blade < blades; blade++)
            painter.AddBlade(blades == 1 ? 0.5f : float(blade) / float(blades - 1), blade == 0);
        wing = Painted(Base::Format("W5Kanat{0}", blades), WingPainter::Width, WingPainter::Height,
                       [&](int x, int y) { return painter.At(x, y); });
    }
    return wing;
}

const std::shared_ptr<Sprite>& ZelkW5HudTarget::PortraitFill()
{
    static const auto fill = Painted("W5PortreZemin", 128, 128, [](int x, int y) {
        // 63.5 is the middle of pixels 0 to 127. The last value is the opacity: 1 at a distance of
        // 62.5 and 0 at 63.5, a soft rim one pixel wide.
        const float away = Vec2{float(x) - 63.5f, float(y) - 63.5f}.Length(), grey = 1 - 0.65f * Smooth(away / 63);
        return Color{grey, grey, grey, 63.5f - away};
    });
    return fill;
}

Ref<Box> ZelkW5HudTarget::BuildTarget()
{
    // Without a legacy target there is nothing to mirror, and _target stays unset.
    if (!_hud->Target)
        return {};
    const ZelkW5Theme& look = Th();
    // At a size of 400 by 160 the ring is 136, the middle 84, the plate 295 wide and its top 51.
    // The ring is centred on the plate's right end, from 227 to 363, and the right wings are
    // rooted at 351, just under its edge.
    const float ring = Scaled(136), middle = float(Base::RoundToInt(look.targetSize.Y / 2 + 4));
    const float plate = look.targetSize.X - Scaled(105), top = middle - 33, rightRoot = ring / 2 + plate - 12;
    const Ref<Box> frame = Pinned("Hedef", _scaled, TopCenter, {0, -look.targetY}, look.targetSize);

    _tWings = AddWings(frame, {"Kanat", 3, {66, 48}, top + 4, 16, rightRoot, look.gold});
    _tBigWings = AddWings(frame, {"BuyukKanat", 5, {112, 80}, top - 10, 18, rightRoot, look.gold});
    _tUpperWings = AddWings(frame, {"UstKanat", 3, {56, 40}, top - 28, 70, plate - 52, look.goldHi});
    _tDragon = TL("Ejder", frame, 0, 0, 0, 0);
    if (ZelkW5HudGlow::Eski())
        Icon(TL("Bulut", _tDragon, -34, top - 14, 84, 42), ZelkW5Ui::Curl(), look.gold);
    _tDragon->SetActive(false);

    const Ref<Box> ground = TL("Plaka", frame, 0, top, plate, 66);
    ZelkW5Ui::Panel(ground);
    ZelkUiKit::Ornament(ground, "rim");
    _tCrest =
        Hidden(Icon(Pinned("Ates", frame, TopRight, {-Scaled(9), Scaled(4)}, {Scaled(481), Scaled(183)}), Kit().targetElite));
    BuildPortrait(TL("Portre", frame, plate - ring / 2, middle - ring / 2, ring, ring));

    // Lies to the lower left of the ring's centre, at 0.55 of its width, and so rides on the rim.
    const Ref<Box> badge = Square("Seviye", frame, 30, {plate - 0.42f * ring, -(0.36f * ring + middle)}, TopLeft);
    Img(badge, Kit().levelBackground);
    _tLevel = Caption(Stretch("Yazi", badge, 0, 0, 0, 1), "", {.size = 14, .color = look.goldHi, .align = Align::Midline});
    _tLevel->SetAutoSize(8, 14);

    // Starts at 14 and stops 8 short of the ring: 205 wide in the example above, ending at 219.
    const float width = plate - ring / 2 - 22;
    _tName = Caption(frame, "Ad", {14, top + 6, width - 8, 22}, "", {.size = look.sizeTarget, .minSize = 10});
    const Ref<Box> health = TL("Can", frame, 14, top + 31, width, 16);
    _tHpBar = ZelkW5Bar::Create(health, Kit().barFillGray, look.hp)->Fx(ZelkW5UiFx::BarKind::Hp);
    _tPct = ZelkW5UiFx::ReadableNumber(
        Caption(Stretch("Yuzde", health, 4, 0, 4, 0), "", {.size = 12, .color = look.txt, .align = Align::Midline}));
    _tMpBar = ZelkW5Bar::Create(TL("Mana", frame, 14, top + 50, width - 12, 5), Kit().barFillGray, look.mp);
    _tMpBar->MyNode().SetActive(false);

    // Hides the whole frame at once, while the pieces inside keep their own states.
    frame->SetActive(false);
    _hits.push_back(frame);
    return _target = frame;
}

void ZelkW5HudTarget::BuildPortrait(const Ref<Box>& ring)
{
    // The clear width inside the rim, by which the silhouette is measured.
    const float size = ring->Width(), inset = PortraitGround(ring), inner = size - 2 * inset;
    Img(Inset("Ic", ring, inset), PortraitFill(), Th().lacquer);
    _tIcon = Icon(Square("Simge", ring, 0.4f * size), nullptr, Th().goldHi);

    _tNpcMask = RoundMask("NpcPortre", ring, inset);
    _tNpcPic = Stretch("Resim", _tNpcMask)->Add<Engine::Ui::RawImage>();
    // Lets the pointer through to what lies beneath the picture.
    _tNpcPic->PointerTarget = false;
    _tNpcSil = RoundMask("NpcSiluet", ring, inset);
    const Color shadow = Th().goldLo.WithAlpha(0.55f);
    // For an inner width of 100 the body reaches from 30 below the mask's bottom to 32 above it,
    // and the head starts at 30, so the two overlap and the mask rounds off the shoulders.
    Disc(Pinned("Govde", _tNpcSil, BottomCenter, {0, -0.3f * inner}, Vec2{0.78f, 0.62f} * inner), shadow);
    Disc(Pinned("Bas", _tNpcSil, BottomCenter, {0, 0.3f * inner}, Vec2{0.36f, 0.42f} * inner), shadow);
    // Sets the starting state, and needs both the picture and the silhouette to exist.
    NpcPortrait(0, false);

    _tSkull = Hidden(Icon(Square("Kafatasi", ring, 0.42f * size, {0, 1}), Kit().levelSkull, {1, 0.92f, 0.85f, 0.85f}));
    _tRedRing = Hidden(Img(Square("KirmiziHalka", ring, Scaled(154)), Kit().targetRedBorder));
    PortraitRim(ring);
}

}
