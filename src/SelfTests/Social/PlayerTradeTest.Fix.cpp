/*
 * Runs a single trade of potion stacks whose sizes are given as text, to try out particular
 * combinations. The stacks are picked by exact count from both bags, offered, agreed on through
 * the steps shared with the other trade tests, and then looked for in the opposite bag.
 */
#include "SelfTests/Social/PlayerTradeTest.h"
#include "Base/Errors.h"
#include "Base/Numbers.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkTrade.h"
#include "UI/Trade/ZelkTradeUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

// Parses one stack size; text that is not a number throws, and the message shows the expected
// form.
int32_t Size(std::string_view text)
{
    const auto size = Base::ParseInt(text);
    if (!size)
        throw Base::ArgumentError(Format("'{0}': A:B+B bekleniyordu", text));
    return *size;
}

}

/// "3:2+2": A's stack of three against two of B's with two each.
Routine PlayerTradeTest::FixPotions(std::string spec)
{
    // "3:2+2" gives "3" and "2+2". Without a colon both min calls keep the positions within the
    // text, so "3" gives "3" and an empty second part. The views point into spec, which is taken
    // by value and so lives as long as the coroutine.
    const size_t colon = std::min(spec.find(':'), spec.size());
    const std::string_view ofA = std::string_view(spec).substr(0, colon),
                           ofB = std::string_view(spec).substr(std::min(colon + 1, spec.size()));
    // Takes the first stack of exactly this size out of the list, so that "2+2" yields two
    // different stacks; null if there is none.
    const auto take = [](std::vector<ItemPtr>& stacks, int32_t size) -> ItemPtr {
        const auto stack = std::ranges::find(stacks, size, [](const ItemPtr& item) { return item->Count; });
        if (stack == stacks.end())
            return nullptr;
        const ItemPtr taken = *stack;
        stacks.erase(stack);
        return taken;
    };
    std::vector<ItemPtr> stacksA = StacksOf(inventory->InPanel(Items::ZelkPanels::Bag), Potion),
                         stacksB = StacksOf(SB->Trade->Items.Bag(), Potion), chosen;
    const auto counts = [](const std::vector<ItemPtr>& stacks) {
        std::vector<int32_t> all;
        for (const ItemPtr& stack : stacks)
            all.push_back(stack->Count);
        return List(all, ",");
    };
    Step("iksir yığınları — A: " + counts(stacksA) + "; B: " + counts(stacksB));
    const ItemPtr own = take(stacksA, Size(ofA));
    const auto sizes = Base::Split(ofB, '+');
    for (const std::string_view size : sizes)
        if (const ItemPtr stack = take(stacksB, Size(size)))
            chosen.push_back(stack);
    // Missing stacks of B were skipped above, so fewer chosen than asked means that at least one
    // was not found.
    if (!own || chosen.size() < sizes.size())
        co_return Fail(Format("yığın yok: A {0} {1}, B {2} {3}/{4}", ofA, own != nullptr, ofB, chosen.size(), sizes.size()));

    co_await OpenTrade("düzeltme");
    if (!Window().Open())
        co_return;
    Offer(own);
    for (const ItemPtr& stack : chosen) {
        Try(B().AddItem(stack));
        co_await Seconds(0.3);
    }
    // For "3:2+2" the window must show one item of A and two of B before anyone locks.
    co_await WaitFor([&] { return Window().MyShown == 1 && Window().PeerShown == int32_t(chosen.size()); }, 10,
                     "düzeltme teklifleri");
    co_await Agree("düzeltme");
    co_await Seconds(1.5);
    // Each stack is looked up by its Erid on the other side, so a different stack of equal size
    // would not pass.
    Check(SB->Trade->Items.Find(own->Erid)
              && std::ranges::all_of(chosen, [this](const ItemPtr& stack) { return inventory->Find(stack->Erid) != nullptr; }),
          Format("A'nın {0} iksiri B'de, B'nin {1} yığını A'da", own->Count, chosen.size()));
    Step("sonra — A: " + SnapA() + "; B: " + SnapB());
}

}
