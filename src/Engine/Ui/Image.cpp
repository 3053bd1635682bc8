/*
 * Turns an image's settings and its sprite into quads and triangles. Draw picks the sprite that
 * shows and pairs the area in the box with the area in the texture; both are cut by the same
 * shares, so the picture stays in register. Filled images are dealt with first and need no sprite,
 * then those that take a single quad. What is left is split into three rows of three cells,
 * stretched or tiled.
 */
#include "Engine/Ui/Image.h"

#include "Base/Numbers.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Quads.h"

namespace Zelk::Engine::Ui {

namespace {

// Holds for one call of AddTiles, so for one cell of an image. Beyond it a single stretched quad
// is drawn, which bounds the work for a tiny tile on a wide area.
constexpr size_t MostTiles = 10'000;

/// The largest rectangle of these proportions within `area`, centred.
Rect Within(const Rect& area, const Vec2& proportions)
{
    if (proportions.X <= 0 || proportions.Y <= 0)
        return area;
    // The smaller scale lets both sides fit: 50 x 50 in an area of 200 x 100 gives min(4, 2) = 2,
    // so 100 x 100 with 50 units free on either side.
    const float scale = std::min(area.Width / proportions.X, area.Height / proportions.Y);
    const Vec2 size = proportions * scale, middle = area.Center();
    return {middle.X - size.X / 2, middle.Y - size.Y / 2, size.X, size.Y};
}

/// Both rectangles cut to the same share of themselves.
struct Part {
    Rect Area, Uv;
};
Part Cut(const Part& whole, float left, float bottom, float right, float top)
{
    const auto cut = [&](const Rect& r) {
        return Rect{r.X + r.Width * left, r.Y + r.Height * bottom, r.Width * (right - left), r.Height * (top - bottom)};
    };
    return {cut(whole.Area), cut(whole.Uv)};
}

/// The places of three parts along one side: border, middle, border. Borders shrink when they find no room.
struct Thirds {
    float At[4];
    Thirds(float from, float length, float first, float last)
    {
        // Borders of 8 and 12 on a length of 10 get a share of 0.5 and become 4 and 6, which
        // leaves nothing for the middle. A negative length counts as no room.
        const float both = first + last, share = both > length && both > 0 ? std::max(length, 0.0f) / both : 1;
        At[0] = from, At[1] = from + first * share, At[2] = from + length - last * share, At[3] = from + length;
    }
};

/// `texel` keeps half a pixel away from what lies beside the tile in its texture.
void AddTiles(Quads& quads, const Rect& area, const Rect& uv, const Vec2& tile, const Vec2& texel)
{
    // A tile without size, as when the borders take up the whole sprite, would keep the loops
    // below from ending.
    if (tile.X <= 0 || tile.Y <= 0 || area.Width <= 0 || area.Height <= 0
        || std::ceil(area.Width / tile.X) * std::ceil(area.Height / tile.Y) > float(MostTiles)) {
        quads.Add(area, uv);
        return;
    }
    const Vec2 inset = texel * 0.5f;
    for (float y = 0; y < area.Height - 0.001f; y += tile.Y)
        for (float x = 0; x < area.Width - 0.001f; x += tile.X) {
            // The last tile is cut, not squeezed: on a width of 25 with tiles of 10 the third is 5
            // wide and takes half of the texture's width.
            const float width = std::min(tile.X, area.Width - x), height = std::min(tile.Y, area.Height - y);
            quads.Add(
                {area.X + x, area.Y + y, width, height},
                {uv.X + inset.X, uv.Y + inset.Y, (uv.Width - texel.X) * width / tile.X, (uv.Height - texel.Y) * height / tile.Y});
        }
}

/// The part of a picture that a hand has passed over, in triangles around the centre.
void AddSweep(Quads& quads, const Part& whole, const Image::Filling& fill)
{
    static constexpr float Start[] = {180, 270, 0, 90};    // degrees from +x, of each side: left, bottom, right, top
    const Vec2 half = whole.Area.Size() * 0.5f, middle = whole.Area.Center();
    const auto vertex = [&](const Vec2& at) {    // `at` from the centre, in halves
        return Vertex{{middle.X + at.X * half.X, middle.Y + at.Y * half.Y, 0},
                      {},
                      {whole.Uv.X + whole.Uv.Width * (at.X + 1) / 2, whole.Uv.Y + whole.Uv.Height * (at.Y + 1) / 2},
                      {}};
    };
    // Carries a direction from the centre out to a square from -1 to 1 by making its longer
    // coordinate 1: 30 degrees, about (0.87, 0.5), becomes (1, 0.58). The square is then stretched
    // to the picture's area.
    const auto onEdge = [](float degrees) {
        const float angle = degrees * float(M_PI) / 180, c = std::cos(angle), s = std::sin(angle);
        const float longest = std::max(std::fabs(c), std::fabs(s));
        return Vec2{c / longest, s / longest};
    };
    const float turn = fill.Clockwise ? -1.0f : 1.0f, end = fill.Amount * 360;
    float from = 0;
    while (from < end - 0.001f) {
        // One triangle can't reach past a corner without cutting it off, so the sweep stops at
        // each. As it starts in the middle of a side, the corners lie 45, 135, 225 and 315 degrees
        // on. Half a turn gives 0 to 45, 45 to 135 and 135 to 180.
        const float corner = from < 45 ? 45 : from < 135 ? 135 : from < 225 ? 225 : from < 315 ? 315 : 360;
        const float to = std::min(corner, end);
        quads.AddTriangle(vertex({}), vertex(onEdge(Start[int(fill.From)] + from * turn)),
                          vertex(onEdge(Start[int(fill.From)] + to * turn)));
        from = to;
    }

    // The moving edge fades out over about a unit; the others lie along the picture's.
    const float blur = 60 / std::max(std::min(half.X, half.Y), 1.0f);
    // One unit at a distance of r spans about 57 / r degrees, so half sides of 30 give a blur of
    // 2. It is left out where it would run over the start of the sweep.
    if (end > 0 && end + blur < 360) {
        Vertex beyond = vertex(onEdge(Start[int(fill.From)] + (end + blur) * turn));
        beyond.Color.A = 0;
        quads.AddTriangle(vertex({}), vertex(onEdge(Start[int(fill.From)] + end * turn)), beyond);
    }
}

}

void Image::SetSprite(std::shared_ptr<Engine::Sprite> sprite) { Change(_sprite, sprite); }
void Image::SetOverrideSprite(std::shared_ptr<Engine::Sprite> sprite) { Change(_override, sprite); }
void Image::SetKind(ImageKind kind) { Change(_kind, kind); }
void Image::SetKeepsAspect(bool keep) { Change(_keepsAspect, keep); }
void Image::SetFillsCenter(bool fill) { Change(_fillsCenter, fill); }
void Image::SetPixelsPerUnit(float multiplier) { Change(_pixelsPerUnit, multiplier); }

void Image::SetFill(const Filling& filling)
{
    SetKind(ImageKind::Filled);
    Filling valid = filling;
    valid.Amount = Base::Clamp01(filling.Amount);
    Change(_filling, valid);
}

// Leaves the kind alone, unlike SetFill; Draw looks at the amount in filled images only.
void Image::SetFillAmount(float amount) { Change(_filling.Amount, Base::Clamp01(amount)); }

void Image::UseNativeSize()
{
    if (const auto& sprite = ShownSprite())
        Box().SetSize(sprite->Size() * (100 / std::max(sprite->PixelsPerUnit, 0.001f)));
}

void Image::Draw(Quads& quads)
{
    const Engine::Sprite* sprite = ShownSprite().get();
    Part whole{Box().Area(), {0, 0, 1, 1}};
    if (sprite) {
        quads.Texture = sprite->Texture;
        whole.Uv = sprite->Uv();
    }
    const bool bordered = sprite && sprite->Sliced();
    // Sliced images with a border and tiled ones fill the box instead, since they don't stretch
    // the sprite as a whole.
    if (_keepsAspect && sprite
        && (_kind == ImageKind::Simple || _kind == ImageKind::Filled || (_kind == ImageKind::Sliced && !bordered)))
        whole.Area = Within(whole.Area, sprite->Size());

    if (_kind == ImageKind::Filled) {
        if (_filling.Radial) {
            AddSweep(quads, whole, _filling);
            return;
        }
        const float amount = _filling.Amount;
        switch (_filling.From) {
        case Side::Left: whole = Cut(whole, 0, 0, amount, 1); break;
        case Side::Right: whole = Cut(whole, 1 - amount, 0, 1, 1); break;
        case Side::Bottom: whole = Cut(whole, 0, 0, 1, amount); break;
        case Side::Top: whole = Cut(whole, 0, 1 - amount, 1, 1); break;
        }
        if (amount > 0)
            quads.Add(whole.Area, whole.Uv);
        return;
    }
    // What follows reads the sprite, so an image without one has to leave here. A tiled one
    // without a border goes on: its outer cells have no size and the middle takes everything.
    if (!sprite || _kind == ImageKind::Simple || (_kind == ImageKind::Sliced && !bordered)) {
        quads.Add(whole.Area, whole.Uv);
        return;
    }

    // A sprite of 100 with a multiplier of 2 gives 0.5, so a border of 12 pixels is 6 units wide.
    const float unit = 100 / std::max(sprite->PixelsPerUnit * _pixelsPerUnit, 0.001f);    // units a pixel
    const Engine::Sprite::Edges& border = sprite->Border;
    const Vec2 size = sprite->Size();
    const Thirds x(whole.Area.X, whole.Area.Width, border.Left * unit, border.Right * unit);
    const Thirds y(whole.Area.Y, whole.Area.Height, border.Bottom * unit, border.Top * unit);
    // The texture's borders don't shrink along with those of the area, so a border short of room
    // is shown whole but smaller.
    const Thirds u(whole.Uv.X, whole.Uv.Width, whole.Uv.Width * border.Left / size.X, whole.Uv.Width * border.Right / size.X);
    const Thirds v(whole.Uv.Y, whole.Uv.Height, whole.Uv.Height * border.Bottom / size.Y, whole.Uv.Height * border.Top / size.Y);
    const Vec2 tile{(size.X - border.Left - border.Right) * unit, (size.Y - border.Bottom - border.Top) * unit};
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++) {
            const Rect area{x.At[column], y.At[row], x.At[column + 1] - x.At[column], y.At[row + 1] - y.At[row]};
            const Rect part{u.At[column], v.At[row], u.At[column + 1] - u.At[column], v.At[row + 1] - v.At[row]};
            if (area.Width <= 0 || area.Height <= 0 || (row == 1 && column == 1 && !_fillsCenter))
                continue;
            // Corners are drawn once. An edge repeats along its length only: across it the tile is
            // as large as the cell and the inset is 0.
            if (_kind == ImageKind::Tiled && (row == 1 || column == 1))
                AddTiles(quads, area, part, {column == 1 ? tile.X : area.Width, row == 1 ? tile.Y : area.Height},
                         {column == 1 ? whole.Uv.Width / size.X : 0, row == 1 ? whole.Uv.Height / size.Y : 0});
            else
                quads.Add(area, part);
        }
}

}
