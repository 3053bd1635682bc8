/*
 * Scatters pebbles and decals along roads, which it finds from the texture layers of a terrain.
 * `ZelkZemin::Susle` settles which regions apply and `Olustur` runs one `Dresser` per region: the
 * constructor copies road weights into a window, `Strew` walks it and offers points to `Dress`,
 * and `Finish` turns the gathered decals into nodes. Pebbles go straight to the drawer, but decals
 * pile up in `_chunks`, so `Strew` has to come before `Finish`. One seeded random sequence serves
 * a whole region, so adding, dropping or reordering a draw changes the layout after it.
 */
#include "Presentation/Grafik/ZelkZemin.h"

#include "Base/Guard.h"
#include "Base/Listed.h"
#include "Base/Numbers.h"
#include "Base/Random.h"
#include "Base/Text.h"
#include "Engine/Animation/Controller.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/MeshRenderer.h"
#include "Presentation/Grafik/GroundSurvey.h"
#include "Presentation/Grafik/ZelkZeminCizici.h"

namespace Zelk::Grafik {

using namespace Engine;
using Base::Format;
using Bolge = ZelkZeminTablosu::Bolge;
using Cikartma = ZelkZeminTablosu::Cikartma;

namespace {

constexpr float Step = 0.5f;                         // between the points that may get something
constexpr float Inside = 0.85f, Changing = 0.15f;    // road weights: within a road, and across a sample on its edge
constexpr int32_t RegionPebbles = 1400, RegionDecals = 600;

/// The making of one region.
class Dresser {
public:
    // `Thin` counts samples in `_road`, so `ReadRoads` has to run first. Null models are dropped
    // here, which lets `Pebbles` use its pick unchecked.
    Dresser(const Scene& scene, const Terrain& terrain, const ZelkZeminTablosu& table, const Bolge& region,
            ZelkZeminCizici& drawer)
        : _scene(scene.Name), _ground(scene, terrain), _table(table), _region(region), _drawer(drawer)
    {
        std::ranges::copy_if(table.cakillar, std::back_inserter(_models), [](const auto& model) { return model != nullptr; });
        ReadRoads();
        if (_whole)
            Thin();
    }

    // Walks the samples of the window except its rim, because `Gradient` reads the neighbours on
    // all four sides.
    void Strew()
    {
        for (int row = 1; row < _rows - 1; row++)
            for (int column = 1; column < _columns - 1; column++) {
                const float x0 = _ground.Corner.X + _cell.X * float(_firstColumn + column);
                const float z0 = _ground.Corner.Z + _cell.Y * float(_firstRow + row);
                // A coarse test for a whole sample, which spares flat ground away from roads the
                // costlier look at its points in `Dress`.
                if (Gradient(row, column) <= Changing && Road(row, column) <= Inside && !IsBuiltOn(x0, z0)
                    && !IsBuiltOn(x0 + _cell.X, z0) && !IsBuiltOn(x0, z0 + _cell.Y))
                    continue;
                // The small margin keeps a point off the far edge, which belongs to the next
                // sample. A sample 1 wide gives 0 and 0.5 but not 1, so 2 x 2 = 4 points.
                for (float z = 0; z < _cell.Y - 0.001f; z += Step)
                    for (float x = 0; x < _cell.X - 0.001f; x += Step)
                        Dress(x0 + x, z0 + z);
            }
    }

    // Makes one renderer per decal kind and chunk. The shapes are moved out of `_chunks`, so this
    // can run once; the entries themselves stay, and the log can still count them.
    void Finish(Node& root)
    {
        const Ref<Node> holder = root.AddChild("Cikartma");
        for (auto& [key, shape] : _chunks) {
            const auto& [kind, x, z] = key;
            const std::string name = Format("{0}_{1}_{2}", kind, x, z);
            // The search finds its kind because the keys were made by `Decal` from names in this
            // same table. A key from elsewhere would dereference the end.
            const auto material = ZelkZemin::CikMat(*std::ranges::find(_table.cikartmalar, kind, &Cikartma::ad), _shader);
            MeshRenderer::Create(name, std::make_shared<Mesh>(std::move(shape), "zemin_" + name), material, holder)->CastShadows =
                Renderer::Shadows::Off;
        }
        const auto describe = [](const auto& decals) { return Format("{0} {1}", decals.first, decals.second); };
        ZelkZemin::Log(Format(
            "süsleme {0} {1} (seyreltme çakıl {2:0.00}, çıkartma {3:0.00}): yol katmanı [{4}], çakıl {5}, çıkartma {6} ({7}), "
            "çıkartma parçası {8}",
            _scene,
            _whole ? "harita geneli" : Format("bölge ({0:0},{1:0}) r {2:0}", _region.merkez.X, _region.merkez.Y, _region.yaricap),
            _pebbleFactor, _decalFactor, Base::Listed(_roadLayers, {}, ","), _pebbles, _decals, Base::Listed(_decalsOf, describe),
            _chunks.size()));
    }

private:
    /// The weight of the roads, in a window of the terrain's samples around the region.
    void ReadRoads()
    {
        const auto& layers = _ground.Data->Layers();
        for (size_t i = 0; i < layers.size(); i++)
            if (const auto* set = layers[i].Diffuse ? _table.Bul(layers[i].Diffuse->Name, _scene) : nullptr; set && set->yol)
                _roadLayers.push_back(i);
        // Without weights the window stays at zero rows and columns, so the loops of `Thin` and
        // `Strew` do not run.
        const int side = _ground.Data->WeightResolution();
        if (side == 0)
            return;
        const float reach = _whole ? std::max(_ground.Size.X, _ground.Size.Z) : _region.yaricap;
        // Gives the first sample and the number of samples along one axis. The 2 extra units leave
        // room for the rim and for `Dress`, which looks 1 unit to either side. With corner 0, size
        // 512 and 512 samples, a middle of 100 and a reach of 20 give samples 78 to 122, so 45. A
        // whole map reaches past both ends and is clamped to the full side.
        const auto window = [&](float middle, float corner, float size) {
            const auto clamped = [side](float at) { return std::clamp(Base::ToInt(at), 0, side - 1); };
            const int first = clamped(std::floor((middle - reach - 2 - corner) / size * float(side)));
            return std::pair(first, clamped(std::ceil((middle + reach + 2 - corner) / size * float(side))) - first + 1);
        };
        std::tie(_firstColumn, _columns) = window(_region.merkez.X, _ground.Corner.X, _ground.Size.X);
        std::tie(_firstRow, _rows) = window(_region.merkez.Y, _ground.Corner.Z, _ground.Size.Z);
        _cell = {_ground.Size.X / float(side), _ground.Size.Z / float(side)};
        for (int row = 0; row < _rows; row++)
            for (int column = 0; column < _columns; column++) {
                float weight = 0;
                for (const size_t layer : _roadLayers)
                    weight += _ground.Data->Weight(_firstColumn + column, _firstRow + row, layer);
                // Several road layers may overlap in a sample; their sum is capped so that the
                // thresholds keep their meaning.
                _road.push_back(std::min(weight, 1.0f));
            }
    }

    /// Lowers the chances so far that the limits are not used up before the far end of the map.
    void Thin()
    {
        float edges = 0, inner = 0;
        for (int row = 1; row < _rows - 1; row++)
            for (int column = 1; column < _columns - 1; column++)
                if (Gradient(row, column) > Changing)
                    edges++;
                else if (Road(row, column) > Inside)
                    inner++;
        // Dressing points in one sample, already weighted by the density. Samples of 1 x 1 at
        // density 1 give 1 / 0.25 = 4.
        const float points = _cell.X * _cell.Y / (Step * Step) * _density;
        float decals = 0;
        for (const Cikartma& kind : _table.cikartmalar)
            if (kind.renk)
                decals += points * (inner * kind.icOlasilik + edges * kind.kenarOlasilik);
        // Aims at 90% of the limit to leave room for chance. With a limit of 1000, 3000 expected
        // give 900 / 3000 = 0.3, while 800 expected leave the factor at 1.
        const auto factor = [](float expected, int32_t limit) {
            const float aim = 0.9f * float(limit);
            return expected > aim ? aim / expected : 1;
        };
        _pebbleFactor = factor(_table.cakilOlasilik * points * edges, _pebbleLimit);
        _decalFactor = factor(decals, _decalLimit);
    }

    // Takes positions inside the window, not in the terrain, and checks nothing. `_road` is stored
    // row by row.
    float Road(int row, int column) const { return _road[size_t(column + row * _columns)]; }
    // Sums the differences across the sample in both directions, so it runs from 0 on even ground
    // to at most 2. Rows and columns on the rim are not allowed.
    float Gradient(int row, int column) const
    {
        return std::abs(Road(row, column + 1) - Road(row, column - 1)) + std::abs(Road(row + 1, column) - Road(row - 1, column));
    }
    bool IsBuiltOn(float x, float z) const { return !_whole && _ground.Yapi(x, z); }
    // The road weight at a place in the world. Ground that is built on counts as full road, so its
    // outline makes an edge as a road does. Places beyond the window take the nearest sample in
    // it.
    float Yol(float x, float z) const
    {
        if (IsBuiltOn(x, z))
            return 1;
        return Road(std::clamp(Base::RoundToInt((z - _ground.Corner.Z) / _cell.Y) - _firstRow, 0, _rows - 1),
                    std::clamp(Base::RoundToInt((x - _ground.Corner.X) / _cell.X) - _firstColumn, 0, _columns - 1));
    }

    // Sorts a point into inner road, edge or neither. The gap between a change of 0.1 and 0.3
    // belongs to neither and stays bare. If only the point 1 unit to the east has weight 1 and the
    // rest 0, the change is 1: an edge, with a road weight of 0, so pebbles are tried and then a
    // decal.
    void Dress(float x, float z)
    {
        // The window is a rectangle; this cuts it down to the circle of the region. A whole map
        // has a negative radius and skips the test.
        if (const float dx = x - _region.merkez.X, dz = z - _region.merkez.Y;
            !_whole && dx * dx + dz * dz > _region.yaricap * _region.yaricap)
            return;
        const float road = Yol(x, z), change = std::abs(Yol(x + 1, z) - Yol(x - 1, z)) + std::abs(Yol(x, z + 1) - Yol(x, z - 1));
        const bool isInner = change < 0.1f && road > Inside, isEdge = change > 0.3f;
        if ((!isInner && !isEdge) || !_ground.Uygun(x, z))
            return;
        // Pebbles keep to the outer part of an edge, where the road has thinned out; decals may
        // lie on the whole of it.
        if (isEdge && road < 0.75f)
            Pebbles(x, z);
        Decal(x, z, isEdge);
    }

    // Drops a group of one to three pebbles around the point. The limit is tested before the group
    // and not within it, so the total may end up to 2 above it.
    void Pebbles(float x, float z)
    {
        constexpr float spread = 0.9f, sunk = 0.3f, tilt = 30, smallestWithShadow = 0.12f;
        if (_models.empty() || _pebbles >= _pebbleLimit || _random.Unit() >= _table.cakilOlasilik * _density * _pebbleFactor)
            return;
        const int32_t count = std::min(int32_t(_random.Unit() * 3), 2) + 1;
        _pebbles += count;
        for (int32_t i = 0; i < count; i++) {
            const float px = x + (_random.Unit() - 0.5f) * spread, pz = z + (_random.Unit() - 0.5f) * spread;
            // The remainder guards against a product that rounds up to the number of models, which
            // would index past the end.
            const auto& model = _models[size_t(_random.Unit() * float(_models.size())) % _models.size()];
            // The product of two draws averages a quarter, not a half. Between 0.1 and 0.5, two
            // draws of 0.5 give 0.1 + 0.25 x 0.4 = 0.2.
            const float size =
                std::lerp(_table.cakilBoyut.X, _table.cakilBoyut.Y, _random.Unit() * _random.Unit());    // mostly small
            const float pitch = (_random.Unit() - 0.5f) * tilt, yaw = _random.Unit() * 360, roll = (_random.Unit() - 0.5f) * tilt;
            float modelSize = 1;
            const auto& parts = ZelkZemin::Kaynak(model, modelSize);
            // Scales the model so that its longest side becomes `size`, and sinks it by 0.3 of
            // that. A model 2 long at size 0.1 is scaled by 0.05 and sunk by 0.03. The lower bound
            // of 0.01 keeps tiny models from being blown up without end.
            const Matrix place = Matrix::Of({px, _ground.Yer(px, pz) - sunk * size, pz}, Quat::Euler(pitch, yaw, roll),
                                            Vec3{1, 1, 1} * (size / std::max(modelSize, 0.01f)));
            // `part.yerel` places a part within its model and so has to be applied before `place`,
            // which stands on the left.
            for (const ZelkZemin::CakilKaynak& part : parts)
                _drawer.Ekle(part.mesh, part.mats, place * part.yerel, size > smallestWithShadow, ZelkZemin::Parca);
        }
    }

    // Lays at most one decal per point. The kinds are tried in table order, so an earlier one
    // lowers the odds of those after it: with chances 0.2 and 0.5, the second comes up in 0.8 x
    // 0.5 = 0.4 of cases.
    void Decal(float x, float z, bool isEdge)
    {
        if (!_shader || _decals >= _decalLimit)
            return;
        for (const Cikartma& kind : _table.cikartmalar) {
            const float chance = isEdge ? kind.kenarOlasilik : kind.icOlasilik;
            if (!kind.renk || chance <= 0 || _random.Unit() >= chance * _density * _decalFactor)
                continue;
            const float width = std::lerp(kind.boyut.X, kind.boyut.Y, _random.Unit());
            const float length = width * (0.6f + 0.4f * _random.Unit()), angle = _random.Unit() * 360;
            Matrix place;
            const auto height = [this](float atX, float atZ) { return _ground.Yer(atX, atZ); };
            // The call writes the decal's middle into `place.Position`, which `Append` then uses
            // to put the vertices in the world.
            if (const auto mesh = ZelkZemin::CikartmaMesh(kind, x, z, width, length, angle, height, place.Position)) {
                // Rounds down, not towards zero, so the chunks on both sides of 0 stay apart: with
                // a side of 32, 40 falls in chunk 1 and -5 in chunk -1. The middle of a decal
                // decides, so its rim may reach into the next chunk.
                const auto chunkOf = [](float at) { return Base::ToInt(std::floor(at / ZelkZemin::Parca)); };
                _chunks[{kind.ad, chunkOf(x), chunkOf(z)}].Append(mesh->Data(), place);
                _decals++;
                _decalsOf[kind.ad]++;
            }
            // The turn is used up even where the ground was too rough for a mesh; no other kind is
            // tried there.
            return;
        }
    }

    const std::string _scene;
    const GroundSurvey _ground;
    const ZelkZeminTablosu& _table;
    const Bolge& _region;
    ZelkZeminCizici& _drawer;
    // The members below are initialised in the order of declaration. This one reads `_region`, and
    // the limits read `_whole` and `_table`, so they have to stay after those.
    const bool _whole = _region.yaricap < 0;
    const float _density = ZelkZemin::Current().susleme;
    const int32_t _pebbleLimit = _whole ? _table.haritaCakilSiniri : RegionPebbles;
    const int32_t _decalLimit = _whole ? _table.haritaCikartmaSiniri : RegionDecals;
    const std::shared_ptr<Shader> _shader = _table.cikartmaShader.empty() ? nullptr : Shader::Find(_table.cikartmaShader);
    Base::Random _random{uint64_t(_region.tohum)};
    std::vector<std::shared_ptr<const Template>> _models;

    std::vector<size_t> _roadLayers;
    int _firstColumn = 0, _firstRow = 0, _columns = 0, _rows = 0;
    Vec2 _cell;    // of one sample
    std::vector<float> _road;
    float _pebbleFactor = 1, _decalFactor = 1;

    int32_t _pebbles = 0, _decals = 0;
    std::map<std::string, int32_t> _decalsOf;
    std::map<std::tuple<std::string, int32_t, int32_t>, MeshData> _chunks;
};

// The regions meant for a scene are those whose prefix begins its name. Only if there are none,
// and the table allows it, one region stands for the whole map: radius -1 marks it, and its seed
// comes from the scene's name.
std::vector<Bolge> RegionsOf(const std::string& scene, const Terrain& terrain, const ZelkZeminTablosu& table)
{
    std::vector<Bolge> regions;
    for (const Bolge& region : table.bolgeler)
        if (!region.haritaOnek.empty() && Base::StartsWithIgnoreCase(scene, region.haritaOnek))
            regions.push_back(region);
    if (regions.empty() && table.haritaGeneli) {
        const Vec3 middle = terrain.MyNode().WorldPosition() + terrain.Size() * 0.5f;
        regions.push_back({scene, {middle.X, middle.Z}, -1, NameHash(scene) & 0x7FFF});
    }
    return regions;
}

}

// A root left by an earlier call is shown or hidden and nothing is built again. This comes before
// the regions are worked out, so a repeated call costs little.
void ZelkZemin::Susle(const Ref<Scene>& scene, const Ref<Terrain>& terrain, const ZelkZeminTablosu* table)
{
    if (!scene)
        return;
    const bool isWanted = table && _ayar.acik && _ayar.susleme > 0 && terrain && terrain->Data() && table->Kapsamda(scene->Name);
    for (const Ref<Node>& root : scene->Roots())
        if (root->Name == KokAd)
            return root->SetActive(isWanted);
    const std::vector<Bolge> regions = isWanted ? RegionsOf(scene->Name, *terrain, *table) : std::vector<Bolge>();
    if (regions.empty())
        return;

    const auto began = Time::Real();
    const Ref<Node> root = scene->AddRoot(KokAd);
    const Ref<ZelkZeminCizici> drawer = root->Add<ZelkZeminCizici>();
    Base::Guard::Run("ZelkZemin.Susle", [&] {
        for (const Bolge& region : regions)
            Olustur(*scene, *terrain, *table, region, *root, *drawer);
    });
    Log(Format("süsleme {0}: {1:0} ms, çakıl çizim parçası {2}, çakıl {3}", scene->Name, (Time::Real() - began) * 1000,
               drawer->ParcaSayisi(), drawer->OrnekSayisi()));
}

void ZelkZemin::Olustur(const Scene& scene, const Terrain& terrain, const ZelkZeminTablosu& table, const Bolge& region,
                        Node& root, ZelkZeminCizici& drawer)
{
    Dresser dresser(scene, terrain, table, region, drawer);
    dresser.Strew();
    dresser.Finish(root);
}

// Collects the meshes of a model on first use and keeps them for the life of the program. The
// returned reference stays valid when more models are added, because a map does not move its
// entries. `boy` receives the longest side, or 1 for a model with no real extent.
const std::vector<ZelkZemin::CakilKaynak>& ZelkZemin::Kaynak(const std::shared_ptr<const Template>& model, float& boy)
{
    struct Source {
        std::vector<CakilKaynak> Parts;
        float Size = 1;
    };
    static auto& sources = *new std::map<std::shared_ptr<const Template>, Source>;
    const auto [known, isNew] = sources.try_emplace(model);
    Source& source = known->second;
    if (isNew) {
        // A renderer's own mesh is its finest level, and every material can be drawn in instances as it is.
        std::optional<Bounds> all;
        for (const Ref<MeshRenderer>& renderer : model->Root().All<MeshRenderer>(true)) {
            if (!renderer->Mesh())
                continue;
            const Matrix place = model->Root().World().Inverse() * renderer->MyNode().World();
            source.Parts.push_back({renderer->Mesh(), renderer->Materials(), place});
            const Bounds box = renderer->Mesh()->Bounds().Through(place);
            // The first box starts the union, as an empty one would pull in the origin.
            all ? all->Include(box) : void(all = box);
        }
        const Vec3 size = all.value_or(Bounds()).Size();
        if (const float longest = std::max({size.X, size.Y, size.Z}); longest > 0.0001f)
            source.Size = longest;
    }
    boy = source.Size;
    return source.Parts;
}

std::shared_ptr<Mesh> ZelkZemin::CikartmaMesh(const Cikartma& kind, float x, float z, float width, float length, float angle,
                                              const Heights& ground, Vec3& orta)
{
    constexpr uint32_t cells = 8, side = cells + 1, mostRough = 20;
    constexpr float steepest = 0.25f, lift = 0.025f;
    orta = {x, ground(x, z), z};
    const Quat turn = Quat::Euler(0, angle, 0);
    MeshData shape;
    std::vector<uint32_t>& indices = shape.Submeshes.emplace_back().Indices;
    uint32_t rough = 0;
    for (uint32_t row = 0; row < side; row++)
        for (uint32_t column = 0; column < side; column++) {
            const Vec2 uv{float(column) / cells, float(row) / cells};
            const Vec3 at = turn * Vec3{(uv.X - 0.5f) * width, 0, (uv.Y - 0.5f) * length};
            const float rise = ground(x + at.X, z + at.Z) - orta.Y;
            const bool isRough = std::abs(rise) > steepest;
            rough += isRough;
            shape.Vertices.push_back({at.X, (isRough ? 0 : rise) + lift, at.Z});
            shape.Uv.push_back(uv);
            shape.Colors.push_back({1, 1, 1, isRough ? 0.0f : 1.0f});
            // The last row and column begin no cell. The first cell has the triangles 0, 9, 1 and
            // 1, 9, 10.
            if (const uint32_t first = side * row + column; row < cells && column < cells)
                indices.insert(indices.end(), {first, first + side, first + 1, first + 1, first + side, first + side + 1});
        }
    if (rough > mostRough)
        return nullptr;
    shape.ComputeNormals();
    shape.ComputeTangents();
    return std::make_shared<Mesh>(std::move(shape), "zemin_" + kind.ad);
}

std::shared_ptr<Material> ZelkZemin::CikMat(const Cikartma& kind, const std::shared_ptr<Shader>& shader)
{
    // Holds the materials weakly: chunks of a kind share one while it is in use, and it is made
    // anew after that. The name is the sole key, so while a material lives, `shader` and the other
    // values of `kind` are not read.
    static auto& materials = *new std::map<std::string, std::weak_ptr<Material>>;
    if (const auto known = materials[kind.ad].lock())
        return known;
    const auto made = std::make_shared<Material>(shader);
    made->Name = "ZelkCikartma_" + kind.ad;
    made->Instancing = true;
    made->SetTexture("_BaseMap", kind.renk);
    if (kind.normal)
        made->SetTexture("_BumpMap", kind.normal);
    made->SetFloat("_BumpScale", kind.normalGuc);
    made->SetFloat("_Smoothness", kind.puruzsuzluk);
    made->SetFloat("_Alfa", kind.alfa);
    made->SetFloat("_Islak", kind.islak);
    materials[kind.ad] = made;
    return made;
}

}
