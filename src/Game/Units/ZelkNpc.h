#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace Zelk::Protocol::Game {
class FuncNpcInitData;
}

namespace Zelk::Game {

/// Who is no player: traders, monsters, pets. Points are x and z; a direction is 0 towards +z and grows towards +x. Its
/// animations, and what it does with them, are not built yet.
class ZelkNpc : public Engine::Component {
public:
    // Set by who makes it.
    uint32_t crid = 0;
    uint32_t excelId = 0;    // in the table of NPCs
    uint32_t artModelId = 0;
    std::string actorType;    // "MONSTER", "FUNC_NPC", "ITEMBOX" ...
    bool isMonster = false;
    bool isPet = false;
    bool taskGuard = false;
    bool chatHoldDir = false;    // does not turn to who talks to it
    std::string displayName, title;
    std::shared_ptr<const Protocol::Game::FuncNpcInitData> spawnInit;
    int32_t gameSide = -1;
    int32_t level = 0;
    float hp = -1, maxHp = -1;    // below 0: unknown
    float runSpeed = 5.61f, walkSpeed = 2.04f;
    float height = 1.8f;
    std::function<float(float x, float z)> heightAt;    // of the ground

    bool dead = false;
    float diedAt = -1;

    Base::Vec2 Pos2() const;
    Base::Vec2 Target() const { return _target; }
    bool Moving() const { return _moving; }
    bool Running() const { return _running; }
    bool CanTalk() const;
    bool TouchOnClick() const;                              // rather than being selected
    bool CorpseRunsOwnTimeline() const { return false; }    // it removes itself

    void MoveFromTo(Base::Vec2 from, Base::Vec2 to, bool running);
    void SetPos(Base::Vec2 p);
    void StopAt(Base::Vec2 p);
    void FaceTo(Base::Vec2 p);
    void SetDir(float dirRad);
    void Die();

    static inline std::function<bool(Base::Vec2 p, float distance)> EnemyWithin;       // a player stands so near
    static inline std::function<std::optional<bool>(const ZelkNpc& npc)> TouchRule;    // none: the usual one
    static inline bool Legacy = false;                                                 // -zelkNpcAnimLegacy

    void Update() override;

private:
    Base::Vec2 _target;
    bool _moving = false, _running = false;
    float _yaw = 0;    // degrees
};

}
