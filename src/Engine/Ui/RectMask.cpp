/*
 * Enters itself in its node's box while enabled, and notes a change below that box whenever it
 * comes, goes or gets other insets or softness, so that clips are worked out anew.
 */
#include "Engine/Ui/RectMask.h"

#include "Engine/Ui/Box.h"

namespace Zelk::Engine::Ui {

void RectMask::SetInsets(const Ui::Insets& insets)
{
    if (insets == _insets)
        return;
    _insets = insets;
    Changed();
}

void RectMask::SetSoftness(const Vec2& softness)
{
    if (softness == _softness)
        return;
    _softness = softness;
    Changed();
}

void RectMask::Attached() { MyNode().Get<Box>(); }

void RectMask::Enable()
{
    Box::Of(MyNode())->_rectMask = this;
    Changed();
}

void RectMask::Disable()
{
    Box::Of(MyNode())->_rectMask = nullptr;
    Changed();
}

void RectMask::Changed() { Box::Of(MyNode())->Note(Box::Below); }

}
