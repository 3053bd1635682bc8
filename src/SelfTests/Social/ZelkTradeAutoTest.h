#pragma once

#include "Engine/Core/Scene.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Modules/ZelkModule.h"
#include "SelfTests/Players/OtherPlayer.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Items {
class ZelkInventory;
class ZelkItem;
}
namespace Zelk::UI {
class ZelkGameUi;
}

namespace Zelk::SelfTests {

/// The own player A does something with another one, B, who stands beside him: A as a player would, in his windows, and B
/// through his modules. What they do is a scenario of its own:
///
///     class FriendTest final : public ZelkTradeAutoTest { Routine Play() override; };
///     const Scenario::Entry<FriendTest> entry(ZelkTradeAutoTest::SpecOf("-zelkFriendTest"));
class ZelkTradeAutoTest : public Scenario {
public:
    static ScenarioSpec SpecOf(std::string_view name);

protected:
    using ItemPtr = std::shared_ptr<Items::ZelkItem>;
    static constexpr int32_t Potion = 411000, PeerGift = 150001;

    virtual Routine Play() = 0;

    Engine::Ref<Items::ZelkInventory> inventory;    // A's
    std::unique_ptr<OtherPlayer> PB;
    Systems::ZelkSystemSet *SA = nullptr, *SB = nullptr;
    std::string NameA() const { return SA->Link.SelfName(); }
    std::string NameB() const { return SB->Link.SelfName(); }
    UI::ZelkGameUi& Ui() const;

    static bool Swords();               // -zelkTradeSwords: the two trade swords that they have, and nothing is made for them
    bool NeedsLegacyHud();              // false is a failure: its windows are hidden otherwise
    Routine GiveB(int32_t excelId);     // unless he has one
    Routine AddMoney(int64_t least);    // for A, free and bound
    Routine Redrawn();                  // the windows have seen the last news
    std::string SnapA() const, SnapB() const;    // money and goods, without their places
    static std::string OneLine(std::string_view rows) { return Base::Replace(rows, "\n", " "); }

private:
    Routine Steps() final;
    Routine BringB();
    Routine TidyBags();
};

}
