#pragma once

#include "Engine/Render/Pass.h"
#include "Engine/Render/View.h"

#include <vector>

namespace Zelk::Engine {

class DrawList;

/// Makes the picture of one camera.
class CameraPainter {
public:
    explicit CameraPainter(Engine::Camera& camera);

    void Skip();    // nothing is drawn, but fades that move with the drawing go on
    void Paint();

private:
    void PaintWorld(const std::vector<Pass*>& passes);
    void RunUntil(int event, const std::vector<Pass*>& passes);
    void Resume();                 // drawing into the picture
    bool ShowsTheWorld() const;    // else a portrait or a mask, which stays as it is wanted
    void TakeDepth();
    void TakeOpaque();
    void PaintOverlays(DrawList& list);    // with the post-processing before them
    void Finish();                         // the picture at its full size in its place

    Engine::Camera& _camera;
    std::shared_ptr<RenderTexture> _target;
    Rect _place;    // of the camera in the target, in pixels
    View _view;
    CameraFrame _frame;
    Device::DrawInto _into{};    // the picture, without clearing
    size_t _nextPass = 0;
};

}
