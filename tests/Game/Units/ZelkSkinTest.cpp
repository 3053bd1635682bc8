/*
 * Checks two repairs of loaded models: ZelkSkinRoot empties material slots that have no real
 * material and moves a skinned mesh's root bone away from mirrored nodes, and ZelkSkinBounds
 * replaces bounds computed anew by fixed, larger ones. The tests build tiny models by hand, apply
 * the repair and look at the renderers, often a second time to show that repeating it changes
 * nothing.
 */
#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Render/SkinnedMeshRenderer.h"
#include "Game/Units/ZelkSkinBounds.h"
#include "Game/Units/ZelkSkinRoot.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;

namespace {

std::shared_ptr<Material> Named(const char* name)
{
    const auto material = std::make_shared<Material>(Shader::Find("ZELK/Model"));
    material->Name = name;
    return material;
}

TEST(ZelkSkinRoot, PartsWithoutAMaterialAreNotSeen)
{
    const TestData::CleanWorld world;
    // The name is what marks a missing material: it ends in _-1, also when an instance suffix has
    // been added.
    const auto skin = Named("skin"), none = Named("x_-1"), copied = Named("x_-1 (Instance)");
    const Ref<Node> model = Node::Create("Model");
    const auto some = MeshRenderer::Create("Some", Mesh::Cube(), nullptr, model),
               all = MeshRenderer::Create("All", Mesh::Cube(), nullptr, model);
    some->SetMaterials({skin, copied});
    all->SetMaterials({none, none, copied});
    const int32_t before = ZelkSkinRoot::NoMaterialHidden;
    // The result counts moved root bones, so it is 0 although materials were changed.
    EXPECT_EQ(ZelkSkinRoot::FixAll(model), 0);
    // The marked slot becomes null but stays in place, so the others keep their index; a renderer
    // is disabled when no material is left.
    EXPECT_EQ(some->Materials(), (std::vector{skin, std::shared_ptr<Material>()}));
    EXPECT_TRUE(some->Enabled());
    EXPECT_FALSE(all->Enabled());
    // Counted once for each renderer touched, not for each slot: there were four slots in two
    // renderers.
    EXPECT_EQ(ZelkSkinRoot::NoMaterialHidden, before + 2);
    EXPECT_FALSE(ZelkSkinRoot::HideNoMaterial(all));
}

TEST(ZelkSkinRoot, MeshesLeaveMirroredBones)
{
    const TestData::CleanWorld world;
    const Ref<Node> model = Node::Create("Model"), good = model->AddChild("Bip01"), mirrored = good->AddChild("Hand"),
                    finger = mirrored->AddChild("Finger");
    mirrored->SetScale({-1, 1, 1});
    const auto skinned = model->AddChild("Body")->Add<SkinnedMeshRenderer>();
    EXPECT_FALSE(ZelkSkinRoot::Fix(skinned, model));
    // Finger is not mirrored itself but inherits it from Hand, so the search has to climb past
    // both to Bip01.
    skinned->RootBone = finger;
    EXPECT_TRUE(ZelkSkinRoot::Fix(skinned, model));
    EXPECT_EQ(skinned->RootBone, good);
    EXPECT_FALSE(ZelkSkinRoot::Fix(skinned, model));

    const Ref<Node> alone = Node::Create("Alone");
    alone->SetScale({1, -1, 1});
    skinned->RootBone = alone;
    // The model given is itself mirrored and there is nothing above it, so the bone stays. With a
    // sound model given, that model becomes the root.
    EXPECT_FALSE(ZelkSkinRoot::Fix(skinned, alone));
    EXPECT_TRUE(ZelkSkinRoot::Fix(skinned, model));
    EXPECT_EQ(skinned->RootBone, model);
}

TEST(ZelkSkinBounds, FreezesGenerousBoundsAfterThreeFrames)
{
    const TestData::CleanWorld world;
    const Ref<Node> model = Node::Create("Model");
    // The model stands away from the origin to show that the bounds are local.
    model->SetPosition({5, 0, 0});
    const auto skinned = model->AddChild("Body")->Add<SkinnedMeshRenderer>();
    skinned->SetMesh(Mesh::Cube()->Copy());
    skinned->SetLocalBounds({{0, 0, 0}, {0.25f, 0.5f, 0.25f}});
    skinned->UpdateOffScreen = true;
    ZelkSkinBounds::Attach(model);
    // Attaching twice must not enlarge the bounds twice.
    ZelkSkinBounds::Attach(model);
    Engine::World::Frame(0.1f);
    Engine::World::Frame(0.1f);
    EXPECT_TRUE(skinned->UpdateOffScreen);
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(skinned->UpdateOffScreen);
    // Two is added to each extent: 0.25 becomes 2.25 and 0.5 becomes 2.5. Its work done, the
    // component removes itself.
    EXPECT_EQ(skinned->LocalBounds().Extents, (Vec3{2.25f, 2.5f, 2.25f}));
    EXPECT_FALSE(model->Find<ZelkSkinBounds>());
}

TEST(ZelkSkinBounds, CanBeSwitchedOff)
{
    EXPECT_EQ(ZelkSkinBounds::CrowdCulling(), Animator::Cull::Transforms);
    for (const char* argument : {"-batch", "-zelkSkinBoundsOff"}) {
        // The arguments hold for the whole process, so they are emptied again at the end.
        Application::SetArguments({argument});
        EXPECT_EQ(ZelkSkinBounds::CrowdCulling(), Animator::Cull::Nothing) << argument;
    }
    Application::SetArguments({});
}

}
