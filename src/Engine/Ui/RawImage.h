#pragma once

#include "Engine/Ui/Graphic.h"

namespace Zelk::Engine {
class Texture;
}

namespace Zelk::Engine::Ui {

/// A texture, or a part of one, stretched over a box: what cameras and videos draw, and pictures made at run time.
class RawImage : public Graphic {
public:
    const std::shared_ptr<Engine::Texture>& Texture() const { return _texture; }
    void SetTexture(std::shared_ptr<Engine::Texture> texture);
    const Rect& Uv() const { return _uv; }
    void SetUv(const Rect& uv);    // a negative width or height mirrors

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Graphic::Fields(visit);
        visit("texture", &RawImage::_texture);
        visit("uv", &RawImage::_uv);
    }

protected:
    void Draw(Quads& quads) override;

private:
    std::shared_ptr<Engine::Texture> _texture;
    Rect _uv{0, 0, 1, 1};
};

}
