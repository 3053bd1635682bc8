#pragma once

#include "GameData/Tables/KeyedTable.h"

#include <optional>

namespace Zelk::GameData::Tables {

/// A dungeon: its scene, who may enter, and where.
struct FubenSceneRow {
    int32_t TableIndex = -1;
    int32_t SceneId = -1;
    int32_t Group = -1;
    int32_t NameTextId = -1;
    int32_t MinLevel = -1;
    int32_t MaxLevel = -1;
    int32_t TeamMode = 1;
    float EnterX = 0;
    float EnterZ = 0;
    float EnterDir = 0;
    int32_t NeedItem = -1;
    int32_t NeedMission = -1;
    int32_t DailyCount = -1;
    int32_t ShareGroup = -1;    // dungeons that share one daily limit
    int32_t TransportType = -1;
    int32_t Money = -1;
    int32_t FubenLevel = -1;
    int32_t LiveSeconds = -1;

    static FubenSceneRow Read(const ExcelBinTable& table, int32_t row);
    bool operator==(const FubenSceneRow&) const = default;
    std::string ToString() const;
};

/// The dungeons (`FubenSceneTable.bin`) and the daily limits that some of them share (`FubenAttribute.bin`).
class FubenSceneTable {
public:
    using Limits = std::vector<std::pair<int32_t, int32_t>>;    // share group and limit; a later one replaces an earlier one

    static FubenSceneTable Load(const std::filesystem::path& tablePath,
                                const std::optional<std::filesystem::path>& attributePath = {});    // may be missing
    explicit FubenSceneTable(std::vector<FubenSceneRow> rows, const Limits& shareLimits = {});

    std::vector<FubenSceneRow> Rows;

    int32_t Count() const { return int32_t(Rows.size()); }
    const FubenSceneRow* ByIndex(int32_t tableIndex) const;
    const FubenSceneRow* ForScene(int32_t sceneId) const;    // the first dungeon there
    std::optional<int32_t> ShareLimit(int32_t shareGroup) const;

private:
    std::unordered_map<int32_t, int32_t> _byIndex;
    std::unordered_map<int32_t, int32_t> _byScene;
    std::unordered_map<int32_t, int32_t> _limits;
};

}
