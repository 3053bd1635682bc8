#include "Engine/Render/RenderScene.h"

#include "Engine/Render/Camera.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Render/View.h"

namespace Zelk::Engine {

RenderScene& RenderScene::Get()
{
    static auto* const scene = new RenderScene();    // components may end after everything else
    return *scene;
}

void RenderScene::Add(Renderer& renderer)
{
    if (renderer._place != UINT32_MAX)
        return;
    renderer._place = uint32_t(_entries.size());
    _entries.push_back({&renderer, &renderer.MyNode(), nullptr, 0, 0, {}});
}

void RenderScene::Remove(Renderer& renderer)
{
    if (renderer._place == UINT32_MAX)
        return;
    _entries[renderer._place] = _entries.back();
    _entries[renderer._place].Renderer->_place = renderer._place;
    _entries.pop_back();
    renderer._place = UINT32_MAX;
}

void RenderScene::Follow(Entry& entry)
{
    if (entry.Renderer->RendererKind() == Renderer::Kind::SkinnedMesh) {
        entry.World = static_cast<SkinnedMeshRenderer*>(entry.Renderer)->RoughBounds();
        return;
    }
    if (entry.Renderer->RendererKind() != Renderer::Kind::Mesh) {
        entry.World = entry.Renderer->WorldBounds();
        return;
    }
    const Mesh* mesh = static_cast<MeshRenderer*>(entry.Renderer)->Mesh().get();
    const uint32_t moves = entry.Node->MoveCount(), version = mesh ? mesh->Version() : 0;
    if (entry.Moves == moves && entry.Mesh == mesh && entry.MeshVersion == version)
        return;
    entry.Moves = moves, entry.Mesh = mesh, entry.MeshVersion = version;
    entry.World = entry.Renderer->WorldBounds();
}

/// A prop that is too small for how far away it is.
static bool IsSpeck(const Bounds& bounds, const View& view, const Renderer& renderer)
{
    const float reachOfAMetre = view.ForShadows ? 40 : 130, share = view.Coarseness / reachOfAMetre;
    return (bounds.Center - view.Eye).LengthSquared() * share * share > bounds.Extents.LengthSquared() + 0.25f
           && renderer.RendererKind() == Renderer::Kind::Mesh;
}

void RenderScene::Collect(DrawList& list, const View& view, const Filter& filter)
{
    constexpr ptrdiff_t Ahead = 4;    // they lie all over the memory: the next ones are fetched while these are looked at
    for (Entry& entry : _entries) {
        if (&_entries.back() - &entry >= Ahead) {
            __builtin_prefetch(&(&entry)[Ahead].Node->Layer);
            __builtin_prefetch(&(&entry)[Ahead].Renderer->ForcedOff);
        }
        const Renderer& renderer = *entry.Renderer;
        if (!(filter.Layers >> entry.Node->Layer & 1) || !(renderer.RenderingLayers & filter.RenderingLayers)
            || renderer.ForcedOff || (filter.SortingLayer && renderer.SortingLayer != *filter.SortingLayer))
            continue;
        if (view.ForShadows ? renderer.CastShadows == Renderer::Shadows::Off : renderer.CastShadows == Renderer::Shadows::Only)
            continue;
        Base::Guard::Run(entry.Node->Name, [&] {
            Follow(entry);
            if (view.Sees(entry.World) && !IsSpeck(entry.World, view, renderer))
                list.Take(renderer, entry.World);
        });
    }
    for (const Crowd& crowd : Crowds) {
        if (!(filter.Layers >> crowd.Layer & 1) || (crowd.Camera && crowd.Camera.Get() != filter.Camera)
            || !view.Sees(crowd.Around) || (view.ForShadows && !crowd.CastShadows))
            continue;
        list.Light(crowd.Around, crowd.Layer, crowd.ReceiveShadows);
        list.AddMany(*crowd.Mesh, crowd.Submesh, *crowd.Material, crowd.Kept);
    }
    if (!filter.Canvases || view.ForShadows)
        return;
    for (const CanvasDrawing* canvas : Canvases)
        if (canvas->Shown && canvas->Camera && canvas->Camera.Get() == filter.Camera && filter.Layers >> canvas->Layer & 1
            && (!filter.SortingLayer || canvas->SortingLayer == *filter.SortingLayer))
            list.Take(*canvas);
}

}
