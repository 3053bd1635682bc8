#pragma once

#include "Base/Vector.h"
#include "Features/Season/LastStandState.h"
#include "Protocol/Game/Season/TalvorMessages.h"

#include <functional>

/// Makes the battle's state out of the server's messages, with what those leave unsaid.
namespace Zelk::Talvor::LastStandAdapter {

constexpr int32_t DefaultPhaseCount = 3, MaxPhaseCount = 16;
constexpr Base::Vec2 RedCamp{67, 64}, BlueCamp{444, 448};
constexpr float DeliverRadius = 8, CampSafeRadius = 20;
constexpr float MaxMeters = 4096;    // no map is larger: places and radii are held within it

using NameOf = std::function<std::string(uint32_t crid)>;

constexpr bool IsFinal(const Protocol::Game::TalvorBattleState& b) { return b.Phase != 0 && b.PhaseEndUnix == 0; }
LastStandState From(const Protocol::Game::TalvorBattleState& b, int64_t now, int32_t count, const NameOf& nameOf);
std::optional<FlagEvent> Flag(const Protocol::Game::SPackMessage& m, const NameOf& nameOf);    // none: it is no flag event

}
