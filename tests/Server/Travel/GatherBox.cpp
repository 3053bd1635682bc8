/*
 * Runs the timed taking of an object that one player at a time can claim. Touched makes the claim
 * and starts the countdown; Tick counts down and gives the claim up when the player is gone, dies,
 * walks or gets too far away, while Disturb drops it from outside. At zero Yield decides: the box
 * is removed if it gave its content and freed if not.
 */
#include "Server/Travel/GatherBox.h"

#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/GatherMessages.h"
#include "Protocol/Game/World/NpcObjectBuilder.h"
#include "Server/Core/Area.h"
#include "Server/Core/Spoken.h"
#include "Server/Items/Bag.h"

namespace Server {

using namespace Zelk::Protocol::Game;

namespace {
/// Spares each blow of a fight the search for a box.
struct Hands {
    bool MayGather = false;    // since they were last disturbed
};
}

SPackMessage GatherBox::Appear() const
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

void GatherBox::Touched(Player& player)
{
    constexpr float CrouchSeconds = 1;
    if (_by != 0 || player.Dead || DistanceTo(player) > Reach)
        return;
    if (_kind.Needs != 0 && Bag::Count(player.Who, _kind.Needs) == 0)    // a shoal; nothing else needs anything
        return player.Call(Spoken("Önce bir olta al.", "You need a fishing rod first."));
    // Tick drops a gatherer who walks, so he is put at the end of his way first.
    if (player.Walking)
        player.StandAt(player.DestX, player.DestZ);
    // The crouching comes on top: a box of 2 seconds takes 3.
    _left = CrouchSeconds + _kind.Seconds;
    SetBy(player.Crid);
    player.More.Get<Hands>().MayGather = true;
    World.ToAll(player, GatherMessages::DoCollection(player.Crid, _kind.GatherType, _kind.Seconds, Crid));
}

void GatherBox::Tick(float seconds)
{
    if (_by == 0)
        return;
    Player* const player = World.Find<Player>(_by);
    if (!player || player->Dead || player->Walking || DistanceTo(*player) > Reach)
        return SetBy(0);
    if ((_left -= seconds) > 0)
        return;
    if (!Yield(*player))
        return SetBy(0);
    World.Remove(*this);
}

void GatherBox::Disturb(Player& player)
{
    // May still be set after Tick has freed the box by itself; the search then just finds nothing.
    if (!std::exchange(player.More.Get<Hands>().MayGather, false))
        return;
    for (GatherBox* const box : player.World.All<GatherBox>())
        if (box->_by == player.Crid)
            box->SetBy(0);
}

// Changes of the claim go through here, so that the others are told whether the box is taken.
void GatherBox::SetBy(uint32_t player)
{
    _by = player;
    World.ToOthers(*this, CombatMessages::UpdateObj({GatherMessages::StateBlock(_kind.Actor, Crid, SceneId().Raw, player != 0)}));
}

}
