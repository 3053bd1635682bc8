#pragma once

#include "Features/Skills/ZelkSkillDef.h"

#include <memory>

namespace Zelk::Engine {
struct Sprite;
}

/// The skills of one profession at a time, read on first use. What is unknown is null. Records stay good for ever, also after
/// a change of the profession.
namespace Zelk::Skills::ZelkSkillDb {

using Picture = std::shared_ptr<Engine::Sprite>;

constexpr const char* Resource = "Zelk/beceri_k6";
constexpr const char* AtlasResource = "Zelk/Icons/beceri_atlas_";
std::string ResourceFor(int32_t profession);

void Ensure();
void Reload();
bool UseProfession(int32_t profession);    // false: it has no file, and nothing changes
int32_t Profession();
const ZelkSkillDataFile& Data();
const ZelkSkillDataFile* DataFor(int32_t profession);

bool Loaded();
int32_t SkillCount();
int32_t IconCount();
int32_t NormalAttackSkill();
const std::string& Figure();

const std::vector<ZelkSkillSlotRow>& Slots();
const ZelkSkillSlotRow* SlotRow(int32_t slot);
const ZelkSkillDef* Skill(int32_t skillId);
const ZelkSkillLevel* Level(int32_t skillId, int32_t level);
const ZelkBulletRow* Bullet(int32_t bulletId);
const ZelkStateRow* ClassState(int32_t stateId);
const ZelkStateRow* State(int32_t stateId);    // of the class, else of the table of states

bool TryUnit(int32_t unitId, int32_t& skillId, int32_t& level);
const ZelkSkillLevel* LevelOfUnit(int32_t unitId);
const ZelkSkillLevel* LevelOfUnitFor(int32_t profession, int32_t unitId);

std::string Name(int32_t skillId, int32_t level);    // "#5" when there is none
Picture SkillIcon(int32_t skillId, int32_t level);
Picture SkillGrayIcon(int32_t skillId, int32_t level);
Picture Icon(int32_t iconId);
Picture StateIcon(int32_t stateId);

}
