/*
 * Brings bundles over HTTP into the folder of assets and keeps track of which are there. Fetch
 * collects the missing ones and starts FetchAll, which takes them in turn and stops at the first
 * failure. FetchShared lets all who want the same bundle wait for one FetchOne, which downloads it
 * and has it checked and unpacked in the background. A mark on the disk then tells Missing, also
 * after a restart, that the bundle is there.
 */
#include "Base/Files.h"
#include "Base/Hash.h"
#include "Base/Http.h"
#include "Base/Zip.h"
#include "Engine/Assets/PackagedScenes.h"
#include "Engine/Content/Content.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/World.h"

#include <unordered_set>

namespace Zelk::Engine::Content {

namespace {

using Base::HttpRequest;

/// One of the folders in which assets are looked for.
std::filesystem::path Folder() { return Application::PersistentFolder() / "assets"; }

/// A bundle on its way is a .zip there; once it is unpacked, an empty file of its name stands for it.
std::filesystem::path PlaceOf(const Bundle& bundle) { return Folder() / ".bundles" / bundle.Name; }

void Unpack(const Bundle& bundle, const std::filesystem::path& zip, const std::filesystem::path& folder,
            const std::filesystem::path& mark)
{
    // Deletes the zip however the function ends, so a file with the wrong hash doesn't stay
    // either.
    struct Deleted {
        const std::filesystem::path& File;
        ~Deleted() { Base::Files::Delete(File); }
    } const afterwards{zip};
    if (Base::Sha256Hex(zip) != bundle.Sha256)
        throw Base::DataFormatError(bundle.Name + " is not what the catalog promised");
    Base::Zip(zip).Unpack([&](const std::string& name) { return Base::Files::Below(folder, name); });
    // Last, so that a bundle whose unpacking broke off has no mark and is fetched again.
    Base::Files::Write(mark, {});
}

/// A bundle that is being fetched, for all who want it.
struct Coming {
    std::shared_ptr<HttpRequest> Request;
    bool Done = false;
    std::string Error;
};

/// Nobody waits for a routine that was dropped half way.
template <typename T>
struct Ending {
    // The error stands from the start, and a routine that gets to its end has to replace or clear
    // it. If it is dropped while it waits, the destructor still sets Done, and those who wait see
    // a failure.
    explicit Ending(T& what) : What(what) { What.Error = "stopped"; }
    ~Ending() { What.Done = true; }
    T& What;
};

std::map<std::string, std::weak_ptr<Coming>>& AllComing()
{
    static auto& all = *new std::map<std::string, std::weak_ptr<Coming>>();
    return all;
}

std::unordered_set<std::string>& Present()    // spares looking at the files
{
    static auto& names = *new std::unordered_set<std::string>();
    return names;
}

Routine FetchOne(std::shared_ptr<const Bundle> bundle, std::shared_ptr<Coming> coming)
{
    const Ending ending(*coming);
    const auto mark = PlaceOf(*bundle);
    const auto zip = std::filesystem::path(mark) += ".zip";
    coming->Request =
        HttpRequest::Start(MapAddress ? MapAddress(bundle->Address) : bundle->Address, {.File = zip, .Resume = true});
    // Without a size in the catalog there is no limit. With 1000 bytes promised, the 1001st ends
    // the download.
    const int64_t most = bundle->Bytes > 0 ? bundle->Bytes : INT64_MAX;
    co_await Until([coming, most] { return coming->Request->Done() || coming->Request->Received() > most; });
    if (coming->Request->Received() > most) {    // it would go on until the disk is full
        coming->Request->Abort();
        // The request has to be over before its files are deleted, or it might still write to
        // them.
        co_await Until([coming] { return coming->Request->Done(); });
        for (const char* ending : {"", ".part"})
            Base::Files::Delete(std::filesystem::path(zip) += ending);
        coming->Error = bundle->Name + " is longer than the catalog promised";
    } else if (coming->Request->Ok()) {
        // The folder is asked for here on the main thread; the background gets its own copies of
        // all it needs.
        const Task<bool> unpacked = Background::Start<bool>([bundle, zip, folder = Folder(), mark] {
            Unpack(*bundle, zip, folder, mark);
            return true;
        });
        co_await Finished(unpacked);
        coming->Error = unpacked->Ok() ? "" : Base::Message(unpacked->Error());
        // Before Done is set, which happens when the routine ends: whoever waited for the bundle
        // finds its scenes registered.
        PackagedScenes::Register();
    } else
        coming->Error = coming->Request->Error();
}

std::shared_ptr<Coming> FetchShared(const std::shared_ptr<const Bundle>& bundle)
{
    // The map holds no bundle's fetch alive. When the routine and all who waited have let go of
    // it, the pointer is empty and the next call starts anew.
    std::weak_ptr<Coming>& known = AllComing()[PlaceOf(*bundle).string()];
    if (const auto coming = known.lock())
        return coming;
    const auto coming = std::make_shared<Coming>();
    known = coming;
    World::Run(FetchOne(bundle, coming));
    return coming;
}

Routine FetchAll(BundleList bundles, std::shared_ptr<Download> download)
{
    const Ending ending(*download);
    for (const std::shared_ptr<const Bundle>& bundle : bundles) {
        // Asked once more, since another download may have brought the bundle while this one was
        // busy with those before it.
        if (Missing(*bundle) > 0) {
            const auto coming = FetchShared(bundle);
            download->OfThisBundle = [coming, bundle] { return std::min(coming->Request->Received(), bundle->Bytes); };
            co_await Until([coming] { return coming->Done; });
            // Before Whole grows, or the bundle would count twice: after one of 300 bytes,
            // Received is to say 300, not 600.
            download->OfThisBundle = nullptr;
            if (!coming->Error.empty()) {
                download->Error = coming->Error;
                co_return;
            }
        }
        download->Whole += bundle->Bytes;
    }
    // Takes away the "stopped" that Ending put there; only a run through all bundles gets here.
    download->Error.clear();
}

BundleList BundlesOf(const Found& locations)
{
    // Comparing pointers is enough, since the catalog's index makes one object for each bundle
    // name. The order is that of first use.
    BundleList all;
    for (const auto& location : locations)
        for (const auto& bundle : location->Bundles)
            if (std::find(all.begin(), all.end(), bundle) == all.end())
                all.push_back(bundle);
    return all;
}

}

int64_t Missing(const Bundle& bundle)
{
    const std::string place = PlaceOf(bundle).string();
    if (Present().contains(place))
        return 0;
    // A bundle of unknown size counts as 1 byte, because 0 would mean that it is there.
    if (!Base::Files::Exists(place))
        return std::max<int64_t>(bundle.Bytes, 1);
    Present().insert(place);
    return 0;
}

int64_t Missing(const Found& locations)
{
    int64_t bytes = 0;
    for (const auto& bundle : BundlesOf(locations))
        bytes += Missing(*bundle);
    return bytes;
}

int64_t Download::Received() const { return Whole + (OfThisBundle ? OfThisBundle() : 0); }

std::shared_ptr<const Download> Fetch(const BundleList& bundles)
{
    // With nothing missing the routine still runs, and sets Done without an error.
    BundleList missing;
    const auto download = std::make_shared<Download>();
    for (const auto& bundle : bundles)
        if (const int64_t bytes = Missing(*bundle)) {
            missing.push_back(bundle);
            download->Total += bytes;
        }
    World::Run(FetchAll(std::move(missing), download));
    return download;
}

std::shared_ptr<const Download> Fetch(const Found& locations) { return Fetch(BundlesOf(locations)); }

}
