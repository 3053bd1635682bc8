#pragma once

#include "Base/EnumName.h"
#include "Base/Numbers.h"
#include "Base/OrderedMap.h"
#include "Base/TypeName.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/FieldReader.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Node.h"

#include <concepts>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// How each type of field is read from a text asset. A type without Fields gets a ReadField of its own, in its namespace.
namespace Zelk::Engine {

void ReadField(FieldReader& in, bool& value);
void ReadField(FieldReader& in, float& value);
void ReadField(FieldReader& in, double& value);
void ReadField(FieldReader& in, std::string& value);
void ReadField(FieldReader& in, Vec2& value);    // one number stands for both
void ReadField(FieldReader& in, Vec3& value);    // one number stands for all three
void ReadField(FieldReader& in, Vec4& value);
void ReadField(FieldReader& in, Quat& value);    // its three Euler angles
void ReadField(FieldReader& in, Color& value);
void ReadField(FieldReader& in, Rect& value);
void ReadField(FieldReader& in, Bounds& value);    // its centre, then its size

template <std::integral T>
void ReadName(FieldReader& in, std::string_view name, T& value)
{
    const auto number = Base::ParseLong(name);
    if (!number || !std::in_range<T>(*number))
        in.Fail(Base::Format("'{0}' is no number that fits here", name));
    value = T(*number);
}

template <typename T>
requires std::is_enum_v<T> void ReadName(FieldReader& in, std::string_view name, T& value)    // one without a name: its number
{
    const std::optional<T> known = Base::EnumValue<T>(name);
    if (!known)
        in.Fail(Base::Format("'{0}' is none of {1}", name, Base::EnumNames<T>()));
    value = *known;
}

template <std::integral T>
void ReadField(FieldReader& in, T& value)
{
    using Limits = std::numeric_limits<T>;
    value = T(in.Integer(Limits::min(), sizeof(T) == 8 ? INT64_MAX : int64_t(Limits::max())));
}

template <typename T>
requires std::is_enum_v<T> void ReadField(FieldReader& in, T& value)
{
    ReadName(in, in.Text(), value);
}

template <HasFields T>
void ReadField(FieldReader& in, T& record);
template <typename T>
void ReadField(FieldReader& in, std::optional<T>& value);
template <typename T>
void ReadField(FieldReader& in, std::vector<T>& list);
template <typename K, typename V>
void ReadField(FieldReader& in, Base::OrderedMap<K, V>& map);
template <typename T>
void ReadField(FieldReader& in, std::shared_ptr<T>& asset);
template <typename T>
void ReadField(FieldReader& in, Ref<T>& object);

/// The entry `name` of a record; skips it when the type has no such field, or when it is null.
template <HasFields T>
void ReadEntry(FieldReader& in, T& record, std::string_view name)
{
    bool found = false;
    T::Fields([&](const char* field, auto member) {
        if (found || name != field)
            return;
        found = true;
        if (!in.TakeNull())
            ReadField(in, record.*member);
    });
    if (!found)
        in.Skip();
}

template <HasFields T>
void ReadField(FieldReader& in, T& record)
{
    in.EachEntry([&](std::string_view name) { ReadEntry(in, record, name); });
}

template <typename T>
void ReadField(FieldReader& in, std::optional<T>& value)
{
    if (in.TakeNull())
        value.reset();
    else
        ReadField(in, value.emplace());
}

template <typename T>
void ReadField(FieldReader& in, std::vector<T>& list)
{
    list.clear();
    in.EachItem([&] { ReadField(in, list.emplace_back()); });
}

template <typename K, typename V>
void ReadField(FieldReader& in, Base::OrderedMap<K, V>& map)    // { name value, name value }
{
    map.Clear();
    in.EachEntry([&](std::string_view name) {
        K key{};
        if constexpr (std::is_same_v<K, std::string>)
            key = name;
        else
            ReadName(in, name, key);
        ReadField(in, map[key]);
    });
}

/// Another asset, by its path; null when there is none.
template <typename T>
void ReadField(FieldReader& in, std::shared_ptr<T>& asset)
{
    if (in.TakeNull()) {
        asset = nullptr;
        return;
    }
    const std::string_view path = in.Text();
    asset = Assets::Load<std::remove_const_t<T>>(path);
    if (!asset)
        in.Warn(Base::Format("there is no {0} at '{1}'", Base::TypeName<T>(), path));
}

/// A node of the same tree, or a component on it, by the path from the component's own node.
template <typename T>
void ReadField(FieldReader& in, Ref<T>& object)
{
    Node& node = in.NodeAt(in.Text());
    if constexpr (std::is_same_v<T, Node>)
        object = &node;
    else if (object = node.Find<T>(); !object)
        in.Fail(Base::Format("{0} has no {1}", node.Name, Base::TypeName<T>()));
}

/// A text that is one value: a record, with or without brackets, or a list. JSON too.
template <typename T>
T ReadText(std::string_view text, std::string_view file)
{
    T value{};
    FieldReader in(text, file);
    ReadField(in, value);
    in.Finish();
    return value;
}

}
