#pragma once

#include "Engine/Core/Math.h"
#include "Features/Skills/ZelkSkills.h"

#include <map>

namespace Zelk::Engine {
class Scene;
}
namespace Zelk::Fx {
class ZelkFxEffect;
}
namespace Zelk::Net {
struct AttackEvent;
}

namespace Zelk::Skills {

/// Hits that bullets of normal attacks will show when they arrive, so that the server's report of them shows none.
class ZelkNormalBulletClaims {
public:
    void Add(uint32_t attacker, uint32_t target, int32_t count, double until);
    bool Take(uint32_t attacker, uint32_t target, double now);
    int32_t Count() const { return int32_t(_list.size()); }

private:
    struct Claim {
        uint32_t Attacker, Target;
        int32_t Count;
        double Until;
    };
    std::deque<Claim> _list;
};

/// What skills look like: the caster's motion and effects, the bullets, and the hits.
class ZelkSkillFx : public Engine::Component {
public:
    using Vec2 = Base::Vec2;
    using Vec3 = Base::Vec3;
    using Place = Ref<Engine::Node>;

    static inline Ref<ZelkSkillFx> Instance;

    Ref<Game::ZelkGameClient> client;
    Ref<ZelkSkills> skills;
    bool castFx = true, bulletFx = true, hitFx = true;

    // ---- Casts and hits: ZelkSkillFx.cpp
    void OnCast(const CastPtr& cast);
    void OnHitMoment(const CastPtr& cast);
    bool OnServerAttack(const Net::AttackEvent& e);    // true, here and below: nobody else is to show it
    bool HandleHit(const Net::DamageEvent& e);
    void SpawnCastFx(int32_t attack, const Place& owner, const Place& skeleton, const CastPtr& cast, const std::string& kind,
                     const std::string& figure = {});
    void SpawnHit(const CastPtr& cast, const ZelkBulletRow& bullet, const Place& target, uint32_t crid, Place from = {});
    static void LoadSoon(const ZelkBulletRow* bullet);    // its effects, which else are missing the first time
    static Place Skeleton(const Place& unit);
    Place Bone(const Place& root, const std::string& name);    // unset: it has none of that name
    Place Face();

    /// "cast", "castOther", "flight" or "hit"; the cast may be null.
    Base::Event<const std::string&, const CastPtr&, const Ref<Fx::ZelkFxEffect>&> Spawned;

    // ---- Bullets: ZelkSkillFx.Bullets.cpp
    static constexpr size_t MaxIdle = 64;
    static constexpr int32_t UcusSuruyor = 0, UcusVardi = 1, UcusAzamiMenzil = 2;
    static inline bool KalkisKaresindeIlerle = false;    // bullets move in the frame of their take-off already
    static bool MermiLog();

    void Launch(const CastPtr& cast, const ZelkBulletRow& bullet, const Place& owner, const Place& skeleton, const Place& target,
                Vec2 targetPos, float delay, bool fly, bool hitOnArrival);
    static int32_t UcusAdimi(const Vec3& destination, Vec3& virt, float& travelled, float speed, float dt, float range);
    static bool HitsAtMaxRange(const ZelkBulletRow& bullet) { return bullet.type == 1; }
    int32_t CarriersPooled() const { return int32_t(_tasiyicilar.size()); }
    int32_t BulletsLive() const { return int32_t(_mermiler.size()); }

    Base::Event<int32_t, int32_t> UcusBasladi;    // the launch's number, the carrier's id
    /// The launch's number, the bullet's id, frames, seconds, metres, whether it arrived, and how it ended.
    Base::Event<int32_t, int32_t, int32_t, float, float, bool, const std::string&> UcusBitti;

    // ---- Bullets of normal attacks: ZelkSkillFx.NormalAttacks.cpp
    struct NormalBulletData {
        const ZelkSkillDataFile* data = nullptr;
        std::unordered_map<int32_t, const ZelkSkillLevel*> byUnit;
        std::unordered_map<int32_t, const ZelkBulletRow*> bullets;
        bool drawsHit = false;
    };
    static constexpr float NormalClaimSeconds = 3;
    ZelkNormalBulletClaims Claims;
    int32_t NormalAttackBullets(const Ref<Game::ZelkAvatar>& avatar, uint32_t unit, const Place& target, Vec2 targetPos,
                                uint32_t targetCrid);    // how many
    static const NormalBulletData* NormalBulletsOf(int32_t profession);
    static bool NormalBulletHits(int32_t profession);
    bool TakeNormalBulletHit(uint32_t attacker, uint32_t target);

    // ---- For checks and diagnostics.
    int32_t CastAnims = 0, CastAnimMissing = 0, CastFxSpawned = 0, FlightFxSpawned = 0, HitFxSpawned = 0, OtherCasts = 0,
            Skipped = 0, NormalBullets = 0;
    bool LastCastAnimOk = false;
    static bool Journal();    // whether every bullet and hit is noted
    static void SetJournal(bool on);
    Game::EventRing Events{300};
    void Note(std::string_view text) { Events.Note(text); }

    ZelkSkillFx();
    ~ZelkSkillFx() override;
    void Wake() override;
    void Enable() override;
    void Disable() override;

private:
    struct CastEffect;
    struct Mermi;

    Engine::Routine Cast(CastEffect effect);
    Engine::Routine BuffHit(CastPtr cast, const ZelkBulletRow* bullet, Place target, float delay);

    Engine::Routine Drive();
    bool SafeStep(Mermi& m);    // true, as Step: it is over
    bool Step(Mermi& m);
    void BeginFly(Mermi& m);
    bool FlyStep(Mermi& m);    // true, as StandStep: it goes on
    Vec3 Dest(const Mermi& m) const;
    void BeginStand(Mermi& m);
    static bool StandStep(const Mermi& m);
    void SpawnFlight(Mermi& m);
    void Arrive(const Mermi& m);
    void TakeCarrier(Mermi& m);
    void Free(std::unique_ptr<Mermi> m);
    void OnSceneUnloading(Ref<Engine::Scene> scene);
    float GroundAt(float x, float z) const;
    void LogTakeOff(const Mermi& m) const;
    static void LogArrival(const Mermi& m, int32_t hits);

    static inline Ref<ZelkSkillFx> _hooked;    // whose hooks are installed
    std::map<std::pair<int, std::string>, Place> _bones;
    std::map<std::pair<int32_t, uint32_t>, size_t> _hitsOn;    // by cast and target
    Place _face, _carrierRoot;
    std::vector<std::unique_ptr<Mermi>> _mermiler, _mermiHavuz;
    std::vector<Place> _tasiyicilar;
    int32_t _seq = 0;
};

}
