/*
 * Drives the content loader against a local server: assets by reference, preloading by label, and
 * whole map scenes. Requests are answered through callbacks while frames run, so the tests pump
 * the world with Until or Finish before they look at results. The loader keeps static state, such
 * as its catalog, loaded assets and counters, which Reset clears to imitate a new start. Bundles
 * that were fetched stay on disk across such a Reset, and the tests tell a fetch from a read by
 * counting server queries and log lines.
 */
#include "Game/Icerik/ZelkIcerik.h"

#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Texture.h"
#include "TestData/ContentServer.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Engine;
using namespace Zelk::Icerik;

namespace {

class ZelkIcerikTest : public testing::Test, public TestData::ContentServer {
protected:
    // One reference goes by guid and the other by address, so both ways of naming an asset are
    // covered.
    const ZelkIcerikRef Door{DoorGuid}, Lantern{"Ev/fener"};

    std::string LoadScene(std::string address)    // what came of it
    {
        std::string result;
        Finish(ZelkIcerik::LoadScene(
            address, [this](float p) { Progress.push_back(p); },
            [&](ZelkIcerik::SceneHandle scene) {
                // The outcome becomes text: "nothing" for a null handle, the scene's name, or the
                // error message. It is appended, so a callback that came twice would show as a
                // doubled text and fail the comparison.
                result += !scene ? "nothing" : scene->Ok() ? scene->Result()->Name : Base::Message(scene->Error());
                // Keeps the handle so that a test can look into the scene and unload it later.
                Scene = scene;
            },
            {}));
        return result;
    }

    std::vector<float> Progress;
    ZelkIcerik::SceneHandle Scene;
};

}

TEST_F(ZelkIcerikTest, AnAssetIsLoadedOnceForAllWhoAsk)
{
    // The order string records who is answered when. The empty reference is answered at once,
    // before any frame, while the two requests for Door wait for the same load and are then
    // answered in the order they were made.
    std::string order;
    ZelkIcerik::Load<Template>(Door, [&](auto door) { order += door->Name + " "; });
    ZelkIcerik::Load<Texture>(Door, [&](auto texture) { order += texture ? "texture " : "none "; });
    ZelkIcerik::Load<Template>({}, [&](auto nothing) { order += nothing ? "?" : "unset "; });
    EXPECT_FALSE(ZelkIcerik::Ready(Door) || ZelkIcerik::Get<Template>(Door));
    Until([&] { return ZelkIcerik::Ready(Door); });
    EXPECT_EQ(order, "unset kapi none ") << "another kind of the same key is none";
    EXPECT_EQ(ZelkIcerik::Get<Template>(Door)->Name, "kapi");
    EXPECT_EQ(ZelkIcerik::Summary(), "yüklenen 1/1, hata 0, katalog dışı 0");
    // Two requests for Door, one as a template and one as a texture, cost the server a single
    // query.
    EXPECT_EQ(Queries(), 1);
    EXPECT_TRUE(ZelkIcerik::Uzak<Template>(Door));
    EXPECT_FALSE(Base::Files::Exists(Application::PersistentFolder().parent_path() / "outside"))
        << "bundles stay in their folder";
}

TEST_F(ZelkIcerikTest, WhenMemoryRunsLowOnlyWhatSomebodyHoldsStays)
{
    // Nothing but Get is called here, so the first Get has to start the load and the later ones
    // poll until the template is there.
    const auto load = [&](const ZelkIcerikRef& reference) {
        Until([&] { return ZelkIcerik::Get<Template>(reference) != nullptr; });
        return ZelkIcerik::Get<Template>(reference);
    };
    // A weak pointer watches the door without holding it, whereas the lantern is held by the test
    // itself. The difference decides who survives below.
    const std::weak_ptr<Template> door = load(Door);
    const std::shared_ptr<Template> lantern = load(Lantern);
    // A plain frame must not drop the door, though nobody outside the loader holds it. It goes in
    // the frame after MemoryRunsLow was raised.
    Engine::World::Frame(0.1f);
    EXPECT_FALSE(door.expired());
    Application::MemoryRunsLow.Raise();
    Engine::World::Frame(0.1f);
    EXPECT_TRUE(door.expired());
    EXPECT_EQ(ZelkIcerik::Get<Template>(Lantern), lantern);
    EXPECT_FALSE(ZelkIcerik::Ready(Door));
    // An asset that was dropped isn't lost: asking again loads it anew.
    EXPECT_EQ(load(Door)->Name, "kapi");
}

TEST_F(ZelkIcerikTest, WhatCantBeHadIsReadyToo)
{
    Put("Ev/yerel.template", "node Here");
    // Three kinds of reference: a guid that isn't in the catalog, a path without a file, and a
    // file that lies in the asset folder but not in the catalog.
    const ZelkIcerikRef unknown{std::string(32, 'f')}, missing{"Ev/missing"}, packaged{"Ev/yerel"};
    for (const ZelkIcerikRef& each : {unknown, missing, packaged, ZelkIcerikRef()})
        ZelkIcerik::Warm<Template>(each);
    // Ready has to become true for the two that can't be loaded as well, or a caller that waits
    // for it would wait forever.
    Until([&] { return ZelkIcerik::Ready(unknown) && ZelkIcerik::Ready(missing) && ZelkIcerik::Ready(packaged); });
    // Four were warmed but three are counted, as the empty reference isn't a request. Of the three
    // one was loaded, and the two unknown ones count as outside the catalog, not as errors.
    EXPECT_EQ(ZelkIcerik::Summary(), "yüklenen 1/3, hata 0, katalog dışı 2");
    EXPECT_TRUE(ZelkIcerik::Get<Template>(packaged));
    EXPECT_FALSE(ZelkIcerik::Uzak<Template>(packaged));
    EXPECT_EQ(Logged("[ZELK-AA] yüklenemedi: Ev/missing"), 0) << "a path without a file is not known, so nobody tries it";
}

TEST_F(ZelkIcerikTest, OneFailureKeepsNobodyFromTheCatalog)
{
    Put("Zelk/icerik.catalog", "bundles [{ name }");
    int told = 0;
    // The callback that throws is registered first on purpose: the ones after it must still be
    // called.
    ZelkIcerik::WhenReady([]() { throw Base::InvalidState("x"); });
    ZelkIcerik::WhenReady([&] { told++; });
    ZelkIcerik::Load<Template>(Door, [&](auto door) { told += !door; });
    // One count comes from the second WhenReady and one from Load, which hands over null because
    // without a catalog there is no door.
    Until([&] { return told == 2; });
    EXPECT_FALSE(ZelkIcerik::InitOk);
    EXPECT_EQ(Logged("içerik kataloğu YÜKLENEMEDİ: Zelk/icerik.catalog"), 1);
    EXPECT_TRUE(ZelkIcerik::Planla({Town}).KatalogYok);
}

TEST_F(ZelkIcerikTest, TheSwitchMovesTheAddressesOfContent)
{
    // The prefix UzakOnek is exchanged for the server's address and the rest of the path is kept.
    // An address with another beginning stays as it is, and without the argument so does the
    // prefix.
    EXPECT_EQ(ZelkIcerik::UzakAdres(std::string(ZelkIcerik::UzakOnek) + "a/b.zip"), Server.Address("/aa/a/b.zip"));
    EXPECT_EQ(ZelkIcerik::UzakAdres("https://other/aa/b.zip"), "https://other/aa/b.zip");
    Application::SetArguments({});
    EXPECT_EQ(ZelkIcerik::UzakAdres(std::string(ZelkIcerik::UzakOnek) + "b"), std::string(ZelkIcerik::UzakOnek) + "b");
}

TEST_F(ZelkIcerikTest, SomeAssetsAtATime)
{
    // The number to start is the smaller of what is left and what the window has room for, and
    // never below 0: with 15 of 16 on their way 1 starts, with 17 none. A window of 0 means no
    // limit, so all 5 start.
    const struct {
        int32_t left, onTheirWay, window, start;
    } cases[] = {{5, 3, 16, 5}, {5, 15, 16, 1}, {5, 17, 16, 0}, {0, 0, 16, 0}, {5, 0, 0, 5}};
    for (const auto& c : cases)
        EXPECT_EQ(ZelkIcerik::PencereVer(c.left, c.onTheirWay, c.window), c.start);
    EXPECT_EQ(ZelkIcerik::Pencere(), 0);
    Application::PretendMobile(true);
    EXPECT_EQ(ZelkIcerik::Pencere(), 16);
    Application::PretendMobile(false);

    // Sets a window of 1 in place of the platform's own, which shows in the log line below. The
    // value is static and is set back to -1 after the preload.
    ZelkIcerik::PreloadPencere = 1;
    Finish(ZelkIcerik::PreloadLabel("h:01_ZhuCheng_003", [this](float p) { Progress.push_back(p); }, {}));
    ZelkIcerik::PreloadPencere = -1;
    EXPECT_EQ(Logged("[ZELK-AA] ön yükleme h:01_ZhuCheng_003: 2 varlık, "), 1);
    EXPECT_EQ(Logged(" ms (pencere 1)"), 1);
    EXPECT_TRUE(std::is_sorted(Progress.begin(), Progress.end()) && Progress.back() == 1);
    EXPECT_TRUE(ZelkIcerik::Get<Template>(Lantern) && ZelkIcerik::Get<Template>(Door)) << "references share them";
    // Getting the two assets by reference started nothing new: the preload's two loads serve the
    // guid and the address alike.
    EXPECT_EQ(ZelkIcerik::Started, 2);
}

// ---- map scenes

TEST_F(ZelkIcerikTest, AMapIsFetchedKeptAndLoaded)
{
    EXPECT_FALSE(ZelkIcerik::HasScene(Town)) << "nobody knows yet";
    EXPECT_EQ(LoadScene(Town), Town);
    ASSERT_TRUE(ZelkIcerik::HasScene(Town));
    EXPECT_TRUE(Scene->Result()->Find("Fener")) << "with what it is made of";
    EXPECT_EQ(Logged("[ZELK-AA] harita indirildi 01_ZhuCheng_003: "), 1);
    EXPECT_EQ(Progress.back(), 1);
    // The map is made of three bundles, each asked for once.
    EXPECT_EQ(Queries(), 3);
    // Unloading isn't done at once; the scene is gone after the next frame.
    ZelkIcerik::UnloadScene(Scene);
    Engine::World::Frame(0.01f);
    EXPECT_FALSE(Engine::Scene::Named(Town));

    ZelkIcerik::Reset();    // the next start, without a network
    Application::SetArguments({"-zelkAaUrl", "http://127.0.0.1:1"});
    EXPECT_EQ(LoadScene(Town), Town);
    EXPECT_EQ(Logged("harita indirildi 01_ZhuCheng_003: "), 1) << "nothing to fetch";
    // This map has a bundle of its own that the first map didn't bring, so without a server it
    // can't be loaded.
    EXPECT_NE(LoadScene(Marsh), Marsh);
    EXPECT_EQ(Logged("harita indirildi 02_zhenzeguan: 0.0 MiB"), 1);
    EXPECT_EQ(LoadScene("99_none"), "the catalog has no scene 99_none");
}

TEST_F(ZelkIcerikTest, ADamagedBundleIsRefused)
{
    // One byte too many is caught by the length. The second round keeps the length and changes the
    // content, so the content has to be compared as well.
    for (const auto& file : Package.Bundles())
        Serve({file.Name, file.Bytes + "!"});
    EXPECT_TRUE(LoadScene(Town).ends_with(" is longer than the catalog promised"));
    for (const auto& file : Package.Bundles())
        Serve({file.Name, std::string(file.Bytes.size(), '!')});
    EXPECT_TRUE(LoadScene(Town).ends_with(" is not what the catalog promised"));
    for (const auto& file : Package.Bundles())
        Serve(file);
    EXPECT_EQ(LoadScene(Town), Town) << "it is fetched anew";
}

TEST_F(ZelkIcerikTest, AMapThatNobodyWantsAnyMoreIsLetGo)
{
    const char* const notes[] = {"[ZELK-AA] harita indirmesi bekleme dışı: 01_ZhuCheng_003 (eskidi)",
                                 "[ZELK-AA] harita yüklemesi bekleme dışı: 01_ZhuCheng_003 (eskidi; gelince boşaltılır)"};
    for (int run = 0; run < 2; run++) {    // while it is fetched; while it is read
        int called = 0, asked = 0;
        // Turns true at the second question after the ground preload of this run was logged. The
        // && counts only questions from that moment on, and comparing with run skips the line left
        // by the first run.
        const auto stale = [&] { return Logged("ön yükleme z:01_ZhuCheng_003: 1 varlık") > run && ++asked > 1; };
        Finish(ZelkIcerik::LoadScene(Town, {}, [&](ZelkIcerik::SceneHandle scene) { called += scene ? 100 : 1; }, stale));
        // A scene would add 100, so 1 means that the caller was told exactly once, and without a
        // scene.
        EXPECT_EQ(called, 1);
        EXPECT_EQ(Logged(notes[run]), 1);
        // The bundles must be complete before the second run, which then has nothing to fetch and
        // goes stale while the scene is read.
        Until([&] { return ZelkIcerik::Planla({Town}).Kalan() == 0; });    // the download itself goes on
    }
    // The scene of the second run still arrives after its caller has left. It must be unloaded
    // then, exactly once.
    int gone = 0;
    const Base::Subscription listening = Engine::Scene::Unloading.Subscribe([&](Ref<Engine::Scene>) { gone++; });
    Until([&] { return gone == 1; });
}

TEST_F(ZelkIcerikTest, PackagedMapsStandInForTheCatalogs)
{
    Put("Scenes/31.scene", "node Av");
    PackagedScenes::Register();
    for (const auto& [map, found] : std::map<std::string, bool>{{Marsh, true}, {"31", true}, {"32", false}}) {
        // The optional tells a callback that never came from one that brought a null scene, as is
        // expected for map 32.
        std::optional<Ref<Engine::Scene>> scene;
        Finish(ZelkIcerik::LoadMapScene(map, [&](Ref<Engine::Scene> loaded) { scene = loaded; }));
        ASSERT_TRUE(scene);
        EXPECT_EQ(bool(*scene), found) << map;
    }
}
