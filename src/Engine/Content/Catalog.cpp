/*
 * Reads the catalog and finds the locations that a key leads to. Start empties the index, loads
 * the catalog and, when that is done, puts in the index that MakeIndex builds. Until then, and
 * where there is no catalog, Locate can find only files that are packaged with the program. A
 * damaged catalog makes the task of Start fail and leaves the index empty.
 */
#include "Engine/Assets/AssetKind.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/ReadFields.h"
#include "Engine/Content/Content.h"

#include <unordered_map>

namespace Zelk::Engine::Content {

namespace {

constexpr const char* Path = "Zelk/icerik";

struct Catalog {
    std::vector<Bundle> Bundles;
    std::vector<Location> Assets;
    std::string Damage;

    template <typename Visit>
    static void Fields(Visit visit)
    {
        visit("bundles", &Catalog::Bundles);
        visit("assets", &Catalog::Assets);
    }
};

const Assets::Kind<Catalog> catalogs({
    .Extensions = {".catalog"},
    .Read = [](Assets::File& file) -> Assets::Finish<Catalog> {
        auto catalog = std::make_shared<Catalog>();
        try {
            *catalog = ReadText<Catalog>(file.ReadText(), file.Name);
        } catch (const Base::DataFormatError& error) {
            // Kept instead of thrown, so that Start can tell a damaged catalog from a missing one,
            // which is no error.
            catalog->Damage = error.what();
        }
        return [catalog] { return catalog; };
    },
});

struct Index {
    std::vector<std::string> Keys;
    std::unordered_map<std::string, Found, Base::KeyHash, std::equal_to<>> Places;

    void Add(const std::string& key, std::shared_ptr<const Location> location)
    {
        Found& found = Places[key];
        // The first location under this key: so Keys lists it once, however many share it.
        if (found.empty())
            Keys.push_back(key);
        found.push_back(std::move(location));
    }
};
Index& Current()
{
    static auto& index = *new Index();
    return index;
}

Index MakeIndex(const Catalog& catalog)
{
    std::unordered_map<std::string_view, std::shared_ptr<const Bundle>> bundles;
    // The names are views into the catalog, which must outlive this map. Of two bundles with one
    // name, the first counts.
    for (const Bundle& bundle : catalog.Bundles)
        bundles.emplace(bundle.Name, std::make_shared<Bundle>(bundle));
    Index index;
    for (const Location& each : catalog.Assets) {
        const auto location = std::make_shared<Location>(each);
        for (const std::string& name : each.Needs) {
            const auto bundle = bundles.find(name);
            if (bundle == bundles.end())
                throw Base::DataFormatError(each.Key + " needs the bundle " + name + ", which the catalog lacks");
            location->Bundles.push_back(bundle->second);
        }
        index.Add(each.Key, location);
        // An asset with key "hero", path "Units/Hero" and label "level1" is found under all three,
        // as one shared object. A path equal to the key is left out, or the asset would be found
        // twice.
        if (each.Kind != "Scene" && each.Path != each.Key)
            index.Add(each.Path, location);
        for (const std::string& label : each.Labels)
            index.Add(label, location);
    }
    return index;
}

}

Task<bool> Start()
{
    Current() = {};
    const auto started = std::make_shared<Operation<bool>>();
    Assets::LoadLater<Catalog>(Path)->Then([started](const auto& load) {
        try {
            if (const std::shared_ptr<Catalog> catalog = load.Result()) {
                // The local pointer keeps the catalog until MakeIndex has copied what it needs.
                Assets::Release(catalog);
                if (!catalog->Damage.empty())
                    throw Base::DataFormatError(catalog->Damage);
                Current() = MakeIndex(*catalog);
            }
            started->Finish(true);
        } catch (...) {
            started->Fail(std::current_exception());
        }
    });
    return started;
}

const std::vector<std::string>& Keys() { return Current().Keys; }

Found Locate(std::string_view key, std::string_view kind)
{
    Found found;
    if (const auto place = Current().Places.find(key); place != Current().Places.end())
        for (const auto& location : place->second)
            if (kind.empty() || location->Kind == kind)
                found.push_back(location);
    // The catalog goes first. Only a key with a slash, asked for with a kind, is then tried as a
    // packaged file; its location names no bundles, so nothing is fetched for it.
    if (found.empty() && !kind.empty() && kind != "Scene" && key.find('/') != key.npos && Assets::Detail::HasFile(key, kind))
        found.push_back(
            std::make_shared<Location>(Location{.Key = std::string(key), .Kind = std::string(kind), .Path = std::string(key)}));
    return found;
}

}
