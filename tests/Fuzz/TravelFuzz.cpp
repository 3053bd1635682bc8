// What the server says of boxes, rides, flights and teleports. The first byte chooses the message.

#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkFlightPath.h"
#include "Features/Travel/ZelkGather.h"
#include "Features/Travel/ZelkK7Logic.h"
#include "Fuzz/Fuzz.h"
#include "GameData/Maps/GameMapReader.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

using namespace Zelk;
using TestData::Hex;

namespace {

// Used in the first seed and again in Run, where it is the valid box that is present before the
// input arrives.
const char* const Box = "09000000 61EA0000 92010000 00 00 0000 0000 1F000000 01 00 00000000 0000803F";

}

std::vector<std::string> Fuzz::Seeds()
{
    // The leading two digits of each entry become the byte by which Run picks a case; the rest is
    // that case's payload.
    return {Hex("00") + Hex(Box),
            Hex("01 1600 0100 92010000 09000000 1F000000 1500 01000000"),
            Hex("02 01 00 00000040 09000000"),
            Hex("03 821E0000 02000000"),
            Hex("04 07000000 E8030000 D9DD0600 01000000"),
            Hex("04 07000000 E8030000 01000000 E4DD0600 01000000 FFFFFFFF"),
            Hex("05 01000000 01000000 02000000 00000000 3B000000 0E000000 01*16 01000000 3A000000 0E000000")};
}

void Fuzz::Run(std::string_view input)
{
    // The first byte is needed for the choice below, and substr(1) would throw on an empty input.
    if (input.empty())
        return;
    const std::string data(input.substr(1));
    TestData::ModuleLink server;
    World::ZelkGather gather(server.Link);
    World::ZelkAutoPath path(server.Link);
    server.EnterWorld();
    // A box and a transport are set up before the input, so that its message can act on something
    // that exists.
    server.Say(12102, {}, Hex(Box));
    path.ActivityTransport(1, 2, 3);

    // The cast matters where char is signed: byte 255 gives 255 % 6 = 3, while as -1 it would give
    // -1 and land in default. Every byte value thus picks a case, with 5 going to default.
    switch (uint8_t(input[0]) % 6) {
    case 0: server.Say(12102, {}, data); break;
    case 1: server.Say(12109, {3}, data); break;
    case 2:
        // The same bytes go out as two commands, one addressed to the player's own character and
        // one to another id.
        server.Command(25, server.SelfCrid, data);
        server.Command(27, 9, data);
        break;
    case 3:
        // One command with two sets of parameters, so the payload is tried under both.
        server.Say(13372, {0}, data);
        server.Say(13372, {24, 7}, data);
        break;
    case 4:
        // These parsers are called directly and don't involve the modules above.
        Game::ZelkK7Logic::ParseRide(data);
        Game::ZelkK7Logic::ParseRideEquip(data);
        Game::ZelkFlightPath::Parse(data);
        break;
    default: GameData::Maps::GameMapReader::ReadLinkInfo(data);
    }
}
