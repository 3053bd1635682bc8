#pragma once

#include "SelfTests/Graphics/Place.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Skills {
class ZelkSkillBar;
}
namespace Zelk::UI {
class ZelkMainHud;
class ZelkW5Hud;
}

namespace Zelk::SelfTests {

/// The HUD in a real world: it shows what the legacy HUD and the server say, its shortcuts, menu, radar and chat do what they should,
/// and nothing lies over anything else. What takes a fight, another player or a second log-in is a part of its own, which the command
/// line names beside it.
class ZelkW5HudTest final : public Scenario {
    Routine Steps() override;
    Routine GoToStart();
    Routine GoHome();
    bool CheckSetUp();
    Routine Picture();

    // What it shows: ZelkW5HudTest.Values.cpp
    void CheckValues();
    void CheckMenu();
    void CheckOrnaments();
    Routine Slots();
    Routine SlotLooks();
    Routine Cooldown();

    // Its explanations and measures: ZelkW5HudTest.Layout.cpp
    Routine Tooltips();
    Routine Experience();
    void CheckEmptyTracker();
    void CheckSizes();
    void CheckRows();
    Routine CastBar();
    Routine ChatFade();

    // ZelkW5HudTest.Chat.cpp
    Routine Chat();
    Routine ChatTabs();
    Routine Colours();

    UI::ZelkW5Hud& Hud() const;
    UI::ZelkMainHud& Legacy() const;
    Skills::ZelkSkillBar& Bar() const;

    std::optional<Place> _home;    // where "-zelkW5Start" has taken the character from
};

}
