#pragma once

#include "Engine/Ui/Handlers.h"
#include "Features/Items/ZelkItem.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

using Items::ItemPtr;

/// Shows the item at one place of the inventory, and turns clicks into taking it up, putting it down, using and selling.
class ZelkItemCell : public Engine::Component,
                     public Engine::Ui::ClickHandler,
                     public Engine::Ui::EnterHandler,
                     public Engine::Ui::ExitHandler {
public:
    static Ref<ZelkItemCell> Build(const Ref<Box>& parent, std::string_view name, float x0, float y0, float size, int32_t panel,
                                   int32_t x, int32_t y, const Ref<ZelkBagUi>& owner, bool slotBg);

    /// One in each slot of the grid, for the places of a panel. `names`: with column and row, "D{0}_{1}".
    static std::vector<Ref<ZelkItemCell>> Fill(const Ref<ZelkW5SlotGrid>& grid, std::string_view names, int32_t panel,
                                               const Ref<ZelkBagUi>& owner);

    int32_t panel = 0, x = 0, y = 0;
    Ref<Image> icon, locker;    // only cells of the bags have a locker
    Ref<Label> count;
    Ref<Box> cooldown;
    Ref<ZelkBagUi> owner;               // shows its tooltips; may be unset
    std::function<ItemPtr()> source;    // shown instead of the inventory's item
    bool viewOnly = false;

    static inline std::optional<bool> CtrlOverride;
    static inline Base::Event<ZelkItemCell&> BagClicked;
    static inline const Color CanPut = Color::Of(74, 168, 169, 64), CanNotPut = Color::Of(201, 6, 6, 64);

    Ref<Box> Rect() const;
    ItemPtr Item() const;
    bool Locked() const;
    static bool CtrlHeld();
    std::optional<Color> TintShown() const;

    void Refresh();
    void LeftClick();
    void TakeInHand();
    void UseOrEquip();

    void Update() override;
    void PointerClicked(PointerEvent& e) override;
    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void Disable() override;

private:
    void PutDown(const ItemPtr& held);
    void TakeUp(const ItemPtr& item);
    void UseFromBag(const ItemPtr& item);
    void HideTint();

    Ref<Image> _tint;
    float _cooling = 0;
};

/// A window's claim on clicks in the bag, made by one line in its source. They are asked in this order, and the first that
/// gives true has the click:
///
///     const ZelkItemClaim claim(ZelkItemClaim::Depot, [](ZelkItemCell& cell) { return Instance && Instance->HandleUse(cell); });
struct ZelkItemClaim {
    enum Rank {
        WarFlag,
        Unbind,
        Impart,
        Depot,
        JiLian,
        Forge,
        GemCompose,
        Curse,
        W5Stall,
        StallSell,
        Trade,               // right clicks, before the shop
        CancelRepairMode,    // on what is worn
        Enounce,
        UseConfirm,
        QianKunBag,
        Cimelia,
        Hebi,
        SuperBox,
        QianKunItem,    // before the item is used
        RepairBar,      // left clicks
        Count
    };
    using Handler = bool (*)(ZelkItemCell& cell);

    ZelkItemClaim(Rank rank, Handler handle, Handler takes = nullptr);    // `takes` only tells whether it would
    static bool Offer(ZelkItemCell& cell, Rank first, Rank last);
    static std::optional<Rank> Taker(ZelkItemCell& cell);    // the open window that a right click would go to
};

}
