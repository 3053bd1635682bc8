#pragma once

#include "Base/Refusal.h"
#include "Engine/Ui/Text/Markup.h"
#include "Features/Forge/ZelkPanelService.h"

namespace Zelk::Curse {

using Items::ItemPtr;

struct ZelkCurseResult {
    uint16_t Code = 0;
    uint32_t Data = 0;
    int32_t Before = -1, After = -1;    // levels of the curse
    uint32_t Erid = 0;                  // 0: the item is gone

    bool Success() const;
    bool ClientSeesError() const { return Data != 0; }
    std::string ToString() const;
};

/// Follows the curses on items, and has holy water take them off.
class ZelkCurse : public Ztl::ZelkPanelService {
public:
    static constexpr int32_t Panel = 75, EquipCell = 0, WaterCell = 1, MaxLevel = 10, WaterId = 440532;
    static constexpr uint16_t CloseKind = 17;
    static constexpr uint32_t TextNotCursedBox = 17247;

    explicit ZelkCurse(Systems::ZelkLink& link);

    std::optional<ZelkCurseResult> LastResult;
    std::vector<ZelkCurseResult> History;    // the last 50

    Base::Event<const ItemPtr&, int32_t, int32_t> CurseChanged;    // the level before, and now
    Base::Event<const ZelkCurseResult&> Done;
    Base::Event<const std::string&> MessageBox;

    ItemPtr Equip() const { return Cell(EquipCell); }
    ItemPtr Water() const { return Cell(WaterCell); }
    static int32_t LevelOf(const ItemPtr& item);
    static float Factor(int32_t level);    // what is left of the item's values
    static bool IsEquipment(int32_t id);
    static std::optional<Engine::Ui::Markup> TooltipLine(const ItemPtr& item);    // none without a curse
    static bool TooltipRed(const ItemPtr& item) { return LevelOf(item) != 0; }
    static std::string ConfirmText();
    static std::string TipText();

    Base::Refusal AutoPut(const ItemPtr& item);    // into the cell where it belongs
    Base::Refusal Put(const ItemPtr& item, int32_t x);
    Base::Refusal PutAt(const ItemPtr& item, int32_t x);    // without asking whether it belongs there
    Base::Refusal Undo(bool force = false);
    Base::Refusal ReturnToBag();
    void Close() override;

    void Tick(double now) override;

protected:
    void OnPanel(int32_t panel) override;
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override { _levels.clear(); }
    void OnLeftWorld() override;

private:
    Base::Refusal CanPut(const ItemPtr& item) const;
    void Finish(uint16_t code, uint32_t data);

    struct Request {
        double SentAt;
        uint32_t Erid;
    };
    std::optional<Request> _request;
    int32_t _before = -1;                   // the level at the last request
    std::map<uint32_t, int32_t> _levels;    // as last seen, by the server's id of the item
};

}
