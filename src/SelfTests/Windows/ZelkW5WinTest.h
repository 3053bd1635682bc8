#pragma once

#include "Features/Items/ZelkItem.h"
#include "SelfTests/Scenario.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::Items {
class ZelkInventory;
}
namespace Zelk::UI {
class ZelkItemCell;
class ZelkRepairBar;
class ZelkShopUi;
class ZelkTradeUi;
}

namespace Zelk::SelfTests {

/// Opens the standard windows one after the other, in either generation of the interface: what they show is what the modules
/// know, and what is done in them reaches the server once. Both generations write what they show into a file; the second one
/// compares its own with that of the first.
class ZelkW5WinTest final : public Scenario {
public:
    using Box = UI::Box;
    using Rect = Engine::Rect;
    template <typename T>
    using Ref = Engine::Ref<T>;

private:
    static constexpr int32_t TalkQuest = 20020, HuntQuest = 20022;

    Routine Steps() override;
    void Conclude() override;

    // ---- What all sections use: ZelkW5WinTest.cpp
    bool IsLegacy() const;
    UI::ZelkGameUi& Ui() const;
    static Items::ZelkInventory& Inventory();
    template <typename T>
    static T* Win()    // of the second generation; null while it isn't built
    {
        return UI::ZelkW5Windows::Instance ? UI::ZelkW5Windows::Instance->Find<T>() : nullptr;
    }
    void Data(const std::string& line);                 // '#' in front: it differs from run to run
    static std::string Line(std::string_view text);     // in one
    static std::string First(std::string_view text);    // its first line
    bool IsCentred(const Rect& rect) const;
    static std::string Place(const Ref<Box>& box);
    void RayCheck(const Ref<UI::ZelkItemCell>& cell, const std::string& what);
    bool CellMatches(const UI::ZelkItemCell& cell, const Items::ItemPtr& item, std::string& line) const;
    Ref<Box> TipBox() const;    // of the item that the pointer is on; unset: none is shown
    std::string TipText() const;
    std::string OwnTag(bool legacy) const;
    void CompareGenerations();
    Routine Relog();

    // ---- Bag and character: ZelkW5WinTest.Items.cpp, ZelkW5WinTest.Character.cpp
    Routine BagWindow();
    Ref<UI::ZelkItemCell> CheckBagCells();
    Routine PickUpAndPutBack(Ref<UI::ZelkItemCell> cell, Engine::Vec2 pointer, std::string what, std::string shot);
    Routine W5BagChecks();
    Routine EquipRoundTrip();
    Routine CharacterWindow();
    Routine W5CharChecks();
    void CheckAttributes();
    Routine CheckTitles();
    Routine CheckTitleDetail();

    // ---- The kit, and the Escape key: ZelkW5WinTest.Kit.cpp
    Routine W5KitChecks();
    void CheckListPool();
    Routine EscapeOrder();

    // ---- Quests, skills, map: ZelkW5WinTest.Logs.cpp
    Routine QuestLog();
    void CheckQuestDetail();
    Routine QuestTabs();
    Routine QuestLinkGo();
    Routine SkillWindow();
    Routine OtherSkills();
    Routine W5SkillChecks();
    void CheckStages();
    Routine WorldMap();

    // ---- The shop and the mall: ZelkW5WinTest.Shop.cpp
    Routine NpcShop();
    void CheckGoods(int32_t group);
    Routine CheckSelling();
    Routine CheckPrice();
    Routine W5ShopChecks();
    Routine BuyBack();
    Routine LargeShop(int32_t smallGroup);
    Routine Market();
    void CheckMarketFrame();
    Routine TryOnRoom();

    // ---- What the server opens, and trade: ZelkW5WinTest.Panels.cpp, ZelkW5WinTest.Trade.cpp
    Routine ServerPanels();
    Routine ServerGuides();
    Routine CarriedObject();
    Routine TradeRequests();
    Routine TradeBoxes();
    Routine LocalTrade();
    Routine RefusalsDuringTrade(Items::ItemPtr offered);

    std::vector<std::string> _data;
};

}
