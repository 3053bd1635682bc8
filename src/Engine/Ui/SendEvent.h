/*
 * Calls a handler's method on those components of a node that implement it. Send and SendEnd
 * differ only in the test a component must pass, Active or Enabled. FindHandler climbs from a node
 * to the nearest one with an active handler, and Bubble sends there.
 */
#pragma once

#include "Engine/Ui/EventSystem.h"

namespace Zelk::Engine::Ui {

// Args are deduced from call alone, so the arguments given may convert to them.
template <typename Handler, typename... Args>
Ref<Node> SendTo(bool (Component::*hears)() const, const Ref<Node>& to, void (Handler::*call)(Args...),
                 std::type_identity_t<Args>... args)
{
    if (!to)
        return {};
    std::vector<Ref<Component>> handlers;    // a copy: handlers may change the node
    for (const auto& component : to->Components())
        if ((component.get()->*hears)() && dynamic_cast<Handler*>(component.get()))
            handlers.emplace_back(component.get());
    // Tested again before each call, since an earlier handler may have removed or disabled a later
    // one.
    for (const Ref<Component>& handler : handlers)
        if (handler && ((*handler).*hears)())
            Base::Guard::Run("Ui event", [&] { (dynamic_cast<Handler&>(*handler).*call)(args...); });
    // Empty when no handler was gathered, so the caller can tell whether the node listens.
    return handlers.empty() ? Ref<Node>() : to;
}

template <typename Handler, typename... Args>
Ref<Node> Send(const Ref<Node>& to, void (Handler::*call)(Args...), std::type_identity_t<Args>... args)
{
    return SendTo<Handler, Args...>(&Component::Active, to, call, args...);
}

template <typename Handler, typename... Args>
Ref<Node> SendEnd(const Ref<Node>& to, void (Handler::*call)(Args...), std::type_identity_t<Args>... args)
{
    return SendTo<Handler, Args...>(&Component::Enabled, to, call, args...);
}

template <typename Handler>
Ref<Node> FindHandler(const Ref<Node>& from)
{
    for (Ref<Node> node = from; node; node = node->Parent())
        for (const auto& component : node->Components())
            if (component->Active() && dynamic_cast<Handler*>(component.get()))
                return node;
    return {};
}

template <typename Handler, typename... Args>
Ref<Node> Bubble(const Ref<Node>& from, void (Handler::*call)(Args...), std::type_identity_t<Args>... args)
{
    return Send<Handler, Args...>(FindHandler<Handler>(from), call, args...);
}

}
