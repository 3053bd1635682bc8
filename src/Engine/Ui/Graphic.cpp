/*
 * Keeps the graphics of a box in a linked list, in the order of enabling, and reports what has to
 * be drawn anew.
 */
#include "Engine/Ui/Graphic.h"

#include "Engine/Ui/Painting.h"

namespace Zelk::Engine::Ui {

void Graphic::Attached() { MyNode().Get<Ui::Box>(); }

void Graphic::Enable()
{
    Graphic** last = &Box()._graphics;
    while (*last)
        last = &(*last)->_next;
    *last = this;
    _changed = true;
    Box().Note(Ui::Box::Tree);
}

void Graphic::Disable()
{
    Graphic** place = &Box()._graphics;
    while (*place != this)
        place = &(*place)->_next;
    *place = std::exchange(_next, nullptr);
    Painting::Forget(*this);
}

void Graphic::Redraw()
{
    _onlyColor = false;
    if (!_changed)
        Painting::NotePicture(*this);
}

// Recolor calls this only while no change is pending, so a due Draw isn't reduced to a new colour.
void Graphic::NoteColor()
{
    _onlyColor = true;
    Painting::NotePicture(*this);
}

}
