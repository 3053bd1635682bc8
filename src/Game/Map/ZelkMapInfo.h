/*
 * A plain data component whose Fields hands each member's name and pointer to a visitor, so that
 * other code can go through them without knowing the class.
 */
#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <string>
#include <vector>

namespace Zelk::Map {

/// What a map scene was made from.
class ZelkMapInfo : public Engine::Component {
public:
    std::string mapName;
    int32_t width = 0;    // cells along a side
    float minAltitude = 0, maxAltitude = 0;
    Engine::Vec3 spawn;
    std::vector<int32_t> sceneIds;
    std::string sourceDir;
    std::string builtAtUtc;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        // A visitor learns of a member only through this list, so a new one needs a line here too.
        visit("mapName", &ZelkMapInfo::mapName);
        visit("width", &ZelkMapInfo::width);
        visit("minAltitude", &ZelkMapInfo::minAltitude);
        visit("maxAltitude", &ZelkMapInfo::maxAltitude);
        visit("spawn", &ZelkMapInfo::spawn);
        visit("sceneIds", &ZelkMapInfo::sceneIds);
        visit("sourceDir", &ZelkMapInfo::sourceDir);
        visit("builtAtUtc", &ZelkMapInfo::builtAtUtc);
    }
};

}
