#pragma once

#include <cstdint>
#include <string>

namespace Zelk::Economy {

/// Items and money as the server counts them. Only the line about money stands here; the rest is not built yet.
class ZelkEcoItems {
public:
    static std::string MoneyLine(int64_t money, int64_t freeMoney);    // what came or went, as a game text; empty for nothing
};

}
