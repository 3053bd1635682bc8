/*
 * Finds letters in a text's layout, by index or by the links they belong to, and turns their
 * places into screen points through the camera of the text's canvas.
 */
#include "SelfTests/TextPoints.h"

#include "Engine/Ui/Text/Label.h"

#include <algorithm>

namespace Zelk::SelfTests::TextPoints {

using Engine::Ui::TextLayout;

namespace {

Vec2 OnScreen(const Label& text, Vec2 local) { return text.Box().ToScreen(local, text.Box().CanvasCamera()); }

}

std::optional<Vec2> OfLetter(const Ref<Label>& text, size_t letter, Vec2 offset)
{
    if (!text || letter >= text->Layout().Characters.size())
        return {};
    // The offset is added before the conversion, so it scales with the canvas.
    return OnScreen(*text, text->BoxOf(int(letter)).Center() + offset);
}

std::optional<Vec2> OnLink(const Ref<Label>& text, const Accept& accept)
{
    if (!text)
        return {};
    const TextLayout& layout = text->Layout();
    // End is exclusive: First 4 and End 7 try letters 4, 5 and 6. An accepted link without a
    // visible letter is passed over, and the next accepted one gets its turn.
    for (const TextLayout::Link& link : layout.Links)
        for (int i = link.First; accept(link.Id) && i < link.End && i < std::ssize(layout.Characters); i++)
            if (layout.Characters[size_t(i)].Visible)
                return OfLetter(text, size_t(i));
    return {};
}

std::optional<Vec2> BesideLinks(const Ref<Label>& text)
{
    if (!text)
        return {};
    const TextLayout& layout = text->Layout();
    for (int i = 0; i < std::ssize(layout.Characters); i++) {
        const bool isLinked =
            std::ranges::any_of(layout.Links, [i](const TextLayout::Link& link) { return i >= link.First && i < link.End; });
        if (layout.Characters[size_t(i)].Visible && !isLinked)
            return OfLetter(text, size_t(i));
    }
    return {};
}

std::optional<Vec2> Middle(const Ref<Label>& text)
{
    // A text that draws nothing has no ink width and so no middle.
    return text && text->Ink().Width > 0 ? std::optional(OnScreen(*text, text->Ink().Center())) : std::nullopt;
}

}
