/*
 * Turns the text of a switch into a scene number and a ground point, or throws ArgumentError when
 * a part is missing or not a number.
 */
#include "SelfTests/Graphics/Place.h"

#include "Base/Errors.h"
#include "Base/Numbers.h"
#include "Base/Text.h"

namespace Zelk::SelfTests {

Base::Vec2 Place::ParseXZ(std::string_view text)
{
    const std::vector<std::string_view> parts = Base::SplitAny(text, ", ");
    // The count is checked before the second part is read; a third part also ends in the error.
    const auto x = Base::ParseFloat(parts[0]), z = parts.size() == 2 ? Base::ParseFloat(parts[1]) : std::nullopt;
    if (!x || !z)
        throw Base::ArgumentError(Base::Format("'{0}': x,z bekleniyordu", text));
    return {*x, *z};
}

Place Place::Parse(std::string_view text)
{
    // In "31:174,119" the first separator is at 2, so the scene is 31 and "174,119" goes on to
    // ParseXZ.
    const size_t end = text.find_first_of(": ");
    const auto scene = end == text.npos ? std::nullopt : Base::ParseInt(text.substr(0, end));
    if (!scene)
        throw Base::ArgumentError(Base::Format("'{0}': sahne:x,z bekleniyordu", text));
    return {*scene, ParseXZ(text.substr(end + 1))};
}

}
