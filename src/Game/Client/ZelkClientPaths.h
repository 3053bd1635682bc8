#pragma once

#include <string>
#include <string_view>

namespace Zelk::Game {

/// Where the legacy client's data lies in this run, and who said so.
class ZelkClientPaths {
public:
    static constexpr const char* InstallRoot = "C:\\Program Files (x86)\\Zelk";
    static constexpr const char* PlayerFolder = "client";

    static std::string Resolve(std::string_view configured);    // whether the folder exists is not asked
    static const std::string& Default();                        // what was resolved last
    static inline std::string Source = "sahne";                 // "argüman", "ortam", "apk", "exe yanı" or "sahne"
};

}
