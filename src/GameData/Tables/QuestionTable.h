/*
 * Holds the exam questions with their answers and rewards, in file order.
 */
#pragma once

#include "GameData/Tables/KeyedTable.h"

#include <array>

namespace Zelk::GameData::Tables {

/// A question of the exam, with its rewards.
struct QuestionRow {
    // Becomes -1, not 0, when the cell is absent.
    int32_t Id = 0;
    int32_t TextId = -1;                                          // in Question.bin
    std::array<int32_t, 6> Options = {-1, -1, -1, -1, -1, -1};    // text ids; -1: no option
    int32_t Exp = -1;
    int32_t Money = -1;
    int32_t Pearl = -1;
    int32_t Prestige = -1;
    int32_t Item = -1;

    int32_t OptionCount() const;

    static QuestionRow Read(const ExcelBinTable& table, int32_t row);
};

// Rows with a repeated id stay in Rows and in Count, but Find gives only the first.
class QuestionTable : public KeyedTable<QuestionTable, QuestionRow, &QuestionRow::Id, Repeated::Stays> {
public:
    static constexpr const char* FileName = "Question_table.bin";
    using KeyedTable::KeyedTable;
};

}
