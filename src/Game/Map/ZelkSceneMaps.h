#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <utility>
#include <vector>

namespace Zelk::GameData::Scenes {
class SceneLibrary;
}

/// Which map a scene of the server plays on. Several scenes share one.
namespace Zelk::Game::ZelkSceneMaps {

using MapTable = std::vector<std::pair<int32_t, std::string>>;
const MapTable& Table();    // the packaged one, in its order

/// The scenes of that client, read once for all who ask; null when it has none. Throws what a damaged file throws.
const GameData::Scenes::SceneLibrary* Library(const std::string& clientRoot);

struct Answer {
    std::optional<std::string> Map;
    std::string Source;     // who knew it
    std::string Warning;    // empty: all is well
};
Answer MapFor(int32_t sceneId, const std::string& clientRoot);    // the client's data win

}
