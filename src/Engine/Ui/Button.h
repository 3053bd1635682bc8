#pragma once

#include "Engine/Ui/Selectable.h"

namespace Zelk::Engine::Ui {

class Button : public Selectable, public ClickHandler, public SubmitHandler {
public:
    Listeners<> Clicked;
    void Press();    // as a click would, if it can be used

    void PointerClicked(PointerEvent& e) override;    // left ones only
    void Submitted() override { Press(); }
};

}
