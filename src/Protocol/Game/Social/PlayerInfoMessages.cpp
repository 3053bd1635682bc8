/*
 * Builds and reads the messages with which one player looks at another: state, equipment, single
 * items and a search by name. The functions that begin with Add append a request to the caller's
 * chain, the Parse functions give an empty optional when the payload's size is wrong, and the
 * others build the server's answers.
 */
#include "Protocol/Game/Social/PlayerInfoMessages.h"

#include "Base/Text.h"
#include "Protocol/Game/Core/FeatureWire.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;

std::optional<OtherPlayerQuery> OtherPlayerQuery::Parse(const HPackMessage& m)
{
    if (m.Data.size() != Size)
        return std::nullopt;
    ArchiveReader r(m.Data);
    // The braces matter: they fix evaluation from left to right, so the 64-bit number is read
    // before the 32-bit one. Function arguments in parentheses would have no such order.
    return OtherPlayerQuery{m.Para1, m.Para2, m.Para3, r.U64(), r.U32()};
}

std::optional<OtherItemQuery> OtherItemQuery::Parse(const HPackMessage& m)
{
    if (m.Data.size() != Size)
        return std::nullopt;
    ArchiveReader r(m.Data);
    return OtherItemQuery{r.U32(), r.I32(), r.I32(), r.I32()};
}

void OtherPlayerInfo::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(1));
    f(FaceId, FaceType, Level, CridOrGid, Work, GuanZhi, Praise, Cachet, JunZhi);
    f(Str, Con, Dex, Wisdom, Lv, PAtk, PAtkUp, PDef, MAtk, MAtkUp, MDef, XingYun, Hit, Hide, HpMax, MpMax);
    // Attack and resistance alternate on the wire, element by element, so the two arrays cannot be
    // passed one after the other.
    for (size_t i = 0; i < ElemAttack.size(); i++)
        f(ElemAttack[i], ElemResist[i]);
    f(Luck, LuckDefeat, LuckDamage, LuckDamageDefeat, FightAbility, CharacterId);
    // Pointers, so that reading fills the members themselves and not copies.
    for (std::string* name : {&Name, &WifeName, &CorpsName, &KindredName})
        f.ShortText(*name, MaxName);
}

void OtherPlayerEquip::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(6));
    f(GlobalId);
    for (size_t i = 0; i < Slots.size(); i++) {
        // Positions 7 and 8 carry the attributes of slots 4 and 5. In reading, the value at
        // position 7 therefore replaces the one already read for slot 4, and Slots[7].Attr is
        // never filled.
        const size_t attributeOf = i == 7 ? 4 : i == 8 ? 5 : i;    // as the server has it
        f(Slots[i].Id, Slots[attributeOf].Attr);
    }
    f(FashionHead, FashionBody, FashionPet, PetNum, Pet0, Pet1, Pet2);
    f.Bool8(FashionMode);
    f(CharacterId, SoulAnimalId);
}

void OtherPlayerFashion::Fields(ArchiveFields& f)
{
    f.Constant(uint8_t(1));
    f(ExcelIds);
}

HPackMessage PlayerInfoMessages::AddQuery(HPackChainWriter& writer, const OtherPlayerQuery& query)
{
    return writer.Add(FmiCmd::FMI_CTOS_GET_OTHERPLAYER_STATE, query.Panel, query.IdType, query.Data, query.Body());
}

HPackMessage PlayerInfoMessages::AddItemQuery(HPackChainWriter& writer, const OtherItemQuery& query)
{
    return writer.Add(FmiCmd::FMI_CTOS_ER_GET_OTHER_PLAYER_ITEM, NoPara, NoPara, NoPara, query.Body());
}

HPackMessage PlayerInfoMessages::AddLookup(HPackChainWriter& writer, std::string_view name)
{
    const std::string data = FeatureWire::TerminatedText(name);
    // Para1 counts UTF-16 units with the terminator: "ab" makes 6 bytes and a Para1 of 3.
    // ParseLookup checks the size against it.
    return writer.Add(FmiCmd::FMI_CTOS_ER_GET_PLAYERINFO_BYNAME, uint16_t(data.size() / 2), NoPara, NoPara, data);
}

HPackMessage PlayerInfoMessages::AddFlaunt(HPackChainWriter& writer, uint32_t target, uint32_t asker)
{
    // The target comes first, and ParseFlaunt reads in the same order. The paras are plain zeros
    // here, not NoPara.
    return writer.Add(FmiCmd::FMI_CTOS_ER_FLAUNT_CLUEON, 0, 0, 0, Pack(target, asker));
}

SPackMessage PlayerInfoMessages::StateError(uint16_t panel, uint32_t id)
{
    return {FmiCmd::FMI_STOC_GET_OTHERPLAYER_ERR, panel, 1, NoPara, Pack(id)};
}

SPackMessage PlayerInfoMessages::OtherItem(const OtherItemQuery& query, const ItemWholeInfo& item)
{
    const std::string record = item.ToArray();
    // Para3 is the size of the item record alone, without the repeated query in front of it.
    return {FmiCmd::FMI_STOC_GET_OTHER_PLAYER_ITEM, NoPara, NoPara, uint16_t(record.size()), query.Body() + record};
}

SPackMessage PlayerInfoMessages::LookupResult(uint32_t globalId, uint8_t profession, uint8_t level)
{
    // Eight bytes in all: the id, two single bytes and two zero bytes at the end.
    return {FmiCmd::FMI_STOC_LOOKUP_PLAYER_RETURN, NoPara, NoPara, NoPara, Pack(globalId, profession, level, uint16_t(0))};
}

std::optional<std::string> PlayerInfoMessages::ParseLookup(const HPackMessage& m)
{
    // An odd size can never match, so only whole units go on to the conversion.
    if (m.Data.size() != 2 * size_t(m.Para1))
        return std::nullopt;
    const std::string name = Base::FromUtf16Bytes(m.Data);
    // Cuts at the first zero; without one, find gives npos and the whole text stays.
    return name.substr(0, name.find('\0'));
}

std::optional<PlayerInfoMessages::Flaunt> PlayerInfoMessages::ParseFlaunt(const HPackMessage& m)
{
    // A longer payload is accepted, and what follows the two ids is ignored.
    if (m.Data.size() < 8)
        return std::nullopt;
    ArchiveReader r(m.Data);
    return Flaunt{r.U32(), r.U32()};
}

}
