/*
 * Looks an object id up among the players first and asks for an NPC only when none has it, which
 * keeps at most one of the two references set.
 */
#include "Game/Client/UnitInView.h"

namespace Zelk::Game {

using Engine::Ref;

UnitInView UnitInView::Find(const ZelkGameClient& client, uint32_t crid)
{
    if (const Ref<ZelkAvatar> player = Player(client, crid))
        return {player, nullptr};
    return {nullptr, client.FindNpc(crid)};
}

Ref<ZelkAvatar> UnitInView::Player(const ZelkGameClient& client, uint32_t crid)
{
    return client.Self && client.Self->crid == crid ? client.Self : OtherPlayer(client, crid);
}

Ref<ZelkAvatar> UnitInView::OtherPlayer(const ZelkGameClient& client, uint32_t crid)
{
    // Find yields a pointer to the stored reference, which may itself be unset; callers get null
    // either way.
    const auto* other = client.Others.Find(crid);
    return other ? *other : nullptr;
}

Ref<Engine::Node> UnitInView::Node() const { return Npc ? &Npc->MyNode() : Avatar ? &Avatar->MyNode() : nullptr; }

}
