#pragma once

#include "Base/Refusal.h"
#include "Gallery/Page.h"
#include "Stage/PlayedGame.h"

namespace Gallery {

/// A page that shows the real game, once the function has played on it. `gallery --phone` gives it a phone's interface.
///
///     const Gallery::GamePage bag("game-items-bag", [](PlayedGame& game) { game.Press(Key::B); });
struct GamePage : Page {
    GamePage(std::string_view name, std::function<void(PlayedGame&)> play, PlayOptions options = {});
};

/// A step without which the page would show something else.
inline void Must(const Zelk::Base::Refusal& step)
{
    if (step)
        throw Zelk::Base::InvalidState(step.Why());
}

}
