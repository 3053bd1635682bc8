/*
 * Builds the fixed parts of the tasks panel and sets their places, leaving their content to the
 * refresh code. Build stores the parent, the host and the width first, because the later steps
 * read them. The scroll view must exist before the rows, which are attached to its content.
 * MakeRoomForBand comes last, since it moves or toggles the band, the list and the state area.
 * MakeRows is the one step that refreshes use again, whenever there are more tasks than rows.
 */
#include "UI/Season/ZelkW5TasksPanel.h"

#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/TalvorData.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using namespace TalvorPieces;

Ref<ZelkW5TasksPanel> ZelkW5TasksPanel::Build(const Ref<Box>& parent, const Ref<ZelkW5TalvorUi>& host, float width)
{
    const Ref<ZelkW5TasksPanel> panel = parent->Add<ZelkW5TasksPanel>();
    panel->Rect = parent;
    panel->_u = host;
    panel->_w = width;
    panel->BuildHead();
    panel->_listR = Stretch("Liste", parent);
    panel->_content = ZelkW5Ui::ScrollView(panel->_listR, panel->_scroll, 40, /*fromTop*/ true);
    panel->PrepareRows();
    panel->BuildBand();
    panel->BuildState();
    panel->BuildFoot();
    panel->MakeRoomForBand(false);
    return panel;
}

void ZelkW5TasksPanel::BuildHead()
{
    const ZelkW5Theme& look = Th();
    const Ref<Box> strip = Area(Rect, "AltSekmeler", {0, 0, 300, look.tabH});
    Sub = ZelkW5TabBar::Create(strip, {TalvorTaskTexts::T("SUB_DAILY"), TalvorTaskTexts::T("SUB_WEEKLY")}, look.tabH, 120);
    Keep(Sub->Changed.Subscribe([this](int) { Redraw(); }));
    const auto dotOn = [&](std::string_view tab) {
        return ZelkW5NotifyDot::Add(Box::Of(*strip->MyNode().FindChild(tab)), 14, {-4, -4});
    };
    // The dots are attached to the tab bar's own children, so these names must match the ones it
    // gives its tabs, in the order of the captions above.
    DailyDot = dotOn("Sekme0");
    WeeklyDot = dotOn("Sekme1");
    _reset = Caption(ZelkW5Ui::TR("Yenilenme", Rect, 6, 0, 290, look.tabH), "",
                     {.size = 14, .color = look.goldHi, .align = Align::MidlineRight});
    _summary = Caption(Rect, "Ozet", {312, 0, 260, look.tabH}, "", {.color = look.txt2});
}

// Surplus rows are hidden by FillRows and not removed, so the list only grows and each row's
// index, used in its node name, stays unique.
void ZelkW5TasksPanel::MakeRows(size_t count)
{
    const auto claim = [this](uint16_t task) { OnClaim(task); };
    const auto go = [this](uint16_t) { _u->OpenCenter(ZelkW5TalvorUi::TodayTab); };
    while (_rows.size() < count) {
        _rows.push_back(ZelkW5TaskRow::Create(_content, _rows.size(), _w - 6, claim, go));
        _rows.back()->Rect->SetActive(false);
    }
}

/// A day's rows are made and their pictures loaded with the panel, so that its tab opens at once.
void ZelkW5TasksPanel::PrepareRows()
{
    const Talvor::TalvorTasksFile& table = Talvor::TalvorData::Tasks();
    // The lower bound guarantees the row that front() needs below, and the upper one limits how
    // many are made in advance: a count of 0 gives 1 row, 40 gives 12.
    MakeRows(size_t(std::clamp(table.dailyCount, 1, 12)));
    // The first row serves as a loader: each definition overwrites the one before. It stays hidden
    // until FillRows gives it a task of the board.
    for (const Talvor::TalvorTaskDef& def : table.daily)
        _rows.front()->Fill({.Id = def.id, .Event = Talvor::TalvorCollectionRules::EventCode(def.event)}, /*claiming*/ false,
                            /*weekly*/ false);
}

void ZelkW5TasksPanel::BuildBand()
{
    const float step = ZelkW5WeeklyChestCell::W() + ChestGap;
    const ZelkW5Theme& look = Th();
    // Three cells have only two gaps between them, so one gap is taken off. With cells 100 wide
    // and _w 900, step is 112, the chests start at 560 and end 16 before the edge, and the bar is
    // 500 wide, ending 44 before the chests.
    const float chestX = _w - 16 - (3 * step - ChestGap);
    _barW = chestX - 16 - 44;

    _band = Plate(Area(Rect, "HaftalikPuan", {0, look.tabH + 6, _w, BandH}), 0.86f);
    ArtIcon(Area(_band, "Simge", {14, 10, 30, 30}), "gorev_haftalik");
    Caption(_band, "Baslik", {52, 10, 420, 28}, Up(TalvorTaskTexts::T("WK_TITLE")),
            {.size = 17, .color = look.goldHi, .spacing = 3});
    _wPoints = Caption(_band, "Puan", {BarX, 44, _barW, 24}, "", {.size = 15, .color = look.txt, .cut = true});
    _wBar = GoldBar(Area(_band, "Cubuk", {BarX, 76, _barW, 14}));
    for (size_t i = 0; i < _wMarks.size(); i++) {
        const std::string number = std::to_string(i + 1);
        // The marks all start at the bar's left end; FillBand moves them once the chests' points
        // are known. Each line runs from 71 to 95 and so sticks out 5 above and below the bar.
        _wMarks[i] = {
            Patch(_band, "Isaret" + number, {BarX, 71, 3, 24}, look.goldHi),
            Caption(_band, "IsaretYazi" + number, {BarX, 97, 120, 18}, "", {.color = look.txt2, .align = Align::Midline})};
    }
    Caption(_band, "Kural", {BarX, 120, _barW, 36}, TalvorTaskTexts::T("WK_RULE"),
            {.color = look.txt2, .align = Align::TopLeft, .wraps = true});
    for (uint8_t i = 0; i < Chests.size(); i++)
        Chests[i] = ZelkW5WeeklyChestCell::Create(_band, i, chestX + step * i, 8, [this](uint8_t index) { OnChest(index); });
}

void ZelkW5TasksPanel::BuildState()
{
    _state = Stretch("Durum", Rect);
    _stateText = StateLine(_state, 20, 50);
    _retry = PrimaryButton(_state, "TekrarDene", TalvorTexts::T("RETRY"), {(_w - 140) / 2, 60}, [this] { OnRetry(); }, 140);
}

void ZelkW5TasksPanel::BuildFoot() { std::tie(_result, _rule) = Foot(Rect, _w); }

void ZelkW5TasksPanel::MakeRoomForBand(bool band)
{
    _band->SetActive(band);
    // With the band shown the list starts 168 lower. The band ends at tabH + 164 and the list
    // begins at tabH + 172.
    _listR->Stretch(-10, Th().tabH + 4 + (band ? BandH + 10 : 0), -14, 46);    // the scroll view has those margins
    _state->Stretch(0, Th().tabH + 90 + (band ? 128 : 0), 0, 120);
}

}
