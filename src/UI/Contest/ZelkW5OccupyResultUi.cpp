/*
 * Builds the result window of a territory fight once, hidden, and fills it as three events arrive.
 * OnResult clears the old figures and opens the window, OnScoreList writes the player's place and
 * the table, and OnPersonal writes the other three figures. Because OnResult wipes the texts,
 * figures show only if they arrive after it. The table rows are made in advance and merely
 * switched on and off, with RowsShown telling how many count.
 */
#include "UI/Contest/ZelkW5OccupyResultUi.h"

#include "Base/Log.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Button.h"
#include "Features/Running.h"
#include "Features/Social/ZelkOccupy.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using Protocol::Game::OccupyScoreRow;
using Social::ZelkOccupy;
using ZelkUiText::T;
using ZelkW5Ui::Th;
namespace Yapi = ZelkW5KitYapi;

namespace {

const UiPart occupyResultPart = OnOwnRoot<ZelkW5OccupyResultUi>("W5IsgalSonuc");

constexpr auto Occupation = &Systems::Running<ZelkOccupy>;

constexpr ZelkW5Column Column(const char* name, float x, float width) { return {name, x, width, 13, 10, Align::Center}; }

// The order of the columns is shared by both layouts, by HeadKeys and by the values OnScoreList
// passes to Show, so a column has to be moved in each of them together. The last one ends at 536 +
// 78 = 614, inside the list width of 621.
constexpr ZelkW5Column Cols[] = {Column("LB_INDEX", 8, 40),    Column("LB_NAME", 52, 118),   Column("LB_PROF", 174, 88),
                                 Column("LB_CORPS", 266, 102), Column("LB_KILLED", 372, 70), Column("LB_BEKILLED", 446, 86),
                                 Column("LB_SCORE", 536, 78)},
                       PhoneCols[] = {Column("LB_INDEX", 8, 36),    Column("LB_NAME", 44, 98),    Column("LB_PROF", 144, 118),
                                      Column("LB_CORPS", 266, 114), Column("LB_KILLED", 384, 58), Column("LB_BEKILLED", 446, 86),
                                      Column("LB_SCORE", 536, 78)};    // letters are larger there
constexpr const char* HeadKeys[] = {"W5.ISGAL.RANK",   "W5.ISGAL.NAME",   "W5.ISGAL.CLASS", "W5.ISGAL.CORPS",
                                    "W5.ISGAL.KILLED", "W5.ISGAL.DEATHS", "W5.ISGAL.SCORE"};

void Heading(const Ref<Box>& window, const std::string& name, const Engine::Rect& at, std::string_view key,
             Align align = Align::MidlineLeft)
{
    ZelkW5Pieces::Caption(window, name, at, T(key), {.color = Th().gold, .align = align, .minSize = 10});
}

}

// The arguments of the score list event are dropped, since OnScoreList reads the rows from the
// running feature itself.
ZelkW5OccupyResultUi::ZelkW5OccupyResultUi()
    : _occupy(Occupation, [this](ZelkOccupy& occupy) {
          return AllOf(occupy.ResultShown.Subscribe([this](uint16_t kind) { OnResult(kind); }),
                       occupy.ScoreListArrived.Subscribe([this](uint16_t, uint16_t, std::string_view) { OnScoreList(); }),
                       occupy.PersonalScoreArrived.Subscribe(
                           [this](uint16_t kills, uint16_t deaths, uint16_t score) { OnPersonal(kills, deaths, score); }));
      })
{}

bool ZelkW5OccupyResultUi::Ready(const ZelkGameUi&) { return Occupation(); }

// Maps a profession to its text id. The cast turns a negative number into a huge one, the cap
// brings anything above 15 down to 15, and the remainder folds 8 to 15 onto 0 to 7. So 9 gives
// entry 1, 25503, while 20 and -1 both become 15, then entry 7, 25504.
uint32_t ZelkW5OccupyResultUi::ProfessionTextId(int32_t p)
{
    constexpr uint32_t Texts[] = {25513, 25503, 25552, 25504, 25507, 25508, 25506, 25504};    // the other sex follows alike
    return Texts[std::min(size_t(p), size_t(15)) % std::size(Texts)];
}

// The rank is the position in the list as it was sent, not a field of the row. The name must match
// exactly and the first match counts: found at index 2, it gives 3.
int32_t ZelkW5OccupyResultUi::RankOf(const std::vector<OccupyScoreRow>& rows, std::string_view self)
{
    const auto own = std::ranges::find(rows, self, &OccupyScoreRow::Name);
    return own == rows.end() ? -1 : int32_t(own - rows.begin()) + 1;
}

void ZelkW5OccupyResultUi::Build()
{
    const Ref<ZelkUiWindow> kit = Yapi::Window(Scaled, "NUIOccupyNpcResultDlg", {W, H}, {0.5f, 0.5f}, {0.5f, 0.5f});
    // Has to be set before the calls below, because Hide and both build steps work on WindowRect.
    WindowRect = &kit->Rect();
    Hide();
    Yapi::Header(kit, T("W5.ISGAL.TITLE"), "BN_CLOSE")->Clicked.Add([this] { Hide(); });
    kit->MyNode().FindChild("W5Plaka")->Name = "ChildWin0";
    BuildPersonal(Yapi::HeaderH() + 6);
    BuildTable();
    ContestTexts::CloseOnEscape(WindowRect, [this] { Hide(); }, OpenedAt);
    KeepDressed();
    _occupy.Now();
    Base::Log::Info("[W5-ISGAL] sonuç penceresi kuruldu");
}

void ZelkW5OccupyResultUi::BuildPersonal(float top)
{
    constexpr struct {
        const char* Key;
        float CaptionX, X, Width;
    } Figures[] = {{"W5.ISGAL.SCORE", 24, 103, 64},
                   {"W5.ISGAL.KILLER", 184, 249, 64},
                   {"W5.ISGAL.DEATH", 339, 403, 64},
                   {"W5.ISGAL.RANK", 496, 533, 104}};
    const float line = top + 26;
    Heading(WindowRect, "PIC_PERSONAL", {42, top, 200, 20}, "W5.ISGAL.PERSONAL");
    // Figures stands in the order of the enum Figure, which is what lets _own[Score] or
    // _own[Place] find its label. The label names count from 1, as Person() expects. A caption
    // reaches to 4 short of its value: for the first, 103 - 24 - 4 = 75 wide.
    for (size_t i = 0; i < _own.size(); i++) {
        const auto& [key, captionX, x, width] = Figures[i];
        Heading(WindowRect, "PIC_PERSON_" + std::to_string(i + 1), {captionX, line, x - captionX - 4, 20}, key);
        _own[i] =
            ZelkW5Pieces::Caption(WindowRect, "LB_PERSON_" + std::to_string(i + 1), {x, line, width, 20}, "", {.minSize = 10});
    }
    Heading(WindowRect, "PIC_LIST_TITLE", {21, line + 28, 200, 20}, "W5.ISGAL.LIST");
}

void ZelkW5OccupyResultUi::BuildTable()
{
    const Ref<Box> table =
        &ZelkW5Pieces::Patch(WindowRect, "LB_LIST", {ListX, ListY, ListW, 288}, {0, 0, 0, Th().listAlpha})->Box();
    const std::span<const ZelkW5Column> columns = ZelkW5Mobil::On() ? PhoneCols : Cols;
    // Cutting the first three letters turns "LB_INDEX" into "PIC_INDEX". A heading is 4 wider than
    // its column on either side, which keeps it centred over the cells.
    for (size_t c = 0; c < columns.size(); c++)
        Heading(WindowRect, "PIC_" + std::string(columns[c].Name).substr(3),
                {ListX + columns[c].X - 4, HeadY, columns[c].Width + 8, 20}, HeadKeys[c], Align::Center);
    // Row 14, the last, starts at 1 + 19 * 14 = 267 and ends at 286, within the table's height of
    // 288. More rows or a larger RowH need a taller table.
    for (size_t i = 0; i < _rows.size(); i++) {
        const Ref<Box> row = ZelkW5Ui::TL("Satir" + std::to_string(i), table, 0, 1 + RowH * float(i), ListW, RowH);
        // Odd rows get a background, and only when the theme supplies its window art.
        if (i % 2 && Th().win)
            ZelkW5Ui::Img(row, Th().win->rowBg, {1, 1, 1, Th().rowAlpha});
        _rows[i] = {row, ZelkW5Cells(row, columns, Color{})};
    }
    ShowRows(0);
}

// The count is also the limit for Row(), so it must not exceed MaxRows; OnScoreList caps it before
// calling.
void ZelkW5OccupyResultUi::ShowRows(int32_t count)
{
    RowsShown = count;
    for (int32_t i = 0; i < MaxRows; i++)
        _rows[size_t(i)].first->SetActive(i < count);
}

void ZelkW5OccupyResultUi::OnResult(uint16_t kind)
{
    LastKind = kind;
    Shows++;
    ShowRows(0);
    for (const Ref<Label>& figure : _own)
        figure->SetText("");
    // Asked before the window is activated, since Open() would be true afterwards. A second result
    // while the window is up leaves the first opening time in place.
    if (!Open())
        OpenedAt = Engine::Time::Unscaled();
    WindowRect->SetPosition({});
    WindowRect->SetActive(true);
    ZelkW5Front::ToTop(&WindowRect->MyNode());
}

// Fills the window but does not open it; that is left to OnResult. Without the running feature
// nothing is changed.
void ZelkW5OccupyResultUi::OnScoreList()
{
    const ZelkOccupy* occupy = Occupation();
    if (!occupy)
        return;
    const int32_t place = RankOf(occupy->ScoreRows, SelfName ? SelfName() : occupy->Link.SelfName());
    // The place is looked up in the full list, before the cut to fifteen rows. A player who is
    // 20th of 30 reads 20 here although the table ends at 15.
    _own[Place]->SetText(place < 1 ? ZelkW5Wording::Text(NotListed) : Markup("{0}").With(place));
    ShowRows(int32_t(std::min(occupy->ScoreRows.size(), _rows.size())));
    // Table ranks are the index plus one, so they agree with RankOf as long as both read the same
    // unsorted list.
    for (size_t i = 0; i < size_t(RowsShown); i++) {
        const OccupyScoreRow& row = occupy->ScoreRows[i];
        _rows[i].second.Show({std::to_string(i + 1), row.Name, ZelkW5Wording::Text(ProfessionTextId(row.Profession)).Shown(),
                              row.CorpsName, std::to_string(row.Kills), std::to_string(row.Deaths), std::to_string(row.Score)});
    }
}

// Leaves the place alone, because only the score list tells it.
void ZelkW5OccupyResultUi::OnPersonal(uint16_t kills, uint16_t deaths, uint16_t score)
{
    _own[Score]->SetText(std::to_string(score));
    _own[Kills]->SetText(std::to_string(kills));
    _own[Deaths]->SetText(std::to_string(deaths));
}

std::string ZelkW5OccupyResultUi::Caption(std::string_view name) const
{
    // WindowRect is empty until Build has run; that and an unknown name both give "".
    const Ref<Node> label = WindowRect ? WindowRect->MyNode().FindDeep(name) : nullptr;
    return label ? ZelkW5Pieces::TextOf(label->Find<Label>()) : "";
}

}
