// All modules of a connection at once, so that none is without an entry. The first byte chooses fifty numbers of messages, the
// next two are their arguments; the data is said under each number.

#include "Features/ZelkSystemSet.h"
#include "Fuzz/Fuzz.h"
#include "TestData/Hex.h"
#include "TestData/ModuleLink.h"

namespace {

constexpr uint16_t AtOnce = 50;

std::vector<uint16_t> FirstNumbers()
{
    std::vector<uint16_t> firsts{12000, 12050, 12100, 12150, 12950, 14900, 14950, 20000};
    for (uint16_t first = 13000; first < 14100; first += AtOnce)
        firsts.push_back(first);
    return firsts;
}

}

std::vector<std::string> Fuzz::Seeds()
{
    std::vector<std::string> seeds;
    for (size_t block = 0; block < FirstNumbers().size(); block++)
        seeds.push_back(char(block) + TestData::Hex("00 01 | 01000000 02000000 01000000 00*120"));
    return seeds;
}

void Fuzz::Run(std::string_view input)
{
    static const std::vector<uint16_t> firsts = FirstNumbers();
    if (input.size() < 3)
        return;
    TestData::ModuleLink server;
    Zelk::Systems::ZelkSystemSet modules(server.Link);
    server.EnterWorld();
    const uint16_t first = firsts[uint8_t(input[0]) % firsts.size()];
    for (uint16_t number = first; number < first + AtOnce; number++)
        server.Say(number, {uint8_t(input[1]), uint8_t(input[2]), 0}, std::string(input.substr(3)));
    server.Command(uint8_t(input[1]), server.SelfCrid, input.substr(3));
    modules.Tick();
    server.LeaveWorld();
}
