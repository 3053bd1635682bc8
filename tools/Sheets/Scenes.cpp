// Large pictures: landscapes, maps, paper, people.

#include "Look.h"

#include "Base/Files.h"
#include "Base/Numbers.h"

#include <algorithm>

namespace Sheets {

namespace {

// Paints the large pictures as Looks, most of which turn the text after their name into a seed, 1
// where it gives no number. Chance comes from Noise fed with that seed and an index, so a picture
// depends on its seed and size and not on what was painted before. Landscape serves three Looks
// and works from back to front: sky, sun, four layers of hills with a Landmark behind one of them,
// then Lake or Bamboo on top. The map and the sky compute a ground for each pixel first and draw
// places or stars over it; the portrait blends an image file into its ground.
uint32_t Seed(std::string_view text) { return uint32_t(Zelk::Base::ParseInt(text).value_or(1)); }

struct Light {
    Color High, Low, Hill;
};

/// What tells one landscape from the next.
enum class Motif { Tower, Gate, Lake, Bamboo, Peak, Wall };

/// A roof with raised eaves; `half` is half of its width.
Shape Roof(const Vec2& middle, float half, float height)
{
    // The point given is the middle of the lower edge, and up is negative. With half 10 and height
    // 4 the eaves' tips are 20 apart and 1 above that edge, the ridge 7.6 wide and 4 above it.
    return Polygon({middle + Vec2{-half, -height * 0.25f}, middle + Vec2{-half * 0.72f, 0}, middle + Vec2{half * 0.72f, 0},
                    middle + Vec2{half, -height * 0.25f}, middle + Vec2{half * 0.38f, -height},
                    middle + Vec2{-half * 0.38f, -height}});
}

/// Stands with its foot on the ridge of a hill; `s` is its measure.
void Landmark(Brush& brush, const Shape& within, Motif motif, const Vec2& foot, float s, const Color& stone, const Light& light)
{
    const Color red = Mix(stone, Cinnabar, 0.6f);
    // Cuts each piece to the picture's area, since a wall or a peak can reach far beyond it.
    const auto fill = [&](const Shape& shape, const Color& color) { brush.Fill(Common(shape, within), color); };
    // Here top counts upwards from the foot, while height runs down from top. A height greater
    // than top sinks the block into the ground: 3.4 and 3.6 end 0.2 below the foot.
    const auto block = [&](float x, float top, float width, float height) {    // from the foot, in measures
        return Box({foot.X + x * s, foot.Y - top * s, width * s, height * s});
    };
    switch (motif) {
    case Motif::Tower:
        for (int floor = 0; floor < 3; floor++) {
            const float half = 1 - 0.2f * float(floor), top = 1.6f * float(floor + 1);
            fill(block(-half * 0.62f, top, half * 1.24f, 1.7f), stone);
            fill(Roof(foot - Vec2{0, (top - 0.1f) * s}, half * 1.7f * s, 0.75f * s), red);
        }
        break;
    case Motif::Gate:
        for (const float x : {-2.3f, -1.0f, 0.72f, 2.02f})
            fill(block(x, 3.4f, 0.28f, 3.6f), red);
        fill(block(-2.5f, 2.7f, 5, 0.3f), stone);
        fill(Roof(foot - Vec2{0, 3.1f * s}, 3.2f * s, 0.8f * s), stone);
        fill(Roof(foot - Vec2{0, 3.9f * s}, 1.8f * s, 0.8f * s), red);
        break;
    case Motif::Peak: {
        const Vec2 top = foot - Vec2{0, 6.4f * s};
        // Gives a distance that is negative inside: the larger of the one to the flanks and the
        // one to the lower edge. Both calls below share the same noise, so the snow of the second
        // fits the outline of the first and ends in a ragged line. Captured by value, as the Shape
        // outlives this call.
        const auto slope = [=](float reach) {
            return Shape([=](const Vec2& p) {
                const float down = p.Y - top.Y, rough = (Noise(p * (0.3f / s), 5) - 0.5f) * 2.4f * s;
                return std::max(std::fabs(p.X - top.X) - down * 0.95f + rough - 0.3f * s, down - reach - rough);
            });
        };
        fill(slope(9 * s), Mix(light.Hill, light.Low, 0.5f));
        fill(slope(2.2f * s), {0.95f, 0.95f, 0.98f, 0.9f});
        break;
    }
    case Motif::Wall:
        fill(block(-40, 1.7f, 80, 9), stone);
        // Merlons one measure apart and 0.55 wide leave gaps of 0.45. They reach down to 1.6,
        // below the wall's top at 1.7, so no seam shows.
        for (int i = 0; i < 80; i++)
            fill(block(-40 + float(i), 2.1f, 0.55f, 0.5f), stone);
        fill(block(-1.7f, 2.6f, 3.4f, 3.2f), Mix(stone, Black, 0.25f));
        fill(Both(block(-0.5f, 1.1f, 1, 2), Disc(foot - Vec2{0, 1.1f * s}, 0.5f * s)), light.Low);
        fill(block(-1.2f, 3.6f, 2.4f, 1.1f), red);
        fill(Roof(foot - Vec2{0, 3.5f * s}, 2.5f * s, 0.9f * s), Mix(stone, Black, 0.3f));
        break;
    // Nothing to stand on a ridge: Landscape paints these two over the finished hills.
    case Motif::Lake:
    case Motif::Bamboo: break;
    }
}

/// Water below, with the sun's way on it and a boat.
void Lake(Brush& brush, const Rect& area, float sunX, const Light& light)
{
    const float h = area.Height, shore = area.Y + h * 0.68f;
    const Shape water = Box({area.X, shore, area.Width, area.Y + h - shore});
    brush.Fill(water, [&](const Vec2& p) {
        const float down = (p.Y - shore) / (h * 0.32f);
        // Noise runs about nine times faster down than across, which draws the waves out into flat
        // streaks.
        const float wave = Noise({p.X / h * 5, p.Y / h * 46}, 77, 2);
        // The sun's way widens from 0.07 of the height on either side at the shore to 0.19 at the
        // bottom; multiplying by the wave breaks it into glints.
        const float shine = std::max(0.0f, 1 - std::fabs(p.X - sunX) / (h * (0.07f + 0.12f * down))) * Smooth(0.42f, 0.6f, wave);
        return Mix(Mix(Mix(light.Low, light.High, 0.25f + 0.6f * down), light.Hill, wave * 0.35f), {1, 0.95f, 0.8f, 1},
                   shine * 0.85f);
    });
    const float s = h * 0.055f;
    const Vec2 at{sunX + (sunX > area.Center().X ? -1.0f : 1.0f) * h * 0.42f, shore + h * 0.12f};
    const Color wood = Mix(light.Hill, Black, 0.55f);
    brush.Fill(Common(Polygon({at + Vec2{-2.4f * s, -0.5f * s}, at + Vec2{2.4f * s, -0.5f * s}, at + Vec2{1.5f * s, 0.3f * s},
                               at + Vec2{-1.5f * s, 0.3f * s}}),
                      water),
               wood);
    // Mast and sail aren't cut to the water as the hull is: the boat lies 0.12 h below the shore
    // and the mast is 0.22 h high, so it stands out against the land.
    brush.Fill(Line(at - Vec2{0, 0.4f * s}, at - Vec2{0, 4 * s}, std::max(1.0f, 0.16f * s)), wood);
    brush.Fill(Polygon({at + Vec2{0.2f * s, -3.9f * s}, at + Vec2{1.9f * s, -1.1f * s}, at + Vec2{0.2f * s, -0.9f * s}}),
               Mix(Ink, Cinnabar, 0.25f));
}

/// Stalks at both sides, near the viewer.
void Bamboo(Brush& brush, const Rect& area, uint32_t seed, const Light& light)
{
    const Shape all = Box(area);
    const float w = area.Width, h = area.Height;
    for (int i = 0; i < 16; i++) {
        const auto chance = [&](float of) { return Noise({float(i) * 5.3f, of * 7.1f}, seed + 61, 1); };
        // Stalks come in pairs, even ones from the left and odd ones from the right, moving
        // inwards to 0.32 of the width. The whole-number i / 2 is what pairs them: 4 and 5 both
        // give 2, so a side of about 0.09.
        const float side = 0.32f * float(i / 2) / 7, x = area.X + w * (i % 2 ? 1 - side : side) + h * 0.12f * (chance(1) - 0.5f);
        const float thick = h * (0.026f - 0.016f * float(i) / 16), lean = h * 0.3f * (chance(2) - 0.5f);
        const Color stalk = Mix(Mix(Jade, light.Hill, 0.45f), Black, 0.35f * chance(3));
        const Vec2 foot{x, area.Y + h}, top{x + lean, area.Y - h * 0.05f};
        brush.Fill(Common(Line(foot, top, thick), all), stalk);
        for (int knot = 1; knot < 9; knot++) {
            const Vec2 at = foot + (top - foot) * (float(knot) / 9);
            brush.Fill(Common(Line(at - Vec2{thick * 0.6f, 0}, at + Vec2{thick * 0.6f, 0}, std::max(1.0f, thick * 0.18f)), all),
                       Mix(stalk, Ink, 0.35f));
            if (knot < 4)
                continue;
            for (const float way : {-1.0f, 1.0f}) {
                const Vec2 tip = at + Vec2{way * h * 0.1f, h * (0.01f + 0.05f * chance(float(knot)))}, across{0, h * 0.011f};
                brush.Fill(Common(Polygon({at, (at + tip) / 2 - across, tip, (at + tip) / 2 + across}), all),
                           Mix(stalk, Jade, 0.3f));
            }
        }
    }
}

/// Hills one behind the other, mist between them, a sun, and what the place is known for.
void Landscape(Brush& brush, const Rect& area, uint32_t seed)
{
    // Remainders pick motif and light, so the order of both lists decides what a seed looks like,
    // and 6 and 4 must match their lengths. Seed 7 gives Gate with the last light; the pairs
    // repeat after 12 seeds.
    const Motif motif = Motif(seed % 6);
    static constexpr Light lights[] = {{{0.2f, 0.16f, 0.26f, 1}, {0.93f, 0.58f, 0.34f, 1}, {0.16f, 0.13f, 0.16f, 1}},
                                       {{0.2f, 0.36f, 0.5f, 1}, {0.86f, 0.84f, 0.7f, 1}, {0.1f, 0.2f, 0.19f, 1}},
                                       {{0.36f, 0.34f, 0.3f, 1}, {0.96f, 0.8f, 0.5f, 1}, {0.2f, 0.17f, 0.08f, 1}},
                                       {{0.09f, 0.1f, 0.22f, 1}, {0.5f, 0.5f, 0.66f, 1}, {0.05f, 0.07f, 0.13f, 1}}};
    const Light& light = lights[seed % 4];
    const float w = area.Width, h = area.Height;
    const auto chance = [&](int i) { return Noise({float(i) * 7.3f, float(seed) * 3.1f}, seed, 1); };
    const Shape all = Box(area);
    brush.Fill(all, [&](const Vec2& p) {
        const Vec2 at = Vec2{p.X - area.X, p.Y - area.Y} / h;
        const float cloud = Smooth(0.5f, 0.75f, Noise({at.X * 2, at.Y * 8}, seed + 9));
        return Mix(Mix(light.High, light.Low, at.Y * 1.7f), {1, 0.96f, 0.88f, 1}, cloud * 0.3f);
    });
    const Vec2 sun{area.X + w * (0.25f + 0.5f * chance(1)), area.Y + h * (0.2f + 0.12f * chance(2))};
    brush.Fill(Common(Disc(sun, h * 0.09f), all), Color{1, 0.95f, 0.8f, 1});

    constexpr int Layers = 4;
    for (int layer = 0; layer < Layers; layer++) {
        const float depth = float(layer + 1) / Layers, middle = area.Y + h * (0.36f + depth * 0.42f);
        // Takes x from the area's left edge. Each layer reads its own stretch of noise, and the
        // swing falls from 0.8 of the height at the back to 0.35 in front, so near hills are
        // flatter.
        const auto ridge = [&, layer](float x) {
            const float hills = Noise({x / h * (1 + depth) + float(layer) * 17, float(layer)}, seed + 3, 4);
            return middle + h * (0.5f - hills) * (0.95f - depth * 0.6f);
        };
        const Color ground = Mix(light.Low, light.Hill, 0.3f + depth * 0.65f);
        // Painted before its own hill, which then hides the foot sunk one measure below the ridge.
        // A peak goes behind all the layers.
        if (layer == (motif == Motif::Peak ? 0 : 2)) {
            const float x = area.X + w * (0.2f + 0.6f * chance(5)), s = h * 0.07f;
            Landmark(brush, all, motif, {x, ridge(x - area.X) + s}, s, Mix(ground, Black, 0.5f), light);
        }
        // Alpha rises from 0 to 1 over one pixel at the ridge, which smooths the edge and leaves
        // the sky above. Mist thickens downwards and is zero in the front layer, where depth is 1.
        brush.Fill(all, [&](const Vec2& p) {
            const float mist = Smooth(middle - h * 0.1f, middle + h * 0.28f, p.Y) * (1 - depth) * 0.7f;
            return Mix(ground, light.Low, mist).WithAlpha(std::clamp(p.Y - ridge(p.X - area.X) + 0.5f, 0.0f, 1.0f));
        });
    }
    if (motif == Motif::Lake)
        Lake(brush, area, sun.X, light);
    if (motif == Motif::Bamboo)
        Bamboo(brush, area, seed, light);
}

const Look scene("scene", [](Brush& brush, std::string_view detail) {    // "scene 3"
    Landscape(brush, brush.All(), Seed(detail));
});

// Dark at the left and below, where a card writes on it.
const Look dimmedScene("dimmed", [](Brush& brush, std::string_view detail) {
    Landscape(brush, brush.All(), Seed(detail));
    brush.Fill(Box(brush.All()), [w = brush.Width, h = brush.Height](const Vec2& p) {
        // The stronger of two shadows counts, so they don't add up in the lower left; the upper
        // right stays clear.
        return Black.WithAlpha(0.8f * std::max(1 - Smooth(w * 0.4f, w * 0.85f, p.X), Smooth(h * 0.3f, h * 0.7f, p.Y) * 0.85f));
    });
});

const Look framedScene("framed", [](Brush& brush, std::string_view detail) {
    Frame(brush, brush.All(), 3, [](const Vec2&) { return Deep; });
    Landscape(brush, {3, 3, brush.Width - 6, brush.Height - 6}, Seed(detail));
});

Color PaperAt(const Vec2& p, uint32_t seed)
{
    const float stain = Noise(p * 0.012f, seed), grain = Noise(p * 0.35f, seed + 1, 2);
    return Shade(Mix({0.84f, 0.74f, 0.55f, 1}, {0.66f, 0.52f, 0.33f, 1}, stain * 0.8f), 0.94f + grain * 0.1f);
}

const Look paper("paper", [](Brush& brush, std::string_view detail) {    // torn at its edges
    const uint32_t seed = Seed(detail);
    const Rect area{3, 3, brush.Width - 6, brush.Height - 6};
    // Adding noise to the box's distance moves its edge unevenly. The same function drives the
    // browning, which therefore follows the tears and starts about 26 pixels inside them.
    const Shape torn = [=, sheet = Box(area, 3)](const Vec2& p) { return sheet(p) + 6 * Noise(p * 0.09f, seed + 5); };
    brush.Fill(torn,
               [=](const Vec2& p) { return Mix(PaperAt(p, seed), {0.3f, 0.18f, 0.08f, 1}, Smooth(-26, 2, torn(p)) * 0.7f); });
});

/// Land and sea on parchment; roads lead from one place to the next.
const Look map("map", [](Brush& brush, std::string_view detail) {
    const uint32_t seed = Seed(FirstWord(detail));
    const float w = brush.Width, h = brush.Height, size = std::min(w, h);
    // Above 0 is land. Scaling by size keeps the coasts alike in small and large maps. Beyond 0.55
    // of the way to a border the ground is lowered, by 0.288 at the border itself, so that sea
    // tends to surround the land.
    const auto height = [&](const Vec2& p) {
        const Vec2 out{(p.X / w - 0.5f) * 2, (p.Y / h - 0.5f) * 2};
        return Noise(p * (4.2f / size), seed, 6) - 0.4f
               - 0.32f * std::max(0.0f, std::max(std::fabs(out.X), std::fabs(out.Y)) - 0.55f) * 2;
    };
    brush.Each([&](const Vec2& p) {
        const float land = height(p), slope = height(p + Vec2{2, 2}) - land;
        const Color sheet = PaperAt(p, seed);
        if (land < 0) {
            // Lines that follow the coast, from the remainder of the depth: at size 400 they start
            // at depths 0 and 0.034, and the limit of 0.055 cuts off the next.
            const float coast = std::fmod(-land * size * 0.22f, 3.0f) < 0.55f && land > -0.055f ? 0.35f : 0;
            return Mix(Mix(sheet, {0.36f, 0.5f, 0.53f, 1}, 0.55f), Brown, coast);
        }
        const Color ground = Mix({0.72f, 0.62f, 0.36f, 1}, {0.45f, 0.5f, 0.26f, 1}, Smooth(0.02f, 0.2f, land));
        const Color shaded = Shade(Mix(sheet, ground, 0.5f), 1 - slope * size * 0.02f);
        return Mix(shaded, Brown, land < 0.006f ? 0.8f : Smooth(0.26f, 0.42f, land) * 0.35f);
    });
    Vec2 last;
    // Up to 40 tries for six places, so a map with little land may get fewer. A try fails in the
    // sea, low on the shore, or too near the place before it; earlier places aren't compared.
    for (int i = 0, places = 0; i < 40 && places < 6; i++) {
        const Vec2 at{w * (0.12f + 0.76f * Noise({float(i) * 3.7f, 1}, seed + 21, 1)),
                      h * (0.15f + 0.7f * Noise({float(i) * 5.1f, 9}, seed + 22, 1))};
        if (height(at) < 0.04f || (places > 0 && (at - last).Length() < size * 0.18f))
            continue;
        // The first place has no road, as last isn't set yet. Dots are 7 pixels apart and stop
        // short of both ends: a road of 140 pixels steps by 0.05 and gets 17.
        if (places > 0)
            for (float t = 0.08f; t < 0.92f; t += 7 / (at - last).Length())
                brush.Fill(Disc(last + (at - last) * t, 1.2f), Cinnabar.WithAlpha(0.8f));
        last = at;
        places++;
        const float r = std::clamp(size * 0.014f, 3.0f, 7.0f);
        brush.Fill(Disc(at, r + 1), Black.WithAlpha(0.8f));
        brush.Fill(Disc(at, r), GoldDown(at.Y - r, at.Y + r));
    }
    brush.Fill(Rim(Box(brush.All()), 2), GoldLow);
});

const Look sky("sky", [](Brush& brush, std::string_view detail) {    // stars, some of them joined to figures
    const uint32_t seed = Seed(detail);
    const float w = brush.Width, h = brush.Height;
    brush.Each([=](const Vec2& p) {
        // The mist is densest along a band that falls from a quarter of the height at the left to
        // three quarters at the right.
        const float mist = Smooth(0.42f, 0.85f, Noise(p * 0.009f, seed, 5)),
                    band = 1 - Smooth(0, 0.35f, std::fabs(p.Y / h - 0.25f - p.X / w * 0.5f));
        return Mix(Mix({0.03f, 0.035f, 0.09f, 1}, {0.1f, 0.08f, 0.2f, 1}, p.Y / h), {0.42f, 0.34f, 0.52f, 1},
                   mist * (0.25f + 0.45f * band));
    });
    const auto place = [=](int i, float margin) {
        return Vec2{margin + (w - margin * 2) * Noise({float(i) * 13.7f, 2}, seed + 31, 1),
                    margin + (h - margin * 2) * Noise({float(i) * 11.3f, 6}, seed + 47, 1)};
    };
    for (int i = 0; i < int(w * h / 700); i++)
        brush.Fill(Disc(place(i, 1), 0.3f + 0.7f * Noise({float(i), 0}, seed, 1)), Color{1, 0.96f, 0.86f, 0.75f});
    const int figures = std::max(1, int(w * h / 42'000));
    for (int figure = 0; figure < figures; figure++) {
        Vec2 at = place(1000 + figure, 40);
        for (int i = 0; i < 6; i++) {
            const float turn = 6.3f * Noise({float(figure) * 3 + float(i) * 1.9f, 4}, seed + 5, 1);
            const Vec2 next{std::clamp(at.X + std::cos(turn) * 44, 12.0f, w - 12),
                            std::clamp(at.Y + std::sin(turn) * 44, 12.0f, h - 12)};
            brush.Fill(Line(at, next, 1), GoldHigh.WithAlpha(0.35f));
            brush.Glow(Disc(at, 1), 7, GoldHigh.WithAlpha(0.5f));
            // Drawn after the lines, to cover their ends. The loop paints only the star a line
            // starts from, so the seventh follows after it.
            brush.Fill(Disc(at, 2.2f), Color{1, 0.97f, 0.85f, 1});
            at = next;
        }
        brush.Fill(Disc(at, 2.2f), Color{1, 0.97f, 0.85f, 1});
    }
});

/// The mean of a square of pixels, each weighing as much as it covers.
Color MeanOf(const Picture& picture, const Vec2& corner, float side)
{
    constexpr int Samples = 4;
    Color sum{0, 0, 0, 0};
    for (int i = 0; i < Samples * Samples; i++) {
        const Vec2 at = corner + Vec2{float(i % Samples) + 0.5f, float(i / Samples) + 0.5f} * (side / Samples);
        const Color seen = picture
                               .At(std::clamp(int(at.X), 0, picture.Width - 1),
                                   picture.Height - 1 - std::clamp(int(at.Y), 0, picture.Height - 1))
                               .ToColor();
        // Colours are weighted by alpha, so that clear pixels don't tint the edge. Four opaque red
        // samples among twelve clear ones give red with an alpha of 0.25.
        sum = {sum.R + seen.R * seen.A, sum.G + seen.G * seen.A, sum.B + seen.B * seen.A, sum.A + seen.A};
    }
    return sum.A > 0 ? Color{sum.R / sum.A, sum.G / sum.A, sum.B / sum.A, sum.A / (Samples * Samples)} : sum;
}

// A likeness that Portraits took, before a coloured ground: "portrait red Sakin_Cicekci_001". A small one shows only the head.
const Look portrait("portrait", [](Brush& brush, std::string_view detail) {
    // Takes the colour off the front first, because the rest of detail is the file's name.
    const Color color = ColorNamed(FirstWord(detail));
    const std::string file = "likenesses/" + std::string(detail) + ".png";
    const Picture likeness = Picture::Decode(Zelk::Base::Files::Read(file), file);
    const float w = brush.Width, h = brush.Height, share = h < 100 ? 0.72f : 1;
    // Likeness pixels for one pixel of the picture: a likeness 1000 high gives 5 at a height of
    // 200, but 9 at 80, where only 0.72 of it is shown.
    const float step = float(likeness.Height) * share / h;
    // Centred across; a small one skips 0.056 of the likeness at the top. In a wide picture the
    // corner is negative, and MeanOf then repeats the border pixels.
    const Vec2 corner{(float(likeness.Width) - w * step) / 2, float(likeness.Height) * (1 - share) * 0.2f};
    brush.Each([&](const Vec2& p) {
        const Color ground = Mix(Mix(color, Deep, 0.45f), Black, (p - Vec2{w / 2, h * 0.4f}).Length() / std::min(w, h) * 0.95f);
        const Color seen = MeanOf(likeness, corner + p * step, step);
        return Mix(ground, seen.WithAlpha(1), seen.A);
    });
});

void Rose(Brush& brush, const Vec2& middle, float size)
{
    const Color petal{0.82f, 0.12f, 0.14f, 1};
    for (int ring = 0; ring < 5; ring++)
        for (int i = 0; i < 5; i++) {
            // Five petals 72 degrees apart, each ring turned by about half a step. Rings go from
            // the outside in, growing smaller, so the inner petals lie on top.
            const float angle = float(i) * 1.257f + float(ring) * 0.6f, reach = size * 0.58f * (1 - float(ring) / 5);
            brush.Fill(Disc(middle + Vec2{std::cos(angle), std::sin(angle)} * reach, size * 0.43f * (1 - float(ring) * 0.14f)),
                       Shade(petal, 0.55f + 0.11f * float((i + ring) % 5)));
        }
}

constexpr Color Leaf{0.24f, 0.5f, 0.2f, 1};

const Look rose("rose", [](Brush& brush, std::string_view) {
    const float s = std::min(brush.Width, brush.Height);
    for (const float side : {-1.0f, 1.0f})
        brush.Fill(Oval({s * (0.5f + 0.27f * side), s * 0.78f}, {s * 0.2f, s * 0.1f}), Shade(Leaf, 1 + side * 0.15f));
    Rose(brush, {s * 0.5f, s * 0.44f}, s * 0.36f);
});

// Roses at the left end of a ribbon. Windows cut the leaves and petals out of it by their colours.
const Look roses("roses", [](Brush& brush, std::string_view) {
    const float w = brush.Width, h = brush.Height;
    // All but the ribbon's length is measured by the height, so a longer ribbon leaves the roses
    // as they are; it ends 0.05 h before the right edge.
    brush.Fill(Box({h * 0.87f, h * 0.2f, w - h * 0.92f, h * 0.5f}, 4),
               Down(h * 0.2f, {0.95f, 0.72f, 0.78f, 0.8f}, h * 0.7f, {0.85f, 0.5f, 0.6f, 0.8f}));
    for (int i = 0; i < 9; i++) {
        const float angle = float(i) * 0.7f;
        const Vec2 at = Vec2{h * 0.44f, h * 0.48f} + Vec2{std::cos(angle), std::sin(angle)} * (h * 0.3f);
        brush.Fill(Oval(at, {h * 0.13f, h * 0.08f}), Shade(Leaf, 0.7f + 0.07f * float(i)));
    }
    for (const Vec2 at : {Vec2{0.3f, 0.34f}, {0.58f, 0.38f}, {0.42f, 0.64f}})
        Rose(brush, at * h, h * 0.2f);
});

}

}
