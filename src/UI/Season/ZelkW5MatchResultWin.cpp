/*
 * Shows one MatchView in the window and keeps its countdowns going. Show and Refill store the
 * view, Fill spreads it over the parts that BuildBody made, and Tick renews the header line, the
 * left button and the progress. The left column is laid out from top to bottom: FillRewards and
 * FillProgress take a height to start at and return where the next part begins. Table rows are
 * kept and reused from one view to the next. The text getters at the end read back what the parts
 * hold, not the view.
 */
#include "UI/Season/ZelkW5MatchResultWin.h"

#include "Base/Text.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
namespace TalvorMatch = Protocol::Game::TalvorMatch;
using ZelkW5Pieces::SetDrawn;

namespace {

// BarW is the width that the table gives up when it has to scroll.
constexpr float NumberW = 140, GapRowH = 26.625f, BarW = 14;

bool IsBattle(const MatchView& view) { return view.Kind == MatchKind::Battlefield; }

bool HasMedal(const MatchView& view, const MatchRow& row) { return IsBattle(view) && !row.Gap && row.Rank >= 1 && row.Rank <= 3; }

// Asks for the part's own switch, not for that of its parents.
bool IsOn(const auto& part) { return part->MyNode().ActiveSelf(); }

// For the first three columns x is the left edge, for the numbers it is the right edge. With x at
// 50 and 250, the name is 194 wide, which leaves 6 free before the next column. An indent moves
// the start and shortens the cell by the same amount.
void PlaceCell(const Ref<Label>& cell, size_t column, const ZelkW5MatchResultWin::Columns& x, float height, float indent = 0)
{
    if (column < 3)
        PlaceTL(&cell->Box(), x[column] + indent, 0, x[column + 1] - x[column] - std::max(indent, 6.0f), height);
    else
        PlaceTL(&cell->Box(), x[column] - NumberW, 0, NumberW, height);
}

std::vector<std::string> TileTexts(const auto& tiles, const std::string& between)
{
    std::vector<std::string> texts;
    for (const auto& tile : tiles)
        if (IsOn(tile.rect))
            texts.push_back(tile.first->ShownText() + between + tile.second->ShownText());
    return texts;
}

}

// Both clocks can be replaced. Without the events object the server's time is 0, which the
// countdowns treat as unknown.
ZelkW5MatchResultWin::ZelkW5MatchResultWin()
    : ServerNow([] { return Talvor::ZelkTalvorEvents::Get() ? Talvor::ZelkTalvorEvents::Get()->ServerNow() : 0; }),
      ClientNow([] { return Engine::Time::Unscaled(); })
{}

void ZelkW5MatchResultWin::Show(MatchView view)
{
    // Stored before the window opens, so that AfterBuild finds the new view if opening builds the
    // body.
    View = std::move(view);
    OpenWindow();
    Fill();
    // Back to the top, after Fill has set the content's height.
    _scroll->SetVerticalPosition(1);
    // The search starts at the parent so that it can't find the table's own scroll view.
    if (const auto page = _scroll->MyNode().Parent()->FindAbove<Engine::Ui::ScrollView>())    // phones have one
        page->SetVerticalPosition(1);
}

// Changes the view in place: it doesn't open the window or touch the scroll position. While
// hidden, the view is just stored.
void ZelkW5MatchResultWin::Refill(MatchView view)
{
    View = std::move(view);
    if (IsShown())
        Fill();
}

void ZelkW5MatchResultWin::AfterBuild()
{
    // A newly built body has empty parts, so a view that is already there has to be filled in
    // again.
    if (View)
        Fill();
}

void ZelkW5MatchResultWin::Tick()
{
    if (!View)
        return;
    // Written back into the view, so a later Fill starts with the current line.
    View->Head =
        ZelkW5MatchModel::HeadLeft(View->Kind, View->BeginUnix, ZelkW5MatchModel::ReturnLeftOf(*View, ServerNow(), ClientNow()));
    SetHeaderInfo(Markup::Plain(View->Head));
    // On a battlefield the button is off when SeasonOk is set and says no; without SeasonOk it
    // stays on. In the arena its text is a countdown, hence the new text on each tick.
    if (IsBattle(*View))
        LeftButton->Set(ZelkW5MatchModel::T("BTN_SEASON"), SeasonOk && !SeasonOk() ? EvBtn::Off : EvBtn::Line);
    else
        LeftButton->Set(ZelkW5MatchModel::ReregText(ZelkW5MatchModel::ReregLeftOf(*View, ServerNow(), ClientNow())), EvBtn::Line);
    // Positions count downwards as negative, so the minus sign hands the box its own place again.
    // The returned height can be ignored, because the note beneath is hidden whenever there can be
    // progress.
    FillProgress(*View, -_progress->Position().Y);    // the collection may have answered since
}

void ZelkW5MatchResultWin::Fill()
{
    // Needs a stored view; the callers see to that.
    const MatchView& view = *View;
    SetHeader(Art(IsBattle(view) ? "Etkinlik/amblem_savas_alani" : "Etkinlik/amblem_kaplan_ejderha"), view.Title,
              Markup::Plain(view.Head));
    FillBand(view);
    _meTitle->SetText(Up(view.MeTitle));
    for (size_t i = 0; i < _tiles.size(); i++) {
        _tiles[i].rect->SetActive(i < view.Stats.size());
        if (i < view.Stats.size()) {
            _tiles[i].first->SetText(view.Stats[i].Value);
            _tiles[i].second->SetText(view.Stats[i].Label);
        }
    }
    // The rewards start below the last row of tiles: 3 stats make one row and give 118, 6 make two
    // and give 191.
    const float y = FillProgress(view, FillRewards(view, 73 * float((view.Stats.size() + 2) / 3) + 45));
    _leftNote->MyNode().SetActive(!IsBattle(view));
    _leftNote->SetText(view.Note);
    // The height is measured from the text, so the text has to be set first.
    PlaceTL(&_leftNote->Box(), 20, y, InnerW, std::ceil(_leftNote->PreferredHeight(InnerW)) + 2);

    // Gives the left button its text, which is measured next.
    Tick();
    // The left button grows with its text up to 269 and the close button gets the rest. At 250
    // wide, the other starts at 280 and is 169 wide. Later ticks change the text but not this
    // split.
    const float width = std::clamp(std::ceil(LeftButton->label->PreferredWidth()) + 28, 209.5f, 269.0f);
    Box::Of(LeftButton->MyNode())->SetWidth(width);
    PlaceTL(Box::Of(CloseBtn->MyNode()), width + 30, 584, 419 - width, 42);
    _tableTitle->SetText(Up(view.TableTitle));
    FillRows(view);
}

void ZelkW5MatchResultWin::FillBand(const MatchView& view)
{
    BandKey = view.BandKey;
    SetDrawn(_band, Art("Sonuc/" + BandKey));
    _word->SetText(Up(view.Word));
    if (view.Result == TalvorMatch::Win) {
        _word->SetColor(ZelkW5Theme::H("#ffe39f"));
        _word->SetUnderlay({{.Color = {0.3f, 0.19f, 0.07f, 1}, .Offset = {0, -0.75f}, .Dilate = 0.25f, .Softness = 0.2f}});
    } else {
        _word->SetColor(ZelkW5Theme::H(view.Result == TalvorMatch::Lose ? "#c9c3bb" : "#f0e2c4"));
        _word->SetUnderlay({{.Color = {0, 0, 0, 0.92f}, .Offset = {0, -0.5f}, .Dilate = 0.3f, .Softness = 0.85f}});
    }
    const auto fill = [&](const Camp& camp, const std::string& name, int64_t score, const std::string& emblem,
                          std::string_view color) {
        camp.name->SetText(Up(name));
        camp.score->SetText(std::to_string(score));
        camp.score->SetColor(ZelkW5Theme::H(color));
        // A camp without an emblem also lets go of the picture of an earlier match.
        camp.emblem->MyNode().SetActive(!emblem.empty());
        SetDrawn(camp.emblem, emblem.empty() ? nullptr : Art("Sonuc/" + emblem));
    };
    fill(_camps[0], view.LeftName, view.LeftScore, view.LeftEmblem, IsBattle(view) ? "#ff9a88" : "#8ff0c8");
    fill(_camps[1], view.RightName, view.RightScore, view.RightEmblem, IsBattle(view) ? "#9cc6ff" : "#f2d58a");
    // Comes last, as the layout measures the texts set above.
    LayoutScore(view);
}

// Centres names, scores, dash and emblems as one line with equal gaps.
void ZelkW5MatchResultWin::LayoutScore(const MatchView& view)
{
    constexpr float gap = 18;
    std::vector<Box*> parts;
    for (const Ref<Label>& text : {_camps[0].name, _camps[0].score, _dash, _camps[1].score, _camps[1].name})
        parts.emplace_back(&text->Box())->SetWidth(std::ceil(text->PreferredWidth()) + 1);
    // The left emblem speaks for both; they go to the outer ends of the line.
    if (!view.LeftEmblem.empty()) {
        parts.insert(parts.begin(), &_camps[0].emblem->Box());
        parts.push_back(&_camps[1].emblem->Box());
    }
    // Starts one gap short, since there is one gap fewer than parts. Widths of 100, 40, 20, 40 and
    // 100 come to 300 + 4 * 18 = 372.
    float total = -gap;
    for (const Box* const part : parts)
        total += part->Width() + gap;
    // The dark plate appears in a draw, and is sized to the line in any case.
    _scorePlate->MyNode().SetActive(view.Result == TalvorMatch::Draw);
    _scorePlate->Box().SetSize({total + 120, _scoreRow->Height() + 40});
    float x = (InW - total) / 2;
    for (Box* const part : parts) {
        PlaceTL(part, x, (_scoreRow->Height() - part->Height()) / 2);
        x += part->Width() + gap;
    }
}

float ZelkW5MatchResultWin::FillRewards(const MatchView& view, float y)
{
    _rewardsTitle->SetText(Up(view.RewardsTitle));
    PlaceTL(&_rewardsTitle->Box(), 20, y);
    y += 25;
    // Without rewards a single row says so, so the list is never blank.
    const auto rewards =
        view.Rewards.empty()
            ? std::vector<MatchView::Reward>{{"", ZelkW5MatchModel::T("R_NONE"), ZelkW5MatchModel::T("R_NONE_SUB")}}
            : view.Rewards;
    // Boxes that aren't needed are hidden; rewards beyond the number of boxes aren't shown.
    for (size_t i = 0; i < _rewards.size(); i++) {
        const Tile& row = _rewards[i];
        row.rect->SetActive(i < rewards.size());
        if (i >= rewards.size())
            continue;
        SetDrawn(row.icon, rewards[i].Icon.empty() ? nullptr : Art("Etkinlik/" + rewards[i].Icon));
        row.first->SetText(rewards[i].Bold);
        row.second->SetText(rewards[i].Sub);
        // Places the row at y and moves y on by 56. From a start at 191, three rows stand at 216,
        // 272 and 328, and 387 is returned.
        PlaceTL(row.rect, 20, std::exchange(y, y + 56));
    }
    return y + 3;
}

// Places the progress at y and returns where the next part goes, which is y itself when there is
// no progress to show.
float ZelkW5MatchResultWin::FillProgress(const MatchView& view, float y)
{
    const std::optional<Share> share = IsBattle(view) && Progress ? Progress() : std::nullopt;
    PlaceTL(_progress, 20, y);
    // A target above 0 is also what makes the division below possible.
    _progress->SetActive(share && share->Target > 0);
    if (!IsOn(_progress))
        return y;
    _progressText->SetText(ZelkW5MatchModel::T("PROG", share->Current, share->Target));
    // The bar stops at full: 30 of 20 fills it to 1, while the text still has both numbers.
    _progressFill->SetFillAmount(std::clamp(float(share->Current) / float(share->Target), 0.0f, 1.0f));
    _progressFill->SetEnabled(share->Current > 0);
    return y + _progress->Height() + 12;
}

void ZelkW5MatchResultWin::FillRows(const MatchView& view)
{
    const auto heightOf = [&](const MatchRow& row) { return row.Gap ? GapRowH : HasMedal(view, row) ? MedalRowH : RowH; };
    // The heights are added up first, because a scroll bar changes the width that everything below
    // is laid out with.
    float needed = 0;
    for (const MatchRow& row : view.Rows)
        needed += heightOf(row);
    // A battlefield has a note of two lines under the table, so its rows get less room. The half
    // unit keeps rounding from bringing up the bar.
    const float room = RowsH - (IsBattle(view) ? F(12) * 1.35f * 2 + 14 : 0), shift = needed > room + 0.5f ? BarW : 0;
    _scroll->Viewport()->Stretch(0, 0, shift, 0);
    _scroll->Vertical = shift > 0;

    Columns columns = IsBattle(view) ? ColBf : ColDt;
    // The bar's width is taken from the numbers, which move left together; the first three columns
    // keep their start and the camp column gets narrower.
    for (size_t i = 3; i < columns.size(); i++)
        columns[i] -= shift;
    for (size_t i = 0; i < columns.size(); i++) {
        _headings[i]->SetText(Up(view.Columns[i]));
        PlaceCell(_headings[i], i, columns, ThH - 1);
    }

    // Rows are added but never removed here: after 20 rows, a view with 5 leaves 15 hidden for
    // later use.
    while (_rows.size() < view.Rows.size())
        _rows.push_back(MakeRow(_rows.size()));
    float y = 0;
    for (size_t i = 0; i < _rows.size(); i++) {
        _rows[i].r->SetActive(i < view.Rows.size());
        if (i >= view.Rows.size())
            continue;
        // Placed first, because FillRow reads the height back from the row.
        PlaceTL(_rows[i].r, 0, y, TableW - shift, heightOf(view.Rows[i]));
        FillRow(_rows[i], view.Rows[i], columns, HasMedal(view, view.Rows[i]));
        y += _rows[i].r->Height();
    }

    _rowsNote->MyNode().SetActive(!view.RowsNote.empty());
    _rowsNote->SetText(view.RowsNote);
    PlaceTL(&_rowsNote->Box(), 10, y + 10);
    // The 20 is 10 above the note and 10 below it.
    if (!view.RowsNote.empty())
        y += std::ceil(_rowsNote->PreferredHeight(TableW - shift - 20)) + 20;
    _rowsContent->SetHeight(y);
    // A short table shrinks to its rows, and the note beneath moves up with it; a scrolling one
    // takes all the room.
    _rowsArea->SetHeight(shift > 0 ? room : y + 1);
    TableRect->SetHeight(_rowsArea->Height() + ThH);
    _tableNote->MyNode().SetActive(IsBattle(view));
    _tableNote->SetText(view.Note);
    PlaceTL(&_tableNote->Box(), 20, _rowsArea->Height() + 78);
}

// Sets every part anew, since the row may have shown another player, a medal or a gap before. The
// row must already have its height, and the kind of match comes from View.
void ZelkW5MatchResultWin::FillRow(Row& row, const MatchRow& shown, const Columns& columns, bool medal)
{
    const float height = row.r->Height();
    row.me = shown.Me;
    row.bg->SetEnabled(shown.Me);
    row.bar->SetEnabled(shown.Me);
    row.bar->Box().SetHeight(height - 1);
    row.line->SetEnabled(!shown.Gap);
    row.medal->MyNode().SetActive(medal);
    if (medal)
        SetDrawn(row.medal, Art(Base::Format("Sonuc/sira_{0}", shown.Rank)));
    PlaceTL(&row.medal->Box(), columns[0], (height - 26) / 2);
    // CampHex has a colour even for camp 0, so the dot is switched off here.
    row.dot->SetEnabled(!shown.Gap && shown.Camp > 0);
    row.dot->SetColor(ZelkW5Theme::H(ZelkW5MatchModel::CampHex(View->Kind, shown.Camp)));
    PlaceTL(&row.dot->Box(), columns[2], (height - 10) / 2);

    using std::to_string;
    using Texts = std::array<std::string, 6>;
    // A gap fills one cell and leaves the other five empty. A medal takes the place of the rank's
    // number, and the fifth column holds Npc on a battlefield and deaths in the arena.
    const Texts texts = shown.Gap ? Texts{"…"}
                                  : Texts{medal ? "" : to_string(shown.Rank),
                                          shown.Name,
                                          ZelkW5MatchModel::CampText(View->Kind, shown.Camp),
                                          to_string(shown.Kills),
                                          to_string(IsBattle(*View) ? shown.Npc : shown.Deaths),
                                          to_string(shown.Score)};
    for (size_t i = 0; i < texts.size(); i++) {
        // The first cell stays on even when a medal leaves it empty, so RowTexts has the same
        // columns for such a row as for the others.
        row.cells[i]->MyNode().SetActive(i == 0 || !texts[i].empty());
        row.cells[i]->SetText(texts[i]);
        row.cells[i]->SetColor(shown.Me ? ZelkW5Theme::H("#fff2d6") : Thm().txt);
        PlaceCell(row.cells[i], i, columns, height - 1, /*behind the dot*/ i == 2 ? 16 : 0);
    }
}

// ---- what it shows

std::string ZelkW5MatchResultWin::WordText() const { return ZelkW5Pieces::TextOf(_word); }

std::string ZelkW5MatchResultWin::ScoreLine() const
{
    return Base::Join({_camps[0].name->ShownText(), _camps[0].score->ShownText(), "—", _camps[1].score->ShownText(),
                       _camps[1].name->ShownText()},
                      " ");
}

std::vector<std::string> ZelkW5MatchResultWin::StatTexts() const { return TileTexts(_tiles, " "); }

std::vector<std::string> ZelkW5MatchResultWin::RewardTexts() const { return TileTexts(_rewards, " / "); }

std::vector<std::string> ZelkW5MatchResultWin::RowTexts() const
{
    std::vector<std::string> lines;
    for (const Row& row : _rows) {
        std::vector<std::string> cells;
        for (const Ref<Label>& cell : row.cells)
            if (IsOn(cell))
                cells.push_back(cell->ShownText());
        // Rows kept for reuse still hold old texts, so hidden ones are passed over.
        if (IsOn(row.r))
            lines.push_back(Base::Join(cells, " | "));
    }
    return lines;
}

int32_t ZelkW5MatchResultWin::MeRow() const
{
    // A hidden row can still carry the mark of an earlier view, hence both checks. The index is
    // that in view.Rows, or -1 if no row is the player's.
    const auto own = std::ranges::find_if(_rows, [](const Row& row) { return IsOn(row.r) && row.me; });
    return own == _rows.end() ? -1 : int32_t(own - _rows.begin());
}

int32_t ZelkW5MatchResultWin::MedalCount() const
{
    return int32_t(std::ranges::count_if(_rows, [](const Row& row) { return IsOn(row.r) && IsOn(row.medal); }));
}

std::string ZelkW5MatchResultWin::NoteText() const { return ZelkW5Pieces::TextOf(_tableNote); }

// Empty while the box is hidden, as the label keeps its last text.
std::string ZelkW5MatchResultWin::ProgText() const { return IsOn(_progress) ? ZelkW5Pieces::TextOf(_progressText) : ""; }

float ZelkW5MatchResultWin::ProgFill() const { return _progressFill->Fill().Amount; }

}
