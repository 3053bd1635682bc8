#pragma once

#include "Game/Modules/ZelkModule.h"
#include "GameData/Tables/XingHunUpdateTable.h"

namespace Zelk::XingHun {

struct ZelkXingHunParams {
    std::optional<GameData::Tables::XingHunUpdateTable> Update;
};

/// Star souls. Not built yet.
class ZelkXingHun : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static std::optional<int64_t> Valuation(int32_t) { return std::nullopt; }    // of a soul, by its row of upgrades
    static const ZelkXingHunParams& Params()    // reading them is not built yet
    {
        static const ZelkXingHunParams none;
        return none;
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
