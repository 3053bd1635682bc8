#pragma once

#include "Protocol/Game/Core/Crid.h"
#include "Protocol/Game/Core/SceneId.h"

#include <optional>
#include <unordered_map>

namespace Zelk::Protocol::Game {

/// What the client knows of the scene it is in.
struct ClientSceneState {
    SceneId CurrentScene = SceneId::Invalid;
    uint32_t CurrentPlayerCrid = Crid::Invalid;
    std::unordered_map<uint32_t, uint32_t> Objects;    // characters by id, with their table row

    // From the client's data, where there are any.
    std::function<std::optional<uint32_t>(uint32_t excelId)> PlayerActorIdByExcelId;    // the model of a class
    std::function<std::optional<bool>(uint32_t actorId)> ActorIsSoldier;                // none: no such model

    bool CurrentPlayerCreated() const { return CurrentPlayerCrid != Crid::Invalid && Objects.contains(CurrentPlayerCrid); }
};

}
