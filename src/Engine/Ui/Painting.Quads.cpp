/*
 * Turns one entry of a painting into vertices for the device. Draw has the graphic fill the shared
 * _quads, multiplies in the colour, adds an outline, picks the texture, moves the quads to their
 * place and cuts them at a hard clip; Pack then converts them. Recolor is the short way: when
 * nothing but the colour changed, it rewrites the tints where they lie. As _quads is shared, its
 * content has to be packed before the next Draw.
 */
#include "Engine/Ui/Painting.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Outline.h"
#include "Engine/Ui/PictureAtlas.h"

namespace Zelk::Engine::Ui {

namespace {

/// Four copies below the picture, moved out to the corners.
void AddOutline(Quads& quads, const Outline& outline)
{
    const size_t count = quads.Count();
    quads.Grow(count * 4);
    const std::span<Vertex> all = quads.Vertices();
    const size_t own = count * 4;
    // The picture goes last, which draws it on top, and the copies read it there, since the first
    // of them overwrites the place where it was. 2 quads become 10, with the picture at 8 and 9.
    std::copy_n(all.begin(), own, all.end() - ptrdiff_t(own));
    static constexpr Vec2 Ways[] = {{1, 1}, {1, -1}, {-1, 1}, {-1, -1}};
    for (size_t way = 0; way < 4; way++)
        for (size_t i = 0; i < own; i++) {
            Vertex v = all[own * 4 + i];
            const Vec2 moved = outline.Distance() * Ways[way];
            v.Position = v.Position + Vec3{moved.X, moved.Y, 0};
            v.Color = outline.Color().WithAlpha(outline.Color().A * v.Color.A);
            all[way * own + i] = v;
        }
}

/// Edges of upright rectangles lie between pixels, so that they are sharp; what is thinner than a pixel gets one.
void Snap(Vertex* v, const Surroundings& around)
{
    const float scale = around.PixelsPerUnit;
    const auto snap = [&](float Vec3::* axis, auto edge) {
        const float low = v[0].Position.*axis, high = v[2].Position.*axis;
        if (low == high)
            return;
        const float a = edge(low);
        float b = edge(high);
        // With 2 pixels per unit, edges that fall on the same one are set 0.5 apart, towards the
        // side where the high one was, so that a mirrored quad stays mirrored.
        if (std::fabs(a - b) * scale < 0.5f)
            b = a + (high > low ? 1 : -1) / scale;
        // Equality picks the edge, so each corner must lie exactly on one of the two, as IsUpright
        // has found.
        for (int i = 0; i < 4; i++)
            v[i].Position.*axis = v[i].Position.*axis == low ? a : b;
    };
    snap(&Vec3::X, [&](float x) { return around.Frame.X(x, scale); });
    snap(&Vec3::Y, [&](float y) { return around.Frame.Y(y, scale); });
}

bool IsUpright(const Vertex* v)
{
    const Vec3 &a = v[0].Position, &b = v[1].Position, &c = v[2].Position, &d = v[3].Position;
    return (a.X == b.X && b.Y == c.Y && c.X == d.X && d.Y == a.Y) || (a.Y == b.Y && b.X == c.X && c.Y == d.Y && d.X == a.X);
}

Vertex Between(const Vertex& a, const Vertex& b, float t)
{
    return {Lerp(a.Position, b.Position, t), Lerp(a.Color, b.Color, t), a.Uv + (b.Uv - a.Uv) * t, a.Uv2 + (b.Uv2 - a.Uv2) * t};
}

/// What is left of a quad within the clip: a polygon of up to eight corners, again in quads.
void Cut(const Vertex* quad, const Rect& clip, Quads& out)
{
    // Each of the four cuts adds at most one corner to a convex shape, so 8 is the most.
    Vertex corners[12], next[12];
    size_t count = 4;
    std::copy_n(quad, 4, corners);
    const auto cut = [&](auto inside) {    // positive inside
        size_t kept = 0;
        for (size_t i = 0; i < count; i++) {
            const Vertex &a = corners[i], &b = corners[(i + 1) % count];
            const float da = inside(a.Position), db = inside(b.Position);
            if (da >= 0)
                next[kept++] = a;
            // The signs differ, so the divisor is never 0: with da 3 and db -1, the new corner
            // lies at 3/4 of the way from a to b.
            if ((da >= 0) != (db >= 0))
                next[kept++] = Between(a, b, da / (da - db));
        }
        std::copy_n(next, kept, corners);
        count = kept;
    };
    cut([&](const Vec3& p) { return p.X - clip.X; });
    cut([&](const Vec3& p) { return clip.Right() - p.X; });
    cut([&](const Vec3& p) { return p.Y - clip.Y; });
    cut([&](const Vec3& p) { return clip.Top() - p.Y; });
    // A fan around the first corner: 8 corners make three quads, 5 make two, the second with its
    // last corner doubled. With none left, nothing is added.
    for (size_t i = 1; i + 1 < count; i += 2)
        out.Add(corners[0], corners[i], corners[i + 1], corners[i + 2 < count ? i + 2 : i + 1]);
}

void Place(std::span<Vertex> vertices, const Surroundings& around, float mark)
{
    const Affine& place = around.Place;
    const bool snaps = place.KeepsAxes();
    const Vec2 moved = around.Frame.Shown.Center() - around.Frame.Lies.Center();    // texts go with their box
    for (size_t i = 0; i < vertices.size(); i += 4) {
        Vertex* quad = &vertices[i];
        for (int k = 0; k < 4; k++) {
            Vec3& p = quad[k].Position;
            p = {place.Right.X * p.X + place.Up.X * p.Y + place.Move.X, place.Right.Y * p.X + place.Up.Y * p.Y + place.Move.Y, 0};
        }
        // Uv2.X above 0 marks texts. Their quads all move by the same distance, as snapping each
        // would change the spacing of the letters.
        if (quad[0].Uv2.X > 0) {
            for (int k = 0; k < 4; k++)
                quad[k].Position = quad[k].Position + Vec3{moved.X, moved.Y, 0};
            continue;
        }
        if (quad[0].Uv2.X == 0)
            for (int k = 0; k < 4; k++)
                quad[k].Uv2.X = mark;
        if (snaps && IsUpright(quad))
            Snap(quad, around);
    }
}

bool Within(const Vertex* v, const Rect& clip)
{
    bool all = true;
    for (int i = 0; i < 4; i++)
        all &= v[i].Position.X >= clip.X && v[i].Position.X <= clip.Right() && v[i].Position.Y >= clip.Y
               && v[i].Position.Y <= clip.Top();
    return all;
}

void CutAt(const Rect& clip, Quads& quads)
{
    const std::span<Vertex> vertices = quads.Vertices();
    size_t inside = 0;
    while (inside < vertices.size() && Within(&vertices[inside], clip))
        inside += 4;
    if (inside == vertices.size())
        return;
    static Quads kept;
    kept.Clear();
    for (size_t i = 0; i < vertices.size(); i += 4)
        if (Within(&vertices[i], clip))
            std::copy_n(&vertices[i], 4, kept.Grow(1));
        else
            Cut(&vertices[i], clip, kept);
    // Everything changes hands, Texture and OwnColor too, so Draw must read those before it cuts.
    std::swap(quads, kept);
}

}

/// Counting references costs more than looking.
template <typename T>
static void Assign(std::shared_ptr<T>& to, const std::shared_ptr<T>& from)
{
    if (to != from)
        to = from;
}

Engine::Color Painting::ColorOf(const Entry& entry)
{
    const Graphic& graphic = *entry.Of;
    Engine::Color color = graphic._color * graphic._tint;
    color.A = std::min(color.A * graphic._renderAlpha * entry.Around.Alpha, 1.0f);
    return color;
}

/// Most colours change on their own, frame after frame, while something fades or glows.
bool Painting::Recolor(Piece& piece, Entry& entry)
{
    // OneColor is false also for an entry that Draw left empty at alpha 0, so one that fades in
    // again is drawn in full.
    if (!entry.Of->_onlyColor || !entry.OneColor)
        return false;
    const Engine::Color color = ColorOf(entry);
    if (color.A <= 0)
        return false;
    entry.Of->_changed = entry.Of->_onlyColor = false;
    const CanvasVertex::Tint look(color, {});
    // Only the colour is replaced; the rest of Look, made from Uv2, stays.
    for (CanvasVertex& v : RoomOf(piece, entry))
        std::copy(std::begin(look.Color), std::end(look.Color), v.Look.Color);
    return true;
}

void Painting::Draw(Entry& entry)
{
    Graphic& graphic = *entry.Of;
    const Surroundings& around = entry.Around;
    graphic._changed = graphic._onlyColor = false;
    entry.OneColor = false;
    _quads.Clear();
    Assign(entry.Material, graphic._material);
    Engine::Color color = ColorOf(entry);
    if (color.A <= 0 && !entry.Material)
        return;

    try {
        graphic.Draw(_quads);
    } catch (...) {
        Base::Guard::Caught("Graphic.Draw");
        _quads.Clear();
    }
    const Outline* const outline = graphic.Box()._outline;
    const std::span<const Vertex> drawn = _quads.Vertices();
    // Recolor may later give all corners one colour only if the graphic left them at the default
    // and no outline adds another.
    entry.OneColor = !_quads.OwnColor && !outline
                     && std::all_of(drawn.begin(), drawn.end(), [](const Vertex& v) { return v.Color == Engine::Color(); });
    if (_quads.OwnColor)
        color = {graphic._tint.R, graphic._tint.G, graphic._tint.B, color.A};
    if (color != Engine::Color())
        for (Vertex& v : _quads.Vertices())
            v.Color = v.Color * color;
    // After the colour, since the copies take over the alpha of the finished corners.
    if (outline)
        AddOutline(_quads, *outline);
    Assign(entry.Source, _quads.Texture);
    const bool usualShader = !entry.Material || entry.Material->Shader() == CanvasDrawing::DefaultMaterial()->Shader();
    Assign(entry.Texture, entry.Source && usualShader ? UseAtlas(entry.Source) : entry.Source);
    // Without texture the quads are marked as plain colour, which lets Join put them into a range
    // with a picture.
    Place(_quads.Vertices(), around, entry.Texture || !usualShader ? 0 : Quads::PlainColor);
    // The clip is measured in the space that Place has moved the quads to, so cutting comes last.
    if (around.Clip.Width < Surroundings::Far && around.Softness == Vec2())    // soft edges are cut by the shader
        CutAt(around.Clip, _quads);
}

/// The texture to draw with: the atlas, unless the quads reach beyond their picture.
const std::shared_ptr<Engine::Texture>& Painting::UseAtlas(const std::shared_ptr<Engine::Texture>& picture)
{
    const PictureAtlas::Place& place = PictureAtlas::Find(picture);
    if (!place.Page)
        return picture;
    const std::span<Vertex> vertices = _quads.Vertices();
    // A picture that repeats would run into its neighbours on the page.
    const auto outside = [](const Vertex& v) { return v.Uv2.X == 0 && (v.Uv.X < 0 || v.Uv.X > 1 || v.Uv.Y < 0 || v.Uv.Y > 1); };
    if (std::any_of(vertices.begin(), vertices.end(), outside))
        return picture;
    // With a place at X 0.5 and Width 0.25, Uv.X 0.5 becomes 0.5 + 0.5 * 0.25 = 0.625.
    for (Vertex& v : vertices)
        if (v.Uv2.X == 0)
            v.Uv = {place.Uv.X + v.Uv.X * place.Uv.Width, place.Uv.Y + v.Uv.Y * place.Uv.Height};
    return place.Page;
}

void Painting::Pack(std::span<const Vertex> quads, CanvasVertex* into)
{
    for (size_t i = 0; i < quads.size(); i += 4) {
        // One Tint serves the whole quad as long as the colours are equal, and with it the Uv2 of
        // the first corner, so the four must share it.
        const CanvasVertex::Tint look(quads[i].Color, quads[i].Uv2);
        for (size_t k = i; k < i + 4; k++) {
            const Vertex& v = quads[k];
            into[k] = {{v.Position.X, v.Position.Y}, v.Uv, v.Color == quads[i].Color ? look : CanvasVertex::Tint(v.Color, v.Uv2)};
        }
    }
}

}
