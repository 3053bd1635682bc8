/*
 * Gives craft modules their shared checks and moves: whether money suffices, how a refusal is
 * told, and how items get into panel cells. Lay does the moving, while FirstEmpty and Filled scan
 * a range of cells with both ends included. WhileSame guards a delayed answer by comparing two
 * snapshots from ContentsOf.
 */
#include "Features/Forge/ZelkCraftModule.h"

#include "Base/Refusal.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"

namespace Zelk::Ztl {

using Base::Format;
using Base::Refusal;

ZelkCraftModule::ZelkCraftModule(Systems::ZelkLink& link, std::string_view source)
    : ZelkModule(link), Items(Economy::ZelkEcoItems::For(link)), _source(source)
{}

// A negative amount means not known yet and counts as 0, so -1 and 500 make 500.
int64_t ZelkCraftModule::Money() const { return std::max<int64_t>(0, Items.BoundMoney) + std::max<int64_t>(0, Items.FreeMoney); }

std::optional<std::string> ZelkCraftModule::MoneyBlock(int64_t cost) const
{
    return Lacks(cost) ? std::optional(Format("para yetmiyor ({0} < {1})", Money(), cost)) : std::nullopt;
}

bool ZelkCraftModule::BagFull() const { return !Items::ZelkWorkPanel::FreeBagCell(Items, Items::ZelkPanels::Bag); }

Base::ToldNo ZelkCraftModule::Warn(uint32_t textId, std::string_view rule) const
{
    return Tell(UI::ZelkNotice::Kind::Warning, _source, textId, rule);
}

Base::ToldNo ZelkCraftModule::Quietly(std::string_view line)
{
    Ev(line);
    return {};
}

// The player gets a notice, and `line` goes to the log alone.
Base::ToldNo ZelkCraftModule::WithoutPrice(std::string_view line)
{
    constexpr const char* text = "W5.ZTL.NO_PRICES";
    Tell(UI::ZelkNotice::Kind::Warning, _source, UI::ZelkUiText::T(text), text);
    return Quietly(line);
}

Refusal ZelkCraftModule::Outside() { return "oyunda değil"; }

Refusal ZelkCraftModule::Lay(const ItemPtr& item, int32_t panel, int32_t cell, int32_t count)
{
    if (!item || !Link.InWorld)
        return Refusal::Told();
    // This comes before the test for a full cell, or an item would be refused because of itself.
    if (item->Cell() == Items::ZelkCell{panel, cell, 0})
        return {};
    if (Items.At(panel, cell, 0))
        return Quietly(Format("koyma: ({0},{1}) dolu (sessiz)", panel, cell));
    // Of a stack of 10, a count of 3 is split off; 0 or 10 moves the whole stack.
    const bool whole = count < 1 || count >= item->Count;
    Refusal refusal = whole ? Items.Move(item, panel, cell, 0) : Items.Split(item, panel, cell, 0, count);
    if (refusal)
        Ev("koyma başarısız: " + refusal.Why());
    return refusal;
}

std::optional<int32_t> ZelkCraftModule::FirstEmpty(int32_t panel, int32_t first, int32_t last) const
{
    for (int32_t cell = first; cell <= last; cell++)
        if (!Items.At(panel, cell, 0))
            return cell;
    return std::nullopt;
}

ItemList ZelkCraftModule::Filled(int32_t panel, int32_t first, int32_t last) const
{
    ItemList items;
    for (int32_t cell = first; cell <= last; cell++)
        if (ItemPtr item = Items.At(panel, cell, 0))
            items.push_back(std::move(item));
    return items;
}

std::function<void()> ZelkCraftModule::WhileSame(int32_t panel, std::function<void()> send)
{
    // The snapshot is taken now, when the question is put, and compared when the answer comes.
    return [this, alive = std::weak_ptr(_alive), panel, asked = ContentsOf(Items, panel), send = std::move(send)] {
        // The weak pointer is tested first: once the module is gone, Link and the other members
        // must not be touched.
        if (alive.expired() || !Link.InWorld)
            return;
        if (ContentsOf(Items, panel) == asked)
            return send();
        Ev(Format("onay: panel {0} sorudan sonra değişti, gönderilmedi", panel), true);
        Tell(_source, Items::ZelkWorkPanel::HasMoved);
    };
}

std::vector<std::array<uint32_t, 4>> ContentsOf(const Economy::ZelkEcoItems& items, int32_t panel)
{
    std::vector<std::array<uint32_t, 4>> contents;
    for (const ItemPtr& item : items.InPanel(panel))
        contents.push_back({uint32_t(item->X), item->Erid, uint32_t(item->ExcelId), uint32_t(item->Count)});
    // Sorted, so that the order in which InPanel lists the items doesn't count as a change.
    std::ranges::sort(contents);
    return contents;
}

}
