/*
 * Actions queue up on a single node that outlives scene loads, created on first use, and run in
 * its next LateUpdate.
 */
#include "SelfTests/Graphics/ZelkKareSonu.h"

#include "Base/Guard.h"
#include "Engine/Core/Scene.h"

namespace Zelk::SelfTests {

void ZelkKareSonu::Once(std::function<void()> action) { Ensure()._queue.push_back(std::move(action)); }

ZelkKareSonu& ZelkKareSonu::Ensure()
{
    if (!_inst) {
        const auto node = Engine::Node::Create("ZelkKareSonu");
        node->SurviveSceneLoads();
        _inst = node->Add<ZelkKareSonu>();
    }
    return *_inst;
}

void ZelkKareSonu::LateUpdate()
{
    // The exchange empties the queue first, so an action may call Once without disturbing this
    // loop.
    for (const auto& action : std::exchange(_queue, {}))
        Base::Guard::Run("ZelkKareSonu", action);
}

}
