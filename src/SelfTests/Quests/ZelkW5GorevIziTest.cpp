/*
 * Sends five task lists, one after the other, into the offline client and checks after each what
 * the quest trace reads and whether its card, the "Gorev" node of the HUD, is active. The cases
 * build on each other: each starts from what the one before it left, so the last one shows that a
 * card hidden by a finished quest comes back. They differ in whether the list holds the quest at
 * all, and in its CueTrace and Complete flags.
 */
#include "Game/Client/ZelkGameClient.h"
#include "SelfTests/Quests/QuestSamples.h"
#include "SelfTests/Scenario.h"
#include "UI/Hud/HudPlaces.h"
#include "UI/Hud/ZelkMainHud.h"
#include "UI/Hud/ZelkW5HudTracker.h"
#include "UI/Quests/ZelkQuestTrace.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests {

using Engine::Routine;
using Engine::Seconds;

/// The card of followed quests is there only while the player follows one that isn't finished.
class ZelkW5GorevIziTest final : public Scenario {
    Routine Steps() override;
};

namespace {

const Scenario::Entry<ZelkW5GorevIziTest> w5GorevIziTest({.Switch = "-zelkW5GorevIziTest",
                                                          .Tag = "[W5-IZ]",
                                                          .Report = "ui_iz.txt",
                                                          .Kind = ScenarioKind::Offline,
                                                          .World = {.Place = {454, 763}, .Detail = "çevrimdışı görev izi testi"},
                                                          .Form = ReportForm::Lines,
                                                          .Files = "ui_",
                                                          .Folder = "b_iz"});

}

Routine ZelkW5GorevIziTest::Steps()
{
    co_await Await([] { return bool(UI::HudPlaces::Instance); }, 6);
    co_await Seconds(1);
    const auto hud = UI::HudPlaces::Instance;
    const auto tracker = UI::ZelkW5HudTracker::Instance;
    const auto trace = client->ui->MainHud ? client->ui->MainHud->QuestTrace : nullptr;
    Check(hud && tracker->QuestTraceAdopted && trace, "W5 HUD + görev izi kartı");
    if (!hud || !trace)
        co_return;
    const auto card = hud->Root()->MyNode().FindDeep("Gorev");
    const auto samples = QuestSamples::Named();
    if (!card || samples.empty())
        co_return Fail(card ? "adı olan görev yok" : "kart bölümü yok");
    const std::string name = samples[0].Name;

    // The first three fields are what is sent, IsShown is what must come of it.
    struct Case {
        bool HasQuest, Trace, Complete, IsShown;
        std::string What;
    };
    const Case cases[] = {
        {false, false, false, false, "görev yok → iz boş, kart bölümü gizli"},
        {true, false, false, false, "izlenmeyen görev → iz boş (HAT 2)"},
        {true, true, false, true, "izlenen görev «" + name + "» → bölüm göründü, iz dolu"},
        {true, true, true, false, "görev bitti → iz boş, bölüm yine gizli"},
        {true, true, false, true, "gizliyken gelen izlenen görev yine göründü"},
    };
    for (const Case& now : cases) {
        auto quest = QuestSamples::Followed(samples[0].Id);
        quest.CueTrace = now.Trace;
        quest.Complete = now.Complete;
        // Without a quest the list goes out empty, which is the case of a player who has none.
        Net::TaskListEvent list;
        if (now.HasQuest)
            list.Tasks.push_back(quest);
        Inject(list);
        co_await Seconds(0.5);
        const std::string shown = trace->Shown();
        // A hidden trace must have no text at all; lacking this quest's name would not be enough.
        const bool reads = now.IsShown ? shown.find(name) != shown.npos : shown.empty();
        Check(reads && card->Active() == now.IsShown && (!now.IsShown || trace->Active()),
              now.What + " («" + Short(shown) + "»)");
        // Compares addresses, so the loop has to go over references; a copied case would never
        // match and the picture would be missing.
        if (&now == &cases[2])
            co_await Shot("iz_dolu");
    }
}

}
