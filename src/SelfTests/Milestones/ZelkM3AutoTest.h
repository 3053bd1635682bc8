#pragma once

#include "SelfTests/Scenario.h"

namespace Zelk::Economy {
class ZelkDepot;
}
namespace Zelk::Items {
class ZelkInventory;
}
namespace Zelk::Systems {
class ZelkSystemSet;
}
namespace Zelk::UI {
class ZelkBagUi;
class ZelkGameUi;
class ZelkItemCell;
}

namespace Zelk::SelfTests {

/// What a character has, and what he can do with it: bag, attributes, privileges, settings, titles, a shop, and a depot.
class ZelkM3AutoTest final : public Scenario {
    static constexpr int32_t Potion = 411000, Sword = 150001;

    Routine Steps() override;
    void CheckCells();
    Routine Arrange();
    Routine Attributes();
    Routine Allot();
    Routine Privileges();
    Routine Settings();
    Routine SettingsOfOld();
    Routine Titles();
    Routine CheckMoneyAndName();
    Routine Equip();
    Routine Shop();
    Routine Buy();
    Routine Sell();
    Routine Drink();

    // ---- The depot: ZelkM3AutoTest.Depot.cpp
    Routine Depot();
    Routine OpenDepot();
    Routine MoveItem();
    Routine MoveMoney();
    void PressLock();
    Routine SetPassword();
    Routine AskedForPassword();
    Routine RemovePassword();

    UI::ZelkGameUi& Ui() const;
    UI::ZelkBagUi& Windows() const;    // of the bag and the equipment
    static Items::ZelkInventory& Bag();
    static Systems::ZelkSystemSet& Modules();
    static Economy::ZelkDepot& Store();
    void RightClick(int32_t item);    // in the bag
    Engine::Ref<UI::ZelkItemCell> CellOf(int32_t item) const;
};

}
