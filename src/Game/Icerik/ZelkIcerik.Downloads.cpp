/*
 * Plans and runs the download of map bundles ahead of their use. Planla turns map names into a
 * list of bundles that the device lacks, with their sizes; Indir fetches such a plan bundle by
 * bundle and writes progress, errors and outcome into the job, which others can watch.
 * ArkaPlanIndir takes the maps of the catalog through both in the background and gives way to a
 * job in front, to a map being entered and to mobile data without a permit. Two weak pointers
 * shared by the routines tell which job is in front and which one owns the bundle on its way.
 */
#include "Base/Clock.h"
#include "Base/Files.h"
#include "Base/Lazy.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Time.h"
#include "Game/Icerik/Slots.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"

#include <set>

namespace Zelk::Icerik {

using namespace Engine;
using Base::Log::Info;
using Base::Log::Warning;
using ZelkIcerik::IndirmeIsi;
using ZelkIcerik::IndirmePlani;
using ZelkIcerik::Is;

namespace {

constexpr double MiB = 1 << 20;
constexpr float LongestSilence = 10;    // seconds; then nobody drives a job any more

std::weak_ptr<IndirmeIsi> inFront;    // the job that the player waits for

/// Bundles come one at a time, whoever wants them.
std::weak_ptr<IndirmeIsi> bundleOwner;
std::shared_ptr<const Content::Download> bundleComing;

bool Says(const ZelkIcerik::Test& test) { return test && test(); }
void Live(IndirmeIsi& job) { job.Nabiz = Time::Real(); }
// A job never waits for its own bundle, and a finished download blocks nobody, even before its
// owner has cleared it.
bool AnotherLoads(const Is& job) { return bundleComing && !bundleComing->Done && bundleOwner.lock() != job; }

template <typename List>
bool Has(const List& list, std::string_view item)
{
    return std::find(list.begin(), list.end(), item) != list.end();
}

/// Lets time pass, up to `seconds` of it, while `goesOn` says so.
Routine Pause(Is job, double seconds, ZelkIcerik::Test goesOn)
{
    for (const double end = Time::Frozen().RealTime + seconds; Time::Frozen().RealTime < end && goesOn();) {
        // A waiting job still counts as alive; without this, Canli would turn false after 10
        // seconds of waiting.
        Live(*job);
        co_await NextFrame();
    }
}
// So long that only `goesOn` can end the pause.
constexpr double Forever = 1e18;

}

IndirmeIsi::IndirmeIsi(std::string name) : Ne(std::move(name)), Nabiz(Time::Real()) {}
// A job whose routine was dropped never sets Bitti by itself, so silence ends it too, and others
// stop waiting for it.
bool IndirmeIsi::Canli() const { return !Bitti && Time::Real() - Nabiz < LongestSilence; }

// ---- plans

std::vector<std::string> ZelkIcerik::TumHaritalar()
{
    // Stays empty until the catalog is read. A map is a key with a scene behind it; map labels and
    // GUIDs are left out even if they lead to one.
    std::vector<std::string> maps;
    if (IsReady())
        for (const std::string& key : Content::Keys())
            if (!key.starts_with(MapLabelPrefix) && !GuidAnahtar(key) && !Content::Locate(key, "Scene").empty())
                maps.push_back(key);
    std::sort(maps.begin(), maps.end());
    return maps;
}

// The result is a snapshot: bundles already on the device are left out. Names that the catalog
// lacks go to Eksik and the rest is still planned; without a catalog nothing but KatalogYok is
// set.
IndirmePlani ZelkIcerik::Planla(const std::vector<std::string>& maps)
{
    IndirmePlani plan;
    plan.KatalogYok = !IsReady() || !InitOk;
    if (plan.KatalogYok)
        return plan;
    const Base::Lazy<std::vector<std::string>> all;    // costs a walk through the catalog, and most maps are written right
    std::set<std::string> seen;
    for (const std::string& wanted : maps) {
        if (wanted.empty())
            continue;
        // The exact spelling is tried first. Only a miss searches all maps regardless of case, and
        // the plan goes on with the catalog's spelling.
        const std::string* const known = KeyVar(wanted) ? &wanted : FindCase(all.Get(&TumHaritalar), wanted);
        if (!known) {
            plan.Eksik.push_back(wanted);
            Warning("[ZELK-AA] indirme: harita katalogda yok: {0}", wanted);
            continue;
        }
        if (!Has(plan.Haritalar, *known))
            plan.Haritalar.push_back(*known);
        std::vector<std::string> keys = HaritaEtiketleri(*known, ZeminGerekli());
        keys.insert(keys.begin(), *known);
        for (const std::string& key : keys) {
            // A key that was handled before yields no places, so a map named twice adds nothing.
            const Content::Found places = Has(plan.Anahtar, key) ? Content::Found() : Content::Locate(key);
            if (!places.empty())
                plan.Anahtar.push_back(key);
            // Bundles are told apart by name. If two maps share one of 5 MB, only the first adds
            // it, and Bayt grows by 5 MB, not 10.
            for (const auto& place : places)
                for (const auto& bundle : place->Bundles)
                    if (seen.insert(bundle->Name).second)
                        if (const int64_t bytes = Content::Missing(*bundle)) {
                            plan.Paketler.push_back(bundle);
                            plan.Boyut.push_back(bytes);
                            plan.Bayt += bytes;
                        }
        }
    }
    return plan;
}

// CekirdekKarar takes a negative rest as unknown and 0 as complete, so an unread catalog must not
// give 0.
int64_t ZelkIcerik::TumKalan() { return IsReady() ? Planla(TumHaritalar()).Kalan() : -1; }

Routine ZelkIcerik::KalanBoyut(std::vector<std::string> maps, std::function<void(int64_t)> done)
{
    // A plan made earlier would only say that there is no catalog.
    co_await WaitReady();
    done(Planla(maps).Kalan());
}

std::vector<std::string> ZelkIcerik::CekirdekListe(std::string_view seciliHarita)
{
    std::vector<std::string> maps = CekirdekHaritalar;
    // Compared regardless of case, so the list doesn't get a second spelling of a map it has.
    if (!seciliHarita.empty() && !FindCase(maps, seciliHarita))
        maps.emplace_back(seciliHarita);
    return maps;
}

// The order of the tests counts: lack of room comes before consent, so nobody is asked to agree to
// a download that can't fit. A negative `bos` means unknown and skips the test for room. If BosPay
// were 200, a rest of 300 with 450 free would give YerYok, since 450 < 500.
ZelkIcerik::Karar ZelkIcerik::CekirdekKarar(int64_t kalan, bool mobilVeri, bool onayli, int64_t bos)
{
    if (kalan <= 0)
        return kalan < 0 ? Karar::Bilinmiyor : Karar::Tamam;
    if (bos >= 0 && bos < kalan + BosPay)
        return Karar::YerYok;
    return mobilVeri && !onayli ? Karar::Onay : Karar::Indir;
}

// ---- a job

namespace {

/// How many bytes each kind of bundle has in a plan, largest first.
void LogParts(const std::string& name, const IndirmePlani& plan)
{
    struct Group {
        std::string Name;
        int64_t Bytes = 0;
        int32_t Count = 0;
    };
    std::vector<Group> groups;
    for (size_t i = 0; i < plan.Paketler.size(); i++) {
        // An address that ends in "/maps_ground_ab12.bundle" gives the kind "maps_ground":
        // folders, extension and the last part after an underscore go. Without a slash, npos + 1
        // is 0 and the whole address is taken.
        std::string kind = plan.Paketler[i]->Address.substr(plan.Paketler[i]->Address.rfind('/') + 1);
        kind = kind.substr(0, kind.rfind('.'));
        if (const size_t end = kind.rfind('_'); end != kind.npos && end > 0)
            kind.resize(end);
        auto group = std::find_if(groups.begin(), groups.end(), [&](const Group& each) { return each.Name == kind; });
        if (group == groups.end())
            group = groups.insert(group, {kind});
        group->Bytes += plan.Boyut[i];
        group->Count++;
    }
    std::stable_sort(groups.begin(), groups.end(), [](const Group& a, const Group& b) { return a.Bytes > b.Bytes; });
    std::string lines;
    for (const Group& group : groups)
        lines += Base::Format("\n  {0}: {1:F1} MB ({2} paket)", group.Name, double(group.Bytes) / MiB, group.Count);
    Info("[ZELK-AA] kalemler ({0}): {1} grup, {2:F1} MB{3}", name, groups.size(), double(plan.Bayt) / MiB, lines);
}

/// One bundle, in up to three attempts. `before` has come already.
Routine FetchBundle(Is job, std::shared_ptr<const Content::Bundle> bundle, int64_t bytes, int64_t before, std::string* error)
{
    constexpr int Attempts = 3;
    constexpr double PauseSeconds = 3;    // and longer each time
    for (int attempt = 1; attempt <= Attempts; attempt++) {
        // Both marks are set without a wait in between, so other jobs find a bundle and its owner
        // together and hold back.
        const auto download = bundleComing = Content::Fetch(Content::BundleList{bundle});
        bundleOwner = job;
        while (!download->Done) {
            Live(*job);
            // Capped at the planned size: after 20 MB, a bundle of 5 MB moves Inen to 25 MB at
            // most, so the count can't jump back when the bundle is done.
            job->Inen = before + std::min(bytes, download->Received());
            co_await NextFrame();
        }
        // Cleared before the pause, so that another job can use the time between two attempts.
        bundleComing = nullptr;
        *error = download->Error;
        // A late success leaves `error` empty although earlier attempts failed; after the third
        // failure it keeps the last message.
        if (error->empty())
            co_return;
        Warning("[ZELK-AA] indirme hatası ({0}, {1}, deneme {2}/{3}): {4}", job->Ne, bundle->Name, attempt, Attempts, *error);
        // 3 seconds after the first failure, 6 after the second, none after the third.
        if (attempt < Attempts)
            co_await Pause(job, attempt * PauseSeconds, [] { return true; });
    }
}

}

Routine ZelkIcerik::Indir(Is job, IndirmePlani plan, bool onde, Test bekle)
{
    // Progress and outcome start anew while Hata adds up, because FetchMap runs the same job
    // through one plan after another.
    job->Toplam = std::max<int64_t>(plan.Bayt, 0);
    job->PaketToplam = int32_t(plan.Paketler.size());
    job->Inen = job->Paket = 0;
    job->Iptal = job->Bitti = job->Basarili = false;
    // A negative rest marks a plan without a catalog or with unknown maps. It is refused whole,
    // even if other maps in it could be fetched.
    if (plan.Kalan() < 0) {
        job->Hata++;
        job->HataNe = plan.KatalogYok ? "katalog yok" : "katalogda yok: " + Base::Join(plan.Eksik, ", ");
        job->Bitti = true;
        co_return Warning("[ZELK-AA] indirme yapılamadı ({0}): {1}", job->Ne, job->HataNe);
    }

    struct Leaves {    // also when the routine is dropped half way
        const Is& Job;
        ~Leaves()
        {
            // Compared first, since another job may have moved to the front meanwhile, and its
            // mark must stay.
            if (inFront.lock() == Job)
                inFront.reset();
            // If the marks stayed after a drop, other jobs would wait for a download that nobody
            // follows any more.
            if (bundleOwner.lock() == Job) {
                bundleOwner.reset();
                bundleComing = nullptr;
            }
        }
    } const leaves{job};
    // From here on ArkaPlanBekle holds the background back, for as long as this job is alive.
    if (onde)
        inFront = job;
    const Base::Clock::Stopwatch watch;
    Info("[ZELK-AA] indirme başladı ({0}): {1:F1} MB, {2} paket, {3} anahtar ({4})", job->Ne, double(plan.Bayt) / MiB,
         plan.Paketler.size(), plan.Anahtar.size(), Base::Join(plan.Haritalar, ", "));
    if (onde)
        LogParts(job->Ne, plan);

    int64_t fetched = 0;
    int32_t failed = 0;
    for (size_t i = 0; i < plan.Paketler.size() && !job->Iptal; i++) {
        // Waits while the caller's test or another job's bundle asks for it. A stop request ends
        // the wait, and the next line turns it into Iptal.
        co_await Pause(job, Forever, [&] { return !job->Durdur && (Says(bekle) || AnotherLoads(job)); });
        if ((job->Iptal = job->Durdur))
            break;
        if (Content::Missing(*plan.Paketler[i]) > 0) {    // another job may have fetched it
            std::string error;
            co_await FetchBundle(job, plan.Paketler[i], plan.Boyut[i], fetched, &error);
            if (!error.empty()) {
                failed++;
                job->Hata++;
                job->HataNe = error;
            }
        }
        // The planned size counts even if the bundle was there already or failed, so the bar still
        // reaches Toplam; failures show in Hata and Basarili.
        fetched += plan.Boyut[i];
        job->Inen = fetched;
        job->Paket = int32_t(i) + 1;
        Live(*job);
    }

    // A fresh plan asks the device what is still missing, so success doesn't rest on the counters
    // alone.
    const int64_t left = Planla(plan.Haritalar).Kalan();
    job->Basarili = !job->Iptal && failed == 0 && left == 0;
    job->Bitti = true;
    Info("[ZELK-AA] indirme {0} ({1}): {2:F1}/{3:F1} MB, {4:F0} sn, hata {5}, kalan {6:F1} MB → {7}",
         job->Iptal ? "durduruldu" : "bitti", job->Ne, double(fetched) / MiB, double(plan.Bayt) / MiB, watch.Elapsed(), failed,
         double(left) / MiB, job->Basarili ? "tamam" : "EKSİK");
}

// ---- in the background

std::vector<std::string> ZelkIcerik::ArkaPlanSirasi(const std::vector<std::string>& tum,
                                                    const std::vector<std::string>& oncelikli)
{
    // With `tum` {A, B, C} and `oncelikli` {c, X, C} the order is C, A, B: unknown names drop out,
    // doubles count once, and the spelling is that of `tum`.
    std::vector<std::string> order;
    for (const std::string& name : oncelikli)
        if (const std::string* map = FindCase(tum, name); map && !Has(order, *map))
            order.push_back(*map);
    for (const std::string& map : tum)
        if (!Has(order, map))
            order.push_back(map);
    return order;
}

// Indir asks this before each bundle, not during one, so a bundle that is already on its way still
// comes to its end when the background has to give way.
bool ZelkIcerik::ArkaPlanBekle()
{
    const Is front = inFront.lock();
    return Says(HaritaGiriliyor) || (front && front->Canli()) || IsitmaBekler();
}

namespace {

/// Waits while the device lacks the room for a map.
Routine WaitForRoom(Is job, std::string map, int64_t bytes)
{
    constexpr double SecondsBetween = 30;
    const int64_t needed = bytes + ZelkIcerik::BosPay;
    // Free space is read again every 30 seconds. If it can't be read, the value is negative and
    // the loop ends: the download is tried rather than held up for good.
    for (int64_t free = ZelkIcerik::BosAlan(); free >= 0 && free < needed && !job->Durdur; free = ZelkIcerik::BosAlan()) {
        // YerYok stays true until the loop ends, so the warning appears once per wait and not at
        // each check.
        if (!job->YerYok)
            Warning("[ZELK-AA] arka plan: yer yetersiz ({0}: {1} MB gerekli, {2} MB boş) → bekliyor", map, needed >> 20,
                    free >> 20);
        job->YerYok = true;
        job->YerGerekli = needed;
        job->YerBos = free;
        co_await Pause(job, SecondsBetween, [&] { return !job->Durdur; });
    }
    job->YerYok = false;
}

// Lives in the frame of ArkaPlanIndir, whose every exit runs the destructor and so ends the job.
// FetchMap may keep a plain pointer to it, because ArkaPlanIndir awaits each call.
struct BackgroundRun {
    Is Job;
    int32_t Done = 0;
    std::vector<std::string> Missing;
    bool Complete = false;

    ~BackgroundRun()    // also when the routine is dropped half way
    {
        Job->Ne = "arka plan";
        Job->Basarili = Complete && Missing.empty();
        Job->Bitti = true;
        Info("[ZELK-AA] arka plan indirme bitti: {0} harita indirildi, eksik kalan {1}{2}", Done, Missing.size(),
             Complete ? "" : " (durduruldu)");
    }
};

Routine FetchMap(BackgroundRun* run, std::string map)
{
    const Is& job = run->Job;
    co_await Pause(job, Forever, [&] { return !job->Durdur && ZelkIcerik::ArkaPlanBekle(); });
    const IndirmePlani plan = job->Durdur ? IndirmePlani() : ZelkIcerik::Planla({map});
    if (plan.Kalan() < 0)
        co_return run->Missing.push_back(map);
    if (plan.Kalan() > 0)
        co_await WaitForRoom(job, map, plan.Kalan());
    // Assigned before it is tested: ArkaPlanIndir looks at Iptal to leave its loop. A map with
    // nothing left to fetch counts neither as done nor as missing.
    if ((job->Iptal = job->Durdur) || plan.Kalan() == 0)
        co_return;
    job->Ne = "arka plan: " + map;
    co_await ZelkIcerik::Indir(job, plan, false, &ZelkIcerik::ArkaPlanBekle);
    if (job->Basarili)
        job->Harita = ++run->Done;
    else if (!job->Iptal)
        run->Missing.push_back(map);
    // Indir ended the job with this map, but the run goes on; left set, Canli would be false and a
    // second run could start.
    job->Bitti = false;
}

}

Routine ZelkIcerik::ArkaPlanIndir(Test dur)
{
    if (dur)
        HaritaGiriliyor = std::move(dur);
    // One run at a time, and only on mobile devices. A call during a living run can still replace
    // the test above.
    if (!Application::IsMobile() || (ArkaPlanIs && ArkaPlanIs->Canli()))
        co_return;
    const Is job = ArkaPlanIs = std::make_shared<IndirmeIsi>("arka plan");
    BackgroundRun run{.Job = job};
    Init();
    co_await Pause(job, Forever, [] { return !IsReady(); });

    std::vector<std::string> queue = ArkaPlanSirasi(TumHaritalar(), OncelikliHaritalar);
    Info("[ZELK-AA] arka plan indirme: {0} harita sırada (önce {1}); {2}", queue.size(), Base::Join(OncelikliHaritalar, ", "),
         IsitmaBekler() ? "mobil veri: Wi-Fi bekleniyor" : "başlıyor");
    // The second pass takes only what the first one missed. The exchange empties Missing, so at
    // the end it holds just the maps that failed twice.
    for (int pass = 0; pass < 2; pass++) {
        for (const std::string& map : queue) {
            co_await FetchMap(&run, map);
            if (job->Iptal)
                co_return;
        }
        if (pass == 0)
            queue = std::exchange(run.Missing, {});    // once more
    }
    // A stop or a dropped routine doesn't get here, and the destructor then reports no success.
    run.Complete = true;
}

// ---- the device

const Base::Switch mobileData("-zelkMobilVeri", "1: as if the network cost money; 0: as if it didn't", "0|1");

// 1 stands for mobile data and 2 for Wi-Fi, as MobilVeri reads them. A test's value goes before
// the switch, and the switch before the device.
int32_t ZelkIcerik::Ag()
{
    if (AgTest)
        return *AgTest;
    const std::string given = mobileData.Value();
    return given == "1" ? 1 : given == "0" ? 2 : int32_t(Application::Reachability());
}

// Asking has a side effect: once Wi-Fi is seen, both permits are withdrawn, so they don't carry
// over to the next time on mobile data.
bool ZelkIcerik::MobilVeri()
{
    const int32_t network = Ag();
    if (network == 2 && (MobilVeriIzni || ArkaPlanMobilVeri)) {
        MobilVeriIzni = ArkaPlanMobilVeri = false;
        Info("[ZELK-AA] Wi-Fi: mobil veri izinleri kaldırıldı");
    }
    return network == 1;
}

bool ZelkIcerik::MobilVeriBekler() { return MobilVeri() && !MobilVeriIzni; }
bool ZelkIcerik::IsitmaBekler() { return MobilVeri() && !ArkaPlanMobilVeri; }
bool ZelkIcerik::ZeminGerekli() { return !Grafik::ZelkMobilKalite::ZeminAtla(); }

const Base::Switch freeSpace("-zelkBosAlanMB", "as if the device had so much space left", "MEGABYTES");

int64_t ZelkIcerik::BosAlan()
{
    // The switch is in megabytes, the result in bytes: 3 becomes 3145728.
    if (const auto given = Base::ParseLong(freeSpace.Value()))
        return *given << 20;
    const auto free = Base::Files::FreeBytes(Application::PersistentFolder());
    if (!free)
        Warning("[ZELK-AA] boş alan okunamadı: {0}", Application::PersistentFolder().string());
    // -1 means unknown; WaitForRoom and CekirdekKarar then skip their test for room.
    return free.value_or(-1);
}

}
