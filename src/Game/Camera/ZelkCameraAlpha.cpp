/*
 * Fades chosen objects and puts them back as they were. Fading gives the renderers transparent
 * copies of their materials, so originals shared with other objects stay untouched, and then
 * scales colour alpha and cutoff on those copies. A fade doesn't remember the originals:
 * ZelkCameraAlpha saves materials and shadow mode before it begins one, and returns them once the
 * object is no longer wanted.
 */
#include "Game/Camera/ZelkCameraAlpha.h"

#include "Base/Numbers.h"

namespace Zelk::Game {

using Engine::Material;
using Engine::Property;
using Engine::Ref;
using Engine::Renderer;

namespace {

bool IsFadable(const Renderer& renderer, const ZelkFade::Skip& skip)
{
    return renderer.RendererKind() != Renderer::Kind::Particles && !(skip && skip(renderer));
}

/// Of the names that shaders have for one thing, the one that this material's has.
std::optional<Property> Called(const Material& material, std::initializer_list<Property> names)
{
    // The order of the names is their rank: the first that the material has wins.
    for (const Property name : names)
        if (material.Has(name))
            return name;
    return std::nullopt;
}

/// Paints nothing, but keeps what is farther away from being painted after it.
std::shared_ptr<Material> DepthOf(const Material& faded)
{
    static const std::pair<Property, Engine::Blend> nothing[] = {{"_SrcBlend", Engine::Blend::Zero},
                                                                 {"_AlphaSrcBlend", Engine::Blend::Zero},
                                                                 {"_DstBlend", Engine::Blend::One},
                                                                 {"_AlphaDstBlend", Engine::Blend::One}};
    const auto depth = faded.Copy();
    // Zero times the new colour plus one times the old leaves the picture as it is.
    for (const auto& [name, factor] : nothing)
        depth->SetFloat(name, float(factor));
    // MakeTransparent has turned depth writing off in the material copied here, so it must come
    // back on.
    depth->SetFloat("_ZWrite", 1);
    return depth;
}

}

ZelkFade ZelkFade::Begin(const Ref<Engine::Node>& root, const Skip& skip)
{
    static const Property tint("baseColorFactor"), tintOfOurs("_BaseColor"), plainTint("_Color");
    static const Property cutoff("alphaCutoff"), cutoffOfOurs("_Cutoff");
    ZelkFade fade;
    if (!root)
        return fade;
    for (const Ref<Renderer>& renderer : root->All<Renderer>(true)) {
        if (!IsFadable(*renderer, skip))
            continue;
        auto materials = renderer->Materials();
        for (std::shared_ptr<Material>& material : materials) {
            if (!material)
                continue;
            material = material->Copy();
            MakeTransparent(*material);
            Faded faded{.Material = material,
                        .Tint = Called(*material, {tint, tintOfOurs, plainTint}),
                        .Cutoff = Called(*material, {cutoff, cutoffOfOurs})};
            // Kept from before any Set, so that each Set starts from the original value and
            // repeated calls don't add up.
            if (faded.Tint)
                faded.Color = material->Color(*faded.Tint);
            if (faded.Cutoff)
                faded.CutoffValue = material->Float(*faded.Cutoff);
            fade._mats.push_back(std::move(faded));
        }
        // A crown is dozens of sheets one behind the other, which would add up to a wall: only the nearest may show.
        if (materials.size() == 1 && materials[0] && materials[0]->Keyword("_YAPRAK"))
            materials.insert(materials.begin(), DepthOf(*materials[0]));
        renderer->SetMaterials(std::move(materials));
        renderer->CastShadows = Renderer::Shadows::Off;
    }
    return fade;
}

void ZelkFade::Set(float a)
{
    constexpr float leastCutoff = 0.001f;
    a = Base::Clamp01(a);
    for (const Faded& faded : _mats) {
        if (faded.Tint)
            faded.Material->SetColor(*faded.Tint, faded.Color.WithAlpha(faded.Color.A * a));
        // The cutoff shrinks along with the alpha, from 0.5 to 0.2 at a = 0.4; otherwise a fading
        // cut-out would fall below it and vanish early. The lower bound keeps it above zero.
        if (faded.CutoffValue > 0)
            faded.Material->SetFloat(*faded.Cutoff, std::max(faded.CutoffValue * a, leastCutoff));
    }
}

void ZelkFade::MakeTransparent(Material& material)
{
    static const std::pair<Property, float> values[] = {
        {"_Surface", 1},
        {"_SrcBlend", float(Engine::Blend::SrcAlpha)},
        {"_DstBlend", float(Engine::Blend::OneMinusSrcAlpha)},
        {"_AlphaDstBlend", float(Engine::Blend::OneMinusSrcAlpha)},
        {"_ZWrite", 0},
        {"_AlphaToMask", 0},
    };
    material.SetTag("RenderType", "Transparent");
    material.SetKeyword("_SURFACE_TYPE_TRANSPARENT", true);
    // Shaders differ in what they offer, so only properties that the material has are set.
    for (const auto& [name, value] : values)
        if (material.Has(name))
            material.SetFloat(name, value);
    material.SetPass("ShadowCaster", false);
    material.SetQueue(Material::Transparent);
}

// ---- what stands in the way

bool ZelkCameraAlpha::Skip(const Renderer& renderer) { return renderer.RendererKind() == Renderer::Kind::Text; }

bool ZelkCameraAlpha::IsFaded(const Object& object) const
{
    return object && std::any_of(_on.begin(), _on.end(), [&](const Entry& entry) { return entry.Node == object; });
}

// `want` is the whole set: what it lacks is given back, what is new is faded. Objects already
// faded are left as they are, so `alpha` reaches only the new ones.
void ZelkCameraAlpha::Apply(const std::vector<Object>& want, float alpha)
{
    // An entry whose node is gone also counts as unwanted and is dropped. GiveBack calls Restored
    // while _on is being filtered, so that callback must not call Apply or Restore.
    std::erase_if(_on, [&](const Entry& entry) {
        const bool isWanted = entry.Node && std::find(want.begin(), want.end(), entry.Node) != want.end();
        if (!isWanted)
            GiveBack(entry);
        return !isWanted;
    });
    for (const Object& object : want) {
        if (!object || IsFaded(object))
            continue;
        Entry entry{.Node = object};
        // Must come before Begin, which replaces the materials and turns shadows off. The same
        // test as in Begin makes sure that each renderer it changes has been saved.
        for (const Ref<Renderer>& renderer : object->All<Renderer>(true))
            if (IsFadable(*renderer, &Skip))
                entry.Saved.push_back({renderer, renderer->Materials(), renderer->CastShadows});
        entry.Fade = ZelkFade::Begin(object, &Skip);
        entry.Fade.Set(alpha);
        _on.push_back(std::move(entry));
    }
}

void ZelkCameraAlpha::Restore(const Object& object)
{
    std::erase_if(_on, [&](const Entry& entry) {
        const bool isIt = object && entry.Node == object;
        if (isIt)
            GiveBack(entry);
        return isIt;
    });
}

void ZelkCameraAlpha::GiveBack(const Entry& entry)
{
    // Renderers may have gone since they were saved; the others still get theirs back.
    for (const Before& before : entry.Saved)
        if (before.Renderer) {
            before.Renderer->SetMaterials(before.Materials);
            before.Renderer->CastShadows = before.CastShadows;
        }
    if (Restored && entry.Node)
        Restored(entry.Node);
}

}
