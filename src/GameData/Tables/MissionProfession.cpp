/*
 * Maps a profession to its reward slot and script class through one constant table indexed by the
 * profession.
 */
#include "GameData/Tables/MissionProfession.h"

#include <array>

namespace Zelk::GameData::Tables::MissionProfession {

namespace {

struct Rule {
    int32_t AwardSlot = -1;
    int32_t PlayerScriptClass = 650052;
};

// The position is the profession, so order matters. The empty entries at 3, 7 and 11 take Rule's
// defaults, -1 and 650052.
constexpr std::array<Rule, 15> Rules = {{
    {5, 650041}, {1, 650042}, {7, 650043}, {},
    {3, 650044}, {9, 650045}, {11, 650052}, {},
    {4, 650046}, {0, 650047}, {6, 650048}, {},
    {2, 650049}, {8, 650050}, {10, 650051},
}};

Rule RuleOf(int32_t profession)
{
    // Numbers outside 0 to 14 get those same defaults.
    return profession >= 0 && profession < int32_t(Rules.size()) ? Rules[profession] : Rule();
}

}

int32_t AwardSlot(int32_t profession)
{
    return RuleOf(profession).AwardSlot;
}

int32_t PlayerScriptClass(int32_t profession)
{
    return RuleOf(profession).PlayerScriptClass;
}

}
