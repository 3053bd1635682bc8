// The today tab of the events window: the strip with this week's sessions.

#include "UI/Season/ZelkW5EventsWin.h"

#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;

namespace {

// WeekStep is RowH plus a gap of 3, which is why RefreshWeek takes 3 off the height of the rows:
// four rows need 4 * 35 - 3 = 137.
constexpr float RowH = 32, WeekStep = 35, WeekGap = 3, DayGap = 2;

// A Veldran item gets its row even with an empty week. Other items need at least one slot without
// a tint, so an item with no slots gets none.
bool HasRow(const EvItem& item)
{
    return item.Kind == EvKind::Veldran || std::ranges::any_of(item.Week, [](const EvSlot& slot) { return !slot.Tint; });
}

}

// A sort key, where the lower number stands higher in the strip. RefreshWeek puts 99 in its place
// for items with a negative Headline, which sends them below the rest.
int32_t ZelkW5EventsWin::WeekOrder(const EvItem& item)
{
    switch (item.Kind) {
    case EvKind::Battlefield: return 0;
    case EvKind::Arena: return 1;
    case EvKind::Veldran: return 2;
    case EvKind::Siege: return 3;
    default: return item.Group == ZelkW5EventsModel::BossGroup ? 4 : 5;
    }
}

// Folds all that the strip shows of these items into one number, so that two equal plans let the
// caller keep what it has drawn.
size_t ZelkW5EventsWin::PlanOf(const ItemList& items, Session next, DateTime now)
{
    // The day goes in first because today's column is painted differently: midnight must change
    // the plan even when no slot has changed its state.
    size_t plan = size_t(TalvorTexts::MondayIndex(now));
    const auto add = [&plan](size_t value) { plan = plan * 1'000'003 + value; };
    for (const EvItem* const item : items) {
        add(std::hash<std::string>()(item->Key));
        // A slot counts as 2 when it is the next one, otherwise as 1 when past and 0 when not. The
        // next one is known by its address, so the items must point into the same list that next
        // was found in.
        for (const EvSlot& slot : item->Week)
            for (const int32_t value :
                 {slot.Day, slot.Start, slot.Len, &slot == next.Slot ? 2 : int32_t(ZelkW5EventsModel::Past(now, slot))})
                add(size_t(value));
    }
    return plan;
}

void ZelkW5EventsWin::BuildWeekStrip(const Ref<Box>& wk)
{
    const ZelkW5Theme& look = Thm();
    Img(wk, Grad(Mix(look.goldHi, 0.05f), Ink));
    Img(TopStrip("UstCizgi", wk, 0, 0, 0, 1), look.line);
    Tc(TL("Baslik", wk, 16, 10, 300, F(12) + 4), ZelkW5EventsModel::T("THIS_WEEK"), 12, look.gold, 22, Align::MidlineLeft,
       /*caps*/ true);
    const Ref<Box> link = TR("Bag", wk, 16, 10, 200, F(12) + 4);
    Tb(link, ZelkW5EventsModel::T("TO_WEEK"), 12, look.goldHi, Align::MidlineRight, /*bold*/ true);
    Click(link, [this] { ShowTab(TabBattle); });

    // Larger letters need a wider name column: a floor of 13 gives 13 * 178 / 12 = 192.8, held
    // between 178 and 214. The cells share what is left, so 150 for the names leaves (1460 - 2 -
    // 32 - 150 - 21) / 7 = 179.3 for a day.
    _week.nameW = _floor > 0 ? std::clamp(_floor * 178 / 12, 178.0f, 214.0f) : 150;
    _week.cellW = (Size.X - 2 - 32 - _week.nameW - 7 * WeekGap) / 7;
    const float headY = F(12) + 22, headH = F(11) + 8, rowsY = headY + headH + 3;
    for (size_t day = 0; day < _week.days.size(); day++) {
        // The 19 is the scroll's left margin of 16 plus WeekGap, so the heads stand exactly above
        // the cells, which sit inside that scroll.
        const Ref<Box> head =
            TL(Format("Gun{0}", day), wk, _week.nameW + 19 + (_week.cellW + WeekGap) * float(day), headY, _week.cellW, headH);
        _week.days[day] = {Img(head, Color()),
                           Tc(Stretch("Y", head), TalvorTexts::Day(int32_t(day)), 11, look.txt2, 8, Align::Midline)};
    }
    _week.rows = MakeScroll(TL("Satirlar", wk, 0, rowsY, 1458, std::min(172.0f, wk->Height() - rowsY - 4)), WeekStep, 16, 16, 0);
}

void ZelkW5EventsWin::RefreshWeek(DateTime now)
{
    ItemList rows;
    for (const EvItem& item : Items)
        if (HasRow(item))
            rows.push_back(&item);
    std::ranges::stable_sort(
        rows, {}, [](const EvItem* item) { return std::pair(item->Headline < 0 ? 99 : WeekOrder(*item), item->Group); });
    // Found before the plan is compared, since a new next session alone must cause a redraw.
    const Session next = ZelkW5EventsModel::InWeek(
        ZelkW5EventsModel::Next(Items, now, [](const EvItem& item) { return item.Headline >= 0; }), now);
    // Leaving here keeps both the drawn rows and StripChips, which hold copies and so outlive the
    // Items they came from.
    if (!_weekDrawn.Changed({PlanOf(rows, next, now)}))
        return;

    PaintDays(_week.days, now);
    StripChips.clear();
    const Ref<Box> layer = Fresh(_week.drawn, _week.rows.content);
    for (size_t i = 0; i < rows.size(); i++)
        AddWeekRow(TL("Satir_" + rows[i]->Key, layer, 0, WeekStep * float(i), 1426, RowH), *rows[i], next, now);
    // Without rows the sum would be -3, hence the lower limit.
    _week.rows.content->SetHeight(std::max(0.0f, WeekStep * float(rows.size()) - 3));
}

void ZelkW5EventsWin::AddWeekRow(const Ref<Box>& row, const EvItem& item, Session next, DateTime now)
{
    const Ref<Box> name = TL("Ad", row, 0, 0, _week.nameW, RowH);
    // The key is copied into the handler because Refresh replaces Items, while an unchanged row
    // stays clickable.
    Click(name, [this, key = item.Key] { Select(key); });
    ZelkW5Pieces::Drawn(TL("Simge", name, 0, 5, 22, 22), Emblem(item))->SetKeepsAspect(true);
    Tc(TL("Yazi", name, 28, 0, _week.nameW - 28, RowH), item.Short, 12, Thm().txt, 3)->SetAutoSize(F(9), F(12));
    for (int32_t day = 0; day < 7; day++) {
        const bool today = day == TalvorTexts::MondayIndex(now);
        const Color ground = today ? Mix(Thm().goldHi, 0.07f) : Mix(Color(), 0.025f);
        const Ref<Box> cell =
            TL(Format("G{0}", day), row, _week.nameW + WeekGap + (_week.cellW + WeekGap) * float(day), 0, _week.cellW, RowH);
        Img(cell, ground);
        if (today)
            Lines(Stretch("Cer", cell), Thm().goldHi.WithAlpha(0.35f));
        AddWeekChips(cell, ground, item, day, next, now);
    }
}

// Works in two passes: the first makes the chips at x 0 and measures their texts, the second
// places them, as the start depends on their total width.
void ZelkW5EventsWin::AddWeekChips(const Ref<Box>& cell, const Color& ground, const EvItem& item, int32_t day, Session next,
                                   DateTime now)
{
    std::vector<const EvSlot*> slots;
    for (const EvSlot& slot : item.Week)
        if (slot.Day == day)
            slots.push_back(&slot);
    std::ranges::stable_sort(slots, {}, &EvSlot::Start);

    const float height = F(10.5f) + 6;
    const bool light = item.Kind == EvKind::Battlefield || item.Kind == EvKind::Arena;
    std::vector<Ref<Box>> chips;
    std::vector<Ref<Label>> texts;
    // Starting one gap below zero cancels the gap after the last chip: widths of 40 and 50 give -2
    // + 42 + 52 = 92.
    float total = -DayGap;
    for (const EvSlot* const slot : slots) {
        const bool past = ZelkW5EventsModel::Past(now, *slot);
        const Ref<Box> chip = chips.emplace_back(TL("C", cell, 0, 0, 40, height));
        if (slot == next.Slot)
            MarkNext(chip, 12, 0.55f);
        Img(slot == next.Slot ? Stretch("Zemin", chip) : chip,
            past ? Grad(Mix(item.Col, 0.35f, ground), Mix(item.Dark, 0.35f, ground))
                 : Grad(item.Col, item.Dark, light ? 0.65f : 0));
        const Color ink = past    ? Mix(ZelkW5EventsModel::H("#cfc3aa"), 0.62f, ground)
                          : light ? ZelkW5EventsModel::H("#1c0f06")
                                  : Color();
        const Ref<Label> text = Tb(Stretch("Y", chip), slot->Strip, 10.5f, ink, Align::Midline, /*bold*/ true);
        if (light)
            text->SetUnderlay({});
        texts.push_back(text);
        chip->SetWidth(std::ceil(text->PreferredWidth()) + 8);
        total += chip->Width() + DayGap;
        StripChips.push_back({item.Short, day, slot->Strip, past, slot == next.Slot});
    }
    float x = std::max(1.0f, (_week.cellW - total) / 2);
    // Chips that don't fit give up the excess in equal parts. In a cell of 100, three chips with a
    // total of 110 are 12 too wide, lose 4 each and run from 1 to 99.
    const float tooWide = std::max(0.0f, total + 2 - _week.cellW);    // a phone's letters leave them no margins
    for (size_t i = 0; i < chips.size(); i++) {
        const Ref<Box>& chip = chips[i];
        if (tooWide > 0) {
            chip->SetWidth(chip->Width() - tooWide / float(chips.size()));
            texts[i]->SetAutoSize(F(10.5f) * 0.8f, F(10.5f));
        }
        PlaceTL(chip, x, (RowH - height) / 2);
        x += chip->Width() + DayGap;
    }
}

}
