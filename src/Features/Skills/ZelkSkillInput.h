#pragma once

#include "Base/Refusal.h"
#include "Features/Skills/ZelkSkills.h"

/// Uses a skill as a key or a click asks for it: one for the ground goes where the pointer is.
namespace Zelk::Skills::ZelkSkillInput {

using Base::Vec2;
using Client = Ref<Game::ZelkGameClient>;

Base::Refusal Use(const Ref<ZelkSkills>& skills, int32_t slot);
Base::Refusal Use(const Ref<ZelkSkills>& skills, int32_t slot, Vec2 point);
bool TargetedUse(const Ref<ZelkSkills>& skills, const ZelkSkillSlot* slot);    // on who is selected, rather than at a point
Base::Refusal Ground(const Ref<ZelkSkills>& skills, const ZelkSkillSlot& slot, Vec2 point);
Vec2 MouseOnPos(const Client& client);    // the last ground that was under the pointer

Ref<Game::ZelkNpc> Target(const Ref<ZelkSkills>& skills);
bool Attackable(const ZelkSkillSlot* slot, const Ref<Game::ZelkNpc>& npc);

// The skill that takes the character to another place at once.
void Blink(const Client& client, const ZelkSkillLevel* level, Vec2 point);
std::optional<Vec2> WinkSpot(const Client& client, Vec2 from, Vec2 point, float range);
bool HasWay(const Client& client, Vec2 from, Vec2 to);    // true without a path finder
inline int32_t Blinks = 0;

}
