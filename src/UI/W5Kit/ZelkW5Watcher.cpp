/*
 * Calls a function at intervals from a node that outlives scene loads. The node's name is the key:
 * a second Keep() with the same name leaves the first watcher as it is.
 */
#include "UI/W5Kit/ZelkW5Watcher.h"

#include "Engine/Core/Node.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/SceneSearch.h"
#include "Engine/Core/Time.h"

namespace Zelk::UI {

void ZelkW5Watcher::Keep(std::string name, float everySeconds, Poll poll)
{
    for (const auto& other : Engine::FindAll<ZelkW5Watcher>(true))
        if (other->MyNode().Name == name)
            return;
    const auto node = Engine::Node::Create(std::move(name));
    node->SurviveSceneLoads();
    const auto watcher = node->Add<ZelkW5Watcher>();
    watcher->_every = everySeconds;
    watcher->_poll = std::move(poll);
}

void ZelkW5Watcher::Update()
{
    if (Engine::Time::Unscaled() < _next)
        return Engine::Rest();
    // Set before the call and counted from now: polled at 10.3 with 2 seconds between, it is next
    // due at 12.3.
    _next = Engine::Time::Unscaled() + _every;
    _poll(*this);
}

}
