#pragma once

#include "Base/Vector.h"
#include "Engine/Render/Picture.h"

#include <array>
#include <optional>
#include <string>
#include <vector>

namespace Zelk::UI {

/// Which city lies where on the power map. Points are units of the map from its upper left corner, whatever the bitmap's size.
struct PowerMapImage {
    static constexpr float MapW = 686, MapH = 516;
    static constexpr std::array<int32_t, 9> BmpScene = {89, 91, 90, 85, 86, 83, 84, 88, 87};    // of the values from 1 on

    int32_t Width = 0, Height = 0;
    std::vector<uint8_t> Values = {};    // row 0 at the top

    // None, and a line in the log, for what is missing or damaged.
    static std::optional<PowerMapImage> Read(const std::string& clientRoot);
    static std::optional<PowerMapImage> Parse(std::string_view bmp);

    int32_t CityAt(Base::Vec2 point) const;                    // its scene, or -1
    std::optional<Base::Vec2> PointOf(int32_t scene) const;    // within the city, as near its middle as can be
    Engine::Picture Glow(int32_t scene, Engine::Pixel edge) const;

private:
    static uint8_t ValueOf(int32_t scene);
    uint8_t At(int32_t x, int32_t y) const { return Values[size_t(y) * size_t(Width) + size_t(x)]; }
    bool IsInside(int32_t x, int32_t y) const;
};

}
