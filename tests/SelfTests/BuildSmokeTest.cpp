/*
 * Runs the whole game through its build test and its measuring run, and reads the outcome from the
 * exit code, the report file and the log. The fixture adds switches to the program's arguments,
 * starts a run and lets the game go on until it asks to quit. Arguments and exit state belong to
 * the whole process, so they have to be put back between runs.
 */
#include "Base/Files.h"
#include "Base/Log.h"
#include "Engine/Core/Application.h"
#include "Game/Client/ZelkGameClient.h"
#include "Net/ZelkNetConfig.h"
#include "SelfTests/Gameplay/A3Olcum.h"
#include "SelfTests/Scenario.h"
#include "Stage/PlayedGame.h"
#include "UI/ZelkGameUi.h"

#include <gtest/gtest.h>

using namespace Zelk;
using Engine::Background::Priority;
namespace A3Olcum = SelfTests::A3Olcum;
namespace Application = Engine::Application;

namespace {

size_t CountOf(std::string_view part, const std::string& text)
{
    size_t count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1))
        count++;
    return count;
}

/// The whole game at its login screen, which is then told more switches.
class WholeRuns : public testing::Test {
protected:
    Base::Files::TemporaryFolder Folder;
    PlayedGame Game{{.Enters = false}};

    // Timings is declared before the handler that writes to it, so it is there for the first line.
    // The destructor takes the handler away before any member is destroyed.
    std::string Timings;    // the measuring run's lines
    const Base::Log::Handler Before = Base::Log::SetHandler([this](const Base::Log::Line& line) {
        if (line.Text.starts_with("[ZELK-A3OLCUM]"))
            Timings += line.Text + "\n";
    });
    ~WholeRuns() override { Base::Log::SetHandler(Before); }

    void Tell(const std::vector<std::string>& switches)
    {
        // New switches go behind those already set. Where a switch is read by its first
        // occurrence, as OnOncelik does below, a later one can't override it.
        std::vector<std::string> arguments = Application::Arguments();
        arguments.insert(arguments.end(), switches.begin(), switches.end());
        Application::SetArguments(arguments);
    }
    void BeginSmoke(const std::vector<std::string>& switches)
    {
        // The folder given for the shots is also where Report finds build_test.txt.
        Tell({"-zelkBuildTest", "-batch", "-zelkFps", "0", "-zelkShots", Folder.At().string()});
        Tell(switches);
        SelfTests::Scenario::Begin();
    }
    int End()
    {
        Game.Until("the end", [] { return Application::Quitting(); }, 300);
        // The code is taken before Reset, so that it can't depend on what Reset leaves behind.
        const int code = Application::ExitCode();
        Application::Reset();
        return code;
    }
    std::string Report() const { return Base::Files::ReadText(Folder.At() / "build_test.txt"); }
};

}

TEST_F(WholeRuns, TheSmokeRunDoesNotConnectWithoutADigest)
{
    BeginSmoke({"-zelkMd5", ""});
    EXPECT_EQ(End(), 1);
    // The phase is still Idle, which shows that the run gave up before it began to connect.
    EXPECT_EQ(Game.Client->Phase, Net::NetPhase::Idle);
    EXPECT_EQ(CountOf("✘ şifre özeti yok (-zelkMd5 ya da ZELK_MD5)\n", Report()), 1u) << Report();
    EXPECT_EQ(CountOf("SONUÇ KALDI (1 hata, 0 uyarı)\n---- istemci günlüğü\n", Report()), 1u) << Report();
}

TEST_F(WholeRuns, ErrorsInTheLogFailTheSmokeRun)
{
    BeginSmoke({"-zelkMd5", ""});
    // The warning and the error with the test's own mark must stay out of the count: the report
    // speaks of 100 errors, which are the broken ones alone, and of 1 exception.
    Base::Log::Warning("no error");
    Base::Log::Error("[ZELK-BUILD-TEST] its own");
    Base::Log::Exception("somewhere", std::make_exception_ptr(Base::InvalidState("thrown")));
    for (int i = 0; i < 100; i++)
        Base::Log::Error("broken");
    EXPECT_EQ(End(), 1);
    EXPECT_EQ(CountOf("✘ günlük: 100 hata, 1 istisna\n", Report()), 1u) << Report();
    EXPECT_EQ(CountOf("---- günlükteki hatalar\nİSTİSNA: somewhere: InvalidState: thrown\n", Report()), 1u) << Report();
    // The list of errors ends at 40 lines. The exception takes the first, which leaves 39 for the
    // 100 broken ones.
    EXPECT_EQ(CountOf("HATA: broken\n", Report()), 39u);
}

TEST_F(WholeRuns, LoadsAreTimedForTheMapsThatAreNamed)
{
    // The empty entry and the x are passed over, while the repeated 31 is measured again, hence
    // the 2 in the counts below. The measuring switch is followed by another switch, which must
    // not be read as its value.
    Tell({"-zelkA3Haritalar", "31,,x,31", "-zelkA3Olcum", "-zelkA4EfektSayisi", "0"});
    A3Olcum::Boot();
    EXPECT_EQ(End(), 0);
    EXPECT_EQ(CountOf(" başladı", Timings), 2u) << Timings;
    EXPECT_EQ(CountOf("kare, yüklendi True", Timings), 2u) << Timings;
    EXPECT_EQ(CountOf(" 31:Pinarbasi=", Timings), 2u) << Timings;
    EXPECT_EQ(CountOf("giriş bekleme", Timings), 0u) << "a switch is no number of seconds";
}

TEST(StartSwitches, APriorityIsAnExactNameOrItsNumber)
{
    // The first of two equal switches wins. A value in the wrong case, a missing value or a switch
    // in the wrong case leaves the fallback, Low.
    const std::pair<std::vector<std::string>, Priority> cases[] = {
        {{"-zelkA3OnOncelik", "High", "-zelkA3OnOncelik", "Normal"}, Priority::High},
        {{"-zelkA3OnOncelik", "2"}, Priority::Normal},
        {{"-zelkA3OnOncelik", "3"}, Priority::Low},
        {{"-zelkA3OnOncelik", "high"}, Priority::Low},
        {{"-zelkA3OnOncelik"}, Priority::Low},
        {{"-zelka3ononcelik", "High"}, Priority::Low},
    };
    for (const auto& [arguments, wanted] : cases) {
        Application::SetArguments(arguments);
        EXPECT_EQ(A3Olcum::OnOncelik(Priority::Low), wanted) << arguments.back();
    }
    // The arguments outlive the test, so they are cleared for those that follow.
    Application::SetArguments({});
}
