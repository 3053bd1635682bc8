/*
 * Decides whom a skill may be used on, from plain values and without changing any state. Resolve
 * is the way in: it settles special cases, asks CanAttack about the unit, and answers with a
 * target, oneself, no target needed, or a refusal with its text. PlayerRelation works out the
 * relation between two players that such a check needs.
 */
#include "Features/Skills/ZelkSkillTarget.h"

#include "Features/Combat/ZelkPk.h"

namespace Zelk::Skills::ZelkSkillTarget {

namespace PkMode = Game::PkMode;
using Def = ZelkSkillDef;

namespace {

// Indexed by the value of Rel, so the order must follow that enum; the names of outcomes below
// depend on Outcome in the same way.
constexpr const char* RelNames[] = {"Allied", "Neutral", "Opposed", "Self"};
constexpr const char* OutcomeNames[] = {"NoTarget", "Target", "Self", "Reject"};

}

std::string Result::ToString() const
{
    return Base::Format("{0}{1}{2}", OutcomeNames[size_t(outcome)], textId ? Base::Format(" {0}", textId) : "",
                        why.empty() ? "" : " (" + why + ")");
}

bool CanUseSkillToOther(uint32_t caps, Rel rel, Kind kind)
{
    // Rows go by relation, columns by kind counted from Monster: an opposed player needs
    // CapEnemyPlayer. Self and None have returned before the lookup, and Other has no column, so
    // only CapClick lets it through.
    constexpr uint32_t needed[3][3] = {{Def::CapFriendEnemy, Def::CapFriendSummon, Def::CapFriendPlayer},
                                       {Def::CapNeutralEnemy, Def::CapNeutralSummon, Def::CapNeutralPlayer},
                                       {Def::CapEnemyMonster, Def::CapEnemySummon, Def::CapEnemyPlayer}};
    if (rel == Rel::Self || kind == Kind::None)
        return false;
    return (caps & Def::CapClick) || (kind != Kind::Other && (caps & needed[size_t(rel)][size_t(kind) - size_t(Kind::Monster)]));
}

bool CanAttack(const ZelkSkillDef& def, const Unit& unit, bool selfFlying, bool& related)
{
    const bool isPlayer = unit.kind == Kind::Player;
    // Set before any return, so that Resolve can tell a unit that is out of the question from one
    // that the skill merely doesn't suit. Reviving needs another player who is dead; other skills
    // need a living unit.
    related =
        !selfFlying && !unit.noHit && (def.skillType == SkillTypeRelive ? !unit.isSelf && isPlayer && unit.dead : !unit.dead);
    if (!related || (unit.rel == Rel::Neutral && unit.lawmanOrGuard && !isPlayer))
        return false;
    return CanUseSkillToOther(def.caps, unit.rel, unit.kind);
}

Result Resolve(const ZelkSkillDef* def, int32_t skillId, const Unit& unit, int32_t scene, bool selfFlying)
{
    if (skillId == ReliveSkill && !(unit.kind == Kind::Player && unit.dead))
        return {Outcome::Reject, TextCannotUseToAim, "diriltme: ölü oyuncu seçili değil"};
    if (skillId == ReliveSkill && scene == PvpReliveScene)
        return {Outcome::Reject, TextPvpRelive, "diriltme: PVP haritası"};
    if (!def)
        return {Outcome::Reject, 0, "beceri tablosu yok"};
    if (def->IsClick())
        return {Outcome::NoTarget};

    const bool isForFriends = def->caps & Def::CapFriendPlayer;
    if (unit.kind == Kind::None)
        return isForFriends ? Result{Outcome::Self, 0, "hedef yok → kendine"}
                            : Result{Outcome::Reject, TextNeedTarget, "hedef seçin"};
    bool related;
    const bool mayHit = CanAttack(*def, unit, selfFlying, related);
    // Comes before the hit is granted, as a protected unit could otherwise pass as a target.
    if (related && unit.protect)
        return {Outcome::Reject, TextTargetProtect, "hedef acemi korumasında"};
    if (mayHit)
        return {Outcome::Target};
    // Reviving is left out, since it can't fall back on oneself.
    if (isForFriends && def->skillType != SkillTypeRelive)
        return {Outcome::Self, 0, "geçersiz hedef → kendine"};
    return {Outcome::Reject, FailText(related ? std::optional(unit.rel) : std::nullopt),
            Base::Format("hedef bu beceriye uygun değil ({0})", related ? RelNames[size_t(unit.rel)] : "ilişki yok")};
}

uint32_t FailText(std::optional<Rel> rel)
{
    return !rel || rel == Rel::Self ? TextNeedTarget : rel == Rel::Neutral ? TextCannotUseToNormal : TextCannotUseToAim;
}

// The first rule that fits decides, so their order matters. `protect` is true only together with
// Neutral.
Rel PlayerRelation(const PlayerPara& para, bool& protect)
{
    const auto isPeace = [](uint16_t mode) { return mode == 0 || (mode & PkMode::Peace); };
    protect = false;
    if (para.targetFlying)
        return Rel::Allied;
    if (para.selfSafe || para.targetSafe)
        return Rel::Neutral;
    if (para.sceneRule)
        return *para.sceneRule;
    if (para.targetInvincible)
        return Rel::Neutral;
    if (isPeace(para.selfMode))
        return para.sameTeam ? Rel::Allied : Rel::Neutral;
    // The lower level counts: levels 20 and 60 with a minimum of 30 are protected.
    protect = float(std::min(para.selfLevel, para.targetLevel)) < para.minLevel;
    if (protect)
        return Rel::Neutral;
    if (para.selfMode & PkMode::Everybody)
        return Rel::Opposed;

    Rel rel = Rel::Opposed;
    // A shared group wins at once, even after an earlier bit gave Neutral. With mode 12, a
    // peaceful target of the same home but another team is Neutral at bit 4, then Allied at bit 8.
    for (const auto& [bit, isShared] : {std::pair{4, para.sameTeam}, {8, para.sameHome}, {16, para.sameArmy}}) {
        if ((para.selfMode & bit) && isShared)
            return Rel::Allied;
        if ((para.selfMode & bit) && isPeace(para.targetMode))
            rel = Rel::Neutral;
    }
    return rel;
}

int32_t DoubleClickSlot(int32_t profession)
{
    constexpr int32_t closeFighters[] = {0, 1, 8, 9};
    return std::ranges::count(closeFighters, profession) ? 64 : 65;
}

}
