#pragma once

#include "Base/EnumName.h"
#include "Base/OrderedMap.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Fields.h"
#include "Engine/Core/Math.h"

#include <concepts>
#include <memory>
#include <optional>
#include <string>
#include <vector>

/// Text assets, as ReadFields.h reads them and people would write them: for tools. A type without Fields gets a FieldText
/// of its own.
namespace Zelk::Engine {

std::string FieldText(bool value);
std::string FieldText(float value);
std::string FieldText(double value);
std::string FieldText(std::string_view value);    // in quotes where it needs them
std::string FieldText(const Vec2& value);
std::string FieldText(const Vec3& value);
std::string FieldText(const Vec4& value);
std::string FieldText(const Quat& value);
std::string FieldText(const Color& value);
std::string FieldText(const Rect& value);
std::string FieldText(const Bounds& value);

/// "{ a 1, b 2 }", on several lines when it is long. Lists have square brackets.
std::string Bracketed(char bracket, const std::vector<std::string>& entries);

inline std::string FieldText(const std::string& value) { return FieldText(std::string_view(value)); }
template <std::integral T>
std::string FieldText(T value)
{
    return std::to_string(value);
}
template <typename T>
requires std::is_enum_v<T> std::string FieldText(T value)
{
    return Base::EnumName(value);
}

template <HasFields T>
std::string FieldText(const T& record);
template <typename T>
std::string FieldText(const std::optional<T>& value);
template <typename T>
std::string FieldText(const std::vector<T>& list);
template <typename K, typename V>
std::string FieldText(const Base::OrderedMap<K, V>& map);

std::string PathText(const void* asset);    // throws InvalidState when it was not loaded from a file
template <typename T>
std::string FieldText(const std::shared_ptr<T>& asset)
{
    return asset ? PathText(asset.get()) : "null";
}

/// "name value" for each field that differs from its default.
template <HasFields T>
std::vector<std::string> FieldTexts(const T& record)
{
    const T defaults{};
    std::vector<std::string> texts;
    T::Fields([&](const char* name, auto member) {
        std::string text = FieldText(record.*member);
        if (text != FieldText(defaults.*member))
            texts.push_back(FieldText(std::string_view(name)) + " " + text);
    });
    return texts;
}

template <HasFields T>
std::string FieldText(const T& record)
{
    return Bracketed('{', FieldTexts(record));
}

template <typename T>
std::string FieldText(const std::optional<T>& value)
{
    return value ? FieldText(*value) : "null";
}

template <typename T>
std::string FieldText(const std::vector<T>& list)
{
    std::vector<std::string> texts;
    for (const T& each : list)
        texts.push_back(FieldText(each));
    return Bracketed('[', texts);
}

template <typename K, typename V>
std::string FieldText(const Base::OrderedMap<K, V>& map)
{
    std::vector<std::string> texts;
    for (const auto& [key, value] : map)
        texts.push_back(FieldText(key) + " " + FieldText(value));
    return Bracketed('{', texts);
}

/// A whole file.
template <HasFields T>
std::string WriteText(const T& record)
{
    std::string text;
    for (const std::string& field : FieldTexts(record))
        text += field + "\n";
    return text;
}

}
