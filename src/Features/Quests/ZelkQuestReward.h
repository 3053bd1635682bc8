#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// The items that a quest pays. The server names groups; a group has an item for each profession.
namespace Zelk::Quests::ZelkQuestReward {

constexpr const char* FileName = "DropItemGroup_001.bin";
constexpr int32_t GroupColumn = 1, ItemBegin = 4, MaxTaskItem = 4;

struct Item {
    int32_t Id = 0;
    int32_t Count = 0;
    bool operator==(const Item&) const = default;
};

bool Loaded();
int32_t ItemPos(int32_t profession);
int32_t AwardItem(int32_t group, int32_t slot);    // -1: none
std::vector<Item> Items(std::span<const int32_t> groups, std::span<const int32_t> counts, int32_t profession);

}
