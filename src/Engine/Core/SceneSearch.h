#pragma once

#include "Engine/Core/Scene.h"

namespace Zelk::Engine {

std::vector<Ref<Node>> AllRoots();    // of every scene, the lasting one last; without hidden ones

template <typename T>
std::vector<Ref<T>> FindAll(bool withInactive)
{
    std::vector<Ref<T>> all;
    for (const Ref<Node>& root : AllRoots())
        for (const Ref<T>& found : root->All<T>(withInactive))
            all.push_back(found);
    return all;
}

template <typename T>
Ref<T> FindAny(bool withInactive)
{
    for (const Ref<Node>& root : AllRoots())
        if (const Ref<T> found = root->FindBelow<T>(withInactive))
            return found;
    return {};
}

}
