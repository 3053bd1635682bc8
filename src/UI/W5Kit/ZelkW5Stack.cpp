/*
 * Collects lines for a box and sets them out in one pass. Paragraph, Field and Line add entries to
 * one list, in the order in which they will stand; their heights and places are settled only by
 * Lay, which gives each entry its width, lets Fit size the paragraphs, skips inactive lines and
 * ends with the buttons and the height of the box.
 */
#include "UI/W5Kit/ZelkW5Stack.h"

#include "UI/W5Kit/ZelkW5KitYapi.h"

#include <cmath>

namespace Zelk::UI {

namespace Kit = ZelkW5KitYapi;

ZelkW5Stack::ZelkW5Stack(Ref<Box> box, float top, float gap, float side)
    : Rect(std::move(box)), _width(Rect->Width()), _top(top), _gap(gap), _side(side)
{}

Ref<Label> ZelkW5Stack::Paragraph(std::string_view name, ZelkW5Pieces::TextLook look)
{
    const float minSize = std::exchange(look.minSize, 0.0f);    // for the whole paragraph, whose height is free
    look.align = Align::TopLeft;
    look.wraps = true;
    const Ref<Box> line = ZelkW5Pieces::Area(Rect, name, {_side, 0, Rect->Width() - 2 * _side, 16});
    return _lines.emplace_back(line, ZelkW5Pieces::Caption(line, "", look), look.size, minSize).Text;
}

Ref<InputField> ZelkW5Stack::Field(std::string_view name, std::string_view caption, const FieldLook& look)
{
    constexpr float captionW = 117, fieldW = 118, aloneW = 200, between = 8, leftOfMiddle = 5;
    const Ref<Box> line = Line(name, ZelkW5Ui::Th().inputH);
    const auto part = [&](const char* part, float x, float width, float pivot) {
        return ZelkW5Ui::R(part, line, {0.5f, 0.5f}, {x, 0}, {width, line->Height()}, {pivot, 0.5f});
    };
    if (caption.empty())
        return Fields.emplace_back(FramedField(part("Alan", 0, aloneW, 0.5f), look));
    // Right edge of the caption at -5 - 8 = -13, left edge of the field at -5: the two meet 8
    // units apart, a little left of the middle.
    ZelkW5Pieces::Caption(part("Yazi", -leftOfMiddle - between, captionW, 1), caption,
                          {.size = ZelkW5Ui::Th().sizeSecondary, .color = ZelkW5Ui::Th().gold, .align = Align::MidlineRight});
    return Fields.emplace_back(FramedField(part("Alan", -leftOfMiddle, fieldW, 0), look));
}

Ref<Box> ZelkW5Stack::Line(std::string_view name, float height)
{
    return _lines.emplace_back(ZelkW5Pieces::Area(Rect, name, {0, 0, Rect->Width(), height})).Rect;
}

void ZelkW5Stack::AddButtons(const std::vector<Kit::NewButton>& wanted)
{
    std::ranges::move(Kit::Buttons(Rect, wanted), std::back_inserter(Buttons));
}

void ZelkW5Stack::Fit(const Entry& paragraph) const
{
    constexpr float mostLines = 3;
    const Ref<Label>& text = paragraph.Text;
    const float width = paragraph.Rect->Width();
    const float size = ZelkW5Ui::Readable(paragraph.Size);
    if (paragraph.MinSize > 0) {
        const std::string said = text->Text();
        const bool isRich = text->Rich();
        text->SetFontSize(size);
        // A sample gives the height of one line in the full size. It overwrites the label, so text
        // and kind were kept above and are put back before the letters are fitted.
        text->SetText("Ay");
        const Vec2 room{width, mostLines * text->PreferredHeight(width) + 1};
        isRich ? text->SetText(Markup::Trusted(said)) : text->SetText(said);
        text->SetFontSize(text->LargestFontSize(ZelkW5Ui::Readable(paragraph.MinSize), size, room));
    }
    paragraph.Rect->SetActive(!text->Text().empty());
    paragraph.Rect->SetHeight(std::ceil(text->PreferredHeight(width)) + 1);
}

void ZelkW5Stack::Lay() const
{
    constexpr float around = Kit::Pad;
    const float buttons = (Kit::CommonWidth(Buttons) + Kit::BtnGap) * float(Buttons.size()) - Kit::BtnGap;
    // Starts from the width at construction, not the present one, so a box that buttons had
    // widened can become narrower again.
    Rect->SetWidth(std::ceil(std::max(_width, buttons + 2 * around)));
    float y = _top;
    for (const Entry& line : _lines) {
        // The left offset counts as margin on both sides: 10 in a box of 280 leaves 260. Fit needs
        // this width to measure.
        line.Rect->SetWidth(Rect->Width() - 2 * line.Rect->Position().X);
        if (line.Text)
            Fit(line);
        if (!line.Rect->MyNode().ActiveSelf())
            continue;
        ZelkW5Ui::PlaceTL(line.Rect, line.Rect->Position().X, y);
        y += line.Rect->Height() + _gap;
    }
    // Swaps the gap after the last line for the padding above the buttons.
    y += around - _gap;
    Kit::EvenRow(Rect->Width(), y, Buttons);
    Rect->SetHeight(y + Kit::BtnH + around);
}

}
