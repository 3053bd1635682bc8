#pragma once

#include "Engine/Ui/Handlers.h"
#include "Engine/Ui/Listeners.h"

namespace Zelk::Engine::Ui {

class Box;
class ScrollBar;

/// Moves a content that is larger than its viewport: by wheel, by dragging and by bars.
class ScrollView : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler, public ScrollHandler {
public:
    Ref<Box> Content() const { return _content; }
    void SetContent(Ref<Box> content) { _content = content; }    // a child of the viewport; where it fits, it lies by its pivot
    Ref<Box> Viewport() const;                                   // its own box unless set
    void SetViewport(Ref<Box> viewport) { _viewport = viewport; }

    bool Horizontal = false, Vertical = true;
    float Step = 19;                // units a notch of the wheel
    bool Elastic = false;           // a drag may pull it beyond its ends; it comes back
    bool Inertia = true;            // goes on after a drag
    float Deceleration = 0.135f;    // share of the speed that is left after a second

    enum class Show : uint8_t { Always, WhenNeeded, WhenNeededAndExpand };    // expand: the viewport takes the bar's room
    void SetHorizontalBar(Ref<ScrollBar> bar, Show show = Show::WhenNeededAndExpand);
    void SetVerticalBar(Ref<ScrollBar> bar, Show show = Show::WhenNeededAndExpand);
    Ref<ScrollBar> VerticalBar() const { return _verticalBar; }

    Vec2 Position() const;    // 0 .. 1: left to right, bottom to top; (0, 1) where everything fits
    void SetPosition(const Vec2& position);
    void SetVerticalPosition(float position) { SetPosition({Position().X, position}); }
    void SetHorizontalPosition(float position) { SetPosition({position, Position().Y}); }
    void Stop() { _speed = {}; }    // its own movement
    Listeners<Vec2> Changed;        // at the end of a frame in which the position has changed

    static constexpr int Order = 100;    // what the updates of others have done to the content is seen at once
    void LateUpdate() override;
    void Enable() override;
    void Disable() override;
    void PointerScrolled(PointerEvent& e) override;
    void DragBegan(PointerEvent& e) override;
    void Dragged(PointerEvent& e) override;
    void DragEnded(PointerEvent& e) override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("content", &ScrollView::_content);
        visit("viewport", &ScrollView::_viewport);
        visit("horizontal", &ScrollView::Horizontal);
        visit("vertical", &ScrollView::Vertical);
        visit("step", &ScrollView::Step);
        visit("elastic", &ScrollView::Elastic);
        visit("inertia", &ScrollView::Inertia);
        visit("deceleration", &ScrollView::Deceleration);
        visit("horizontalBar", &ScrollView::_horizontalBar);
        visit("verticalBar", &ScrollView::_verticalBar);
        visit("showHorizontalBar", &ScrollView::_showHorizontal);
        visit("showVerticalBar", &ScrollView::_showVertical);
    }

private:
    struct Way;
    struct Room {       // that the viewport takes from a hidden bar
        bool Beside;    // else below
        bool Taken = false;
        float Without = 0, With = 0;    // offset of the viewport's edge
    };
    struct Sight {    // all that the bars depend on
        Vec2 At, Content;
        Rect Viewport;
        bool Horizontal = false, Vertical = false;
        bool operator==(const Sight&) const = default;
    };

    bool IsDraggedByAnother(const PointerEvent& e) const;
    Way Across() const;
    Way Up() const;
    void MoveTo(const Vec2& corner);
    void Glide(float seconds);
    void ShowBar(const Ref<ScrollBar>& bar, Show show, Room& room, const Way& way, bool scrolls);
    void TakeRoom(const Box& bar, Room& room, bool take);
    void FollowBars();
    void LeaveBars();

    Ref<Box> _content, _viewport;
    Ref<ScrollBar> _horizontalBar, _verticalBar;
    Show _showHorizontal = Show::Always, _showVertical = Show::Always;
    Room _below{false}, _beside{true};
    Vec2 _speed;                      // units a second
    std::optional<int> _draggedBy;    // that pointer, and no other
    Vec2 _grabbedAt, _pulled;         // the pointer in the viewport, and the content's corner then
    Vec2 _last;                       // where that corner was a frame ago
    std::optional<Sight> _seen;
    std::optional<Vec2> _told;
};

}
