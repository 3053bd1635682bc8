#pragma once

/// The engine's part of every shader. Its blocks have the layout of ViewValues and of what CanvasDrawing writes.
namespace Zelk::Engine::ShaderPrelude {

constexpr int MostLights = 32;    // in one view
constexpr int MostPlainLights = 5;
constexpr int MostCascades = 4;
constexpr int MostBones = 256;    // of one mesh

constexpr const char* ShadowMap = "_ShadowMap";

extern const char Vertex[], VertexFunctions[];
extern const char Fragment[], FragmentFunctions[];

}
