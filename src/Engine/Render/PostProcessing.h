#pragma once

namespace Zelk::Engine {
class Camera;
class CameraFrame;
}

/// Bloom, tones, dither and smooth edges: after the world is drawn, and before its labels.
namespace Zelk::Engine::PostProcessing {

bool Wanted(const Camera& camera);
void Run(CameraFrame& frame);    // into the same picture, whose depth stays

}
