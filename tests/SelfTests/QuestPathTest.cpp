/*
 * Plays the quest path scenario in a whole game and judges it by its exit code and its written
 * report. Begin starts the game with the scenario's switches, a test then disturbs it at a chosen
 * moment, and End waits for the application to quit and returns the report. The disturbances must
 * be noted there without making the run fail.
 */
#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Features/Travel/ZelkAutoPath.h"
#include "Features/ZelkSystemSet.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Units/ZelkAvatar.h"
#include "Stage/PlayedGame.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Zelk::World::AutoPathState;
namespace Application = Engine::Application;

namespace {

/// The story's player, to whom things happen that no sound server does.
class QuestPath : public testing::Test {
protected:
    Base::Files::TemporaryFolder Folder;
    // Built only in Begin, since the switches differ from test to test. It is declared after the
    // folder and so destroyed before it, while the folder still exists.
    std::optional<PlayedGame> Game;

    void Begin(const std::vector<std::string>& switches)
    {
        PlayOptions options{.Arguments = {"-zelkQuestPathTest", "-batch", "-zelkSlot", "0", "-zelkShots", Folder.At().string()},
                            .Enters = false};
        options.Arguments.insert(options.Arguments.end(), switches.begin(), switches.end());
        Game.emplace(options);
    }
    std::string End()    // and its report
    {
        // The scenario quits by itself; the limit of 600 only stops a run that hangs.
        Game->Until("the end", [] { return Application::Quitting(); }, 600);
        EXPECT_EQ(Application::ExitCode(), 0);
        // Quitting is state of the whole process and would otherwise end the next test's wait at
        // once.
        Application::Reset();
        return Base::Files::ReadText(Folder.At() / "oyuncu_yolu.txt");
    }
};

}

TEST_F(QuestPath, TheBoxOfAMissingServerListIsOutOfTheWay)
{
    Begin({"-zelkQuestTarget", "0"});
    // The event is injected once the characters are shown, because the report has to name that
    // phase.
    Game->Until("the characters", [&] { return Game->Client->Phase == Net::NetPhase::CharSelect; }, 60);
    Game->Client->InjectNet(Net::GateListFailedEvent());
    const std::string report = End();
    EXPECT_TRUE(Base::Contains(report, "⚠ 9507 kutusu açık (karakter seçimi)")) << report;
    EXPECT_FALSE(Base::Contains(report, "9507 kutusu kapandı: 3 sn içinde olmadı")) << report;
}

/// He sets off again, is brought there when he gets no further, and then speaks first.
TEST_F(QuestPath, AWalkThatEndsTooEarlyStillLeadsToItsTalk)
{
    Begin({"-zelkQuestStart", "20020", "-zelkQuestTarget", "1"});
    // Self is null until the player is in the world, so it is tested before the path.
    const auto isWalking = [&] { return Game->Client->Self && Game->Modules().AutoPath->State == AutoPathState::Walking; };
    for (int i = 0; i < 2; i++) {
        Game->Until("a walk", isWalking, 120);
        Game->Modules().AutoPath->Cancel("test");
    }
    const std::string report = End();
    // The numbers fix the order: two walks cut short give the first two issues, and the third is
    // the talk that didn't open on arrival. End has already required exit code 0, so none of them
    // fails the run.
    for (const char* issue : {"#1 [yol_kesildi]", "#2 [kilitli_nokta]", "#3 [varista_diyalog_yok]", "görev tamamlandı: 20020"})
        EXPECT_TRUE(Base::Contains(report, issue)) << issue << "\n" << report;
}
