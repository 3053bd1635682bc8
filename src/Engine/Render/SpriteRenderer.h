#pragma once

#include "Engine/Render/Renderer.h"
#include "Engine/Render/Sprite.h"

namespace Zelk::Engine {

/// Shows a sprite in the world, in its node's x and y, seen from -z.
class SpriteRenderer : public Renderer {
public:
    std::shared_ptr<Engine::Sprite> Sprite;
    Engine::Color Color;

    static const std::shared_ptr<Engine::Material>& DefaultMaterial();    // unlit, blended, seen from both sides
    static const std::shared_ptr<Engine::Material>& LabelMaterial();      // with the labels: in front, sharp in a small world

    SpriteRenderer();
    Kind RendererKind() const override { return Kind::Sprite; }
    Bounds LocalBounds() const override;
    void Draw(DrawList& list) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        Renderer::Fields(visit);
        visit("sprite", &SpriteRenderer::Sprite);
        visit("color", &SpriteRenderer::Color);
    }

private:
    mutable PropertyBlock _picture;
};

}
