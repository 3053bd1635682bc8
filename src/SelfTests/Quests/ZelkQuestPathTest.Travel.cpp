/*
 * Moves the character between scenes and finds and taps whoever stands there. GoScene walks
 * through a gate, after EnsureGateLevel has raised the level where the table asks for it, and
 * reports failures; EnsureScene tries fast travel first and walks only if that didn't lead there.
 * Both hand the walking to the shared auto path and then watch the client's scene. The searches
 * for characters rest on NearestOf, which leaves out the dead, and the room searches give nothing
 * in open scenes.
 */
#include "SelfTests/Quests/ZelkQuestPathTest.h"
#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Features/Combat/ZelkCombat.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Client/ZelkScriptedInput.h"
#include "Game/Units/ZelkAvatar.h"
#include "Game/Units/ZelkNpc.h"
#include "SelfTests/Quests/QuestWords.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

namespace {

/// The level without which a gate between two open scenes lets nobody pass.
constexpr struct {
    // One direction for each row: {35, 4, 28} is the way from 35 to 4. No `To` appears twice, and
    // SceneLevel relies on that because it searches by `To` alone.
    int32_t From, To, Level;
} GateLevels[] = {{1, 2, 18}, {2, 35, 23}, {35, 4, 28}, {4, 54, 38}, {54, 69, 40}, {69, 79, 50}};

World::ZelkAutoPath* Path() { return Systems::ZelkSystems::Instance->AutoPath(); }

}

/// All others are rooms of the story, which a player enters only by a quest.
bool ZelkQuestPathTest::IsOpenScene(int32_t scene)
{
    // The scenes in GateLevels are all listed here. A new one must be added in both places, or the
    // room searches below would take it for a room.
    constexpr int32_t open[] = {1, 2, 4, 35, 54, 69, 79};
    return std::ranges::find(open, scene) != std::end(open);
}

// ---- to other scenes

int32_t ZelkQuestPathTest::SceneLevel(int32_t scene)
{
    // Scene 54 gives 38. Scene 1 and the rooms are no row's target and give 0, which means no
    // demand.
    const auto gate = std::ranges::find(GateLevels, scene, [](const auto& each) { return each.To; });
    return gate == std::end(GateLevels) ? 0 : gate->Level;
}

Routine ZelkQuestPathTest::EnsureGateLevel(int32_t to)
{
    // The level is a copy from before the command, needed for the record at the end. The wait
    // reads the live value instead.
    const int32_t from = client->SceneId, level = client->combat->Level;
    const auto gate = std::ranges::find_if(GateLevels, [&](const auto& each) { return each.From == from && each.To == to; });
    // Only a direct gate counts: from 1 to 35 there is no row, so nothing is raised.
    if (gate == std::end(GateLevels) || level >= gate->Level)
        co_return;
    Warn(Format("sahne {0} → {1} geçidi sv {2} ister (şu an {3}): test kısayolu .levelup {4} (yalnız bu karakter)", from, to,
                gate->Level, level, gate->Level - level));
    // The command takes the difference, not the goal: at level 20 the gate from 2 to 35 asks for
    // 23, so `.levelup 3` is sent.
    Chat(Format(".levelup {0}", gate->Level - level));
    co_await WaitFor([&] { return client->combat->Level >= gate->Level; }, 8, Format("seviye {0}", gate->Level), Soft);
    const Quest m = ActiveMain();
    _levelUps.push_back(Format("{0}: sv {1} → {2} (geçit {3} → {4})", m ? m->Id : 0, level, client->combat->Level, from, to));
}

/// On foot, through the gate.
Routine ZelkQuestPathTest::GoScene(int32_t scene, Vec2 place)
{
    constexpr double longest = 180;
    co_await EnsureGateLevel(scene);
    // Kept now, because the client's scene changes on the way and the messages need the old one.
    const int32_t from = client->SceneId;
    std::string why;
    const bool sets = Taken(Path()->GoToPos(scene, place.X, place.Y, "geçit"), why);
    Step(Format("sahne geçişi {0} → {1}: otomatik yol {2}", from, scene, sets ? "başladı" : "başlamadı: " + why));
    if (!sets)
        co_return co_await Issue("gecit", Format("{0}>{1}", from, scene),
                                 Format("sahne {0} → {1} otomatik yolu başlamadı: {2}", from, scene, why));
    // The scene must match and the character must be in the world, since the position is read soon
    // after.
    const auto isThere = [&] { return InWorld() && client->SceneId == scene; };
    co_await WaitFor(isThere, longest, Format("sahne {0}'e geçiş", scene), Soft);
    if (!isThere())
        co_return co_await Issue("gecit", Format("{0}>{1}", from, scene),
                                 Format("geçitten sahne {0}'e geçilemedi (durum {1} {2}, konum {3})", scene,
                                        Base::EnumName(Path()->State), Path()->LastError, WhereNow()));
    co_await Seconds(2);
    Step(Format("sahne {0} → {1}: ({2:F1}, {3:F1})", scene, client->MapName, Here().X, Here().Y));
    co_await Shot(Format("p29_sahne_{0}.png", scene));
}

Routine ZelkQuestPathTest::EnsureScene(int32_t scene, Vec2 place)
{
    constexpr float near = 3;
    constexpr double longest = 240;
    if (client->SceneId == scene)
        co_return;
    co_await FastTravel(scene, place, near);
    std::string why;
    // The order matters: if fast travel has led there, GoToPos isn't called and no new walk
    // begins. A refused path ends the routine without an issue, so a caller has to look at the
    // scene itself.
    if (client->SceneId == scene || !Taken(Path()->GoToPos(scene, place.X, place.Y), why))
        co_return;
    // Reaching the scene isn't enough. The path must also have stopped walking, or it would go on
    // steering him during the next step.
    co_await WaitFor([&] { return client->SceneId == scene && Path()->State != World::AutoPathState::Walking; }, longest,
                     Format("sahne {0}'e yürü", scene), Soft);
}

std::string ZelkQuestPathTest::WhereNow() const
{
    // Empty without a character, which can happen when a passage between scenes has failed.
    return client->Self ? Format("({0:F0}, {1:F0})", Here().X, Here().Y) : std::string();
}

double ZelkQuestPathTest::Elapsed() const { return Base::Clock::Seconds() - _t0; }

/// For a while after the log-in the server ignores things that are used.
Routine ZelkQuestPathTest::AfterLoginGuard()
{
    constexpr double guard = 25;
    // Counted from `_t0`, not from this call: 10 seconds in, 15 are left to wait; after 25 there
    // is no wait.
    const double left = guard - Elapsed();
    if (left <= 0)
        co_return;
    Step(Format("giriş koruması: eşya kullanımı için {0:0} sn bekleniyor", left));
    co_await Seconds(left);
}

// ---- who is there

ZelkQuestPathTest::Npc ZelkQuestPathTest::NearestOf(Vec2 from, const std::function<bool(const Npc&)>& test) const
{
    const std::vector<Npc> npcs = NearestFirst(Npcs(), from);
    // The dead are dropped before `test` is asked, so the callers needn't check for them. The list
    // is sorted by distance from `from`, so the first match is the nearest.
    const auto found = std::ranges::find_if(npcs, [&](const Npc& npc) { return !npc->dead && test(npc); });
    return found == npcs.end() ? nullptr : *found;
}

ZelkQuestPathTest::Npc ZelkQuestPathTest::NearestTalkable(Vec2 place, float range) const
{
    // The range is measured from `place`, not from the character, who may still be far away.
    return NearestOf(place, [&](const Npc& npc) { return npc->CanTalk() && (npc->Pos2() - place).Length() <= range; });
}

ZelkQuestPathTest::Npc ZelkQuestPathTest::AliveNpc(uint32_t excelId) const
{
    return NearestOf(Here(), [&](const Npc& npc) { return npc->excelId == excelId; });
}

ZelkQuestPathTest::Npc ZelkQuestPathTest::RoomTalkNpc() const
{
    if (IsOpenScene(client->SceneId) || !client->Self)
        return nullptr;
    return NearestOf(Here(), [](const Npc& npc) { return npc->CanTalk() && !npc->isMonster; });
}

/// Whom the step names in brackets, else any monster if there is somebody to fight.
ZelkQuestPathTest::Npc ZelkQuestPathTest::InRoomTarget(const Quests::ZelkQuest& quest, bool kill) const
{
    if (IsOpenScene(client->SceneId) || !client->Self)
        return nullptr;
    const std::vector<std::string> names = QuestWords::NamesIn(quest.CurrentStepText());
    // The name must match exactly, and whoever bears it needn't be a monster.
    const auto isNamed = [&](const Npc& npc) { return std::ranges::find(names, npc->displayName) != names.end(); };
    if (const Npc named = NearestOf(Here(), isNamed))
        return named;
    // Without `kill` a step that names nobody present gives null, so no monster is picked by
    // chance. Pets are never chosen here.
    return kill ? NearestOf(Here(), [](const Npc& npc) { return npc->isMonster && !npc->isPet; }) : nullptr;
}

// ---- taps on them

/// False: a tap would not reach it.
bool ZelkQuestPathTest::TapWorld(const Npc& npc)
{
    const std::optional<Vec2> point = TapPoint(npc);
    if (point)
        input->Tap(*point);
    return point.has_value();
}

/// The first tap selects, the second one attacks.
bool ZelkQuestPathTest::TapAttack(const Npc& monster)
{
    // Read before the first tap, as that tap changes the selection. A monster already selected
    // gets one tap, any other gets two, and the point is worked out anew for the second.
    const bool isTarget = client->combat->Target() == monster;
    return TapWorld(monster) && (isTarget || TapWorld(monster));
}

}
