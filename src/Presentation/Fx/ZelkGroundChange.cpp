/*
 * Lays a picture on the ground as a grid of one-metre quads that follows a root node and is
 * animated by keys for colour, scale, rotation and translation. The definitions are read from a
 * packaged table at the first lookup, and Begin copies one into a new component. From then on
 * LateUpdate either destroys the node, when its time is up or its root is gone, or calls Rebuild.
 * Rebuild works out the corner heights first and then makes the vertices from them.
 */
#include "Presentation/Fx/ZelkGroundChange.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Presentation/Fx/KeyedValue.h"
#include "Presentation/Fx/ZelkChangeTextures.h"
#include "Presentation/Fx/ZelkHedefHalka.h"
#include "Presentation/PackagedRows.h"

namespace Zelk::Fx {

using namespace Engine;
using Def = ZelkGroundChange::Def;
namespace Rows = Presentation::PackagedRows;

namespace {

constexpr float LeastLift = 0.1f;
constexpr float LargestRange = 128;    // a row beyond it is damaged, and would ask for millions of quads

std::optional<std::map<int32_t, Def>> _changes;

// The time of the last key among the tracks that have keys: colours ending at 1.5 and scales at 2
// give 2. One looping track with keys makes the whole endless, and so does having no keys at all.
float TotalOf(const Def& def)
{
    float total = -1;
    for (const auto& [times, loop] :
         {std::pair{&def.ct, def.colorLoop}, {&def.st, def.scaleLoop}, {&def.rt, def.rotLoop}, {&def.tt, def.tranLoop}}) {
        if (times->empty())
            continue;
        if (loop)
            return -1;
        total = std::max(total, times->back());
    }
    return total;
}

void ReadChange(const Base::TextRow& row)
{
    // Rows without a number in the first column are passed over.
    if (!row.Int(0))
        return;
    Def def;
    def.id = *row.Int(0);
    def.tex = Rows::Int(row.Text(1));
    const std::vector<float> area = Rows::Floats(row.Text(2), 4);
    // The column holds both u bounds first, then both v bounds.
    std::tie(def.u0, def.u1, def.v0, def.v1) = std::tie(area[0], area[1], area[2], area[3]);
    def.range = Rows::Float(row.Text(3));
    if (def.range > LargestRange)
        throw Base::DataFormatError("too large");
    def.map = Rows::Int(row.Text(4));
    def.texType = Rows::Int(row.Text(5));
    def.rotatable = Rows::Int(row.Text(6));
    def.colorLoop = row.Text(7) == "1";
    Rows::Keys(row.Text(8), def.ct, def.cv, [](std::string_view text) { return ColorOfArgb(Rows::Hex(text)); });
    def.scaleLoop = row.Text(9) == "1";
    Rows::Keys(row.Text(10), def.st, def.sv, Rows::Vector);
    def.rotLoop = row.Text(11) == "1";
    Rows::Keys(row.Text(12), def.rt, def.rv, Rows::Vector);
    def.tranLoop = row.Text(13) == "1";
    Rows::Keys(row.Text(14), def.tt, def.tv, Rows::Vector);
    // Needs all four tracks, so it comes after the last of them is read.
    def.total = TotalOf(def);
    (*_changes)[def.id] = def;
}

const std::map<int32_t, Def>& Changes()
{
    if (!_changes)
        ZelkGroundChange::Reload();
    return *_changes;
}

/// How the picture lies on the grid at one moment.
struct Mapping {
    const Def& def;
    int half;    // metres
    Vec2 scale;
    float cos, sin;

    /// Column and row count metres from the picture's edge. The far ones belong to quads at or beyond the centre.
    Vec2 Uv(float column, bool farColumn, float row, bool farRow) const
    {
        const float width = float(2 * half);
        // A mirrored picture runs to its full share at the middle and back. At width 8, 1 metre
        // gives 0.25, and 7 metres on the far side give 2 * (8 - 7) / 8, again 0.25.
        const auto share = [&](float metres, bool far) {
            return (def.texType == 1 ? 2 * (far ? width - metres : metres) : metres) / width;
        };
        // Taking off 0.5 makes scale and rotation work about the picture's centre. It is added
        // back below, where v is also flipped.
        const float u = (def.u0 + share(column, farColumn) * (def.u1 - def.u0) - 0.5f) * scale.X;
        const float v = (def.v0 + share(row, farRow) * (def.v1 - def.v0) - 0.5f) * scale.Y;
        return {u * cos - v * sin + 0.5f, 1 - (v * cos + u * sin + 0.5f)};
    }
};

}

Color Def::ColorAt(float x) const { return KeyedValue(ct, cv, x, colorLoop, Color()); }

Vec2 Def::TextureScaleAt(float x) const
{
    const Vec3 size = KeyedValue(st, sv, x, scaleLoop, Vec3{1, 1, 1});
    // The inverse of the size: at size 0.5 the coordinates run twice as fast and the picture is
    // half as large. The lower bound keeps the division from zero; the upper one means that sizes
    // above 1 don't enlarge it.
    return {1 / std::clamp(size.X, 1e-4f, 1.0f), 1 / std::clamp(size.Z, 1e-4f, 1.0f)};
}

void ZelkGroundChange::Reload()
{
    // ReadChange writes through the optional, so it has to hold an empty map before the reading.
    _changes.emplace();
    Rows::Read("Zelk/efekt_degisim", 15, ReadChange);
}

const Def* ZelkGroundChange::Get(int32_t effectId)
{
    const auto found = Changes().find(effectId);
    return found == Changes().end() ? nullptr : &found->second;
}

int32_t ZelkGroundChange::Count() { return int32_t(Changes().size()); }

Ref<ZelkGroundChange> ZelkGroundChange::Begin(const Ref<Node>& root, int32_t effectId, HeightAt heightAt, float seconds)
{
    const Def* def = Get(effectId);
    if (!root || !def || def->range < 1)
        return {};
    const std::string name = Base::Format("_degisim_{0}", effectId);
    const auto material = ZelkChangeTextures::NewMaterial(def->tex, name);
    if (!material)
        return {};
    const Ref<MeshRenderer> renderer = MeshRenderer::Create(name, std::make_shared<Mesh>(MeshData(), name), material);
    renderer->CastShadows = Renderer::Shadows::Off;
    renderer->ReceiveShadows = false;

    const Ref<ZelkGroundChange> patch = renderer->MyNode().Add<ZelkGroundChange>();
    // A copy, so that a Reload doesn't pull the definition away from a running effect.
    patch->_d = *def;
    patch->_root = root;
    patch->_heightAt = std::move(heightAt);
    patch->_start = Time::Now();
    patch->_end = seconds > 0 ? Time::Now() + seconds : -1;
    patch->_mesh = renderer->Mesh();
    Started++;
    // The mesh was created empty; this gives it a shape before the first LateUpdate.
    patch->Rebuild(0);
    return patch;
}

void ZelkGroundChange::LateUpdate()
{
    const float elapsed = float(Time::Now() - _start);
    if (!_root || (_d.total > 0 && elapsed > _d.total) || (_end > 0 && Time::Now() >= _end))
        MyNode().Destroy();
    else
        Rebuild(elapsed);
}

/// The quads stand on whole metres, as the land's do; the picture slides over them.
void ZelkGroundChange::Rebuild(float x)
{
    CurrentColor = _d.ColorAt(x);
    // Only the root's yaw is converted from degrees; the keys go into the sum, and so into cos and
    // sin, as radians.
    const float turn =
        KeyedValue(_d.rt, _d.rv, x, _d.rotLoop, Vec3()).Y + (_d.rotatable ? _root->WorldRotation().Yaw() * float(M_PI) / 180 : 0);
    // A range of 2.5 gives half 3 and side 7. The small subtraction keeps a range just above a
    // whole number from adding a metre. The extra row and column cover the far edge when the
    // centre lies past a whole metre: at 10.3 the picture slides by 0.3.
    const int half = int(std::ceil(_d.range - 1e-4f)), side = 2 * half + 1;
    const Mapping mapping{_d, half, _d.TextureScaleAt(x), std::cos(turn), std::sin(turn)};

    const Vec3 moved = KeyedValue(_d.tt, _d.tv, x, _d.tranLoop, Vec3()), root = _root->WorldPosition();
    const Vec2 centre{root.X + moved.X, root.Z + moved.Z}, whole{std::floor(centre.X + 0.5f), std::floor(centre.Y + 0.5f)};
    const Vec2 origin = whole - Vec2{float(half), float(half)}, slide = centre - whole;
    const float lift = _d.map == 1 ? std::max(LeastLift, moved.Y) : LeastLift;
    // The middle rises with the lift, or the clamp below would eat it: with ground 5 and lift 3,
    // flat corners lie at 8, within 6 to 10, and not cut to 7.
    const float ground = ZelkHedefHalka::H(_heightAt, centre.X, centre.Y, root.Y), middle = ground + (_d.map == 1 ? lift : 0);
    _heights.clear();
    for (int row = 0; row <= side; row++)
        for (int column = 0; column <= side; column++) {
            // Each corner is asked for once, row by row. The index row * (side + 1) + column
            // further down relies on this order.
            const float height = ZelkHedefHalka::H(_heightAt, origin.X + float(column), origin.Y + float(row), ground) + lift;
            _heights.push_back(std::clamp(height, middle - DiffSize, middle + DiffSize));
        }

    Cells = side * side;
    MeshData& mesh = _mesh->Edit();
    mesh.Vertices.clear();
    mesh.Uv.clear();
    // Four colours for each quad, to match its four vertices.
    mesh.Colors.assign(size_t(Cells) * 4, CurrentColor);
    mesh.Submeshes.resize(1);
    std::vector<uint32_t>& triangles = mesh.Submeshes[0].Indices;
    triangles.clear();
    for (int i = 0; i < side; i++)
        for (int j = 0; j < side; j++) {
            const auto first = uint32_t(mesh.Vertices.size());
            // Quads share no vertices, because at the middle a mirrored picture is reckoned from
            // different sides. The loops below add column by column, so first + 1 is the next row
            // and first + 2 the next column; these indices depend on that.
            triangles.insert(triangles.end(), {first, first + 1, first + 2, first + 2, first + 1, first + 3});
            for (const int column : {j, j + 1})
                for (const int row : {i, i + 1}) {
                    const float height = _heights[size_t(row * (side + 1) + column)];
                    mesh.Vertices.push_back({origin.X + float(column), height, origin.Y + float(row)});
                    mesh.Uv.push_back(mapping.Uv(float(column) - slide.X, j >= half, float(row) - slide.Y, i >= half));
                }
        }
}

}
