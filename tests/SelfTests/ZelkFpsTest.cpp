/*
 * Checks the frame statistics twice over: first the bare calculation on given frame times, then
 * the measuring object that collects them from a running world. There Begin opens a named section
 * and closes the one before, frames are played with chosen lengths, and Write ends the last
 * section, returns the lines and leaves fps.json in a folder. Whether anything is measured depends
 * on the application's arguments, which the fixture sets and clears.
 */
#include "SelfTests/Gameplay/ZelkFpsOlcum.h"

#include "Base/Errors.h"
#include "Base/Files.h"
#include "Base/Json.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/World.h"
#include "TestData/CleanWorld.h"

#include <gtest/gtest.h>

#include <cmath>

using namespace Zelk;
using namespace Zelk::SelfTests;

TEST(FpsFigures, AreThoseOfTheUsableFrames)
{
    // Zero, negative, infinite and NaN times are dropped, which leaves four frames of 0.148 s
    // together: 4 / 0.148 is 27.0 a second. The slowest hundredth is a single frame of 0.1 s,
    // hence 10.0. Figures that nobody measured stay at -1.
    const float frames[] = {0.016f, 0.1f, 0, -1, INFINITY, NAN, 0.016f, 0.016f};
    EXPECT_EQ(ZelkFpsHesap::Satir(ZelkFpsHesap::Hesapla("yurume", frames)),
              "FPS yurume ort=27.0 dusuk1=10.0 p95_ms=100.0 en_kotu_ms=100.0 medyan_ms=16.0 kare=4 sure_s=0.1 kare_50ms_ustu=1 "
              "gc=-1 ayrilmis_mb=-1 rezerve_mb=-1 yiga_mb=-1 sistem_mb=-1 sahne=-1 harita=-");
}

TEST(FpsFigures, TheLowIsOfAHundredthRoundedUp)
{
    // The low is the rate over the slowest frames: 101 frames round up to two, and 2 / (0.2 +
    // 0.05) is 8.
    for (const auto [count, low] : {std::pair{100u, 1 / 0.2}, {101u, 2 / 0.25}, {250u, 3 / 0.3}}) {
        std::vector<float> frames(count, 0.05f);
        frames[7] = 0.2f;
        const ZelkFpsBolum section = ZelkFpsHesap::Hesapla("", frames);
        // The other frames last just 50 ms and are not counted as above it.
        EXPECT_NEAR(section.dusuk1_fps, low, 1e-4) << count;
        EXPECT_EQ(section.kare_50ms_ustu, 1) << count;
    }
}

namespace {

class FpsMeasuring : public testing::Test {
protected:
    // Arguments belong to the whole process and would otherwise switch measuring on in later
    // tests.
    ~FpsMeasuring() override { Engine::Application::SetArguments({}); }

    static Engine::Ref<ZelkFpsOlcum> Start(std::vector<std::string> arguments)
    {
        Engine::Application::SetArguments(std::move(arguments));
        const auto measuring = ZelkFpsOlcum::Ensure(Engine::Node::Create("Host"));
        // One frame passes before a test opens its first section, so it belongs to none.
        Engine::World::Frame(0.01f);
        return measuring;
    }
    static void Play(std::initializer_list<float> frames)
    {
        for (const float seconds : frames)
            Engine::World::Frame(seconds);
    }

    TestData::CleanWorld World;
    Base::Files::TemporaryFolder Folder;
};

}

TEST_F(FpsMeasuring, IsOnlyForTheSmokeRun)
{
    EXPECT_FALSE(Start({"-zelkFps", "1"}));
    EXPECT_FALSE(Start({"-zelkBuildTest", "-zelkFps", "0"}));
    const auto measuring = Start({"-zelkBuildTest", "-zelkFps"});
    ASSERT_TRUE(measuring);
    // A second call on another node returns the object that exists already.
    EXPECT_EQ(Start({"-zelkBuildTest"}), measuring);
    // There is no open section to end.
    EXPECT_FALSE(measuring->End());
    EXPECT_EQ(measuring->Write("").back(), "FPS (ölçülen bölüm yok)");
}

TEST_F(FpsMeasuring, SectionsLeaveOutDisturbedFramesAndEndInTheReport)
{
    const auto profile = Folder.At() / "profile.txt";
    const auto measuring = Start({"-zelkBuildTest", "-zelkGcProfil", "second=" + profile.string()});
    // Takes out the three frames of 0.1 s. The skip that Begin makes itself doesn't add to it, or
    // the frame of 0.02 s would be lost as well.
    ZelkFpsOlcum::SkipFrames(3);
    measuring->Begin("first", [] { return std::pair{31, std::string("Pinarbasi")}; });
    Play({0.1f, 0.1f, 0.1f, 0.02f, 0.03f});
    // The place can't be told here. The exception must not spoil the section, whose scene then
    // stays at -1.
    measuring->Begin("second", []() -> std::pair<int32_t, std::string> { throw Base::InvalidState("gone"); });
    EXPECT_FALSE(Base::Files::Exists(profile));
    // The first frame after Begin is left out, so the worst is 10 ms and not 100.
    Play({0.1f, 0.01f});
    EXPECT_EQ(measuring->Write((Folder.At() / "new").string()).size(), 3u);
    EXPECT_EQ(Base::Files::Exists(profile), Engine::Application::IsDevelopment());

    const Base::Json report = Base::Json::Parse(Base::Files::ReadText(Folder.At() / "new/fps.json"));
    const Base::Json &first = report["bolumler"][0], &second = report["bolumler"][1];
    EXPECT_EQ(report["ortam"].Count(), 17u);
    EXPECT_GT(report["ortam"]["ram_mb"].Int(), 0);
    EXPECT_EQ(first.Count(), 16u);
    EXPECT_EQ(first["kare"].Int(), 2);
    // Two frames in 0.02 + 0.03 s make 40 a second.
    EXPECT_EQ(first["ort_fps"].Number(), 40);
    EXPECT_EQ(first["harita"].Text(), "Pinarbasi");
    EXPECT_GT(first["sistem_mb"].Number(), 1);
    EXPECT_EQ(second["en_kotu_ms"].Number(), 10);
    EXPECT_EQ(second["sahne"].Int(), -1);

    // The path is now a file, so no folder can be made there, but the lines are returned all the
    // same.
    EXPECT_EQ(measuring->Write((Folder.At() / "new/fps.json").string()).size(), 3u) << "a folder that can't be made";
}
