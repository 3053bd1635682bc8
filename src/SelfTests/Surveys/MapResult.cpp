/*
 * Turns what was seen on one map into counters, a status and text. Materials sends renderers
 * through MaterialAudit, which raises the counters of the result directly and tallies the wording
 * of its findings; Pixels judges a picture by samples. Both hand their complaints to Issue, which
 * keeps the text and worsens the status. ToJson and Summary only read what has gathered. Materials
 * reads terrain and adds to its counters without clearing them, so terrain has to be set before,
 * and a second call counts on top of the first.
 */
#include "SelfTests/Surveys/MapResult.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/Picture.h"
#include "Engine/Render/Renderer.h"
#include "SelfTests/Scenario.h"

#include <cmath>
#include <span>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Ref;
using Engine::Renderer;

namespace {

/// Counts what is wrong with renderers, into a result and by the text of each finding.
class MaterialAudit {
public:
    explicit MaterialAudit(MapResult& result) : _result(result) {}

    void Look(const Engine::Node& root)
    {
        // Inactive renderers and the kinds in WithoutSlots are not even counted, so a map that
        // shows nothing but terrain ends with renderers at 0.
        for (const Ref<Renderer>& renderer : root.All<Renderer>())
            if (renderer->Active() && !IsOneOf(*renderer, WithoutSlots))
                Look(*renderer);
    }

    // Sorts a copy by falling count. The sort is stable, so equal counts stay in the order they
    // were first seen: A twice, B five times and C twice give "B×5; A×2; C×2".
    std::string MostFrequent() const
    {
        constexpr size_t most = 6;
        auto sorted = _findings;
        std::ranges::stable_sort(sorted, std::greater(), &Finding::second);
        std::vector<std::string> texts;
        // A span may not be asked for more elements than it has, hence the minimum with the size.
        for (const auto& [text, count] : std::span(sorted).first(std::min(most, sorted.size())))
            texts.push_back(Format("{0}×{1}", text, count));
        return Base::Join(texts, "; ");
    }

private:
    using Kind = Renderer::Kind;
    using Finding = std::pair<std::string, int32_t>;
    static constexpr Kind WithoutSlots[] = {Kind::Particles, Kind::Terrain, Kind::Text};    // they bring their own looks
    static constexpr Kind WithoutTexture[] = {Kind::Trail, Kind::Line, Kind::Sprite};

    static bool IsOneOf(const Renderer& renderer, std::span<const Kind> kinds)
    {
        return std::ranges::find(kinds, renderer.RendererKind()) != kinds.end();
    }

    static bool LacksTexture(const Renderer& renderer, const Engine::Material& material)
    {
        static const Engine::Property baseMap("_BaseMap"), mainTexture("_MainTex");
        const bool mayBePlain = IsOneOf(renderer, WithoutTexture) || material.Name.starts_with("Zelk_Isaret")
                                || Base::Contains(material.Shader()->Name(), "Water");
        // One texture in either property is enough, and a material that has neither property is
        // left alone.
        return !mayBePlain && (material.Has(baseMap) || material.Has(mainTexture)) && !material.Own().Texture(baseMap)
               && !material.Own().Texture(mainTexture);
    }

    void Look(const Renderer& renderer)
    {
        _result.renderers++;
        // A renderer without any slots adds one here and nothing to the tally of texts; an empty
        // slot adds one below, under the name of its node.
        _result.noMaterial += renderer.Materials().empty();
        for (const auto& material : renderer.Materials()) {
            // The order matters: the empty slot comes first because the later tests dereference
            // the material. A slot gets one finding at most, so a placeholder isn't told again as
            // lacking its texture.
            if (!material)
                Add(_result.noMaterial, renderer.MyNode().Name + ": materyal yok");
            else if (material->Shader() == Engine::Shader::Broken() || !material->Shader()->Supported())
                Add(_result.errorShader, Format("{0} [{1}]", material->Name, material->Shader()->Name()));
            else if (material->Name.starts_with("ZELK_YerTutucu"))
                Add(_result.placeholders, "yer tutucu kutu (harita nesnesinin glb'si yok)");
            else if (LacksTexture(renderer, *material))
                Add(_result.noTexture, material->Name + " (doku yok)");
        }
    }

    // `counter` is one of the result's own fields, so the number and the tally of texts grow
    // together.
    void Add(int32_t& counter, const std::string& text)
    {
        counter++;
        if (const auto known = std::ranges::find(_findings, text, &Finding::first); known != _findings.end())
            known->second++;
        else
            _findings.emplace_back(text, 1);
    }

    MapResult& _result;
    std::vector<Finding> _findings;    // as they were first seen
};

// JSON has no NaN or infinity, and groundDy stays NaN where no height was measured, so such a
// value becomes an empty Json.
Base::Json Number(float value) { return std::isfinite(value) ? Scenario::F(value) : Base::Json(); }

}

void MapResult::Issue(std::string text, bool broken)
{
    issues.push_back(std::move(text));
    // The status only gets worse: an ordinary issue turns "TAMAM" into "SORUNLU" but leaves
    // "KIRIK" as it is, while a broken one always sets "KIRIK".
    if (broken || status == "TAMAM")
        status = broken ? "KIRIK" : "SORUNLU";
}

void MapResult::Materials(const std::vector<Ref<Engine::Scene>>& scenes, const Ref<Engine::Node>& extra)
{
    MaterialAudit audit(*this);
    for (const auto& each : scenes)
        if (each)
            for (const auto& root : each->Roots())
                audit.Look(*root);
    if (extra)
        audit.Look(*extra);
    badMaterials = audit.MostFrequent();

    if (renderers == 0 && terrain)
        notes = "yalnız arazi (haritada nesne kaydı yok)";
    else if (renderers == 0)
        Issue("haritada görünür nesne yok", Broken);
    // One issue for each kind that occurred, however often. None passes Broken, so these alone
    // can't bring the status beyond "SORUNLU".
    for (const auto& [count, text] : {std::pair{errorShader, "{0} pembe/desteklenmeyen gölgelendirici"},
                                      {noMaterial, "{0} materyalsiz yuva"},
                                      {noTexture, "{0} dokusuz materyal"},
                                      {placeholders, "{0} yer tutucu gri kutu (harita nesnesinin modeli yok)"}})
        if (count > 0)
            Issue(Format(text, count));
}

void MapResult::Pixels(const Engine::Picture& picture)
{
    constexpr size_t stride = 7;
    constexpr float mostPinkPercent = 0.5f, leastLuminance = 6;
    double samples = 0, pink = 0, luminance = 0;
    // A picture of 960×540 has 518400 pixels and gives 74058 samples. As 960 leaves 1 when divided
    // by 7, the sampled columns shift from row to row.
    for (size_t i = 0; i < picture.Pixels.size(); i += stride) {
        const Engine::Pixel pixel = picture.Pixels[i];
        samples++;
        // Strong red and blue with little green: (255, 0, 255) counts, (255, 80, 255) does not.
        pink += pixel.R > 200 && pixel.B > 200 && pixel.G < 70;
        luminance += 0.299 * pixel.R + 0.587 * pixel.G + 0.114 * pixel.B;
    }
    // The divisor is at least 1, so an empty picture gives 0 for both values and is then reported
    // as black.
    pinkPct = float(pink * 100 / std::max(samples, 1.0));
    meanLum = float(luminance / std::max(samples, 1.0));
    if (pinkPct > mostPinkPercent)
        Issue(Format("ekranda %{0:0.0} pembe piksel", pinkPct));
    if (meanLum < leastLuminance)
        Issue("ekran kapkara");
}

Base::Json MapResult::ToJson() const
{
    Base::Json json;
    json.Set("scene", scene).Set("map", map).Set("name", name).Set("sceneType", sceneType).Set("mode", mode);
    json.Set("status", status).Set("loadSec", Number(loadSec)).Set("terrain", terrain).Set("walkGrid", walkGrid);
    json.Set("spawnWalkable", spawnWalkable).Set("onGround", onGround).Set("groundDy", Number(groundDy));
    json.Set("walks", walks).Set("walked", Number(walked)).Set("setPos", setPos);
    json.Set("npcEvents", npcEvents).Set("npcs", npcs).Set("monsters", monsters).Set("capsules", capsules);
    json.Set("missingModels", missingModels).Set("renderers", renderers).Set("noMaterial", noMaterial);
    json.Set("errorShader", errorShader).Set("noTexture", noTexture).Set("placeholders", placeholders);
    json.Set("badMaterials", badMaterials).Set("pinkPct", Number(pinkPct)).Set("meanLum", Number(meanLum)).Set("radar", radar);
    json.Set("errors", errors).Set("exceptions", exceptions).Set("errorLines", errorLines);
    return json.Set("shot", shot).Set("notes", notes).Set("issues", Base::Join(issues, "; "));
}

std::string MapResult::Summary() const
{
    // Two calls, and the placeholders of the second start again at {0}. The figure after "pembe"
    // is errorShader, a count of material slots, and not pinkPct.
    return Format("  → {0} yükleme {1:0.0} sn, NPC {2} (canavar {3}, kapsül {4}), oluşturucu {5}, ", status, loadSec, npcs,
                  monsters, capsules, renderers)
           + Format("pembe {0}, dokusuz {1}, radar {2}, hata {3}/{4}; {5}", errorShader, noTexture, radar ? "var" : "YOK", errors,
                    exceptions, Base::Join(issues, "; "));
}

}
