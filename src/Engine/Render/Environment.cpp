/*
 * Keeps one Environment per scene, made on first request, in a list that lasts as long as the
 * process. Each lookup first drops entries whose scene is gone.
 */
#include "Engine/Render/Environment.h"

#include "Engine/Core/Scene.h"

#include <memory>
#include <vector>

namespace Zelk::Engine {

Environment& Environment::Of(Scene& scene)
{
    struct Entry {
        Ref<Scene> Owner;
        std::unique_ptr<Environment> Air;
    };
    static auto& all = *new std::vector<Entry>();
    std::erase_if(all, [](const Entry& entry) { return !entry.Owner; });
    for (const Entry& entry : all)
        if (entry.Owner.Get() == &scene)
            return *entry.Air;
    // Held by unique_ptr, so references given out earlier survive the vector's growth.
    return *all.emplace_back(&scene, std::make_unique<Environment>()).Air;
}

Environment& Environment::Active() { return Of(*Scene::Active()); }

}
