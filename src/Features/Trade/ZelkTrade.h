#pragma once

#include "Base/Format.h"
#include "Game/Modules/ZelkModule.h"

namespace Zelk::Items {
class ZelkItem;
}

namespace Zelk::Economy {

struct ZelkTradeOffer {
    int32_t X = 0, Y = 0;
    std::shared_ptr<Items::ZelkItem> Item;
};

/// Player trade. Only what the player takes from others stands here; the rest is not built yet.
class ZelkTrade : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    bool RejectRequests = false;
    std::vector<ZelkTradeOffer> MyOffer;
    bool IsOpen() const { return false; }
    bool IsIdle() const { return true; }    // no trade, and none asked for
    bool Request(uint32_t /*target*/, std::string&) { return false; }
    bool Cancel(std::string&) { return false; }

    void SetAcceptTrade(bool on)
    {
        RejectRequests = !on;
        Link.Raw(Protocol::Game::FmiCmd::FMI_CTOS_ER_SET_TRADE_STATUS, on, None, None, {},
                 Base::Format("ticaret isteği bayrağı {0}", int(on)));
    }

protected:
    void OnEvent(const Net::NetEvent&) override {}
};

}
