/*
 * Drives the events window while it is open: which tabs there are, when data is asked for and when
 * the view is redrawn. Update runs the timers and calls Refresh when the second, the level, the
 * money or the module's data has changed; otherwise it sees to the dots and the panel shown.
 * Refresh builds Items anew from the module and then redraws the header and the current tab. Since
 * Items is replaced as a whole, pointers into it hold only until the next Refresh. ShowTab relies
 * on SyncTabs having settled first which tabs exist.
 */
#include "UI/Season/ZelkW5EventsWin.h"

#include "Base/Find.h"
#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Features/Activity/ZelkActivity.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "UI/Activity/ZelkW5DungeonsWin.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using Talvor::ZelkTalvorTasks;
using ZelkW5Pieces::TextOf;

namespace {

// Null also stands for a module that is there but switched off, so callers need a single test.
ZelkTalvorTasks* LiveTasks()
{
    ZelkTalvorTasks* const tasks = ZelkTalvorTasks::Get();
    return tasks && tasks->Enabled() ? tasks : nullptr;
}

// The events module is asked first and the tasks module second; a time of 0 or less counts as
// unknown. The result is 0 when neither knows, and the header then leaves its clock empty.
int64_t ServerNow()
{
    const Talvor::TalvorModule* const sources[] = {Talvor::ZelkTalvorEvents::Get(), ZelkTalvorTasks::Get()};
    for (const Talvor::TalvorModule* const source : sources)
        if (const int64_t now = source ? source->ServerNow() : 0; now > 0)
            return now;
    return 0;
}

}

// The reminder test looks into _remind when it is called, through this, so the window must outlive
// the result.
ZelkW5EventsModel::Input ZelkW5EventsWin::Input(const Events& m) const
{
    const int32_t level = ZelkW5TalvorUi::Level();
    return {.Info = m.Info,
            .ServerNow = m.ServerNow(),
            .Queue = m.Queue,
            .InQueue = m.InQueue(),
            .PendingJoin = m.PendingJoin,
            .PendingLeave = m.PendingLeave,
            .CooldownLeft = m.CooldownLeft(),
            .Refusal = m.Refusal,
            .Counts = m.Counts,
            .CountsOn = !m.CountsOff,
            .Table = Activity::ZelkActivity::Table(),
            .Level = level,
            .Tickets = &ZelkW5TalvorUi::Tickets,
            .Money = ZelkW5TalvorUi::Money(),
            .IsReminded = [this](const EvItem& item) { return _remind.contains(ZelkW5EventsModel::RemindKey(item)); },
            .DungeonLeft = ZelkW5DungeonsWin::TotalLeftNow(&m, level),
            .InHellArena = m.Link.Scene == Repute::ZelkRepute::BattlefieldScene};
}

ZelkW5EventsWin::Events* ZelkW5EventsWin::Module() const { return Events::Get(); }

// ---- opening and closing

bool ZelkW5EventsWin::IsShown() const { return Win->IsShown(); }

void ZelkW5EventsWin::Open() { Win->Open(); }

void ZelkW5EventsWin::Toggle() { IsShown() ? Win->Close() : Open(); }

void ZelkW5EventsWin::Hide() { MyNode().SetActive(false); }

// The fit comes first as it may replace the whole content. Setting _listAt here keeps Update from
// asking for the list again straight away.
void ZelkW5EventsWin::Opening()
{
    FitFloor();
    if (Events* const m = Module(); m && m->Enabled())
        m->RequestList();
    _listAt = Engine::Time::Unscaled() + ListRefreshSeconds;
    if (ZelkTalvorTasks* const tasks = LiveTasks()) {
        tasks->RequestBoard();
        tasks->RequestCalendar();
    }
    ShowTab(Tab);
}

// Does nothing until the scale calls for another letter size. New content starts out unfilled, so
// ShowTab has to follow the rebuild.
void ZelkW5EventsWin::FitFloor()
{
    const float pixels = PixelsPerUnit(Win->Rect());
    if (!NeedsRebuild(FloorAt(pixels)))
        return;
    Base::Log::Info("[W5-ETKINLIK] ölçek {0:0.000} px/ref → içerik yeniden", pixels);
    BuildContent(FloorAt(pixels));
    ShowTab(Tab);
}

// ---- tabs

bool ZelkW5EventsWin::TabShown(int32_t k) const { return k >= 0 && k < TabCount && _tabs[size_t(k)].rect->MyNode().ActiveSelf(); }

// Ends at the news, the one tab that SyncTabs shows whatever the modules say.
int32_t ZelkW5EventsWin::FirstTab() const { return TabShown(TabToday) ? TabToday : TabShown(TabTasks) ? TabTasks : TabNews; }

void ZelkW5EventsWin::SyncTabs()
{
    const bool eventsOn = Module() && Module()->Enabled(), tasksOn = LiveTasks();
    if (!_tabsShown.Changed({eventsOn, tasksOn}))
        return;
    const float around = ZelkW5Mobil::On() ? 18 : 36;
    float x = 0;
    for (int32_t k = 0; k < TabCount; k++) {
        const TabView& tab = _tabs[size_t(k)];
        // This leans on the order of the tab enum: those before TabTasks need the events module,
        // the tasks and the login need the tasks module.
        tab.rect->SetActive(k == TabNews || (k < TabTasks ? eventsOn : tasksOn));
        if (!TabShown(k))
            continue;
        // Hidden tabs leave no hole, since x moves on for shown ones alone. Widths of 100 and 120
        // put the second tab at 104 and the end at 224.
        ZelkW5Ui::PlaceTL(tab.rect, x, 0, std::ceil(tab.label->PreferredWidth()) + around, tab.rect->Height());
        x += tab.rect->Width() + 4;
    }
    _tabsEnd = _tabs.front().rect->Parent()->Position().X + x - 4;
    // ShowTab comes back into SyncTabs, where the signature is now unchanged and ends the round.
    if (!TabShown(Tab))
        ShowTab(FirstTab());
}

void ZelkW5EventsWin::ShowTab(int32_t k)
{
    SyncTabs();
    // A number out of range or a hidden tab falls back to the first one shown.
    const int32_t before = std::exchange(Tab, TabShown(k) ? k : FirstTab());
    PaintTabs();
    for (int32_t i = 0; i < TabCount; i++)
        _regions[size_t(i)]->SetActive(i == Tab);
    // A rebuild calls ShowTab with the tab it is already on, and that must not close the
    // notifications.
    if (Tab != before)
        _grid.notifications->SetActive(false);
    Refresh();
    if (Tab == TabBattle)
        ScrollGridToDefault();
}

void ZelkW5EventsWin::Select(const std::string& key)
{
    // An empty key can't clear the selection, and choosing the same event again costs no redraw.
    if (key.empty() || key == SelectedKey)
        return;
    SelectedKey = key;
    Refresh();
}

const EvItem* ZelkW5EventsWin::Selected() const { return Base::FindBy(Items, &EvItem::Key, SelectedKey); }

// ---- keeping it true

void ZelkW5EventsWin::Update()
{
    // Asked before the test for being shown, so that the follower is also served while the window
    // is closed.
    Events* const m = _module.Now();
    if (!IsShown())
        return Engine::Rest();
    const double now = Engine::Time::Unscaled();
    if (now >= _nextFit) {
        _nextFit = now + 1;
        FitFloor();
    }
    if (m && m->Enabled() && now >= _listAt) {
        _listAt = now + ListRefreshSeconds;
        m->RequestList();
    }
    SyncTabs();
    // Nothing that is shown is finer than a second.
    if (_moment.Changed({ServerNow(), ZelkW5TalvorUi::Level(), ZelkW5TalvorUi::Money()}) || _dirty)
        Refresh();
    else
        RefreshDots();
}

/// And the panel that is shown, which knows itself whether anything has changed.
void ZelkW5EventsWin::RefreshDots()
{
    const ZelkTalvorTasks* const tasks = LiveTasks();
    // This runs on every shown frame, so a dot is touched only when its number differs.
    const auto set = [](const Ref<ZelkW5NotifyDot>& dot, int32_t count) {
        if (dot->Count != count)
            dot->Set(count);
    };
    set(TasksDot, tasks ? tasks->Claimable(0) + tasks->ChestsClaimable() : 0);
    set(LoginDot, tasks && tasks->LoginClaimable());
    set(NewsDot, Module() ? Module()->Unread() : 0);
    if (Tab == TabTasks && TasksPanel)
        TasksPanel->Refresh();
    if (Tab == TabLogin && LoginPanel)
        LoginPanel->Refresh();
}

void ZelkW5EventsWin::Refresh()
{
    Events* const m = Module();
    // Marked as read before RefreshDots, so that the news dot drops in this same pass.
    if (m && Tab == TabNews && IsShown())
        m->MarkNewsRead();
    _dirty = false;
    RefreshDots();
    // The cards point into Items, so they have to let go before the next assignment frees the old
    // entries.
    for (Card& card : Cards)
        card.item = nullptr;
    Items = m ? ZelkW5EventsModel::Build(Input(*m)) : std::vector<EvItem>();
    const int64_t now = ServerNow();
    RefreshHeader(now);
    if (m && Tab == TabToday)
        RefreshToday(*m, Events::Wall(now));
    else if (m && Tab == TabBattle)
        RefreshGrid(Events::Wall(now));
    else if (m && Tab == TabNews)
        BuildNews(*m);
}

void ZelkW5EventsWin::RefreshHeader(int64_t serverNow)
{
    const DateTime wall = Events::Wall(serverNow);
    const Session next = ZelkW5EventsModel::Next(Items, wall, [](const EvItem& item) { return item.Headline >= 0; });
    _head.pill->SetActive(bool(next));
    if (next) {
        const DateTime at = ZelkW5EventsModel::RunOf(wall, *next.Slot);
        _head.name->SetText(next.Item->Short);
        // A session that has begun counts down to its end: one of 60 minutes from 20:00 shows the
        // time left until 21:00 when it is 20:15.
        _head.countdown->SetText(ZelkW5EventsModel::Until(at <= wall ? at.AddMinutes(next.Slot->Len) : at, wall));
        const float name = std::ceil(_head.name->PreferredWidth()), countdown = std::ceil(_head.countdown->PreferredWidth());
        _head.name->Box().SetWidth(name + 2);
        ZelkW5Ui::PlaceTL(&_head.countdown->Box(), name + 34, 0, countdown + 4, 30);
        _head.pill->SetWidth(name + 34 + countdown + 14);
    }

    const float right = next ? _head.pill->Width() + 76 : 62;
    const std::string day = ZelkW5EventsModel::T(Base::Format("DAYF_{0}", TalvorTexts::MondayIndex(wall))),
                      time = ZelkW5EventsModel::Hm(ZelkW5EventsModel::MinuteOf(wall));
    _head.clock->Box().SetPosition({-right, 0});
    // Tries the texts from long to short and stops at the first that keeps 16 clear of the tabs.
    // The bare time stays even if it is too wide as well.
    for (const std::string& text :
         {ZelkW5EventsModel::T("CLOCK", day, time), ZelkW5EventsModel::T("CLOCK_SHORT", day, time), time}) {
        _head.clock->SetText(serverNow < 1 ? "" : text);
        if (_head.clock->PreferredWidth() <= Size.X - right - _tabsEnd - 16)
            break;
    }
}

std::string ZelkW5EventsWin::Footer() const { return TextOf(_head.clock); }

// The label keeps its last name while the pill is hidden, so the pill itself has to be asked.
std::string ZelkW5EventsWin::NextPill() const { return _head.pill->MyNode().ActiveSelf() ? TextOf(_head.name) : ""; }

}
