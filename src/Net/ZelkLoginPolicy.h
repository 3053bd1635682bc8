#pragma once

#include <array>
#include <functional>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::Net {

/// The way into the game that this start offers.
enum class ZelkLoginGate : int32_t {
    Key = 0,             // by the launcher's key
    Developer = 1,       // by name and password at the login server
    LauncherOnly = 2,    // the player is sent to the launcher
    Mobile = 3,          // by name and password at the launcher's service
};

/// Decides it from how the program was started. Arguments come without the program's name.
namespace ZelkLoginPolicy {

using Arguments = std::vector<std::string>;
using Environment = std::function<std::optional<std::string>(const char* name)>;

constexpr const char* DevLoginArg = "-zelkDevLogin";
constexpr const char* PlayerSimArg = "-zelkOyuncuKip";
constexpr const char* MobileLoginArg = "-zelkMobilGiris";

/// What a player's start may carry. Any other argument of ours makes it a developer's.
constexpr std::array PlayerArgs = {"-zelkHost",      "-zelkPort",      "-zelkLaunch",     "-zelkLaunchProbe", "-zelkLang",
                                   "-zelkOyuncuKip", "-zelkMobilTest", "-zelkMobilHesap", "-zelkMobilSifre",  "-zelkMobilAd"};
constexpr std::array DevEnv = {"ZELK_MD5"};

ZelkLoginGate Current();    // of this program, now
std::string CurrentDescription();

ZelkLoginGate Decide(bool keyStarted, bool isEditor, const Arguments& args, const Environment& env);
bool IsDeveloperStart(const Arguments& args, const Environment& env);
std::optional<std::string> DeveloperReason(const Arguments& args, const Environment& env);
std::string Describe(ZelkLoginGate gate, bool isEditor, const Arguments& args, const Environment& env);

}

}
