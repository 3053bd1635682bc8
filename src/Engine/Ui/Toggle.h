#pragma once

#include "Engine/Ui/Selectable.h"

namespace Zelk::Engine::Ui {

class Toggle : public Selectable, public ClickHandler, public SubmitHandler {
public:
    bool On() const { return _on; }
    void SetOn(bool on, bool tell = true);    // without telling: Changed stays silent
    Ref<Graphic> Check() const { return _check; }
    void SetCheck(Ref<Graphic> check);    // shown while it is on
    Listeners<bool> Changed;

    void PointerClicked(PointerEvent& e) override;
    void Submitted() override;

private:
    bool _on = false;
    Ref<Graphic> _check;
};

}
