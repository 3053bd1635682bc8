#pragma once

namespace Zelk::Engine {

class Camera;
struct View;

/// The one light that casts shadows: a picture of the depths that it sees, around what the camera sees.
namespace SunShadow {

void Paint(View& view, const Camera& camera);    // and tells the view where to look it up

}
}
