/*
 * Lays out the sheet of states as column positions, a typed row and a table of rows, where three
 * groups of four columns each hold two effects with their places.
 */
#pragma once

#include "GameData/Tables/RawTable.h"

namespace Zelk::GameData::Tables {

struct StateListColumns {
    // The positions run from 0 to 19. A new column belongs where the sheet has it, directly before
    // Count only if it is the last.
    enum : int32_t {
        StateId, IsAvail, Type,
        BeUserEffect1, BeUserPlace1, BeUserEffect2, BeUserPlace2,
        DieEffect1, DiePlace1, DieEffect2, DiePlace2,
        UserEffect1, UserPlace1, UserEffect2, UserPlace2,
        IconId, IconId2, TooltipId, InceptYaw, TooltipNameId,
        Count
    };
};

/// A state that a skill can put on a fighter, with the names and places of its effects.
struct StateRow {
    int32_t StateId = -1;
    bool IsAvail = true;
    int32_t Type = -1;
    // Effects are named by text, so the default is the string "-1" and not a number. A test with
    // empty() doesn't recognise it.
    std::string BeUserEffect1 = "-1";
    int32_t BeUserPlace1 = -1;
    std::string BeUserEffect2 = "-1";
    int32_t BeUserPlace2 = -1;
    std::string DieEffect1 = "-1";
    int32_t DiePlace1 = -1;
    std::string DieEffect2 = "-1";
    int32_t DiePlace2 = -1;
    std::string UserEffect1 = "-1";
    int32_t UserPlace1 = -1;
    std::string UserEffect2 = "-1";
    int32_t UserPlace2 = -1;
    int32_t IconId = -1;
    int32_t IconId2 = -1;
    int32_t TooltipId = -1;
    int32_t InceptYaw = 0;
    int32_t TooltipNameId = -1;
    // Takes part in the comparison below, so two rows with equal cells but different indexes are
    // unequal.
    int32_t RowIndex = -1;    // in the file

    static StateRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const StateRow&) const = default;
    std::string ToString() const;
};

class StateListTable : public RawTable<StateListTable, StateRow> {
public:
    static constexpr const char* FileName = "statelist.bin";

    using RawTable::RawTable;
};

}
