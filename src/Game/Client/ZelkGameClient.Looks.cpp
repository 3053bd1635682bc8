/*
 * Builds the units that come into view from the server's data: SpawnAvatar makes players, SpawnNpc
 * makes monsters, pets and other NPCs. Both hang a node below the world root, fill in the unit's
 * values and give it a ground function, a body and, unless it is hidden, a name plate. A player
 * whose class has no model borrows the warrior's. An NPC's model may arrive later, through a
 * callback that ends in the same AttachNpcModel as the immediate case. Where no model is to be
 * had, a capsule stands in.
 */
#include "Game/Client/ZelkGameClient.h"
#include "Base/Format.h"
#include "Base/Random.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Physics/Collider.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkCombatData.h"
#include "Features/Running.h"
#include "Features/Social/ZelkFriends.h"
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Travel/ZelkMountCatalog.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkHeaderHeight.h"
#include "Game/Units/ZelkLabel.h"
#include "Game/Units/ZelkNameRules.h"
#include "Game/Units/ZelkNpc.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "Game/Units/ZelkPlayerScale.h"
#include "Game/Units/ZelkSkinBounds.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "Game/Units/ZelkUnitScaling.h"
#include "Presentation/Grafik/ZelkBirim.h"
#include "Protocol/Game/World/MonsterInitData.h"

// Who comes into view is made here: a model that moves, a name above it, and something that taps hit.
namespace Zelk::Game {

using Base::Format;
using Engine::AnimationController;
using Engine::Animator;
using Engine::Node;
using Engine::Ref;
using Engine::Ui::Markup;
using Protocol::Game::ErActorType;
using Protocol::Game::FuncNpcInitData;
using Protocol::Game::MonsterInitData;

namespace {

// A speed from the server that isn't above this is ignored, and the unit keeps the one it has.
constexpr float SlowestSpeed = 0.1f;

std::function<float(float, float)> GroundOf(ZelkGameClient& client)
{
    // The function is kept by the unit, so it tests whether the client is still there; without one
    // the ground is at 0.
    return [self = Ref<ZelkGameClient>(&client)](float x, float z) { return self ? self->HeightAt(x, z) : 0; };
}

/// Off screen they cost little.
Ref<Animator> AnimateInCrowd(Node& model, const std::shared_ptr<AnimationController>& controller)
{
    const Ref<Animator> animator = Animate(model, controller);
    if (animator)
        animator->Culling = ZelkSkinBounds::CrowdCulling();
    return animator;
}

/// Who stands beside others doesn't move like them.
void BeginAnywhere(const Ref<Animator>& animator)
{
    // Static, so that units made in the same frame draw one after another from the same sequence.
    static Base::Random dice;
    if (animator)
        animator->Play(animator->Current().Hash, dice.Unit());
}

/// What stands for somebody without a model.
Ref<Engine::MeshRenderer> AddCapsule(const Ref<Node>& unit, const Engine::Vec3& scale)
{
    const auto capsule = Engine::MeshRenderer::Create(
        "Kapsul", Engine::Mesh::Capsule(), std::make_shared<Engine::Material>(Engine::Shader::Find("ZELK/Ortam")), unit);
    // Raised by its own vertical scale: 0.9 for an NPC, 1 for a player.
    capsule->MyNode().SetPosition({0, scale.Y, 0});
    capsule->MyNode().SetScale(scale);
    return capsule;
}

// ---- NPCs

const ZelkNpcCatalog::Entry* FindLooks(uint32_t art)
{
    // ZelkMountCatalog is asked only if the NPC catalog has no entry or one without a model. If it
    // knows nothing either, the entry without a model is still returned, for its type, figure and
    // flags.
    const ZelkNpcCatalog* catalog = ZelkNpcCatalog::Instance();
    const ZelkNpcCatalog::Entry* entry = catalog ? catalog->Find(art) : nullptr;
    const ZelkNpcCatalog::Entry* pet = entry && entry->HasModel() ? nullptr : ZelkMountCatalog::FindNpc(art);
    return pet ? pet : entry;
}

// Starts from the table's values and lets the server's monster data go over them. It reads excelId
// and isMonster, which must be set before.
void SetFightingValues(ZelkNpc& npc, const MonsterInitData* monster)
{
    const ZelkCombatData::NpcStats stats = ZelkCombatData::TryNpc(npc.excelId);
    npc.level = stats.Level;
    npc.hp = npc.maxHp = stats.MaxHp;
    if (!monster)
        return;
    npc.hp = monster->HP;
    // MaxHP0 comes on top of the table's maximum: 500 and 100 give 600. If the sum isn't above 0,
    // the current HP serves as the maximum.
    npc.maxHp = stats.MaxHp + monster->MaxHP0 > 0 ? stats.MaxHp + monster->MaxHP0 : monster->HP;
    if (monster->RunSpeed > SlowestSpeed)
        npc.runSpeed = monster->RunSpeed;
    if (monster->WalkSpeed > SlowestSpeed)
        npc.walkSpeed = monster->WalkSpeed;
    npc.playBirth = npc.isMonster && monster->IsPlayBirthAction != 0;
}

void NpcCapsule(ZelkGameClient& client, const ZelkNpc& npc)
{
    const auto capsule = AddCapsule(&npc.MyNode(), {0.6f, 0.9f, 0.6f});
    if (client.markerMaterial) {
        // A copy, since the colour would otherwise change on the material that all markers share.
        const auto marker = client.markerMaterial->Copy();
        marker->SetColor("_BaseColor", npc.isMonster ? Engine::Color{1, 0.35f, 0.25f} : Engine::Color{1, 0.8f, 0.2f});
        capsule->SetMaterial(marker);
    }
    client.NpcCapsules++;
    client.MissingModels[npc.artModelId]++;
}

// A null model ends in the capsule, and hasModel and the animator are then left alone.
void AttachNpcModel(ZelkGameClient& client, const Ref<ZelkNpc>& npc, const std::shared_ptr<Engine::Template>& model,
                    const std::shared_ptr<AnimationController>& controller)
{
    const Ref<Node> node = &npc->MyNode();
    if (!model)
        return NpcCapsule(client, *npc);
    const Ref<Node> body = model->Clone(node);
    // The template's own offset, turn and size are dropped: the unit's node carries the place and
    // the scaling.
    body->SetPosition({});
    body->SetRotation({});
    body->SetScale(1);
    for (const auto& skinned : body->All<Engine::SkinnedMeshRenderer>(true)) {
        skinned->UpdateOffScreen = true;
        ZelkSkinRoot::Fix(skinned, body);
    }
    ZelkSkinBounds::Attach(node);
    npc->animator = AnimateInCrowd(*body, controller);
    BeginAnywhere(npc->animator);
    npc->hasModel = true;
    client.NpcModels++;
    // Comes last, when the animator and hasModel are already set.
    npc->ModelArrived();
}

/// A model may still have to be fetched. Until then it can be tapped and hit, but has no name.
void GiveLooks(ZelkGameClient& client, const Ref<ZelkNpc>& npc, const ZelkNpcCatalog::Entry* entry)
{
    constexpr float lowest = 0.2f, thinnest = 0.35f, thickest = 1.5f;
    const bool hasModel = entry && entry->HasModel();
    // A catalog height of 0.2 or less is not used; the unit then keeps the height it has.
    if (hasModel && entry->height > lowest)
        npc->height = entry->height;
    const auto collider = npc->MyNode().Add<Engine::CapsuleCollider>();
    collider->Trigger = true;
    collider->Center = {0, npc->height / 2, 0};
    collider->Height = npc->height;
    // A quarter of the height within limits: height 2 gives 0.5, height 1 gives 0.35 instead of
    // 0.25, height 10 gives 1.5 instead of 2.5.
    collider->Radius = std::clamp(npc->height / 4, thinnest, thickest);

    // Nothing to wait for: there is no model at all, or it is already loaded.
    if (!hasModel || entry->ModelReady())
        return AttachNpcModel(client, npc, hasModel ? entry->Template() : nullptr, hasModel ? entry->Controller() : nullptr);
    npc->modelPending = true;
    client.NpcPending++;
    // The client or the unit may be gone when the model comes, so the callback tests both. It
    // takes a ModelSource along for the controller and not the entry.
    entry->LoadModel([self = Ref<ZelkGameClient>(&client), npc, source = ModelSource(*entry)](const auto& model) {
        if (!self || !npc)
            return;
        // Cleared for a null model too: the capsule then stands there, and the name may show.
        npc->modelPending = false;
        self->NpcLateModels += model != nullptr;
        AttachNpcModel(*self, npc, model, source.Controller());
    });
}

// Team mates are known by crid, friends by name. A system that isn't running counts as a no.
bool IsMateOrFriend(const ZelkAvatar& avatar)
{
    const auto* team = Systems::Running<Social::ZelkTeam>();
    const auto* friends = Systems::Running<Social::ZelkFriends>();
    return (team && team->IsMemberCrid(avatar.crid)) || (friends && friends->IsFriend(avatar.displayName));
}

/// In a siege that is half the field.
bool IsInOwnGuild(const ZelkAvatar& avatar)
{
    const auto* guild = Systems::Running<Social::ZelkGuild>();
    if (!guild || !guild->InGuild())
        return false;
    // Who isn't listed in Others counts as a stranger.
    const auto other = guild->Others.find(avatar.crid);
    return other != guild->Others.end() && other->second.CorpsId == guild->CorpsId;
}

void GiveName(ZelkGameClient& client, const Ref<ZelkNpc>& npc)
{
    const Engine::Color color = ZelkLabel::MonsterNameColor(npc->gameSide);
    // The level is written only for a monster of level 1 or more; a monster below that gets the
    // plate of the other NPCs, marked if its colour is MonsterRed.
    const Markup name = npc->isMonster && npc->level >= 1
                            ? Markup("<color=#{0}>{1}</color> <size=85%><color=#FFFFFF>{2}</color></size>")
                                  .With(Markup::Hex(color), npc->displayName, UI::ZelkUiText::T("W5.HUD.LEVEL", npc->level))
                            : ZelkLabel::NpcRich(npc->displayName, npc->title, npc->isMonster && color == ZelkLabel::MonsterRed);
    npc->label = ZelkHeaderHeight::CreatePlate(&npc->MyNode(), int32_t(npc->artModelId), name);
    npc->label->visibleRule = [self = Ref<ZelkGameClient>(&client), npc] {
        if (!self || !npc || npc->modelPending)
            return false;
        // The combat target and the hovered unit both count as selected here, whereas the weight
        // below looks at the combat target alone.
        const bool isSelected = (self->combat && self->combat->target == npc) || self->IsHovered(*npc);
        return ZelkNameRules::ShowNpc(npc->isMonster, npc->actorType == "FUNC_NPC", isSelected);
    };
    npc->label->weight = [self = Ref<ZelkGameClient>(&client), npc] {
        if (!self || !npc || !(npc->isMonster || npc->isPet))
            return ZelkLabel::Weight::Host;    // one may be looking for him, from afar
        return self->combat && self->combat->target == npc ? ZelkLabel::Weight::Chosen : ZelkLabel::Weight::Passer;
    };
    client.NpcLabels++;
}

}

// The avatar is only made and returned; entering it in Others or as Self is left to the caller.
Engine::Ref<ZelkAvatar> ZelkGameClient::SpawnAvatar(uint32_t crid, const Net::SoldierInitData& init)
{
    constexpr int32_t warrior = 9;
    const int32_t profession = int32_t(init.Profession);
    const ZelkClassCatalog::Entry* entry = ZelkClassCatalog::Get(profession);
    const std::shared_ptr<Engine::Template> own = entry ? entry->Template() : nullptr;
    // For profession 9 the warrior's model is no substitute, so the message is then not a warning.
    if (!own)
        AddLog(Format("meslek {0}: katalogda model yok, savaşçı modeli kullanılıyor", profession), profession != warrior);
    // Model and controller go together: with a borrowed model the class's controller is not used
    // either, and the warrior's takes its place below.
    const std::shared_ptr<Engine::Template> model = own ? own : warriorTemplate;
    const std::shared_ptr<AnimationController> controller = own ? entry->Controller() : nullptr;

    const Ref<Node> node = model ? model->Clone(WorldRoot()) : WorldRoot()->AddChild("");
    if (model)
        ZelkSkinRoot::FixAll(node);
    else
        AddCapsule(node, {1, 1, 1});
    node->Name = Format("Oyuncu_{0}_{1}", crid, init.PlayerName);
    ZelkPlayerScale::Apply(node, profession);
    Grafik::ZelkBirim::Isaretle(node);

    const Ref<ZelkAvatar> avatar = node->Add<ZelkAvatar>();
    avatar->crid = crid;
    avatar->displayName = init.PlayerName;
    avatar->profession = profession;
    // A class without attack units leaves those of the avatar as they are.
    if (entry && !entry->attackUnits.empty())
        avatar->attackUnits.assign(entry->attackUnits.begin(), entry->attackUnits.end());
    if (init.RunSpeed > SlowestSpeed)
        avatar->runSpeed = init.RunSpeed;
    avatar->heightAt = GroundOf(*this);
    avatar->animator = AnimateInCrowd(*node, controller ? controller : warriorController);

    const Ref<ZelkLabel> plate = ZelkHeaderHeight::CreatePlate(node, entry ? entry->artModelId : -1,
                                                               Markup("<color=#FFFFFF>{0}</color>").With(init.PlayerName));
    plate->visibleRule = [self = Ref<ZelkGameClient>(this), avatar] {
        return ZelkNameRules::ShowPlayer(self && self->Self == avatar);
    };
    plate->weight = [self = Ref<ZelkGameClient>(this), avatar] {
        // The tests for a missing client or avatar must stay in front, as the later ones read
        // both. The own character, the selected player, team mates and friends weigh the same.
        if (!self || !avatar || self->Self == avatar || self->SelectedPlayerCrid == avatar->crid || IsMateOrFriend(*avatar))
            return ZelkLabel::Weight::Chosen;
        return IsInOwnGuild(*avatar) ? ZelkLabel::Weight::Comrade : ZelkLabel::Weight::Passer;
    };
    // Placed only now, when the speed, the ground function and the animator are set.
    avatar->Place(init.PosX, init.PosZ, init.Dir);
    return avatar;
}

// init must not be null. It is kept in spawnInit; if it isn't MonsterInitData, monster is null and
// the table's fighting values hold.
Engine::Ref<ZelkNpc> ZelkGameClient::SpawnNpc(uint32_t excelId, uint32_t art, std::shared_ptr<const FuncNpcInitData> init)
{
    const ZelkNpcCatalog::Entry* entry = FindLooks(art);
    const auto* monster = dynamic_cast<const MonsterInitData*>(init.get());
    const Ref<Node> node = WorldRoot()->AddChild("");
    const Ref<ZelkNpc> npc = node->Add<ZelkNpc>();
    npc->excelId = excelId;
    npc->artModelId = art;
    npc->spawnInit = init;
    npc->gameSide = init->GameSide;
    npc->taskGuard = monster && monster->ObjType == ErActorType::TaskGuard;
    // A pet needs both this object type and a HirerCrid other than 0xFFFFFFFF. It is then no
    // monster, whatever the catalog says.
    npc->isPet = monster && monster->ObjType == ErActorType::SumSysNoHit && monster->HirerCrid != 0xFFFFFFFF;
    // The catalog's type decides. Only without an entry does the kind of data that came decide.
    npc->isMonster = !npc->isPet && (entry ? entry->actorType == "MONSTER" : monster != nullptr);
    npc->actorType = entry && !entry->actorType.empty() ? entry->actorType : npc->isMonster ? "MONSTER" : "FUNC_NPC";
    if (entry) {
        npc->figure = entry->figure;
        npc->chatHoldDir = entry->actorFlags & ZelkNpcCatalog::FlagChatHoldDir;
        // The flag has no effect on a monster.
        npc->hideName = !npc->isMonster && entry->actorFlags & ZelkNpcCatalog::FlagHideName;
    }
    npc->displayName = ZelkTexts::NpcName(excelId);
    const ZelkNpcText* text = ZelkTexts::Npc(excelId);
    npc->title = text ? text->Title : "";
    // Must come after excelId and isMonster have been set.
    SetFightingValues(*npc, monster);

    node->SetScale(ZelkUnitScaling::Sane(init->Scaling));
    Grafik::ZelkBirim::Isaretle(node);
    npc->heightAt = GroundOf(*this);
    npc->dirRad = init->Dir;
    npc->SetPos({init->PosX, init->PosZ});
    npc->SetDir(init->Dir);
    GiveLooks(*this, npc, entry);
    if (!npc->hideName)
        GiveName(*this, npc);
    return npc;
}

}
