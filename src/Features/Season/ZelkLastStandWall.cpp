/*
 * Builds a ribbon mesh around a circle and keeps it on the terrain as the circle moves or shrinks.
 * Set drops changes too small to see, then resizes the ring, samples the ground and rebuilds the
 * vertices, each only when needed. These steps share the shown centre and radius, the unit
 * directions and the sampled heights, so their order matters.
 */
#include "Features/Season/ZelkLastStandWall.h"

#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Node.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/Quality.h"

#include <numbers>

namespace Zelk::Talvor {

using namespace Engine;

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;
constexpr float Unnoticed = 0.02f, SameGround = 1;    // metres

}

Ref<ZelkLastStandWall> ZelkLastStandWall::Create(std::function<float(float, float)> heightAt)
{
    const std::shared_ptr<Material> material = Assets::Load<Material>(MaterialResource);
    if (!material)
        Base::Log::Warning("[J63] alan duvarı malzemesi yok ({0})", MaterialResource);
    // The mesh starts empty; the first Set finds no directions and builds its topology.
    const auto mesh = std::make_shared<Mesh>(MeshData{}, "AlanDuvari");
    const Ref<MeshRenderer> renderer = MeshRenderer::Create("SonCatismaDuvari", mesh, material);
    renderer->CastShadows = Renderer::Shadows::Off;
    renderer->ReceiveShadows = false;

    const Ref<ZelkLastStandWall> wall = renderer->MyNode().Add<ZelkLastStandWall>();
    wall->HeightAt = std::move(heightAt);
    wall->_mesh = mesh;
    wall->_renderer = renderer;
    wall->Show(false);
    return wall;
}

void ZelkLastStandWall::Show(bool on) { MyNode().SetActive(on); }
bool ZelkLastStandWall::HasMaterial() const { return _renderer->Material() != nullptr; }

void ZelkLastStandWall::Set(Vec2 c, float r)
{
    const float height = Quality::Current() == 0 ? LowHeight : Height, radius = std::max(0.5f, r);
    // ShownCenter starts as NAN, for which this comparison is false, so the first call always goes
    // on to build.
    if ((c - ShownCenter).Length() <= Unnoticed && std::abs(radius - ShownRadius) < Unnoticed && height == ShownHeight)
        return;
    ShownCenter = c;
    ShownRadius = radius;
    ShownHeight = height;
    // Must come before sampling, as it sizes _ground and marks the old heights as stale. A changed
    // Segments takes effect only on a call that passes the check above.
    if (const auto segments = size_t(std::clamp(Segments, 16, 512)); _directions.size() != segments + 1)
        Resize(segments);
    // Heights are kept until centre or radius has moved a metre since the last sampling, so
    // smaller steps move the vertices without calling HeightAt.
    if (_sampledRadius < 0 || std::abs(radius - _sampledRadius) >= SameGround || (c - _sampledCenter).Length() >= SameGround)
        SampleGround();
    Rebuild();
}

void ZelkLastStandWall::Resize(size_t segments)
{
    _directions.clear();
    for (size_t i = 0; i <= segments; i++) {
        // The modulo gives the last point exactly the angle of the first, so the ring closes
        // without a gap. It is still a separate point because its texture coordinate differs.
        const float angle = Turn * float(i % segments) / float(segments);
        _directions.push_back({std::cos(angle), std::sin(angle)});
    }
    _ground.resize(segments + 1);
    _sampledRadius = -1;

    MeshData data;
    data.Vertices.resize(2 * _directions.size());
    data.Uv.resize(data.Vertices.size());
    std::vector<uint32_t>& indices = data.Submeshes.emplace_back().Indices;
    // Vertices come in pairs, foot then top. Each segment joins its pair to the next with two
    // triangles: for foot 0 these are 0, 1, 3 and 0, 3, 2.
    for (uint32_t foot = 0; foot < 2 * segments; foot += 2)
        indices.insert(indices.end(), {foot, foot + 1, foot + 3, foot, foot + 3, foot + 2});
    _mesh->Set(std::move(data));
}

void ZelkLastStandWall::SampleGround()
{
    // PointAt works from ShownCenter and ShownRadius, so Set must store both before this runs.
    for (size_t i = 0; i < _ground.size(); i++)
        _ground[i] = HeightAt ? HeightAt(PointAt(i).X, PointAt(i).Y) : 0;
    _sampledCenter = ShownCenter;
    _sampledRadius = ShownRadius;
}

void ZelkLastStandWall::Rebuild()
{
    const float around = Turn * ShownRadius;
    // At radius 50 the ring is about 314 m around; with 14 m tiles that is 22.4, rounded to 22
    // tiles of about 14.3 m.
    const float tiles =
        std::max(1.0f, std::nearbyint(around / std::max(1.0f, TileMeters)));    // whole ones, so that the pattern closes
    MeshData& data = _mesh->Edit();
    for (size_t i = 0; i < _ground.size(); i++) {
        const Vec2 at = PointAt(i);
        const float foot = _ground[i] - Sink, along = tiles * float(i) / float(_ground.size() - 1);
        data.Vertices[2 * i] = {at.X, foot, at.Y};
        data.Vertices[2 * i + 1] = {at.X, foot + ShownHeight, at.Y};
        data.Uv[2 * i] = {along, 0};
        data.Uv[2 * i + 1] = {along, 1};
    }
    const auto [lowest, highest] = std::ranges::minmax(_ground);
    const float bottom = lowest - Sink, top = highest - Sink + ShownHeight, width = 2 * ShownRadius + 1;
    // The second value is half the size. The bounds span the lowest foot to the highest top, with
    // a metre to spare in each dimension.
    _mesh->SetBounds({{ShownCenter.X, (top + bottom) / 2, ShownCenter.Y}, Vec3{width, top - bottom + 1, width} * 0.5f});

    PropertyBlock& values = _renderer->EditBlock();
    values.SetFloat("_Height", ShownHeight);
    values.SetFloat("_LineOffset", Sink);
    // The material gets the tile length after rounding, which differs slightly from TileMeters.
    values.SetFloat("_TileMeters", around / tiles);
    Rebuilds++;
}

}
