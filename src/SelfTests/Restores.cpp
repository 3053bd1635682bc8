/*
 * Changes a component or a setting at once and queues the step that puts it back; Undo runs those
 * steps, newest first.
 */
#include "SelfTests/Restores.h"

#include "Game/Settings/ZelkSettings.h"

namespace Zelk::SelfTests {

void Restores::SwitchOff(Engine::Ref<Engine::Component> component)
{
    // A component that is already off is left out, or undoing would switch it on.
    if (!component || !component->Enabled())
        return;
    component->SetEnabled(false);
    Later([component] {
        if (component)
            component->SetEnabled(true);
    });
}

void Restores::Setting(std::string_view key, float value)
{
    Later([key = std::string(key), before = Settings::ZelkSettings::GetFloat(key)] { Settings::ZelkSettings::Set(key, before); });
    Settings::ZelkSettings::Set(key, value);
}

void Restores::Undo()
{
    while (!_undos.empty()) {
        // Taken off the list before it runs, so a step may itself queue another.
        const std::function<void()> undo = std::move(_undos.back());
        _undos.pop_back();
        Base::Guard::Run("Restores", undo);
    }
}

}
