/*
 * Shows the player's place in an event's queue, or the cooldown that keeps him out of one, as a
 * card of one or two lines. Build makes the card and its leave button once; Tick then reads the
 * events module and rewrites the texts when its signature changes. The number of lines doubles as
 * the card's visibility: zero lines stand for a card with nothing to show.
 */
#include "UI/Season/ZelkW5QueueCard.h"

#include "Engine/Ui/Button.h"
#include "Features/Season/TalvorRules.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/W5Kit/ZelkW5Kit.h"

namespace Zelk::UI {

using namespace Protocol::Game;
using Talvor::ZelkTalvorEvents;
using Talvor::TalvorRules::Clock;

Ref<ZelkW5QueueCard> ZelkW5QueueCard::Build(const Ref<HudPlaces>& hud, const Ref<ZelkW5TalvorUi>& host)
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    const auto card = Create<ZelkW5QueueCard>(hud, {.name = "Kuyruk",
                                                    .heading = TalvorTexts::T("CARD"),
                                                    .icon = TalvorTexts::Art("ikon_kuyruk_hazir"),
                                                    .lines = {{look.txt}, {look.txt2}},
                                                    .click = [host] { host->OpenCenter(ZelkW5TalvorUi::TodayTab); },
                                                    .place = Place::Top,
                                                    .iconInset = 34,
                                                    .counts = false});
    const Ref<Box> leave = ZelkW5Ui::R("Cik", card->Rect(), {1, 1}, {-6, -10}, {20, 20});
    card->_leave = ZelkW5Pieces::Close(leave, [host] {
        // The model is fetched at the click and not when the card is built, so a click while the
        // host has none does nothing.
        if (host->Model())
            host->Model()->Leave();
    });
    TalvorPieces::Explain(leave->Get<Image>(), [] { return TalvorTexts::T("CARD_LEAVE_TIP"); });
    return card;
}

void ZelkW5QueueCard::Tick(const ZelkTalvorEvents* module)
{
    // A cooldown under one second counts as over. Clearing the signature makes the next appearance
    // write its texts again even if the module looks the same as before.
    if (!module || (!module->InQueue() && module->CooldownLeft() < 1)) {
        _drawn.Clear();
        if (Lines() > 0)
            SetLines(0);
        return;
    }
    // The server's time is part of the signature because the texts hold running clocks; without it
    // they would stand still until the module changed.
    if (!_drawn.Changed({module, module->Changes, module->ServerNow()}))
        return;
    // Leaving is offered in the Queued state alone. In any other state of the queue the second
    // line says that it is ready and the button disappears.
    const bool queued = module->InQueue(), waits = queued && module->Queue.State == TalvorQueueState::Queued;
    LineLabel(0).SetText(queued ? TalvorTexts::T("CARD_IN", TalvorTexts::Name(module->Queue.Activity))
                                : TalvorTexts::T("CARD_COOLDOWN", Clock(module->CooldownLeft())));
    LineLabel(1).SetText(waits ? Waiting(*module) : queued ? TalvorTexts::T("CARD_READY") : "");
    _leave->MyNode().SetActive(waits);
    SetLines(queued ? 2 : 1);
}

std::string ZelkW5QueueCard::Waiting(const ZelkTalvorEvents& module)
{
    const int64_t now = module.ServerNow(), joined = module.Queue.JoinedUnix;
    // A time below 1 counts as not known, and the wait then reads as zero instead of a huge span.
    // With now 1000 and joined 940 it is 60.
    const std::string waited = TalvorTexts::T("CARD_WAIT", Clock(now >= 1 && joined >= 1 ? now - joined : 0));
    const TalvorActivityInfo* const a = module.Activity(module.Queue.Activity);
    // The coming start goes before the number of waiting players, so that number appears once the
    // event runs or its start has passed.
    if (a && a->State != TalvorActivityState::Running && now < a->StartUnix)
        return waited + " · " + TalvorTexts::T("CARD_STARTS", Clock(a->StartUnix - now));
    return a && a->Queued != 0 ? waited + " · " + TalvorTexts::T("CARD_COUNT", a->Queued) : waited;
}

// The button's own flag can stay on while the card has no lines, so both are checked.
bool ZelkW5QueueCard::LeaveShown() const { return Lines() > 0 && _leave->MyNode().ActiveSelf(); }

void ZelkW5QueueCard::ClickLeave() const { _leave->Clicked.Raise(); }

}
