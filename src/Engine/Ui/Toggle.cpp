#include "Engine/Ui/Toggle.h"

namespace Zelk::Engine::Ui {

void Toggle::SetOn(bool on, bool tell)
{
    if (on == _on)
        return;
    _on = on;
    ShowCheck();
    if (tell)
        Changed.Raise(on);
}

void Toggle::SetCheck(Ref<Graphic> check)
{
    _check = check;
    ShowCheck();
}

/// The check is no less there when it is off: it keeps its own colour and only isn't drawn.
void Toggle::ShowCheck()
{
    if (_check)
        _check->SetRenderAlpha(_on ? 1 : 0);
}

void Toggle::Enable()
{
    Selectable::Enable();
    ShowCheck();
}

void Toggle::PointerClicked(PointerEvent& e)
{
    if (e.Button == PointerButton::Left)
        Submitted();
}

void Toggle::Submitted()
{
    if (Usable())
        SetOn(!_on);
}

}
