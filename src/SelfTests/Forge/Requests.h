#pragma once

#include "Base/Event.h"
#include "Net/NetCommand.h"
#include "UI/Kit/ZelkUiNotify.h"

namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::SelfTests {

/// What the client has asked the server for, and told the player, since this was made or since the last Mark.
class Requests : public Base::Subscriber {
public:
    explicit Requests(Game::ZelkGameClient& client);

    void Mark();
    int32_t Sent(uint16_t message, std::optional<uint16_t> para1 = {}) const;    // how often
    const Net::CmdRaw* LastSent(uint16_t message) const;                         // null: never
    bool Told(std::string_view textKey) const;

private:
    void OnSent(const Net::NetCommand& command);
    void OnTold(const UI::ZelkUiNotify::Entry& entry) { _told.push_back(entry.TextKey); }

    std::vector<Net::CmdRaw> _sent;
    std::vector<std::string> _told;
};

}
