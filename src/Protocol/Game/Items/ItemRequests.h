#pragma once

#include "Protocol/Game/Core/HPackChainWriter.h"
#include "Protocol/Game/Items/ItemMessages.h"

/// What a server reads from the client's requests about items. Each Parse gives none for a message of another number or
/// one that breaks the rules.
namespace Zelk::Protocol::Game {

struct CanOptItemPanelRequest {
    int32_t Panel = 0;

    static std::optional<CanOptItemPanelRequest> Parse(const HPackMessage& m);
};

enum class GetUiItemInfoKind { Batch = 0, Panel = 1, Slot = 2 };

/// Asks for what lies in a panel, in several, or in one slot.
struct GetUiItemInfoRequest {
    GetUiItemInfoKind Kind = GetUiItemInfoKind::Batch;
    int32_t Panel = 0;
    std::string Panels = {};    // a byte each
    int32_t X = -1;
    int32_t Y = -1;

    static std::optional<GetUiItemInfoRequest> Parse(const HPackMessage& m);
    static HPackMessage AddPanel(HPackChainWriter& writer, uint16_t panel);
    static HPackMessage AddBatch(HPackChainWriter& writer, std::string_view panels);
};

struct UpdateItemPosRequest {
    static constexpr size_t MaxMoves = 30;
    std::vector<ItemMove> Moves = {};

    static std::optional<UpdateItemPosRequest> Parse(const HPackMessage& m);
};

struct DiscardItemRequest {
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;
    float PosX = 0;    // where on the ground
    float PosZ = 0;

    bool IsFromMouse() const { return Panel == 0 && X == 0 && Y == 0; }
    static std::optional<DiscardItemRequest> Parse(const HPackMessage& m);
};

struct UseItemRequest {
    int32_t Panel = 0;
    int32_t X = 0;
    int32_t Y = 0;
    uint32_t TargetCrid = 0;
    float TargetX = 0;
    float TargetZ = 0;

    static std::optional<UseItemRequest> Parse(const HPackMessage& m);
};

struct SplitUniteItemRequest {
    bool IsSplit = false;
    ItemMove Move = {};
    int32_t Count = 0;    // of a split

    static std::optional<SplitUniteItemRequest> Parse(const HPackMessage& m);
};

struct NpcTradeActionRequest {
    enum : uint16_t { Sell = 0, Buy = 2, BuyBack = 3, WithRow = 100, WithoutRow = 102 };
    static constexpr uint16_t MaxCount = 1000;

    uint16_t Mode = Sell;
    uint16_t Para2 = 0;    // the shop's own
    int32_t Count = 0;
    uint32_t ItemId = 0;
    int32_t Row = -1;

    static std::optional<NpcTradeActionRequest> Parse(const HPackMessage& m);
};

struct NpcTradeEndRequest {
    uint32_t NpcCrid = 0xFFFFFFFF;

    static std::optional<NpcTradeEndRequest> Parse(const HPackMessage& m);
};

}
