#pragma once

#include "UI/W5Kit/ZelkW5Pieces.h"

#include <string_view>
#include <vector>

namespace Zelk::UI {

/// A small box that is as high as it needs to be: lines below one another, and a row of buttons.
///
///     ZelkW5Stack ask(ZelkW5Pieces::Solid(ZelkW5Ui::R("Soru", curtain, Middle, {}, {280, 100})));
///     const Ref<Label> text = ask.Paragraph("Metin", {.size = 15, .minSize = 10});
///     ask.Lay({ok, cancel});    // and again when the text has changed
class ZelkW5Stack {
public:
    ZelkW5Stack() = default;
    explicit ZelkW5Stack(Ref<Box> box, float top = 10, float gap = 8, float side = 10);

    Ref<Label> Paragraph(std::string_view name, ZelkW5Pieces::TextLook look);    // a long one shrinks, down to its `minSize`
    Ref<Box> Line(std::string_view name, float height);                          // as wide as the box, for anything else
    void Lay(const std::vector<Ref<ZelkW5Button>>& buttons) const;               // a paragraph without a text takes no room

    Ref<Box> Rect;

private:
    struct Entry {
        Ref<Box> Rect;
        Ref<Label> Text = {};
        float Size = 0, MinSize = 0;
    };
    void Fit(const Entry& paragraph) const;

    std::vector<Entry> _lines;
    float _top = 0, _gap = 0, _side = 0;
};

}
