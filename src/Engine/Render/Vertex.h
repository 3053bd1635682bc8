#pragma once

#include "Engine/Core/Math.h"

namespace Zelk::Engine {

/// A vertex of what is built anew for each drawing (particles, trails, lines, sprites, texts) and of canvases.
/// Shaders see it as aPosition, aColor, aUv and aUv2.
struct Vertex {
    Vec3 Position;
    Engine::Color Color;    // above 1 it brightens
    Vec2 Uv, Uv2;
};

}
