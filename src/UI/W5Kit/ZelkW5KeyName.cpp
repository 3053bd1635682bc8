/*
 * Shows the key that an action has now in place of its usual letter, and refreshes it when that
 * action's setting changes.
 */
#include "UI/W5Kit/ZelkW5KeyName.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Group.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/PlayerAction.h"

namespace Zelk::UI {

std::string ZelkW5KeyName::Now(std::string_view usual)
{
    const PlayerAction* const action = PlayerAction::WithLetter(usual);
    return action ? action->Letter() : std::string(usual);
}

void ZelkW5KeyName::Follow(const Ref<Box>& box, std::string_view usual, std::function<void(const std::string& key)> show)
{
    const Ref<ZelkW5KeyName> name = box->Get<ZelkW5KeyName>();
    name->_usual = usual;
    name->_show = std::move(show);
    name->Show();
    // A letter without an action is shown as it is and needs no subscription.
    if (PlayerAction::WithLetter(usual))
        Settings::ZelkSettings::Changed.Subscribe<&ZelkW5KeyName::OnSetting>(name.Get());
}

void ZelkW5KeyName::OnSetting(const std::string& name)
{
    if (PlayerAction::WithLetter(_usual) == PlayerAction::WithKey(name))
        Show();
}

void ZelkW5KeyName::Show()
{
    const std::string key = Now(_usual);
    _show(key);
    // The group is fetched just to hide the box or to undo that; a box with a key and no group
    // stays untouched.
    if (const auto group = MyNode().Find<Engine::Ui::Group>(); group || key.empty())    // a phone hides the box itself
        MyNode().Get<Engine::Ui::Group>()->SetAlpha(key.empty() ? 0 : 1);
}

}
