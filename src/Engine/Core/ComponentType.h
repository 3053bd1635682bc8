#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Fields.h"

#include <memory>
#include <string_view>
#include <typeinfo>

namespace Zelk::Engine {

/// Where references inside a cloned tree lead.
class CloneMap {
public:
    virtual ~CloneMap() = default;
    virtual Object* Find(Object* original) const = 0;    // the original itself when it lies outside the tree
};

/// What the engine knows of a component type. One for each, made on first use.
struct ComponentType {
    const std::type_info& Type;
    uint8_t Callbacks;
    int Order;
    std::unique_ptr<Component> (*Create)();
    void (*CopyFields)(const Component& from, Component& to, const CloneMap& map);    // null without Fields
    mutable std::vector<Component*> Living = {};                                      // on nodes; in no order

    static std::vector<const ComponentType*>& Used();                                 // those that ever had a living one
};

namespace Detail {
template <typename T>
void CopyField(const T& from, T& to, const CloneMap&) { to = from; }
template <typename T>
void CopyField(const Ref<T>& from, Ref<T>& to, const CloneMap& map)
{
    T* original = from.Get();
    to = original ? dynamic_cast<T*>(map.Find(original)) : nullptr;
}
template <typename T>
void CopyField(const std::vector<Ref<T>>& from, std::vector<Ref<T>>& to, const CloneMap& map)
{
    to.resize(from.size());
    for (size_t i = 0; i < from.size(); i++)
        CopyField(from[i], to[i], map);
}
template <typename T>
void CopyAll(const Component& from, Component& to, const CloneMap& map)
{
    T::Fields([&](const char*, auto member) { CopyField(static_cast<const T&>(from).*member, static_cast<T&>(to).*member, map); });
}
}

template <typename T>
const ComponentType& TypeOf()
{
    static const ComponentType type = [] {
        void (*copy)(const Component&, Component&, const CloneMap&) = nullptr;
        if constexpr (HasFields<T>)
            copy = &Detail::CopyAll<T>;
        return ComponentType{typeid(T), CallbacksOf<T>(), OrderOf<T>(), [] { return std::unique_ptr<Component>(new T()); }, copy};
    }();
    return type;
}

}
