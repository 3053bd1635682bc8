#pragma once

#include "Base/Event.h"
#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Game/Client/EventRing.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpc.h"

#include <deque>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::Net {
class NetEvent;
struct AttackEvent;
struct DamageEvent;
struct DeathEvent;
struct ObjPosEvent;
struct PlayerDataEvent;
struct PropUpdateEvent;
struct SelfObjectEvent;
struct UnitSetDirEvent;
}

namespace Zelk::Game {

class ZelkAvatar;
class ZelkGameClient;
struct UnitInView;

/// How a blow has landed, as the server tells it.
namespace BeHit {
enum : int8_t { Dead = -1, Miss = 0, Normal = 1, Critical = 7 };
}

/// The own character's fights: its life, mana and experience, its target, and the normal attack, which walks into reach and
/// strikes again and again. It also shows everybody's attacks and the numbers of the own hits.
class ZelkCombat : public Engine::Component {
public:
    using Vec2 = Base::Vec2;
    template <typename T>
    using Ref = Engine::Ref<T>;

    static constexpr uint32_t NormalAttackSkillId = 1000001;
    static constexpr float ApproachRange = 1.8f, CommonCooldown = 0.8f, HitMomentPercent = 0.3f;
    static constexpr float FarAttackDistance = 6, MovingTargetExtra = 2;
    static constexpr int8_t HurtTypeMp = 2;

    Ref<ZelkGameClient> client;

    // ---- The target and the class: ZelkCombat.cpp
    Ref<ZelkNpc> target;    // changed by SetTarget
    const Ref<ZelkNpc>& Target() const { return target; }
    void SetTarget(const Ref<ZelkNpc>& npc);
    void SelectTarget(const Ref<ZelkNpc>& npc) { SetTarget(Selectable(npc) ? npc : nullptr); }
    static bool Selectable(const Ref<ZelkNpc>& npc) { return npc && !npc->dead; }
    Ref<Engine::Node> TargetOf(uint32_t crid) const;

    std::vector<int32_t> SkillErids;    // by slot
    int32_t SkillListsReceived = 0;
    int32_t SelfProfession() const;
    uint32_t SelfCrid() const;                           // 0: there is no own character
    const ZelkClassCatalog::Entry* SelfClass() const;    // null: none
    static bool UsesRangedAttack(int32_t profession);
    static int32_t NormalAttackSlot(int32_t profession) { return UsesRangedAttack(profession) ? 65 : 64; }
    int32_t NormalAttackErid() const;
    bool SkillsKnown() const;
    uint32_t NormalSkillId() const;
    uint32_t FirstAttackUnit() const;
    float SelfApproachRange() const;
    float SelfHitPct() const;

    static inline std::function<bool(const Net::AttackEvent&)> SkillAttackHook;    // true: a skill, which others show
    static inline std::function<bool(const Ref<ZelkAvatar>&)> PlayerAttackable;    // unset: nobody is

    // ---- The normal attack: ZelkCombat.Attacks.cpp
    Base::Refusal Attack(const Ref<ZelkNpc>& monster) { return Attack(monster, -1, 0); }
    Base::Refusal Attack(const Ref<ZelkNpc>& monster, int32_t erid, uint32_t skillId);
    Base::Refusal AttackPlayer(const Ref<ZelkAvatar>& player);
    void CancelEngage();    // no approach, no attack, no hit to come
    void ServerIdle();      // the server has stopped the character: the swing is over
    bool Engaged() const;
    static constexpr float LongestSwing = 2.2f;    // seconds, when the server doesn't report its end
    bool HasJustSwung(float seconds = 1) const;
    const Ref<ZelkAvatar>& EngagedPlayer() const { return _engagePlayer; }
    Base::Refusal PlayerStillTarget(const Ref<ZelkAvatar>& player) const;

    static float ClientAttackDistance(float range) { return std::max(range - 3, 1.0f); }
    static bool KeepsDistance(const ZelkClassCatalog::Entry* entry);
    static bool AddsMovingReach(bool targetMoving, bool selfMoving, float targetYaw, float selfYaw);
    static std::optional<Vec2> KeepDistancePoint(Vec2 self, Vec2 target, float range, bool addMovingReach);    // none: in reach
    static float PlayerReach(float range, bool movingExtra);

    // ---- Life, death and numbers: ZelkCombat.Damage.cpp
    int32_t Level = 1;
    float Hp = -1, MaxHp = -1, Mp = -1, MaxMp = -1;    // -1 until the own character has come
    int64_t Exp = 0;
    bool ExpKnown = false;
    int64_t ExpInLevel() const;    // since the present level began; 0 until it is known
    uint8_t LastReliveType = 255;
    bool Dead() const { return _dead; }
    void RequestRelive(uint16_t type);    // 1: at the map's relive point, 2: in the city, 3: here

    static std::string Show(float amount);
    static std::optional<std::string> ManaBillboard(float value, bool byMe, int8_t hitState);

    Base::Event<int32_t> LeveledUp;
    Base::Event<int64_t> ExpGained;
    Base::Event<> PlayerDied, PlayerRelived;
    Base::Event<ZelkNpc&> MonsterKilled;                    // by anybody
    static inline Base::Event<uint32_t> OtherPlayerDied;    // the object id

    // ---- For checks and diagnostics.
    int32_t AttacksSent = 0, HitsSent = 0, Acks = 0, Rejected = 0, Crits = 0, Misses = 0, Kills = 0, LevelUps = 0, Deaths = 0;
    int32_t ReliveRequests = 0, Relives = 0, MonsterSwings = 0, SelfAttackAnims = 0, PlayerAttacksSent = 0, PlayerKills = 0;
    int32_t InitExpMismatches = 0, BeatBacksSeen = 0;
    int64_t ExpGainedTotal = 0;
    static constexpr size_t MostStatistics = 10'000;    // of each list; the oldest go
    std::deque<float> DamageDealt, DamageTaken, ManaDealt, ManaTaken;
    std::deque<uint32_t> KilledCrids;
    EventRing Events{400, "savaş: "};
    void Note(std::string_view text) { Events.Note(text, client); }

    void Wake() override;
    void Update() override;

private:
    void OnNet(const Net::NetEvent& e);
    void OnAttack(const Net::AttackEvent& e);
    void OnSetDir(const Net::UnitSetDirEvent& e);
    void OnRefused(int32_t erid);
    bool IsSelf(uint32_t crid) const { return crid != 0 && crid == SelfCrid(); }

    Base::Refusal WhyNoAttack() const;
    void BeginToFight();
    bool SwingIsOver();
    bool MayPlanWalk();
    static bool Casting();
    void TryEngage();
    void TryEngagePlayer();
    Base::Refusal WalkNear(Vec2 place, float radius);
    void Swing(const UnitInView& victim, int32_t erid, uint32_t skillId);
    void PlayAttack(ZelkAvatar& attacker, uint32_t unit, Vec2 place, uint32_t targetCrid) const;
    void StopPlayer(std::string_view reason);

    void OnSelf(const Net::SelfObjectEvent& e);
    void OnPlayerData(const Net::PlayerDataEvent& e);
    void OnProps(const Net::PropUpdateEvent& e);
    void OnOwnProps(const Net::PropUpdateEvent& e);
    void OnLevel(int32_t level);
    void OnExp(int64_t total);
    void OnDamage(const Net::DamageEvent& e);
    void ShowDamage(const Net::DamageEvent& e, const UnitInView& victim);
    void OnKillingBlow(const Net::DamageEvent& e, const UnitInView& victim);
    void OnMana(const Net::DamageEvent& e);
    void OnDeath(const Net::DeathEvent& e);
    void OnIdle(const Net::ObjPosEvent& e);

    float _maxHp0 = 0, _maxMp0 = 0;    // the base parts of the maxima
    bool _expFromWorld = false;
    bool _dead = false;

    Ref<ZelkNpc> _engage;
    Ref<ZelkAvatar> _engagePlayer;
    bool _chasesPlayer = false;    // outlasts the player's figure, so that its loss can be noted
    std::string _chasedName;
    int32_t _engageErid = -1;
    uint32_t _engageSkill = 0;
    int32_t _playerRejects = 0;
    bool _attacking = false, _hitPending = false;
    bool _reportPending = false;    // of the own swing, which is seen and heard from its beginning
    double _hitAt = 0, _lastUse = -10, _lastSelfAnim = -10, _nextPath = 0;
};

}
