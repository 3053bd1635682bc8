/*
 * Keeps the subscriber lists of events and ends subscriptions. A raise walks a shared snapshot, so
 * changes go to a copy while one is held. End takes a slot off the list, and Die also marks it
 * dead for a raise that still holds it.
 */
#include "Base/Event.h"

#include <algorithm>

namespace Zelk::Base {

// The use count exceeds one only while a snapshot is held, so the list is copied just then.
EventSlots::List& EventSlots::Writable()
{
    if (!_list)
        _list = std::make_shared<List>();
    else if (_list.use_count() > 1)    // a raise is walking it
        _list = std::make_shared<List>(*_list);
    return *_list;
}

void EventSlots::Add(std::shared_ptr<Slot> slot) { Writable().push_back(std::move(slot)); }

void EventSlots::Remove(const Slot* slot)
{
    std::erase_if(Writable(), [slot](const std::shared_ptr<Slot>& each) { return each.get() == slot; });
}

Subscription::Subscription(std::weak_ptr<EventSlots> event, std::weak_ptr<EventSlots::Slot> slot)
    : _event(std::move(event)), _slot(std::move(slot))
{}

Subscription& Subscription::operator=(Subscription&& other) noexcept
{
    if (this != &other) {
        // The old subscription must end before its pointers are overwritten, or its slot would
        // stay on the event's list.
        Die();
        _event = std::move(other._event);
        _slot = std::move(other._slot);
    }
    return *this;
}

void Subscription::End()
{
    const std::shared_ptr<EventSlots> event = std::exchange(_event, {}).lock();
    const std::shared_ptr<EventSlots::Slot> slot = _slot.lock();    // kept: the owner may still die during the raise
    if (event && slot)
        event->Remove(slot.get());
}

void Subscription::Die()
{
    // Cleared before End, since a snapshot keeps the slot alive after its removal and Walk looks
    // at this flag.
    if (const std::shared_ptr<EventSlots::Slot> slot = _slot.lock())
        slot->Live = false;
    End();
}

bool Subscription::Is(const EventSlots* event, std::string_view name) const
{
    const std::shared_ptr<EventSlots::Slot> slot = _slot.lock();
    return slot && slot->Name == name && _event.lock().get() == event;
}

void Subscriber::Keep(Subscription subscription)
{
    std::erase_if(_kept, [](const Subscription& each) { return each.Over(); });
    _kept.push_back(std::move(subscription));
}

void Subscriber::Leave(const EventSlots* event, std::string_view name)
{
    // Ends one match per call. End empties the event pointer, so an ended entry no longer matches
    // and a second call finds the next one.
    for (Subscription& each : _kept)
        if (each.Is(event, name)) {
            each.End();
            return;
        }
}

}
