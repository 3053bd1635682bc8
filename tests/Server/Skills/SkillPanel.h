#pragma once

#include "Features/Skills/ZelkSkillDef.h"
#include "Server/Core/Player.h"

/// What a character has learnt, by the same files that the client reads.
namespace Server::SkillPanel {

constexpr int32_t CloseErid = 0x7001, CastErid = 0x7002;    // of the normal attack, from near and from afar

struct Entry {
    const Zelk::Skills::ZelkSkillDef* Skill;
    const Zelk::Skills::ZelkSkillLevel* Level;
};

void Send(Player& player);
std::optional<Entry> Learnt(Player& player, int32_t erid);
bool HasLearnt(Player& player);    // any skill
std::vector<Entry> All(Player& player);
int32_t PassiveBonus(Player& player);    // per cent, on all damage

}
