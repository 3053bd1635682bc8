#pragma once

#include <functional>
#include <map>
#include <span>
#include <vector>

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::Engine::Ui {
class Toggle;
}

namespace Zelk::World {
struct ZelkCollection;
}

namespace Zelk::UI {

class ZelkUiBar;

/// What the legacy HUD has of the world's rules: whom the player may attack, the mount's button, the bar of mounting and
/// gathering, and whether the pet is shown.
class ZelkK7Ui : public Engine::Component {
public:
    struct Mode {
        uint16_t Value;
        const char* Label;
        const char* Picture;    // its control in the menu's dialog
    };
    static const std::span<const Mode> Modes;
    static constexpr uint16_t NationMode = 32;    // has a text in place of an icon
    static constexpr uint32_t NationModeText = 92605;
    static inline std::function<std::string(const World::ZelkCollection&)> GatherLabel;    // empty: the usual one

    // ZelkK7Ui.Layout.cpp. Unset without the legacy HUD.
    static Ref<ZelkK7Ui> Build(const Ref<Canvas>& canvas, const Ref<ZelkGameClient>& client, const Ref<ZelkMainHud>& hud,
                               const Ref<ZelkBagUi>& bag);

    static uint16_t ShownModeOf(uint16_t wire);
    static std::string Name(uint16_t mode);
    void ToggleRide();
    void TogglePkMenu();
    bool PkMenuOpen() const;
    void SetPk(uint16_t mode);
    std::vector<Ref<Box>> HitPanels() const;

    // For tests.
    uint16_t ShownMode = 0;
    std::string LastMessage;    // the last refusal
    bool GatherShown = false;
    std::string NationLabel() const;
    std::string IconState() const;

    void Update() override;
    void Destroyed() override;

private:
    void BuildPkIcon();
    void BuildPkMenu();
    void BuildRideBar();
    void BuildPetToggle(const Ref<ZelkUiWindow>& equipment);

    void CloseMenu();
    void OnPetToggled(bool shown);
    void ShowMode();
    void ShowBar();

    Ref<ZelkGameClient> _client;
    Ref<ZelkMainHud> _hud;
    Ref<Image> _icon;
    Ref<Label> _nation, _barText;
    Ref<Box> _menu, _bar;
    Ref<ZelkUiBar> _barFill;
    Ref<Engine::Ui::Toggle> _pet;
    std::map<uint16_t, std::shared_ptr<Sprite>> _sprites;    // by mode
};

}
