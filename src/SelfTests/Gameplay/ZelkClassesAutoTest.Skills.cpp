/*
 * Chooses up to two attack skills, learns them, uses each on a monster and records what came of
 * it. TrySkills leads: ChooseSkills ranks the slots, LearnSkill teaches them, the character
 * re-enters the game if one was new, and UseSkill then runs once per skill. UseSkill judges a cast
 * by comparing the last cast and the effect counters with values noted beforehand. It appends to
 * _skillRecords, which TrySkills starts afresh and stores in _record at the end.
 */
#include "SelfTests/Gameplay/ZelkClassesAutoTest.h"

#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "SelfTests/Gameplay/LearnSkill.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Engine::Seconds;
using Skills::ZelkSkillLevel;
using Skills::ZelkSkillSlot;

namespace {

constexpr size_t SkillsTried = 2;

bool IsAttack(const ZelkSkillSlot& slot)
{
    // Masked out before the test, so a calcType of 0 or 4 means no damage, while 5 still leaves 1
    // and counts as an attack.
    constexpr int32_t noDamage = 4;    // a bit of the calculation type
    if (slot.Index >= Skills::ZelkSkills::ListSlots || !slot.Def || !slot.Row || !slot.Row->hasSkill || slot.IsClick())
        return false;
    // Judged by the first level, so skills that have not been learnt yet can qualify too.
    const ZelkSkillLevel* const first = slot.Def->Level(0);
    return first && std::ranges::any_of(first->damages, [](const auto& row) { return (row.calcType & ~noDamage) != 0; });
}

}

// This slot is the character's, needed to enter the game again; the one UseSkill takes is the
// index of a skill.
Routine ZelkClassesAutoTest::TrySkills(int32_t slot)
{
    const std::vector<ZelkSkillSlot*> chosen = ChooseSkills();
    std::vector<std::string> told;
    for (const ZelkSkillSlot* const skill : chosen)
        told.push_back(Format("{0}:{1} ({2}) sv≥{3}", skill->Index, skill->Name(), skill->SkillId,
                              skill->NextLevel() ? Format("{0}", skill->NextLevel()->requiredCharLevel) : ""));
    Step("seçilen beceriler: " + List(told, "; "));
    // Reported without a return: the run goes on with the skills it did find.
    if (chosen.size() < SkillsTried)
        FailClass("2 hedefli beceri bulunamadı");
    Chat(".money 200000");
    co_await Seconds(0.6);

    // Has to be noted before the loop below teaches the skills. For an empty choice all_of is
    // true, so no re-entry takes place.
    const bool knewAll = std::ranges::all_of(chosen, &ZelkSkillSlot::Learned);
    for (const ZelkSkillSlot* const skill : chosen)
        co_await LearnSkill(this, skill->Index);
    if (!knewAll) {
        Step("yeniden giriş (MP havuzu)");
        co_await LeaveToMenu();
        co_await Seconds(1.5);
        co_await EnterSlot(slot);
        co_await GoTraining();
    }

    _skillRecords = Json::MakeArray();
    for (const ZelkSkillSlot* const skill : chosen)
        co_await UseSkill(skill->Index);
    _record.Set("skills", _skillRecords);
}

/// Those that are known already, then those that can be learnt soonest.
std::vector<ZelkSkillSlot*> ZelkClassesAutoTest::ChooseSkills() const
{
    constexpr int32_t never = 99;
    std::vector<ZelkSkillSlot*> attacks = skills->ListedSlots();
    std::erase_if(attacks, [](const ZelkSkillSlot* slot) { return !IsAttack(*slot); });
    std::ranges::sort(attacks, {}, [](const ZelkSkillSlot* slot) {
        // False sorts before true, so learnt skills lead: one whose next level needs 20 comes
        // before an unlearnt one that needs 5. A skill without a next level counts as 99, and the
        // index settles ties.
        return std::tuple(!slot->Learned(), slot->NextLevel() ? slot->NextLevel()->requiredCharLevel : int32_t(never),
                          slot->Index);
    });
    // Limited by the present size, since a plain resize to 2 would pad a shorter list with null
    // pointers.
    attacks.resize(std::min(attacks.size(), SkillsTried));
    return attacks;
}

Routine ZelkClassesAutoTest::UseSkill(int32_t slot)
{
    const auto combat = client->combat;
    const ZelkSkillSlot& skill = *skills->Slot(slot);
    const ZelkSkillLevel* const level = skill.Current();
    const std::string name = skill.Name();
    if (!level)
        co_return FailClass(name + " öğrenilmemiş");
    // Too little MP only warns and the cast is still tried; a negative Mp skips the comparison.
    if (combat->Mp >= 0 && combat->Mp < level->mp)
        Warn(Format("{0}: {1}: MP {2:0.#} < {3}", _short, name, combat->Mp, level->mp));
    if (!Nearest(Reach)) {
        co_await Tp(trainingArea);
        co_await Seconds(2);
    }
    // Looked up again, because the monster near the character may be a different one after the
    // teleport.
    const Npc target = Nearest(Reach);
    if (!target)
        co_return FailClass(name + ": canavar yok");

    combat->SelectTarget(target);
    const Skills::CastPtr castBefore = skills->LastCast;    // the list of casts is cut, so its length tells nothing
    // The counters run on from cast to cast, so only the difference counts: 7 before and 9 after
    // means 2 effects. They must be read before Use, or effects that appear at once would be
    // missed.
    const int32_t casts0 = fx->CastFxSpawned, flights0 = fx->FlightFxSpawned, hits0 = fx->HitFxSpawned;
    const float mp = combat->Mp;
    Step(Format("— {0} (yuva {1}, {2}, MP {3}, CD {4}, menzil {5}, eylem {6}) → '{7}' ({8:0.0} m)", name, slot, skill.SkillId,
                level->mp, level->cooldown, level->range, level->anim, target->displayName, DistanceTo(target)));
    if (const Base::Refusal no = skills->Use(slot, target))
        co_return FailClass(name + ": " + no.Why());
    co_await WaitFor([&] { return skills->LastCast != castBefore; }, 10, name + ": 212");
    const Skills::CastPtr cast = skills->LastCast;
    // Going on with the previous cast would credit its damage and acceptance to this skill.
    if (!cast || cast == castBefore)
        co_return;

    const float seconds = std::max(level->ActionTime(), 0.3f);
    Frame(7, 26, 40);
    // Aims the picture at 45% of the action, within 0.2 to 0.7 s: an action of 1 s waits 0.45 s,
    // and one of 3 s is cut from 1.35 to 0.7 s.
    co_await Seconds(std::clamp(0.45f * seconds, 0.2f, 0.7f));
    // Has to be read now, in the middle of the action; after the picture and the waits below the
    // animation may be over.
    const bool animOk = client->Self->IsPlaying(level->anim) || fx->LastCastAnimOk;
    // The sheet has one skill column, filled by the first skill that gets this far. If the first
    // chosen one returned early, the second takes its place.
    if (_skillRecords.Count() == 0)
        co_await Picture(SkillColumn, "beceri");
    else
        co_await Shot(PictureName("beceri2"));
    co_await WaitFor([&] { return cast->Acked || cast->Rejected; }, 4, name + ": NUCL_USE_ER_ITEM (kabul)");
    // A refusal does not end the routine, so its code still reaches the record.
    if (cast->Rejected)
        FailClass(Format("{0}: sunucu reddetti kod {1} ({2})", name, cast->RejectCode,
                         Skills::ZelkSkills::ErrorText(cast->RejectCode)));
    co_await WaitFor([&] { return !cast->Damages.empty(); }, 4, name + ": NUCL_DAMAGE", Soft);
    co_await Seconds(0.25);

    const int32_t casts = fx->CastFxSpawned - casts0, flights = fx->FlightFxSpawned - flights0, hits = fx->HitFxSpawned - hits0;
    if (casts + flights + hits < 1)
        FailClass(name + ": efekt görünmedi");
    if (!animOk)
        Warn(_short + ": " + name + ": döküm eylemi (" + level->anim + ") oynamadı");
    std::vector<float> damages;
    for (const auto& damage : cast->Damages)
        damages.push_back(damage.Amount);
    Step(Format("  {0} MP {1:0.#} → {2:0.#} (tablo {3}), hasar [{4}], efekt döküm {5} uçuş {6} vuruş {7}, eylem {8}",
                cast->Acked ? "kabul ✓" : "✘", mp, combat->Mp, level->mp, List(damages, ",", "{0:0.#}"), casts, flights, hits,
                animOk ? "✓" : "✘"));
    // A rejectCode of -1 only means that no refusal was seen; "accepted" can be false as well when
    // no answer came in time.
    _skillRecords.Add(Json::MakeObject()
                          .Set("slot", slot)
                          .Set("skill", skill.SkillId)
                          .Set("name", name)
                          .Set("accepted", cast->Acked)
                          .Set("rejectCode", cast->Rejected ? cast->RejectCode : -1)
                          .Set("damages", int32_t(damages.size()))
                          .Set("castFx", casts)
                          .Set("flightFx", flights)
                          .Set("hitFx", hits)
                          .Set("anim", level->anim)
                          .Set("animOk", animOk));
    // Lets the action finish before the next skill: one of 2 s waits 2.4 s, and a short one at
    // least 1.3 s.
    co_await Seconds(std::max(seconds, 0.9f) + 0.4f);
}

}
