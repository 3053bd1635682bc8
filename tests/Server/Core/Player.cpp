/*
 * Keeps one player's strength, place and sight, and tells its client about them through _sink.
 * Tick moves the player, sends it through gates and looks around at intervals; Seen remembers what
 * the client has been shown, so only changes are sent. GoTo clears LooksAround, and until that is
 * set again the player neither sees others nor is shown to them. The client's word on its place is
 * measured against _lastSeen, and complaints wait until it has had time to hear of a move or
 * death. Areas join in through their hooks.
 */
#include "Server/Core/Player.h"

#include "Protocol/Game/Core/FeatureWire.h"
#include "Protocol/Game/Core/GsMessages.h"
#include "Protocol/Game/Social/ChatStoC.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/Nupl.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/ScriptMessages.h"
#include "Server/Character/Attributes.h"
#include "Server/Combat/Fighting.h"
#include "Server/Core/Area.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"

#include <cmath>
#include <numbers>

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {
constexpr float SightRange = 52;
constexpr float LookEvery = 0.25f;
constexpr int64_t NewsMs = 1000;             // until a client acts on what it was told
constexpr int32_t LastLevelByItself = 20;    // above it the player asks for each level
}

// Who is held by reference and written to directly, so the Character must outlive the player. One
// that was stored with less than 1 Hp starts with full health.
Player::Player(GameWorld& world, uint32_t crid, Character& who, GameWorld::Sink sink)
    : Fighter(world, crid, who.Scene, who.X, who.Z), Who(who), _sink(std::move(sink))
{
    Hp = who.Hp < 1 ? MaxHp() : who.Hp;
}

void Player::Tell(std::string_view text) const
{
    Send(ChatStoC{.Channel = ChatChannel::System, .Text = std::string(text), .SpeakerName = "Sunucu"}.ToSPack(ChatShowPos::Chat));
}

void Player::SayWhyItEnds(uint16_t why) const
{
    constexpr uint16_t hasReason = 1;
    Send({FmiCmd::FMI_STOC_CLOSE_RETURN, hasReason, why, 0});
}

void Player::Call(std::string_view text) const
{
    constexpr uint16_t isText = 1;
    Send({FmiCmd::FMI_STOC_ITEM_ROLLMSG, isText, 0, NoPara, ArchiveExtensions::Pack(0u) + FeatureWire::TerminatedText(text)});
}

// Only counts and reports. Putting the client right is left to the caller, as in ComesTo.
void Player::Refuse(std::string_view what)
{
    Refusals++;
    World.Refused(Zelk::Base::Format("{0}: {1}", Who.Name, what));
}

// ---- strength

float Player::MaxHp() const { return 200 + 30.0f * float(Who.Level) + Attributes::Life(*this); }
// At level 10 this is 100 + 100 = 200, plus what Attributes::Mana adds.
float Player::MaxMp() const { return 100 + 10.0f * float(Who.Level) + Attributes::Mana(*this); }

// Exp is a running total, not reset at a new level. A negative amount can bring it down to 0 but
// never takes a level away.
void Player::Gain(int64_t exp)
{
    // A level without a row can't be reached, as its need is the largest number there is.
    const auto needs = [&](int32_t level) {
        const auto row = World.Rows.ExpToReach.find(level);
        return row == World.Rows.ExpToReach.end() ? INT64_MAX : row->second;
    };
    const int64_t before = Who.Exp;
    Who.Exp = std::max<int64_t>(0, Who.Exp + exp);
    int32_t level = Who.Level;
    // One gain may bring several levels. The test is on the level being left, so the step from 20
    // to 21 still happens by itself, and the one to 22 does not.
    while (level < World.Rows.LevelLimit && level <= LastLevelByItself && Who.Exp >= needs(level + 1))
        level++;
    // At the limit the total stops one short of the next level. If that needs 5000, a gain of 30
    // at 4990 gives 5020, cut to 4999, which is more than before, so the text is sent. The next
    // gain ends at 4999 again and sends an empty one.
    if (level == World.Rows.LevelLimit && Who.Exp >= needs(level + 1)) {
        constexpr uint16_t LimitReached = 8;
        Who.Exp = needs(level + 1) - 1;
        const std::string news = ScriptMessages::RollText(
            Spoken("En yüksek seviyedesin, deneyimin dolu.", "You are at the highest level, and your experience is full."), 100);
        const bool hasJustFilled = Who.Exp > before;    // later the message still comes with each kill, but says nothing
        Send(ScriptMessages::RollMsg(ScriptMessages::MsgRollText, LimitReached, NoPara, hasJustFilled ? news : ""));
    }
    // Experience goes to the player's own client only, while SetLevel tells its news through
    // World.ToAll.
    Send(CombatMessages::UpdateObj({PropBlock{ActorId(), Crid, SceneId().Raw}.I64(Nupl::EXP, Who.Exp)}));
    if (level != Who.Level)
        SetLevel(level);
}

void Player::SetLevel(int32_t level)
{
    // The level must be set before the refill, because MaxHp and MaxMp are reckoned from it. Hooks
    // run last and find the new level and full values.
    Who.Level = std::clamp(level, 1, World.Rows.LevelLimit);
    Hp = MaxHp();
    Who.Mp = MaxMp();
    PropBlock block{ActorId(), Crid, SceneId().Raw};
    block.I32(Nupl::LEVEL, Who.Level).F32(Nupl::MAXHP, MaxHp()).F32(Nupl::HP, Hp).F32(Nupl::MAXMP, MaxMp()).F32(Nupl::MP, Who.Mp);
    World.ToAll(*this, CombatMessages::UpdateObj({block}));
    for (const auto& [_, area] : Area::All())
        if (area.LevelChanged)
            area.LevelChanged(*this);
}

void Player::Die()
{
    // Dead and the time of death are set before anybody is told, so the hooks below already find a
    // dead player.
    Dead = true;
    _diedAt = World.Now;
    Walking = false;
    SetHp(0);
    World.ToAll(*this, CombatMessages::Death(Crid, {.PosX = X, .PosZ = Z}));    // it chooses how to come back
    for (const auto& [_, area] : Area::All())
        if (area.Died)
            area.Died(*this);
}

void Player::OnDeath(Fighter& by)
{
    Die();
    // The cast gives null for a killer that is no player, and then Killing has no part in it.
    if (Player* const killer = dynamic_cast<Player*>(&by))
        Killing::Killed(*this, *killer);
}

// ---- places and sight

void Player::Arrive(const SceneStart& at)
{
    constexpr float apart = 3;    // names have room, too
    // Taking every fifth of 8 places visits each once, since 5 and 8 share no factor: 0, 5, 2, 7,
    // 4, 1, 6, 3. Successive tries so lie far apart.
    constexpr int32_t places = 8, rings = 3, step = 5;
    const std::vector<Player*> players = World.Players();
    // The bound is 2.1, below the 2.3 or so between neighbours on the first ring, so that somebody
    // on one place doesn't take up the next.
    const auto isTaken = [&](float x, float z) {
        return std::ranges::any_of(players, [&](const Player* other) {
            return other != this && other->Scene == at.Scene && other->DistanceTo(x, z) < apart * 0.7f;
        });
    };
    SceneStart free = at;
    // Ends as soon as the last place found is free. Places that can't be walked to are skipped,
    // and if all 24 tries fail, the last reachable one is used, or the start itself.
    for (int32_t i = 0; i < places * rings && isTaken(free.X, free.Z); i++) {
        // For i = 9 the place is 45 % 8 = 5, which is 225 degrees, and the ring is the second, 6
        // away.
        const float angle = float(i * step % places) * 2 * std::numbers::pi_v<float> / places,
                    away = apart * float(1 + i / places);
        const float x = at.X + away * std::cos(angle), z = at.Z + away * std::sin(angle);
        if (World.Rows.CanWalk(at.Scene, at.X, at.Z, x, z))
            free = {at.Scene, x, z};
    }
    GoTo(free.Scene, free.X, free.Z);
}

void Player::GoTo(uint8_t scene, float x, float z)
{
    if (LooksAround && Dead)
        Reliving::InPlace(*this);    // the client believes whoever comes into another scene to be alive
    // Others must forget the player now, or their LookAround would take it for already shown and
    // send no Appear at the new place.
    for (Player* const other : World.Players())
        if (other->Seen.erase(Crid))
            other->Send(GsMessages::DisactiveObj(Crid));
    // The old value tells whether the client comes from another place in the game or from outside.
    const bool inGame = std::exchange(LooksAround, false);
    Flies = false;
    // With nothing marked as seen, the next LookAround shows everything in range afresh.
    Seen.clear();
    Scene = scene;
    // Start and destination are set as well, so that no old way is left for Spawn to send.
    X = DestX = FromX = OnTheMap(x);
    Z = DestZ = FromZ = OnTheMap(z);
    Walking = false;
    _lastSeen = {X, Z, Covered};
    _putAt = World.Now;
    const EnterRoomType from = inGame ? EnterRoomType::FromLocalRoom : EnterRoomType::FromOutsideGame;
    Send(PlayerObjectBuilder::BuildEnterRoom(Spawn()).ToSPack(uint16_t(from), 0));
}

// Walker::PutAt must come first, since _lastSeen takes over the place it sets. The new _putAt
// gives the client time to hear of it before it is blamed again.
void Player::PutAt(float x, float z)
{
    Walker::PutAt(x, z);
    _lastSeen = {X, Z, Covered};
    _putAt = World.Now;
}

// World.Now counts in ms here: put somewhere at 5000, the client is held to it from 6001 on. While
// the scene loads it never is.
bool Player::KnowsItsPlace() const { return LooksAround && World.Now - _putAt > NewsMs; }
bool Player::KnowsItIsDead() const { return Dead && World.Now - _diedAt > NewsMs; }

/// The client moves first, and may be slower than the server reckons, but never faster.
bool Player::ComesTo(float x, float z)
{
    constexpr float Ahead = 6;
    if (Flies)
        return false;
    const float way = std::hypot(x - _lastSeen.X, z - _lastSeen.Z);
    // The first test allows a client slightly off the server's reckoning. The second allows one
    // that lags: if Covered grew by 30 since its last accepted place, it may be up to 36 from
    // there, even if the server has it further on.
    if (DistanceTo(x, z) <= Ahead || way <= Covered - _lastSeen.Covered + Ahead) {
        StandAt(x, z);
        _lastSeen = {X, Z, Covered};
        return true;
    }
    // Soon after being put somewhere the client may still speak of its old place, so the claim is
    // turned down without a complaint.
    if (KnowsItsPlace()) {
        Refuse(Zelk::Base::Format("says it is at ({0:0.0}, {1:0.0}), but can't have come there from ({2:0.0}, {3:0.0})", x, z, X,
                                  Z));
        PutAt(X, Z);
    }
    return false;
}

void Player::LookAround()
{
    for (WorldObject* const object : World.All()) {
        Player* const player = dynamic_cast<Player*>(object);
        // Players whose scene is still loading count as out of sight, however near.
        const bool here = object != this && DistanceTo(*object) <= SightRange && (!player || player->LooksAround);
        // The insert succeeds only for what wasn't shown yet. Appear goes before the way, so that
        // the client knows the object it is to move.
        if (here && Seen.insert(object->Crid).second) {
            Send(object->Appear());
            if (const Walker* const walker = dynamic_cast<Walker*>(object); walker && walker->Walking)
                Send(walker->Way());
            for (const auto& [_, area] : Area::All())
                if (player && area.Sighted)
                    area.Sighted(*this, *player);
        } else if (!here && Seen.erase(object->Crid)) {
            Send(GsMessages::DisactiveObj(object->Crid));
        }
    }
}

PlayerSpawn Player::Spawn() const
{
    // Mp of 0 or less is sent as the full amount, while Hp goes out as it is.
    PlayerSpawn spawn{.Crid = Crid,
                      .GlobalId = Who.GlobalId,
                      .Name = Who.Name,
                      .Profession = Who.Profession,
                      .Sex = Who.Sex,
                      .Hair = Who.Hair,
                      .Face = Who.Face,
                      .Level = uint8_t(Who.Level),
                      .Scene = SceneId(),
                      .X = X,
                      .Z = Z,
                      .Dir = Dir,
                      .DestX = DestX,
                      .DestZ = DestZ,
                      .MaxHP = MaxHp(),
                      .HP = Hp,
                      .MaxMP = MaxMp(),
                      .MP = Who.Mp > 0 ? Who.Mp : MaxMp(),
                      .Equipment = Bag::Shown(*this),
                      .Money = Who.Money,
                      .Exp = Who.Exp};
    // Areas describe last, when the fields above are filled in.
    for (const auto& [_, area] : Area::All())
        if (area.Describe)
            area.Describe(*this, spawn);
    return spawn;
}

void Player::ShowRadar(uint8_t scene)
{
    uint32_t count = 0;
    std::string marks;
    // Objects of other scenes get an empty mark, and marks without a name are left out.
    for (const WorldObject* const object : World.All())
        if (const Mark mark = object->Scene == scene ? object->OnRadar(*this) : Mark(); mark.NameText) {
            marks += ArchiveExtensions::Pack(object->Crid, object->X, object->Z, mark.NameText, mark.Picture);
            count++;
        }
    if (count == 0) {                                           // clients take no notice of an empty list
        marks = ArchiveExtensions::Pack(Crid, X, Z, 0u, -1);    // without a picture
        count++;
    }
    // The count goes out twice, as a parameter and ahead of the marks, so the marks are gathered
    // first.
    Send({FmiCmd::FMI_STOC_RADAR_QUERY_VIPLIST_RETURN, scene, uint16_t(count), 0, ArchiveExtensions::Pack(0, 0, count) + marks});
}

SPackMessage Player::Appear() const
{
    PlayerSpawn spawn = Spawn();
    // Only those who look on are told of the death this way; GoTo sends its own Spawn without it.
    spawn.IsDead = Dead;
    return PlayerObjectBuilder::BuildCreateObj(spawn, EnterRoomType::FromLocalRoom);
}

void Player::Tick(float seconds)
{
    Step(seconds);
    // Gates are tested after the step, at the new place, and not while a scene loads, or a player
    // standing in one would be sent off again at each tick.
    if (const Gate* const gate = LooksAround ? World.Rows.GateAt(Scene, X, Z) : nullptr)
        return GoTo(gate->To.Scene, gate->To.X, gate->To.Z);
    _sinceLook += seconds;
    // With ticks of 0.1 s the look comes at every third, when 0.3 has passed the 0.25.
    if (LooksAround && _sinceLook >= LookEvery) {
        _sinceLook = 0;
        LookAround();
    }
}

}
