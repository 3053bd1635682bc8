#pragma once

#include "UI/W5Kit/ZelkW5GuideBalloon.h"

namespace Zelk::UI {

/// One step of a guide. It knows its balloon by its number, and leaves those of others alone.
///
///     constexpr ZelkW5GuideUser OpenBag{29};
///     OpenBag.Show(button, OpenBagText, {.dir = Dir::LeftDown, .hint = Hint::KeyB});
///     OpenBag.Hide();    // only if it is still the one that is shown
struct ZelkW5GuideUser {
    static constexpr int32_t SquareFx = 80304, RectFx = 80308;
    enum Which { Main, Other };

    struct Look {
        ZelkW5GuideBalloon::Dir dir = ZelkW5GuideBalloon::Dir::LeftUp;
        ZelkW5GuideBalloon::Hint hint = ZelkW5GuideBalloon::Hint::None;
        bool pulse = false;
        std::optional<ZelkW5GuideBalloon::TipFx> fx = {};
        Ref<Box> avoid = {};
    };

    int32_t Data;
    Which Balloon = Main;

    // False without a target.
    bool Show(const Ref<Box>& target, uint32_t textId, const Look& look) const;
    bool Show(const Ref<Box>& target, std::string_view gameText, const Look& look) const;
    bool Shown() const;
    void Hide() const;
};

}
