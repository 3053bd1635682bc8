#pragma once

#include "Engine/Animation/Animator.h"
#include "Engine/Assets/Template.h"
#include "Game/Icerik/ZelkIcerik.h"

#include <functional>
#include <memory>

namespace Zelk::Game {

/// What catalogs know of a model and its movements: the things themselves, or their names in the content.
struct ModelSource {
    std::shared_ptr<Engine::Template> eskiTemplate;
    std::shared_ptr<Engine::AnimationController> eskiController;
    Icerik::ZelkIcerikRef templateRef, controllerRef;

    bool HasModel() const { return eskiTemplate || Icerik::ZelkIcerik::IsSet(templateRef); }
    bool ModelReady() const;                               // there is nothing to wait for
    std::shared_ptr<Engine::Template> Template() const;    // null until it is there
    std::shared_ptr<Engine::AnimationController> Controller() const;
    void LoadModel(std::function<void(std::shared_ptr<Engine::Template>)> done) const;    // its controller is there first

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("eskiTemplate", &ModelSource::eskiTemplate);
        visit("eskiController", &ModelSource::eskiController);
        visit("templateRef", &ModelSource::templateRef);
        visit("controllerRef", &ModelSource::controllerRef);
    }
};

/// The bones of a model move as the controller says, if there is one. Unset: nothing moves them.
Engine::Ref<Engine::Animator> Animate(Engine::Node& model, const std::shared_ptr<Engine::AnimationController>& controller);

}
