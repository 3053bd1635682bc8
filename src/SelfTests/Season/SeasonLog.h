#pragma once

#include "Base/Event.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Net {
class NetEvent;
}
namespace Zelk::Talvor {
struct TalvorReward;
}

namespace Zelk::SelfTests {

/// What a test server says in the chat and what the season gives, as lines of the scenario.
class SeasonLog : public Base::Subscriber {
public:
    explicit SeasonLog(Scenario& by);

    std::vector<std::string> rewards;    // their sources, in the order in which they came

private:
    void OnReceived(const Net::NetEvent& event);
    void OnReward(const Talvor::TalvorReward& reward);

    Scenario& _by;
};

}
