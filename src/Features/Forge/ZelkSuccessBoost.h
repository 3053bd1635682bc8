#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Ztl {

/// Success-rate boosts. Not built yet.
class ZelkSuccessBoost : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    enum class BoostKind : int32_t { LingShi, JingShi, Rose };
    struct Entry {
        std::string Name;
        std::string LeftText() const { return {}; }
    };

    Base::Event<BoostKind> Changed;
    std::vector<Entry> Entries(BoostKind) const { return {}; }
    static float StripY(BoostKind kind) { return kind == BoostKind::LingShi ? 39 : kind == BoostKind::JingShi ? 68 : 10; }
    static uint32_t IntroOf(BoostKind kind)
    {
        return kind == BoostKind::LingShi ? 47313 : kind == BoostKind::JingShi ? 47314 : 21284;
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
