/*
 * Holds conversations with NPCs for a scenario. Begin() finds the nearest one of the wanted kinds,
 * starts the talk and waits for a dialogue with options; HearOut() then answers page after page,
 * while Choose() picks one option by its words. Both read the client's one dialogue window, and a
 * Begin() that fails still returns to them, so they test for themselves what the window offers.
 */
#include "SelfTests/NpcTalk.h"

#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkNpc.h"
#include "UI/Quests/ZelkDialogWindow.h"
#include "UI/Quests/ZelkW5DialogUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::SelfTests::NpcTalk {

using Base::Format;
using Engine::Routine;

namespace {

std::string ShownOptions(const std::vector<Engine::Ui::Markup>& options)
{
    std::vector<std::string> texts;
    for (const Engine::Ui::Markup& option : options)
        texts.push_back(option.Shown());
    return Base::Join(texts, " | ");
}

Routine Begin(Scenario& by, std::vector<uint32_t> kinds)
{
    // Seconds until the dialogue must be open, which includes the way to the NPC.
    constexpr double walking = 20;
    // Searched anew at each call, since NPCs come into view and the distances change while the
    // player moves. The list of kinds needs at least one entry, as the message below names the
    // first.
    const auto find = [&]() -> Scenario::Npc {
        for (const Scenario::Npc& npc : Scenario::NearestFirst(by.Npcs(), by.Here()))
            if (std::ranges::count(kinds, npc->excelId) > 0)
                return npc;
        return {};
    };
    co_await by.WaitFor([&] { return bool(find()); }, 10, Format("NPC {0}", kinds.front()));
    std::string why;
    if (!find() || !Taken(by.client->TalkTo(find()), why))
        co_return by.Fail("NPC ile konuşulamadı " + why);
    const auto& talk = by.client->ui->Dialog;
    co_await by.WaitFor([&] { return talk->IsOpen() && !talk->OptionTexts.empty(); }, walking, "NPC diyaloğu");
    co_await Engine::Seconds(0.5);
}

}

Routine HearOut(Scenario& by, uint32_t kind, std::string topic, Scenario::Condition isEnough, std::string picture)
{
    constexpr int32_t mostPages = 10;
    const auto& talk = by.client->ui->Dialog;
    co_await Begin(by, {kind});
    if (!picture.empty())
        co_await by.Shot(std::move(picture));
    // Ends when the dialogue closes, a page has no options, the condition holds or ten pages are
    // answered. The condition is tested before each answer, so nothing is said if it holds
    // already.
    for (int32_t page = 0; page < mostPages && talk->IsOpen() && !talk->OptionTexts.empty() && !isEnough(); page++) {
        const auto& answers = talk->OptionTexts;
        // An empty topic would be contained in every text, hence the test; it leads to the first
        // answer instead. If only the third answer names the topic, index 2 is chosen.
        const auto named = std::ranges::find_if(
            answers, [&](const Engine::Ui::Markup& text) { return !topic.empty() && Base::Contains(text.Shown(), topic); });
        const auto answer = named == answers.end() ? answers.begin() : named;
        by.Step(Format("  sayfa «{0}» seçenekler [{1}] → {2}", Scenario::Short(talk->CurrentText()), ShownOptions(answers),
                       answer - answers.begin()));
        // Read before Select(), so that the reply shows as a rise, say from 3 to 4. The NPC may
        // also reply by ending the talk.
        const int32_t pages = talk->Pages;
        talk->Select(int32_t(answer - answers.begin()));
        co_await by.WaitFor([&] { return talk->Pages > pages || !talk->IsOpen(); }, 6, "NPC'nin yanıtı");
        co_await Engine::Seconds(0.4);
    }
    // A dialogue left open would satisfy the wait in the next Begin() at once, with the old
    // options.
    if (talk->IsOpen())
        talk->CloseByUser();
}

Routine Choose(Scenario& by, std::vector<uint32_t> kinds, std::string words, std::string picture)
{
    co_await Begin(by, std::move(kinds));
    if (!picture.empty())
        co_await by.Shot(std::move(picture));
    const auto& talk = by.client->ui->Dialog;
    // Both texts go through Up(), so a difference in case doesn't hide the option; part of its
    // text is enough.
    const auto reads = [wanted = UI::ZelkW5Ui::Up(words)](const Engine::Ui::Markup& option) {
        return Base::Contains(UI::ZelkW5Ui::Up(option.Shown()), wanted);
    };
    const auto option = std::ranges::find_if(talk->OptionTexts, reads);
    by.Check(option != talk->OptionTexts.end(), "NPC diyaloğunda «" + words + "»");
    if (option != talk->OptionTexts.end())
        UI::ZelkW5DialogUi::Instance->Choose(int32_t(option - talk->OptionTexts.begin()));
    else
        talk->CloseByUser();
}

}
