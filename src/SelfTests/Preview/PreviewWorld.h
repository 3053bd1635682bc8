#pragma once

#include <cstdint>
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

}
