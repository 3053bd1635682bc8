#pragma once

#include "Base/Vector.h"
#include "Features/Items/ZelkItem.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// What the words of a quest's step tell somebody who has only them to go by.
namespace Zelk::SelfTests::QuestWords {

/// A step that names a transfer point and has a link to it, and behind that one into another scene.
struct Transfer {
    Base::Vec2 Pin;    // where the point stands, in the present scene
    int32_t Scene;     // where it leads
    Base::Vec2 Place;
};
std::optional<Transfer> TransferPin(std::string_view rawStep, int32_t presentScene);

/// The option that the step names last before it says that one is teleported; none: it names none of them.
std::optional<size_t> TeleportPick(std::string_view step, const std::vector<std::string>& options);

/// By its name or a good part of it; else the first quest item of the special bag. Null: none.
Items::ItemPtr QuestItemNamedIn(std::string_view step, const Items::ItemList& items);
int32_t ItemScore(std::string_view step, std::string_view name, int32_t excelId, bool isSpecial);    // 0: it isn't meant

std::vector<std::string> NamesIn(std::string_view step);    // they stand in brackets

/// "Sv. 12", "seviye 12" or "12 level"; none for one that nobody reaches, too.
std::optional<int32_t> LevelNamedIn(std::string_view step);

}
