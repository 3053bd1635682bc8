/*
 * Carries what one player asks and learns about another: state panels, a worn item, a lookup by
 * name and a flaunt. A query struct holds the asker's fields and yields its payload through Body,
 * while Parse turns a received message back into the struct. The answers travel as page records
 * that hand their members to Fields, and State wraps such a page with the panel, id type and data
 * it belongs to.
 */
#pragma once

#include "Protocol/Game/Core/ArchiveFields.h"
#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

/// Looking at other players.
namespace Zelk::Protocol::Game {

/// Asks for one panel of another player's state.
struct OtherPlayerQuery {
    // Body packs the 8 bytes of Flags and the 4 bytes of Id, and 8 + 4 = 12. A field added to Body
    // changes this number too.
    static constexpr size_t Size = 12;

    uint16_t Panel = 0;
    uint16_t IdType = 0;    // 0: an object of the scene, else a global id
    uint16_t Data = 0;
    uint64_t Flags = 0;
    uint32_t Id = 0;

    // Every value but 0 counts as a global id, so 2 reads the same as 1.
    bool ByGlobalId() const { return IdType != 0; }
    // Panel, IdType and Data are left out, so the payload alone does not describe the query.
    std::string Body() const { return ArchiveExtensions::Pack(Flags, Id); }
    static std::optional<OtherPlayerQuery> Parse(const HPackMessage& m);
};

/// Asks for one item that another player wears.
struct OtherItemQuery {
    // Body packs four fields of 4 bytes each, 4 * 4 = 16.
    static constexpr size_t Size = 16;

    uint32_t GlobalId = 0;
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;

    std::string Body() const { return ArchiveExtensions::Pack(GlobalId, Panel, X, Y); }
    static std::optional<OtherItemQuery> Parse(const HPackMessage& m);
};

/// The basic page.
struct OtherPlayerInfo : ArchiveRecord<OtherPlayerInfo> {
    static constexpr size_t MaxName = 19;    // longer ones are cut

    uint32_t FaceId = 0, FaceType = 0, Level = 0, CridOrGid = 0;
    uint8_t Work = 0;    // the profession
    int32_t GuanZhi = 0;
    uint32_t Praise = 0, Cachet = 0;
    int32_t JunZhi = 0, Str = 0, Con = 0, Dex = 0, Wisdom = 0, Lv = 0;
    float PAtk = 0, PAtkUp = 0, PDef = 0, MAtk = 0, MAtkUp = 0, MDef = 0;
    int32_t XingYun = 0, Hit = 0, Hide = 0;
    float HpMax = 0, MpMax = 0;
    std::array<int32_t, 5> ElemAttack = {}, ElemResist = {};
    float Luck = 0, LuckDefeat = 0, LuckDamage = 0, LuckDamageDefeat = 0;
    int32_t FightAbility = 0;
    uint32_t CharacterId = 0;
    std::string Name = {}, WifeName = {}, CorpsName = {}, KindredName = {};
    void Fields(ArchiveFields& f);
};

struct EquipSlotInfo {
    // An untouched entry has all bits set, so it stays distinct from an entry whose id is 0.
    uint32_t Id = 0xFFFFFFFF;
    uint32_t Attr = 0;
};

/// The page of what is worn.
struct OtherPlayerEquip : ArchiveRecord<OtherPlayerEquip> {
    static constexpr size_t FieldCount = 16;
    // A permutation of 0 to 15 that leaves the plain order only at indexes 4 to 8: 4 gives 5, 5
    // gives 4, 6 gives 8, 7 gives 6 and 8 gives 7. An edit must keep each slot present once, or
    // two fields would share one.
    static constexpr std::array<int32_t, FieldCount> SlotOfField = {0, 1, 2, 3, 5, 4, 8, 6, 7, 9, 10, 11, 12, 13, 14, 15};

    uint32_t GlobalId = 0;
    std::array<EquipSlotInfo, FieldCount> Slots = {};
    uint32_t FashionHead = 0xFFFFFFFF, FashionBody = 0xFFFFFFFF, FashionPet = 0xFFFFFFFF;
    uint32_t PetNum = 0;
    uint32_t Pet0 = 0xFFFFFFFF, Pet1 = 0xFFFFFFFF, Pet2 = 0xFFFFFFFF;
    bool FashionMode = false;
    uint32_t CharacterId = 0;
    uint32_t SoulAnimalId = 0xFFFFFFFF;
    void Fields(ArchiveFields& f);
};

/// The page of clothes for show.
struct OtherPlayerFashion : ArchiveRecord<OtherPlayerFashion> {
    static constexpr size_t Slots = 9;

    // Empty braces would set plain integers to 0, so the helper fills all nine entries.
    std::array<uint32_t, Slots> ExcelIds = FilledWith<uint32_t, Slots>(0xFFFFFFFF);
    void Fields(ArchiveFields& f);
};

namespace PlayerInfoMessages {

constexpr const char* TextFlaunt = "#66411";
constexpr const char* TextNotFound = "MISC_CHENGXU_XIESI_836_2488";
constexpr const char* TextLookupNone = "MISC_CHENGXU_XIESI_880_2532";

HPackMessage AddQuery(HPackChainWriter& writer, const OtherPlayerQuery& query);
HPackMessage AddItemQuery(HPackChainWriter& writer, const OtherItemQuery& query);
HPackMessage AddLookup(HPackChainWriter& writer, std::string_view name);
HPackMessage AddFlaunt(HPackChainWriter& writer, uint32_t target, uint32_t asker);

// Stays in the header because it is instantiated for each page type. The constraint refuses at
// compile time a body that cannot be serialised.
template <IArchiveSerializable Page>
SPackMessage State(uint16_t panel, uint16_t idType, uint16_t data, const Page& body)
{
    return {FmiCmd::FMI_STOC_GET_OTHERPLAYER_STATE, panel, idType, data, ArchiveExtensions::ToBytes(body)};
}
SPackMessage StateError(uint16_t panel, uint32_t id);
SPackMessage OtherItem(const OtherItemQuery& query, const ItemWholeInfo& item);
SPackMessage LookupResult(uint32_t globalId, uint8_t profession, uint8_t level);

// Both ids have the same type, so swapped values still compile. The target comes first here and in
// AddFlaunt.
struct Flaunt {
    uint32_t Target = 0;
    uint32_t Asker = 0;
};
std::optional<std::string> ParseLookup(const HPackMessage& m);
std::optional<Flaunt> ParseFlaunt(const HPackMessage& m);

}

}
