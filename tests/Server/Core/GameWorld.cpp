/*
 * Owns the objects of all scenes in one map by CRID and drives them from two sides: requests of
 * players and the clock. Handle looks up a request in the tables of the areas, and Tick runs
 * delayed actions that are due before it moves the objects. An object goes in two steps: Remove
 * marks it and tells the players who see it, Bury frees it later, so code that still holds a
 * reference can finish. What a player is sent about others depends on his Seen set.
 */
#include "Server/Core/GameWorld.h"

#include "Base/Errors.h"
#include "Base/Format.h"
#include "Protocol/Game/Core/Crid.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Server/Core/Area.h"

namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

constexpr int64_t TickMs = 100;
constexpr int64_t LongestStepMs = 1000;    // a clock that jumped moves nobody across the scene
constexpr uint32_t ObjectsPerScene = 1u << Crid::ScenePerSceneBits;
constexpr uint16_t Sinks = 0, Dissolves = 3;

template <typename Handler, typename Key>
Handler FindIn(std::vector<std::pair<Key, Handler>> Area::Rows::* rows, const Key& key)
{
    // The first area with a row for the key wins; without one the answer is null.
    for (const auto& [_, area] : Area::All())
        for (const auto& [each, handler] : area.*rows)
            if (each == key)
                return handler;
    return nullptr;
}

}

GameWorld::GameWorld(const Catalog& catalog) : Rows(catalog)
{
    for (const auto& [_, area] : Area::All())
        if (area.Begin)
            area.Begin(*this);
}

GameWorld::~GameWorld() = default;

// ---- players

Player& GameWorld::Enter(Character& character, Sink sink)
{
    character.Exp = std::max(character.Exp, Rows.LeastExp(character.Level));    // it may have been made at its level
    auto entered = std::make_unique<Player>(*this, ++_lastPlayer, character, std::move(sink));
    Player& player = *entered;
    // Stored and listed before Arrive, so that Find, All and Players already know him while he
    // arrives.
    _objects[player.Crid] = std::move(entered);
    _players.push_back(&player);
    player.Arrive({player.Scene, player.X, player.Z});
    return player;
}

void GameWorld::Leave(Player& player)
{
    // The areas come first, so that what they change on the player is still copied into his
    // character below.
    for (const auto& [_, area] : Area::All())
        if (area.Left)
            area.Left(player);
    player.Who.Scene = player.Scene;
    player.Who.X = player.X;
    player.Who.Z = player.Z;
    player.Who.Hp = player.Hp;
    player.Who.IsDead = player.Dead;
    // Remove only marks him; the Bury after it frees him, and the reference is dead from there on.
    Remove(player);
    Bury();    // its line is gone
}

std::vector<Player*> GameWorld::Players() const { return _players; }

void GameWorld::Handle(Player& player, const HPackMessage& request)
{
    // One area that drops the request is enough, and then no handler sees it.
    for (const auto& [name, area] : Area::All())
        if (area.Drops && area.Drops(player, request))
            return Log(Format("{0} asks {1}: dropped by {2}", player.Who.Name, request.Cmd, name));
    // Several areas share these: each looks whether the panel, or the operation, is its own.
    if (request.Cmd == FmiCmd::FMI_CTOS_ER_PANELSTATE || request.Cmd == FmiCmd::FMI_CTOS_ER_MODIFY_CHENG_HAO
        || request.Cmd == FmiCmd::FMI_CTOS_ER_UPDATEUIITEMPOS) {
        for (const auto& [_, area] : Area::All())
            for (const auto& [cmd, handle] : area.Requests)
                if (cmd == request.Cmd)
                    handle(player, request);
        return;
    }
    // Other requests are known by their own number; this one wraps a second command in its data,
    // which has a table of its own.
    if (request.Cmd != FmiCmd::FMI_CTOS_GS_OBJ_CMD) {
        if (const auto handle = FindIn(&Area::Rows::Requests, request.Cmd))
            return handle(player, request);
        return Log(Format("{0} asks {1}: ignored", player.Who.Name, request.ToString()));
    }
    const ObjCmd command = ObjCmd::Parse(request.Data);
    if (const auto handle = FindIn(&Area::Rows::Commands, command.Cmd))
        return handle(player, command);
    Log(Format("{0} commands {1}: ignored", player.Who.Name, command.Cmd));
}

// ---- objects

uint32_t GameWorld::NewCrid(uint8_t scene)
{
    // One counter serves all scenes and wraps at ObjectsPerScene. A CRID still in the map is
    // passed over, even if its object is marked as removed but not yet buried.
    uint32_t crid;
    do
        crid = Crid::MakeSceneArea(SceneId::Create(scene, 0).Raw, ++_lastObject % ObjectsPerScene);
    while (_objects.contains(crid));
    return crid;
}

void GameWorld::Remove(WorldObject& object)
{
    // A second Remove before the burial does nothing, so nobody is told twice.
    if (!_removed.insert(object.Crid).second)
        return;
    // Off the list first, so a player who leaves gets no message about himself.
    std::erase(_players, &object);
    const auto* const fighter = dynamic_cast<const Fighter*>(&object);
    for (Player* const player : Players())
        if (player->Seen.erase(object.Crid))
            player->Send(GsMessages::DestroyObj(object.Crid, fighter && fighter->Dead ? Sinks : Dissolves));
}

void GameWorld::Bury()
{
    // The marks are swapped out before anything is freed, so a Remove from within a destructor
    // would go into the fresh set and not into the one being walked.
    for (const uint32_t crid : std::exchange(_removed, {}))
        _objects.erase(crid);
}

void GameWorld::ToAll(const WorldObject& about, const SPackMessage& message) const
{
    if (const Player* const self = Find<Player>(about.Crid))
        self->Send(message);
    ToOthers(about, message);
}

void GameWorld::ToOthers(const WorldObject& about, const SPackMessage& message) const
{
    for (const Player* const player : Players())
        if (player->Seen.contains(about.Crid))
            player->Send(message);
}

// ---- characters

std::unique_ptr<Character> GameWorld::NewCharacter(const std::string& name, Profession profession, uint16_t village)
{
    // A village without a start falls back to the first one. Starts must not be empty, since
    // front() is evaluated in either case.
    const SceneStart start = Rows.StartOf(village).value_or(Rows.Starts.front());
    auto who = std::make_unique<Character>();
    who->Name = name;
    who->GlobalId = ++_lastGlobalId;
    who->Profession = profession;
    who->Sex = profession < Profession::NanXiaKe;    // a woman
    who->Scene = start.Scene;
    who->X = start.X;
    who->Z = start.Z;
    who->Money = 200;
    return who;
}

// ---- time

void GameWorld::After(float seconds, std::function<void()> action)
{
    // Counted from the latest Tick: 1.5 seconds at Now 2000 are due at 3500. Actions due at the
    // same time run in the order they were added.
    _later.emplace(Now + int64_t(seconds * 1000), std::move(action));
}

void GameWorld::Tick(int64_t now)
{
    // Set even when the rest is skipped, so After counts from the current time and not from the
    // last full tick.
    Now = now;
    if (now - _lastTick < TickMs)
        return;
    // After 130 ms the objects move by 0.13 seconds, after a gap of 5000 ms by 1 second.
    const float seconds = float(std::min(now - _lastTick, LongestStepMs)) / 1000;
    _lastTick = now;
    while (!_later.empty() && _later.begin()->first <= now) {
        // Taken out before it runs, since it may call After itself. One added with no delay still
        // runs in this loop.
        const auto action = std::move(_later.begin()->second);
        _later.erase(_later.begin());
        action();
    }
    // The list is a copy, so an object may add or remove others in its Tick. One removed on the
    // way is still in memory but must not act any more.
    for (WorldObject* const object : All())
        if (!_removed.contains(object->Crid))
            object->Tick(seconds);
    Bury();
}

bool GameWorld::IsNewDay(Zelk::Base::DateTime& last) const
{
    // Compares dates without the time, and remembers today either way: a second call with the same
    // variable on that day gives false.
    const Zelk::Base::DateTime today = LocalTime().Date();
    return std::exchange(last, today) != today;
}

}
