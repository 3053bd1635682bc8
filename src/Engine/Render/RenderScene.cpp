/*
 * Keeps lists of the renderers that may be drawn and turns them into the contents of a draw list
 * for one view. Survey comes first: it brings bounds up to date and writes flat sightings of plain
 * renderers, of figures made of skinned parts and of what herds add. Collect reads those
 * sightings, so it shows things where the last Survey found them. Shadow views belong before the
 * camera's picture, because what figures add to them is kept and used again up to then. Both lists
 * fill a gap with their last element, so their order means nothing.
 */
#include "Engine/Render/RenderScene.h"

#include "Engine/Core/Prefetch.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/BoneCrew.h"
#include "Engine/Render/Camera.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Engine/Render/View.h"

#include <bit>
#include <unordered_map>

namespace Zelk::Engine {

RenderScene& RenderScene::Get()
{
    static auto* const scene = new RenderScene();    // components may end after everything else
    return *scene;
}

void RenderScene::Add(Renderer& renderer)
{
    const Renderer::Kind kind = renderer.RendererKind();
    // A _place other than UINT32_MAX means it is listed already, so adding twice does no harm.
    if (renderer._place != UINT32_MAX || kind == Renderer::Kind::Particles)    // those are a herd
        return;
    if (kind == Renderer::Kind::SkinnedMesh) {
        renderer._place = uint32_t(_skinned.size());
        _skinned.push_back(static_cast<SkinnedMeshRenderer*>(&renderer));
        // The figure parts were made from the old list, so the number they were found for no
        // longer counts.
        _figuresOf = 0;
        return;
    }
    renderer._place = uint32_t(_entries.size());
    _entries.push_back({.Renderer = &renderer, .Node = &renderer.MyNode(), .Kind = kind});
}

void RenderScene::Remove(Renderer& renderer)
{
    if (renderer._place == UINT32_MAX)
        return;
    // _place alone doesn't tell which of the two lists it belongs to: a skinned and a plain
    // renderer may both have place 2. The pointer found there decides.
    if (renderer._place < _skinned.size() && _skinned[renderer._place] == &renderer) {
        // The last one moves into the gap and learns its new place. If the renderer is itself the
        // last, this writes its own place back, which is why _place is cleared only at the end.
        _skinned[renderer._place] = _skinned.back();
        _skinned[renderer._place]->_place = renderer._place;
        _skinned.pop_back();
        _figuresOf = 0;
    } else {
        _entries[renderer._place] = _entries.back();
        _entries[renderer._place].Renderer->_place = renderer._place;
        _entries.pop_back();
    }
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
    // Only plain meshes have bounds that can be kept: they change with the node's moves, with
    // another mesh or with a new version of the same one. Other kinds may change shape with none
    // of these, so they are asked each time.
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
    // The limit grows with size. At a Coarseness of 1 a prop with almost no extent goes beyond 65
    // metres (0.5 * 130), one whose extents have length 1 beyond about 145; in shadows the first
    // goes beyond 20. The 0.25 is what keeps tiny things from vanishing close by.
    const float reachOfAMetre = view.ForShadows ? 40 : 130, share = view.Coarseness / reachOfAMetre;
    return (bounds.Center - view.Eye).LengthSquared() * share * share > bounds.Extents.LengthSquared() + 0.25f;
}

constexpr size_t RendererBytes = sizeof(SkinnedMeshRenderer);    // of all kinds, most that is needed

static bool Overlap(const Bounds& a, const Bounds& b)
{
    // Growing one box by the extents of the other leaves only a point to test. Along one axis,
    // centres 5 apart with extents 2 and 3 still touch.
    return SquaredDistance({a.Center, a.Extents + b.Extents}, b.Center) == 0;
}

RenderScene::Sighting RenderScene::Sighting::Of(const Engine::Renderer& renderer, Engine::Renderer::Kind kind,
                                                const Bounds& world, uint32_t layer)
{
    // Shadows::Only gives InShadows without InPictures, Off the reverse, and the other two give
    // both. IsProp is what exposes a renderer to IsSpeck, so only plain meshes can be dropped for
    // being small.
    return {.Renderer = &renderer,
            .World = world,
            .Layer = layer,
            .RenderingLayers = renderer.RenderingLayers,
            .SortingLayer = renderer.SortingLayer,
            .IsProp = kind == Renderer::Kind::Mesh,
            .InPictures = renderer.CastShadows != Renderer::Shadows::Only,
            .InShadows = renderer.CastShadows != Renderer::Shadows::Off};
}

/// Only for the lines of the cache that a survey reads: all of them would be a megabyte.
void RenderScene::SendFor(const Entry& entry)
{
    const Renderer& renderer = *entry.Renderer;
    __builtin_prefetch(&entry.Node->Layer);
    __builtin_prefetch(&renderer.CastShadows);
    __builtin_prefetch(reinterpret_cast<const char*>(entry.Node + 1) - 1);    // whether it has moved
    if (entry.Kind == Renderer::Kind::Mesh)
        __builtin_prefetch(&static_cast<const MeshRenderer&>(renderer).Mesh());
    else
        Prefetch(&renderer, RendererBytes);
}

void RenderScene::FindFigures()
{
    // Grouping is costly and is done again only when crews have changed or Add or Remove has reset
    // the number.
    if (std::exchange(_figuresOf, BoneCrew::Changes) == BoneCrew::Changes)
        return;
    _figures.clear();
    _figureParts.clear();
    std::unordered_map<const BoneCrew*, uint32_t> numbers;
    Scratch<uint32_t> figureOf;
    for (const SkinnedMeshRenderer* const renderer : _skinned) {
        BoneCrew* crew = nullptr;
        Base::Guard::Run(renderer->MyNode().Name, [&] { crew = renderer->Crew(); });
        const auto next = uint32_t(_figures.size());
        // A known crew returns the number it got first, a new one takes the next: crews A, B, A
        // give 0, 1, 0. Without a crew the part always takes the next number and so becomes a
        // figure of its own.
        figureOf.push_back(crew ? numbers.try_emplace(crew, next).first->second : next);
        if (figureOf.back() == next)
            _figures.push_back({.Crew = crew});
        Figure& figure = _figures[figureOf.back()];
        figure.Count++;
        figure.Reach = std::max(figure.Reach, renderer->Reach());
    }
    uint32_t first = 0;
    // Turns counts into starts: 3, 1, 2 become First 0, 3, 4. Count goes back to zero because the
    // loop below uses it as the place to fill next, and so ends at the old count.
    for (Figure& figure : _figures)
        figure.First = std::exchange(first, first + std::exchange(figure.Count, 0));
    _figureParts.resize(_skinned.size());
    for (size_t i = 0; i < _skinned.size(); i++) {
        Figure& figure = _figures[figureOf[i]];
        _figureParts[figure.First + figure.Count++] = {.Renderer = _skinned[i], .Node = &_skinned[i]->MyNode()};
    }
}

void RenderScene::Follow(Figure& figure) const
{
    if (!figure.Crew) {
        figure.World = _figureParts[figure.First].Renderer->WorldBounds();
        return;
    }
    // The joints' box knows nothing of the skin around them, so it grows on all sides by the
    // largest reach of the parts, before it is turned into world space.
    Bounds around = figure.Crew->Joints();
    around.Extents += Vec3{1, 1, 1} * figure.Reach;
    figure.World = around.Through(figure.Crew->Figure().World());
}

void RenderScene::Survey(uint32_t layers, const Bounds* only)
{
    constexpr ptrdiff_t Ahead = 4;    // they lie all over the memory: the next ones are fetched while these are looked at
    const auto frame = uint32_t(Time::Frame());
    _sightings.clear();
    _parts.clear();
    _keeps = true;
    // _parts has just been emptied, so the ranges that figure parts remember are void. The new
    // number makes their AskedIn differ, and Take asks them afresh.
    _surveys++;
    for (Entry& entry : _entries) {
        // What is passed over keeps its old FollowedIn, so it can't be passed over in the next
        // frame too: followed in frame 10, skipped in 11, it is followed again in 12. Something
        // that moves towards `only` is thus noticed at most a frame late.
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
    FindFigures();
    for (Figure& figure : _figures) {
        if (only && figure.FollowedIn == frame - 1 && !Overlap(figure.World, *only))
            continue;
        try {
            Follow(figure);
            figure.FollowedIn = frame;
            // Parts of one figure may differ in layers and shadows, so its sighting lets
            // everything through, and Collect doesn't ask Fits of it. Each part is asked in Take.
            _sightings.push_back({.World = figure.World,
                                  .Layer = layers,
                                  .RenderingLayers = UINT32_MAX,
                                  .InPictures = true,
                                  .InShadows = true,
                                  .Member = uint32_t(&figure - _figures.data()),
                                  .IsFigure = true});
        } catch (...) {
            Base::Guard::Caught(_figureParts[figure.First].Node->Name);
        }
    }
    for (const Herd* const herd : Herds)
        herd->Survey(layers, only, _sightings);
    // Indices into _sightings, so they are gathered only once the herds have added theirs. Several
    // shadow views can then skip what casts nothing.
    _casters.clear();
    for (size_t i = 0; i < _sightings.size(); i++)
        if (_sightings[i].InShadows)
            _casters.push_back(uint32_t(i));
}

/// Only for the lines of the cache that will be read of its parts: all by the first view, few by the others.
void RenderScene::SendFor(const Figure& figure) const
{
    for (uint32_t i = figure.First; i < figure.First + figure.Count; i++) {
        const FigurePart& part = _figureParts[i];
        __builtin_prefetch(&part.Renderer->_drawnIn, 1);
        if (part.AskedIn == _surveys)
            continue;
        __builtin_prefetch(&part.Node->Layer);
        Prefetch(part.Renderer, sizeof(SkinnedMeshRenderer));
    }
}

void RenderScene::Take(DrawList& list, const View& view, const Filter& filter, Figure& figure)
{
    for (uint32_t i = figure.First; i < figure.First + figure.Count; i++)
        if (_figureParts[i].AskedIn != _surveys)
            __builtin_prefetch(_figureParts[i].Renderer->Materials().data());
    for (uint32_t i = figure.First; i < figure.First + figure.Count; i++)
        try {
            Take(list, view, filter, figure, _figureParts[i]);
        } catch (...) {
            Base::Guard::Caught(_figureParts[i].Node->Name);
        }
}

void RenderScene::Take(DrawList& list, const View& view, const Filter& filter, Figure& figure, FigurePart& part)
{
    const SkinnedMeshRenderer& renderer = *part.Renderer;
    // While _keeps holds, only the first view after a survey asks the part. Later each view asks
    // again, since a pass may have changed it in between.
    if (!_keeps || std::exchange(part.AskedIn, _surveys) != _surveys) {
        part.Sight =
            Sighting::Of(renderer, Renderer::Kind::SkinnedMesh, figure.World, renderer.ForcedOff ? 0 : 1u << part.Node->Layer);
        part.ReceivesShadows = renderer.ReceiveShadows;
        part.IsKept = false;
    }
    if (!part.Sight.Fits(filter) || !(view.ForShadows ? part.Sight.InShadows : part.Sight.InPictures))
        return;
    // A part that is forced off has an empty mask and has already failed Fits, so there is a bit
    // to find here.
    const int layer = std::countr_zero(part.Sight.Layer);
    if (!part.IsKept) {
        part.IsKept = _keeps && view.ForShadows;
        part.Manner = DrawList::Manner::Of(renderer, figure.World);
        part.First = uint32_t(_parts.size());
        // While Kept is set, the list also writes down what this renderer adds, and First and
        // Count mark that range. It is unset at once, or the next renderer's parts would end up in
        // there too.
        list.Kept = part.IsKept ? &_parts : nullptr;
        list.Take(renderer, figure.World, layer);
        list.Kept = nullptr;
        part.Count = uint32_t(_parts.size()) - part.First;
        figure.Reach = std::max(figure.Reach, renderer.Reach());    // its mesh may have been edited
        return;
    }
    list.Use(part.Manner);
    // Replaying goes past list.Take, so the frame that Visible() compares is written here. A
    // shadow alone doesn't count as being seen.
    if (!view.ForShadows) {
        renderer._drawnIn = Time::Frame();
        list.Light(figure.World, layer, part.ReceivesShadows);
    }
    for (uint32_t i = part.First; i < part.First + part.Count; i++)
        list.Add(_parts[i]);
}

void RenderScene::Collect(DrawList& list, const View& view, const Filter& filter)
{
    constexpr size_t Ahead = 3;
    constexpr uint32_t UsualRenderingLayer = 1;    // of crowds, which have none of their own
    Scratch<Sighting*> seen;
    const auto look = [&](Sighting& each) {
        if ((each.IsFigure || each.Fits(filter)) && !(each.IsProp && IsSpeck(each.World, view)) && view.Sees(each.World))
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
        // Each step needs the one before it in the cache: the sighting is fetched six ahead, its
        // renderer three ahead, and the node, found through the renderer, one ahead. The minimum
        // holds all of them at the last element.
        __builtin_prefetch(seen[std::min(i + 2 * Ahead, seen.size() - 1)]);
        const Sighting &next = *seen[std::min(i + 1, seen.size() - 1)], &later = *seen[std::min(i + Ahead, seen.size() - 1)];
        if (later.Among)
            __builtin_prefetch(&later.Renderer->_drawnIn, 1);
        else if (later.Renderer)
            Prefetch(later.Renderer, RendererBytes);
        if (next.IsFigure)
            SendFor(_figures[next.Member]);
        else if (!next.Among)
            Prefetch(&next.Renderer->MyNode(), sizeof(Node));
        if (seen[i]->IsFigure) {
            Take(list, view, filter, _figures[seen[i]->Member]);
            continue;
        }
        const Renderer& renderer = *seen[i]->Renderer;
        try {
            if (const Herd* const herd = seen[i]->Among) {
                // A herd's painter gets only the list and a number, so the renderer is marked as
                // seen here.
                if (!view.ForShadows)
                    renderer._drawnIn = Time::Frame();
                herd->Draw(list, seen[i]->Member);
            } else
                list.Take(renderer, seen[i]->World, std::countr_zero(seen[i]->Layer));
        } catch (...) {
            Base::Guard::Caught(renderer.MyNode().Name);
        }
    }
    // Shadow views leave _keeps as it is; the first other view ends it until the next Survey.
    _keeps = _keeps && view.ForShadows;    // passes may change what they draw again
    for (const Crowd& crowd : Crowds) {
        // A crowd is taken or left as a whole, by the bounds around all its instances. A filter
        // whose RenderingLayers lack the lowest bit, such as 2, gets no crowds.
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
    // A canvas without a camera is passed over here, even if the filter names none.
    for (const CanvasDrawing* canvas : Canvases)
        if (canvas->Shown && canvas->Camera && canvas->Camera.Get() == filter.Camera && filter.Layers >> canvas->Layer & 1
            && (!filter.SortingLayer || canvas->SortingLayer == *filter.SortingLayer))
            list.Take(*canvas);
}
}
