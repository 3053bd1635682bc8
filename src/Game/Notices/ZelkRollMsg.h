#pragma once

#include "Engine/Core/Ref.h"
#include "Game/Notices/ZelkUiNotify.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Game {
class ZelkGameClient;
}
namespace Zelk::Net {
class NetEvent;
}
namespace Zelk::Protocol::Game {
struct SPackMessage;
}

/// The way of notices to where they are shown, and what the server tells about things that have just happened to the player:
/// found, lost, used, earned.
namespace Zelk::UI::ZelkRollMsg {

using Protocol::Game::SPackMessage;

struct Result {
    static constexpr uint16_t NoChannel = 65535;

    ZelkUiNotify::Kind Kind = ZelkUiNotify::Kind::Status;
    std::string Text;    // with the markup of game texts
    std::string Key;
    std::string Extra;
    uint16_t Channel = NoChannel;    // of the chat

    std::string ToString() const;
};

extern std::function<void(const Result&)> Show;    // set by who shows them

// Messages of the server.
void Attach(const Engine::Ref<Game::ZelkGameClient>& client);    // reads what it hears from now on
void Detach();
void OnNet(const Net::NetEvent& event);
std::optional<Result> Handle(const SPackMessage& message);    // and tells the player
std::optional<Result> Decode(uint16_t type, uint16_t ball, std::string_view data);
bool HasTold(std::string_view what, ZelkUiNotify::Kind kind = ZelkUiNotify::Kind::Chat);    // a moment ago: not every server does

extern std::function<std::string(int32_t excelId)> ItemName;
extern std::function<std::string()> PlayerName;    // empty: none

// Texts of the game.
std::string ById(uint32_t id);                                                  // "#12" when there is none
std::string Combine(std::string text, std::string_view insert, int32_t pos);    // in place of the first "&001" for 1
std::string WithName(std::string text);                                         // "&name" is the player
std::string PrintfToNet(std::string_view format);                               // "%s" and "%d" become "{0}"

// Payloads: little-endian words of 32 bits.
bool Has(std::string_view data, size_t words);
uint32_t U(std::string_view data, size_t i);                 // 0 behind the end
std::string Utf16Z(std::string_view data, size_t offset);    // up to a zero, or the end

}
