/*
 * Describes the table of the seasons as structs, with the same Fields scheme as the other tables,
 * and declares the lookups on it. The records are in TalvorSeasonsFile. The points per event are
 * not, because their keys are names that differ from list to list: Parse gathers them separately,
 * and Xp and Points return them.
 */
#pragma once

#include "Features/Season/TalvorData.h"

// The table of the seasons: their names, the card, the rank lists and what they give.
namespace Zelk::Talvor {

struct TalvorSeasonDef {
    uint16_t id = 0;
    std::string name, theme, start;
    bool test = false;

    static void Fields(auto visit)
    {
        visit("id", &TalvorSeasonDef::id);
        visit("name", &TalvorSeasonDef::name);
        visit("theme", &TalvorSeasonDef::theme);
        visit("start", &TalvorSeasonDef::start);
        visit("test", &TalvorSeasonDef::test);
    }
};

// Tier and path together pick a row, and the first that fits is taken.
struct TalvorCardRewardDef {
    int32_t tier = 0;
    std::string path;    // "free" or "plat"
    bool showcase = false;
    TalvorRewardDef reward;
    // This is added to the reward and does not replace it.
    TalvorRewardDef seasonFallback;    // given instead of a frame or badge of another season
    // 0 stands for no look, and a frame or badge of another season is set to it. The title is left
    // as it is.
    int32_t badge = 0, frame = 0, title = 0;
    bool operator==(const TalvorCardRewardDef&) const = default;

    static void Fields(auto visit)
    {
        visit("tier", &TalvorCardRewardDef::tier);
        visit("path", &TalvorCardRewardDef::path);
        visit("showcase", &TalvorCardRewardDef::showcase);
        visit("reward", &TalvorCardRewardDef::reward);
        visit("seasonFallback", &TalvorCardRewardDef::seasonFallback);
        visit("badge", &TalvorCardRewardDef::badge);
        visit("frame", &TalvorCardRewardDef::frame);
        visit("title", &TalvorCardRewardDef::title);
    }
};

struct TalvorCardDef {
    int32_t tiers = 0, xpPerTier = 0, dailyXpCap = 0;
    std::vector<TalvorCardRewardDef> rewards;

    static void Fields(auto visit)
    {
        visit("tiers", &TalvorCardDef::tiers);
        visit("xpPerTier", &TalvorCardDef::xpPerTier);
        visit("dailyXpCap", &TalvorCardDef::dailyXpCap);
        visit("rewards", &TalvorCardDef::rewards);
    }
};

// The points in the same object have no member here. Parse finds them by the text, which must give
// id, key and points in this order.
struct TalvorSeasonListDef {
    int32_t id = 0;
    std::string key;

    static void Fields(auto visit)
    {
        visit("id", &TalvorSeasonListDef::id);
        visit("key", &TalvorSeasonListDef::key);
    }
};

struct TalvorEndRewardDef {
    int32_t list = 0;
    // The spans overlap: with tops 3 and 10, rank 2 lies in both, and EndRewards puts the row with
    // 3 first.
    int32_t top = 0;    // for the ranks 1 to this one
    int32_t title = 0, frame = 0, badge = 0;

    static void Fields(auto visit)
    {
        visit("list", &TalvorEndRewardDef::list);
        visit("top", &TalvorEndRewardDef::top);
        visit("title", &TalvorEndRewardDef::title);
        visit("frame", &TalvorEndRewardDef::frame);
        visit("badge", &TalvorEndRewardDef::badge);
    }
};

struct TalvorSeasonsFile {
    int32_t version = 0, lengthDays = 0, claimDays = 0;
    std::vector<TalvorSeasonDef> seasons;
    TalvorCardDef card;
    std::vector<TalvorSeasonListDef> lists;
    std::vector<TalvorEndRewardDef> endRewards;

    static void Fields(auto visit)
    {
        visit("version", &TalvorSeasonsFile::version);
        visit("lengthDays", &TalvorSeasonsFile::lengthDays);
        visit("claimDays", &TalvorSeasonsFile::claimDays);
        visit("seasons", &TalvorSeasonsFile::seasons);
        visit("card", &TalvorSeasonsFile::card);
        visit("lists", &TalvorSeasonsFile::lists);
        visit("endRewards", &TalvorSeasonsFile::endRewards);
    }
};

namespace TalvorSeasonData {

using PointsTable = std::vector<std::pair<std::string, int32_t>>;    // by the names of events, in the file's order

const TalvorSeasonsFile& File();
// Reads the file again even if the tables are already there.
void Load();
// Pointers and references returned earlier lead into the old tables and must not be used
// afterwards.
void Parse(std::string_view json);    // replaces all that was read

const PointsTable& Xp();
// A list that is not known gives an empty table.
const PointsTable& Points(int32_t list);

const TalvorSeasonDef* Season(uint16_t id);
// The row as written, whatever season its looks belong to, or null when there is none.
const TalvorCardRewardDef* Reward(int32_t tier, std::string_view path);
// This is a copy, so it outlives a new Parse.
std::optional<TalvorCardRewardDef> Reward(int32_t tier, std::string_view path, int32_t season);    // as that season gives it
// The flag chooses where the id is looked up: true among the frames, false among the badges. An id
// or season below 1 gives false.
bool OtherSeasonLook(bool frame, int32_t id, int32_t season);

// With season 0, no look is taken out.
std::vector<TalvorEndRewardDef> EndRewards(int32_t list, int32_t season = 0);    // the best ranks first
int32_t TopOfTitle(int32_t title);                                               // 0: no rank gives it

struct Range {
    int32_t Min = 0, Max = 0;
};
// Tasks without a positive seasonXp are passed over. If none has one, both ends are 0.
Range TaskXp(const TalvorTasksFile& tasks = TalvorData::Tasks());

}

}
