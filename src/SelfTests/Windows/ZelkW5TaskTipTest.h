#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

/// The balloon that points at the tracker when the player gets a new task: from level 4 on, once a task, for 4 seconds. The
/// scenario of the first guides plays it too.
class ZelkW5TaskTipTest final : public Scenario {
    Routine Steps() override;
};

}
