#pragma once

#include "Protocol/Game/Items/DepotKeyMap.h"
#include "Server/Core/Area.h"

/// The password of the depot, which is that of the player's lock too, and the shuffled keypad on which it is typed.
namespace Server::Keypad {

namespace DepotKeyMap = Zelk::Protocol::Game::DepotKeyMap;

struct Password {        // of a character
    std::string Hash;    // empty: it has none
};

inline const std::string& Matrix(Player& player)    // how the keys are mixed; it stays so until he leaves
{
    struct Shuffled {
        std::string Map;
    };
    std::string& map = player.More.Get<Shuffled>().Map;
    if (map.empty())
        map = DepotKeyMap::Generate([&player](int32_t below) { return player.World.Dice.Range(0, below); });
    return map;
}

/// It travels behind the items of a panel: here, behind none.
inline void Show(Player& player)
{
    constexpr uint16_t bagPanel = 1, withKeyMap = 2;
    player.Send({Zelk::Protocol::Game::FmiCmd::FMI_STOC_UPDATEUIITEM, bagPanel, 0, withKeyMap, Matrix(player)});
}

inline bool Opens(Player& player, std::string_view codes)
{
    int32_t bad = 0;
    const std::string typed = DepotKeyMap::DecodeString(Matrix(player), codes, bad);
    return bad == 0 && DepotKeyMap::Hash(typed) == player.Who.More.Get<Password>().Hash;
}

}
