/*
 * Looks up the boss type of an NPC in a client table that is read through a cache. A missing or
 * unreadable table is logged and leaves an empty optional, so callers get -1 instead of an
 * exception.
 */
#include "UI/Quests/ZelkW5NpcRank.h"

#include "Base/Log.h"
#include "Game/Client/ZelkClientData.h"
#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::UI {

using GameData::Tables::ExcelBinTable;
namespace ZelkClientData = Game::ZelkClientData;

namespace {

std::optional<ExcelBinTable> Read()
{
    const std::string name = "erdata/Data/NPC_NPC_YiBan.bin";
    try {
        if (const auto file = ZelkClientData::Find(name))
            return ExcelBinTable::Load(*file);
        Base::Log::Info("[W5-HUD] NPC tablosu yok (rütbe etiketi gösterilmez): {0}",
                        ZelkClientData::Folder().empty() ? "" : ZelkClientData::Folder() + "/" + name);
    } catch (const std::exception& error) {
        Base::Log::Warning("[W5-HUD] NPC tablosu okunamadı: {0}", error.what());
    }
    return std::nullopt;
}

}

int32_t ZelkW5NpcRank::BossType(uint32_t excelId)
{
    static ZelkClientData::Cached<std::optional<ExcelBinTable>> cached(Read);
    const auto& table = *cached;
    const auto row = table ? table->TryFindRowById(excelId) : std::nullopt;
    // No table, no such row and a cell for which GetInt falls back all end as -1, so callers can't
    // tell them apart.
    return row ? table->GetInt(*row, BossTypeColumn, -1) : -1;
}

}
