#include "UI/W5Kit/ZelkW5KeyName.h"

#include "Engine/Core/Keys.h"
#include "Engine/Ui/Box.h"
#include "Engine/Ui/Group.h"
#include "Game/Settings/ZelkSettings.h"
#include "UI/Hud/ZelkW5SecondBar.h"

#include <algorithm>

namespace Zelk::UI {

using Engine::Key;

namespace {

constexpr struct ShownBinding {
    std::string_view Usual, Name;
    Key UsualKey;
} ShownBindings[] = {{"C", "ATTRIBUTE1", Key::C},    {"B", "ITEM1", Key::B},          {"K", "SKILL1", Key::K},
                     {"Q", "MISSION1", Key::Q},      {"G", "CORPS1", Key::G},         {"F", "MAKE_FRIEND_MENU1", Key::F},
                     {"V", "ZunTianLu1", Key::V},    {"ESC", "SYSTEM1", Key::Escape}, {"M", "RADAR_NAME_POS1", Key::M},
                     {"P", "GAMESHOP_MENU1", Key::P}};

/// Null for a key that can't be changed.
const ShownBinding* BindingOf(std::string_view usual)
{
    const auto found = std::ranges::find(ShownBindings, usual, &ShownBinding::Usual);
    return found == std::end(ShownBindings) ? nullptr : found;
}

}

std::string ZelkW5KeyName::Now(std::string_view usual)
{
    const ShownBinding* const binding = BindingOf(usual);
    const std::string bound = binding ? ZelkW5SecondBar::BoundLabel(binding->Name, binding->UsualKey) : "";
    return !binding || bound == Engine::NameOf(binding->UsualKey) ? std::string(usual) : bound;
}

void ZelkW5KeyName::Follow(const Ref<Box>& box, std::string_view usual, std::function<void(const std::string& key)> show)
{
    const Ref<ZelkW5KeyName> name = box->Get<ZelkW5KeyName>();
    name->_usual = usual;
    name->_show = std::move(show);
    name->Show();
    if (BindingOf(usual))
        Settings::ZelkSettings::Changed.Subscribe<&ZelkW5KeyName::OnSetting>(name.Get());
}

void ZelkW5KeyName::OnSetting(const std::string& name)
{
    if (name == BindingOf(_usual)->Name)
        Show();
}

void ZelkW5KeyName::Show()
{
    const std::string key = Now(_usual);
    _show(key);
    if (const auto group = MyNode().Find<Engine::Ui::Group>(); group || key.empty())    // a phone hides the box itself
        MyNode().Get<Engine::Ui::Group>()->SetAlpha(key.empty() ? 0 : 1);
}

}
