#pragma once

#include "Engine/Ui/Box.h"
#include "SelfTests/Scenario.h"

#include <set>

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::SelfTests {

/// Opens every window that a player can reach, and lists what is wrong with its texts and places: a table with a row for each
/// window and each of its tabs, "tarama.tsv".
class ZelkW5TaramaCanliTest final : public Scenario {
public:
    using Box = Engine::Ui::Box;
    using Roots = std::vector<Engine::Ref<Box>>;
    using Faults = std::vector<std::string>;

    static Faults Inspect(const Engine::Ref<Box>& window);    // ZelkW5TaramaCanliTest.Inspect.cpp, as the next
    static std::string PathOf(const Engine::Node& node, int32_t up);

private:
    struct Opening {
        std::string Source, Label;
        std::function<void()> Act;    // may throw
        double Wait = 1.4;            // for the window, at most
        bool TriesEscape = true;
        bool KeepsOthers = false;
    };

    Routine Steps() override;
    void OnNet(const Net::NetEvent& event) override;
    Routine Prepare();
    Routine OpenPkMode();
    Routine SweepKeys();
    Routine SweepHud();
    Routine SweepDirect();
    Routine SweepCommands();
    Routine SweepMenu();

    // Opening and closing: ZelkW5TaramaCanliTest.Windows.cpp
    Routine Open(Opening opening);
    Routine WalkTabs(const Opening& opening, const Roots& opened);
    Routine CloseByEscape(const Roots& opened, std::string& result);
    Routine CloseAll();
    static void PressKey(std::string_view binding);
    std::set<int> Snapshot() const;
    Roots NewRoots(const std::set<int>& before) const;
    Routine Picture(std::string name);
    void Report(std::string_view source, const std::string& label, const Roots& windows, const Faults& faults,
                const std::string& escape = {}, const std::string& picture = {});

    // People: ZelkW5TaramaCanliTest.People.cpp
    struct Talker {
        std::string Name;
        Vec2 At;
    };
    Routine SweepNpcs(int32_t most, std::string only);
    Routine SweepOptions(Talker talker);
    Routine Approach(Vec2 at);
    Npc Find(const Talker& talker) const;
    Routine SweepPlayerMenu();

    // Single things: ZelkW5TaramaCanliTest.Features.cpp
    Routine CheckCimelia();
    Routine CheckTreasureSlots();
    Routine CheckItemTip(bool isAwakened);
    Routine CheckPetBag();
    Routine SmokeRun();
    Routine TryQuestTransfer();
    Routine TryShop();
    Routine TryMount();
    Routine TryGuild();
    Routine StopWalking();

    std::set<std::string> _seen;    // windows that have their row
    Roots _lastOpened;
    std::string _picture;
    int32_t _pictures = 0;
};

}
