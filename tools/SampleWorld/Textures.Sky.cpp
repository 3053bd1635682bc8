/*
 * Paints the cloud and water textures and writes them below a given folder. Balls is the building
 * block that two painters share: Shapes samples it flat, at z 0, while Billows samples it through
 * a whole cube. PaintSky calls each painter and encodes what it returns; for the water it passes
 * the painted heights through Normals first.
 */
#include "Textures.h"
#include "Paint.h"

#include "Base/Files.h"

#include <cmath>
#include <numbers>

namespace SampleWorld {

namespace {

constexpr float Turn = 2 * std::numbers::pi_v<float>;

/// Heaps with flat bottoms and bright tops; what is dark is clear sky.
Paint Heaps()
{
    Paint paint(512, 512);
    paint.Each([](float x, float y, const Color&) {
        const float bend = Clouds(x * 6, y * 6, 6, 3, 5) * 0.12f;
        const float heaps = Clouds((x + bend) * 5, (y + bend) * 5, 5, 6, 71), wide = Clouds(x * 2, y * 2, 2, 2, 73);
        // Both noises count by their distance from 0.5: heaps 0.7 with wide 0.5 gives 0.5 + 0.3 =
        // 0.8. The clamp catches sums beyond 0 to 1.
        const float light = std::clamp(0.5f + (heaps - 0.5f) * 1.5f + (wide - 0.5f) * 0.7f, 0.0f, 1.0f);
        return Color{light, light, light, 1};
    });
    return paint;
}

/// Balls around points that are strewn one a cell: 1 at a point, 0 far from any. It repeats after a unit along each axis.
float Balls(float x, float y, float z, int cells)
{
    const Zelk::Engine::Vec3 at{x * float(cells), y * float(cells), z * float(cells)};
    // Cells past an edge take the number of the cell at the far side, which makes the pattern
    // repeat. C++ keeps the sign of a remainder, hence the second %: with 4 cells, -1 becomes (-1
    // + 4) % 4 = 3.
    const auto wrapped = [&](float cell) { return uint32_t((int(cell) % cells + cells) % cells); };
    float nearest = 1;
    for (int i = 0; i < 27; i++) {
        const Zelk::Engine::Vec3 cell{std::floor(at.X) + float(i % 3 - 1), std::floor(at.Y) + float(i / 3 % 3 - 1),
                                      std::floor(at.Z) + float(i / 9 - 1)};
        // Only the seed uses wrapped numbers; the distance needs the cell's real place. Braces
        // evaluate from left to right, so the draws reach X, Y and Z in a fixed order.
        Chance chance(wrapped(cell.X) * 73856093u ^ wrapped(cell.Y) * 19349663u ^ wrapped(cell.Z) * 83492791u);
        nearest = std::min(nearest, (cell + Zelk::Engine::Vec3{chance(), chance(), chance()} - at).LengthSquared());
    }
    return 1 - std::sqrt(nearest);
}

/// For the weather. Red: heaps, green: fleece, blue: streaks.
Paint Shapes()
{
    Paint paint(512, 512);
    paint.Each([](float x, float y, const Color&) {
        const float bend = Clouds(x * 3, y * 3, 3, 3, 5) - 0.5f;
        const float heaps = 0.5f + (Clouds(x * 6, y * 6, 6, 5, 81) - 0.5f) * 1.1f + (Balls(x, y, 0, 7) - 0.45f) * 0.55f
                            + (Balls(x, y, 0, 22) - 0.45f) * 0.16f;
        const float fleece = 0.5f + (Balls(x, y, 0, 26) - 0.45f) * 0.7f + (Clouds(x * 20, y * 20, 20, 4, 83) - 0.5f) * 0.9f;
        const float streaks = 0.5f + (Clouds(x * 4 + bend, y * 28 + bend * 9, 4, 4, 85) - 0.5f) * 0.8f
                              + (Clouds(x * 3, y * 3, 3, 3, 87) - 0.5f) * 1.2f;
        return Color{heaps, fleece, streaks, 1};
    });
    return paint;
}

/// A cube of billows as 8 x 8 slices, each with a rim that repeats its far side. Green is the next slice.
Paint Billows()
{
    constexpr int side = 64, tile = side + 2, across = 8;
    std::vector<float> cube;
    for (int i = 0; i < side * side * side; i++) {
        const float x = float(i % side) / side, y = float(i / side % side) / side, z = float(i / side / side) / side;
        cube.push_back((Balls(x, y, z, 4) * 0.62f + Balls(x, y, z, 9) * 0.28f + Balls(x, y, z, 17) * 0.1f - 0.2f) * 1.7f);
    }
    // Wraps all three coordinates: a rim at -1 reads 63, one at 64 reads 0, and slice 64 is slice
    // 0 again, which closes the cube in depth.
    const auto at = [&](int x, int y, int slice) {
        return cube[size_t((x + side) % side + ((y + side) % side + slice % side * side) * side)];
    };
    Paint paint(tile * across, tile * across);
    for (int y = 0; y < paint.Height; y++)
        for (int x = 0; x < paint.Width; x++) {
            const int slice = x / tile + y / tile * across, u = x % tile - 1, v = y % tile - 1;
            paint.At(x, y) = {at(u, v, slice), at(u, v, slice + 1), 0, 1};
        }
    return paint;
}

Paint Waves()
{
    Paint paint(256, 256);
    Chance chance(11);
    struct Wave {
        float X, Y, Phase, Height;
    };
    std::vector<Wave> waves;
    for (int i = 0; i < 26; i++) {
        // Whole numbers let the waves tile: across the picture the angle grows by X * pi, and the
        // abs of a sine repeats after pi, so odd numbers fit as well.
        const float x = std::round(chance(-9, 9)), y = std::round(chance(-9, 9));
        waves.push_back({x, y, chance() * Turn, 1 / (1 + std::sqrt(x * x + y * y))});
    }
    paint.Each([&](float x, float y, const Color&) {
        float height = 0;
        for (const Wave& wave : waves)
            height +=
                wave.Height * (1 - std::abs(std::sin((x * wave.X + y * wave.Y) * Turn / 2 + wave.Phase)));    // sharp crests
        return Color{height / 3, 0, 0, 1};
    });
    return paint;
}

}

void PaintSky(const Folder& out)
{
    Zelk::Base::Files::Write(out / "Sky/bulut.jpg", Heaps().Picture().Jpeg(86));
    Zelk::Base::Files::Write(out / "Sky/bulut_bicim.png", Shapes().Picture().Png(false));
    Zelk::Base::Files::Write(out / "Sky/bulut_hacim.png", Billows().Picture().Png(false));
    Zelk::Base::Files::Write(out / "Water/su_dalga.jpg", Waves().Normals(9).Jpeg(92));
}

}
