#pragma once

#include "Game/Modules/ZelkModule.h"
#include "Game/Settings/ZelkSettings.h"

namespace Zelk::Game {

/// Tells the server how far the player wants to see, whenever the setting changes in the world.
class ZelkVisibleRange : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    std::function<float()> Range = &Settings::ZelkSettings::VisibleRange;

protected:
    void OnEvent(const Net::NetEvent&) override {}
    void OnEnteredWorld() override;
    void OnLeftWorld() override { _settings.End(); }

private:
    void OnSetting(const std::string& key);

    Base::Subscription _settings;
};

}
