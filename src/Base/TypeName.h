#pragma once

#include <string>
#include <string_view>
#include <typeinfo>

namespace Zelk::Base {

/// Names for log lines: "ZelkGuild" for Zelk::Social::ZelkGuild. Kept for the life of the program.
std::string_view TypeName(const std::type_info& type);
std::string_view FullTypeName(const std::type_info& type);    // "Zelk.Social.ZelkGuild"

template <typename T>
std::string_view TypeName() { return TypeName(typeid(T)); }

template <typename T>
std::string_view TypeNameOf(const T& object) { return TypeName(typeid(object)); }    // the most derived type

}
