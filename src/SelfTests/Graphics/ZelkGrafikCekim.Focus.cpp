/*
 * Chooses where a view looks and from which side. Focus turns the view's focus word into a point
 * with one of the searches here, for the spawn, the shore, the densest wood or the best meadow,
 * and falls back on the view's own coordinates when nothing is found; Ground then gives the
 * height. ClearYaw takes such a point and turns the camera around it to the side with the fewest
 * trees between. The searches read the water, the trees and the walk grid anew from the scene on
 * each call.
 */
#include "SelfTests/Graphics/ZelkGrafikCekim.h"
#include "Base/Text.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Map/ZelkMapObject.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Map/ZelkWalkSurface.h"

#include <cmath>
#include <numbers>

namespace Zelk::Grafik {

using Base::Vec2;
using Engine::Quat;
using Engine::Ref;
using Engine::Scene;
using Engine::Vec3;
using Map::ZelkWalkGrid;

namespace {

// The Y of a flat point is the world's Z; height is dropped.
Vec2 Flat(const Vec3& v) { return {v.X, v.Z}; }

Ref<Engine::Node> SpawnOf(const Scene& scene)
{
    // A std::function, as the lambda calls itself. Depth first: a child's own name is tested
    // before its children, and the first match ends the search.
    const std::function<Ref<Engine::Node>(const Engine::Node&)> look = [&](const Engine::Node& node) -> Ref<Engine::Node> {
        for (const auto& child : node.Children()) {
            if (child->Name.starts_with("Spawn"))
                return child.get();
            if (const auto found = look(*child))
                return found;
        }
        return {};
    };
    for (const auto& root : scene.Roots()) {
        if (root->Name.starts_with("Spawn"))
            return root;
        if (const auto found = look(*root))
            return found;
    }
    return {};
}

Ref<Engine::MeshRenderer> LargestWater(const Scene& scene)
{
    Ref<Engine::MeshRenderer> largest;
    // Half sizes multiplied, a quarter of the box's area, which is enough to compare by.
    const auto footprint = [](const Engine::MeshRenderer& water) {
        return water.WorldBounds().Extents.X * water.WorldBounds().Extents.Z;
    };
    for (const auto& renderer : Engine::AllIn<Engine::MeshRenderer>(scene)) {
        const Ref<Engine::Node> parent = renderer->MyNode().Parent();
        const bool isWater = renderer->MyNode().Name.starts_with("Su_") || (parent && parent->Name.starts_with("Su_"));
        if (isWater && (!largest || footprint(*renderer) > footprint(*largest)))
            largest = renderer;
    }
    return largest;
}

std::vector<Vec3> TreesOf(const Scene& scene)
{
    std::vector<Vec3> trees;
    for (const auto& object : Engine::AllIn<Map::ZelkMapObject>(scene))
        if (object->kind == Map::ZelkMapObjectKind::Tree)
            trees.push_back(object->MyNode().WorldPosition());
    return trees;
}

bool IsDry(const Ref<ZelkWalkGrid>& grid, Vec2 at)
{
    // With no grid everything counts as dry. A cell marked both Walk and Sail does not.
    const uint8_t cell = grid ? grid->CellAt(Vec3{at.X, 0, at.Y}) : uint8_t(ZelkWalkGrid::Walk);
    return cell & ZelkWalkGrid::Walk && !(cell & ZelkWalkGrid::Sail);
}

/// Where one can stand, nearest to the water's middle.
std::optional<Vec2> Shore(const Scene& scene)
{
    constexpr int rays = 400;
    const auto renderer = LargestWater(scene);
    if (!renderer)
        return {};
    const Engine::Bounds water = renderer->WorldBounds();
    const Vec2 middle = Flat(water.Center);
    const auto grid = Engine::FirstIn<ZelkWalkGrid>(scene);
    std::optional<Vec2> best;
    for (int ray = 0; grid && ray < rays; ray++) {
        // 400 rays are 0.9 degrees apart. Extents are half sizes, so share 1 lies on the ellipse
        // that just fits the water's box; the search goes from 0.2 of it to beyond 1.5.
        const float angle = 2 * std::numbers::pi_v<float> * float(ray) / rays;
        for (float share = 0.2f; share < 1.6f; share += 0.05f) {
            const Vec2 at = middle + Vec2{water.Extents.X * std::cos(angle), water.Extents.Z * std::sin(angle)} * share;
            if (!IsDry(grid, at))
                continue;
            if (!best || (at - middle).Length() < (*best - middle).Length())
                best = at;
            // The rest of this ray lies farther out, so its first dry point is its nearest.
            break;
        }
    }
    // No grid or no dry point leaves the water's middle; only a scene without water gives nothing.
    return best.value_or(middle);
}

std::optional<Vec2> Forest(const Scene& scene)
{
    constexpr size_t tried = 600;
    constexpr float together = 20;
    const std::vector<Vec3> trees = TreesOf(scene);
    const auto grid = Engine::FirstIn<ZelkWalkGrid>(scene);
    std::optional<Vec2> best;
    int64_t most = -1;
    // Takes a share of the trees when there are many: 1500 trees give a stride of 2 and 750
    // places, 500 trees a stride of 1. Fewer than 1200 are tried in any case, which bounds the
    // counting inside.
    for (size_t i = 0; i < trees.size(); i += std::max<size_t>(trees.size() / tried, 1)) {
        const Vec2 at = Flat(trees[i]) + Vec2{2, 2};
        if (grid && !grid->IsWalkable({at.X, 0, at.Y}))
            continue;
        const auto count = std::ranges::count_if(trees, [&](const Vec3& tree) { return (tree - trees[i]).Length() < together; });
        if (count > most) {
            most = count;
            best = at;
        }
    }
    return best;
}

float GrassAround(const Engine::TerrainData& data, Vec2 local)
{
    constexpr float reach = 6, step = 3;
    float grass = 0;
    const int cells = data.WeightResolution();
    // From a place to its cell: 50 of 200 with 512 cells is cell 128. Points past the edge take
    // the border cell.
    const auto cell = [cells](float at, float size) { return std::clamp(int(at / size * float(cells)), 0, cells - 1); };
    // The test of cells also guards the lambda, as clamp needs an upper bound that is not below
    // the lower one.
    for (size_t layer = 0; layer < data.Layers().size() && cells > 0; layer++) {
        const auto& diffuse = data.Layers()[layer].Diffuse;
        if (!diffuse || Base::FindIgnoreCase(diffuse->Name, "Cao") == std::string::npos)
            continue;
        for (float z = -reach; z <= reach; z += step)
            for (float x = -reach; x <= reach; x += step)
                grass += data.Weight(cell(local.X + x, data.Size().X), cell(local.Y + z, data.Size().Z), layer);
    }
    return grass;
}

bool IsOverHole(const Engine::TerrainData& data, Vec2 local)
{
    // Counted in cells, so 5 by 5 cells around the point are asked, fewer at the border.
    constexpr int reach = 2;
    const int cells = data.HoleResolution();
    const auto cell = [cells](float at, float size, int beside) {
        return std::clamp(int(at / size * float(cells)) + beside, 0, cells - 1);
    };
    for (int z = -reach; cells > 0 && z <= reach; z++)
        for (int x = -reach; x <= reach; x++)
            if (data.IsHole(cell(local.X, data.Size().X, x), cell(local.Y, data.Size().Z, z)))
                return true;
    return false;
}

/// Open ground with grass, as high as the water or the spawn and not far from it.
std::optional<Vec2> Meadow(const Scene& scene)
{
    // edge is larger than the 6 that GrassAround reaches, so its samples stay on the terrain.
    constexpr float step = 6, edge = 8, farthest = 120, levelWithin = 5, clearOfTrees = 10;
    const auto terrain = Engine::FirstIn<Engine::Terrain>(scene);
    if (!terrain || !terrain->Data())
        return {};
    const Engine::TerrainData& data = *terrain->Data();
    const Vec3 place = terrain->MyNode().WorldPosition(), size = data.Size();
    const auto spawn = SpawnOf(scene);
    const auto water = LargestWater(scene);
    const auto grid = Engine::FirstIn<ZelkWalkGrid>(scene);
    // Water is preferred, then the spawn, then the middle of the terrain; level below follows the
    // same order, so place and height belong together.
    const Vec2 centre = water   ? Flat(water->WorldBounds().Center)
                        : spawn ? Flat(spawn->WorldPosition())
                                : Flat(place) + Vec2{size.X, size.Z} * 0.5f;
    const float level = water ? water->WorldBounds().Center.Y : spawn ? spawn->WorldPosition().Y : place.Y;
    const std::vector<Vec3> trees = TreesOf(scene);
    std::optional<Vec2> best;
    // Below zero, so the first open point is taken even with no grass at all.
    float most = -1;
    for (float z = edge; z < size.Z - edge; z += step)
        for (float x = edge; x < size.X - edge; x += step) {
            const Vec2 at = Flat(place) + Vec2{x, z};
            if ((at - centre).Length() > farthest || std::abs(place.Y + data.Height(x, z) - level) > levelWithin
                || !IsDry(grid, at) || IsOverHole(data, {x, z}))
                continue;
            const float grass = GrassAround(data, {x, z});
            if (grass > most
                && std::ranges::none_of(trees, [&](const Vec3& tree) { return (Flat(tree) - at).Length() < clearOfTrees; })) {
                most = grass;
                best = at;
            }
        }
    return best;
}

}

Vec3 ZelkGrafikCekim::Focus(const View& v, const Scene& sc)
{
    std::optional<Vec2> found;
    // An unknown word, or spawn in a scene without one, matches no branch and leaves found empty.
    if (const auto spawn = v.focus == "spawn" ? SpawnOf(sc) : nullptr)
        found = Flat(spawn->WorldPosition());
    else if (v.focus == "su")
        found = Shore(sc);
    else if (v.focus == "orman")
        found = Forest(sc);
    else if (v.focus == "cim")
        found = Meadow(sc);
    const Vec2 at = found.value_or(Vec2{v.x, v.z});
    return {at.X, Ground(sc, at.X, at.Y), at.Y};
}

std::string ZelkGrafikCekim::WaterShader(const Scene& sc)
{
    const auto water = LargestWater(sc);
    return water && !water->Materials().empty() ? water->Materials().front()->Shader()->Name() : "";
}

float ZelkGrafikCekim::Ground(const Scene& sc, float x, float z)
{
    const auto terrain = Engine::FirstIn<Engine::Terrain>(sc);
    // The higher of terrain and deck wins: 3 and 5 give 5, and without a deck the terrain stands.
    // Where there is no terrain it counts as 0.
    const float ground = terrain ? terrain->SampleHeight({x, 0, z}) + terrain->MyNode().WorldPosition().Y : 0;
    const auto decks = Game::ZelkWalkSurface::LoadIgnoringSwitch(sc.Name);
    const auto deck = decks ? decks->TryHeight(x, z) : std::nullopt;
    return std::max(ground, deck.value_or(ground));
}

float ZelkGrafikCekim::ClearYaw(const View& v, const Vec3& focus, const Scene& sc)
{
    constexpr float around = 60, inTheWay = 4, step = 15;
    std::vector<Vec2> trees;
    for (const Vec3& tree : TreesOf(sc))
        if ((Flat(tree) - Flat(focus)).Length() < around)
            trees.push_back(Flat(tree));
    float best = v.yaw;
    int64_t fewest = INT64_MAX;
    // 24 turns of 15 degrees make the full circle. The view's own yaw comes first and a tie
    // changes nothing, so it is kept unless another side has fewer trees. The result may pass 360.
    for (int i = 0; i < 24; i++) {
        const float yaw = v.yaw + step * float(i);
        const Vec2 eye = Flat(focus - Quat::Euler(v.pitch, yaw, 0) * Vec3{0, 0, 1} * v.dist), way = Flat(focus) - eye;
        // Seen straight from above, the way has no length; the floor of 0.001 keeps the division
        // below from zero.
        const float length = std::max(way.X * way.X + way.Y * way.Y, 0.001f);
        const auto count = std::ranges::count_if(trees, [&](Vec2 tree) {
            const Vec2 to = tree - eye;
            // Nearest point of the line from eye to focus, kept between its ends. With a way of
            // (10, 0), a tree at (5, 3) from the eye has along 0.5 and distance 3 and counts; one
            // at (15, 0) is held at 1, is 5 away and does not.
            const float along = std::clamp((to.X * way.X + to.Y * way.Y) / length, 0.0f, 1.0f);
            return (to - way * along).Length() < inTheWay;
        });
        if (count < fewest) {
            fewest = count;
            best = yaw;
        }
    }
    return best;
}

}
