#pragma once

#include "Engine/Core/Component.h"

#include <string>

namespace Zelk::Map {

enum class ZelkMapObjectKind { Building, Tree, Effect, GhostNpc, Other };

/// Stands on each thing that is placed on a map, and tells which one of the map's list it is.
class ZelkMapObject : public Engine::Component {
public:
    int32_t index = 0;
    uint32_t crid = 0;
    int32_t actorId = 0;
    ZelkMapObjectKind kind = ZelkMapObjectKind::Building;
    std::string model;    // its name
    int32_t vis = 0, mbg = 0, mapFlag = 0;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("index", &ZelkMapObject::index);
        visit("crid", &ZelkMapObject::crid);
        visit("actorId", &ZelkMapObject::actorId);
        visit("kind", &ZelkMapObject::kind);
        visit("model", &ZelkMapObject::model);
        visit("vis", &ZelkMapObject::vis);
        visit("mbg", &ZelkMapObject::mbg);
        visit("mapFlag", &ZelkMapObject::mapFlag);
    }
};

}
