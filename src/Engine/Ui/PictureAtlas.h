#pragma once

#include "Engine/Core/Math.h"

#include <memory>

namespace Zelk::Engine {
class Texture;
}

/// Small pictures of the UI, copied onto a few large textures, so that a whole window is drawn at once.
namespace Zelk::Engine::Ui::PictureAtlas {

struct Place {
    std::shared_ptr<Texture> Page;    // null: the picture stays where it is
    Rect Uv;                          // of the whole picture
};

/// Where a picture lies; copies it on first use. Large ones stay apart, and those that change or are sampled in their own way.
const Place& Find(const std::shared_ptr<Texture>& picture);

}
