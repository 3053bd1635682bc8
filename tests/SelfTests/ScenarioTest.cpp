#include "SelfTests/Scenario.h"

#include "Base/Files.h"
#include "Game/Client/GameRun.h"

#include <gtest/gtest.h>

#include <iterator>
#include <sstream>

using namespace Zelk;
namespace Application = Engine::Application;

namespace {

/// Breaks off in the middle.
class BrokenTest final : public SelfTests::Scenario {
    Engine::Routine Steps() override
    {
        Warn("\"uyarı\"\n");
        co_await Engine::NextFrame();
        throw Base::InvalidState("broken");
    }
};
const SelfTests::Scenario::Entry<BrokenTest> broken({.Switch = "-brokenTest", .Tag = "[BROKEN]", .Report = "report.json"});

class Scenarios : public testing::Test, public GameRun {
protected:
    Base::Files::TemporaryFolder Folder;

    void Begin(const std::vector<std::string>& switches)
    {
        std::vector<std::string> arguments = {"-batch",
                                              "-zelkClient",
                                              TestData::SampleClient().string(),
                                              "-zelkPort",
                                              std::to_string(Server.Port()),
                                              "-zelkUser",
                                              "ayla",
                                              "-zelkMd5",
                                              Net::ZelkNetConfig::Md5Hex("secret"),
                                              "-zelkCreate",
                                              "Ayla",
                                              "-zelkReport",
                                              Folder.At().string(),
                                              "-zelkShots",
                                              Folder.At().string()};
        arguments.insert(arguments.end(), switches.begin(), switches.end());
        Application::SetArguments(arguments);
        SelfTests::Scenario::Begin();
    }
    int End()
    {
        Until("the end", [] { return Application::Quitting(); }, 60);
        const int code = Application::ExitCode();
        Application::Reset();
        return code;
    }
    Base::Json Report(const char* file) const { return Base::Json::Parse(Base::Files::ReadText(Folder.At() / file)); }
};

}

TEST_F(Scenarios, AWalkPassesAndLeavesAReport)
{
    Begin({"-zelkK1Test"});
    EXPECT_EQ(End(), 0) << Report("nuvar_k1_sonuc.json").Write(true);
    const Base::Json report = Report("nuvar_k1_sonuc.json");
    EXPECT_EQ(report["result"].Text(), "GEÇTİ");
    EXPECT_EQ(report["moves"]["targetsWalked"].Int(), 3);
    EXPECT_LT(report["reenter"]["dist"].Number(1), 0.6);
}

TEST_F(Scenarios, AServerThatStopsHalfWayIsToldAndFails)
{
    Begin({"-zelkK1Test"});
    Until("a walk", [&] { return Client->InTheWorld() && !Client->SentMoves.empty(); });
    Server.Do([](auto& server) { server.DropAll(); });
    Server.Do([](auto& server) { server.Accounts.Find("ayla")->PasswordMd5.clear(); });    // and nobody comes in again
    EXPECT_EQ(End(), 1);
    const Base::Json fails = Report("nuvar_k1_sonuc.json")["fails"];
    ASSERT_GE(fails.Count(), 2u);
    EXPECT_EQ(fails[0].Text(), "yürürken karakter kayboldu");
    EXPECT_TRUE(fails[1].Text().starts_with("menüye dönüş: ağ hatası (")) << fails[1].Text();
}

TEST_F(Scenarios, AFailureInItsStepsIsToldAndFails)
{
    Begin({"-brokenTest"});
    EXPECT_EQ(End(), 1);
    const Base::Json report = Report("report.json");
    EXPECT_NE(report["fails"][0].Text().find("InvalidState: broken"), std::string::npos) << report.Write(true);
    EXPECT_EQ(report["warnings"][0].Text(), "\"uyarı\"\n");
}

TEST_F(Scenarios, OnlyOneRunsAtATime)
{
    Begin({"-brokenTest", "-zelkK1Test"});
    EXPECT_EQ(End(), 1);
}

TEST(ScenarioTable, NamesEveryScenario)
{
    const auto table = TestData::SampleClient() / "../../tests/Scenarios/Scenarios.txt";
    std::set<std::string> played = {std::string("-brokenTest")};
    std::istringstream words(Base::Files::ReadText(table));
    played.insert(std::istream_iterator<std::string>(words), {});
    for (const std::string_view name : SelfTests::Scenario::Switches())
        EXPECT_TRUE(played.contains(std::string(name))) << name << " has no row in " << table;
}
