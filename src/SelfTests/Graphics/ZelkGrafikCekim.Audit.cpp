/*
 * Measures what the program holds in memory and how a scene is set up for drawing, and tells it
 * through Step and a Json report. Bellek weighs the living textures and meshes by estimate and
 * lists sums and the largest by kind; its opening totals come from the machine and the device
 * instead. Arazi gives one line to each terrain of a scene. Audit goes from the scene's renderers
 * to their distinct materials and on to the textures, then adds the quality, camera and
 * environment settings in force.
 */
#include "SelfTests/Graphics/ZelkGrafikCekim.h"
#include "Base/EnumName.h"
#include "Engine/Core/Machine.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Mesh.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/Volume.h"
#include "Engine/Terrain/Terrain.h"

#include <map>
#include <ranges>
#include <set>

namespace Zelk::Grafik {

using Base::Format;
using Base::Json;
using Engine::Mesh;
using Engine::RenderTexture;
using Engine::Texture;

namespace {

// Two hex digits for a channel and no alpha: 210, 42, 34 gives #D22A22.
Json Rgb(const Engine::Color& color)
{
    const Engine::Pixel p = Engine::Pixel::Of(color);
    return Base::Format("#{0:X2}{1:X2}{2:X2}", p.R, p.G, p.B);
}

// The keyword is asked first, so a material with alpha test counts as cutout whatever its queue.
// The rest are split by the queue: from Transparent upwards saydam, below it opak.
std::string AlphaOf(const Engine::Material& material)
{
    if (material.Keyword("_ALPHATEST_ON"))
        return "cutout";
    return material.Queue() >= Engine::Material::Transparent ? "saydam" : "opak";
}

Json Counts(const std::map<std::string, int32_t>& counts)
{
    // The map gives the names in alphabetical order and the sort is stable, so equal counts stay
    // in that order: a 2, b 5, c 2 becomes b, a, c.
    std::vector<std::pair<std::string, int32_t>> sorted(counts.begin(), counts.end());
    std::ranges::stable_sort(sorted, std::greater(), &std::pair<std::string, int32_t>::second);
    Json all = Json::MakeObject();
    for (const auto& [name, count] : sorted)
        all.Set(name, count);
    return all;
}

Json Counts(const std::set<const Texture*>& textures)
{
    // Runs one test over the set. A texture may count under several headings, and an empty set
    // gives 0 for them all, largest size included.
    const auto count = [&](auto which) { return int32_t(std::ranges::count_if(textures, which)); };
    int32_t largest = 0;
    for (const Texture* const each : textures)
        largest = std::max({largest, each->Width(), each->Height()});
    return Json::MakeObject()
        .Set("n", int32_t(textures.size()))
        .Set("aniso<=1", count([](const Texture* each) { return each->Anisotropy < 2; }))
        .Set("noMip", count([](const Texture* each) { return !each->Mips(); }))
        .Set("point", count([](const Texture* each) { return each->Filter == Engine::Filter::Point; }))
        .Set("maxSize", largest);
}

// ---- what takes memory

struct Weight {
    int64_t Bytes = 0;
    std::string What;
};

Weight Weigh(const Texture& texture)
{
    // Widened before the multiplication, so that large sizes cannot overflow 32 bits.
    const int64_t pixels = int64_t(texture.Width()) * texture.Height();
    if (const auto* const target = dynamic_cast<const RenderTexture*>(&texture)) {
        const RenderTexture::Description& look = target->Look();
        // Bytes of one colour sample: none for depth alone, 8 when Half is set, otherwise 4. A
        // Half target of 1024x1024 with one sample and 24 depth bits comes to 1048576 * (8 + 3)
        // bytes, 11 MB. A target that is not created weighs 0.
        const int32_t color = look.DepthOnly ? 0 : look.Half ? 8 : 4;
        return {target->Created() ? pixels * (color * look.Samples + look.DepthBits / 8) : 0,
                Format("{0} {1}x{2}", texture.Name, texture.Width(), texture.Height())};
    }
    // Four bytes a pixel with colours, one without. A full chain of mips adds a quarter, a
    // sixteenth and so on, which sums to a third: 1024x1024 with colours is 4 MB, with mips 5.3
    // MB.
    const int64_t whole = pixels * (texture.HasColors() ? 4 : 1);
    return {texture.Mips() ? whole * 4 / 3 : whole,
            Format("{0} {1}x{2}{3}", texture.Name, texture.Width(), texture.Height(), texture.Mips() ? " mip" : "")};
}

/// The program keeps the data of each mesh, and the device has them too.
Weight Weigh(const Mesh& mesh)
{
    const Engine::MeshData& data = mesh.Data();
    size_t bytes = 0;
    // sizeof does not evaluate list[0], so an empty list is not touched and adds 0.
    const auto add = [&](const auto& list) { bytes += list.size() * sizeof(list[0]); };
    add(data.Vertices);
    add(data.Normals);
    add(data.Tangents);
    add(data.Uv);
    add(data.Uv2);
    add(data.Colors);
    add(data.Weights);
    for (const auto& submesh : data.Submeshes)
        add(submesh.Indices);
    return {int64_t(bytes) * 2, Format("{0} {1} köşe", mesh.Name, data.Vertices.size())};
}

// Rounds down to whole MB, so anything under 1048576 bytes shows as 0, and so does a negative
// figure.
int64_t Mb(int64_t bytes) { return std::max<int64_t>(bytes, 0) >> 20; }

}

/// What the program takes at this moment, and its largest pictures and meshes.
void ZelkGrafikCekim::Bellek(std::string_view etiket)
{
    constexpr size_t most = 12;
    const Engine::Machine::Memory memory = Engine::Machine::MemoryNow();
    const Engine::Graphics::Statistics device = Engine::Graphics::Counted();
    Step(Format("bellek {0}: ayrılan {1} MB, ayrılmış {2} MB, ", etiket, Mb(memory.Allocated), Mb(memory.Reserved))
         + Format("grafik sürücüsü {0} MB, doku {1} MB (sayı {2})", Mb(device.TextureBytes + device.MeshBytes),
                  Mb(device.TextureBytes), device.Textures));

    // Filled from what is alive in the program, not from one scene. A kind with nothing alive gets
    // no entry and so no line.
    std::map<std::string, std::vector<Weight>> kinds;
    for (const Texture* const each : Engine::Living::All<Texture>())
        kinds[dynamic_cast<const RenderTexture*>(each) ? "RT" : "T2D"].push_back(Weigh(*each));
    for (const Mesh* const each : Engine::Living::All<Mesh>())
        kinds["Mesh"].push_back(Weigh(*each));
    std::vector<std::string> sums;
    for (auto& [kind, all] : kinds) {
        // Sorted in place, largest first: the second loop below takes the first 12 of a kind and
        // relies on it.
        std::ranges::stable_sort(all, std::greater(), &Weight::Bytes);
        int64_t sum = 0;
        for (const Weight& each : all)
            sum += each.Bytes;
        sums.push_back(Format("{0} {1} ({2} MB tahmin)", kind, all.size(), Mb(sum)));
    }
    // Materials are counted and not weighed.
    sums.push_back(Format("malzeme {0}", Engine::Living::All<Engine::Material>().size()));
    Step(Format("bellek {0} tür: {1}", etiket, Base::Join(sums, ", ")));
    for (const auto& [kind, all] : kinds) {
        std::vector<std::string> largest;
        for (const Weight& each : all | std::views::take(most))
            largest.push_back(Format("{0} KB {1}", each.Bytes >> 10, each.What));
        Step(Format("bellek {0} en büyük {1}: {2}", etiket, kind, Base::Join(largest, " | ")));
    }
}

void ZelkGrafikCekim::Arazi(const Engine::Scene& sc)
{
    for (const auto& terrain : Engine::AllIn<Engine::Terrain>(sc)) {
        const auto& materials = terrain->Materials();
        // A terrain may have no material and no data; the line then shows a dash and zeros, so it
        // is written in any case. Of several materials the first is told.
        const auto material = materials.empty() ? nullptr : materials[0];
        const Engine::TerrainData* const data = terrain->Data().get();
        const Engine::Vec3 size = terrain->Size();
        Step(Format("arazi {0}: drawInstanced {1}, malzeme {2}, ", terrain->MyNode().Name, terrain->DrawInstanced,
                    material ? Format("{0} / {1} destek {2}", material->Name, material->Shader()->Name(),
                                      material->Shader()->Supported())
                             : "-")
             + Format("y {0:0.###}, boyut {1}, yükseklik çöz. {2}, ", terrain->MyNode().Position().Y,
                      Format("({0:0.#}, {1:0.#}, {2:0.#})", size.X, size.Y, size.Z), data ? data->HeightResolution() : 0)
             + Format("basemap {0}, katman {1}", terrain->BasemapDistance, data ? data->Layers().size() : 0));
    }
}

/// Also in the log.
Json ZelkGrafikCekim::Audit(const Engine::Scene& sc)
{
    // Sets of pointers, so a thing shared by many users counts once.
    std::set<const Engine::Material*> materials;
    std::set<const Texture*> textures;
    std::map<std::string, int32_t> shaders, alphas;
    const auto renderers = Engine::AllIn<Engine::Renderer>(sc);
    // A material is looked at when the set takes it for the first time: fifty renderers with one
    // material add 1 to its shader and not 50. Empty slots are passed over. The figures therefore
    // say how varied the scene is, not how much is drawn.
    for (const auto& renderer : renderers)
        for (const auto& material : renderer->Materials())
            if (material && materials.insert(material.get()).second) {
                shaders[material->Shader()->Name()]++;
                alphas[AlphaOf(*material)]++;
                for (const auto& texture : material->Own().Textures())
                    textures.insert(texture.get());
            }
    const Engine::Quality::Settings& quality = Engine::Quality::Active();
    const Engine::Environment& air = Engine::Environment::Active();
    // _cam has to be set by now, as its settings go into the report. Renderers, lights and
    // materials are those of the given scene, while the volumes come from FindAll, which is given
    // no scene.
    Json report = Json::MakeObject()
                      .Set("map", sc.Name)
                      .Set("colorSpace", Engine::Graphics::LinearColors ? "linear" : "gamma")
                      .Set("quality", Engine::Quality::Levels()[size_t(Engine::Quality::Current())].Name)
                      .Set("cizim", Json::MakeObject()
                                        .Set("renderScale", F(quality.RenderScale))
                                        .Set("msaa", quality.Samples)
                                        .Set("shadowDistance", F(quality.ShadowDistance))
                                        .Set("cascades", quality.ShadowCascades)
                                        .Set("hdr", quality.Hdr)
                                        .Set("depthTex", quality.DepthTexture)
                                        .Set("opaqueTex", quality.OpaqueTexture)
                                        .Set("mainShadowRes", quality.ShadowResolution))
                      .Set("camera", Json::MakeObject()
                                         .Set("postFx", _cam->PostProcessing)
                                         .Set("aa", _cam->Antialiasing)
                                         .Set("hdr", _cam->Hdr)
                                         .Set("far", F(_cam->Far)))
                      .Set("volumes", int32_t(Engine::FindAll<Engine::Volume>().size()))
                      .Set("ambient", Json::MakeObject()
                                          .Set("mode", Base::EnumName(air.AmbientMode))
                                          .Set("sky", Rgb(air.AmbientSky))
                                          .Set("equator", Rgb(air.AmbientEquator))
                                          .Set("ground", Rgb(air.AmbientGround)))
                      .Set("fog", Json::MakeObject()
                                      .Set("on", air.FogMode != Engine::Environment::Fog::Off)
                                      .Set("mode", Base::EnumName(air.FogMode))
                                      .Set("start", F(air.FogStart))
                                      .Set("end", F(air.FogEnd))
                                      .Set("color", Rgb(air.FogColor)))
                      .Set("skybox", air.Sky ? air.Sky->Name + " / " + air.Sky->Shader()->Name() : "yok")
                      .Set("lights", int32_t(Engine::AllIn<Engine::Light>(sc).size()))
                      .Set("anisoGlobal", quality.Anisotropy)
                      .Set("lodBias", F(quality.LodBias))
                      .Set("renderers", int32_t(renderers.size()))
                      .Set("materials", int32_t(materials.size()))
                      .Set("textures", Counts(textures))
                      .Set("shaders", Counts(shaders))
                      .Set("alpha", Counts(alphas));
    // Set apart because there may be no sun; the key is then still there, with an empty Json.
    report.Set("sun", air.Sun ? Json::MakeObject()
                                    .Set("intensity", F(air.Sun->Intensity))
                                    .Set("color", Rgb(air.Sun->Color))
                                    .Set("shadows", Base::EnumName(air.Sun->ShadowMode))
                                    .Set("strength", F(air.Sun->ShadowStrength))
                                    .Set("softness", F(air.Sun->ShadowNormalBias))
                              : Json());
    // A scene without a terrain, or with one that has no data, gets no terrain key at all. Where
    // there are several, FirstIn picks one, while Arazi goes through them all.
    if (const auto terrain = Engine::FirstIn<Engine::Terrain>(sc); terrain && terrain->Data())
        report.Set("terrain", Json::MakeObject()
                                  .Set("material", terrain->Material() ? terrain->Material()->Shader()->Name() : "-")
                                  .Set("layers", int32_t(terrain->Data()->Layers().size()))
                                  .Set("heights", terrain->Data()->HeightResolution())
                                  .Set("pixelError", F(terrain->PixelError))
                                  .Set("basemapDist", F(terrain->BasemapDistance)));
    Step(Format("denetim {0}: {1}", sc.Name, report.Write()));
    return report;
}

}
