#pragma once

#include "Engine/Core/Math.h"

#include <string>
#include <vector>

namespace Figures {

using Zelk::Engine::Color;
using Zelk::Engine::Matrix;
using Zelk::Engine::Quat;
using Zelk::Engine::Vec2;
using Zelk::Engine::Vec3;

/// A joint. At rest none is turned: only places differ.
struct Bone {
    std::string Name;
    int Parent = -1;
    Vec3 At;    // at rest, in the figure's space: x to its right, y up, z forward
};

struct Skeleton {
    std::vector<Bone> Bones;    // parents first

    int Add(std::string name, int parent, const Vec3& at);
    int Find(std::string_view name) const;    // throws MissingKey
    Vec3 Offset(int bone) const;              // from its parent
};

/// The bones of people, in the order in which PersonSkeleton makes them.
enum PersonBone {
    Bip,
    Pelvis,
    Spine,
    Chest,
    Neck,
    Head,
    LeftClavicle,
    LeftUpperarm,
    LeftForearm,
    LeftHand,
    RightClavicle,
    RightUpperarm,
    RightForearm,
    RightHand,
    LeftThigh,
    LeftCalf,
    LeftFoot,
    LeftToe,
    RightThigh,
    RightCalf,
    RightFoot,
    RightToe,
    RightWeapon,
    LeftWeapon,
    LeftSleeve,
    RightSleeve,
    HairRoot,
    HairEnd,
    Sash,
    Skirt,    // and five more: from the front's right half clockwise, as seen from above
    PersonBones = Skirt + 6
};

constexpr int SkirtBones = 6;
Vec3 WaistAt(float skirtBone);    // where skirts hang, between their bones too

/// How a person is built, in metres.
struct Build {
    bool Woman = false;
    float Size = 1;             // of everything, in the end
    float Shoulder = 0.172f;    // from the middle
    float Hip = 0.092f;
    float Head = 1.28f;    // larger than life
    float Bulk = 1;        // of limbs and belly
    float Hem = 0.45f;     // height of the lower edge of what it wears

    static constexpr float ArmAngle = 40;    // from the body at rest, degrees
    static constexpr float Upperarm = 0.265f, Forearm = 0.235f;
};

Skeleton PersonSkeleton(const Build& build);

}
