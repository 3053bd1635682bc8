/*
 * Keeps a list of titles and shows each of two columns as seven rows of it. News from outside
 * changes Array and the worn and picked ids but not the rows, so UpdateData must follow; it puts
 * the None entry in front and refills both columns through FillRows. Scroll does this by itself,
 * while Click and Pick touch only the pick and what describes it. Set merely reports what the pick
 * would mean and changes nothing in the model.
 */
#include "UI/Character/ZelkW5TitleModel.h"

namespace Zelk::UI {

int32_t ZelkW5TitleModel::Find(int32_t id) const
{
    const auto entry = std::ranges::find(Array, id, &Node::Id);
    return entry == Array.end() ? -1 : int32_t(entry - Array.begin());
}

int32_t ZelkW5TitleModel::Count(int32_t col) const
{
    return int32_t(std::ranges::count_if(Array, [col](const Node& entry) { return entry.Column == col && entry.Id != None; }));
}

std::vector<const ZelkW5TitleModel::Node*> ZelkW5TitleModel::Titles(int32_t col) const
{
    std::vector<const Node*> titles;
    for (const Node& entry : Array)
        if (entry.Column == col && entry.Id > 0)
            titles.push_back(&entry);
    return titles;
}

// The list goes in first because OnSelect looks the id up in it. A worn id that is not positive or
// not listed leaves that column's User and Sel as they were.
void ZelkW5TitleModel::OnList(std::vector<Node> entries, int32_t worn0, int32_t worn1)
{
    Array = std::move(entries);
    for (const int32_t col : {0, 1})
        if (const int32_t worn = col == 0 ? worn0 : worn1; worn > 0 && Find(worn) >= 0)
            OnSelect(col, worn);
}

void ZelkW5TitleModel::OnSelect(int32_t col, int32_t id)
{
    if (IsColumn(col))
        Cols[col].User = Cols[col].Sel = Find(id) >= 0 ? id : Invalid;
}

void ZelkW5TitleModel::OnHide(int32_t col)
{
    if (IsColumn(col))
        Cols[col].User = Cols[col].Sel = None;
}

// A known id is replaced in its place, so the order of the rows stays; a new one goes to the end.
// Temporary titles are refused with false.
bool ZelkW5TitleModel::OnAdded(Node entry, bool temporary)
{
    if (temporary)
        return false;
    const int32_t at = Find(entry.Id);
    (at < 0 ? Array.emplace_back() : Array[at]) = std::move(entry);
    return true;
}

void ZelkW5TitleModel::OnRemoved(int32_t id)
{
    if (const int32_t at = Find(id); at >= 0)
        Array.erase(Array.begin() + at);
}

// User and Worn stay. LabelId also keeps its ids until the next FillRows, but a Click on them
// finds nothing in the empty list and picks Invalid.
void ZelkW5TitleModel::Clear()
{
    Array.clear();
    for (Col& column : Cols) {
        column.Caption = {};
        column.Attr = column.Account = "";
        column.Pos = column.Max = 0;
        column.Sel = Invalid;
    }
}

void ZelkW5TitleModel::UpdateData()
{
    Redraws++;
    // Taking the None entry out before putting it back keeps it single and first, and gives it the
    // present NoneName.
    OnRemoved(None);
    Array.insert(Array.begin(), {None, -1, NoneName});
    FillRows(0);
    FillRows(1);
}

void ZelkW5TitleModel::FillRows(int32_t col)
{
    Col& column = Cols[col];
    // The None entry takes one row more: ten titles give 10 + 1 - 7 = 4 steps.
    column.Max = std::max(Count(col) + 1 - Rows, 0);
    column.Pos = std::clamp(column.Pos, 0, column.Max);
    column.Caption = {};
    column.LabelId = {};
    column.Bak = -1;

    int32_t skip = column.Pos, row = 0;
    for (const Node& entry : Array) {
        // None is never skipped, so it stays in row 0 however far the column is scrolled. With ten
        // titles and Pos 4, four are passed over and the last six fill rows 1 to 6.
        if (row == Rows || (entry.Id != None && (entry.Column != col || skip-- > 0)))
            continue;
        column.Caption[row] = entry.Name;
        column.LabelId[row] = entry.Id;
        if (entry.Id == column.Sel) {
            column.Bak = row;
            Fill(col, entry);
        }
        row++;
    }

    // A User of None finds the None entry, so Worn then shows NoneName.
    if (const int32_t worn = Find(column.User); worn >= 0)
        column.Worn = Array[worn].Name;
    else if (column.Sel != column.User)
        column.Worn = NoTitle;
}

void ZelkW5TitleModel::Scroll(int32_t col, int32_t pos)
{
    if (!IsColumn(col))
        return;
    Cols[col].Pos = pos;
    UpdateData();
}

void ZelkW5TitleModel::Click(int32_t col, int32_t row)
{
    if (!IsColumn(col) || row < 0 || row >= Rows)
        return;
    Col& column = Cols[col];
    // Id 0 marks an empty row.
    const int32_t id = column.LabelId[row], at = id == 0 ? -1 : Find(id);
    column.Sel = at < 0 ? Invalid : id;
    if (at < 0)
        return;
    Fill(col, Array[at]);
    column.Bak = row;
}

void ZelkW5TitleModel::Pick(int32_t col, int32_t id)
{
    if (!IsColumn(col))
        return;
    const int32_t at = Find(id);
    const bool listed = id > 0 && at >= 0 && Array[at].Column == col;
    Cols[col].Sel = listed || id == None ? id : Invalid;
    // Node{None} makes Fill empty both texts. Bak is not moved here; the next FillRows sets it.
    if (Cols[col].Sel != Invalid)
        Fill(col, listed ? Array[at] : Node{None});
}

ZelkW5TitleModel::SetResult ZelkW5TitleModel::Set(int32_t col, int32_t& id) const
{
    id = Cols.at(size_t(col)).Sel;
    // Must come before the comparison: User and Sel both start as Invalid and would otherwise
    // count as AlreadySet.
    if (id == Invalid)
        return SetResult::NoSelection;
    if (id == Cols[col].User)
        return SetResult::AlreadySet;
    return id == None ? SetResult::Hide : SetResult::Select;
}

void ZelkW5TitleModel::Fill(int32_t col, const Node& entry)
{
    Cols.at(size_t(col)).Attr = entry.Id != None && AttrOf ? AttrOf(entry) : "";
    Cols[col].Account = entry.Id != None && AccountOf ? AccountOf(entry) : "";
}

}
