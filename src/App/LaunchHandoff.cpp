#include "Engine/Core/StartHook.h"
#include "Net/ZelkLaunchHandoff.h"

/// The launcher's key leaves the environment before anybody else can look at it.
static const Zelk::Engine::StartHook launchHandoff("ZelkLaunchHandoff", Zelk::Engine::Wave::Earliest,
                                                   Zelk::Net::ZelkLaunchHandoff::Boot);
