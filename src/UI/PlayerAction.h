#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::UI {

/// Where an action has a button: in the main row of the menu, in the small one above it, around the radar. A phone's menu has
/// all of them, and those of the last kind.
enum class ActionMenu : uint8_t { None, Main, Extra, Radar, PhoneOnly };

/// Headings of the list of keys in the settings: their texts.
enum class KeyHeading : uint32_t { None, Walking = 26673, Windows = 26674, Doing = 28179, Camera = 28180, Slots = 30651 };

/// What stands about an action in the table. All but its place may be left out.
struct PlayerActionRow {
    int32_t Place = 0;    // the order of all menus and lists

    // Its button.
    ActionMenu Menu = ActionMenu::None;
    std::string Name = {};                             // also that of the legacy HUD's button
    std::vector<std::string> OtherButtons = {};        // of the legacy HUD that do the same
    std::string Art = {};                              // its emblem, "W5Hud_…_UP" and "…_GRAY", when that has another name
    std::shared_ptr<Sprite> (*Picture)() = nullptr;    // in place of an emblem
    bool Gilded = false;                               // that is a white shape, drawn in gold
    std::function<bool()> Offered = {};                // else it is in no menu, and its key does nothing
    std::function<std::string()> WhyNot = {};          // while this says something the button is grey, and its tip tells it
    std::function<bool()> Calls = {};                  // the button blinks

    // Its key.
    std::string Key = {};                     // the name of its binding: "ITEM1"; "ITEM2" is a second one
    Engine::Key Usual = Engine::Key::None;    // while none is stored
    std::string Letter = {};                  // on the button of an action that has no binding
    KeyHeading Listed = KeyHeading::None;     // in the settings, where the player can change it; it needs a GameText
    bool Kept = false;                        // it goes on without such a row once the player has changed keys

    // Its name: a text of the interface, or else one of the game.
    std::string Text = {};
    uint32_t GameText = 0;

    // What it does. With neither, whoever registers it asks Pressed() himself.
    std::function<void(ZelkGameUi& ui)> Do = {};
    std::function<void(ZelkGameUi& ui)> ByKey = {};    // where the key doesn't do quite the same
};

/// What the player can do by a button or by a key. The menus of both HUDs and of phones, the list of keys in the settings, the
/// letters in tips and on badges, and the guide's page of keys are made from all actions together. A window registers its own by
/// one line in its source:
///
///     const PlayerAction mailAction({.Place = 330,
///                                    .Menu = ActionMenu::Extra,
///                                    .Name = "BTN_MAIL",
///                                    .Text = "W5.TIP.MAIL",
///                                    .Do = PlayerAction::Toggles(&ZelkGameUi::Mail)});
class PlayerAction {
public:
    PlayerAction(PlayerActionRow row);
    PlayerAction(const PlayerAction&) = delete;
    const PlayerActionRow Row;

    bool IsOffered() const { return !Row.Offered || Row.Offered(); }
    bool HasKey() const { return !Row.Key.empty(); }
    bool Pressed() const;    // its key, or the second one
    std::string Title() const;
    std::string KeyTitle() const;       // in lists of keys
    std::string Tip() const;            // of its button
    std::string Letter() const;         // of the key that it has now; empty when it has none
    std::string UsualLetter() const;    // before the player changes it: "B", "ESC"

    static const std::vector<const PlayerAction*>& All();    // by their places
    static std::vector<const PlayerAction*> In(ActionMenu menu);
    static const PlayerAction* WithKey(std::string_view binding);     // by either of its two; null: none has it
    static const PlayerAction* WithLetter(std::string_view usual);    // null: none has it

    static void ReadsItself(ZelkGameUi&) {}    // for ByKey: its window asks Pressed(), under conditions of its own

    /// Opens or closes a window of the root, if it is there by then.
    template <typename Window>
    static auto Toggles(Ref<Window> ZelkGameUi::* window)
    {
        return [window](auto& ui) {
            if (ui.*window)
                (ui.*window)->Toggle();
        };
    }

private:
    std::string _secondKey;
};

/// Makes a button of either HUD do what an action does, and shows when it can't be done and when it calls.
class PlayerActionButton : public Engine::Component {
public:
    static Ref<PlayerActionButton> Make(const Ref<Button>& button, const PlayerAction& action, const Ref<ZelkGameUi>& ui);
    static Ref<Box> Of(std::string_view name);    // the one that the player sees now, else a hidden one; unset without any

    const PlayerAction& Action() const { return *_action; }

    void Update() override;

private:
    static inline std::vector<Ref<PlayerActionButton>> _all;

    const PlayerAction* _action = nullptr;
    Ref<Button> _button;
    Ref<ZelkGameUi> _ui;
    bool _lit = false;
};

}
