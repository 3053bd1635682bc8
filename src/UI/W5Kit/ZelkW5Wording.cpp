/*
 * Turns a text id into markup for windows: Raw fetches and tidies the string, Filled puts values
 * in, and Text can lengthen it.
 */
#include "UI/W5Kit/ZelkW5Wording.h"

#include "Base/Text.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"

#include <cmath>

namespace Zelk::UI::ZelkW5Wording {

std::string Raw(int64_t id)
{
    const std::string text = id > 0 ? Game::ZelkTexts::TryGet(uint32_t(id)).value_or("") : "";
    // The longer pair goes first, or its "\r" half would stay in the text.
    return text.starts_with('#') ? "" : Base::Replace(Base::Replace(text, "\\r\\n", "\n"), "\\n", "\n");
}

Markup Stretch(const Markup& text, float share)
{
    if (share <= 0 || text.Empty())
        return text;
    const std::string shown = text.Shown();
    // A share of 0.3 of five shown units is 1.5, so two are repeated.
    return text + Markup::Plain(" " + Base::Utf16Substring(shown, 0, size_t(std::ceil(share * float(Base::Utf16Length(shown))))));
}

Markup Text(int64_t id, float stretch) { return Stretch(Game::ZelkTexts::Format(Raw(id)), stretch); }

Markup Filled(int64_t id, std::initializer_list<Base::FormatValue> values)
{
    return Game::ZelkTexts::Format(ZelkNotice::Fill(Raw(id), values));
}

}
