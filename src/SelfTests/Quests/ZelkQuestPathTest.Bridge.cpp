/*
 * Sends the character onto the nearest flat raised cell and the nearest stair cell of the walk
 * surface, and compares the height it reaches with that surface. BridgeTest creates one Bridges
 * value, whose centre has to be chosen before Nearest can search around it. WalkOnto runs once for
 * either find, and CheckOthers then measures the units that are around. The gap between surface
 * and terrain decides throughout what counts as raised. With the surface switched off, the same
 * walks are made, but the results become plain steps instead of checks.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/EnumName.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Time.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Map/ZelkWalkSurface.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"

/// Whoever is on a bridge or on stairs stands on them, and not in the ground below.
namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;
using Game::ZelkWalkSurface;

namespace {

constexpr float Exact = 0.2f;     // metres
constexpr float Raised = 0.3f;    // above the ground

// Adding a half leads from a cell's corner to its middle: cell (12, 7) gives (12.5, 7.5). The Y of
// a Vec2 holds the world's Z here.
Scenario::Vec2 Middle(const ZelkWalkSurface::Cell& cell) { return {cell.X + 0.5f, cell.Z + 0.5f}; }
// The larger height difference along the two diagonals. Both are needed, because a slope along one
// diagonal leaves the other level: H00 = 1.0, H11 = 1.4 and H10 = H01 = 1.2 give 0.4 and 0, so the
// tilt is 0.4.
float Tilt(const ZelkWalkSurface::Cell& cell) { return std::max(std::abs(cell.H00 - cell.H11), std::abs(cell.H10 - cell.H01)); }

}

/// With `IsOff` the game does without the surface, and what is measured is only written down.
struct ZelkQuestPathTest::Bridges {
    using Cell = ZelkWalkSurface::Cell;

    ZelkQuestPathTest& Play;
    const std::string Label;
    const bool IsOff;
    const std::shared_ptr<const ZelkWalkSurface> Surface;
    Vec2 Centre = {};

    // Gives 0 where there is no surface, and not the height of the ground. StandingHeight is the
    // one that falls back to the ground.
    float SurfaceAt(Vec2 at) const { return Surface->TryHeight(at.X, at.Y).value_or(0); }
    float GroundAt(Vec2 at) const { return Play.client->TerrainHeightAt(at.X, at.Y); }
    float Raise(Vec2 at) const { return SurfaceAt(at) - GroundAt(at); }
    // The higher of surface and ground, or the ground alone beside a structure. This lets IsStair
    // measure a step to a neighbour that has no surface: surface 2.4 next to bare ground at 2.1
    // differs by 0.3.
    float StandingHeight(Vec2 at) const { return std::max(Surface->TryHeight(at.X, at.Y).value_or(GroundAt(at)), GroundAt(at)); }

    bool IsBridge(const Cell& cell) const;
    bool IsStair(const Cell& cell) const;
    std::optional<Cell> Nearest(const std::function<bool(const Cell&)>& test) const;    // that can be walked on
    void ChooseCentre();
    Routine WalkOnto(int32_t number, std::string kind, std::optional<Cell> cell);
    void CheckOthers() const;
};

Routine ZelkQuestPathTest::BridgeTest(std::string label)
{
    const bool isOff = ZelkWalkSurface::Disabled();
    // The switch leaves the measurements without a reference, so in that case the surface is
    // loaded in spite of it. The value lives in this coroutine's frame, which outlasts the
    // WalkOnto calls that are awaited below.
    Bridges bridges{*this, label, isOff, isOff ? ZelkWalkSurface::LoadIgnoringSwitch(client->MapName) : client->WalkSurface};
    if (!bridges.Surface || !client->Walk)
        co_return Warn(Format("köprü testi: sahne {0} yapı yüzeyi {1}, yürüme ızgarası {2}", client->MapName,
                              bridges.Surface != nullptr, client->Walk != nullptr));
    Step(Format("köprü testi ({0}): {1} {2} yapı hücresi{3}", label, client->MapName, bridges.Surface->Count(),
                isOff ? " — yapı yüzeyi KAPALI (-zelkNoWalkSurface)" : ""));
    bridges.ChooseCentre();
    const auto bridge = bridges.Nearest([&](const Bridges::Cell& cell) { return bridges.IsBridge(cell); });
    const auto stair = bridges.Nearest([&](const Bridges::Cell& cell) { return bridges.IsStair(cell); });
    co_await bridges.WalkOnto(1, "kopru", bridge);
    co_await bridges.WalkOnto(2, "merdiven", stair);
    // Counted before the command goes out, since the wait below recognises the newcomer only by a
    // larger count. It is asked for at the spot where the second walk has ended.
    const size_t before = Monsters().size();    // somebody else has to stand there, too
    Chat(Format(".mob wolf 1 0 {0:0.0} {1:0.0}", Here().X, Here().Y));
    co_await WaitFor([&] { return Monsters().size() > before; }, 10, "yapının üstünde bir canavar", Soft);
    bridges.CheckOthers();
}

/// Somebody who stands on a bridge can be named.
void ZelkQuestPathTest::Bridges::ChooseCentre()
{
    // Stays the centre when no name is given or nobody with that name is in view.
    Centre = Play.Here();
    const std::string name = Engine::Application::Argument("-zelkBridgeNpc");
    if (name.empty())
        return;
    const std::vector<Npc> npcs = Play.Npcs();
    const auto found = std::ranges::find_if(npcs, [&](const Npc& npc) { return Base::Contains(npc->displayName, name); });
    if (found == npcs.end())
        return Play.Warn("köprü testi: '" + name + "' NPC'si görünmüyor, karakterin çevresi kullanılıyor");
    Centre = (*found)->Pos2();
    const float height = (*found)->MyNode().WorldPosition().Y;
    Play.Step(Format("köprü testi merkezi: '{0}' ({1:F1}, {2:F1}) model y {3:F2}, yapı yüzeyi {4:F2}, arazi {5:F2}",
                     (*found)->displayName, Centre.X, Centre.Y, height, SurfaceAt(Centre), GroundAt(Centre)));
    // The named one is checked only where the surface lies more than 0.3 above the ground. With
    // 0.2 between them, standing on either would look nearly the same, and the check would prove
    // little.
    if (!IsOff && Raise(Centre) > Raised)
        Play.Check(std::abs(height - SurfaceAt(Centre)) <= Exact, Format("'{0}' yapı yüzeyinde (model y {1:F2}, yüzey {2:F2})",
                                                                         (*found)->displayName, height, SurfaceAt(Centre)));
}

std::optional<ZelkWalkSurface::Cell> ZelkQuestPathTest::Bridges::Nearest(const std::function<bool(const Cell&)>& test) const
{
    constexpr float farthest = 140;
    std::optional<Cell> best;
    // Starting at the limit makes one comparison do both jobs: a cell 140 or more away is refused,
    // and after that only a nearer one replaces the best. Of two equally near cells, the first is
    // kept.
    float nearest = farthest;
    for (const Cell& cell : Surface->Cells()) {
        const Vec2 at = Middle(cell);
        const float distance = (at - Centre).Length();
        // The test comes last because it is the dearest part: IsStair looks up the heights of up
        // to four neighbours. It runs only for walkable cells that would beat the best so far.
        if (cell.WalkTag && distance < nearest && Play.client->IsWalkable(at.X, at.Y) && test(cell))
            nearest = distance, best = cell;
    }
    return best;
}

bool ZelkQuestPathTest::Bridges::IsBridge(const Cell& cell) const
{
    // Surface 5.0 over ground 3.5 is 1.5 high and passes if the cell is level to within 0.05.
    // Surface 4.5 over the same ground is only 1.0 high and doesn't.
    constexpr float flat = 0.05f, high = 1.2f;
    return Tilt(cell) < flat && Raise(Middle(cell)) > high;
}

/// Sloped, or a step from one of its neighbours.
bool ZelkQuestPathTest::Bridges::IsStair(const Cell& cell) const
{
    // A neighbour counts as a step between 0.12 and 0.7: 2.4 to 2.7 is one, 2.4 to 2.45 is level
    // floor, and 2.4 to 3.4 is an edge. The cell itself must also be more than 0.4 above the
    // ground, which rules out steps in the terrain.
    constexpr float sloped = 0.2f, high = 0.4f, lowestStep = 0.12f, highestStep = 0.7f;
    const Vec2 at = Middle(cell);
    const auto isStep = [&](Vec2 side) {
        const float difference = std::abs(StandingHeight(at + side) - StandingHeight(at));
        return Play.client->IsWalkable(at.X + side.X, at.Y + side.Y) && difference > lowestStep && difference < highestStep;
    };
    return Raise(at) > high && (Tilt(cell) > sloped || isStep({1, 0}) || isStep({-1, 0}) || isStep({0, 1}) || isStep({0, -1}));
}

Routine ZelkQuestPathTest::Bridges::WalkOnto(int32_t number, std::string kind, std::optional<Cell> cell)
{
    constexpr double longest = 90;
    constexpr float onIt = 1.5f, smooth = 0.6f;
    if (!cell)
        co_return Play.Warn("köprü testi: yakında " + kind + " hücresi yok (140 m)");
    const auto client = Play.client;
    const Vec2 target = Middle(*cell);
    auto* const path = Systems::ZelkSystems::Instance->AutoPath();
    // A refusal holds the reason why no path began. It is reported as an issue and ends this walk,
    // so nothing is measured from a place he never set out from.
    if (const Base::Refusal no = path->GoToPos(client->SceneId, target.X, target.Y))
        co_return co_await Play.Issue(
            "kopru", kind, Format("köprü testi: {0} ({1}, {2}) için yol başlamadı: {3}", kind, target.X, target.Y, no.Why()));

    const auto height = [client] { return client->Self->MyNode().Position().Y; };
    float prevY = height(), maxJump = 0;
    co_await Play.Await(
        [&] {
            const float now = height();
            // The wait's condition also does the measuring. The exchange stores the new height and
            // hands back the previous one, so heights of 2.0, 2.1 and 2.6 leave a largest jump of
            // 0.5.
            maxJump = std::max(maxJump, std::abs(now - std::exchange(prevY, now)));
            // Arrival, a path that was given up and death all end the wait, so the distance to the
            // target has to be checked afterwards.
            return path->State != World::AutoPathState::Walking || client->combat->Dead();
        },
        longest);
    co_await Seconds(0.8);
    const Vec2 at = Play.Here();
    const std::string info =
        Format("{0} ({1}, {2}): konum ({3:F1}, {4:F2}, {5:F1}), ", kind, target.X, target.Y, at.X, height(), at.Y)
        + Format("yapı yüzeyi {0:F2}, arazi {1:F2}, fark {2:+0.00;-0.00}, en büyük kare sıçraması {3:F2} m, otoyol {4}",
                 SurfaceAt(at), GroundAt(at), height() - SurfaceAt(at), maxJump, Base::EnumName(path->State));
    co_await Play.Shot(Format("p30_kopru_{0}_{1}_{2}.png", Label, number, kind));
    if (IsOff)
        co_return Play.Step("önce (yapı yüzeyi kapalı): " + info);
    // All three must hold. Without the last, a spot where surface and ground nearly meet would
    // pass although he isn't standing on anything raised.
    Play.Check((at - target).Length() < onIt && std::abs(height() - SurfaceAt(at)) <= Exact && Raise(at) > Raised,
               "yapı yüzeyinde ±0,2 m: " + info);
    Play.Check(maxJump < smooth, Format("{0} yolunda yükseklik yumuşak (en büyük kare sıçraması {1:F2} m < 0,6)", kind, maxJump));
}

void ZelkQuestPathTest::Bridges::CheckOthers() const
{
    int32_t raised = 0, sunk = 0;
    for (const Npc& npc : Play.Npcs()) {
        const Engine::Vec3 at = npc->MyNode().WorldPosition();
        if (Raise({at.X, at.Z}) <= Raised)
            continue;
        raised++;
        // The comparison adds 1 for somebody more than 0.2 above or below the surface, and 0
        // otherwise.
        sunk += std::abs(at.Y - SurfaceAt({at.X, at.Z})) > Exact;
    }
    if (IsOff)
        return Play.Step(Format("önce: yapı hücresindeki NPC/canavar {0}, yüzeyden sapan {1}", raised, sunk));
    // With nobody raised, sunk is 0 as well, and the check below would pass without having
    // measured anybody. It is recorded as skipped instead.
    if (raised == 0)
        return Play.Skip("yapı hücresindeki NPC/canavar yüksekliği", "hiçbiri bir yapının üstünde değil");
    Play.Check(sunk == 0, Format("yapı hücresindeki NPC/canavar yüksekliği: {0} nesne, sapan {1}", raised, sunk));
}

}
