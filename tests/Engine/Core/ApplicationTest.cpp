/*
 * Checks the program's arguments, quitting, start hooks and stored preferences. These live in
 * static state, so the tests put it back with Reset, empty arguments or the fixture's destructor.
 * The preference tests work on real files in temporary folders: they set values, save, change the
 * file behind the program's back and call Restart to see what a new start would read.
 * Saving::Finish is called where a write must have landed before the file is touched.
 */
#include "Engine/Core/Application.h"

#include "Base/Files.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Preferences.h"
#include "Engine/Core/Saving.h"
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
    // A value is simply the word that follows, even one with a dash. The last word has none, so
    // the fallback is returned for it.
    EXPECT_EQ(Application::Argument("-zelkHost"), "-zelkLog") << "the next one, whatever it is";
    EXPECT_EQ(Application::Argument("-zelkLog", "none"), "none");
    // The start of a longer word doesn't count: "-zelkH" isn't found in "-zelkHost".
    EXPECT_EQ(Application::Argument("-zelkH", "600"), "600");
    Application::SetArguments({});
}

// Guards answer true to let the program go. One false is enough to stay, but the others are still
// asked, and a guard that throws counts as agreeing, or a broken one could keep the program open
// for good.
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
    // Gives no code, yet 3 from the cancelled attempt is what remains.
    Application::Quit();
    EXPECT_TRUE(Application::Quitting());
    EXPECT_EQ(Application::ExitCode(), 3);

    Application::Reset();
    yes = false;
    // The first code other than 0 wins: 1 is not replaced by 2, while in the next block 0 gives
    // way to 1.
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
// Stands before the hooks because objects of one source file are initialised in the order they are
// written, and the hooks append to it.
std::string hooks;
// Written in the order B, A2, A on purpose, so that running them by place instead of by name would
// give "ba".
const StartHook second("TestB", Wave::Earliest, [] { hooks += "b"; });
const StartHook failing("TestA2", Wave::Earliest, [] { throw Base::InvalidState("x"); });
const StartHook first("TestA", Wave::Earliest, [] { hooks += "a"; });
}

TEST(StartHook, RunsInNameOrderEachInItsGuard)
{
    // The hooks may have run before in this process, so what they left is dropped first.
    hooks.clear();
    StartHook::Run(Wave::Earliest);
    // "TestA2" sorts between the two others and throws, and "b" still arrives.
    EXPECT_EQ(hooks, "ab");
}

namespace {

// Gives each test an empty folder for its preferences and a second one to switch to. File is built
// from Folder and so has to be declared after it.
struct PreferencesTest : testing::Test {
    Base::Files::TemporaryFolder Folder, Other;
    std::filesystem::path File = Folder.At() / "preferences.json";
    PreferencesTest() { Application::SetPersistentFolder(Folder.At()); }
    ~PreferencesTest() override
    {
        Saving::Finish();    // else another test hears that the folder is gone
        Application::SetPersistentFolder({});
    }

    // Acts as a new start within one process. Preferences keep their values in memory; asking for
    // a key while another folder is set makes them let go of these, and the next question after
    // the return reads the file again.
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
    // Set after the save, so it must be lost with the restart.
    Preferences::Set("name", "never saved");
    Restart();
    EXPECT_EQ(Preferences::Text("name"), "Ayşe \"1\"");
    EXPECT_EQ(Preferences::Int("key"), 114);
    // Compared exactly: the text in the file needs enough digits to give the same float back.
    EXPECT_EQ(Preferences::Float("volume"), 0.1f);
    EXPECT_FALSE(Preferences::Has("gone"));
    EXPECT_EQ(Preferences::Int("gone", 7), 7);
    EXPECT_EQ(Preferences::Int("name", 7), 7) << "a value of another kind";
}

TEST_F(PreferencesTest, OthersOfTheComputerStayOutside)
{
    namespace fs = std::filesystem;
    const fs::path folder = Other.At() / "zelk";
    fs::create_directory(folder);
    fs::permissions(folder, fs::perms(0755));    // as older versions have made it
    Application::SetPersistentFolder(folder);
    // Setting the folder tightens one that already exists, too, leaving access to its owner alone.
    EXPECT_EQ(fs::status(folder).permissions(), fs::perms(0700));
}

TEST_F(PreferencesTest, ADamagedFileIsKeptAside)
{
    Base::Files::Write(File, "{\"key\": ");
    // Makes sure that the damaged file is what gets read, not values still in memory.
    Restart();
    EXPECT_EQ(Preferences::Int("key", 7), 7);
    Preferences::Set("key", 1);
    EXPECT_TRUE(Preferences::Save());
    EXPECT_EQ(Base::Files::Read(File.string() + ".damaged"), "{\"key\": ");
}

TEST_F(PreferencesTest, WhatIsKnownOutlastsAFileThatIsDamagedMeanwhile)
{
    Preferences::Set("old", 1);
    EXPECT_TRUE(Preferences::Save());
    // Without this the first save could still land on top of the damaged text written next.
    Saving::Finish();
    Base::Files::Write(File, "{\"old\": ");
    Preferences::Set("new", 2);
    EXPECT_TRUE(Preferences::Save());
    Restart();
    // 1 * 10 + 2: the old value comes from memory, since the file no longer yields it.
    EXPECT_EQ(Preferences::Int("old") * 10 + Preferences::Int("new"), 12);
}

TEST_F(PreferencesTest, TwoProgramsOfOnePlayerKeepEachOthersValues)
{
    for (const char* name : {"mine", "theirs", "gone"})
        Preferences::Set(name, 1);
    EXPECT_TRUE(Preferences::Save());
    Saving::Finish();
    Base::Files::Write(File, R"({"mine": 1, "theirs": 2, "gone": 1})");    // by the other program
    Preferences::Set("mine", 3);
    Preferences::Delete("gone");
    // Something large is put in front, so that the save has to cope with an earlier write that
    // isn't finished.
    Saving::Write((Folder.At() / "settings").string(), std::string(1'000'000, ' '));    // may still be on its way
    EXPECT_TRUE(Preferences::Save());
    Restart();
    // A save lays just the changes made here over what the file says now: "mine" becomes 3,
    // "theirs" keeps the other program's 2, and the deletion counts as a change as well.
    EXPECT_EQ(Preferences::Int("mine") * 10 + Preferences::Int("theirs"), 32);
    EXPECT_FALSE(Preferences::Has("gone"));
}

/// A disk, or a limit of open files, may fail for a moment only.
TEST_F(PreferencesTest, AFileThatCouldNotBeReadIsNotReplaced)
{
    // A folder in the file's place can't be read as a file, which is different from a file that is
    // missing or damaged.
    std::filesystem::create_directory(File);
    Restart();
    Preferences::Set("new", 1);
    EXPECT_FALSE(Preferences::Save());
    std::filesystem::remove(File);
    Base::Files::Write(File, R"({"old": 2})");
    // The failed save has kept its change, so this one adds "new" to the "old" that can be read by
    // now: 2 * 10 + 1.
    EXPECT_TRUE(Preferences::Save());
    Restart();
    EXPECT_EQ(Preferences::Int("old") * 10 + Preferences::Int("new"), 21);
}

TEST_F(PreferencesTest, WhatKilledSavesHaveLeftGoes)
{
    const auto leave = [this](const char* name, int hoursAgo) {
        const auto file = Folder.At() / name;
        Base::Files::Write(file, "x");
        // Set after writing, which would make the file new again.
        std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(hoursAgo));
        return file;
    };
    // A leftover goes when it bears the name of the preferences and is old. A fresh one may belong
    // to a save under way, and "my.tmp" is somebody else's.
    const auto old = leave("preferences.json.4711.tmp", 2), fresh = leave("preferences.json.4712.tmp", 0),
               own = leave("my.tmp", 2);
    Restart();
    Preferences::Has("");
    EXPECT_FALSE(Base::Files::Exists(old));
    EXPECT_TRUE(Base::Files::Exists(fresh) && Base::Files::Exists(own));
}
