#pragma once

#include "Engine/Ui/Text/Markup.h"

/// Texts of the game as the windows of activities and dungeons show them: one that is missing is empty.
namespace Zelk::UI {

struct ActivityTexts {
    static constexpr uint32_t OkText = 1333, CancelText = 1334;

    static std::string Raw(int64_t id);
    static Engine::Ui::Markup Tx(int64_t id);
    static Engine::Ui::Markup Tx(int64_t id, std::initializer_list<Base::FormatValue> values);    // with its places filled
};

}
