/*
 * Runs a player's attacks and skills in two steps. OnUse checks the request and lets Begin
 * announce it and store it as Pending; OnHitMoment later takes it out and applies the damage,
 * healing, states or jump. Costs and refusals belong to the first step, effects to the second.
 * Strike works out the damage for both kinds of attack and leaves the rest to Fighter::Hit. Beside
 * this, Recover refills mana and life on a timer, and Reward gives experience for killed monsters.
 */
#include "Server/Combat/Fighting.h"

#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/Game/World/SkillMessages.h"
#include "Server/Character/Attributes.h"
#include "Server/Combat/Monster.h"
#include "Server/Combat/Pace.h"
#include "Server/Core/Area.h"
#include "Server/Season/Card.h"
#include "Server/Skills/SkillPanel.h"
#include "Server/Skills/States.h"
#include "Server/Travel/GatherBox.h"
#include "Server/Travel/Riding.h"

/// Players who attack and use skills. The client names the moment at which a swing or a cast hits.
namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Skills::ZelkSkillLevel;

namespace {

constexpr float NormalReach = 20, Slack = 3.5f;    // a target may have walked on
constexpr int64_t ActionEveryMs = 800;
constexpr int32_t ReliveType = 12, BlinkSkill = 1000091;
// Sent to the client as the reason why a skill didn't begin.
enum Refusal : uint16_t { NotNow = 1, NoMana = 9, TooFar = 10, NoTarget = 11 };

// X and Z are fixed when the action begins, so a skill with a radius lands there even if the
// target has moved since.
struct Action {    // that has begun and not hit yet
    uint32_t Target = 0;
    float X = 0, Z = 0;
    std::optional<SkillPanel::Entry> Skill;    // none: the normal attack
};
// There is one Pending, so a new action replaces one that hasn't hit yet. Actions counts those
// begun and lets EndSwingSoon see whether a newer one has started.
struct Fight {
    std::optional<Action> Pending;
    Pace Swings, Casts;
    int32_t Actions = 0;
};
// Kept with the character (Who.More), while Fight is kept with the player (More).
struct Cooldowns {
    std::map<int32_t, int64_t> ReadyAt;    // by entry
};

// A stored value of 0 or less stands for full mana, so read it through here and not from Mp.
float Mana(const Player& player) { return player.Who.Mp > 0 ? player.Who.Mp : player.MaxMp(); }

void SetMana(Player& player, float mana)
{
    player.Who.Mp = std::clamp(mana, 0.01f, player.MaxMp());    // none at all would read as full
    player.Send(
        CombatMessages::UpdateObj({PropBlock{player.ActorId(), player.Crid, player.SceneId().Raw}.F32(Nupl::MP, player.Who.Mp)}));
}

// Power is a percentage. With Strength 200, power 150 and a passive bonus of 20 the blow is 200 *
// 1.5 * 1.2 = 360; against a player a quarter of it, 90, and 135 if lucky.
void Strike(Player& player, Fighter& target, int32_t power)
{
    constexpr int32_t LuckyOneIn = 8;
    constexpr float AgainstPlayers = 0.25f;    // they would fall at once
    const bool isLucky = player.World.Dice.Range(0, LuckyOneIn) == 0;
    const float share = float(power) / 100 * float(100 + SkillPanel::PassiveBonus(player)) / 100
                        * (dynamic_cast<Player*>(&target) ? AgainstPlayers : 1);
    player.Hit(target, Attributes::Strength(player) * share * (isLucky ? 1.5f : 1), isLucky);
}

/// Of a skill, the own client shows all by itself.
void Begin(Player& player, const UseErItemCmd& use, uint32_t unit, const Action& action)
{
    // Getting up and down and breaking off gathering come first, so the swing is announced from a
    // standing player. A skill that needs no enemy leaves him on his mount.
    Stances::StandUp(player);
    if (!action.Skill || action.Skill->Skill->NeedsEnemy())
        Riding::GetDown(player);
    GatherBox::Disturb(player);
    player.TurnTo(action.X, action.Z);
    player.Send(CombatMessages::UseErItem(player.Crid, use.Erid));
    const SPackMessage swing = CombatMessages::DoAttack(player.Crid, {.AttackerX = player.X,
                                                                      .AttackerZ = player.Z,
                                                                      .TargetX = action.X,
                                                                      .TargetZ = action.Z,
                                                                      .SkillId = use.SkillId,
                                                                      .SkillUnitId = unit,
                                                                      .TargetCrid = action.Target,
                                                                      .Erid = use.Erid});
    // A normal attack goes to the attacker too, since his client doesn't show that one by itself.
    if (action.Skill)
        player.World.ToOthers(player, swing);
    else
        player.World.ToAll(player, swing);
    player.More.Get<Fight>().Pending = action;
    player.More.Get<Fight>().Actions++;
}

void BeginNormalAttack(Player& player, const UseErItemCmd& use)
{
    constexpr uint32_t FirstUnit = 10;
    Fighter* const target = player.World.Find<Fighter>(use.TargetCrid);
    if (!player.More.Get<Fight>().Swings.Allows(player.World.Now, ActionEveryMs)) {
        player.Refuse("strikes faster than anybody can");
        return player.Send(CombatMessages::UseItemReturn(use.Erid));
    }
    // Idle is sent in place of the UseItemReturn that the other refusals send.
    if (States::Has(player, States::Stunned))    // two refusals would end his attack on a player
        return player.Send(GsMessages::Idle(player.Crid, {.PosX = player.X, .PosZ = player.Z}));
    // The null test has to stand first, because the two after it use the target.
    if (!target || !Killing::MayAttack(player, *target) || player.DistanceTo(*target) > NormalReach)
        return player.Send(CombatMessages::UseItemReturn(use.Erid));
    Begin(player, use, FirstUnit, {target->Crid, target->X, target->Z, std::nullopt});
}

bool IsFitTarget(Player& player, const SkillPanel::Entry& entry, Fighter* target)
{
    // Without a target only skills that are clicked or aimed at the ground can go on; BeginSkill
    // passes null for the clicked ones on purpose.
    if (!target)
        return entry.Skill->IsClick() || entry.Skill->IsGround();
    if (entry.Skill->NeedsEnemy())
        return Killing::MayAttack(player, *target);
    // What needs no enemy works on players only. A ReliveType skill wants a dead one, the others a
    // living one.
    return dynamic_cast<Player*>(target) && target->Dead == (entry.Skill->skillType == ReliveType);
}

void BeginSkill(Player& player, const UseErItemCmd& use)
{
    constexpr int64_t EarlyMs = 200;    // the client's cooldown has begun a little later, but its clock is its own
    const auto entry = SkillPanel::Learnt(player, use.Erid);
    // An entry never used reads as 0 and so is ready. With ReadyAt 15000 the skill is accepted
    // from 14800 on.
    if (!entry || player.World.Now + EarlyMs < player.Who.More.Get<Cooldowns>().ReadyAt[use.Erid]
        || States::Has(player, States::Stunned))
        return player.Send(SkillMessages::Error(NotNow));
    const ZelkSkillLevel& level = *entry->Level;
    Fighter* const target = entry->Skill->IsClick() ? nullptr : player.World.Find<Fighter>(use.TargetCrid);
    // Aims at the target where it stands now, else at the chosen ground with a Crid that means
    // nobody, else at the player himself.
    const Action action = target                     ? Action{target->Crid, target->X, target->Z, entry}
                          : entry->Skill->IsGround() ? Action{0xFFFFFFFF, use.TargetX, use.TargetZ, entry}
                                                     : Action{player.Crid, player.X, player.Z, entry};
    if (!player.More.Get<Fight>().Casts.Allows(player.World.Now, ActionEveryMs)) {
        player.Refuse("uses skills faster than anybody can");
        return player.Send(SkillMessages::Error(NotNow));
    }
    if (!IsFitTarget(player, *entry, target))
        return player.Send(SkillMessages::Error(NoTarget));
    // Written as a negation so that a distance that isn't a number is refused too. Blink is let
    // through, since it shortens its own way: with range 12 other skills reach 15.5.
    if (entry->Skill->id != BlinkSkill && !(player.DistanceTo(action.X, action.Z) <= level.range + Slack))
        return player.Send(SkillMessages::Error(TooFar));
    if (Mana(player) < level.mp)
        return player.Send(SkillMessages::Error(NoMana));
    // Mana and cooldown are charged after the last check, so a refused skill costs neither.
    // Spending all of it leaves 0.01, by SetMana.
    SetMana(player, Mana(player) - level.mp);
    player.Who.More.Get<Cooldowns>().ReadyAt[use.Erid] = player.World.Now + int64_t(level.cooldown * 1000);
    Begin(player, use, uint32_t(level.unit), action);
}

void OnUse(Player& player, const ObjCmd& command)
{
    const std::optional<UseErItemCmd> use = UseErItemCmd::TryParse(command);
    if (!use)
        return;
    if (player.KnowsItIsDead())
        player.Refuse("fights, though dead");
    // Dead is tested first, so a dead player isn't moved to the position his client names.
    if (player.Dead || !player.ComesTo(use->PosX, use->PosZ))
        return player.Send(CombatMessages::UseItemReturn(use->Erid));
    // These two entries stand for the normal attack; others are looked up as learnt skills.
    if (use->Erid == SkillPanel::CloseErid || use->Erid == SkillPanel::CastErid)
        BeginNormalAttack(player, *use);
    else
        BeginSkill(player, *use);
}

// ---- the hit

void Affect(Player& player, Fighter& target, const ZelkSkillLevel& level)
{
    // A step with a calcType strikes, one without heals by a share of Strength: 200 with attack 50
    // gives 100. The dead are left out of healing, as SetHp wouldn't raise them. Skills don't roll
    // for a miss here.
    for (const auto& step : level.damages) {
        if (step.calcType != 0)
            Strike(player, target, level.attack);
        else if (level.attack > 0 && !target.Dead)
            target.SetHp(target.Hp + Attributes::Strength(player) * float(level.attack) / 100);
        // A shorter effect doesn't cut a longer one: with 10 seconds left, a new 4 keeps 10. A
        // negative state means the step has none.
        if (step.state >= 0)
            States::Put(target, step.state, std::max(step.effectTime, States::SecondsLeft(target, step.state)), player);
    }
}

void Blink(Player& player, const Action& action)
{
    constexpr float stepBack = 1.5f;    // as its client does from where nobody can stand
    const float way = player.DistanceTo(action.X, action.Z);
    // Stops a jump to the own spot, which would divide by zero below, and positions that aren't
    // finite numbers.
    if (!(way > 0) || !std::isfinite(way))
        return;
    // Tries the farthest spot first and comes nearer until one can be stood on. A way of 10 with
    // range 12 tries 9, 7.5, 6 and so on; if none fits, the player stays where he is.
    for (float left = std::min(way, action.Skill->Level->range - 3); left > 0; left -= stepBack) {
        const float x = player.X + (action.X - player.X) * left / way, z = player.Z + (action.Z - player.Z) * left / way;
        // Start and end are the same point, so the spot itself is asked about and not the way to
        // it.
        if (!player.World.Rows.CanWalk(player.Scene, x, z, x, z))
            continue;
        player.StandAt(x, z);
        return player.World.ToOthers(player, GsMessages::SetPos(player.Crid, {.PosX = x, .PosZ = z}));
    }
}

void LandSkill(Player& player, const Action& action, Fighter* target)
{
    const auto& [skill, level] = *action.Skill;
    if (skill->id == BlinkSkill) {
        // Blink is picked by its id before the radius and target are looked at.
        Blink(player, action);
    } else if (level->radius > 0) {
        // Each fighter in reach is checked for MayAttack by itself, because the area can hold
        // others than the chosen target.
        for (Fighter* const each : player.World.All<Fighter>())
            if (each->Scene == player.Scene && each->DistanceTo(action.X, action.Z) <= level->radius
                && Killing::MayAttack(player, *each))
                Affect(player, *each, *level);
    } else if (Player* const dead = dynamic_cast<Player*>(target); dead && skill->skillType == ReliveType) {
        if (dead->Dead)    // nobody else was quicker
            Reliving::Offer(*dead, player, uint32_t(skill->id));
    } else if (target) {
        Affect(player, *target, *level);
    }
}

/// Lets the client begin the next swing.
void EndSwingSoon(Player& player)
{
    constexpr float Rest = 0.6f;
    // After 0.6 seconds the player may be gone, dead, walking or in a newer action; Idle is then
    // left out so as not to interrupt him. The count is captured now and compared later to notice
    // the newer action.
    player.World.After(Rest, [&world = player.World, crid = player.Crid, actions = player.More.Get<Fight>().Actions] {
        if (Player* const who = world.Find<Player>(crid);
            who && !who->Dead && !who->Walking && who->More.Get<Fight>().Actions == actions)
            who->Send(GsMessages::Idle(crid, {.PosX = who->X, .PosZ = who->Z}));
    });
}

void OnHitMoment(Player& player, const ObjCmd&)
{
    // Taking Pending out means that an action hits once at most; a second hit moment without a new
    // action does nothing.
    const std::optional<Action> action = std::exchange(player.More.Get<Fight>().Pending, std::nullopt);
    if (!action || player.Dead)
        return;
    // The target may have gone since the swing began. A normal attack then ends without effect,
    // while LandSkill still gets the null, since ground and radius skills don't need a target.
    Fighter* const target = player.World.Find<Fighter>(action->Target);
    if (action->Skill)
        return LandSkill(player, *action, target);
    if (!target)
        return;
    if (!player.Misses(*target))
        Strike(player, *target, 100);
    if (!target->Dead)
        EndSwingSoon(player);
}

void Reward(Fighter& dead, Fighter& by)
{
    Player* const player = dynamic_cast<Player*>(&by);
    const Monster* const monster = dynamic_cast<const Monster*>(&dead);
    // Both casts must succeed, so experience comes only from a monster that a player has beaten.
    if (player && monster)
        player->Gain(Season::WithExpBonus(*player, monster->Exp()));
}

/// Mana comes back by itself; who sits gets more of it, and life too.
void Recover(GameWorld& world)
{
    constexpr float Every = 2, Share = 0.02f, SittingShare = 0.08f;
    for (Player* const player : world.Players()) {
        const bool sits = Stances::Sits(*player);
        // With 500 at most, a round gives 10 standing and 40 sitting. Full players are skipped,
        // which spares them a message every two seconds.
        if (!player->Dead && Mana(*player) < player->MaxMp())
            SetMana(*player, Mana(*player) + player->MaxMp() * (sits ? SittingShare : Share));
        if (!player->Dead && sits && player->Hp < player->MaxHp())
            player->SetHp(player->Hp + player->MaxHp() * SittingShare);
    }
    // Each round orders the next, so the one call through Begin keeps it going.
    world.After(Every, [&world] { Recover(world); });
}

const Area fighting("Fighting", {.Commands = {{CmdUnit::CMD_UNIT_USE_ERITEM, OnUse}, {CmdUnit::CMD_UNIT_ATTACK_CMD, OnHitMoment}},
                                 .Begin = Recover,
                                 .Killed = Reward});

}

}
