/*
 * Switches the finer ground on by tier and puts texture sets on terrains and materials. `Uygula`
 * stores the tier in `_ayar` and hands its values to the shaders as globals; `Arazi` reads
 * `_ayar`, so the tier has to be set before it. `Arazi` and `Malzeme` look up a set by the name of
 * the texture already in place. If it is not ready, they ask for it and call themselves again once
 * it has come.
 */
#include "Presentation/Grafik/ZelkZemin.h"

#include "Base/Log.h"
#include "Base/Switch.h"
#include "Base/Text.h"

namespace Zelk::Grafik {

using namespace Engine;
using Set = ZelkZeminTablosu::Set;

namespace {

/// On a terrain: what was asked of it last. A set that arrives late must not bring back what has been taken off since.
struct GroundWish : Component {
    bool Shaded = false;
};

// A picture of one pixel whose normal points straight out, so the detail slot has a neutral
// texture when the table brings none.
const std::shared_ptr<Texture>& FlatNormals()
{
    static const auto& flat = *new auto(std::make_shared<Texture>(Picture(1, 1, {128, 128, 255, 255})));
    return flat;
}

/// The ready sets of a terrain's layers. The others are added to `pending`.
PropertyBlock BlockOf(const Terrain& terrain, const ZelkZeminTablosu& table, std::vector<const Set*>& pending)
{
    PropertyBlock block;
    // Layers without a ready set keep 0 in `on` and 1 in the others. With sets on layers 0 and 2,
    // `_ZelkZVar` becomes (1, 0, 1, 0).
    std::array<float, TerrainData::MostLayers> on{}, scale{1, 1, 1, 1}, strength{1, 1, 1, 1};
    std::vector<std::string> applied;
    const auto& layers = terrain.Data()->Layers();
    for (size_t i = 0; i < layers.size(); i++) {
        const std::shared_ptr<Texture>& own = layers[i].Diffuse;
        const Set* const set = own ? table.Bul(own->Name, terrain.MyNode().Scene().Name) : nullptr;
        if (set && !set->Hazir())
            pending.push_back(set);
        else if (set && set->Normal() && set->Maske()) {
            // The normal and mask pictures are required, but the colour is not: without one the
            // layer keeps its own.
            block.SetTexture(Base::Format("_ZelkZRenk{0}", i), set->Renk() ? set->Renk() : own);
            block.SetTexture(Base::Format("_ZelkZNormal{0}", i), set->Normal());
            block.SetTexture(Base::Format("_ZelkZMaske{0}", i), set->Maske());
            on[i] = 1, scale[i] = set->olcek, strength[i] = set->normalGuc;
            applied.push_back(Base::Format("{0}:{1}", i, own->Name));
        }
    }
    if (applied.empty())
        return block;
    for (const auto& [name, each] : {std::pair{"_ZelkZVar", on}, {"_ZelkZOlcek", scale}, {"_ZelkZNormalGuc", strength}})
        block.SetVector(name, {each[0], each[1], each[2], each[3]});
    block.SetVector("_ZelkZBoyut", {terrain.Size().X, terrain.Size().Z, 0, 0});
    ZelkZemin::Log("arazi " + terrain.MyNode().Name + ": katman " + Base::Join(applied, ", "));
    return block;
}

}

// Indexed by tier. Tier 0 is all defaults and therefore off.
const std::array<ZelkZemin::Ayar, 4> ZelkZemin::Kademeler{{
    {},
    {.acik = true, .detayMesafe = 1, .gecis = 0.18f, .susleme = 1},
    {.acik = true, .parallax = 1, .derinlik = 0.045f, .detay = 0.55f, .detayMesafe = 14, .gecis = 0.15f, .susleme = 1},
    {.acik = true, .parallax = 2, .derinlik = 0.06f, .adim = 18, .detay = 0.7f, .detayMesafe = 22, .gecis = 0.12f, .susleme = 1},
}};
ZelkZemin::Ayar ZelkZemin::_ayar;

const Base::Switch withoutFinerGround(ZelkZemin::KapaliArg, "the ground stays as the map has it");

bool ZelkZemin::Etkin() { return ZelkZeminTablosu::Instance() && !withoutFinerGround.IsGiven(); }

void ZelkZemin::Log(std::string_view line) { Base::Log::Info("[ZELK-ZEMIN] {0}", line); }

// A tier outside the table counts as off: with four tiers, 4 and -1 both give a default `Ayar`.
// The globals are written in that case too, so the values of an earlier tier do not linger.
void ZelkZemin::Uygula(int32_t kademe)
{
    _ayar = Etkin() && kademe >= 0 && size_t(kademe) < Kademeler.size() ? Kademeler[size_t(kademe)] : Ayar();
    const ZelkZeminTablosu* const table = ZelkZeminTablosu::Instance();
    const std::shared_ptr<Texture> detail = table ? table->detayNormal : nullptr;
    for (const auto& [name, value] : {std::pair{"_ZelkZemin", float(_ayar.acik)},
                                      {"_ZelkZParallax", float(_ayar.parallax)},
                                      {"_ZelkZDerinlik", _ayar.derinlik},
                                      {"_ZelkZAdim", _ayar.adim},
                                      {"_ZelkZDetay", detail ? _ayar.detay : 0},
                                      {"_ZelkZDetayOlcek", DetayOlcek},
                                      {"_ZelkZDetayMesafe", _ayar.detayMesafe},
                                      {"_ZelkZGecis", _ayar.gecis}})
        Shader::Globals().SetFloat(name, value);
    Shader::Globals().SetTexture("_ZelkZDetayNormal", detail ? detail : FlatNormals());
}

// Puts the sets that are ready on the terrain at once and the rest together when the last has
// arrived. When shading is not wanted, an empty block replaces what was there.
void ZelkZemin::Arazi(const Ref<Terrain>& terrain, bool araziShader, const ZelkZeminTablosu* table)
{
    if (!terrain || !terrain->Data())
        return;
    const Ref<GroundWish> wish = terrain->MyNode().Get<GroundWish>();
    wish->Shaded = araziShader && table && _ayar.acik && table->Kapsamda(terrain->MyNode().Scene().Name);
    std::vector<const Set*> pending;
    terrain->SetBlock(wish->Shaded ? BlockOf(*terrain, *table, pending) : PropertyBlock());

    // The count is complete before the first request, so a callback that runs at once cannot reach
    // 0 early. A set used by two layers is listed, requested and counted twice.
    const auto left = std::make_shared<size_t>(pending.size());
    for (const Set* set : pending)
        set->Yukle([=] {
            // `wish` holds the latest request, not the one that started this load. If shading was
            // turned off in the meantime, the late sets are dropped.
            if (--*left == 0 && wish && wish->Shaded)
                Arazi(terrain, araziShader, table);
        });
}

// The lookup goes by `baseTex` and not by the material's current picture, because that one may be
// replaced below. Materials without `_ZelkZVar` are left alone.
void ZelkZemin::Malzeme(const std::shared_ptr<Material>& material, const std::shared_ptr<Texture>& baseTex,
                        std::string_view sahne, const ZelkZeminTablosu* table)
{
    if (!table || !material || !baseTex || !table->Kapsamda(sahne))
        return;
    const Set* const set = table->Bul(baseTex->Name, sahne);
    if (!set || !material->Has("_ZelkZVar"))
        return;
    if (!set->Hazir())
        return set->Yukle([kept = std::weak_ptr(material), baseTex, scene = std::string(sahne), table] {
            Malzeme(kept.lock(), baseTex, scene, table);
        });
    if (!set->Normal() || !set->Maske())
        return;
    if (set->Renk()) {
        material->SetTexture("_BaseMap", set->Renk());
        material->SetScaleOffset("_BaseMap", material->Scale("_BaseMap") * set->olcek, material->Offset("_BaseMap"));
        // White lets the set's own colours through untinted; the alpha is kept because it belongs
        // to the material.
        material->SetColor("_BaseColor", {1, 1, 1, material->Color("_BaseColor").A});
    }
    material->SetTexture("_ZelkZNormal", set->Normal());
    material->SetTexture("_ZelkZMaske", set->Maske());
    material->SetFloat("_ZelkZNormalGuc", set->normalGuc);
    material->SetFloat("_ZelkZDerinlikCarpan", set->derinlik);
    material->SetFloat("_ZelkZVar", 1);
    material->SetKeyword("_ZELK_ZEMIN", true);
}

}
