#pragma once

#include "Base/Event.h"
#include "Base/Program.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The program as its system sees it. Its folders: Folders.h.
namespace Zelk::Engine::Application {

// How it was built and started.
using Base::Program::Argument;
using Base::Program::Arguments;
using Base::Program::ClearEnvironment;
using Base::Program::Environment;
using Base::Program::HasArgument;
using Base::Program::IsDevelopment;
using Base::Program::SetArguments;

bool IsBatch();            // draws nothing (-batch)
bool IsMobile();
void PretendMobile(bool mobile);    // for tests
bool IsEditor();           // never
std::string Version();
std::string BuildId();

enum class Network { None, Mobile, Local };
Network Reachability();
Network NetworkOf(std::string_view device);    // by the name that the system gives it: "wlan0", "rmnet_data1"
void OpenAddress(const std::string& address);    // in the system's browser; http and https only
std::string Clipboard();
void SetClipboard(std::string_view text);

extern Base::Event<bool> FocusChanged;       // true: gained
extern Base::Event<bool> Paused;

// Leaving. Every guard is asked; one "no" cancels. The first exit code other than 0 holds, also that of a cancelled request.
[[nodiscard]] Base::Subscription GuardQuit(std::function<bool()> mayQuit);
void Quit(int code = 0);                     // the frame ends first
void QuitNow(int code);                      // without asking
bool Quitting();
int ExitCode();
extern Base::Event<> Leaving;                // once, before the program ends
void Reset();                                // for tests: nobody quits

}
