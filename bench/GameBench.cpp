/*
 * Times the path finder against a plain A*, and whole frames of the game scene with a crowd or a
 * change of map. Both searches run over a Field, which is built from a constant seed and so gives
 * them the same walls and ways. The scene benchmarks go through Village, which loads the scene,
 * feeds the client with events instead of a connection and steps World::Frame until the map is
 * there. The world is global and Village resets it at both ends, so two of them must not live at
 * once.
 */
#include "Base/Clock.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/World.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkPathFinder.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkClassCatalog.h"

#include <benchmark/benchmark.h>

#include <queue>

using namespace Zelk;
using Engine::World;
using Game::ZelkPathFinder;

namespace {

/// A map of 800 by 800 cells with scattered walls, and ways across it.
struct Field {
    static constexpr int32_t Width = 800;

    std::vector<bool> Walls = std::vector<bool>(size_t(Width * Width));
    std::vector<std::pair<Base::Vec2, Base::Vec2>> Ways;
    // The constant seed makes the field the same in every run; another one, or another order of
    // rolls, changes what is measured.
    uint32_t Dice = 1;

    Field()
    {
        for (int wall = 0; wall < 4000; wall++) {
            // Walls are 5 to 29 cells long and may cross. The part of a wall that runs past the
            // far edge is cut off by the test in the loop.
            const int32_t x = Roll(), z = Roll(), length = 5 + Roll() % 25;
            const bool isAlongX = Roll() % 2;
            for (int32_t i = 0; i < length; i++)
                if (const int32_t wx = x + (isAlongX ? i : 0), wz = z + (isAlongX ? 0 : i); wx < Width && wz < Width)
                    Walls[size_t(wx + wz * Width)] = true;
        }
        // Pairs are rolled until 50 have both ends on free cells. Whether a way joins them isn't
        // tested. The added 0.5 puts the ends in the middle of their cells: cell 7 becomes 7.5,
        // which cellOf in PlainSearch cuts back to 7.
        while (Ways.size() < 50)
            if (const int32_t x = Roll(), z = Roll(), tx = Roll(), tz = Roll(); IsFree(x, z) && IsFree(tx, tz))
                Ways.push_back({{float(x) + 0.5f, float(z) + 0.5f}, {float(tx) + 0.5f, float(tz) + 0.5f}});
    }
    // The unsigned product wraps round by design. The shift drops the low bits, which repeat
    // soonest in such a generator, and leaves less than 2^24, so the cast can't turn negative.
    int32_t Roll() { return int32_t((Dice = Dice * 1664525 + 1013904223) >> 8) % Width; }
    bool IsFree(int32_t x, int32_t z) const
    {
        // The bounds come first, so Walls isn't indexed outside the map. Beyond the edge counts as
        // blocked, which lets PlainSearch ask for neighbours of border cells without a test of its
        // own.
        return x >= 0 && z >= 0 && x < Width && z < Width && !Walls[size_t(x + z * Width)];
    }
    ZelkPathFinder Finder() const
    {
        // The callback points to this field, so it may be called only while the field lives and
        // stays where it is.
        return ZelkPathFinder(Width, [this](int32_t x, int32_t z) { return IsFree(x, z); });
    }
};

void PathFinder(benchmark::State& state)
{
    const Field field;
    // Made once before the loop, so that its making isn't timed here; BindPaths measures that.
    ZelkPathFinder finder = field.Finder();
    for (auto _ : state)
        for (const auto& [from, to] : field.Ways)
            benchmark::DoNotOptimize(finder.Find(from, to, 250'000));
}
BENCHMARK(PathFinder)->Name("50 ways found across 800 x 800 cells with walls")->Unit(benchmark::kMillisecond);

/// What the path finder is measured against: A* as every book has it, without the straightening of the way.
void PlainSearch(benchmark::State& state)
{
    const Field field;
    struct Node {
        float Cost;
        int32_t Parent;
        bool Done;
    };
    // Kept outside the search, so that assign refills the same memory for the later ways instead
    // of allocating again.
    std::vector<Node> nodes;
    const auto find = [&](int32_t from, int32_t to) {
        using Entry = std::pair<float, int32_t>;
        // std::greater puts the entry with the lowest estimate on top; by default the queue would
        // give the highest.
        std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open;
        nodes.assign(field.Walls.size(), {1e30f, -1, false});
        nodes[size_t(from)].Cost = 0;
        open.push({0.0f, from});
        while (!open.empty()) {
            const int32_t cell = open.top().second, x = cell % Field::Width, z = cell / Field::Width;
            open.pop();
            if (cell == to)
                return cell;
            // The queue can't lower the cost of an entry, so a cell is pushed again when a cheaper
            // way to it turns up. The cheapest entry comes out first, and the later ones for that
            // cell end here.
            if (std::exchange(nodes[size_t(cell)].Done, true))
                continue;
            for (int32_t dz = -1; dz <= 1; dz++)
                for (int32_t dx = -1; dx <= 1; dx++) {
                    // A diagonal step needs both cells beside it free, so that no way cuts the
                    // corner of a wall. For a straight step the extra tests ask just for the
                    // current cell and the next one again.
                    if ((!dx && !dz) || !field.IsFree(x + dx, z + dz) || !field.IsFree(x + dx, z) || !field.IsFree(x, z + dz))
                        continue;
                    const int32_t next = x + dx + (z + dz) * Field::Width;
                    const float cost = nodes[size_t(cell)].Cost + (dx && dz ? 1.4142135f : 1);
                    if (cost >= nodes[size_t(next)].Cost)
                        continue;
                    nodes[size_t(next)] = {cost, cell, false};
                    // The estimate is the cost on an empty map: diagonal steps for the shorter
                    // distance, straight ones for the rest. For 5 by 3 cells it is 5 + 0.414 * 3 =
                    // 6.24, the same as 3 diagonals and 2 straight steps. Walls can only make the
                    // way longer, so apart from rounding it doesn't overestimate.
                    const int32_t ax = std::abs(x + dx - to % Field::Width), az = std::abs(z + dz - to / Field::Width);
                    open.push({cost + float(std::max(ax, az)) + 0.41421357f * float(std::min(ax, az)), next});
                }
        }
        return -1;
    };
    const auto cellOf = [](Base::Vec2 p) { return int32_t(p.X) + int32_t(p.Y) * Field::Width; };
    for (auto _ : state)
        for (const auto& [from, to] : field.Ways)
            benchmark::DoNotOptimize(find(cellOf(from), cellOf(to)));
}
BENCHMARK(PlainSearch)->Name("the same by a plain A*")->Unit(benchmark::kMillisecond);

void BindPaths(benchmark::State& state)
{
    const Field field;
    for (auto _ : state) {
        const auto finder = field.Finder();
        benchmark::DoNotOptimize(&finder);    // the whole doesn't fit into a register
    }
}
BENCHMARK(BindPaths)->Name("a path finder made for 800 x 800 cells")->Unit(benchmark::kMillisecond);

/// The game scene with a player in the village of the sample world, without a connection.
class Village {
public:
    Village()
    {
        // The client can be looked up only after its scene is loaded. The player is put in last,
        // when the frames have brought MapLoaded.
        World::Reset();
        Engine::PackagedScenes::Register();
        Engine::Scene::Load("Game");
        Client = Engine::FindAny<Game::ZelkGameClient>();
        Client->InjectNet(Net::PhaseEvent{Net::NetPhase::InWorld});
        Enter(31);
        while (!Client->MapLoaded)
            World::Frame(1 / 60.0f);
        Client->InjectNet(Net::SelfObjectEvent{.Crid = 1, .Init = Somebody(Middle)});
    }
    ~Village() { World::Reset(); }

    void Enter(uint32_t scene) const
    {
        Net::EnterRoomEvent room;
        room.Info.Scene = Protocol::Game::SceneId::Create(scene, 0);
        Client->InjectNet(room);
    }
    static std::shared_ptr<Net::SoldierInitData> Somebody(Base::Vec2 at)
    {
        auto init = std::make_shared<Net::SoldierInitData>();
        init->PlayerName = "Umay";
        // The destination is the position itself, so that the character has nowhere to walk at
        // first.
        init->PosX = init->DestX = at.X;
        init->PosZ = init->DestZ = at.Y;
        return init;
    }

    static constexpr Base::Vec2 Middle{236, 110};
    Engine::Ref<Game::ZelkGameClient> Client;
};

void MovingCrowd(benchmark::State& state)
{
    constexpr uint32_t crowd = 300, first = 100;
    constexpr int movesAFrame = 10;    // each is told of twice a second
    const Village village;
    if (const auto* look = Game::ZelkClassCatalog::Get(0)) {    // of Umay's class
        // The model is waited for here, so that its loading doesn't fall into the timed frames.
        look->LoadModel([](const auto&) {});
        while (!look->ModelReady())
            World::Frame(1 / 60.0f);
    }
    const auto placeOf = [](uint32_t who, int turn) {
        // Rows of 20 that step 3 to and fro with the turn: number 45 stands at (231, 116) on even
        // turns and at (231, 119) on odd ones.
        return Village::Middle + Base::Vec2{float(who % 20) - 10, float(who / 20) + 4 + float(turn % 2) * 3};
    };
    for (uint32_t who = 0; who < crowd; who++)
        village.Client->InjectNet(Net::PlayerObjectEvent{.Crid = first + who, .Init = village.Somebody(placeOf(who, 0))});
    uint32_t next = 0;
    int turn = 0;
    for (auto _ : state) {
        for (int i = 0; i < movesAFrame; i++, next = (next + 1) % crowd) {
            // A turn begins whenever the round comes back to the first character, every 30 frames.
            // The very first pass already makes it 1, so the first moves lead away from the
            // starting places.
            turn += next == 0;
            const Base::Vec2 from = village.Client->Others[first + next]->Pos2(), to = placeOf(next, turn);
            village.Client->InjectNet(
                Net::ObjMoveEvent{.Crid = first + next, .Move = {.PosX = from.X, .PosZ = from.Y, .DestX = to.X, .DestZ = to.Y}});
        }
        World::Frame(1 / 60.0f);
    }
}
BENCHMARK(MovingCrowd)->Name("a frame with 300 moving characters")->Unit(benchmark::kMicrosecond);

void EnterMap(benchmark::State& state)
{
    const Village village;
    double longest = 0;
    uint32_t scene = 31;
    for (auto _ : state) {
        // Switches between 31 and 1, so that each pass enters a map other than the current one.
        village.Enter(scene = 32 - scene);
        do {
            // MapLoaded was true when the last wait ended, so a frame runs before the flag is read
            // again.
            const Base::Clock::Stopwatch watch;
            World::Frame(1 / 60.0f);
            longest = std::max(longest, watch.Elapsed() * 1000);
        } while (!village.Client->MapLoaded);
    }
    state.counters["longest frame, ms"] = longest;
}
BENCHMARK(EnterMap)->Name("another map entered, at most 50 ms in a frame")->Unit(benchmark::kMillisecond);

}
