#pragma once

#include "Features/ZelkSystems.h"
#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Talvor {

/// Season event queue. Not built yet.
class ZelkTalvorEvents : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static ZelkTalvorEvents* Get() { return Systems::ZelkSystems::Instance ? Systems::ZelkSystems::Instance->TalvorEvents() : nullptr; }

    std::map<uint16_t, Protocol::Game::TalvorDungeonRow> Dungeons;
    int32_t DungeonsVersion = 0;
    bool DungeonsOn() const { return !Dungeons.empty(); }
    void RequestDungeons() {}

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
