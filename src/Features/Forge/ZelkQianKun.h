#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::JiLian {

/// Pet bag. Not built yet.
class ZelkQianKun : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    static bool IsPetBagItem(int32_t excelId) { return excelId >= 660200 && excelId < 660300; }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
