#pragma once

#include "Engine/Physics/Collider.h"

#include <memory>

namespace Zelk::Engine {

class TerrainData;

/// Lets rays from above hit the ground. Stands as the terrain does: turns and scales of the node don't count.
class TerrainCollider : public Collider {
public:
    std::shared_ptr<TerrainData> Data;

    std::optional<float> Entry(const Ray& ray) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("data", &TerrainCollider::Data);
    }
};

}
