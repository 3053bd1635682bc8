#pragma once

#include "Features/ModuleList.h"

#include <memory>
#include <vector>

#define DECLARE(area, type, name) \
    namespace Zelk::area {        \
    class type;                   \
    }
ZELK_MODULES(DECLARE)
#undef DECLARE

namespace Zelk::Systems {

class ZelkLink;
class ZelkModule;

/// All feature modules of one connection, under their names.
class ZelkSystemSet {
public:
    explicit ZelkSystemSet(ZelkLink& link);
    ~ZelkSystemSet();

    ZelkLink& Link;
    std::vector<ZelkModule*> All;    // in their order

#define FIELD(area, type, name) std::unique_ptr<Zelk::area::type> name;
    ZELK_MODULES(FIELD)
#undef FIELD

    void Tick();                 // every frame
    void SendPersonalFlags();    // which requests of others the player takes, as the settings have it

private:
    void Introduce();    // modules that need each other
};

}
