/*
 * Makes room for a window that opens. Opened gets that window's node as `self`, and the closing
 * steps compare with it, so that a window doesn't close itself by announcing itself. CloseLeft
 * first goes through the left windows it knows by name, then through the hooks from RegisterLeft.
 * Where something runs behind a window, such as a shop or a trade, that is ended instead of merely
 * hiding the node.
 */
#include "UI/Kit/ZelkWindowKinds.h"

#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Trade/ZelkTrade.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Forge/ZelkZtlUi.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/Trade/ZelkDepotUi.h"
#include "UI/Trade/ZelkShopUi.h"
#include "UI/Trade/ZelkTradeUi.h"
#include "UI/Trade/ZelkW5StallUi.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

namespace {

// False when either is unset, so a missing window never counts as the one that opens.
bool Is(const Ref<Engine::Component>& part, const Ref<Node>& node) { return part && node && &part->MyNode() == node.Get(); }

/// A talk with an NPC ends, unless it is a film or a page of a special kind.
void CloseDialog(const Ref<ZelkDialogWindow>& dialog, const Ref<Node>& self)
{
    if (!dialog || !dialog->IsOpen())
        return;
    // Where the drawn dialog exists, it alone decides; otherwise the talk's type does, and only
    // type 0 is ended.
    const auto& drawn = ZelkW5DialogUi::Instance;
    const bool ends = drawn ? drawn->Open() && !drawn->FilmOpen() && !Is(drawn->WindowRect, self)
                            : dialog->ChatType() == 0 && !Is(dialog->Panel, self);
    if (ends)
        dialog->CloseNow();
}

template <typename T>
Ref<Engine::Component> WinOf(const Ref<T>& window)
{
    return window ? Ref<Engine::Component>(window->Win) : nullptr;
}

}

void ZelkWindowKinds::Opened(const Ref<ZelkGameUi>& ui, Kind kind, const Ref<Node>& self)
{
    if (!ui)
        return;
    ZelkW5Front::RaiseFeature(self);
    Hide(WinOf(ui->WorldMap), self);
    CloseDialog(ui->Dialog, self);
    // The bag and the skills stand on the right, so a left window lets them be. A single one
    // passes both this test and the next and clears both sides.
    if (kind != Kind::Left) {
        if (ui->Items && ui->Items->BagOpen() && !Is(ui->Items->Bag, self))
            ui->Items->HideBag();
        Hide(WinOf(ui->Skills), self);
    }
    if (kind != Kind::Right)
        CloseLeft(*ui, self);
}

void ZelkWindowKinds::CloseLeft(ZelkGameUi& ui, const Ref<Node>& self)
{
    if (ui.Items && ui.Items->EquipOpen() && !Is(ui.Items->Equip, self))
        ui.Items->ToggleEquip();    // its tooltips go, too
    Hide(WinOf(ui.Quests), self);
    if (const auto& bag = Items::ZelkInventory::Instance; bag && bag->Shop && !Is(WinOf(ui.Shop), self))
        bag->CloseShop();
    auto* const trade = Systems::Running<Economy::ZelkTrade>();
    if (trade && trade->IsOpen() && !Is(WinOf(ui.Trade), self))
        ZelkNotice::Tell("ticaret", trade->Cancel());
    if (const auto& forge = ZelkZtlUi::Instance; forge && forge->Open() && !forge->Owns(self))
        forge->Toggle();
    if (const auto& depot = ZelkDepotUi::Instance; depot && depot->Open() && !depot->Owns(self))
        depot->CloseWindow();
    if (ZelkW5StallUi::Instance)
        ZelkW5StallUi::Instance->OtherLeftOpened(self);
    for (const LeftHook& hook : std::vector(_left))    // a copy: closing may unregister
        if (!hook.owner.Gone() && hook.owns && !hook.owns(self) && hook.open())
            hook.close();
}

void ZelkWindowKinds::Hide(const Ref<Engine::Component>& w, const Ref<Node>& self)
{
    if (w && !Is(w, self))
        w->MyNode().SetActive(false);
}

void ZelkWindowKinds::RegisterLeft(const Owner& owner, std::function<bool(const Ref<Node>&)> owns, std::function<bool()> open,
                                   std::function<void()> close)
{
    // Nothing looks for an earlier entry: an owner that registers twice has two hooks, and
    // UnregisterLeft removes both.
    _left.push_back({owner, std::move(owns), std::move(open), std::move(close)});
}

void ZelkWindowKinds::UnregisterLeft(const Owner& owner)
{
    std::erase_if(_left, [&](const LeftHook& hook) { return hook.owner == owner || hook.owner.Gone(); });
}

bool ZelkWindowKinds::DeadRefused(const Ref<ZelkGameClient>& client)
{
    constexpr uint32_t notWhileDead = 26725;
    // Without a client or its combat nobody counts as dead, and the window may open.
    if (!client || !client->combat || !client->combat->Dead())
        return false;
    ZelkNoticeOut::Show(ZelkUiNotify::Kind::Warning, "pencere", ZelkNoticeOut::T(notWhileDead), "26725:M.12");
    return true;
}

}
