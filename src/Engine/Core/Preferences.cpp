#include "Engine/Core/Preferences.h"

#include "Base/Files.h"
#include "Base/Json.h"
#include "Base/Log.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Saving.h"

#include <map>
#include <set>

namespace Zelk::Engine::Preferences {

using Base::Json;

namespace {

using Entries = std::map<std::string, Json, std::less<>>;

struct Store {
    std::filesystem::path File;
    Entries Values;
    std::set<std::string, std::less<>> Changed;    // by this program since the last save
};

/// What the file holds; nothing when there is none. One that can't be read now throws IoError: it may be whole.
/// A damaged one counts as `whenDamaged`, and stays beside the next, so that a save does not take the player's last copy with it.
Entries Read(const std::filesystem::path& file, Entries whenDamaged)
{
    Entries values;
    try {
        const Json all = Json::Parse(Base::Files::ReadText(file));
        for (const auto& [name, value] : all.Members())
            values[name] = value;
    } catch (const Base::MissingFile&) {
        return {};
    } catch (const Base::DataFormatError& error) {
        Base::Log::Warning("the preferences' file is damaged: {0}", error.what());
        Saving::KeepCopy(file.string(), file.string() + ".damaged");
        return whenDamaged;
    }
    return values;
}

Store Load(const std::filesystem::path& file)
{
    Saving::Finish();
    Saving::DropLeftovers(file.parent_path().string());
    Store store{.File = file, .Values = {}, .Changed = {}};
    try {
        store.Values = Read(file, {});
    } catch (const Base::IoError& error) {
        Base::Log::Warning("preferences can't be read now: {0}", error.what());
    }
    return store;
}

Store& Current()
{
    static Store store;
    static std::string folder;
    if (const std::filesystem::path& now = Application::PersistentFolder(); now.native() != folder) {
        store = Load(now / "preferences.json");
        folder = now.native();
    }
    return store;
}

const Json& Find(std::string_view name)
{
    static const Json none;
    const auto& values = Current().Values;
    const auto found = values.find(name);
    return found == values.end() ? none : found->second;
}

void Put(std::string_view name, Json value)
{
    Store& store = Current();
    store.Values[std::string(name)] = std::move(value);
    store.Changed.emplace(name);
}

/// Another program of the same player may have saved since, or the file could not be read before.
void Merge(Store& store)
{
    auto values = Read(store.File, store.Values);
    for (const std::string& name : store.Changed)
        if (const auto own = store.Values.find(name); own != store.Values.end())
            values[name] = own->second;
        else
            values.erase(name);
    store.Values = std::move(values);
}

}

bool Has(std::string_view name) { return Current().Values.contains(name); }
std::string Text(std::string_view name, std::string_view otherwise) { return Find(name).Text(otherwise); }
int32_t Int(std::string_view name, int32_t otherwise) { return Find(name).Int(otherwise); }
float Float(std::string_view name, float otherwise) { return float(Find(name).Number(otherwise)); }

void Set(std::string_view name, std::string_view text) { Put(name, text); }
void Set(std::string_view name, int32_t value) { Put(name, value); }
void Set(std::string_view name, float value) { Put(name, double(value)); }

void Delete(std::string_view name)
{
    Store& store = Current();
    if (const auto found = store.Values.find(name); found != store.Values.end()) {
        store.Values.erase(found);
        store.Changed.emplace(name);
    }
}

bool Save()
{
    Store& store = Current();
    if (store.Changed.empty())
        return true;
    try {
        if (!Saving::IsBusy(store.File.string()))    // else the file is about to be what we have merged a moment ago
            Merge(store);
        Json all = Json::MakeObject();
        for (const auto& [name, value] : store.Values)
            all.Set(name, value);
        Saving::Write(store.File.string(), all.Write(true), [changed = store.Changed](const std::string&) {
            Current().Changed.insert(changed.begin(), changed.end());
        });
    } catch (const Base::IoError& error) {
        Base::Log::Warning("preferences are not saved: {0}", error.what());
        return false;
    }
    store.Changed.clear();
    return true;
}

}
