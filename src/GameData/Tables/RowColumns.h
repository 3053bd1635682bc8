#pragma once

#include "Base/Event.h"
#include "Base/Format.h"
#include "Base/TypeName.h"
#include "GameData/Tables/ExcelBinTable.h"

#include <array>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Says once in which columns of a rule table the members of a row type stand; reading and showing follow from it:
///
///     using Columns = RowColumns<SpecialTipRow, Cell<&SpecialTipRow::Id, 0>, Cell<&SpecialTipRow::GotoScene, 17>>;
namespace Zelk::GameData::Tables {

namespace Detail {

inline void ReadCell(const ExcelBinTable& table, int32_t row, int32_t column, int32_t& value)
{
    value = table.GetInt(row, column, value);
}
inline void ReadCell(const ExcelBinTable& table, int32_t row, int32_t column, uint32_t& value)
{
    value = table.GetUInt(row, column, value);
}
inline void ReadCell(const ExcelBinTable& table, int32_t row, int32_t column, float& value)
{
    value = table.GetFloat(row, column, value);
}
inline void ReadCell(const ExcelBinTable& table, int32_t row, int32_t column, bool& value)
{
    value = table.GetInt(row, column, value) != 0;
}
inline void ReadCell(const ExcelBinTable& table, int32_t row, int32_t column, std::string& value)
{
    value = table.GetString(row, column, value);
}

}

/// A member in its column. An absent cell leaves what a fresh row holds, unless `Absent` gives another value.
template <auto Member, int32_t Column, auto... Absent>
struct Cell {
    template <typename Row>
    static void Read(const ExcelBinTable& table, int32_t row, Row& into)
    {
        if constexpr (sizeof...(Absent) > 0)
            ((into.*Member = Absent), ...);
        Detail::ReadCell(table, row, Column, into.*Member);
    }
};

/// An array whose entries stand in every `Step`th column from `First` on.
template <auto Member, int32_t First, int32_t Step = 1, auto... Absent>
struct CellArray {
    template <typename Row>
    static void Read(const ExcelBinTable& table, int32_t row, Row& into)
    {
        if constexpr (sizeof...(Absent) > 0)
            ((into.*Member).fill(Absent), ...);
        int32_t column = First;
        for (auto& value : into.*Member) {
            Detail::ReadCell(table, row, column, value);
            column += Step;
        }
    }
};

using ShownMember = std::pair<std::string_view, Base::FormatValue>;

/// "ExchangeRow { Id = 1, ItemId = 411000 }"
std::string ShowRow(std::string_view type, const std::vector<ShownMember>& members);

template <typename Row, typename... Cells>
struct RowColumns {
    static Row Read(const ExcelBinTable& table, int32_t row)
    {
        Row read;
        (Cells::Read(table, row, read), ...);
        if constexpr (KnowsItsIndex)
            read.RowIndex = row;
        return read;
    }

    /// For log lines. `more` are members that no column holds.
    static std::string Show(const Row& row, std::initializer_list<ShownMember> more = {})
    {
        std::vector<ShownMember> members = {Member(row, Cells())...};
        members.insert(members.end(), more);
        if constexpr (KnowsItsIndex)
            members.emplace_back("RowIndex", row.RowIndex);
        return ShowRow(Base::TypeName<Row>(), members);
    }

private:
    static constexpr bool KnowsItsIndex = requires(Row row) { row.RowIndex; };

    template <auto M, int32_t Column, auto... Absent>
    static ShownMember Member(const Row& row, Cell<M, Column, Absent...>)
    {
        constexpr std::string_view name = Base::MethodName<M>();
        return {name.substr(name.rfind(':') + 1), row.*M};
    }
};

/// All rows of a rule table, in file order.
template <typename Row>
std::vector<Row> ReadRows(const ExcelBinTable& table)
{
    std::vector<Row> rows;
    rows.reserve(table.RowCount());
    for (int32_t r = 0; r < table.RowCount(); r++)
        rows.push_back(Row::Read(table, r));
    return rows;
}

}
