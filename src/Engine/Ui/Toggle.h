/*
 * A left click or a submit flips the state while the control is usable. SetOn ignores a value it
 * already has; otherwise it stores the new one, shows or hides the check and only then raises
 * Changed, so listeners find everything up to date.
 */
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

    void Enable() override;
    void PointerClicked(PointerEvent& e) override;    // left ones only
    void Submitted() override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Selectable::Fields(visit);
        visit("on", &Toggle::_on);
        visit("check", &Toggle::_check);
    }

private:
    void ShowCheck();

    bool _on = false;
    Ref<Graphic> _check;
};

}
