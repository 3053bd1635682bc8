#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// Lets windows be heard when they open and close, and buttons when they are clicked. No window has to care.
class ZelkUiSounds : public Engine::Component {
public:
    static Ref<ZelkUiSounds> Attach(const Ref<ZelkGameUi>& ui);
    static bool OverButton();    // whether the mouse is

    int32_t Opens = 0, Closes = 0, Clicks = 0;    // heard or not

    void LateUpdate() override;

private:
    int32_t Listen();    // the box of what is to be heard now; 0: nothing

    Ref<ZelkGameUi> _ui;
    std::vector<Ref<Box>> _prev;
    bool _primed = false;    // what is open at the start makes no sound
    float _nextScan = 0;
};

}
