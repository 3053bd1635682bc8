/*
 * Plays the map survey through a whole run of the game against the test server and reads back the
 * two files it leaves: a JSON line for each map it got to, and a text of its steps. Sweep sets the
 * arguments, starts the scenario and runs frames until the application wants to quit. The tests
 * pass a callback that disturbs the game on chosen scenes, then compare the lines. Arguments and
 * asset roots are shared by the whole process, so they mustn't leak into the next test.
 */
#include "SelfTests/Surveys/ZelkMapSweep.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Scene.h"
#include "Stage/GameRun.h"
#include "TestData/SampleClient.h"

#include <gtest/gtest.h>

#include <set>

using namespace Zelk;
using Base::Json;
namespace Application = Engine::Application;

namespace {

class MapSweep : public testing::Test, public GameRun {
protected:
    Base::Files::TemporaryFolder Folder;

    /// Plays a sweep to its end, and gives its lines. `arrived` is called once for each scene that the character is in.
    std::vector<Json> Sweep(std::vector<std::string> arguments, const std::function<void(int32_t scene)>& arrived)
    {
        Server.AddCharacter("ayla", "Ayla", Protocol::Game::Profession::NanWuJiang);
        arguments.insert(arguments.end(), {"-zelkMapSweep", "-batch", "-zelkClient", TestData::SampleClient().string(),
                                           "-zelkMapShots", Folder.At().string()});
        Application::SetArguments(arguments);
        SelfTests::Scenario::Begin();
        std::set<int32_t> seen;
        const auto hasEnded = [&] {
            // The order of the conditions matters: a scene is put into the set only when its map
            // is loaded, so it isn't marked as seen too early.
            if (Client->InTheWorld() && Client->MapLoaded && seen.insert(Client->SceneId).second)
                arrived(Client->SceneId);
            return Application::Quitting();
        };
        Until("the end", hasEnded, 120);
        TakeFailures();    // they are the survey's to tell
        EXPECT_EQ(Application::ExitCode(), 0);
        Application::Reset();

        std::vector<Json> lines;
        const std::string text = Base::Files::ReadText(Folder.At() / "harita_tarama.jsonl");
        // Empty pieces, such as the one behind a final line break, aren't JSON and are passed
        // over.
        for (const std::string_view line : Base::Split(text, '\n'))
            if (!line.empty())
                lines.push_back(Json::Parse(line));
        return lines;
    }
    std::string Steps() const { return Base::Files::ReadText(Folder.At() / "harita_tarama.txt"); }
};

}

TEST_F(MapSweep, TellsWhatGoesWrongOnEachMapAndGoesOn)
{
    // A line from before the sweep. It has to come back as lines[0]: the survey adds to the file
    // and doesn't begin it anew.
    Base::Files::Write(Folder.At() / "harita_tarama.jsonl", "{\"map\":\"earlier\"}\n");
    // The list is untidy: a space before 4, and an x that is no number. The lines come back for 2,
    // 4, 35 and 54, so in rising order; 67 gets none, as the connection is dropped on 54, the
    // fourth.
    const auto lines = Sweep({"-zelkMapIds", "35, 4,x,2,54,67"}, [&](int32_t scene) {
        if (scene == 2)
            Client->SendChat(".goto 31", 1);
        else if (scene == 4)
            Client->SendChat(".tp 1 1", 1);    // the rim of the map
        else if (scene == 35)
            Base::Log::Error("a\nfault"), Base::Log::Error("a\nfault");
        else if (scene == 54)
            Server.Do([](auto& server) { server.DropAll(); });
    });
    ASSERT_EQ(lines.size(), 5u) << Steps();
    EXPECT_EQ(lines[0]["map"].Text(), "earlier");

    const Json &redirected = lines[1], &blocked = lines[2], &faulty = lines[3];
    EXPECT_EQ(redirected["mode"].Text(), "çevrimdışı (sunucu girişi yok)");
    EXPECT_TRUE(redirected["notes"].Text().starts_with("sunucu sahne 31'e yönlendirdi")) << redirected.Write();
    EXPECT_EQ(redirected["status"].Text(), "TAMAM") << redirected.Write();
    EXPECT_GT(redirected["renderers"].Int(), 100);
    // The scene can no longer be found by its name: a map that has been looked at doesn't stay
    // loaded.
    EXPECT_FALSE(Engine::Scene::Named(redirected["map"].Text()));

    EXPECT_TRUE(blocked["notes"].Text().starts_with("GM ışınlama noktası (1,1) yürünemez → .tp (")) << blocked.Write();
    EXPECT_TRUE(blocked["spawnWalkable"].Bool());
    EXPECT_EQ(blocked["walks"].Int(), 2);

    // Both errors are counted, but the same text is listed once, with its line break turned into a
    // space.
    EXPECT_EQ(faulty["issues"].Text(), "2 günlük hatası");
    EXPECT_EQ(faulty["errorLines"].Text(), "HATA: a fault");
    EXPECT_TRUE(lines[4]["notes"].Text().find("bağlantı koptu") != std::string::npos) << lines[4].Write() << Steps();
    EXPECT_EQ(lines[4]["status"].Text(), "TAMAM") << "the map isn't to blame: " << lines[4].Write();
    EXPECT_NE(Steps().find("— tarama 4. haritada durdu"), std::string::npos) << Steps();
    EXPECT_TRUE(Steps().ends_with("---- hatalar\nHATA: a fault\n")) << Steps();
}

TEST_F(MapSweep, MapsThatNoScenePlaysOnAreLookedAtWithoutTheServer)
{
    // Both scenes hold the same empty node, yet only Bos gets a line: Logo isn't taken for a map.
    Base::Files::Write(Folder.At() / "Scenes/Bos.scene", "node Harita {}");
    Base::Files::Write(Folder.At() / "Scenes/Logo.scene", "node Harita {}");
    std::vector<std::string> roots = Engine::Assets::Roots();
    roots.push_back(Folder.At().string());
    Engine::Assets::SetRoots(roots);
    Engine::PackagedScenes::Register();
    const auto lines = Sweep({"-zelkMapFrom", "999"}, [](int32_t) {});
    // Done before the checks, since a failed ASSERT leaves the test at once and the roots would
    // stay.
    Engine::Assets::SetRoots({});

    ASSERT_EQ(lines.size(), 1u) << Steps();
    EXPECT_EQ(lines[0]["map"].Text(), "Bos");
    EXPECT_EQ(lines[0]["status"].Text(), "KIRIK");
    EXPECT_EQ(lines[0]["issues"].Text(),
              "arazi (Terrain) yok; yürünebilirlik ızgarası yok; haritada görünür nesne yok; radar dokusu yok");
}
