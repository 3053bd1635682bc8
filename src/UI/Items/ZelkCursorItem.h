#pragma once

namespace Zelk::UI {

/// What hangs on the pointer. Not built yet.
class ZelkCursorItem {
public:
    static bool Carrying() { return false; }         // an item
    static bool HoldingAction() { return false; }    // a shortcut
};

}
