/*
 * Sets the stage for scenarios between A and a second player, B, and then hands over to the
 * subclass's Play. Steps fetches A's inventory and modules, brings B to A's side, clears leftovers
 * from both bags and logs what each side owns. Play is reached only when the user interface and
 * A's modules exist and B is in the world, so it may use them without asking again. The other
 * methods are helpers for Play.
 */
#include "SelfTests/Social/ZelkTradeAutoTest.h"

#include "Engine/Core/Application.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Trade/ZelkTrade.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "UI/Hud/HudLook.h"
#include "UI/ZelkGameUi.h"

#include <map>

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
namespace Application = Engine::Application;

namespace {

/// What self-tests leave in bags.
constexpr int32_t JunkItems[] = {150001, 659900, 412000, 423128, 423129, 586300, 586000,
                                 582000, 310201, 290017, 424739, 490001, 590208, 590471};

// Adds up the stacks of one id and sorts by id, so bags with the same goods give the same text
// however they are split. Stacks of 3 and 2 of item 411000 read "411000×5". A count below 1 is
// taken as 1.
std::string Tell(int64_t free, int64_t bound, const Items::ItemList& bag)
{
    std::map<int32_t, int32_t> counts;
    for (const Items::ItemPtr& item : bag)
        counts[item->ExcelId] += std::max(1, item->Count);
    std::string text = Format("para {0}/{1}, çanta", free, bound);
    for (const auto& [id, count] : counts)
        text += Format(" {0}×{1}", id, count);
    return text;
}

}

// Only the switch differs between the scenarios made with this, so they share one report name.
ScenarioSpec ZelkTradeAutoTest::SpecOf(std::string_view name)
{
    return {.Switch = name,
            .Tag = "[ZELK-TICARET]",
            .Report = "ui_ticaret.txt",
            .Form = ReportForm::Lines,
            .Width = 1920,
            .Height = 1080,
            .LogInSeconds = 90};
}

bool ZelkTradeAutoTest::Swords() { return Application::HasArgument("-zelkTradeSwords"); }

UI::ZelkGameUi& ZelkTradeAutoTest::Ui() const { return *client->ui; }

Routine ZelkTradeAutoTest::Steps()
{
    inventory = Items::ZelkInventory::Instance;
    SA = Systems::ZelkSystems::Modules();
    Check(client->ui && client->ui->Trade && SA, "ticaret penceresi + ZelkTrade");
    // Ui() dereferences client->ui, and the steps below dereference SA.
    if (!client->ui || !SA)
        co_return;
    // Refused before B logs in and before TidyBags deletes anything.
    if (Swords() && !Application::HasArgument("-zelkTradeKeep"))
        co_return Fail("-zelkTradeSwords yalnız -zelkTradeKeep ile: çantalar temizlenirken kılıçlar silinir");
    // TidyBags and the snapshots count what is in the bag, which means nothing until it has
    // loaded.
    co_await WaitFor([this] { return inventory->BagLoaded(); }, 20, "A çantası");
    co_await BringB();
    if (!PB->InWorld())
        co_return;
    co_await TidyBags();
    Step("önce — A: " + SnapA() + "; B: " + SnapB());
    Step(Format("A '{0}' CRID {1} @ ({2:0.00}, {3:0.00}), B CRID {4} @ ({5:0.00}, {6:0.00})", NameA(), SA->Link.SelfCrid,
                Here().X, Here().Y, PB->SelfCrid, PB->Pos.X, PB->Pos.Y));
    std::map<int32_t, int32_t> stacks;
    const Items::ItemList bag = SB->Trade->Items.Bag();
    // Counts stacks, not pieces: stacks of 3 and 2 read "×2" here but "×5" in Tell.
    for (const Items::ItemPtr& item : bag)
        stacks[item->ExcelId]++;
    std::vector<std::string> told;
    for (const auto& [id, count] : stacks)
        told.push_back(Format("{0}×{1}", id, count));
    Step(Format("B çantası: {0} eşya — {1}", bag.size(), Base::Join(told, ", ")));
    co_await Play();
}

Routine ZelkTradeAutoTest::BringB()
{
    constexpr int32_t levelA = 30, levelB = 20;    // for letters, guilds, families, stalls and trades
    PB = std::make_unique<OtherPlayer>(*this, Seat{Application::Argument("-zelkPeerUser", std::string(Accounts[1])), 0});
    // Borrowed from PB, so SB is good only as long as PB lives.
    SB = PB->Modules.get();
    co_await PB->LogIn("U17Ikinci");
    if (!PB->InWorld())
        co_return;
    co_await EnsureLevel(levelA);
    co_await PB->EnsureLevel(levelB);
    // Here() is a place in A's scene, so B has to be in that scene before he is moved. With A at
    // (10, 20) he is sent to (11.5, 20).
    co_await PB->Goto(client->SceneId);
    co_await PB->Tp(Here() + Vec2{1.5f, 0});
    // Each link keeps its own list of players, so both directions are awaited.
    co_await WaitFor([this] { return SA->Link.Players.Has(PB->SelfCrid) && SB->Link.Players.Has(SA->Link.SelfCrid); }, 10,
                     "A ve B birbirini görüyor");
}

// Asks for deletion only of what a bag holds, A's through chat and B's through his own connection.
// The second at the end gives the answers time to arrive and passes even when nothing is deleted.
Routine ZelkTradeAutoTest::TidyBags()
{
    const auto& bagB = SB->Trade->Items;
    if (!Application::HasArgument("-zelkTradeKeep"))
        for (const int32_t id : JunkItems) {
            if (inventory->CountInBag(id) > 0)
                Chat(Format(".delitem {0}", id));
            if (bagB.CountInBag(id) > 0)
                PB->Command(Format(".delitem {0}", id));
        }
    co_await Seconds(1);
}

// Records the check either way and returns the result, so that the caller can stop.
bool ZelkTradeAutoTest::NeedsLegacyHud()
{
    const bool isOn = UI::HudLook::Legacy();
    Check(isOn, "birinci kuşak arayüz (-zelkLegacyHud)");
    return isOn;
}

Routine ZelkTradeAutoTest::GiveB(int32_t excelId)
{
    const auto& bag = SB->Trade->Items;
    if (bag.CountInBag(excelId) > 0)
        co_return;
    PB->Command(Format(".item {0}", excelId));
    // Capturing by reference works because the parameter and the local live in this coroutine's
    // frame for as long as it waits.
    co_await WaitFor([&] { return bag.CountInBag(excelId) > 0; }, 10, Format("B eşyası {0}", excelId));
}

// The two kinds of money are topped up separately, and each command carries the full amount, not
// the difference: with 300 of 1000 it still says 1000. If A has enough of both, nothing is sent.
Routine ZelkTradeAutoTest::AddMoney(int64_t least)
{
    if (inventory->Money < least)
        Chat(Format(".money {0}", least));
    if (inventory->FreeMoney < least)
        Chat(Format(".freemoney {0}", least));
    co_await WaitFor([=, this] { return inventory->Money >= least && inventory->FreeMoney >= least; }, 10, "A parası");
}

Routine ZelkTradeAutoTest::Redrawn() { return Frames(3); }

std::string ZelkTradeAutoTest::SnapA() const
{
    // Free money comes first and Money second, matching FreeMoney and BoundMoney in SnapB, so the
    // two texts read alike.
    return Tell(inventory->FreeMoney, inventory->Money, inventory->InPanel(Items::ZelkPanels::Bag));
}

std::string ZelkTradeAutoTest::SnapB() const
{
    const auto& items = SB->Trade->Items;
    return Tell(items.FreeMoney, items.BoundMoney, items.Bag());
}

}
