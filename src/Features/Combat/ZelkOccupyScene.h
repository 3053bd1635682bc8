#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <functional>
#include <optional>
#include <string>
#include <unordered_map>

namespace Zelk::Engine::Ui {
class WorldLabel;
}

namespace Zelk::Game {

class ZelkGameClient;
class ZelkNpc;

/// Where corps fight over a territory, friend and foe go by corps: this paints the names so, and tells who is which.
class ZelkOccupyScene : public Engine::Component {
public:
    enum class Rel : int32_t { Neutral, Opposed, Allied };

    static inline Engine::Ref<ZelkOccupyScene> Instance;
    static constexpr uint32_t None = 0xFFFFFFFF;    // no corps
    static constexpr int32_t FbScenes[] = {115};
    static constexpr Engine::Color AlliedPlayer{135 / 255.0f, 175 / 255.0f, 219 / 255.0f}, AlliedMonster = AlliedPlayer;
    static constexpr Engine::Color OpposedPlayer{210 / 255.0f, 169 / 255.0f, 170 / 255.0f}, OpposedMonster = OpposedPlayer;
    static constexpr Engine::Color NeutralPlayer{184 / 255.0f, 206 / 255.0f, 0}, NeutralMonster = NeutralPlayer;

    // In place of the game's own values, for tests.
    static inline std::function<int32_t()> SceneHook;
    static inline std::function<uint32_t()> SelfCorpsHook, DefendHook;
    static inline std::function<uint32_t(uint32_t crid)> CorpsHook;

    static void Boot();
    static bool IsOccupyScene(int32_t scene);
    static Rel PlateRelation(uint32_t own, uint32_t other, bool funcNpc);
    static Engine::Color PlateColor(Rel rel, bool player);
    static std::optional<Rel> PlayerRelation(int32_t scene, uint32_t otherCrid);    // none in other scenes
    static Rel Relation(uint32_t c1, uint32_t c2, bool bothPlayers, bool anyFuncNpc, uint32_t defend);
    static bool CanAttackInOccupy(uint32_t defend, uint32_t c1, uint32_t c2);
    static bool Touch(Rel rel, int32_t gameSide, bool taskGuard, bool pet);    // a click talks to it
    static std::string PlateHex(const Engine::Ref<Engine::Ui::WorldLabel>& text);

    bool Active() const { return _on; }    // in such a scene
    int32_t Painted = 0;                   // names, in the last pass
    std::optional<bool> NpcTouch(const ZelkNpc& npc) const;
    void Refresh();    // a pass, now

    void Wake() override { Instance = this; }
    void LateUpdate() override;
    void Destroyed() override { Switch(false); }

private:
    struct Plate {
        Engine::Ref<Engine::Node> Owner;
        Engine::Ref<ZelkNpc> Npc;
        Engine::Ref<Engine::Ui::WorldLabel> Text;
        std::optional<std::string> Original;    // its leading colour tag before ours; empty: it had none
    };

    int32_t SceneNow() const;
    void Switch(bool on);
    Plate& PlateOf(uint32_t crid, Engine::Node& owner);
    void Paint(Plate& plate, Rel rel);

    bool _on = false;
    Engine::Ref<ZelkGameClient> _client;
    double _nextFind = 0, _nextCheck = 0;
    std::unordered_map<uint32_t, Plate> _plates;
};

}
