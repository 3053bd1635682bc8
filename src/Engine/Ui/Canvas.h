#pragma once

#include "Engine/Ui/Box.h"

namespace Zelk::Engine::Ui {

/// Draws the graphics below it, in the order of the tree. A root canvas fills the screen; a nested one is drawn with its
/// surroundings, or above or below them by a sorting order of its own.
class Canvas : public Component {
public:
    static Ref<Canvas> Create(std::string name);       // a root over the whole window, that catches the pointer
    static std::vector<Ref<Canvas>> Roots();
    Ui::Box& Box() const;
    Ref<Canvas> Root() const;

    // Roots. Without a camera they lie over the window, after all cameras; with one, before it.
    const Ref<Engine::Camera>& Camera() const;         // of the root
    void SetCamera(Ref<Engine::Camera> camera, float planeDistance = 100);
    float PlaneDistance() const;

    /// As many units as `size` on the screen: in width for match 0, in height for 1, in between by share.
    void SetReferenceSize(const Vec2& size, float match = 1);
    void SetPixelSize(float scale = 1);                // instead: a unit is so many pixels
    float ScaleFactor() const;                         // pixels a unit
    Rect PixelRect() const;                            // of the root, on the screen

    // Order. Nested canvases without one of their own are drawn where they stand in the tree.
    bool OverridesSorting() const;
    int SortingOrder() const;
    void SetSortingOrder(int order);                   // on a nested one this overrides
    void InheritSorting();
    int SortingLayer() const;
    void SetSortingLayer(int layer);

    bool CatchesPointer = false;                       // what a nested one draws is hit only if it says so itself

    static void UpdateAll();                           // brings all that is drawn up to date now, not at the end of the frame

    void Wake() override;
    void Enable() override;
    void Disable() override;
    void Destroyed() override;
};

}
