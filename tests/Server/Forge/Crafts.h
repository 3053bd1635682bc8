#pragma once

#include <cstdint>

/// Who offers the crafts beside the forge, and in which words.
namespace Server::Crafts {

constexpr uint32_t SoulMaster = 30343;     // soul stones and curses
constexpr uint32_t Craftswoman = 30430;    // fixed recipes, and the profession

enum Text : uint32_t { AskGems = 50'019'001, AskCurse, AskRecipes, AskProfession };

/// For the dice of crafts that always work: each 1 that a game master names counts twice, so above 50 they fail.
constexpr int32_t PastSure = 2;

}
