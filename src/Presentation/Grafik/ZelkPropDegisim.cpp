/*
 * Swaps old map props for finer models according to a table, and swaps them back when the tier or
 * the switch no longer allows them. Apply walks the scene, looks up each prop's row and compares
 * what is wanted with what hangs below the prop, so it can be called again at any time and changes
 * only what differs. The new model is a child of the old node, found again by its name, and itself
 * remembers which renderers were switched off for it. The old node is never removed, which is what
 * makes the way back possible.
 */
#include "Presentation/Grafik/ZelkPropDegisim.h"

#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/DataAsset.h"
#include "Engine/Render/Renderer.h"
#include "Game/Map/ZelkWalkSurface.h"
#include "Presentation/Grafik/ZelkMalzeme.h"

namespace Zelk::Grafik {

using namespace Engine;
using Satir = ZelkPropTablosu::Satir;

namespace {

const Assets::Data<ZelkPropTablosu> propTableKind;

/// On the new model: what was switched off for it.
struct HiddenOriginal : Component {
    std::vector<Ref<Renderer>> Renderers;
};

// Joins the world bounds of all renderers but particles, leaving out what is below "without".
// Nothing comes back if no renderer remains.
std::optional<Vec3> SizeOf(const Node& node, const Node* without = nullptr)
{
    std::optional<Bounds> all;
    for (const Ref<Renderer>& each : node.All<Renderer>(true))
        if (each->RendererKind() != Renderer::Kind::Particles && !(without && each->MyNode().IsBelow(*without)))
            all ? all->Include(each->WorldBounds()) : void(all = each->WorldBounds());
    return all ? std::optional(all->Size()) : std::nullopt;
}

// A scattered but repeatable angle from 0 up to 360, made from X and Z alone: a prop taken away
// and replaced again faces the same way. At the origin it is 0.
float YawAt(const Vec3& place)
{
    return std::fmod(std::fabs(std::sin(place.X * 12.9898f + place.Z * 78.233f) * 43758.547f), 360.0f);
}

void Replace(Node& old, const Satir& row)
{
    const Ref<Node> fine = row.yeni->Clone(&old);
    fine->Name = ZelkPropDegisim::Tag;
    fine->SetPosition(row.kayma);
    fine->SetRotation(Quat::Euler(0, (row.rastgeleDonus ? YawAt(old.WorldPosition()) : 0) + row.donusY, 0));
    fine->SetScale(row.olcek);
    // The row's own scale has to be set by now, since FitSize measures the model as it stands and
    // multiplies that scale.
    if (row.boyaUydur || row.genislikOran > 0)
        ZelkPropDegisim::FitSize(old, *fine, row);
    ZelkPropDegisim::SetOriginal(old, *fine, false);
    ZelkMalzeme::Upgrade(fine);
    ZelkPropDegisim::Replaced++;
}

}

bool ZelkPropTablosu::Korunan(std::string_view model)
{
    return Base::StartsWithIgnoreCase(model, "SS_") || Base::FindIgnoreCase(model, "Song") != model.npos;
}

const Satir* ZelkPropTablosu::Find(std::string_view model) const
{
    // Protection comes before the rows, so not even a row with a bare "*" reaches such a model.
    if (model.empty() || Korunan(model))
        return nullptr;
    // The first usable match wins, so narrow rows belong above wide ones. All stars at the end are
    // cut: "House*" and "House**" both match "house_01", and "*" alone leaves an empty beginning
    // that matches everything.
    for (const Satir& row : satirlar) {
        const std::string_view name = row.orijinal;
        if (row.aktif && row.yeni
            && (name.ends_with('*') ? Base::StartsWithIgnoreCase(model, name.substr(0, name.find_last_not_of('*') + 1))
                                    : Base::EqualsIgnoreCase(model, name)))
            return &row;
    }
    return nullptr;
}

const Base::Switch withoutFinerProps("-zelkPropKapali", "houses and trees stay as the map has them");

bool ZelkPropDegisim::Off() { return withoutFinerProps.IsGiven(); }

const ZelkPropTablosu* ZelkPropDegisim::Table()
{
    // Loaded once and never freed, so the pointer given out stays valid to the end of the program.
    // The local table replaces the general one entirely, but only if it has rows; the result may
    // be null, which Apply accepts.
    static const auto& table = *new auto([] {
        const auto local = Assets::Load<ZelkPropTablosu>(ZelkPropTablosu::YerelResourcePath);
        return local && !local->satirlar.empty() ? local : Assets::Load<ZelkPropTablosu>(ZelkPropTablosu::ResourcePath);
    }());
    return table.get();
}

bool ZelkPropDegisim::Eligible(const Map::ZelkMapObject& prop, const Satir& row)
{
    using enum Map::ZelkMapObjectKind;
    if (prop.kind == Effect || prop.kind == GhostNpc || (prop.kind == Building && !row.yapiKatmani))
        return false;
    // The kind alone isn't enough: a prop is also judged by the names of all nodes above it, up to
    // the root.
    for (Ref<Node> above = prop.MyNode().Parent(); above; above = above->Parent())
        if (const std::string& name = above->Name;
            name == "Effects" || name == "AmbientNPC" || name == "Water" || (name == "Buildings" && !row.yapiKatmani))
            return false;
    return true;
}

void ZelkPropDegisim::Apply(const Ref<Scene>& scene, int32_t tier, const ZelkPropTablosu* table)
{
    if (!scene || !table || table->satirlar.empty())
        return;
    // The outer optional tells "not tried yet" from "tried, but there is none", so a scene without
    // a surface is asked for only once.
    std::optional<std::shared_ptr<Game::ZelkWalkSurface>> floors;    // loaded for the first prop that asks
    const auto standsOnFloor = [&](const Vec3& place) {
        constexpr float near = 3;
        if (!floors)
            floors = Game::ZelkWalkSurface::LoadIgnoringSwitch(scene->Name);
        const auto height = *floors ? (*floors)->TryHeight(place.X, place.Z) : std::nullopt;
        // With a surface at height 10, a prop at 12.5 counts as standing on it and keeps its old
        // model; one at 13 doesn't. Where no height is known, the prop may be replaced.
        return height && std::fabs(*height - place.Y) < near;
    };
    // The switch makes every prop unwanted instead of ending the method, so models already hung up
    // are taken down again.
    const bool isOff = Off();
    for (const Ref<Node>& root : scene->Roots())
        for (const Ref<Map::ZelkMapObject>& prop : root->All<Map::ZelkMapObject>(true)) {
            Node& old = prop->MyNode();
            const Satir* const row = table->Find(prop->model);
            bool isWanted = row && !isOff && tier >= row->enDusukKademe && Eligible(*prop, *row);
            if (isWanted && standsOnFloor(old.WorldPosition())) {
                SkippedWalkable++;
                isWanted = false;
            }
            const Ref<Node> fine = old.FindChild(Tag);
            if (isWanted && !fine)
                Replace(old, *row);
            else if (!isWanted && fine) {
                // Must come before the node is destroyed, because the list of hidden renderers
                // lives on it.
                SetOriginal(old, *fine, true);
                fine->DestroyNow();    // the tier may change back within the frame
            }
        }
}

void ZelkPropDegisim::SetOriginal(const Node& old, Node& fine, bool on)
{
    std::vector<Ref<Renderer>>& hidden = fine.Get<HiddenOriginal>()->Renderers;
    if (!on)
        for (const Ref<Renderer>& renderer : old.All<Renderer>(true))
            if (renderer->Enabled() && !renderer->MyNode().IsBelow(fine))
                hidden.push_back(renderer);
    for (const Ref<Renderer>& renderer : hidden)
        if (renderer)
            renderer->SetEnabled(on);
}

// Scales the height to the old one's, then narrows the width if it exceeds the row's share, but
// never widens it. Old 6 high and 4 wide, new 3 high and 4 wide, share 1: the height doubles, the
// width would become 8 and is halved, so the scale is multiplied by 1, 2, 1. Sizes too small to
// divide by leave the scale alone.
void ZelkPropDegisim::FitSize(const Node& old, Node& fine, const Satir& row)
{
    constexpr float least = 0.01f;
    const auto was = SizeOf(old, &fine), is = SizeOf(fine);
    if (!was || !is || was->Y < least || is->Y < least)
        return;
    const float taller = row.boyaUydur ? std::clamp(was->Y / is->Y, 0.05f, 20.0f) : 1;
    const float oldWidth = std::max(was->X, was->Z), newWidth = std::max(is->X, is->Z) * taller;
    const bool narrows = row.genislikOran > 0 && oldWidth > least && newWidth > least;
    const float wider = taller * (narrows ? std::clamp(oldWidth * row.genislikOran / newWidth, 0.25f, 1.0f) : 1);
    const Vec3 scale = fine.Scale();
    fine.SetScale({scale.X * wider, scale.Y * taller, scale.Z * wider});
}

}
