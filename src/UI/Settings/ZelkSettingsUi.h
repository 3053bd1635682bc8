#pragma once

#include "UI/Kit/ZelkLegacyWindow.h"

namespace Zelk::Engine::Ui {
class Slider;
class Toggle;
}

namespace Zelk::Settings {
struct ZelkSettingKey;
}

namespace Zelk::UI {

/// The legacy settings window. What is changed in it counts at once, and lasts once it is saved.
class ZelkSettingsUi : public ZelkLegacyWindow {
public:
    static Ref<ZelkSettingsUi> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client);

    int32_t Tab = 0;
    void ShowTab(int32_t t);
    int32_t RowCount() const { return int32_t(_ctl.size()); }
    void SetValue(std::string_view key, float v);
    void ResetTab();
    void Discard();
    void SaveAndClose();

    static bool SaveOrTell(std::string_view logTag);    // the player hears of a failure, also of a late one, and the log
    static void TellNotSaved();
    static void SendPersonalFlags();

    void ShowWin(bool on) override;
    std::vector<Ref<Box>> HitPanels() const override;

private:
    struct Controls {
        std::string key;
        Ref<Engine::Ui::Toggle> toggle = {};    // or the two below
        Ref<Engine::Ui::Slider> slider = {};
        Ref<Label> value = {};
    };

    void BuildPanel();
    void AddRow(const Settings::ZelkSettingKey& setting, const std::string& key, std::string_view caption);
    void Sync();
    void OnChanged(const std::string& key);

    Ref<Box> _list, _openBtn;
    Ref<Label> _note;
    std::vector<Ref<Button>> _tabBtns;
    std::vector<Controls> _ctl;
};

}
