/*
 * Gives passes their drawing commands for one camera's picture. Target changes are queued on the
 * recorder, so they apply to the drawing that follows, while scene drawing gathers renderers in a
 * fresh DrawList for each call. SharedTextures is a small list searched from the front, through
 * which passes hand textures on by name.
 */
#include "Engine/Render/Pass.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/Device/Recorder.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/FullScreen.h"
#include "Engine/Render/RenderScene.h"
#include "Engine/Render/Renderer.h"
#include "Engine/Render/View.h"

namespace Zelk::Engine {

RenderTexture::Description CameraFrame::Like() const
{
    RenderTexture::Description description = _color->Look();
    description.Samples = 1;
    description.DepthBits = 0;
    return description;
}

void CameraFrame::DrawInto(const std::shared_ptr<RenderTexture>& target, std::optional<Engine::Color> clear)
{
    // The target is remembered for ClearDepth, which has no argument of its own. Without a clear
    // colour both flags are false and the contents stay, so a pass can draw over them.
    _into = target;
    const Engine::Color c = clear.value_or(Engine::Color{0, 0, 0, 0});
    Device::Recorder::Get().Add(
        Device::DrawInto{target->Handle(), 0, 0, 0, 0, clear.has_value(), clear.has_value(), {c.R, c.G, c.B, c.A}});
}

void CameraFrame::ClearDepth() { Device::Recorder::Get().Add(Device::DrawInto{_into->Handle(), 0, 0, 0, 0, false, true, {}}); }

std::shared_ptr<RenderTexture>& SharedTextures::operator[](Property name)
{
    for (auto& [known, texture] : _all)
        if (known == name)
            return texture;
    // Asking for an unknown name adds it with a null texture, ready to be assigned. Find leaves
    // the list as it is.
    return _all.emplace_back(name, nullptr).second;
}

std::shared_ptr<RenderTexture> SharedTextures::Find(Property name) const
{
    for (const auto& [known, texture] : _all)
        if (known == name)
            return texture;
    return nullptr;
}

void CameraFrame::FullScreen(const std::shared_ptr<Texture>& source, const Material& material, size_t pass)
{
    FullScreen::Draw(source.get(), material, pass);
}

void CameraFrame::Copy(const std::shared_ptr<Texture>& source) { FullScreen::Copy(*source); }

void CameraFrame::Draw(const Filter& filter)
{
    DrawList list(_view);
    RenderScene::Get().Survey(filter.Layers);
    // An absent sorting layer is passed as null, so layer 0 can still be asked for.
    RenderScene::Get().Collect(list, _view,
                               {.Layers = filter.Layers,
                                .RenderingLayers = filter.RenderingLayers,
                                .SortingLayer = filter.SortingLayer ? &*filter.SortingLayer : nullptr,
                                .Canvases = filter.Canvases,
                                .Camera = &_camera});
    list.DrawOpaque();
    list.DrawTransparent();
}

void CameraFrame::Draw(const Renderer& renderer, const Material& material, size_t submesh, size_t pass)
{
    DrawList list(_view);
    // The renderer is taken directly, without the scene's collection, so no filter applies, and
    // the given material takes the place of its own.
    list.Take(renderer, renderer.WorldBounds(), renderer.MyNode().Layer);
    list.DrawWith(material, submesh, pass);
}

}
