#pragma once

#include "Engine/Content/Content.h"
#include "Engine/Core/Routine.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

namespace Zelk::Engine {
class FieldReader;
}

namespace Zelk::Icerik {

/// Names an asset without having it: its GUID, "GUID[part]", or the path of a packaged one. Text assets write it as text.
struct ZelkIcerikRef {
    std::string Key;

    template <typename T>
    static ZelkIcerikRef Make(const std::shared_ptr<T>&)    // an unset one: what code puts in place has no key
    {
        return {};
    }
    bool operator==(const ZelkIcerikRef&) const = default;
};
void ReadField(Engine::FieldReader& in, ZelkIcerikRef& reference);

/// The client's way to what the content catalog holds: assets, which everybody shares, map scenes, and downloads ahead of
/// need. Main thread only.
namespace ZelkIcerik {

using Engine::Routine;
using Engine::Content::Asset;
using Progress = std::function<void(float)>;    // 0 .. 1; may be empty, as all of these
using Test = std::function<bool()>;

constexpr bool InPlayer = true;    // never in an editor

// ---- The catalog

constexpr const char* UzakOnek = "https://content.invalid/aa/";    // each publisher has its own
constexpr const char* MapLabelPrefix = "h:";
constexpr const char* GroundLabelPrefix = "z:";

void Boot();                                     // before the first scene
void Init();                                     // once
void Reset();                                    // for tests: as if the program had just started
inline bool InitOk = false;                      // it was read, and is not damaged
void WhenReady(std::function<void()> action);    // once it was read, or that failed
inline void HazirOlunca(std::function<void()> action) { WhenReady(std::move(action)); }
std::string UzakAdres(const std::string& address);    // as -zelkAaUrl moves it

bool Known(std::string_view key, const std::type_info& type);
bool KeyVar(std::string_view key);
std::string MapLabel(std::string_view map);
std::vector<std::string> HaritaEtiketleri(std::string_view map, bool zemin);
bool GuidAnahtar(std::string_view text);                                                     // 32 hexadecimal digits
const std::string* FindCase(const std::vector<std::string>& list, std::string_view name);    // but for case; null: none

// ---- Assets. Each is loaded once, at its first use, and stays

struct Slot {
    Engine::Task<Asset> handle;
    Asset asset;
    bool done = false, failed = false;    // a key that the catalog lacks is done and has not failed
    std::vector<std::function<void(const Asset&)>> waiters;
};

inline bool IsSet(const ZelkIcerikRef& reference) { return !reference.Key.empty(); }
inline const std::string& Key(const ZelkIcerikRef& reference) { return reference.Key; }
template <typename T>
std::shared_ptr<T> Get(const ZelkIcerikRef& reference);    // null until it is there
template <typename T>
void Load(const ZelkIcerikRef& reference, std::function<void(std::shared_ptr<T>)> done);
template <typename T>
void Warm(const ZelkIcerikRef& reference);
bool Ready(const ZelkIcerikRef& reference);    // has its final result, if only that there is none
template <typename T>
bool Ready(const ZelkIcerikRef& reference);    // for a path, which may name others too
template <typename T>
std::shared_ptr<Slot> Ensure(const ZelkIcerikRef& reference);
template <typename T>
bool Uzak(const ZelkIcerikRef& reference);    // it comes over the network
void Finish(Slot& slot, Asset asset, bool failed);

inline int32_t Started = 0, Loaded = 0, Failed = 0, Unknown = 0;
std::string Summary();
inline int32_t PreloadPencere = -1;    // how many assets of a label may be on their way; 0: any number; -1: as the device likes
int32_t Pencere();
int32_t PencereVer(int32_t kalan, int32_t yolda, int32_t pencere);    // how many more may start

// ---- Map scenes

using SceneHandle = Engine::Task<Engine::Ref<Engine::Scene>>;

Routine WaitReady();
bool HasScene(std::string_view address);
/// `done` is called once: with the scene, with its failure, or with null when `iptal` stopped it.
Routine LoadScene(std::string address, Progress progress, std::function<void(SceneHandle)> done, Test iptal);
Routine LoadMapScene(std::string map, std::function<void(Engine::Ref<Engine::Scene>)> done);    // packaged ones, too
void UnloadScene(const SceneHandle& handle);
Routine PreloadLabel(std::string label, Progress progress, Test dur);

// ---- Downloads ahead of need

/// What is still missing of some maps.
struct IndirmePlani {
    Engine::Content::BundleList Paketler;
    std::vector<int64_t> Boyut;        // bytes of each
    std::vector<std::string> Eksik;    // maps that the catalog lacks
    std::vector<std::string> Haritalar, Anahtar;
    int64_t Bayt = 0;
    bool KatalogYok = false;

    int64_t Kalan() const { return KatalogYok || !Eksik.empty() ? -1 : Bayt; }
};

/// A download that others watch.
struct IndirmeIsi {
    std::string Ne;    // its name in the log
    int64_t Toplam = 0, Inen = 0;
    int32_t Paket = 0, PaketToplam = 0, Hata = 0, Harita = 0;
    std::string HataNe;
    bool Bitti = false, Basarili = false, Iptal = false;
    bool Durdur = false;    // set by who wants it to stop
    bool YerYok = false;    // waits for room
    int64_t YerGerekli = 0, YerBos = 0;
    double Nabiz;    // its last sign of life

    explicit IndirmeIsi(std::string name = {});
    bool Canli() const;
};
using Is = std::shared_ptr<IndirmeIsi>;

enum class Karar : int32_t { Tamam, Bilinmiyor, YerYok, Onay, Indir };

constexpr int64_t BosPay = 200 << 20;    // stays free on the device
inline const std::vector<std::string> CekirdekHaritalar{"01_ZhuCheng_003"};
inline const std::vector<std::string> OncelikliHaritalar{"02_zhenzeguan", "03_shijianchi", "04_bailupingyuan"};

IndirmePlani Planla(const std::vector<std::string>& maps);
std::vector<std::string> TumHaritalar();
int64_t TumKalan();    // -1: not known yet
Routine KalanBoyut(std::vector<std::string> maps, std::function<void(int64_t)> done);
std::vector<std::string> CekirdekListe(std::string_view seciliHarita);
Karar CekirdekKarar(int64_t kalan, bool mobilVeri, bool onayli, int64_t bos);
Routine Indir(Is job, IndirmePlani plan, bool onde, Test bekle);    // onde: the player waits for it

// On phones, everything that is still missing, while the player plays.
Routine ArkaPlanIndir(Test dur);    // dur becomes HaritaGiriliyor: it waits while a map is entered
inline Is ArkaPlanIs;
inline Test HaritaGiriliyor;
bool ArkaPlanBekle();
std::vector<std::string> ArkaPlanSirasi(const std::vector<std::string>& tum, const std::vector<std::string>& oncelikli);

// The device. What the player allows on mobile data holds until there is a local network again.
int32_t Ag();    // 0 no network, 1 mobile data, 2 local
inline std::optional<int32_t> AgTest;
bool MobilVeri();
inline bool MobilVeriIzni = false, ArkaPlanMobilVeri = false;
bool MobilVeriBekler();
bool IsitmaBekler();
bool ZeminGerekli();
int64_t BosAlan();    // bytes; -1: unknown

}

}

#include "Game/Icerik/ZelkIcerik.Slots.h"
