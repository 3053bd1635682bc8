/*
 * Turns the outline of a shape into a grid of bytes that tell how far each pixel's centre lies
 * from the outline, and on which side. The grid is laid out first, and the pixels within are found
 * while the contours are still whole. Then the edges that overlapping contours leave inside are
 * dropped, and only the rest are measured. Side and distance are joined into one byte per pixel at
 * the end.
 */
#include "Engine/Ui/Text/DistanceField.h"

#include <cmath>

namespace Zelk::Engine::Ui {

namespace {

using Edge = DistanceField::Edge;

float Cross(const Vec2& a, const Vec2& b) { return a.X * b.Y - a.Y * b.X; }

/// How often the outline winds around a point.
int Winding(const std::vector<Edge>& edges, const Vec2& p)
{
    int winding = 0;
    for (const Edge& e : edges) {
        // Counts the edges that a ray from the point to the right would meet, +1 for those going
        // up and -1 for those going down. An edge holds its lower end but not its upper one, so a
        // corner passed by two edges counts once and level edges not at all.
        if ((e.From.Y <= p.Y) == (e.To.Y <= p.Y))
            continue;
        const bool up = e.From.Y <= p.Y;
        if ((Cross(e.To - e.From, p - e.From) > 0) == up)
            winding += up ? 1 : -1;
    }
    return winding;
}

/// Where `a` is crossed by `b`, as a share of `a`; negative when it isn't.
float Crossing(const Edge& a, const Edge& b)
{
    const Vec2 da = a.To - a.From, db = b.To - b.From, between = b.From - a.From;
    const float det = Cross(da, db);
    if (std::fabs(det) < 1e-6f)
        return -1;
    const float t = Cross(between, db) / det, u = Cross(between, da) / det;
    // The ends of `a` don't count, or its neighbours would cut it at each corner. Those of `b` do,
    // with a little to spare, so that a crossing right at a corner isn't lost.
    return t > 1e-4f && t < 1 - 1e-4f && u > -1e-4f && u < 1 + 1e-4f ? t : -1;
}

/// Strokes that overlap, as in many Chinese fonts, leave edges inside the shape. They would show as thin cuts.
void DropInnerEdges(std::vector<Edge>& edges)
{
    std::vector<Edge> pieces;
    bool crossed = false;
    for (const Edge& e : edges) {
        const float left = std::min(e.From.X, e.To.X), right = std::max(e.From.X, e.To.X);
        const float low = std::min(e.From.Y, e.To.Y), high = std::max(e.From.Y, e.To.Y);
        std::vector<float> cuts;
        for (const Edge& o : edges) {
            if (std::max(o.From.X, o.To.X) < left || std::min(o.From.X, o.To.X) > right || std::max(o.From.Y, o.To.Y) < low
                || std::min(o.From.Y, o.To.Y) > high || &o == &e)
                continue;
            const float at = Crossing(e, o);
            if (at > 0)
                cuts.push_back(at);
        }
        std::sort(cuts.begin(), cuts.end());
        Vec2 from = e.From;
        for (const float cut : cuts) {
            const Vec2 at = e.From + (e.To - e.From) * cut;
            pieces.push_back({from, at});
            from = at;
        }
        pieces.push_back({from, e.To});
        crossed |= !cuts.empty();
    }
    if (!crossed)
        return;

    std::vector<Edge> outer;
    for (const Edge& piece : pieces) {
        const Vec2 along = piece.To - piece.From;
        const float length = along.Length();
        if (length < 1e-4f)
            continue;
        const Vec2 middle = (piece.From + piece.To) * 0.5f, aside = Vec2{-along.Y, along.X} * (0.01f / length);
        // A piece is border only when one side of it is inside and the other isn't. Of two squares
        // turning the same way, from 0 to 10 and from 5 to 15 across, the side at 5 has the
        // windings 1 and 2 beside it where they overlap, and goes. `edges` must stay whole until
        // the last piece is tried.
        if ((Winding(edges, middle + aside) != 0) != (Winding(edges, middle - aside) != 0))
            outer.push_back(piece);
    }
    edges = std::move(outer);
}

/// Marks the pixels whose centres lie inside.
std::vector<bool> Insides(const DistanceField& field, const std::vector<Edge>& edges)
{
    std::vector<int8_t> steps(size_t(field.Width + 1)
                              * size_t(field.Height));    // how the winding changes at each pixel of a row
    for (const Edge& e : edges) {
        const bool up = e.From.Y < e.To.Y;
        const Vec2 low = up ? e.From : e.To, high = up ? e.To : e.From;
        // Takes the rows whose centres lie from the lower end up to, but not at, the upper one:
        // with Bottom at 0, an edge from 2 to 4 gets rows 2 and 3. A level edge gets none, so the
        // division below never meets zero.
        const int first = std::max(0, int(std::ceil(low.Y - 0.5f)) - field.Bottom);
        const int end = std::min(field.Height, int(std::ceil(high.Y - 0.5f)) - field.Bottom);
        for (int row = first; row < end; row++) {
            const float y = float(row + field.Bottom) + 0.5f;
            const float x = low.X + (high.X - low.X) * (y - low.Y) / (high.Y - low.Y);
            // The first pixel whose centre isn't left of the edge: with Left at 0, x = 3.2 gives
            // 3. Edges beyond the last pixel go to the spare column at Width, which the sum below
            // doesn't read.
            const int column = std::clamp(int(std::ceil(x - 0.5f)) - field.Left, 0, field.Width);
            steps[size_t(row) * size_t(field.Width + 1) + size_t(column)] += up ? 1 : -1;
        }
    }
    std::vector<bool> inside(size_t(field.Width) * size_t(field.Height));
    for (int row = 0; row < field.Height; row++) {
        int winding = 0;
        for (int column = 0; column < field.Width; column++) {
            winding += steps[size_t(row) * size_t(field.Width + 1) + size_t(column)];
            inside[size_t(row) * size_t(field.Width) + size_t(column)] = winding != 0;
        }
    }
    return inside;
}

}

DistanceField DistanceField::Of(std::vector<Edge> edges, int spread)
{
    DistanceField field;
    if (edges.empty())
        return field;
    Vec2 min = edges[0].From, max = min;
    // From is enough: in closed contours each To is the From of another edge.
    for (const Edge& e : edges) {
        min = {std::min(min.X, e.From.X), std::min(min.Y, e.From.Y)};
        max = {std::max(max.X, e.From.X), std::max(max.Y, e.From.Y)};
    }
    field.Left = int(std::floor(min.X)) - spread;
    field.Bottom = int(std::floor(min.Y)) - spread;
    field.Width = int(std::ceil(max.X)) + spread - field.Left;
    field.Height = int(std::ceil(max.Y)) + spread - field.Bottom;

    const std::vector<bool> inside = Insides(field, edges);
    DropInnerEdges(edges);

    // Starting at the square of `spread` caps the distance, so pixels farther off end as 255 or 1.
    std::vector<float> nearest(inside.size(), float(spread * spread));    // squared
    for (const Edge& e : edges) {
        const Vec2 along = e.To - e.From;
        const float perLength = 1 / std::max(along.X * along.X + along.Y * along.Y, 1e-12f);
        const auto reach = [&](float a, float b, int origin, int size) {
            return std::pair(std::max(0, int(std::floor(std::min(a, b))) - spread - origin),
                             std::min(size, int(std::ceil(std::max(a, b))) + spread - origin));
        };
        const auto [left, right] = reach(e.From.X, e.To.X, field.Left, field.Width);
        const auto [low, high] = reach(e.From.Y, e.To.Y, field.Bottom, field.Height);
        for (int row = low; row < high; row++) {
            const float y = float(row + field.Bottom) + 0.5f - e.From.Y;
            float* pixel = &nearest[size_t(row) * size_t(field.Width)];
            for (int column = left; column < right; column++) {
                const float x = float(column + field.Left) + 0.5f - e.From.X;
                const float t = std::min(std::max((x * along.X + y * along.Y) * perLength, 0.0f), 1.0f);
                const float dx = x - along.X * t, dy = y - along.Y * t;
                pixel[column] = std::min(pixel[column], dx * dx + dy * dy);
            }
        }
    }

    field.Bytes.resize(inside.size());
    for (size_t i = 0; i < inside.size(); i++) {
        const float distance = std::sqrt(nearest[i]) / float(spread);
        // With a spread of 4, a pixel 2 inside gets 191.5, cut to 191, and one 2 outside gets 64.
        field.Bytes[i] = uint8_t(std::clamp(128 + 127 * (inside[i] ? distance : -distance), 0.0f, 255.0f));
    }
    return field;
}

}
