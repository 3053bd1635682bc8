#pragma once

#include "Game/Modules/ZelkModule.h"

#include <any>
#include <map>

namespace Zelk::Rank {

enum class RankList : int32_t { CorpsActivity = 10 };

struct ZelkRankEntry {
    int32_t Rank = 0;
    uint32_t Id = 0;
    std::string Name = {};
    int32_t Level = 0;
    int64_t Value = 0;
    std::string Leader = {};
    int64_t Time = 0;
    int32_t Members = 0, MaxMembers = 0;
    std::any Raw = {};    // the record as it came
};

struct ZelkRankBoard {
    std::vector<ZelkRankEntry> Rows;
    int32_t CurrentPage = 0, TotalPages = 0;
    bool Pending = false;
};

/// Rank lists. Only the pages of the guilds stand here; the rest is not built yet.
class ZelkRank : public Systems::ZelkModule {
public:
    using ZelkModule::ZelkModule;

    Base::Event<RankList> ListChanged;

    ZelkRankBoard& Board(RankList list) { return _boards[list]; }
    bool RequestCorpsPage(int32_t page, std::string& why);

protected:
    void OnEvent(const Net::NetEvent& e) override;

private:
    std::map<RankList, ZelkRankBoard> _boards;
};

}
