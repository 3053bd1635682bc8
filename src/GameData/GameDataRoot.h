#pragma once

#include "Base/Lazy.h"
#include "Formats/IO/CaseInsensitivePath.h"

#include <cstdint>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace Zelk::GameData::Actors {
class ActorCatalog;
}
namespace Zelk::GameData::Maps {
class GameMap;
}
namespace Zelk::GameData::Scenes {
class SceneLibrary;
class SectionLibrary;
}
namespace Zelk::GameData::Tables {
class CircleTaskTable;
class ExpTable;
class FubenSceneTable;
class MissionCueSteps;
class MissionTable;
class NpcTable;
class PlayerAttribTable;
}

namespace Zelk::GameData {

/// Where a client data directory lies. A folder of its own takes the place of the one below the root.
struct GameDataPaths {
    using Path = std::filesystem::path;

    std::optional<Path> ClientRoot;
    std::optional<Path> MapsDir;
    std::optional<Path> ProfileDir;
    std::optional<Path> TablesDir;
    bool PreferServerMaps = true;    // a scene's .smp before its .map

    // Folders below the root are found in any letter case. Throw InvalidState when neither the folder nor the root is set.
    Path ResolveMapsDir() const;
    Path ResolveProfileDir() const;
    Path ResolveTablesDir() const;
};

/// The data directory of the legacy client, read only. Everything is loaded when it is first asked for; a failure is kept,
/// and raised again. Safe from any thread.
class GameDataRoot {
public:
    using Path = std::filesystem::path;

    explicit GameDataRoot(GameDataPaths paths);
    static GameDataRoot FromClientRoot(const Path& clientRoot);
    GameDataRoot(const GameDataRoot&) = delete;
    ~GameDataRoot();

    const GameDataPaths Paths;
    const Path MapsDir;
    const Path ProfileDir;
    const std::optional<Path> TablesDir;

    const GameData::Scenes::SceneLibrary& Scenes() const;
    const GameData::Scenes::SectionLibrary& Sections() const;
    const GameData::Actors::ActorCatalog& Actors() const;
    const Tables::NpcTable& Npcs() const;
    const Tables::PlayerAttribTable& PlayerAttribs() const;
    const Tables::ExpTable& Experience() const;
    const Tables::MissionTable& Missions() const;
    const Tables::FubenSceneTable& FubenScenes() const;
    const Tables::CircleTaskTable& CircleTasks() const;
    const Tables::MissionCueSteps& MissionSteps() const;

    // Maps are kept until the cache is cleared. One that couldn't be read is tried anew.
    std::shared_ptr<const Maps::GameMap> GetSceneMap(uint32_t sceneId) const;
    std::shared_ptr<const Maps::GameMap> GetMap(std::string_view mapName) const;    // "Map\\Town01.MAP"
    std::optional<Path> ResolveMapPath(std::string_view mapName) const;
    void ClearMapCache() const;
    int32_t CachedMapCount() const;

private:
    using LazyMap = Base::Lazy<std::shared_ptr<const Maps::GameMap>>;

    std::optional<Path> FindFile(const Path& folder, std::string_view name) const;
    Path RequireFile(const Path& folder, std::string_view name) const;
    Path RequireTable(std::string_view name) const;
    const Path& RequireTablesDir() const;

    mutable std::mutex _filesLock;
    mutable Formats::IO::CaseInsensitivePath _files;

    Base::Lazy<GameData::Scenes::SceneLibrary> _scenes;
    Base::Lazy<GameData::Scenes::SectionLibrary> _sections;
    Base::Lazy<GameData::Actors::ActorCatalog> _actors;
    Base::Lazy<Tables::NpcTable> _npcs;
    Base::Lazy<Tables::PlayerAttribTable> _playerAttribs;
    Base::Lazy<Tables::ExpTable> _experience;
    Base::Lazy<Tables::MissionTable> _missions;
    Base::Lazy<Tables::FubenSceneTable> _fubenScenes;
    Base::Lazy<Tables::CircleTaskTable> _circleTasks;
    Base::Lazy<Tables::MissionCueSteps> _missionSteps;

    mutable std::mutex _mapsLock;
    mutable std::map<std::string, std::shared_ptr<LazyMap>, Base::LessIgnoreCase> _maps;    // by path
};

}
