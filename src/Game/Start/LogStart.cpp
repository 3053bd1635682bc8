/*
 * Registers ZelkDevLog's Boot to run in the wave before the first scene.
 */
#include "Engine/Core/StartHook.h"
#include "Net/ZelkDevLog.h"

namespace {
const Zelk::Engine::StartHook logStartHook("ZelkDevLog", Zelk::Engine::Wave::BeforeFirstScene, &Zelk::Net::ZelkDevLog::Boot);
}
