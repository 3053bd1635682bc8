#pragma once

#include "Engine/Physics/Collider.h"

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

namespace Zelk::Engine {

struct RayHit {
    Ref<Engine::Collider> Collider;    // what it belongs to: Collider->MyNode().FindAbove<ZelkNpc>()
    float Distance = 0;
    Vec3 Point;
};

/// Rays against colliders. Their direction has the length 1. `layers` has a bit for each layer of nodes.
namespace Physics {

constexpr uint32_t EveryLayer = UINT32_MAX;

/// All that the ray hits, in no order, as far as they fit. Returns how many.
size_t RayAll(const Ray& ray, float length, std::span<RayHit> hits, uint32_t layers = EveryLayer, bool triggers = true);

/// The nearest. The ground below a point: `RayFirst({{x, 2000, z}, {0, -1, 0}}, 4000)`.
std::optional<RayHit> RayFirst(const Ray& ray, float length, uint32_t layers = EveryLayer, bool triggers = true);

}

}
