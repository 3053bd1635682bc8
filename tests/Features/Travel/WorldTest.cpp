/*
 * Runs scene planning, gates, path finding and the place lists on the sample client's data. The
 * fixture points the client at that folder, and ZelkAutoPath supplies scenes, links and maps from
 * it. Two tests go through the scenes, build a path finder from each map and its client gates, and
 * compare its ways with the gates in the server's catalogue. So they fail when client and server
 * disagree about where a gate is.
 */
#include "Base/Turkish.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/Travel/ZelkFindPath.h"
#include "Features/Travel/ZelkGates.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/GameDataRoot.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "Server/Core/Catalog.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::World;

namespace {

struct SampleWorld : testing::Test {
    // Root is static, so it must be set before the texts are loaded from it, and cleared at the
    // end; one test even points it to a folder that doesn't exist.
    SampleWorld()
    {
        Game::ZelkClientData::Root = TestData::SampleClient().string();
        Game::ZelkTexts::EnsureLoaded(Game::ZelkClientData::Root);
    }
    ~SampleWorld() override { Game::ZelkClientData::Root.clear(); }
};

TEST_F(SampleWorld, TheWayWithTheFewestScenesIsPlanned)
{
    std::string why;
    ZelkAutoPath::Data()->ClearMapCache();
    // A leg is from, to and the spot to walk to: 238, 58 is the middle of the 8 by 8 gate
    // rectangle at 234, 54 in scene 31.
    EXPECT_EQ(ZelkAutoPath::PlanScenes(31, 4, why), (std::vector<AutoPathLeg>{{31, 1, 238, 58}, {1, 4, 342, 50}}));
    EXPECT_EQ(ZelkAutoPath::Data()->CachedMapCount(), 0) << "whole maps stop the picture, and stay in memory";
    EXPECT_FALSE(ZelkAutoPath::PlanScenes(31, 99, why));
    EXPECT_EQ(why, "sahne 31 → 99 bağlantısı yok");
    Game::ZelkClientData::Root = "/none";
    // A plan within one scene is a present but empty list, even without data. No way at all is an
    // empty optional, with the reason in why.
    EXPECT_EQ(ZelkAutoPath::PlanScenes(5, 5, why), std::vector<AutoPathLeg>());
    EXPECT_FALSE(ZelkAutoPath::PlanScenes(31, 1, why));
}

TEST_F(SampleWorld, FromWhereOneArrivesEveryGateCanBeReachedButNoEdge)
{
    const Server::Catalog server(TestData::SampleClient());
    // Without scenes the loop below would pass without having checked anything.
    ASSERT_FALSE(ZelkAutoPath::Data()->Scenes().Scenes().empty());
    for (const auto& scene : ZelkAutoPath::Data()->Scenes().Scenes()) {
        SCOPED_TRACE(scene.Id);
        std::string why;
        const bool isArena = scene.Links.empty();    // the server takes players there and back
        EXPECT_TRUE(isArena || ZelkAutoPath::PlanScenes(31, int32_t(scene.Id), why)) << why;
        const auto map = ZelkAutoPath::Data()->GetSceneMap(scene.Id);
        const auto walkable = [&](int32_t x, int32_t z) { return map->IsCellWalkable(x, z, GameData::Maps::MoveMode::Walk); };
        Game::ZelkPathFinder paths(map->Width(), walkable);
        const ZelkGates::List gates = ZelkGates::ForScene(int32_t(scene.Id));
        EXPECT_EQ(gates.size(), scene.Links.size());
        std::vector<Game::ZelkPathFinder::Path> squares;
        for (const ZelkGate& gate : gates)
            squares.push_back(gate.JumpCorners());
        paths.SetGates(squares, int32_t(ZelkGate::BlockSize));
        for (const Server::Gate& arrival : server.Gates)
            for (const ZelkGate& gate : arrival.To.Scene == scene.Id ? gates : ZelkGates::List())
                EXPECT_TRUE(paths.Find({arrival.To.X, arrival.To.Z}, gate.Centre(), 250'000))
                    << gate.ToString() << " from " << int(arrival.From.Scene);
        // The lines ten cells in from the border must be blocked. At a width of 512 the far one is
        // 501, as far from 511 as 10 is from 0.
        for (int32_t along = 0; along < map->Width(); along++)
            ASSERT_FALSE(walkable(along, 10) || walkable(10, along) || walkable(along, map->Width() - 11)) << along;
    }
}

TEST_F(SampleWorld, NoWayPastAGateLeadsThroughIt)
{
    constexpr float apart = 3.7f, step = 0.1f;
    const Server::Catalog server(TestData::SampleClient());
    int32_t ways = 0;
    for (const auto& scene : ZelkAutoPath::Data()->Scenes().Scenes()) {
        const auto map = ZelkAutoPath::Data()->GetSceneMap(scene.Id);
        const auto walkable = [&](int32_t x, int32_t z) { return map->IsCellWalkable(x, z, GameData::Maps::MoveMode::Walk); };
        // Asks the server, not the client's list: what counts is where the server would catch a
        // player who only wants to walk past.
        const auto isGate = [&](Base::Vec2 at) { return server.GateAt(int32_t(scene.Id), at.X, at.Y) != nullptr; };
        Game::ZelkPathFinder paths(map->Width(), walkable);
        std::vector<Game::ZelkPathFinder::Path> gates;
        for (const ZelkGate& gate : ZelkGates::ForScene(int32_t(scene.Id)))
            gates.push_back(gate.JumpCorners());
        paths.SetGates(gates, int32_t(ZelkGate::BlockSize));

        for (const ZelkGate& gate : ZelkGates::ForScene(int32_t(scene.Id))) {
            std::vector<Base::Vec2> around;
            // Seven by seven spots, up to 11.1 from the centre. As 3.7 is no whole number of
            // cells, they fall on different parts of a cell.
            for (float x = -3; x <= 3; x++)
                for (float z = -3; z <= 3; z++)
                    if (const Base::Vec2 spot = gate.Centre() + Base::Vec2{x, z} * apart;
                        !isGate(spot) && walkable(int32_t(spot.X), int32_t(spot.Y)))
                        around.push_back(spot);
            for (const Base::Vec2 from : around)
                for (const Base::Vec2 to : around) {
                    Base::Vec2 here = from;
                    // Without a way the loop is skipped and here stays at from, so the pair isn't
                    // counted unless both ends are the same spot. A leg of length zero skips the
                    // inner loop, and with it the division by its length.
                    for (const Base::Vec2 next : paths.Find(from, to, 250'000).value_or(Game::ZelkPathFinder::Path())) {
                        const Base::Vec2 way = next - here;
                        for (float gone = 0; gone < way.Length(); gone += step)
                            ASSERT_FALSE(isGate(here + way * (gone / way.Length())))
                                << gate.ToString() << " from " << from.X << ", " << from.Y << " to " << to.X << ", " << to.Y;
                        here = next;
                    }
                    ways += here == to;
                }
        }
    }
    // Guards against a run in which hardly any way was found and so nothing was tested.
    EXPECT_GT(ways, 1000);
}

TEST_F(SampleWorld, APointBelongsToAGateOnlyOnItsBlocks)
{
    ZelkGates::List gates = ZelkGates::ForScene(31);
    EXPECT_EQ(gates.at(0).CheckRect, (Engine::Rect{234, 54, 8, 8}));
    EXPECT_EQ(ZelkGates::At(gates, 236, 59.9f), &gates[0]);
    // The rectangle covers 235.9, but the blocks decide. Four units make a block: 235.9 lies in
    // block 58, 236 in block 59. Once the gate is given block 58, 14, the two answers swap.
    EXPECT_EQ(ZelkGates::At(gates, 235.9f, 58), nullptr);
    gates[0].MultiBlocks = {{58, 14}};
    EXPECT_EQ(ZelkGates::At(gates, 236, 58), nullptr);
    EXPECT_EQ(ZelkGates::At(gates, 235.9f, 58), &gates[0]);

    EXPECT_TRUE(ZelkGates::ForScene(99).empty());
    EXPECT_EQ(ZelkGates::LastError, "Scene.idx'te sahne 99 yok");
}

TEST_F(SampleWorld, PlacesAreListedByKindAndScene)
{
    const auto monsters = ZelkFindPath::List(ZelkFindPath::Kind::Monster, 31, true);
    EXPECT_EQ(ZelkFindPath::MapText(monsters.at(0)).Shown(), "Lv  3 Bozkır Kurdu");
    EXPECT_EQ(ZelkFindPath::RadarText(monsters.at(0)).second.Shown(), "Sv. 3");
    const auto people = ZelkFindPath::List(ZelkFindPath::Kind::Npc, 1, true);
    // An empty or tiny list would count as sorted.
    ASSERT_GT(people.size(), 3u);
    EXPECT_TRUE(std::ranges::is_sorted(people, {}, [](const auto& row) { return row.Name().Shown(); }));
}

}
