/*
 * Picks soul kinds fit for display and makes single souls of a chosen grade for the steps built on
 * this class.
 */
#include "SelfTests/Items/SoulStep.h"

#include "Base/Text.h"

namespace Zelk::SelfTests {

using Items::ZelkItemDb;
using Items::ZelkItemDef;

std::vector<const ZelkItemDef*> SoulStep::Kinds()
{
    constexpr size_t longestName = 30;
    std::vector<const ZelkItemDef*> kinds = ZelkItemDb::All();
    // One failed test removes a kind; a name of 29 UTF-16 units stays, one of 30 goes.
    std::erase_if(kinds, [](const ZelkItemDef* kind) {
        return !Souls::IsSoul(kind->Id) || !ZelkItemDb::Icon(kind->Id, true) || Base::Utf16Length(kind->Name) >= longestName
               || Base::Contains(kind->Name, "&");
    });
    return kinds;
}

Items::ItemPtr SoulStep::Soul(int32_t excelId, Items::ZelkCell cell, uint32_t erid, Grade grade) const
{
    const ItemPtr soul = Put(excelId, cell, erid);
    soul->Raw->MatchingLevel = uint8_t(grade);
    return soul;
}

}
