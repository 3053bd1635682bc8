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

    void Arrange();    // now; also done by itself at the end of each frame in which children came, went or moved

    void LateUpdate() override;
};

}
