/*
 * Runs scenarios against a test server and judges them as a caller would, by exit code and report
 * files. The static entries register four small scenarios under their switches, next to the ones
 * the program already has. A test passes switches to Begin, may disturb the server or the folder
 * meanwhile, and calls End, which waits for the quit and clears the application's state. Only then
 * are the reports read, all of them from the fixture's temporary folder.
 */
#include "SelfTests/Scenario.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Net/ZelkNetConfig.h"
#include "Stage/GameRun.h"
#include "TestData/SampleClient.h"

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
        // The quotes must survive the report's JSON, and the line break must come out as a blank.
        Warn("\"uyarı\"\n");
        co_await Engine::NextFrame();
        throw Base::InvalidState("broken");
    }
};
const SelfTests::Scenario::Entry<BrokenTest> broken({.Switch = "-brokenTest", .Tag = "[BROKEN]", .Report = "report.json"});

/// Comes into the world, and leaves it at that.
class IdleTest final : public SelfTests::Scenario {
    // It makes no check at all, which has to count as a failure even though nothing went wrong.
    Engine::Routine Steps() override { co_await Engine::NextFrame(); }
};
const SelfTests::Scenario::Entry<IdleTest> idle({.Switch = "-idleTest", .Tag = "[IDLE]", .Report = "idle.json"});

/// Turns a static, fails a check, and throws.
class PartTest final : public SelfTests::Scenario {
public:
    // Static and public, so that the host can see after the part's end whether the value was put
    // back.
    static inline int Turned = 0;

private:
    Engine::Routine Steps() override
    {
        // Set through undo, which restores the 0 when the part ends, even though it ends by an
        // exception.
        undo.Set(Turned, 1);
        Check(client->MapLoaded && Turned == 1, "world");
        // A failed check is only noted: the steps go on to the skip and the exception, and the
        // report shows all three.
        Check(false, "colour");
        Skip("art", "none");
        co_await Engine::NextFrame();
        throw Base::InvalidState("broken");
    }
};
// A hosted part has no tag or report of its own. What it finds goes into its host's report with
// the label in front.
const SelfTests::Scenario::Entry<PartTest>
    part({.Switch = "-partTest", .Kind = SelfTests::ScenarioKind::Hosted, .Host = "-hostTest", .Label = "part: "});

class HostTest final : public SelfTests::Scenario {
    Engine::Routine Steps() override
    {
        // Plays the hosted parts whose switches were given, and none in the run without them. A
        // part that throws must not keep the host from its own checks.
        co_await PlayAsked();
        Check(PartTest::Turned == 0, "undone");
        Row({"a", "b"});
        // The line break becomes a blank, as it would otherwise split the row in the table.
        Row({"1", "two\nlines"});
        // The guards are nested on purpose. When the inner one is done, the outer routine must
        // still run its three frames and set _wentOn; if it were cut off there, the check below
        // would fail.
        co_await Guard(PlayAnother(), "outer");
        Check(_wentOn, "went on");
    }
    Engine::Routine PlayAnother()
    {
        co_await Guard(Frames(1), "inner");
        co_await Frames(3);
        _wentOn = true;
    }
    bool _wentOn = false;
};
const SelfTests::Scenario::Entry<HostTest> host({.Switch = "-hostTest",
                                                 .Tag = "[HOST]",
                                                 .Report = "host.json",
                                                 .Kind = SelfTests::ScenarioKind::Offline,
                                                 .World = {.Crid = 5},
                                                 .Table = "host.tsv"});

// Joins the test fixture to a GameRun, which supplies the server and the client. Report and
// pictures share one folder, so several runs within a test overwrite each other's files.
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
        // The switches come last and must be set before the scenario begins, as they decide which
        // one it is.
        arguments.insert(arguments.end(), switches.begin(), switches.end());
        Application::SetArguments(arguments);
        SelfTests::Scenario::Begin();
    }
    int End()
    {
        Until("the end", [] { return Application::Quitting(); }, 60);
        TakeFailures();    // they are the scenario's to judge
        // The code is taken before the reset, which clears the way for another Begin in the same
        // test.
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
    // Waits for a sent move, so that the connection breaks during the walk and not before it.
    Until("a walk", [&] { return Client->InTheWorld() && !Client->SentMoves.empty(); });
    Server.Do([](auto& server) { server.DropAll(); });
    // With the password gone, the account can't log in again and the return to the menu fails too.
    // That gives the second failure expected below.
    Server.Do([](auto& server) { server.Accounts.Find("ayla")->PasswordMd5.clear(); });    // and nobody comes in again
    EXPECT_EQ(End(), 1);
    const Base::Json fails = Report("nuvar_k1_sonuc.json")["fails"];
    // More failures may follow from these two, so only the least number is fixed. It is asserted
    // because both are read next.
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
    EXPECT_EQ(report["warnings"][0].Text(), "\"uyarı\" ");
}

TEST_F(Scenarios, WhoeverChecksNothingFails)
{
    Begin({"-idleTest"});
    EXPECT_EQ(End(), 1);
    // The one failure is the lack of any check.
    EXPECT_EQ(Report("idle.json")["fails"].Count(), 1u) << Report("idle.json").Write(true);
}

TEST_F(Scenarios, AHostedPartCountsForItsHostAndLeavesNothingTurned)
{
    Begin({"-hostTest", "-partTest"});
    EXPECT_EQ(End(), 1);
    const Base::Json report = Report("host.json");
    // Exactly two: the part's "world" and the host's own checks have passed, and the exception is
    // counted once.
    ASSERT_EQ(report["fails"].Count(), 2u) << report.Write(true);
    EXPECT_EQ(report["fails"][0].Text(), "part: colour");
    EXPECT_NE(report["fails"][1].Text().find("InvalidState: broken"), std::string::npos);
    EXPECT_EQ(report["skipped"][0].Text(), "part: art: none");
    EXPECT_EQ(Base::Files::ReadText(Folder.At() / "host.tsv"), "a\tb\n1\ttwo lines\n");

    // The same host without its part passes, so the failures above came from the part alone.
    Begin({"-hostTest"});
    EXPECT_EQ(End(), 0) << Report("host.json").Write(true);
}

TEST_F(Scenarios, OnlyOneRunsAtATime)
{
    Begin({"-brokenTest", "-zelkK1Test"});
    EXPECT_EQ(End(), 1);
}

TEST_F(Scenarios, AReportThatCannotBeWrittenStillEndsTheRun)
{
    // A folder in the report's place can't be opened as a file, and its content keeps it from
    // being removed like an empty one. The run must still quit, with a failing code.
    std::filesystem::create_directories(Folder.At() / "nuvar_k7_sonuc.json/taken");
    Begin({"-zelkK7Test", "-zelkK7Parts", "su"});
    EXPECT_EQ(End(), 1);
}

TEST_F(Scenarios, ATableThatCannotBeWrittenIsToldInTheReport)
{
    std::filesystem::create_directories(Folder.At() / "host.tsv/taken");
    Begin({"-hostTest"});
    EXPECT_EQ(End(), 1);
    const std::string report = Base::Files::ReadText(Folder.At() / "host.json");
    // The raw text is compared, since the layout matters here: the result and the failures come
    // first, with the failures on a single line. The steps further down get a line each.
    EXPECT_TRUE(report.starts_with("{\n  \"result\": \"BAŞARISIZ\",\n  \"fails\": [\"tablo yazılamadı\"],\n")) << report;
    EXPECT_TRUE(Base::Contains(report, ",\n  \"steps\": [\n    \"")) << report;
}

TEST_F(Scenarios, ResultsOfOtherToolsAreJudged)
{
    // An array left open after its comma; each case adds a third entry and closes it. The picture
    // a.png is named twice but counts once, so with b.png and c.png there are 3 shots.
    const std::string two = R"([{"egik": "a.png", "tepe": "a.png", "malzeme": "ZELK/Su"}, {"egik": "b.png"}, )";
    const std::string good = two + R"({"egik": "c.png"}])", passed = R"({"result": "GEÇTİ"})";
    const struct {
        std::string Unit, Water;    // empty: no such file
        std::string Failure;
        // An entry with an error lowers the count of good maps to 2 of 3, yet its picture is still
        // listed. Only a material that is named and differs is reported; entries without one pass.
        size_t Shots;
    } cases[] = {
        {"", good, "birim testi sonucu yok", 3},
        {passed, "", "su ekranları üretilmedi", 0},
        {passed, good, "", 3},
        {R"({"result": "KALDI"})", good, "birim testlerinden biri başarısız (nuvar_k7_birim.json)", 3},
        {passed, two + R"({"egik": "c.png", "hata": "x"}])", "su: 2/3 harita ekranı", 3},
        {passed, two + R"({"egik": "c.png", "map": "Göl", "malzeme": "Taş"}])", "su: Göl malzemesi Taş", 3},
        {passed, "[{", "sonuç toplanamadı", 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.Unit + each.Water);
        // The cases share one folder, so a file that a case should not have must be deleted, or
        // the one from the round before would be read.
        for (const auto& [name, text] : {std::pair("nuvar_k7_birim.json", each.Unit), {"nuvar_k7_su.json", each.Water}})
            text.empty() ? Base::Files::Delete(Folder.At() / name) : Base::Files::Write(Folder.At() / name, text);
        Begin({"-zelkK7Test", "-zelkK7Parts", "su"});
        EXPECT_EQ(End(), each.Failure.empty() ? 0 : 1);
        const Base::Json report = Report("nuvar_k7_sonuc.json");
        // A run that passes has no first failure, which reads as an empty text and equals the
        // empty Failure.
        EXPECT_EQ(report["fails"][0].Text(), each.Failure);
        EXPECT_EQ(report["shots"].Count(), each.Shots);
    }
}

TEST_F(Scenarios, APartThatThrowsEndsOnlyItself)
{
    Server.AddCharacter("ayla", "Ayla", Protocol::Game::Profession::NanWuJiang);
    // A passed unit result is laid down first, so that its absence can't add a second failure.
    Base::Files::Write(Folder.At() / "nuvar_k7_birim.json", R"({"result": "GEÇTİ"})");
    // The second account lacks its colon, which makes the part "pk" throw. "binek" comes after it
    // and must still be played.
    Begin({"-zelkK7Test", "-zelkK7Parts", "pk,binek", "-zelkK7A", "ayla:0", "-zelkK7B", "no colon"});
    EXPECT_EQ(End(), 1);
    const Base::Json report = Report("nuvar_k7_sonuc.json");
    ASSERT_EQ(report["fails"].Count(), 1u) << report["fails"].Write();
    EXPECT_TRUE(report["fails"][0].Text().starts_with("pk: istisna ArgumentError: ")) << report["fails"].Write();
    // Only the part that came to its end is listed; the one that threw appears among the failures.
    EXPECT_EQ(report["parts"].Count(), 1u);
    EXPECT_TRUE(report["parts"][0]["ok"].Bool());
}

class LostConnections : public Scenarios, public testing::WithParamInterface<size_t> {};
// One loss is made good by the second try, two use up both.
INSTANTIATE_TEST_SUITE_P(Times, LostConnections, testing::Values(1, 2));

TEST_P(LostConnections, AProfessionGetsOneMoreTry)
{
    const size_t losses = GetParam();
    Begin({"-zelkClassesTest", "-zelkClasses", "9", "-zelkAccounts", "9=ayla:0"});
    for (size_t i = 0; i < losses; i++) {
        Until("the world", [&] { return Client->InTheWorld(); });
        Server.Do([](auto& server) { server.DropAll(); });
        // Waiting until the client is out keeps the next round from taking the same visit to the
        // world for a new one.
        Until("the loss", [&] { return !Client->InTheWorld(); });
    }
    const bool passes = losses == 1;
    EXPECT_EQ(End(), passes ? 0 : 1);
    const Base::Json report = Report("nuvar_meslekler_sonuc.json");
    // Each loss leaves a warning, even if the run passes in the end. After the second there is
    // also a failure, and the profession is not listed.
    EXPECT_EQ(report["warnings"].Count(), losses) << report["warnings"].Write();
    EXPECT_EQ(report["fails"].Count(), passes ? 0u : 1u) << report["fails"].Write();
    EXPECT_EQ(report["classes"].Count(), passes ? 1u : 0u);
}

TEST(ScenarioTable, NamesEveryScenario)
{
    const auto tables = Zelk::Engine::Application::AssetFolder().parent_path() / "tests/Scenarios";
    // The scenarios defined above are registered in the same program but belong to no table, so
    // they are named here; a new one must be added.
    std::set<std::string> played = {"-brokenTest", "-hostTest", "-idleTest", "-partTest"};
    for (const auto& table : std::filesystem::directory_iterator(tables)) {
        std::istringstream words(Base::Files::ReadText(table.path()));
        // Files are split at blanks, so a switch counts only as a whole word.
        played.insert(std::istream_iterator<std::string>(words), {});
    }
    for (const std::string_view name : SelfTests::Scenario::Switches())
        EXPECT_TRUE(played.contains(std::string(name))) << name << " has no row in " << tables;
}
