#pragma once

#include "Engine/Render/Material.h"
#include "Engine/Render/RenderTexture.h"

/// Drawing that covers a whole target.
namespace Zelk::Engine::FullScreen {

/// One triangle over all that the device draws into now. Source: "_BlitTexture", may be null.
void Draw(const Texture* source, const Material& material, size_t pass = 0);
void Copy(const Texture& source);

}
