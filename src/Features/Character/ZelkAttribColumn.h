#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::Character {

class ZelkAttrib;

/// An attribute as a row of the character window shows it.
namespace ZelkAttribColumn {

struct Row {
    std::string Text = {};
    std::optional<int32_t> Bonus = {};    // its sign colours the text
    std::optional<float> Tip = {};
    uint32_t TipTextId = 0;
    std::string TipText = {};

    std::string ToString() const;
};

Row Get(const ZelkAttrib& attrib, std::string_view key, float hp, float mp, int32_t level);    // empty for an unknown key
inline uint32_t ElemTip(int32_t element, bool defence) { return uint32_t(64315 + 2 * element + defence); }
inline int32_t Correct(int32_t value) { return value < 0 ? INT32_MAX : value; }    // a negative one has overflowed

float LuckRateC1();
float LuckRateC2();
float LuckC1();
float LuckC2();
float ElementC3();

}

}
