#pragma once

#include "Game/Modules/ZelkLink.h"

#include <string>
#include <vector>

namespace TestData {

struct MessageArguments {
    uint16_t P1 = 0xFFFF, P2 = 0xFFFF, P3 = 0xFFFF;
};

/// A connection that a test plays: it says what the server would say, and keeps what the modules ask for.
///
///     ModuleLink server;
///     ZelkRain rain(server.Link);
///     server.EnterWorld();
///     server.Say(13999, {}, ByteWriter().F32(0.5f).Bytes);
///     EXPECT_EQ(server.TakeSent(), "4999 {65535, 65535, 65535}");
class ModuleLink {
public:
    static constexpr uint32_t SelfCrid = 1;

    ModuleLink() { Link.Verbose = false; }

    Zelk::Systems::ZelkLink Link{"test", [this](const Zelk::Net::NetCommand& command) { Sent.push_back(command); }};
    std::vector<Zelk::Net::NetCommand> Sent;

    void Say(uint16_t cmd, MessageArguments arguments = {}, std::string data = {});
    void Say(Zelk::Protocol::Game::SPackMessage message);
    void Command(uint16_t nucl, uint32_t crid, std::string_view data = {});    // what an object does

    void EnterWorld(int32_t scene = 31);
    void LeaveWorld() { Reach(Zelk::Net::NetPhase::CharSelect); }
    void Admit(std::string character) { Link.Feed(Zelk::Net::EnterGameEvent{.Ok = true, .Character = std::move(character)}); }
    void Reach(Zelk::Net::NetPhase phase) { Link.Feed(Zelk::Net::PhaseEvent{phase}); }

    /// The messages since the last call, a line each: "4728 {3, 65535, 65535}", then their bytes in hex. Other commands by
    /// the name of their type.
    std::string TakeSent();
};

}
