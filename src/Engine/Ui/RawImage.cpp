/*
 * Draws its texture as a single quad that fills the box, showing the part that _uv names.
 */
#include "Engine/Ui/RawImage.h"

#include "Engine/Render/Texture.h"
#include "Engine/Ui/Quads.h"

namespace Zelk::Engine::Ui {

void RawImage::SetTexture(std::shared_ptr<Engine::Texture> texture) { Change(_texture, texture); }
void RawImage::SetUv(const Rect& uv) { Change(_uv, uv); }

void RawImage::Draw(Quads& quads)
{
    quads.Texture = _texture;
    quads.Add(Box().Area(), _uv);
}

}
