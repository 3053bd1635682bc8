/*
 * Enters the world, checks the quest tracker and the quest window against what the quest module
 * holds, then plays those parts of a table whose switches stand on the command line. Steps()
 * drives all of it: the parts run one after another in one session, and rest on the log-in and the
 * quest list it has waited for. They share the small accessors further down, which dereference the
 * client and its singletons without a test and so may be used only once the game is up.
 */
#include "SelfTests/Milestones/ZelkM4AutoTest.h"

#include "Engine/Core/Application.h"
#include "Engine/Ui/Button.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Quests/ZelkQuests.h"
#include "Features/ZelkSystems.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Quests/Newcomer.h"
#include "SelfTests/ZelkW5PkOnayTest.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/PlayerAction.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/Quests/ZelkQuestUi.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Base::Format;
using Engine::Routine;
using Engine::Seconds;

// LogsInItself belongs to the first lines of Steps(), which choose between a newcomer and the
// configured account.
static const Scenario::Entry<ZelkM4AutoTest> m4AutoTest({.Switch = "-zelkM4Test",
                                                         .Tag = "[ZELK-M4]",
                                                         .Report = "ui_m4.txt",
                                                         .Form = ReportForm::Lines,
                                                         .Files = "ui_m4_",
                                                         .Width = 1920,
                                                         .Height = 1080,
                                                         .LogsInItself = true});

/// In this order, however the command line names them.
const ZelkM4AutoTest::Part ZelkM4AutoTest::Parts[] = {
    {"-zelkQuestChain", &ZelkM4AutoTest::QuestChain}, {"-zelkTargetTest", &ZelkM4AutoTest::Target},
    {"-zelkGoTest", &ZelkM4AutoTest::GoToNpc},        {"-zelkDailyTest", &ZelkM4AutoTest::DailyTask},
    {"-zelkReputeTest", &ZelkM4AutoTest::Reputation}, {"-zelkAutoKillTest", &ZelkM4AutoTest::AutoHunt},
    {"-zelkRankTest", &ZelkM4AutoTest::Ranks},        {"-zelkEscortTest", &ZelkM4AutoTest::Escort},
    {"-zelkZtlTest", &ZelkM4AutoTest::Forge},         {"-zelkActivityTest", &ZelkM4AutoTest::Activities},
    {"-zelkMallTest", &ZelkM4AutoTest::Mall},         {"-zelkStarTest", &ZelkM4AutoTest::StarChart},
    {"-zelkHudTest", &ZelkM4AutoTest::HudButtons},    {"-zelkJiLianTest", &ZelkM4AutoTest::Vessels},
    {"-zelkPharmacyTest", &ZelkM4AutoTest::Pharmacy}};

/// The story's first quests are a newcomer's.
Routine ZelkM4AutoTest::Steps()
{
    if (Engine::Application::HasArgument("-zelkQuestChain")) {
        co_await EnterAsNewcomer(this);
    } else {
        co_await Login(client->config->user);
        co_await Enter({client->config->user, IntArg("-zelkSlot", 0)});
    }
    Check(bool(Quests::ZelkQuests::Instance), "ZelkQuests kuruldu");
    // A failure noted up to here ends the run as well, because everything below dereferences the
    // quest module and the player's own unit.
    if (!InWorld() || !client->Self || !fails.empty())
        co_return Fail("oyuna giriş");
    co_await ZelkW5PkOnayTest::Kapat(3, [this](const std::string& text) { Step(text); });
    Quests().RequestList();
    // Waits on the update counter and not on a quest being there: a list without quests is valid,
    // and both checks that follow can deal with it.
    co_await WaitFor([] { return Quests().Updates > 0; }, 4, "görev listesi");
    co_await Seconds(0.5);
    Step("görevler: " + Quests().Summary());
    co_await Tracker();
    co_await QuestWindow();
    for (const auto& [name, play] : Parts)
        if (Engine::Application::HasArgument(name)) {
            Step(Format("---- {0}", name));
            co_await Guard((this->*play)(), name);
        }
}

Routine ZelkM4AutoTest::Tracker()
{
    // Kept in a local, so that the iterator found below and active.end() belong to the same list.
    const auto active = Quests().Active();
    // The first quest that is traced and still unfinished. With A traced but complete and B traced
    // and incomplete, the tracker is expected to show B.
    const auto traced = std::ranges::find_if(active, [](const auto& quest) { return quest->Trace && !quest->Complete; });
    const auto& trace = Ui().MainHud->QuestTrace;
    // An empty name stands for "nothing traced", so the iterator is dereferenced again only in the
    // branch where a quest was found.
    const std::string name = traced == active.end() ? "" : (*traced)->Name();
    // A lambda, so that each poll and the check after it read the tracker's present text and not
    // that of the start.
    const auto shown = [&] { return trace->Shown(); };
    if (name.empty()) {
        Check(shown().empty(), Format("görev takibi: izlenen görev yok → boş ({0} süren görev, izlenen 0)", active.size()));
    } else {
        co_await Await([&] { return Base::Contains(shown(), name); }, 3);
        Check(Base::Contains(shown(), name),
              Format("görev takibi: '{0}' — {1} (gösterilen «{2}»)", name, (*traced)->CurrentStepText(), Short(shown())));
    }
    co_await Shot("takip");
}

Routine ZelkM4AutoTest::QuestWindow()
{
    UI::ZelkQuestUi& log = *Ui().Quests;
    const auto active = Quests().Active();
    // Toggle() flips the window, so it has to be closed on entry; the second call at the end
    // closes it again for the parts that follow.
    log.Toggle();
    co_await Frames(2);
    log.Redraw();
    // Finished quests appear in the message but not in the sum: with 3 active and 40 finished ones
    // the window must have 3 rows.
    Check(log.Open() && size_t(log.RowCount()) == active.size(),
          Format("görev penceresi yaprakları {0} (süren {1}, biten {2} listede değil)", log.RowCount(), active.size(),
                 Quests().Finished().size()));
    // No row has been clicked, so the window itself must have selected the first active quest.
    if (!active.empty())
        Check(Base::Contains(log.DetailText(), active[0]->Name()), "seçili görev ayrıntısı");
    co_await Shot("pencere");
    log.Toggle();
}

// ---- what all parts use

UI::ZelkGameUi& ZelkM4AutoTest::Ui() const { return *client->ui; }
Items::ZelkInventory& ZelkM4AutoTest::Bag() { return *Items::ZelkInventory::Instance; }
Quests::ZelkQuests& ZelkM4AutoTest::Quests() { return *Quests::ZelkQuests::Instance; }
Systems::ZelkSystemSet& ZelkM4AutoTest::Modules() { return *Systems::ZelkSystems::Modules(); }

// A null window and an unknown control end in the same failure, so callers needn't test the window
// first.
void ZelkM4AutoTest::Press(const Ref<UI::ZelkUiWindow>& window, const char* control)
{
    const auto button = window ? window->Button(control) : nullptr;
    if (!button)
        return Fail(Format("düğme yok: {0}", control));
    // If the control carries a player action, the button registered under the same row name gets
    // the click, provided its node is active. Without an action, or with that button hidden, the
    // click goes to the window's own control.
    const auto action = button->MyNode().Find<UI::PlayerActionButton>();
    const auto seen = action ? UI::PlayerActionButton::Of(action->Action().Row.Name) : nullptr;    // the newer HUD has its own
    (seen && seen->MyNode().Active() ? seen->Find<Engine::Ui::Button>() : button)->Clicked.Raise();
}

// Takes the first button whose node has exactly this name; further ones of the same name are
// ignored. The window must not be null here.
void ZelkM4AutoTest::Press(const Ref<Engine::Component>& window, std::string_view button)
{
    for (const auto& shown : window->MyNode().All<Engine::Ui::Button>())
        if (shown->MyNode().Name == button)
            return shown->Press();
    Fail(Format("düğme yok: {0}", button));
}

Routine ZelkM4AutoTest::GiveNew(int32_t item)
{
    // A kind may lie in several stacks, so deleting goes on until the bag has none. Each round
    // must lower the count within 5 seconds, else the routine gives up and no new item is asked
    // for; that keeps the loop from running forever. From 5 to 2 means another round, from 2 to 0
    // leads on to EnsureItem().
    while (const Items::ItemPtr old = Bag().FirstInBag(item)) {
        Chat(Format(".delitem {0}", item));
        const int32_t count = Bag().CountInBag(item);
        co_await WaitFor([&] { return Bag().CountInBag(item) < count; }, 5, Format(".delitem {0}", item));
        if (Bag().CountInBag(item) >= count)
            co_return;
    }
    co_await EnsureItem(item);
}

}
