#pragma once

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace Zelk::Base {

/// Values by number, in no order. For what every frame asks of hundreds of units: a search waits for memory once, not three
/// times as in std::unordered_map. Whoever comes or goes moves others, so keep no references.
template <typename Value>
class NumberMap {
public:
    using Entry = std::pair<uint32_t, Value>;

    size_t Count() const { return _entries.size(); }
    bool Empty() const { return _entries.empty(); }
    bool Has(uint32_t number) const { return Find(number) != nullptr; }

    Value* Find(uint32_t number)    // null when absent
    {
        const size_t place = PlaceOf(number);
        return place < _places.size() && _places[place] ? &_entries[_places[place] - 1].second : nullptr;
    }
    const Value* Find(uint32_t number) const { return const_cast<NumberMap*>(this)->Find(number); }

    Value& operator[](uint32_t number)
    {
        if (Value* const value = Find(number))
            return *value;
        _entries.emplace_back(number, Value());
        if (_entries.size() * 2 > _places.size())
            PlaceAll();
        else
            _places[PlaceOf(number)] = uint32_t(_entries.size());
        return _entries.back().second;
    }

    bool Remove(uint32_t number)
    {
        return RemoveIf([number](const Entry& entry) { return entry.first == number; }) > 0;
    }
    template <typename Condition>
    size_t RemoveIf(Condition condition)
    {
        const size_t removed = std::erase_if(_entries, condition);
        if (removed > 0)
            PlaceAll();
        return removed;
    }
    void Clear()
    {
        _entries.clear();
        _places.clear();
    }

    auto begin() { return _entries.begin(); }
    auto end() { return _entries.end(); }
    auto begin() const { return _entries.begin(); }
    auto end() const { return _entries.end(); }

private:
    /// Where it is, or where it would be.
    size_t PlaceOf(uint32_t number) const
    {
        constexpr uint32_t scatter = 0x9E3779B1;
        size_t place = uint64_t(number * scatter) * _places.size() >> 32;
        while (place < _places.size() && _places[place] && _entries[_places[place] - 1].first != number)
            place = (place + 1) & (_places.size() - 1);
        return place;
    }
    void PlaceAll()
    {
        size_t size = 16;
        while (size < _entries.size() * 4)
            size *= 2;
        _places.assign(size, 0);
        for (size_t i = 0; i < _entries.size(); i++)
            _places[PlaceOf(_entries[i].first)] = uint32_t(i + 1);
    }

    std::vector<Entry> _entries;
    std::vector<uint32_t> _places;    // of the entries, from 1; 0: free. A power of two, at most half of them taken
};

}
