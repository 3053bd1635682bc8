// The season card and the collection: frames for portraits, plates for badges, medals, the pass, and the season's banner.

#include "Base/Numbers.h"
#include "Look.h"

#include <cmath>
#include <numbers>

namespace Sheets {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
constexpr Color White{1, 1, 1, 1}, Platinum{0.85f, 0.87f, 0.92f, 1}, Wine{0.49f, 0.1f, 0.08f, 1}, Ice{0.5f, 0.9f, 1, 1};

Color MetalNamed(std::string_view name)
{
    return name == "silver"   ? Platinum
           : name == "bronze" ? Color{0.8f, 0.5f, 0.28f, 1}
           : name == "iron"   ? Color{0.5f, 0.54f, 0.6f, 1}
                              : Color{0.92f, 0.73f, 0.3f, 1};
}

Vec2 OnCircle(const Vec2& middle, float radius, float turns)    // from the top, with the clock
{
    // Since y goes down, the minus puts 0 turns at the top; 0.25 is at the right.
    return middle + Vec2{std::sin(turns * Turn), -std::cos(turns * Turn)} * radius;
}

// The reverse of OnCircle, from -0.5 to 0.5, with a jump straight below the middle. Patterns built
// on it must repeat a whole number of times around, or a seam shows there.
float TurnsAt(const Vec2& offset) { return std::atan2(offset.X, -offset.Y) / Turn; }

Shape Regular(const Vec2& middle, float radius, int corners, float innerRadius = 0)    // with an inner one: a star
{
    std::vector<Vec2> points;
    for (int i = 0; i < corners; i++) {
        points.push_back(OnCircle(middle, radius, float(i) / float(corners)));
        // Inner points lie half a step between the outer ones, so the outline alternates and has
        // twice as many corners.
        if (innerRadius > 0)
            points.push_back(OnCircle(middle, innerRadius, (float(i) + 0.5f) / float(corners)));
    }
    return Polygon(points);
}

/// With a dark outline and rounded edges that catch the light from above.
void Cast(Brush& brush, const Shape& shape, const Color& metal, float bevel)
{
    // At least one pixel wide, so that the outline doesn't vanish on small pictures; at a height
    // of 330 it is 3.
    brush.Fill(Grown(shape, std::max(1.0f, brush.Height / 110)), Black.WithAlpha(0.9f));
    brush.Fill(shape, [&](const Vec2& p) {
        const float edge = 1 - Smooth(0, bevel, -shape(p)),
                    facing = shape(p - Vec2{0.25f, 0.43f}) - shape(p + Vec2{0.25f, 0.43f});
        // The fall in light follows the height of the whole brush, not of the shape, so parts cast
        // separately match each other.
        const Color flat = Shade(metal, 1.05f - 0.35f * p.Y / brush.Height);
        // Away from the edge `edge` is 0, and both branches give the flat metal.
        return facing > 0 ? Mix(flat, White, 0.7f * edge * facing) : Shade(flat, 1 + 0.55f * edge * facing);
    });
}

void Gem(Brush& brush, const Vec2& at, float radius, int corners, const Color& metal, const Color& stone)
{
    Cast(brush, Regular(at, radius, corners), metal, radius / 4);
    // The stone covers two thirds of the setting and leaves the bevelled rim showing.
    brush.Fill(Regular(at, radius * 0.66f, corners),
               Down(at.Y - radius, Mix(stone, White, 0.35f), at.Y + radius * 0.7f, Shade(stone, 0.45f)));
    brush.Fill(Disc(at - Vec2{0.16f, 0.22f} * radius, radius * 0.13f), White.WithAlpha(0.8f));
}

// ---- Frames

struct FrameStyle {
    std::string_view Name;
    Color Metal, Enamel, Stone;
    // The radius of the opening, with half the picture's width as 1.
    float Hole;             // share of the picture
    // 0 rays leaves them out.
    int Rays, Gems, Cut;    // around it; corners of a gem
};
constexpr Color FrameGold{0.9f, 0.72f, 0.32f, 1};
constexpr FrameStyle FrameStyles[] = {{"jade", FrameGold, {0.2f, 0.6f, 0.48f, 1}, {0.4f, 0.9f, 0.7f, 1}, 0.72f, 0, 4, 12},
                                      {"moon", Platinum, {0.2f, 0.26f, 0.45f, 1}, {0.85f, 0.92f, 1, 1}, 0.72f, 0, 8, 4},
                                      {"ruby", FrameGold, {0.62f, 0.14f, 0.08f, 1}, {1, 0.4f, 0.15f, 1}, 0.72f, 20, 4, 6},
                                      {"pass", Platinum, Wine, {0.9f, 0.14f, 0.16f, 1}, 0.64f, 24, 4, 4},
                                      {"season", FrameGold, {0.06f, 0.24f, 0.36f, 1}, Ice, 0.7f, 12, 6, 4}};

/// "lookframe ruby". With a number behind it, that of sixteen steps in which two lights go half way around.
const Look frame("lookframe", [](Brush& brush, std::string_view detail) {
    // FirstWord takes the name off `detail`, which leaves the number, if there is one, for
    // ParseInt below. The name must be in the table, as the result of the search is used without a
    // check.
    const FrameStyle& style = *std::ranges::find(FrameStyles, FirstWord(detail), &FrameStyle::Name);
    const Vec2 middle = brush.Middle();
    // For "ruby" on a picture 200 wide: size 100, inner 72, width 13.5 and outer 85.5.
    const float size = middle.X, inner = size * style.Hole, width = size * 0.135f, outer = inner + width;
    const Shape ring = Rim(Disc(middle, outer), width);
    const auto step = Zelk::Base::ParseInt(detail);
    const auto light = [&](const Vec2& p) {
        // The absolute cosine has two peaks opposite each other, and the power narrows them.
        // Sixteen steps make half a turn, after which the pattern repeats, so step 16 would look
        // like step 0 and the frames loop. It reads `step`, so call it only when there is one.
        return std::pow(std::fabs(std::cos((TurnsAt(p - middle) - float(*step) / 32) * Turn)), 10.0f);
    };

    brush.Glow(ring, size * 0.1f, style.Stone.WithAlpha(0.3f));
    if (style.Rays > 0) {
        const Shape rays = Regular(middle, size * 0.97f, style.Rays, outer * 0.93f), hole = Disc(middle, inner + 2);
        // The larger of one distance and the other's negative cuts the hole out of the rays. The
        // hole is 2 pixels wider than the ring's opening, so the ring cast next covers the cut.
        Cast(brush, [&](const Vec2& p) { return std::max(rays(p), -hole(p)); }, Shade(style.Metal, 0.85f), size * 0.04f);
    }
    Cast(brush, ring, style.Metal, width / 3);
    // Taking 0.27 of the width from either side leaves a groove 0.46 wide between two metal rims.
    brush.Fill(Grown(ring, -width * 0.27f), [&](const Vec2& p) {
        // 36 whole waves close without a seam, and the part that depends on the radius slants them
        // like a twisted cord.
        const float twist = std::sin(TurnsAt(p - middle) * Turn * 36 + (p - middle).Length() * 60 / size);
        return Shade(style.Enamel, 0.95f + 0.25f * twist);
    });
    if (step)
        brush.Each([&](const Vec2& p) {
            // Strongest along the middle of the ring and gone a little outside it. The gems come
            // later, so the light passes beneath them.
            const float near = 1 - Smooth(-width / 2, size * 0.11f, ring(p));
            return Mix(style.Stone, White, 0.3f + 0.5f * near).WithAlpha(0.9f * near * light(p));
        });
    for (int i = 0; i < style.Gems; i++)
        Gem(brush, OnCircle(middle, outer - width / 2, float(i) / float(style.Gems)), width * (i == 0 ? 1.35f : 0.85f), style.Cut,
            style.Metal, style.Stone);
});

/// Around a reward that stands out; its middle is empty.
const Look showcase("showcase", [](Brush& brush, std::string_view) {
    const Shape edge = Rim(Box({8, 8, brush.Width - 16, brush.Height - 16}, 6), 6);
    // The reach equals the margin of 8 around the frame, so the glow fades out just at the
    // picture's edge.
    brush.Glow(edge, 8, GoldHigh.WithAlpha(0.55f));
    brush.Fill(edge, GoldHigh);
    // Leaves 2 pixels of the lighter gold on each side of the 6 wide band.
    brush.Fill(Grown(edge, -2), Gold);
    for (const float x : {13.0f, brush.Width - 13})
        for (const float y : {13.0f, brush.Height - 13})
            Gem(brush, {x, y}, 12, 4, FrameGold, Cinnabar);
});

// ---- Badges and medals

/// What an emblem is laid on: "lookplate silver red". A third word makes it round.
const Look plate("lookplate", [](Brush& brush, std::string_view detail) {
    // These two lines must stay in this order, as each call takes the next word off `detail`.
    // Metals that MetalNamed doesn't know become gold.
    const Color metal = MetalNamed(FirstWord(detail));
    const std::string_view cloth = FirstWord(detail);
    const Color enamel = cloth == "wine" ? Wine : Shade(ColorNamed(cloth), 0.62f);
    const float size = brush.Width / 2;
    // Whatever is left after two words counts as the third, whichever word it is.
    const Shape shape =
        detail.empty() ? Grown(Regular(brush.Middle(), size * 0.88f, 6), size * 0.08f) : Disc(brush.Middle(), size * 0.95f);
    Cast(brush, shape, metal, size * 0.1f);
    // The next fill is smaller by 0.03 of size, so this remains as a thin dark line between metal
    // and enamel.
    brush.Fill(Grown(shape, -size * 0.13f), Black);
    brush.Fill(Grown(shape, -size * 0.16f), [&](const Vec2& p) {
        const Vec2 offset = p - brush.Middle();
        return Shade(enamel, 1.35f - 0.95f * offset.Length() / size + 0.07f * std::cos(TurnsAt(offset) * Turn * 18));
    });
});

void PassStar(Brush& brush, const Vec2& middle, float size)
{
    Cast(brush, Regular(middle, size, 8, size * 0.62f), Platinum, size * 0.22f);
    Gem(brush, middle, size * 0.62f, 4, Platinum, {0.85f, 0.12f, 0.14f, 1});
}

const Look passStar("passstar", [](Brush& brush, std::string_view) { PassStar(brush, brush.Middle(), brush.Width * 0.48f); });

/// The pass's chip, without its letters.
const Look passChip("passchip", [](Brush& brush, std::string_view) {
    const float h = brush.Height;
    // The radius is half the height of the box, so its ends are half circles. The star is drawn
    // afterwards and covers the left one.
    Cast(brush, Box({h / 2, h * 0.08f, brush.Width - h * 0.56f, h * 0.84f}, h * 0.42f), Mix(Platinum, White, 0.6f), h * 0.14f);
    PassStar(brush, {h * 0.56f, h / 2}, h * 0.49f);
});

/// "rankmedal gold red 1": a medal on a ribbon.
const Look medal("rankmedal", [](Brush& brush, std::string_view detail) {
    // Declarations in one statement run from left to right, so the metal takes the first word and
    // the cloth the second.
    const Color metal = MetalNamed(FirstWord(detail)), cloth = ColorNamed(FirstWord(detail));
    const float k = brush.Width / 100;
    const Vec2 middle{50 * k, 42 * k};
    // `side` already contains the scale, so it must not be multiplied by k again. The minus
    // mirrors the ribbon to the left.
    for (const float side : {-k, k})
        Cast(brush,
             Polygon({{middle.X, 56 * k},
                      {middle.X + 24 * side, 50 * k},
                      {middle.X + 38 * side, 90 * k},
                      {middle.X + 24 * side, 86 * k},
                      {middle.X + 15 * side, 98 * k}}),
             cloth, 3 * k);
    Cast(brush, Regular(middle, 40 * k, 16, 35 * k), metal, 5 * k);
    brush.Fill(Disc(middle, 28 * k), Down(14 * k, Shade(metal, 0.6f), 70 * k, Mix(metal, White, 0.25f)));
    // What the two words left over is written on the medal; with nothing left, a star takes its
    // place.
    if (detail.empty())
        brush.Fill(Star(middle, 21 * k), Shade(metal, 0.3f));
    else
        Word(brush, {27 * k, 24 * k, 46 * k, 36 * k}, detail, Shade(metal, 0.2f));
});

/// A tile of bars, over what is locked.
const Look lattice("lattice", [](Brush& brush, std::string_view) {
    // The bars end in the corners, so tiles laid side by side join up.
    const Shape bars = Both(Line({0, 0}, {brush.Width, brush.Height}, 4), Line({brush.Width, 0}, {0, brush.Height}, 4));
    brush.Fill(bars, Platinum);
    brush.Fill(Regular(brush.Middle(), 8, 4), White);
});

// ---- The banner

/// A dragon that winds over a landscape, towards a pearl on the right.
const Look dragon("dragon", [](Brush& brush, std::string_view) {
    // k is a hundredth of the height. The 95 k on the right are for the head and the pearl, whose
    // glow ends 78 k from the neck.
    const float k = brush.Height / 100, length = brush.Width - 95 * k;
    const auto spine = [&](float x) {
        // The wave is measured from the neck, not from the left, so the head sits at the same
        // height on a banner of any width: sin(-1.9) is about -0.95, which gives 52 - 22 = 30 k.
        // The swing grows from under half at the tail to full at the neck.
        return (52 + 23 * std::sin((x - length) / (21 * k) - 1.9f) * (0.45f + 0.55f * x / length)) * k;
    };
    const auto girth = [&](float x) { return k * (0.5f + 7.5f * Smooth(0, length * 0.6f, x)); };
    const auto across = [&](const Vec2& p) {
        // The upright distance is too long where the spine is steep; dividing by the length of the
        // slope corrects it. Negative is above the spine.
        return (p.Y - spine(p.X)) / std::hypot(1.0f, spine(p.X + 0.5f) - spine(p.X - 0.5f));
    };
    const Shape body = [&](const Vec2& p) {
        // The largest of the three limits wins: the sides, the tail's end and the neck. The body
        // runs 2 k past the neck, so no gap opens beneath the head.
        return std::max({std::fabs(across(p)) - girth(p.X), 4 * k - p.X, p.X - length - 2 * k});
    };
    const Shape crest = [&](const Vec2& p) {
        // Falls from 1 to 0 every 6 k, so the crest is a row of saw teeth between 1 and 1.8 girths
        // high. The body, painted later, hides their lower part.
        const float tooth = 1 - std::fmod(p.X / (6 * k), 1.0f);
        return std::max({-across(p) - girth(p.X) * (1 + 0.8f * tooth), across(p), 4 * k - p.X, p.X - length});
    };
    const Vec2 neck{length, spine(length)};
    const auto at = [&](float x, float y) { return neck + Vec2{x, y} * k; };
    const Shape head = Polygon({at(-3, -9), at(9, -12), at(16, -7), at(30, -5), at(35, -8), at(37, -1), at(18, 3), at(31, 10),
                                at(27, 13), at(9, 10), at(-3, 9)});
    const Shape mane =
        Polygon({at(6, -11), at(-14, -27), at(-5, -13), at(-20, -15), at(-8, -5), at(-16, 16), at(2, 9), at(2, 20), at(12, 9)});
    const Shape horns = Both(Line(at(9, -11), at(-3, -26), 2.2f * k), Line(at(3, -19), at(6, -27), 1.6f * k));
    const Shape pearl = Disc(at(56, 8), 6 * k);

    brush.Glow(Both(body, head), 12 * k, Color{1, 0.6f, 0.2f, 0.5f});
    brush.Fill(Both(crest, mane), Cinnabar);
    brush.Fill(body, [&](const Vec2& p) {
        // -1 at the back and 1 at the belly; girth is never below k / 2, so the division holds.
        // From 0.45 on, the belly's lighter plates take over from the gold.
        const float side = across(p) / girth(p.X),
                    scale = std::fabs(std::sin(p.X / (1.5f * k) + 2.5f * std::fabs(std::sin(side * 3))));
        return side > 0.45f ? Shade(Ink, 0.7f + 0.25f * scale)
                            : Shade(Mix(GoldHigh, GoldLow, side * 0.6f + 0.6f), 0.65f + 0.4f * scale);
    });
    brush.Fill(horns, Ink);
    Cast(brush, head, FrameGold, 4 * k);
    brush.Fill(Oval(at(14, -4), {2.4f * k, 1.3f * k}), Wine);
    brush.Glow(pearl, 16 * k, Ice.WithAlpha(0.7f));
    brush.Fill(pearl, Mix(Ice, White, 0.7f));
});

}

}
