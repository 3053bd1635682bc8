/*
 * Searches the active, non-empty labels on the canvas and in the world for characters whose
 * picture is marked missing, and rich labels for colour tags left in the shown text. Look brings
 * the canvases up to date, lets one collector walk both kinds of label, and returns its counts and
 * sample lines.
 */
#include "SelfTests/Glyphs.h"

#include "Base/Format.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Text/Font.h"
#include "Engine/Ui/Text/Label.h"
#include "Engine/Ui/Text/WorldLabel.h"

#include <map>

namespace Zelk::SelfTests {

using Base::Format;

namespace {

struct Look {
    Glyphs::Seen Seen;
    std::vector<std::pair<std::string, int32_t>> Fonts;    // as they were met first

    template <typename T>
    void All()
    {
        for (const Engine::Ref<T>& text : Engine::FindAll<T>())
            if (text->Active() && !text->Text().empty())
                At(*text, text->MyNode().Name);
    }

    void At(const Engine::Ui::TextBlock& text, const std::string& name)
    {
        constexpr size_t mostLines = 20, mostText = 60;
        constexpr char32_t zeroWidthSpace = 0x200B;
        const Engine::Ui::TextLayout& layout = text.Layout();
        const auto& font = text.Style().Font ? text.Style().Font : Engine::Ui::Font::Default();
        const std::string fontName = font ? font->Name() : "";
        const auto known = std::ranges::find(Fonts, fontName, &std::pair<std::string, int32_t>::first);
        // A vector keeps the fonts in the order they were met: a new name starts at 1, a known one
        // goes up by one.
        known == Fonts.end() ? Fonts.emplace_back(fontName, 1) : * known = {fontName, known->second + 1};

        for (const auto& character : layout.Characters) {
            // Sprites, zero-width spaces and characters without a picture are no missing glyphs.
            if (!character.Visible || character.Sprite >= 0 || character.Code == zeroWidthSpace || !character.Picture
                || !character.Picture->Missing)
                continue;
            Seen.Missing++;
            const std::string shown = Base::Replace(text.Text(), "\n", " ");
            // Missing counts past this limit; only the sample lines stop at 20. Texts over 60
            // UTF-16 units are cut there and get an ellipsis.
            if (Seen.Lines.size() < mostLines)
                Seen.Lines.push_back(Format(
                    "  □ '{0}' ({1}): U+{2:X4} '{3}' metin '{4}'", name, fontName, uint32_t(character.Code), character.Code,
                    Base::Utf16Length(shown) > mostText ? Base::Utf16Substring(shown, 0, mostText) + "…" : shown));
        }
    }
};

}

Glyphs::Seen Glyphs::Look()
{
    // Must come first, because the search reads finished layouts.
    Engine::Ui::Canvas::UpdateAll();
    SelfTests::Look look;
    look.All<Engine::Ui::Label>();
    look.All<Engine::Ui::WorldLabel>();
    constexpr size_t mostShown = 18;
    // In a label that is not rich, such a tag is ordinary text and no mistake.
    for (const Engine::Ref<Engine::Ui::Label>& label : Engine::FindAll<Engine::Ui::Label>())
        if (label->Rich() && Base::Contains(label->ShownText(), "<color"))
            look.Seen.BrokenTags.push_back(label->MyNode().Name + "«" + Base::Utf16Substring(label->ShownText(), 0, mostShown)
                                           + "»");
    std::vector<std::string> fonts;
    for (const auto& [name, count] : look.Fonts)
        fonts.push_back(Format("{0}×{1}", name, count));
    look.Seen.Fonts = Base::Join(fonts, ", ");
    return look.Seen;
}

}
