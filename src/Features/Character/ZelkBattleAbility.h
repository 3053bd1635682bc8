#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

/// The own character's battle power: one number for its equipment, skills, star souls, pets and level. Sums wrap at 32 bits, as
/// the server's do.
namespace Zelk::Character::ZelkBattleAbility {

int32_t Current(int32_t level);
bool TablesLoaded();
int32_t LevelAdd(int32_t level);
int32_t SkillFight(int32_t skillId, int32_t level1);    // levels count from 1

struct Gem {
    int32_t HoleIndex = 0, ExcelId = 0;
};
struct Pet {
    int32_t ExcelId = 0, PiPeiNum = 0;
};
using Numbers = std::vector<int32_t>;

int32_t EquipValuation(int32_t star, int32_t refine, int32_t son, int32_t needLevel, const Numbers& stoneValuations);
int32_t SonLevel(const Numbers& effectIds, uint32_t subEffectFlag);
Numbers StoneIds(int32_t holeCount, const std::vector<Gem>& gems);
float BackFlagScore(const std::vector<float>& pairs, int32_t effectId);
int32_t ZhanHun(const Numbers& effectIds, const std::vector<float>& values, const std::vector<float>& pairs);
int32_t SkillTerm(int32_t level1, const std::function<std::optional<int32_t>(int32_t index)>& fightAtUnitIndex);
int64_t StarScore(const std::function<std::optional<int32_t>(int32_t x, int32_t y)>& soulAt,
                  const std::function<std::optional<int64_t>(int32_t soul)>& valuationOf);
int32_t Housecarl(const std::vector<Pet>& pets, const std::vector<std::array<int32_t, 8>>& matchRows, int32_t valuationToFight);
int32_t Sum(int32_t equipment, int32_t valuationToFight, int32_t warFlag, int32_t pets, int32_t skills, int32_t levelAdd,
            float auguryWeight, int64_t starSouls);

int32_t StarBase(int32_t index);
double PowInt(double base, int32_t exponent);
int32_t Ftol(double value);    // towards zero; the lowest number for what doesn't fit

}
