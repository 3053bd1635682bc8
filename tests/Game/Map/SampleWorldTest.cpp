/*
 * Loads packaged map scenes, makes each the active one and asks its objects questions with known
 * answers. Two maps are held against the client's own map files: height and walking point by
 * point, then the placed objects one by one. Eleven maps are searched for what play depends on,
 * from a walkable spawn to bridges one cannot fall off. Each round starts with a new CleanWorld,
 * and the scene has to be active before FindAny and FindAll, which are given no scene.
 */
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Scene.h"
#include "Engine/Render/MeshRenderer.h"
#include "Engine/Terrain/Terrain.h"
#include "Game/Map/ZelkCameraBoxes.h"
#include "Game/Map/ZelkMapInfo.h"
#include "Game/Map/ZelkMapObject.h"
#include "Game/Map/ZelkWalkGrid.h"
#include "Game/Map/ZelkWalkSurface.h"
#include "GameData/Maps/GameMap.h"
#include "TestData/CleanWorld.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

/// The map scenes are made from the client's maps: what one sees is where one walks.
TEST(SampleWorld, MapScenesAgreeWithTheMaps)
{
    for (const char* name : {"Pinarbasi", "Dinginova"}) {
        const TestData::CleanWorld world;
        PackagedScenes::Register();
        Scene::SetActive(Scene::Load(name));
        const auto map = GameData::Maps::GameMap::Load(TestData::SampleClient() / "map" / (std::string(name) + ".map"));
        const Ref<Terrain> terrain = FindAny<Terrain>();
        const Ref<Map::ZelkWalkGrid> grid = FindAny<Map::ZelkWalkGrid>();
        const Ref<Map::ZelkMapInfo> info = FindAny<Map::ZelkMapInfo>();
        ASSERT_TRUE(terrain && grid && info) << name;
        EXPECT_EQ(info->width, map.Width());
        EXPECT_TRUE(grid->IsWalkable(info->spawn)) << name;
        // Steps of 17 keep the fractions at 0.3 and 0.7, so samples fall inside cells and not on
        // their borders. The unequal offsets let swapped axes show up.
        for (float z = 1.3f; z < float(map.Width()); z += 17)
            for (float x = 0.7f; x < float(map.Width()); x += 17) {
                EXPECT_NEAR(terrain->SampleHeight({x, 0, z}), map.GetHeight(x, z), 0.002f) << name << " " << x << ", " << z;
                EXPECT_EQ(grid->IsWalkable({x, 0, z}), map.IsWalkable(x, z, GameData::Maps::MoveMode::Walk)) << x << ", " << z;
            }

        const auto things = FindAll<Map::ZelkMapObject>();
        EXPECT_GT(things.size(), 100u);
        for (const Ref<Map::ZelkMapObject>& thing : things) {
            // An object with a negative index has no unit to compare with; cast to size_t the
            // index would become a huge number.
            if (thing->index < 0)
                continue;
            const auto& unit = map.Units().at(size_t(thing->index));
            EXPECT_EQ(thing->crid, unit.Crid);
            // M41 is the X of the root matrix's translation, so the index must lead to the unit in
            // the same place, not just to one with the same crid.
            EXPECT_NEAR(thing->MyNode().WorldPosition().X, unit.Root.M41, 0.01f);
        }
    }
}

/// What the game looks for in every map, whatever it shows.
TEST(SampleWorld, MapScenesHaveWhatTheGameLooksFor)
{
    for (const char* name :
         {"Pinarbasi", "Dinginova", "01_ZhuCheng_003", "04_BaiLuPingYuan", "28_LianHuaChi", "30_huludao_001", "38_CuiZhuLin_001",
          "68_TaoYuanCun_002", "79_JianShan_001", "80_QingYuYuan_001", "SikkeciMagarasi"}) {
        const TestData::CleanWorld world;
        PackagedScenes::Register();
        const Ref<Scene> scene = Scene::Load(name);
        Scene::SetActive(scene);
        const Ref<Node> spawn = FindNode("Spawn01");
        ASSERT_TRUE(spawn) << name;
        EXPECT_TRUE(FindAny<Map::ZelkWalkGrid>()->IsWalkable(spawn->WorldPosition())) << name;

        const auto boxes = Game::ZelkCameraBoxes::Load(name);
        ASSERT_TRUE(boxes) << name;
        int water = 0, lanterns = 0, trees = 0;
        for (const Ref<MeshRenderer>& thing : FindAll<MeshRenderer>()) {
            ASSERT_TRUE(thing->Mesh() && thing->Material()) << name << " " << thing->MyNode().Name;
            // The model is the name up to the first underscore: Han_12 gives Han. Without one,
            // find returns npos and substr keeps the whole name.
            const std::string model = thing->MyNode().Name.substr(0, thing->MyNode().Name.find('_'));
            if (std::ranges::count(std::array{"Ev1", "Ev2", "Dukkan", "Han", "Pagoda", "Cardak", "Harabe"}, model))
                EXPECT_FALSE(FindAny<Map::ZelkWalkGrid>()->IsWalkable(thing->MyNode().WorldPosition()))
                    << name << " " << thing->MyNode().Name << ": one walks through its walls";
            water += thing->MyNode().Name.starts_with("Su_") && thing->Mesh()->Data().Submeshes[0].Indices.size() % 6 == 0;
        }
        for (const Ref<Map::ZelkMapObject>& thing : FindAll<Map::ZelkMapObject>()) {
            lanterns += thing->model.starts_with("Deng");
            trees += thing->kind == Map::ZelkMapObjectKind::Tree;
            if (thing->model.starts_with("Kiraz")) {
                std::set<int32_t> seenThrough;
                // The ray starts 4 to the side and 1 up and runs 10 along X, so it passes over the
                // tree's own position after 4.
                boxes->AlphaObjects(thing->MyNode().WorldPosition() + Vec3{-4, 1, 0}, {1, 0, 0}, 10, seenThrough);
                EXPECT_TRUE(seenThrough.contains(thing->index)) << name << ": it hides the player";
            }
            if (thing->model == "Han") {    // along a wall, below the eaves
                const Vec3 beside = thing->MyNode().ToWorld({3.3f, 1.3f, 3.4f});
                // Both points are given in the building's own space, so the ray turns with it.
                // Either answer will do below: the building is listed as seen through, or
                // something is hit in front.
                const Vec3 toEye = (thing->MyNode().ToWorld({3.3f, 2.3f, 1.9f}) - beside).Normalized();
                std::set<int32_t> seenThrough;
                boxes->AlphaObjects(beside, toEye, 20, seenThrough);
                EXPECT_TRUE(seenThrough.contains(thing->index) || boxes->FrontHit(beside, toEye, 20) > 0)
                    << name << ": it hides the player";
            }
        }
        EXPECT_TRUE(water > 0 && lanterns > 0 && trees > 0) << name << ": " << water << " " << lanterns << " " << trees;

        const TerrainData& ground = *FindAny<Terrain>()->Data();
        EXPECT_EQ(ground.Layers().size(), TerrainData::MostLayers) << name;
        if (const auto decks = Game::ZelkWalkSurface::Load(name)) {
            // The height one stands at is the higher of land and deck; where there is no deck,
            // value_or makes both sides of max the land.
            const auto height = [&](const Vec3& at) {
                const float land = FindAny<Terrain>()->SampleHeight(at);
                return std::max(land, decks->TryHeight(at.X, at.Z).value_or(land));
            };
            // Looks from the middle of each deck cell one cell to four sides. With the deck at 5
            // and land at 2 beside it, the difference of 3 is over 0.6, so that neighbour has to
            // be closed in the walk grid.
            for (const auto& cell : decks->Cells())
                for (const Vec3& side : {Vec3{1, 0, 0}, {-1, 0, 0}, {0, 0, 1}, {0, 0, -1}})
                    if (const Vec3 at{cell.X + 0.5f, 0, cell.Z + 0.5f}; FindAny<Map::ZelkWalkGrid>()->IsWalkable(at + side))
                        EXPECT_NEAR(height(at + side), height(at), 0.6f) << name << ": nobody steps over a bridge's rails";
        }
        for (const char* parent : {"Buildings", "Water", "Effects", "AmbientNPC"})
            EXPECT_TRUE(FindNode(parent)) << name << " " << parent;
    }
}
