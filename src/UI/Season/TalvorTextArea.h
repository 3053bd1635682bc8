#pragma once

#include "Game/Texts/ZelkUiText.h"

namespace Zelk::UI {

/// The texts of one area of the season, which stand below "W5.TALVOR.", its code and a dot.
///
///     inline constexpr TalvorTextArea T{"ETK"};
///     T("OPENED", name);
struct TalvorTextArea {
    std::string_view Code;

    std::string Key(std::string_view key) const { return "W5.TALVOR." + std::string(Code) + "." + std::string(key); }
    template <typename... Args>
    std::string operator()(std::string_view key, const Args&... args) const
    {
        return ZelkUiText::T(Key(key), args...);
    }
    /// The text, or `otherwise` where the tables have none or mark it as missing by a leading "#".
    std::string Or(std::string_view key, std::string otherwise) const
    {
        const std::string full = Key(key), text = ZelkUiText::T(full);
        return text == full || text.starts_with('#') ? otherwise : text;
    }
};

}
