/*
 * Gives a map's water its material, its mesh density and its sky colours. ApplyWater chooses
 * between the profile's material and the map's own, and has Subdivide replace a mesh made purely
 * of level rectangles with a grid of smaller cells. The mesh that was there before is kept in
 * _origMesh and put back when Subdivide is called with zero metres. Meshes of another shape stay
 * as they are.
 */
#include "Presentation/Grafik/ZelkCevre.h"

#include "Base/Numbers.h"
#include "Engine/Render/MeshRenderer.h"
#include "Presentation/Grafik/ZelkCevreProfili.h"

namespace Zelk::Grafik {

using namespace Engine;

namespace {

constexpr size_t IndicesOfQuad = 6;
constexpr float MostCellsAlong = 256, UvPerMetre = 0.125f;

/// The level rectangle along the axes that two triangles fill; none when they are another shape.
std::optional<Bounds> RectangleOf(const MeshData& data, std::span<const uint32_t> indices)
{
    const auto point = [&](size_t i) { return data.Vertices.at(indices[i]); };
    // The box begins at the first point with no extent, so the origin is not drawn into it.
    Bounds box{point(0), {}};
    for (size_t i = 1; i < indices.size(); i++)
        box.Include(point(i));
    // The tolerance grows with the rectangle: a half diagonal of 100 units allows 0.01.
    const float slack = box.Extents.Length() * 1e-4f;
    if (box.Extents.Y > slack)
        return {};
    if (std::min(box.Extents.X, box.Extents.Z) <= slack)    // a line has no two corners to tell apart
        return box;

    unsigned corners[2] = {};    // a bit each, of both triangles
    for (size_t i = 0; i < indices.size(); i++) {
        const Vec3 at = point(i) - box.Center;
        // Each point must lie at a corner, close to a side in x and in z at once; a point along an
        // edge fails.
        if (box.Extents.X - std::abs(at.X) > slack || box.Extents.Z - std::abs(at.Z) > slack)
            return {};
        // Corners are numbered 0 to 3, where positive x adds 1 and positive z adds 2. The corner
        // at +x and -z therefore sets bit 1.
        corners[i / 3] |= 1u << ((at.X > 0) + 2 * (at.Z > 0));
    }
    // The corners that just one triangle has must face each other. Triangles 0-1-3 and 0-2-3 give
    // 1011 and 1101, which differ in 0110, a diagonal. 0-1-2 and 0-1-3 differ in 1100, two
    // neighbours, so they overlap and are refused.
    const unsigned unshared = corners[0] ^ corners[1];
    const bool isDiagonal = unshared == 0b1001 || unshared == 0b0110;
    return (corners[0] | corners[1]) == 0b1111 && isDiagonal ? std::optional(box) : std::nullopt;
}

/// Empty unless the mesh is made of nothing else.
std::vector<Bounds> RectanglesOf(const MeshData& data)
{
    // Six indices make one rectangle. A mesh without indices passes here but yields an empty list,
    // which the caller treats like a refusal.
    if (data.Submeshes.size() != 1 || data.Submeshes[0].Lines || data.Submeshes[0].Indices.size() % IndicesOfQuad)
        return {};
    const std::span indices = data.Submeshes[0].Indices;
    std::vector<Bounds> all;
    for (size_t first = 0; first < indices.size(); first += IndicesOfQuad) {
        const auto rectangle = RectangleOf(data, indices.subspan(first, IndicesOfQuad));
        if (!rectangle)
            return {};
        all.push_back(*rectangle);
    }
    return all;
}

uint32_t Cells(float metres, float step)
{
    // 10 metres at a step of 3 give 3.33, rounded up to 4 cells. A result that is not finite must
    // not reach the cast, which would be undefined.
    const float cells = std::ceil(metres / step);
    return std::isfinite(cells) ? uint32_t(std::clamp(cells, 1.0f, MostCellsAlong)) : 1;
}

/// `scale`: the metres of one of the mesh's units.
void AddGrid(MeshData& to, const Bounds& rectangle, const Vec3& scale, float step)
{
    const Vec3 corner = rectangle.Min(), size = rectangle.Size();
    // Cells are counted in metres, but the points stay in the mesh's own units, as the node's
    // scale still applies to them.
    const uint32_t nx = Cells(size.X * scale.X, step), nz = Cells(size.Z * scale.Z, step);
    // Several rectangles go into one mesh, so the indices of this one start behind the vertices
    // already there.
    const auto first = uint32_t(to.Vertices.size());
    for (uint32_t j = 0; j <= nz; j++)
        for (uint32_t i = 0; i <= nx; i++) {
            const Vec3 at = corner + Vec3{size.X * (float(i) / float(nx)), 0, size.Z * (float(j) / float(nz))};
            to.Vertices.push_back(at);
            // The texture is laid by position and not from the rectangle's corner, so it runs on
            // across neighbours. It repeats every 8 metres.
            to.Uv.push_back(Vec2{at.X * scale.X, at.Z * scale.Z} * UvPerMetre);
        }
    std::vector<uint32_t>& indices = to.Submeshes[0].Indices;
    for (uint32_t j = 0; j < nz; j++)
        for (uint32_t i = 0; i < nx; i++) {
            // A row has nx + 1 points. With nx 2, the second cell of the first row has near 1 and
            // far 4, giving triangles 1-4-5 and 1-5-2.
            const uint32_t near = first + j * (nx + 1) + i, far = near + nx + 1;
            indices.insert(indices.end(), {near, far, far + 1, near, far + 1, near + 1});
        }
}

}

void ZelkCevre::ApplyWater(const ZelkCevreProfili& profile, const Kademe& tier, const SkyColors& sky)
{
    SuTemizle();
    // The material is tested after the water, so a map without water causes no warning about it.
    const bool isFine = !_o->waters.empty() && Kullanilir(profile.su) && tier.gokyuzu;
    for (const auto& [water, own] : _o->waters) {
        if (!water)
            continue;
        const auto material = isFine ? profile.su : own;
        water->SetMaterial(material);
        Subdivide(water, isFine ? profile.suAltBolum : 0);
        PropertyBlock& block = water->EditBlock();
        // Clearing also removes values that an earlier tier or material left in the block.
        if (!tier.gokyuzu || !material || !material->Has("_SkyColor")) {
            block.Clear();
            continue;
        }
        block.SetColor("_SkyColor", Lerp(sky.horizon, sky.top, 0.35f));
        if (material->Has("_ReflectionStrength"))
            block.SetFloat("_ReflectionStrength", profile.suGokYansima);
        if (material->Has("_SpecIntensity"))
            block.SetFloat("_SpecIntensity", profile.suParilti);
    }
}

void ZelkCevre::Subdivide(const Ref<MeshRenderer>& water, float metres)
{
    const auto known = std::ranges::find(_origMesh, water, &FineWater::water);
    if (known != _origMesh.end() && metres <= 0) {
        water->SetMesh(known->own);
        _origMesh.erase(known);
        return;
    }
    // A mesh already cut is not cut again for another length; a call with 0 has to bring back its
    // own first.
    if (known != _origMesh.end() || metres <= 0 || !water->Mesh())
        return;
    const std::vector<Bounds> rectangles = RectanglesOf(water->Mesh()->Data());
    if (rectangles.empty())
        return;

    const Vec3 scale = water->MyNode().WorldScale();
    double area = 0;
    for (const Bounds& rectangle : rectangles)
        area += double(rectangle.Size().X * scale.X) * double(rectangle.Size().Z * scale.Z);
    // The step widens on large waters to hold the number of cells near SuKoseButce: beyond that
    // point four times the area doubles the step. Rounding up in Cells can go slightly over.
    const float step = std::max(metres, float(std::sqrt(area / SuKoseButce)));
    MeshData fine;
    // AddGrid writes into the first submesh, so it must exist.
    fine.Submeshes.emplace_back();
    for (const Bounds& rectangle : rectangles)
        AddGrid(fine, rectangle, scale, step);
    fine.ComputeNormals();
    fine.ComputeTangents();
    // Noted before SetMesh, or the fine mesh would be recorded as the water's own.
    _origMesh.push_back({water, water->Mesh()});
    water->SetMesh(std::make_shared<Mesh>(std::move(fine), water->Mesh()->Name + "_altbolum"));
}

/// A fine mesh goes with its renderer; only the one that it stood in for is held here.
void ZelkCevre::SuTemizle()
{
    std::erase_if(_origMesh, [](const FineWater& each) { return !each.water; });
}

bool ZelkCevre::Kullanilir(const std::shared_ptr<Material>& material)
{
    if (!material)
        return false;
    if (material->Shader()->Supported())
        return true;
    UyarBirKez("malzeme kullanılamıyor (shader yok/desteklenmiyor): " + material->Name + " (" + material->Shader()->Name()
               + "); orijinal korunuyor");
    return false;
}

}
