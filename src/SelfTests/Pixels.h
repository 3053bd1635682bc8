#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Render/Picture.h"

namespace Zelk::Engine {
class Camera;
class Node;
}

/// What a frame has really drawn. It has to be drawn for that, which the fast clock leaves out:
///
///     co_await DrawnFrame();
///     const Picture before = Pixels::SeenBy(*client->cam);
///
/// An area is in pixels from the lower left corner; what lies outside the picture doesn't count.
namespace Zelk::SelfTests::Pixels {

using Engine::Picture;
using Engine::Pixel;
using Engine::Rect;

Picture SeenBy(const Engine::Camera& camera);    // its last drawn frame; of the window, when it has no target of its own

Rect AreaOf(const Engine::Camera& camera, const Engine::Node& object);    // around all that it draws; empty when that isn't seen

int Distance(Pixel a, Pixel b);    // 0 .. 765: red, green and blue
constexpr int Alike = 90;          // closer than this, smoothed edges of a letter still have its colour

int Count(const Picture& picture, const Rect& area, Pixel colour, int tolerance = Alike);
Pixel Mean(const Picture& picture, const Rect& area);    // of an empty area: black, alpha 0

/// How two pictures of one size differ.
struct Difference {
    double Mean = 0;       // 0 .. 255, a channel's
    double Changed = 0;    // the share of pixels that differ by more than the tolerance, 0 .. 1
};
Difference Compare(const Picture& a, const Picture& b, const Rect& area, double tolerance = 20);
Difference Compare(const Picture& a, const Picture& b, double tolerance = 20);

}
