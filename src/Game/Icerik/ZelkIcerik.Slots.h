/*
 * Gives the untyped slots a typed face: the templates pass the type of T to Detail and cast the
 * asset back, and while Get, Load and Warm start a load on the first request, Ready and Uzak only
 * look.
 */
#pragma once

#include "Game/Icerik/ZelkIcerik.h"

namespace Zelk::Icerik::ZelkIcerik {

namespace Detail {
std::shared_ptr<Slot> Ensure(const ZelkIcerikRef& reference, const std::type_info& type);
bool Uzak(const ZelkIcerikRef& reference, const std::type_info& type);
bool Ready(const ZelkIcerikRef& reference, const std::type_info& type);

/* The static cast checks nothing, so the exact type is compared first; even a base class of the
   held type gives nullptr. */
template <typename T>
std::shared_ptr<T> As(const Asset& asset)
{
    return asset.Type && *asset.Type == typeid(T) ? std::static_pointer_cast<T>(asset.Held) : nullptr;
}
}

template <typename T>
std::shared_ptr<Slot> Ensure(const ZelkIcerikRef& reference)
{
    return Detail::Ensure(reference, typeid(T));
}

template <typename T>
std::shared_ptr<T> Get(const ZelkIcerikRef& reference)
{
    return IsSet(reference) ? Detail::As<T>(Ensure<T>(reference)->asset) : nullptr;
}

template <typename T>
void Load(const ZelkIcerikRef& reference, std::function<void(std::shared_ptr<T>)> done)
{
    const std::shared_ptr<Slot> slot = IsSet(reference) ? Ensure<T>(reference) : nullptr;
    if (!done)
        return;
    /* Only an unfinished slot queues the callback. Otherwise it runs before Load returns, with
       nullptr if the reference isn't set. */
    if (slot && !slot->done)
        slot->waiters.push_back([done = std::move(done)](const Asset& asset) { done(Detail::As<T>(asset)); });
    else
        done(slot ? Detail::As<T>(slot->asset) : nullptr);
}

template <typename T>
bool Ready(const ZelkIcerikRef& reference)
{
    return Detail::Ready(reference, typeid(T));
}

template <typename T>
void Warm(const ZelkIcerikRef& reference)
{
    if (IsSet(reference))
        Ensure<T>(reference);
}

template <typename T>
bool Uzak(const ZelkIcerikRef& reference)
{
    return Detail::Uzak(reference, typeid(T));
}

}
