#pragma once

#include "SelfTests/Scenario.h"
#include "UI/Settings/ZelkW5SettingsUi.h"

namespace Zelk::SelfTests {

/// A player goes through the settings: presets and edits that wait, boxes, keys, and the three ways to leave. It writes to the
/// settings file, and so begins only with one of its own.
class ZelkW5AyarTest final : public Scenario {
    using Window = UI::ZelkW5SettingsUi;

    Routine Steps() override;
    Routine OpenByMenu();
    Routine Quality();
    Routine Waiting();
    Routine Personal();
    Routine HudNumbers();
    Routine DefaultsAndEscape();
    Routine Keys();
    Routine AssignKeys();
    Routine ApplyKeys();

    Routine Click(std::string button) const;
    Routine Reopen() const;
    void CheckBoxes(std::vector<std::pair<int32_t, bool>> wanted, const std::string& text);
    void CheckTexts(const std::string& what);
    std::string LabelOn(int32_t tab, std::string_view name) const;

    Engine::Ref<Window> _ui;
    int32_t _flagCalls = 0;
};

}
