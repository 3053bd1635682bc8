/*
 * Runs the events side of the interface: it builds the centre, cards and boxes, keeps them in step
 * with the event, task and corps modules, and answers what level, tickets and money the player
 * has. Build sets Instance and Host before it makes the parts. Update then fetches the modules,
 * settles Visible from events and tasks, and only after that ticks the parts, since opening the
 * centre and showing the ready box depend on that flag. A part gets null when its module isn't
 * offered.
 */
#include "UI/Season/ZelkW5TalvorUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Features/Season/ZelkTalvorTasks.h"
#include "Features/Trade/ZelkEcoItems.h"
#include "Game/Modules/ZelkScreenMsgs.h"
#include "UI/Activity/ZelkActivityUi.h"
#include "UI/Hud/HudParts.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/PlayerAction.h"
#include "UI/Season/TalvorHosts.h"
#include "UI/Season/TalvorNotices.h"
#include "UI/Season/ZelkW5EventsWin.h"
#include "UI/Season/ZelkW5LoginPopup.h"
#include "UI/Season/ZelkW5QueueCard.h"
#include "UI/Season/ZelkW5ReadyBox.h"
#include "UI/Season/ZelkW5TaskCard.h"
#include "UI/Social/ZelkW5CorpsCard.h"
#include "UI/W5Kit/ZelkW5Windows.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace Talvor;
using Items::ZelkInventory;
using Systems::ZelkSystems;

namespace {

const PlayerAction eventsAction({.Place = 225,
                                 .Menu = ActionMenu::Radar,
                                 .Name = "Etkinlik",
                                 .Picture = [] { return HudParts::Kit().iconFlame; },
                                 .Key = ZelkW5TalvorUi::ShortcutName,
                                 .Usual = ZelkW5TalvorUi::DefaultKey,
                                 .Kept = true,
                                 .Text = "W5.TIP.ACTIVITY",
                                 .Do =
                                     [](ZelkGameUi& ui) {
                                         const Ref<ZelkW5TalvorUi>& events = ZelkW5TalvorUi::Instance;
                                         // ToggleCenter returns false when the centre is unbuilt
                                         // or hidden, and the button then opens or closes the
                                         // Activity window instead.
                                         if (!(events && events->ToggleCenter()) && ui.Activity)
                                             ui.Activity->Toggle();
                                     },
                                 .ByKey = PlayerAction::ReadsItself});

const UiPart talvorPart = TalvorHosts::OnWindowsAndHud<ZelkW5TalvorUi>();

// Folds "not there" and "there but disabled" into null, so that Update and the ticks have a single
// thing to test.
template <typename Module>
Module* IfOffered(Module* module)
{
    return module && module->Enabled() ? module : nullptr;
}

}

ZelkW5TalvorUi::ZelkW5TalvorUi()
    : _events(&ZelkTalvorEvents::Get, [this](ZelkTalvorEvents& events) { return Listen(events); }),
      _tasks(&ZelkTalvorTasks::Get, [this](ZelkTalvorTasks& tasks) { return Listen(tasks); }),
      _corps(&ZelkTalvorCorps::Get, [this](ZelkTalvorCorps& corps) { return Listen(corps); }),
      _messages(Systems::Running<Game::ZelkScreenMsgs>, [this](Game::ZelkScreenMsgs& messages) { return Listen(messages); })
{}

Ref<ZelkW5TalvorUi> ZelkW5TalvorUi::Build(const Ref<ZelkW5Windows>& w, const Ref<HudPlaces>& hud)
{
    const Ref<ZelkW5TalvorUi> ui = Node::Create("W5Talvor", &w->MyNode())->Add<ZelkW5TalvorUi>();
    Instance = ui;
    ui->Host = w;
    using Base::Guard;
    // Each part has its own guard and is stored by its own lambda, so one that fails leaves its
    // member unset and the rest still get built. The users of these members test them for that
    // reason.
    Guard::Run("ZelkW5EventsWin", [&] { ui->Center = ZelkW5EventsWin::Build(w, ui); });
    Guard::Run("ZelkW5QueueCard", [&] { ui->Card = ZelkW5QueueCard::Build(hud, ui); });
    Guard::Run("ZelkW5ReadyBox", [&] { ui->ReadyBox = ZelkW5ReadyBox::Build(w->Scaled, ui); });
    Guard::Run("ZelkW5TaskCard", [&] { ui->TaskCard = ZelkW5TaskCard::Build(hud, ui); });
    Guard::Run("ZelkW5LoginPopup", [&] { ui->LoginPopup = ZelkW5LoginPopup::Build(w, ui); });
    Guard::Run("ZelkW5CorpsCard", [&] { ui->CorpsCard = ZelkW5CorpsCard::Build(hud); });
    ui->Decorate("Etkinlik", "TalvorNabiz");
    // The message itself contains {0}, so it is passed as an argument to a bare {0} format. Used
    // as the format, it would have its own {0} taken for a placeholder.
    Base::Log::Info(
        "{0}", "[W5-TALVOR] J62 kuruldu (Etkinlikler merkezi, kuyruk kartı, hazır kontrolü; sunucu 14910 {0} gelene dek gizli)");
    return ui;
}

void ZelkW5TalvorUi::Destroyed()
{
    _events.Leave();
    _tasks.Leave();
    _corps.Leave();
    _messages.Leave();
    // If another instance has taken over by now, Instance belongs to that one and must not be
    // cleared.
    if (Instance && Instance != this)
        return;
    Instance = {};
}

// LevelOf wins when set. Otherwise the level of ZelkEcoItems counts if above 0, then that of
// SelfInit: 0 from the first and 42 from the second give 42. With no source at all the answer is
// 0.
int32_t ZelkW5TalvorUi::Level()
{
    if (LevelOf)
        return LevelOf();
    if (!ZelkSystems::Modules())
        return 0;
    Systems::ZelkLink& link = ZelkSystems::Modules()->Link;
    const int32_t level = Economy::ZelkEcoItems::For(link).Level;
    return level > 0 ? level : link.SelfInit ? link.SelfInit->Level : 0;
}

int32_t ZelkW5TalvorUi::Tickets(uint32_t item)
{
    // Item 0 means no ticket is asked for, and is answered before TicketsOf gets a say.
    if (item == 0)
        return 0;
    return TicketsOf ? TicketsOf() : ZelkInventory::Instance ? ZelkInventory::Instance->CountInBag(int32_t(item)) : 0;
}

int64_t ZelkW5TalvorUi::Money()
{
    const Ref<ZelkInventory> bag = ZelkInventory::Instance;
    // The result is -1 when the money isn't known, which callers must tell from 0. One of the two
    // amounts being 0 or more is enough for the bag's total to be used.
    return MoneyOf ? MoneyOf() : bag && (bag->Money >= 0 || bag->FreeMoney >= 0) ? bag->TotalMoney() : -1;
}

void ZelkW5TalvorUi::OpenCenter(int32_t tab)
{
    if (!Center || !Visible)
        return;
    if (Center->IsShown())
        return Center->ShowTab(tab);
    Center->Tab = tab;    // opening shows it
    Center->Open();
}

// Returns whether the centre took the request, not whether it is open now: closing it gives true
// as well.
bool ZelkW5TalvorUi::ToggleCenter()
{
    if (!Center || !Visible)
        return false;
    Center->Toggle();
    return true;
}

void ZelkW5TalvorUi::Say(const std::string& text, bool band, bool toChat)
{
    TalvorNotices::Say(Shown, text, {.band = band, .chat = toChat});
}

void ZelkW5TalvorUi::Update()
{
    ZelkTalvorEvents* const model = Model();
    ZelkTalvorEvents* const events = IfOffered(model);
    ZelkTalvorTasks* const tasks = IfOffered(Tasks());
    ZelkTalvorCorps* const corps = _corps.Now();
    // The result is dropped on purpose; the call is there for the follower's own sake, as nothing
    // else in Update touches this module.
    _messages.Now();
    FollowUpTier();
    if (CorpsCard)
        CorpsCard->Tick(corps);

    // Either module is enough to show the interface, so tasks alone keep the centre reachable
    // while events are off.
    SetVisible(events || tasks);
    if (Visible && KeyPressed(ShortcutName, DefaultKey) && KeysFree())
        ToggleCenter();
    TickEvents(events);
    TickTasks(tasks);
    // Called even when there is nothing to show, as the false is what takes the box down. It needs
    // an activity in its ready check with time left on it.
    if (ReadyBox)
        ReadyBox->Sync(Visible && model && model->ReadyActivity != 0 && model->ReadyLeft() > 0, model);

    // An unanswered ready check keeps the radar button pulsing after the timed pulse has run out,
    // and holds off Rest until it is answered or over.
    const bool asked = events && events->ReadyActivity != 0 && !events->ReadyAnswered;
    ShowOnRadar((events ? events->Unread() : 0) + (tasks ? tasks->Pending() : 0), Visible && (Pulsing() || asked));
    if (!Pulsing() && !asked)
        Engine::Rest();
}

void ZelkW5TalvorUi::SetVisible(bool live)
{
    // Update passes the state in each time; an unchanged one ends here, so the log line and the
    // closing of the centre come once per change.
    if (std::exchange(Visible, live) == live)
        return;
    Base::Log::Info(live ? "[W5-TALVOR] sunucu Talvor açık → Etkinlikler merkezi etkin"
                         : "[W5-TALVOR] Talvor kapalı → yeni öğeler gizli (eski davranış)");
    if (!live && Center)
        Center->Hide();
}

void ZelkW5TalvorUi::TickEvents(ZelkTalvorEvents* events)
{
    if (Card)
        Card->Tick(events);
    // The card above is ticked on every call, null included, but reminders at most once a second:
    // after a run at 50.0 the next is due at 51.0.
    if (!events || Engine::Time::Unscaled() < _remindAt)
        return;
    _remindAt = Engine::Time::Unscaled() + 1;
    if (Center)
        Center->TickReminders();
}

void ZelkW5TalvorUi::TickTasks(ZelkTalvorTasks* tasks)
{
    if (TaskCard)
        TaskCard->Tick(tasks);
    if (!tasks && LoginPopup)
        LoginPopup->Hide();
    // The order of the tests matters: the exchange clears PopupPending, so it comes last and the
    // request stays pending while there are no tasks or no popup. The popup isn't opened here; the
    // request becomes a pulse of 20 and a higher CalendarHinted.
    if (tasks && LoginPopup && std::exchange(tasks->PopupPending, false)) {
        CalendarHinted++;
        PulseAtLeast(20);
    }
}

}
