/*
 * Loads the client's catalogs in the background and, as each arrives, asks for the models and
 * effects it names. Begin asks for the catalogs, and the Warm overload of each hands its
 * references to Add. Add sorts them: what the device has goes into state.Warm, which Wait watches
 * from the loading screen, and the rest is queued until UzakIsit lets FetchRemote run. SinifIsit
 * adds what one class needs, and its number is remembered if it comes before the effect catalog.
 * All of them share one State.
 */
#include "Game/Start/ZelkPreload.h"

#include "Base/Clock.h"
#include "Base/EnumName.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Animation/Controller.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/LowMemory.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Engine/Core/World.h"
#include "Features/Items/ZelkEquipCatalog.h"
#include "Features/Items/ZelkItemDb.h"
#include "Features/Travel/ZelkClientObjCatalog.h"
#include "Features/Travel/ZelkMountCatalog.h"
#include "Game/Start/ZelkAndroidClientData.h"
#include "Game/Units/ZelkClassCatalog.h"
#include "Game/Units/ZelkNpcCatalog.h"
#include "Game/Units/ZelkWorldModels.h"
#include "Presentation/Fx/ZelkFxCatalog.h"

#include <deque>

namespace Zelk::Game {

using namespace Engine;
using namespace ZelkPreload;
using Background::Priority;
using Base::Log::Info;
using Fx::ZelkFxCatalog;
using Icerik::ZelkIcerikRef;
using Items::ZelkEquipCatalog;
namespace Content = Icerik::ZelkIcerik;

namespace {

const StartHook preloadHook("ZelkPreload", Wave::AfterFirstScene, &ZelkPreload::Boot);

const Base::Switch uploadLimits("-zelkA3Upload", "how long textures may take of a frame, and their buffer: 4,16", "MS,MB");

void TakeUploadSwitch()
{
    const std::string given = uploadLimits.Value();
    const std::vector<std::string_view> values = Base::Split(given, ',');
    const auto ms = values.size() == 2 ? Base::ParseInt(values[0]) : std::nullopt;
    // Looked at only when the first number was good, so mb being set means that both are. "4,16"
    // sets the limits; "4" alone leaves them as they were.
    const auto mb = ms ? Base::ParseInt(values[1]) : std::nullopt;
    Background::Uploads& uploads = Background::TextureUploads;
    if (mb)
        uploads = {.SliceMs = *ms, .BufferMb = *mb, .KeepBuffer = true};
    Info(mb ? "[ZELK-UZUN] async upload: {0} ms, {1} MB" : "[ZELK-UZUN] async upload (varsayılan): {0} ms, {1} MB",
         uploads.SliceMs, uploads.BufferMb);
}

struct Request {
    std::function<bool()> Done;
    std::function<float()> Progress;
    std::function<bool()> Found;
};
struct Warmed {
    ZelkIcerikRef Reference;
    bool IsFx;
    bool WasReady = false;    // before memory ran low: nobody waits for it again

    // Once noted as ready, an asset stays counted, so the numbers that Wait compares do not fall
    // when memory runs low.
    bool HasCome() const { return WasReady || Content::Ready(Reference); }
};
struct Remote {
    ZelkIcerikRef Reference;
    std::function<void()> Warm;
};

struct State {
    bool Enabled = false, Done = false;
    std::vector<Request> Requests;    // one a catalog
    Base::Clock::Stopwatch SinceBegin;
    Priority AtStart = Priority::Low;
    std::vector<std::function<void()>> Later;    // catalogs that are looked at when the loading screen waits

    std::vector<Warmed> Warm;
    std::vector<std::shared_ptr<const void>> Figures;    // who appears is built at once, so they never leave the memory
    std::vector<std::shared_ptr<const void>> Sparks;     // an effect that isn't there is skipped: they stay until memory runs low
    // Raised by Add and lowered once the reference is sorted. Until it is 0 again, the list in
    // Warm is incomplete.
    int32_t Unsorted = 0;                                // wait for the content catalog
    std::deque<Remote> First, Then;                      // what must be fetched: the player's own class comes first
    bool OwnClass = false, MayFetch = false, Fetching = false;

    std::shared_ptr<const ZelkFxCatalog> Effects;
    std::map<int32_t, ZelkFxCatalog::Figures> OfClasses;    // effects that only classes show, and which
    // Whether OfClasses has been filled; SinifIsit cannot choose effects before that.
    bool Classified = false;
    std::set<int32_t> WarmedClasses;
    int32_t WaitingClass = -1;    // for the effects
};
State& state = *new State;    // never destroyed: its assets want what has gone by then

const Base::Subscription lowMemory = Application::MemoryRunsLow.Subscribe([] {
    // What has come is noted before the effects are let go; the other way round, a dropped effect
    // could look as if it were still awaited.
    for (Warmed& each : state.Warm)
        each.WasReady = each.HasCome();
    state.Sparks.clear();
});

}

// ---- one asset

namespace {

Routine FetchRemote()
{
    state.Fetching = true;
    constexpr double PauseSeconds = 3;    // the first moments in a map belong to the map
    co_await RealSeconds(PauseSeconds);
    const Base::Clock::Stopwatch watch;
    Info("[ZELK-UZUN] uzak ısıtma başladı (ilk haritadan sonra): {0} model, aynı anda {1}", UzakSayisi, UzakAyniAnda);
    std::vector<ZelkIcerikRef> coming;
    for (;; co_await NextFrame()) {
        // Takes out what has arrived and adds it to the count in one go. This runs before the
        // pause below, so arrivals are counted even while nothing new is asked for.
        UzakYuklenen += int32_t(std::erase_if(coming, [](const ZelkIcerikRef& each) { return Content::Ready(each); }));
        if (state.First.empty() && state.Then.empty() && coming.empty())
            break;
        const auto& pause = ZelkAndroidClientData::MedyaDuraklat;
        // Holds back new requests only; those under way go on.
        if ((pause && pause()) || (Application::IsMobile() && Content::IsitmaBekler()))
            continue;
        while (coming.size() < UzakAyniAnda && !(state.First.empty() && state.Then.empty())) {
            // Chosen anew for each request, so a reference of the player's own class that is
            // queued late still goes before all that is left in Then.
            std::deque<Remote>& queue = state.First.empty() ? state.Then : state.First;
            const Remote next = std::move(queue.front());
            queue.pop_front();
            next.Warm();
            coming.push_back(next.Reference);
        }
    }
    // From here a later Add can start another run through StartFetching.
    state.Fetching = false;
    Info("[ZELK-UZUN] uzak ısıtma bitti: {0}/{1} model, {2:0.0} sn ({3})", UzakYuklenen, UzakSayisi, watch.Elapsed(),
         Content::Summary());
}

void StartFetching()
{
    // Both Add and UzakIsit call this, since either the permission or the first reference may come
    // last. Fetching keeps a second run from starting beside the first, which would break the
    // limit of UzakAyniAnda.
    if (state.MayFetch && !state.Fetching && !(state.First.empty() && state.Then.empty()))
        Engine::World::Run(FetchRemote());
}

}

template <typename T>
void ZelkPreload::Add(const ZelkIcerikRef& reference, bool fx)
{
    if (!Content::IsSet(reference))
        return;
    const auto warm = [reference, fx] {
        Content::Load<T>(reference, [fx](std::shared_ptr<T> asset) {
            // Keeps the asset alive in the list that fits it. One that could not be loaded comes
            // as null and is not kept.
            if (asset)
                (fx ? state.Sparks : state.Figures).push_back(std::move(asset));
        });
    };
    state.Unsorted++;
    // OwnClass is copied now, because this may run after SinifIsit has cleared it.
    Content::HazirOlunca([reference, fx, warm, first = state.OwnClass] {
        state.Unsorted--;
        // What the device has is loaded at once and joins the list that the loading screen waits
        // for. What must be fetched never enters that list, so a slow connection can't hold the
        // screen.
        if (!Content::Uzak<T>(reference)) {
            warm();
            state.Warm.push_back({.Reference = reference, .IsFx = fx});
            return;
        }
        (first ? state.First : state.Then).push_back({reference, warm});
        UzakSayisi++;
        StartFetching();
    });
}
// The body of Add stands here and not in the header, so other files can use it only for the types
// named here.
template void ZelkPreload::Add<Template>(const ZelkIcerikRef&, bool);
template void ZelkPreload::Add<AnimationController>(const ZelkIcerikRef&, bool);

int32_t ZelkPreload::WarmCount() { return int32_t(state.Warm.size()); }
int32_t ZelkPreload::WarmFxCount()
{
    return int32_t(std::count_if(state.Warm.begin(), state.Warm.end(), [](const Warmed& each) { return each.IsFx; }));
}
int32_t ZelkPreload::WarmHazir()
{
    return int32_t(std::count_if(state.Warm.begin(), state.Warm.end(), [](const Warmed& each) { return each.HasCome(); }));
}
int32_t ZelkPreload::WarmFxHazir()
{
    return int32_t(
        std::count_if(state.Warm.begin(), state.Warm.end(), [](const Warmed& each) { return each.IsFx && each.HasCome(); }));
}

void ZelkPreload::UzakIsit()
{
    // Only the first call gets past this. While preloading is off, the flag isn't touched.
    if (!state.Enabled || std::exchange(state.MayFetch, true))
        return;
    StartFetching();
}

// ---- what the catalogs name

std::set<std::string> ZelkPreload::SinifFigurleri(const ZelkClassCatalog& cls)
{
    std::set<std::string> figures;
    for (const auto& entry : cls.entries)
        if (!entry.figure.empty())
            figures.insert(entry.figure);
    return figures;
}

std::set<int32_t> ZelkPreload::GenelFx(const ZelkFxCatalog& fx, const ZelkClassCatalog& cls)
{
    std::set<int32_t> ids{fx.playerHitFx, fx.monsterHitFx, fx.levelUpFx};
    for (const auto& entry : cls.entries)
        if (entry.normalHitFx > 0)
            ids.insert(entry.normalHitFx);
    return ids;
}

namespace {

std::shared_ptr<const ZelkClassCatalog> Classes()
{
    const auto classes = Assets::Load<ZelkClassCatalog>(ZelkClassCatalog::ResourcePath);
    // Never null: without the catalog the callers walk through an empty one.
    return classes ? classes : std::make_shared<ZelkClassCatalog>();
}

template <typename Catalog>
void WarmModels(const Catalog& catalog)
{
    for (const auto& entry : catalog.entries) {
        Add<Template>(entry.templateRef, false);
        Add<AnimationController>(entry.controllerRef, false);
    }
}

void Warm(const std::shared_ptr<ZelkClassCatalog>& classes) { WarmModels(*classes); }
void Warm(const std::shared_ptr<ZelkWorldModels>& models) { WarmModels(*models); }
void Warm(const std::shared_ptr<ZelkClientObjCatalog>& objects) { WarmModels(*objects); }
// Ask needs an overload for each catalog it loads. Mounts and NPCs are only read here; their
// models are not warmed.
void Warm(const std::shared_ptr<ZelkMountCatalog>&) {}
void Warm(const std::shared_ptr<ZelkNpcCatalog>&) {}

void Warm(const std::shared_ptr<ZelkEquipCatalog>& equipment)
{
    // Otherwise SinifIsit warms just the default parts of its own class, while what lies on the
    // ground is warmed for everybody.
    if (EskiIsitma())
        for (const auto& part : equipment->parts)
            Add<Template>(part.templateRef, false);
    for (const auto& item : equipment->ground)
        Add<Template>(item.templateRef, false);
}

/// The effects that anybody may see at any time. Those of other classes and of monsters wait until somebody shows them.
void Warm(const std::shared_ptr<ZelkFxCatalog>& effects)
{
    // Kept first, since SinifIsit at the end of this function looks its effects up here.
    state.Effects = effects;
    std::set<int32_t> ofMonsters;
    // With everything asked for at once, both sets stay empty and the loop below leaves out no
    // effect.
    if (!EskiIsitma()) {
        const auto classes = Classes();
        effects->Siniflandir(SinifFigurleri(*classes), GenelFx(*effects, *classes), state.OfClasses, ofMonsters);
        state.Classified = true;
        SinifFxSayisi = int32_t(state.OfClasses.size());
        NpcFxSayisi = int32_t(ofMonsters.size());
    }
    int32_t count = 0;
    for (const auto& entry : effects->entries)
        if (!state.OfClasses.contains(entry.id) && !ofMonsters.contains(entry.id)) {
            Add<Template>(entry.templateRef, true);
            count++;
        }
    if (EskiIsitma())
        return;
    Info("[ZELK-UZUN] efekt ısıtma: {0}/{1} (meslek becerisi {2} — yalnız kendi mesleği girişte; yalnız canavar {3} — ilk "
         "saldırıda)",
         count, effects->entries.size(), SinifFxSayisi, NpcFxSayisi);
    // SinifIsit was called before the effects were sorted. The number is cleared before it is
    // handed on, and Classified is set by now, so this call goes through.
    if (state.WaitingClass >= 0)
        SinifIsit(std::exchange(state.WaitingClass, -1));
}

int32_t WarmDefaultParts(const std::set<std::string>& figures)
{
    const auto equipment = Assets::Load<ZelkEquipCatalog>("Zelk/EquipCatalog");
    int32_t count = 0;
    for (const std::string& figure : figures) {
        // Without the equipment catalog there are no parts to look up, and the count stays 0.
        const std::vector<std::string>* const parts = equipment ? Items::ZelkItemDb::FigureDefaults(figure) : nullptr;
        for (const std::string& part : parts ? *parts : std::vector<std::string>()) {
            // A part without a name, or without an entry for this figure, is passed over.
            if (const ZelkEquipCatalog::Entry* entry = part.empty() ? nullptr : equipment->PartEntry(part, figure)) {
                Add<Template>(entry->templateRef, false);
                count++;
            }
        }
    }
    return count;
}

}

const Base::Switch warmedClass("-zelkA4Meslek", "the class whose effects are loaded first", "NUMBER");

void ZelkPreload::SinifIsit(int32_t prof)
{
    // Below 0 asks for the class of the switch. If that holds no number either, it stays -1 and
    // nothing is done.
    if (prof < 0)
        prof = Base::ParseInt(warmedClass.Value()).value_or(-1);
    if (!state.Enabled || EskiIsitma() || prof < 0)
        return;
    if (!state.Classified) {
        // Only the latest class is remembered. It isn't in WarmedClasses yet, so the later call is
        // not turned away as a repeat.
        state.WaitingClass = prof;
        return;
    }
    // Each class is warmed once; a repeated call would queue the same references again.
    if (!state.WarmedClasses.insert(prof).second)
        return;
    std::set<std::string> figures;
    for (const auto& entry : Classes()->entries)
        if (entry.profession == prof && !entry.figure.empty())
            figures.insert(entry.figure);

    // Set only around the calls to Add, which copy it, so that references of this class go to the
    // front queue.
    state.OwnClass = true;
    int32_t effects = 0;
    // An effect is taken if at least one of the figures that show it belongs to this class, even
    // when other classes share it.
    for (const auto& [id, users] : state.OfClasses)
        if (std::any_of(users.begin(), users.end(), [&](const std::string& each) { return figures.contains(each); })) {
            Add<Template>(state.Effects->Get(id)->templateRef, true);
            effects++;
        }
    const int32_t parts = WarmDefaultParts(figures);
    state.OwnClass = false;
    Info("[ZELK-UZUN] meslek {0} ısıtma: beceri efekti {1}, varsayılan parça {2} (figür {3})", prof, effects, parts,
         Base::Join({figures.begin(), figures.end()}, ","));
}

// Gives ids in rising order, as the map keeps them, and loads nothing. An n of 0 counts as 1.
std::vector<int32_t> ZelkPreload::YuklenmemisSinifFx(size_t n)
{
    std::vector<int32_t> ids;
    for (const auto& [id, users] : state.OfClasses)
        if (ids.size() < std::max<size_t>(n, 1) && !Content::Ready(state.Effects->Get(id)->templateRef))
            ids.push_back(id);
    return ids;
}

const Base::Switch warmsAll("-zelkA4EskiIsitma", "all effects and equipment are loaded at the start");

bool ZelkPreload::EskiIsitma() { return warmsAll.IsGiven(); }

// ---- the catalogs

namespace {

template <typename Catalog>
void Ask(const char* path)
{
    const auto load = Assets::LoadLater<Catalog>(path);
    // The three functions hold the load, so it lives as long as the request. Result is read only
    // after a load that went well.
    state.Requests.push_back(
        {[load] { return load->Done(); }, [load] { return load->Progress; }, [load] { return load->Ok() && load->Result(); }});
    load->Then([](const auto& loaded) {
        // A failed catalog leaves null and warms nothing, but it still counts as done, so the
        // loading screen doesn't hang on it.
        const auto warm = [catalog = loaded.Ok() ? loaded.Result() : nullptr] {
            if (catalog)
                Warm(catalog);
        };
        // Read when the catalog arrives, not when it is asked for, so WarmNow also changes what
        // happens to catalogs still on their way.
        if (WarmLater)
            state.Later.push_back(warm);
        else
            warm();
    });
}

/// Others lower the priority to BelowNormal while the first frames pass; this start wants its own.
Routine Koru()
{
    // Stops after 30 frames or when the preload is done. If BelowNormal is what the start asked
    // for, there is nothing to put back.
    for (int frame = 0; frame < 30 && !state.Done; frame++) {
        if (Background::CurrentPriority() == Priority::BelowNormal && state.AtStart != Priority::BelowNormal) {
            Info("[ZELK-UZUN] ön yükleme önceliği {0} → {1} (kare {2})", Base::EnumName(Priority::BelowNormal),
                 Base::EnumName(state.AtStart), Time::Frame());
            Background::SetPriority(state.AtStart);
        }
        co_await NextFrame();
    }
}

}

bool ZelkPreload::Enabled() { return state.Enabled; }
bool ZelkPreload::Done() { return state.Done; }

const Base::Switch preload("-zelkOnYukleme", "0: nothing is loaded before it is needed", "0");
const Base::Switch warmsLater("-zelkA3IsitmaSonra", "models are loaded when the loading screen waits for them");
const Base::Switch preloadPriority("-zelkA3OnOncelik", "of loading at the start: Low, BelowNormal, Normal or High", "PRIORITY");

void ZelkPreload::Boot()
{
    // Enabled stays false here and with the switch below, which makes Wait, SinifIsit and UzakIsit
    // return without doing anything.
    if (Application::IsBatch() || Application::IsEditor())
        return;
    if (preload.Value() == "0")
        return Info("[ZELK-UZUN] ön yükleme kapalı (-zelkOnYukleme 0)");
    state.Enabled = true;
    // The priority, WarmLater and the upload limits are set before Begin, so that they hold from
    // the first catalog on.
    state.AtStart = AskedPriority(Priority::Low);
    Background::SetPriority(state.AtStart);
    WarmLater = warmsLater.IsGiven();
    TakeUploadSwitch();
    Begin();
    if (preloadPriority.IsGiven())
        Engine::World::Run(Koru());
}

Priority ZelkPreload::AskedPriority(Priority otherwise)
{
    const std::string asked = preloadPriority.Value();
    for (const Priority priority : {Priority::Low, Priority::BelowNormal, Priority::Normal, Priority::High})
        if (Base::EnumValue<Priority>(asked) == priority)
            return priority;
    // A name that fits none of the four leaves the choice to the caller.
    return otherwise;
}

void ZelkPreload::Begin()
{
    // Boot and Wait both come here. The catalogs are asked for once, until Reset empties the list.
    if (!state.Requests.empty())
        return;
    state.SinceBegin.Restart();
    Ask<ZelkClassCatalog>(ZelkClassCatalog::ResourcePath);
    Ask<ZelkEquipCatalog>("Zelk/EquipCatalog");
    Ask<ZelkWorldModels>("Zelk/WorldModels");
    Ask<ZelkClientObjCatalog>("Zelk/ClientObjCatalog");
    Ask<ZelkMountCatalog>("Zelk/MountCatalog");
    Ask<ZelkFxCatalog>("Zelk/FxCatalog");
    Ask<ZelkNpcCatalog>("Zelk/NpcCatalog");
    Info("[ZELK-UZUN] ön yükleme başladı: {0} katalog (arka plan)", state.Requests.size());
}

void ZelkPreload::Reset()
{
    state = {};
    WarmLater = false;
    // These counters lie outside State, as does WarmLater, so a fresh State doesn't clear them.
    UzakSayisi = UzakYuklenen = SinifFxSayisi = NpcFxSayisi = 0;
}

bool ZelkPreload::AllDone()
{
    return std::all_of(state.Requests.begin(), state.Requests.end(), [](const Request& each) { return each.Done(); });
}

float ZelkPreload::Progress()
{
    // Every catalog weighs the same: of 7, with 3 done and one halfway, 3.5 / 7 gives 0.5. With
    // none asked for, it is 1.
    float sum = 0;
    for (const Request& each : state.Requests)
        sum += each.Done() ? 1 : each.Progress();
    return state.Requests.empty() ? 1 : sum / float(state.Requests.size());
}

void ZelkPreload::WarmNow()
{
    // Cleared first, so that a catalog arriving from now on is warmed at once and not put on a
    // list that nobody looks at again.
    WarmLater = false;
    for (const auto& warm : std::exchange(state.Later, {}))
        warm();
}

const Base::Switch effectsComeLater("-zelkA3FxBeklemez", "the loading screen doesn't wait for effects");

// Goes in stages, each needing the one before: catalogs, their references, the sorting of these,
// models, then effects. Done is set only at the end, so a wait dropped half way can be started
// again.
Routine ZelkPreload::Wait(std::function<void(float)> progress)
{
    if (!state.Enabled || state.Done)
        co_return;
    Begin();
    const Base::Clock::Stopwatch watch;
    struct Hurry {    // also when the routine is dropped half way
        // Read before the constructor's body raises the priority. Afterwards it goes back to this
        // or to BelowNormal, whichever is greater.
        const Priority Before = Background::CurrentPriority();
        Hurry() { Background::SetPriority(Priority::High); }
        ~Hurry() { Background::SetPriority(std::max(Before, Priority::BelowNormal)); }
    };
    // Lives in the routine's frame, so it goes when the routine ends and also when it is destroyed
    // while waiting.
    const auto hurry = std::make_unique<Hurry>();

    while (!AllDone()) {
        if (progress)
            progress(Progress());
        co_await NextFrame();
    }
    WarmNow();
    co_await Content::WaitReady();
    // Until all references are sorted, the counts below could match while some are still missing
    // from the list.
    co_await Until([] { return state.Unsorted < 1; });
    const bool withEffects = !effectsComeLater.IsGiven();
    // Everything but the effects: with 40 asked for and 12 effects among them, 28 must have come.
    // The counts are taken anew at each look, so what is added meanwhile is waited for too.
    co_await Until([] { return WarmHazir() - WarmFxHazir() >= WarmCount() - WarmFxCount(); });
    Info("[ZELK-UZUN] ön yükleme: efekt dışı modeller hazır ({0}), bekleme {1:0.00} sn; efekt {2}/{3}",
         WarmCount() - WarmFxCount(), watch.Elapsed(), WarmFxHazir(), WarmFxCount());
    // When the switch leaves this out, the effects go on loading behind the game.
    if (withEffects)
        co_await Until([] { return WarmHazir() >= WarmCount(); });
    state.Done = true;
    const auto found =
        std::count_if(state.Requests.begin(), state.Requests.end(), [](const Request& each) { return each.Found(); });
    Info("[ZELK-UZUN] ön yükleme bitti: {0}/{1} katalog, paket modeli {2} ({3}), başlangıçtan {4:0.00} sn, yükleme ekranında "
         "bekleme "
         "{5:0.00} sn; uzak (ilk haritadan sonra) {6}",
         found, state.Requests.size(), WarmCount(), Content::Summary(), state.SinceBegin.Elapsed(), watch.Elapsed(), UzakSayisi);
}

}
