/*
 * Lays out equal slots in a fixed grid, stored row by row, into which AdoptCell puts legacy cells
 * by column and row, and of which ShowRows leaves only the first rows active.
 */
#include "UI/W5Kit/ZelkW5SlotGrid.h"

#include "Base/Format.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

Ref<ZelkW5SlotGrid> ZelkW5SlotGrid::Create(const Ref<Box>& parent, std::string_view name, float x, float y, int columns, int rows,
                                           float slot, float gap)
{
    // The last column and row have no gap after them: five columns of 32 with a gap of 2 are 34 *
    // 5 - 2 = 168 wide.
    const float pitch = slot + gap;
    const Ref<Box> box = ZelkW5Ui::TL(name, parent, x, y, pitch * float(columns) - gap, pitch * float(rows) - gap);
    const Ref<ZelkW5SlotGrid> grid = box->Add<ZelkW5SlotGrid>();
    grid->SlotSize = slot;
    grid->Pitch = pitch;
    grid->Columns = columns;
    grid->Rows = grid->RowsShown = rows;
    for (int row = 0; row < rows; row++)
        for (int column = 0; column < columns; column++)
            grid->_slots.push_back(ZelkW5Slot::Create(box, Base::Format("Y{0}_{1}", column, row), pitch * float(column),
                                                      pitch * float(row), slot, {}, false));
    return grid;
}

Ref<ZelkW5Slot> ZelkW5SlotGrid::At(int x, int y) const
{
    // Both axes are checked, since an x of Columns would otherwise give the first slot of the next
    // row.
    return x >= 0 && y >= 0 && x < Columns && y < Rows ? _slots[size_t(x + y * Columns)] : nullptr;
}

Ref<ZelkW5Slot> ZelkW5SlotGrid::AdoptCell(int x, int y, const Ref<Box>& cell, const Ref<Image>& cellIcon,
                                          const Ref<Graphic>& cellCount)
{
    const Ref<ZelkW5Slot> slot = At(x, y);
    if (!slot || !cell)
        return {};
    // A count that isn't a Label becomes null here, and AdoptItem then leaves it unstyled.
    slot->AdoptItem(cell, cellIcon, dynamic_cast<Label*>(cellCount.Get()), 1, 12);
    return slot;
}

float ZelkW5SlotGrid::ShowRows(int n)
{
    // The inner max keeps the upper bound from falling below 1, which std::clamp requires, even in
    // a grid without rows.
    RowsShown = std::clamp(n, 1, std::max(Rows, 1));
    for (size_t i = 0; i < _slots.size(); i++)
        _slots[i]->Rect()->SetActive(int(i) < RowsShown * Columns);
    return Pitch * float(RowsShown) - (Pitch - SlotSize);
}

}
