#pragma once

#include "Base/Event.h"

namespace Zelk::Engine::Application {

/// The system warns that it runs out of memory, and would soon end the program: whoever keeps what nobody uses drops it.
inline Base::Event<> MemoryRunsLow;

}
