#pragma once

#include "Game/Modules/ZelkModule.h"
#include "Protocol/Game/Items/ItemWholeInfo.h"

namespace Zelk::JiLian {

/// Pet bag. Not built yet.
class ZelkQianKun : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static bool IsPetBagItem(int32_t excelId) { return excelId >= 660200 && excelId < 660300; }
    static int32_t WuXingOf(int32_t id) { return id >= 490000 && id <= 499999 ? id % 1000 / 200 : 255; }    // its element
    static bool TrainEnough(const std::optional<Protocol::Game::ItemHireInfo>& pet)
    {
        return pet && pet->RandAdEffect && (pet->TotalExp < 1 || pet->Exp >= pet->TotalExp);
    }

    uint8_t State = 0;
    bool AnyHatchItem() const { return false; }    // not built yet

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
