#pragma once

#include "Engine/Core/Math.h"

#include <memory>
#include <vector>

namespace Zelk::Engine {
class Texture;
}

namespace Zelk::Engine::Ui {

/// Pictures that stand in texts: <sprite index=20>. Lengths are pixels of the texture.
struct SpriteSheet {
    struct Picture {
        Rect Area;
        float Advance = 0;    // 0: its width
        float Bottom = 0;     // from the base line
    };

    std::shared_ptr<Engine::Texture> Texture;
    std::vector<Picture> Pictures;
    float Em = 32;    // as many pixels are as high as the font
};

}
