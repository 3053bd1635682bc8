/*
 * Checks how a phone gets its client data. Root copies the package's files into the persistent
 * folder once for each build, then Boot reads the list of media that came with them and fetches
 * what is missing, in the background and over many frames. The state lives in globals, so Reset
 * followed by Root or Boot plays a new start of the program on the same disk. A local web server
 * answers the requests, well or badly.
 */
#include "Game/Start/ZelkAndroidClientData.h"

#include "Base/Files.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/World.h"
#include "Game/Client/ZelkClientPaths.h"
#include "Game/Icerik/ZelkIcerik.h"
#include "TestData/AssetFolder.h"
#include "TestData/HttpServer.h"
#include "TestData/ZipArchive.h"

#include <gtest/gtest.h>

#include <thread>

using namespace Zelk;
using namespace Zelk::Game;
using namespace Zelk::Game::ZelkAndroidClientData;
namespace Application = Zelk::Engine::Application;
using Base::Files::Path;

namespace {

/// A phone, and the web server that its list names.
class ZelkAndroidClientDataTest : public testing::Test, public TestData::AssetFolder {
protected:
    ZelkAndroidClientDataTest()
    {
        // Forgets what an earlier test has left before the folder changes.
        Reset();
        Application::SetPersistentFolder(_phone.At() / "data");
    }
    ~ZelkAndroidClientDataTest() override
    {
        // The world goes first, so that no frame object works on while the state and the folders
        // are taken away.
        Engine::World::Reset();
        Reset();
        Application::SetPersistentFolder({});
        Application::SetPackageFile({});
    }

    void Install(const std::vector<std::pair<std::string, std::string>>& files) const
    {
        Base::Files::Write(_phone.At() / "base.apk", TestData::ZipArchive(files));
        Application::SetPackageFile(_phone.At() / "base.apk");
    }
    // The list's first line names the server; the lines after it hold name, size and perhaps a
    // checksum, split by tabs.
    void Start(const std::string& list) const    // the program, with these media to fetch
    {
        Install({{"assets/client/a.cfg", "a"}, {"assets/ui-medya/uzak.txt", "url\t" + Server.Address("/m/") + "\n" + list}});
        Boot();
    }
    static void Until(const std::function<bool()>& condition)    // in frames of a quarter of a second
    {
        // Downloads need real time and frames as well, so each round gives both. The rounds last
        // ten seconds at least; the check after the loop turns a timeout into a failure.
        for (int i = 0; i < 20'000 && !condition(); i++) {
            std::this_thread::sleep_for(std::chrono::microseconds(500));
            Engine::World::Frame(0.25f);
        }
        EXPECT_TRUE(condition());
    }
    static std::string Read(const std::string& name)
    {
        // A missing file reads as "-", so joined reads show at a glance which ones exist: "-abc-"
        // means the middle one alone.
        return Base::Files::TryRead(Application::PersistentFolder() / name).value_or("-");
    }
    int Logged(std::string_view part) const
    {
        return int(std::count_if(Log.begin(), Log.end(), [&](const std::string& line) { return line.find(part) != line.npos; }));
    }

    TestData::HttpServer Server;

private:
    Base::Files::TemporaryFolder _phone;
};

}

TEST_F(ZelkAndroidClientDataTest, ThePackageIsCopiedOutOnceForEachBuild)
{
    EXPECT_FALSE(Root()) << "a desktop has none";
    // Two of the six entries may be copied. The others lie outside the two folders, are a folder
    // themselves, or would leave the target by ".." or by an absolute path.
    Install({{"classes.dex", "x"},
             {"assets/client/", ""},
             {"assets/client/data/table.bin", "one"},
             {"assets/client/../escaped", "x"},
             {"assets/client//etc/escaped", "x"},
             {"assets/ui-medya/arayuz/giris.png", "png"}});
    Reset();
    ASSERT_EQ(Root(), (Application::PersistentFolder() / "client").string());
    EXPECT_EQ(Read("client/data/table.bin") + Read("ui-medya/arayuz/giris.png"), "onepng");
    EXPECT_EQ(Read("escaped") + Read("client/classes.dex"), "--");
    EXPECT_EQ(MediaRoot(), (Application::PersistentFolder() / MediaFolder).string());
    EXPECT_EQ(Logged("[ZELK] istemci verisi APK'dan açıldı: 2 dosya, 0.0 MB, "), 1);
    // The data from the package takes precedence over the configured folder.
    EXPECT_EQ(ZelkClientPaths::Resolve("/configured"), *Root());
    EXPECT_EQ(ZelkClientPaths::Source, "apk");

    // Changed content under the same build: the stamp on disk still matches, so the old copy
    // stays. Only the other stamp written below leads to a new copy.
    Install({{"assets/client/data/table.bin", "two"}});
    Reset();
    EXPECT_TRUE(Root());
    EXPECT_EQ(Read("client/data/table.bin"), "one") << "the same build is not opened again";
    Base::Files::Write(Application::PersistentFolder() / "client" / Stamp, "another|0.1");
    Reset();
    EXPECT_TRUE(Root());
    EXPECT_EQ(Read("client/data/table.bin"), "two");
}

TEST_F(ZelkAndroidClientDataTest, APackageWithoutDataIsTold)
{
    Install({{"classes.dex", "x"}});
    EXPECT_FALSE(Root());
    EXPECT_EQ(Log.back(), "[ZELK] APK içinde assets/client yok");
    // Present but no archive: told as an error, and Root stays empty instead of throwing.
    Base::Files::Write(Application::PackageFile(), "no zip");
    Reset();
    EXPECT_FALSE(Root());
    EXPECT_TRUE(Log.back().starts_with("[ZELK] istemci verisi açılamadı: DataFormatError: ")) << Log.back();
}

TEST_F(ZelkAndroidClientDataTest, MissingMediaAreFetchedCharactersFirst)
{
    const std::string video(5000, 'v');
    // The name in the list has a space, which must be escaped in the request but not on disk.
    Server.Serve("/m/film/a%20b.webm", {.Body = video});
    Server.Serve("/m/karakter/1.png", {.Body = "png"});
    // The film stands first but is fetched second. The two paths outside the folder are refused
    // and logged, the line with one field is skipped, and a third field that is no checksum does
    // no harm.
    Start("film/a b.webm\t5000\t2026-05-01\nkarakter/1.png\t3\n../outside\t4\n/etc/outside\t4\nonly one field\n");
    Until([] { return MedyaBitti; });
    EXPECT_TRUE(Read("ui-medya/film/a b.webm") == video);
    EXPECT_EQ(Server.Queries().at(0).Path, "/m/karakter/1.png");
    EXPECT_EQ(MedyaIndirilen, 2);
    // 5000 bytes of video and 3 of the picture.
    EXPECT_EQ(MedyaInenBayt, 5003);
    EXPECT_EQ(MedyaKalanBayt, 0);
    EXPECT_EQ(Logged("klasörün dışında"), 2);

    Reset();
    Boot();    // the next start
    // True without a single frame: the files on disk match the list, so nothing is left to fetch.
    EXPECT_TRUE(MedyaBitti);
    EXPECT_EQ(Logged("[ZELK] arayüz medyası tam ("), 1);
}

TEST_F(ZelkAndroidClientDataTest, AnOldFileStaysUntilTheNewOneIsWhole)
{
    Base::Files::Write(Application::PersistentFolder() / "ui-medya/film.mp4", "old");
    // Shared and atomic because the server, which calls the handler, outlives this test's body and
    // may answer on another thread.
    auto trouble = std::make_shared<std::atomic<int>>(0);
    Server.Handle("/m/film.mp4", [trouble](const auto&) {
        // Three tries fail in three ways: cut off halfway, complete but of the wrong size, and
        // refused. The old file must survive them all.
        switch ((*trouble)++) {
        case 0: return TestData::HttpAnswer{.Body = std::string(3000, 'n'), .CutAt = 1500};
        case 1: return TestData::HttpAnswer{.Body = "wrong size", .Ranges = false};
        default: return TestData::HttpAnswer{.Status = 404};
        }
    });
    Start("film.mp4\t3000\n");
    Until([] { return MedyaBitti; });
    EXPECT_EQ(Read("ui-medya/film.mp4"), "old");
    EXPECT_EQ(MedyaHata, 3);
    EXPECT_EQ(Logged("dosya yeniden denenecek (tur 3)"), 1);
    EXPECT_EQ(Logged("indirilemedi: film.mp4 (404 "), 1);
    EXPECT_EQ(Logged("indirildi: 0/1 dosya, 0.0 MB, "), 1);

    Server.Serve("/m/film.mp4", {.Body = std::string(3000, 'n')});
    // A failed file is not given up for good; the next start tries it again and now replaces the
    // old one.
    Reset();
    Boot();
    Until([] { return MedyaBitti; });
    EXPECT_EQ(Read("ui-medya/film.mp4"), std::string(3000, 'n'));
}

TEST_F(ZelkAndroidClientDataTest, OnlyWhatTheListPromisesIsTaken)
{
    // Far more than the promised 3000 bytes, in slow pieces. The download has to stop once the
    // promise is exceeded, or the test would time out.
    Server.Serve("/m/endless.mp4", {.Body = std::string(50'000'000, 'e'), .PieceSeconds = 0.001});
    for (const char* name : {"/m/true.mp4", "/m/false.mp4"})
        Server.Serve(name, {.Body = "abc"});
    // The SHA-256 of "abc". The list gives it once as it is and once with its first digit changed
    // to 0, which keeps the length valid.
    const std::string abc = "BA7816BF8F01CFEA414140DE5DAE2223B00361A396177A9CB410FF61F20015AD";
    Start("endless.mp4\t3000\ntrue.mp4\t3\t" + abc + "\nfalse.mp4\t3\t0" + abc.substr(1) + "\n");
    Until([] { return MedyaBitti; });    // long before the endless one's end
    EXPECT_EQ(Read("ui-medya/endless.mp4") + Read("ui-medya/true.mp4") + Read("ui-medya/false.mp4"), "-abc-");
    EXPECT_EQ(MedyaHata, 6) << "two, three times each";
}

TEST_F(ZelkAndroidClientDataTest, MapsAndThePlayerComeFirst)
{
    Server.Serve("/m/film.mp4", {.Body = "film"});
    bool loadingMap = true;
    // Asked while the media are being fetched; it refers to the local variable above, so the test
    // can end the pause.
    MedyaDuraklat = [&] { return loadingMap; };
    Start("film.mp4\t4\n");
    Until([] { return MedyaDuraklatildi; });
    // One reason to pause replaces the other with no frame between them, so no download can slip
    // through. Ten frames then pass without a request.
    loadingMap = false;
    MedyaKullaniciDurdur = true;
    for (int i = 0; i < 10; i++)
        Engine::World::Frame(0.25f);
    EXPECT_TRUE(MedyaDuraklatildi && Server.Queries().empty());
    MedyaKullaniciDurdur = false;
    Until([] { return MedyaBitti; });
    EXPECT_EQ(MedyaIndirilen, 1);
    EXPECT_EQ(Logged("[ZELK] arayüz medyası: harita yüklemesi için "), 1);
}

TEST(ZelkAndroidClientData, VideosAndCharactersAreFetched)
{
    // Everything here from karakter is fetched, and videos by their extension in any case, but not
    // from arayuz and not those ending in _bekleme.
    for (const auto& [name, remote] : std::map<std::string, bool>{{"film/a.MP4", true},
                                                                  {"b.webm", true},
                                                                  {"karakter/1.png", true},
                                                                  {"film/1.png", false},
                                                                  {"arayuz/a.mp4", false},
                                                                  {"film/a_bekleme.mp4", false}})
        EXPECT_EQ(UzakMedya(name), remote) << name;
}
