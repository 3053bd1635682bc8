/*
 * Runs the attacks, the reactions to hits and the fighting stance of those with _p31 set.
 * StartSkill picks the clips of an attack and sets when it ends; UpdateP31 then steps through them
 * by UpdateSegments. A hit passes a rule that looks at the current motion, then Play, and a new
 * motion begins only if the clip plays. The _fight flag chooses the standing clip and holds back
 * idle actions; hits and attacks raise it, and UpdateFightState drops it once no enemy has been
 * near for a while.
 */
#include "Game/Units/ZelkNpc.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Game/Units/UnitMotion.h"

#include <numbers>

// How those who time their clips themselves attack, and what hits do to them.
namespace Zelk::Game {

using Base::Vec2;
using Engine::Vec3;
using Slot = ZelkNpcAnimData::Slot;
using namespace UnitMotion;

namespace {

constexpr int32_t NoSlot = -1;

}

// ---- rules

int32_t ZelkNpc::BeatBackSlot(int32_t type)
{
    // Indexed by type - 1: type 2 is the first BeatBack, type 5 the last Collapse. Types 6 and 7
    // have no slot.
    constexpr int32_t slots[] = {Slot::BeAttack, Slot::BeatBack, Slot::BeatBack, Slot::Collapse, Slot::Collapse,
                                 NoSlot,         NoSlot,         Slot::BeAttack, Slot::BeAttack};
    return type >= 1 && type <= int32_t(std::size(slots)) ? slots[type - 1] : NoSlot;
}

std::optional<ZelkNpc::Motion> ZelkNpc::BeatBackNext(Motion cur, int32_t type, bool hasClip)
{
    // A birth is not broken off here, though HitReaction lets a heavy hit do so. Neither rule
    // tests for the motions of death, so OnBeatBack and OnBeHit turn the dead away first.
    const bool isBusy = cur == Motion::BeatBack || cur == Motion::Collapse || cur == Motion::StandUp || cur == Motion::Birth;
    if (isBusy || !hasClip)
        return std::nullopt;
    switch (type) {
    case 1:
    case 8:
    case 9: return Motion::BeHit;
    case 2:
    case 3: return Motion::BeatBack;
    case 4:
    case 5: return Motion::Collapse;
    default: return std::nullopt;
    }
}

std::optional<ZelkNpc::Motion> ZelkNpc::HitReaction(Motion cur, int32_t state, bool moving, bool hasClip)
{
    if (!hasClip || cur == Motion::BeatBack || cur == Motion::Collapse || cur == Motion::StandUp)
        return std::nullopt;
    // Light hits don't show over a birth, a skill or a walk; states 2 to 4 break into all three.
    const bool isLight = state == 1 || state == 8 || state == 9;
    if (isLight && cur != Motion::Birth && cur != Motion::Skill && !moving)
        return Motion::BeHit;
    if (state == 2 || state == 3)
        return Motion::BeatBack;
    return state == 4 ? std::optional(Motion::Collapse) : std::nullopt;
}

ZelkNpc::Motion ZelkNpc::HitNext(Motion cur, int32_t state, bool moving, bool hasClip)
{
    return HitReaction(cur, state, moving, hasClip).value_or(cur);
}

float ZelkNpc::Sum(const Segments& segments)
{
    float seconds = 0;
    for (const ZelkNpcAnimData::Segment& segment : segments)
        seconds += segment.duration;
    return seconds;
}

// ---- fights

void ZelkNpc::SetFight()
{
    if (!isMonster)
        return;
    _fight = true;
    _fightTimer = 0;
}

void ZelkNpc::UpdateFightState()
{
    constexpr float looksEvery = 2;    // seconds
    // Out of a fight this counts the time since the last look round, within one the time since the
    // last sign of it. It runs on during a walk, but nothing is decided until the monster stands.
    _fightTimer += Engine::Time::Delta();
    if (_moving || dead)
        return;
    const auto isEnemyNear = [this] {
        return EnemyWithin && EnemyWithin(Pos2(), _data->Cfg("GLB.NPCPrepareForFight_MinEnemyDist", 5));
    };
    if (!_fight) {
        if (_fightTimer < looksEvery)
            return;
        _fightTimer = 0;
        _fight = _motion == Motion::Skill || isEnemyNear();
        // If it stands already, idling must start again to change to the other standing clip.
        if (_fight && _motion == Motion::Idle)
            StartIdle(false);
        return;
    }
    if (_motion == Motion::Skill)
        _fightTimer = 0;
    const float restore = _data->Cfg("GLB.NPCPrepareForFight_RestoreTime", 5);
    _searchTimer += Engine::Time::Delta();
    // With a restore time of 5 it looks about every 2.5 seconds. The look comes before the test
    // below, so an enemy found in this frame keeps the fight going.
    if (_searchTimer > restore / 2) {
        _searchTimer = 0;
        if (isEnemyNear())
            _fightTimer = 0;
    }
    if (_fightTimer < restore)
        return;
    _fight = false;
    _fightTimer = _searchTimer = 0;
    if (_motion == Motion::Idle)
        StartIdle(false);
}

/// An attack is the clips of its skill unit, or those that its figure has for all.
void ZelkNpc::StartSkill(uint32_t unitId)
{
    constexpr float shortest = 0.1f, withoutTime = 0.5f;    // seconds
    Begin(Motion::Skill);
    SetFight();
    const double now = Engine::Time::Now();
    const ZelkNpcAnimData::UnitRow* unit = unitId ? _data->TryUnit(unitId) : nullptr;
    const auto graph = unit ? uint32_t(unit->graph) : 0;
    const Segments* segments = unit ? _data->Attack(figure, graph) : nullptr;
    // Below 0 the time is unknown, and the clips or the static pose supply it.
    float time = unit ? unit->timeLength : -1;
    if (segments) {
        lastAttackGraph = unit->graph;
        if (time < 0)
            time = Sum(*segments);
    } else if (const auto pose = unit ? _data->IsStatic(figure, graph) : std::nullopt;
               pose && animator && animator->HasState(ZelkNpcAnimData::StaticHash)) {
        if (time < 0)
            time = *pose;
        lastAttackGraph = unit->graph;
        lastAttackTime = time;
        lastAttackSpeed = *pose > 0 && time > 0 ? *pose / time : 1;
        _skillEnd = now + (time > 0 ? time : withoutTime);
        // This clears _segs, so _skillEnd alone ends such an attack.
        PlayStaticState(*pose, ActionFade, false, NoSlot);
        return;
    } else if ((segments = _data->Attack(figure, ZelkNpcAnimData::FallbackAttack))) {
        lastAttackGraph = ZelkNpcAnimData::FallbackAttack;
    } else {
        segments = _data->FirstSkillAttack(figure);
    }

    const float whole = segments ? Sum(*segments) : 0;
    // The clips are fitted into the unit's time: 1.2 seconds of them in 0.8 play at 1.5. Without a
    // unit id they keep their own pace; an id that still has no positive time gets 0.1 seconds.
    lastAttackTime = time > 0 ? time : unitId == 0 ? whole : shortest;
    lastAttackSpeed = lastAttackTime > 0 && whole > 0 ? whole / lastAttackTime : 1;
    _skillEnd = now + (lastAttackTime > 0 ? lastAttackTime : withoutTime);
    if (segments)
        PlaySegmentFrom(*segments, 0, lastAttackSpeed);
}

/// The first from there on that its controller has.
void ZelkNpc::PlaySegmentFrom(const Segments& segments, size_t index, float speed)
{
    for (; index < segments.size(); index++)
        if (Play(&segments[index].clip, speed, false, ActionFade, NoSlot)) {
            // Play has just cleared _segs, so this has to come after it. It keeps a bare pointer
            // to the list, which must outlive the attack.
            _segs = {&segments, index, Engine::Time::Now(), speed};
            return;
        }
    _segs = {};
}

void ZelkNpc::UpdateSegments()
{
    constexpr float slowest = 0.001f;
    // A clip gives way after its duration at this speed: 0.6 seconds at 1.5 last 0.4. The lower
    // bound keeps the divisor above zero.
    if (_segs.All && Engine::Time::Now() - _segs.Start >= (*_segs.All)[_segs.Index].duration / std::max(_segs.Speed, slowest))
        PlaySegmentFrom(*_segs.All, _segs.Index + 1, _segs.Speed);
}

bool ZelkNpc::OnBeatBack(int32_t type, float backDirRad)
{
    constexpr int32_t slides = 2;
    if (!isMonster || !_p31 || dead)
        return false;
    const std::string* clip = SlotClip(BeatBackSlot(type));
    // A result implies that clip isn't null, which the lines below rely on.
    const std::optional<Motion> next = BeatBackNext(_motion, type, clip);
    if (!next)
        return false;
    // It faces against the push, because SlideBack moves it against its facing and so along
    // backDirRad.
    if (*next != Motion::BeHit)
        SetDir(backDirRad + std::numbers::pi_v<float>);
    _moving = false;
    // Play comes before Begin, so that a clip which can't play leaves _motion as it was.
    if (!Play(clip, 1, false, ActionFade, BeatBackSlot(type)))
        return false;
    Begin(*next);
    // Type 3 shows the same slot as type 2 but stays in place.
    _backDist = type == slides ? ClipLength(*clip) : 0;
    BeatBacks++;
    SetFight();
    return true;
}

void ZelkNpc::OnBeHit(int32_t state, std::optional<Vec2> attacker)
{
    constexpr float lightHit = 0.2f;    // seconds that it shows
    constexpr int32_t slides = 2, collapses = 4;
    if (!isMonster || !_p31 || dead)
        return;
    const bool isHeavy = state >= slides && state <= collapses;
    const int32_t slot = !isHeavy ? Slot::BeAttack : state == collapses ? Slot::Collapse : Slot::BeatBack;
    const std::string* clip = SlotClip(slot);
    const std::optional<Motion> next = HitReaction(_motion, state, _moving, clip);
    if (!next)
        return;
    SetFight();
    if (isHeavy) {
        if (attacker)
            FaceTo(*attacker);
        _moving = false;
    }
    const float length = ClipLength(*clip);
    // A light hit's clip is fitted into 0.2 seconds: one of 0.5 plays at 2.5. Heavy ones keep
    // their own pace.
    if (!Play(clip, isHeavy || length <= 0 ? 1 : length / lightHit, false, ActionFade, slot))
        return;
    Begin(*next);
    if (isHeavy)
        _backDist = state == slides ? length : 0;
}

void ZelkNpc::SlideBack()
{
    // _backDist is both the duration and the speed, so the way is about its square: 0.8 seconds at
    // 0.8 metres a second make 0.64 metres. At 0 nothing moves.
    if (Engine::Time::Now() - _motionStart >= _backDist)
        return;
    const Vec3 facing = MyNode().Forward();
    const Vec3 back = Vec3{-facing.X, 0, -facing.Z}.Normalized() * (_backDist * Engine::Time::Delta());
    SetPos(Pos2() + Vec2{back.X, back.Z});
}

void ZelkNpc::StandUp()
{
    if (Play(SlotClip(Slot::StandUp), 1, false, ActionFade, Slot::StandUp))
        Begin(Motion::StandUp);
    else
        StartIdle(false);
}

}
