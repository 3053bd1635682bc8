#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Items/Bag.h"

// Herbs and chests: who stays beside one for long enough gets what it holds. It is back after a while.

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {

struct BoxKind {
    uint32_t ExcelId, Actor, NameTextId;
    uint8_t GatherType;
    float Seconds, Scale;
    uint32_t Holds;
};
constexpr BoxKind Herb{60001, 402, 50'020'011, 0, 2, 1.4f, 411000}, Chest{60002, 401, 50'020'012, 3, 3, 1, 412000};

constexpr float Reach = 4;    // the client's 2, and what the server's walk may lag
constexpr float CrouchSeconds = 1, BackAfterSeconds = 30;

class Box final : public WorldObject {
public:
    Box(GameWorld& world, uint32_t crid, uint8_t scene, float x, float z, const BoxKind& kind)
        : WorldObject(world, crid, scene, x, z), _kind(kind)
    {}

    SPackMessage Appear() const override
    {
        return NpcObjectBuilder::BuildCreateObj({.Crid = Crid,
                                                 .ExcelId = _kind.ExcelId,
                                                 .ActorId = _kind.Actor,
                                                 .Kind = NpcKind::ItemBox,
                                                 .Scene = SceneId(),
                                                 .X = X,
                                                 .Z = Z,
                                                 .Scaling = _kind.Scale,
                                                 .NameTextId = _kind.NameTextId,
                                                 .BoxState = int8_t(_by != 0)});
    }

    void Touched(Player& player) override
    {
        if (_by != 0 || player.Dead || DistanceTo(player) > Reach)
            return;
        if (player.Walking)
            player.StandAt(player.DestX, player.DestZ);
        _left = CrouchSeconds + _kind.Seconds;
        SetBy(player.Crid);
        World.ToAll(player, GatherMessages::DoCollection(player.Crid, _kind.GatherType, _kind.Seconds, Crid));
    }

    void Tick(float seconds) override
    {
        if (_by == 0)
            return;
        Player* const player = World.Find<Player>(_by);
        if (!player || player->Dead || player->Walking || DistanceTo(*player) > Reach)
            return SetBy(0);
        if ((_left -= seconds) > 0)
            return;
        if (!Bag::GiveAll(*player, _kind.Holds, 1))
            return SetBy(0);
        World.After(BackAfterSeconds,
                    [&world = World, scene = Scene, x = X, z = Z, kind = _kind] { world.Add<Box>(scene, x, z, kind); });
        World.Remove(*this);
    }

private:
    void SetBy(uint32_t player)
    {
        _by = player;
        World.ToOthers(*this,
                       CombatMessages::UpdateObj({GatherMessages::StateBlock(_kind.Actor, Crid, SceneId().Raw, player != 0)}));
    }

    const BoxKind _kind;
    uint32_t _by = 0;    // who is at it
    float _left = 0;
};

void Plant(GameWorld& world)
{
    constexpr struct {
        uint8_t Scene;
        float X, Z;
        const BoxKind& Kind;
    } places[] = {{31, 243, 138, Herb}, {31, 233, 141, Herb}, {31, 196, 126, Herb}, {31, 232, 62, Chest},
                  {4, 184, 124, Herb},  {4, 196, 124, Chest}, {1, 604, 676, Herb}};
    if (world.Rows.MapOf(places[0].Scene))    // the built-in rows have no land for them
        for (const auto& place : places)
            world.Add<Box>(place.Scene, place.X, place.Z, place.Kind);
}

const Area gathering("Gathering", {.Begin = Plant});

}

}
