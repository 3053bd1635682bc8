/*
 * Checks how the window gets its shape at the start. The first tests call the deciding functions
 * with plain values: what the stored text means, which size results, who decides, and when to ask
 * again. The last two run the whole path through OnStart, with command line, settings file, screen
 * and frames replaced by test doubles. Arguments and screen are shared by the program, so the
 * fixture sets both before and after a test.
 */
#include "Game/Settings/ZelkScreenStartup.h"

#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/World.h"
#include "Game/Settings/SettingsFile.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Settings;
using namespace Zelk::Settings::ZelkScreenStartup;
using Engine::Application::SetArguments;

namespace Zelk::Settings::ZelkScreenStartup {
// It stands in the namespace of Shape because gtest finds PrintTo by argument-dependent lookup;
// elsewhere a failed comparison would print raw bytes.
void PrintTo(const Shape& shape, std::ostream* out) { *out << shape.Width << "x" << shape.Height << " mode " << int(shape.Mode); }
}

namespace {
constexpr std::nullopt_t None = std::nullopt;
using Arguments = std::vector<std::string>;
}

TEST(ZelkScreenStartup, WhatTheFileSaysAboutTheScreen)
{
    // Powers of two, so that one number holds three independent answers: Choice | Drop is 5.
    enum { Choice = 1, Desktop = 2, Drop = 4 };
    const struct {
        Stored windowed, width, height;
        int is;
    } cases[] = {
        {None, None, None, Desktop},         {"0", "800", "600", Desktop},    // as an installer leaves it
        {"0", "800", "601", Choice},         {"1", "800", "600", Choice},   {None, None, "600", Choice},
        {"0", None, None, Choice | Desktop}, {"1", None, None, Choice},     {"0", "1920", "1080", Choice | Drop},
        {"0", "640", "1080", Choice | Drop}, {"1", "1920", "1080", Choice},
    };
    for (const auto& c : cases) {
        // Each function returns a bool that is multiplied by its bit. For "0", "1920", "1080" on a
        // 1920x1080 display that is 1 + 0 + 4 = 5: a choice, not the installer's values, and to be
        // stored as the desktop's size.
        const int is = HasChoice(c.windowed, c.width, c.height) * Choice
                       + IsDesktopChoice(c.windowed, c.width, c.height) * Desktop
                       + StoreAsDesktop(c.windowed, c.width, c.height, 1920, 1080) * Drop;
        EXPECT_EQ(is, c.is) << c.windowed.value_or("-") << " " << c.width.value_or("-") << " " << c.height.value_or("-");
    }
    // Halves go to the even neighbour: 1279.5 and 1280.5 both become 1280.
    EXPECT_EQ(Num("1279.5", 0), 1280);
    EXPECT_EQ(Num("1280.5", 0), 1280);
    EXPECT_EQ(Num("wide", 7), 7);
}

TEST(ZelkScreenStartup, SizesStayBetweenTheLeastAndTheDisplay)
{
    // A window keeps its 1280x720. Full screen is cut from 3840x2160 to the display, and 640x480
    // becomes the display's size, not 800x600. That least size appears when the display reports
    // 0x0.
    const struct {
        bool windowed;
        int32_t width, height, nativeWidth, nativeHeight;
        Shape shape;
    } cases[] = {{true, 1280, 720, 1920, 1080, {1280, 720, Mode::Windowed}},
                 {false, 3840, 2160, 1920, 1080, {1920, 1080, Mode::Borderless}},
                 {false, 640, 480, 1920, 1080, {1920, 1080, Mode::Borderless}},
                 {false, 0, 0, 0, 0, {800, 600, Mode::Borderless}}};
    for (const auto& c : cases)
        EXPECT_EQ(Resolve(c.windowed, c.width, c.height, c.nativeWidth, c.nativeHeight), c.shape);
}

TEST(ZelkScreenStartup, TheCommandLineAndTheFileDecideAtTheStart)
{
    // The display is fixed at 2560x1440; a value left out counts as missing from the file.
    const auto decide = [](const Arguments& arguments, Stored windowed = {}, Stored width = {}, Stored height = {}) {
        return Decide(arguments, windowed, width, height, 2560, 1440).ToString();
    };
    EXPECT_EQ(decide({}), "2560x1440 Borderless (ilk açılış: masaüstü çözünürlüğü, tam ekran)");
    // Arguments that don't concern the screen leave the decision to the file. The two sizes below
    // take it away, -zelkW even from a stored choice.
    EXPECT_EQ(decide({"-zelkHost", "a", "-zelkEkranLog"}, "1", "1280", "720"),
              "1280x720 Windowed (kayıtlı seçim (GameOption.cfg))");
    EXPECT_EQ(decide({"-zelkHost", "a", "-screen-width", "900"}), "dokunulmadı (komut satırı -screen-width)");
    EXPECT_EQ(decide({"-zelkW", "900"}, "1", "1280", "720"), "dokunulmadı (otomasyon -zelkW)");
    EXPECT_EQ(decide({"-zelkBuildTest"}), "dokunulmadı (otomasyon -zelkBuildTest)");
}

TEST(ZelkScreenStartup, OnlyTheDesktopsSizeFollowsTheDisplay)
{
    // One text serves as width and height, so "900" is a chosen 900x900 and {} means that no size
    // is stored.
    const auto changed = [](Mode mode, Stored width) { return OnDisplayChanged(mode, "0", width, width, 1920, 1080).ToString(); };
    EXPECT_EQ(changed(Mode::Borderless, {}), "1920x1080 Borderless (ekran değişti: yeni ekranın masaüstü çözünürlüğü)");
    EXPECT_EQ(changed(Mode::Borderless, "900"), "dokunulmadı (sabit tam ekran boyutu seçili)");
    EXPECT_EQ(changed(Mode::Windowed, {}), "dokunulmadı (pencere kipi: işletim sistemi taşır, kayıt değişmez)");
}

TEST(ZelkScreenStartup, AsksAgainWhileNothingHappens)
{
    const Shape start{1280, 720, Mode::Windowed}, wanted{1920, 1080, Mode::Borderless}, other{1024, 768, Mode::Borderless};
    const Decision full{true, wanted, ""}, window{true, {900, 700, Mode::Windowed}, ""};
    // The arguments are the decision, the shape before it, the shape now, the retries so far and
    // whether the player has chosen since. An empty decision asks for nothing, so there is nothing
    // to wait for.
    EXPECT_EQ(Check({}, start, other, 0, false), RetryStep::Done);
    EXPECT_EQ(Check(full, start, wanted, 0, false), RetryStep::Done);
    EXPECT_EQ(Check(window, start, start, 0, false), RetryStep::Done) << "a window may be any size";
    // The screen still has its old shape, so the request is repeated; after two retries it is
    // given up.
    EXPECT_EQ(Check(full, start, start, 1, false), RetryStep::Retry);
    EXPECT_EQ(Check(full, start, start, 2, false), RetryStep::GiveUp);
    EXPECT_EQ(Check(full, start, start, 0, true), RetryStep::GiveUp) << "the player has chosen since";
    // Neither the old shape nor the wanted one: something else has changed the screen, and asking
    // again would undo that.
    EXPECT_EQ(Check(full, start, other, 0, false), RetryStep::GiveUp);
}

namespace {

class ZelkScreenRunnerTest : public testing::Test, public TestData::SettingsFile {
public:
    ZelkScreenRunnerTest()
    {
        SetArguments({});
        Engine::Screen::Set(1280, 720, Mode::Windowed);
    }
    ~ZelkScreenRunnerTest() override
    {
        SetArguments({});
        Engine::Screen::Set(1280, 720, Mode::Windowed);
    }

    static void Wait(float seconds)
    {
        // Steps of a quarter second add up exactly in binary, so Wait(0.5f) is two frames and
        // Wait(1) four.
        for (float passed = 0; passed < seconds; passed += 0.25f)
            Engine::World::Frame(0.25f);
    }
    bool Logged(std::string_view part) const
    {
        return std::any_of(Log.begin(), Log.end(), [&](const std::string& line) { return Base::Contains(line, part); });
    }
};

}

TEST_F(ZelkScreenRunnerTest, AppliesTheChoiceOnTheFirstFrame)
{
    Write("[Gfx]\nbWindowed=1\nnWindowWidth=1000\nnWindowHeight=700\n");
    OnStart();
    Wait(0.5f);
    EXPECT_EQ(Runner::State(), (Shape{1000, 700, Mode::Windowed}));
    // 1.5 seconds have now passed: enough for the check at one second. Its result is Done, so the
    // one at three seconds must not follow.
    Wait(1);
    EXPECT_TRUE(Logged("[ZELK-EKRAN] denetim 1 sn: 1000x700 Windowed → Done [kare +"));
    EXPECT_FALSE(Logged("denetim 3 sn"));
}

TEST_F(ZelkScreenRunnerTest, ATestsWindowIsItsOwnAndCanStillBeToldAbout)
{
    SetArguments({"-zelkBuildTest"});
    OnStart();
    EXPECT_EQ(LastNote, "dokunulmadı (otomasyon -zelkBuildTest)");
    // The same automated run, now with logging and quitting switched on: the shape must stay as it
    // was, though the report is written.
    SetArguments({"-zelkBuildTest", "-zelkEkranLog", "-zelkEkranQuit"});
    OnStart();
    // Long enough to pass the report at three seconds and the quit that goes with it.
    Wait(4);
    EXPECT_EQ(Runner::State(), (Shape{1280, 720, Mode::Windowed}));
    EXPECT_TRUE(Logged("[ZELK-EKRAN] 3 sn sonra: 1280x720 Windowed, fullScreen="));
    EXPECT_TRUE(Engine::Application::Quitting());
    Engine::Application::Reset();
}
