#pragma once

#include "Engine/Core/Ref.h"
#include "Engine/Core/Routine.h"

#include <cstdint>
#include <functional>
#include <string>

namespace Zelk::SelfTests {

class Scenario;

/// So many frames of the game as pictures, 30 for a second of it: "video_akis/f_000.png". What happens in each comes before its
/// picture. Where nothing is drawn, only that is left.
Engine::Routine Film(Engine::Ref<Scenario> play, std::string name, int32_t frames, std::function<void(int32_t frame)> each = {});

}
