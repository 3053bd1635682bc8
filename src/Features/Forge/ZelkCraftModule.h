#pragma once

#include "Base/Refusal.h"
#include "Features/Items/ZelkWorkPanel.h"

namespace Zelk::Ztl {

using Items::ItemList;
using Items::ItemPtr;

/// A module that has items worked on at the server: what they all do with money, refusals and their cells.
///
///     if (!Anvil.At(0))
///         return Warn(NoItemText, "A.40");
///     preview.Block = MoneyBlock(preview.Cost);
class ZelkCraftModule : public Systems::ZelkModule {
public:
    static constexpr int64_t Gold = 10000;    // in copper

    Economy::ZelkEcoItems& Items;

    int64_t Money() const;    // bound and free together
    bool MoneyKnown() const { return Items.BoundMoney >= 0 || Items.FreeMoney >= 0; }
    bool Lacks(int64_t cost) const { return MoneyKnown() && Money() < cost; }    // what isn't known yet never refuses

protected:
    ZelkCraftModule(Systems::ZelkLink& link, std::string_view source);    // of its notices; a literal

    std::optional<std::string> MoneyBlock(int64_t cost) const;    // for a preview; none: it can be paid
    bool BagFull() const;

    Base::ToldNo Warn(uint32_t textId, std::string_view rule) const;
    Base::ToldNo Quietly(std::string_view line);         // only the log hears of it
    Base::ToldNo WithoutPrice(std::string_view line);    // nobody shall pay a price that he wasn't shown
    static Base::Refusal Outside();                      // of the world

    /// Moves an item into a cell, or `count` pieces of it (0: all). One that lies there already is fine; nothing is swapped.
    Base::Refusal Lay(const ItemPtr& item, int32_t panel, int32_t cell, int32_t count = 0);
    std::optional<int32_t> FirstEmpty(int32_t panel, int32_t first, int32_t last) const;
    ItemList Filled(int32_t panel, int32_t first, int32_t last) const;

    /// For the yes of a question: `send` runs only while the panel holds the very items that it holds now.
    std::function<void()> WhileSame(int32_t panel, std::function<void()> send);

private:
    std::string_view _source;
    std::shared_ptr<bool> _alive = std::make_shared<bool>();    // a question may outlive the connection
};

/// Which items lie where in a panel, and how many of each: equal while nothing was exchanged.
std::vector<std::array<uint32_t, 4>> ContentsOf(const Economy::ZelkEcoItems& items, int32_t panel);

}
