/*
 * Tests a ray against the standing colliders one after another and hands the hits to a visitor,
 * which can end the walk. RayAll ends it once its span is full. RayFirst looks at them all, since
 * they stand in the order they were enabled, not by distance.
 */
#include "Engine/Physics/Physics.h"

#include "Engine/Core/Node.h"

namespace Zelk::Engine {

namespace {

template <typename Visit>    // false ends the walk
void EachHit(const Ray& ray, float length, uint32_t layers, bool triggers, Visit visit)
{
    for (Collider* collider : Collider::Standing()) {
        if (!(layers >> collider->MyNode().Layer & 1) || (collider->Trigger && !triggers))
            continue;
        const std::optional<float> entry = collider->Entry(ray);
        if (entry && *entry <= length && !visit(RayHit{collider, *entry, ray.At(*entry)}))
            return;
    }
}

}

size_t Physics::RayAll(const Ray& ray, float length, std::span<RayHit> hits, uint32_t layers, bool triggers)
{
    size_t count = 0;
    // With no room at all, the first hit would be written past the end.
    if (!hits.empty())
        EachHit(ray, length, layers, triggers, [&](const RayHit& hit) {
            hits[count++] = hit;
            return count < hits.size();
        });
    return count;
}

std::optional<RayHit> Physics::RayFirst(const Ray& ray, float length, uint32_t layers, bool triggers)
{
    std::optional<RayHit> first;
    EachHit(ray, length, layers, triggers, [&](const RayHit& hit) {
        // Of equal distances the first one found stays.
        if (!first || hit.Distance < first->Distance)
            first = hit;
        return true;
    });
    return first;
}

}
