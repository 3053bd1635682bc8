#pragma once

#include "Engine/Ui/Box.h"

namespace Zelk::UI {

/// A bar whose picture is cut off from the right, by the mask on its own node.
class ZelkUiBar : public Engine::Component {
public:
    Engine::Ref<Engine::Ui::Box> fill;
    float value = 1;    // 0 .. 1

    void Set(float v);
    void Enable() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("fill", &ZelkUiBar::fill);
        visit("value", &ZelkUiBar::value);
    }

private:
    void Apply();

    float _shown = -1;    // nothing yet
};

}
