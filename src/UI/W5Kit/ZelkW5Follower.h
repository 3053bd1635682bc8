#pragma once

#include "Base/Event.h"
#include "Game/Modules/ZelkModule.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// Subscribes to a module of the game as soon as there is one, and again when a new game brings another.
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
        : _current(std::move(current)),
          _join([join](Module& module) {
              if constexpr (std::is_same_v<decltype(join(module)), Subscriptions>)
                  return join(module);
              else {
                  Subscriptions one;
                  one.push_back(join(module));
                  return one;
              }
          }),
          _isCounted(std::is_base_of_v<Systems::ZelkModule, Module>)
    {}

    Module* Now()    // null while there is none
    {
        Module* const module = _current();
        const uint32_t ended = Systems::ZelkModule::Ended;
        if (module != _module || ((!_isCounted || std::exchange(_ended, ended) != ended) && IsGone())) {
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
    /// Another may stand in the same place.
    bool IsGone() const { return !_subscriptions.empty() && _subscriptions.front().Over(); }

    std::function<Module*()> _current;
    std::function<Subscriptions(Module&)> _join;
    bool _isCounted;    // among the ended modules: a hundred followers ask in every frame
    uint32_t _ended = 0;
    Module* _module = nullptr;
    Subscriptions _subscriptions;
};

}
