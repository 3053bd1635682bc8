/*
 * Parses arbitrary bytes as each kind of skill record table and looks up the rows that come out.
 * Seeds holds small tables whose ids refer to one another, and Run tries an input with six row
 * readers in turn.
 */
#include "Fuzz/Fuzz.h"
#include "GameData/Tables/SkillTables.h"
#include "TestData/SkillFiles.h"

using namespace Zelk::GameData::Tables;

namespace {

// Record is deduced from the reader's return type, so a call needs to name just the reader.
template <typename Record>
void Read(std::string_view input, Record (*read)(Zelk::Formats::IO::ByteReader&))
{
    Fuzz::MayRefuse([&] {
        const auto table = ExcelRecordTable<Record>::Parse(input, read, [](const Record& record) { return uint32_t(record.Id); });
        // Looking up each row by its own id runs the index on whatever ids the input gave,
        // repeated ones included.
        for (const Record& record : table.Rows())
            table.Find(uint32_t(record.Id));
    });
}

}

std::vector<std::string> Fuzz::Seeds()
{
    return {TestData::RecordTable(std::vector<SkillDef>{{.Id = 1, .UnitIds = {10}}, {.Id = 2}}),
            TestData::RecordTable(std::vector<SkillUnitDef>{{.Id = 10, .AttackIds = {20, 21}}}),
            TestData::RecordTable(std::vector<SkillAttackDef>{{.Id = 20, .Damages = {{30, 0.5f}}}, {.Id = 21}}),
            TestData::RecordTable(std::vector<SkillDamageDef>{{.Id = 30}}),
            TestData::RecordTable({TestData::Record(SkillAppendAttackDef{.Id = 5}, true)})};
}

void Fuzz::Run(std::string_view input)
{
    Read(input, SkillDef::Read);
    Read(input, SkillUnitDef::Read);
    Read(input, SkillAttackDef::Read);
    Read(input, SkillDamageDef::Read);
    // This record has two row readers, so the input is tried with both.
    Read(input, SkillAppendAttackDef::ReadIntone);
    Read(input, SkillAppendAttackDef::ReadEndAttack);
}
