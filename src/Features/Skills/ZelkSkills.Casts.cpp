/*
 * Carries a skill from its request to its end. Cast fixes the times of hit and end, sends the
 * request and makes the cast the CurrentCast; StepCast, called on each update, then sends the hit
 * and closes the cast when those times come. Meanwhile the server's answers are matched to
 * CurrentCast: an acceptance starts the cooldown, an error marks the cast rejected, and damage
 * reports are gathered on it. Only CurrentCast is stepped, so a cast that is replaced before its
 * end raises no CastEnded.
 */
#include "Features/Skills/ZelkSkills.h"
#include "Base/Numbers.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/UnitInView.h"
#include "Game/Notices/ZelkNoticeOut.h"

// A cast: its request, its hit, what the server says to it, and its end.
namespace Zelk::Skills {

using Base::Format;
using Game::UnitInView;
namespace Time = Engine::Time;

namespace {

constexpr size_t MostCasts = 64;

// Gives −1 when there is no combat component, so MpBefore and MpAfter can tell unknown from empty.
float OwnMana(const ZelkSkills& skills) { return skills.Combat() ? skills.Combat()->Mp : -1; }

std::string TargetText(const ZelkSkillCast& cast, uint32_t selfCrid)
{
    if (cast.Target)
        return Format("'{0}' CRID {1}", cast.Target->displayName, cast.Target->crid);
    if (const auto& player = cast.TargetPlayer)
        return Format("{0} '{1}' CRID {2}", player->crid == selfCrid ? "kendisi" : "oyuncu", player->displayName, player->crid);
    return cast.TargetCrid == ZelkSkillCast::NoTarget ? "−1 (Click)" : Format("CRID {0}", cast.TargetCrid);
}

}

Ref<Engine::Node> ZelkSkillCast::TargetTransform() const { return UnitInView{TargetPlayer, Target}.Node(); }

std::string ZelkSkillCast::ToString() const
{
    return Format("#{0} {1} sv {2} birim {3} → {4}", Id, SkillId, Level, Unit,
                  TargetCrid == NoTarget ? "Click" : std::to_string(TargetCrid));
}

void ZelkSkills::CastAt(ZelkSkillSlot& slot, const Npc& target, const Player& player)
{
    // A monster target wins over a player. For a player the CRID has to be passed along, as Cast
    // derives it only from a monster.
    if (target)
        Cast(slot, target);
    else
        Cast(slot, nullptr, player->crid, std::nullopt, player);
}

void ZelkSkills::Cast(ZelkSkillSlot& slot, const Npc& target, std::optional<uint32_t> crid, std::optional<Vec2> ground,
                      const Player& player)
{
    const ZelkSkillLevel* level = slot.Current();
    const float seconds = level ? level->ActionTime() : 1;
    const double now = Time::Now();
    const Vec2 own = client->Self->Pos2();
    const UnitInView aim{player, target};

    const CastPtr cast = std::make_shared<ZelkSkillCast>();
    cast->Id = ++_castSeq;
    cast->Slot = &slot;
    cast->SkillId = slot.SkillId;
    cast->Level = slot.Level;
    cast->Unit = level ? level->unit : 0;
    cast->Data = level;
    cast->Target = target;
    cast->TargetPlayer = player;
    // An explicit CRID wins even when no unit was found for it, which SendRaw uses.
    cast->TargetCrid = crid.value_or(target ? target->crid : ZelkSkillCast::NoTarget);
    // Without ground point or unit the cast aims at the player's own position.
    cast->TargetPos = ground.value_or(aim ? aim.Pos2() : own);
    cast->StartTime = now;
    // The share is clamped to 0..1, so the hit can't fall outside the action. An action of 1.2 s
    // with createPct 0.5 hits 0.6 s after the start.
    cast->HitTime = now + seconds * (level ? Base::Clamp01(level->createPct) : Game::ZelkCombat::HitMomentPercent);
    cast->EndTime = now + std::max(seconds, SkillDefaultIntervalTime);
    cast->MpBefore = OwnMana(*this);

    // Has to come before Begin below: it gives up the Skill errand of a pending approach, and
    // would otherwise end the errand just begun.
    CancelApproach();
    if (Combat())
        Combat()->CancelEngage();
    if (slot.Def && slot.Def->NeedsEnemy() && !client->IsOn(Game::Errand::Journey))
        client->Begin(Game::Errand::Skill);
    client->HoldUp();
    // Position and direction are those of the moment of casting; without a ground point both
    // ground coordinates go out as −1.
    client->SendNet(Net::CmdUseSkill{.Erid = slot.Erid,
                                     .TargetCrid = cast->TargetCrid,
                                     .SkillId = uint32_t(slot.SkillId),
                                     .X = own.X,
                                     .Z = own.Y,
                                     .Dir = client->Self->DirTowards(cast->TargetPos),
                                     .TargetX = ground ? ground->X : -1,
                                     .TargetZ = ground ? ground->Y : -1});
    UsesSent++;
    // The common cooldown counts from here, so it runs even if the server later refuses the skill.
    _lastUse = now;

    CurrentCast = LastCast = cast;
    Casts.push_back(cast);
    // Only the history is cut; CurrentCast and LastCast hold references of their own.
    if (Casts.size() > MostCasts)
        Casts.pop_front();
    Note(Format("212 → {0} (yuva {1}, ERID 0x{2:X}, birim {3}) hedef {4}, T {5:0.##} sn, vuruş {6:0.##} sn", slot.Name(),
                slot.Index, slot.Erid, cast->Unit, TargetText(*cast, SelfCrid()), seconds, cast->HitTime - now));
    CastStarted.Raise(cast);
    onChanged.Raise();
}

void ZelkSkills::StepCast()
{
    constexpr float lingers = 0.1f;
    if (!CurrentCast || CurrentCast->Ended)
        return;
    // This copy keeps the cast alive if a subscriber to CastHit or CastEnded starts another one
    // and replaces CurrentCast.
    const CastPtr cast = CurrentCast;
    if (Combat() && Combat()->Dead() && !cast->HitSent)
        cast->Rejected = true;    // the dead strike nobody
    // A rejected cast sends no hit, but it still runs to its end below and raises CastEnded.
    if (!cast->HitSent && !cast->Rejected && Time::Now() >= cast->HitTime) {
        cast->HitSent = true;
        client->SendNet(Net::CmdAttackHit{uint32_t(cast->Unit)});
        HitsSent++;
        Note(Format("213 vuruş anı birim {0}", cast->Unit));
        CastHit.Raise(cast);
    }
    if (Time::Now() >= cast->EndTime + lingers) {
        cast->Ended = true;
        CastEnded.Raise(cast);
    }
}

// ---- what the server says to it

void ZelkSkills::OnAccepted(int32_t erid)
{
    ZelkSkillSlot* slot = FindErid(erid);
    // Normal attacks are answered the same way, but they start no cooldown here.
    if (!slot || slot->IsNormalAttack())
        return;
    Accepted++;
    // The exchange lets only the first acceptance record the mana; a repeated one leaves MpAfter
    // as it was.
    if (CurrentCast && CurrentCast->Slot == slot && !std::exchange(CurrentCast->Acked, true))
        CurrentCast->MpAfter = OwnMana(*this);
    Note("NUCL_USE_ER_ITEM: " + slot->Name() + " kabul");
    StartCooldown(*slot, slot->Current() ? slot->Current()->cooldown : 0);
    onChanged.Raise();
}

void ZelkSkills::OnServerError(int32_t code)
{
    constexpr int32_t lastSkillCode = 12;
    constexpr float answerSeconds = 2;
    // Higher codes are no answer to a skill and are left alone.
    if (code > lastSkillCode)
        return;
    const std::string text = ErrorText(code);
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Warning, "beceri", text, Format("{0}:I.BECERI.HATA", ErrorTextId(code)));

    const CastPtr cast = CurrentCast;
    // The call brings a code but no slot, so it is laid to the current cast only if that hasn't
    // ended and began less than 2 s ago. The notice above is shown in either case.
    if (!cast || cast->Ended || Time::Now() - cast->StartTime >= answerSeconds)
        return;
    ServerRejects++;
    // Stops the hit if it is still to come, and lets CanUse allow another skill without waiting
    // for this one's end.
    cast->Rejected = true;
    cast->RejectCode = code;
    LastReject = text;
    Note(Format("13798 ret: {0}: kod {1} ({2})", cast->Slot->Name(), code, text));
    if (client->Self)
        client->Self->PlaySkill("Bekle", client->Self->Pos2(), false, 0);
    Rejected.Raise(cast->Slot, code, text, false);
    onChanged.Raise();
}

CastPtr ZelkSkills::CastFor(const Net::DamageEvent& report) const
{
    constexpr float early = 0.05f;
    // A report may come slightly before the hit is sent. With HitTime 10.00, one at 9.96 still
    // counts and one at 9.90 doesn't.
    const bool belongs = IsSelf(report.Info.AttackerCrid) && CurrentCast && CurrentCast->Accepts(Time::Now())
                         && (CurrentCast->HitSent || Time::Now() >= CurrentCast->HitTime - early);
    return belongs ? CurrentCast : nullptr;
}

void ZelkSkills::OnDamage(const Net::DamageEvent& e)
{
    const CastPtr cast = CastFor(e);
    if (!cast)
        return;
    // The sign is turned: a reported −120 is kept as 120.
    cast->Damages.push_back({e.TargetCrid, -e.Info.Value, e.Info.BeHitState, Time::Now()});
    cast->HitTargets.insert(e.TargetCrid);
    CastDamage.Raise(cast, e.TargetCrid, -e.Info.Value, e.Info.BeHitState);
}

}
