/*
 * Checks how scenes are registered, loaded, unloaded and kept side by side. Loading runs a
 * registered builder first and wakes the components afterwards, while unloading takes effect at
 * the end of a frame. New nodes go into the active scene, and finding nodes looks across scenes
 * but passes over inactive and hidden ones.
 */
#include "Engine/Core/Scene.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

struct Spawn : Component {
    int Value = 0, SeenAtWake = 0;
    // Stays different from Value if it wakes too early: 0 before the value is set, or -1 if no
    // Spawn can be found yet.
    void Wake() override { SeenAtWake = FindAny<Spawn>() ? Value : -1; }
};

class SceneTest : public testing::Test {
    TestData::CleanWorld _clean;
};

}

TEST_F(SceneTest, APackagedSceneWakesAsAWhole)
{
    Scene::Register("village", [](Scene& scene) {
        // The value is set after Add, which works because nothing wakes until the builder has
        // returned.
        scene.AddRoot("First")->Add<Spawn>()->Value = 1;
        scene.AddRoot("Second")->AddChild("Inner")->Add<Spawn>()->Value = 2;
    });
    std::string events;
    const Base::Subscription loaded = Scene::Loaded.Subscribe([&](Ref<Scene> scene) { events += "+" + scene->Name; });
    const Base::Subscription unloading = Scene::Unloading.Subscribe([&](Ref<Scene> scene) { events += "-" + scene->Name; });

    EXPECT_TRUE(Scene::Exists("village"));
    EXPECT_THROW(Scene::Load("moon"), Base::MissingKey);
    const Ref<Scene> village = Scene::Load("village");
    const std::vector<Ref<Spawn>> spawns = FindAll<Spawn>();
    ASSERT_EQ(spawns.size(), 2u);
    EXPECT_EQ(spawns[0]->SeenAtWake, 1);
    EXPECT_EQ(spawns[1]->SeenAtWake, 2);

    village->Unload();
    EXPECT_TRUE(village);
    World::Frame(0.1f);
    EXPECT_FALSE(village || spawns[0] || spawns[1]);
    EXPECT_EQ(events, "+village-village");
}

TEST_F(SceneTest, AFailedLoadLeavesNothingBehind)
{
    Scene::Register("broken", [](Scene& scene) {
        // This root exists when the builder throws, so the load has to remove it together with the
        // scene.
        scene.AddRoot("Half");
        throw Base::DataFormatError("no terrain");
    });
    const size_t before = Scene::All().size();
    EXPECT_THROW(Scene::Load("broken"), Base::DataFormatError);
    EXPECT_EQ(Scene::All().size(), before);
    EXPECT_FALSE(FindNode("Half"));
}

TEST_F(SceneTest, ScenesStandBesideEachOther)
{
    const Ref<Scene> game = Scene::Active(), map = Scene::Create("map");
    const Ref<Node> root = Node::Create("Root");
    // From here Node::Create builds in the map, while Root stays in the scene that was active
    // before.
    Scene::SetActive(map);
    const Ref<Node> tree = Node::Create("Tree"), kept = tree->AddChild("Kept"), off = map->AddRoot("Off");
    off->SetActive(false);
    EXPECT_EQ(&root->Scene(), game.Get());
    EXPECT_EQ(&kept->Scene(), map.Get());
    EXPECT_EQ(FindNode("Tree"), tree);
    EXPECT_FALSE(FindNode("Off"));
    EXPECT_EQ(FindNode("Off", true), off);

    // Takes the child out of reach of the unloading, so that it outlives both its parent and its
    // scene.
    kept->SurviveSceneLoads();
    map->Unload();
    World::Frame(0.1f);
    EXPECT_FALSE(tree);
    EXPECT_EQ(FindNode("Kept"), kept);
    // The unloaded scene was the active one; the remaining scene takes over.
    EXPECT_EQ(Scene::Active(), game);
    kept->Hidden = true;
    EXPECT_FALSE(FindNode("Kept"));
}
