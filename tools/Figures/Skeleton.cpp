/*
 * Keeps a rest pose as a flat list of joints and builds the one that people share. PersonSkeleton
 * adds joint after joint, parents first, and the numbers Add hands back have to match the values
 * of PersonBone. Places are held in the figure's own space; Offset turns one into the step from
 * its parent.
 */
#include "Skeleton.h"

#include "Base/Errors.h"

#include <algorithm>

namespace Figures {

int Skeleton::Add(std::string name, int parent, const Vec3& at)
{
    // The new bone is put together before the list grows, so `at` may refer to a place inside this
    // same list, as it does for the sleeves.
    Bones.push_back({std::move(name), parent, at});
    return int(Bones.size()) - 1;
}

int Skeleton::Find(std::string_view name) const
{
    const auto bone = std::find_if(Bones.begin(), Bones.end(), [&](const Bone& each) { return each.Name == name; });
    if (bone == Bones.end())
        throw Zelk::Base::MissingKey("no bone " + std::string(name));
    return int(bone - Bones.begin());
}

Vec3 Skeleton::Offset(int bone) const
{
    const Bone& one = Bones[size_t(bone)];
    return one.Parent < 0 ? one.At : one.At - Bones[size_t(one.Parent)].At;
}

Vec3 WaistAt(float skirtBone)
{
    // The half step puts a bone in the middle of its sixth: bone 0 stands at 30 degrees, at x
    // 0.069 and z 0.095 once the circle is widened sideways.
    const Vec3 out = Quat::Euler(0, 360 * (skirtBone + 0.5f) / SkirtBones, 0) * Vec3{0, 0, 0.11f};
    return {out.X * 1.25f, 0.98f, out.Z};
}

Skeleton PersonSkeleton(const Build& build)
{
    // A joint added in between shifts the numbers of those after it, so PersonBone must change
    // along with it. Of `build` only Shoulder and Hip are read here; Size is left to others.
    Skeleton s;
    const Vec3 hips{0, 0.93f, 0};
    s.Add("Bip01", -1, hips);
    s.Add("Bip01 Pelvis", Bip, hips);
    s.Add("Bip01 Spine", Pelvis, {0, 1.03f, 0});
    s.Add("Bip01 Spine1", Spine, {0, 1.17f, 0});
    s.Add("Bip01 Neck", Chest, {0, 1.39f, -0.01f});
    s.Add("Bip01 Head", Neck, {0, 1.46f, 0});
    const Vec3 arm = Quat::Euler(0, 0, Build::ArmAngle) * Vec3{0, -1, 0};
    for (const float side : {-1.0f, 1.0f}) {
        const std::string name = side < 0 ? "Bip01 L " : "Bip01 R ";
        const auto at = [&](const Vec3& right) { return Vec3{right.X * side, right.Y, right.Z}; };
        // Worked out for the right arm and mirrored by `at`. With the usual shoulder the wrist
        // comes to about x 0.49, y 0.96.
        const Vec3 shoulder{build.Shoulder, 1.345f, -0.005f}, elbow = shoulder + arm * Build::Upperarm,
                                                              wrist = elbow + arm * Build::Forearm;
        const int clavicle = s.Add(name + "Clavicle", Chest, at({0.03f, 1.35f, 0}));
        s.Add(name + "Upperarm", clavicle, at(shoulder));
        s.Add(name + "Forearm", clavicle + 1, at(elbow));
        s.Add(name + "Hand", clavicle + 2, at(wrist));
    }
    for (const float side : {-1.0f, 1.0f}) {
        const std::string name = side < 0 ? "Bip01 L " : "Bip01 R ";
        const int thigh = s.Add(name + "Thigh", Pelvis, {build.Hip * side, 0.89f, 0});
        s.Add(name + "Calf", thigh, {build.Hip * side, 0.49f, 0.012f});
        s.Add(name + "Foot", thigh + 1, {build.Hip * side, 0.09f, -0.02f});
        s.Add(name + "Toe0", thigh + 2, {build.Hip * side, 0.02f, 0.1f});
    }
    const auto hand = [&](int bone) {
        return s.Bones[size_t(bone)].At + Vec3{arm.X * (bone == LeftHand ? -1 : 1), arm.Y, arm.Z} * 0.075f;
    };
    s.Add("Weapon00", RightHand, hand(RightHand));
    s.Add("Weapon01", LeftHand, hand(LeftHand));
    // Sleeves start at the wrist but hang on the forearm, so a turning hand doesn't take them
    // along.
    s.Add("Bip01 L Sleeve", LeftForearm, s.Bones[LeftHand].At);
    s.Add("Bip01 R Sleeve", RightForearm, s.Bones[RightHand].At);
    s.Add("Bip01 Hair", Head, {0, 1.66f, -0.14f});
    s.Add("Bip01 Hair1", HairRoot, {0, 1.44f, -0.17f});
    s.Add("Bip01 Sash", Pelvis, {0.05f, 1.0f, 0.12f});
    for (int i = 0; i < SkirtBones; i++)
        s.Add("Bip01 Skirt" + std::to_string(i), Pelvis, WaistAt(float(i)));
    return s;
}

}
