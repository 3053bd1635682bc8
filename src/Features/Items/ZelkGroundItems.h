#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <cstdint>
#include <map>
#include <string>

namespace Zelk::Items {

/// Something that lies on the ground.
class ZelkGroundItem : public Engine::Component {
public:
    static constexpr uint32_t Nobody = UINT32_MAX;

    int32_t excelId = 0;    // its kind
    bool isMoney = false;
    uint32_t ownerGlobalId = Nobody;
    float protectedFor = 0;
    Base::Vec2 place;

    Base::Vec2 Pos2() const { return place; }
    float ProtectLeft() const { return protectedFor; }    // seconds in which only the owner may take it
};

/// What lies on the ground. Not built yet: nothing does.
class ZelkGroundItems : public Engine::Component {
public:
    static inline Engine::Ref<ZelkGroundItems> Instance;

    std::map<uint32_t, Engine::Ref<ZelkGroundItem>> Items;
    bool PickUp(const Engine::Ref<ZelkGroundItem>&, std::string&) { return false; }    // walks there first if it must
};

}
