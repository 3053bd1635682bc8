#pragma once

#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Listeners.h"

namespace Zelk::Engine::Ui {

class Box;
class ScrollBar;

/// Moves a content that is larger than its viewport: by wheel, by dragging and by bars. Never beyond its ends.
class ScrollView : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler, public ScrollHandler {
public:
    Ref<Box> Content() const { return _content; }
    void SetContent(Ref<Box> content);
    Ref<Box> Viewport() const;    // its own box unless set
    void SetViewport(Ref<Box> viewport);

    bool Horizontal = false, Vertical = true;
    float Step = 19;                // units a notch of the wheel
    bool Inertia = true;            // goes on after a drag
    float Deceleration = 0.135f;    // share of the speed that is left after a second

    enum class Show : uint8_t { Always, WhenNeeded, WhenNeededAndExpand };    // expand: the viewport takes the bar's room
    void SetHorizontalBar(Ref<ScrollBar> bar, Show show = Show::WhenNeededAndExpand);
    void SetVerticalBar(Ref<ScrollBar> bar, Show show = Show::WhenNeededAndExpand);
    Ref<ScrollBar> HorizontalBar() const { return _horizontalBar; }
    Ref<ScrollBar> VerticalBar() const { return _verticalBar; }

    Vec2 Position() const;    // 0 .. 1: left to right, bottom to top
    void SetPosition(const Vec2& position);
    void SetVerticalPosition(float position) { SetPosition({Position().X, position}); }
    void SetHorizontalPosition(float position) { SetPosition({position, Position().Y}); }
    void Stop();    // its own movement
    Listeners<Vec2> Changed;

    void LateUpdate() override;
    void Disable() override;
    void PointerScrolled(PointerEvent& e) override;
    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;
    void DragEnded(PointerEvent& e) override;

private:
    Ref<Box> _content, _viewport;
    Ref<ScrollBar> _horizontalBar, _verticalBar;
    Show _showHorizontal = Show::Always, _showVertical = Show::Always;
    Vec2 _speed;
};

}
