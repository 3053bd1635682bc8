#pragma once

#include "Engine/Render/Vertex.h"

#include <memory>
#include <span>
#include <vector>

namespace Zelk::Engine {
class Texture;
}

namespace Zelk::Engine::Ui {

/// What a graphic draws: four vertices at a time, in order around the quad, and the texture that they share.
class Quads {
public:
    std::shared_ptr<Engine::Texture> Texture;    // null: plain colour

    void Add(const Rect& area, const Rect& uv = {0, 0, 1, 1}, const Color& color = {});
    void Add(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d);
    void AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c) { Add(a, b, c, c); }
    Vertex* Grow(size_t count);                  // room for more of them, to be filled at once

    size_t Count() const { return _vertices.size() / 4; }
    std::span<Vertex> Vertices() { return _vertices; }
    void Clear();

private:
    std::vector<Vertex> _vertices;
};

}
