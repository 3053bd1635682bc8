#pragma once

#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Protocol::Game {
struct TalvorLoginInfo;
}

namespace Zelk::Talvor {
class ZelkTalvorTasks;
}

/// The pass's track of the login calendar: one button claims the free reward, then the pass's.
namespace Zelk::UI::TalvorPlatLogin {

bool PlatNext(const Protocol::Game::TalvorLoginInfo* calendar);    // today's next claim is the pass's
void Claim(Talvor::ZelkTalvorTasks* t, uint8_t day);
void Fit(const Ref<ZelkW5Button>& b, bool plat);    // its right edge stays

}
