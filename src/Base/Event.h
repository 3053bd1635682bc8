#pragma once

#include "Base/Guard.h"

#include <functional>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

namespace Zelk::Base {

/// The part of an event that needs no types: its subscribers in order, replaced and never changed
/// while a raise walks them.
class EventSlots {
public:
    struct Slot {
        virtual ~Slot() = default;
        std::string_view Name;    // "Zelk::Social::ZelkGuild::OnNet"; empty for a plain function
        bool Live = true;         // false once the owner has died
    };
    using List = std::vector<std::shared_ptr<Slot>>;

    void Add(std::shared_ptr<Slot> slot);
    void Remove(const Slot* slot);
    std::shared_ptr<const List> Snapshot() const { return _list; }    // null without subscribers

private:
    List& Writable();

    std::shared_ptr<List> _list;
};

/// Holds a subscription. It ends on request or when this dies. May outlive the event.
class Subscription {
public:
    Subscription() = default;
    Subscription(std::weak_ptr<EventSlots> event, std::weak_ptr<EventSlots::Slot> slot);
    Subscription(Subscription&&) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept;
    ~Subscription() { Die(); }

    void End();                                        // a raise under way still reaches the subscriber
    bool Over() const { return _slot.expired(); }      // no raise can reach it any more
    bool Is(const EventSlots* event, std::string_view name) const;

private:
    void Die();                                        // not even a raise under way

    std::weak_ptr<EventSlots> _event;
    std::weak_ptr<EventSlots::Slot> _slot;
};

/// A class whose methods subscribe to events: its subscriptions end with it.
class Subscriber {
public:
    void Keep(Subscription subscription);
    void Leave(const EventSlots* event, std::string_view name);
    void LeaveAll() { _kept.clear(); }

private:
    std::vector<Subscription> _kept;
};

namespace Detail {
constexpr std::string_view NameIn(std::string_view pretty)    // "... [Method = &Zelk::A::B]"
{
    const size_t at = pretty.rfind('&');
    return at == pretty.npos ? std::string_view() : pretty.substr(at + 1, pretty.size() - at - 2);
}
}

/// "Zelk::Social::ZelkGuild::OnNet"
template <auto Method>
constexpr std::string_view MethodName() { return Detail::NameIn(__PRETTY_FUNCTION__); }

/// Subscribers are called in order. Who subscribes during a raise waits for the next one; who ends a subscription
/// during a raise is still called this once, unless its owner has died.
template <typename... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;    // subscribers belong to one event
    Event& operator=(const Event&) = delete;
    Event(Event&&) noexcept = default;
    Event& operator=(Event&&) noexcept = default;

    [[nodiscard]] Subscription Subscribe(Handler handler) { return Add(std::move(handler), {}); }

    /// `Changed.Subscribe<&ZelkBagWin::OnChanged>(this)`: ends with the owner, and log lines can tell who it is.
    template <auto Method, typename Owner>
    void Subscribe(Owner* owner)
    {
        owner->Keep(Add([owner](Args... args) { (owner->*Method)(args...); }, MethodName<Method>()));
    }
    template <auto Method, typename Owner>
    void Unsubscribe(Owner* owner)
    {
        if (_slots)
            static_cast<Subscriber&>(*owner).Leave(_slots.get(), MethodName<Method>());
    }

    bool HasSubscribers() const { return _slots && _slots->Snapshot() && !_slots->Snapshot()->empty(); }

    /// The first exception ends the round and reaches the caller.
    void Raise(Args... args) const
    {
        Walk([&](const HandlerSlot& slot) { slot.Call(args...); });
    }

    /// Each subscriber has a guard of its own.
    void RaiseGuarded(std::string_view what, Args... args) const
    {
        Walk([&](const HandlerSlot& slot) { Guard::Run(slot.Name.empty() ? what : slot.Name, [&] { slot.Call(args...); }); });
    }

    /// As RaiseGuarded, for callers that report failures in their own manner:
    /// `failed(std::string_view subscriber, std::exception_ptr)`.
    template <typename Failed>
    void RaiseEach(Failed failed, Args... args) const
    {
        Walk([&](const HandlerSlot& slot) {
            try {
                slot.Call(args...);
            } catch (...) {
                failed(slot.Name, std::current_exception());
            }
        });
    }

private:
    struct HandlerSlot : EventSlots::Slot {
        explicit HandlerSlot(Handler&& handler) : Call(std::move(handler)) {}
        Handler Call;
    };

    Subscription Add(Handler handler, std::string_view name)
    {
        auto slot = std::make_shared<HandlerSlot>(std::move(handler));
        slot->Name = name;
        if (!_slots)
            _slots = std::make_shared<EventSlots>();
        _slots->Add(slot);
        return Subscription(_slots, slot);
    }

    template <typename Visit>
    void Walk(Visit visit) const
    {
        const std::shared_ptr<const EventSlots::List> snapshot = _slots ? _slots->Snapshot() : nullptr;
        if (!snapshot)
            return;
        for (const auto& slot : *snapshot)
            if (slot->Live)
                visit(static_cast<const HandlerSlot&>(*slot));
    }

    std::shared_ptr<EventSlots> _slots;
};

}
