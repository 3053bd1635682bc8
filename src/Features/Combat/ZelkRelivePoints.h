#pragma once

#include "Base/Vector.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::GameData {
class GameDataRoot;
}

/// Where the dead come back to life in a scene, as its legacy map file has it. Points are x and z.
namespace Zelk::World::ZelkRelivePoints {

using Points = std::vector<Base::Vec2>;

inline const Points None;
inline std::function<std::optional<Points>(int32_t scene)> Override;    // in place of the files, for tests
inline std::optional<std::string> LastError;                            // why the last scene that was read has none

Points ForScene(int32_t scene);
void ClearCache();

Points Read(const GameData::GameDataRoot& data, int32_t scene, std::optional<std::string>& why);
Points Parse(std::string_view part);

}
