/*
 * Builds, tints and takes down the nodes that stand for boxes. Show first removes what was there;
 * if the model is still loading it notes the crid in _pending and runs again afterwards, otherwise
 * it builds the node and enters it in Objects and the client's Npcs. AddLooks supplies a model or
 * a placeholder cube, and Restyle lays the tint of an opening box over it. Remove undoes both the
 * entries and a pending load.
 */
#include "Features/Travel/ZelkGatherVisual.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Render/MeshRenderer.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "Game/Units/ZelkWorldModels.h"
#include "Presentation/Grafik/ZelkBirim.h"

// A box stands in the world as an NPC that never moves.

namespace Zelk::World {

using namespace Engine;
using namespace Game;

namespace {

constexpr float PlaceholderHeight = 0.8f, TapRadius = 0.6f;
constexpr Color OpeningTint{0.6f, 0.6f, 0.6f, 0.21f};

struct Looks {
    // Null when neither catalogue knows the art; AddLooks then builds the placeholder.
    const ModelSource* Model = nullptr;
    float Height = 0;
    bool IsWorldModel = false;
};

/// An NPC's model, if there is or may be one.
Looks LooksOf(uint32_t art)
{
    const auto* npc = ZelkNpcCatalog::Instance() ? ZelkNpcCatalog::Instance()->Find(art) : nullptr;
    // A model not loaded yet is accepted on trust. Once it is ready but has no template, the next
    // call passes over it and asks the world models instead.
    if (npc && npc->HasModel() && (!npc->ModelReady() || npc->Template()))
        return {npc, npc->height};
    const auto* thing = ZelkWorldModels::Instance() ? ZelkWorldModels::Instance()->ItemBox(art) : nullptr;
    return thing ? Looks{thing, thing->height, true} : Looks{};
}

}

void ZelkGatherVisual::Show(const ZelkItemBox& box)
{
    // Besides taking down an older node, this cancels a load still pending for the same crid.
    Remove(box);
    if (const ModelSource* model = LooksOf(box.ArtModelId).Model; model && !model->ModelReady()) {
        _pending.insert(box.Crid);
        Pending++;
        // If Remove ran during the load, the erase finds nothing and the box is not shown. The box
        // is looked up anew, since its state may have changed in the meantime.
        return model->LoadModel([self = Ref<ZelkGatherVisual>(this), crid = box.Crid](const auto&) {
            if (self && self->_pending.erase(crid) && self->Module() && self->Module()->Boxes.Has(crid))
                self->Show(self->Module()->Boxes.At(crid));
        });
    }

    const Ref<Node> node = client->WorldRoot()->AddChild(
        Base::Format("ITEMBOX_{0}_{1}_D1_{2}_D2_{3}", box.Crid, box.Name(), box.ExcelId, box.ArtModelId));
    // A scale out of bounds is replaced, not clamped: 0 and 25 both become 1.
    node->SetScale(box.Scale > 0.05f && box.Scale < 20 ? box.Scale : 1);
    const Ref<ZelkNpc> npc = node->Add<ZelkNpc>();
    npc->crid = box.Crid;
    npc->excelId = box.ExcelId;
    npc->artModelId = box.ArtModelId;
    npc->actorType = "ITEMBOX";
    npc->displayName = box.Name();
    npc->heightAt = [game = client](float x, float z) { return game ? game->HeightAt(x, z) : 0; };
    npc->SetPos(box.Pos());
    npc->SetDir(npc->dirRad = box.Dir);
    // This sets npc->height, from which the collider below takes its measures, so it has to run
    // first.
    AddLooks(*npc);
    Grafik::ZelkBirim::Isaretle(node);

    const Ref<CapsuleCollider> collider = node->Add<CapsuleCollider>();
    collider->Trigger = true;
    collider->Center = {0, npc->height / 2, 0};
    // A low model still gets a capsule of placeholder height: at 0.5 high, the centre is at 0.25
    // but the height is 0.8.
    collider->Height = std::max(npc->height, PlaceholderHeight);
    collider->Radius = TapRadius;
    npc->label = ZelkHeaderHeight::CreatePlate(node, int32_t(box.ArtModelId), ZelkLabel::NpcRich(npc->displayName, "", false));
    npc->label->weight = [] { return ZelkLabel::Weight::Passer; };

    Objects[box.Crid] = node;
    client->Npcs.Add(box.Crid, node);
    // Restyle finds the node through Objects, so it has to follow the entry there. A box that is
    // already opening when it appears gets its tint this way.
    Restyle(box);
}

void ZelkGatherVisual::AddLooks(ZelkNpc& npc)
{
    const Looks looks = LooksOf(npc.artModelId);
    if (const auto pattern = looks.Model ? looks.Model->Template() : nullptr) {
        const Ref<Node> model = pattern->Clone(&npc.MyNode());
        ZelkSkinRoot::FixAll(model);
        Animate(*model, looks.Model->Controller());
        npc.hasModel = true;
        // A height of 0.2 or less is not believed, and 1 is used instead.
        npc.height = looks.Height > 0.2f ? looks.Height : 1;
        Models++;
        FigureModels += looks.IsWorldModel;
        return;
    }
    // The marker material is copied so that the box colour does not spread to its other users.
    const auto material =
        client->markerMaterial ? client->markerMaterial->Copy() : std::make_shared<Material>(Shader::Find("ZELK/Ortam"));
    material->SetColor("_BaseColor", boxColor);
    Node& cube = MeshRenderer::Create("YerTutucu_Sandik", Mesh::Cube(), material, &npc.MyNode())->MyNode();
    // Half the cube's height of 0.7, so that it rests on the ground.
    cube.SetPosition({0, 0.35f, 0});
    cube.SetScale({0.9f, 0.7f, 0.7f});
    npc.height = PlaceholderHeight;
    Placeholders++;
}

/// The tint lies over the materials, so that a box which closes again looks as it did before.
void ZelkGatherVisual::Restyle(const ZelkItemBox& box)
{
    const auto shown = Objects.find(box.Crid);
    // A box whose model is still loading has no node; it gets its tint at the end of Show.
    if (shown == Objects.end() || !shown->second)
        return;
    for (const Ref<Renderer>& renderer : shown->second->All<Renderer>(true)) {
        const auto material = renderer->Material();
        // Name plates hang below the same node and keep their colours.
        if (!material || renderer->MyNode().FindAbove<ZelkLabel>())
            continue;
        PropertyBlock block = renderer->Block();
        // Materials name their base colour in one of these two ways. The tint is worked out from
        // the material and not from the block, so repeated calls do not darken it further: a
        // channel of 0.5 stays at 0.3. Alpha is set to 1 beforehand, which makes the result's
        // alpha that of the tint.
        for (const char* color : {"_BaseColor", "baseColorFactor"})
            if (box.State != ZelkItemBox::Opening)
                block.Remove(color);
            else if (material->Has(color))
                block.SetColor(color, material->Color(color).WithAlpha(1) * OpeningTint);
        renderer->SetBlock(std::move(block));
    }
}

void ZelkGatherVisual::Remove(const ZelkItemBox& box)
{
    _pending.erase(box.Crid);
    const auto shown = Objects.extract(box.Crid);
    if (!shown || !shown.mapped())
        return;
    // The list may hold another node under this crid by now; that one is left alone.
    if (const auto* listed = client->Npcs.Find(box.Crid); listed && *listed == shown.mapped())
        client->Npcs.Remove(box.Crid);
    shown.mapped()->Destroy();
}

}
