#pragma once

#include "Engine/Ui/Text/TextStyle.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <span>
#include <string>
#include <vector>

namespace Zelk::UI {

struct ZelkW5Column {
    const char* Name;
    float X;
    float Width;    // 0 or less: it ends so far before the row's right edge
    float Size = 14;
    float MinSize = 0;    // above 0: a long text shrinks to it before it is cut
    UI::Align Align = UI::Align::MidlineLeft;
};

/// The cells of one row of a table, or of its heading. What they show is plain text.
///
///     const ZelkW5Column columns[] = {{"Ad", 8, 120}, {"Sv", 132, 40}};
///     const ZelkW5Cells cells(row, columns, look.txt);
///     cells.Show({member.Name, std::to_string(member.Level)});
class ZelkW5Cells {
public:
    ZelkW5Cells() = default;
    ZelkW5Cells(const Ref<Box>& row, std::span<const ZelkW5Column> columns, const Color& color);

    std::vector<Ref<Label>> Labels;
    void Show(std::initializer_list<std::string_view> texts) const;    // cells beyond them are emptied
    std::string Joined() const;                                        // "Alp|12"
};

}
