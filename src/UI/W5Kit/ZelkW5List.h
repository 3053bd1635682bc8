#pragma once

#include "Base/Event.h"
#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <deque>
#include <functional>

namespace Zelk::UI {

/// A scrolling list of texts, one of which can be selected. Rows are made when they are first needed, and kept.
class ZelkW5List : public Engine::Component {
public:
    struct Row {
        Ref<Box> rect;
        Ref<Image> bg, stripe;
        Ref<Label> text;
        Ref<Button> button;
        int index = 0;
    };

    static Ref<ZelkW5List> Create(const Ref<Box>& box, float rowH = 0);    // 0: as high as the theme says

    std::function<void(Row& row, int index)> Bind;    // writes a row that is about to be shown
    int Count = 0;
    void SetCount(int n);                                    // shows so many, all of them written anew
    const std::deque<Row>& Rows() const { return _rows; }    // also those that are hidden now

    int Selected = -1;    // -1: none
    void Select(int i, bool notify = true);
    void Paint(int i);
    Base::Event<int> Changed;

private:
    void AddRow();

    std::deque<Row> _rows;    // keeps its rows in place, also while one of them is being written
    Ref<Box> _content;
    float _rowH = 0;
};

}
