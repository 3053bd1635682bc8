/*
 * Unpacks the client's data and the interface's media from the package into the persistent folder,
 * once for each build. Boot calls Root, which runs Extract at its first call and keeps the result
 * for later ones; Extract also notes the media folder, from which Boot then starts the fetching.
 * Reset clears this memory together with the progress of the fetching.
 */
#include "Game/Start/ZelkAndroidClientData.h"

#include "Base/Clock.h"
#include "Base/Files.h"
#include "Base/Log.h"
#include "Base/Text.h"
#include "Base/Zip.h"
#include "Engine/Core/Application.h"
#include "Engine/Core/Folders.h"
#include "Engine/Core/StartHook.h"

namespace Zelk::Game {

using namespace Engine;
using Base::Files::Path;
using Base::Log::Info;

namespace {

const StartHook androidClientDataHook("ZelkAndroidClientData", Wave::BeforeFirstScene, &ZelkAndroidClientData::Boot);

bool tried = false;
std::optional<std::string> root, media;

void FindMedia(const Path& folder)
{
    media.reset();
    if (Base::Files::FolderExists(folder))
        media = folder.string();
}

/// Where an entry of the package goes, if anywhere.
std::optional<Path> PlaceOf(const std::string& entry, const Path& client, const Path& mediaFolder)
{
    // The prefix is cut off and the rest kept: "assets/client/a/b.txt" goes to a/b.txt in the
    // client folder. Entries with ".." or another prefix get no place.
    for (const auto& [prefix, folder] : {std::pair(std::string_view(ZelkAndroidClientData::ApkPrefix), &client),
                                         std::pair(std::string_view(ZelkAndroidClientData::MediaPrefix), &mediaFolder)})
        if (entry.starts_with(prefix) && !Base::Contains(entry, ".."))
            return Base::Files::Below(*folder, std::string_view(entry).substr(prefix.size()));
    return std::nullopt;
}

}

void ZelkAndroidClientData::Boot()
{
    // Must come first, since media is filled in by the extraction.
    Root();
    if (media)
        MedyaIndir(*media);
}

void ZelkAndroidClientData::Reset()
{
    tried = false;
    root = media = std::nullopt;
    MedyaEksik = MedyaIndirilen = MedyaHata = 0;
    MedyaKalanBayt = MedyaToplamBayt = MedyaInenBayt = 0;
    MedyaBitti = MedyaDuraklatildi = MedyaKullaniciDurdur = false;
    MedyaDuraklat = nullptr;
}

std::optional<std::string> ZelkAndroidClientData::Root()
{
    // Marked as tried before the work begins, so a failed extraction isn't repeated at every call;
    // the callers get none until Reset.
    if (!std::exchange(tried, true))
        try {
            root = Extract();
        } catch (...) {
            Base::Log::Error("[ZELK] istemci verisi açılamadı: {0}", Base::Describe(std::current_exception()));
        }
    return root;
}

std::optional<std::string> ZelkAndroidClientData::MediaRoot()
{
    Root();
    return media;
}

std::optional<std::string> ZelkAndroidClientData::Extract()
{
    if (Application::PackageFile().empty())    // no phone
        return std::nullopt;
    const Path client = Application::PersistentFolder() / "client", mediaFolder = Application::PersistentFolder() / MediaFolder;
    // A change in either the build or the version makes the stamp differ and the package is
    // unpacked again.
    const std::string build = Application::BuildId() + "|" + Application::Version();
    // A stamp that can't be read is an empty optional, which equals no string, so the first start
    // goes on to unpack.
    if (Base::Files::TryRead(client / Stamp) == build) {
        FindMedia(mediaFolder);
        Info("[ZELK] istemci verisi hazır: {0}", client.string());
        return client.string();
    }

    const Base::Clock::Stopwatch watch;
    const auto [files, bytes] = Base::Zip(Application::PackageFile()).Unpack([&](const std::string& entry) {
        return PlaceOf(entry, client, mediaFolder);
    });
    // Leaves before the stamp is written, so the next start looks into the package again.
    if (files == 0) {
        Base::Log::Warning("[ZELK] APK içinde assets/client yok");
        return std::nullopt;
    }
    FindMedia(mediaFolder);
    // Written last: if unpacking throws or the program ends midway, no stamp for this build exists
    // and the next start begins anew.
    Base::Files::Write(client / Stamp, build);
    constexpr double MiB = 1 << 20;
    Info("[ZELK] istemci verisi APK'dan açıldı: {0} dosya, {1:F1} MB, {2:F1} sn → {3}", files, double(bytes) / MiB,
         watch.Elapsed(), client.string());
    return client.string();
}

}
