#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Ref.h"
#include "Features/Items/ZelkItemTable.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {
class ZelkInventory;
}

namespace Zelk::Economy {

using Items::ItemList;
using Items::ItemPtr;
using Items::ZelkCell;

/// The items and the money of one connection, as its modules see them. With an inventory attached, as on the player's own
/// connection, it reads that one's table and moves through it; without one it follows the server by itself. A request that
/// is refused says why.
class ZelkEcoItems : public Systems::ZelkModule {
public:
    static ZelkEcoItems& For(Systems::ZelkLink& link);    // made on first use; it ends with the link
    explicit ZelkEcoItems(Systems::ZelkLink& link) : ZelkModule(link, {Hears::Property}) {}
    ~ZelkEcoItems() override;

    int64_t FreeMoney = -1, BoundMoney = -1;    // -1: not told yet
    int32_t Level = 0;
    std::optional<std::string> KeyMap;    // 24 bytes by which passwords are encoded
    int32_t BadRecords = 0, WearMessages = 0;

    Base::Event<int32_t> PanelChanged;
    Base::Event<> MoneyChanged;
    Base::Event<const ItemPtr&, int32_t> WearChanged;    // with the wear before

    const Engine::Ref<Items::ZelkInventory>& Inventory() const { return _inventory; }
    void SetInventory(const Engine::Ref<Items::ZelkInventory>& inventory);

    ItemPtr At(int32_t panel, int32_t x, int32_t y) const { return Table().At({panel, x, y}); }
    ItemPtr Find(uint32_t erid) const { return Table().Find(erid); }
    ItemList InPanel(int32_t panel) const { return Table().InPanel(panel); }
    ItemList Bag() const { return InPanel(Items::ZelkPanels::Bag); }
    int32_t Count(int32_t panel, int32_t excelId) const { return Table().Count(panel, excelId); }
    int32_t CountInBag(int32_t excelId) const { return Count(Items::ZelkPanels::Bag, excelId); }
    bool HasAnywhere(const Items::ItemTest& test) const { return !Table().Where(test).empty(); }
    std::optional<ZelkCell> FreeCell(int32_t panel, int32_t width = 8, int32_t height = 10, int32_t limit = INT32_MAX) const;
    bool HasMoney(int64_t price) const;    // bound and free together

    Base::Refusal Move(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy);
    Base::Refusal Move(int32_t srcPanel, int32_t sx, int32_t sy, int32_t dstPanel, int32_t dx, int32_t dy);
    Base::Refusal Split(const ItemPtr& item, int32_t dstPanel, int32_t dx, int32_t dy, int32_t count);
    void ClearPanel(int32_t panel);
    void RequestPanel(int32_t panel) { Link.Send(Net::CmdGetPanel{panel}); }

    static std::string MoneyLine(int64_t money, int64_t freeMoney);    // what came or went, as a game text; empty for nothing

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnEnteredWorld() override;
    void OnLeftWorld() override;

private:
    using Message = Protocol::Game::SPackMessage;

    Items::ZelkItemTable& Table() const;
    void Notify(const std::vector<int32_t>& panels);    // each of them once
    void OnItemMessage(const Message& m);
    void OnContents(const Message& m);
    void OnPositions(const Message& m);
    void OnRemovals(const Message& m);
    void OnCounts(const Message& m);
    void OnWear(const Message& m);
    void OnMoney(const Message& m);
    void OnDepotMoney(const Message& m);

    mutable Items::ZelkItemTable _table;    // in use without an inventory
    Engine::Ref<Items::ZelkInventory> _inventory;
    Base::Subscription _relay;
};

}
