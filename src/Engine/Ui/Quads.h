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
    static constexpr float PlainColor = -1;    // in Uv2.X: no picture. 0: a picture. Above: a glyph, and where its edge lies

    std::shared_ptr<Engine::Texture> Texture;    // null: plain colour
    bool OwnColor = false;                       // they hold the graphic's own colour already, but for its alpha

    void Add(const Rect& area, const Rect& uv = {0, 0, 1, 1}, const Color& color = {})
    {
        Vertex* v = Grow(1);
        v[0] = {{area.X, area.Y, 0}, color, {uv.X, uv.Y}, {}};
        v[1] = {{area.X, area.Top(), 0}, color, {uv.X, uv.Top()}, {}};
        v[2] = {{area.Right(), area.Top(), 0}, color, {uv.Right(), uv.Top()}, {}};
        v[3] = {{area.Right(), area.Y, 0}, color, {uv.Right(), uv.Y}, {}};
    }
    void Add(const Vertex& a, const Vertex& b, const Vertex& c, const Vertex& d)
    {
        Vertex* v = Grow(1);
        v[0] = a, v[1] = b, v[2] = c, v[3] = d;
    }
    void AddTriangle(const Vertex& a, const Vertex& b, const Vertex& c) { Add(a, b, c, c); }

    Vertex* Grow(size_t quads)    // to be filled at once
    {
        const size_t first = _count * 4;
        _count += quads;
        if (_vertices.size() < _count * 4)
            _vertices.resize(std::max(_count * 4, _vertices.size() * 2));
        return &_vertices[first];
    }

    size_t Count() const { return _count; }
    std::span<Vertex> Vertices() { return {_vertices.data(), _count * 4}; }
    std::span<const Vertex> Vertices() const { return {_vertices.data(), _count * 4}; }
    void Clear()
    {
        _count = 0;
        Texture.reset();
        OwnColor = false;
    }

private:
    std::vector<Vertex> _vertices;    // more than are in use: lists are filled again and again
    size_t _count = 0;
};

}
