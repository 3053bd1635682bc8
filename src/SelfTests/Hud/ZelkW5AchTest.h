#pragma once

#include "Features/Character/ZelkAchievements.h"
#include "SelfTests/Scenario.h"
#include "UI/Character/ZelkW5AchievementUi.h"

namespace Zelk::SelfTests {

/// The achievements as the server tells them, and what the window makes of them. With "-zelkW5AchLive" the server is a real one.
class ZelkW5AchTest final : public Scenario {
    using Window = UI::ZelkW5AchievementUi;
    using Module = Achievements::ZelkAchievements;
    using State = Achievements::AchievementState;
    using Row = Achievements::AchievementRow;

    Routine Steps() override;
    Routine Overview();
    Routine Tabs();
    Routine Completion();
    void CheckTables();
    Routine PointsOfServer();
    Routine LongestText();
    void UnknownId();
    Routine Guide();
    Routine UntypedIsNewest();
    Routine Closing();

    Routine Live();
    void CheckStates();

    void Hear(uint16_t cmd, const std::vector<State>& records, int32_t points = 0xFFFF) const;
    Routine PressButton();    // the one beside the radar
    Routine Toggle() const;
    Routine ShowPage(int page) const;
    void CheckPage(int32_t type);
    std::string LineOf(int32_t id) const;
    std::vector<std::string> Lines(std::string_view state = {}) const;       // "tamam", "açık" or "kilitli"; empty: all rows
    const Row* FirstNew(const std::function<bool(const Row&)>& is) const;    // of which the server has told nothing; null: none

    Engine::Ref<Window> _ui;
    Module* _module = nullptr;
    const Row *_counted = nullptr, *_scripted = nullptr;
    int32_t _points = 0;
};

}
