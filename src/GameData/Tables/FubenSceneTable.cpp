/*
 * Loads the dungeons and the optional limits of share groups, and finds a dungeon through maps
 * from its table index or its scene. The maps hold line numbers in Rows and are filled by the
 * constructor alone, so Rows must not be reordered or shortened afterwards. Limits are kept apart
 * from the rows, by share group.
 */
#include "GameData/Tables/FubenSceneTable.h"

#include "Base/Files.h"

namespace Zelk::GameData::Tables {

namespace {

using Row = FubenSceneRow;
using Columns =
    RowColumns<Row, Cell<&Row::TableIndex, 0>, Cell<&Row::SceneId, 1>, Cell<&Row::Group, 2>, Cell<&Row::NameTextId, 3>,
               Cell<&Row::MinLevel, 6>, Cell<&Row::MaxLevel, 11>, Cell<&Row::TeamMode, 12>, Cell<&Row::EnterX, 13>,
               Cell<&Row::EnterZ, 14>, Cell<&Row::EnterDir, 15>, Cell<&Row::NeedItem, 16>, Cell<&Row::NeedMission, 17>,
               Cell<&Row::DailyCount, 18>, Cell<&Row::ShareGroup, 19>, Cell<&Row::TransportType, 20>, Cell<&Row::Money, 21>,
               Cell<&Row::FubenLevel, 22>, Cell<&Row::LiveSeconds, 23>>;

const FubenSceneRow* RowAt(const std::vector<FubenSceneRow>& rows, const std::unordered_map<int32_t, int32_t>& lines, int32_t key)
{
    const auto line = lines.find(key);
    return line == lines.end() ? nullptr : &rows[line->second];
}

}

FubenSceneRow FubenSceneRow::Read(const ExcelBinTable& table, int32_t row) { return Columns::Read(table, row); }

std::string FubenSceneRow::ToString() const { return Columns::Show(*this); }

FubenSceneTable FubenSceneTable::Load(const std::filesystem::path& tablePath,
                                      const std::optional<std::filesystem::path>& attributePath)
{
    std::vector<FubenSceneRow> rows = ReadRows<FubenSceneRow>(ExcelBinTable::Load(tablePath));
    Limits limits;
    // Without a path or a file the limits stay empty, and ShareLimit then gives nothing for each
    // group.
    if (attributePath && Base::Files::Exists(*attributePath)) {
        const ExcelBinTable table = ExcelBinTable::Load(*attributePath);
        for (int32_t r = 0; r < table.RowCount(); r++)
            limits.emplace_back(table.GetInt(r, 0, -1), table.GetInt(r, 1, -1));
    }
    return FubenSceneTable(std::move(rows), limits);
}

FubenSceneTable::FubenSceneTable(std::vector<FubenSceneRow> rows, const Limits& shareLimits) : Rows(std::move(rows))
{
    for (int32_t line = 0; line < Count(); line++) {
        // Here and for the scenes emplace keeps the first of several rows with the same key.
        _byIndex.emplace(Rows[line].TableIndex, line);
        // A row without a scene is left out, or else ForScene(-1) would find it.
        if (Rows[line].SceneId >= 0)
            _byScene.emplace(Rows[line].SceneId, line);
    }
    for (const auto& [group, limit] : shareLimits)
        _limits[group] = limit;
}

const FubenSceneRow* FubenSceneTable::ByIndex(int32_t tableIndex) const { return RowAt(Rows, _byIndex, tableIndex); }

const FubenSceneRow* FubenSceneTable::ForScene(int32_t sceneId) const { return RowAt(Rows, _byScene, sceneId); }

std::optional<int32_t> FubenSceneTable::ShareLimit(int32_t shareGroup) const
{
    const auto limit = _limits.find(shareGroup);
    // A negative limit means none, and so does an absent cell, which Load reads as -1. A limit of
    // 0 is returned as 0.
    return limit == _limits.end() || limit->second < 0 ? std::nullopt : std::optional(limit->second);
}

}
