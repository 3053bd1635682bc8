#pragma once

#include "Engine/Render/Texture.h"

#include <memory>
#include <string>

namespace Zelk::Engine {

/// A piece of a texture as a picture of its own. Shared and never changed.
struct Sprite {
    struct Edges {    // pixels from each side
        float Left, Bottom, Right, Top;
        bool operator==(const Edges&) const = default;
    };

    std::string Name;
    std::shared_ptr<Engine::Texture> Texture;
    Rect Area;                 // pixels of the texture
    Vec2 Pivot{0.5f, 0.5f};    // 0 .. 1 of the area
    float PixelsPerUnit = 100;
    Edges Border{};    // what a sliced image leaves unstretched

    Vec2 Size() const { return Area.Size(); }
    Rect Uv() const;    // the area as texture coordinates
    bool Sliced() const { return Border != Edges{}; }
    Rect Visible() const;    // pixels of the area that are not quite transparent; the whole area when none is

    static std::shared_ptr<Sprite> Of(std::shared_ptr<Engine::Texture> texture);    // the whole of it
    static std::shared_ptr<Sprite> Of(std::shared_ptr<Engine::Texture> texture, const Rect& area, Vec2 pivot = {0.5f, 0.5f},
                                      float pixelsPerUnit = 100, const Edges& border = {});
};

}
