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
    std::vector<std::unique_ptr<ZelkModule>> _owned;    // the same as All

public:
    explicit ZelkSystemSet(ZelkLink& link);
    ~ZelkSystemSet();

    ZelkLink& Link;
    std::vector<ZelkModule*> All;    // in their order

#define FIELD(area, type, name) Zelk::area::type* const name;    // plain, since hundreds of files read this header
    ZELK_MODULES(FIELD)
#undef FIELD

    void Tick();                 // every frame
    void SendPersonalFlags();    // which requests of others the player takes, as the settings have it

private:
    template <typename Module>
    Module* Own(Module* module);
    void Introduce();    // modules that need each other
};

}
