/*
 * Turns the numbers of sound boxes, music, effects, scenes and zones into table rows and clips.
 * One file-wide `library` holds both: the first accessor to need a table has Loaded read it
 * through Rows and a row reader, and later calls find it there. MusicClip and BoxClip choose a
 * file name, put the folder before it and leave the rest to Load, which keeps one entry for each
 * path. Prepare fills the same entries in the background. When memory runs low, clips that only
 * the library and the assets hold are let go, and the next request loads them again.
 */
#include "Presentation/Audio/ZelkSoundLib.h"

#include "Base/Log.h"
#include "Base/Numbers.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Core/LowMemory.h"
#include "Game/Start/ZelkLoopTimer.h"
#include "Presentation/PackagedRows.h"

#include <cmath>

namespace Zelk::Audio::ZelkSoundLib {

using Base::TextRow;
using Presentation::PackagedRows::Float;
using Presentation::PackagedRows::Int;

namespace {

constexpr float CellSize = 4;
constexpr int32_t MostBuffers = 256;    // a larger number is damage

struct Library {
    // Without a value the table has not been read yet; an empty map was read and had no rows.
    std::optional<std::map<int32_t, ZelkSoundBox>> boxes;
    std::optional<std::map<int32_t, std::string>> music;
    std::map<int32_t, float> gains;    // of music
    std::optional<std::map<int32_t, ZelkEffectSound>> effects;
    std::optional<ByName<std::vector<ZelkSceneMusic>>> scenes;
    std::optional<ByName<std::vector<Zone>>> zones;
    std::map<std::string, Clip> clips;    // the missing too
} library;

const Base::Subscription lowMemory = Engine::Application::MemoryRunsLow.Subscribe([] {
    constexpr int nobodyElse = 2;    // here, and among the assets
    // A null entry stays, for it marks a path that failed; without it the next request would try
    // again and warn again.
    std::erase_if(library.clips, [](const auto& clip) { return clip.second && clip.second.use_count() <= nobodyElse; });
});

void ReadBox(const TextRow& row)
{
    const auto files = Base::Split(row.Text(3), ',');
    // Only the upper end is capped here, since Voices() lifts a count that is too small.
    const ZelkSoundBox box{
        Int(row.Text(0)), std::min(Int(row.Text(1)), MostBuffers), std::string(row.Text(2)), {files.begin(), files.end()}};
    (*library.boxes)[box.Id] = box;
}

void ReadMusic(const TextRow& row)
{
    const int32_t id = Int(row.Text(0));
    (*library.music)[id] = row.Text(1);
    // The table is asked for two columns only, so the gain may be absent; then it is 1.
    library.gains[id] = row.Float(2, 1);
}

void ReadEffect(const TextRow& row)
{
    const ZelkEffectSound sound{Int(row.Text(1)), Float(row.Text(2)), Int(row.Text(3))};
    (*library.effects)[Int(row.Text(0))] = sound;
}

void ReadScene(const TextRow& row)
{
    std::vector<ZelkSceneMusic> tracks;
    // "12,2,30;15,0,0" gives two tracks: 12 twice with 30 seconds between, then 15 for ever. An
    // entry with fewer than three fields is left out.
    for (const std::string_view entry : Base::Split(row.Text(1), ';'))
        if (const auto fields = Base::Split(entry, ','); fields.size() >= 3)
            tracks.push_back({Int(fields[0]), Int(fields[1]), Int(fields[2])});
    (*library.scenes)[std::string(row.Text(0))] = std::move(tracks);
}

void ReadZone(const TextRow& row)
{
    // A map may have many rows, so zones are added to its list, while a second row in the scene
    // table replaces the first.
    const Zone zone{Int(row.Text(1)), Int(row.Text(2)), Int(row.Text(3)), Int(row.Text(4)), Int(row.Text(5)), Int(row.Text(6))};
    (*library.zones)[std::string(row.Text(0))].push_back(zone);
}

template <typename Table>
const Table& Loaded(std::optional<Table>& table, std::string_view name, size_t leastColumns, void (*readRow)(const TextRow&))
{
    if (!table) {
        // This must come before Rows, because the readers write into the table. It also means that
        // a table that could not be read stays empty and is not tried again.
        table.emplace();
        Rows(name, leastColumns, readRow);
    }
    return *table;
}

}

void Rows(std::string_view res, size_t leastColumns, const std::function<void(const TextRow&)>& take)
{
    if (!Presentation::PackagedRows::Read("Zelk/" + std::string(res), leastColumns, take))
        Base::Log::Warning("[ZELK-SES] tablo yok: Resources/Zelk/{0}", res);
}

void ResetForTests() { library = {}; }

const std::map<int32_t, ZelkSoundBox>& Boxes() { return Loaded(library.boxes, "ses_kutulari", 4, ReadBox); }
const std::map<int32_t, std::string>& Music() { return Loaded(library.music, "muzik", 2, ReadMusic); }
const std::map<int32_t, ZelkEffectSound>& EffectSounds() { return Loaded(library.effects, "efekt_ses", 4, ReadEffect); }
const ByName<std::vector<Zone>>& Zones() { return Loaded(library.zones, "bolge_muzik", 7, ReadZone); }
bool HasMusic(int32_t id) { return Music().contains(id); }

std::span<const ZelkSceneMusic> SceneMusic(std::string_view map)
{
    const auto& scenes = Loaded(library.scenes, "sahne_muzik", 1, ReadScene);
    const auto found = scenes.find(map);
    // The span looks into the library's own vector, so it must not be kept past ResetForTests.
    return found == scenes.end() ? std::span<const ZelkSceneMusic>() : found->second;
}

int32_t ZoneAt(std::string_view map, Base::Vec2 pos, int32_t& musicId)
{
    // Floor, not a plain cast, so that cells go on evenly below zero: (10, -1) lies in cell (2,
    // -1), not (2, 0).
    const int32_t x = Base::ToInt(std::floor(pos.X / CellSize)), z = Base::ToInt(std::floor(pos.Y / CellSize));
    int32_t id = musicId = -1;
    // All four borders belong to the zone, and Bottom is the smaller z. Where zones overlap, the
    // last in the table wins.
    if (const auto zones = Zones().find(map); zones != Zones().end())
        for (const Zone& zone : zones->second)
            if (zone.Left <= x && x <= zone.Right && zone.Bottom <= z && z <= zone.Top) {
                id = zone.Id;
                musicId = zone.MusicId;
            }
    return id;
}

Clip MusicClip(int32_t id)
{
    const Clip clip = HasMusic(id) ? Load(MusicPath + NoExt(Music().at(id))) : nullptr;
    // ReadMusic fills names and gains together, so at() finds a gain for each id that passed
    // HasMusic.
    if (clip)
        clip->Gain = library.gains.at(id);
    return clip;
}

Clip BoxClip(const ZelkSoundBox* b, int32_t voice)
{
    if (!b || b->Files.empty())
        return nullptr;
    const auto count = int32_t(b->Files.size());
    // The second modulo keeps a negative voice in range: with 3 files, voice 4 takes file 1 and
    // voice -1 takes file 2.
    const std::string& file = b->Files[size_t((voice % count + count) % count)];
    return file == "-" ? nullptr : Load(SfxPath + NoExt(file));
}

Clip Load(const std::string& path)
{
    // The entry is made before the load, and stays null when that fails, so a missing file is
    // tried and reported once.
    const auto [place, isNew] = library.clips.try_emplace(path);
    if (isNew && !(place->second = Game::ZelkLoopTimer::Load<Engine::AudioClip>(path)))
        Base::Log::Warning("[ZELK-SES] ses dosyası yüklenemedi: Resources/{0}", path);
    return place->second;
}

void Prepare(int32_t box)
{
    const auto found = Boxes().find(box);
    if (found == Boxes().end())
        return;
    for (const std::string& file : found->second.Files)
        if (const std::string path = SfxPath + NoExt(file); file != "-" && !library.clips.contains(path))
            Engine::Assets::LoadLater<Engine::AudioClip>(path)->Then([path](const auto& load) {
                // A clip that Load has put there in the meantime is kept, since try_emplace does
                // not replace it.
                if (load.Result())    // else who plays it tells that it is missing
                    library.clips.try_emplace(path, load.Result());
            });
}

// Cuts at the last dot only: "a.b.ogg" becomes "a.b". Without a dot, rfind gives npos and the
// whole name stays.
std::string NoExt(std::string_view f) { return std::string(f.substr(0, f.rfind('.'))); }

}
