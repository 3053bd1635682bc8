/*
 * Reaches parts of the player's connection through ZelkSystems::Instance and gives null while
 * there is no instance.
 */
#pragma once

#include "Features/ZelkSystems.h"
#include "Game/Modules/ZelkLink.h"

namespace Zelk::UI::HudParts {

/// A module of the player's connection, or null: `ModuleOf<&ZelkSystems::Team>()`.
template <auto Getter>
auto* ModuleOf()
{
    // Getter is a pointer to a member function, hence the call through .* on the instance.
    return Systems::ZelkSystems::Instance ? (*Systems::ZelkSystems::Instance.*Getter)() : nullptr;
}

inline Systems::ZelkLink* OwnLink()
{
    // The result is a plain pointer that keeps nothing alive: ask again instead of storing it.
    const auto& systems = Systems::ZelkSystems::Instance;
    return systems && systems->Set ? &systems->Set->Link : nullptr;
}

}
