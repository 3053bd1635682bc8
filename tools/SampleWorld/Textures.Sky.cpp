#include "Paint.h"
#include "Textures.h"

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
        const float light = std::clamp(0.5f + (heaps - 0.5f) * 1.5f + (wide - 0.5f) * 0.7f, 0.0f, 1.0f);
        return Color{light, light, light, 1};
    });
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
    Zelk::Base::Files::Write(out / "Water/su_dalga.jpg", Waves().Normals(9).Jpeg(92));
}

}
