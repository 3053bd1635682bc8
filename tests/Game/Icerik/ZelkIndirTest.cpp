/*
 * Checks the downloading of whole maps: which bundles a plan contains, how a job works through
 * them, and when the background download may run. Planla compares the catalog with what is already
 * on disk, Indir runs a plan and reports through the job object, and ArkaPlanIndir does so for the
 * maps still missing on a phone. Network kind, permissions and platform are static switches, which
 * the fixture sets before a test and puts back afterwards.
 */
#include "Game/Icerik/ZelkIcerik.h"
#include "TestData/ContentServer.h"

#include <gtest/gtest.h>

using namespace Zelk;
using namespace Zelk::Icerik;
using Names = std::vector<std::string>;
using Is = ZelkIcerik::Is;

namespace {

class ZelkIndirTest : public testing::Test, public TestData::ContentServer {
protected:
    ZelkIndirTest()
    {
        // Fixes the kind of network, so the machine's own doesn't matter. With 2 nothing waits for
        // permission, unlike with 1, which a later test uses.
        ZelkIcerik::AgTest = 2;
        // Plans are made without waiting, so the catalog has to be there before a test begins.
        Finish(ZelkIcerik::WaitReady());
    }
    ~ZelkIndirTest() override
    {
        ZelkIcerik::AgTest.reset();
        ZelkIcerik::MobilVeriIzni = ZelkIcerik::ArkaPlanMobilVeri = false;
        Engine::Application::PretendMobile(false);
    }

    static Is Job(const char* name) { return std::make_shared<ZelkIcerik::IndirmeIsi>(name); }

    /// The bundle's first answers are errors.
    void FailAtFirst(size_t bundle, int times)
    {
        const TestData::ContentPackage::File& file = Package.Bundles()[bundle];
        // The counter sits behind a shared pointer because an atomic can't be copied and copies of
        // the handler must count together. With times = 2 the first two requests get a 503 and the
        // third gets the bundle.
        Server.Handle("/aa/" + file.Name, [bytes = file.Bytes, left = std::make_shared<std::atomic<int>>(times)](const auto&) {
            return (*left)-- > 0 ? TestData::HttpAnswer{.Status = 503} : TestData::HttpAnswer{.Body = bytes};
        });
    }
};

constexpr int64_t MiB = 1 << 20;

}

TEST_F(ZelkIndirTest, RoomNetworkAndThePlayerDecideAboutTheCoreMaps)
{
    using enum ZelkIcerik::Karar;
    // Nothing left means done, whatever the space, and -1 left means the size isn't known. Unknown
    // free space (-1) doesn't stop a download. For 100 MiB, 250 MiB free is too little and 300 MiB
    // is enough, so a reserve is kept beyond the bundles themselves.
    const struct {
        int64_t left;
        bool mobile, agreed;
        int64_t free;
        ZelkIcerik::Karar decision;
    } cases[] = {{0, true, false, 0, Tamam},
                 {-1, false, true, -1, Bilinmiyor},
                 {100 * MiB, false, false, -1, Indir},
                 {100 * MiB, true, false, 400 * MiB, Onay},
                 {100 * MiB, true, true, 400 * MiB, Indir},
                 {100 * MiB, false, true, 250 * MiB, YerYok},
                 {100 * MiB, false, false, 300 * MiB, Indir}};
    for (const auto& c : cases)
        EXPECT_EQ(ZelkIcerik::CekirdekKarar(c.left, c.mobile, c.agreed, c.free), c.decision) << c.left << " " << c.free;

    // The town is always in the list and names are compared without regard to case, so a second
    // spelling doesn't add it twice.
    EXPECT_EQ(ZelkIcerik::CekirdekListe("01_zhucheng_003"), Names{Town});
    EXPECT_EQ(ZelkIcerik::CekirdekListe("x"), (Names{Town, "x"}));
    // Maps with priority move to the front, and the others keep their order.
    EXPECT_EQ(ZelkIcerik::ArkaPlanSirasi({"a", "03_shijianchi", "b"}, ZelkIcerik::OncelikliHaritalar),
              (Names{"03_shijianchi", "a", "b"}));
}

TEST_F(ZelkIndirTest, APlanHasWhatIsMissingOnce)
{
    const auto& files = Package.Bundles();
    const auto size = [&](std::initializer_list<int> bundles) {
        int64_t bytes = 0;
        for (const int i : bundles)
            bytes += int64_t(files[size_t(i)].Bytes.size());
        return bytes;
    };
    EXPECT_EQ(ZelkIcerik::TumHaritalar(), (Names{Town, Marsh}));
    // The second Marsh and the empty name are dropped, and the town's spelling is replaced by the
    // catalog's. The order of the request is kept.
    const auto plan = ZelkIcerik::Planla({Marsh, "01_ZHUCHENG_003", Marsh, ""});
    EXPECT_EQ(plan.Haritalar, (Names{Marsh, Town}));
    EXPECT_EQ(plan.Anahtar, (Names{Marsh, "h:02_zhenzeguan", Town, "h:01_ZhuCheng_003", "z:01_ZhuCheng_003"}));
    EXPECT_EQ(plan.Paketler.size(), 4u) << "both maps need one of them";
    EXPECT_EQ(plan.Kalan(), size({0, 1, 2, 3}));
    EXPECT_EQ(ZelkIcerik::TumKalan(), plan.Kalan());
    // A single map that the catalog doesn't know makes the whole size unknown, so -1 comes back
    // instead of a sum that is too small.
    EXPECT_EQ(ZelkIcerik::Planla({Town, "99"}).Kalan(), -1);

    Finish(ZelkIcerik::LoadMapScene(Marsh, {}));
    // The town needs bundles 0, 1 and 3, the marsh 0 and 2. After the marsh was loaded, the shared
    // bundle 0 is on disk and 1 and 3 remain.
    EXPECT_EQ(ZelkIcerik::Planla({Town}).Kalan(), size({1, 3}));
    EXPECT_EQ(ZelkIcerik::Planla({Marsh}).Kalan(), 0);
}

TEST_F(ZelkIndirTest, AJobTriesThreeTimes)
{
    // Two failures are within the three tries: both are logged, but the bundle arrives in the end
    // and Hata stays 0.
    FailAtFirst(1, 2);
    const Is job = Job("çekirdek");
    Finish(ZelkIcerik::Indir(job, ZelkIcerik::Planla({Town}), true, {}), 0.25f);
    EXPECT_TRUE(job->Bitti && job->Basarili) << job->HataNe;
    EXPECT_EQ(job->Inen, job->Toplam);
    EXPECT_EQ(job->Paket, 3);
    EXPECT_EQ(job->Hata, 0);
    EXPECT_EQ(Logged("[ZELK-AA] indirme hatası (çekirdek, harita_01_"), 2);
    EXPECT_EQ(Logged("\n  harita_01: 0.0 MB (1 paket)"), 1);
    EXPECT_EQ(Logged("hata 0, kalan 0.0 MB → tamam"), 1);

    // Three failures use up the tries, so the bundle counts as one error and the job ends without
    // success. The job object is reused, and its old result must be overwritten.
    FailAtFirst(2, 3);
    Finish(ZelkIcerik::Indir(job, ZelkIcerik::Planla({Marsh}), true, {}), 0.25f);
    EXPECT_TRUE(job->Bitti && !job->Basarili);
    EXPECT_EQ(job->Hata, 1);
    EXPECT_EQ(Logged("→ EKSİK"), 1);

    Finish(ZelkIcerik::Indir(job, ZelkIcerik::Planla({"99"}), true, {}));
    EXPECT_EQ(job->HataNe, "katalogda yok: 99");
}

TEST_F(ZelkIndirTest, AJobWaitsAndStopsBetweenBundles)
{
    const Is job = Job("çekirdek");
    // While the callback returns true the job is alive but sends nothing, however many frames
    // pass.
    bool wait = true;
    const auto running = Engine::World::Run(ZelkIcerik::Indir(job, ZelkIcerik::Planla({Town}), true, [&] { return wait; }));
    for (int i = 0; i < 50; i++)
        Engine::World::Frame(0.1f);
    EXPECT_TRUE(running && job->Canli());
    EXPECT_EQ(Queries(), 0);
    EXPECT_TRUE(ZelkIcerik::ArkaPlanBekle()) << "the player's own download comes first";
    wait = false;
    Until([&] { return job->Paket == 1; });
    // The flag is heeded between bundles and the one under way is finished first, so the count may
    // still go from 1 to 2.
    job->Durdur = true;
    Until([&] { return job->Bitti; });
    EXPECT_TRUE(job->Iptal && !job->Basarili);
    EXPECT_LE(job->Paket, 2);
    EXPECT_FALSE(ZelkIcerik::ArkaPlanBekle());
}

TEST_F(ZelkIndirTest, PermissionForMobileDataEndsOnALocalNetwork)
{
    ZelkIcerik::AgTest = 1;
    EXPECT_TRUE(ZelkIcerik::MobilVeriBekler() && ZelkIcerik::IsitmaBekler());
    ZelkIcerik::MobilVeriIzni = true;
    // The permission frees the downloads but not what IsitmaBekler holds back.
    EXPECT_FALSE(ZelkIcerik::MobilVeriBekler());
    EXPECT_TRUE(ZelkIcerik::IsitmaBekler());
    ZelkIcerik::AgTest.reset();
    Engine::Application::SetArguments({"-zelkMobilVeri", "0"});
    // The order counts here: asking MobilVeri on a network that isn't mobile takes the permission
    // back, and the field is read after that. On the next mobile network the player has to be
    // asked again.
    EXPECT_FALSE(ZelkIcerik::MobilVeri() || ZelkIcerik::MobilVeriIzni);
    Engine::Application::SetArguments({"-zelkMobilVeri", "1", "-zelkBosAlanMB", "5"});
    EXPECT_TRUE(ZelkIcerik::MobilVeriBekler());
    EXPECT_EQ(ZelkIcerik::BosAlan(), 5 * MiB);
    Engine::Application::SetArguments({});
    EXPECT_GT(ZelkIcerik::BosAlan(), 0);
}

TEST_F(ZelkIndirTest, APhoneFetchesEverythingWhileThePlayerPlays)
{
    Finish(ZelkIcerik::ArkaPlanIndir({}));
    EXPECT_FALSE(ZelkIcerik::ArkaPlanIs) << "a desktop doesn't";

    Engine::Application::PretendMobile(true);
    Engine::Application::SetArguments({"-zelkAaUrl", Server.Address("/aa"), "-zelkBosAlanMB", "100"});
    FailAtFirst(2, 3);    // the first map of the queue comes in the second round
    bool entering = true;
    const auto running = Engine::World::Run(ZelkIcerik::ArkaPlanIndir([&] { return entering; }));
    for (int i = 0; i < 10; i++)
        Engine::World::Frame(0.1f);
    // The list in brackets holds the names with priority, of which two aren't in this catalog; the
    // number before it counts the maps really queued.
    EXPECT_EQ(
        Logged("[ZELK-AA] arka plan indirme: 2 harita sırada (önce 02_zhenzeguan, 03_shijianchi, 04_bailupingyuan); başlıyor"),
        1);
    // While the player is entering, the job doesn't look at the free space yet.
    EXPECT_FALSE(ZelkIcerik::ArkaPlanIs->YerYok);
    entering = false;
    // The bundles are tiny, so the 200 MB in the message are practically the reserve alone. With
    // 100 MB free the job waits and asks the server for nothing.
    Until([] { return ZelkIcerik::ArkaPlanIs->YerYok; }, 1);
    EXPECT_EQ(Logged("yer yetersiz (02_zhenzeguan: 200 MB gerekli, 100 MB boş) → bekliyor"), 1);
    EXPECT_EQ(Queries(), 0);

    // Without the switch the real free space counts, and the waiting job goes on by itself.
    Engine::Application::SetArguments({"-zelkAaUrl", Server.Address("/aa")});
    Until([&] { return !running; }, 1);
    EXPECT_TRUE(ZelkIcerik::ArkaPlanIs->Basarili);
    EXPECT_EQ(ZelkIcerik::TumKalan(), 0);
    // The marsh's bundle fails three times in the first round and is tried again in the next, so
    // nothing is missing at the end.
    EXPECT_EQ(Logged("[ZELK-AA] arka plan indirme bitti: 2 harita indirildi, eksik kalan 0"), 1);
}

TEST_F(ZelkIndirTest, ADroppedBackgroundJobIsOver)
{
    Engine::Application::PretendMobile(true);
    const auto running = Engine::World::Run(ZelkIcerik::ArkaPlanIndir([] { return true; }));
    // Stopping the coroutine in the middle of its wait must still mark the job as finished, or
    // others would take it for a running one.
    running->Stop();
    EXPECT_TRUE(ZelkIcerik::ArkaPlanIs->Bitti && !ZelkIcerik::ArkaPlanIs->Basarili);
}
