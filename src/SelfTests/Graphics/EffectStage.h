#pragma once

#include "Engine/Core/Node.h"
#include "Engine/Render/Picture.h"
#include "SelfTests/Scenario.h"

namespace Zelk::Engine {
class Animator;
class Camera;
}

namespace Zelk::SelfTests {

/// A lit floor far from everything else, with a fighter and a camera that only looks at them: for strips of pictures of effects.
class EffectStage {
public:
    using Vec3 = Engine::Vec3;
    static constexpr Vec3 Origin{0, 2000, 0};

    EffectStage(Scenario& play, int width, int height);    // the scenario's `undo` clears it away
    Engine::Routine AwaitFighter();

    Engine::Ref<Engine::Node> Fighter;     // "Savasci"; unset: there is no model
    void Act(const std::string& state);    // if it knows how
    void Freeze();
    void LookAt(const Vec3& focus, const Vec3& from, float distance);
    Engine::Picture Grab() const;    // now

    /// Side by side. `times` of `whole` are told by bars at the foot; none for an empty list.
    static Engine::Picture Strip(const std::vector<Engine::Picture>& panels, int gap, Engine::Pixel between,
                                 const std::vector<float>& times = {}, float whole = 0);
    static float Changed(const std::vector<Engine::Picture>& panels);    // the largest share that differs from the first one
    float ShareOf(const Engine::Node& effect, const Engine::Picture& picture) const;    // of what was grabbed right now

private:
    Scenario& _play;
    Engine::Ref<Engine::Node> _root;
    Engine::Ref<Engine::Camera> _camera;
};

}
