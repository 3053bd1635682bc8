/*
 * Keeps the player's actions in one list, finds them by menu, key or letter, makes their texts and
 * runs the buttons that carry them out. Each PlayerAction enters itself into the list when
 * constructed, and the list holds plain pointers, so an action must live as long as anything
 * searches the list. PlayerActionButton::Make ties a button to an action; clicks then call the
 * row's Do, and Update keeps the button's state and blinking in step with the row.
 */
#include "UI/PlayerAction.h"

#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/PointerEvent.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Settings/ZelkKeyBindings.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Hud/ZelkW5SecondBar.h"
#include "UI/Settings/ZelkW5SettingsUi.h"
#include "UI/ZelkGameUi.h"

#include <algorithm>
#include <cmath>

namespace Zelk::UI {

namespace Keys = Settings::ZelkKeyBindings;

namespace {

std::vector<const PlayerAction*>& Registered()
{
    // Made on first use, so that static actions in other source files can register in whatever
    // order they are constructed.
    static std::vector<const PlayerAction*> actions;
    return actions;
}

template <typename Fits>
const PlayerAction* FirstThat(Fits fits)
{
    // The list is sorted by Place, so of several that fit the one with the lowest Place is found.
    const auto found = std::ranges::find_if(Registered(), fits);
    return found == Registered().end() ? nullptr : *found;
}

/// "ITEM2" for "ITEM1".
std::string SecondOf(std::string binding)
{
    // RADAR_NAME_POS1 gives RADAR_NAME_POS2. A name with another ending, or an empty one, has no
    // second key.
    if (!binding.ends_with('1'))
        return {};
    binding.back() = '2';
    return binding;
}

}

PlayerAction::PlayerAction(PlayerActionRow row) : Row(std::move(row)), _secondKey(SecondOf(Row.Key))
{
    std::vector<const PlayerAction*>& all = Registered();
    // Goes behind those of equal Place, which keep the order in which they were made: a new 200
    // among 100, 200, 300 lands between 200 and 300.
    all.insert(std::ranges::upper_bound(all, Row.Place, {}, [](const PlayerAction* each) { return each->Row.Place; }), this);
}

const std::vector<const PlayerAction*>& PlayerAction::All() { return Registered(); }

std::vector<const PlayerAction*> PlayerAction::In(ActionMenu menu)
{
    std::vector<const PlayerAction*> actions;
    std::ranges::copy_if(All(), std::back_inserter(actions), [menu](const PlayerAction* each) { return each->Row.Menu == menu; });
    return actions;
}

const PlayerAction* PlayerAction::WithKey(std::string_view binding)
{
    return FirstThat([binding](const PlayerAction* each) {
        return each->HasKey() && (each->Row.Key == binding || each->_secondKey == binding);
    });
}

const PlayerAction* PlayerAction::WithLetter(std::string_view usual)
{
    return FirstThat(
        [usual](const PlayerAction* each) { return each->Row.Usual != Engine::Key::None && each->UsualLetter() == usual; });
}

bool PlayerAction::Pressed() const { return Keys::Pressed(Row.Key, Row.Usual) || Keys::Pressed(_secondKey); }

std::string PlayerAction::Title() const { return !Row.Text.empty() ? ZelkUiText::T(Row.Text) : ZelkNoticeOut::T(Row.GameText); }

// Prefers the game's text where Title prefers the interface's. The map action has both, so its
// title comes from W5.TIP.BIGMAP and its key title from 18304.
std::string PlayerAction::KeyTitle() const { return Row.GameText ? ZelkW5SettingsUi::Tx(Row.GameText) : Title(); }

std::string PlayerAction::Tip() const
{
    std::string tip = Title();
    // The key is added for the main menu alone, giving a tip such as Bag(B). A reason why the
    // action can't be used follows on its own line.
    if (const std::string key = Row.Menu == ActionMenu::Main && HasKey() ? Letter() : ""; !key.empty())
        tip += Base::Format("({0})", key);
    if (const std::string why = Row.WhyNot ? Row.WhyNot() : ""; !why.empty())
        tip += "\n" + why;
    return tip;
}

std::string PlayerAction::UsualLetter() const
{
    return !HasKey() ? Row.Letter : Row.Usual == Engine::Key::Escape ? "ESC" : std::string(Engine::NameOf(Row.Usual));
}

std::string PlayerAction::Letter() const
{
    const std::string bound = HasKey() ? ZelkW5SecondBar::BoundLabel(Row.Key, Row.Usual) : "";
    // A key still at its usual setting goes through UsualLetter, so that Escape reads ESC here as
    // well.
    return !HasKey() || bound == Engine::NameOf(Row.Usual) ? UsualLetter() : bound;
}

// ---- the button

Ref<PlayerActionButton> PlayerActionButton::Make(const Ref<Button>& button, const PlayerAction& action, const Ref<ZelkGameUi>& ui)
{
    const Ref<PlayerActionButton> made = button->MyNode().Add<PlayerActionButton>();
    made->_action = &action;
    made->_button = button;
    made->_ui = ui;
    // The action is held by reference and must outlive the button. The window may be gone by the
    // time of a click, so it is checked.
    button->Clicked.Add([&action, ui] {
        if (ui && action.Row.Do)
            action.Row.Do(*ui);
    });
    // Drops the entries of buttons that no longer exist, so rebuilding the interface doesn't make
    // the list grow.
    std::erase_if(_all, [](const Ref<PlayerActionButton>& each) { return !each; });
    _all.push_back(made);
    return made;
}

Ref<Box> PlayerActionButton::Of(std::string_view name)
{
    Ref<Box> found;
    for (const Ref<PlayerActionButton>& each : _all) {
        if (!each || each->_action->Row.Name != name)
            continue;
        found = Box::Of(each->MyNode());
        // Several buttons can share a name. The first active one wins; if none is active, the last
        // match is returned, and null if there is no match.
        if (found->MyNode().Active())
            break;
    }
    return found;
}

void PlayerActionButton::Update()
{
    const PlayerActionRow& row = _action->Row;
    // An empty reason means that the action can be used. Rows without WhyNot leave the button's
    // state alone.
    if (row.WhyNot)
        _button->SetInteractable(row.WhyNot().empty());
    // Lit for the first half of each second: at 12.3 the rest is 0.3 and it is lit, at 12.7 it
    // isn't.
    const bool calls = row.Calls && row.Calls(), lit = calls && std::fmod(Engine::Time::Unscaled(), 1.0f) < 0.5f;
    // The colour is set just when it changes. Once the call ends, lit turns false and this sets
    // the plain colour again.
    if (std::exchange(_lit, lit) != lit && _button->Target())
        _button->Target()->SetColor(lit ? Color{1, 0.85f, 0.4f} : Color());
    if (!calls)
        Engine::Rest();
}

}
