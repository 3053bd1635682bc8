#pragma once

#include "SelfTests/Records.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Items {
class ZelkInventory;
}
namespace Zelk::Quests {
class ZelkQuests;
}
namespace Zelk::Systems {
class ZelkSystemSet;
}
namespace Zelk::UI {
class ZelkGameUi;
class ZelkUiWindow;
}

namespace Zelk::SelfTests {

/// Quests and services as a player uses them. The command line names what is played behind the quest log: "-zelkRankTest".
class ZelkM4AutoTest final : public Scenario {
    template <typename T>
    using Ref = Engine::Ref<T>;
    struct Part {
        const char* Switch;
        Routine (ZelkM4AutoTest::*Play)();
    };
    static const Part Parts[];

    Routine Steps() override;
    Routine Tracker();
    Routine QuestWindow();

    // ---- What all parts use
    UI::ZelkGameUi& Ui() const;
    static Items::ZelkInventory& Bag();
    static Quests::ZelkQuests& Quests();
    static Systems::ZelkSystemSet& Modules();
    void Press(const Ref<UI::ZelkUiWindow>& window, const char* control);    // of the HUD
    void Press(const Ref<Engine::Component>& window, std::string_view button);
    Routine GiveNew(int32_t item);    // instead of what there was of its kind

    // ---- Talks, fights and ways: ZelkM4AutoTest.Quests.cpp
    struct Talk {
        int32_t Done, Next;
        uint32_t Npc;
        Vec2 Place;
    };
    Routine QuestChain();
    Routine Discuss(Talk talk);
    Routine Kill(int32_t quest);
    Routine Target();
    Routine GoToNpc();

    // ---- Services: ZelkM4AutoTest.Services.cpp
    Routine DailyTask();
    Routine Reputation();
    Routine AutoHunt();
    Routine Ranks();
    Routine Escort();
    Routine Pharmacy();

    // ---- The HUD's buttons, and what they open: ZelkM4AutoTest.Hud.cpp
    struct HudButton {
        const Ref<UI::ZelkUiWindow>& Window;
        const char *Control, *Name;
        std::function<bool()> IsOpen;
        std::function<void()> Close;
    };
    Routine HudButtons();
    Routine TargetFrame();
    Routine OpenAll();
    Routine WorldMap();
    Routine Settings();
    Routine Smith();
    Routine Assistant();
    Routine MakeRoom();
    Routine OnlinePrize();

    // ---- The forge, and other places for items: ZelkM4AutoTest.Forge.cpp, ZelkM4AutoTest.Items.cpp
    Routine Forge();
    Routine Refine();
    Routine Identify();
    Routine Seal();
    Routine SetCard();
    Routine MakeCrystal();
    Routine Activities();
    Routine Mall();
    Routine StarChart();
    Routine Vessels();
};

}
