/*
 * Uses, spends and puts down the things that a quest hands out. Each routine notes the state of
 * the quest or the count of the item, acts as a player would, and waits for that value to change,
 * since the change is what shows that the action worked. Held finds the item and UseFromBag clicks
 * it for both UseItemAt and ItemSkillOn. What doesn't work is reported as an issue, and the run
 * goes on.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Travel/ZelkRide.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Hands.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Items::ItemPtr;
using Items::ZelkInventory;
namespace ZelkPanels = Items::ZelkPanels;

/// Ready to be used: neither worn nor stored away. Null: none.
ItemPtr ZelkQuestPathTest::Held(int32_t excel)
{
    // The first match in the inventory's order wins. A copy that is worn or stored is passed over,
    // so null can also mean that he owns one out of reach.
    for (const ItemPtr& item : ZelkInventory::Instance->All())
        if (item->ExcelId == excel && (item->Panel == ZelkPanels::Bag || item->Panel == ZelkPanels::Special))
            return item;
    return nullptr;
}

/// By a right click. The special bag has no cells there.
Routine ZelkQuestPathTest::UseFromBag(ItemPtr item)
{
    const auto bag = client->ui->Items;
    bag->OpenBag();
    co_await Seconds(0.5);
    // The window must be open before its cells are searched. An item without a cell there is used
    // directly through the inventory.
    if (const auto cell = bag->FindCell(item->Panel, item->X, item->Y)) {
        co_await Hands::Click(cell->Rect(), Hands::RightButton);
    } else {
        Warn(Format("{0} hücresi çanta penceresinde yok (panel {1}) → Use()", item->ExcelId, item->Panel));
        ZelkInventory::Instance->Use(item).Drop();    // the quest tells
    }
    co_await Seconds(0.3);
    bag->CloseAll();
}

/// Where the quest wants it.
Routine ZelkQuestPathTest::UseItemAt(Quest m, int32_t excel, Vec2 place)
{
    constexpr float near = 3;
    co_await WalkTo(place, near, "eşya kullanma noktasına yürü");
    // Looked up after the walk, so that the item is the one he holds on arrival.
    const ItemPtr item = Held(excel);
    if (!item)
        co_return co_await Issue("esya", std::to_string(excel),
                                 Format("kullanılacak görev eşyası {0} çantada/özel çantada yok", excel));
    // Taken before the click, as a quick answer from the server would otherwise already be part of
    // it and no change would be seen.
    const std::string before = State(m->Id);
    const auto hasMoved = [&] { return State(m->Id) != before; };
    co_await UseFromBag(item);
    co_await WaitFor(hasMoved, 6, Format("eşya {0} kullanıldı", excel), Soft);
    // The key gets a `k` at its end: for item 30001, `30001` means that it was missing and
    // `30001k` that it was used without effect.
    if (!hasMoved())
        co_await Issue("esya", Format("{0}k", excel),
                       Format("görev eşyası {0} ({1}, {2}) çevresinde kullanıldı ama görev ilerlemedi", excel, place.X, place.Y));
}

/// Against whoever is selected. One that is used has to be spent.
Routine ZelkQuestPathTest::ItemSkillOn(int32_t excel, Npc target)
{
    constexpr float near = 6;
    const ItemPtr item = Held(excel);
    if (!item)
        co_return Step(Format("eşya becerisi: {0} çantada yok (tükendi), onsuz dövüşülüyor", excel));
    const auto* const def = item->Def();
    // A missing definition gives skill -1, which only appears in the messages. The attempt is made
    // all the same.
    const int32_t skill = def ? def->SkillId : -1, count = item->Count;
    // The id and names are copied because the item may be gone from the inventory once it is
    // spent.
    const uint32_t erid = item->Erid;
    const std::string name = item->Name(), victim = target->displayName;
    const auto left = [erid] {
        const ItemPtr now = ZelkInventory::Instance->Find(erid);
        // An item that can't be found counts as 0, so using up the last one is noticed too: 1
        // before and 0 now is less, just as 4 is less than 5.
        return now ? now->Count : 0;
    };
    co_await WalkTo(target->Pos2(), near);
    // The click on the item names no target, so the selection has to be made before it.
    client->combat->SelectTarget(target);
    co_await UseFromBag(item);
    co_await WaitFor([&] { return left() < count; }, 4, Format("eşya becerisi {0}", excel), Soft);
    const bool isSpent = left() < count;
    Step(Format("eşya becerisi {0} '{1}' (beceri {2}) → '{3}': {4}", excel, name, skill, victim,
                isSpent ? Format("kullanıldı ({0} → {1})", count, left()) : "KULLANILMADI"));
    if (!isSpent)
        co_await Issue("esya_becerisi", std::to_string(excel),
                       Format("eşya becerisi: '{0}' ({1}, beceri {2}) hedef seçiliyken sağ tıkla kullanılamadı — istemcide eşya "
                              "becerisi (212 eşya ERID'iyle) yok; onsuz dövüşülüyor",
                              name, excel, skill));
}

/// What he carries on his back.
Routine ZelkQuestPathTest::PutDownAt(Quest m, Vec2 place)
{
    constexpr float near = 4;
    const auto ride = Game::ZelkRide::Instance;
    const std::string before = State(m->Id);
    co_await WalkTo(place, near, "taşıyarak bırakma noktasına yürü");
    // He may have died on the way. Then there is nothing to put down, and that isn't reported as
    // an issue here.
    if (client->combat->Dead())
        co_return;
    std::string why;
    // `why` receives the reason if the request is refused. The waits follow either way, and their
    // result is judged by the state of the ride.
    const bool isSent = Taken(ride->PutDown(), why);
    co_await WaitFor([&] { return !ride->IsCarrying(); }, 6, "eşya bırakıldı (NUCL_RIDE 0)", Soft);
    co_await WaitFor([&] { return State(m->Id) != before; }, 4, "bırakma görevi ilerletti", Soft);
    Step(Format("taşınan eşya ({0}, {1}) yakınında bırakıldı: {2}, taşıyor {3} → {4}", place.X, place.Y,
                isSent ? "4322 {0}" : why, ride->IsCarrying(), State(m->Id)));
    // Only a load that is still on his back is an issue. A quest that hasn't moved on is just
    // visible in the step above.
    if (ride->IsCarrying())
        co_await Issue("tasima", std::to_string(m->Id), "taşınan eşya bırakılamadı (" + why + ")");
}

}
