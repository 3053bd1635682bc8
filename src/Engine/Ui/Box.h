#pragma once

#include "Engine/Core/Node.h"

#include <array>
#include <optional>

namespace Zelk::Engine {
class Camera;
}

namespace Zelk::Engine::Ui {

class Canvas;

/// How a box lies in its parent. Anchors are shares of the parent, counted from its lower left corner; all else is in units,
/// y up.
struct Placement {
    Vec2 AnchorMin{0.5f, 0.5f}, AnchorMax{0.5f, 0.5f};
    Vec2 Pivot{0.5f, 0.5f};    // share of the box: the point that is placed, and that it turns and scales about
    Vec2 Position;             // of the pivot, from its place between the anchors
    Vec2 SizeDelta{100, 100};  // size beyond the span of the anchors; the size itself when they are one point
};

/// The rectangle of a node in the UI. Always up to date: what depends on a change follows at once.
class Box final : public Component, private NodeKeeper {
public:
    static constexpr int Layer = 5;    // of every node made here
    static Ref<Box> Create(std::string name, Ref<Box> parent, const Placement& placement = {});
    static Box* Of(const Engine::Node& node) { return static_cast<Box*>(node.Keeper); }    // null for a node without one

    template <typename T>
    Ref<T> Add() { return MyNode().Add<T>(); }
    template <typename T>
    Ref<T> Get() { return MyNode().Get<T>(); }
    template <typename T>
    Ref<T> Find() const { return MyNode().Find<T>(); }
    void SetActive(bool active) { MyNode().SetActive(active); }

    // Where it lies.
    const Placement& Place() const { return _place; }
    void SetPlace(const Placement& placement);
    void SetAnchors(const Vec2& min, const Vec2& max);
    void SetAnchor(const Vec2& point) { SetAnchors(point, point); }
    void SetPivot(const Vec2& pivot);                 // position and size delta stay as they are
    const Vec2& Position() const { return _place.Position; }
    void SetPosition(const Vec2& position);
    const Vec2& SizeDelta() const { return _place.SizeDelta; }
    void SetSizeDelta(const Vec2& delta);
    Vec2 OffsetMin() const;                           // its lower left corner from the lower anchor
    Vec2 OffsetMax() const;                           // its upper right corner from the upper anchor
    void SetOffsets(const Vec2& min, const Vec2& max);
    void Stretch(float left = 0, float top = 0, float right = 0, float bottom = 0);    // over the parent, less these insets

    // What it covers.
    const Rect& Area() const { return _area; }        // in its own coordinates: the pivot is the origin
    Vec2 Size() const { return _area.Size(); }
    float Width() const { return _area.Width; }
    float Height() const { return _area.Height; }
    void SetSize(const Vec2& size);                   // whatever the anchors are
    void SetWidth(float width) { SetSize({width, Height()}); }
    void SetHeight(float height) { SetSize({Width(), height}); }
    std::array<Vec3, 4> WorldCorners() const;         // lower left, upper left, upper right, lower right
    Base::Event<> Resized;

    // Scale and rotation are the node's; these are the usual ones.
    void SetScale(float scale) { MyNode().SetScale({scale, scale, 1}); }
    void Turn(float degrees) { MyNode().SetRotation(Quat::Euler(0, 0, degrees)); }    // against the clock

    Ref<Box> Parent() const;
    Ref<Ui::Canvas> Canvas() const;                   // the nearest one, here or above
    bool IgnoresLayout = false;                       // grids and fitters leave it alone

    /// Screen and own coordinates. `camera` is that of the canvas, unset for one that lies on the screen. None when the
    /// view ray misses the box's plane.
    std::optional<Vec2> FromScreen(const Vec2& screen, const Ref<Camera>& camera) const;
    Vec2 ToScreen(const Vec2& local, const Ref<Camera>& camera) const;
    bool ContainsScreen(const Vec2& screen, const Ref<Camera>& camera) const;

    void Wake() override;
    void Destroyed() override;

private:
    void Placed() override;
    void ParentChanged() override;
    void ChildrenChanged() override;
    void Arrange();

    Placement _place;
    Rect _area;
};

}
