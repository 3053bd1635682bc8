#pragma once

#include <cstdint>

/// What this server's people say, as texts of the client (tools/SampleClient/data/Server/texts.tsv).
namespace Server::TextIds {

enum : uint32_t {
    Greeting = 50'000'001,
    News = 50'000'002,
    AskNews = 50'000'003,
    Farewell = 50'000'004,
    AskGoods = 50'000'005,
    Goods = 50'000'006,
};

}
