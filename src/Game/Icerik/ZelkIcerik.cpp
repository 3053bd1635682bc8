/*
 * Starts the content catalog once and keeps a shared slot for each asset asked for. The first
 * request makes the slot and, once the start is over, finds and loads the asset; Finish stores the
 * result and calls those who wait, and later requests get the same slot. `state` moves from New
 * through Starting to Over, and until then actions wait in `afterInit`. Over also covers a failed
 * start, which only InitOk tells apart.
 */
#include "Game/Icerik/ZelkIcerik.h"

#include "Base/Clock.h"
#include "Base/Log.h"
#include "Base/OrderedMap.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Base/TypeName.h"
#include "Engine/Assets/FieldReader.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/StartHook.h"
#include "Engine/Core/Time.h"
#include "Game/Icerik/Slots.h"

namespace Zelk::Icerik {

using namespace Engine;
using ZelkIcerik::Slot;

namespace {

const StartHook icerikHook("ZelkIcerik", Wave::BeforeFirstScene, &ZelkIcerik::Boot);

enum { New, Starting, Over } state = New;
std::vector<std::function<void()>> afterInit;

}

void ReadField(FieldReader& in, ZelkIcerikRef& reference) { reference.Key = in.Text(); }

// ---- the catalog

void ZelkIcerik::Boot() { Init(); }

void ZelkIcerik::Reset()
{
    state = New;
    afterInit.clear();
    AllSlots().clear();
    HaritaGiriliyor = nullptr;
    ArkaPlanIs = nullptr;
    Started = Loaded = Failed = Unknown = 0;
}

const Base::Switch contentAddress("-zelkAaUrl", "where content is downloaded", "URL");

void ZelkIcerik::Init()
{
    if (state != New)
        return;
    state = Starting;
    const Base::Clock::Stopwatch watch;
    if (!contentAddress.Value().empty())
        Base::Log::Info("[ZELK-AA] uzak adres: {0} → {1}", UzakOnek, UzakAdres(UzakOnek));
    // Set before the start, so that addresses asked for during it are redirected too.
    Content::MapAddress = &UzakAdres;
    Content::Start()->Then([watch](const Operation<bool>& start) {
        // Set before the actions run: a WhenReady from within one of them then acts at once and
        // doesn't add to a list that was already taken.
        state = Over;
        InitOk = start.Ok();
        if (!InitOk)
            Base::Log::Error("[ZELK-AA] içerik kataloğu YÜKLENEMEDİ: {0}", Base::Message(start.Error()));
        Base::Log::Info("[ZELK-AA] içerik kataloğu hazır: {0}, {1} ms (açılıştan {2:0.00} sn)", InitOk ? "Succeeded" : "Failed",
                        watch.ElapsedMs(), Time::Real());
        for (const auto& action : std::exchange(afterInit, {}))
            Base::Guard::Run("ZelkIcerik.WhenReady", action);    // others still wait for theirs
    });
}

void ZelkIcerik::WhenReady(std::function<void()> action)
{
    // Holds after a failed start as well, so an action must not take a working catalog for
    // granted.
    if (state == Over)
        return action();
    // Stored before Init, because a start that ends at once runs the list within that call, and a
    // later entry would never be run.
    afterInit.push_back(std::move(action));
    Init();
}

bool ZelkIcerik::IsReady() { return state == Over; }

std::string ZelkIcerik::UzakAdres(const std::string& address)
{
    const std::string_view builtIn = UzakOnek;
    std::string base = contentAddress.Value();
    if (base.empty() || !address.starts_with(builtIn))
        return address;
    // Leaves exactly one slash at the joint: with the base `X//` and the prefix `P/`, `P/a/b`
    // becomes `X/a/b`.
    while (base.ends_with('/'))
        base.pop_back();
    return base + "/" + address.substr(builtIn.size());
}

bool ZelkIcerik::Known(std::string_view key, const std::type_info& type)
{
    return !Content::Locate(key, Base::TypeName(type)).empty();
}

bool ZelkIcerik::KeyVar(std::string_view key) { return !Content::Locate(key).empty(); }
std::string ZelkIcerik::MapLabel(std::string_view map) { return std::string(MapLabelPrefix).append(map); }

std::vector<std::string> ZelkIcerik::HaritaEtiketleri(std::string_view map, bool zemin)
{
    std::vector<std::string> labels{MapLabel(map)};
    if (zemin)
        labels.push_back(std::string(GroundLabelPrefix).append(map));
    return labels;
}

bool ZelkIcerik::GuidAnahtar(std::string_view text)
{
    return text.size() == 32 && text.find_first_not_of("0123456789abcdefABCDEF") == text.npos;
}

// The result points into `list`, so it holds only while that list lives and isn't changed.
const std::string* ZelkIcerik::FindCase(const std::vector<std::string>& list, std::string_view name)
{
    const auto same = [&](const std::string& each) { return Base::EqualsIgnoreCase(each, name); };
    const auto found = std::find_if(list.begin(), list.end(), same);
    return found == list.end() ? nullptr : &*found;
}

// ---- assets

std::map<std::string, std::shared_ptr<ZelkIcerik::KeptSlot>>& ZelkIcerik::AllSlots()
{
    // Never destroyed, so no asset is freed while static objects are taken down at the end of the
    // program.
    static auto& slots = *new std::map<std::string, std::shared_ptr<KeptSlot>>();
    return slots;
}

std::shared_ptr<ZelkIcerik::KeptSlot> ZelkIcerik::SlotFor(std::string name, bool& isNew)
{
    std::shared_ptr<KeptSlot>& slot = AllSlots()[std::move(name)];
    // `slot` refers to the entry in the map, so this stores the new one. A true `isNew` obliges
    // the caller to start the load, as no later caller will.
    if ((isNew = !slot)) {
        slot = std::make_shared<KeptSlot>();
        Started++;
    }
    // Each request renews it; Unused::LetGo measures its patience from here.
    slot->AskedAt = Time::Real();
    return slot;
}

std::string ZelkIcerik::SlotName(std::string_view key, std::string_view kind)
{
    constexpr size_t guid = 32;
    // A key that begins with 32 hex digits stands alone. Others get their kind after a line break,
    // so one path can have a slot for each kind, and Ready can find them all by the path.
    return GuidAnahtar(key.substr(0, guid)) ? std::string(key) : Base::Format("{0}\n{1}", key, kind);
}

void ZelkIcerik::Finish(Slot& slot, Asset asset, bool failed)
{
    slot.asset = std::move(asset);
    slot.failed = failed;
    slot.done = true;
    // The slot is done and its list emptied before anybody is called, so a waiter that asks again
    // is answered at once and doesn't disturb this loop.
    for (const auto& waiter : std::exchange(slot.waiters, {}))
        Base::Guard::Run("ZelkIcerik.Load", [&] { waiter(slot.asset); });
}

std::shared_ptr<Slot> ZelkIcerik::Detail::Ensure(const ZelkIcerikRef& reference, const std::type_info& type)
{
    bool isNew = false;
    const std::shared_ptr<Slot> slot = SlotFor(SlotName(Key(reference), Base::TypeName(type)), isNew);
    if (!isNew)
        return slot;
    // Slot, key and kind are captured by value, because the caller's reference may be gone when
    // the catalog is ready.
    WhenReady([slot, key = Key(reference), kind = Base::TypeName(type)] {
        const Content::Found places = Content::Locate(key, kind);
        // Done without an asset, yet not marked as failed: waiters get nullptr, and later requests
        // for this slot don't search again.
        if (places.empty()) {
            Unknown++;
            return Finish(*slot, {}, false);
        }
        slot->handle = Content::Load(places[0]);
        slot->handle->Then([slot, key, kind](const Operation<Asset>& load) {
            if (load.Ok()) {
                Loaded++;
                return Finish(*slot, load.Result(), false);
            }
            Failed++;
            Base::Log::Warning("[ZELK-AA] yüklenemedi: {0} ({1}) {2}", key, kind, Base::Message(load.Error()));
            Finish(*slot, {}, true);
        });
    });
    return slot;
}

bool ZelkIcerik::Ready(const ZelkIcerikRef& reference)
{
    // A line break sorts before printable characters, so the slots of `a/b` stand together ahead
    // of `a/b2`, and the loop can stop at the first foreign name.
    const std::string &key = Key(reference), kinds = key + '\n';
    size_t known = 0;
    for (auto slot = AllSlots().lower_bound(key); slot != AllSlots().end(); ++slot, known++) {
        if (slot->first != key && !slot->first.starts_with(kinds))
            break;
        if (!slot->second->done)
            return false;
    }
    // Something never asked for isn't ready; a reference that isn't set is, as nothing will come.
    return known > 0 || !IsSet(reference);
}

bool ZelkIcerik::Detail::Ready(const ZelkIcerikRef& reference, const std::type_info& type)
{
    // Looks without making a slot or renewing AskedAt, so polling neither starts a load nor keeps
    // an asset in memory.
    const auto slot = AllSlots().find(SlotName(Key(reference), Base::TypeName(type)));
    return !IsSet(reference) || (slot != AllSlots().end() && slot->second->done);
}

bool ZelkIcerik::Detail::Uzak(const ZelkIcerikRef& reference, const std::type_info& type)
{
    if (!IsReady() || !IsSet(reference))
        return false;
    // Only what the catalog lists can be remote. Asked for a kind, it would look for all others on the disk.
    const Content::Found places = Content::Locate(Key(reference));
    const auto place = std::ranges::find(places, Base::TypeName(type), [](const auto& each) { return each->Kind; });
    // One bundle with a web address is enough. This tells where the content comes from, not
    // whether the device has it by now.
    return place != places.end() && std::ranges::any_of((*place)->Bundles, [](const auto& bundle) {
               return Base::StartsWithIgnoreCase(bundle->Address, "http");
           });
}

std::string ZelkIcerik::Summary()
{
    return Base::Format("yüklenen {0}/{1}, hata {2}, katalog dışı {3}", Loaded, Started, Failed, Unknown);
}

int32_t ZelkIcerik::Pencere()
{
    constexpr int32_t OnPhones = 16;
    // 0 means no limit to PencereVer. A PreloadPencere of 0 or more goes before the default of the
    // device.
    return PreloadPencere >= 0 ? PreloadPencere : Application::IsMobile() ? OnPhones : 0;
}

// With 10 left and a window of 16, 12 on their way allow 4 more and 16 allow none; a window of 0
// allows all 10. The clamp also covers more on their way than the window holds.
int32_t ZelkIcerik::PencereVer(int32_t kalan, int32_t yolda, int32_t pencere)
{
    if (kalan < 1 || pencere < 1)
        return std::max(kalan, 0);
    return std::clamp(pencere - yolda, 0, kalan);
}

}
