#pragma once

#include "Features/Season/TalvorData.h"

namespace Zelk::Talvor {

struct TalvorCorpsTierDef {
    uint8_t tier = 0;
    uint32_t points = 0;
    int64_t corpsMoney = 0;    // what the guild itself gets
    int32_t corpsPop = 0;
    TalvorRewardDef reward;    // of a member

    static void Fields(auto visit)
    {
        visit("tier", &TalvorCorpsTierDef::tier);
        visit("points", &TalvorCorpsTierDef::points);
        visit("corpsMoney", &TalvorCorpsTierDef::corpsMoney);
        visit("corpsPop", &TalvorCorpsTierDef::corpsPop);
        visit("reward", &TalvorCorpsTierDef::reward);
    }
};

struct TalvorCorpsBoardDef {
    uint16_t id = 0;
    std::string event;
    int32_t arg = -1;    // of the event; negative: any
    uint32_t target = 0;
    int32_t contribution = 0;    // for delivering it
    int32_t weight = 0;
    TalvorRewardDef reward;

    static void Fields(auto visit)
    {
        visit("id", &TalvorCorpsBoardDef::id);
        visit("event", &TalvorCorpsBoardDef::event);
        visit("arg", &TalvorCorpsBoardDef::arg);
        visit("target", &TalvorCorpsBoardDef::target);
        visit("contribution", &TalvorCorpsBoardDef::contribution);
        visit("weight", &TalvorCorpsBoardDef::weight);
        visit("reward", &TalvorCorpsBoardDef::reward);
    }
};

struct TalvorCorpsFile {
    int32_t version = 0;
    int32_t minContribution = 0, dailySlots = 0, perMember = 0;
    Base::OrderedMap<std::string, int32_t> contribution;    // what deeds outside the board earn, by their names
    std::vector<TalvorCorpsTierDef> tiers;
    std::vector<TalvorCorpsBoardDef> board;

    static void Fields(auto visit)
    {
        visit("version", &TalvorCorpsFile::version);
        visit("minContribution", &TalvorCorpsFile::minContribution);
        visit("dailySlots", &TalvorCorpsFile::dailySlots);
        visit("perMember", &TalvorCorpsFile::perMember);
        visit("contribution", &TalvorCorpsFile::contribution);
        visit("tiers", &TalvorCorpsFile::tiers);
        visit("board", &TalvorCorpsFile::board);
    }
};

/// The table of the guild's tiers and board tasks.
namespace TalvorCorpsData {

const TalvorCorpsFile& File();    // read once

// Null when there is no such row.
const TalvorCorpsTierDef* Tier(int32_t tier);
const TalvorCorpsBoardDef* Task(uint16_t id);

}

}
