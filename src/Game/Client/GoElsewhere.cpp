/*
 * Gives up whatever was pending, be it a talk, a follow, a fight, a skill or loot, so that no old
 * plan competes with a new order. Systems that do not exist are passed over.
 */
#include "Game/Client/GoElsewhere.h"

#include "Features/Combat/ZelkCombat.h"
#include "Features/Items/ZelkGroundItems.h"
#include "Features/Skills/ZelkSkills.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkFollow.h"

namespace Zelk::Game {

void GoElsewhere(ZelkGameClient& client, std::string_view reason)
{
    client.PendingTalk = nullptr;
    ZelkFollow::Stop(reason);
    if (client.combat)
        client.combat->CancelEngage();
    if (const auto& skills = Skills::ZelkSkills::Instance)
        skills->CancelApproach();
    if (const auto& ground = Items::ZelkGroundItems::Instance)
        ground->Pending = nullptr;
}

}
