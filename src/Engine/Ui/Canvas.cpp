/*
 * Fits canvases to the screen or a camera, keeps their paintings up to date and hands them over
 * for drawing. UpdateAll does this as a frame step in three passes: fit the canvases, update the
 * paintings until nothing changes, then hand over. The active canvases stand in one shared list,
 * which Enable and Disable maintain. Camera and scale come from the root, the outermost active
 * canvas, while a nested one has a painting of its own only if it has its own sorting order.
 */
#include "Engine/Ui/Canvas.h"

#include "Engine/Core/Screen.h"
#include "Engine/Core/World.h"
#include "Engine/Ui/Graphic.h"
#include "Engine/Ui/OnTop.h"
#include "Engine/Ui/Painting.h"

#include <cmath>
#include <tuple>

namespace Zelk::Engine::Ui {

namespace {

std::vector<Canvas*>& AllActive()
{
    // Never deleted, so that canvases that end late in the program can still take themselves off
    // the list.
    static auto& canvases = *new std::vector<Canvas*>;
    return canvases;
}

uint32_t changes = 0;

const FrameStep layoutStep("Layout", "Canvases", {.After = "Scroll bars of opened lists"}, &Canvas::UpdateAll);

}

Canvas::Canvas() = default;
Canvas::~Canvas() = default;

Ref<Canvas> Canvas::Create(std::string name)
{
    const Ref<Canvas> canvas = Ui::Box::Create(std::move(name), {})->Add<Canvas>();
    canvas->SetCatchesPointer(true);
    return canvas;
}

std::vector<Ref<Canvas>> Canvas::Roots()
{
    std::vector<Ref<Canvas>> roots;
    for (Canvas* canvas : AllActive())
        if (canvas->_isRoot)
            roots.emplace_back(canvas);
    return roots;
}

// Doesn't stop at the first canvas above, as the last one found is the outermost. With none above,
// it is the canvas itself.
Ref<Canvas> Canvas::Root() const
{
    const Canvas* root = this;
    for (Ref<Node> node = MyNode().Parent(); node; node = node->Parent())
        if (const Ui::Box* box = Ui::Box::Of(*node); box && box->_canvas)
            root = box->_canvas;
    return const_cast<Canvas*>(root);
}

Ref<Engine::Camera> Canvas::Camera() const { return Root()->_camera; }

Rect Canvas::PixelRect() const
{
    const Ref<Engine::Camera> camera = Camera();
    return camera ? camera->PixelRect() : Rect{0, 0, float(Screen::Width()), float(Screen::Height())};
}

void Canvas::SetCamera(Ref<Engine::Camera> camera, float planeDistance)
{
    _camera = camera;
    _planeDistance = planeDistance;
    // Fit turns the canvas to face its camera but leaves the rotation alone without one, so the
    // old turn has to be undone here.
    if (!camera)
        MyNode().SetRotation({});
    Fit();
}

void Canvas::SetReferenceSize(const Vec2& size, float match)
{
    _reference = size;
    _match = match;
    Fit();
}

void Canvas::SetPixelSize(float pixelsPerUnit)
{
    // A reference size takes precedence in Fit, so it has to go before the pixel size can count.
    _reference.reset();
    _pixelSize = pixelsPerUnit;
    Fit();
}

void Canvas::Fit()
{
    if (!_isRoot)
        return;
    const Vec2 pixels = PixelRect().Size();
    // An area without pixels would give a scale of 0 and divisions by it; the canvas keeps its
    // last fit instead.
    if (pixels.X < 1 || pixels.Y < 1)
        return;
    _scale = _pixelSize;
    if (_reference) {
        const Vec2 share{pixels.X / std::max(_reference->X, 1.0f), pixels.Y / std::max(_reference->Y, 1.0f)};
        // Blends the two ratios by powers. With a reference of 1920 by 1080 on 3840 by 1080 pixels
        // they are 2 and 1: a match of 0 gives 2, 1 gives 1 and 0.5 gives about 1.41.
        _scale = std::pow(share.X, 1 - _match) * std::pow(share.Y, _match);
    }
    // The size is in canvas units, so that multiplied by the scale it covers the pixels again.
    Placement place{{}, {}, {0.5f, 0.5f}, pixels / 2, pixels / _scale};
    if (!_camera) {
        Box().SetScale(_scale);
        Box().SetPlace(place);
        return;
    }
    const Node& view = _camera->MyNode();
    // The height the camera sees at the plane's distance; dividing by 360 instead of 180 halves
    // the angle. A view of 60 degrees at distance 10 is about 11.55 high.
    const float height = _camera->Orthographic ? 2 * _camera->OrthographicSize
                                               : 2 * _planeDistance * std::tan(_camera->FieldOfView * float(M_PI) / 360);
    // Keeps the placement from moving the node, which takes its position from the camera below.
    place.Position = Box().Position();
    Box().SetPlace(place);
    Box().SetScale(_scale * height / pixels.Y);
    MyNode().SetWorldRotation(view.WorldRotation());
    MyNode().SetWorldPosition(view.WorldPosition() + view.Forward() * _planeDistance);
}

// ---- order

void Canvas::SetSortingOrder(int order)
{
    _order = order;
    Follow();
}

void Canvas::InheritSorting()
{
    _order.reset();
    Follow();
}

void Canvas::SetSortingLayer(int layer) { _layer = layer; }

void Canvas::SetCatchesPointer(bool catches)
{
    if (catches == _catchesPointer)
        return;
    _catchesPointer = catches;
    Box().Note(Ui::Box::Below);
}

// Makes or drops the painting when the need for one changes. A mere change of the order's number
// leaves it alone, since HandOver passes that on each frame.
void Canvas::Follow()
{
    const bool needsPainting = Active() && (_isRoot || _order);
    if (needsPainting == HasPainting())
        return;
    if (needsPainting)
        _painting = std::make_unique<Painting>(*this);
    else
        _painting.reset();
    if (const Ref<Ui::Box> parent = Box().Parent())
        parent->Note(Ui::Box::Tree);
}

void Canvas::Attached() { MyNode().Get<Ui::Box>(); }

void Canvas::Enable()
{
    Box()._canvas = this;
    // Has to be known before the two calls below: Fit does nothing for a nested canvas, and Follow
    // gives a root its painting.
    _isRoot = Root() == this;
    AllActive().push_back(this);
    Fit();
    Follow();
    Box().Note(Ui::Box::Below);
}

void Canvas::Disable()
{
    Box()._canvas = nullptr;
    std::erase(AllActive(), this);
    Follow();
}

// ---- pictures

void Canvas::Surround(const Surroundings& outer)
{
    Surroundings free = outer;    // what has its own order is not cut by the masks around it
    free.Clip = Surroundings().Clip;
    free.Softness = {};
    free.Masks = 0;
    _painting->Surround(free);
}

void Canvas::UpdateAll()
{
    // A copy, because listeners to a new size may enable or disable canvases and so change the
    // list while it is walked. References to canvases that have ended are then unset.
    const Scratch<Ref<Canvas>> canvases(AllActive().begin(), AllActive().end());
    for (const Ref<Canvas>& canvas : canvases) {    // a new size may bring others and end some
        // Runs each frame, as the window may change its size and the camera may move.
        if (canvas)
            canvas->Fit();
        if (canvas && canvas->_isRoot && canvas->HasPainting()) {
            Surroundings outer;
            outer.PixelsPerUnit = canvas->_scale;
            outer.Frame = {canvas->Box().Area(), canvas->Box().Area()};
            canvas->_painting->Surround(outer);
        }
    }
    // Nested ones hear of changes from those around them.
    for (bool changed = true; changed;) {
        changed = false;
        for (Canvas* canvas : AllActive())
            if (canvas->HasPainting())
                changed |= canvas->_painting->Update();
        changes += changed;
    }
    for (Canvas* canvas : AllActive())
        if (canvas->HasPainting())
            canvas->HandOver();
}

void Canvas::RedrawAll()
{
    for (Canvas* canvas : AllActive())
        if (canvas->_isRoot)
            for (const Ref<Graphic>& graphic : canvas->MyNode().All<Graphic>())
                graphic->Redraw();
}

uint32_t Canvas::Changes() { return changes; }
uint32_t Canvas::Comings() { return Painting::Comings; }

void Canvas::HandOver()
{
    const Ref<Canvas> root = Root();
    CanvasDrawing& drawing = _painting->Drawing;
    drawing.Shown = true;
    drawing.Camera = root->_camera;
    drawing.Place = root->MyNode().World();
    drawing.MovesWithCamera = bool(root->_camera);
    // With a camera, the position is just the offset from it, as MovesWithCamera tells. This keeps
    // large world coordinates out of the drawing.
    if (root->_camera)
        drawing.Place.Position = root->_camera->MyNode().Forward() * root->_planeDistance;
    drawing.OnTop = root->_camera && root->MyNode().Find<OnTop>();
    drawing.Layer = MyNode().Layer;
    drawing.SortingLayer = _layer;
    drawing.SortingOrder = SortingOrder();
}

// ---- the pointer

Scratch<Canvas*> Canvas::Drawn()
{
    // Compared from left to right: canvases without a camera lie above those with one, whatever
    // their orders. Then count the layer, the order and the place in the list.
    Scratch<std::tuple<bool, int, int, size_t>> places;    // of equal ones the later lies above
    for (size_t i = 0; i < AllActive().size(); i++)
        if (const Canvas* canvas = AllActive()[i]; canvas->HasPainting())
            places.emplace_back(!canvas->Camera(), canvas->_layer, canvas->SortingOrder(), i);
    // Sorted backwards, so the topmost canvas comes first.
    std::sort(places.rbegin(), places.rend());
    Scratch<Canvas*> drawn;
    for (const auto& place : places)
        drawn.push_back(AllActive()[std::get<size_t>(place)]);
    return drawn;
}

std::vector<Graphic*> Canvas::HitsAt(const Vec2& screen) const
{
    const Ref<Canvas> root = Root();
    // The painting is asked in the root's coordinates, even for a nested canvas. A view ray that
    // misses the root's plane hits nothing.
    const std::optional<Vec2> point = root->Box().FromScreen(screen, root->_camera);
    return point ? _painting->HitsAt(*point) : std::vector<Graphic*>();
}

}
