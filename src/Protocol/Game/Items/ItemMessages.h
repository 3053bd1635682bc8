/*
 * Declares the messages that tell a client about items, money, shops and things on the ground,
 * with the panel numbers and small records they carry. A record names its members in Fields, and
 * the order there is the byte order, so swapping two of them changes the protocol. The functions
 * take plain values and return messages, as a list or an array where one call makes several;
 * sending them is left to the caller.
 */
#pragma once

#include "Protocol/Game/Core/ObjCmd.h"
#include "Protocol/Game/Core/SPackMessage.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"
#include "Protocol/Game/World/EquipmentInfo.h"
#include "Protocol/Game/World/ItemObjInitData.h"

namespace Zelk::Protocol::Game {

/// Where items lie.
namespace UiPanel {
enum : int32_t {
    Mouse = 0,    // the item at the pointer
    Item1 = 1,    // the bag
    ItemSpecial = 2,
    Equipment1 = 3,
    Skill1 = 4,
    PrivateHome1 = 5,
    // An exclusive end that shares its number with Shortcut1: the plain item panels stop at 107.
    AutoEnd = 108,
    Shortcut1 = 108,
    Shortcut2 = 109,
    StallTrade = 115,
    PlayerTrade = 116,
};
// Panels below 108 pass, and so do the two trade panels above it: 107 and 115 give true, 108 and
// 109 give false. A new panel numbered past AutoEnd stays refused until it is named here.
constexpr bool IsCanPutItemPanel(int32_t panel) { return panel < AutoEnd || panel == StallTrade || panel == PlayerTrade; }
}

struct ItemSlotRef {
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;
    uint32_t Erid = 0;
    void Fields(ArchiveFields& f) { f(Panel, X, Y, Erid); }
};

// Erid leads here but comes last in ItemSlotRef, so the two records cannot stand in for each other
// on the wire.
struct ItemCountRef {
    uint32_t Erid = 0;
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;
    int32_t Count = 0;
    void Fields(ArchiveFields& f) { f(Erid, Panel, X, Y, Count); }
};

// Six numbers of four bytes, 24 in all. ItemRequests.cpp keeps that size as MoveSize and checks
// message lengths with it, so a new member has to change both.
struct ItemMove {
    int32_t SrcPanel = 0;
    int32_t SrcX = 0;
    int32_t SrcY = 0;
    int32_t DstPanel = 0;
    int32_t DstX = 0;
    int32_t DstY = 0;
    void Fields(ArchiveFields& f) { f(SrcPanel, SrcX, SrcY, DstPanel, DstX, DstY); }
};

/// An item that someone picked up.
struct PickItemInfo : ArchiveRecord<PickItemInfo> {
    // Six members of four bytes and five of one byte, without padding: 6 * 4 + 5 = 29.
    static constexpr size_t WireSize = 29;

    uint32_t GlobalId = 0xFFFFFFFF;
    int32_t Count = 0;
    uint32_t Erid = 0xFFFFFFFF;
    uint32_t ExcelId = 0xFFFFFFFF;
    uint32_t ItemPtr = 0;
    int32_t ServerId = -1;
    uint8_t SonLevel = 0;
    uint8_t ItemStarLevel = 0;
    uint8_t StarLv = 0;
    uint8_t CanAutoDecompose = 0;
    uint8_t ShouldDisplayUiMessage = 0;
    void Fields(ArchiveFields& f);

    static std::optional<PickItemInfo> Parse(std::string_view bytes);
    std::string ToArray() const { return ArchiveExtensions::ToBytes(*this); }
};

/// Picks an item up from the ground.
struct PickupItemCmd : ArchiveRecord<PickupItemCmd> {
    // Four members of four bytes each.
    static constexpr size_t PayloadSize = 16;

    uint32_t ItemCrid = 0;
    float PosX = 0;
    float PosZ = 0;
    float Dir = 0;
    void Fields(ArchiveFields& f) { f(ItemCrid, PosX, PosZ, Dir); }

    ObjCmd ToCmd(uint32_t selfCrid) const;
    static std::optional<PickupItemCmd> TryParse(const ObjCmd& c);
};

/// Items, money and shops as the server reports them.
namespace ItemMessages {

constexpr size_t MaxItemUpdateBufSize = 8196, NativeWholeInfoSize = 6054;
// This is 8196 - 6054 = 2142. A message that is still open has at most 2141 bytes, so one more
// item of up to 6054 bytes brings it to 8195 and still fits the buffer.
constexpr size_t UpdateUiItemSplitAt = MaxItemUpdateBufSize - NativeWholeInfoSize;    // a message is closed once it is as long

// Returns a list because the items are spread over several messages once one reaches
// UpdateUiItemSplitAt.
std::vector<SPackMessage> UpdateUiItem(int32_t panel, const std::vector<ItemWholeInfo>& items, bool clear, bool isLogin);
std::array<SPackMessage, 2> UpdateOneItem(const ItemWholeInfo& item);
SPackMessage RemoveUiItem(uint16_t reason, const std::vector<ItemSlotRef>& entries);
SPackMessage RemoveReservedItem(uint32_t erid);
SPackMessage UpdateItemContain(uint16_t reason, const std::vector<ItemCountRef>& entries);    // new counts

SPackMessage SetMoney(uint16_t para1, uint16_t para2, uint16_t para3, uint32_t changeType, uint32_t bound, int32_t boundDelta,
                      uint32_t free, int32_t freeDelta);
SPackMessage SetMoneyLogin(uint32_t depotMoney, uint32_t bound, uint32_t free);
SPackMessage SetMoneyChanged(uint32_t changeType, uint32_t bound, int32_t boundDelta, uint32_t free, int32_t freeDelta);
SPackMessage SetMoneyPicked(uint32_t moneyExcelId, uint32_t changeType, uint32_t bound, int32_t boundDelta, uint32_t free,
                            int32_t freeDelta);

SPackMessage CanOptItemPanelRet(uint16_t panel, const std::vector<int32_t>& panels);    // the panels that are open
SPackMessage NpcTradeBegin(float pricePara, uint32_t group, uint32_t titleTextId, const std::vector<uint32_t>& pageTitleIds,
                           int32_t npcType);    // throws ArgumentError
SPackMessage NpcTradeEnd();
SPackMessage NpcTradeResult(uint16_t code);

SPackMessage PickItem(const PickItemInfo& info, uint16_t para1);
std::string ItemObjPayload(uint32_t itemCrid, uint32_t excelId, const ItemObjInitData& d, uint32_t shapeId);
SPackMessage CreateItemObj(uint32_t itemCrid, uint32_t excelId, const ItemObjInitData& d, uint16_t from, uint32_t shapeId);
SPackMessage ActiveItemObj(uint32_t itemCrid, uint32_t excelId, const ItemObjInitData& d, uint16_t para2, uint32_t shapeId);
SPackMessage DestroyItemObj(uint32_t itemCrid);

SPackMessage ChangeEquipment(uint32_t playerCrid, const EquipmentInfo& info);
EquipmentInfo UnequippedInfo(uint32_t dressPos);

}

}
