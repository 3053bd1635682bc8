#pragma once

#include "Game/Modules/ZelkModule.h"

namespace Zelk::Vip {

/// VIP level and cards. Only the level is followed; the rest is not built yet.
class ZelkVip : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    int32_t Level = -1;    // -1: not told yet; 0: expired; 1: none
    std::optional<Base::DateTime> EndUtc;
    bool IsVip() const { return Level > 1; }
    bool CanLockDepot() const { return Level > 1; }
    bool CanRemoteDepot() const { return Level > 2; }
    bool ReliveInPlace() const { return Level == 4; }
    int64_t SecondsLeft() const { return 0; }
    static std::string LevelName(int32_t level)
    {
        return level > 1 ? Base::Format("VIP {0}", level - 1) : level == 1 ? "normal" : level == 0 ? "süresi bitti" : "bilinmiyor";
    }


    bool HasFun(int32_t) const { return false; }    // whether a card can do that
    float CardParam(int32_t) const { return std::numeric_limits<float>::quiet_NaN(); }

    void RequestBeforeRelive() { Link.Send(Net::CmdRaw{.Cmd = Protocol::Game::FmiCmd::FMI_CTOS_BEFORE_RELIVE_VIP}); }
    Base::Event<> BeforeReliveOk;

protected:
    void OnEvent(const Net::NetEvent& e) override
    {
        if (const auto* const vip = e.As<Net::VipLevelEvent>())
            Level = vip->Level;
        else if (const auto* const raw = e.As<Net::RawGameEvent>();
                 raw && raw->Msg.Cmd == Protocol::Game::FmiCmd::FMI_STOC_BEFORE_RELIVE_VIP_OK)
            BeforeReliveOk.Raise();
    }
};

}
