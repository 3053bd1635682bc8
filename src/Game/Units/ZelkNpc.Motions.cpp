/*
 * Drives the motions of an NPC as a state machine that UpdateP31 steps once a frame. Begin sets
 * the motion and its start time, while Play and PlayStaticState start what is seen and note it in
 * _clip. Whether a clip is over is worked out from _clip and the clock, not asked of the animator.
 * Death runs on through Corpse and Sinking until the node destroys itself. The slot lookups use
 * _data untested, so CheckParams must have found it before.
 */
#include "Game/Units/ZelkNpc.h"
#include "Base/Random.h"
#include "Engine/Animation/Animator.h"
#include "Engine/Core/Time.h"
#include "Game/Units/UnitMotion.h"
#include "Game/Units/ZelkLabel.h"

// Those who time their clips themselves: what they do, what comes next, and which part of which clip shows it.
namespace Zelk::Game {

using Engine::Vec3;
using Slot = ZelkNpcAnimData::Slot;
using namespace UnitMotion;

namespace {

constexpr float IdleFade = 0.15f, MoveFade = 0.12f;    // seconds

}

// ---- a frame

void ZelkNpc::UpdateP31()
{
    if (!animator)
        return;
    if (isMonster)
        UpdateFightState();
    // The wish is used up even if there is no clip for it. It comes before the switch, so a birth
    // is already the motion that this frame handles.
    if (std::exchange(playBirth, false))
        StartBirth();

    const double now = Engine::Time::Now();
    switch (_motion) {
    case Motion::None: break;
    case Motion::Idle:
        // A looping clip counts as done in one frame of each round, because LoopWindow then winds
        // its start back. So the chance of an idle action comes once a round. A clip that doesn't
        // loop is such an action, now over.
        if (_moving)
            StartMove();
        else if (ClipDone() && _clip.Loop)
            StartIdleAction();
        else if (ClipDone())
            StartIdle(false);
        break;
    case Motion::Move:
        // Changing between walking and running needs another clip. The test for SlotClip keeps a
        // slot without one from starting the move again every frame.
        if (!_moving)
            StartIdle(false);
        else if (const int32_t slot = _running ? Slot::Running : Slot::Walking; slot != CurrentSlot && SlotClip(slot))
            StartMove();
        break;
    case Motion::Skill:
        UpdateSegments();
        // With segments left, both the time and the clip must be over; otherwise the time alone
        // decides. A move ordered during the skill gets its clip now.
        if (now >= _skillEnd && (!_segs.All || ClipDone()))
            MoveOrIdle();
        break;
    case Motion::BeHit:
        // _freeze caps the hit, however long its clip takes.
        if (ClipDone() || now - _motionStart >= _freeze)
            MoveOrIdle();
        break;
    case Motion::BeatBack:
        SlideBack();
        if (ClipDone())
            MoveOrIdle();
        break;
    case Motion::Collapse:
        if (ClipDone())
            StandUp();
        break;
    case Motion::StandUp:
        if (ClipDone())
            MoveOrIdle();
        break;
    case Motion::Birth:
        if (BirthNext(_moving, ClipDone()) != Motion::Birth)
            MoveOrIdle();
        break;
    case Motion::Death:
        if (ClipDone())
            Begin(Motion::Corpse);
        break;
    case Motion::Corpse:
        _corpseTimer -= Engine::Time::Delta();
        if (_corpseTimer <= 0)
            StartSinking();
        break;
    case Motion::Sinking: Sink(); break;
    }
    // This has to follow the switch: wound back earlier, a looping idle clip would not be seen as
    // done there.
    LoopWindow();
}

void ZelkNpc::Begin(Motion motion)
{
    _motion = motion;
    _motionStart = Engine::Time::Now();
}

void ZelkNpc::MoveOrIdle()
{
    if (_moving)
        StartMove();
    else
        StartIdle(false);
}

// ---- standing and going

float ZelkNpc::IdleActionAfter() const
{
    constexpr float ofMonsters = 7;
    return isMonster ? ofMonsters : _data ? _data->MinBemusement(artModelId) / 2 : 0;
}

/// Now and then it does something to pass the time.
bool ZelkNpc::StartIdleAction()
{
    static Base::Random dice;
    constexpr int32_t outOf = 101, each = 3, actions = 5;
    if (_fight || Engine::Time::Now() - _idleStart <= IdleActionAfter())
        return false;
    // A roll below 15 gives one of the five actions, three rolls to each: 7 gives the third.
    // Higher rolls, or an action without a clip, give none.
    const int32_t action = dice.Range(0, outOf) / each;
    return action < actions && Play(SlotClip(Slot::Action01 + action), 1, false, IdleFade, Slot::Action01 + action);
}

void ZelkNpc::StartIdle(bool first)
{
    // Asked before Begin overwrites _motion. Changing clips while idle doesn't restart the wait
    // for an action; coming from another motion does.
    if (_motion != Motion::Idle)
        _idleStart = Engine::Time::Now();
    Begin(Motion::Idle);
    if (!first && StartIdleAction())
        return;
    const float fade = first ? 0 : IdleFade;
    const bool showsFight = _fight && (SlotClip(Slot::FightBreath) || SlotStatic(Slot::FightBreath));
    // For each slot the clip is tried first, then the static pose. If the fighting stance can't be
    // played, the plain one follows.
    for (const int32_t slot : {showsFight ? Slot::FightBreath : Slot::Breath, Slot::Breath})
        if (Play(SlotClip(slot), 1, true, fade, slot) || PlayStatic(slot, fade, true))
            return;
}

void ZelkNpc::StartMove()
{
    constexpr float slowest = 0.05f;
    const int32_t slot = _running ? Slot::Running : Slot::Walking;
    Begin(Motion::Move);
    const std::string* clip = SlotClip(slot);
    if (!clip) {
        PlayStatic(slot, MoveFade, true);
        return;
    }
    const ZelkNpcAnimData::NpcRow* row = _data->TryNpc(excelId);
    const float speed = _running ? runSpeed : walkSpeed;
    const float speedOfClip = row ? _data->MoveSpeed(_running ? float(row->runLevel) : row->walkLevel) : 0;
    // The clip's pace follows the ground speed: 5.61 over a clip speed of 3.74 plays at 1.5. If
    // either is 0.05 or less, it plays at 1, which also avoids dividing by almost nothing.
    Play(clip, speed > slowest && speedOfClip > slowest ? speed / speedOfClip : 1, true, MoveFade, slot);
}

ZelkNpc::Motion ZelkNpc::BirthNext(bool moving, bool clipDone)
{
    return moving ? Motion::Move : clipDone ? Motion::Idle : Motion::Birth;
}

void ZelkNpc::StartBirth()
{
    // _p31 is tested before SlotClip, which needs _data. If nothing plays, the current motion goes
    // on.
    if (isMonster && !dead && _p31 && Play(SlotClip(Slot::BirthAction), 1, false, ActionFade, Slot::BirthAction)) {
        Begin(Motion::Birth);
        BirthPlays++;
    }
}

// ---- death

void ZelkNpc::LieDown()
{
    const ZelkNpcAnimData::NpcRow* row = _data->TryNpc(excelId);
    const float lies = row ? row->bodyExist : 0;
    // A time outside 0 to the limit counts as 0: with a limit of 180, 30 stays 30 but 500 becomes
    // 0, and sinking starts in the first frame as a corpse.
    _corpseTimer = lies >= 0 && lies <= _data->Cfg("GLB.nReleaseRoom", 180) ? lies : 0;
    Begin(Motion::Death);
    const int32_t slot = isMonster ? Slot::Die : Slot::Breath;
    if (Play(SlotClip(slot), 1, false, DeathFade, Slot::Die))
        return;
    if (const std::optional<float> pose = SlotStatic(slot))
        return PlayStaticState(*pose, DeathFade, false, Slot::Die);
    // An empty _clip counts as done, so Death gives way to Corpse in the next update, while the
    // animator stands still.
    _clip = {};
    if (animator)
        animator->Speed = 0;
}

void ZelkNpc::StartSinking()
{
    constexpr float atLeast = 0.5f;
    Begin(Motion::Sinking);
    _sinkY0 = MyNode().WorldPosition().Y;
    // It sinks by its own scaled height, or by half a metre if that isn't positive.
    _sinkDist = height * MyNode().Scale().Y;
    if (_sinkDist <= 0)
        _sinkDist = atLeast;
    if (label)
        label->MyNode().SetActive(false);
    _fade = ZelkFade::Begin(&MyNode());
}

void ZelkNpc::Sink()
{
    constexpr float seconds = 3;
    // Depth is reckoned from the start height, not added up by frames: after 1.5 of the 3 seconds
    // it is half sunk and half faded.
    const float t = float((Engine::Time::Now() - _motionStart) / seconds);
    const Vec3 at = MyNode().WorldPosition();
    MyNode().SetWorldPosition({at.X, _sinkY0 - std::min(t, 1.0f) * _sinkDist, at.Z});
    _fade.Set(1 - t);
    if (t >= 1)
        MyNode().Destroy();
}

// ---- clips

float ZelkNpc::ClipLength(std::string_view clip) const
{
    if (animator && animator->Controller())
        for (const auto& each : animator->Controller()->Clips())
            if (each->Name == clip)
                return each->Length;
    return 0;
}

const std::string* ZelkNpc::SlotClip(int32_t slot) const
{
    const std::string* clip = _data->SlotClip(artModelId, figure, slot);
    // A name in the data is not enough: the controller must have that clip, with a length above 0.
    return clip && ClipLength(*clip) > 0 ? clip : nullptr;
}

std::optional<float> ZelkNpc::SlotStatic(int32_t slot) const
{
    return animator && animator->HasState(ZelkNpcAnimData::StaticHash) ? _data->SlotStatic(artModelId, figure, slot)
                                                                       : std::nullopt;
}

bool ZelkNpc::ClipDone() const
{
    constexpr float slowest = 0.001f;
    // Elapsed time is turned into clip seconds: a part of 1.2 at speed 2 is done after 0.6.
    // Without a length it is done at once.
    return _clip.Length <= 0 || (Engine::Time::Now() - _clip.Start) * std::max(ClipSpeed, slowest) >= _clip.Length;
}

bool ZelkNpc::TimedSlot(int32_t slot)
{
    return (slot >= Slot::Walking && slot < Slot::BeAttack) || slot == Slot::FightBreath || slot == Slot::RunEx;
}

bool ZelkNpc::Play(const std::string* clip, float speed, bool loop, float fade, int32_t slot)
{
    const float full = clip ? ClipLength(*clip) : 0;
    const int state = clip ? ZelkNpcAnimData::StateHash(*clip) : 0;
    // All that can fail is tested before anything changes, so after false the earlier clip plays
    // on.
    if (full <= 0 || !animator->HasState(state))
        return false;
    ZelkNpcAnimData::Part part{.Length = full};
    // A timed slot may show a part of its clip, cut at the clip's end: from 1.5 for 1 second in a
    // clip of 2 leaves 0.5.
    if (const auto* segment = TimedSlot(slot) ? _data->SlotSegment(artModelId, figure, slot, *clip) : nullptr)
        if (const auto window = ZelkNpcAnimData::Window(*segment); window && window->Start < full)
            part = {window->Start, std::min(window->Length, full - window->Start), window->Rate};

    // The same looping clip asked for again keeps its start and isn't faded in anew; only its part
    // and speed are updated.
    const bool goesOn = loop && _clip.Loop && CurrentClip == *clip;
    if (!goesOn) {
        animator->CrossFade(state, fade, part.Start);
        _clip.Start = Engine::Time::Now();
        _segs = {};
    }
    _clip = {_clip.Start, part.Start, part.Length, full, loop};
    CurrentClip = *clip;
    CurrentSlot = slot;
    PlayRate = speed;
    // ClipSpeed includes the part's own rate, since ClipDone and LoopWindow reckon with what the
    // animator really runs at. PlayRate keeps the speed asked for.
    ClipSpeed = animator->Speed = part.Rate * speed;
    return true;
}

bool ZelkNpc::PlayStatic(int32_t slot, float fade, bool loop)
{
    const std::optional<float> seconds = SlotStatic(slot);
    if (seconds)
        PlayStaticState(*seconds, fade, loop, slot);
    return seconds.has_value();
}

void ZelkNpc::PlayStaticState(float seconds, float fade, bool loop, int32_t slot)
{
    constexpr float shortest = 0.05f, otherwise = 1;
    const bool goesOn = loop && _clip.Loop && CurrentClip == ZelkNpcAnimData::StaticState;
    if (!goesOn) {
        animator->CrossFade(ZelkNpcAnimData::StaticHash, fade);
        _clip.Start = Engine::Time::Now();
        _segs = {};
    }
    // Poses of 0.05 seconds or less count as 1 second, so that a looping one doesn't begin again
    // almost every frame.
    const float length = seconds > shortest ? seconds : otherwise;
    _clip = {_clip.Start, 0, length, length, loop};
    CurrentClip = ZelkNpcAnimData::StaticState;
    CurrentSlot = slot;
    PlayRate = ClipSpeed = animator->Speed = 1;
}

/// A part of a clip can't loop by itself.
void ZelkNpc::LoopWindow()
{
    constexpr float slowest = 0.001f;
    const bool loops = (_motion == Motion::Idle || _motion == Motion::Move) && _clip.Loop && _clip.Length > 0;
    const double now = Engine::Time::Now();
    const float played = float(now - _clip.Start) * ClipSpeed;
    if (!loops || played < _clip.Length)
        return;
    // The overshoot carries into the next round: 2.3 played of a part of 1 leaves 0.3. The start
    // is set back to match, in clock seconds.
    const float rest = std::fmod(played, _clip.Length);
    _clip.Start = now - rest / std::max(ClipSpeed, slowest);
    // The position is a share of the whole clip: 0.3 into a part that begins at 0.5 of a clip of 2
    // is 0.4.
    animator->Play(ZelkNpcAnimData::StateHash(CurrentClip), (rest + _clip.Offset) / _clip.Full);
}

}
