#pragma once

#include "Protocol/Game/Core/ClientSceneState.h"
#include "Protocol/Game/Core/CreateObjPayload.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Protocol::Game {

/// The kinds of table rows: the ids of each are 10,000 apart.
enum class ActorIdType : int32_t {
    Invalid = -1,
    Player = 0,
    Npc = 1,
    Monster = 2,
    FuncNpc = 3,
    SummonSys = 4,
    Hero = 5,
    Summon = 6,
    Horse = 7,
    ResentfulSpirit = 8,
    Hireling = 9,
};

struct ClientCheckResult {
    std::vector<std::string> Errors;
    std::vector<std::string> Warnings;

    bool Ok() const { return Errors.empty(); }
    void Error(std::string text) { Errors.push_back(std::move(text)); }
    void Warn(std::string text) { Warnings.push_back(std::move(text)); }
    std::string ToString() const;
};

enum class ClientObjOutcome { Created = 0, Removed = 1, Rejected = 2 };

struct ClientObjCheckResult {
    ClientCheckResult Check;
    ClientObjOutcome Outcome = ClientObjOutcome::Rejected;
    std::optional<CreateObjPayload> Payload;
    std::shared_ptr<SoldierInitData> InitData;    // null when the check ended before it
    bool IsCurrentPlayer = false;
    bool InitDataUnreadable = false;

    bool Accepted() const { return Outcome == ClientObjOutcome::Created && Check.Ok(); }
    std::string ToString() const;
};

/// Judges what the server says of scenes and characters before the client acts on it. Never throws for a bad message:
/// every defect is an error or a warning. What passes is remembered in the state.
namespace ClientCheck {

constexpr float MinUpdateChaRange = 8;
constexpr float MaxUpdateChaRange = 64;

ClientCheckResult CheckEnterRoom(const SPackMessage& msg, ClientSceneState& state);
ClientObjCheckResult CheckCreateObj(const SPackMessage& msg, ClientSceneState& state);
void ApplyRemove(const SPackMessage& msg, ClientSceneState& state);    // never the own character

}

}
