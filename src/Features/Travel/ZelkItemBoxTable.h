#pragma once

#include <cstdint>
#include <optional>
#include <string>

/// The kinds of things that one gathers from. Packaged as Zelk/toplama_nesne.
namespace Zelk::World::ZelkItemBoxTable {

struct Row {
    uint32_t id = 0;
    std::string key;
    int64_t nameTextId = -1;
    uint32_t artModelId = 0;
    float scale = 1;
};

const Row* Get(uint32_t id);                       // null: none
std::optional<std::string> NameOf(uint32_t id);    // empty: it is meant to have none

}
