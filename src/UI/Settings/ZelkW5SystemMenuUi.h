#pragma once

#include "Engine/Core/Application.h"

#include <cstdint>

namespace Zelk::UI {

/// The system menu: not built yet.
class ZelkW5SystemMenuUi {
public:
    static void QuitImmediately(int32_t exitCode) { Engine::Application::QuitNow(exitCode); }    // without asking the player
};

}
