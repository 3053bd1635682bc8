/*
 * Lays out the cells of a table row, one label for each column, in the order of the columns. Show
 * and Joined rely on that order: one writes texts by position, the other reads them back as a
 * line.
 */
#include "UI/W5Kit/ZelkW5Columns.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

ZelkW5Cells::ZelkW5Cells(const Ref<Box>& row, std::span<const ZelkW5Column> columns, const Color& color)
{
    // On phones all columns grow to the same size, or a row would look as if some words mattered more.
    for (const ZelkW5Column& column : columns) {
        // X 8 and Width 120 span 8 to 128; X 8 and Width -10 reach from 8 to 10 before the right
        // edge.
        const Ref<Box> cell = column.Width > 0 ? ZelkW5Ui::TL(column.Name, row, column.X, 0, column.Width, row->Height())
                                               : ZelkW5Ui::Stretch(column.Name, row, column.X, 0, -column.Width, 0);
        const Ref<Label>& label = Labels.emplace_back(ZelkW5Ui::Text(cell, "", column.Size, color, column.Align));
        label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
        if (column.MinSize > 0 || ZelkW5Mobil::On())
            label->SetAutoSize(column.MinSize > 0 ? column.MinSize : column.Size, ZelkW5Mobil::Legible(column.Size));
    }
}

void ZelkW5Cells::Show(std::initializer_list<std::string_view> texts) const
{
    for (size_t i = 0; i < Labels.size(); i++)
        Labels[i]->SetText(i < texts.size() ? texts.begin()[i] : std::string_view());
}

std::string ZelkW5Cells::Joined() const
{
    std::string line;
    // The address tells the first label, which gets no bar before it.
    for (const Ref<Label>& label : Labels)
        line += (&label == Labels.data() ? "" : "|") + label->ShownText();
    return line;
}

}
