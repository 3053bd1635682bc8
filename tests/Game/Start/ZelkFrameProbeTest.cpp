/*
 * Checks the line that sums up the frame times of a map, during loading and for twenty seconds
 * after it. The fixture puts a client into the world, boots the probe and moves a clock by hand
 * together with the frames, so the numbers in the line can be worked out exactly. MapLoaded going
 * false and true again marks a loading.
 */
#include "Game/Start/ZelkFrameProbe.h"

#include "Base/Clock.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Engine/Core/World.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "TestData/AssetFolder.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Game;

namespace {

class ZelkFrameProbeTest : public testing::Test, public TestData::AssetFolder {
protected:
    ZelkFrameProbeTest()
    {
        Base::Clock::Source = [this] { return Base::Clock::Reading{.Nanoseconds = _now}; };
        // The client must be in the world with its map loaded before the probe boots, and the two
        // frames below let the probe see that state. What it logs by then is no part of a test.
        Client = Node::Create("Client")->Add<ZelkGameClient>();
        Client->Phase = Net::NetPhase::InWorld;
        Client->SceneId = 31;
        Client->MapName = "02_zhenzeguan";
        Client->MapLoaded = true;
        ZelkFrameProbe::Boot();
        Frames(2, 0.125f);
        Log.clear();
    }
    ~ZelkFrameProbeTest() override
    {
        Engine::World::Reset();
        // Static, so it outlasts the world; left true, it would claim a timer that is gone.
        ZelkLoopTimer::Installed = false;
        Application::SetArguments({});
        Base::Clock::Source = nullptr;
    }

    void Frames(int count, float seconds)
    {
        for (int i = 0; i < count; i++) {
            // The clock moves before the frame runs, so the probe finds the frame's full length on
            // it.
            _now += int64_t(double(seconds) * 1e9);
            Engine::World::Frame(seconds);
        }
    }
    void LoadMap()
    {
        // Twelve frames and 1.875 seconds in all, the longest half a second. The line gives 1.75
        // seconds for the loading, so one short frame at its edge is not counted.
        Client->MapLoaded = false;
        Frames(1, 0.125f);
        Frames(9, 0.125f);
        Frames(1, 0.5f);
        Client->MapLoaded = true;
        Frames(1, 0.125f);
    }
    std::string Summary() const
    {
        for (const std::string& line : Log)
            if (line.starts_with("[ZELK-KARE]"))
                return line;
        return {};
    }

    Ref<ZelkGameClient> Client;

private:
    int64_t _now = 1;
};

}

TEST_F(ZelkFrameProbeTest, EachMapGetsALine)
{
    LoadMap();
    Frames(640, 1 / 128.0f);    // five seconds
    Frames(79, 0.125f);
    Frames(1, 1.5f);
    // 5 + 9.875 + 1.5 = 16.375 seconds so far, less than the twenty that the line waits for.
    EXPECT_EQ(Summary(), "");
    // 58 of these frames complete the twenty seconds: 640 + 79 + 1 + 58 = 778 frames, or 38.9 a
    // second. The worst stretch has 39 frames of 125 ms and the long one, 40 in 6.375 seconds,
    // which gives 6.3. Over 100 ms are 79 + 1 = 80.
    Frames(200, 0.0625f);
    EXPECT_EQ(
        Summary(),
        "[ZELK-KARE] sahne 31 02_zhenzeguan: yukleme 1.75 sn (10 kare, en uzun 500 ms) | sonra 20.0 sn: ort 38.9 fps, ilk 5 sn "
        "128.0, en kotu 5 sn 6.3, p95 125.0 ms, en uzun 1500 ms, >100 ms 80 kare, >1 s 1 kare");
}

TEST_F(ZelkFrameProbeTest, TheNextMapCutsTheMeasureShort)
{
    LoadMap();
    Frames(16, 0.125f);
    // The second loading ends the measure after 16 * 0.125 = 2 seconds, and the line must say so.
    LoadMap();
    EXPECT_NE(Summary().find("| sonra 2.0 sn (yeni yuklemeyle kesildi): ort 8.0 fps, ilk 5 sn 8.0, en kotu 5 sn 8.0, "),
              std::string::npos)
        << Summary();
}

TEST_F(ZelkFrameProbeTest, ASwitchTurnsItOff)
{
    // Removes the probe that the fixture has booted; otherwise FindAny would find that one.
    Engine::World::Reset();
    ZelkLoopTimer::Installed = false;
    Application::SetArguments({"-zelkKareOlcum", "0"});
    ZelkFrameProbe::Boot();
    EXPECT_FALSE(ZelkLoopTimer::Installed || FindAny<ZelkFrameProbe>());
    Application::SetArguments({"-zelkUzunKare", "100"});
    ZelkFrameProbe::Boot();
    EXPECT_TRUE(ZelkLoopTimer::Installed && FindAny<ZelkFrameProbe>());
    // The argument is in milliseconds, the field in seconds. The exchange checks 0.1 and puts back
    // 0.25 for later tests.
    EXPECT_EQ(std::exchange(ZelkLoopTimer::LongFrameSeconds, 0.25f), 0.1f);
}
