#pragma once

#include "Base/Event.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// Keeps subscriptions to the module that the game has now; they move when a new connection brings a new one.
///
///     ZelkW5Follower<ZelkMail> _mail{[] { return ZelkSystems::Instance ? ZelkSystems::Instance->Mail() : nullptr; },
///                                    [this](ZelkMail& mail) { return mail.Changed.Subscribe([this] { Dirty = true; }); }};
///     if (ZelkMail* mail = _mail.Now())    // every frame
template <typename Module>
class ZelkW5Follower {
public:
    using Subscriptions = std::vector<Base::Subscription>;

    /// `join` returns one subscription or a vector of them.
    template <typename Join>
    ZelkW5Follower(std::function<Module*()> current, Join join)
        : _current(std::move(current)), _join([join](Module& module) {
              if constexpr (std::is_same_v<decltype(join(module)), Subscriptions>)
                  return join(module);
              else {
                  Subscriptions one;
                  one.push_back(join(module));
                  return one;
              }
          })
    {}

    Module* Now()    // null while there is none
    {
        Module* const module = _current();
        const bool gone = !_subscriptions.empty() && _subscriptions.front().Over();    // another may stand in the same place
        if (module != _module || gone) {
            _subscriptions.clear();
            _module = module;
            if (module)
                _subscriptions = _join(*module);
        }
        return module;
    }
    void Leave()
    {
        _subscriptions.clear();
        _module = nullptr;
    }

private:
    std::function<Module*()> _current;
    std::function<Subscriptions(Module&)> _join;
    Module* _module = nullptr;
    Subscriptions _subscriptions;
};

}
