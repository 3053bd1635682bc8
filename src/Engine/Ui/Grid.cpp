/*
 * Places children by a running index that skips those without layout, so they leave no gaps.
 */
#include "Engine/Ui/Grid.h"

#include "Engine/Ui/Box.h"

namespace Zelk::Engine::Ui {

void Grid::Arrange()
{
    int at = 0;
    MyNode().EachChild([&](const Node& child) {    // a new size may bring others
        Box* box = Box::Of(child);
        if (!box || box->IgnoresLayout || !child.ActiveSelf())
            return;
        // With 3 columns, index 4 lands in column 1 of row 1; rows go down, hence the minus.
        const Vec2 corner = (Cell + Spacing) * Vec2{float(at % std::max(Columns, 1)), -float(at / std::max(Columns, 1))};
        const Vec2 pivot = box->Place().Pivot;
        box->SetPlace({{0, 1}, {0, 1}, pivot, corner + Cell * (pivot - Vec2{0, 1}), Cell});
        at++;
    });
}

}
