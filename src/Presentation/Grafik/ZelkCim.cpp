/*
 * Grows grass on a terrain by giving it a copy of its data, in which the weights of the grass
 * layers have been turned into tuft counts. Apply decides: it takes the grass away through
 * Restore, or has Build plant it the first time and then sets density and distance on the terrain.
 * The list done pairs a planted terrain with its own data, which Restore and RestoreAll show
 * again.
 */
#include "Presentation/Grafik/ZelkCim.h"

#include "Base/Listed.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Physics/TerrainCollider.h"
#include "Engine/Render/MeshRenderer.h"
#include "Presentation/Grafik/GroundSurvey.h"
#include "Presentation/Grafik/ZelkCevre.h"
#include "Presentation/Grafik/ZelkGrafik.h"

#include <bit>

namespace Zelk::Grafik {

using namespace Engine;

namespace {

constexpr float Sparsest = 0.35f, Densest = 0.9f;    // weights of the grass layers

struct Overgrown {
    Ref<Engine::Terrain> Terrain;    // holds the copy, which so ends with it
    std::shared_ptr<TerrainData> Own;
};
// On the heap and never deleted, so no Ref or data in it is released during static destruction.
auto& done = *new std::vector<Overgrown>;

// The collider has a data pointer of its own, so both are set together; otherwise drawing and
// physics would work from different data.
void Show(Terrain& terrain, const std::shared_ptr<TerrainData>& data)
{
    terrain.SetData(data);
    if (const auto collider = terrain.MyNode().Find<TerrainCollider>())
        collider->Data = data;
}

std::vector<size_t> GrassLayers(const Scene& scene, const TerrainData& data, std::string_view fragments)
{
    std::vector<size_t> found;
    std::vector<std::string> names;
    for (const TerrainData::Layer& layer : data.Layers()) {
        const auto isPart = [&](std::string_view fragment) {
            fragment = Base::Trim(fragment);
            return !fragment.empty()
                   && Base::FindIgnoreCase(layer.Diffuse ? layer.Diffuse->Name : layer.Name, fragment) != fragment.npos;
        };
        // The count of names gathered so far is the index of the current layer, so this has to
        // come before the push_back below, which adds one entry per layer even without a texture.
        if (std::ranges::any_of(Base::Split(fragments, ','), isPart))
            found.push_back(names.size());
        names.push_back(layer.Diffuse ? layer.Diffuse->Name : "-");
    }
    ZelkGrafik::Log(
        Base::Format("çim: {0} katmanlar [{1}] → çim katmanı {2}", scene.Name, Base::Join(names, ", "), found.size()));
    return found;
}

TerrainData::Detail PrototypeOf(const ZelkCevreProfili& profile)
{
    const TerrainData::Detail grass{.Model = std::const_pointer_cast<Template>(profile.cimKalip),
                                    .Width = profile.cimBoyut,
                                    .Height = profile.cimBoyut,
                                    .NoiseSpread = 0.35f,
                                    .Healthy = {1, 1, 1, 1},
                                    .Dry = {0.85f, 0.85f, 0.7f, 1}};
    if (const std::string problem = grass.Problem(); !problem.empty())
        Base::Log::Warning("[ZELK-GRAFIK] çim prototipi geçersiz: {0}", problem);
    if (grass.Model)
        for (const Ref<MeshRenderer>& renderer : grass.Model->Root().All<MeshRenderer>(true))
            for (const auto& material : renderer->Materials())
                if (material && !material->Instancing)
                    Base::Log::Warning("[ZELK-GRAFIK] çim malzemesi GPU instancing kapalı: {0}", material->Name);
    return grass;
}

/// How many tufts stand in each cell; returns the number of cells that have any.
int32_t Sow(std::vector<uint8_t>& counts, int side, const GroundSurvey& ground, const std::vector<size_t>& layers, int32_t most)
{
    constexpr int32_t cellsPerSample = 20000;
    const int weights = ground.Data->WeightResolution();
    // The upper bound catches a share that rounds up to 1. A resolution of 0 would give -1, which
    // is why Build doesn't call Sow then.
    const auto sample = [weights](float share) { return std::min(weights - 1, int(share * float(weights))); };
    int32_t cells = 0;
    for (int row = 0; row < side; row++)
        for (int column = 0; column < side; column++) {
            const float fx = (float(column) + 0.5f) / float(side), fz = (float(row) + 0.5f) / float(side);
            float weight = 0;
            for (const size_t layer : layers)
                weight += ground.Data->Weight(sample(fx), sample(fz), layer);
            // With most at 6, a weight of 0.6 gives 0.25 / 0.55 = 0.45 of it, 2.7 tufts, rounded
            // to 3; 0.35 or less gives none, and 0.9 or more the full 6.
            const int32_t count =
                Base::RoundToInt(float(most) * std::clamp((weight - Sparsest) / (Densest - Sparsest), 0.0f, 1.0f));
            const float x = ground.Corner.X + ground.Size.X * fx, z = ground.Corner.Z + ground.Size.Z * fz;
            if (count < 1 || !ground.Uygun(x, z) || ground.Yapi(x, z))
                continue;
            // Cells are stored row by row. A count of 300 is held at 255, where the bare cast
            // would wrap it to 44.
            counts[size_t(column + row * side)] = uint8_t(std::min(count, UINT8_MAX));
            if (cells++ % cellsPerSample == 0)
                ZelkCim::Ornek.push_back({x, ground.Height(x, z), z});
        }
    return cells;
}

}

bool ZelkCim::KalipKullanilir(const Template& model)
{
    for (const Ref<Renderer>& renderer : model.Root().All<Renderer>(true))
        for (const auto& material : renderer->Materials())
            if (!ZelkCevre::Kullanilir(material))
                return false;
    return true;
}

void ZelkCim::Apply(const Ref<Scene>& scene, const Ref<Terrain>& terrain, const ZelkCevreProfili* profile, float density,
                    float distance)
{
    std::erase_if(done, [](const Overgrown& each) { return !each.Terrain; });
    if (!terrain || !terrain->Data())
        return;
    // Written as a negation so that a NaN density also ends here. The model is tested before it is
    // dereferenced.
    if (!scene || !profile || !(density > 0.001f) || !profile->cimKalip || !KalipKullanilir(*profile->cimKalip))
        return Restore(terrain);
    if (std::ranges::find(done, terrain, &Overgrown::Terrain) == done.end())
        Build(*scene, *terrain, *profile);
    terrain->DetailDensity = std::min(density, 1.0f);
    terrain->DetailDistance = distance;
    terrain->DrawTreesAndFoliage = true;
}

void ZelkCim::Build(const Scene& scene, Terrain& terrain, const ZelkCevreProfili& profile)
{
    constexpr int cellsPerPatch = 32;
    // Grass from an earlier Build goes first, or its copy would be remembered below as the
    // terrain's own data.
    Restore(&terrain);
    if (done.empty())
        Ornek.clear();
    const GroundSurvey ground(scene, terrain);
    const std::shared_ptr<TerrainData> copy = ground.Data->Copy();
    copy->Name += "_cim";
    const std::vector<size_t> layers = GrassLayers(scene, *copy, profile.cimKatmanlari);
    // A size of 600 gives 400 and so 512 cells a side; 100 gives 256, and 3000 gives 1024. Both
    // bounds are powers of two, so rounding up can't pass the upper one.
    const int side = int(std::bit_ceil(uint32_t(std::clamp(ground.Size.X / 1.5f, 256.0f, 1024.0f))));
    copy->SetDetailResolution(side, cellsPerPatch);
    copy->SetDetails({PrototypeOf(profile)});

    std::vector<uint8_t> counts(size_t(side * side));
    const int32_t cells =
        layers.empty() || !copy->WeightResolution() ? 0 : Sow(counts, side, ground, layers, profile.cimHucreBasina);
    copy->SetDetailCounts(0, std::move(counts));
    // terrain.Data() is still the own data here; after Show it would be the copy. A terrain
    // without grass layers is noted too, so Apply doesn't build it again.
    done.push_back({&terrain, terrain.Data()});
    Show(terrain, copy);
    _cells += cells;

    const auto describe = [](const Vec3& at) { return Base::Format("({0:0},{1:0},{2:0})", at.X, at.Y, at.Z); };
    ZelkGrafik::Log(
        Base::Format("çim: {0} {1}² detay, {2} hücre; örnek {3}", scene.Name, side, cells, Base::Listed(Ornek, describe, " ")));
}

void ZelkCim::Restore(const Ref<Terrain>& terrain)
{
    const auto found = std::ranges::find(done, terrain, &Overgrown::Terrain);
    if (!terrain || found == done.end())
        return;
    Show(*terrain, found->Own);
    done.erase(found);
}

void ZelkCim::RestoreAll()
{
    // The list is emptied before the loop, and terrains that have ended are skipped.
    for (const Overgrown& each : std::exchange(done, {}))
        if (each.Terrain)
            Show(*each.Terrain, each.Own);
}

}
