#pragma once

#include "Engine/Core/Ref.h"
#include "Game/Notices/ZelkUiNotify.h"

#include <optional>
#include <string>

namespace Zelk::Game {
class ZelkGameClient;
}
namespace Zelk::Net {
class NetEvent;
}
namespace Zelk::Protocol::Game {
struct SPackMessage;
}

/// What came of things that the player has asked the server for: energy, soul animals, tasks of the board, cities.
namespace Zelk::UI::ZelkServerResults {

using Protocol::Game::SPackMessage;

struct Result {
    ZelkUiNotify::Kind Kind = ZelkUiNotify::Kind::Floating;
    std::string Text;
    std::string Key;

    std::string ToString() const;
};

void Attach(const Engine::Ref<Game::ZelkGameClient>& client);    // reads what it hears from now on
void Detach();
void OnNet(const Net::NetEvent& event);
std::optional<Result> Handle(const SPackMessage& message);    // and tells the player
std::optional<Result> Decode(const SPackMessage& message);    // none: there is nothing to tell

std::optional<Result> Energy(uint16_t code);
std::optional<Result> SoulAnimal(uint16_t sub, uint16_t code);
std::optional<Result> RewardBoard(uint16_t reason, uint16_t op);
std::optional<Result> SortTask(uint16_t first, uint16_t second);
std::optional<Result> City(uint16_t op, uint16_t p2, uint16_t p3);

// The texts that they choose; 0 or null: none.
uint32_t EnergyTextId(uint16_t code);
uint32_t SoulAnimalTextId(uint16_t sub, uint16_t code);
uint32_t RewardBoardTextId(uint16_t reason);
const char* SortTaskKey(uint16_t first, uint16_t second);
uint32_t CityApplyStateTextId(uint16_t code);
uint32_t CityTakeTextId(uint16_t code);

}
