#pragma once

#include "Base/Event.h"
#include "Base/Vector.h"
#include "Engine/Core/Component.h"
#include "Game/Camera/ZelkCameraAlpha.h"
#include "Game/Units/ZelkNpcAnimData.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Zelk::Engine {
class Animator;
}
namespace Zelk::Protocol::Game {
class FuncNpcInitData;
}

namespace Zelk::Game {

class ZelkLabel;

/// Who is no player: traders, monsters, pets. Points are x and z; a direction is 0 towards +z and grows towards +x.
///
/// Those with rows in the animation data time their clips themselves: they pass the time, take hits, die and sink away.
/// The controllers of all others do that, by the bool "Kos" and the states "Saldir" and "Olum".
class ZelkNpc : public Engine::Component {
public:
    using Vec2 = Base::Vec2;

    // Set by who makes it.
    uint32_t crid = 0;
    uint32_t excelId = 0;    // in the table of NPCs
    uint32_t artModelId = 0;
    std::string figure;       // whose animations it has
    std::string actorType;    // "MONSTER", "FUNC_NPC", "ITEMBOX" ...
    bool isMonster = false;
    bool isPet = false;
    bool taskGuard = false;
    bool chatHoldDir = false;     // does not turn to who talks to it
    bool hasModel = false;        // rather than something that stands for it
    bool modelPending = false;    // it is on its way
    std::string displayName, title;
    bool hideName = false;
    Engine::Ref<ZelkLabel> label;
    std::shared_ptr<const Protocol::Game::FuncNpcInitData> spawnInit;
    int32_t gameSide = -1;
    int32_t level = 0;
    float hp = -1, maxHp = -1;    // below 0: unknown
    float dirRad = 0;             // in which it was made
    float runSpeed = 5.61f, walkSpeed = 2.04f;
    float height = 1.8f;
    std::function<float(float x, float z)> heightAt;    // of the ground
    Engine::Ref<Engine::Animator> animator;
    bool playBirth = false;    // in its first frame

    bool dead = false;
    double diedAt = -1;

    // What can be asked.
    Vec2 Pos2() const;
    Vec2 Target() const { return _target; }
    bool Moving() const { return _moving; }
    bool Running() const { return _running; }
    float HpFrac() const;    // 1: unknown
    bool CanTalk() const;
    bool TouchOnClick() const;                                                         // rather than being selected
    static inline std::function<bool(Vec2 p, float distance)> EnemyWithin;             // a player stands so near
    static inline std::function<std::optional<bool>(const ZelkNpc& npc)> TouchRule;    // none: the usual one

    // Where it goes.
    void MoveFromTo(Vec2 from, Vec2 to, bool running);
    void SetPos(Vec2 p);
    void StopAt(Vec2 p);
    void FaceTo(Vec2 p);
    void SetDir(float dirRad);

    // What it does.
    void PlayAttack(Vec2 targetPos) { PlayAttack(0, targetPos, 0); }
    void PlayAttack(uint32_t skillUnitId, Vec2 targetPos, uint32_t targetCrid);
    bool OnBeatBack(int32_t type, float backDirRad);    // whether it was thrown back
    void OnBeHit(int32_t state, std::optional<Vec2> attacker = {});
    void SetFight();    // monsters: an enemy is near
    void StartBirth();
    void Die();
    void ModelArrived();    // its model has come, and its animator
    static Base::Event<ZelkNpc&> AnyAttack;

    // Its last attack.
    int32_t attacksSeen = 0, damageTaken = 0;    // how often
    uint32_t lastAttackUnit = 0, lastAttackTarget = 0;
    Vec2 lastAttackPos;
    int32_t lastAttackGraph = -1;    // attack id
    float lastAttackSpeed = 1;
    float lastAttackTime = -1;    // seconds

    // Its animations.
    enum class Motion { None, Idle, Move, Skill, BeHit, Death, Corpse, Sinking, BeatBack, Collapse, StandUp, Birth };
    Motion State() const { return _motion; }
    std::string MotionName() const;
    bool InFight() const { return _fight; }
    bool UsesUnitMotions() const { return _p31; }
    static inline bool Legacy = false;                             // nobody does
    bool CorpseRunsOwnTimeline() const { return _p31 && dead; }    // it removes itself
    size_t FadeMaterials() const { return _fade.MaterialCount(); }
    std::string CurrentClip;
    int32_t CurrentSlot = -1;
    float PlayRate = 1, ClipSpeed = 1;
    bool ClipDone() const;
    float ClipLength(std::string_view clip) const;    // 0: its controller lacks it
    float IdleActionAfter() const;                    // seconds
    int32_t BirthPlays = 0, BeatBacks = 0;

    // The rules behind them. Types and states are those of the server.
    static int32_t BeatBackSlot(int32_t type);    // -1: none
    static std::optional<Motion> BeatBackNext(Motion cur, int32_t type, bool hasClip);
    static Motion HitNext(Motion cur, int32_t state, bool moving, bool hasClip);
    static Motion BirthNext(bool moving, bool clipDone);
    static bool TimedSlot(int32_t slot);    // its clips may be played in part
    static float Sum(const ZelkNpcAnimData::Segments& segments);

    void Update() override;
    void Destroyed() override;

private:
    using Segments = ZelkNpcAnimData::Segments;

    void Walk();
    void CheckParams();
    static std::optional<Motion> HitReaction(Motion cur, int32_t state, bool moving, bool hasClip);

    // Of those who time their clips themselves: ZelkNpc.Motions.cpp, ZelkNpc.Fights.cpp
    void UpdateP31();
    void UpdateFightState();
    void Begin(Motion motion);
    void StartIdle(bool first);
    void StartMove();
    void MoveOrIdle();
    bool StartIdleAction();
    void StartSkill(uint32_t unitId);
    void UpdateSegments();
    void PlaySegmentFrom(const Segments& segments, size_t index, float speed);
    void StandUp();
    void SlideBack();
    void LieDown();
    void StartSinking();
    void Sink();
    void LoopWindow();

    const std::string* SlotClip(int32_t slot) const;    // null: none that its controller has
    std::optional<float> SlotStatic(int32_t slot) const;
    bool Play(const std::string* clip, float speed, bool loop, float fade, int32_t slot);
    bool PlayStatic(int32_t slot, float fade, bool loop);
    void PlayStaticState(float seconds, float fade, bool loop, int32_t slot);

    Vec2 _target;
    bool _moving = false, _running = false;
    float _yaw = 0;    // degrees
    bool _paramsChecked = false, _hasKos = false;
    bool _boundFx = false;

    bool _p31 = false;    // times its clips itself
    std::shared_ptr<const ZelkNpcAnimData> _data;
    Motion _motion = Motion::None;
    double _motionStart = 0, _idleStart = 0, _skillEnd = 0;
    float _freeze = 0.4f;      // seconds that a hit lasts at most
    float _backDist = 0;       // seconds that it slides back, and metres a second
    float _corpseTimer = 0;    // seconds left
    float _sinkDist = 0, _sinkY0 = 0;
    ZelkFade _fade;
    bool _fight = false;
    float _fightTimer = 0, _searchTimer = 0;

    struct {                             // what is played: a part of a clip, which may begin again
        double Start = 0;                // when
        float Offset = 0, Length = 0;    // of the part, seconds of the clip
        float Full = 0;                  // of the clip
        bool Loop = false;
    } _clip;
    struct {    // an attack of several clips
        const Segments* All = nullptr;
        size_t Index = 0;
        double Start = 0;
        float Speed = 1;
    } _segs;
};

}
