#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Economy {

/// Depot. Not built yet.
class ZelkDepot : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool IsOpen() const { return false; }
    bool IsUsableCell(int32_t, int32_t, int32_t) const { return false; }
    void RemoteButton() {}

    bool HasPassword = false;

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
