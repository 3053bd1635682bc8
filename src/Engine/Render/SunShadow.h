#pragma once

namespace Zelk::Engine {

class Camera;
struct View;

/// The one light that casts shadows: pictures of the depths that it sees, around ever nearer parts of what the camera sees.
namespace SunShadow {

void Paint(View& view, const Camera& camera);    // and tells the view where to look it up

/// How far the main camera stands from whom it follows: his shadow is seen, however near the quality lets them end.
inline float Subject = 0;

}
}
