#pragma once

#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"
#include "UI/W5Kit/ZelkW5Pool.h"

namespace Zelk::UI {

/// The scrolling list "Liste" of a legacy window: one line of text a row, and one row marked.
class ZelkPickList : public Engine::Component {
public:
    static constexpr Color HeadingColor{0.85f, 0.75f, 0.5f, 1};

    struct Line {
        int64_t Id;    // 0: it can't be picked
        Markup Text;
    };

    /// Across the window, so far from its top and its bottom.
    static Ref<ZelkPickList> Create(const Ref<Box>& window, float top, float bottom, std::function<void(int64_t id)> picked);
    void Show(std::vector<Line> lines, int64_t markedId);

private:
    struct Row {
        Ref<Box> Rect;
        Ref<Image> Ground;
        Ref<Label> Text;
    };
    Row MakeRow(size_t index);

    ZelkW5Pool<Row> _rows{[this](size_t index) { return MakeRow(index); }, [](const Row& row) { return row.Rect; }};
    Ref<Box> _content;
    std::vector<Line> _lines;
    std::function<void(int64_t)> _picked;
};

}
