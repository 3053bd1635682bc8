/*
 * Writes a rule table in its binary form: a short header, the pool of texts, the indexes, then the
 * rows. Text cells hold only a number into the pool, so the rows are written to a buffer of their
 * own first and fill the pool on the way. TableFolder puts such tables into a temporary folder as
 * files.
 */
#include "TestData/RuleTable.h"

#include "Base/Text.h"
#include "TestData/ByteWriter.h"

#include <algorithm>

namespace TestData {

namespace {

constexpr uint32_t Version = 2;
constexpr uint32_t GrowStep = 1024;
constexpr uint16_t Absent = 0xFFFF;

/// Gathers the texts of a table, each one once.
class Pool {
public:
    // Returns the text's place in the pool. A repeated text finds its old entry and gets the same
    // number; the map is keyed by the text as given, while the pool keeps it in GBK.
    int32_t At(const std::string& text)
    {
        const auto [place, isNew] = _places.emplace(text, int32_t(_texts.size()));
        if (isNew)
            _texts.push_back(Zelk::Base::ToGbk(text));
        return place->second;
    }
    void Write(ByteWriter& out) const
    {
        out.I32(0).I32(int32_t(_texts.size()));
        // A text that isn't empty has its length written twice, an empty one just a single 0.
        // Lengths count GBK bytes, not characters.
        for (const std::string& text : _texts) {
            out.I32(int32_t(text.size()));
            if (!text.empty())
                out.I32(int32_t(text.size())).Raw(text);
        }
    }

private:
    std::map<std::string, int32_t> _places;
    std::vector<std::string> _texts;
};

void WriteCell(ByteWriter& data, const RuleTable::Cell& cell, Pool& pool)
{
    if (const auto* whole = std::get_if<int32_t>(&cell))
        data.I32(*whole);
    else if (const auto* natural = std::get_if<uint32_t>(&cell))
        data.U32(*natural);
    else if (const auto* real = std::get_if<float>(&cell))
        data.F32(*real);
    else if (const auto* wide = std::get_if<int64_t>(&cell))
        data.I64(*wide);
    else
        data.I32(pool.At(std::get<std::string>(cell)));
}

// Writes the size of the cells, the cells packed together, then a 16-bit offset for each column.
// With three columns, an int32_t in column 0 and an int64_t in column 2 give size 12 and offsets
// 0, 0xFFFF, 4. Cells must start below 0xFFFF, which marks an absent one.
void WriteRow(ByteWriter& out, const RuleTable::Row& row, int32_t columns, Pool& pool)
{
    ByteWriter data;
    std::vector<uint16_t> offsets(columns, Absent);
    for (const auto& [column, cell] : row)
        if (cell.index() != 0) {
            offsets[column] = uint16_t(data.Bytes.size());
            WriteCell(data, cell, pool);
        }
    out.I32(int32_t(data.Bytes.size())).Raw(data.Bytes);
    for (const uint16_t offset : offsets)
        out.U16(offset);
}

}

RuleTable::RuleTable(std::initializer_list<std::initializer_list<Cell>> rows)
{
    for (const auto& cells : rows) {
        Row& row = Rows.emplace_back();
        int32_t column = 0;
        // An empty cell still uses up its column number, so the cells after it keep their places.
        for (const Cell& cell : cells)
            row[column++] = cell;
    }
}

std::string RuleTable::Bytes() const
{
    // Every row gets the same number of offsets, so the widest row decides. The map is sorted, so
    // its last key is the row's highest column: a row with only column 4 asks for 5.
    int32_t columns = std::max(ColumnCount, IdColumn + 1);
    for (const Row& row : Rows)
        if (!row.empty())
            columns = std::max(columns, row.rbegin()->first + 1);

    Pool pool;
    ByteWriter rows;
    for (const Row& row : Rows)
        WriteRow(rows, row, columns, pool);

    ByteWriter out;
    out.U32(Version).I32(IdColumn).I32(0).I32(columns);
    pool.Write(out);
    out.U32(uint32_t(Indexes.size()));
    for (const Index& index : Indexes) {
        out.U32(1).U32(index.BaseId).U32(GrowStep).U32(uint32_t(index.Rows.size()));
        for (const uint32_t row : index.Rows)
            out.U32(row);
    }
    out.U32(uint32_t(Rows.size())).Raw(rows.Bytes);
    return out.Bytes;
}

void TableFolder::Add(const std::string& file, const RuleTable& table)
{
    Zelk::Base::Files::Write(_folder.At() / file, table.Bytes());
}

}
