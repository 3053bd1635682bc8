#pragma once

#include "Base/Refusal.h"
#include "Engine/Core/Component.h"
#include "Features/Forge/ZelkRepair.h"
#include "UI/W5Kit/ZelkW5Follower.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkShopUi;

/// The buttons below the shop window: a smith's repairs, and the modes in which a click on an item repairs or sells it.
class ZelkRepairBar : public Engine::Component {
public:
    enum Place { All, Body, One, Sell, Count };
    static constexpr uint32_t CursedText = 17251, CannotRepairText = 26802;
    static inline Ref<ZelkRepairBar> Instance;
    static inline bool OneMode = false, SellMode = false;    // never both

    ZelkRepairBar();
    static Ref<ZelkRepairBar> Attach(const Ref<ZelkShopUi>& shop, const Ref<ZelkGameClient>& client);
    static Zelk::Repair::ZelkRepair* Repair();

    Ref<Box> Bar;
    std::array<Ref<Button>, Count> Buttons;
    std::array<Ref<Label>, Count> Labels;
    std::string LastResult;

    bool Visible() const;
    bool RepairShown() const;
    void Do(Zelk::Repair::ZelkRepairKind kind);
    void ToggleOne() { Toggle(OneMode, SellMode); }
    void ToggleSell() { Toggle(SellMode, OneMode); }
    void SetOne(bool on) { OneMode = on; }
    void SetSell(bool on) { SellMode = on; }
    bool CancelCurState();                                         // whether a mode ended
    bool RepairCell(const Items::ItemPtr& item, int32_t panel);    // whether the click was for this
    void Update() override;
    void Destroyed() override;

private:
    static void Toggle(bool& mode, bool& other);
    void Tell(const Base::Refusal& refusal);
    void ShowLegacy(bool smith);

    Ref<ZelkGameClient> _client;
    Ref<ZelkShopUi> _shop;
    ZelkW5Follower<Zelk::Repair::ZelkRepair> _repair;
    Color _plain;    // of a button whose mode is off
};

}
