#pragma once

#include "Engine/Core/Scratch.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Box.h"

#include <memory>
#include <optional>
#include <vector>

namespace Zelk::Engine::Ui {

class Painting;
struct Surroundings;

/// Draws the graphics below it, in the order of the tree. A root canvas fills the screen. A nested one is drawn with its
/// surroundings, or above or below them by a sorting order of its own.
class Canvas : public Component {
public:
    static Ref<Canvas> Create(std::string name);    // a root over the whole window, that catches the pointer
    static std::vector<Ref<Canvas>> Roots();        // active ones, in the order in which they were enabled
    Ui::Box& Box() const { return *Ui::Box::Of(MyNode()); }
    bool IsRoot() const { return _isRoot; }
    Ref<Canvas> Root() const;

    // Of roots. Without a camera a canvas lies over the window, after all cameras; with one, in front of it.
    Ref<Engine::Camera> Camera() const;    // of the root
    void SetCamera(Ref<Engine::Camera> camera, float planeDistance = 100);
    float PlaneDistance() const { return _planeDistance; }
    /// As many units as `size` on the screen: in width for match 0, in height for 1, in between by share.
    void SetReferenceSize(const Vec2& size, float match = 1);
    void SetPixelSize(float pixelsPerUnit = 1);             // in place of a reference size
    float ScaleFactor() const { return Root()->_scale; }    // pixels a unit
    Rect PixelRect() const;                                 // on the screen

    // Order, among all canvases in front of the same camera or over the window.
    int SortingOrder() const { return _order.value_or(0); }
    void SetSortingOrder(int order);    // a nested one leaves its surroundings
    void InheritSorting();              // and comes back
    bool OverridesSorting() const { return !_isRoot && _order; }
    int SortingLayer() const { return _layer; }
    void SetSortingLayer(int layer);

    bool CatchesPointer() const { return _catchesPointer; }
    void SetCatchesPointer(bool catches);    // off at first: graphics of a nested canvas are hit only if it says so

    static void UpdateAll();            // brings all that is drawn up to date now, not at the end of the frame
    static void RedrawAll();            // every graphic, in the next picture
    static uint32_t Changes();          // counts the times that something was drawn anew
    static uint32_t Comings();          // counts the times that something came or went
    static Scratch<Canvas*> Drawn();    // those with an order of their own, topmost first
    std::vector<Ui::Graphic*> HitsAt(const Vec2& screen) const;    // of one of those; topmost first

    void Attached() override;
    void Enable() override;
    void Disable() override;
    Canvas();
    ~Canvas() override;

private:
    friend class Ui::Box;
    friend class Painting;

    bool HasPainting() const { return bool(_painting); }
    void Surround(const Surroundings& outer);
    void Follow();    // whether it has a painting of its own
    void Fit();       // to the screen
    void HandOver();

    bool _isRoot = true;
    Ref<Engine::Camera> _camera;
    float _planeDistance = 100;
    std::optional<Vec2> _reference;
    float _match = 1, _pixelSize = 1, _scale = 1;
    std::optional<int> _order;
    int _layer = 0;
    bool _catchesPointer = false;
    std::unique_ptr<Painting> _painting;
};

}
