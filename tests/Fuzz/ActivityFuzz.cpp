// What the server says of activities, dungeons, the exam, ghost pots and the hunt. The first byte chooses the message, the second
// is its first argument.

#include "Fuzz/Fuzz.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

#include "Features/Activity/ZelkActivity.h"
#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Activity/ZelkDungeon.h"
#include "Features/Activity/ZelkEscort.h"
#include "Features/Activity/ZelkGhostPot.h"
#include "Features/Activity/ZelkKeJu.h"
#include "Protocol/Game/Activity/DungeonMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using TestData::Hex;

std::vector<std::string> Fuzz::Seeds()
{
    // The first byte of each seed is an index into the messages of Run, the second the argument,
    // and the rest the payload. The seeds reach indexes 0 to 5; the others come up only when the
    // first byte is mutated.
    return {Hex("00 00 00 00 0100 07000000 01000000 02000000 1500131E 7F000000 01"),
            Hex("01 00 00 02000000 48 26 01 12 2C01 70110100 02"),
            Hex("01 05 03000000 09000000 0A000000 01 4100"),
            Hex("02 04") + KeJuRule().ToBytes(),
            Hex("03 00 00*12") + AutoKillSetInfo().ToArray(),
            Hex("04 10 01000000 4D000000"),
            Hex("05 6B 26000000")};
}

void Fuzz::Run(std::string_view input)
{
    constexpr uint16_t messages[] = {13823, 13815, 13822, 13833, 13372, 13798, 13856, 13836, 13858, 13209};
    if (input.size() < 2)
        return;
    const std::string data(input.substr(2));
    // All modules hang on one link and are made before the world is entered and the message is
    // said, so that each is there for both.
    TestData::ModuleLink server;
    Activity::ZelkActivity calendar(server.Link);
    Dungeon::ZelkDungeon dungeons(server.Link);
    Escort::ZelkEscort escorts(server.Link);
    Ghost::ZelkGhostPot pots(server.Link);
    KeJu::ZelkKeJu exam(server.Link);
    AutoKill::ZelkAutoKill hunt(server.Link);
    server.EnterWorld();
    // The cast matters where char is signed: a negative index would turn into a huge size_t. As it
    // is, 0xFF gives 255 % 10 = 5, which is message 13798.
    server.Say(messages[uint8_t(input[0]) % std::size(messages)], {uint8_t(input[1]), 0, 0}, data);
    calendar.Entries();
    // These two readers get the payload whatever message was chosen.
    DungeonMessages::Answer::Parse({.Data = data});
    DungeonMessages::EntryRequest::Parse({.Data = data});
}
