#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace Zelk::GameData::Scenes {

/// Joins a pin (a gate) of one scene with a pin of another.
struct SceneLink {
    uint32_t Version = 0;
    uint32_t RemoteSceneId = 0;
    uint32_t RemotePin = 0;
    uint32_t LocalPin = 0;
    int32_t LinkDir = -1;    // 0..3, -1 for none
    bool NoEntry = false;
};

struct SceneInfo {
    uint32_t Id = 0;
    std::string EntryName;
    uint32_t Version = 0;
    std::string MapFileName;    // may hold folders
    uint32_t Flag = 0;
    std::string ErIndex;
    uint32_t NameTextId = 0;
    int32_t DefaultCountryId = 0;
    std::vector<SceneLink> Links;
    uint32_t ParentSectionId = 0;
    int32_t SceneType = 0;
    uint32_t ScenePara = 0;

    std::string MapBaseName() const;          // without folders
    std::string ServerMapFileName() const;    // "town.smp" for "Map\\Town.MAP"
    std::string ToString() const;
};

/// The scenes of the world as the server numbers them (`Scene.idx`). Never changes; safe to read from any thread.
class SceneLibrary {
public:
    static constexpr uint32_t MaxVersion = 6;
    static constexpr int32_t AzimuthDirCount = 4;

    static SceneLibrary Load(const std::filesystem::path& sceneIdxPath);
    static SceneInfo Parse(std::string_view payload, uint32_t id, std::string_view entryName);
    explicit SceneLibrary(std::vector<SceneInfo> scenes);

    const std::vector<SceneInfo>& Scenes() const { return _scenes; }    // in library order, those with a repeated id too
    const SceneInfo* Find(uint32_t sceneId) const;                      // the first one, or null
    const SceneInfo& Get(uint32_t sceneId) const;                       // throws MissingKey

private:
    std::vector<SceneInfo> _scenes;
    std::unordered_map<uint32_t, size_t> _byId;
};

}
