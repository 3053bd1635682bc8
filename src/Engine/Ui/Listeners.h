#pragma once

#include "Base/Event.h"

namespace Zelk::Engine::Ui {

/// An event of a control. Listeners that are added stay as long as the control; others subscribe as to any event.
template <typename... Args>
class Listeners : public Base::Event<Args...> {
public:
    void Add(std::function<void(Args...)> listener) { _added.push_back(this->Subscribe(std::move(listener))); }
    void Clear()    // all of them, subscribers too
    {
        static_cast<Base::Event<Args...>&>(*this) = {};
        _added.clear();
    }

private:
    std::vector<Base::Subscription> _added;
};

}
