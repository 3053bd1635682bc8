#pragma once

#include "Features/Items/ZelkInventory.h"
#include "GameData/Items/ItemRanges.h"

/// Some items are used only after a question.
namespace Zelk::UI::ZelkUseConfirm {

constexpr uint32_t RideChangeText = 7038, ExpText = 6493, CorpsFlagText = 92307, LeaderCallText = 92308, OkText = 1333,
                   CancelText = 1334;

inline std::function<void(const std::string& question, std::function<void()> yes)> AskView;    // for tests: in place of the box
inline int32_t Asked = 0;

constexpr bool IsExperienceItem(int32_t kind) { return GameData::Items::ItemRanges::Experience.Has(kind); }
constexpr bool IsCorpsFlagItem(int32_t kind) { return GameData::Items::ItemRanges::CorpsFlag.Has(kind); }
constexpr bool IsLeaderCallItem(int32_t kind) { return GameData::Items::ItemRanges::LeaderCall.Has(kind); }

std::string ConfirmText(const Items::ItemPtr& item, float x, float z);                          // empty for all other items
bool Handle(const Engine::Ref<Items::ZelkInventory>& inventory, const Items::ItemPtr& item);    // true: it has taken the click

}
