#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Math.h"

#include <optional>
#include <vector>

namespace Zelk::Engine {

/// A shape that rays hit (Physics.h). It stands where its node stands at the moment of the ray, so nothing ever has to be
/// brought up to date.
class Collider : public Component {
public:
    bool Trigger = false;    // rays may pass over them

    /// Where the ray enters it, counted from the ray's origin. None for a ray that begins inside.
    virtual std::optional<float> Entry(const Ray& ray) const = 0;

    static std::vector<Collider*>& Standing();    // the active ones

    void Enable() override;
    void Disable() override;
};

class SphereCollider : public Collider {
public:
    Vec3 Center;            // these in the space of its node
    float Radius = 0.5f;    // grows with the longest side of the node's scale

    std::optional<float> Entry(const Ray& ray) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("trigger", &SphereCollider::Trigger);
        visit("center", &SphereCollider::Center);
        visit("radius", &SphereCollider::Radius);
    }
};

/// Stands upright in its node.
class CapsuleCollider : public Collider {
public:
    Vec3 Center;
    float Radius = 0.5f;
    float Height = 2;    // with both caps; at least a sphere

    std::optional<float> Entry(const Ray& ray) const override;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("trigger", &CapsuleCollider::Trigger);
        visit("center", &CapsuleCollider::Center);
        visit("radius", &CapsuleCollider::Radius);
        visit("height", &CapsuleCollider::Height);
    }
};

}
