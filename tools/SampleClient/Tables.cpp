/*
 * Turns each "X.bin.tsv" into a binary rule table. One TableMaker serves one file name: it parses
 * the heading of each fragment into columns, then makes typed cells from the rows below and keeps
 * them in a RuleTable until Bytes is asked for. Cells of shown text go into the shared Texts, and
 * the table keeps only their id. So this must run before the texts are written or looked up.
 */
#include "Tables.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Format.h"
#include "Base/Numbers.h"
#include "TestData/RuleTable.h"

#include <optional>
#include <set>

namespace SampleClient {

using namespace Zelk;
using TestData::RuleTable;

namespace {

constexpr std::string_view Ending = ".tsv";

// One cell of the heading, parsed. Number is the place in the binary table, which may differ from
// the place in the text file.
struct Column {
    enum { Whole, Real, Long, Pool, Text, OtherId } Holds = Whole;
    int32_t Number = 0;
    int32_t Base = 0;    // added to ids
    bool IsId = false;
};

// Splits a heading cell at its colons: "2:Name:text+20000000" gives number 2, kind Text and base
// 20000000. A cell of two pieces holds whole numbers, and a base that is absent or unreadable
// counts as 0.
Column ParseColumn(const Fragment& fragment, std::string_view cell)
{
    const std::vector<std::string_view> pieces = Base::Split(cell, ':');
    const auto number = Base::ParseInt(pieces[0]);
    // The lines below use the number and the second piece unchecked, so they count on Complain not
    // returning.
    if (!number || *number < 0 || pieces.size() < 2)
        Complain(fragment.File, 0, Base::Format("'{0}' tells no column", cell));
    Column column;
    column.Number = *number;
    column.IsId = pieces[1].ends_with('*');
    if (pieces.size() < 3)
        return column;

    const std::vector<std::string_view> kind = Base::Split(pieces[2], '+');
    column.Base = kind.size() > 1 ? Base::ParseInt(kind[1]).value_or(0) : 0;
    if (kind[0] == "float")
        column.Holds = Column::Real;
    else if (kind[0] == "long")
        column.Holds = Column::Long;
    else if (kind[0] == "pool")
        column.Holds = Column::Pool;
    else if (kind[0] == "text")
        column.Holds = Column::Text;
    else if (kind[0] == "id")
        column.Holds = Column::OtherId;
    else
        Complain(fragment.File, 0, Base::Format("'{0}' is no kind of cell", pieces[2]));
    return column;
}

class TableMaker {
public:
    // -1 stands for no id column until a heading with a star is seen.
    explicit TableMaker(Texts& texts) : _texts(texts) { _table.IdColumn = -1; }

    // Adds the rows of one fragment to the table. Each fragment has its own heading, so fragments
    // of one table may list different columns, but ids must differ across all of them, as _ids is
    // shared.
    void Add(const Fragment& fragment)
    {
        if (fragment.Rows.Count() == 0)
            return;
        std::vector<Column> columns;
        for (size_t i = 0; i < fragment.Rows[0].Count(); i++)
            columns.push_back(ParseColumn(fragment, fragment.Rows[0].Text(i)));
        for (const Column& column : columns)
            if (column.IsId)
                _table.IdColumn = column.Number;
        for (size_t row = 1; row < fragment.Rows.Count(); row++)
            AddRow(fragment, row, columns);
    }
    std::string Bytes() const { return _table.Bytes(); }

private:
    void AddRow(const Fragment& fragment, size_t row, const std::vector<Column>& columns)
    {
        const Base::TextRow& cells = fragment.Rows[row];
        if (cells.Count() > columns.size())
            Complain(fragment.File, row, "more cells than columns");
        // The id is found before a cell is made, since a text cell may stand to the left of the id
        // and still needs it for its own number.
        int32_t id = 0;
        for (size_t i = 0; i < columns.size(); i++)
            if (columns[i].IsId) {
                id = cells.Int(i, -1);
                if (id < 0 || !_ids.insert(id).second)
                    Complain(fragment.File, row, Base::Format("id '{0}' is missing or given twice", cells.Text(i)));
            }
        RuleTable::Row& made = _table.Rows.emplace_back();
        // A row may be shorter than the heading; cells left out or empty get no entry at all,
        // rather than a 0.
        for (size_t i = 0; i < cells.Count(); i++)
            if (!cells.Text(i).empty())
                made[columns[i].Number] = MakeCell(fragment, row, columns[i], cells, i, id);
    }

    RuleTable::Cell MakeCell(const Fragment& fragment, size_t row, const Column& column, const Base::TextRow& cells, size_t i,
                             int32_t id)
    {
        // Unwraps a parsed number or complains about the row, so a misspelt number does not become
        // a default.
        const auto sure = [&](const auto& number) {
            if (!number)
                Complain(fragment.File, row, Base::Format("'{0}' is no such number", cells.Text(i)));
            return *number;
        };
        switch (column.Holds) {
        case Column::Real: return sure(cells.Float(i));
        case Column::Long: return sure(cells.Long(i));
        case Column::Pool: return std::string(cells.Text(i));
        // Row 5 under text+20000000 gets text 20000005. The sum goes to Texts::Add in 64 bits,
        // which refuses what exceeds INT32_MAX before the 32-bit sum is made. Without an id column
        // each row would ask for the same text id, and the second would be refused.
        case Column::Text: _texts.Add(fragment, row, int64_t(column.Base) + id, cells.Text(i)); return column.Base + id;
        case Column::OtherId: return column.Base + sure(cells.Int(i));
        default: return sure(cells.Int(i));
        }
    }

    Texts& _texts;
    RuleTable _table;
    std::set<int32_t> _ids;
};

}

void WriteRuleTables(const Fragments& data, Texts& texts, const Path& client)
{
    for (const std::string& name : data.NamesEndingIn(".bin.tsv")) {
        TableMaker table(texts);
        for (const Fragment& fragment : data.Named(name))
            table.Add(fragment);
        // Cuts only the last ending: "statelist.bin.tsv" becomes "statelist.bin".
        Base::Files::Write(client / "erdata" / "Data" / name.substr(0, name.size() - Ending.size()), table.Bytes());
    }
}

}
