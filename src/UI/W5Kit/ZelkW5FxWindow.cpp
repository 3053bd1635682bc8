/*
 * Shows and hides a window at once through its node, and calls done only after the node is
 * inactive.
 */
#include "UI/W5Kit/ZelkW5FxWindow.h"

#include "Engine/Ui/Box.h"

namespace Zelk::UI {

void ZelkW5FxWindow::Open(bool) { MyNode().SetActive(true); }

void ZelkW5FxWindow::Close(std::function<void()> done)
{
    MyNode().SetActive(false);
    if (done)
        done();
}

void ZelkW5FxWindow::Rehome(const Vec2& home)
{
    if (!Busy())
        Box::Of(MyNode())->SetPosition(home);
}

}
