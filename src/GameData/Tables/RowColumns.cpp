/*
 * Writes a row as text for ToString and Show.
 */
#include "GameData/Tables/RowColumns.h"

namespace Zelk::GameData::Tables {

std::string ShowRow(std::string_view type, const std::vector<ShownMember>& members)
{
    std::string text(type);
    // Opens the brace before the first member, then becomes the comma between members.
    std::string_view before = " { ";
    for (const auto& [name, value] : members) {
        text += before;
        text += name;
        text += " = " + Base::ToText(value);
        before = ", ";
    }
    return text + " }";
}

}
