/*
 * Builds a jointed doll from a table of limbs and photographs it from three sides against a clear
 * background. Doll turns each table row into a bone node, a bind pose and a capsule bound to that
 * bone, all sharing one index, and merges the capsules into a single skinned mesh. Build lights
 * the doll, renders it by hand through three disabled cameras, and shows the pictures after a
 * checked pattern.
 */
#include "Gallery/Page.h"
#include "Gallery/Stage.h"

#include "Engine/Core/Scene.h"
#include "Engine/Render/Environment.h"
#include "Engine/Render/Light.h"
#include "Engine/Render/SkinnedMeshRenderer.h"

using namespace Zelk::Engine;

namespace {

// Joint and End are given in the doll's space, not relative to the parent. Parent is an index into
// Limbs, or -1 for the one hanging on the root.
struct Limb {
    const char* Name;
    int Parent;
    Vec3 Joint, End;    // standing, arms down
    float Thickness;
    Color Color;
    Vec3 Turn;    // the pose
};

// These stand before Limbs because the table copies them, and constants of one file are
// initialised in the order they are written.
const Color Skin = Color::Of(232, 184, 150), Cloth = Color::Of(164, 48, 44), Leather = Color::Of(104, 72, 48),
            Hair = Color::Of(62, 40, 30);
// A parent has to come before its children, since Doll looks it up among the bones made so far.
// Moving a row shifts the Parent numbers of the rows that refer to it or to later ones.
const Limb Limbs[] = {
    {"Hips", -1, {0, 0.98f, 0}, {0, 1.04f, 0}, 0.36f, Leather, {}},
    {"Chest", 0, {0, 1.16f, 0}, {0, 1.42f, 0}, 0.4f, Cloth, {4, -10, 0}},
    {"Neck", 1, {0, 1.5f, 0}, {0, 1.62f, 0}, 0.12f, Skin, {}},
    {"Head", 2, {0, 1.74f, 0.01f}, {0, 1.8f, 0.01f}, 0.25f, Skin, {-4, 16, 6}},
    {"Hair", 3, {0, 1.83f, -0.03f}, {0, 1.85f, -0.04f}, 0.27f, Hair, {}},
    {"RightArm", 1, {0.24f, 1.46f, 0}, {0.3f, 1.2f, 0}, 0.13f, Cloth, {0, 0, 128}},
    {"RightHand", 5, {0.31f, 1.16f, 0}, {0.33f, 0.9f, 0}, 0.1f, Skin, {0, 0, 34}},
    {"LeftArm", 1, {-0.24f, 1.46f, 0}, {-0.3f, 1.2f, 0}, 0.13f, Cloth, {0, 0, -26}},
    {"LeftHand", 7, {-0.31f, 1.16f, 0}, {-0.33f, 0.9f, 0}, 0.1f, Skin, {-70, 0, 0}},
    {"RightThigh", 0, {0.11f, 0.9f, 0}, {0.12f, 0.56f, 0}, 0.19f, Leather, {-20, 0, 4}},
    {"RightShin", 9, {0.12f, 0.52f, 0}, {0.12f, 0.14f, 0}, 0.14f, Leather, {22, 0, 0}},
    {"RightFoot", 10, {0.12f, 0.06f, 0.02f}, {0.12f, 0.05f, 0.12f}, 0.11f, Hair, {}},
    {"LeftThigh", 0, {-0.11f, 0.9f, 0}, {-0.12f, 0.56f, 0}, 0.19f, Leather, {14, 0, -3}},
    {"LeftShin", 12, {-0.12f, 0.52f, 0}, {-0.12f, 0.14f, 0}, 0.14f, Leather, {10, 0, 0}},
    {"LeftFoot", 13, {-0.12f, 0.06f, 0.02f}, {-0.12f, 0.05f, 0.12f}, 0.11f, Hair, {-14, 0, 0}},
};

/// A jointed doll: one skinned mesh, a capsule a bone.
Ref<SkinnedMeshRenderer> Doll()
{
    const Ref<Node> root = Node::Create("Doll");
    const auto renderer = root->Add<SkinnedMeshRenderer>();
    MeshData data;
    std::vector<Ref<Node>> bones;
    for (const Limb& limb : Limbs) {
        // Taken before the node is added, so it equals the index the bone is about to get.
        const auto bone = uint16_t(bones.size());
        const Vec3 way = limb.End - limb.Joint, parentJoint = limb.Parent < 0 ? Vec3() : Limbs[limb.Parent].Joint;
        const Ref<Node> node = Node::Create(limb.Name, limb.Parent < 0 ? root : bones[size_t(limb.Parent)]);
        // Nodes sit relative to their parent, so the parent's joint is taken off: Head at 1.74
        // under Neck at 1.5 is placed 0.24 up and 0.01 forward.
        node->SetPosition(limb.Joint - parentJoint);
        node->SetRotation(Quat::Euler(limb.Turn));
        bones.push_back(node);
        // The bind pose holds the joint's place without Turn. The mesh is modelled standing with
        // arms down, and the node's rotation then bends it into the pose.
        data.BindPoses.push_back(Matrix::Of(limb.Joint, {}, {1, 1, 1}).Inverse());

        // A copy, so colours and weights are not written into the shared capsule mesh.
        MeshData capsule = Mesh::Capsule()->Data();
        capsule.Colors.assign(capsule.Vertices.size(), limb.Color);
        // Every vertex follows its one bone at full weight, so limbs stay rigid and joints do not
        // blend.
        capsule.Weights.assign(capsule.Vertices.size(), {{bone, 0, 0, 0}, {1, 0, 0, 0}});
        // Look points Z along the limb; the quarter turn about X first brings the capsule's long Y
        // axis onto Z.
        const Quat turn = Quat::Look(way) * Quat::Euler(90, 0, 0);
        // The capsule is centred halfway between Joint and End. Halving the height fits a capsule
        // two units tall, which then reaches half a thickness past both ends: for Hips (0.06 +
        // 0.36) / 2 = 0.21, a height of 0.42.
        data.Append(capsule, Matrix::Of(limb.Joint + way * 0.5f, turn,
                                        {limb.Thickness, (way.Length() + limb.Thickness) / 2, limb.Thickness}));
    }
    renderer->SetBones(std::move(bones));
    renderer->SetMesh(std::make_shared<Mesh>(std::move(data), "Doll"));
    renderer->SetMaterial(Gallery::Stuff({}, 0.25f));
    return renderer;
}

/// A figure alone on transparency, as portraits show it, over a pattern that would tell dark or missing edges.
void Build()
{
    const auto doll = Doll();
    doll->MyNode().SetRotation(Quat::Euler(0, 180, 0));    // towards the first camera
    const auto sun = Node::Create("Sun")->Add<Light>();
    sun->MyNode().SetRotation(Quat::Euler(35, 28, 0));
    sun->Color = {1, 0.97f, 0.92f, 1};
    sun->Intensity = 1.2f;
    Environment::Active().AmbientMode = Environment::Ambient::Flat;
    Environment::Active().AmbientSky = {0.45f, 0.43f, 0.42f, 1};

    std::vector<std::shared_ptr<Texture>> pictures;
    for (const float turn : {0.0f, 70.0f, -35.0f}) {
        const auto camera = Node::Create("Camera")->AddDisabled<Camera>();
        camera->ClearMode = Camera::Clear::Color;
        camera->FieldOfView = 30;
        // The same rotation places and aims the camera, so it circles the point 1.05 up at a
        // distance of 4.3 and keeps facing it for each turn.
        const Quat around = Quat::Euler(4, turn, 0);
        camera->MyNode().SetPosition(Vec3{0, 1.05f, 0} + around * Vec3{0, 0, -4.3f});
        camera->MyNode().SetRotation(around);
        camera->Target = std::make_shared<RenderTexture>(312, 528, 24, 4);
        camera->Render();
        pictures.push_back(camera->Target);
    }

    Picture pattern(16, 16);
    // Neighbouring pixels alternate between two light colours, and point filtering keeps their
    // edges hard when the pattern is enlarged.
    for (int y = 0; y < 16; y++)
        for (int x = 0; x < 16; x++)
            pattern.At(x, y) = (x + y) % 2 ? Pixel{236, 232, 222, 255} : Pixel{206, 214, 220, 255};
    const auto back = std::make_shared<Texture>(pattern);
    back->Filter = Filter::Point;
    Gallery::Show({back}, 1);
    Gallery::Show(pictures, 3);
}

const Gallery::Page page("figure", &Build);

}
