#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string_view>
#include <vector>

namespace Zelk::UI {

/// A framed window: title, close button, a header to drag it by, and an empty body. It begins closed.
class ZelkW5Window : public Engine::Component {
public:
    static Ref<ZelkW5Window> Create(const Ref<Box>& parent, std::string_view name, std::string_view titleKey, Vec2 size);

    Ref<Box> Body;
    Ref<Label> TitleText;
    Ref<Button> CloseButton;
    Ref<Box> Rect() const;    // the window itself
    Ref<Box>
    Whole() const;    // a new layer "Icerik" over all of it, below the close button: for layouts that count from its corner

    void Open();
    void Close();
    void RequestClose();    // as the close button and Escape do
    void Toggle();
    void Follow(bool legacyOpen);    // opens and closes with a legacy window
    bool IsOpen() const;             // also while it is closing
    bool IsClosing() const { return _closing; }
    bool IsShown() const { return IsOpen() && !_closing; }
    Base::Event<bool> Toggled;             // it opens; it has closed
    std::function<void()> CloseRequest;    // instead of closing: who set it closes the window later
    bool escCloses = false;
    bool dissolve = false;    // how it opens

    enum class Dock { Left, Right, Single };
    void DockAt(Dock d);    // beside the middle, or on it
    void BringToFront();    // below tooltips and the like
    void StayInside();      // the box around it, however that has shrunk
    bool Dragged = false;
    double _openedAt = -1;    // unscaled time

    static const std::vector<Ref<ZelkW5Window>>& OnScreen();    // as they appeared

    void Enable() override;
    void Update() override;
    void Disable() override;

private:
    bool _closing = false;
};

/// Moves a window by its header.
class ZelkW5WindowDrag : public Engine::Component, public Engine::Ui::DragHandler {
public:
    static void KeepInside(const Ref<Box>& w);                       // its parent
    static bool Move(const Ref<Box>& box, const PointerEvent& e);    // along with the pointer; false when it can't

    Ref<ZelkW5Window> window;
    void Dragged(PointerEvent& e) override;
};

}
