/*
 * A left click or a submit ends in Press, which raises Clicked only while Usable holds.
 */
#include "Engine/Ui/Button.h"

namespace Zelk::Engine::Ui {

void Button::Press()
{
    if (Usable())
        Clicked.Raise();
}

void Button::PointerClicked(PointerEvent& e)
{
    if (e.Button == PointerButton::Left)
        Press();
}

}
