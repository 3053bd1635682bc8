#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "Features/Travel/ZelkAutoPath.h"

namespace Zelk::Engine {
class LineRenderer;
class MeshRenderer;
}

namespace Zelk::Game {
class ZelkGameClient;
class ZelkNpc;
}

namespace Zelk::Systems {
class ZelkSystems;
}

namespace Zelk::World {

/// Walks for the auto-path module, one scene at a time: to the target, or to the gate that leads towards it.
class ZelkAutoPathRunner : public Engine::Component, public IAutoPathExecutor {
public:
    using Point = Base::Vec2;

    static inline float MountWaitCap = 20;    // seconds

    // Set in the scene.
    Engine::Ref<Game::ZelkGameClient> client;    // unset: the scene's
    bool drawRoute = true;                       // while the developers' lines are shown
    Engine::Color routeColor{0.25f, 0.95f, 1, 0.95f};
    float routeWidth = 0.35f;
    float gateTimeout = 12, talkTimeout = 14;

    ZelkAutoPath* Module() const;     // null until it is bound
    std::vector<Point> PathPoints;    // the way as it was found
    std::vector<Point> Steps;         // the way cut into what is ordered
    float LongestStep = 0;
    int32_t StepsSent = 0, GatePinMoves = 0, Replans = 0, Unknown13404 = 0;
    size_t RouteVertexCount() const;

    Base::Refusal Begin(const AutoPathTarget& t) override;
    void Stop() override;
    void HideRoute();
    void OnNet(const Net::NetEvent& e);
    void OnNpcFound(uint32_t crid);

    std::optional<Point> NearWalkable(int32_t rings, Point aim, float radius) const;    // the centre of a cell
    Engine::Ref<Game::ZelkNpc> FindNpc(const AutoPathTarget& t) const;

    void Wake() override;
    void Start() override;
    void Update() override;
    void Destroyed() override;

private:
    void Bind();
    void OnStateChanged(AutoPathState state);
    void OnEnterRoom(const Net::EnterRoomEvent& room);
    Base::Refusal Walk(const AutoPathTarget& t);
    std::optional<Point> EndOfWalk(const AutoPathTarget& t, std::optional<std::vector<AutoPathLeg>>& legs, std::string& why);
    void StepOver(Point from);
    void CutIntoSteps(Point from);
    void WalkAgain(const std::string& whenItFails);
    void WatchTimers();
    void WatchMounting();
    void WatchWalk();
    void Arrive();
    void DrawRoute(Point from);
    void HideWay(bool hidden);

    Engine::Ref<Systems::ZelkSystems> _systems;    // that has the module
    bool _walking = false, _mountWait = false, _resumeAfterScene = false;
    std::optional<AutoPathLeg> _leg;    // the walk ends at its gate
    Point _final;
    double _startedAt = 0;
    std::optional<double> _gateAt, _talkAt;
    size_t _movesAtStart = 0;
    int32_t _setPosAtStart = 0;
    uint32_t _talkCrid = 0;
    Engine::Ref<Engine::LineRenderer> _line;
    Engine::Ref<Engine::MeshRenderer> _endMark;
};

}
