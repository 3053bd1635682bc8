#pragma once

#include <array>

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// What works on the player now, each with the time that it has left.
class ZelkBuffStrip : public Engine::Component {
public:
    static Ref<ZelkBuffStrip> Build(const Ref<Box>& parent, Vec2 pos);
    static std::string TimeText(float seconds);    // empty for a negative time

    int32_t Shown = 0;

    void Update() override;

private:
    class BuffTip;
    struct Cell {
        Ref<Image> Icon;
        Ref<Label> Time;
        Ref<BuffTip> Tip;
    };

    std::array<Cell, 12> _cells;
    double _next = 0;
};

}
