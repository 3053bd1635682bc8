#include "Engine/Physics/Collider.h"

#include "Engine/Assets/KnownComponent.h"
#include "Engine/Core/Node.h"

namespace Zelk::Engine {

namespace {

const KnownComponent<SphereCollider> sphereCollider;
const KnownComponent<CapsuleCollider> capsuleCollider;

/// Counted from the point of the ray that is nearest to the shape: far from its origin, squares of the distance would have
/// no digits left for a radius.
struct NearRay {
    float Start;
    Vec3 From;    // the shape's middle is the origin

    NearRay(const Ray& ray, const Vec3& middle) : Start(Dot(middle - ray.Origin, ray.Direction)), From(ray.At(Start) - middle) {}
};

std::optional<float> NotBehind(float entry) { return entry >= 0 ? std::optional(entry) : std::nullopt; }

std::optional<float> EntryIntoSphere(const Ray& ray, const Vec3& center, float radius)
{
    const NearRay near(ray, center);
    const float half = radius * radius - near.From.LengthSquared();    // squared, of the way through
    return half < 0 ? std::nullopt : NotBehind(near.Start - std::sqrt(half));
}

}

std::vector<Collider*>& Collider::Standing()
{
    static auto& colliders = *new std::vector<Collider*>();
    return colliders;
}

void Collider::Enable() { Standing().push_back(this); }
void Collider::Disable() { std::erase(Standing(), this); }

std::optional<float> SphereCollider::Entry(const Ray& ray) const
{
    const Vec3 scale = MyNode().WorldScale();
    return EntryIntoSphere(ray, MyNode().ToWorld(Center), Radius * std::max({scale.X, scale.Y, scale.Z}));
}

std::optional<float> CapsuleCollider::Entry(const Ray& ray) const
{
    const Vec3 scale = MyNode().WorldScale(), middle = MyNode().ToWorld(Center), up = MyNode().Up();
    const float radius = Radius * std::max(scale.X, scale.Z);
    const float toCap = std::max(Height * scale.Y / 2 - radius, 0.0f);    // from the middle to that of a cap
    const auto cap = [&](float side) { return EntryIntoSphere(ray, middle + up * std::copysign(toCap, side), radius); };

    // Through the endless cylinder first, seen along it.
    const NearRay near(ray, middle);
    const float climb = Dot(ray.Direction, up), height = Dot(near.From, up);
    const Vec3 across = ray.Direction - up * climb, from = near.From - up * height;
    const float a = across.LengthSquared(), b = Dot(across, from), c = from.LengthSquared() - radius * radius;
    constexpr float Parallel = 1e-8f;
    if (a < Parallel)
        return cap(-climb);
    const float root = b * b - a * c;
    if (root < 0)
        return {};
    const float entry = (-b - std::sqrt(root)) / a, at = height + entry * climb;
    return std::abs(at) > toCap ? cap(at) : NotBehind(near.Start + entry);
}

}
