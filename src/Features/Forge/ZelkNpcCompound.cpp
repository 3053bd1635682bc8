/*
 * Lets the player buy an NPC's fixed recipes with materials and money. Message 13281 brings five
 * group ids. Show turns them into pages from the recipe table and opens the first valid one.
 * Choose then picks a recipe, Recount works out how often the bag allows it, and Compose checks
 * and sends the request; a Made answer leads back to Recount. Chosen points into the current
 * page's Items, so pages may be refilled only after TurnTo has cleared it.
 */
#include "Features/Forge/ZelkNpcCompound.h"

#include "Base/Bytes.h"
#include "Base/Log.h"
#include "Base/Refusal.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Craft {

using Base::Format;
using Base::Refusal;
using Items::ZelkInventory;
using namespace Protocol::Game::FmiCmd;

ZelkNpcCompound::ZelkNpcCompound(Systems::ZelkLink& link) : ZelkModule(link)
{
    // Both lambdas look up the inventory at each call, so it may appear or vanish after this
    // module is built. Without it the bag counts as empty, while the money is -1, unknown, which
    // Compose doesn't hold against the player.
    Bag1Pieces = [](uint32_t id) { return ZelkInventory::Instance ? ZelkInventory::Instance->CountInBag(int32_t(id)) : 0; };
    SysAvMoney = [] {
        const auto& inventory = ZelkInventory::Instance;
        return inventory && inventory->Money >= 0 ? inventory->TotalMoney() : -1;
    };
}

ZelkNpcCompound::Table ZelkNpcCompound::Read(const GameData::Tables::ExcelBinTable& table)
{
    // From FirstStuff on, the columns come in pairs of id and count: material 0 is in columns 4
    // and 5, material 4 in 12 and 13.
    enum Column : int32_t { Group, Title, Product, Money, FirstStuff };
    Table rows;
    try {
        for (int32_t row = 0; row < table.RowCount(); row++) {
            Item recipe{.Row = row, .Money = table.GetInt(row, Money, 0), .ProductId = table.GetUInt(row, Product, NoId)};
            for (size_t i = 0; i < Stuffs; i++) {
                recipe.StuffIds[i] = table.GetUInt(row, FirstStuff + 2 * int32_t(i), NoId);
                recipe.StuffCounts[i] = table.GetInt(row, FirstStuff + 2 * int32_t(i) + 1, 0);
            }
            // A missing group becomes -1 and thus NoId, which FillPage never matches.
            rows.push_back({uint32_t(table.GetInt(row, Group, -1)), table.GetUInt(row, Title, NoId), recipe});
        }
    } catch (const std::exception& error) {
        // The rows read before the error are kept and returned.
        Base::Log::Warning(std::string("[NPC.SENTEZ] NpcCompondItemsTable: ") + error.what());
    }
    return rows;
}

const ZelkNpcCompound::Table& ZelkNpcCompound::Load()
{
    static Game::ZelkClientData::Cached<Table> rows([] {
        const auto table = Game::ZelkClientData::Table("NpcCompondItemsTable");
        return table ? Read(*table) : Table();
    });
    return *rows;
}

void ZelkNpcCompound::FillPage(Page& page, uint32_t group, const Table& rows)
{
    page.Clear();
    for (const TableRow& row : rows) {
        if (group == NoId || row.GroupId != group)
            continue;
        // Only the first matching row finds GroupId still at NoId, so it alone gives the page its
        // title. The rows of a group needn't be adjacent.
        if (std::exchange(page.GroupId, group) == NoId)
            page.TitleId = row.TitleId;
        // A row without a product ends the page instead of being skipped, as does the 48th recipe.
        // The title is set by then, so even a page without recipes can be turned to.
        if (row.Recipe.ProductId == NoId || page.Items.size() == MaxItems)
            return;
        page.Items.push_back(row.Recipe);
    }
}

// The scarcest material decides. With 7 of one that takes 2, and 4 of one that takes 1, the result
// is min(49, 3, 4) = 3. A recipe that takes nothing gives MaxCount.
int32_t ZelkNpcCompound::Possible(const Item& item, const Pieces& pieces, Flags* enough)
{
    int32_t possible = MaxCount;
    for (size_t i = 0; i < Stuffs; i++) {
        const bool used = item.StuffIds[i] != NoId;
        const int32_t have = used ? pieces(item.StuffIds[i]) : 0, needed = item.StuffCounts[i];
        if (enough)
            (*enough)[i] = have >= needed;
        // An unused slot or a count of 0 sets no limit, and the test also keeps the division from
        // a zero divisor.
        if (used && needed > 0)
            possible = std::min(possible, have / needed);
    }
    return possible;
}

void ZelkNpcCompound::ClearInfo()
{
    StuffEnough = {};
    InputCount = 1;
    PossibleCount = 0;
}

void ZelkNpcCompound::TurnTo(int32_t page)
{
    ClearInfo();
    Chosen = nullptr;
    CurrentPage = page;
}

void ZelkNpcCompound::Show(std::span<const uint32_t> groups)
{
    // Must come before FillPage, which clears the vectors that Chosen points into. A CurrentPage
    // of -1 also lets SetPage accept page 0 again when it was the one shown before.
    TurnTo(-1);
    for (size_t i = 0; i < Groups; i++)
        FillPage(Pages[i], i < groups.size() ? groups[i] : NoId, Load());
    for (int32_t page = 0; page < Groups; page++)
        if (SetPage(page)) {
            _open = true;
            return Opened.Raise();
        }
    Ev("13281 geçerli grup yok → pencere açılmaz", true);
    Close();
}

bool ZelkNpcCompound::SetPage(int32_t index)
{
    // A page without a title had no row for its group, and can't be shown.
    if (index < 0 || index >= Groups || index == CurrentPage || Pages[size_t(index)].TitleId == NoId)
        return false;
    TurnTo(index);
    PageChanged.Raise();
    return true;
}

bool ZelkNpcCompound::Choose(int32_t index)
{
    if (CurrentPage < 0)
        return false;
    const std::vector<Item>& recipes = Pages[size_t(CurrentPage)].Items;
    // The cast makes a negative index huge, so one comparison rejects both ends. InputCount
    // survives a change of recipe; only turning the page resets it.
    if (size_t(index) >= recipes.size() || Chosen == &recipes[size_t(index)])
        return false;
    Chosen = &recipes[size_t(index)];
    Recount();
    return true;
}

void ZelkNpcCompound::Recount()
{
    if (!Chosen)
        return;
    PossibleCount = Possible(*Chosen, Bag1Pieces, &StuffEnough);
    ChoiceChanged.Raise();
}

void ZelkNpcCompound::Ball(uint32_t textId) const { Tell(UI::ZelkNotice::Kind::Floating, "npcsentez", textId, "I.NPC_SENTEZ"); }

Refusal ZelkNpcCompound::Compose()
{
    const auto refuse = [&](uint32_t textId, const char* reason) {
        Ball(textId);
        return Refusal::Told(reason);
    };
    if (!Chosen)
        return refuse(NoChoiceText, "seçim yok");
    if (InputCount < 1)
        return "adet 0";
    if (PossibleCount < InputCount)
        return refuse(NotEnoughStuffText, "malzeme yetmiyor");
    // Money below 0 is unknown and passes. For 2 pieces at 3 gold each, the player needs 2 × 3 ×
    // 10000 = 60000 copper.
    if (const int64_t money = SysAvMoney(); money >= 0 && money < Chosen->Price(InputCount))
        return refuse(NoMoneyText, "para yetmiyor");
    Link.Raw(
        FMI_CTOS_ER_COMMON_COMPOUD, Make, uint16_t(InputCount), None,
        Protocol::Game::ArchiveExtensions::Pack(Chosen->ProductId, Chosen->Row, CurrentPage),
        Format("4801 NPC birleştirme {0} × {1} (satır {2}, sayfa {3})", Chosen->ProductId, InputCount, Chosen->Row, CurrentPage));
    return {};
}

void ZelkNpcCompound::Close()
{
    TurnTo(-1);
    // Sent even if the window never opened, as when Show finds no valid group. Closed is raised
    // only for a window that was open, and _open is already false by then, so a listener that
    // calls Close again gets no second event.
    Link.Raw(FMI_CTOS_ER_COMMON_COMPOUD, End, None, None, {}, "4801 NPC birleştirme kapandı");
    if (std::exchange(_open, false))
        Closed.Raise();
}

void ZelkNpcCompound::OnGroups(std::string_view data)
{
    std::array<uint32_t, Groups> groups;
    // Five ids of four bytes make 20 bytes; with another size the whole message is dropped and the
    // window stays as it was.
    if (data.size() != sizeof groups)
        return Ev(Format("13281 {0} B (20 beklenir)", data.size()), true);
    std::string line;
    for (size_t i = 0; i < Groups; i++) {
        groups[i] = Base::LoadOr<uint32_t>(data, i * sizeof(uint32_t), NoId);
        line += (i ? ", " : "") + std::to_string(groups[i]);
    }
    Ev("13281 NPC birleştirme grupları " + line);
    Show(groups);
}

void ZelkNpcCompound::OnEvent(const Net::NetEvent& e)
{
    // Only Made changes the bag's counts shown here; after Failed the choice and its numbers stay.
    if (const auto* offer = Is(e, FMI_STOC_NPC_COMMONCOMPOUD_BEGINE))
        OnGroups(offer->Data);
    else if (const auto* answer = Is(e, FMI_STOC_NPC_COMMONCOMPOUD_DEAL); answer && answer->Para1 == Made)
        Recount();
}

void ZelkNpcCompound::OnLeftWorld()
{
    // Unlike Close, this sends no message and raises no event.
    TurnTo(-1);
    _open = false;
}

}
