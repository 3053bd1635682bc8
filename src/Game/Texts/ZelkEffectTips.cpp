/*
 * Finds the ids of the words around an item effect's value and turns such an id into text through
 * ZelkTexts. The first call that needs the table reads it from the client's file. The table is
 * then kept, and so is a failure, until SetTable clears both.
 */
#include "Game/Texts/ZelkEffectTips.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Texts/ZelkTexts.h"
#include "GameData/Tables/ExcelBinTable.h"

namespace Zelk::Game {

namespace {

std::optional<ZelkEffectTips::Table> table;

ZelkEffectTips::Table ReadFile()
{
    const std::string relative = std::string("erdata/Data/") + ZelkEffectTips::FileName;
    const auto file =
        GameData::Tables::ExcelBinTable::Load(ZelkClientData::Find(relative).value_or(ZelkClientData::Folder() + "/" + relative));
    ZelkEffectTips::Table rows;
    // Column 0 is the effect, 1 the suffix and 2 the prefix. When an effect comes twice, insert
    // keeps the first row.
    for (int32_t row = 0; row < file.RowCount(); row++)
        rows.insert({file.GetInt(row, 0, -1), {file.GetInt(row, 1, -1), file.GetInt(row, 2, -1)}});
    return rows;
}

}

const ZelkEffectTips::Table* ZelkEffectTips::Rows()
{
    if (!table && !Error) {
        try {
            table = ReadFile();
        } catch (const std::exception& error) {
            Error = std::string("EffectTooltips.bin okunamadı: ") + error.what();
            Base::Log::Warning("[ZELK-SYS] {0}", *Error);
        }
    }
    return table ? &*table : nullptr;
}

bool ZelkEffectTips::TryGet(int32_t effectId, int32_t& prefixId, int32_t& suffixId)
{
    prefixId = suffixId = 0;
    const Table* rows = Rows();
    if (!rows || !rows->contains(effectId))
        return false;
    prefixId = rows->at(effectId).Prefix;
    suffixId = rows->at(effectId).Suffix;
    return true;
}

// Ids of 0 or less end here: the cast would turn -1 into 4294967295.
std::string ZelkEffectTips::Text(int32_t id) { return id > 0 ? ZelkTexts::TryGet(uint32_t(id)).value_or("") : ""; }

void ZelkEffectTips::SetTable(const std::optional<std::vector<std::array<int32_t, 3>>>& rows)
{
    // With Error gone too, the next Rows after a call without rows reads the file again. Pointers
    // that Rows gave out before are no longer valid.
    Error.reset();
    table.reset();
    if (!rows)
        return;
    table.emplace();
    for (const auto& [effect, suffix, prefix] : *rows)
        table->insert({effect, {suffix, prefix}});
}

}
