#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Zelk::Net {

/// How to reach the game. Shared by who asks for the connection and the connection itself, which takes the launcher's key
/// out once it is used and fills in the account that came with it.
struct ZelkNetConfig {
    std::string lsHost = "127.0.0.1";    // the login server
    int32_t lsPort = 8001;
    std::string user = "zelk";
    std::string passwordMd5;         // see Md5Hex
    bool requeryOwnObject = true;    // the own character is asked for again once its model is there
    int32_t connectTimeoutMs = 8000;
    int32_t pingIntervalMs = 3000;    // between an answer and the next ping
    int32_t pingRetryMs = 10'000;     // an unanswered ping is sent again
    int32_t silentDropMs = 30'000;    // without any data the line counts as dead; 0 or less: never
    std::string clientRoot;           // the legacy client's data, if any
    std::string launchKey;            // good for one login, in place of the password
    uint32_t launchBlock = 1;         // the group of servers to log into with it

    bool HasLaunchKey() const { return !launchKey.empty(); }
    static std::string Md5Hex(std::string_view plain);                 // of its ASCII form
    static int32_t LoginWaitSeconds(const std::string& clientRoot);    // how long the login server may take
};

}
