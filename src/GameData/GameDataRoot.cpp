/*
 * Finds the files of a client data directory and gives out the tables, libraries and maps read
 * from them. The constructor settles the folders once; the accessors then look up their files
 * through one shared resolver and load them inside a Base::Lazy. Maps have a cache of their own,
 * keyed by path, whose lock covers the bookkeeping but not the loading. Some loaders call other
 * accessors, so these dependencies must stay free of cycles.
 */
#include "GameData/GameDataRoot.h"

#include "Base/Errors.h"
#include "Base/Text.h"
#include "GameData/Actors/ActorCatalog.h"
#include "GameData/Maps/GameMap.h"
#include "GameData/Scenes/SceneLibrary.h"
#include "GameData/Scenes/SectionLibrary.h"
#include "GameData/Tables/CircleTaskTable.h"
#include "GameData/Tables/ExpTable.h"
#include "GameData/Tables/FubenSceneTable.h"
#include "GameData/Tables/MissionCueSteps.h"
#include "GameData/Tables/MissionTable.h"
#include "GameData/Tables/NpcTable.h"
#include "GameData/Tables/PlayerAttribTable.h"

namespace Zelk::GameData {

using Path = std::filesystem::path;

namespace {

// A folder of its own is taken as given, without a look at the disk, and wins even when the root
// is set too. The last argument only serves the error text.
Path Choose(const std::optional<Path>& own, const std::optional<Path>& root, const char* usual, const char* name)
{
    if (own)
        return *own;
    if (root)
        return Formats::IO::InAnyCase(*root, usual);
    throw Base::InvalidState(std::string(name) + " ya da ClientRoot gerekli.");
}

}

Path GameDataPaths::ResolveMapsDir() const { return Choose(MapsDir, ClientRoot, "map", "MapsDir"); }
Path GameDataPaths::ResolveProfileDir() const { return Choose(ProfileDir, ClientRoot, "profile", "ProfileDir"); }
Path GameDataPaths::ResolveTablesDir() const { return Choose(TablesDir, ClientRoot, "erdata/Data", "TablesDir"); }

// Members are set in the order of their declaration, so Paths comes first and the folders are
// resolved from it, as the parameter has been moved from by then. Without a setting for maps or
// profile this throws at once; without one for tables, TablesDir stays empty and the error waits
// until a table is asked for.
GameDataRoot::GameDataRoot(GameDataPaths paths)
    : Paths(std::move(paths)),
      MapsDir(Paths.ResolveMapsDir()),
      ProfileDir(Paths.ResolveProfileDir()),
      TablesDir(Paths.TablesDir || Paths.ClientRoot ? std::optional(Paths.ResolveTablesDir()) : std::nullopt)
{}

// The header only forward declares the loaded types. Destroying the members needs them complete,
// as they are here.
GameDataRoot::~GameDataRoot() = default;

GameDataRoot GameDataRoot::FromClientRoot(const Path& clientRoot)
{
    // The class can be neither copied nor moved, so the result has to be built right in the return
    // expression.
    return GameDataRoot(GameDataPaths{.ClientRoot = clientRoot});
}

const Scenes::SceneLibrary& GameDataRoot::Scenes() const
{
    return _scenes.Get([&] { return Scenes::SceneLibrary::Load(RequireFile(ProfileDir, "Scene.idx")); });
}

const Scenes::SectionLibrary& GameDataRoot::Sections() const
{
    return _sections.Get([&] { return Scenes::SectionLibrary::Load(RequireFile(ProfileDir, "Section.idx")); });
}

const Actors::ActorCatalog& GameDataRoot::Actors() const
{
    return _actors.Get([&] { return Actors::ActorCatalog::Load(RequireFile(ProfileDir, Actors::ActorCatalog::FileName)); });
}

const Tables::NpcTable& GameDataRoot::Npcs() const
{
    return _npcs.Get([&] { return Tables::NpcTable::Load(RequireTable("NPC_NPC_YiBan.bin")); });
}

const Tables::PlayerAttribTable& GameDataRoot::PlayerAttribs() const
{
    return _playerAttribs.Get([&] { return Tables::PlayerAttribTable::Load(RequireTable("Role_Attrib.bin")); });
}

const Tables::ExpTable& GameDataRoot::Experience() const
{
    return _experience.Get([&] { return Tables::ExpTable::Load(RequireTable("experience.bin")); });
}

const Tables::MissionTable& GameDataRoot::Missions() const
{
    return _missions.Get([&] { return Tables::MissionTable::Load(RequireTable(Tables::MissionTable::FileName)); });
}

const Tables::FubenSceneTable& GameDataRoot::FubenScenes() const
{
    return _fubenScenes.Get([&] {
        // This second file is optional: FindFile gives an empty result where RequireTable would
        // throw.
        const std::optional<Path> attributes = FindFile(RequireTablesDir(), "FubenAttribute.bin");
        return Tables::FubenSceneTable::Load(RequireTable("FubenSceneTable.bin"), attributes);
    });
}

const Tables::CircleTaskTable& GameDataRoot::CircleTasks() const
{
    return _circleTasks.Get([&] { return Tables::CircleTaskTable::Load(RequireTablesDir()); });
}

const Tables::MissionCueSteps& GameDataRoot::MissionSteps() const
{
    return _missionSteps.Get([&] {
        // The texts are looked for below the root itself, so setting the other folders one by one
        // isn't enough.
        if (!Paths.ClientRoot)
            throw Base::InvalidState("Görev adımları için ClientRoot gerekli.");
        const Path texts = Tables::MissionCueSteps::RelativePath;
        const Path file =
            RequireFile(Formats::IO::InAnyCase(*Paths.ClientRoot, texts.parent_path().string()), texts.filename().string());
        // Collects the cue ids of the missions and then of the circle tasks, duplicates included.
        // Both tables get loaded on the way, so a failure in either fails the steps too.
        std::vector<int32_t> cues;
        for (const Tables::MissionDef& mission : Missions().All())
            cues.push_back(mission.CueId);
        for (const Tables::MissionDef& task : CircleTasks().Defs())
            cues.push_back(task.CueId);
        return Tables::MissionCueSteps::Load(file, cues);
    });
}

std::shared_ptr<const Maps::GameMap> GameDataRoot::GetSceneMap(uint32_t sceneId) const
{
    return GetMap(Scenes().Get(sceneId).MapBaseName());
}

std::shared_ptr<const Maps::GameMap> GameDataRoot::GetMap(std::string_view mapName) const
{
    const std::optional<Path> path = ResolveMapPath(mapName);
    if (!path)
        throw Base::MissingFile("Harita bulunamadı: '" + std::string(mapName) + "' (" + MapsDir.string() + ").");

    // The lock is held only while the entry is found or made, so a slow load doesn't block
    // requests for other maps. Threads that want the same map share its LazyMap, and this copy of
    // the pointer keeps it alive if the cache is cleared meanwhile.
    std::shared_ptr<LazyMap> map;
    {
        const std::lock_guard lock(_mapsLock);
        std::shared_ptr<LazyMap>& cached = _maps[path->string()];
        if (!cached)
            cached = std::make_shared<LazyMap>();
        map = cached;
    }
    try {
        return map->Get([&] { return std::make_shared<const Maps::GameMap>(Maps::GameMap::Load(*path)); });
    } catch (...) {
        // The Lazy would keep its failure, so the entry is dropped to let the next call try again.
        // The pointers are compared because, after a ClearMapCache, another thread may have put a
        // new entry under this path, and that one must stay.
        const std::lock_guard lock(_mapsLock);
        if (const auto cached = _maps.find(path->string()); cached != _maps.end() && cached->second == map)
            _maps.erase(cached);
        throw;
    }
}

std::optional<Path> GameDataRoot::ResolveMapPath(std::string_view mapName) const
{
    // Drops everything up to the last separator. When there is none, npos + 1 wraps to 0 and the
    // whole name stays. Map\Town01.MAP ends up as Town01.
    std::string_view name = mapName.substr(mapName.find_last_of("\\/") + 1);
    if (Base::EndsWithIgnoreCase(name, ".map") || Base::EndsWithIgnoreCase(name, ".smp"))
        name.remove_suffix(4);
    // The preferred kind is tried first and the other one is the fallback. The caller's extension
    // has no say: with server maps preferred, Town01.map finds Town01.smp when both exist.
    for (const bool isServerMap : {Paths.PreferServerMaps, !Paths.PreferServerMaps})
        if (const auto path = FindFile(MapsDir, std::string(name) + (isServerMap ? ".smp" : ".map")))
            return path;
    return std::nullopt;
}

void GameDataRoot::ClearMapCache() const
{
    const std::lock_guard lock(_mapsLock);
    // Maps handed out earlier live on, as their holders share ownership.
    _maps.clear();
}

int32_t GameDataRoot::CachedMapCount() const
{
    const std::lock_guard lock(_mapsLock);
    // Counts entries, so a map that is still being loaded is included.
    return int32_t(_maps.size());
}

std::optional<Path> GameDataRoot::FindFile(const Path& folder, std::string_view name) const
{
    // Lookups share one mutable resolver, hence the lock. GetMap resolves its path before it takes
    // the lock of the maps, so the two are never held together.
    const std::lock_guard lock(_filesLock);
    return _files.Resolve(folder, name);
}

Path GameDataRoot::RequireFile(const Path& folder, std::string_view name) const
{
    if (auto file = FindFile(folder, name))
        return std::move(*file);
    throw Base::MissingFile(std::string(name) + " bulunamadı (" + folder.string() + ").");
}

Path GameDataRoot::RequireTable(std::string_view name) const { return RequireFile(RequireTablesDir(), name); }

const Path& GameDataRoot::RequireTablesDir() const
{
    if (!TablesDir)
        throw Base::InvalidState("Tablolar için TablesDir ya da ClientRoot gerekli.");
    return *TablesDir;
}

}
