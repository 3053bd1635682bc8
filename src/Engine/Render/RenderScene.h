#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Core/Scratch.h"
#include "Engine/Render/DrawList.h"
#include "Engine/Render/Graphics.h"
#include "Engine/Render/Renderer.h"

#include <vector>

namespace Zelk::Engine {

class BoneCrew;
class CanvasDrawing;
class Light;
class Mesh;
class Node;
class SkinnedMeshRenderer;
struct View;

/// Everything that may be drawn now, whatever scene it stands in.
class RenderScene {
public:
    static RenderScene& Get();

    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);
    /// Its ForcedOff, for what is often or long hidden: no frame comes past it then. Show again with this too what it has hidden.
    void ForceOff(Renderer& renderer, bool off);
    /// One was enabled, and so has perhaps joined what it stands below. To be noted, not changed yet. Particles don't tell.
    Base::Event<Renderer&> Came;

    struct Filter {
        uint32_t Layers = 0xFFFFFFFF, RenderingLayers = 0xFFFFFFFF;
        const int* SortingLayer = nullptr;
        bool Canvases = true;
        const Engine::Camera* Camera = nullptr;    // for canvases and instances that belong to one
    };
    /// Finds out where everything on these layers is now, once for a camera and its shadows. With `only`, what was outside
    /// of that a frame ago is passed over.
    void Survey(uint32_t layers, const Bounds* only = nullptr);
    void Collect(DrawList& list, const View& view, const Filter& filter);    // from the last survey

    std::vector<Engine::Camera*> Cameras;
    std::vector<Light*> Lights;
    std::vector<CanvasDrawing*> Canvases;    // in the order of their making

    struct Crowd : Graphics::Instances {
        Scratch<Matrix> Kept;
    };
    std::vector<Crowd> Crowds;    // of this frame

    struct Herd;
    struct Sighting {    // all that a view asks before it takes something, close together
        const Engine::Renderer* Renderer;
        Bounds World;
        uint32_t Layer, RenderingLayers;    // as masks
        int SortingLayer;
        bool IsProp, InPictures, InShadows;
        const Herd* Among = nullptr;
        uint32_t Member = 0;      // of the herd; or the figure
        bool IsFigure = false;    // its parts tell the rest themselves

        static Sighting Of(const Engine::Renderer& renderer, Engine::Renderer::Kind kind, const Bounds& world, uint32_t layer);
        bool Fits(const Filter& filter) const
        {
            return Layer & filter.Layers && RenderingLayers & filter.RenderingLayers
                   && (!filter.SortingLayer || SortingLayer == *filter.SortingLayer);
        }
    };
    /// Renderers that aren't added one by one: all that frames ask of them lies together, in records.
    struct Herd {
        using Surveyor = void (*)(uint32_t layers, const Bounds* only, std::vector<Sighting>& seen);    // as Survey has it
        using Painter = void (*)(DrawList& list, uint32_t member);    // in place of Renderer::Draw

        Herd(Surveyor survey, Painter draw) : Survey(survey), Draw(draw) { Get().Herds.push_back(this); }
        Herd(const Herd&) = delete;

        const Surveyor Survey;
        const Painter Draw;
    };
    std::vector<const Herd*> Herds;

private:
    struct Entry {
        Engine::Renderer* Renderer;
        const Engine::Node* Node;
        const Engine::Mesh* Mesh = nullptr;    // of a plain mesh renderer, whose bounds stay until something changes
        uint32_t MeshVersion = 0, Moves = 0;
        Bounds World = {};
        uint32_t FollowedIn = UINT32_MAX - 1;    // frame
        Engine::Renderer::Kind Kind = {};
    };
    static void Follow(Entry& entry);
    static void SendFor(const Entry& entry);

    /// All that hangs on the same bones is looked for as one: a dressed player has six parts.
    struct Figure {
        BoneCrew* Crew;           // null: a single part, whose bones are moved one by one
        uint32_t First, Count;    // parts
        float Reach;              // of its meshes beyond the joints
        Bounds World = {};
        uint32_t FollowedIn = UINT32_MAX - 1;    // frame
    };
    /// What a part says holds for a survey: the first view that takes it asks, the others needn't.
    struct FigurePart {
        const SkinnedMeshRenderer* Renderer;
        const Engine::Node* Node;
        uint32_t AskedIn = 0;    // survey
        Sighting Sight = {};
        DrawList::Manner Manner = {};
        uint32_t First = 0, Count = 0;    // of what it has added to that view
        bool ReceivesShadows = false, IsKept = false;
    };
    void FindFigures();
    void Follow(Figure& figure) const;
    void SendFor(const Figure& figure) const;
    void Take(DrawList& list, const View& view, const Filter& filter, Figure& figure);
    void Take(DrawList& list, const View& view, const Filter& filter, Figure& figure, FigurePart& part);

    std::vector<Entry> _entries;
    std::vector<SkinnedMeshRenderer*> _skinned;
    std::vector<Figure> _figures;    // of those
    std::vector<FigurePart> _figureParts;
    uint32_t _figuresOf = 0;    // the changes of crews for which they were found
    uint32_t _surveys = 0;
    std::vector<Sighting> _sightings;
    std::vector<uint32_t> _casters;        // those of them that cast shadows
    std::vector<DrawList::Part> _parts;    // that figures keep
    bool _keeps = false;                   // from a survey until the camera's own picture has been collected
};

}
