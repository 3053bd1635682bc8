/*
 * Gives a model and its controller from either of two sources: objects held directly come first,
 * and names in the content are looked up only without them.
 */
#include "Game/Units/ModelSource.h"

namespace Zelk::Game {

using Engine::AnimationController;
namespace Content = Icerik::ZelkIcerik;

bool ModelSource::ModelReady() const
{
    // A template held directly is enough; otherwise both content entries have to be ready.
    return eskiTemplate || (Content::Ready<Engine::Template>(templateRef) && Content::Ready<AnimationController>(controllerRef));
}

std::shared_ptr<Engine::Template> ModelSource::Template() const
{
    return eskiTemplate ? eskiTemplate : Content::Get<Engine::Template>(templateRef);
}

std::shared_ptr<AnimationController> ModelSource::Controller() const
{
    return eskiController ? eskiController : Content::Get<AnimationController>(controllerRef);
}

void ModelSource::LoadModel(std::function<void(std::shared_ptr<Engine::Template>)> done) const
{
    // Here the callback runs before LoadModel returns.
    if (eskiTemplate)
        return done(eskiTemplate);
    // The two loads are chained, not parallel, so the controller's turn is over before `done` can
    // hear of the model.
    Content::Load<AnimationController>(controllerRef, [model = templateRef, done = std::move(done)](const auto&) {
        Content::Load<Engine::Template>(model, done);
    });
}

Engine::Ref<Engine::Animator> Animate(Engine::Node& model, const std::shared_ptr<AnimationController>& controller)
{
    Engine::Ref<Engine::Animator> animator = model.FindBelow<Engine::Animator>(true);
    if (controller && !animator)
        animator = model.Add<Engine::Animator>();
    if (controller)
        animator->SetController(controller);
    return animator;
}

}
