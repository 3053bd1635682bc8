/*
 * Turns key presses into item actions and draws two developer panels, one for the open shop and
 * one for the worn items and the bag. Update drinks a potion, flips showDebug or does both, and
 * DebugDraw reads that flag to choose its panels. Neither does anything unless Playing finds the
 * client in the world. The panels' buttons call the inventory at once, and what it answers goes to
 * ZelkNotice, apart from closing the shop.
 */
#include "Features/Items/ZelkItemHotkeys.h"

#include "Engine/Core/Application.h"
#include "Engine/Core/Input.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/Screen.h"
#include "Engine/Debug/DebugGui.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/ZelkKeyControls.h"

namespace Zelk::Items {

using namespace Engine;
using Base::Format;

// Fills just the references that are still unset, so one assigned beforehand stays. If a search
// finds nothing the reference remains null, which Playing checks for.
void ZelkItemHotkeys::Wake()
{
    if (!client)
        client = FindAny<Game::ZelkGameClient>();
    if (!inventory)
        inventory = FindAny<ZelkInventory>();
}

bool ZelkItemHotkeys::Playing() const { return client && inventory && client->Phase == Net::NetPhase::InWorld; }

void ZelkItemHotkeys::Update()
{
    const bool drinks = Input::KeyDown(potionKey);
    const bool toggles = Input::KeyDown(debugKey) && (Input::KeyHeld(Key::LeftControl) || Input::KeyHeld(Key::RightControl));
    // The keys come first, so without a press neither the phase nor the typing check is evaluated.
    // Typing keeps a '2' meant for a text field from drinking a potion.
    if (!(drinks || toggles) || !Playing() || UI::ZelkKeyControls::Typing(client))
        return;
    if (drinks)
        UI::ZelkNotice::Tell("iksir", inventory->UsePotion());
    // An exclusive or with false changes nothing, so a press of the potion key alone leaves the
    // panel as it was.
    showDebug ^= toggles;
}

void ZelkItemHotkeys::DebugDraw()
{
    if (Application::IsBatch() || !Playing())
        return;
    if (showShopList && inventory->Shop)
        DrawShop();
    if (showDebug)
        DrawBag();
}

void ZelkItemHotkeys::DrawShop() const
{
    constexpr size_t offered = 6;
    // This copy of the pointer keeps the shop and its Rows alive until the method ends, even if a
    // button below makes the inventory let go of it.
    const std::shared_ptr<ZelkShop> shop = inventory->Shop;
    const DebugGui::Area area({10, 120, 360, 460}, DebugGui::Style::Box);
    DebugGui::Label(Format("Dükkân (grup {0}, {1}) — para {2} + {3}", shop->Group, shop->IsSmith() ? "demirci" : "satıcı",
                           inventory->Money, inventory->FreeMoney));
    {
        // Lasts until the end of this block, so the selling buttons come after the list and not
        // inside it.
        const DebugGui::List list(300);
        for (const ZelkShopRow& good : shop->Rows) {
            const DebugGui::Row row;
            DebugGui::Label(Format("[{0}] {1}  {2}", good.Page, ZelkItemDb::Name(good.ItemId), good.UnitPrice), 250);
            if (DebugGui::Button("Al", 50))
                UI::ZelkNotice::Tell("al", inventory->ShopBuy(&good, 1));
        }
    }
    DebugGui::Label("Çantadan sat:");
    ItemList items = inventory->Search(ZelkPanels::Bag);
    // Taking the smaller number means that the list is cut but never padded with nulls: nine items
    // become six, two stay two.
    items.resize(std::min(items.size(), offered));
    for (const ItemPtr& item : items)
        if (DebugGui::Button(Format("Sat: {0} ×{1} (~{2})", item->Name(), item->Count,
                                    ZelkItemDb::SellPrice(item->Def(), item->Count, item->Star))))
            UI::ZelkNotice::Tell("sat", inventory->ShopSell(item));
    if (DebugGui::Button("Kapat"))
        inventory->CloseShop();
}

void ZelkItemHotkeys::DrawBag() const
{
    // Leaves 10 free at the right edge: on a screen 1280 wide it runs from 860 to 1270.
    const DebugGui::Area area({float(Screen::Width()) - 420, 160, 410, 520}, DebugGui::Style::Box);
    DebugGui::Label("Envanter (F9) — " + inventory->Summary());
    const DebugGui::List list;
    DebugGui::Label("Ekipman:");
    for (const ItemPtr& item : inventory->Search(ZelkPanels::Equipment)) {
        const DebugGui::Row row;
        // In the equipment panel X is the dress position, so it gives the label and also tells
        // Unequip what to take off.
        DebugGui::Label(ZelkDressPos::Name(item->X) + ": " + item->Name(), 280);
        if (DebugGui::Button("Çıkar"))
            UI::ZelkNotice::Tell("çıkar", inventory->Unequip(item->X));
    }
    DebugGui::Label("Çanta:");
    for (const ItemPtr& item : inventory->Search(ZelkPanels::Bag)) {
        const DebugGui::Row row;
        const ZelkItemDef* def = item->Def();
        DebugGui::Label(Format("({0},{1}) {2} ×{3}", item->X, item->Y, item->Name(), item->Count), 200);
        // An item without a definition gets neither this button nor the next, but can still be
        // dropped. A negative UseCooldown also hides the second one.
        if (def && def->IsEquipment() && DebugGui::Button("Kuşan"))
            UI::ZelkNotice::Tell("kuşan", inventory->Equip(item));
        if (def && def->UseCooldown >= 0 && DebugGui::Button("Kullan"))
            UI::ZelkNotice::Tell("kullan", inventory->Use(item));
        if (DebugGui::Button("At"))
            UI::ZelkNotice::Tell("at", inventory->Drop(item));
    }
}

}
