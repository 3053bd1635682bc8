// The week tab of the events window: a timetable, and the next battle beside it.

#include "UI/Season/ZelkW5EventsWin.h"

#include "Base/Text.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/ScrollView.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;
using TalvorTexts::MondayIndex;
using ZelkW5EventsModel::Minutes;

namespace {

// Draws a week of battles as seven day columns against a 24-hour scale, with a card for the next
// battle and a legend beside them. BuildGrid makes the fixed parts with empty texts and has to run
// before RefreshGrid, which fills them and replaces the columns and legend rows. AddColumn gathers
// the slots of one day, shares its width among those that overlap and hands each to AddBlock.
// Times stay minutes of the day until YOf turns them into heights. The card, its button and the
// marked block all choose among the items that pass IsBattle.
constexpr float Pad = 8, Least = 0.8f;    // of the size of letters, where the week has little room
constexpr float InnerW = ZelkW5EventsWin::SideW - 32, LegendStep = 52;
// AddBlock makes no block lower than LeastBlockH, so the lanes must count at least that height as
// taken. On phones, 57 units at 74 an hour are 46.2 minutes, rounded up to 47; a change to either
// number means working this out again.
constexpr int32_t LeastBlockMinutes = 47;

// On phones, the shortest battle has room for two lines of larger letters.
float HourHeight() { return ZelkW5Mobil::On() ? 74 : ZelkW5EventsWin::HourPx; }
float LeastBlockH() { return ZelkW5Mobil::On() ? 57 : 34; }
float HoursW() { return ZelkW5Mobil::On() ? 66 : 54; }
float ColumnW() { return (1126 - HoursW()) / 7; }
float DayH() { return 24 * HourHeight(); }
// Linear from zero, so it serves for lengths as well as for times: 90 minutes are 111 units on
// phones.
float YOf(int32_t minutes) { return float(minutes) / 60 * HourHeight(); }

// The span a block takes up on screen, which can outlast the battle: 20 minutes from 10:00 count
// as 600 to 647, so a battle at 10:30 is treated as overlapping it.
Minutes Drawn(const EvSlot& slot) { return {slot.Start, slot.Start + std::max(slot.Len, LeastBlockMinutes)}; }

}

bool ZelkW5EventsWin::IsBattle(const EvItem& item) { return item.Headline >= 0 && !item.Always; }

// The pointers lead into Items and hold only while that list stays unchanged, so use the result
// within one refresh and don't keep it.
ZelkW5EventsWin::ItemList ZelkW5EventsWin::Battles() const
{
    ItemList battles;
    for (const EvItem& item : Items)
        if (IsBattle(item))
            battles.push_back(&item);
    // Stable, so items with equal WeekOrder keep their order from Items, in the columns as in the
    // legend.
    std::ranges::stable_sort(battles, {}, [](const EvItem* item) { return WeekOrder(*item); });
    return battles;
}

void ZelkW5EventsWin::BuildGrid(const Ref<Box>& battle)
{
    // What lies below moves with this height: the band starts 7 units under the row of days, and
    // the hours 4 under the band.
    const float headH = F(13) + 16;
    const Ref<Box> table = TL("Tablo", battle, 0, 0, 1158, 844), days = TL("Gunler", table, 16, 14, 1126, headH);
    for (size_t day = 0; day < _grid.days.size(); day++) {
        const Ref<Box> head = TL(Format("Gun{0}", day), days, HoursW() + ColumnW() * float(day), 0, ColumnW(), headH);
        _grid.days[day] = {Img(head, Color()),
                           Tc(Stretch("Y", head), TalvorTexts::Day(int32_t(day)), 13, Thm().txt2, 10, Align::Midline)};
    }
    _grid.band = TL("Cehennem", table, 16 + HoursW(), headH + 21, 1126 - HoursW(), 38);
    Img(_grid.band, ZelkW5EventsModel::H("#5a120d"));
    Img(Stretch("Ic", _grid.band, 1, 1, 1, 1), HGrad(Mix(Thm().cinnabar, 0.35f), Mix(Thm().cinnabar, 0.12f)));
    Img(TL("Simge", _grid.band, 12, 7, 24, 24), Art("amblem_cehennem"))->SetKeepsAspect(true);
    _grid.bandText = Tb(TL("Yazi", _grid.band, 46, 0, 900, 38), "", 12, Peach, Align::MidlineLeft, /*bold*/ true);
    _grid.hours = MakeScroll(TL("Saatler", table, 16, headH + 63, 1138, 724), HourHeight(), 0, 0, 0);
    // Pad is added above 0:00 and below 24:00 because each hour label is centred on its line; on
    // desktop half a label is 8 units, just what Pad gives. AddColumn's parent layer starts at Pad
    // too, or the blocks would slip against the lines.
    _grid.hours.content->SetHeight(DayH() + 2 * Pad);
    const float hourH = ZelkW5Mobil::On() ? 26 : 16;
    // Runs up to and including 24 to close the scale at the bottom; that last label is written out
    // instead of going through Hm.
    for (int32_t hour = 0; hour <= 24; hour += 2) {
        const Ref<Box> label =
            TL(Format("Saat{0}", hour), _grid.hours.content, 0, YOf(hour * 60) + Pad - hourH / 2, HoursW() - 8, hourH);
        Tb(Stretch("Y", label), hour == 24 ? "24:00" : ZelkW5EventsModel::Hm(hour * 60), 11, Thm().txt3, Align::MidlineRight)
            ->SetAutoSize(Least * F(11), F(11));
        Img(TL(Format("Cizgi{0}", hour), _grid.hours.content, HoursW(), YOf(hour * 60) + Pad, 7 * ColumnW(), 1),
            ZelkW5EventsModel::H("#241c15"));
    }
    BuildGridSide(TL("Yan", battle, 1158, 0, SideW, 844));
}

void ZelkW5EventsWin::BuildGridSide(const Ref<Box>& side)
{
    const ZelkW5Theme& look = Thm();
    Img(side, Color{0, 0, 0, 0.2f});
    Img(TL("Cizgi", side, 0, 0, 1, 844), look.line);
    const Ref<Box> card = _grid.upcoming = TL("Siradaki", side, 16, 17, InnerW, 121);
    ZelkW5Pieces::Framed(card, ZelkW5EventsModel::H("#e0624f").WithAlpha(0.6f), Mix(look.cinnabar, 0.14f));
    Tb(TL("Ust", card, 12, 10, 244, F(11) + 4), Up(ZelkW5EventsModel::T("NEXT")), 11, Peach)->SetCharacterSpacing(10);
    _grid.name = Tc(TL("Ad", card, 12, 28, 244, 26), "", 18, ZelkW5EventsModel::H("#fff2d6"), 0);
    _grid.name->SetAutoSize(F(12), F(18));
    _grid.countdown = Tb(TL("Sayac", card, 12, 56, 244, 34), "", 30, Color(), Align::MidlineLeft, /*bold*/ true);
    _grid.line = Tb(TL("Alt", card, 12, 94, 244, 18), "", 12, look.txt2);
    // The battle is looked up at the click, not kept from the build, so the button follows the
    // clock.
    _grid.action = Btn(side, "Eylem", 16, 151, InnerW, 38, 12, [this] { DoAct(NextItem()); });

    Tc(TL("Baslik", side, 16, 201, InnerW, F(12) + 4), ZelkW5EventsModel::T("EVENTS"), 12, look.gold, 22, Align::MidlineLeft,
       /*caps*/ true);
    // The heights of the legend and the place of the note are only a start: AddLegend moves the
    // note to follow the rows it has drawn.
    _grid.legend = TL("Aciklama", side, 16, 225, InnerW, 260);
    _grid.note = TL("Not", side, 16, 485, InnerW, 80);
    const Ref<Label> note = Tb(_grid.note, ZelkW5EventsModel::T("WEEK_NOTE"), 12, look.txt2, Align::TopLeft);
    note->SetWrap(true);
    note->SetLineSpacing(12);
    Btn(side, "Bildirimler", 16, 569, InnerW, 38, 12, [this] {
        ToggleNotifPop();
    })->Set(ZelkW5EventsModel::T("BTN_NOTIFY"), EvBtn::Line);
    // Lies over the lower legend rows and the note, ending at 560, just above its button at 569.
    // It takes the pointer itself so that a click between its entries doesn't fall through to a
    // legend row.
    _grid.notifications = TL("BildirimListesi", side, 16, 380, InnerW, 180);
    Plate(_grid.notifications, look.line, Ink)->PointerTarget = true;
    _grid.notifications->SetActive(false);
}

// Works at two speeds: the band and the card are updated on each call, since the countdown runs
// on, while the columns and legend are redrawn only when their key changes.
void ZelkW5EventsWin::RefreshGrid(DateTime now)
{
    const auto always = std::ranges::find_if(Items, &EvItem::Always);
    _grid.band->SetActive(always != Items.end());
    if (always != Items.end())
        _grid.bandText->SetText(ZelkW5EventsModel::T("BAND_HELL", always->Name));
    const ItemList battles = Battles();
    // The card may announce a battle beyond this week, so the grid marks the result of InWeek and
    // not the upcoming session itself.
    const Session upcoming = ZelkW5EventsModel::Next(Items, now, IsBattle), next = ZelkW5EventsModel::InWeek(upcoming, now);
    UpdateUpcoming(upcoming, now);
    // The minute is part of the key because the now line and the fading of past blocks depend on
    // it. With a steady plan, the columns are thus redrawn once a minute, not on every call.
    if (!_gridDrawn.Changed(
            {PlanOf(battles, next, now) * ZelkW5EventsModel::DayMinutes + size_t(ZelkW5EventsModel::MinuteOf(now))}))
        return;

    PaintDays(_grid.days, now);
    // AddBlock appends to this list, so it must be emptied before the columns are drawn again.
    GridBlocks.clear();
    const Ref<Box> layer = Fresh(_grid.drawn, _grid.hours.content);
    // The counter is a member and doubles as the day handed to AddColumn; it stands at 7 once the
    // week is drawn.
    for (GridCells = 0; GridCells < 7; GridCells++)
        AddColumn(TL(Format("Sutun{0}", GridCells), layer, HoursW() + ColumnW() * float(GridCells), Pad, ColumnW(), DayH()),
                  battles, GridCells, next, now);
    AddLegend(battles);
}

// Goes through the slots once, drawing tinted ones straight away as background zones and
// collecting the others. Blocks can only follow afterwards, because their lanes depend on all
// battles of the day, whichever item they belong to.
void ZelkW5EventsWin::AddColumn(const Ref<Box>& column, const ItemList& items, int32_t day, Session next, DateTime now)
{
    const bool today = day == MondayIndex(now);
    // The zones are mixed onto this colour instead of being see-through, so it has to match the
    // tint the column gets today.
    const Color ground = today ? Mix(Thm().goldHi, 0.05f) : Ink;
    if (today)
        Img(column, Thm().goldHi.WithAlpha(0.05f));
    Img(TL("Sol", column, 0, 0, 1, DayH()), ZelkW5EventsModel::H("#2c231b"));

    std::vector<Session> sessions;
    std::vector<Minutes> blocks;
    for (const EvItem* const item : items)
        for (const EvSlot& slot : item->Week) {
            if (slot.Day != day)
                continue;
            // sessions and blocks must grow together, as lanes[i] is later read for sessions[i].
            // Tinted slots enter neither, so they take no lane and don't push the now label aside.
            if (!slot.Tint) {
                sessions.push_back({item, &slot});
                blocks.push_back(Drawn(slot));
                continue;
            }
            const Ref<Box> zone = TL("Zemin", column, 0, YOf(slot.Start), ColumnW(), YOf(slot.Len));
            Img(zone, Grad(Mix(item->Col, 0.22f, ground), Mix(item->Col, 0.06f, ground)));
            Img(TopStrip("Ust", zone, 0, 0, 0, 2), item->Col);
            const Ref<Label> text = Tb(TL("Y", zone, 6, 4, ColumnW() - 12, 30), slot.Grid, 10.5f, ZelkW5EventsModel::H("#bff0dc"),
                                       Align::TopLeft, /*bold*/ true);
            text->SetWrap(true);
            text->SetLineSpacing(-8);
        }
    const std::vector<ZelkW5EventsModel::Lane> lanes = ZelkW5EventsModel::Lanes(blocks);
    // The next battle is recognised by the address of its slot, not by its times, so two battles
    // at the same hour aren't both marked. This works because both sides point into Items.
    for (size_t i = 0; i < sessions.size(); i++)
        AddBlock(column, sessions[i], lanes[i], sessions[i].Slot == next.Slot, now);
    // Added last, so that the line lies over the blocks.
    if (today)
        AddNowLine(column, blocks, now);
}

void ZelkW5EventsWin::AddBlock(const Ref<Box>& column, Session session, ZelkW5EventsModel::Lane lane, bool isNext, DateTime now)
{
    const auto& [item, slot] = session;
    const bool past = ZelkW5EventsModel::Past(now, *slot), alone = lane.Count < 2;
    // Each lane gives up 3 units on either side. With two lanes on desktop, a lane is 76.6 wide
    // and its block 70.6; a half-hour battle on phones would be 37 high and is raised to 57.
    const float laneW = ColumnW() / float(lane.Count), width = laneW - 6, height = std::max(LeastBlockH(), YOf(slot->Len));
    const Ref<Box> block = TL("Blok", column, laneW * float(lane.Index) + 3, YOf(slot->Start), width, height);
    if (past)
        block->Add<Group>()->SetAlpha(0.22f);
    // Comes before the ground, which then covers the middle of the glow and leaves its rim.
    if (isNext)
        MarkNext(block, 16, 0.5f);
    const Ref<Box> ground = Stretch("Zemin", block);
    Img(ground, Grad(item->Dark, item->Dark.WithAlpha(0.8f)));
    Click(ground, GoesTo(*item));
    Img(TL("Serit", block, 0, 0, 3, height), item->Col);

    std::string text = alone ? slot->Grid : slot->GridShort;
    // Two lines need 31.1 units when F(10.5) is 10.5, so a block of 34 keeps its break; at 13 they
    // need 36.6 and it doesn't. A block alone in its column then joins the lines, while a narrow
    // one keeps only the last.
    if (const size_t lastBreak = text.rfind('\n'); lastBreak != text.npos && height < F(10.5f) * 2 * 1.1f + 8)
        text = alone ? Base::Replace(text, "\n", " ") : text.substr(lastBreak + 1);
    const float left = ZelkW5Mobil::On() ? 7 : 9, right = ZelkW5Mobil::On() ? 0 : 3;
    const Ref<Label> label =
        Tb(TL("Y", block, left, 4, width - left - right, height - 6), text, 10.5f, Color(), Align::TopLeft, /*bold*/ true);
    label->SetWrap(true);
    label->SetLineSpacing(-6);
    label->SetAutoSize(Least * F(10.5f), F(10.5f));
    label->SetOverflow(Engine::Ui::Overflow::Cut);
    // Records what was really drawn, after the text was shortened, with line breaks turned into
    // spaces.
    GridBlocks.push_back({Base::Replace(text, "\n", " "), slot->Day, past, isNext, lane.Index, lane.Count});
}

void ZelkW5EventsWin::AddNowLine(const Ref<Box>& column, const std::vector<Minutes>& blocks, DateTime now)
{
    const int32_t minute = ZelkW5EventsModel::MinuteOf(now);
    NowLineY = YOf(minute);
    const Ref<Box> line = TL("Simdi", column, 0, NowLineY - 1, ColumnW(), 2);
    Img(line, Ember);
    Glow(Stretch("Isik", line, -4, -6, -4, -6), Ember.WithAlpha(0.7f));

    // The height of the label and a gap of 2, expressed in minutes to compare with the blocks.
    // With F(10) at 10 on phones, that is 18 / 74 * 60 = 14.6 minutes.
    const float labelMinutes = (F(10) + 8) / HourHeight() * 60, height = F(10) + 6;
    // True if a block reaches into the stretch just above the line, where the label would hide its
    // text. At 10:00 with 14.6 minutes, one drawn until 9:50 counts, one until 9:40 doesn't, nor
    // does one starting at 10:00.
    const bool covers = std::ranges::any_of(
        blocks, [&](Minutes block) { return block.Start < minute && float(minute) - labelMinutes < float(block.End); });
    // The label normally sits above the line; it goes below if a block is in the way or if the day
    // has just begun and there is no room above.
    const Ref<Box> label = TL("Etiket", line, 0, covers || NowLineY < height ? 6 : -height - 2, 90, height);
    Img(label, Thm().cinnabar);
    const Ref<Label> text = Tb(Stretch("Y", label, 6, 0, 6, 0), ZelkW5EventsModel::T("NOW", ZelkW5EventsModel::Hm(minute)), 10,
                               Color(), Align::MidlineLeft, /*bold*/ true);
    // The width can only be set once the text is known; 12 is the margin of 6 on both sides.
    label->SetWidth(std::ceil(text->PreferredWidth()) + 12);
}

void ZelkW5EventsWin::AddLegend(const ItemList& items)
{
    const Ref<Box> layer = Fresh(_grid.legendRows, _grid.legend);
    float y = 0;
    for (const EvItem* const item : items) {
        // exchange gives the row the old y and moves y on by a step, so after the loop y is the
        // height of all rows. Rows are 40 high, which leaves 12 between them.
        const Ref<Box> row = TL("Renk_" + item->Key, layer, 0, std::exchange(y, y + LegendStep), InnerW, 40);
        Plate(row, FaintLine, {1, 1, 1, 0.02f});
        Click(row, GoesTo(*item));
        ZelkW5Pieces::Drawn(TL("Simge", row, 8, 7, 26, 26), Emblem(*item))->SetKeepsAspect(true);
        Tc(TL("Ad", row, 42, 0, 196, 40), item->Short, 12.5f, Cream, 3);
        Img(TL("Renk", row, 246, 13, 14, 14), item->Col);
    }
    // With five rows the note starts at 487 and, being 80 high, ends at 567, two units above the
    // button below it.
    PlaceTL(_grid.note, 16, y + 227);
}

// Keeps a copy of the key, not the item, as the click may come after Items has changed. The key is
// set before the tab is shown, so that the tab opens on it.
std::function<void()> ZelkW5EventsWin::GoesTo(const EvItem& item)
{
    return [this, key = item.Key] {
        SelectedKey = key;
        ShowTab(TabToday);
    };
}

// Puts the hour before the present one at the top, but no later than 8:00, so the evening stays in
// view. At 14:20 on phones, 8 * 74 = 592 units of a way of 1068 give a position of 0.45, where 1
// is the top. The way is at least 1, which avoids dividing by zero when everything fits.
void ZelkW5EventsWin::ScrollGridToDefault()
{
    if (!Module())
        return;
    const float down = float(std::clamp(Module()->WallNow().Hour() - 1, 0, 8)) * HourHeight();
    const float way = std::max(1.0f, _grid.hours.content->Height() - _grid.hours.view->Viewport()->Height());
    _grid.hours.view->SetVerticalPosition(1 - std::min(down / way, 1.0f));
}

void ZelkW5EventsWin::UpdateUpcoming(Session next, DateTime now)
{
    _grid.upcoming->SetActive(bool(next));
    _grid.action->MyNode().SetActive(bool(next));
    if (!next)
        return;
    const auto& [item, slot] = next;
    const DateTime at = ZelkW5EventsModel::RunOf(now, *slot);
    const bool running = at <= now;
    // The order decides: a running battle comes before all else, and an item that is Mine gets the
    // queue text even if its Pill is Dyn.
    const std::string_view stage = running                                     ? "UP_RUNNING"
                                   : item->Pill == EvPill::Queue || item->Mine ? "UP_QUEUE"
                                   : item->Pill == EvPill::Dyn                 ? "UP_REG"
                                                                               : "UP_LATER";
    _grid.name->SetText(SC(item->Name));
    // Counts down to the end while the battle runs, and to its start on the same date; for a later
    // date it names the day and time. A battle of 60 minutes from 20:00 counts towards 21:00 at
    // 20:15.
    _grid.countdown->SetText(running                   ? ZelkW5EventsModel::Until(at.AddMinutes(slot->Len), now)
                             : at.Date() == now.Date() ? ZelkW5EventsModel::Until(at, now)
                                                       : ZelkW5EventsModel::DayTime(at, now));
    // A siege shows SiegeLen here, though its countdown and its block go by the length of the
    // slot.
    _grid.line->SetText(ZelkW5EventsModel::T("UP_LINE", ZelkW5EventsModel::T(stage), ZelkW5EventsModel::Hm(slot->Start),
                                             item->Kind == EvKind::Siege ? ZelkW5EventsModel::SiegeLen : slot->Len));
    // An item without a button text gets the detail text, and the Line kind is raised to Gold, so
    // the card's button never looks like the plain one below it.
    _grid.action->Set(item->Btn.empty() ? ZelkW5EventsModel::T("BTN_DETAIL") : item->Btn,
                      item->Btn.empty() || item->BtnKind == EvBtn::Line ? EvBtn::Gold : item->BtnKind);
}

// Null without a module or a coming battle; DoAct receives that null as it is.
const EvItem* ZelkW5EventsWin::NextItem() const
{
    return Module() ? ZelkW5EventsModel::Next(Items, Module()->WallNow(), IsBattle).Item : nullptr;
}

// Reads the labels back, so it tells what UpdateUpcoming last wrote and not a fresh calculation.
std::string ZelkW5EventsWin::BattleNext() const
{
    return Base::Join({Up(_grid.name->ShownText()), _grid.countdown->ShownText(), _grid.line->ShownText()}, " · ");
}

}
