/*
 * Puts bags and purses into a known state by typing chat commands, then waits until the item data
 * of the account concerned shows the effect. EcoGive leaves its result in `given`, which the next
 * call overwrites.
 */
#include "SelfTests/Social/EconomyPart.h"

#include <set>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {
std::string Who(const OtherPlayer* player) { return player ? "B" : "A"; }
}

Routine EconomyPart::EcoClearIfFull(OtherPlayer* player, size_t limit, int32_t without)
{
    const auto& items = ItemsOf(player);
    const size_t before = items.Bag().size();
    // With a limit of 18, a bag of 18 is left alone and one of 19 is emptied. A single thing of
    // the kind `without` is enough to empty even a small bag; 0 switches that test off.
    if (before <= limit && (without == 0 || items.CountInBag(without) < 1))
        co_return;
    Say(player, ".clear");
    co_await WaitFor([&] { return items.Bag().size() < before; }, 6, Who(player) + " .clear", Soft);
    co_await Seconds(0.5);
}

Routine EconomyPart::EcoMoney(OtherPlayer* player, int64_t amount)
{
    const auto& items = ItemsOf(player);
    Say(player, Format(".freemoney {0}", amount));
    co_await WaitFor([&] { return items.FreeMoney == amount; }, 6,
                     Format("{0} .freemoney {1} → 13012 serbest {2}", Who(player), amount, amount));
}

Routine EconomyPart::EcoGive(OtherPlayer* player, int32_t excelId, int32_t count)
{
    const auto& items = ItemsOf(player);
    // The Erids already in the bag are noted first, so that an older thing of the same kind is not
    // taken for the new one.
    std::set<uint32_t> old;
    for (const auto& item : items.Bag())
        old.insert(item->Erid);
    const auto fresh = [&]() -> Items::ItemPtr {
        for (const auto& item : items.Bag())
            if (item->ExcelId == excelId && !old.contains(item->Erid))
                return item;
        return nullptr;
    };
    Say(player, count < 2 ? Format(".item {0}", excelId) : Format(".item {0} {1}", excelId, count));
    co_await WaitFor([&] { return fresh() != nullptr; }, 6, Format("{0} .item {1}", Who(player), excelId));
    given = fresh();
}

}
