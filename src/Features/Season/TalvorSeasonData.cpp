/*
 * Reads the table of the seasons and answers questions about it, taking out frames and badges that
 * belong to another season. Parse goes over the same text twice: the reader fills the records, and
 * regular expressions collect the points, which are kept beside them. The lookups reach this
 * shared state through Loaded, which reads it on first use.
 */
#include "Features/Season/TalvorSeasonData.h"

#include "Base/Find.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Features/Season/TalvorCollectionData.h"

namespace Zelk::Talvor::TalvorSeasonData {

using Base::Regex;

namespace {

struct Tables {
    TalvorSeasonsFile File;
    PointsTable Xp;
    std::map<int32_t, PointsTable> Points;
};
// Empty means not read yet. A missing file leaves empty tables in here instead, so it is not tried
// again at every lookup.
std::optional<Tables> tables;

const Tables& Loaded()
{
    // Load ends in Parse, which fills the optional before it reads anything, so there is a value
    // below even when the file is broken.
    if (!tables)
        Load();
    return *tables;
}

PointsTable Pairs(std::string_view body)
{
    // Finds names with whole numbers: "a": 5, "b": -2 gives (a, 5) and (b, -2). A name that occurs
    // twice stays in the list twice.
    static const Regex pair(R"re("(\w+)"\s*:\s*(-?\d+))re");
    PointsTable pairs;
    for (const auto& match : pair.FindAll(body))
        pairs.emplace_back(match.Groups[1], Base::ParseInt(match.Groups[2]).value_or(0));
    return pairs;
}

TalvorRewardDef Merged(const TalvorRewardDef& reward, const TalvorRewardDef& more)
{
    TalvorRewardDef sum{reward.money + more.money, reward.exp + more.exp};
    for (const auto* const part : {&reward, &more})
        for (const TalvorItemDef& item : part->items) {
            // Counts of the same item are added up: 2 and 3 of item 7 become one entry of 5.
            // Entries with id 0 are left out.
            if (const auto same = std::ranges::find(sum.items, item.id, &TalvorItemDef::id); same != sum.items.end())
                same->count += item.count;
            else if (item.id != 0)
                sum.items.push_back(item);
        }
    return sum;
}

/// Whether there was a look of another season.
bool DropOtherLooks(auto& row, int32_t season)
{
    // Both are tested before the result is formed, so a foreign frame does not keep the badge from
    // being checked and cleared.
    const bool frame = OtherSeasonLook(true, row.frame, season), badge = OtherSeasonLook(false, row.badge, season);
    row.frame = frame ? 0 : row.frame;
    row.badge = badge ? 0 : row.badge;
    return frame || badge;
}

}

const TalvorSeasonsFile& File() { return Loaded().File; }

void Load()
{
    std::string text;
    try {
        text = TalvorData::Text("seasons").value_or("");
    } catch (const std::exception& error) {
        Base::Log::Warning("[TALVOR] seasons.json okunamadı: {0}", error.what());
    }
    // This runs after a failed read as well, with an empty text, so that the tables count as read.
    Parse(text);
}

void Parse(std::string_view json)
{
    // The keys of these two are free labels, which no record can name.
    static const Regex xp(R"re("xp"\s*:\s*\{([^{}]*)\})re");
    // Matches only objects that begin with id, key and points in this order. The points may hold
    // no further braces.
    static const Regex points(R"re(\{\s*"id"\s*:\s*(\d+)\s*,\s*"key"\s*:\s*"[^"]*"\s*,\s*"points"\s*:\s*\{([^{}]*)\})re");
    // The old tables go first, so an empty or broken text leaves none of their rows behind.
    tables.emplace();
    if (json.empty())
        return;
    try {
        // If this throws, File stays at its defaults, but the points below are still collected.
        tables->File = Engine::ReadText<TalvorSeasonsFile>(json, "seasons");
    } catch (const std::exception& error) {
        Base::Log::Warning("[TALVOR] seasons.json çözülemedi: {0}", error.what());
    }
    if (const auto match = xp.Find(json))
        tables->Xp = Pairs(match->Groups[1]);
    for (const auto& match : points.FindAll(json))
        tables->Points[Base::ParseInt(match.Groups[1]).value_or(0)] = Pairs(match.Groups[2]);
}

const PointsTable& Xp() { return Loaded().Xp; }

const PointsTable& Points(int32_t list)
{
    static const PointsTable none;
    // Loaded must run before the next line uses tables directly, since it may be what fills them.
    const auto found = Loaded().Points.find(list);
    return found == tables->Points.end() ? none : found->second;
}

const TalvorSeasonDef* Season(uint16_t id) { return Base::FindBy(File().seasons, &TalvorSeasonDef::id, id); }

const TalvorCardRewardDef* Reward(int32_t tier, std::string_view path)
{
    for (const TalvorCardRewardDef& row : File().card.rewards)
        if (row.tier == tier && row.path == path)
            return &row;
    return nullptr;
}

std::optional<TalvorCardRewardDef> Reward(int32_t tier, std::string_view path, int32_t season)
{
    const auto* const written = Reward(tier, path);
    if (!written)
        return std::nullopt;
    // The changes are made to a copy, and the table keeps the row as written.
    TalvorCardRewardDef row = *written;
    // The fallback is added once, even when both the frame and the badge were dropped.
    if (DropOtherLooks(row, season))
        row.reward = Merged(row.reward, row.seasonFallback);
    return row;
}

bool OtherSeasonLook(bool frame, int32_t id, int32_t season)
{
    if (id < 1 || season < 1)
        return false;
    // A look with no season of its own is never foreign. One of season 2 is foreign when asked
    // about for season 3.
    const auto other = [&](const auto* look) { return look && look->source.season > 0 && look->source.season != season; };
    return frame ? other(TalvorCollectionData::Frame(id)) : other(TalvorCollectionData::Badge(id));
}

std::vector<TalvorEndRewardDef> EndRewards(int32_t list, int32_t season)
{
    std::vector<TalvorEndRewardDef> rows;
    // emplace_back returns the new copy, so the looks are cleared there and not in the table. No
    // fallback is given for them here.
    for (const TalvorEndRewardDef& row : File().endRewards)
        if (row.list == list)
            DropOtherLooks(rows.emplace_back(row), season);
    // Rows with the same top keep the order of the file.
    std::ranges::stable_sort(rows, {}, &TalvorEndRewardDef::top);
    return rows;
}

// The smallest top over all lists: a title given for tops 10 and 3 yields 3.
int32_t TopOfTitle(int32_t title)
{
    std::optional<int32_t> top;
    for (const TalvorEndRewardDef& row : File().endRewards)
        if (row.title == title)
            top = std::min(row.top, top.value_or(row.top));
    return top.value_or(0);
}

Range TaskXp(const TalvorTasksFile& tasks)
{
    Range range;
    // A Min of 0 stands for no task so far, which works because only positive values get in.
    // Values 50 and then 20 give 50 to 50, then 20 to 50.
    for (const auto* const period : {&tasks.daily, &tasks.weekly})
        for (const TalvorTaskDef& task : *period)
            if (task.seasonXp > 0)
                range = {range.Min ? std::min(range.Min, task.seasonXp) : task.seasonXp, std::max(range.Max, task.seasonXp)};
    return range;
}

}
