#pragma once

#include <cstddef>
#include <cstdint>

namespace Zelk::GameData::Items {

/// The ids of one group of items, first and last.
struct ItemRange {
    int32_t First, Last;
    constexpr bool Has(int64_t id) const { return id >= First && id <= Last; }
};

template <size_t N>
constexpr bool IsOneOf(const ItemRange (&ranges)[N], int64_t id)
{
    for (const ItemRange& range : ranges)
        if (range.Has(id))
            return true;
    return false;
}

/// Groups that cut across an item's table or are only a part of it; the tables themselves are in ItemIds.h. Whoever needs a new
/// group names it here, so that an id's meaning stands nowhere else.
namespace ItemRanges {

inline constexpr ItemRange Stuff{420000, 429999}, RefineStone{423128, 423200}, ImpartReel{423201, 423299},
    CompoundStone{424701, 424864}, ComposeStuff{424865, 425499};
inline constexpr ItemRange GrantedExperience{448800, 448829}, Experience{448830, 448859}, SoulPearl{449000, 449999};
inline constexpr ItemRange Ride{450000, 459999}, Gold{460000, 469999}, Money{470000, 479999}, Relive{480000, 489999};
inline constexpr ItemRange Pet{490000, 499999}, AdvancedPet{490000, 492999}, JuniorPet{495000, 497999};
inline constexpr ItemRange Card{582000, 585999};
inline constexpr ItemRange CorpsFlag{610211, 610213}, LeaderCall{617000, 617099}, BackCityTicket{618000, 618999},
    TransferStone{619000, 619998};
inline constexpr ItemRange FashionHead{620000, 629999}, FashionBody{630000, 639999}, FollowPet{649000, 649999};
inline constexpr ItemRange Switchable{660100, 660199}, Medal{660400, 660499};
inline constexpr ItemRange GreatWings{713000, 719999}, WarFlag{720000, 729999}, StarSoul{800000, 819999};

/// Weapons, armour and jewellery: what can be identified and taken apart.
inline constexpr ItemRange WornGear[] = {{40000, 129999}, {140000, 409999}, {670000, 699998}};
/// Whose seals can be undone.
inline constexpr ItemRange Sealed[] = {{70000, 79999}, {150000, 209999}, {280000, 339999}, {670000, 699999}};

inline constexpr ItemRange Prescriptions[] = {{425028, 425051}, {425070, 425093}, {425116, 425135}};

}

}
