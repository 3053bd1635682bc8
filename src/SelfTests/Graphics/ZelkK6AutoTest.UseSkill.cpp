/*
 * Plays one skill from preparation to aftermath and holds what happens against the skill's table.
 * UseSkill sees to mana, cooldown and target, notes the counters in _before, uses the skill and
 * waits for a new LastCast. FollowCast goes with that cast through hit, acceptance, payment,
 * damage and effects, and builds _record. Two optional retries, one during the cooldown and one
 * after it, write their results into _record before it joins _records. Effects and mana are judged
 * by their change since _before, so that must be taken after the preparation and before Use.
 */
#include "SelfTests/Graphics/ZelkK6AutoTest.h"

#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Skills/ZelkSkillDb.h"
#include "Features/Skills/ZelkSkillFx.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

namespace Zelk::SelfTests {

using Base::Format;
using Base::Json;
using Engine::Routine;
using Engine::Seconds;
using Skills::CastPtr;
using Skills::ZelkSkillCast;
using Skills::ZelkSkillLevel;
using Skills::ZelkSkills;
using Skills::ZelkSkillSlot;

namespace {

constexpr float Reach = 40;    // within which monsters are looked for

// For example 12.5 critical damage to unit 42 reads "42:12.5!", and a deadly blow ends in a
// dagger.
std::string Told(const ZelkSkillCast::Damage& damage)
{
    namespace BeHit = Game::BeHit;
    const char* const mark = damage.State == BeHit::Critical ? "!" : damage.State == BeHit::Dead ? "†" : "";
    return Format("{0}:{1:0.###}{2}", damage.Target, damage.Amount, mark);
}

}

/// It comes back by itself, slowly.
Routine ZelkK6AutoTest::EnsureMp(float need, std::string what)
{
    constexpr double patience = 120;
    const auto combat = client->combat;
    // A negative value is let through without waiting, just like one that is high enough.
    if (combat->Mp < 0 || combat->Mp >= need)
        co_return;
    Step(Format("{0}: MP {1:0.#} < {2:0.#} → yenileniyor", what, combat->Mp, need));
    co_await WaitFor([&] { return combat->Mp >= need; }, patience, what + ": MP yenilenmesi");
}

Routine ZelkK6AutoTest::FindTarget(ZelkSkillSlot* slot)
{
    // Cleared first, so no target of an earlier skill is left over. A click skill ends with none
    // and that is no failure, which is why callers ask IsClick as well.
    _victim = nullptr;
    if (slot->IsClick())
        co_return;
    // With nobody within reach it moves to the training area and gives the monsters there 1.5 s to
    // appear before the second look.
    if (!Nearest(Reach)) {
        co_await Tp(trainingArea);
        co_await Seconds(1.5);
    }
    _victim = Nearest(Reach);
    if (_victim)
        client->combat->SelectTarget(_victim);
    else
        Fail(slot->Name() + ": canlı canavar yok");
}

Routine ZelkK6AutoTest::UseSkill(Use use)
{
    ZelkSkillSlot* const slot = skills->Slot(use.Slot);
    if (!slot || !slot->Learned())
        co_return Fail(Format("{0}: yuva {1} öğrenilmemiş", use.File, use.Slot));
    const ZelkSkillLevel& level = *slot->Current();
    const std::string name = slot->Name();
    // One point more than the price: a skill that costs 30 waits for 31.
    co_await EnsureMp(level.mp + 1, name);
    if (const float wait = skills->CooldownRemaining(use.Slot); wait > 0)
        co_await Seconds(wait + 0.2);
    // Comes after both waits, which may take long enough for a monster found earlier to die or
    // walk off.
    co_await FindTarget(slot);
    if (!_victim && !slot->IsClick())
        co_return;

    // Filled by position, so the order must match the fields of _before.
    _before = {_mpUpdates, fx->CastFxSpawned, fx->FlightFxSpawned, fx->HitFxSpawned, slot->CooldownEnds, client->combat->Mp};
    const std::string at =
        _victim ? Format("'{0}' CRID {1} ({2:0.0} m)", _victim->displayName, _victim->crid, DistanceTo(_victim)) : "Click";
    Step(Format("— {0} (yuva {1}, {2} sv {3}, MP {4}, CD {5} sn, T {6:0.##} sn, menzil {7}, eylem {8}) → ", name, use.Slot,
                slot->SkillId, slot->Level, level.mp, level.cooldown, level.time, level.range, level.anim)
         + at);
    // A new cast is known by LastCast no longer being this one, so it must be kept before Use.
    const CastPtr earlier = skills->LastCast;
    if (const Base::Refusal no = skills->Use(use.Slot, _victim))
        co_return Fail(name + ": Use reddedildi: " + no.Why());
    co_await WaitFor([&] { return skills->LastCast != earlier; }, 8, name + ": 212 (döküm)");
    if (skills->LastCast != earlier)
        co_await FollowCast(use, skills->LastCast);
}

// Follows the cast in the order its answers are awaited. A rejected cast leaves early and adds
// nothing to _records.
Routine ZelkK6AutoTest::FollowCast(Use use, CastPtr cast)
{
    ZelkSkillSlot& slot = *cast->Slot;
    const ZelkSkillLevel& level = *cast->Data;
    const std::string name = slot.Name();
    const auto combat = client->combat;
    use.IsArea ? Frame(9, 38, 40) : Frame(7, 28, 40);
    const float duration = std::max(level.time, 0.3f);
    // Aims at the middle of the cast, within limits: 1 s waits 0.45 s, 0.3 s is raised to 0.2 s
    // and 2 s is held to 0.7 s.
    co_await Seconds(std::clamp(duration * 0.45f, 0.2f, 0.7f));
    // Has to be read now, while the cast plays; after the waits below the action may be over.
    const bool isAnimated = client->Self->IsPlaying(level.anim) || fx->LastCastAnimOk;
    co_await Shot("tovu_k6_" + use.File + "_dokum.png");
    co_await WaitFor([&] { return cast->HitSent; }, 3, name + ": 213");
    co_await WaitFor([&] { return cast->Acked || cast->Rejected; }, 3, name + ": NUCL_USE_ER_ITEM (kabul)");
    if (cast->Rejected)
        co_return Fail(
            Format("{0}: sunucu reddetti kod {1} ({2})", name, cast->RejectCode, ZelkSkills::ErrorText(cast->RejectCode)));
    // Wants both a new mana report and a lower value, because a report alone may only tell of mana
    // coming back. Free skills skip this test.
    const auto hasPaid = [&] { return _mpUpdates > _before.MpUpdates && combat->Mp < _before.Mp - 0.01f; };
    co_await WaitFor([&] { return level.mp <= 0 || hasPaid(); }, 3, name + ": 12109 MP düşüşü");
    const float paid = combat->Mp, left = skills->CooldownRemaining(use.Slot);
    if (left <= 0 && level.cooldown > 0)
        Fail(name + ": CD başlamadı");

    // Rows of calcType 0 and 4 do not count as damage. A skill with only such rows is not made to
    // wait for damage, nor to show a hit effect.
    const bool hasDamage =
        std::ranges::any_of(level.damages, [](const auto& row) { return row.calcType != 0 && row.calcType != 4; });
    if (hasDamage) {
        co_await WaitFor([&] { return !cast->Damages.empty(); }, 4, name + ": NUCL_DAMAGE");
        co_await Seconds(0.12);
        co_await Shot("tovu_k6_" + use.File + "_vurus.png");
    }
    // Area skills get more time before effects and targets are counted: 0.8 of the cast, but at
    // least 0.4 s.
    if (use.IsArea)
        co_await Seconds(std::max(duration * 0.8f, 0.4f));

    CheckEffects(level, name, hasDamage);
    if (!isAnimated)
        Fail(name + ": döküm eylemi (" + level.anim + ") oynamadı");
    std::vector<std::string> told;
    Json damages = Json::MakeArray();
    for (const ZelkSkillCast::Damage& damage : cast->Damages) {
        told.push_back(Told(damage));
        damages.Add(Json::MakeObject()
                        .Set("crid", int64_t(damage.Target))
                        .Set("value", F(damage.Amount))
                        .Set("beHit", int32_t(damage.State)));
    }
    Step(Format("  kabul ✓ MP {0:0.#} → {1:0.#} (tablo {2}), CD {3:0.0}/{4} sn, hasar [{5}] ({6} hedef), ", _before.Mp, paid,
                level.mp, left, level.cooldown, List(told, ", "), cast->HitTargets.size())
         + Format("efekt döküm {0} uçuş {1} vuruş {2}, eylem {3}", fx->CastFxSpawned - _before.CastFx,
                  fx->FlightFxSpawned - _before.FlightFx, fx->HitFxSpawned - _before.HitFx, isAnimated ? "✓" : "✘"));
    // The last four entries stand for a retry that was not made; TryTooSoon and AwaitCooldownEnd
    // overwrite them when they run.
    _record = Json::MakeObject()
                  .Set("slot", use.Slot)
                  .Set("skill", slot.SkillId)
                  .Set("name", name)
                  .Set("level", slot.Level)
                  .Set("unit", cast->Unit)
                  .Set("anim", level.anim)
                  .Set("animOk", isAnimated)
                  .Set("accepted", cast->Acked)
                  .Set("mpBefore", F(_before.Mp))
                  .Set("mpAfter", F(paid))
                  .Set("mpTable", F(level.mp))
                  .Set("cdStarted", left > 0)
                  .Set("cdLeft", F(left))
                  .Set("cdTable", F(level.cooldown))
                  .Set("damages", std::move(damages))
                  .Set("targets", int32_t(cast->HitTargets.size()))
                  .Set("castFx", fx->CastFxSpawned - _before.CastFx)
                  .Set("flightFx", fx->FlightFxSpawned - _before.FlightFx)
                  .Set("hitFx", fx->HitFxSpawned - _before.HitFx)
                  .Set("area", use.IsArea)
                  .Set("rejectChecked", false)
                  .Set("rejectOk", false)
                  .Set("rejectCode", -1)
                  .Set("cdEndOk", false);
    // Has to come before the wait for the cooldown's end, as it needs the cooldown still running;
    // at 1.2 s or less too little would be left.
    if (use.TriesAgainTooSoon && level.cooldown > 1.2f)
        co_await TryTooSoon(&slot, cast);
    if (use.AwaitsCooldown)
        co_await AwaitCooldownEnd(&slot);
    // Moved away only here, when nothing will write to it any more.
    _records.Add(std::move(_record));
    co_await Seconds(0.6);
}

// The table decides what must be seen. A cast effect is required of each skill; a flight only if
// some row's bullet flies and names one; a hit only if a bullet names one and the skill does
// damage. A negative bullet number means none.
void ZelkK6AutoTest::CheckEffects(const ZelkSkillLevel& level, const std::string& name, bool hasDamage)
{
    bool hits = false, flies = false;
    for (const auto& row : level.damages) {
        const Skills::ZelkBulletRow* const bullet = row.bullet >= 0 ? Skills::ZelkSkillDb::Bullet(row.bullet) : nullptr;
        hits |= bullet && !bullet->hit.empty();
        flies |= bullet && bullet->Flies() && !bullet->flight.empty();
    }
    if (fx->CastFxSpawned == _before.CastFx)
        Fail(name + ": döküm efekti görünmedi");
    if (hits && hasDamage && fx->HitFxSpawned == _before.HitFx)
        Fail(name + ": vuruş efekti görünmedi");
    if (flies && fx->FlightFxSpawned == _before.FlightFx)
        Fail(name + ": mermi uçuş efekti görünmedi");
}

/// Within the cooldown the client refuses, and so does the server when it is asked all the same.
Routine ZelkK6AutoTest::TryTooSoon(ZelkSkillSlot* slot, CastPtr cast)
{
    constexpr uint32_t notReady = 3835;
    const std::string name = slot->Name();
    // Waits until the cast itself is over, so that the refusal is due to the cooldown and not to
    // the running cast.
    co_await WaitFor([&] { return Engine::Time::Now() >= cast->EndTime + 0.05f; }, 3, "döküm bitişi");
    const float left = skills->CooldownRemaining(slot->Index);
    if (left < 0.35f)
        Warn(Format("{0}: CD ret denemesi için süre az ({1:0.00} sn)", name, left));
    std::string why;
    int32_t refusal = 0;
    const bool isReady = Taken(skills->CanUse(slot->Index, refusal), why);
    Check(!isReady, name + ": CD içinde yerel ret: " + why);
    // Taken before sending, so that only a refusal of this attempt counts.
    const int32_t rejects = skills->ServerRejects;
    // Sent although CanUse has just said no, since the aim is to have the server's own answer.
    if (!Taken(skills->SendRaw(slot->Index, cast->TargetCrid), why)) {
        Fail(name + ": CD içi deneme yollanamadı: " + why);
    } else {
        co_await WaitFor([&] { return skills->ServerRejects > rejects; }, 3, name + ": CD içinde 13798");
        // Without a new refusal LastCast would tell of something else, so the code is then -1.
        const int32_t code = skills->ServerRejects > rejects ? skills->LastCast->RejectCode : -1;
        Check(ZelkSkills::ErrorTextId(code) == notReady, Format("{0}: CD içinde ({1:0.0} sn kala) 212 → 13798 kod {2} ({3})",
                                                                name, left, code, ZelkSkills::ErrorText(code)));
        // rejectOk says only that the server refused; whether it gave the expected reason is left
        // to the check above and to rejectCode.
        _record.Set("rejectChecked", true).Set("rejectOk", skills->ServerRejects > rejects).Set("rejectCode", code);
    }
    co_await Seconds(0.9);
}

// Uses the skill a second time once its cooldown has run out. Should that use be refused locally,
// FollowCast still stores the record, with cdEndOk as set here.
Routine ZelkK6AutoTest::AwaitCooldownEnd(ZelkSkillSlot* slot)
{
    const std::string name = slot->Name();
    const ZelkSkillLevel& level = *slot->Current();
    // Wants both signs: the event counted since _before and no time left on the clock. The limit
    // grows with the skill's own cooldown.
    co_await WaitFor([&] { return slot->CooldownEnds > _before.CooldownEnds && skills->CooldownRemaining(slot->Index) <= 0; },
                     level.cooldown + 3, name + ": CD bitti olayı");
    _record.Set("cdEndOk", slot->CooldownEnds > _before.CooldownEnds);
    co_await Seconds(0.9);
    co_await EnsureMp(level.mp + 1, name);
    // The first cast may have killed its target, so a living one is looked for again.
    co_await FindTarget(slot);
    const int32_t accepted = skills->Accepted, rejects = skills->ServerRejects;
    if (const Base::Refusal no = skills->Use(slot->Index, _victim))
        co_return Fail(name + ": CD sonrası deneme: " + no.Why());
    // Either answer ends the wait, so a refusal does not cost the full 10 s; the check below tells
    // which it was.
    co_await WaitFor([&] { return skills->Accepted > accepted || skills->ServerRejects > rejects; }, 10,
                     name + ": CD sonrası kabul");
    Check(skills->Accepted > accepted, name + ": CD bitti → yeniden kullanım kabul edildi");
    // Lets this second cast play out before the caller goes on.
    co_await Seconds(std::max(level.time, 0.3f) + 0.3f);
}

}
