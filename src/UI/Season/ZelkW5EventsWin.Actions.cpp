// What the buttons of the events window do, and its reminders. These last as long as the window.

#include "UI/Season/ZelkW5EventsWin.h"

#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Activity/ZelkW5ActivityUi.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Map/ZelkW5MapWin.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Social/ZelkGuildUi.h"
#include "UI/Social/ZelkW5GuildUi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Modal.h"
#include "UI/W5Kit/ZelkW5OverlayLayer.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

/// What the centre opens must not come up behind it.
void BringForward(const Ref<ZelkW5FeatureBase>& feature)
{
    // Null is allowed here, so callers can hand over an Instance without checking it.
    if (feature)
        ZelkW5Front::RaiseFeature(&feature->Root->MyNode());
}

}

// A null item counts as EvAct::None and falls through to the default, so Selected() can be passed
// on unchecked. The item is only borrowed for the call: OnCardButton hands over a copy, because
// selecting replaces the items it would otherwise point into.
void ZelkW5EventsWin::DoAct(const EvItem* it)
{
    switch (it ? it->Act : EvAct::None) {
    case EvAct::Join: return JoinQueue(it->TalvorId);
    case EvAct::Remind: return ToggleRemind(it);
    case EvAct::OriginalInfo: return OpenActivity(*it);
    case EvAct::Leave:
        if (Module())
            Module()->Leave();
        return;
    case EvAct::Veldran:
        // The host's guild window is the one toggled, and ZelkW5GuildUi::Instance is the one
        // raised, each with its own null check.
        if (_host->Ui->Guild)
            _host->Ui->Guild->Toggle();
        return BringForward(ZelkW5GuildUi::Instance);
    case EvAct::Siege: ZelkW5MapWin::OpenPower(); return;
    default: return;
    }
}

// Joins at once, unless the ticket has to be paid with money; then the same join waits behind a
// yes or no question.
void ZelkW5EventsWin::JoinQueue(uint16_t activity)
{
    // An unknown id, or no module, ends the call without a message.
    const auto* const a = Module() ? Module()->Activity(activity) : nullptr;
    if (!a)
        return;
    // Holds the id alone and asks for the module again when it runs, since the answer to the
    // question comes later than this call. The unused string lets the dialog and the direct call
    // below share one lambda.
    const auto join = [activity](const std::string& = {}) {
        if (Events* const m = Events::Get())
            m->Join(activity);
    };
    // The plan is made from the tickets held and the money owned. Only the outcome Money needs
    // consent; any other goes straight to Join.
    if (Talvor::TalvorRules::TicketPlan(a, ZelkW5TalvorUi::Tickets(a->TicketItem), ZelkW5TalvorUi::Money())
        != Talvor::TalvorRules::Ticket::Money)
        return join();
    const std::string ticket = ZelkUiKit::ItemName(int32_t(a->TicketItem)).Shown();
    auto question =
        ZelkW5Modal::YesOrNo(Markup::Plain(TalvorTexts::T("CONFIRM_MONEY", ticket, TalvorTexts::Money(a->TicketPrice))),
                             ZelkW5Modal::OrCancel("W5.ASK.PAY"), join);
    question.title = TalvorTexts::Name(a);
    // Looks the activity up by id each time instead of keeping the pointer from above, which need
    // not outlive this call.
    question.valid = [activity] { return Events::Get() && Events::Get()->Activity(activity); };
    ZelkW5Modal::Show(_host->Scaled, std::move(question));
}

// The W5 window is preferred because it can select the row; the fallback merely toggles the other
// window. Without a Row nothing is opened, though an existing W5 window is still raised.
void ZelkW5EventsWin::OpenActivity(const EvItem& it)
{
    if (it.Row && ZelkW5ActivityUi::Instance)
        ZelkW5ActivityUi::Instance->OpenAndSelect(it.Row->Id);
    else if (it.Row && _host->Ui->Activity)
        _host->Ui->Activity->Toggle();
    BringForward(ZelkW5ActivityUi::Instance);
}

void ZelkW5EventsWin::OpenGuide(const EvItem* it)
{
    // Indexed by the number of the item's Kind, so the order here must follow EvKind. Kind 2 opens
    // "cehennem-arenasi"; a kind numbered 5 or higher gets "merkez".
    constexpr const char* pages[] = {"kraliyet-alan", "kaplan-ejderha", "cehennem-arenasi", "veldran-sahnesi", "kaleler"};
    if (!it || !ZelkW5GuideUi::Instance)
        return;
    ZelkW5GuideUi::Instance->Open(size_t(it->Kind) < std::size(pages) ? pages[size_t(it->Kind)] : "merkez");
    BringForward(ZelkW5GuideUi::Instance);
}

// Two sets are asked: _remind holds keys of single sessions, _remindAll holds the keys of events
// whose sessions are all announced.
bool ZelkW5EventsWin::IsReminded(const EvItem& it) const
{
    return _remind.contains(ZelkW5EventsModel::RemindKey(it)) || _remindAll.contains(it.Key);
}

// Changes only the reminder for this one session; the standing choice in _remindAll belongs to the
// notifications list. An item without a start has no session to remember.
void ZelkW5EventsWin::ToggleRemind(const EvItem* it)
{
    if (!it || !it->Start)
        return;
    const std::string session = ZelkW5EventsModel::RemindKey(*it);
    // erase returns how many keys it removed, so 0 means the reminder was not set and is added
    // now. The notice appears on setting, not on removal.
    if (_remind.erase(session) == 0) {
        _remind.insert(session);
        const DateTime now = Module() ? Module()->WallNow() : DateTime::Now();
        _u->Notify(ZelkW5EventsModel::T("REMIND_SET", it->Name, ZelkW5EventsModel::DayTime(*it->Start, now)), /*band*/ false);
    }
    Refresh();
}

// Announces each reminded session once, when its start is between five minutes ahead and one
// minute past. For a start at 20:00:00, that is from 19:55:00 to 20:01:00, both included.
void ZelkW5EventsWin::TickReminders()
{
    constexpr double earliest = 5 * 60, latest = -60;    // seconds before the start
    const Events* const m = Module();
    // Leaves before any list is built when nothing is to be remembered or there is no data to
    // build it from.
    if ((_remind.empty() && _remindAll.empty()) || !m || !m->Enabled() || !m->Info)
        return;
    const DateTime now = m->WallNow();
    // Items is used while the window is shown; a hidden window gets a newly built list, so
    // reminders keep working when it is closed.
    for (const EvItem& item : IsShown() ? Items : ZelkW5EventsModel::Build(Input(*m))) {
        if (!item.Start || item.Start->SecondsSince(now) > earliest || item.Start->SecondsSince(now) < latest)
            continue;
        const std::string key = ZelkW5EventsModel::RemindKey(item);
        // The order matters: a session enters _fired only if it is reminded, so one that is marked
        // later within the time span is still announced. insert reports false for a key already
        // there, which keeps later ticks silent.
        if (IsReminded(item) && _fired.insert(key).second) {
            // A single reminder is used up by its notice, while an entry in _remindAll stays.
            _remind.erase(key);
            _u->Notify(
                ZelkW5EventsModel::T("REMIND_SAY", item.Name, ZelkW5EventsModel::At(ZelkW5EventsModel::MinuteOf(*item.Start))),
                /*band*/ true);
        }
    }
}

void ZelkW5EventsWin::ToggleNotifPop()
{
    const bool opens = !_grid.notifications->MyNode().ActiveSelf();
    _grid.notifications->SetActive(opens);
    if (opens)
        FillNotifPop();
}

// Builds all rows anew, on opening and after each click. The list grows upwards: its lower edge
// stays at 563. Five battles with a pitch of 30 make a height of 198 and a top of 365; with a
// phone's pitch of 58 it is 338 and 225.
void ZelkW5EventsWin::FillNotifPop()
{
    const ZelkW5Theme& look = Thm();
    const ItemList battles = Battles();
    const float pitch = ZelkW5Mobil::On() ? 58 : 30, rowHeight = pitch - 4, height = pitch * float(battles.size()) + 48;
    PlaceTL(_grid.notifications, 16, 569 - height - 6, 268, height);
    const Ref<Box> list = Fresh(_grid.notificationRows, _grid.notifications);
    Tb(TL("Ust", list, 12, 8, 244, 22), ZelkW5EventsModel::T("NOTIFY_HEAD"), 12, look.txt2);
    for (size_t i = 0; i < battles.size(); i++) {
        const bool on = _remindAll.contains(battles[i]->Key);
        const Ref<Box> row = TL("Sat_" + battles[i]->Key, list, 10, 34 + pitch * float(i), 248, rowHeight);
        Img(row, on ? look.jade.WithAlpha(0.25f) : FaintFill);
        Tb(TL("A", row, 8, 0, 180, rowHeight), battles[i]->Short, 12.5f, look.txt);
        Tb(TR("D", row, 8, 0, 70, rowHeight), ZelkW5EventsModel::T(on ? "NOTIFY_ON" : "NOTIFY_OFF"), 12,
           on ? look.jade : look.txt2, Align::MidlineRight,
           /*bold*/ true);
        // Keeps a copy of the key, not the pointer to the battle, because the click can come after
        // the items were rebuilt. erase returning 0 means the event was off, so it is switched on.
        Click(row, [this, key = battles[i]->Key] {
            if (!_remindAll.erase(key))
                _remindAll.insert(key);
            FillNotifPop();
        });
    }
}

}
