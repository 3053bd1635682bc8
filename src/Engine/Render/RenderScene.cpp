#include "Engine/Render/RenderScene.h"

#include "Engine/Core/Prefetch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Render/View.h"

#include <bit>

namespace Zelk::Engine {

struct RenderScene::Figure {
    DrawList::Manner Manner;
    bool ReceivesShadows;
    uint32_t First, Count;    // parts
};

RenderScene& RenderScene::Get()
{
    static auto* const scene = new RenderScene();    // components may end after everything else
    return *scene;
}

void RenderScene::Add(Renderer& renderer)
{
    const Renderer::Kind kind = renderer.RendererKind();
    if (renderer._place != UINT32_MAX || kind == Renderer::Kind::Particles)    // those are a herd
        return;
    renderer._place = uint32_t(_entries.size());
    _entries.push_back({.Renderer = &renderer, .Node = &renderer.MyNode(), .Kind = kind});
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

void RenderScene::ForceOff(Renderer& renderer, bool off)
{
    renderer.ForcedOff = off;
    if (off)
        Remove(renderer);
    else if (renderer.Active())
        Add(renderer);
}

void RenderScene::Follow(Entry& entry)
{
    if (entry.Kind == Renderer::Kind::SkinnedMesh) {
        entry.World = static_cast<SkinnedMeshRenderer*>(entry.Renderer)->RoughBounds();
        return;
    }
    if (entry.Kind != Renderer::Kind::Mesh) {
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
static bool IsSpeck(const Bounds& bounds, const View& view)
{
    const float reachOfAMetre = view.ForShadows ? 40 : 130, share = view.Coarseness / reachOfAMetre;
    return (bounds.Center - view.Eye).LengthSquared() * share * share > bounds.Extents.LengthSquared() + 0.25f;
}

constexpr size_t RendererBytes = sizeof(SkinnedMeshRenderer);    // of the other kinds, most that is needed

static bool Overlap(const Bounds& a, const Bounds& b)
{
    return SquaredDistance({a.Center, a.Extents + b.Extents}, b.Center) == 0;
}

RenderScene::Sighting RenderScene::Sighting::Of(const Engine::Renderer& renderer, Engine::Renderer::Kind kind,
                                                const Bounds& world, uint32_t layer)
{
    return {.Renderer = &renderer,
            .World = world,
            .Layer = layer,
            .RenderingLayers = renderer.RenderingLayers,
            .SortingLayer = renderer.SortingLayer,
            .IsProp = kind == Renderer::Kind::Mesh,
            .InPictures = renderer.CastShadows != Renderer::Shadows::Only,
            .InShadows = renderer.CastShadows != Renderer::Shadows::Off,
            .IsFigure = kind == Renderer::Kind::SkinnedMesh};
}

/// Only for the lines of the cache that a survey reads: all of them would be a megabyte.
void RenderScene::SendFor(const Entry& entry)
{
    const Renderer& renderer = *entry.Renderer;
    __builtin_prefetch(&entry.Node->Layer);
    __builtin_prefetch(&renderer.CastShadows);
    if (entry.Kind == Renderer::Kind::SkinnedMesh) {
        const auto& skinned = static_cast<const SkinnedMeshRenderer&>(renderer);
        __builtin_prefetch(&skinned.Mesh());
        __builtin_prefetch(reinterpret_cast<const char*>(&skinned + 1) - 1);    // what the bones have said
        return;
    }
    __builtin_prefetch(reinterpret_cast<const char*>(entry.Node + 1) - 1);    // whether it has moved
    if (entry.Kind == Renderer::Kind::Mesh)
        __builtin_prefetch(&static_cast<const MeshRenderer&>(renderer).Mesh());
    else
        Prefetch(&renderer, RendererBytes);
}

void RenderScene::Survey(uint32_t layers, const Bounds* only)
{
    constexpr ptrdiff_t Ahead = 4;    // they lie all over the memory: the next ones are fetched while these are looked at
    const auto frame = uint32_t(Time::Frame());
    _sightings.clear();
    _figures.clear();
    _parts.clear();
    _keeps = true;
    for (Entry& entry : _entries) {
        if (only && entry.FollowedIn == frame - 1 && !Overlap(entry.World, *only))
            continue;
        if (&_entries.back() - &entry >= Ahead)
            SendFor((&entry)[Ahead]);
        const Renderer& renderer = *entry.Renderer;
        if (!(layers >> entry.Node->Layer & 1) || renderer.ForcedOff)
            continue;
        try {
            Follow(entry);
            entry.FollowedIn = frame;
            _sightings.push_back(Sighting::Of(renderer, entry.Kind, entry.World, 1u << entry.Node->Layer));
        } catch (...) {
            Base::Guard::Caught(entry.Node->Name);
        }
    }
    for (const Herd* const herd : Herds)
        herd->Survey(layers, only, _sightings);
    _casters.clear();
    for (size_t i = 0; i < _sightings.size(); i++)
        if (_sightings[i].InShadows)
            _casters.push_back(uint32_t(i));
}

void RenderScene::TakeFigure(DrawList& list, const View& view, Sighting& sighting)
{
    const Renderer& renderer = *sighting.Renderer;
    const int layer = std::countr_zero(sighting.Layer);
    if (sighting.Kept == UINT32_MAX) {
        const auto first = uint32_t(_parts.size());
        list.Kept = &_parts;
        list.Take(renderer, sighting.World, layer);
        sighting.Kept = uint32_t(_figures.size());
        _figures.push_back(
            {DrawList::Manner::Of(renderer, sighting.World), renderer.ReceiveShadows, first, uint32_t(_parts.size()) - first});
        return;
    }
    const Figure& figure = _figures[sighting.Kept];
    list.Use(figure.Manner);
    if (!view.ForShadows) {
        renderer._drawnIn = Time::Frame();
        list.Light(sighting.World, layer, figure.ReceivesShadows);
    }
    for (uint32_t i = 0; i < figure.Count; i++)
        list.Add(_parts[figure.First + i]);
}

void RenderScene::Collect(DrawList& list, const View& view, const Filter& filter)
{
    constexpr size_t Ahead = 3;
    constexpr uint32_t UsualRenderingLayer = 1;    // of crowds, which have none of their own
    Scratch<Sighting*> seen;
    const auto look = [&](Sighting& each) {
        if (each.Layer & filter.Layers && each.RenderingLayers & filter.RenderingLayers
            && (!filter.SortingLayer || each.SortingLayer == *filter.SortingLayer) && !(each.IsProp && IsSpeck(each.World, view))
            && view.Sees(each.World))
            seen.push_back(&each);
    };
    if (view.ForShadows)
        for (const uint32_t caster : _casters)
            look(_sightings[caster]);
    else
        for (Sighting& each : _sightings)
            if (each.InPictures)
                look(each);
    for (size_t i = 0; i < seen.size(); i++) {
        if (const Sighting& later = *seen[std::min(i + Ahead, seen.size() - 1)]; later.Among || later.Kept != UINT32_MAX)
            __builtin_prefetch(&later.Renderer->_drawnIn, 1);
        else
            Prefetch(later.Renderer, RendererBytes);
        if (const Sighting& next = *seen[std::min(i + 1, seen.size() - 1)]; !next.Among && next.Kept == UINT32_MAX) {
            if (next.IsFigure)
                __builtin_prefetch(next.Renderer->Materials().data());
            else
                Prefetch(&next.Renderer->MyNode(), sizeof(Node));
        }
        const Renderer& renderer = *seen[i]->Renderer;
        list.Kept = nullptr;
        try {
            if (const Herd* const herd = seen[i]->Among) {
                if (!view.ForShadows)
                    renderer._drawnIn = Time::Frame();
                herd->Draw(list, seen[i]->Member);
            } else if (_keeps && seen[i]->IsFigure && (view.ForShadows || seen[i]->Kept != UINT32_MAX))
                TakeFigure(list, view, *seen[i]);
            else
                list.Take(renderer, seen[i]->World, std::countr_zero(seen[i]->Layer));
        } catch (...) {
            Base::Guard::Caught(renderer.MyNode().Name);
        }
    }
    _keeps = _keeps && view.ForShadows;    // passes may change what they draw again
    for (const Crowd& crowd : Crowds) {
        if (!(filter.Layers >> crowd.Layer & 1) || !(filter.RenderingLayers & UsualRenderingLayer)
            || (crowd.Camera && crowd.Camera.Get() != filter.Camera) || !view.Sees(crowd.Around)
            || (view.ForShadows && !crowd.CastShadows))
            continue;
        list.Use({.Center = crowd.Kept.empty() ? crowd.Around.Center : crowd.Kept[0].Position});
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
