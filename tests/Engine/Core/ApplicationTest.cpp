#include "Engine/Core/Application.h"

#include "Base/Files.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/StartHook.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;

TEST(Application, ArgumentsAreWholeWords)
{
    Application::SetArguments({"-zelkW", "800", "-zelkHost", "-zelkLog"});
    EXPECT_TRUE(Application::HasArgument("-zelkW"));
    EXPECT_FALSE(Application::HasArgument("-zelkw"));
    EXPECT_EQ(Application::Argument("-zelkW"), "800");
    EXPECT_EQ(Application::Argument("-zelkHost"), "-zelkLog") << "the next one, whatever it is";
    EXPECT_EQ(Application::Argument("-zelkLog", "none"), "none");
    EXPECT_EQ(Application::Argument("-zelkH", "600"), "600");
    Application::SetArguments({});
}

TEST(Application, OneGuardMayCancelAQuitButTheCodeStays)
{
    Application::Reset();
    bool yes = false;
    int asked = 0;
    const Base::Subscription first = Application::GuardQuit([&] { return asked++, yes; });
    const Base::Subscription second = Application::GuardQuit([&] { return asked++, true; });
    const Base::Subscription broken = Application::GuardQuit([]() -> bool { throw Base::InvalidState("no dialog"); });
    Application::Quit(3);
    EXPECT_FALSE(Application::Quitting());
    EXPECT_EQ(asked, 2) << "every guard is asked";
    yes = true;
    Application::Quit();
    EXPECT_TRUE(Application::Quitting());
    EXPECT_EQ(Application::ExitCode(), 3);

    Application::Reset();
    yes = false;
    Application::QuitNow(1);
    Application::QuitNow(2);
    EXPECT_TRUE(Application::Quitting());
    EXPECT_EQ(Application::ExitCode(), 1);

    Application::Reset();
    Application::QuitNow(0);
    Application::QuitNow(1);
    EXPECT_EQ(Application::ExitCode(), 1) << "what fails on the way out still counts";
    Application::Reset();
}

TEST(Application, KnowsItsBuild)
{
    EXPECT_GE(Application::BuildId().size(), 16u);
    EXPECT_THROW(Application::OpenAddress("file:///etc/passwd"), Base::ArgumentError);
}

namespace {
std::string hooks;
const StartHook second("TestB", Wave::AfterFirstScene, [] { hooks += "b"; });
const StartHook failing("TestA2", Wave::AfterFirstScene, [] { throw Base::InvalidState("x"); });
const StartHook first("TestA", Wave::AfterFirstScene, [] { hooks += "a"; });
}

TEST(StartHook, RunsInNameOrderEachInItsGuard)
{
    hooks.clear();
    StartHook::Run(Wave::AfterFirstScene);
    EXPECT_EQ(hooks, "ab");
}

namespace {

struct PreferencesTest : testing::Test {
    Base::Files::TemporaryFolder Folder, Other;
    std::filesystem::path File = Folder.At() / "preferences.json";
    PreferencesTest() { Application::SetPersistentFolder(Folder.At()); }
    ~PreferencesTest() override { Application::SetPersistentFolder({}); }

    void Restart()
    {
        Application::SetPersistentFolder(Other.At());
        Preferences::Has("");
        Application::SetPersistentFolder(Folder.At());
    }
};

}

TEST_F(PreferencesTest, ValuesOutlastTheProgram)
{
    Preferences::Set("name", "Ayşe \"1\"");
    Preferences::Set("key", 114);
    Preferences::Set("volume", 0.1f);
    Preferences::Set("gone", 1);
    Preferences::Delete("gone");
    EXPECT_TRUE(Preferences::Save());
    Preferences::Set("name", "never saved");
    Restart();
    EXPECT_EQ(Preferences::Text("name"), "Ayşe \"1\"");
    EXPECT_EQ(Preferences::Int("key"), 114);
    EXPECT_EQ(Preferences::Float("volume"), 0.1f);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::Int("gone", 7), 7);
    EXPECT_EQ(Preferences::Int("name", 7), 7) << "a value of another kind";
}

TEST_F(PreferencesTest, ADamagedFileIsKeptAside)
{
    Base::Files::Write(File, "{\"key\": ");
    Restart();
    EXPECT_EQ(Preferences::Int("key", 7), 7);
    Preferences::Set("key", 1);
    EXPECT_TRUE(Preferences::Save());
    EXPECT_EQ(Base::Files::Read(File.string() + ".damaged"), "{\"key\": ");
}
