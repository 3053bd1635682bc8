#include "UI/W5Kit/ZelkW5Stack.h"

#include "UI/W5Kit/ZelkW5KitYapi.h"

#include <cmath>

namespace Zelk::UI {

ZelkW5Stack::ZelkW5Stack(Ref<Box> box, float top, float gap, float side) : Rect(std::move(box)), _top(top), _gap(gap), _side(side)
{}

Ref<Label> ZelkW5Stack::Paragraph(std::string_view name, ZelkW5Pieces::TextLook look)
{
    const float minSize = std::exchange(look.minSize, 0.0f);    // for the whole paragraph, whose height is free
    look.align = Align::TopLeft;
    look.wraps = true;
    const Ref<Box> line = ZelkW5Pieces::Area(Rect, name, {_side, 0, Rect->Width() - 2 * _side, 16});
    return _lines.emplace_back(line, ZelkW5Pieces::Caption(line, "", look), look.size, minSize).Text;
}

Ref<Box> ZelkW5Stack::Line(std::string_view name, float height)
{
    return _lines.emplace_back(ZelkW5Pieces::Area(Rect, name, {0, 0, Rect->Width(), height})).Rect;
}

void ZelkW5Stack::Fit(const Entry& paragraph) const
{
    constexpr float mostLines = 3;
    const Ref<Label>& text = paragraph.Text;
    const float width = paragraph.Rect->Width();
    if (paragraph.MinSize > 0) {
        const std::string said = text->Text();
        const bool isRich = text->Rich();
        text->SetFontSize(paragraph.Size);
        text->SetText("Ay");
        const Vec2 room{width, mostLines * text->PreferredHeight(width) + 1};
        isRich ? text->SetText(Markup::Trusted(said)) : text->SetText(said);
        text->SetFontSize(text->LargestFontSize(paragraph.MinSize, paragraph.Size, room));
    }
    paragraph.Rect->SetActive(!text->Text().empty());
    paragraph.Rect->SetHeight(std::ceil(text->PreferredHeight(width)) + 1);
}

void ZelkW5Stack::Lay(const std::vector<Ref<ZelkW5Button>>& buttons) const
{
    constexpr float around = ZelkW5KitYapi::Pad;
    float y = _top;
    for (const Entry& line : _lines) {
        if (line.Text)
            Fit(line);
        if (!line.Rect->MyNode().ActiveSelf())
            continue;
        ZelkW5Ui::PlaceTL(line.Rect, line.Rect->Position().X, y);
        y += line.Rect->Height() + _gap;
    }
    y += around - _gap;
    ZelkW5KitYapi::EvenRow(Rect->Width(), y, buttons);
    Rect->SetHeight(y + ZelkW5KitYapi::BtnH + around);
}

}
