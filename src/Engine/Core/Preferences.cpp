#include "Engine/Core/Preferences.h"

#include "Base/Files.h"
#include "Base/Json.h"
#include "Base/Log.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/Saving.h"

namespace Zelk::Engine::Preferences {

using Base::Json;

namespace {

struct Store {
    std::filesystem::path File;
    std::map<std::string, Json, std::less<>> Values;
    bool Changed = false;
};

/// A damaged file is put aside, so that the next save does not take the player's last copy with it.
Store Load(const std::filesystem::path& file)
{
    Saving::Finish();
    Store store{file, {}, false};
    const std::optional<std::string> text = Base::Files::TryRead(file);
    if (!text)
        return store;
    try {
        const Json all = Json::Parse(*text);
        for (const auto& [name, value] : all.Members())
            store.Values[name] = value;
    } catch (const Base::DataFormatError& error) {
        Base::Log::Warning("preferences are damaged and start anew: {0}", error.what());
        std::error_code ignored;
        std::filesystem::rename(file, file.string() + ".damaged", ignored);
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
    store.Changed = true;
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
        store.Changed = true;
    }
}

bool Save()
{
    Store& store = Current();
    if (!store.Changed)
        return true;
    Json all = Json::MakeObject();
    for (const auto& [name, value] : store.Values)
        all.Set(name, value);
    try {
        Saving::Write(store.File.string(), all.Write(true), [](const std::string& why) {
            Current().Changed = true;
            Base::Log::Warning("preferences are not saved: {0}", why);
        });
    } catch (const Base::IoError& error) {
        Base::Log::Warning("preferences are not saved: {0}", error.what());
        return false;
    }
    store.Changed = false;
    return true;
}

}
