/*
 * Cuts a rectangle of pixels out of a texture and tells where it lies in texture coordinates and
 * which part of it can be seen.
 */
#include "Engine/Render/Sprite.h"

#include "Base/Numbers.h"

#include <algorithm>

namespace Zelk::Engine {

// An area at 64, 0 of 32 by 32 pixels in a texture of 128 by 64 gives 0.5, 0, 0.25, 0.5.
Rect Sprite::Uv() const
{
    const Vec2 size = Texture ? Texture->Size() : Vec2{1, 1};
    return {Area.X / size.X, Area.Y / size.Y, Area.Width / size.X, Area.Height / size.Y};
}

// Reads the alpha of each pixel in the area at every call, and keeps no result.
Rect Sprite::Visible() const
{
    const Rect whole{0, 0, Area.Width, Area.Height};
    if (!Texture)
        return whole;
    const Picture& pixels = Texture->Pixels();
    const int left = std::max(0, Base::ToInt(Area.X)), right = std::min(pixels.Width, Base::ToInt(std::ceil(Area.Right())));
    const int bottom = std::max(0, Base::ToInt(Area.Y)), top = std::min(pixels.Height, Base::ToInt(std::ceil(Area.Top())));
    // Starts inside out, so the first pixel found sets all four edges; if the area's pixels are
    // all clear, the whole is returned.
    int minX = right, maxX = left, minY = top, maxY = bottom;
    for (int y = bottom; y < top; y++)
        for (int x = left; x < right; x++)
            if (pixels.At(x, y).A) {
                minX = std::min(minX, x), maxX = std::max(maxX, x + 1);
                minY = std::min(minY, y), maxY = std::max(maxY, y + 1);
            }
    // Relative to the area's corner: with the area at 10 and visible columns 12 to 14, the result
    // starts at 2 and is 3 wide.
    return minX < maxX ? Rect{float(minX) - Area.X, float(minY) - Area.Y, float(maxX - minX), float(maxY - minY)} : whole;
}

std::shared_ptr<Sprite> Sprite::Of(std::shared_ptr<Engine::Texture> texture)
{
    // Measured before the texture is moved away below; it must not be null.
    const Rect all{0, 0, float(texture->Width()), float(texture->Height())};
    return Of(std::move(texture), all);
}

std::shared_ptr<Sprite> Sprite::Of(std::shared_ptr<Engine::Texture> texture, const Rect& area, Vec2 pivot, float pixelsPerUnit,
                                   const Edges& border)
{
    auto sprite = std::make_shared<Sprite>();
    sprite->Name = texture->Name;
    sprite->Texture = std::move(texture);
    sprite->Area = area;
    sprite->Pivot = pivot;
    sprite->PixelsPerUnit = pixelsPerUnit;
    sprite->Border = border;
    return sprite;
}

}
