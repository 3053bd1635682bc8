#pragma once

#include "Engine/Ui/EventSystem.h"

namespace Zelk::Engine::Ui {

template <typename Handler, typename... Args>
Ref<Engine::Node> Send(const Ref<Engine::Node>& to, void (Handler::*call)(Args...), std::type_identity_t<Args>... args)
{
    if (!to || !to->Active())
        return {};
    std::vector<Ref<Component>> components;    // over a copy: a handler may change the node
    for (const auto& component : to->Components())
        if (component->Active() && dynamic_cast<Handler*>(component.get()))
            components.emplace_back(component.get());
    for (const Ref<Component>& component : components)
        if (component && component->Active())
            Base::Guard::Run("Ui", [&] { (dynamic_cast<Handler&>(*component).*call)(args...); });
    return components.empty() ? Ref<Engine::Node>() : to;
}

template <typename Handler>
Ref<Engine::Node> FindHandler(const Ref<Engine::Node>& from)
{
    for (Ref<Engine::Node> node = from; node; node = node->Parent())
        for (const auto& component : node->Components())
            if (component->Active() && dynamic_cast<Handler*>(component.get()))
                return node;
    return {};
}

template <typename Handler, typename... Args>
Ref<Engine::Node> Bubble(const Ref<Engine::Node>& from, void (Handler::*call)(Args...), std::type_identity_t<Args>... args)
{
    return Send<Handler, Args...>(FindHandler<Handler>(from), call, args...);
}

}
