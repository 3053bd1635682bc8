#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <array>
#include <string>
#include <string_view>

namespace Zelk::UI {

/// A caption and an amount in gold, silver and copper: 1 gold is 100 silver, 1 silver 100 copper.
class ZelkW5MoneyRow : public Engine::Component {
public:
    /// With a tooltip it tells the amount in words.
    static Ref<ZelkW5MoneyRow> Create(const Ref<Box>& r, std::string_view captionText, float captionW,
                                      const Ref<ZelkW5Tooltip>& tip = {});

    Ref<Label> caption, gold, silver, copper;
    int64_t Value = INT64_MIN;    // in copper; nothing is shown at first
    void Set(int64_t v);
    std::string Shown() const;    // "12/34/56"

    using Coins = std::array<int64_t, 3>;                  // gold, silver, copper
    static Coins Split(int64_t m);                         // nothing below 0
    static std::array<std::string, 3> Texts(int64_t m);    // without leading zeros
    static std::string MoneyTipText(int64_t g, int64_t s, int64_t c);
};

}
