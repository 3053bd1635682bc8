#pragma once

#include "Engine/Core/Node.h"

#include <array>
#include <optional>

namespace Zelk::Engine {
class Camera;
}

namespace Zelk::Engine::Ui {

class Canvas;
class Graphic;
class Group;
class Outline;
class Painting;
struct Affine;
struct Piece;
class RectMask;
class ShapeMask;

/// How a box lies in its parent. Anchors are shares of the parent, counted from its lower left corner; all else is in units,
/// y up.
struct Placement {
    Vec2 AnchorMin{0.5f, 0.5f}, AnchorMax{0.5f, 0.5f};
    Vec2 Pivot{0.5f, 0.5f};      // share of the box: the point that is placed, and that it turns and scales about
    Vec2 Position;               // of the pivot, from its place between the anchors
    Vec2 SizeDelta{100, 100};    // size beyond the span of the anchors; the size itself when they are one point
    bool operator==(const Placement&) const = default;
};

/// The rectangle of a node in the UI; it stays as long as the node. Always up to date: what depends on a change follows at once.
class Box final : public Component, private NodeKeeper {
public:
    static constexpr int Layer = 5;    // of every node made here
    static Ref<Box> Create(std::string name, Ref<Box> parent, const Placement& placement = {});
    static Box* Of(const Node& node) { return static_cast<Box*>(node.Keeper); }    // null for a node without one

    template <typename T>
    Ref<T> Add()
    {
        return MyNode().Add<T>();
    }
    template <typename T>
    Ref<T> Get()
    {
        return MyNode().Get<T>();
    }
    template <typename T>
    Ref<T> Find() const
    {
        return MyNode().Find<T>();
    }
    void SetActive(bool active) { MyNode().SetActive(active); }

    // Where it lies.
    const Placement& Place() const { return _place; }
    void SetPlace(const Placement& placement);
    void SetAnchors(const Vec2& min, const Vec2& max);
    void SetAnchor(const Vec2& point) { SetAnchors(point, point); }
    void SetPivot(const Vec2& pivot);    // position and size delta stay as they are
    const Vec2& Position() const { return _place.Position; }
    void SetPosition(const Vec2& position);
    const Vec2& SizeDelta() const { return _place.SizeDelta; }
    void SetSizeDelta(const Vec2& delta);
    Vec2 OffsetMin() const;    // its lower left corner from the lower anchor
    Vec2 OffsetMax() const;    // its upper right corner from the upper anchor
    void SetOffsets(const Vec2& min, const Vec2& max);
    void Stretch(float left = 0, float top = 0, float right = 0, float bottom = 0);    // over the parent, less these insets

    // What it covers.
    const Rect& Area() const { return _area; }    // in its own coordinates: the pivot is the origin
    Vec2 Size() const { return _area.Size(); }
    float Width() const { return _area.Width; }
    float Height() const { return _area.Height; }
    void SetSize(const Vec2& size);    // whatever the anchors are
    void SetWidth(float width) { SetSize({width, Height()}); }
    void SetHeight(float height) { SetSize({Width(), height}); }
    std::array<Vec3, 4> WorldCorners() const;    // lower left, upper left, upper right, lower right
    Base::Event<> Resized;

    // Scale and rotation are the node's; these are the usual ones.
    void SetScale(float scale) { MyNode().SetScale({scale, scale, 1}); }
    void Turn(float degrees) { MyNode().SetRotation(Quat::Euler(0, 0, degrees)); }    // against the clock

    Ref<Box> Parent() const;
    Ref<Ui::Canvas> Canvas() const;    // the nearest one, here or above
    bool IgnoresLayout = false;        // grids and fitters leave it alone

    /// Screen and own coordinates. `camera` is that of the canvas, unset for one that lies on the screen. None when the
    /// view ray misses the box's plane.
    std::optional<Vec2> FromScreen(const Vec2& screen, const Ref<Camera>& camera) const;
    Vec2 ToScreen(const Vec2& local, const Ref<Camera>& camera) const;
    bool ContainsScreen(const Vec2& screen, const Ref<Camera>& camera) const;
    Ref<Camera> CanvasCamera() const;                         // that of its canvas
    std::optional<Vec2> ShareAt(const Vec2& screen) const;    // (0, 0) at the lower left corner, (1, 1) at the upper right one

    void Attached() override;
    ~Box() override;
    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("place", &Box::_place);
        visit("ignoresLayout", &Box::IgnoresLayout);
    }

private:
    friend class Painting;
    friend struct Piece;
    friend class Ui::Canvas;
    friend class Ui::Graphic;
    friend class Ui::Group;
    friend class Ui::Outline;
    friend class Ui::RectMask;
    friend class Ui::ShapeMask;

    /// What the next picture must take into account.
    enum Change : uint8_t {
        Picture = 1,    // its own graphics draw something else
        Below = 2,      // it, and all below, lie elsewhere, or are cut or faded differently
        Tree = 4,       // something came, went or moved in the order
    };
    void Note(Change change);

    void Placed() override;
    void ParentChanged() override;
    void ChildrenChanged() override;
    void Arrange();
    Box* ParentBox() const;
    const Ui::Canvas* PlaceInRoot(Affine& place) const;

    Placement _place;
    Rect _area;
    Vec2 _at;    // where Arrange has put the node

    // Set while they are active.
    Ui::Graphic* _graphics = nullptr;    // the first; each knows the next
    Ui::Canvas* _canvas = nullptr;
    Ui::Group* _group = nullptr;
    Ui::Outline* _outline = nullptr;
    Ui::RectMask* _rectMask = nullptr;
    Ui::ShapeMask* _shapeMask = nullptr;

    uint8_t _changes = 0;
    Piece* _piece = nullptr;    // the part of a painting that begins here
};

}
