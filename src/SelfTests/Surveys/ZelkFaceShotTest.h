#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::Game {
class ZelkCharacterPreview;
}

namespace Zelk::SelfTests {

/// Close-ups of every profession's head, and a line of the log for each part of it. Needs no server.
class ZelkFaceShotTest final : public Scenario {
public:
    /// None: it is not given. Empty: nothing follows it, or another switch.
    static std::optional<std::string> Arg(std::string_view name);

private:
    Routine Steps() override;
    Routine AwaitModels();
    Routine Portray();

    Engine::Ref<Game::ZelkCharacterPreview> _rig;
};

}
