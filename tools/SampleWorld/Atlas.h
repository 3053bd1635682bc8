#pragma once

#include "Engine/Core/Math.h"

/// Where the pieces lie in the picture that all buildings and things share: sixteen by sixteen cells.
namespace SampleWorld::Atlas {

using Zelk::Engine::Rect;

constexpr float Cells = 16;
constexpr Rect At(float column, float row, float width, float height)    // row 0 is the bottom one
{
    constexpr float Edge = 0.03f;    // so that small mip levels don't show the neighbours
    return {(column + Edge) / Cells, (row + Edge) / Cells, (width - 2 * Edge) / Cells, (height - 2 * Edge) / Cells};
}
// Walls, a bay each.
constexpr Rect Plaster = At(0, 12, 4, 4), Window = At(4, 12, 4, 4), Door = At(8, 12, 4, 4), Shop = At(12, 12, 4, 4);
constexpr Rect Gable = At(0, 8, 4, 4), MoonWindow = At(4, 8, 4, 4), Planks = At(8, 8, 4, 4), Blocks = At(12, 8, 4, 4);
// Stuffs.
constexpr Rect Beam = At(0, 6, 4, 2), Lacquer = At(4, 6, 4, 2), Slab = At(8, 6, 2, 2), Ridge = At(10, 6, 2, 2),
               Gold = At(12, 6, 2, 2), Paper = At(14, 6, 2, 2);
constexpr Rect Frieze = At(0, 4, 8, 2), Sign = At(8, 4, 4, 2), Straw = At(12, 4, 2, 2), Bamboo = At(14, 4, 2, 2);
constexpr Rect Cloth = At(0, 2, 2, 2), Awning = At(2, 2, 4, 2), Banner = At(6, 0, 2, 4), Clay = At(0, 0, 2, 2),
               Basket = At(2, 0, 2, 2), Fruit = At(4, 0, 2, 2), Plain = At(8, 2, 2, 2), Dark = At(10, 2, 2, 2),
               Bark = At(8, 0, 2, 2), Leaf = At(10, 0, 2, 2), Stone = At(12, 0, 4, 4);

// Of the plants' picture, which has as many cells.
constexpr Rect Foliage = At(0, 8, 8, 8), Blossom = At(8, 8, 8, 8), Needles = At(0, 0, 8, 8), Willow = At(8, 0, 4, 8),
               BambooLeaves = At(12, 4, 4, 4), TreeBark = At(12, 2, 4, 2), Lotus = At(12, 0, 2, 2), LotusLeaf = At(14, 0, 2, 2);

}
