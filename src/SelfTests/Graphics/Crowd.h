#pragma once

#include "Base/Vector.h"

#include <cstdint>

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::SelfTests {

class Scenario;

/// Made-up people for scenarios without a server. All of them stand.
namespace Crowd {

constexpr uint32_t MonsterKind = 12001, MonsterArt = 1472;

Base::Vec2 Centre(const Game::ZelkGameClient& client);    // what the camera looks at
void BecomeSomebody(const Scenario& play, uint32_t crid, Base::Vec2 at);
void AddMonster(const Scenario& play, uint32_t crid, Base::Vec2 at, float direction, int32_t side = 0);
void AddPerson(const Scenario& play, uint32_t crid, uint32_t kind, Base::Vec2 at, int32_t side);

}

}
