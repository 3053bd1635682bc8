#pragma once

#include <functional>
#include <string>

#include "Engine/Core/Math.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkItemCell;

/// What a finger can do with an item, after a long press on its cell: what a right click would do, or throw it away.
class ZelkMobileItemMenu {
public:
    static void Open(const Ref<ZelkItemCell>& cell);
    static void Offer(const Ref<Box>& good, std::string_view action, std::function<void()> chosen);    // for what isn't his
    static void Close();
    static void TouchBegan(Vec2 screen);    // outside of it: it closes
    static void CloseWithCell();            // when the window of its cell has closed
    static void PressUse();
    static void PressDrop();    // the second press does it

    static std::string Action(const Ref<ZelkItemCell>& cell);    // what the first button says; empty: there is nothing to do
    static bool DropAllowed(const Ref<ZelkItemCell>& cell);
    static bool Same(const Ref<ZelkItemCell>& cell);    // it still shows the item that the menu was opened for

    /// The left edge and the middle of a box beside what is `taken` by the cell and its tooltips. None: there is no room.
    static std::optional<Vec2> PlaceClear(const Engine::Rect& safe, const Engine::Rect& cell, const Engine::Rect& taken,
                                          Vec2 size);

    static Ref<ZelkItemCell> Selected();
    static bool StandsAt(const Ref<Box>& cell);    // what its tooltip says stays beside the menu
    static bool Shown();
    static bool UseShown();
    static std::string ActionText();
    static std::string DropText();    // empty while it is not offered
};

}
