/*
 * Turns table rows and the season's counts into the list of dungeons the window shows, and makes
 * its short texts. Build copies each row into an item, lays the season's numbers over it, then
 * settles lock and chip before sorting. Left and TotalLeft work out the remaining entries, with
 * None standing for no limit and -1 for nothing counted. The remaining functions keep no state and
 * work on plain text or numbers, so they can be called in any order.
 */
#include "UI/Activity/ZelkW5DungeonsModel.h"

#include "Base/Regex.h"
#include "Base/Text.h"
#include "Base/Turkish.h"
#include "Engine/Ui/Group.h"

#include <cmath>

namespace Zelk::UI::ZelkW5DungeonsModel {

using Base::Regex;

namespace {

// Picture names by scene id, looked up in ItemOf; card and detail pictures put their own prefix
// before the name.
const std::map<int32_t, const char*> ArtOf = {{30, "kasifler_yolu"},    {38, "bambu_ormani"},    {39, "kaplan_dagi"},
                                              {40, "xueshen_yolu"},     {41, "yuce_tapinak"},    {62, "vahsi_ruh_batakligi"},
                                              {64, "dipsiz_kuyu"},      {77, "tutsak_tanrilar"}, {78, "issiz_mezarlik"},
                                              {116, "kara_buyu_tepesi"}};

// Fills an item from the table alone; these values stand unless Count replaces them. A negative
// price becomes 0, and a daily count of 0 or less means no limit.
DgItem ItemOf(const FubenSceneRow& row, const Input& input)
{
    DgItem item;
    item.Row = row;
    item.Scene = row.SceneId;
    item.TableIndex = row.TableIndex;
    item.MinLevel = row.MinLevel;
    item.TeamMode = row.TeamMode;
    item.Seconds = row.LiveSeconds;
    item.Fee = item.TableFee = std::max(0, row.Money);
    item.Limit = row.DailyCount > 0 ? row.DailyCount : None;
    item.Key = Base::Format("z{0}", row.TableIndex);
    item.Name = input.NameOf(row);
    std::tie(item.Stars, item.Desc) = input.InfoOf(row);
    // The clamp has to follow the tie above, which writes the raw star number.
    item.Stars = std::clamp(item.Stars, 0, 4);
    item.ArtKey = ArtOf.contains(row.SceneId) ? ArtOf.at(row.SceneId) : "";
    return item;
}

// Lays the season's numbers over the table's. TableFee stays as it was, so that the detail page
// can compare both prices.
void Count(DgItem& item, const Protocol::Game::TalvorDungeonRow& season)
{
    item.Known = true;
    item.Today = season.Today;
    item.Limit = season.Limit;
    item.GroupLeft = season.GroupLeft;
    item.Fee = season.Fee;
    item.Flags = season.Flags;
    item.Left = Left(item.Today, item.Limit, item.GroupLeft);
    // A limit of 0 is tested first because Left is 0 for it too, and the dungeon would otherwise
    // read as done. A Left of -1 counts as open.
    item.State = item.Limit == 0 ? DgState::Closed : item.Left == 0 ? DgState::Done : DgState::Open;
}

}

std::vector<DgItem> Build(const Input& input)
{
    std::vector<DgItem> items;
    for (const FubenSceneRow& row : input.Rows) {
        DgItem& item = items.emplace_back(ItemOf(row, input));
        if (const auto season = input.Data.find(uint16_t(row.SceneId)); season != input.Data.end())
            Count(item, season->second);
        // Runs after Count, so a lock replaces open, done and closed alike, and a locked dungeon
        // gets no chip. Level 0 locks nothing, and a MaxLevel of 0 sets no upper bound.
        if (input.Level > 0 && (input.Level < row.MinLevel || (row.MaxLevel > 0 && input.Level > row.MaxLevel)))
            item.State = DgState::Locked;
        else if (item.Known)
            item.Chip = Chip(item.Today, item.Limit);
        // Read only now, since the lock above may have replaced Done.
        item.ChipDone = item.State == DgState::Done;
    }
    std::ranges::stable_sort(items, {},
                             [](const DgItem& item) { return std::tuple(item.MinLevel, item.Scene, item.TableIndex); });
    return items;
}

// With limit 3, today 1 and a group with 1 left, the result is min(2, 1) = 1. A groupLeft of None
// is 255, so the minimum then keeps the dungeon's own 2.
int32_t Left(int32_t today, int32_t limit, int32_t groupLeft)
{
    if (limit == None)
        return groupLeft == None ? -1 : groupLeft;
    return std::min(std::max(0, limit - today), groupLeft);
}

// Sums the remaining entries without counting a shared allowance twice. Two dungeons of one group
// with 1 and 3 of their own left and 3 shared give min(4, 3) = 3.
int32_t TotalLeft(const std::vector<DgItem>& items)
{
    struct Group {
        int32_t Shared;
        std::optional<int32_t> Own = {};    // none: no dungeon of it has a limit
    };
    std::map<int32_t, Group> groups;
    for (const DgItem& item : items) {
        if (!item.Known || item.State == DgState::Locked || item.Limit == 0)
            continue;
        // A dungeon without a shared count gets a group of its own under ~Scene, which is negative
        // for scene ids from 0 up and so can't meet a share group numbered from 0 up. The first
        // dungeon of a group sets its Shared; emplace leaves it alone afterwards.
        Group& group =
            groups.emplace(item.GroupLeft != None ? item.Row.ShareGroup : ~item.Scene, Group{item.GroupLeft}).first->second;
        if (item.Limit != None)
            group.Own = group.Own.value_or(0) + std::max(0, item.Limit - item.Today);
    }
    int32_t total = -1;
    // Groups with neither kind of limit add nothing; if there are no others, the total stays -1.
    for (const auto& [key, group] : groups)
        if (group.Own || group.Shared != None)
            total = std::max(0, total) + std::min(group.Own.value_or(INT32_MAX), group.Shared == None ? INT32_MAX : group.Shared);
    return total;
}

bool InTab(const DgItem& item, int32_t tab) { return tab == 1 ? item.State == DgState::Open : tab != 2 || item.TeamOk(); }
std::string Chip(int32_t today, int32_t limit)
{
    return limit == None ? T("CHIP_N", today) : limit < 1 ? "" : T("CHIP_NM", today, limit);
}

// The Turkish case ending depends on how the number is read aloud, so it is worked out from the
// level and passed beside it.
std::string LockText(int32_t level) { return T("LOCK", level, Base::Turkish::Locative(level)); }
std::string LimitText(int32_t limit) { return limit == None ? T("LIMIT_NONE") : std::to_string(limit); }
std::string Hours(int32_t seconds)
{
    // Whole hours are shown as hours, anything else as minutes rounded up: 7200 gives 2 hours,
    // 5400 gives 90 minutes, 61 gives 2 minutes.
    return seconds < 1 ? "" : seconds % 3600 ? T("MINUTES", (seconds - 1) / 60 + 1) : T("HOURS", seconds / 3600);
}

std::string ModeText(int32_t mode, bool lower)
{
    const std::string text = T(mode == 0 ? "MODE_SOLO" : mode == 1 ? "MODE_TEAM" : "MODE_BOTH");
    return lower ? Base::Turkish::ToLower(text) : text;
}

// Tags go first, since removing them can leave two blanks side by side for the next step to join.
// "Amaç : <b>Ruhu</b> , yen" loses its tags, then its heading up to the colon, then the blank
// before the comma: "Ruhu, yen".
std::string CleanDesc(std::string_view text)
{
    static const Regex tag("<[^>]*>"), blanks(R"(\s+)"), heading(R"(^[^.:]{1,47}:\s*)"), blankBeforeSign(R"(\s+([,.:]))");
    const std::string line(Base::Trim(blanks.Replace(tag.Replace(text, ""), " ")));
    return blankBeforeSign.Replace(heading.Replace(line, ""), "$1");
}

std::vector<std::string> Rewards(std::string_view description)
{
    // The comma with "ve" comes first among the separators; otherwise ", ve " would split at the
    // comma and leave "ve" in the next phrase.
    static const Regex sentence(R"(keserek\s+(.+?)\s+kazanab[iİ]l[iİ]rs[iİ]n[iİ]z)", Regex::IgnoreCase),
        between(R"(,\s*ve\s+|,\s*|\s+ve\s+)");
    const auto match = sentence.Find(description);
    const std::string list = match ? between.Replace(match->Groups[1], "\n") : "";
    std::vector<std::string> phrases;
    for (std::string_view piece : Base::Split(list, '\n')) {
        piece = Base::Trim(piece);
        // For a piece of nothing but signs, find_last_not_of gives npos, and npos + 1 is 0, so the
        // piece becomes empty and is dropped.
        piece = Base::Trim(piece.substr(0, piece.find_last_not_of(",.") + 1));
        if (!piece.empty())
            phrases.push_back(Base::Turkish::Capitalize(piece));
    }
    return phrases;
}

// The first word of the table found in the phrase wins, so its order decides when a phrase holds
// several. A phrase with none of them gets the equipment picture.
const char* RewardIcon(std::string_view phrase)
{
    constexpr std::pair<const char*, const char*> icons[] = {{"ekipman", "odul_ekipman"},
                                                             {"taş", "odul_tas"},
                                                             {"mühür", "odul_tas"},
                                                             {"tecrübe", "odul_tecrube"},
                                                             {"deneyim", "odul_tecrube"}};
    const std::string lower = Base::Turkish::ToLower(phrase);
    for (const auto& [word, icon] : icons)
        if (Base::Contains(lower, word))
            return icon;
    return "odul_ekipman";
}

}
