/*
 * Decides whether a wish to use a skill becomes a cast, a walk towards the target or a refusal.
 * Use and UseAt run the local checks, resolve the target and then cast at once or leave an
 * approach behind, which StepApproach carries on at each update until the target is in reach.
 * Normal attacks and clicks go to the combat component instead. A Refusal that converts to true
 * means no; one made with Told has been dealt with already, so the caller needn't tell the player
 * again.
 */
#include "Features/Skills/ZelkSkills.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/UnitInView.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkFollow.h"
#include "UI/Trade/ZelkW5StallUi.h"

// From the player's wish to the cast: the checks, the target, and the walk into reach.
namespace Zelk::Skills {

using Base::Format;
using Base::Refusal;
using Game::UnitInView;
using ZelkSkillTarget::Outcome;
namespace Time = Engine::Time;

namespace {

constexpr uint32_t TradeOpenText = 18475, StateSkillText = 9531;
constexpr const char *Selected = "seçildi", *Unattackable = "saldırılamaz (sessiz)";
// Added to the reach against monsters and players alike, as distances here are measured from
// position to position.
constexpr float BodyRadius = 0.8f;

void Warn(uint32_t text, std::string_view rule)
{
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Warning, "beceri", UI::ZelkNoticeOut::T(text), Format("{0}:{1}", text, rule));
}

Refusal UnlessNoWay(const Game::ZelkCombat& combat, Refusal refusal)
{
    // Combat may raise no objection and yet not be engaged after the call; that is taken to mean
    // that no way leads to the target.
    return refusal || combat.Engaged() ? refusal : Refusal("yanına yol yok", Game::ZelkGameClient::CannotWalkThere);
}

Refusal RefuseForTrade()
{
    Warn(TradeOpenText, "T.55");
    return Refusal::Told("ticaret açık");
}

}

// ---- checks

Refusal ZelkSkills::CanUse(int32_t i, int32_t& code)
{
    // Every return passes through here, so code is set even on success, where it is 0.
    // PassesChecks hands in an uninitialised one and depends on this.
    const auto refuse = [&](int32_t reason, Refusal refusal) {
        code = reason;
        return refusal;
    };
    constexpr float overlap = 0.05f;    // by which a cast may begin before the last one has ended
    const ZelkSkillSlot* slot = Slot(i);
    if (!slot || !slot->Learned())
        return refuse(NotLearned, "beceri öğrenilmemiş");
    if (!client || !client->Self || !client->SelfReady)
        return refuse(NotInWorld, "oyunda değil");
    if (Combat() && Combat()->Dead())
        return refuse(IsDead, Refusal::Told("ölüyken beceri kullanılamaz"));
    // A cast that ends at 10.00 s lets the next begin from 9.95 s. One the server has rejected
    // doesn't block at all.
    if (CurrentCast && !CurrentCast->Ended && !CurrentCast->Rejected && Time::Now() < CurrentCast->EndTime - overlap)
        return refuse(Busy, Refusal::Told("başka beceri sürüyor"));
    if (localCooldownCheck && CooldownRemaining(i) > 0)
        return refuse(Busy, {Format("bekleme: {0:0.0} sn", CooldownRemaining(i)), CoolDownTextId});
    // Not subject to localCooldownCheck: the pause after any cast holds even with the check of the
    // slot's own cooldown switched off.
    if (CommonCooldownRemaining() > 0)
        return refuse(Busy, Refusal::Told("ortak bekleme"));
    // A negative Mp means it isn't known yet, and then the server is left to decide.
    if (const auto* level = slot->Current(); localMpCheck && level && Combat() && Combat()->Mp >= 0 && Combat()->Mp < level->mp)
        return refuse(NoMana, {Format("MP yetmiyor ({0:0}/{1:0})", Combat()->Mp, level->mp), NoManaTextId});
    return refuse(0, {});
}

Refusal ZelkSkills::PassesChecks(int32_t i)
{
    int32_t code;
    Refusal refusal = CanUse(i, code);
    // Unlike CanUse, which only asks, a failure here is counted, told to the player and raised as
    // an event. Callers should use CanUse for mere display.
    return refusal ? LocalReject(Slot(i), code, std::move(refusal)) : refusal;
}

/// A refusal that has a text of the game is told here.
Refusal ZelkSkills::LocalReject(ZelkSkillSlot* slot, int32_t code, Refusal refusal)
{
    LastReject = refusal.Why();
    LocalRejects++;
    Note("yerel ret: " + (slot ? slot->Name() : "-") + ": " + refusal.Why());
    // Once the text is shown the refusal is replaced by a Told one with the same reason, so a
    // caller that tells refusals doesn't show it twice. A refusal without a text passes through as
    // it is.
    if (refusal.TextId()) {
        Warn(refusal.TextId(), "I.BECERI.ON_DENETIM");
        refusal = Refusal::Told(refusal.Why());
    }
    Rejected.Raise(slot, code, refusal.Why(), true);
    onChanged.Raise();
    return refusal;
}

Refusal ZelkSkills::RejectTarget(ZelkSkillSlot& slot, const ZelkSkillTarget::Result& result)
{
    // A result with textId 0 gives no warning, only the count, the note and the event.
    return LocalReject(&slot, BadTarget, {result.why, result.textId});
}

/// A window or death keeps commands from being given.
Refusal ZelkSkills::WhyNoCommand() const
{
    if (!client || !client->CommandsBlocked())
        return {};
    return Refusal::Told(Combat() && Combat()->Dead() ? "ölü" : "pencere açık");
}

// ---- use

Refusal ZelkSkills::Use(int32_t i)
{
    const Npc target = Combat() ? Combat()->Target() : nullptr;
    // The combat target goes first; the selected player counts only when there is none.
    return Use(i, target, target ? nullptr : SelectedPlayer());
}

Refusal ZelkSkills::Use(int32_t i, const Npc& target, const Player& player)
{
    const auto& stall = UI::ZelkW5StallUi::Instance;
    if (Game::ZelkGameClient::TradeBlocksMove() || (stall && stall->BuyShown()))
        return RefuseForTrade();
    // May be null until PassesChecks, which refuses a missing slot as not learned. The lines after
    // that use it without asking again.
    ZelkSkillSlot* slot = Slot(i);
    if (slot && slot->Def && slot->Def->skillType == SkillTypeState) {
        Warn(StateSkillText, "W-15");
        return Refusal::Told("durum becerisi");
    }
    // Leaves before PassesChecks: the cooldown and mana checks of skills don't apply to the normal
    // attack, which combat runs by itself.
    if (slot && slot->IsNormalAttack())
        return UseNormalAttack(*slot, target, player);
    if (Refusal no = PassesChecks(i))
        return no;
    if (Refusal no = WhyNoCommand())
        return no;

    // Skills used by a click go without a target, apart from the revival skill, which has to know
    // whom it is for. Skipping the rules leaves a default Result, so such a skill lands in the
    // NoTarget case below.
    const bool needsAim = !slot->IsClick() || slot->SkillId == ZelkSkillTarget::ReliveSkill;
    const ZelkSkillTarget::Result result = needsAim ? ResolveFor(slot, target, player) : ZelkSkillTarget::Result();
    if (result.outcome == Outcome::Reject)
        return RejectTarget(*slot, result);
    // Comes after all the checks, so a refused skill doesn't break off following somebody.
    Game::ZelkFollow::Stop("beceri");
    switch (result.outcome) {
    case Outcome::Reject: break;
    case Outcome::NoTarget: Cast(*slot, nullptr); break;
    // The player is dropped when there is a monster, because RangeTo picks the reach for players
    // whenever one is passed.
    case Outcome::Target: CastOrApproach(*slot, target, target ? nullptr : player); break;
    case Outcome::Self:
        Note(Format("{0}: {1} (CRID {2})", slot->Name(), result.why, SelfCrid()));
        CastAt(*slot, nullptr, client->Self);
    }
    // An empty refusal says that the wish was taken up; the cast itself may still be waiting for
    // the walk.
    return {};
}

Refusal ZelkSkills::UseNormalAttack(ZelkSkillSlot& slot, const Npc& target, const Player& player)
{
    if (!target && !player)
        return RejectTarget(slot, {Outcome::Reject, ZelkSkillTarget::TextNeedTarget, "hedef yok"});
    // A player target always goes through the rules. A monster does so only if the slot has a
    // definition; without one, combat is left to judge it.
    if (!target || slot.Def)
        if (const ZelkSkillTarget::Result result = ResolveFor(&slot, target, player); result.outcome != Outcome::Target)
            return RejectTarget(slot, result);
    if (Refusal no = WhyNoCommand())
        return no;

    // The profession's own attack slot, or one without an ERID, uses combat's plain attack; any
    // other slot passes its ERID and skill along.
    const bool isPlain = &slot == NormalAttack() || !slot.HasErid();
    Refusal refusal = !Combat() ? "savaş bileşeni yok"
                      : !target ? Combat()->AttackPlayer(player)
                      : isPlain ? Combat()->Attack(target)
                                : Combat()->Attack(target, slot.Erid, uint32_t(std::max(slot.SkillId, 0)));
    return refusal ? LocalReject(&slot, BadTarget, std::move(refusal)) : refusal;
}

Refusal ZelkSkills::UseAt(int32_t i, Vec2 point)
{
    ZelkSkillSlot* slot = Slot(i);
    if (!slot || !slot->IsGround())
        return "yer becerisi değil";
    if (Game::ZelkGameClient::TradeBlocksMove())
        return RefuseForTrade();
    if (Refusal no = PassesChecks(i))
        return no;
    // The walkable way is tested only while commands are allowed; otherwise WhyNoCommand below
    // gives the truer reason. PassesChecks has made sure that client and Self exist.
    if (slot->SkillId == DunJiaTianShuSkill && !client->CommandsBlocked()
        && !ZelkSkillInput::HasWay(client, client->Self->Pos2(), point)) {
        Warn(WinkNoPathText, "SKILL.GROUND");
        return Refusal::Told("ışınlanma noktasına yol yok");
    }
    if (Refusal no = WhyNoCommand())
        return no;
    Game::ZelkFollow::Stop("beceri");
    // Passes neither unit nor CRID, so the request carries NoTarget and only the point counts.
    Cast(*slot, nullptr, std::nullopt, point);
    return {};
}

Refusal ZelkSkills::SendRaw(int32_t i, uint32_t targetCrid)
{
    ZelkSkillSlot* slot = Slot(i);
    if (!slot || !slot->HasErid() || !slot->Def)
        return "yuva boş";
    if (!client || !client->Self)
        return "oyunda değil";
    // Goes straight to Cast, past cooldown, mana, target rules and reach. The CRID is sent even if
    // no monster is found for it, and the cast then aims at the player's own position.
    Cast(*slot, client->FindNpc(targetCrid), targetCrid);
    return {};
}

// ---- into reach

float ZelkSkills::ApproachRange(const ZelkSkillLevel* level) { return std::max(level ? level->range : 0, 1.0f) + BodyRadius; }

float ZelkSkills::PlayerApproachRange(const ZelkSkillLevel* level)
{
    return Game::ZelkCombat::ClientAttackDistance(level ? level->range : 0) + BodyRadius;
}

float ZelkSkills::RangeTo(const ZelkSkillSlot& slot, const Player& player)
{
    return player ? PlayerApproachRange(slot.Current()) : ApproachRange(slot.Current());
}

void ZelkSkills::CastOrApproach(ZelkSkillSlot& slot, const Npc& target, const Player& player)
{
    const float distance = (UnitInView{player, target}.Pos2() - client->Self->Pos2()).Length(), reach = RangeTo(slot, player);
    if (distance <= reach)
        return CastAt(slot, target, player);
    // Nothing is sent to the server yet. The errand marks the walk as the skill's, and the
    // deadline keeps a target that can't be reached from being chased for ever.
    client->Begin(Game::Errand::Skill);
    _approach = Approach{.Slot = &slot, .Target = target, .TargetPlayer = player, .Deadline = Time::Now() + approachTimeout};
    Note(Format("{0}: hedefe yürünüyor ({1:0.0} m > {2:0.0} m)", slot.Name(), distance, reach));
}

// As soon as the client is on another errand this turns false, and StepApproach drops the
// approach.
bool ZelkSkills::ApproachPending() const { return _approach && client->IsOn(Game::Errand::Skill); }

void ZelkSkills::CancelApproach()
{
    // Only a pending approach gives up the errand, so a call without one leaves the client's
    // errand alone.
    if (std::exchange(_approach, {}))
        client->GiveUp(Game::Errand::Skill);
}

bool ZelkSkills::ApproachHasTarget() const
{
    const Player& player = _approach->TargetPlayer;
    // Requires _approach to be set. The player decides which kind of target it is; a monster is
    // asked for only without one.
    if (!player)
        return Game::ZelkCombat::Selectable(_approach->Target);
    const bool isForTheDead = _approach->Slot->Def && _approach->Slot->Def->skillType == ZelkSkillTarget::SkillTypeRelive;
    // The player must still be in view as the same object, not just under the same CRID. Revival
    // wants a dead one and every other skill a living one, so a death or a revival on the way ends
    // the approach.
    return UnitInView::OtherPlayer(*client, player->crid) == player && player->Dead() == isForTheDead;
}

void ZelkSkills::StepApproach()
{
    constexpr float walkGap = 0.5f, insideReach = 0.4f, nearest = 1.2f;
    if (!_approach)
        return;
    // A copy, because CancelApproach clears _approach while slot and target are still needed for
    // the cast.
    const Approach approach = *_approach;
    const bool isLate = Time::Now() > approach.Deadline;
    if (isLate)
        Note(approach.Slot->Name() + ": yaklaşma zaman aşımı");
    if (isLate || !ApproachPending() || !ApproachHasTarget() || !client->Self || (Combat() && Combat()->Dead()))
        return CancelApproach();

    const Vec2 place = UnitInView{approach.TargetPlayer, approach.Target}.Pos2();
    const float reach = RangeTo(*approach.Slot, approach.TargetPlayer);
    // The target's position is read anew each time, so a moving target is met where it is now.
    if ((place - client->Self->Pos2()).Length() <= reach) {
        CancelApproach();
        // The checks run again since mana or cooldowns may have changed during the walk. If they
        // fail, the approach is over and isn't tried again.
        if (!PassesChecks(approach.Slot->Index))
            CastAt(*approach.Slot, approach.Target, approach.TargetPlayer);
    } else if (Time::Now() >= approach.NextWalk || (!client->Self->Moving() && !approach.Stuck)) {
        // Walks anew every 0.5 s to keep up with the target, and at once if the player has come to
        // a stop outside the reach.
        Game::NearSpots spots(*client, place);
        // Tries three rings, each a little closer. A reach of 6.8 gives 6.4, 6.15 and 5.9: inside
        // the reach, so that a small step of the target doesn't undo the arrival.
        for (const float closer : {0.0f, 0.25f, 0.5f})
            spots.Ring(std::max(reach - insideReach, nearest) - closer, Game::NearSpots::Around);
        _approach->NextWalk = Time::Now() + walkGap;
        // Stuck holds back the immediate retry, so a walk that failed is tried again only when
        // NextWalk comes, not on every update.
        _approach->Stuck = bool(spots.Walk(Game::Errand::Skill));
        if (_approach->Stuck)
            client->StandStill();
    }
}

// ---- clicks

Refusal ZelkSkills::ClickMonster(const Npc& monster, bool wasSelected)
{
    if (!wasSelected) {
        if (Combat())
            Combat()->SelectTarget(monster);
        return Refusal::Told(Selected);
    }
    // Compared with false on purpose: an empty answer, when the attack isn't known yet, lets the
    // click go on to combat.
    if (MonsterClickAttackable(monster) == false)
        return Refusal::Told(Unattackable);
    if (!Combat())
        return "savaş bileşeni yok";
    if (Refusal no = WhyNoCommand())
        return no;
    return UnlessNoWay(*Combat(), Combat()->Attack(monster));
}

Refusal ZelkSkills::ClickPlayer(const Player& player, bool wasSelected)
{
    // For a player nothing is selected here; the first click is only answered.
    if (!wasSelected)
        return Refusal::Told(Selected);
    if (!CanNormalAttack(nullptr, player))
        return Refusal::Told(Unattackable);
    if (Refusal no = WhyNoCommand())
        return no;
    if (!NormalAttack()->HasErid())
        return "normal saldırı yuvası yok";
    return Combat() ? UnlessNoWay(*Combat(), Combat()->AttackPlayer(player)) : "savaş bileşeni yok";
}

int32_t ZelkSkills::DoubleClickSlot() const { return ZelkSkillTarget::DoubleClickSlot(SelfProfession()); }

std::optional<std::string> ZelkSkills::DoubleClickMonster(const Npc& monster)
{
    // Empty means that the double click isn't a matter for skills, while any string means it was
    // handled here, be it with a refusal.
    if (!monster || !ZelkSkillTarget::DoubleClickUsesSkill(monster->isMonster, monster->dead, IsEvilMonster(monster)))
        return std::nullopt;
    // Selects first, so the monster stays the combat target even if the skill is refused.
    if (Combat())
        Combat()->SelectTarget(monster);
    const ZelkSkillSlot& slot = *Slot(DoubleClickSlot());
    if (!slot.HasErid())
        return Format("çift tık: yuva {0} boş (sessiz)", slot.Index);
    LastDoubleClickSlot = slot.Index;
    if (const Refusal no = Use(slot.Index, monster)) {
        // Refusals already told, such as those with a warning of their own, aren't shown a second
        // time.
        if (no.NeedsTelling())
            UI::ZelkNotice::Tell("çift tık:", no);
        return Format("çift tık: yuva {0} reddedildi ({1})", slot.Index, no.Why());
    }
    return Format("çift tık: yuva {0} ({1})", slot.Index, slot.Name());
}

}
