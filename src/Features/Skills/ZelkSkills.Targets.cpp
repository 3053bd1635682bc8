/*
 * Turns the units of the world into the plain facts that ZelkSkillTarget judges, and asks it for
 * the verdict. Candidate makes a Unit of a monster or a player; for players it gathers a
 * PlayerPara from PK mode, safe zones, groups, flight and scene. A hired unit is judged by its
 * hirer, so it takes a second pass through the player's path. ResolveFor keeps its verdict in
 * LastResolve, while CanNormalAttack only asks. Live data heard from the server is preferred to
 * what a unit had when it appeared.
 */
#include "Features/Skills/ZelkSkills.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Combat/ZelkOccupyScene.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Social/ZelkTeam.h"
#include "Features/Travel/ZelkFlight.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/UnitInView.h"
#include "Presentation/Fx/ZelkHedefHalka.h"

// Gathers the facts about somebody that the rules of targets ask for.
namespace Zelk::Skills {

using namespace ZelkSkillTarget;
using Fx::ZelkHedefHalka;
using Protocol::Game::SoldierInitData;

namespace {

// Stands for no faction or family; without this check two players who both have none would pass as
// members of the same one.
constexpr uint32_t NoGroup = 0xFFFFFFFF;

const Systems::ZelkSystemSet* Modules() { return Systems::ZelkSystems::Modules(); }

Rel RelationOfRing(int32_t ring)
{
    switch (ring) {
    case ZelkHedefHalka::Dost: return Rel::Allied;
    case ZelkHedefHalka::Tarafsiz: return Rel::Neutral;
    case ZelkHedefHalka::Dusman: return Rel::Opposed;
    default: return Rel::Self;
    }
}

int32_t CampOf(uint32_t crid, const SoldierInitData* init)
{
    const int32_t tracked = Modules() ? Modules()->Battlefield->Camps.Of(crid) : -1;
    // The tracked camp wins over the one given at spawn, since it is the newer. −1 means that
    // neither is known.
    return tracked >= 0 ? tracked : init ? init->CampId : -1;
}

}

bool ZelkSkills::SelfFlying() { return Game::ZelkFlight::Instance && Game::ZelkFlight::Instance->SelfFlying(); }

ZelkSkills::Player ZelkSkills::SelectedPlayer() const
{
    return client ? Game::UnitInView::OtherPlayer(*client, client->SelectedPlayerCrid) : nullptr;
}

Unit ZelkSkills::MonsterCandidate(const Npc& npc, uint32_t selfCrid, const OwnerRel& ownerRel)
{
    const bool isHired = npc->isPet || npc->taskGuard;
    // Spawn data of another type gives null here, and the hirer then stays 0, which counts as
    // unknown.
    const auto* init = dynamic_cast<const Protocol::Game::MonsterInitData*>(npc->spawnInit.get());
    const uint32_t hirer = init ? init->HirerCrid : 0;
    Relation relation;
    // Wild units get their relation from the ring drawn for them, so that ring and rules agree. A
    // hired one is Self for its own hirer and otherwise takes over the hirer's relation and
    // protection. If the hirer is unknown or not found, the defaults of Relation stand.
    if (!isHired)
        relation.Rel = RelationOfRing(ZelkHedefHalka::IliskiOf(npc, selfCrid));
    else if (hirer != 0 && hirer == selfCrid)
        relation.Rel = Rel::Self;
    else if (hirer != 0 && ownerRel)
        relation = ownerRel(hirer).value_or(relation);
    // The pet flag is tested first, so a pet that is also marked as a monster is a Summon.
    // lawmanOrGuard covers pets and task guards alike, noHit only pets.
    return {.kind = npc->isPet       ? Kind::Summon
                    : npc->isMonster ? Kind::Monster
                                     : Kind::Other,
            .crid = npc->crid,
            .dead = npc->dead,
            .rel = relation.Rel,
            .protect = relation.Protect,
            .lawmanOrGuard = isHired,
            .noHit = npc->isPet};
}

Unit ZelkSkills::Candidate(const Npc& npc, const Player& player) const
{
    // The monster wins if both are given; with neither, the Unit of Kind::None says that there is
    // no target.
    if (npc)
        return MonsterCandidate(npc, SelfCrid(), [this](uint32_t crid) { return OwnerRelation(crid); });
    if (!player)
        return {};
    Unit unit{.kind = Kind::Player, .crid = player->crid, .dead = player->Dead(), .isSelf = client && player == client->Self};
    // For oneself no relation is worked out: isSelf tells it, and rel keeps its default.
    if (unit.isSelf)
        return unit;
    unit.rel = PlayerRelation(PlayerPara(player), unit.protect);
    return unit;
}

std::optional<ZelkSkills::Relation> ZelkSkills::OwnerRelation(uint32_t crid) const
{
    const Player owner = client ? Game::UnitInView::OtherPlayer(*client, crid) : nullptr;
    if (!owner)
        return std::nullopt;
    // With no monster passed, Candidate takes the player's path and can't come back here, so the
    // recursion ends after one step.
    const Unit unit = Candidate(nullptr, owner);
    return Relation{unit.rel, unit.protect};
}

PlayerPara ZelkSkills::PlayerPara(const Player& player) const
{
    const uint32_t crid = player->crid;
    const Systems::ZelkSystemSet* modules = Modules();
    const auto* known = modules ? modules->Link.Players.Find(crid) : nullptr;
    const SoldierInitData* other = known ? known->get() : nullptr;
    // When the modules exist, their spawn data is used even if it is still null; the client's copy
    // is asked only without them.
    const SoldierInitData* own = modules ? modules->Link.SelfInit.get() : client ? client->SelfInit.get() : nullptr;

    const auto isSafe = [this](const Player& who) {
        using namespace Game::ZelkK7Logic;
        // The zone is looked up on the map the client is on, for both players. Without a client or
        // a player the answer is not safe.
        return client && who && InSafeZone(Game::ZelkK7Logic::Map(client->MapName), who->Pos2().X, who->Pos2().Y) == true;
    };
    const auto share = [&](auto group) { return own && other && own->*group != NoGroup && own->*group == other->*group; };
    // A state reported since the spawn wins even when it is 0, so an invincibility that has ended
    // isn't brought back by the old spawn data.
    const uint32_t abnormity = _abnormity.contains(crid) ? _abnormity.at(crid) : other ? other->AbnormityState : 0;
    const auto& pk = Game::ZelkPk::Instance;
    const auto& flights = Game::ZelkFlight::Instance;
    return {.selfMode = pk ? pk->SelfMode() : uint16_t(Game::PkMode::Peace),
            .targetMode = pk ? pk->ModeOf(crid) : uint16_t(Game::PkMode::Peace),
            .selfSafe = isSafe(client ? client->Self : nullptr),
            .targetSafe = isSafe(player),
            .selfLevel = Combat() ? Combat()->Level
                         : own    ? own->Level
                                  : 1,
            .targetLevel = other ? other->Level : INT32_MAX,
            .minLevel = Game::ZelkK7Logic::Pk().minLevel,
            .sameTeam = modules && std::ranges::count(modules->Team->Members, crid, &Social::ZelkTeamMember::Crid) > 0,
            .sameHome = share(&SoldierInitData::FactionId),
            .sameArmy = share(&SoldierInitData::KindredId),
            .targetFlying = flights && flights->IsFlying(crid),
            .targetInvincible = (abnormity & AbnormityInvincible) != 0,
            .sceneRule = SceneRule(crid, own, other)};
}

std::optional<Rel> ZelkSkills::SceneRule(uint32_t crid, const SoldierInitData* own, const SoldierInitData* other) const
{
    using Corps = Game::ZelkOccupyScene::Rel;
    const int32_t scene = client ? client->SceneId : -1;
    // A scene of occupation decides first, the camps second; anywhere else the empty result leaves
    // the relation to the other facts.
    if (const auto corps = Game::ZelkOccupyScene::PlayerRelation(scene, crid))
        return corps == Corps::Allied ? Rel::Allied : corps == Corps::Opposed ? Rel::Opposed : Rel::Neutral;
    // Only equality counts, so two camps that are both unknown (−1) are taken as allied.
    if (scene == CampScene)
        return CampOf(SelfCrid(), own) == CampOf(crid, other) ? Rel::Allied : Rel::Opposed;
    return std::nullopt;
}

Result ZelkSkills::ResolveFor(const ZelkSkillSlot* slot, const Npc& npc, const Player& player)
{
    // Without a slot the rules still get called, with a null definition and skill −1.
    return LastResolve = Resolve(slot ? slot->Def : nullptr, slot ? slot->SkillId : -1, Candidate(npc, player),
                                 client ? client->SceneId : -1, SelfFlying());
}

bool ZelkSkills::CanNormalAttack(const Npc& npc, const Player& player)
{
    // A monster has to be alive and not one that is touched on a click; a player has to be present
    // and someone other than oneself.
    if (!client || !client->Self
        || (npc ? !npc->isMonster || npc->TouchOnClick() || npc->dead : !player || player == client->Self))
        return false;
    const ZelkSkillSlot& slot = *NormalAttack();
    // Calls Resolve directly instead of ResolveFor, so a mere question doesn't overwrite
    // LastResolve.
    return Resolve(slot.Def, slot.SkillId, Candidate(npc, player), client->SceneId, SelfFlying()).outcome == Outcome::Target;
}

std::optional<bool> ZelkSkills::MonsterClickAttackable(const Npc& npc)
{
    // Empty means not yet known, as before the skill list has given the normal attack its
    // definition. Callers must tell this from false.
    return client && client->Self && NormalAttack()->Def ? std::optional(CanNormalAttack(npc, nullptr)) : std::nullopt;
}

bool ZelkSkills::IsEvilMonster(const Npc& npc) const
{
    return npc && npc->isMonster && !npc->isPet && !npc->taskGuard && !npc->TouchOnClick()
           && ZelkHedefHalka::IliskiOf(npc, SelfCrid()) == ZelkHedefHalka::Dusman;
}

ZelkSkills::Npc ZelkSkills::NearestEnemy(float within) const
{
    if (!client || !client->Self)
        return nullptr;
    Npc nearest;
    for (const auto& [crid, node] : client->Npcs) {
        const Npc npc = node ? node->Find<Game::ZelkNpc>() : nullptr;
        if (!npc || npc->dead || !IsEvilMonster(npc))
            continue;
        // The limit shrinks to each nearer find. With within 20 and enemies at 15, 8 and 12, it
        // becomes 15, then 8, and 12 is passed over. The test is strict: an enemy at exactly the
        // limit is left out.
        if (const float away = (npc->Pos2() - client->Self->Pos2()).Length(); away < within) {
            within = away;
            nearest = npc;
        }
    }
    return nearest;
}

}
