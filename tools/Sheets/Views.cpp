/*
 * Paints a small picture of a village square as seen by one of three cameras, chosen by the look's
 * detail text. The lambda at the end picks a View, a table of proportions, and hands it to a
 * Painter, which turns those shares into pixels of the brush. What is painted later covers what
 * came before, so the land comes first and the hero last. Painter's shapes are cut to the area
 * inside the frame, while the frame and the rim go straight to the brush.
 */
#include "Look.h"

#include <algorithm>
#include <cmath>

// The village's square from the three cameras that a player can choose: "view 3D", "view on 2D" with a rim around it.
namespace Sheets {

namespace {

constexpr Color Grass{0.4f, 0.55f, 0.27f, 1}, Stone{0.69f, 0.64f, 0.55f, 1}, Plaster{0.9f, 0.84f, 0.71f, 1},
    Tiles{0.27f, 0.4f, 0.5f, 1}, Robe{0.2f, 0.3f, 0.56f, 1}, Skin{0.93f, 0.76f, 0.62f, 1}, Hair{0.15f, 0.1f, 0.09f, 1},
    Blossom{0.93f, 0.62f, 0.71f, 1}, Bark{0.34f, 0.22f, 0.17f, 1};

/// How things are seen, and where they stand.
struct View {
    float Horizon, Squeeze;       // of the height; how flat circles on the ground look
    float PathFar, PathNear;      // half of its width, at the horizon and in front
    Vec2 Hero;                    // where he stands, in shares
    float HeroSize, ThingSize;    // heights, in shares of the picture's
    float FarRow, NearRow;        // where houses and trees stand
    bool IsAbove;
};
// Above's horizon of -1 lies a whole height over the picture, so the ground fills it; equal path
// widths keep the path's edges parallel.
constexpr View Free{0.4f, 0.16f, 0.03f, 0.42f, {0.42f, 0.95f}, 0.56f, 0.34f, 0.56f, 0.74f, false},
    Tilted{0.1f, 0.42f, 0.12f, 0.28f, {0.42f, 0.74f}, 0.3f, 0.25f, 0.34f, 0.72f, false},
    Above{-1, 0.8f, 0.17f, 0.17f, {0.42f, 0.58f}, 0.2f, 0.24f, 0.3f, 0.82f, true};

/// Draws within the frame alone.
class Painter {
public:
    // _all is initialised before _w and _h, hence it reads the brush's own sizes. A width of 200
    // leaves 194 pixels, 3 off each side.
    Painter(Brush& brush, const View& view)
        : _brush(brush), _view(view), _all(Box({3, 3, brush.Width - 6, brush.Height - 6})), _w(brush.Width), _h(brush.Height)
    {}

    void Land()
    {
        const float horizon = _view.Horizon * _h, middle = _view.Hero.X * _w;
        // The lower end is held at 1 or more, or the negative horizon from above would put the
        // gradient's end before its start.
        Fill(_all, Down(0, {0.36f, 0.6f, 0.86f, 1}, std::max(horizon, 1.0f), {0.87f, 0.93f, 0.94f, 1}));
        for (const float depth : {1.0f, 0.55f})    // two chains of mountains
            Fill(_all, [=, this](const Vec2& p) {
                // The nearer chain is lower, with narrower peaks: at a height of 200 and noise of
                // 1, the far one rises 52 pixels over the horizon, the near one 28.6.
                const float ridge = horizon - _h * 0.26f * depth * Noise({p.X / _h * 2.4f / depth, depth * 9}, 12);
                const Color far = Mix({0.4f, 0.54f, 0.5f, 1}, {0.66f, 0.76f, 0.84f, 1}, depth);
                return far.WithAlpha(std::clamp(p.Y - ridge + 0.5f, 0.0f, 1.0f));
            });
        Fill(Box({0, std::max(horizon, 0.0f), _w, _h}), [=, this](const Vec2& p) {
            // Grows from the horizon to 1 at the bottom edge, and is held at 0.06 or more. With
            // the horizon at 80 of 200, y = 140 gives 0.5.
            const float near = _view.IsAbove ? 1 : std::max((p.Y - horizon) / (_h - horizon), 0.06f);
            constexpr float farthest = 0.3f;    // whose grain can still be seen: beyond, it stays as fine
            const float grain = 8 * std::max(near, farthest);
            const bool isFlat = _view.IsAbove || near < farthest;
            // Depth goes with 1 / near, so equal steps on the ground crowd together towards the
            // horizon: at a height of 200, near of 1, 0.5 and 0.3 gives -10, -20 and about -33.
            const Vec2 ground{(p.X - middle) / grain, isFlat ? p.Y / grain : -_h * 0.4f / grain};
            const float tufts = Noise(ground, 4);
            // Pixels beyond the path's edge, negative on the path itself; the tufts fray that
            // edge, less so far away.
            const float away = std::fabs(p.X - middle) - _w * (_view.PathFar + (_view.PathNear - _view.PathFar) * near)
                               + (tufts - 0.5f) * 10 * near;
            const Color meadow = Shade(Grass, 0.72f + 0.5f * tufts + 0.12f * (1 - near));
            return Mix(Shade(Stone, 0.8f + 0.36f * Noise(ground * 1.8f, 7, 2)), meadow, Smooth(-1.5f, 1.5f, away));
        });
    }

    void House(float x, float row)
    {
        const Vec2 foot{x * _w, row * _h};
        const float half = _view.ThingSize * _h * 0.5f;
        // The inner lambda copies what it uses, as it is called after tiled has returned. Stripes
        // repeat every 4 pixels; without fabs, an offset of -6 would give -2 and count as dark,
        // like all others to the left.
        const auto tiled = [=](const Color& color) {
            return [=](const Vec2& p) { return Shade(color, std::fmod(std::fabs(p.X - foot.X), 4.0f) < 1.3f ? 0.72f : 1.05f); };
        };
        Shadow(foot + Vec2{half * 0.25f, _view.IsAbove ? -half * 0.4f : 0}, half * 1.2f);
        if (_view.IsAbove) {
            const Rect roof{foot.X - half, foot.Y - half * 1.3f, half * 2, half * 1.5f};
            const float ridge = roof.Y + roof.Height / 2;
            Fill(Box(roof, 2), tiled(Shade(Tiles, 0.8f)));
            Fill(Box({roof.X, roof.Y, roof.Width, roof.Height / 2}, 2), tiled(Shade(Tiles, 1.25f)));
            return Fill(Box({roof.X + half * 0.1f, ridge - 1.5f, roof.Width - half * 0.2f, 3}, 1), Shade(Tiles, 1.9f));
        }
        const float wall = half * 0.75f;
        Fill(Box({foot.X - half * 0.84f, foot.Y - half * 0.12f, half * 1.68f, half * 0.14f}), Shade(Stone, 0.8f));
        Fill(Box({foot.X - half * 0.74f, foot.Y - wall, half * 1.48f, wall * 0.88f}),
             Across(foot.X - half, Plaster, foot.X + half, Shade(Plaster, 0.72f)));
        Fill(Box({foot.X - half * 0.16f, foot.Y - wall * 0.68f, half * 0.32f, wall * 0.58f}), Shade(Bark, 0.8f));
        for (const float post : {-0.74f, -0.3f, 0.24f, 0.68f})
            Fill(Box({foot.X + post * half, foot.Y - wall, half * 0.07f, wall * 0.9f}), Cinnabar);
        // The eaves overlap the tops of the walls, and the upper roof starts 0.58 half above the
        // foot of a lower one 0.62 high, so no gap shows.
        Roof(foot - Vec2{0, wall * 0.94f}, half * 1.15f, half * 0.62f, tiled(Tiles));
        Roof(foot - Vec2{0, wall * 0.94f + half * 0.58f}, half * 0.6f, half * 0.42f, tiled(Shade(Tiles, 1.15f)));
    }

    void Tree(float x, float row, uint32_t seed)
    {
        const Vec2 foot{x * _w, row * _h};
        const float size = _view.ThingSize * _h * 0.62f;
        const Vec2 crown = foot - Vec2{0, _view.IsAbove ? size * 0.2f : size * 1.15f};
        Shadow(foot + Vec2{size * 0.2f, 0}, size * 0.6f);
        if (!_view.IsAbove)
            Fill(Polygon({foot + Vec2{-size * 0.09f, 0}, crown + Vec2{-size * 0.04f, 0}, crown + Vec2{size * 0.05f, 0},
                          foot + Vec2{size * 0.1f, 0}}),
                 Bark);
        for (int layer = 0; layer < 3; layer++)    // from the shaded ones below to those in the sun
            for (int cloud = 0; cloud < 6; cloud++) {
                // Six steps of 1.05 radians make about a full circle, and each layer is turned by
                // one more radian. The rings narrow from 0.42 to 0.3 and 0.18 of the size.
                const float turn = float(cloud) * 1.05f + float(layer), out = size * (0.42f - 0.12f * float(layer));
                const Vec2 at = crown + Vec2{std::cos(turn) * out, std::sin(turn) * out * 0.62f - float(layer) * size * 0.1f};
                // The seed changes only the discs' radii; their places about the crown are the
                // same in each tree.
                const float leaves = size * (0.24f + 0.08f * Noise({float(cloud) * 3, float(layer) * 5}, seed));
                Fill(Disc(at, leaves), Shade(Blossom, 0.74f + 0.17f * float(layer)));
            }
    }

    void Hero()
    {
        const Vec2 foot{_view.Hero.X * _w, _view.Hero.Y * _h};
        const float size = _view.HeroSize * _h;
        Shadow(foot, size * (_view.IsAbove ? 0.42f : 0.28f));
        if (_view.IsAbove) {
            Fill(Oval(foot - Vec2{0, size * 0.12f}, {size * 0.46f, size * 0.27f}), Robe);
            Fill(Oval(foot - Vec2{0, size * 0.1f}, {size * 0.28f, size * 0.2f}), Shade(Robe, 1.3f));
            Fill(Disc(foot - Vec2{0, size * 0.16f}, size * 0.2f), Hair);
            return Fill(Disc(foot - Vec2{size * 0.02f, size * 0.2f}, size * 0.08f), Shade(Hair, 2));
        }
        // Takes shares of the hero's height, with up counted from the feet: at a size of 100,
        // at(0, 0.95f) is 95 pixels over the foot.
        const auto at = [&](float x, float up) { return foot + Vec2{x * size, -up * size}; };
        const Paint cloth = Across(foot.X - size * 0.24f, Shade(Robe, 1.35f), foot.X + size * 0.26f, Shade(Robe, 0.6f));
        for (const float side : {-1.0f, 1.0f}) {
            Fill(Line(at(side * 0.07f, 0.02f), at(side * 0.06f, 0.25f), size * 0.08f), Hair);
            Fill(Polygon({at(side * 0.1f, 0.7f), at(side * 0.17f, 0.66f), at(side * 0.27f, 0.38f), at(side * 0.15f, 0.36f)}),
                 cloth);
            Fill(Disc(at(side * 0.21f, 0.35f), size * 0.035f), Skin);
        }
        Fill(Polygon({at(-0.22f, 0.1f), at(-0.1f, 0.46f), at(-0.14f, 0.71f), at(0.14f, 0.71f), at(0.1f, 0.46f), at(0.22f, 0.1f)}),
             cloth);
        Fill(Box({foot.X - size * 0.115f, foot.Y - size * 0.48f, size * 0.23f, size * 0.06f}), Cinnabar);
        Fill(Polygon({at(0.01f, 0.44f), at(0.07f, 0.44f), at(0.1f, 0.2f), at(0.04f, 0.2f)}), Shade(Cinnabar, 1.2f));
        Fill(Box({foot.X - size * 0.035f, foot.Y - size * 0.76f, size * 0.07f, size * 0.07f}), Skin);
        Fill(Disc(at(0, 0.83f), size * 0.105f), Hair);
        // Reaches up to 0.995 of the size, so HeroSize is the height of the whole figure.
        Fill(Disc(at(0, 0.95f), size * 0.045f), Hair);
        Fill(Box({foot.X - size * 0.04f, foot.Y - size * 0.925f, size * 0.08f, size * 0.02f}), Cinnabar);
    }

private:
    // Cuts the shape to _all, so the drawing methods can run past the edges and still leave the
    // frame intact.
    void Fill(const Shape& shape, const Paint& paint) { _brush.Fill(Common(shape, _all), paint); }
    void Fill(const Shape& shape, const Color& color) { _brush.Fill(Common(shape, _all), color); }
    void Shadow(const Vec2& at, float wide) { Fill(Oval(at, {wide, wide * _view.Squeeze}), Black.WithAlpha(0.3f)); }

    /// With raised eaves.
    void Roof(const Vec2& foot, float half, float height, const Paint& tiles)
    {
        Fill(
            Polygon({foot + Vec2{-half, -height * 0.3f}, foot + Vec2{-half * 0.7f, 0}, foot + Vec2{half * 0.7f, 0},
                     foot + Vec2{half, -height * 0.3f}, foot + Vec2{half * 0.45f, -height}, foot + Vec2{-half * 0.45f, -height}}),
            tiles);
        Fill(Box({foot.X - half * 0.48f, foot.Y - height - 1, half * 0.96f, 2.5f}, 1), Shade(Tiles, 1.8f));
    }

    Brush& _brush;
    const View& _view;
    const Shape _all;
    const float _w, _h;
};

const Look cameraView("view", [](Brush& brush, std::string_view detail) {
    const bool isChosen = detail.starts_with("on ");
    if (isChosen)
        detail.remove_prefix(3);
    // Compared once the prefix is gone: "on 2D" has become "2D" and gets Above. Any other text,
    // even an empty one, falls to Tilted.
    const View& view = detail == "3D" ? Free : detail == "2D" ? Above : Tilted;
    Frame(brush, brush.All(), 3, [](const Vec2&) { return Deep; });
    Painter painter(brush, view);
    painter.Land();
    // Nothing sorts by depth, so the far row has to be drawn before the near one and the hero.
    painter.Tree(0.24f, view.FarRow - 0.03f, 2);
    painter.House(0.08f, view.FarRow);
    painter.House(0.78f, view.FarRow + 0.02f);
    painter.Tree(0.95f, view.NearRow, 5);
    painter.Tree(0.06f, view.NearRow + 0.04f, 3);
    painter.Hero();
    // Goes past Painter, whose clipping would cut off the part of the rim in the outer 3 pixels.
    if (isChosen)
        brush.Fill(Rim(Box({1, 1, brush.Width - 2, brush.Height - 2}, 3), 4), GoldHigh);
});

}

}
