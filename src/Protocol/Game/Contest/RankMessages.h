#pragma once

#include "Protocol/Game/Social/CorpsMessages.h"

// Rank lists. Only the pages of the guilds stand here; the other lists are not built yet.
namespace Zelk::Protocol::Game {

namespace RankLimits {
constexpr int32_t CorpsPageSize = 14;
}

namespace RankMessages {

SPackMessage CorpsPage(int32_t page, int32_t totalPages, const std::vector<CorpsPageRow>& rows);
CorpsList<CorpsPageRow> ParseCorpsPage(std::string_view data);    // its version is the number of the page

}

}
