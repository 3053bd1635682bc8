#pragma once

#include "Engine/Core/Math.h"

#include <cstdint>
#include <vector>

namespace Zelk::Engine::Ui {

/// How far each pixel is from the edge of a shape: 128 on it, more inside, less outside.
struct DistanceField {
    struct Edge {    // of the shape's outline, in pixels
        Vec2 From, To;
    };

    int Left = 0, Bottom = 0;    // where its lower left pixel lies
    int Width = 0, Height = 0;
    std::vector<uint8_t> Bytes;    // rows from the bottom

    /// Covers the shape and `spread` pixels around it, where the field ends. The edges make closed contours, which may overlap:
    /// what lies within any is inside.
    static DistanceField Of(std::vector<Edge> edges, int spread);
};

}
