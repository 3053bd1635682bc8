/*
 * Shows a list through a ring of rows that are moved and rewritten as it scrolls. SetCount makes
 * the rows that are still lacking and marks all of them stale, and Follow, which also runs after
 * each scroll, places and binds those whose entry has changed. Make and Bind have to be set before
 * SetCount is given entries, because it calls both.
 */
#include "UI/W5Kit/ZelkW5LongList.h"

#include "Engine/Ui/ScrollView.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

Ref<ZelkW5LongList> ZelkW5LongList::Create(const Ref<Box>& box, float rowH)
{
    ZelkW5Ui::Img(box, Color{0, 0, 0, ZelkW5Ui::Th().listAlpha});
    const Ref<ZelkW5LongList> list = box->Add<ZelkW5LongList>();
    list->_rowH = rowH;
    list->_content = ZelkW5Ui::ScrollView(box, list->Scroll, rowH, true);
    return list;
}

void ZelkW5LongList::SetCount(int32_t count)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    _count = count;
    _content->SetHeight(_rowH * float(count) + 2);
    // One more than fit, as a view may begin within a row: 300 units of rows of 40 give 8 + 1.
    const auto inSight = int32_t(std::ceil(Box::Of(MyNode())->Height() / _rowH)) + 1;
    while (int32_t(_rows.size()) < std::min(count, inSight)) {
        const Ref<Box> row = ZelkW5Ui::TopStrip("Satir" + std::to_string(_rows.size()), _content, 0, 0, 0, _rowH - 1);
        ZelkW5Ui::Img(row, look.win ? look.win->rowBg : nullptr, {1, 1, 1, look.rowAlpha})->PointerTarget = true;
        _rows.push_back({row});
        Make(row);
    }
    for (Row& row : _rows)
        row.Index = -1;
    Follow();
}

void ZelkW5LongList::Follow()
{
    const auto slots = int32_t(_rows.size());
    const int32_t first = std::clamp(int32_t(_content->Position().Y / _rowH), 0, std::max(0, _count - slots));
    for (int32_t index = first; index < first + slots; index++) {
        // With 9 slots, moving from entries 4-12 to 5-13 rewrites only slot 4 (13 % 9), which
        // entry 4 has just left.
        const auto slot = size_t(index % slots);
        Row& row = _rows[slot];
        if (std::exchange(row.Index, index) == index)
            continue;
        row.Rect->SetActive(index < _count);
        row.Rect->SetPosition({row.Rect->Position().X, -_rowH * float(index)});
        if (index < _count)
            Bind(slot, index);
    }
}

Ref<Box> ZelkW5LongList::RowRect(int32_t index) const
{
    const auto row = std::ranges::find(_rows, index, &Row::Index);
    return index >= 0 && index < _count && row != _rows.end() ? row->Rect : nullptr;
}

}
