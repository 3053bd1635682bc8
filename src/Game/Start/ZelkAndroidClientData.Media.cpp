/*
 * Fetches the larger media that a list in the media folder names and that are absent on disk or
 * differ in size. MedyaIndir starts one routine that reads the list and takes the files one after
 * another, in up to three rounds, each later round holding only what failed before. A file is
 * downloaded beside its final place, checked on a background task and then renamed. Progress is
 * shared through the header's Medya variables, and MedyaBitti is set however the routine ends.
 */
#include "Game/Start/ZelkAndroidClientData.h"
#include "Base/Clock.h"
#include "Base/Files.h"
#include "Base/Hash.h"
#include "Base/Http.h"
#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Base/Switch.h"
#include "Base/Text.h"
#include "Base/TextTable.h"
#include "Engine/Core/Background.h"
#include "Engine/Core/World.h"
#include "Game/Icerik/ZelkIcerik.h"

namespace Zelk::Game {

using namespace Engine;
using namespace ZelkAndroidClientData;
using Base::Files::Path;
using Base::Log::Info;
using Base::Log::Warning;

namespace {

struct Medium {
    std::string Name;           // relative, with slashes
    int64_t Size = 0;           // 0: unknown
    std::string Sha256 = {};    // older lists have none
    Path File = {};
};

struct MediaList {
    std::string Address;
    std::vector<Medium> Missing;
};

/// The checksum in a list's third field, or nothing: some lists have something else there.
std::string Sha256In(std::string_view field)
{
    // Anything but 64 hex digits becomes an empty string, and PutInPlace then checks the size
    // alone.
    constexpr size_t Digits = 64;
    const std::string sum = Base::ToLowerAscii(Base::Trim(field));
    return sum.size() == Digits && sum.find_first_not_of("0123456789abcdef") == sum.npos ? sum : "";
}

// A row holds a name, a size and perhaps a checksum. The row named "url" gives the base address
// instead of a file.
MediaList ReadList(const Path& folder)
{
    MediaList list;
    for (const Base::TextRow& row : Base::TextTable(Base::Files::ReadText(folder / UzakListe))) {
        const std::string name(row.Text(0));
        if (row.Count() < 2)
            continue;
        if (name == "url") {
            list.Address = row.Text(1);
            continue;
        }
        const std::optional<Path> file = Base::Files::Below(folder, name);
        if (!file) {
            Warning("[ZELK] arayüz medyası klasörün dışında: {0}", name);
            continue;
        }
        const int64_t size = row.Long(1, 0);
        // With an error code, file_size doesn't throw. On failure it returns the largest value,
        // which becomes -1 here, so the file counts as missing.
        std::error_code none;
        if (!Base::Files::Exists(*file) || int64_t(std::filesystem::file_size(*file, none)) != size)
            list.Missing.push_back({name, size, Sha256In(row.Text(2)), *file});
    }
    // Files under karakter/ are fetched first; within both parts the order of the list stays.
    std::stable_partition(list.Missing.begin(), list.Missing.end(),
                          [](const Medium& each) { return each.Name.starts_with("karakter/"); });
    return list;
}

// Each part of the name is escaped by itself, so that the slashes between them survive. Base "x//"
// with name "karakter/a.mp4" gives "x/karakter/a.mp4".
std::string AddressOf(std::string_view base, const std::string& name)
{
    while (base.ends_with('/'))
        base.remove_suffix(1);
    std::string address(base);
    for (const std::string_view part : Base::Split(name, '/'))
        address += "/" + Base::EscapeUri(part);
    return address;
}

// The hook may be unset, and calling an empty std::function would throw, hence the test before the
// call.
bool MustWait() { return (MedyaDuraklat && MedyaDuraklat()) || MedyaKullaniciDurdur || Icerik::ZelkIcerik::MobilVeriBekler(); }

// Looks again every half second until no reason to wait is left. Fetch calls this before its
// request starts, so a download that is already running goes on.
Routine WaitForLeave()
{
    constexpr double SecondsBetween = 0.5;
    if (!MustWait())
        co_return;
    MedyaDuraklatildi = true;
    const Base::Clock::Stopwatch watch;
    const bool mobileData = Icerik::ZelkIcerik::MobilVeriBekler();
    while (MustWait())
        co_await RealSeconds(SecondsBetween);
    MedyaDuraklatildi = false;
    Info("[ZELK] arayüz medyası: {0} için {1:F0} sn duraklatıldı", mobileData ? "mobil veri onayı" : "harita yüklemesi",
         watch.Elapsed());
}

/// What came takes its place only when it is what the list promises. Empty, or what went wrong.
std::string PutInPlace(const Medium& medium, const Path& came)
{
    // This overload throws when the size can't be read. Fetch finds the exception in the finished
    // task and counts the file as failed.
    const auto size = int64_t(std::filesystem::file_size(came));
    if (medium.Size > 0 && size != medium.Size)
        return Base::Format("{0} bytes in place of {1}", size, medium.Size);
    if (!medium.Sha256.empty() && Base::Sha256Hex(came) != medium.Sha256)
        return "another file than the list promises";
    std::filesystem::rename(came, medium.File);
    return {};
}

// The base and the medium are copies, so they last as long as the routine. The two pointers lead
// into FetchAll's locals, which stay alive because FetchAll awaits this routine.
Routine Fetch(std::string base, Medium medium, int64_t* whole, std::vector<Medium>* failed)
{
    co_await WaitForLeave();
    // The suffix goes on a copy of the path: "a.mp4" is downloaded as "a.mp4.indir" in the same
    // folder, so the later rename needs no move between folders.
    const Path came = Path(medium.File) += ".indir";
    const auto request = Base::HttpRequest::Start(AddressOf(base, medium.Name), {.File = came});
    while (!request->Done()) {
        MedyaInenBayt = *whole + request->Received();
        if (medium.Size > 0 && request->Received() > medium.Size)    // it would go on until the disk is full
            request->Abort();
        co_await NextFrame();
    }
    std::string error = request->Error();
    if (request->Ok()) {
        // Hashing a large file would hold up the frame, so the check runs in the background, on
        // its own copies of the medium and the path.
        const Task<std::string> placed = Background::Start<std::string>([medium, came] { return PutInPlace(medium, came); });
        co_await Finished(placed);
        error = placed->Ok() ? placed->Result() : Base::Message(placed->Error());
    }
    if (error.empty()) {
        MedyaIndirilen++;
        *whole += medium.Size;
        MedyaKalanBayt = std::max<int64_t>(MedyaKalanBayt - medium.Size, 0);
    } else {
        MedyaHata++;
        Base::Files::Delete(came);    // nothing tells whether the next try brings the same file
        Warning("[ZELK] arayüz medyası indirilemedi: {0} ({1} {2})", medium.Name, request->Status(), error);
        failed->push_back(medium);
    }
    // Takes back the bytes of a failed attempt. With 10 bytes finished and 4 received before the
    // failure, the count returns from 14 to 10.
    MedyaInenBayt = *whole;
}

const Base::Switch mediaAddress("-zelkUiMedyaUrl", "where the interface's media are fetched", "URL");

Routine FetchAll(std::string folder)
{
    if (!Base::Files::Exists(Path(folder) / UzakListe))
        co_return;
    MediaList list = ReadList(folder);
    MedyaEksik = int32_t(list.Missing.size());
    const std::string base = mediaAddress.Value(Icerik::ZelkIcerik::UzakAdres(list.Address));
    if (list.Missing.empty() || base.empty())
        co_return Info("[ZELK] arayüz medyası tam ({0})", folder);

    MedyaInenBayt = MedyaToplamBayt = 0;
    for (const Medium& medium : list.Missing)
        MedyaToplamBayt += medium.Size;
    MedyaKalanBayt = MedyaToplamBayt;
    const Base::Clock::Stopwatch watch;
    int64_t whole = 0;
    Info("[ZELK] arayüz medyası indiriliyor: {0} dosya ← {1}", MedyaEksik, base);

    constexpr double SecondsBefore[] = {0, 5, 20};    // each round
    // The rounds start after 0, 5 and 20 seconds of waiting. What still fails in the third is
    // given up for this run.
    for (int round = 0; round < 3 && !list.Missing.empty(); round++) {
        if (round > 0) {
            Info("[ZELK] arayüz medyası: {0} dosya yeniden denenecek (tur {1})", list.Missing.size(), round + 1);
            co_await RealSeconds(SecondsBefore[round]);
        }
        std::vector<Medium> failed;
        for (const Medium& medium : list.Missing)
            co_await Fetch(base, medium, &whole, &failed);
        // Replaced only after the inner loop, which walks over the old list across many frames.
        list.Missing = std::move(failed);
    }
    constexpr double MiB = 1 << 20;
    Info("[ZELK] arayüz medyası indirildi: {0}/{1} dosya, {2:F1} MB, {3:F1} sn (hata {4})", MedyaIndirilen, MedyaEksik,
         double(whole) / MiB, watch.Elapsed(), MedyaHata);
}

// An exception from FetchAll, such as one from reading the list, ends as a warning, so that
// MedyaBitti is still set for whoever waits for it.
Routine FetchGuarded(std::string folder)
{
    try {
        co_await FetchAll(folder);
    } catch (const std::exception& error) {
        Warning("[ZELK] arayüz medyası indirme: {0}", error.what());
    }
    MedyaBitti = true;
}

}

void ZelkAndroidClientData::MedyaIndir(std::string mdst) { Engine::World::Run(FetchGuarded(std::move(mdst))); }

// Tells by path alone whether a file belongs to the fetched media. "karakter/a.PNG" does,
// "arayuz/a.mp4" and "x/a_bekleme.mp4" don't. The extension is compared in lower case, the folder
// as written.
bool ZelkAndroidClientData::UzakMedya(std::string_view rel)
{
    const std::string name = Base::ToLowerAscii(rel.substr(rel.rfind('/') + 1));
    // Without a dot rfind gives npos; the smaller value is then the length, and the extension
    // comes out empty.
    const size_t dot = std::min(name.rfind('.'), name.size());
    const std::string_view extension = std::string_view(name).substr(dot);
    if (rel.starts_with("arayuz/") || std::string_view(name).substr(0, dot).ends_with("_bekleme"))
        return false;
    return extension == ".mp4" || extension == ".webm" || (extension == ".png" && rel.starts_with("karakter/"));
}

}
