/*
 * Writes move modes and cells as text for people to read. The text of a cell includes that of its
 * pass mask.
 */
#include "GameData/Maps/MapCell.h"

#include "Base/Format.h"
#include "Base/Text.h"

namespace Zelk::GameData::Maps {

std::string ToString(MoveMode mode)
{
    if (mode == MoveMode::None)
        return "None";
    if (mode == MoveMode::All)
        return "All";
    std::vector<std::string> names;
    for (const auto& [one, name] :
         {std::pair(MoveMode::Walk, "Walk"), {MoveMode::Ride, "Ride"}, {MoveMode::Wheels, "Wheels"}, {MoveMode::Sail, "Sail"}})
        if ((mode & one) != MoveMode::None)
            names.push_back(name);
    return Base::Join(names, ", ");
}

std::string MapCell::ToString() const
{
    // The namespace is needed: inside this method the plain name would find the member, which
    // takes no mode.
    return Base::Format("0x{0:X8} (flag=0x{1:X4} ex=0x{2:X2} pass={3} ground={4})", Value, Flag(), FlagEx(),
                        Maps::ToString(PassMask()), GroundType());
}

}
