/*
 * Reads question and answer pairs from the first two columns of a table and looks answers up by
 * question id.
 */
#include "GameData/Tables/AnswerTable.h"

#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::GameData::Tables {

AnswerTable AnswerTable::Load(const std::filesystem::path& tablesDir)
{
    const ExcelBinTable table = ExcelBinTable::Load(tablesDir / FileName);
    std::vector<std::pair<int32_t, int32_t>> pairs;
    for (int32_t row = 0; row < table.RowCount(); row++)
        pairs.emplace_back(table.GetInt(row, 0, -1), table.GetInt(row, 1, -1));
    return AnswerTable(pairs);
}

AnswerTable::AnswerTable(const std::vector<std::pair<int32_t, int32_t>>& pairs) : _answers(pairs.begin(), pairs.end()) {}

int32_t AnswerTable::Raw(int32_t id) const
{
    const auto answer = _answers.find(id);
    // A question that is missing and one whose stored answer is -1 look the same to the caller.
    return answer == _answers.end() ? -1 : answer->second;
}

}
