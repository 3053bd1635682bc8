#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Render/Graphics.h"

#include <vector>

namespace Zelk::Engine {

class CanvasDrawing;
class DrawList;
class Light;
class Mesh;
class Node;
class Renderer;
struct View;

/// Everything that may be drawn now, whatever scene it stands in.
class RenderScene {
public:
    static RenderScene& Get();

    void Add(Renderer& renderer);
    void Remove(Renderer& renderer);

    struct Filter {
        uint32_t Layers = 0xFFFFFFFF, RenderingLayers = 0xFFFFFFFF;
        const int* SortingLayer = nullptr;
        bool Canvases = true;
        const Engine::Camera* Camera = nullptr;    // for canvases and instances that belong to one
    };
    void Collect(DrawList& list, const View& view, const Filter& filter);

    std::vector<Engine::Camera*> Cameras;
    std::vector<Light*> Lights;
    std::vector<CanvasDrawing*> Canvases;    // in the order of their making

    struct Crowd : Graphics::Instances {
        std::vector<Matrix> Kept;
    };
    std::vector<Crowd> Crowds;    // of this frame

private:
    struct Entry {
        Engine::Renderer* Renderer;
        const Engine::Node* Node;
        const Engine::Mesh* Mesh = nullptr;    // of a plain mesh renderer, whose bounds stay until something changes
        uint32_t MeshVersion = 0, Moves = 0;
        Bounds World;
    };
    static void Follow(Entry& entry);

    std::vector<Entry> _entries;
};

}
