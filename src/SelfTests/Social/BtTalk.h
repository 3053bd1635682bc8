#pragma once

#include "Base/OrderedMap.h"
#include "Base/Vector.h"
#include "Net/NetEvent.h"

#include <optional>

namespace Zelk::SelfTests {

/// The NPCs that a connection sees, and its talks with them. It hears the link that it is subscribed to:
///
///     BtTalk talk;
///     const Base::Subscription heard = SB->Link.Event.Subscribe([&](const Net::NetEvent& event) { talk.On(event); });
class BtTalk {
public:
    struct Npc {
        uint32_t ExcelId = 0;
        Base::Vec2 Place;
    };
    Base::OrderedMap<uint32_t, Npc> Npcs;    // those that came into view since it listens
    std::optional<Net::DialogPageEvent> Page;
    int32_t Pages = 0, Ends = 0;

    void On(const Net::NetEvent& event);
    uint32_t Nearest(uint32_t excelId, Base::Vec2 at) const;    // 0: any kind, but closer than 4 m. Gives 0 when there is none
};

/// How a character stands with the world, as a game master's command tells it.
struct ItbState {
    int64_t Repute = 0, Master = 0;
    std::string Prestige = "0";    // as the server writes it
    int32_t PrestigeLv = 0, Reputation = 0;
    std::string Title = "-";

    std::string ToString() const;
};

}
