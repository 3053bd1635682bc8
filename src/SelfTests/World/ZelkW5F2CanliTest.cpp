#include "Engine/Core/Application.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Scenario.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkW5Hud.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::SelfTests {

using Engine::Routine;

namespace {

/// What a player finds in the world: the radar, the finder, the map, quests, the chat, the lottery, an amulet. With a switch of its
/// own it plays a team ("-zelkF2Takim") or soul vessels ("-zelkF2Gm") instead. All of these are hosted.
class ZelkW5F2CanliTest final : public Scenario {
    Routine Steps() override
    {
        const auto hasHp = [this] { return client->combat && client->combat->MaxHp > 0; };
        co_await Await(hasHp, 30);
        if (!hasHp())
            Fail("HP 30 sn içinde gelmedi");
        co_await WaitFor([] { return Items::ZelkInventory::Instance->BagLoaded(); }, 20, "çanta geldi");
        co_await ZelkW5PkOnayTest::Kapat(5, [this](const std::string& line) { Step(line); });
        Check(UI::ZelkW5Windows::Instance && UI::ZelkW5Hud::Instance && Systems::ZelkSystems::Modules(),
              "W5 pencereleri + HUD + modüller kuruldu");
        const bool isPartAsked =
            std::ranges::any_of(std::array{"-zelkF2Takim", "-zelkF2Gm", "-zelkF2Hebi"}, &Engine::Application::HasArgument);
        co_await (isPartAsked ? PlayAsked() : PlayParts());
    }
};

const Scenario::Entry<ZelkW5F2CanliTest> entry({.Switch = "-zelkW5F2Canli",
                                                .Tag = "[ZELK-W5F2C]",
                                                .Form = ReportForm::Lines,
                                                .Files = "ui_w5f2canli_",
                                                .Width = 1920,
                                                .Height = 1080,
                                                .Who = "A "});

}

}
