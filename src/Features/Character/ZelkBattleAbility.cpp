/*
 * Works out battle power in two layers. The functions in the unnamed namespace collect raw numbers
 * from the inventory, skills and tables, and the term functions at the end turn plain arguments
 * into scores without touching game state. Current joins both: it gathers each part and passes
 * them to Sum. Where a sum is cut to 32 bits or a fraction dropped is part of the result, so
 * moving a Wrap or Ftol changes the number.
 */
#include "Features/Character/ZelkBattleAbility.h"

#include "Base/Log.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkXingHun.h"
#include "Features/Forge/ZelkZtlCard.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Items/ZelkItemTipData.h"
#include "Features/Skills/ZelkSkills.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "GameData/Tables/SkillTables.h"

namespace Zelk::Character::ZelkBattleAbility {

using Game::ZelkFormulaCfg;
using Items::ZelkInventory;
namespace ZelkClientData = Game::ZelkClientData;
namespace ZelkPanels = Items::ZelkPanels;

namespace {

// Skills stays null when its files can't be read, so it must be tested before use; LevelBonus is
// merely empty when its table is missing.
struct Tables {
    std::map<int32_t, int32_t> LevelBonus;
    std::shared_ptr<const GameData::Tables::SkillLevels> Skills;
};

Tables LoadTables()
{
    constexpr int32_t levelColumn = 0, bonusColumn = 26;
    Tables tables;
    // Rows whose level is negative or unreadable are skipped, and emplace keeps the first row if a
    // level occurs twice.
    if (const auto levels = ZelkClientData::Table("Role_LevelUpInfo"))
        for (int32_t row = 0; row < levels->RowCount(); row++)
            if (const int32_t level = levels->GetInt(row, levelColumn, -1); level >= 0)
                tables.LevelBonus.emplace(level, levels->GetInt(row, bonusColumn, 0));
    // Catching here lets the level bonuses read above survive a failure of the skill files.
    try {
        tables.Skills = Items::ZelkItemTipData::Skills(Formats::IO::InAnyCase(ZelkClientData::Folder(), "erdata/Data").string());
    } catch (const Base::MissingFile&) {    // then no skill counts
    } catch (const Base::Error& error) {
        Base::Log::Warning("[KAR.GUCU] tablolar: {0}", error.what());
    }
    return tables;
}

ZelkClientData::Cached<Tables> tables(&LoadTables);

// Keeps the low 32 bits: 2147483648 becomes -2147483648.
int32_t Wrap(int64_t value) { return int32_t(value); }
// Divides in 64 bits because INT32_MIN / -1 doesn't fit in 32. A divisor of 0 yields 0.
int32_t Share(int32_t value, int32_t divisor) { return divisor == 0 ? 0 : Wrap(int64_t(value) / divisor); }

// Needs item.Raw to be set, which ValueOfEquipment checks before calling. Stones without a row in
// the card table are left out, and an item without a definition counts as need level 0, which
// skips the level factor.
int32_t ValueOfWorn(const Items::ZelkItem& item)
{
    const auto& record = *item.Raw;
    std::vector<Gem> gems;
    for (const auto& gem : record.Gems)
        gems.push_back({gem.HoleIndex, int32_t(gem.ExcelId)});
    Numbers stones;
    for (const int32_t stone : StoneIds(record.CardHoleCount, gems))
        if (const auto* const row = Ztl::ZelkZtlCard::Params().Row(stone))
            stones.push_back(row->Valuation);
    return EquipValuation(record.MatchingLevel, record.LevelupItemLevel,
                          SonLevel({record.EffectId.begin(), record.EffectId.end()}, record.SubEffectFlag),
                          item.Def() ? item.Def()->NeedLevel : 0, stones);
}

int32_t ValueOfEquipment(const ZelkInventory& inventory)
{
    constexpr int32_t cells = 21;
    int64_t sum = 0;
    // The WarSoul cell is passed over because ValueOfWarFlag scores it by another formula, and Sum
    // weighs it differently.
    for (int32_t cell = 0; cell < cells; cell++)
        if (const Items::ItemPtr item = inventory.Equipped(cell); item && item->Raw && cell != Items::ZelkDressPos::WarSoul)
            sum += ValueOfWorn(*item);
    return Wrap(sum);
}

int32_t ValueOfWarFlag(const ZelkInventory& inventory)
{
    const Items::ItemPtr flag = inventory.Equipped(Items::ZelkDressPos::WarSoul);
    const auto pairs = ZelkFormulaCfg::GetFloatArray("CHAT_ITEM_BACKFLAG_SCORE"_key, 64, 0);
    if (!flag || !flag->Raw || !pairs)
        return 0;
    const auto& record = *flag->Raw;
    return ZhanHun({record.EffectId.begin(), record.EffectId.end()}, {record.EffectValue.begin(), record.EffectValue.end()},
                   *pairs);
}

int64_t ValueOfStarSouls(const ZelkInventory& inventory)
{
    int64_t sum = 0;
    // Pages are scored one by one, so a page that StarScore sets to 0 doesn't spoil the others.
    // Counting up relies on consecutive panel numbers.
    for (int32_t panel = ZelkPanels::StarPage1; panel <= ZelkPanels::StarPage7; panel++) {
        const auto soulAt = [&](int32_t x, int32_t y) {
            const Items::ItemPtr soul = inventory.At(panel, x, y);
            return soul ? std::optional(soul->ExcelId) : std::nullopt;
        };
        sum += StarScore(soulAt, &XingHun::ZelkXingHun::Valuation);
    }
    return sum;
}

int32_t ValueOfPets(const ZelkInventory& inventory, int32_t valuationToFight)
{
    std::vector<Pet> pets;
    for (int32_t cell = 0; cell < 3; cell++)
        if (const Items::ItemPtr item = inventory.At(ZelkPanels::HousecarlEquip, cell, 0); item && item->Raw && item->Raw->Hire)
            pets.push_back({item->ExcelId, item->Raw->Hire->PiPeiNum});
    return Housecarl(pets, JiLian::ZelkJiLian::MatchRows, valuationToFight);
}

int32_t ValueOfSkills()
{
    int64_t sum = 0;
    if (const auto& skills = Skills::ZelkSkills::Instance)
        for (const Skills::ZelkSkillSlot* slot : skills->ListedSlots())
            sum += SkillFight(slot->Row->skillId, slot->DisplayLevel());
    return Wrap(sum);
}

}

// Without an inventory, skills and level still count and the other parts are 0.
int32_t Current(int32_t level)
{
    const int32_t divisor = ZelkFormulaCfg::Get("ValustionToFight"_key, 8);
    const auto& inventory = ZelkInventory::Instance;
    if (!inventory)
        return Sum(0, divisor, 0, 0, ValueOfSkills(), LevelAdd(level), 0, 0);
    return Sum(ValueOfEquipment(*inventory), divisor, ValueOfWarFlag(*inventory), ValueOfPets(*inventory, divisor),
               ValueOfSkills(), LevelAdd(level), ZelkFormulaCfg::GetFloat("AuguryPoint"_key, 0.5f), ValueOfStarSouls(*inventory));
}

bool TablesLoaded() { return !tables->LevelBonus.empty() && tables->Skills; }
int32_t LevelAdd(int32_t level) { return tables->LevelBonus.contains(level) ? tables->LevelBonus.at(level) : 0; }

// An unknown skill, an index past its units or a missing unit gives no value, which SkillTerm
// turns into 0.
int32_t SkillFight(int32_t skillId, int32_t level1)
{
    const auto* skill = tables->Skills ? tables->Skills->Skills.Find(skillId) : nullptr;
    return SkillTerm(level1, [&](int32_t index) {
        const auto* unit =
            skill && size_t(index) < skill->UnitIds.size() ? tables->Skills->Units.Find(skill->UnitIds[size_t(index)]) : nullptr;
        return unit ? std::optional(int32_t(unit->FightAbility)) : std::nullopt;
    });
}

// ---- the terms

int32_t Sum(int32_t equipment, int32_t valuationToFight, int32_t warFlag, int32_t pets, int32_t skills, int32_t levelAdd,
            float auguryWeight, int64_t starSouls)
{
    // The flag counts a quarter and the equipment is divided first. A flag of 100 and equipment of
    // 800 with divisor 8 give 25 + 100 = 125.
    const int32_t worn = Ftol(warFlag * 0.25 + Share(equipment, valuationToFight));
    // The whole terms wrap together before the star souls are added. With 125 worn, pets 10,
    // skills 20, level 30 and 7 star souls at 0.5, this is 185 + 3.5, cut to 188. A result too
    // large for Ftol comes back as INT32_MIN and so ends as 0.
    return std::max(Ftol(double(auguryWeight) * double(starSouls) + Wrap(int64_t(pets) + skills + levelAdd + worn)), 0);
}

// Star 3, refine 2, son 2, need level 25 and one stone of 50: 2.25 * (14 + 29) * 0.4 is cut to 38,
// the stars add 3 * 3 * 16 = 144, the level factor doubles 182 to 364, and the stone makes it 414.
// Stones come last so that the factor doesn't multiply them. Star 0 has the same base as star 1.
int32_t EquipValuation(int32_t star, int32_t refine, int32_t son, int32_t needLevel, const Numbers& stoneValuations)
{
    int64_t value = Ftol(PowInt(1.5, refine) * (StarBase(star == 0 ? 0 : star - 1) + 29) * 0.4);
    value = Wrap(value + int64_t(star) * (son * (son + 1) / 2) * 16);
    // The factor is cut to a whole number: 1 for levels 10 to 19, 2 for 20 to 29, 3 for 30 to 39.
    if (needLevel >= 10)
        value *= Ftol(PowInt(1.5, needLevel / 10));
    for (const int32_t stone : stoneValuations)
        value += stone;
    return Wrap(value);
}

int32_t SonLevel(const Numbers& effectIds, uint32_t subEffectFlag)
{
    int32_t count = 0;
    // Counts the effect slots 16 to 20 whose own bit is set and whose id isn't -1. Bits 16 and 17
    // set with -1 in slot 17 give 1. A shorter list ends the loop early.
    for (size_t slot = 16; slot < std::min<size_t>(21, effectIds.size()); slot++)
        count += (subEffectFlag >> slot & 1) && effectIds[slot] != -1;
    return count;
}

// Gives at most one stone for each hole, in hole order. Only the first four gems are looked at,
// from the back, so the later of two in the same hole wins: (2, 7), (1, 5), (2, 9) with two holes
// give 5, 9.
Numbers StoneIds(int32_t holeCount, const std::vector<Gem>& gems)
{
    constexpr int32_t mostHoles = 4;
    Numbers stones;
    for (int32_t hole = 1; hole <= std::min(holeCount, mostHoles); hole++)
        for (size_t i = std::min<size_t>(gems.size(), mostHoles); i-- > 0;)
            if (gems[i].HoleIndex == hole) {
                stones.push_back(gems[i].ExcelId);
                break;
            }
    return stones;
}

float BackFlagScore(const std::vector<float>& pairs, int32_t effectId)
{
    // The list alternates id and score. At most 32 pairs are read, the first match wins, and an
    // odd number at the end is ignored.
    for (size_t i = 0; i + 1 < std::min<size_t>(pairs.size(), 64); i += 2)
        if (pairs[i] == float(effectId))
            return pairs[i + 1];
    return 0;
}

int32_t ZhanHun(const Numbers& effectIds, const std::vector<float>& values, const std::vector<float>& pairs)
{
    int32_t score = 0;
    // The running score is cut after each effect, not once at the end: two effects worth 1.5 give
    // 1, then 2.5 cut to 2. Effects with an id of 0 or less add nothing.
    for (size_t i = 0; i < std::min<size_t>({8, effectIds.size(), values.size()}); i++)
        if (effectIds[i] > 0)
            score = Ftol(double(values[i]) * BackFlagScore(pairs, effectIds[i]) + score);
    return score;
}

int32_t SkillTerm(int32_t level1, const std::function<std::optional<int32_t>(int32_t)>& fightAtUnitIndex)
{
    // Level n reads index n - 1, except that level 31 reads 29, the same as level 30. Levels above
    // 50 stay at index 49.
    return level1 <= 0 ? 0 : fightAtUnitIndex(level1 == 31 ? 29 : std::min(level1 - 1, 49)).value_or(0);
}

int64_t StarScore(const std::function<std::optional<int32_t>(int32_t, int32_t)>& soulAt,
                  const std::function<std::optional<int64_t>(int32_t)>& valuationOf)
{
    constexpr int32_t side = 3, mostSouls = 5;
    int64_t sum = 0;
    // Walks the 3 by 3 page row by row, so cell 5 is x 2, y 1, and stops after five souls.
    for (int32_t cell = 0, souls = 0; cell < side * side && souls < mostSouls; cell++)
        if (const auto soul = soulAt(cell % side, cell / side)) {
            const auto value = valuationOf(*soul);
            // One soul without a valuation voids the whole page, including what was already added.
            if (!value)
                return 0;
            sum += *value;
            souls++;
        }
    return sum;
}

int32_t Housecarl(const std::vector<Pet>& pets, const std::vector<std::array<int32_t, 8>>& matchRows, int32_t valuationToFight)
{
    constexpr size_t stepColumn = 2, valueColumn = 7;
    int64_t sum = 0;
    for (const Pet& pet : pets) {
        // A fifth of PiPeiNum, with 0 raised to 1. Values of -5 and below stay negative and are
        // skipped, as are ids outside 490000 to 499999.
        const int32_t need = pet.PiPeiNum / 5 == 0 ? 1 : pet.PiPeiNum / 5;
        if (pet.ExcelId / 10'000 != 49 || need < 1)
            continue;
        int64_t reached = 0;
        // Adds up the steps until they cover the need, then takes the first row from there with a
        // value other than 0. A PiPeiNum of 75 needs 15, so steps of 10 and 10 stop at the second
        // row. If the rows run out, the pet adds nothing.
        for (const auto& row : matchRows)
            if ((reached += row[stepColumn]) >= need && row[valueColumn] != 0) {
                sum += Share(row[valueColumn], valuationToFight);
                break;
            }
    }
    return Wrap(sum);
}

int32_t StarBase(int32_t index)
{
    constexpr int32_t bases[] = {4, 7, 14, 29, 61, 112, 7999, 8999, 9999};
    // A negative index becomes a huge size_t, so this one test covers both ends.
    return size_t(index) < std::size(bases) ? bases[index] : 0;
}

double PowInt(double base, int32_t exponent)
{
    double power = 1;
    // Squares the base and multiplies in the powers whose bit is set: 1.5 to the 5th is 1.5 *
    // 5.0625. The 64-bit count is needed because the absolute value of INT32_MIN doesn't fit in 32
    // bits.
    for (int64_t left = std::abs(int64_t(exponent)); left > 0; left /= 2, base *= base)
        if (left % 2)
            power *= base;
    return exponent < 0 ? 1 / power : power;
}

// NaN fails the comparison and so gives INT32_MIN too. Without the test, casting a number that
// doesn't fit would be undefined.
int32_t Ftol(double value) { return std::abs(value) < 2147483648.0 ? int32_t(value) : INT32_MIN; }

}
