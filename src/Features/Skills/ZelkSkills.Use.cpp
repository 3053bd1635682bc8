#include "Features/Skills/ZelkSkills.h"
#include "Base/Refuse.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillInput.h"
#include "Game/Client/NearSpots.h"
#include "Game/Client/UnitInView.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Units/ZelkFollow.h"
#include "UI/Trade/ZelkW5StallUi.h"

// From the player's wish to the cast: the checks, the target, and the walk into reach.
namespace Zelk::Skills {

using Base::Format;
using Game::UnitInView;
using ZelkSkillTarget::Outcome;
namespace Time = Engine::Time;

namespace {

constexpr uint32_t TradeOpenText = 18475, StateSkillText = 9531;
constexpr const char* Unattackable = "saldırılamaz (sessiz)";
constexpr float BodyRadius = 0.8f;

void Warn(uint32_t text, std::string_view rule)
{
    UI::ZelkNoticeOut::Show(UI::ZelkUiNotify::Kind::Warning, "beceri", UI::ZelkNoticeOut::T(text), Format("{0}:{1}", text, rule));
}

using Base::Refuse;

bool RefuseForTrade(std::string& why)
{
    Warn(TradeOpenText, "T.55");
    return Refuse(why, "ticaret açık");
}

}

// ---- checks

bool ZelkSkills::CanUse(int32_t i, std::string& why, int32_t& code)
{
    const auto answer = [&](int32_t refusal, std::string reason, uint32_t text = 0) {
        code = refusal;
        why = std::move(reason);
        _rejectTextId = text;
        return refusal == 0;
    };
    constexpr float overlap = 0.05f;    // by which a cast may begin before the last one has ended
    const ZelkSkillSlot* slot = Slot(i);
    if (!slot || !slot->Learned())
        return answer(NotLearned, "beceri öğrenilmemiş");
    if (!client || !client->Self || !client->SelfReady)
        return answer(NotInWorld, "oyunda değil");
    if (Combat() && Combat()->Dead())
        return answer(IsDead, "ölüyken beceri kullanılamaz");
    if (CurrentCast && !CurrentCast->Ended && !CurrentCast->Rejected && Time::Now() < CurrentCast->EndTime - overlap)
        return answer(Busy, "başka beceri sürüyor");
    if (localCooldownCheck && CooldownRemaining(i) > 0)
        return answer(Busy, Format("bekleme: {0:0.0} sn", CooldownRemaining(i)), CoolDownTextId);
    if (CommonCooldownRemaining() > 0)
        return answer(Busy, "ortak bekleme");
    if (const auto* level = slot->Current(); localMpCheck && level && Combat() && Combat()->Mp >= 0 && Combat()->Mp < level->mp)
        return answer(NoMana, Format("MP yetmiyor ({0:0}/{1:0})", Combat()->Mp, level->mp), NoManaTextId);
    return answer(0, "");
}

bool ZelkSkills::PassesChecks(int32_t i, std::string& why)
{
    int32_t code;
    return CanUse(i, why, code) || LocalReject(Slot(i), code, why);
}

bool ZelkSkills::LocalReject(ZelkSkillSlot* slot, int32_t code, const std::string& why)
{
    LastReject = why;
    LocalRejects++;
    Note("yerel ret: " + (slot ? slot->Name() : "-") + ": " + why);
    if (const uint32_t text = std::exchange(_rejectTextId, 0))
        Warn(text, "I.BECERI.ON_DENETIM");
    Rejected.Raise(slot, code, why, true);
    onChanged.Raise();
    return false;
}

bool ZelkSkills::RejectTarget(ZelkSkillSlot& slot, const ZelkSkillTarget::Result& result, std::string& why)
{
    _rejectTextId = result.textId;
    why = result.why;
    return LocalReject(&slot, BadTarget, why);
}

/// A command of the player ends the following of somebody, unless a window or death keeps it from being given.
bool ZelkSkills::TakeCommand(std::string_view source, std::string& why)
{
    if (client && client->CommandsBlocked())
        return Refuse(why, "pencere açık / ölü (sessiz, DP.78)");
    Game::ZelkFollow::Stop(source);
    return true;
}

// ---- use

bool ZelkSkills::Use(int32_t i, std::string& why)
{
    const Npc target = Combat() ? Combat()->Target() : nullptr;
    return Use(i, target, target ? nullptr : SelectedPlayer(), why);
}

bool ZelkSkills::Use(int32_t i, const Npc& target, const Player& player, std::string& why)
{
    const auto& stall = UI::ZelkW5StallUi::Instance;
    if (Game::ZelkGameClient::TradeBlocksMove() || (stall && stall->BuyShown()))
        return RefuseForTrade(why);
    ZelkSkillSlot* slot = Slot(i);
    if (slot && slot->Def && slot->Def->skillType == SkillTypeState) {
        Warn(StateSkillText, "W-15");
        return Refuse(why, "durum becerisi");
    }
    if (slot && slot->IsNormalAttack())
        return UseNormalAttack(*slot, target, player, why);
    if (!PassesChecks(i, why) || !TakeCommand("beceri", why))
        return false;

    const bool needsAim = !slot->IsClick() || slot->SkillId == ZelkSkillTarget::ReliveSkill;
    const ZelkSkillTarget::Result result = needsAim ? ResolveFor(slot, target, player) : ZelkSkillTarget::Result();
    switch (result.outcome) {
    case Outcome::Reject: return RejectTarget(*slot, result, why);
    case Outcome::NoTarget: Cast(*slot, nullptr); break;
    case Outcome::Target: CastOrApproach(*slot, target, target ? nullptr : player); break;
    case Outcome::Self:
        Note(Format("{0}: {1} (CRID {2})", slot->Name(), result.why, SelfCrid()));
        CastAt(*slot, nullptr, client->Self);
    }
    return true;
}

bool ZelkSkills::UseNormalAttack(ZelkSkillSlot& slot, const Npc& target, const Player& player, std::string& why)
{
    if (!target && !player)
        return RejectTarget(slot, {Outcome::Reject, ZelkSkillTarget::TextNeedTarget, "hedef yok"}, why);
    if (!target || slot.Def)
        if (const ZelkSkillTarget::Result result = ResolveFor(&slot, target, player); result.outcome != Outcome::Target)
            return RejectTarget(slot, result, why);
    if (!TakeCommand("beceri", why))
        return false;

    why = "savaş bileşeni yok";
    if (!target)
        CancelApproach();
    const bool isPlain = &slot == NormalAttack() || !slot.HasErid();
    const bool hasBegun = Combat()
                          && (!target   ? Combat()->AttackPlayer(player, why)
                              : isPlain ? Combat()->Attack(target, why)
                                        : Combat()->Attack(target, slot.Erid, uint32_t(std::max(slot.SkillId, 0)), why));
    return hasBegun || RejectTarget(slot, {Outcome::Reject, 0, why}, why);
}

bool ZelkSkills::UseAt(int32_t i, Vec2 point, std::string& why)
{
    ZelkSkillSlot* slot = Slot(i);
    if (!slot || !slot->IsGround())
        return Refuse(why, "yer becerisi değil");
    if (Game::ZelkGameClient::TradeBlocksMove())
        return RefuseForTrade(why);
    if (!PassesChecks(i, why))
        return false;
    if (slot->SkillId == DunJiaTianShuSkill && !client->CommandsBlocked()
        && !ZelkSkillInput::HasWay(client, client->Self->Pos2(), point)) {
        Warn(WinkNoPathText, "SKILL.GROUND");
        return Refuse(why, "ışınlanma noktasına yol yok");
    }
    if (!TakeCommand("beceri", why))
        return false;
    Cast(*slot, nullptr, std::nullopt, point);
    return true;
}

bool ZelkSkills::SendRaw(int32_t i, uint32_t targetCrid, std::string& why)
{
    ZelkSkillSlot* slot = Slot(i);
    why = !slot || !slot->HasErid() || !slot->Def ? "yuva boş" : !client || !client->Self ? "oyunda değil" : "";
    if (why.empty())
        Cast(*slot, client->FindNpc(targetCrid), targetCrid);
    return why.empty();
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
    if (Combat())
        Combat()->CancelEngage();
    _approach = {&slot, target, player, Time::Now() + approachTimeout};
    Note(Format("{0}: hedefe yürünüyor ({1:0.0} m > {2:0.0} m)", slot.Name(), distance, reach));
}

bool ZelkSkills::ApproachHasTarget() const
{
    const Player& player = _approach->TargetPlayer;
    if (!player)
        return Game::ZelkCombat::Selectable(_approach->Target);
    const bool isForTheDead = _approach->Slot->Def && _approach->Slot->Def->skillType == ZelkSkillTarget::SkillTypeRelive;
    return UnitInView::OtherPlayer(*client, player->crid) == player && player->Dead() == isForTheDead;
}

void ZelkSkills::StepApproach()
{
    constexpr float walkGap = 0.5f, insideReach = 0.4f, nearest = 1.2f;
    if (!_approach)
        return;
    const Approach approach = *_approach;
    const bool isLate = Time::Now() > approach.Deadline;
    if (isLate)
        Note(approach.Slot->Name() + ": yaklaşma zaman aşımı");
    if (isLate || !ApproachHasTarget() || !client->Self || (Combat() && Combat()->Dead()))
        return CancelApproach();

    const Vec2 place = UnitInView{approach.TargetPlayer, approach.Target}.Pos2();
    const float reach = RangeTo(*approach.Slot, approach.TargetPlayer);
    std::string why;
    if ((place - client->Self->Pos2()).Length() <= reach) {
        CancelApproach();
        if (PassesChecks(approach.Slot->Index, why))
            CastAt(*approach.Slot, approach.Target, approach.TargetPlayer);
    } else if (Time::Now() >= approach.NextWalk || (!client->Self->Moving() && !approach.Stuck)) {
        Game::NearSpots spots(*client, place);
        for (const float closer : {0.0f, 0.25f, 0.5f})
            spots.Ring(std::max(reach - insideReach, nearest) - closer, Game::NearSpots::Around);
        _approach->NextWalk = Time::Now() + walkGap;
        _approach->Stuck = !spots.Walk(why);
    }
}

// ---- clicks

ZelkSkills::Click ZelkSkills::ClickMonster(const Npc& monster, bool wasSelected, std::string& why)
{
    if (!wasSelected) {
        if (Combat())
            Combat()->SelectTarget(monster);
        why = "seçildi";
        return Click::Select;
    }
    why = MonsterClickAttackable(monster) == false ? Unattackable : !Combat() ? "savaş bileşeni yok" : "";
    if (!why.empty() || !TakeCommand("tık", why))
        return Click::Nothing;
    CancelApproach();
    return Combat()->Attack(monster, why) ? Click::Attack : Click::Nothing;
}

bool ZelkSkills::ClickPlayer(const Player& player, bool wasSelected, std::string& why)
{
    why = !wasSelected ? "seçildi" : !CanNormalAttack(nullptr, player) ? Unattackable : "";
    if (!why.empty() || !TakeCommand("tık", why))
        return false;
    if (!NormalAttack()->HasErid())
        return Refuse(why, "normal saldırı yuvası yok");
    CancelApproach();
    return Combat() && Combat()->AttackPlayer(player, why);
}

int32_t ZelkSkills::DoubleClickSlot() const { return ZelkSkillTarget::DoubleClickSlot(SelfProfession()); }

bool ZelkSkills::DoubleClickMonster(const Npc& monster, std::string& why)
{
    if (!monster || !ZelkSkillTarget::DoubleClickUsesSkill(monster->isMonster, monster->dead, IsEvilMonster(monster)))
        return false;
    if (Combat())
        Combat()->SelectTarget(monster);
    const ZelkSkillSlot& slot = *Slot(DoubleClickSlot());
    if (!slot.HasErid()) {
        why = Format("çift tık: yuva {0} boş (sessiz)", slot.Index);
        return true;
    }
    LastDoubleClickSlot = slot.Index;
    std::string refusal;
    why = Use(slot.Index, monster, refusal) ? Format("çift tık: yuva {0} ({1})", slot.Index, slot.Name())
                                            : Format("çift tık: yuva {0} reddedildi ({1})", slot.Index, refusal);
    return true;
}

}
