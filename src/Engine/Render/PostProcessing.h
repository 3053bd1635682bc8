#pragma once

#include <memory>

namespace Zelk::Engine {
class Camera;
class CameraFrame;
class RenderTexture;
}

/// Bloom, tones, dither and smooth edges: after the world is drawn, and before its labels.
namespace Zelk::Engine::PostProcessing {

bool Wanted(const Camera& camera);
void Run(CameraFrame& frame, const std::shared_ptr<RenderTexture>& into);    // may be the frame's picture, whose depth stays

void SmoothSteps(CameraFrame& frame);    // of a small picture, before it is enlarged: quick enough for software drawing

// Shade in corners and under things: over what is opaque, from the frame's depth.
bool Occludes(const Camera& camera);
void Occlude(CameraFrame& frame);

}
