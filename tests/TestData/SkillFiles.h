/*
 * Declares the writers of skill records and joins whole tables from definitions or from records
 * already written.
 */
#pragma once

#include "GameData/Tables/SkillRecords.h"

#include <string>
#include <vector>

namespace TestData {

// The other side of the skill records' readers.
std::string Record(const Zelk::GameData::Tables::SkillDef& skill);
std::string Record(const Zelk::GameData::Tables::SkillUnitDef& unit);
std::string Record(const Zelk::GameData::Tables::SkillAttackDef& attack);
std::string Record(const Zelk::GameData::Tables::SkillDamageDef& damage);
std::string Record(const Zelk::GameData::Tables::SkillAppendAttackDef& attack, bool hasLoop);

std::string RecordTable(const std::vector<std::string>& records);

// For row types whose Record needs no second argument. SkillAppendAttackDef needs hasLoop, so its
// records are written singly and given to the overload above.
template <typename T>
std::string RecordTable(const std::vector<T>& rows)
{
    std::vector<std::string> records;
    for (const T& row : rows)
        records.push_back(Record(row));
    return RecordTable(records);
}

}
