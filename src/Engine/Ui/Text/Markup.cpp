/*
 * Makes and unmakes the escaped form of tagged text: Escape swaps '<' for a control byte that
 * begins no tag, and Shown turns it back while it drops the tags.
 */
#include "Engine/Ui/Text/Markup.h"

#include "Engine/Render/Picture.h"
#include "Engine/Ui/Text/TagReader.h"

namespace Zelk::Engine::Ui {

Markup Markup::Trusted(std::string source)
{
    Markup markup;
    markup._source = std::move(source);
    return markup;
}

std::string Markup::Escape(std::string_view text)
{
    std::string escaped(text);
    // One byte replaces one, so offsets into the text stay valid.
    std::replace(escaped.begin(), escaped.end(), '<', EscapedTag);
    return escaped;
}

std::string Markup::Hex(const Engine::Color& color)
{
    const Pixel pixel = Pixel::Of(color);
    return Base::Format("{0:X2}{1:X2}{2:X2}", pixel.R, pixel.G, pixel.B);
}

std::string Markup::Shown() const
{
    std::string shown;
    bool noParse = false;
    for (size_t at = 0; at < _source.size();) {
        const std::optional<Tag> tag = _source[at] == '<' ? Tag::At(std::string_view(_source).substr(at)) : std::nullopt;
        // Inside noparse only its closing tag counts. Setter::Read in TextLayout.cpp makes the
        // same test, and the two must agree on what is shown.
        if (tag && (!noParse || (tag->What == Tag::Kind::NoParse && tag->Closes))) {
            if (tag->What == Tag::Kind::NoParse)
                noParse = !tag->Closes;
            else if (tag->What == Tag::Kind::LineBreak)
                shown += '\n';
            at += tag->Length;
        } else {
            shown += _source[at] == EscapedTag ? '<' : _source[at];
            at++;
        }
    }
    return shown;
}

}
