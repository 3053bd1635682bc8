/*
 * Reads the gatherable kinds from their packaged table once, on the first lookup, and answers
 * later lookups by id from that map, which then stays as it is.
 */
#include "Features/Travel/ZelkItemBoxTable.h"

#include "Features/Travel/PackagedTable.h"
#include "Game/Texts/ZelkTexts.h"

namespace Zelk::World::ZelkItemBoxTable {

const Row* Get(uint32_t id)
{
    static const auto rows = [] {
        std::map<uint32_t, Row> read;
        for (const Base::TextRow& row : Game::PackagedTable("Zelk/toplama_nesne"))
            if (const auto kind = row.UInt(0); kind && row.Count() >= 5)
                read[*kind] = {*kind, std::string(row.Text(1)), row.Long(2, 0), row.UInt(3, 0), row.Float(4, 1)};
        return read;
    }();
    const auto found = rows.find(id);
    return found == rows.end() ? nullptr : &found->second;
}

// An unknown id gives nullopt, while a known one whose text id lies outside 1 to 0xFFFFFFFE gives
// an empty name.
std::optional<std::string> NameOf(uint32_t id)
{
    const Row* row = Get(id);
    if (!row)
        return std::nullopt;
    return row->nameTextId < 1 || row->nameTextId > 0xFFFFFFFE ? "" : Game::ZelkTexts::TryGet(uint32_t(row->nameTextId));
}

}
