/*
 * Keeps entries in a linked list in order of arrival, and beside it a hash table from each key to
 * its place in the list. Lookups go through the table, walks through the list. List iterators
 * survive the coming and going of other entries, which is what lets the table store them. Both
 * must change together: Append adds to the two, Remove and Clear take from the two.
 */
#pragma once

#include "Base/Errors.h"

#include <cstddef>
#include <functional>
#include <list>
#include <type_traits>
#include <unordered_map>
#include <utility>

namespace Zelk::Base {

/// Text keys are found by string_view without a copy.
struct KeyHash {
    using is_transparent = void;
    // Used with std::equal_to<>, this lets the table search by another type than Key. Equal keys
    // must then hash alike whatever their type, so a std::string, a string_view and a literal are
    // all hashed as string_view.
    template <typename K>
    size_t operator()(const K& key) const
    {
        if constexpr (std::is_convertible_v<const K&, std::string_view>)
            return std::hash<std::string_view>()(key);
        else
            return std::hash<K>()(key);
    }
};

/// A map that is walked in the order in which its keys came. Changing a value keeps the place. References to entries
/// last until their entry is removed.
template <typename Key, typename Value>
class OrderedMap {
public:
    using Entry = std::pair<const Key, Value>;
    using Iterator = typename std::list<Entry>::iterator;
    using ConstIterator = typename std::list<Entry>::const_iterator;

    OrderedMap() = default;
    // Of repeated keys the last value wins at the place of the first: a=1, b=2, a=3 is walked as
    // a=3, b=2.
    OrderedMap(std::initializer_list<Entry> entries)
    {
        for (const Entry& entry : entries)
            Set(entry.first, entry.second);
    }
    // Built anew, because copied iterators would still point into the other map's list. A move can
    // be the default one: the list hands over its nodes, and iterators to them stay valid.
    OrderedMap(const OrderedMap& other)
    {
        for (const Entry& entry : other)
            Set(entry.first, entry.second);
    }
    OrderedMap(OrderedMap&&) noexcept = default;
    // Takes its argument by value, so the copy or move is done before anything here changes, and
    // assigning a map to itself does no harm. The old contents end with the parameter.
    OrderedMap& operator=(OrderedMap other) noexcept
    {
        std::swap(_entries, other._entries);
        std::swap(_places, other._places);
        return *this;
    }

    size_t Count() const { return _entries.size(); }
    bool Empty() const { return _entries.empty(); }

    template <typename K>
    bool Has(const K& key) const { return _places.find(key) != _places.end(); }

    template <typename K>
    Value* Find(const K& key)    // null when absent
    {
        const auto place = _places.find(key);
        // The first second is the iterator into the list, the next one the value of that entry.
        return place == _places.end() ? nullptr : &place->second->second;
    }
    template <typename K>
    const Value* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }

    template <typename K>
    const Value& At(const K& key) const    // throws MissingKey
    {
        if (const Value* value = Find(key))
            return *value;
        throw MissingKey("missing key");
    }

    Value& operator[](const Key& key)
    {
        if (Value* value = Find(key))
            return *value;
        // A missing key is added at the end with a default value, so use Find or At to look
        // without adding.
        return Append(key, Value());
    }

    void Set(const Key& key, Value value)
    {
        if (Value* old = Find(key))
            *old = std::move(value);
        else
            Append(key, std::move(value));
    }
    bool Add(const Key& key, Value value)    // false when the key is there already
    {
        if (Has(key))
            return false;
        Append(key, std::move(value));
        return true;
    }

    template <typename K>
    bool Remove(const K& key)
    {
        const auto place = _places.find(key);
        if (place == _places.end())
            return false;
        // The list entry goes first, since its iterator is kept in the table entry erased next.
        // The key is not read after the search, so it may be a reference to the entry's own.
        _entries.erase(place->second);
        _places.erase(place);
        return true;
    }
    void Clear()
    {
        _places.clear();
        _entries.clear();
    }

    Iterator begin() { return _entries.begin(); }
    Iterator end() { return _entries.end(); }
    ConstIterator begin() const { return _entries.begin(); }
    ConstIterator end() const { return _entries.end(); }

private:
    // The key must be absent, as the callers check. Otherwise the list would get a second entry
    // while emplace left the table pointing to the first.
    Value& Append(const Key& key, Value value)
    {
        _entries.emplace_back(key, std::move(value));
        const Iterator last = std::prev(_entries.end());
        _places.emplace(key, last);
        return last->second;
    }

    std::list<Entry> _entries;
    std::unordered_map<Key, Iterator, KeyHash, std::equal_to<>> _places;
};

}
