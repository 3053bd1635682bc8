#include "Server/Skills/SkillPanel.h"

#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/SkillMessages.h"

namespace Server {

using namespace Zelk::Protocol::Game;

/// Everybody can strike: from near, and from afar in the professions that cast.
void SkillPanel::Send(Player& player)
{
    constexpr size_t CloseSlot = CombatMessages::CloseSkillSlot, CastSlot = 65;
    constexpr int32_t CloseErid = 0x7001, CastErid = 0x7002;
    std::vector<SkillMessages::Skill> slots(SkillMessages::SkillSlots, {.Id = -1, .Level = -1});
    slots[CloseSlot] = {.Id = CloseErid, .Level = 1};
    slots[CastSlot] = {.Id = CastErid, .Level = 1};
    player.Send(SkillMessages::SkillList(slots));
}

}
