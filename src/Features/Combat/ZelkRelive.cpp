/*
 * Holds the rules for reviving a dead character: which panel to show, which step comes next, which
 * items can serve, and what it costs in time and money. Most functions decide from their arguments
 * alone; small readers such as PkLevel and Points fetch the player's values for them. Items go
 * from Scan through Group into a list of kinds, which Auto and Total work on. Little is remembered
 * between calls: the cached configuration and lastCost.
 */
#include "Features/Combat/ZelkRelive.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Features/Combat/ZelkBattleScenes.h"
#include "Features/Combat/ZelkPk.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkGameShop.h"
#include "Features/Trade/ZelkVip.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "GameData/Items/ItemIds.h"
#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::Game::ZelkRelive {

namespace {

// Indexed by the value of RedKind, so the rows must keep the order of that enum. Battle uses its
// description as the tip as well.
constexpr struct {
    uint32_t Title, Desc, Tip;
    const char* Button;
} RedTexts[] = {{TxtPrisonTitle, TxtPrisonDesc, TxtPrisonTip, "W5.DIRILT.UCRETLI"},
                {TxtArenaTitle, TxtArenaDesc, TxtArenaTip, "W5.DIRILT.KULLAN"},
                {TxtBattleTitle, TxtBattleDesc, TxtBattleDesc, "W5.DIRILT.DIRIL"}};

// The last cost found, which CostFor falls back on.
int32_t lastCost = 0;

const Systems::ZelkSystemSet* Modules() { return Systems::ZelkSystems::Modules(); }

std::map<int32_t, int32_t> ReadCosts()
{
    constexpr int32_t sceneColumn = 0, costColumn = 3;
    std::map<int32_t, int32_t> costs;
    // Without the table the map stays empty. Where a scene has several rows, emplace keeps the
    // first.
    if (const auto table = ZelkClientData::Table("ReliveSceneID"))
        for (int32_t row = 0; row < table->RowCount(); row++)
            costs.emplace(table->GetInt(row, sceneColumn, -1), table->GetInt(row, costColumn, 0));
    return costs;
}

}

// ---- the panels

Window Pick(int32_t pkLevel, int32_t scene, int32_t pkScene, bool battle)
{
    // Any one of the four reasons is enough for the red window: a red name, either of the two
    // scenes, or a battle.
    return pkLevel > 0 || scene == pkScene || scene == PvpScene || battle ? Window::Red : Window::Normal;
}

// The arena goes before a battle. Prison is what remains, so a red name elsewhere gets it too.
RedKind KindOf(int32_t scene, int32_t pkScene, bool battle)
{
    return scene == pkScene ? RedKind::Arena : battle ? RedKind::Battle : RedKind::Prison;
}

bool IsBattle(int32_t scene)
{
    // A negative scene is never a battle, even if a battle scene's own number came back negative.
    return scene >= 0 && (scene == ZelkBattleScenes::ABattleScene() || scene == ZelkBattleScenes::BBattleScene());
}

uint32_t RedTitle(RedKind kind) { return RedTexts[size_t(kind)].Title; }
uint32_t RedDesc(RedKind kind) { return RedTexts[size_t(kind)].Desc; }
uint32_t RedTip(RedKind kind) { return RedTexts[size_t(kind)].Tip; }
const char* RedButtonKey(RedKind kind) { return RedTexts[size_t(kind)].Button; }

// With 120 seconds, 90 are left 30 seconds after death; after 130 the result stays at 0.
int32_t DieSeconds(float sinceDeath, int32_t autoSeconds) { return std::max(Base::ToInt(float(autoSeconds) - sinceDeath), 0); }

// Within VipAskGap of the last question the level is passed on as 0, so that the choice falls to
// an item or points instead of asking again.
HereStep Here(int32_t vipLevel, float sinceVipAsk, bool hasItem)
{
    return AfterVipOk(sinceVipAsk > VipAskGap ? vipLevel : 0, hasItem);
}

HereStep AfterVipOk(int32_t vipLevel, bool hasItem)
{
    return vipLevel == FreeVipLevel ? HereStep::VipAsk : hasItem ? HereStep::UseItem : HereStep::AskPoints;
}

bool PointsOk(int32_t vipLevel, int64_t bindPoints, int64_t points)
{
    // One purse must cover the price alone; the two are not added up.
    return bindPoints >= InPlacePoints || points >= InPlacePoints || vipLevel == FreeVipLevel;
}

// ---- what the player has

int32_t VipLevel() { return Modules() ? Modules()->Vip->Level : 0; }
int32_t PkLevel() { return ZelkPk::Instance ? ZelkPk::Instance->SelfLevel() : 0; }
// Without the modules both purses read -1, which differs from an empty one.
int64_t Points() { return Modules() ? Modules()->Shop->TongBao : -1; }
int64_t BindPoints() { return Modules() ? Modules()->Shop->BindTongBao : -1; }

bool IsReliveItem(int32_t excelId)
{
    return GameData::Items::ItemIds::GetTableType(excelId) == GameData::Items::ItemTableType::Relive;
}

// The order matters, since FindById takes the first match. From two open bags on, the three middle
// panels are all searched, however many are open.
std::vector<int32_t> ScanPanels(int32_t openBags) { return openBags < 2 ? std::vector{1, 2} : std::vector{1, 23, 24, 25, 2}; }

Items::ItemList Scan(const Inventory& inventory)
{
    Items::ItemList items;
    if (inventory)
        for (const int32_t panel : ScanPanels(inventory->OpenBagCount))
            std::ranges::copy(inventory->Search(panel), std::back_inserter(items));
    return items;
}

// Merges stacks of the same item, in the order they first appear. A stack counts as at least one,
// so counts of 3 and 0 make 4. The wait comes from the first stack and is never negative.
std::vector<ReliveItem> Group(const std::vector<ReliveItem>& stacks)
{
    std::vector<ReliveItem> kinds;
    for (const ReliveItem& stack : stacks) {
        if (!IsReliveItem(stack.ExcelId))
            continue;
        auto kind = std::ranges::find(kinds, stack.ExcelId, &ReliveItem::ExcelId);
        // Inserting invalidates the old iterator, so the returned one must replace it before the
        // count is added.
        if (kind == kinds.end())
            kind = kinds.insert(kind, {stack.ExcelId, 0, std::max(stack.Wait, 0.0f)});
        kind->Count += std::max(stack.Count, 1);
    }
    return kinds;
}

std::vector<ReliveItem> Find(const Inventory& inventory)
{
    std::vector<ReliveItem> stacks;
    // An item without a definition gets a wait of 0 and is ready at once.
    for (const Items::ItemPtr& item : Scan(inventory))
        stacks.push_back({item->ExcelId, item->Count, item->Def() ? float(item->Def()->UseCooldown) : 0});
    return Group(stacks);
}

Items::ItemPtr FindById(const Inventory& inventory, int32_t excelId)
{
    for (const Items::ItemPtr& item : Scan(inventory))
        if (item->ExcelId == excelId)
            return item;
    return nullptr;
}

int32_t Total(const std::vector<ReliveItem>& items)
{
    int32_t total = 0;
    for (const ReliveItem& item : items)
        total += item.Count;
    return total;
}

// The free VIP level never spends items here; it only asks, once VipAutoEvery has passed.
// Otherwise the first item in the list whose wait is over is taken: with waits of 30 and 10 at
// second 15, that is the second one. excelId is 0 unless the answer is UseItem.
AutoStep Auto(int32_t vipLevel, float sinceBegin, const std::vector<ReliveItem>& items, int32_t& excelId)
{
    excelId = 0;
    if (vipLevel == FreeVipLevel)
        return sinceBegin >= VipAutoEvery ? AutoStep::VipAsk : AutoStep::None;
    const auto ready = std::ranges::find_if(items, [&](const ReliveItem& item) { return item.Wait <= sinceBegin; });
    if (ready == items.end())
        return AutoStep::None;
    excelId = ready->ExcelId;
    return AutoStep::UseItem;
}

// ---- times and costs

float CfgFloat(const Base::ConfigKey& key, float otherwise)
{
    // The first matching line with a readable number wins; an unreadable one is passed over and
    // the search goes on.
    for (const Base::ConfigText::Line& line : ZelkFormulaCfg::File().Lines())
        if (Base::EqualsIgnoreCase(line.Section, "GLB") && Base::EqualsIgnoreCase(line.Key, key.Name()))
            if (const auto value = Base::ConfigText::Float(line.Value))
                return *value;
    return otherwise;
}

float PlayerReliveTime()
{
    static ZelkClientData::Cached<float> seconds([] { return CfgFloat("PlayerReliveTime"_key, 10); });
    return *seconds;
}

int32_t AutoReliveTime()
{
    static ZelkClientData::Cached<int32_t> seconds([] { return Base::ToInt(CfgFloat("Auto_Relive_Time"_key, 120)); });
    return *seconds;
}

// No value means the scene isn't listed, which CostFor must tell apart from a listed cost of 0.
std::optional<int32_t> SceneMoney(int32_t scene)
{
    static ZelkClientData::Cached<std::map<int32_t, int32_t>> costs(&ReadCosts);
    return costs->contains(scene) ? std::optional(costs->at(scene)) : std::nullopt;
}

// A scene without a row keeps the previous cost: after one at 500, an unlisted scene also gives
// 500. The same happens when no lookup is passed. Before any cost is found it is 0.
int32_t CostFor(int32_t scene, const std::function<std::optional<int32_t>(int32_t)>& row)
{
    if (row)
        lastCost = row(scene).value_or(lastCost);
    return lastCost;
}

void ResetCostForTests() { lastCost = 0; }

// ---- texts

std::string MoneyStr(int64_t money, const std::function<std::string(uint32_t)>& text)
{
    constexpr uint32_t gold = 3522, silver = 3527, copper = 3538;
    std::string all;
    // Splits by hundreds: 123405 becomes 12 gold, 34 silver and 5 copper. Parts of zero are left
    // out, so an amount of 0 or less gives an empty string.
    for (const auto& [unit, amount] : {std::pair{gold, money / 10'000}, {silver, money / 100 % 100}, {copper, money % 100}})
        if (amount > 0)
            all += Fmt(text(unit), amount);
    return all;
}

// Fills the first %d only; a pattern without one comes back unchanged.
std::string Fmt(std::string pattern, int64_t value)
{
    if (const size_t at = pattern.find("%d"); at != pattern.npos)
        pattern.replace(at, 2, std::to_string(value));
    return pattern;
}

}
