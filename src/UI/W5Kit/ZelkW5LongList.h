#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// A scrolling list of any length that has only as many rows as can be seen: one that leaves at the top comes back at the bottom.
class ZelkW5LongList : public Engine::Component {
public:
    static Ref<ZelkW5LongList> Create(const Ref<Box>& box, float rowH);

    std::function<void(const Ref<Box>& row)> Make;           // fills a new row; slots count in this order
    std::function<void(size_t slot, int32_t index)> Bind;    // the row of that slot shows this entry from now on

    int32_t Count() const { return _count; }
    void SetCount(int32_t count);             // and writes all rows anew
    Ref<Box> RowRect(int32_t index) const;    // unset while it is out of sight
    Ref<Engine::Ui::ScrollView> Scroll;

    static constexpr int Order = 101;    // after the scroll view has moved
    void LateUpdate() override { Follow(); }

private:
    struct Row {
        Ref<Box> Rect;
        int32_t Index = -1;
    };
    void Follow();

    std::vector<Row> _rows;
    Ref<Box> _content;
    float _rowH = 0;
    int32_t _count = 0;
};

}
