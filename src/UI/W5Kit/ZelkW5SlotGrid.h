#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <string_view>
#include <vector>

namespace Zelk::UI {

/// Slots in rows and columns.
class ZelkW5SlotGrid : public Engine::Component {
public:
    static Ref<ZelkW5SlotGrid> Create(const Ref<Box>& parent, std::string_view name, float x, float y, int columns, int rows,
                                      float slot, float gap);

    int Columns = 0, Rows = 0;
    int RowsShown = 0;
    float SlotSize = 0, Pitch = 0;                                          // pitch: with the gap
    const std::vector<Ref<ZelkW5Slot>>& Slots() const { return _slots; }    // row by row

    Ref<ZelkW5Slot> At(int x, int y) const;    // unset outside
    /// Puts the cell of a legacy window into a slot. It goes on hearing the pointer; the slot draws all around it.
    Ref<ZelkW5Slot> AdoptCell(int x, int y, const Ref<Box>& cell, const Ref<Image>& cellIcon, const Ref<Graphic>& cellCount = {});
    float ShowRows(int n);    // the first ones; returns how high they are

private:
    std::vector<Ref<ZelkW5Slot>> _slots;
};

}
