#pragma once

#include "Engine/Core/Scene.h"

namespace Zelk::Engine {

std::vector<Ref<Node>> AllRoots();    // of every scene, the lasting one last; without hidden ones

namespace Detail {
bool IsSearched(const Node& node, bool withInactive);

/// At most two of those that a search would find, in no order. Cheap however large the scenes are: what is sought all the
/// time is either alone of its type or not there.
template <typename T>
std::vector<Ref<T>> FindTwo(bool withInactive)
{
    std::vector<Ref<T>> found;
    for (const ComponentType* type : ComponentType::Used()) {
        if (type->Living.empty() || !dynamic_cast<T*>(type->Living.front()))
            continue;
        for (Component* component : type->Living)
            if (found.size() < 2 && IsSearched(component->MyNode(), withInactive))
                found.push_back(dynamic_cast<T*>(component));
    }
    return found;
}
}

template <typename T>
std::vector<Ref<T>> FindAll(bool withInactive)
{
    std::vector<Ref<T>> all = Detail::FindTwo<T>(withInactive);
    if (all.size() < 2)
        return all;
    all.clear();
    for (const Ref<Node>& root : AllRoots())
        for (const Ref<T>& found : root->All<T>(withInactive))
            all.push_back(found);
    return all;
}

template <typename T>
Ref<T> FindAny(bool withInactive)
{
    const std::vector<Ref<T>> some = Detail::FindTwo<T>(withInactive);
    if (some.size() < 2)
        return some.empty() ? nullptr : some.front();
    for (const Ref<Node>& root : AllRoots())
        if (const Ref<T> found = root->FindBelow<T>(withInactive))
            return found;
    return {};
}

}
