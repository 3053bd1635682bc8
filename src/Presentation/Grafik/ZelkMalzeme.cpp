/*
 * Swaps the materials on mesh renderers for converted copies and can swap them back. A walk over a
 * node tree decides for each renderer, from the two flags and from what the renderer belongs to,
 * whether its slots get an upgrade or their source again. Upgrades are made on first demand and
 * cached by source, kind and map, with a second table that leads from an upgrade back to its
 * source. SetEnabled sets the flags and has to run before the other calls have an effect.
 */
#include "Presentation/Grafik/ZelkMalzeme.h"

#include "Engine/Animation/Animator.h"
#include "Game/Units/ZelkAvatar.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "Presentation/Grafik/ZelkGrafikAyar.h"
#include "Presentation/Grafik/ZelkZemin.h"

#include <unordered_map>

namespace Zelk::Grafik {

using namespace Engine;
using Kind = ZelkMalzeme::Kind;

namespace {

using Shared = std::shared_ptr<Material>;

// One source can have several of these, as the kind and, for scenery, the map change the result.
struct Upgraded {
    Kind For;
    std::string Scene;    // of scenery, which takes on the ground of its map
    Shared Result;        // null for a transparent one
};
struct Family {
    // Holding the source keeps its address from being reused, which matters because Up is keyed by
    // that address.
    Shared Source;
    std::vector<Upgraded> Upgrades;
};

auto& Up = *new std::unordered_map<const Material*, Family>;
// Leads from an upgrade to the key of its family in Up. SourceOf relies on that family being
// there, so entries of both tables have to go together.
auto& Down = *new std::unordered_map<const Material*, const Material*>;

Kind KindOf(const Node& node)
{
    // The marker is asked first, so an avatar below a marker with oyunIci set is a unit and not a
    // preview.
    if (const auto marker = node.FindAbove<ZelkBirim>())
        return marker->oyunIci ? Kind::Unit : Kind::Preview;
    return node.FindAbove<Game::ZelkAvatar>() ? Kind::Preview : Kind::Scenery;
}

Shared SourceOf(const Shared& material)
{
    // Null for a material that wasn't made here, which leaves its slot as it is.
    const auto found = Down.find(material.get());
    return found == Down.end() ? nullptr : Up.at(found->second).Source;
}

bool IsTransparent(const Material& material) { return material.Queue() > 2899 || material.Float("_Surface") > 0.5f; }

Shared Convert(const Material& source, Kind kind)
{
    const auto made = std::make_shared<Material>(ZelkMalzeme::OrtamShader());
    made->Name = source.Name + "_zelk";
    made->SetTexture("_BaseMap", source.Texture("baseColorTexture"));
    made->SetScaleOffset("_BaseMap", source.Scale("baseColorTexture"), source.Offset("baseColorTexture"));
    made->SetColor("_BaseColor", source.Color("baseColorFactor"));
    made->SetFloat("_Metallic", source.Float("metallicFactor"));
    // Roughness is turned round: 0.3 becomes a smoothness of 0.7, and anything above 1 ends at 0.
    made->SetFloat("_Smoothness", std::clamp(1 - source.Float("roughnessFactor"), 0.0f, 1.0f));
    made->SetFloat("_Cull", source.Float("_Cull"));
    if (source.Own().Has("normalTexture")) {
        made->SetTexture("_BumpMap", source.Texture("normalTexture"));
        made->SetFloat("_BumpScale", source.Float("normalTexture_scale"));
        made->SetKeyword("_NORMALMAP", true);
    }
    // The brightest channel decides, so a pure blue glow counts, while black leaves emission off.
    if (const Color glow = source.Color("emissiveFactor"); std::max({glow.R, glow.G, glow.B}) > 0.001f) {
        made->SetColor("_EmissionColor", glow);
        made->SetTexture("_EmissionMap", source.Texture("emissiveTexture"));
        made->SetKeyword("_EMISSION", true);
    }
    const bool isCutOut = source.Keyword("_ALPHATEST_ON") || source.Float("_AlphaClip") > 0.5f;
    if (isCutOut) {
        made->SetKeyword("_ALPHATEST_ON", true);
        made->SetFloat("_AlphaClip", 1);
        made->SetFloat("_Cutoff", source.Float("alphaCutoff"));
        made->SetFloat("_AlphaToMask", 1);
        made->SetTag("RenderType", "TransparentCutout");
    }
    made->SetQueue(isCutOut ? Material::CutOut : Material::Opaque);
    made->SetFloat("_OtoNormalCarpan", isCutOut ? 0.5f : 1);
    // The comparisons become 1 or 0: a unit has both flags, a preview just _Karakter, and scenery
    // neither.
    made->SetFloat("_Karakter", kind != Kind::Scenery);
    made->SetFloat("_Birim", kind == Kind::Unit);
    return made;
}

}

std::shared_ptr<Shader> ZelkMalzeme::OrtamShader()
{
    // Missing settings count as a missing shader, so callers have one null to check.
    const ZelkGrafikAyar* const ayar = ZelkGrafikAyar::Instance();
    return ayar ? Shader::Find(ayar->ortamShader) : nullptr;
}

size_t ZelkMalzeme::Converted()
{
    size_t count = 0;
    for (const auto& [_, family] : Up)
        count += family.Upgrades.size();
    return count;
}

void ZelkMalzeme::SetEnabled(bool on)
{
    const bool hasShader = OrtamShader() != nullptr;
    if (Enabled == on && Aktif == hasShader)
        return;
    // Both flags must be set before the walk, since ProcessRenderer reads them. If the tier
    // doesn't want upgrades, the same walk gives scenery and previews their sources back.
    Aktif = hasShader;
    Enabled = on && hasShader;
    for (const Ref<Scene>& scene : Scene::All())
        for (const Ref<Node>& root : scene->Roots())
            Process(root, true);
    // A node that was reached through its scene already comes to no harm: what has been traded
    // once finds no further partner.
    for (const Ref<Animator>& animator : FindAll<Animator>())
        Process(&animator->MyNode(), true);
}

void ZelkMalzeme::UpgradeScene(const Ref<Scene>& scene)
{
    if (Enabled && scene)
        for (const Ref<Node>& root : scene->Roots())
            Process(root, true);
}

void ZelkMalzeme::Upgrade(const Ref<Node>& node)
{
    // Asks for Aktif and not Enabled, because a unit is upgraded in low tiers too.
    if (Aktif)
        Process(node, true);
}

void ZelkMalzeme::Process(const Ref<Node>& node, bool upgrade)
{
    if (!node)
        return;
    for (const auto& component : node->Components())
        if (auto* const renderer = dynamic_cast<Renderer*>(component.get()))
            ProcessRenderer(*renderer, upgrade);
    for (const auto& child : node->Children())
        Process(child.get(), upgrade);
}

bool ZelkMalzeme::IsPlain(const Renderer& renderer)
{
    return std::ranges::any_of(renderer.Materials(),
                               [](const Shared& material) { return material && material->Shader()->Name() == GltfPbr; });
}

void ZelkMalzeme::ProcessRenderer(Renderer& renderer, bool upgrade)
{
    if (renderer.RendererKind() != Renderer::Kind::Mesh && renderer.RendererKind() != Renderer::Kind::SkinnedMesh)
        return;
    // This shortcut holds just while Enabled is set; otherwise a renderer without plain materials
    // may still have to get its sources back.
    if (upgrade && Enabled && !IsPlain(renderer))    // what it stands in needn't be searched
        return;
    const Kind kind = KindOf(renderer.MyNode());
    // With a shader but a tier that doesn't want it, a unit gets its upgrade and the rest go back
    // to their sources. Without upgrade, all go back.
    const bool isWanted = upgrade && Aktif && (Enabled || kind == Kind::Unit);
    for (size_t slot = 0; slot < renderer.Materials().size(); slot++) {
        const Shared& material = renderer.Materials()[slot];
        if (const Shared other = isWanted ? Get(material, kind, renderer.MyNode().Scene().Name) : SourceOf(material))
            renderer.SetMaterial(other, slot);
    }
}

Shared ZelkMalzeme::Get(const Shared& source, Kind kind, std::string_view scene)
{
    // What takes no light has nothing to gain, and would turn dark.
    if (!source || source->Shader()->Name() != GltfPbr || source->Keyword("_UNLIT") || !OrtamShader())
        return nullptr;
    // Units and previews don't depend on the map, so they share one result across maps, where
    // scenery gets one for each.
    if (kind != Kind::Scenery)
        scene = {};
    Family& family = Up.try_emplace(source.get(), source).first->second;
    for (const Upgraded& known : family.Upgrades)
        if (known.For == kind && known.Scene == scene)
            return known.Result;

    // A null result is cached as well, so a transparent material is counted in Skipped once for
    // each kind and map, not on each request.
    Shared made;
    if (IsTransparent(*source))
        Skipped++;
    else {
        made = Convert(*source, kind);
        // Has to follow Convert, which sets the _BaseMap passed here.
        ZelkZemin::Malzeme(made, made->Texture("_BaseMap"), scene);
        Down[made.get()] = source.get();
    }
    family.Upgrades.push_back({kind, std::string(scene), made});
    return made;
}

void ZelkMalzeme::ReleaseUnused()
{
    // A count of 1 means that the cache alone holds a material. The whole family stays while its
    // source or one upgrade is in use, as a renderer with the upgrade may need the source again.
    std::erase_if(Up, [](const auto& entry) {
        const auto& [source, upgrades] = entry.second;
        if (source.use_count() > 1
            || std::ranges::any_of(upgrades, [](const Upgraded& each) { return each.Result.use_count() > 1; }))
            return false;
        // Must come before the family goes, while the addresses are still those of living
        // materials. A transparent one gives a null key, which Down doesn't hold.
        for (const Upgraded& each : upgrades)
            Down.erase(each.Result.get());
        return true;
    });
}

void ZelkMalzeme::Forget()
{
    // Upgrades still on renderers live on through their own references, but their sources can't be
    // found afterwards, so trading back has to come first.
    Aktif = Enabled = false;
    Up.clear();
    Down.clear();
}

}
