#pragma once

#include "Net/NetEvent.h"

#include <span>
#include <string_view>

/// Whom the preview and its parts show.
namespace Zelk::SelfTests::PreviewWorld {

struct Character {
    std::string_view Name;
    uint8_t Profession;
    uint8_t Level;
};

constexpr Character Fake[] = {{"Gökçe", 9, 40}, {"Işıl", 12, 27}, {"Tuğrul", 2, 1}};    // the first one is the own character
constexpr uint32_t OwnGid = 1001;

/// As the server lists them after the login.
inline Net::CharListEvent ListOf(std::span<const Character> characters)
{
    Net::CharListEvent list;
    for (const Character& each : characters) {
        Net::CharSlot& slot = list.Slots.emplace_back(Net::CharSlot{.Slot = int32_t(list.Slots.size())});
        slot.Info.CharacterName = each.Name;
        slot.Info.Profession = each.Profession;
        slot.Info.Level = each.Level;
    }
    return list;
}

}
