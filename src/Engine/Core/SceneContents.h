/*
 * Both templates hand the roots of the given scene, in their order, to the searches of Node; one
 * gathers from all roots, the other stops at the first hit.
 */
#pragma once

#include "Engine/Core/Scene.h"

/// Searches through one scene, inactive nodes too, each node before its children.
namespace Zelk::Engine {

template <typename T>
std::vector<Ref<T>> AllIn(const Scene& scene)
{
    constexpr bool withInactive = true;
    std::vector<Ref<T>> all;
    for (const Ref<Node>& root : scene.Roots())
        for (const Ref<T>& found : root->All<T>(withInactive))
            all.push_back(found);
    return all;
}

template <typename T>
Ref<T> FirstIn(const Scene& scene)
{
    constexpr bool withInactive = true;
    for (const Ref<Node>& root : scene.Roots())
        if (const Ref<T> found = root->FindBelow<T>(withInactive))
            return found;
    // Also the answer for a scene without roots.
    return {};
}

}
