/*
 * Gives the main camera's view in the form that MainView::HeightAt needs, worked out once a frame
 * and kept in statics for later callers in the same frame.
 */
#include "Game/Units/MainView.h"

#include "Engine/Core/Time.h"
#include "Engine/Render/Camera.h"

#include <numbers>

namespace Zelk::Game {

const MainView* MainView::Now()
{
    static MainView view;
    static Engine::Ref<Engine::Camera> camera;
    static int64_t frame = -1;
    if (std::exchange(frame, Engine::Time::Frame()) != Engine::Time::Frame() || !camera) {
        camera = Engine::Camera::Main();
        if (camera) {
            const Engine::Node& node = camera->MyNode();
            // Half the angle in radians: degrees / 2 * pi / 180. A field of 60 degrees gives a
            // Spread of 2 * tan(30°), about 1.15.
            const float half = camera->FieldOfView * std::numbers::pi_v<float> / 360;
            view = {node.WorldPosition(), node.Forward(), node.WorldRotation(), 2 * std::tan(half), camera->PixelRect().Height};
        }
    }
    return camera ? &view : nullptr;
}

}
