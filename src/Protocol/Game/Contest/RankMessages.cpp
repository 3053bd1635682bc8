#include "Protocol/Game/Contest/RankMessages.h"

namespace Zelk::Protocol::Game::RankMessages {

SPackMessage CorpsPage(int32_t page, int32_t totalPages, const std::vector<CorpsPageRow>& rows)
{
    using ArchiveExtensions::Pack;
    std::string data = Pack(uint8_t(0), page, uint16_t(rows.size()));
    for (const CorpsPageRow& row : rows)
        data += Pack(row.Index) + row.ToArray();
    return CorpsMessages::Ok(CorpsOp::AllCorpsPage, std::move(data), uint16_t(std::min<int32_t>(totalPages, UINT16_MAX)));
}

CorpsList<CorpsPageRow> ParseCorpsPage(std::string_view data)
{
    ArchiveReader r(data);
    r.U8();
    CorpsList<CorpsPageRow> page{r.I32()};
    page.Rows = FeatureWire::ReadList(r, r.U16(), [](ArchiveReader& from) {
        const uint16_t index = from.U16();
        CorpsPageRow row = CorpsPageRow::Read(from);
        row.Index = index;
        return row;
    });
    return page;
}

}
