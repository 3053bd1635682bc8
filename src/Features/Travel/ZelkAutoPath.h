#pragma once

#include "Base/Refusal.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkModule.h"

#include <memory>
#include <optional>
#include <vector>

namespace Zelk::World {

enum class AutoPathState : int32_t { Idle, Walking, ChangingScene, WaitingNpc, Talking, Arrived, Failed };

struct AutoPathTarget {
    int32_t Scene = -1;    // below 0: the present one
    float X = 0, Z = 0;
    uint32_t NpcNameTextId = 0;    // whom to talk to there; 0: nobody
    uint32_t NpcExcelId = 0;       // when set, the NPC is recognised by this and not by its name
    std::string Label = {};        // for the log
    bool HuntOnArrival = false;

    bool Talk() const { return NpcNameTextId != 0; }
    std::string ToString() const;
};

/// A change of scene on the way.
struct AutoPathLeg {
    int32_t FromScene = 0, ToScene = 0;
    float GateX = 0, GateZ = 0;    // in the scene that is left

    bool operator==(const AutoPathLeg&) const = default;
    std::string ToString() const;
};

/// Does the walking for the module.
class IAutoPathExecutor {
public:
    virtual Base::Refusal Begin(const AutoPathTarget& t) = 0;
    virtual void Stop() = 0;

protected:
    ~IAutoPathExecutor() = default;
};

/// Takes the own character to a place or an NPC in any scene, and asks for teleports.
class ZelkAutoPath : public Systems::ZelkModule {
public:
    explicit ZelkAutoPath(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Message, Hears::Step}) {}
    using Points = std::vector<Base::Vec2>;

    static constexpr float NearAxis = 6, StepMeters = 9;
    static inline float AutoMountDistance = 100;

    // ---- Walking

    Base::Refusal GoTo(AutoPathTarget t);
    Base::Refusal GoToNpc(uint32_t npcNameTextId, int32_t scene, float x, float z, std::string label = {});
    Base::Refusal GoToPos(int32_t scene, float x, float z, std::string label = {});
    void Cancel(const std::string& reason);

    AutoPathState State = AutoPathState::Idle;
    std::shared_ptr<const AutoPathTarget> Target;    // the last one
    Points Route;                                    // in this scene
    std::vector<AutoPathLeg> Legs;
    std::string LastError;
    uint32_t FoundNpcCrid = 0;
    bool MountHold = false;    // the walk waits until the character has mounted
    float findPathTimeout = 5;
    int32_t FindPathReplies = 0, Sent4570 = 0, AutoMounts = 0, HuntsStarted = 0;

    Base::Event<const AutoPathTarget&> Started;
    Base::Event<const Points&> RouteChanged;
    Base::Event<const AutoPathTarget&> Arrived;
    Base::Event<uint32_t> NpcFound;
    Base::Event<const AutoPathTarget&, const std::string&> Failed;
    Base::Event<const std::string&> Cancelled;
    Base::Event<AutoPathState> StateChanged;

    // ---- For the executor, in the order of a walk

    IAutoPathExecutor* Executor = nullptr;    // takes itself away when it ends

    void SetRoute(const Points& points, const std::vector<AutoPathLeg>* legs);    // null: the legs stay
    void AutoMount();
    void SetChangingScene() { SetState(AutoPathState::ChangingScene); }
    void ReachedEnd();
    void SetTalking() { SetState(AutoPathState::Talking); }
    void Finish();
    void Fail(const std::string& why);
    void SetState(AutoPathState s);

    // ---- Teleports

    Base::Refusal MainTaskTransport(int32_t taskId, int32_t scene, float x, float z);
    void HelperTransport(uint32_t cmd);    // one of the assistant's three; throws ArgumentError
    void ActivityTransport(int32_t scene, int32_t x, int32_t z);
    bool AwaitsTransport() const;    // another one would cost its fare although the last is still to come
    static std::string TransportFailText(int32_t reason);

    static constexpr float TransportTimeout = 30;    // seconds after the request or the announcement

    bool TransportPending = false;
    double TransportStartedAt = -1;    // when the server announced it; -1: it hasn't
    int32_t Transports = 0;

    Base::Event<> TransportStarted;
    Base::Event<Base::Vec2> TransportDone;
    Base::Event<uint32_t, const std::string&> TransportFailed;    // the id of the server's text, or 0, and ours

    // ---- The legacy client's data: ZelkAutoPath.Scenes.cpp

    static std::shared_ptr<const GameData::GameDataRoot> Data();    // null: there is no such folder
    static std::optional<bool> IsTableNpcName(uint32_t nameTextId);

    /// The way with the fewest changes of scene.
    static std::optional<std::vector<AutoPathLeg>> PlanScenes(int32_t from, int32_t to, std::string& why);

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnNpcNamed(uint32_t crid);
    void OnTransportAnnounced();
    void OnTransportRefused(int32_t reason);
    void OnRollMessage(const Protocol::Game::SPackMessage& m);
    void OnSetPos(Base::Vec2 there);
    void AwaitTransport();

    double _waitUntil = 0, _transportUntil = 0;
};

}
