/*
 * Loads map scenes and preloads all assets of a label, after fetching the bundles that the device
 * lacks. LoadScene brings in the ground through PreloadLabel, then the map's own bundles, then the
 * scene. PreloadLabel fills the same slots that single requests use, a window of them at a time.
 * Both wait for the catalog first and ask a test on each frame of their loops whether to give up.
 */
#include "Base/Clock.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Core/Background.h"
#include "Game/Icerik/Slots.h"
#include "Presentation/Grafik/ZelkMobilKalite.h"

namespace Zelk::Icerik {

using namespace Engine;
using Base::Log::Info;

namespace {

constexpr double Megabyte = 1 << 20;

void Report(const ZelkIcerik::Progress& progress, float value)
{
    if (progress)
        progress(value);
}

const char* Status(bool ok) { return ok ? "Succeeded" : "Failed"; }
bool Passes(const ZelkIcerik::Test& test) { return test && test(); }

}

Routine ZelkIcerik::WaitReady()
{
    // Init does nothing if the start was made before. The wait also ends after a failed start,
    // since IsReady is true then too.
    Init();
    while (!IsReady())
        co_await NextFrame();
}

bool ZelkIcerik::HasScene(std::string_view address) { return IsReady() && !Content::Locate(address, "Scene").empty(); }

const Base::Switch mapRank("-zelkA3SahneOncelik", "the rank of loading a map, among other work: 100", "RANK");

Routine ZelkIcerik::LoadScene(std::string address, Progress progress, std::function<void(SceneHandle)> done, Test iptal)
{
    // Called on each way out, so the caller always hears back: nullptr for a load given up,
    // otherwise the handle, which may have failed.
    const auto finish = [&](const SceneHandle& scene) {
        if (done)
            done(scene);
    };
    co_await WaitReady();

    constexpr float GroundShare = 0.1f;
    const std::string ground = GroundLabelPrefix + address;
    if (Grafik::ZelkMobilKalite::ZeminAtla())
        Info("[ZELK-MOBIL] zemin PBR setleri yüklenmedi (Düşük): {0}", ground);
    else
        co_await PreloadLabel(ground, [progress](float part) { Report(progress, part * GroundShare); }, iptal);
    if (Passes(iptal))
        co_return finish(nullptr);

    const Content::Found places = Content::Locate(address, "Scene");
    const int64_t size = Content::Missing(places);
    // A download takes the first half of the bar and the scene the second, so a scene loaded to
    // 0.5 reports 0.75. Without a download the scene has the whole bar.
    const float share = size > 0 ? 0.5f : 0;
    if (size > 0) {
        const Base::Clock::Stopwatch watch;
        const auto download = Content::Fetch(places);
        while (!download->Done) {
            if (Passes(iptal)) {
                Info("[ZELK-AA] harita indirmesi bekleme dışı: {0} (eskidi)", address);
                co_return finish(nullptr);
            }
            Report(progress, share * download->Progress());
            co_await NextFrame();
        }
        // A failed download is only logged here; whether the map can be used shows in the load
        // that follows.
        Info("[ZELK-AA] harita indirildi {0}: {1:0.0} MiB, {2:0.0} sn, {3}", address, double(size) / Megabyte, watch.Elapsed(),
             Status(download->Error.empty()));
    }

    SceneHandle scene;
    // An unknown scene becomes a failed operation, so the caller checks one handle instead of
    // handling a special case.
    if (places.empty()) {
        scene = std::make_shared<Operation<Ref<Scene>>>();
        scene->Fail(std::make_exception_ptr(Base::MissingKey("the catalog has no scene " + address)));
    } else {
        constexpr int32_t usualRank = 100;
        // Lives until the end of this block: in place when the load starts, gone before the first
        // wait.
        const Engine::Background::Rank rank(Base::ParseInt(mapRank.Value()).value_or(usualRank));
        scene = Content::LoadScene(places[0]);
    }
    while (!scene->Done()) {
        if (Passes(iptal)) {
            // The load itself goes on after we leave, so the scene is unloaded on arrival;
            // otherwise a map that nobody wants would stay.
            scene->Then([](const Operation<Ref<Scene>>& load) {
                if (load.Ok())
                    load.Result()->Unload();
            });
            Info("[ZELK-AA] harita yüklemesi bekleme dışı: {0} (eskidi; gelince boşaltılır)", address);
            co_return finish(nullptr);
        }
        Report(progress, share + (1 - share) * scene->Progress);
        co_await NextFrame();
    }
    Report(progress, 1);
    finish(scene);
}

void ZelkIcerik::UnloadScene(const SceneHandle& handle)
{
    // Null and failed handles are accepted, as LoadScene hands out both.
    if (handle && handle->Ok() && handle->Result())
        handle->Result()->Unload();
}

Routine ZelkIcerik::LoadMapScene(std::string map, std::function<void(Ref<Scene>)> done)
{
    co_await WaitReady();
    SceneHandle scene;
    // The catalog goes before a packaged scene of the same name; if neither has the map, `done`
    // gets an empty Ref. The lambda may refer to `scene`, as LoadScene calls it before this wait
    // ends.
    if (HasScene(map))
        co_await LoadScene(map, {}, [&](SceneHandle loaded) { scene = std::move(loaded); }, {});
    else if (Scene::Exists(map)) {
        scene = PackagedScenes::LoadLater(map);
        co_await Finished(scene);
    }
    if (done)
        done(scene && scene->Ok() ? scene->Result() : Ref<Scene>());
}

// ---- all assets of a label

namespace {

// Slots are found by SlotName, as in Ensure, so an asset that was asked for before isn't loaded a
// second time, and a later request finds the one preloaded here.
std::shared_ptr<ZelkIcerik::Slot> LoadIntoSlot(const std::shared_ptr<const Content::Location>& place)
{
    bool isNew = false;
    const std::shared_ptr<ZelkIcerik::Slot> slot = ZelkIcerik::SlotFor(ZelkIcerik::SlotName(place->Key, place->Kind), isNew);
    if (!isNew)
        return slot;
    slot->handle = Content::Load(place);
    // The callback holds the slot, so it outlives a cleared AllSlots until the result is in.
    slot->handle->Then([slot](const Operation<Content::Asset>& load) {
        (load.Ok() ? ZelkIcerik::Loaded : ZelkIcerik::Failed)++;
        ZelkIcerik::Finish(*slot, load.Ok() ? load.Result() : Content::Asset(), !load.Ok());
    });
    return slot;
}

}

Routine ZelkIcerik::PreloadLabel(std::string label, Progress progress, Test dur)
{
    if (label.empty())
        co_return;
    co_await WaitReady();
    const Base::Clock::Stopwatch watch;
    const Content::Found places = Content::Locate(label);
    if (places.empty())
        co_return Info("[ZELK-AA] ön yükleme {0}: içerik yok", label);

    const int64_t size = Content::Missing(places);
    const float share = size > 0 ? 0.8f : 0;    // of the download
    if (size > 0) {
        const auto download = Content::Fetch(places);
        while (!download->Done) {
            if (Passes(dur))
                co_return Info("[ZELK-AA] ön yükleme {0} durdu (indirme sürerken)", label);
            Report(progress, download->Progress() * share);
            co_await NextFrame();
        }
        Info("[ZELK-AA] indirildi {0}: {1:0.0} MiB, {2}", label, double(size) / Megabyte, Status(download->Error.empty()));
    }

    const int32_t window = Pencere();
    std::vector<std::shared_ptr<Slot>> pending;
    for (;;) {
        // Ends only the starting of more; loads under way still finish into their slots.
        if (Passes(dur))
            co_return Info("[ZELK-AA] ön yükleme {0} durdu (harita değişiyor): başlatılan {1}/{2}, {3} ms", label, pending.size(),
                           places.size(), watch.ElapsedMs());
        const auto countDone = [&] {
            return int32_t(std::count_if(pending.begin(), pending.end(), [](const auto& slot) { return slot->done; }));
        };
        // Finished slots free their place in the window: with 20 started, 8 done and a window of
        // 16, 12 are on their way and up to 4 more may start.
        const int32_t onTheirWay = int32_t(pending.size()) - countDone();
        for (int32_t more = PencereVer(int32_t(places.size() - pending.size()), onTheirWay, window); more > 0; more--)
            pending.push_back(LoadIntoSlot(places[pending.size()]));
        // Counted anew, since a slot that was found and not made may be done already. Failed ones
        // count as well, or the loop would never end.
        const int32_t there = countDone();
        // After a download, half of the assets give 0.8 + 0.2 × 0.5 = 0.9; without one, 0.5.
        Report(progress, share + (1 - share) * float(there) / float(places.size()));
        if (size_t(there) == places.size())
            break;
        co_await NextFrame();
    }
    Info("[ZELK-AA] ön yükleme {0}: {1} varlık, {2} ms{3}", label, places.size(), watch.ElapsedMs(),
         window >= 1 ? Base::Format(" (pencere {0})", window) : "");
}

}
