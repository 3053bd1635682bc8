/*
 * Keeps the game's settings and key bindings in memory, on top of an ini file and packaged
 * defaults. The first access loads the file into store; getters work a value out through Effective
 * and keep it, while setters clamp it, put its text into store->File, note a changed key in
 * store->Own and raise Changed. Settings reach the disk only through Save, which tidies the screen
 * sizes, fills in what is missing and merges the result with what another running game has
 * written. Load and SetFilePath drop the store, and unsaved changes with it.
 */
#include "Game/Settings/ZelkSettings.h"

#include "Base/EnumName.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Saving.h"
#include "Engine/Core/Screen.h"
#include "Engine/Render/Quality.h"
#include "Game/Settings/ZelkIniFile.h"
#include "Game/Settings/ZelkScreenStartup.h"

#include <filesystem>
#include <set>
#include <unordered_map>

namespace Zelk::Settings {

using namespace Engine;

// Carries the setting's key or the binding's name, and is raised once the store has the new value,
// so a listener can read it back.
Base::Event<const std::string&> ZelkSettings::Changed;
Base::Event<> ZelkSettings::Reloaded;
Base::Event<> ZelkSettings::SaveFailed;
bool ZelkSettings::Dirty = false;
std::string ZelkSettings::LastNote;

// Arguments are compared whole with this list. A -zelk switch that is not in it marks the run as
// automation: Save then refuses to write unless a settings path was given, and the start leaves
// the screen alone, apart from its own two switches.
const std::vector<std::string_view> ZelkSettings::PlayerFlags{
    "-zelkHost",   "-zelkPort",     "-zelkUser",        "-zelkMd5",         "-zelkSlot",      "-zelkClient",
    "-zelkLang",   "-zelkW",        "-zelkH",           "-zelkUiMedia",     "-zelkNoDebug",   "-zelkSettings",
    "-zelkLaunch", "-zelkZone",     "-zelkAttribAllot", "-zelkMobilKalite", "-zelkGrafik",    "-zelkGrafikIlk",
    "-zelkUretim", "-zelkLoginUrl", "-zelkKindred",     "-zelkMobile",      "-zelkLegacyHud", "-zelkGuideUrl"};

namespace {

constexpr const char* DefaultBindings = "DefaultOpt";
// For these a missing entry has a meaning of its own, such as following the desktop's size. FillIn
// and MergeWithOthers therefore never add them as mere defaults.
constexpr std::string_view ScreenKeys[] = {ZelkSettings::KWindowed, ZelkSettings::KWidth, ZelkSettings::KHeight};
constexpr std::string_view ResetKeeps[] = {"ui_RejectSwap", "ui_RejectTroop", "ui_RejectComrade"};

/// What a player begins with where the legacy client's defaults would surprise: nothing refused, nothing hidden.
constexpr std::pair<std::string_view, std::string_view> FirstRun[] = {{"ui_HidePlayerName", "0"},
                                                                      {"ui_RejectSwap", "0"},
                                                                      {"ui_RejectTroop", "0"},
                                                                      {"ui_RejectComrade", "0"},
                                                                      {"ui_HideAttrStrData", "1"}};

template <typename List>
bool Has(const List& list, std::string_view item)
{
    return std::find(std::begin(list), std::end(list), item) != std::end(list);
}

using Names = std::set<std::pair<std::string, std::string>>;    // section and key

// Load replaces it as a whole, so no kept value or list of changes outlives the file that it
// belongs to.
struct Store {
    ZelkIniFile File;
    bool Unread = false;                   // there is a file that could not be read
    Names Own;                             // what was set in this game since it last saved
    std::optional<ZelkIniFile> Written;    // by the last save
    // Results of Effective, by the setting's place in ZelkSettingKeys::All; empty until asked for,
    // and emptied again by Set.
    std::array<std::optional<float>, ZelkSettingKeys::All.size()> Values;
};
std::optional<Store> store;
// Without a value, the path is not settled yet and FilePath works it out.
std::optional<std::string> path;
bool pathSetByCode = false;

const ZelkIniFile& Defaults()
{
    static std::shared_ptr<const Assets::TextFile> from;
    static std::optional<ZelkIniFile> defaults;
    const auto packaged = Assets::Load<Assets::TextFile>("Zelk/ayar_varsayilan");
    if (!defaults || std::exchange(from, packaged) != packaged)
        defaults = ZelkIniFile::Parse(packaged ? packaged->Text : "");
    return *defaults;
}

const ZelkSettingKey& Known(std::string_view key)
{
    if (const ZelkSettingKey* found = ZelkSettings::Find(key))
        return *found;
    throw Base::ArgumentError("bilinmeyen ayar anahtarı '" + std::string(key) + "'");
}

// The index comes from the address, so the key must be an element of ZelkSettingKeys::All and not
// a copy of one. The store must be loaded.
std::optional<float>& Kept(const ZelkSettingKey& key) { return store->Values[size_t(&key - ZelkSettingKeys::All.data())]; }

std::optional<float> NativeSide(const ZelkSettingKey& key)    // of the display; it may change at any time
{
    if (key.Key == ZelkSettings::KWidth)
        return float(std::max(ZelkScreenStartup::NativeSize().Width, ZelkScreenStartup::LeastWidth));
    if (key.Key == ZelkSettings::KHeight)
        return float(std::max(ZelkScreenStartup::NativeSize().Height, ZelkScreenStartup::LeastHeight));
    return std::nullopt;
}

}

// ---- values

std::span<const ZelkSettingKey> ZelkSettings::Keys() { return ZelkSettingKeys::All; }

const ZelkSettingKey* ZelkSettings::Find(std::string_view key)
{
    static const auto schema = [] {
        std::unordered_map<std::string_view, const ZelkSettingKey*> all;
        for (const ZelkSettingKey& each : Keys())
            all.emplace(each.Key, &each);
        return all;
    }();
    if (const auto found = schema.find(key); found != schema.end())
        return found->second;
    // The map knows the exact spelling only; this slower pass lets R_GAMMA find r_Gamma, as files
    // and callers may differ in case.
    const auto same = [&](const ZelkSettingKey& each) { return Base::EqualsIgnoreCase(each.Key, key); };
    const auto found = std::find_if(Keys().begin(), Keys().end(), same);
    return found == Keys().end() ? nullptr : &*found;
}

float ZelkSettings::GetFloat(std::string_view key)
{
    Ensure();
    const ZelkSettingKey& known = Known(key);
    // Width and height are never kept, since without a stored value they follow a display that can
    // change between two calls.
    if (NativeSide(known))
        return Effective(known);
    std::optional<float>& kept = Kept(known);
    return kept ? *kept : kept.emplace(Effective(known));
}

int32_t ZelkSettings::GetInt(std::string_view key) { return Base::RoundToInt(GetFloat(key)); }
bool ZelkSettings::GetBool(std::string_view key) { return GetFloat(key) != 0; }

// Takes the first source that has something: the file, the FirstRun table, the display's size for
// width and height, the packaged default, the key's own Default, and at last 0. Text that is no
// number skips to the packaged default, even for width and height. The result is clamped, so a
// value out of range in the file is never handed out.
float ZelkSettings::Effective(const ZelkSettingKey& key)
{
    std::optional<std::string> text = store ? store->File.Get(key.Section, key.Key) : std::nullopt;
    for (const auto& [first, value] : FirstRun)
        if (!text && first == key.Key)
            text = value;
    if (const auto native = NativeSide(key); native && !text)
        return *native;
    std::optional<float> value = ZelkIniFile::TryFloat(text);
    if (!value)
        value = ZelkIniFile::TryFloat(DefaultOf(key));
    return Clamp(key, value.value_or(0));
}

std::string ZelkSettings::DefaultOf(const ZelkSettingKey& key)
{
    return Defaults().Get(key.Group, key.Key).value_or(std::string(key.Default));
}

std::optional<std::string> ZelkSettings::DefaultValue(std::string_view key)
{
    const ZelkSettingKey* known = Find(key);
    return known ? std::optional(DefaultOf(*known)) : std::nullopt;
}

std::optional<std::string> ZelkSettings::GetRaw(std::string_view key)
{
    Ensure();
    const ZelkSettingKey* known = Find(key);
    return known ? store->File.Get(known->Section, known->Key) : std::nullopt;
}

float ZelkSettings::Clamp(const ZelkSettingKey& key, float value)
{
    if (value < key.Min)    // never so where there is no bound
        value = key.Min;
    if (value > key.Max)
        value = key.Max;
    // Anything but 16 becomes 32, so 24 gives 32. It follows the bounds, so the result is one of
    // the two whatever they are.
    if (key.Key == KBitCount && value != 16)
        value = 32;
    return key.Kind == ZelkSettingKind::Float ? value : float(Base::RoundEven(value));
}

std::string ZelkSettings::Format(const ZelkSettingKey& key, float value)
{
    return key.Kind == ZelkSettingKind::Float ? ZelkIniFile::FormatFloat(value) : std::to_string(Base::RoundToInt(value));
}

void ZelkSettings::Set(std::string_view key, float value)
{
    Ensure();
    const ZelkSettingKey& known = Known(key);
    // The old value has to be read before the file entry is overwritten, or nothing would ever
    // seem to differ.
    const float before = Effective(known), now = Clamp(known, value);
    const bool differs = !Base::Approximately(before, now);
    store->File.Set(known.Section, known.Key, Format(known, now));
    Kept(known).reset();
    // Own is what a save lays over the file on disk, so a value that did not change stays out and
    // can't undo another game's save. Screen keys go in regardless: in a window on a display 1920
    // wide with no stored width, choosing 1920 changes nothing at once, but the file must still
    // get it.
    if (differs || Has(ScreenKeys, known.Key))
        store->Own.emplace(known.Section, known.Key);
    Dirty = true;
    if (differs)
        Changed.Raise(std::string(known.Key));
}

void ZelkSettings::Set(std::string_view key, int32_t value) { Set(key, float(value)); }
void ZelkSettings::Set(std::string_view key, bool value) { Set(key, value ? 1.0f : 0.0f); }

void ZelkSettings::SetRaw(const ZelkSettingKey& key, std::string_view raw)
{
    if (const auto value = ZelkIniFile::TryFloat(raw))
        Set(key.Key, *value);
}

// Sets each setting of the group through Set, with its own Changed event where the value differs.
// The count includes those that already had their default. ResetKeeps is left out, and FirstRun
// plays no part.
int32_t ZelkSettings::ResetGroup(std::string_view group)
{
    Ensure();
    int32_t count = 0;
    for (const ZelkSettingKey& key : Keys())
        if (Base::EqualsIgnoreCase(key.Group, group) && !Has(ResetKeeps, key.Key))
            if (const auto value = ZelkIniFile::TryFloat(DefaultOf(key))) {
                Set(key.Key, *value);
                count++;
            }
    return count;
}

float ZelkSettings::MusicVolume() { return GetFloat(KMusicVolume); }
void ZelkSettings::SetMusicVolume(float percent) { Set(KMusicVolume, percent); }
float ZelkSettings::EffectVolume() { return GetFloat(KEffectVolume); }
void ZelkSettings::SetEffectVolume(float percent) { Set(KEffectVolume, percent); }
bool ZelkSettings::Mute() { return GetBool(KMute); }
void ZelkSettings::SetMute(bool mute) { Set(KMute, mute); }
float ZelkSettings::VisibleRange() { return GetFloat(KVisibleRange); }
void ZelkSettings::SetVisibleRange(float range) { Set(KVisibleRange, range); }
bool ZelkSettings::Windowed() { return GetBool(KWindowed); }
void ZelkSettings::SetWindowed(bool windowed) { Set(KWindowed, windowed); }
int32_t ZelkSettings::WindowWidth() { return GetInt(KWidth); }
void ZelkSettings::SetWindowWidth(int32_t pixels) { Set(KWidth, pixels); }
int32_t ZelkSettings::WindowHeight() { return GetInt(KHeight); }
void ZelkSettings::SetWindowHeight(int32_t pixels) { Set(KHeight, pixels); }
int32_t ZelkSettings::ShadowLevel() { return GetInt(KShadow); }
void ZelkSettings::SetShadowLevel(int32_t level) { Set(KShadow, level); }
int32_t ZelkSettings::ParticleLevel() { return GetInt(KParticle); }
void ZelkSettings::SetParticleLevel(int32_t level) { Set(KParticle, level); }
float ZelkSettings::Gamma() { return GetFloat(KGamma); }
void ZelkSettings::SetGamma(float gamma) { Set(KGamma, gamma); }

// ---- key bindings

std::optional<std::string> ZelkSettings::GetShortcut(std::string_view name)
{
    Ensure();
    const auto own = store->File.Get(ShortcutSection, name);
    return own ? own : Defaults().Get(DefaultBindings, name);
}

void ZelkSettings::SetShortcut(std::string_view name, std::string_view value)
{
    // Compared with the binding in effect, so choosing the packaged default again does not count
    // as this game's change. Changed is raised in either case.
    if (GetShortcut(name) != value)
        store->Own.emplace(ShortcutSection, name);
    store->File.Set(ShortcutSection, name, value);
    Dirty = true;
    Changed.Raise(std::string(name));
}

// ---- loading

const Base::Switch settingsFile("-zelkSettings", "where the settings are kept", "FILE", Base::Switch::Players);

const std::string& ZelkSettings::FilePath()
{
    Saving::Finish();    // whoever asks may look at the file
    // The path set by code goes first, then the switch, then the player's own folder. The result
    // stays until SetFilePath, so other functions may use *path once Ensure has run.
    if (!path)
        path = settingsFile.Value();
    if (path->empty())
        path = (Application::PersistentFolder() / "data" / "GameOption.cfg").string();
    return *path;
}

// No value returns to the switch or the standard place. The store is dropped, and the next access
// loads from the new path.
void ZelkSettings::SetFilePath(std::optional<std::string> newPath)
{
    path = std::move(newPath);
    pathSetByCode = path.has_value();
    store.reset();
}

bool ZelkSettings::IsLoaded() { return store.has_value(); }

void ZelkSettings::Ensure()
{
    if (!IsLoaded())
        Load();
}

void ZelkSettings::Load(std::optional<std::string> newPath)
{
    if (newPath)
        SetFilePath(std::move(newPath));
    const std::string& file = FilePath();
    store.emplace();
    try {
        if (Base::Files::Exists(file)) {
            store->File = ZelkIniFile::Parse(Base::Files::ReadText(file));
            LastNote = "ayarlar okundu: " + file;
        } else
            LastNote = "ayar dosyası yok, varsayılanlar: " + file;
    } catch (const Base::IoError& error) {
        // A missing file is normal and leaves this false. Here a file exists that may still hold
        // the player's settings, and the flag keeps Save from simply replacing it.
        store->Unread = true;
        LastNote = "ayar dosyası okunamadı (" + std::string(error.what()) + "), varsayılanlar kullanılıyor";
        Base::Log::Warning("[ZELK-AYAR] {0}", LastNote);
    }
    Dirty = false;
    Reloaded.RaiseGuarded("Reloaded");
}

// Goes through the setters, so the values are clamped, raise Changed and wait for a Save. A
// missing file gives false, but an error while reading goes to the caller as an exception.
bool ZelkSettings::ImportFrom(const std::string& from)
{
    if (!Base::Files::Exists(from)) {
        LastNote = "içe aktarılacak dosya yok: " + from;
        return false;
    }
    Ensure();
    for (const ZelkIniFile::Entry& entry : ZelkIniFile::Parse(Base::Files::ReadText(from)).Entries()) {
        // A known key is taken from whatever section it stands in. An unknown one counts only as a
        // key binding; the rest is passed over.
        if (const ZelkSettingKey* key = Find(entry.Key))
            SetRaw(*key, entry.Value);
        else if (Base::EqualsIgnoreCase(entry.Section, ShortcutSection))
            SetShortcut(entry.Key, entry.Value);
    }
    LastNote = "içe aktarıldı: " + from;
    return true;
}

// ---- saving

namespace {

void NoteFailure(const std::string& why)
{
    ZelkSettings::LastNote = "ayarlar kaydedilemedi: " + why;
    Base::Log::Warning("[ZELK-AYAR] {0}", ZelkSettings::LastNote);
}

/// A file that could not be read at the start may be whole: what was set since goes on top of it, not into its place.
void ReadAgain()
{
    // On success the new Store has Unread off and no kept values, so settings from the recovered
    // file take effect. Own is carried over for the merge. If reading fails again, the store stays
    // as it was and Save makes a copy of the file first.
    try {
        ZelkIniFile whole = ZelkIniFile::Parse(Base::Files::ReadText(*path));
        for (const auto& [section, key, value] : store->File.Entries())
            whole.Set(section, key, value);
        *store = {.File = std::move(whole), .Own = std::move(store->Own)};
    } catch (const Base::IoError& error) {
        Base::Log::Warning("[ZELK-AYAR] {0}", error.what());
    }
}

// Writes the effective values out, so that the file lists the settings a player never touched. The
// screen's keys stay missing, since a stored size would no longer follow the display.
void FillIn(ZelkIniFile& file)
{
    std::vector<std::pair<const ZelkSettingKey*, std::string>> missing;    // first, since every change costs the index
    for (const ZelkSettingKey& key : ZelkSettings::Keys())
        if (!Has(ScreenKeys, key.Key) && !file.Get(key.Section, key.Key))
            missing.emplace_back(&key, ZelkSettings::Format(key, ZelkSettings::Effective(key)));
    for (const auto& [key, value] : missing)
        file.Set(key->Section, key->Key, value);
}

/// Another game of the same player may have saved since: its settings stay, but for those that were set in this one.
ZelkIniFile MergeWithOthers()
{
    ZelkIniFile file;
    try {
        if (store->Unread)
            return store->File;
        // While the last save is still being written, the file on disk may be older than what this
        // game has already handed over, so the merge starts from that instead.
        const bool isOnItsWay = store->Written && Saving::IsBusy(*path);
        file = isOnItsWay ? *store->Written : ZelkIniFile::Parse(Base::Files::ReadText(*path));
    } catch (const Base::IoError&) {
        return store->File;
    }
    // This game's changes win, removals included. If another game saved volume 30 while this one
    // still has 80 from its start and changed only the gamma, the file gets 30 and the new gamma.
    for (const auto& [section, key] : store->Own)
        if (const auto value = store->File.Get(section, key))
            file.Set(section, key, *value);
        else
            file.Remove(section, key);
    // Adds what the file lacks, such as the defaults from FillIn. A missing screen key is left
    // missing, because another game may have removed it to follow the desktop.
    for (const auto& [section, key, line] : store->File.Entries())
        if (const auto value = store->File.Get(section, key); value && !Has(ScreenKeys, key) && !file.Get(section, key))
            file.Set(section, key, *value);
    return file;
}

}

bool ZelkSettings::Save()
{
    Ensure();
    if (TestRunWithoutPath()) {
        LastNote = "otomasyon koşusu (batch / -zelk…): -zelkSettings verilmedi, gerçek ayar dosyasına yazılmadı";
        Base::Log::Warning("[ZELK-AYAR] {0}", LastNote);
        return false;
    }
    if (store->Unread)
        ReadAgain();
    // The order matters: this works on the file that ReadAgain may just have recovered, and the
    // removals it notes in Own must be there before the merge.
    NormalizeScreen();
    FillIn(store->File);
    ZelkIniFile file = MergeWithOthers();
    try {
        // If the copy fails, the exception skips the write and Unread stays set, so the old file
        // is not replaced without a copy.
        if (store->Unread)    // may hold all that the player ever set
            Saving::KeepCopy(*path, *path + ".damaged");
        store->Unread = false;
        // A write can fail after Save has returned. The callback has its own copy of Own, which is
        // cleared below, and gives the names back so that the next Save writes them again. The
        // store may be gone by then, if SetFilePath was called in between.
        Saving::Write(*path, file.ToString(), [own = store->Own](const std::string& why) {
            if (store)
                store->Own.insert(own.begin(), own.end());
            Dirty = true;
            NoteFailure(why);
            SaveFailed.RaiseGuarded("SaveFailed");
        });
    } catch (const std::exception& error) {
        NoteFailure(error.what());
        return false;
    }
    store->Own.clear();    // else each later save would put them over what others have set since
    // Kept for the next merge, in case this write is still under way by then.
    store->Written = std::move(file);
    Dirty = false;
    LastNote = "ayarlar kaydedildi: " + *path;
    // Means that the write was handed over; a later failure arrives through SaveFailed and sets
    // Dirty again.
    return true;
}

// Keeps automated runs away from the player's real file. A path from code or from the switch lifts
// this, even in batch mode.
bool ZelkSettings::TestRunWithoutPath()
{
    if (pathSetByCode || !settingsFile.Value().empty())
        return false;
    return Application::IsBatch() || AutomationArgs(Application::Arguments());
}

bool ZelkSettings::AutomationArgs(const std::vector<std::string>& arguments)
{
    return std::any_of(arguments.begin(), arguments.end(),
                       [](const std::string& each) { return each.starts_with("-zelk") && !Has(PlayerFlags, each); });
}

// ---- the screen

void ZelkSettings::NormalizeScreen()
{
    Ensure();
    const auto [width, height, refresh] = ZelkScreenStartup::NativeSize();
    // With 0, 1920 and 1080 stored on a 1920x1080 display, both sizes go and later starts follow
    // whatever display there is. A windowed size stays. The names go into Own so that the merge
    // removes them from the file on disk as well.
    if (!ZelkScreenStartup::StoreAsDesktop(GetRaw(KWindowed), GetRaw(KWidth), GetRaw(KHeight), width, height))
        return;
    for (const char* const key : {KWidth, KHeight}) {
        store->File.Remove(Known(key).Section, key);
        store->Own.emplace(Known(key).Section, key);
    }
    store->Values = {};
}

void ZelkSettings::ApplyShadows()
{
    using enum Quality::Shadows;
    const int32_t level = ShadowLevel();
    Quality::Active().Shadows = level < 1 ? None : level == 1 ? Hard : All;
}

std::string ZelkSettings::ApplyGraphics()
{
    // Set first, so that the check of the start, which may still be due, does not put its own
    // decision over the player's.
    ZelkScreenStartup::UserApplied = true;
    const Screen::Resolution native = ZelkScreenStartup::NativeSize();
    const auto [width, height, mode] =
        ZelkScreenStartup::Resolve(Windowed(), WindowWidth(), WindowHeight(), native.Width, native.Height);
    // In batch mode and on mobile the window is left alone, but the shadows are still applied.
    if (!Application::IsBatch() && !Application::IsMobile())
        Screen::Set(width, height, mode);

    ApplyShadows();
    return Base::Format("grafik uygulandı: {0}x{1} {2}, gölge {3} → {4}", width, height,
                        mode == Screen::Mode::Windowed ? "pencere" : "tam ekran", ShadowLevel(),
                        Base::EnumName(Quality::Active().Shadows));
}

}
