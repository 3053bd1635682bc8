#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace Zelk::Protocol::Game {
struct ChatCtoS;
}

/// The names under which the player's server shows up in chat: the zone, and in it the line, which is the gate that the
/// client has reached. One set of names for the whole program; safe from any thread.
namespace Zelk::Net::ZelkServerName {

constexpr size_t GateStateBytes = 42, GateNameBytes = 32;
constexpr uint32_t ListFailedText = 9507;    // what the player reads when a list is no good

struct Gate {
    uint32_t Address = 0;    // in the raw form of NetIp
    uint16_t Port = 0;
    uint16_t Status = 0;
    uint16_t State = 0;
    std::string Name = {};
};

std::string Parent();                     // the zone; from the command line unless somebody was quicker
void SetParent(std::string_view name);    // the first name stays
std::string Child();                      // the line
int32_t ChildIndex();                     // its place among the sorted names of all lines, from 1; 0: not among them
std::vector<Gate> Gates();                // by status

void SetChild(std::string_view name, std::vector<std::string> allGateNames);
bool OnGateList(bool valid, int32_t count, std::string_view data, uint32_t address, uint16_t port);    // false: refused
void Fill(Protocol::Game::ChatCtoS& chat);    // stamps the names that its channel carries
void Reset();

std::vector<Gate> Parse(std::string_view data, int32_t count);
std::string NoStar(std::string_view text);

}
