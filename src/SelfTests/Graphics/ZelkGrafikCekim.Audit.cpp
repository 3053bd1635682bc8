#include "Base/EnumName.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/SceneContents.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/Quality.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/Volume.h"
#include "Engine/Terrain/Terrain.h"
#include "SelfTests/Graphics/ZelkGrafikCekim.h"

#include <map>
#include <set>

namespace Zelk::Grafik {

using Base::Json;

namespace {

Json Rgb(const Engine::Color& color)
{
    const Engine::Pixel p = Engine::Pixel::Of(color);
    return Base::Format("#{0:X2}{1:X2}{2:X2}", p.R, p.G, p.B);
}

std::string AlphaOf(const Engine::Material& material)
{
    if (material.Keyword("_ALPHATEST_ON"))
        return "cutout";
    return material.Queue() >= Engine::Material::Transparent ? "saydam" : "opak";
}

Json Counts(const std::map<std::string, int32_t>& counts)
{
    std::vector<std::pair<std::string, int32_t>> sorted(counts.begin(), counts.end());
    std::ranges::stable_sort(sorted, std::greater(), &std::pair<std::string, int32_t>::second);
    Json all = Json::MakeObject();
    for (const auto& [name, count] : sorted)
        all.Set(name, count);
    return all;
}

}

Json ZelkGrafikCekim::Audit(const Engine::Scene& sc)
{
    std::set<const Engine::Material*> materials;
    std::map<std::string, int32_t> shaders, alphas;
    const auto renderers = Engine::AllIn<Engine::Renderer>(sc);
    for (const auto& renderer : renderers)
        for (const auto& material : renderer->Materials())
            if (material && materials.insert(material.get()).second) {
                shaders[material->Shader()->Name()]++;
                alphas[AlphaOf(*material)]++;
            }
    const Engine::Quality::Settings& quality = Engine::Quality::Active();
    const Engine::Environment& air = Engine::Environment::Active();
    Json report = Json::MakeObject()
                      .Set("map", sc.Name)
                      .Set("quality", Json::MakeObject()
                                          .Set("renderScale", F(quality.RenderScale))
                                          .Set("msaa", quality.Samples)
                                          .Set("shadowDistance", F(quality.ShadowDistance))
                                          .Set("cascades", quality.ShadowCascades)
                                          .Set("hdr", quality.Hdr)
                                          .Set("depthTex", quality.DepthTexture)
                                          .Set("opaqueTex", quality.OpaqueTexture)
                                          .Set("lodBias", F(quality.LodBias)))
                      .Set("volumes", int32_t(Engine::FindAll<Engine::Volume>().size()))
                      .Set("ambient", Json::MakeObject()
                                          .Set("mode", Base::EnumName(air.AmbientMode))
                                          .Set("sky", Rgb(air.AmbientSky))
                                          .Set("equator", Rgb(air.AmbientEquator))
                                          .Set("ground", Rgb(air.AmbientGround)))
                      .Set("fog", Json::MakeObject()
                                      .Set("mode", Base::EnumName(air.FogMode))
                                      .Set("start", F(air.FogStart))
                                      .Set("end", F(air.FogEnd))
                                      .Set("color", Rgb(air.FogColor)))
                      .Set("skybox", air.Sky ? air.Sky->Name + " / " + air.Sky->Shader()->Name() : "yok")
                      .Set("lights", int32_t(Engine::AllIn<Engine::Light>(sc).size()))
                      .Set("renderers", int32_t(renderers.size()))
                      .Set("materials", int32_t(materials.size()))
                      .Set("shaders", Counts(shaders))
                      .Set("alpha", Counts(alphas));
    if (const auto& sun = air.Sun)
        report.Set("sun", Json::MakeObject()
                              .Set("intensity", F(sun->Intensity))
                              .Set("color", Rgb(sun->Color))
                              .Set("shadows", Base::EnumName(sun->ShadowMode)));
    if (const auto terrain = Engine::FirstIn<Engine::Terrain>(sc); terrain && terrain->Data())
        report.Set("terrain", Json::MakeObject()
                                  .Set("layers", int32_t(terrain->Data()->Layers().size()))
                                  .Set("heights", terrain->Data()->HeightResolution())
                                  .Set("pixelError", F(terrain->PixelError)));
    return report;
}

}
