#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Fields.h"

#include <memory>
#include <optional>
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
/// Points the references in a value into the clone, also those in lists and records.
template <typename T>
void Redirect(T& value, const CloneMap& map);
template <typename T>
void Redirect(Ref<T>& reference, const CloneMap& map)
{
    if (T* const original = reference.Get())
        reference = dynamic_cast<T*>(map.Find(original));
}
template <typename T>
void Redirect(std::vector<T>& values, const CloneMap& map)
{
    if constexpr (std::is_class_v<T>)
        for (T& value : values)
            Redirect(value, map);
}
template <typename T>
void Redirect(std::optional<T>& value, const CloneMap& map)
{
    if (value)
        Redirect(*value, map);
}
template <typename T>
void Redirect(T& value, const CloneMap& map)
{
    if constexpr (HasFields<T>)
        T::Fields([&](const char*, auto member) { Redirect(value.*member, map); });
}

template <typename T>
void CopyAll(const Component& from, Component& to, const CloneMap& map)
{
    T::Fields([&](const char*, auto member) {
        static_cast<T&>(to).*member = static_cast<const T&>(from).*member;
        Redirect(static_cast<T&>(to).*member, map);
    });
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
