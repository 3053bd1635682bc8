#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

namespace Zelk::Engine::Ui {

/// Lays the active children of its box out in equal cells, row by row from the upper left corner.
class Grid : public Component {
public:
    int Columns = 1;
    Vec2 Cell{100, 100};
    Vec2 Spacing;

    void Arrange();    // now; also done by itself at the end of each frame

    void LateUpdate() override { Arrange(); }
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("columns", &Grid::Columns);
        visit("cell", &Grid::Cell);
        visit("spacing", &Grid::Spacing);
    }
};

}
