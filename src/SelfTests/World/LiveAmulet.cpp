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
        Check(bool(bag), "8 envanter");
        if (!bag)
            co_return;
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
            const int32_t was = item->Raw->Active;
            co_await Await([&] { return bag->TalismanReturns > before; }, 5);
            const auto* const sent = since.LastSent(Protocol::Game::FmiCmd::FMI_CTOS_ER_ACTIVE_ITEM);
            Check(sent && sent->P1 == item->Panel && sent->P2 == wanted,
                  Format("8 4519 {{{0}, {1}}} gitti: {2} ({3}) çanta ({4}, {5}), önceki etkin {6}", item->Panel, wanted,
                         Items::ZelkItemDb::Name(Amulet), Amulet, item->X, item->Y, was));
            const auto* const answer = since.LastReceived(13707);
            const int32_t code = answer ? answer->Para3 : -1, active = item->Raw->Active;
            Check(bag->TalismanReturns == before + 1 && active == wanted,
                  wanted ? Format("8 5 sn içinde 13707 (TalismanReturned): kod {0}, etkin {1}", code, active)
                         : Format("8 geri kapatma: 13707 kod {0}, etkin {1} (eski duruma dönüldü)", code, active));
        }
        Chat(Format(".delitem {0}", Amulet));
        co_await WaitFor([&] { return bag->CountInBag(Amulet) == 0; }, 5, "8 muska çantadan çıktı");
    }
};

const Scenario::Entry<LiveAmulet> entry({.Kind = ScenarioKind::Hosted, .Host = "-zelkW5F2Canli", .Order = 7});

}

}
