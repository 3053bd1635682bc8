#include "Features/Activity/ZelkAutoKill.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Notices/ZelkUiNotify.h"
#include "Protocol/Game/Activity/AutoKillMessages.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Player.h"
#include "Server/Quests/Story.h"
#include "Server/Quests/Tasks.h"
#include "UI/Activity/ZelkAutoKillUi.h"
#include "UI/Quests/QuestGame.h"
#include "UI/Quests/ZelkQuestUi.h"

#include <gtest/gtest.h>

namespace Zelk::UI {

using namespace QuestGame;

namespace {

using Step = Server::QuestScript::Step;

/// The part of the story that comes next, and what it asks.
std::optional<std::pair<int32_t, Step>> NextOfStory(PlayedGame& game)
{
    std::optional<std::pair<int32_t, Step>> next;
    game.OnServer([&](Server::Player& player) {
        for (const Server::QuestScript& script : Server::Story::All())
            if (const Server::Task* const task = Server::Tasks::Find(player, script.Id); task && !task->Finished && !next)
                next = {script.Id, script.Steps.at(task->Step)};
    });
    return next;
}

}

TEST(Newcomer, FollowsTheStorysLinksFromLevel5To12WithHisHandsOffTheKeys)
{
    PlayedGame game({.Level = 5});
    const Game::ZelkCombat& combat = *game.Client->combat;
    game.Command(".mtaskfin 20020 20021 20022");
    game.Command(".mtask 20030");
    while (combat.Level < 12) {
        const auto next = NextOfStory(game);
        ASSERT_TRUE(next);
        const auto [quest, step] = *next;
        SCOPED_TRACE(Quest(quest)->CurrentStepText());
        const auto isDone = [&, id = quest, at = Quest(quest)->CurrentStep()] {
            EXPECT_FALSE(combat.Dead());
            return combat.Dead() || Quest(id)->Complete || Quest(id)->CurrentStep() != at;
        };
        std::string message;
        if (step.Kept)    // he buys it
            game.Command(Base::Format(".item {0} {1}", step.Id, step.Count));
        switch (step.Kind) {
        case Step::Talk:
            ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(quest).get(), message)) << message;
            AwaitPage(game);
            HearOut(game);
            break;
        case Step::Kill:
        case Step::Bring:
        case Step::Enter:
        case Step::Reach:
            ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(quest).get(), message)) << message;
            game.Until("the step's end", isDone, 400);
            game.Wait(30);    // he reads what comes next
            break;
        default:    // things to do in windows
            game.OnServer([id = quest](Server::Player& player) { Server::Tasks::Advance(player, id); });
            game.Settle();
        }
        ASSERT_FALSE(combat.Dead());
    }
}

TEST(Hunt, WhoeverStrikesHimIsFoughtHoweverStrongAndAfterTheQuestsLastOne)
{
    PlayedGame game({.Level = 5});
    const ZelkAutoKillUi& hunt = *game.Ui->AutoKill;
    game.Command(".mtaskfin 20020 20021 20022 20030 20031");
    game.Command(".mtask 20032");
    game.OnServer([](Server::Player& player) { player.Immortal = true; });
    std::string message;
    ASSERT_TRUE(ZelkQuestUi::GoToQuest(Quest(20032).get(), message)) << message;
    game.Until("the quest's two highwaymen", [] { return Quest(20032)->CurrentStep() == 1; }, 90);
    const int32_t kills = hunt.Kills;
    game.Until("more of them", [&] { return hunt.Kills >= kills + 2; }, 60);
    const auto sendAllAway = [](Server::Player& player) {
        for (Server::Monster* const monster : player.World.All<Server::Monster>())
            player.World.Remove(*monster);
    };
    game.Until("the end of a quiet minute", [&] { return game.OnServer(sendAllAway), !hunt.LoopActive; }, 70);
    EXPECT_EQ(hunt.LastReason, "görev adımı bitti");
}

TEST(Hunt, EachEndThatNobodyChoseIsToldWithItsReason)
{
    PlayedGame game;
    std::string told;
    const auto heard = ZelkUiNotify::Posted.Subscribe([&](const auto& notice) { told += notice.Text; });
    const auto say = [&](const Protocol::Game::SPackMessage& message) {
        game.OnServer([&](Server::Player& player) { player.Send(message); });
    };
    const std::pair<std::function<void()>, const char*> ends[] = {
        {[&] { game.Ui->AutoKill->Toggle(); }, ""},
        {[&] { game.Command(".otoav bitir"); }, "İncin kalmadı, otomatik av bitti."},
        {[&] { say(Protocol::Game::AutoKillMessages::SceneForbidden(0)); }, "Burada otomatik av yapılamaz."},
        {[&] { game.Command(".goto 1"); }, "Başka bir haritadasın, otomatik av bitti."},
        {[&] { game.Command(".die"); }, "Öldün, otomatik av bitti."},
    };
    for (const auto& [end, text] : ends) {
        game.Until("the world", [&] { return game.Client->InTheWorld() && game.Client->MapLoaded; });
        game.Ui->AutoKill->Toggle();
        game.Wait(1);
        ASSERT_TRUE(game.Ui->AutoKill->LoopActive) << text;
        told.clear();
        end();
        game.Until("the hunt's end", [&] { return !game.Ui->AutoKill->LoopActive; });
        EXPECT_TRUE(text[0] ? told.ends_with(text) : told.empty()) << told << " rather than " << text;
    }
}

}
