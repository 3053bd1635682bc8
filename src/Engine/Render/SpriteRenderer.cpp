/*
 * Shows one sprite as a single quad, measured by LocalBounds and rebuilt from the sprite at each
 * Draw, so a changed sprite or colour needs no update call. The first material draws it; the
 * texture goes along in the renderer's own property block, which lets many sprites share one
 * material.
 */
#include "Engine/Render/SpriteRenderer.h"

#include "Engine/Render/DrawList.h"

namespace Zelk::Engine {

const std::shared_ptr<Material>& SpriteRenderer::DefaultMaterial()
{
    // The pointer is allocated and never deleted, so the reference stays valid while other statics
    // are destroyed at exit.
    static const auto& material = *new auto(std::make_shared<Engine::Material>(Shader::Find("ZELK/Sprite")));
    return material;
}

const std::shared_ptr<Material>& SpriteRenderer::LabelMaterial()
{
    static const auto& material = *new auto(DrawList::OverlayOf(*DefaultMaterial()));
    return material;
}

SpriteRenderer::SpriteRenderer()
{
    SetMaterial(DefaultMaterial());
    CastShadows = Shadows::Off;
}

Bounds SpriteRenderer::LocalBounds() const
{
    if (!Sprite)
        return {};
    // The node's origin falls on the pivot: 200 x 100 pixels at 100 per unit, pivot 0.5, 0.5, span
    // -1, -0.5 to 1, 0.5.
    const Vec2 size = Sprite->Size() / Sprite->PixelsPerUnit, from = -(size * Sprite->Pivot);
    return Bounds::Between({from.X, from.Y, 0}, {from.X + size.X, from.Y + size.Y, 0});
}

void SpriteRenderer::Draw(DrawList& list) const
{
    const Engine::Material* const material = Materials().empty() ? nullptr : Materials()[0].get();
    if (!Sprite || !Sprite->Texture || !material)
        return;
    static const Property MainTexture("_MainTex");
    _picture.SetTexture(MainTexture, Sprite->Texture);
    const Bounds box = LocalBounds();
    const Vec3 min = box.Min(), max = box.Max();
    const Rect uv = Sprite->Uv();
    const std::span<Vertex> quad = list.AddQuads(*material, 1, MyNode().World(), &_picture);
    quad[0] = {min, Color, {uv.X, uv.Y}, {}};
    quad[1] = {{min.X, max.Y, 0}, Color, {uv.X, uv.Top()}, {}};
    quad[2] = {max, Color, {uv.Right(), uv.Top()}, {}};
    quad[3] = {{max.X, min.Y, 0}, Color, {uv.Right(), uv.Y}, {}};
}

}
