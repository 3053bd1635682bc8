#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Features/Travel/ZelkGather.h"

#include <array>
#include <set>

namespace Zelk::Game {
class ZelkAvatar;
class ZelkGameClient;
class ZelkNpc;
}

namespace Zelk::Systems {
class ZelkSystems;
}

namespace Zelk::World {

/// Puts what can be gathered into the world, leads the character there when it is tapped, and shows who gathers.
class ZelkGatherVisual : public Engine::Component {
public:
    template <typename T>
    using Ref = Engine::Ref<T>;

    static constexpr int32_t MaxWalkTries = 3;

    // Set in the scene.
    Ref<Game::ZelkGameClient> client;                  // unset: the scene's
    Engine::Color boxColor{0.55f, 0.36f, 0.18f, 1};    // of those without a model
    bool showWorldBar = true;                          // where no HUD has one

    ZelkGather* Module() const;    // null until it is bound
    std::map<uint32_t, Ref<Engine::Node>> Objects;
    float SelfCrouch = 0;
    int32_t Models = 0, FigureModels = 0, Placeholders = 0, Pending = 0, ClipGathers = 0;

    Base::Refusal CollectAt(uint32_t boxCrid);    // now, or after a walk
    bool OnTap(Game::ZelkNpc& npc);               // false: it is no box
    float BarProgress() const;                    // -1: the own character doesn't gather
    std::optional<std::string> ClipOf(const Ref<Game::ZelkAvatar>& a) const;

    void Wake() override;
    void Start() override { Bind(); }
    void Update() override;

private:
    void Bind();
    Base::Refusal WalkBeside(const ZelkItemBox& box, float firstRadius);
    void FollowWalk();

    // Boxes: ZelkGatherVisual.Boxes.cpp
    void Show(const ZelkItemBox& box);
    void AddLooks(Game::ZelkNpc& npc);
    void Restyle(const ZelkItemBox& box);
    void Remove(const ZelkItemBox& box);

    // Those who gather: ZelkGatherVisual.Poses.cpp
    enum Phase : int32_t { NoPhase, CrouchDown, Loop, StandUp };
    struct GatherAnim {
        ZelkGather::Collection c;
        Phase phase = NoPhase;
        std::array<std::string, 3> clips;    // of the phases; empty: the figure lacks it
    };
    struct Crouch {
        float Level = 0;
        Ref<Engine::Node> Posed;
        Engine::Vec3 RestPosition;
        Engine::Quat RestRotation;
    };
    float Pose(Game::ZelkAvatar& avatar, const ZelkGather::Collection& c, double now);    // returns how low it is
    bool PlayClips(Game::ZelkAvatar& avatar, const ZelkGather::Collection& c, double now);
    float CrouchTowards(Game::ZelkAvatar& avatar, float target);
    void StandAtOnce(uint32_t player);
    void ShowBar(double now);

    Ref<Systems::ZelkSystems> _systems;    // that has the module
    std::set<uint32_t> _pending;           // boxes whose model is on its way
    uint32_t _walkTo = 0;
    double _walkUntil = 0;
    int32_t _walkTries = 0;
    std::map<uint32_t, Crouch> _crouch;    // by player, as the next one
    std::map<uint32_t, GatherAnim> _anim;
    Ref<Engine::Node> _bar, _barFill;
};

}
