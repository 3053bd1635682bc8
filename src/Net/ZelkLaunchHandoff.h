#pragma once

#include "Net/ZelkNetConfig.h"

#include <functional>
#include <optional>

namespace Zelk::Net {

/// Good for one login.
struct ZelkLaunchCredentials {
    std::string Key;
    std::string User;
    std::string LsHost;    // none: the configured login server
    int32_t LsPort = 0;
    uint32_t Block = 1;

    std::string ToString() const;    // for the log: without the key
};

/// What the launcher leaves in the environment for the game that it starts. It is read once and removed at once. Safe from
/// any thread.
namespace ZelkLaunchHandoff {

constexpr const char* KeyVar = "ZELK_LAUNCH_KEY";
constexpr const char* UserVar = "ZELK_LAUNCH_USER";
constexpr const char* LsVar = "ZELK_LS";
constexpr const char* BlockVar = "ZELK_BLOCK";
constexpr const char* UserType = "VQ7M";    // goes with a login by key

bool Started();       // there were credentials, or some were granted
bool HasPending();    // they wait for the next connection
std::optional<std::string> PendingUser();
std::string PendingDescription();
bool ApplyTo(ZelkNetConfig& cfg);    // uses them up; false when there were none
void Grant(const ZelkLaunchCredentials& credentials);
void ResetForTests(std::optional<ZelkLaunchCredentials> pending);
void Boot();    // at the program's start

std::optional<ZelkLaunchCredentials> Take(const std::function<std::optional<std::string>(const char*)>& get,
                                          const std::function<void(const char*)>& clear);

struct HostPort {
    std::string Host;
    int32_t Port = 0;
};
std::optional<HostPort> TryParseHostPort(std::string_view text);

}

}
