#pragma once

#include <cstdint>
#include <string>

namespace Zelk::UI {

/// The interface around the world. Not built yet.
class ZelkMainHud {
public:
    static std::string SceneName(int32_t, const std::string& otherwise) { return otherwise; }
};

}
