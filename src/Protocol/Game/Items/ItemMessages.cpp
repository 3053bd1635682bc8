/*
 * Builds the server's packets about items: panel contents, removals, counts, money, NPC trade and
 * item objects, and converts pick-up data to and from bytes. Special cases fill in shared
 * builders: the money variants all go through SetMoney, and created and activated objects share
 * ItemObjPayload. UpdateUiItem may spread its items over several packets, and UpdateOneItem relies
 * on how it does so.
 */
#include "Protocol/Game/Items/ItemMessages.h"

#include "Base/Format.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Core/Nucl.h"
#include "Protocol/Game/World/NpcChatMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using ArchiveExtensions::ToBytes;

namespace {

constexpr uint16_t ItemClass = 2;    // an object that is no actor

template <typename Entry>
std::string Entries(const std::vector<Entry>& entries)
{
    ArchiveWriter w;
    ArchiveFields f(w);
    // Copies each entry because the archive works on modifiable references, as it can also read.
    // No count is written here; callers put it into the first parameter.
    for (Entry entry : entries)
        f(entry);
    return std::move(w).ToArray();
}

}

void PickItemInfo::Fields(ArchiveFields& f)
{
    // These two lists fix the byte order for both directions; a field added here also changes the
    // WireSize that Parse demands.
    f(GlobalId, Count, Erid, ExcelId, ItemPtr, ServerId);
    f(SonLevel, ItemStarLevel, StarLv, CanAutoDecompose, ShouldDisplayUiMessage);
}

std::optional<PickItemInfo> PickItemInfo::Parse(std::string_view bytes)
{
    if (bytes.size() != WireSize)
        return std::nullopt;
    return ArchiveExtensions::FromBytes<PickItemInfo>(bytes);
}

ObjCmd PickupItemCmd::ToCmd(uint32_t selfCrid) const
{
    return {.Cmd = CmdUnit::CMD_UNIT_PICKUP_ITEM, .Crid = selfCrid, .Payload = ToBytes(*this)};
}

std::optional<PickupItemCmd> PickupItemCmd::TryParse(const ObjCmd& c)
{
    // The size must match exactly, so shorter and longer payloads are both turned down before
    // decoding.
    if (c.Cmd != CmdUnit::CMD_UNIT_PICKUP_ITEM || c.Payload.size() != PayloadSize)
        return std::nullopt;
    return ArchiveExtensions::FromBytes<PickupItemCmd>(c.Payload);
}

// Packs the items of one panel into as many packets as needed. A packet is closed after the item
// that takes it to UpdateUiItemSplitAt, so it can exceed that mark by part of an item, but an item
// is never divided.
std::vector<SPackMessage> ItemMessages::UpdateUiItem(int32_t panel, const std::vector<ItemWholeInfo>& items, bool clear,
                                                     bool isLogin)
{
    if (!UiPanel::IsCanPutItemPanel(panel))
        throw Base::ArgumentOutOfRange("panel", Base::Format("panel {0} is not an item panel", panel));
    std::vector<SPackMessage> messages;
    ArchiveWriter data(2600);
    uint16_t count = 0;
    const auto close = [&] {
        // Only the first packet carries the clear flag; on a later one it would ask for a clear
        // after earlier items had gone out. The writer is swapped for an empty one to start the
        // next packet.
        messages.push_back({FmiCmd::FMI_STOC_UPDATEUIITEM, uint16_t(panel), count, uint16_t(clear && messages.empty()),
                            std::exchange(data, ArchiveWriter(2600)).ToArray()});
        count = 0;
    };
    for (const ItemWholeInfo& item : items) {
        item.Write(data, uint8_t(panel));
        count++;
        if (size_t(data.Length()) >= UpdateUiItemSplitAt)
            close();
    }
    // Outside login a last packet goes out even with no items left, so clearing a panel with an
    // empty list still yields a message. At login an empty rest is dropped, and the result can be
    // an empty vector.
    if (!isLogin || count > 0)
        close();
    return messages;
}

std::array<SPackMessage, 2> ItemMessages::UpdateOneItem(const ItemWholeInfo& item)
{
    // The old entry is removed before the new one is sent. Element 0 always exists, because with
    // isLogin false UpdateUiItem returns at least one packet, and the first holds the item.
    return {RemoveUiItem(NoPara, {{item.Panel, item.X, item.Y, item.Erid}}), UpdateUiItem(item.Panel, {item}, false, false)[0]};
}

SPackMessage ItemMessages::RemoveUiItem(uint16_t reason, const std::vector<ItemSlotRef>& entries)
{
    return {FmiCmd::FMI_STOC_REMOVEUIITEM, uint16_t(entries.size()), reason, NoPara, Entries(entries)};
}

SPackMessage ItemMessages::RemoveReservedItem(uint32_t erid)
{
    // Splits the erid with the upper half first: 0x00012345 becomes 1 and 0x2345.
    return {FmiCmd::FMI_STOC_REMOVERESERVEDITEM, 1, uint16_t(erid >> 16), uint16_t(erid)};
}

SPackMessage ItemMessages::UpdateItemContain(uint16_t reason, const std::vector<ItemCountRef>& entries)
{
    return {FmiCmd::FMI_STOC_UPDATEITEMCONTAIN, uint16_t(entries.size()), reason, NoPara, Entries(entries)};
}

// The data is five 32-bit values, each balance followed directly by its change. The callers below
// differ mainly in para1: NoPara at login, 0 for a change, 1 for picked money.
SPackMessage ItemMessages::SetMoney(uint16_t para1, uint16_t para2, uint16_t para3, uint32_t changeType, uint32_t bound,
                                    int32_t boundDelta, uint32_t free, int32_t freeDelta)
{
    return {FmiCmd::FMI_STOC_SETMONEY, para1, para2, para3, Pack(changeType, bound, boundDelta, free, freeDelta)};
}

SPackMessage ItemMessages::SetMoneyLogin(uint32_t depotMoney, uint32_t bound, uint32_t free)
{
    // At login the slot of changeType carries the depot money, and both changes are 0.
    return SetMoney(NoPara, NoPara, NoPara, depotMoney, bound, 0, free, 0);
}

SPackMessage ItemMessages::SetMoneyChanged(uint32_t changeType, uint32_t bound, int32_t boundDelta, uint32_t free,
                                           int32_t freeDelta)
{
    return SetMoney(0, NoPara, NoPara, changeType, bound, boundDelta, free, freeDelta);
}

SPackMessage ItemMessages::SetMoneyPicked(uint32_t moneyExcelId, uint32_t changeType, uint32_t bound, int32_t boundDelta,
                                          uint32_t free, int32_t freeDelta)
{
    // The id goes low half first, the reverse of RemoveReservedItem: 70001 becomes 4465 and 1.
    return SetMoney(1, uint16_t(moneyExcelId), uint16_t(moneyExcelId >> 16), changeType, bound, boundDelta, free, freeDelta);
}

SPackMessage ItemMessages::CanOptItemPanelRet(uint16_t panel, const std::vector<int32_t>& panels)
{
    std::string data;
    for (const int32_t open : panels)
        data += Pack(open);
    // The panel asked about is in the first parameter and the number of listed panels in the
    // second; the data holds one int32 per panel.
    return {FmiCmd::FMI_STOC_ER_GET_CAN_OPT_ITEM_PANEL_RET, panel, uint16_t(panels.size()), NoPara, std::move(data)};
}

SPackMessage ItemMessages::NpcTradeBegin(float pricePara, uint32_t group, uint32_t titleTextId,
                                         const std::vector<uint32_t>& pageTitleIds, int32_t npcType)
{
    // Both checks throw before a packet is built: one to eight pages, and npcType either 0 or 1.
    if (pageTitleIds.empty() || pageTitleIds.size() > 8)
        throw Base::ArgumentError("1..8 pages");
    if (npcType != 0 && npcType != 1)
        throw Base::ArgumentError("npcType");
    return NpcChatMessages::BeginTrade(group, titleTextId, pageTitleIds, npcType, pricePara);
}

SPackMessage ItemMessages::NpcTradeEnd() { return {FmiCmd::FMI_STOC_NPC_TRADEACTION, 1, NoPara, NoPara}; }
SPackMessage ItemMessages::NpcTradeResult(uint16_t code) { return {FmiCmd::FMI_STOC_NPC_TRADERESULT, code, NoPara, NoPara}; }

SPackMessage ItemMessages::PickItem(const PickItemInfo& info, uint16_t para1)
{
    return {FmiCmd::FMI_STOC_PICK_ITEM, para1, NoPara, NoPara, info.ToArray()};
}

std::string ItemMessages::ItemObjPayload(uint32_t itemCrid, uint32_t excelId, const ItemObjInitData& d, uint32_t shapeId)
{
    // On the wire shapeId stands third, ahead of the init data, although it comes last in the
    // parameter list.
    return Pack(itemCrid, excelId, shapeId) + ToBytes(d);
}

SPackMessage ItemMessages::CreateItemObj(uint32_t itemCrid, uint32_t excelId, const ItemObjInitData& d, uint16_t from,
                                         uint32_t shapeId)
{
    return {FmiCmd::FMI_STOC_CREATE_OBJ, ItemClass, from, NoPara, ItemObjPayload(itemCrid, excelId, d, shapeId)};
}

SPackMessage ItemMessages::ActiveItemObj(uint32_t itemCrid, uint32_t excelId, const ItemObjInitData& d, uint16_t para2,
                                         uint32_t shapeId)
{
    return {FmiCmd::FMI_STOC_ACTIVE_OBJ, ItemClass, para2, NoPara, ItemObjPayload(itemCrid, excelId, d, shapeId)};
}

SPackMessage ItemMessages::DestroyItemObj(uint32_t itemCrid)
{
    constexpr uint16_t Ablate = 3;    // it dissolves
    return GsMessages::DestroyObj(itemCrid, Ablate);
}

SPackMessage ItemMessages::ChangeEquipment(uint32_t playerCrid, const EquipmentInfo& info)
{
    return GsMessages::ReceiveCommand(playerCrid, Nucl::NUCL_CHANGE_EQUIPMENT, ToBytes(info));
}

// The mask keeps the low five bits of dressPos, so a larger position cannot disturb the fixed
// bits: 3 gives 0x7FFE03, and 35 gives the same. The other fields keep their defaults.
EquipmentInfo ItemMessages::UnequippedInfo(uint32_t dressPos) { return {.Flag = 0x7FFE00 | (dressPos & 31)}; }

}
