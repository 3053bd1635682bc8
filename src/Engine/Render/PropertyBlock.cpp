/*
 * Numbers each property name once for the whole program and keeps a block's values and textures in
 * lists sorted by that number, for binary search. The numbers of all values lie in one array,
 * where an entry marks its run by start and length. Setting what is already there leaves the
 * version alone, so those who compare versions can skip work. The table of names has a lock;
 * blocks have none.
 */
#include "Engine/Render/PropertyBlock.h"

#include "Base/OrderedMap.h"
#include "Engine/Render/Texture.h"

#include <deque>
#include <mutex>
#include <unordered_map>

namespace Zelk::Engine {

namespace {
struct Names {
    std::mutex Lock;    // materials are also made while assets load in the background
    // A deque, because growing at its end does not move the strings: the keys in Numbers are views
    // of them, and Name returns references to them.
    std::deque<std::string> All;
    std::unordered_map<std::string_view, uint32_t> Numbers;
};
Names& Known()
{
    // Never freed, so properties held in statics still have their names while the program exits.
    static auto* const names = new Names();
    return *names;
}

// The first entry not below the name, so also the place to insert it. It may be the end or another
// name: callers must check.
template <typename List>
auto PlaceOf(List& list, Property name)
{
    return std::lower_bound(list.begin(), list.end(), name,
                            [](const auto& entry, Property wanted) { return entry.Name < wanted; });
}
template <typename List>
auto* Find(List& list, Property name)
{
    const auto place = PlaceOf(list, name);
    return place != list.end() && place->Name == name ? &*place : nullptr;
}
}

Property::Property(std::string_view name)
{
    Names& names = Known();
    const std::lock_guard held(names.Lock);
    const auto known = names.Numbers.find(name);
    if (known != names.Numbers.end()) {
        _id = known->second;
        return;
    }
    _id = uint32_t(names.All.size());
    // The key views the stored copy, not the argument, whose text may be gone after the call. The
    // number is the index in All.
    names.Numbers.emplace(names.All.emplace_back(name), _id);
}

const std::string& Property::Name() const
{
    Names& names = Known();
    // Another thread may be adding names. The reference outlives the lock, since names are never
    // removed.
    const std::lock_guard held(names.Lock);
    return names.All[_id];
}

void PropertyBlock::Put(Property name, const Vec4* values, uint32_t count)
{
    const auto place = PlaceOf(_values, name);
    uint32_t first;
    if (place != _values.end() && place->Name == name && place->Count == count) {
        first = place->First;
        if (std::equal(values, values + count, _numbers.begin() + first))
            return;
    } else {
        // A new name or another count gets a fresh run at the end; a vector set again as a matrix
        // has its entry pointed there.
        first = uint32_t(_numbers.size());
        _numbers.resize(first + count);
        if (place != _values.end() && place->Name == name)
            *place = {name, first, count};
        else
            _values.insert(place, {name, first, count});
    }
    std::copy_n(values, count, _numbers.begin() + first);
    _version++;
}

void PropertyBlock::SetVector(Property name, const Vec4& value) { Put(name, &value, 1); }
void PropertyBlock::SetMatrix(Property name, const Matrix4& value) { Put(name, value.Columns, 4); }

// A null texture is stored as an empty slot: Has finds it, while Textures and EachTexture pass it
// over.
void PropertyBlock::SetTexture(Property name, std::shared_ptr<Engine::Texture> texture)
{
    const auto place = PlaceOf(_textures, name);
    if (place == _textures.end() || place->Name != name)
        _textures.insert(place, {name, std::move(texture)});
    else if (place->Texture != texture)
        place->Texture = std::move(texture);
    else
        return;
    _version++;
}

Property PropertyBlock::ScaleOffsetOf(Property texture) { return texture.Name() + "_ST"; }

void PropertyBlock::SetScaleOffset(Property texture, Vec2 scale, Vec2 offset)
{
    SetVector(ScaleOffsetOf(texture), {scale.X, scale.Y, offset.X, offset.Y});
}

// Points into _numbers, so it holds only until the block is next changed.
const Vec4* PropertyBlock::FindValue(Property name) const
{
    const Value* value = Find(_values, name);
    return value ? &_numbers[value->First] : nullptr;
}

const std::shared_ptr<Engine::Texture>* PropertyBlock::FindTexture(Property name) const
{
    const Image* image = Find(_textures, name);
    return image ? &image->Texture : nullptr;
}

Vec4 PropertyBlock::Vector(Property name) const
{
    const Vec4* value = FindValue(name);
    return value ? *value : Vec4();
}

Color PropertyBlock::Color(Property name) const
{
    const Vec4 v = Vector(name);
    return {v.X, v.Y, v.Z, v.W};
}

Matrix4 PropertyBlock::Matrix(Property name) const
{
    const Value* value = Find(_values, name);
    // A single vector under this name reads as zeros, not as a first column.
    if (!value || value->Count != 4)
        return {{}, {}, {}, {}};
    const Vec4* columns = &_numbers[value->First];
    return {columns[0], columns[1], columns[2], columns[3]};
}

std::shared_ptr<Engine::Texture> PropertyBlock::Texture(Property name) const
{
    const auto* texture = FindTexture(name);
    return texture ? *texture : nullptr;
}

std::vector<std::shared_ptr<Engine::Texture>> PropertyBlock::Textures() const
{
    std::vector<std::shared_ptr<Engine::Texture>> all;
    for (const Image& image : _textures)
        if (image.Texture)
            all.push_back(image.Texture);
    return all;
}

bool PropertyBlock::Has(Property name) const { return Find(_values, name) || Find(_textures, name); }

void PropertyBlock::Remove(Property name)
{
    if (const auto place = PlaceOf(_values, name); place != _values.end() && place->Name == name) {
        // Copied, as the erase below overwrites or ends the entry.
        const Value gone = *place;
        _values.erase(place);
        _numbers.erase(_numbers.begin() + gone.First, _numbers.begin() + gone.First + gone.Count);
        // Runs behind the gap move down: with runs at 0, 1 and 5 of lengths 1, 4 and 1, removing
        // the middle one takes the last from 5 to 1.
        for (Value& value : _values)
            if (value.First > gone.First)
                value.First -= gone.Count;
        _version++;
    }
    if (std::erase_if(_textures, [&](const Image& image) { return image.Name == name; }))
        _version++;
}

void PropertyBlock::Clear()
{
    _values.clear();
    _numbers.clear();
    _textures.clear();
    // Counts on instead of starting again at 0, so a cache filled before notices the change.
    _version++;
}

}
