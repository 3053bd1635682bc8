/*
 * Reads and writes an item on the ground behind the base layer. A flag byte tells which parts
 * follow: a writer gets it from ComputeFlag, a reader goes by the one received. The parts have no
 * marks of their own, so both sides must keep to the same order.
 */
#include "Protocol/Game/World/ItemObjInitData.h"

#include "Base/Errors.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::AddIf;
using ArchiveExtensions::Has;
using ArchiveExtensions::NoId;

namespace {

// Up to 20 units are read as counted; a larger count, such as 25, reads 19.
std::string ReadHairName(ArchiveReader& r)
{
    constexpr uint8_t FieldUnits = 20;
    const uint8_t count = r.U8();
    return r.Utf16(count <= FieldUnits ? count : FieldUnits - 1);
}

}

uint8_t ItemObjInitData::ComputeFlag() const
{
    uint8_t flag = 0;
    AddIf(flag, ITEM_IS_MONEY, IsMoney);
    AddIf(flag, ITEM_IS_HAVE_PLAYER, OwnerGlobalId != NoId);
    AddIf(flag, ITEM_IS_HAVE_SUBEFFECT, SubEffectFlag != 0);
    AddIf(flag, ITEM_IS_COUNT_NOT_ONE, Count != 1);
    AddIf(flag, ITEM_IS_HAIR, HairGlobalId != NoId);
    AddIf(flag, ITEM_IS_HAVE_GHOST, GhostNpcId != NoId);
    AddIf(flag, ITEM_IS_HAVE_MATCHING_LEVEL, MatchingLevel != 0);
    AddIf(flag, ITEM_IS_HAVE_LIVEFIRST, LiveFirst);
    return flag;
}

void ItemObjInitData::Fields(ArchiveFields& f)
{
    // Hair items can be read but not written. The check stands before the first field, so that a
    // refusal leaves no half-written record.
    if (!f.Reading() && HairGlobalId != NoId)
        throw Base::NotSupported("hair item: original writer omits the GlobalID the client reads (stream breaks)");
    ChaInitData::Fields(f);
    f.Stamp(0, ItemVersion);
    const uint8_t flag = f.Stamp(ComputeFlag(), FlagRead);
    f.Bit(flag, ITEM_IS_MONEY, IsMoney);
    // Goes by IsMoney and not by the amount, so Money without IsMoney is not sent.
    f.Optional(Has(flag, ITEM_IS_MONEY), Money, 0);
    f.Optional(Has(flag, ITEM_IS_HAVE_PLAYER), OwnerGlobalId, NoId);
    // Shares the owner's bit, so a time without an owner is not sent.
    f.Optional(Has(flag, ITEM_IS_HAVE_PLAYER), LeftTime, 0);
    f.Optional(Has(flag, ITEM_IS_HAVE_SUBEFFECT), SubEffectFlag, 0);
    f.Optional(Has(flag, ITEM_IS_COUNT_NOT_ONE), Count, 1);
    f.Optional(Has(flag, ITEM_IS_HAIR), HairGlobalId, NoId);
    // The name is handled for a reader only, since a writer with hair was refused above.
    if (f.Reading())
        HairName = Has(flag, ITEM_IS_HAIR) ? ReadHairName(f.Reader()) : std::string();
    if (Has(flag, ITEM_IS_HAVE_GHOST))
        f(GhostNpcId);
    if (Has(flag, ITEM_IS_HAVE_MATCHING_LEVEL))
        f.As<uint8_t>(MatchingLevel);
    if (Has(flag, ITEM_IS_HAVE_LIVEFIRST))
        f.Bool8(LiveFirst);
    else if (f.Reading())
        LiveFirst = false;
}

}
