#pragma once

#include "Engine/Render/Sprite.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Zelk::Engine {

/// A packaged picture as sprites. A text file beside it, ending in ".sheet", names its pieces; without one it is a single
/// sprite. Each piece is an asset: Assets::Load<Sprite>("ZelkUI/Tex/ui_60#PIC_TASK_EXP").
struct PictureSheet {
    std::shared_ptr<Engine::Texture> Texture;
    std::vector<std::shared_ptr<Sprite>> Sprites;    // in the order of the file

    enum class From { Top, Bottom };    // what Y counts from

    /// Any piece of a packaged picture, in pixels; the same one for the same area. Null where there is no such picture, or
    /// nothing of it lies in the area.
    static std::shared_ptr<Sprite> Cut(std::string_view path, const Rect& area, From origin = From::Top);
};

}
