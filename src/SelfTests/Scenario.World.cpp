/*
 * Gives scenarios their means in the world: chat commands that change scene, place, level and bag,
 * and helpers to find, approach and tap units. A command is sent as chat and then awaited through
 * its effect, either the counters enterRooms and setPos, which Count raises, or the state of
 * combat and bag. Points on the ground are Vec2 with the world's Z in Y, and 0 degrees looks along
 * +Z. Here, Facing and what builds on them need client->Self.
 */
#include "SelfTests/Scenario.h"

#include "Engine/Core/Screen.h"
#include "Engine/Render/Camera.h"
#include "Engine/Ui/Box.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkInventory.h"
#include "Game/Camera/ZelkFollowCamera.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Eyes.h"
#include "UI/ZelkGameUi.h"

#include <numbers>

namespace Zelk::SelfTests {

using Base::Format;
using Base::Vec2;
using Engine::Routine;
using Engine::Seconds;

namespace {
constexpr float RadiansPerDegree = std::numbers::pi_v<float> / 180;
}

// ---- a game master's commands

void Scenario::Chat(const std::string& text)
{
    constexpr uint16_t nearby = 1;
    client->SendChat(text, nearby);
    Step(Format("{0}sohbet komutu: {1}", Spec.Who, text));
}

Routine Scenario::Goto(int32_t scene, double pause)
{
    if (client->SceneId == scene)
        co_return;
    co_await Jump(scene, 90, Format("{0}sahne {1}'e geçiş", Spec.Who, scene));
    co_await Seconds(pause);
}

Routine Scenario::Jump(int32_t scene, double timeout, std::string what, bool fail)
{
    // The counter is read before the command goes out, so an earlier room entry can't pass for the
    // answer. The scene alone wouldn't do for a jump into the scene one is already in.
    const int32_t before = enterRooms;
    Chat(Format(".goto {0}", scene));
    co_await WaitFor([&] { return enterRooms > before && client->SceneId == scene && InWorld(); }, timeout, what, fail);
}

Routine Scenario::Tp(Vec2 place, double pause)
{
    // As in Jump, the count from before the command tells a new placement from an old one.
    const int32_t before = setPos;
    Chat(Format(".tp {0:0.0} {1:0.0}", place.X, place.Y));
    co_await WaitFor([&] { return setPos > before; }, 6, ".tp cevabı (SETPOS)");
    co_await Seconds(pause);
}

Routine Scenario::EnsureLevel(int32_t need)
{
    const auto combat = client->combat;
    const int32_t before = combat->Level;
    if (before >= need)
        co_return;
    // From level 7 with a need of 20 the command is ".lv 13".
    Chat(Format(".lv {0}", need - before));    // it adds levels
    co_await WaitFor([&] { return combat->Level >= need; }, 10, Format(".lv → seviye {0}", need));
    Step(Format("seviye {0} → {1} (MaxHP {2:0.#}, MaxMP {3:0.#})", before, combat->Level, combat->MaxHp, combat->MaxMp));
    co_await Seconds(0.5);
}

Routine Scenario::EnsureItem(int32_t id)
{
    const auto inventory = Items::ZelkInventory::Instance;
    if (inventory->FirstInBag(id))
        co_return;
    Chat(Format(".item {0}", id));
    co_await WaitFor([&] { return inventory->CountInBag(id) > 0; }, 8, Format(".item {0} → 13324", id));
}

// ---- looking around

void Scenario::Frame(float distance, float pitch, float yawOffset)
{
    const auto& rig = client->camRig;
    if (!rig || !client->Self)
        return;
    rig->pitch = pitch;
    rig->distance = distance;
    rig->minDistance = 2;
    // The yaw is relative to where the character faces now; turning later doesn't carry the camera
    // along through this value.
    rig->yaw = client->Self->DirDeg() + yawOffset;
}

// Sine goes to X and cosine to Y, so 0 gives (0, 1) and 90 gives (1, 0). Degrees is the inverse,
// with results from -180 to 180.
Vec2 Scenario::Heading(float degrees) { return {std::sin(degrees * RadiansPerDegree), std::cos(degrees * RadiansPerDegree)}; }
float Scenario::Degrees(Vec2 direction) { return std::atan2(direction.X, direction.Y) / RadiansPerDegree; }
Vec2 Scenario::Here() const { return client->Self->Pos2(); }
// In radians, unlike Degrees and the argument of Heading.
float Scenario::Facing() const { return client->Self->DirDeg() * RadiansPerDegree; }
float Scenario::DistanceTo(const Npc& npc) const { return (npc->Pos2() - Here()).Length(); }

std::vector<Scenario::Npc> Scenario::Npcs() const
{
    std::vector<Npc> npcs;
    // An entry for which FindNpc gives nothing is left out, so callers get no null among them.
    for (const auto& [crid, node] : client->Npcs)
        if (const Npc npc = client->FindNpc(crid))
            npcs.push_back(npc);
    return npcs;
}

std::vector<Scenario::Npc> Scenario::Monsters() const
{
    std::vector<Npc> monsters = Npcs();
    std::erase_if(monsters, [](const Npc& npc) { return !npc->isMonster || npc->dead || npc->hp == 0; });
    return monsters;
}

std::vector<Scenario::Npc> Scenario::NearestFirst(std::vector<Npc> npcs, Vec2 from)
{
    std::ranges::stable_sort(npcs, {}, [from](const Npc& npc) { return (npc->Pos2() - from).Length(); });
    return npcs;
}

Scenario::Npc Scenario::NearestMonster() const
{
    const std::vector<Npc> monsters = NearestFirst(Monsters(), Here());
    return monsters.empty() ? nullptr : monsters.front();
}

// Starts on the side where the character stands and goes round in steps of 30 degrees. For a
// character straight along +Z and a distance of 3, the first try is 3 further in Z, the next at 30
// degrees. If none of the twelve is walkable, the last one tried is returned.
Vec2 Scenario::PlaceBeside(const Npc& npc, float distance) const
{
    const float ownSide = Degrees(Here() - npc->Pos2());
    Vec2 place;
    for (float turn = 0; turn < 360; turn += 30)
        if (place = npc->Pos2() + Heading(ownSide + turn) * distance; client->IsWalkable(place.X, place.Y))
            break;
    return place;
}

Base::Vec3 Scenario::ChestPoint(const Engine::Component& unit) const
{
    return client->cam->WorldToScreen(unit.MyNode().Position() + Engine::Vec3{0, 1, 0});
}

bool Scenario::OnScreen(const Base::Vec3& point) const
{
    constexpr float margin = 20;
    const float right = float(Spec.UsesScreen ? Engine::Screen::Width() : width);
    const float top = float(Spec.UsesScreen ? Engine::Screen::Height() : height);
    // Z has to be positive because a point behind the camera also gets X and Y.
    return point.Z > 0 && point.X > margin && point.X < right - margin && point.Y > margin && point.Y < top - margin
           && !(client->ui && client->ui->IsOverUi({point.X, point.Y}));
}

std::optional<Vec2> Scenario::TapPoint(const Npc& npc) const
{
    const Base::Vec3 seen = ChestPoint(*npc);
    const Vec2 screen{seen.X, seen.Y};
    // Picking at the point has to find this very unit; one that stands in front of it makes the
    // point useless for a tap.
    return OnScreen(seen) && client->PickNpc(screen) == npc ? std::optional(screen) : std::nullopt;
}

Vec2 Scenario::ScreenCentre(const Engine::Ui::Box& rect) { return Eyes::MiddleOf(rect); }

Vec2 Scenario::CenterOf(const Engine::Component& control) const
{
    return client->ui->ScreenCenter(Engine::Ui::Box::Of(control.MyNode()));
}

bool Scenario::WalkTo(Vec2 place)
{
    std::string why;
    return Taken(client->RequestMoveTo(Game::Errand::Walk, {place.X, client->HeightAt(place.X, place.Y), place.Y}), why);
}

void Scenario::TapToAttack(const Npc& monster)
{
    if (const std::optional<Vec2> point = TapPoint(monster)) {
        Step(
            Format("canavara ekranda dokunuş ({0:F0}, {1:F0}) px — J58: ilk tık seçer, ikinci tık saldırır", point->X, point->Y));
        input->Tap(*point);
        input->Tap(*point);
    } else {
        Warn("canavar ekranda seçilemedi → Attack() doğrudan");
        Try(client->combat->Attack(monster));
    }
}

}
