/*
 * Keeps the rectangle of a UI node in step with its placement, its parent and the node's own
 * position. The setters change the placement and call Arrange, which works out the area, moves the
 * node and passes a new size on to the children. Placed takes the other way and carries a move of
 * the node back into the placement. The screen functions go through the root canvas where its
 * camera is the one given, and through the world otherwise.
 */
#include "Engine/Ui/Box.h"

#include "Engine/Render/Camera.h"
#include "Engine/Ui/Affine.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/Painting.h"

namespace Zelk::Engine::Ui {

Ref<Box> Box::Create(std::string name, Ref<Box> parent, const Placement& placement)
{
    const Ref<Node> node = Node::Create(std::move(name), parent ? Ref<Node>(&parent->MyNode()) : nullptr);
    node->Layer = Layer;
    const Ref<Box> box = node->Add<Box>();
    box->SetPlace(placement);
    return box;
}

void Box::Attached()
{
    // Of finds the box through this pointer. Arranging at once matters for a box with the default
    // placement, as SetPlace returns early for an equal one.
    MyNode().Keeper = this;
    Arrange();
}

Box::~Box()
{
    // The piece outlives this pointer to it, so it must not keep one to a dead box.
    if (_piece)
        _piece->Owner = nullptr;
}

Box* Box::ParentBox() const
{
    const Ref<Node> parent = MyNode().Parent();
    return parent ? Of(*parent) : nullptr;
}

Ref<Box> Box::Parent() const { return ParentBox(); }

Ref<Canvas> Box::Canvas() const
{
    // Looks at the box itself first, then upwards; _canvas is set only while a canvas is active.
    for (const Node* node = &MyNode(); node; node = node->Parent().Get())
        if (const Box* box = Of(*node); box && box->_canvas)
            return box->_canvas;
    return MyNode().FindAbove<Ui::Canvas>();    // one that isn't active
}

// ---- where it lies

void Box::SetPlace(const Placement& placement)
{
    if (placement == _place)
        return;
    _place = placement;
    Arrange();
}

void Box::SetAnchors(const Vec2& min, const Vec2& max)
{
    Placement place = _place;
    place.AnchorMin = min;
    place.AnchorMax = max;
    SetPlace(place);
}

void Box::SetPivot(const Vec2& pivot)
{
    Placement place = _place;
    place.Pivot = pivot;
    SetPlace(place);
}

void Box::SetPosition(const Vec2& position)
{
    if (position == _place.Position)
        return;
    _place.Position = position;
    Arrange();
}

void Box::SetSizeDelta(const Vec2& delta)
{
    if (delta == _place.SizeDelta)
        return;
    _place.SizeDelta = delta;
    Arrange();
}

Vec2 Box::OffsetMin() const { return _place.Position - _place.SizeDelta * _place.Pivot; }

Vec2 Box::OffsetMax() const { return _place.Position + _place.SizeDelta * (Vec2{1, 1} - _place.Pivot); }

// The reverse of OffsetMin and OffsetMax. Setting size and position in one placement arranges the
// box once.
void Box::SetOffsets(const Vec2& min, const Vec2& max)
{
    Placement place = _place;
    place.SizeDelta = max - min;
    place.Position = min + place.SizeDelta * place.Pivot;
    SetPlace(place);
}

void Box::Stretch(float left, float top, float right, float bottom)
{
    // In a parent 200 wide, insets of 10 left and 30 right give a size delta of -40 and, with a
    // centred pivot, a position of -10: the box is 160 wide.
    SetAnchors({0, 0}, {1, 1});
    SetOffsets({left, bottom}, {-right, -top});
}

void Box::SetSize(const Vec2& size)
{
    const Box* parent = ParentBox();
    // The anchors already give a share of the parent, so only the rest is stored: a width of 150
    // across all of a parent 200 wide is a delta of -50.
    SetSizeDelta(size - (parent ? parent->Size() * (_place.AnchorMax - _place.AnchorMin) : Vec2()));
}

// Without a parent box the surroundings are an empty rectangle, so the anchors have no effect and
// the size is the size delta.
void Box::Arrange()
{
    const Box* parent = ParentBox();
    const Rect around = parent ? parent->_area : Rect();
    const Vec2 span = _place.AnchorMax - _place.AnchorMin;
    const Vec2 size = around.Size() * span + _place.SizeDelta;
    const Rect area{-_place.Pivot.X * size.X, -_place.Pivot.Y * size.Y, size.X, size.Y};
    // The node's position counts from the parent's pivot, as does the parent's area. For a parent
    // area from -100 to 100, centred anchors and a position of -10, this gives -10.
    const Vec2 at = Vec2{around.X, around.Y} + around.Size() * (_place.AnchorMin + span * _place.Pivot) + _place.Position;

    // The area starts at minus the pivot's share, so a new pivot counts as resized even when width
    // and height stay the same.
    const bool resized = area != _area;
    _area = area;
    // Must be set before the node moves: Placed compares against it and would otherwise add the
    // move to the placement a second time.
    _at = at;
    MyNode().SetPosition({at.X, at.Y, MyNode().Position().Z});
    if (!resized)
        return;
    for (Graphic* graphic = _graphics; graphic; graphic = graphic->_next)
        graphic->Redraw();
    Note(Below);
    const auto& children = MyNode().Children();
    for (size_t i = 0; i < children.size(); i++)    // who hears of a new size may add some
        if (Box* box = Of(*children[i]))
            box->Arrange();
    // Raised last, so that listeners find the children already arranged.
    Resized.RaiseGuarded("Resized");
}

/// Somebody moved the node itself: the placement follows.
void Box::Placed()
{
    // Comes before the early return, since a move made by Arrange changes the picture too, though
    // not the placement.
    Note(Below);
    const Vec3& at = MyNode().Position();
    const Vec2 moved = Vec2{at.X, at.Y} - _at;
    if (moved == Vec2())
        return;
    _place.Position += moved;
    _at += moved;
}

// The anchors now refer to another parent's area, so the same placement may give another place and
// size.
void Box::ParentChanged() { Arrange(); }

void Box::ChildrenChanged() { Note(Tree); }

void Box::Note(Change change) { Painting::Note(*this, change); }

// ---- the screen

std::array<Vec3, 4> Box::WorldCorners() const
{
    const Matrix& world = MyNode().World();
    return {world.Point({_area.X, _area.Y, 0}), world.Point({_area.X, _area.Top(), 0}),
            world.Point({_area.Right(), _area.Top(), 0}), world.Point({_area.Right(), _area.Y, 0})};
}

/// The root canvas that draws the box, and the box's place in it. Far more exact than through the world, where canvases lie
/// close to a camera that is far from the origin.
const Canvas* Box::PlaceInRoot(Affine& place) const
{
    // Builds the product from the box outwards and stops before the root's own node, so the result
    // is in the root's coordinates. Without a root the return is null and the place is of no use.
    place = {};
    for (const Node* node = &MyNode(); node; node = node->Parent().Get()) {
        const Box* box = Of(*node);
        if (box && box->_canvas && box->_canvas->IsRoot())
            return box->_canvas;
        place = Affine::Of(*node) * place;
    }
    return nullptr;
}

std::optional<Vec2> Box::FromScreen(const Vec2& screen, const Ref<Camera>& camera) const
{
    Affine place;
    if (const Ui::Canvas* root = PlaceInRoot(place); root && root->Camera() == camera) {
        // PointBack would answer with the origin here, which would look like a real hit.
        if (place.Flat())
            return {};
        // Canvas::Fit puts the root's pivot in its middle, hence the centre as origin. On 1920 by
        // 1080 pixels with a scale of 2, the pixel (1160, 640) becomes (100, 50) in the root.
        return place.PointBack((screen - root->PixelRect().Center()) / root->ScaleFactor());
    }
    // Without a camera, world units are taken as pixels and the ray runs straight along z.
    const Ray ray = camera ? camera->ScreenRay(screen) : Ray{{screen.X, screen.Y, 0}, {0, 0, 1}};
    const Matrix& world = MyNode().World();
    const Vec3 across = Cross(world.Right, world.Up);
    const float along = Dot(ray.Direction, across);
    // The ray runs along the plane, or the box is scaled to nothing and has no normal.
    if (std::fabs(along) < 1e-12f)
        return {};
    const Vec3 hit = ray.At(Dot(world.Position - ray.Origin, across) / along);
    const Vec3 local = world.Inverse().Point(hit);
    return Vec2{local.X, local.Y};
}

Vec2 Box::ToScreen(const Vec2& local, const Ref<Camera>& camera) const
{
    Affine place;
    if (const Ui::Canvas* root = PlaceInRoot(place); root && root->Camera() == camera)
        return place.Point(local) * root->ScaleFactor() + root->PixelRect().Center();
    const Vec3 world = MyNode().ToWorld({local.X, local.Y, 0});
    const Vec3 screen = camera ? camera->WorldToScreen(world) : world;
    return {screen.X, screen.Y};
}

bool Box::ContainsScreen(const Vec2& screen, const Ref<Camera>& camera) const
{
    const std::optional<Vec2> point = FromScreen(screen, camera);
    return point && _area.Contains(*point);
}

Ref<Camera> Box::CanvasCamera() const
{
    const Ref<Ui::Canvas> canvas = Canvas();
    return canvas ? canvas->Camera() : nullptr;
}

std::optional<Vec2> Box::ShareAt(const Vec2& screen) const
{
    const std::optional<Vec2> point = FromScreen(screen, CanvasCamera());
    // Keeps the division from an empty box. Points outside are not clamped and give shares below 0
    // or above 1.
    if (!point || _area.Width <= 0 || _area.Height <= 0)
        return {};
    return Vec2{(point->X - _area.X) / _area.Width, (point->Y - _area.Y) / _area.Height};
}

}
