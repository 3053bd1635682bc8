#pragma once

#include "Base/Refusal.h"
#include "Features/Trade/ZelkEcoItems.h"

namespace Zelk::UI {

using Items::ItemPtr;

/// What hangs on the pointer: an action, or the item that lies in the mouse panel. Why something was refused also stays in
/// LastWhy.
class ZelkCursorItem {
public:
    static constexpr int32_t Mouse = 0;
    static constexpr uint32_t HighStarDiscardText = 8857;

    static inline Systems::ZelkLink* LinkOverride = nullptr;
    static inline int32_t HeldActionX = -1;
    static inline Items::ZelkCell OldPos;    // where the item came from; panel -1: unknown
    static inline int32_t Takes = 0, Puts = 0, Unites = 0, Discards = 0, Splits = 0, LastSound = 0;
    static inline std::string LastWhy;
    static inline Base::Event<> Changed;

    static Systems::ZelkLink* Link();    // null without a connection, as the next two
    static Economy::ZelkEcoItems* Store();
    static ItemPtr Held();
    static bool Carrying() { return Held() != nullptr; }
    static bool HoldingAction() { return HeldActionX >= 0; }
    static bool TradeOpen();
    static bool ShopOrDepotOpen();
    static bool IsUnitePanel(int32_t panel) { return Items::ZelkPanels::IsCarried(panel) || Items::ZelkPanels::IsDepot(panel); }
    static bool IsBagPanel(int32_t panel) { return Items::ZelkPanels::IsBagSource(panel); }
    static bool Stackable(const ItemPtr& item) { return item && item->Def() && item->Def()->Stackable(); }

    static Base::Refusal TakeUp(const ItemPtr& item);
    static Base::Refusal SplitToMouse(const ItemPtr& item, int32_t n);
    static Base::Refusal PutTo(int32_t panel, int32_t x, int32_t y);        // stacks, moves or swaps
    static Base::Refusal PutToGrid(int32_t panel, int32_t x, int32_t y);    // tells the player why it doesn't stack
    static Base::Refusal Unite(const ItemPtr& held, const ItemPtr& dest, bool autoMsg);
    static Base::Refusal PutBack();
    static Base::Refusal PutBackOrFree();
    static bool PutShortcut(const std::function<void(int32_t excelId)>& assign);    // true: something was held

    static bool WorldClick(Base::Vec2 ground, bool shopOrDepotOpen) { return Throw(ground, shopOrDepotOpen, false); }
    static bool MobileDrop(Base::Vec2 ground) { return Throw(ground, ShopOrDepotOpen(), true); }
    static bool Discard(Base::Vec2 ground);
    static void DiscardFromMouse(Base::Vec2 ground, const ItemPtr& item);

    static void TakeAction(int32_t x);
    static void DropAction();
    static void Sound(int32_t box);
    static void ErrorSound();
    static void ResetForTest();

private:
    static Base::Refusal Fail(Base::Refusal refusal);
    static Base::Refusal Done(int32_t& counter, Items::ZelkCell oldPos);
    static Base::Refusal CanPut();
    static bool Throw(Base::Vec2 ground, bool shopOrDepotOpen, bool mobileDrop);    // true: something was held
    static void AskToDestroy(Base::Vec2 ground, const ItemPtr& item);
};

/// The yes to a question about items. It does nothing unless the same items still lie where they lay when it was asked.
std::function<void()> WhileUnmoved(const Items::ItemList& items, std::function<void()> yes);

}
