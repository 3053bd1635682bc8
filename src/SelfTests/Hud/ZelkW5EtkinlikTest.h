#pragma once

#include "SelfTests/Scenario.h"
#include "UI/Activity/ZelkW5ActivityTipUi.h"

namespace Zelk::SelfTests {

/// The window of activities and its reminders on a Monday afternoon. What they have to show is computed from the same table.
class ZelkW5EtkinlikTest final : public Scenario {
    using Window = UI::ZelkW5ActivityUi;
    using Tips = UI::ZelkW5ActivityTipUi;
    using Row = Window::Row;
    using ActivityRow = Window::ActivityRow;
    using Box = Engine::Ui::Box;

    Routine Steps() override;
    Routine Pause() const;
    void CheckTexts(const Engine::Ref<Box>& panel, const std::string& what);
    void CheckLayout(const Engine::Ref<Box>& panel, const std::string& what);

    // The window: ZelkW5EtkinlikTest.cpp
    void CheckOpening();
    void CheckRows();
    void CheckCaptions();
    void CheckStars();
    Routine Awards();
    Routine OtherTabs();
    Routine Info();
    Routine WayThere();
    Routine RadarFlash(int32_t x, int32_t z);
    Routine Leaving();
    const Window::RowView* FirstRow(const std::function<bool(const Row&)>& is) const;    // null: none is so
    std::string Caption(std::string_view picture) const;

    // The reminders: ZelkW5EtkinlikTest.Tips.cpp
    Routine Reminders();
    bool ChooseReminder();
    static bool IsTimedToday(const ActivityRow& row);
    void TurnClock(int32_t hhmm);
    Routine Begin();
    Routine LevelGate();
    Routine Popup();
    Routine Join();
    Routine Expiry();

    Engine::Ref<Window> _ui;
    Row _shown;    // whose details are looked at
    int32_t _walks = 0;

    Engine::Ref<Tips> _tips;
    ActivityRow _row;
    Tips::Tip _tip{};
    Base::DateTime _now;
    int32_t _level = 0, _scene = 0;
    std::vector<std::array<int32_t, 3>> _sent;
};

}
