/*
 * Walks the player onto the nearest bridge cell and the nearest stair cell, and checks that he
 * ends at the height of the structure and rises without jumps. Cells are chosen by geometry:
 * Nearest goes through the walk surface and asks IsBridge or IsStair, which compare its heights
 * with the terrain. A monster is then spawned where the player stands, and CheckOthers applies the
 * same height rule to all units on raised cells. Steps first makes sure that the surface and the
 * walk grid exist, as the helpers use them untested.
 */
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkWalkSurface.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Scenario.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkWalkSurface;

/// Whoever is on a bridge or on stairs stands on them, and not in the ground below.
class ZelkBridgeTest final : public Scenario {
    using Cell = ZelkWalkSurface::Cell;

    Routine Steps() override;
    Routine WalkOnto(std::string kind, std::optional<Cell> cell);
    void CheckOthers();

    std::optional<Cell> Nearest(const std::function<bool(const Cell&)>& test) const;    // that can be walked on
    // How far the structure lies above the terrain: a surface at 7.5 over ground at 5 gives 2.5.
    float Raise(Vec2 at) const { return Surface().TryHeight(at.X, at.Y).value_or(0) - client->TerrainHeightAt(at.X, at.Y); }
    bool IsBridge(const Cell& cell) const;
    bool IsStair(const Cell& cell) const;
    const ZelkWalkSurface& Surface() const { return *client->WalkSurface; }
};

namespace {

constexpr float Exact = 0.2f;     // metres
constexpr float Raised = 0.3f;    // above the ground

const Scenario::Entry<ZelkBridgeTest> entry({.Switch = "-zelkBridgeTest",
                                             .Tag = "[ZELK-KOPRU]",
                                             .Report = "kopru.txt",
                                             .Form = ReportForm::Lines,
                                             .Files = "p30_kopru_"});

Scenario::Vec2 Middle(const ZelkWalkSurface::Cell& cell) { return {cell.X + 0.5f, cell.Z + 0.5f}; }
// The larger height difference along the two diagonals. A ramp with 2 on one side and 2.5 on the
// other gives 0.5 whichever way it faces, and a level cell gives 0.
float Tilt(const ZelkWalkSurface::Cell& cell) { return std::max(std::abs(cell.H00 - cell.H11), std::abs(cell.H10 - cell.H01)); }

}

Routine ZelkBridgeTest::Steps()
{
    constexpr int32_t village = 31;
    co_await Goto(IntArg("-zelkSahne", village));
    if (!client->WalkSurface || !client->Walk)
        co_return Skip("köprü testi", Format("sahne {0} yapı yüzeyi {1}, yürüme ızgarası {2}", client->MapName,
                                             client->WalkSurface != nullptr, client->Walk != nullptr));
    Step(Format("köprü testi: {0} {1} yapı hücresi", client->MapName, Surface().Count()));
    co_await WalkOnto("kopru", Nearest([this](const Cell& cell) { return IsBridge(cell); }));
    co_await WalkOnto("merdiven", Nearest([this](const Cell& cell) { return IsStair(cell); }));
    // Counted before the command, so that the wait can tell the new monster by the larger number.
    // It appears at the place the last walk reached.
    const size_t before = Monsters().size();
    Chat(Format(".mob wolf 1 0 {0:0.0} {1:0.0}", Here().X, Here().Y));
    co_await WaitFor([&] { return Monsters().size() > before; }, 10, "yapının üstünde bir canavar");
    CheckOthers();
    co_await LeaveToMenu();
}

std::optional<ZelkWalkSurface::Cell> ZelkBridgeTest::Nearest(const std::function<bool(const Cell&)>& test) const
{
    constexpr float farthest = 140;
    std::optional<Cell> best;
    float nearest = farthest;
    for (const Cell& cell : Surface().Cells()) {
        const Vec2 at = Middle(cell);
        const float distance = (at - Here()).Length();
        // The distance limit shrinks with each hit, so the test, which may look up several
        // heights, runs only for walkable cells nearer than the best so far.
        if (cell.WalkTag && distance < nearest && client->IsWalkable(at.X, at.Y) && test(cell))
            nearest = distance, best = cell;
    }
    return best;
}

bool ZelkBridgeTest::IsBridge(const Cell& cell) const
{
    // Level and well above the ground, which leaves out ramps and low slabs.
    constexpr float flat = 0.05f, high = 1.2f;
    return Tilt(cell) < flat && Raise(Middle(cell)) > high;
}

/// Sloped, or a step from one of its neighbours.
bool ZelkBridgeTest::IsStair(const Cell& cell) const
{
    constexpr float sloped = 0.2f, high = 0.4f, lowestStep = 0.12f, highestStep = 0.7f;
    const Vec2 at = Middle(cell);
    const auto isStep = [&](Vec2 side) {
        const Vec2 next = at + side;
        const float difference = std::abs(client->HeightAt(next.X, next.Y) - client->HeightAt(at.X, at.Y));
        // Finds stairs whose cells are level in themselves. Neighbours at 3.0 and 3.25 make a
        // step; a difference of 1.0 is too high for one, and 0.05 counts as flat.
        return client->IsWalkable(next.X, next.Y) && difference > lowestStep && difference < highestStep;
    };
    return Raise(at) > high && (Tilt(cell) > sloped || isStep({1, 0}) || isStep({-1, 0}) || isStep({0, 1}) || isStep({0, -1}));
}

Routine ZelkBridgeTest::WalkOnto(std::string kind, std::optional<Cell> cell)
{
    constexpr double longest = 90;
    constexpr float onIt = 1.5f, smooth = 0.6f;
    // A map without such a cell is no failure, so the part is skipped.
    if (!cell)
        co_return Skip("köprü testi", "yakında " + kind + " hücresi yok (140 m)");
    const Vec2 target = Middle(*cell);
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    if (std::string why; !path->GoToPos(client->SceneId, target.X, target.Y, why))
        co_return Fail(Format("köprü testi: {0} ({1}, {2}) için yol başlamadı: {3}", kind, target.X, target.Y, why));

    const auto height = [this] { return client->Self->MyNode().Position().Y; };
    float last = height(), jump = 0;
    co_await WaitFor(
        [&] {
            const float now = height();
            // Keeps the largest change of height between two polls: heights of 5.0, 5.2 and 5.9
            // leave 0.7, which is over the limit of 0.6.
            jump = std::max(jump, std::abs(now - std::exchange(last, now)));
            // Any state but Walking ends the wait, arrival or not; whether he got there is decided
            // by the distance check below.
            return path->State != World::AutoPathState::Walking;
        },
        longest, kind + " yolu");
    co_await Seconds(0.8);
    const Vec2 at = Here();
    const float surface = Surface().TryHeight(at.X, at.Y).value_or(0);
    co_await Shot((kind == "kopru" ? "1_" : "2_") + kind);
    // The last condition matters: where the structure is level with the ground, the right height
    // would prove nothing.
    Check((at - target).Length() < onIt && std::abs(height() - surface) <= Exact && Raise(at) > Raised,
          Format("yapı yüzeyinde ±0,2 m: {0} ({1}, {2}): konum ({3:F1}, {4:F2}, {5:F1}), yapı yüzeyi {6:F2}, arazi {7:F2}, "
                 "en büyük kare sıçraması {8:F2} m",
                 kind, target.X, target.Y, at.X, height(), at.Y, surface, surface - Raise(at), jump));
    Check(jump < smooth, Format("{0} yolunda yükseklik yumuşak (en büyük kare sıçraması {1:F2} m < 0,6)", kind, jump));
}

void ZelkBridgeTest::CheckOthers()
{
    int32_t raised = 0;
    std::vector<std::string> sunk;
    for (const Npc& npc : Npcs()) {
        const Engine::Vec3 at = npc->MyNode().Position();
        // Units on the ground or on barely raised cells say nothing about structures and are not
        // counted.
        if (Raise({at.X, at.Z}) <= Raised)
            continue;
        raised++;
        if (std::abs(at.Y - *Surface().TryHeight(at.X, at.Z)) > Exact)
            sunk.push_back(npc->displayName);
    }
    // With nobody on a structure an empty list of sunk units would pass for success, so this is a
    // skip.
    if (raised == 0)
        return Skip("yapı hücresindeki NPC/canavar yüksekliği", "hiçbiri bir yapının üstünde değil");
    Check(sunk.empty(), Format("yapı hücresindeki NPC/canavar yüksekliği: {0} nesne, sapan {1} {2}", raised, sunk.size(),
                               Base::Join(sunk, ", ")));
}

}
