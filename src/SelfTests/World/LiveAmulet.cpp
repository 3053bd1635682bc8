#include "Features/Items/ZelkInventory.h"
#include "Game/Client/ZelkGameClient.h"
#include "Protocol/Game/Core/FmiCmd.h"
#include "SelfTests/Records.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Items::ZelkInventory;

namespace {

/// An amulet is switched on and off again.
class LiveAmulet final : public Scenario {
    static constexpr int32_t Amulet = 440620;

    Routine Steps() override
    {
        const auto bag = ZelkInventory::Instance;
        co_await EnsureItem(Amulet);
        const Items::ItemPtr item = bag->FirstInBag(Amulet);
        if (!item)
            co_return;
        Check(ZelkInventory::IsAmulet(Amulet) && item->Raw, "8 muska: " + item->ToString());
        for (const uint16_t wanted : {1, 0}) {
            const int32_t before = bag->TalismanReturns;
            Records since(*this);
            std::string why;
            bag->Use(item, why);
            co_await WaitFor([&] { return bag->TalismanReturns > before; }, 5, "8 5 sn içinde 13707 (TalismanReturned)");
            const auto* const sent = since.LastSent(Protocol::Game::FmiCmd::FMI_CTOS_ER_ACTIVE_ITEM);
            Check(sent && sent->P1 == item->Panel && sent->P2 == wanted && item->Raw->Active == wanted,
                  Format("8 4519 {{{0}, {1}}} gitti → 13707, etkin {2}", item->Panel, wanted, int32_t(item->Raw->Active)));
        }
        Chat(Format(".delitem {0}", Amulet));
        co_await WaitFor([&] { return bag->CountInBag(Amulet) == 0; }, 5, "8 muska çantadan çıktı");
    }
};

const Scenario::Entry<LiveAmulet> entry({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 7});

}

}
