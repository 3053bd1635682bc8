#pragma once

#include "Game/Modules/SwitchNames.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Game {

/// Hears which features the server switches on and off.
class ZelkSwitchUpdate : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static constexpr auto& Names = SwitchNames;
    static std::optional<std::string_view> NameOf(int32_t number);

    int32_t Updates = 0;

protected:
    void OnEvent(const Net::NetEvent& e) override;
};

}
