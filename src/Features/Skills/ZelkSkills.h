#pragma once

#include "Base/Event.h"
#include "Base/Refusal.h"
#include "Base/Vector.h"
#include "Engine/Core/Component.h"
#include "Features/Skills/ZelkSkillTarget.h"
#include "Game/Client/EventRing.h"
#include "Game/Modules/Requests.h"

#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <set>
#include <unordered_map>

namespace Zelk::Engine {
struct Sprite;
}
namespace Zelk::Game {
class ZelkAvatar;
class ZelkCombat;
class ZelkGameClient;
class ZelkNpc;
}
namespace Zelk::Net {
class NetEvent;
struct DamageEvent;
struct SkillListEvent;
struct SkillStepEvent;
}
namespace Zelk::Protocol::Game {
class SoldierInitData;
}

namespace Zelk::Skills {

using Engine::Ref;

/// A place in the character's list of skills. Levels count from 0.
struct ZelkSkillSlot {
    int32_t Index = 0;
    int32_t Erid = -1;    // the server's id of this entry
    int32_t Level = -1;
    int32_t Extra = 0;
    int32_t SkillId = -1;
    const ZelkSkillDef* Def = nullptr;
    const ZelkSkillSlotRow* Row = nullptr;
    double CooldownEnd = -1;
    float CooldownTotal = 0;
    int32_t CooldownStarts = 0, CooldownEnds = 0;
    Systems::Pace Study{Systems::AnswerWithin};    // its next level

    bool HasErid() const { return Erid != 0 && Erid != -1; }
    bool Learned() const { return HasErid() && Level >= 0 && Def; }
    bool IsNormalAttack() const { return Index == 64 || Index == 65; }
    bool Listed() const { return Row ? Row->skillId != -1 : IsNormalAttack() && HasErid(); }
    int32_t DisplayLevel() const { return Level >= 0 && Level < 50 ? Level + 1 : 0; }
    const ZelkSkillLevel* Current() const { return Def ? Def->Level(std::max(Level, 0)) : nullptr; }
    const ZelkSkillLevel* NextLevel() const { return Def && Level < Def->LevelCount() ? Def->Level(Level + 1) : nullptr; }
    int32_t MaxLevel() const;
    std::string Name() const;
    std::shared_ptr<Engine::Sprite> Icon() const;
    bool IsClick() const { return Def && Def->IsClick(); }
    bool IsGround() const { return Def && Def->IsGround(); }
    std::string ToString() const;
};

/// One use of a skill, from its request to its end. Times are the game's.
struct ZelkSkillCast {
    static constexpr uint32_t NoTarget = 0xFFFFFFFF;
    struct Damage {
        uint32_t Target = 0;
        float Amount = 0;
        int8_t State = 0;
        double Time = 0;
    };

    int32_t Id = 0;
    ZelkSkillSlot* Slot = nullptr;    // good as long as the skills component
    int32_t SkillId = 0, Level = 0, Unit = 0;
    const ZelkSkillLevel* Data = nullptr;
    Ref<Game::ZelkNpc> Target;
    Ref<Game::ZelkAvatar> TargetPlayer;
    uint32_t TargetCrid = NoTarget;
    Base::Vec2 TargetPos;
    double StartTime = 0, HitTime = -1, EndTime = 0;
    bool HitSent = false, Acked = false, Rejected = false, ChainStarted = false, Ended = false;
    int32_t RejectCode = 0;
    float MpBefore = -1, MpAfter = -1;
    std::vector<Damage> Damages;
    std::set<uint32_t> HitTargets;

    Ref<Engine::Node> TargetTransform() const;
    bool Accepts(double now) const { return !Rejected && !ChainStarted && now <= EndTime + 2.5f; }    // reports of damage
    std::string ToString() const;
};
using CastPtr = std::shared_ptr<ZelkSkillCast>;

/// The own character's skills: what it has learnt, what cools down, and their use. It also says what clicks on monsters and
/// players do.
class ZelkSkills : public Engine::Component {
public:
    using Vec2 = Base::Vec2;
    using Npc = Ref<Game::ZelkNpc>;
    using Player = Ref<Game::ZelkAvatar>;
    using Click = ZelkSkillTarget::Click;

    static inline Ref<ZelkSkills> Instance;
    static constexpr int32_t SlotCount = 78, ListSlots = 64, CloseSlot = 64, CastSlot = 65;
    static constexpr float CommonCooldown = 0.8f, SkillDefaultIntervalTime = 0.3f;
    static constexpr uint32_t CoolDownTextId = 15318, NoManaTextId = 15320, WinkNoPathText = 9315;
    static constexpr int32_t SkillTypeState = 5, DunJiaTianShuSkill = 1000091;
    static constexpr uint16_t NuplAbnormityState = 131;
    enum LocalCode : int32_t { Busy = 2, IsDead = 4, NoMana = 5, BadTarget = 8, NotInWorld = 10, NotLearned = 11 };

    Ref<Game::ZelkGameClient> client;
    bool localCooldownCheck = true, localMpCheck = true;
    float approachTimeout = 8;

    // ---- The list and its cooldowns: ZelkSkills.cpp. A slot that isn't there is null.
    std::array<ZelkSkillSlot, SlotCount> Slots;
    bool ListReceived = false;
    int32_t ListsReceived = 0;
    bool NewSkillHint = false;
    ZelkSkillSlot* Slot(int32_t i) { return i >= 0 && i < SlotCount ? &Slots[size_t(i)] : nullptr; }
    const ZelkSkillSlot* Slot(int32_t i) const { return i >= 0 && i < SlotCount ? &Slots[size_t(i)] : nullptr; }
    ZelkSkillSlot* FindSkill(int32_t skillId);
    ZelkSkillSlot* FindErid(int32_t erid);
    std::vector<ZelkSkillSlot*> ListedSlots();
    std::vector<ZelkSkillSlot*> LearnedSlots();
    ZelkSkillSlot* NormalAttack();
    Base::Refusal Learn(int32_t i);    // learns the skill there, or raises it by a level
    void RequestList();

    float CooldownRemaining(int32_t i) const;
    float CooldownFraction(int32_t i) const;    // 1: just begun
    float CommonCooldownRemaining() const;
    void StartCooldown(ZelkSkillSlot& slot, float seconds);

    Ref<Game::ZelkCombat> Combat() const;
    uint32_t SelfCrid() const;
    static uint32_t ErrorTextId(int32_t code);    // of the server's refusal; 0: none
    static std::string ErrorText(int32_t code);

    Base::Event<> ListChanged, onChanged;
    Base::Event<ZelkSkillSlot&> SlotChanged, CooldownEnded;
    Base::Event<ZelkSkillSlot&, float> CooldownStarted;
    Base::Event<ZelkSkillSlot&, int32_t> Learned;                               // the skill and its new level
    Base::Event<ZelkSkillSlot*, int32_t, const std::string&, bool> Rejected;    // code, reason, by the client itself
    Base::Event<bool> NewSkillAvailable;                                        // false: one can be raised

    // ---- At whom: ZelkSkills.Targets.cpp
    struct Relation {
        ZelkSkillTarget::Rel Rel = ZelkSkillTarget::Rel::Opposed;
        bool Protect = false;
    };
    using OwnerRel = std::function<std::optional<Relation>(uint32_t crid)>;
    ZelkSkillTarget::Result LastResolve;
    ZelkSkillTarget::Unit Candidate(const Npc& npc, const Player& player) const;
    static ZelkSkillTarget::Unit MonsterCandidate(const Npc& npc, uint32_t selfCrid, const OwnerRel& ownerRel = {});
    ZelkSkillTarget::PlayerPara PlayerPara(const Player& player) const;
    std::optional<Relation> OwnerRelation(uint32_t crid) const;
    std::optional<ZelkSkillTarget::Rel> SceneRule(uint32_t crid, const Protocol::Game::SoldierInitData* own,
                                                  const Protocol::Game::SoldierInitData* other) const;
    static bool SelfFlying();
    ZelkSkillTarget::Result ResolveFor(const ZelkSkillSlot* slot, const Npc& npc, const Player& player);
    bool CanNormalAttack(const Npc& npc, const Player& player);
    std::optional<bool> MonsterClickAttackable(const Npc& npc);
    bool IsEvilMonster(const Npc& npc) const;
    Npc NearestEnemy(float within = 15) const;    // null: none
    Player SelectedPlayer() const;

    // ---- Use: ZelkSkills.Use.cpp
    Base::Refusal CanUse(int32_t i, int32_t& code);    // a LocalCode
    Base::Refusal Use(int32_t i);                      // on the target, else on the selected player
    Base::Refusal Use(int32_t i, const Npc& target) { return Use(i, target, nullptr); }
    Base::Refusal Use(int32_t i, const Npc& target, const Player& player);
    Base::Refusal UseAt(int32_t i, Vec2 point);
    Base::Refusal SendRaw(int32_t i, uint32_t targetCrid);    // without any check, for tests
    static float ApproachRange(const ZelkSkillLevel* level);
    static float PlayerApproachRange(const ZelkSkillLevel* level);
    static float RangeTo(const ZelkSkillSlot& slot, const Player& player);
    bool ApproachPending() const;    // on the way to where a skill can be used
    void CancelApproach();

    Base::Refusal ClickMonster(const Npc& monster, bool wasSelected);    // none: an attack has begun
    Base::Refusal ClickPlayer(const Player& player, bool wasSelected);
    std::optional<std::string> DoubleClickMonster(const Npc& monster);    // how it went; unset: it is no matter for one
    int32_t DoubleClickSlot() const;
    int32_t LastDoubleClickSlot = -1;

    // ---- Casts: ZelkSkills.Casts.cpp
    CastPtr CurrentCast, LastCast;
    bool Casting() const { return CurrentCast && !CurrentCast->Ended && !CurrentCast->Rejected; }
    std::deque<CastPtr> Casts;    // the last 64
    void CastAt(ZelkSkillSlot& slot, const Npc& target, const Player& player);
    void Cast(ZelkSkillSlot& slot, const Npc& target, std::optional<uint32_t> crid = {}, std::optional<Vec2> ground = {},
              const Player& player = {});
    CastPtr CastFor(const Net::DamageEvent& report) const;
    Base::Event<const CastPtr&> CastStarted, CastHit, CastEnded;
    Base::Event<const CastPtr&, uint32_t, float, int8_t> CastDamage;    // whom, how much, how it has landed

    // ---- For checks and diagnostics.
    std::string LastReject;
    int32_t UsesSent = 0, HitsSent = 0, Accepted = 0, ServerRejects = 0, LocalRejects = 0, LearnsSent = 0, LearnsOk = 0;
    Game::EventRing Events{400, "beceri: "};
    void Note(std::string_view text) { Events.Note(text, client); }

    void Wake() override;
    void Update() override;

private:
    struct Approach {
        ZelkSkillSlot* Slot;
        Npc Target;
        Player TargetPlayer;
        double Deadline;
        double NextWalk = 0;
        bool Stuck = false;    // the last walk found no way
    };

    int32_t SelfProfession() const;
    bool IsSelf(uint32_t crid) const { return crid != 0 && crid == SelfCrid(); }
    void OnNet(const Net::NetEvent& e);
    void OnList(const Net::SkillListEvent& e);
    void OnStep(const Net::SkillStepEvent& e);
    void OnLeftGame();
    void MoveCooldown(int32_t erid, float delta);
    void ClearCooldowns(int32_t exceptErid);
    void WatchCooldowns();

    Base::Refusal PassesChecks(int32_t i);
    Base::Refusal LocalReject(ZelkSkillSlot* slot, int32_t code, Base::Refusal refusal);
    Base::Refusal RejectTarget(ZelkSkillSlot& slot, const ZelkSkillTarget::Result& result);
    Base::Refusal WhyNoCommand() const;
    Base::Refusal UseNormalAttack(ZelkSkillSlot& slot, const Npc& target, const Player& player);
    void CastOrApproach(ZelkSkillSlot& slot, const Npc& target, const Player& player);
    bool ApproachHasTarget() const;
    void StepApproach();

    void StepCast();
    void OnAccepted(int32_t erid);
    void OnServerError(int32_t code);
    void OnDamage(const Net::DamageEvent& e);

    double _lastUse = -10;
    int32_t _castSeq = 0;
    std::optional<Approach> _approach;
    std::vector<ZelkSkillSlot*> _cdWatch;                 // whose cooldown has yet to be reported as over
    std::unordered_map<uint32_t, uint32_t> _abnormity;    // bits, by object id
};

}
