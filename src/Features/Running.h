#pragma once

#include "Features/ZelkSystems.h"

#include <type_traits>

/// What belongs to the player's own connection.
namespace Zelk::Systems {

#define FIND(area, type, name) \
    inline Zelk::area::type* Find(const ZelkSystemSet& set, std::type_identity<Zelk::area::type>) { return set.name; }
ZELK_MODULES(FIND)
#undef FIND

/// A module by its type, or null while there are none: `Running<Social::ZelkTeam>()`.
template <typename Module>
Module* Running()
{
    const ZelkSystemSet* const set = ZelkSystems::Modules();
    return set ? Find(*set, std::type_identity<Module>()) : nullptr;
}

inline ZelkLink* OwnLink() { return ZelkSystems::Modules() ? &ZelkSystems::Modules()->Link : nullptr; }

}
