/*
 * Keeps this component on the box of its node while enabled, where Painting::Draw finds its colour
 * and distance, and has the node's graphic redrawn whenever either of these or the component's
 * state changes.
 */
#include "Engine/Ui/Outline.h"

#include "Engine/Ui/Graphic.h"

namespace Zelk::Engine::Ui {

void Outline::SetColor(const Engine::Color& color)
{
    if (color == _color)
        return;
    _color = color;
    Redraw();
}

void Outline::SetDistance(const Vec2& distance)
{
    if (distance == _distance)
        return;
    _distance = distance;
    Redraw();
}

void Outline::Enable()
{
    if (Box* box = Box::Of(MyNode()))
        box->_outline = this;
    Redraw();
}

void Outline::Disable()
{
    if (Box* box = Box::Of(MyNode()))
        box->_outline = nullptr;
    Redraw();
}

void Outline::Redraw()
{
    if (const Ref<Graphic> graphic = MyNode().Find<Graphic>())
        graphic->Redraw();
}

}
