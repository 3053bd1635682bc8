/*
 * Declares the module behind the windows of the transfer stones: which stones are open, the tests
 * for a recorded place, and the requests to record or travel. The window listens to
 * WindowRequested and Result, and calls Record or Go with the slot that tells the two types of
 * stone apart.
 */
#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "GameData/Items/ItemRanges.h"

namespace Zelk::Items {

/// Stones that remember a place, or seven, and carry the player there. The server keeps the places in the item.
class ZelkTransferStone : public Systems::ZelkModule {
public:
    explicit ZelkTransferStone(Systems::ZelkLink& link);
    using Place = Protocol::Game::ItemTransferPos;

    static constexpr int32_t MultiItem = 619002, Slots = 7;
    static constexpr uint32_t NoStone = UINT32_MAX;
    static constexpr uint32_t LevelLowText = 25497, NoRecordText = 25499, RecordFailText = 25496, GoFailText = 25495,
                              RecordOkText = 92506, RowLabelText = 25374, EmptyRowText = 25375;

    Economy::ZelkEcoItems& Items;
    uint32_t OpenErid = NoStone;    // whose window is in front
    bool OpenMulti = false;
    // One window of each type may be open at once. OpenErid repeats the one in front, so Clicked
    // and both Close methods change these fields together.
    uint32_t OpenEridOne = NoStone, OpenEridMul = NoStone;
    Base::Event<const ItemPtr&> WindowRequested;
    Base::Event<int32_t, bool, int32_t> Result;    // code, success, slot

    static bool IsTransferItem(int32_t excelId) { return GameData::Items::ItemRanges::TransferStone.Has(excelId); }
    static bool IsMulti(int32_t excelId) { return excelId == MultiItem; }
    // 255 in either field marks the place as empty.
    static bool HasRecord(const Place& place) { return place.Grp != 255 && place.Phy != 255; }    // of a single stone
    // A zero in either coordinate marks the slot as empty, so [0, 50] counts as not recorded.
    static bool SlotRecorded(const Place& place) { return place.X != 0 && place.Z != 0; }
    static std::string SlotText(const Place& place);
    static std::string RecordOk(int32_t scene, int32_t x, int32_t z);
    static void Box(uint32_t textId, std::optional<std::string> text = {});
    int32_t Level() const { return Items.Level; }

    void Clicked(const ItemPtr& item);
    void Close();
    void Close(bool multi);
    Base::Refusal Record(const ItemPtr& item, int32_t slot);    // slot -1: a single stone
    Base::Refusal Go(const ItemPtr& item, int32_t slot);

protected:
    void OnEvent(const Net::NetEvent& e) override;
    // Forgets both stones, or Clicked would go on ignoring clicks after the return.
    void OnLeftWorld() override { Close(); }

private:
    Base::Refusal Begin(const ItemPtr& item, int32_t slot);
    void Send(const ZelkItem& item, int32_t slot, uint16_t operation);
    void OnAnswer(const Protocol::Game::SPackMessage& m, int32_t slot);
};

}
