/*
 * While enabled, it stands in its box's _shapeMask and notes Box::Tree on each change; the box is
 * used unchecked, so the node must have one by then.
 */
#include "Engine/Ui/ShapeMask.h"

#include "Engine/Ui/Box.h"

namespace Zelk::Engine::Ui {

void ShapeMask::SetShowsGraphic(bool show)
{
    if (show == _showsGraphic)
        return;
    _showsGraphic = show;
    if (Active())
        Box::Of(MyNode())->Note(Box::Tree);
}

void ShapeMask::Attached() { MyNode().Get<Box>(); }

void ShapeMask::Enable()
{
    Box::Of(MyNode())->_shapeMask = this;
    Box::Of(MyNode())->Note(Box::Tree);
}

void ShapeMask::Disable()
{
    Box::Of(MyNode())->_shapeMask = nullptr;
    Box::Of(MyNode())->Note(Box::Tree);
}

}
