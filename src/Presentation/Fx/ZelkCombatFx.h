#pragma once

#include "Game/Client/EventRing.h"
#include "Game/Modules/ZelkScriptEffects.h"
#include "Presentation/Fx/ZelkFxCatalog.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "Presentation/Fx/ZelkFxTables.h"

namespace Zelk::Net {
class NetEvent;
struct DamageEvent;
}

namespace Zelk::Game {
class ZelkAvatar;
class ZelkCombat;
class ZelkGameClient;
class ZelkNpc;
}

namespace Zelk::Fx {

/// Makes fights visible: swings and casts, monsters' bullets, hits, a new level, and what the server's scripts hang on NPCs.
class ZelkCombatFx : public Engine::Component {
public:
    Ref<Game::ZelkGameClient> client;    // unset: the one beside it, or any
    bool castFx = true, hitFx = true, levelFx = true, monsterBulletFx = true;

    // ---- Attacks and hits: ZelkCombatFx.cpp
    static constexpr float SurfaceEffectMaxSeconds = 8;
    static constexpr int32_t TeamRollFx = 56806;

    void OnNet(const Net::NetEvent& e);
    void OnAvatarAttack(Game::ZelkAvatar& avatar, uint32_t unit);
    void OnNpcAttack(Game::ZelkNpc& npc);
    void OnTeamRoll();
    void OnLevel(int32_t lv);
    /// Returns how many effects the attack has. Without a skeleton the owner is searched for the bones.
    int32_t PlayAttackFx(std::string_view figure, int32_t attackId, const Ref<Node>& owner, const Ref<Node>& skeleton,
                         const std::string& kind, float speed = 1);
    Engine::Routine Cast(ZelkFxCatalog::AttackFx a, Ref<Node> owner, Ref<Node> skeleton, std::string kind, float speed);
    static void CapLifetime(const Ref<ZelkFxEffect>& fx);    // of one that nobody will stop

    // Of the skills' effects. True: they show this hit themselves, now or when their bullet lands.
    static inline std::function<bool(const Net::DamageEvent&)> HitOverride;
    static inline std::function<bool(uint32_t attackerCrid, uint32_t targetCrid)> TakeNormalBulletHit;

    // ---- ZelkCombatFx.Bullets.cpp
    static constexpr float MonsterBulletMaxSeconds = 6;

    void StartMonsterBullets(Game::ZelkNpc& m);
    Engine::Routine MonsterBullet(Ref<Game::ZelkNpc> m, ZelkFxTables::Bullet b, float delay, uint32_t targetCrid,
                                  Engine::Vec2 targetPos);
    static bool MonsterBulletHit(uint32_t unit, int32_t& effectId, std::string& bone);
    /// Where a bullet is seen that has come to `virt` on its straight way, `dist` of `range`.
    static Vec3 BulletHeight(const Vec3& virt, int32_t flightMode, float parabola, float range, float dist, float groundHere,
                             float relA);
    Ref<Node> UnitOf(uint32_t crid) const;
    static Vec3 CenterOf(const Ref<Node>& t);
    float Ground(const Vec3& p) const;

    // ---- ZelkCombatFx.Script.cpp
    static void StopScriptFx(const Ref<ZelkFxEffect>& fx) { ZelkFxHeld(fx).Stop(); }
    static inline int32_t ScriptFxAttached = 0, ScriptFxMissing = 0;

    // ---- What it has done.
    int32_t CastSpawned = 0, MonsterCastSpawned = 0, HitSpawned = 0, MonsterHitSpawned = 0, LevelUpSpawned = 0;
    int32_t TeamRollSpawned = 0, MonsterBullets = 0, MonsterFlightSpawned = 0, Skipped = 0;
    Base::Event<const std::string&, ZelkFxEffect&> Spawned;    // with its kind: "cast", "hit" ...
    Game::EventRing Events{200};
    void Note(std::string_view s) { Events.Note(s); }

    void Wake() override;
    void Enable() override;
    void Disable() override;
    void Update() override;

private:
    using Slot = Game::ZelkScriptEffects::Slot;

    void OnDamage(const Net::DamageEvent& damage);
    void Announce(const std::string& kind, ZelkFxEffect& fx) const { Spawned.RaiseGuarded("ZelkCombatFx", kind, fx); }

    Engine::Routine Fly(Ref<Node> carrier, ZelkFxTables::Bullet b, Ref<Node> target, Vec3 aim);

    void OnScriptNet(const Net::NetEvent& e);
    void ScriptApply(uint32_t crid, const Game::ZelkScriptEffects::SlotArray& slots);
    void ScriptPlacePending();
    void ScriptPlace(uint32_t crid, const Ref<Node>& unit, const Slot& slot);
    Ref<Node> ScriptUnit(uint32_t crid);
    void ScriptDrop(uint32_t crid);
    void ScriptTick();

    Ref<Game::ZelkCombat> _combat;
    std::map<uint32_t, Ref<Node>> _scriptGo;                         // by unit,
    std::map<uint32_t, std::map<uint32_t, ZelkFxHeld>> _scriptFx;    // and then by effect
    std::vector<std::pair<uint32_t, Slot>> _scriptPending;           // they wait for their unit, its model or their template
};

}
