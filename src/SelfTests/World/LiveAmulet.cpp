/*
 * Switches an amulet from the bag over and back, and compares the request, the answer and the
 * state of the item each time. Without an amulet the part is skipped, unless the command line
 * allows test commands; then one is granted, used and deleted again. An amulet that the character
 * already had is left in the bag.
 */
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/World/LivePart.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ItemPtr;
using Items::ZelkInventory;

namespace {

/// An amulet is switched on and off again.
class LiveAmulet final : public LivePart {
    // Gives the first amulet in the bag, or null. Items without Raw are passed over, because
    // Toggle reads and compares Raw->Active.
    static ItemPtr Find()
    {
        const auto is = [](const Items::ZelkItem& item) { return ZelkInventory::IsAmulet(item.ExcelId) && item.Raw; };
        const Items::ItemList amulets = ZelkInventory::Instance->Search(Items::ZelkPanels::Bag, is);
        return amulets.empty() ? nullptr : amulets.front();
    }

    Routine Steps() override
    {
        const auto bag = ZelkInventory::Instance;
        Check(bool(bag), "8 envanter");
        if (!bag)
            co_return;
        if (!Find() && !IsGiven(WithGm))
            co_return Skip("8 muska", "çantada muska (IsAmulet: eşya tablosu sütun 37) yok; -zelkF2Gm ile eklenir");
        // Decides on the cleaning up as well: only an amulet granted here is deleted at the end.
        const bool isGranted = !Find();
        if (isGranted)
            co_await Grant();
        if (const ItemPtr amulet = Find()) {
            // Both are noted while the item is surely there. The count includes the granted
            // amulet, so after the deletion it must be lower, such as 0 after 1.
            const int32_t kind = amulet->ExcelId, count = bag->CountInBag(kind);
            co_await Toggle(amulet);
            if (isGranted) {
                Chat(Format(".delitem {0}", kind));
                co_await WaitFor([&] { return bag->CountInBag(kind) < count; }, 5, "8 muska çantadan çıktı");
            }
        }
    }

    // Picks an amulet from the item table and has it granted. Each failure is reported here, and
    // Steps then finds no amulet and does nothing more.
    Routine Grant()
    {
        const int32_t level = client->combat ? client->combat->Level : 0;
        const Items::ZelkItemTipRow* best = nullptr;
        // Pairs compare their first part first, and false comes before true: amulets within the
        // level win, and among them the lowest Id. At level 50, rows of level 60 with Id 5, level
        // 40 with Id 9 and level 30 with Id 12 give Id 9. If none is within the level, the lowest
        // Id of all is taken.
        const auto rank = [level](const Items::ZelkItemTipRow* row) { return std::pair(row->NeedLevel > level, row->Id); };
        for (const auto* const row : Items::ZelkItemTipData::All())
            if (ZelkInventory::IsAmulet(row->Id) && Items::ZelkItemDb::Get(row->Id) && (!best || rank(row) < rank(best)))
                best = row;
        if (!best)
            co_return Fail("8 muska: GM: eşya tablosunda IsAmulet olan eşya yok");
        if (ZelkInventory::Instance->FreeBagCells() == 0)
            co_return Fail("8 muska: GM: çantada boş hücre yok");
        co_await GrantItem(best->Id, "8");
        co_await Frames(1);
        if (!Find())
            Fail(Format("8 muska: GM «.item {0} 1» çantaya muska getirmedi (sunucuda test komutları kapalı olabilir)", best->Id));
    }

    // The item is taken by value, so the pointer stays valid while the routine waits.
    Routine Toggle(ItemPtr item)
    {
        const auto bag = ZelkInventory::Instance;
        // Any state but 0 counts as on: from 0 the request must carry 1, from anything else 0.
        const int32_t was = item->Raw->Active, wanted = was == 0;
        Records since(*this);
        const auto answered = [&](int32_t count) { return since.Received(Answered) >= count; };
        // Reads the latest answer at each call, so the same function serves both switches. Before
        // any answer it gives -1.
        const auto code = [&] {
            const auto* const answer = since.LastReceived(Answered);
            return answer ? int32_t(answer->Para3) : -1;
        };
        // The counter of the inventory is noted before the switch, so the wait ends with a new
        // answer and not with an old one.
        const int32_t returns = bag->TalismanReturns;
        bag->ToggleTalisman(item);
        co_await Await([&] { return bag->TalismanReturns > returns; }, 5);
        const auto* const sent = since.LastSent(Protocol::Game::FmiCmd::FMI_CTOS_ER_ACTIVE_ITEM);
        Check(since.Sent(Protocol::Game::FmiCmd::FMI_CTOS_ER_ACTIVE_ITEM) == 1 && sent->P1 == item->Panel && sent->P2 == wanted,
              Format("8 4519 {{{0}, {1}}} gitti: {2} ({3}) çanta ({4}, {5}), önceki etkin {6}", item->Panel, wanted,
                     Items::ZelkItemDb::Name(item->ExcelId), item->ExcelId, item->X, item->Y, was));
        const uint32_t text = ZelkInventory::TalismanReturnTextId(code());
        Check(answered(1) && bag->TalismanReturns == returns + 1,
              Format("8 5 sn içinde 13707 (TalismanReturned): kod {0}, etkin {1}{2}", code(), item->Raw->Active,
                     text ? Format(", metin {0}", text) : ""));
        Check(item->Raw->Active == wanted, "8 muskanın durumu değişti");
        // If the server left the state as it was, a second switch would not undo anything but turn
        // the amulet over, so the routine stops here.
        if (item->Raw->Active == was)
            co_return Step(Format("8 sunucu durumu değiştirmedi (kod {0}) → geri alma gerekmedi", code()));
        bag->ToggleTalisman(item);
        co_await Await([&] { return bag->TalismanReturns > returns + 1; }, 5);
        const uint32_t refusal = ZelkInventory::TalismanReturnTextId(code());
        // Two answers in all since the start, and the state must be the first one again.
        Check(answered(2) && item->Raw->Active == was,
              Format("8 geri kapatma: 13707 kod {0}, etkin {1}{2}", code(), item->Raw->Active,
                     refusal ? Format(" (sunucu kapatmayı reddetti; metin {0})", refusal) : " (eski duruma dönüldü)"));
    }

    static constexpr uint16_t Answered = 13707;
};

const Scenario::Entry<LiveAmulet> liveAmulet({.Kind = ScenarioKind::Hosted, .Host = LivePart::Host, .Order = 8});

}

}
