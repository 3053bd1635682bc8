#pragma once

#include "Engine/Ui/Graphic.h"

namespace Zelk::Engine {
struct Sprite;
}

namespace Zelk::Engine::Ui {

enum class ImageKind : uint8_t { Simple, Sliced, Tiled, Filled };

/// A sprite in a box; without one, a plain rectangle.
class Image : public Graphic {
public:
    enum class Side : uint8_t { Left, Bottom, Right, Top };

    /// Which share of a filled image is shown, and where it grows from.
    struct Filling {
        Side From = Side::Left;
        bool Radial = false;      // around the centre, else straight across
        bool Clockwise = true;    // radial ones
        float Amount = 1;         // 0 .. 1
        bool operator==(const Filling&) const = default;

        template <typename Visit>
        static void Fields(Visit visit)
        {
            visit("from", &Filling::From);
            visit("radial", &Filling::Radial);
            visit("clockwise", &Filling::Clockwise);
            visit("amount", &Filling::Amount);
        }
    };

    // While an override is set it is what shows: controls swap that one and leave the owner's sprite alone.
    const std::shared_ptr<Engine::Sprite>& Sprite() const { return _sprite; }
    void SetSprite(std::shared_ptr<Engine::Sprite> sprite);
    void SetOverrideSprite(std::shared_ptr<Engine::Sprite> sprite);
    const std::shared_ptr<Engine::Sprite>& ShownSprite() const { return _override ? _override : _sprite; }

    ImageKind Kind() const { return _kind; }
    void SetKind(ImageKind kind);    // a sliced one without a border is drawn as a simple one
    bool KeepsAspect() const { return _keepsAspect; }
    void SetKeepsAspect(bool keep);    // simple and filled ones
    void SetFillsCenter(bool fill);    // sliced and tiled ones
    float PixelsPerUnit() const { return _pixelsPerUnit; }
    void SetPixelsPerUnit(float multiplier);    // a border pixel, or one of a tile, is 1 / multiplier units wide
    const Filling& Fill() const { return _filling; }
    void SetFill(const Filling& filling);    // makes it a filled one
    void SetFillAmount(float amount);
    void UseNativeSize();    // a unit for each pixel of the sprite

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Graphic::Fields(visit);
        visit("sprite", &Image::_sprite);
        visit("kind", &Image::_kind);
        visit("keepsAspect", &Image::_keepsAspect);
        visit("fillsCenter", &Image::_fillsCenter);
        visit("pixelsPerUnit", &Image::_pixelsPerUnit);
        visit("fill", &Image::_filling);
    }

protected:
    void Draw(Quads& quads) override;

private:
    std::shared_ptr<Engine::Sprite> _sprite, _override;
    ImageKind _kind = ImageKind::Simple;
    bool _keepsAspect = false;
    bool _fillsCenter = true;
    float _pixelsPerUnit = 1;
    Filling _filling;
};

}
