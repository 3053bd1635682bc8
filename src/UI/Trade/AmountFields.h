#pragma once

#include "UI/W5Kit/ZelkW5Input.h"

#include <array>
#include <functional>

namespace Zelk::UI {

/// The four fields of a box that asks for a sum. Nothing that is written here tells their listeners.
struct AmountFields : std::array<Ref<InputField>, 4> {
    enum Field : size_t { Gold, Silver, Copper, Points };
    struct Line {
        const char* Name;
        Engine::Rect At;
        int Digits;
        const char* Coin = "";       // the name of its picture; empty: there is none
        Engine::Rect CoinAt = {};    // unset: right behind the field
    };

    void Build(const Ref<Box>& parent, const std::array<Line, 4>& lines, FieldLook look, const std::function<void()>& typed);

    int64_t Number(size_t field) const;    // 0 for what is none
    int64_t Money() const;                 // in copper
    std::string Coins() const;             // "12/34/56"
    void Write(const std::array<std::string, 4>& texts) const;
    void Put(size_t field, int64_t value) const;    // a field that the player has emptied stays empty
    void Limit(int64_t mostGold, int64_t mostPoints) const;
};

}
