/*
 * Builds rank lists on request by mixing the world's players with made-up rivals, and gives titles
 * for places in the level lists. Ranked gathers, filters, sorts, cuts and numbers the people;
 * ByLevel narrows that to the level lists, and RowsOf turns entries into the rows of a message.
 * Apart from the titles a player has claimed nothing is stored here, so a place is worked out anew
 * whenever it is asked for. The level lists go out with a version computed from their content,
 * which spares sending one that the client already has.
 */
#include "Base/Files.h"
#include "Base/Format.h"
#include "GameData/Tables/RankPrizeTable.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Server/Character/Titles.h"
#include "Server/Contest/Battlefield.h"
#include "Server/Contest/Contests.h"
#include "Server/Contest/Soldiers.h"
#include "Server/Core/Company.h"
#include "Server/Guild/Guilds.h"
#include "Server/Social/People.h"

// The rank lists: made-up people, and the players who are here where they belong among them.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;
using Zelk::GameData::Tables::RankPrizeTable;

namespace {

constexpr int32_t Listed = 200;    // a place is one byte

// Place counts from 1 and stays 0 until Ranked has sorted and cut the list.
struct Entry {
    Rival Who;
    int64_t Value = 0;
    uint8_t Place = 0;
};

// Kept with the player's own data. It holds titles, not lists or places, so a title is given once
// however it was earned.
struct Claimed {
    std::set<int32_t> Titles;
};

/// What players are ranked by.
struct By {
    // One less than the level, so that the made-up values, which fall to 0, end at level 1.
    // Whoever shows or compares it as a level must add the 1 again.
    static int64_t Level(Player& player) { return player.Who.Level - 1; }
    static int64_t Money(Player& player) { return player.Who.FreeMoney; }
    static int64_t Honour(Player& player) { return Contests::Honour(player); }
    static int64_t Renown(Player& player) { return Contests::Renown(player); }
};

/// Everybody who has any of it. The made-up ones' values fall evenly from `best` to nothing.
std::vector<Entry> Ranked(const Player& player, int64_t (*valueOf)(Player&), int64_t best, int32_t most, int32_t firstRival = 0,
                          int32_t profession = -1)
{
    std::vector<Entry> entries;
    // Players go in before the made-up ones; the stable sort below then puts them first among
    // equal values.
    for (Player* const each : player.World.Players())
        if (const int64_t value = valueOf(*each); value > 0 && !IsCompany(*each) && !Soldiers::Is(*each))
            entries.push_back({{each->Who.Name, each->Who.GlobalId, uint8_t(each->Who.Profession)}, value});
    // A list for one profession starts from 200 made-up people, because the filter below throws
    // out those of the other professions.
    const int32_t count = profession < 0 ? most : Listed;
    // Equal steps down to exactly 0: with best 1900 and 20 people the values are 1900, 1800 and so
    // on, a step of 100. The count must be at least 2, since it is divided by one less.
    for (int32_t i = 0; i < count; i++)
        entries.push_back({RivalAt(firstRival + i), best - best * i / (count - 1)});
    std::erase_if(entries, [&](const Entry& entry) {
        return profession >= 0 && RankProfession::IndexOf(entry.Who.Profession) != profession;
    });
    std::ranges::stable_sort(entries, std::greater(), &Entry::Value);
    // Cut before numbering. The list may be shorter than most, and is never padded.
    entries.resize(std::min(entries.size(), size_t(most)));
    for (size_t i = 0; i < entries.size(); i++)
        entries[i].Place = uint8_t(i + 1);
    return entries;
}

template <typename Make>
auto RowsOf(const std::vector<Entry>& entries, Make make)
{
    // The row type is taken from what make returns. decltype does not evaluate entries[0], so an
    // empty list is fine.
    std::vector<decltype(make(entries[0]))> rows;
    std::ranges::transform(entries, std::back_inserter(rows), make);
    return rows;
}

std::vector<Entry> ByLevel(const Player& player, int32_t profession = -1)
{
    const size_t most = profession < 0 ? RankLimits::TopNum : RankLimits::ProfTopNum;
    // Asks for the full 200 first and cuts to the size of the wanted list only after the low
    // levels are out.
    std::vector<Entry> entries = Ranked(player, By::Level, player.World.Rows.LevelLimit - 1, Listed, 0, profession);
    // The list is sorted, so this takes entries off its end and the places already given stay
    // without gaps.
    std::erase_if(entries, [](const Entry& entry) { return entry.Value + 1 < RankLimits::MinLevel; });
    entries.resize(std::min(entries.size(), most));
    return entries;
}

// For lists that are not ordered by level. A made-up person's level comes from his id, so it is
// the same at each request: id 10 gives 70 % 19 = 13 above MinLevel, and the most is 18 above.
uint8_t LevelOf(const Player& player, const Entry& entry)
{
    const Player* const real = People::Here(player.World, entry.Who.Id);
    return uint8_t(real ? real->Who.Level : RankLimits::MinLevel + int32_t(entry.Who.Id * 7 % 19));
}

// A player's real record, or one made up from value and place: 5200 at place 1 gives 86 won and 3
// + 1 = 4 lost.
Duels DuelsOf(const GameWorld& world, const Entry& entry)
{
    const Player* const real = People::Here(world, entry.Who.Id);
    return real ? real->Who.More.Get<Duels>() : Duels{uint32_t(entry.Value / 60), 3u + entry.Place % 11};
}

int32_t OwnLevelPlace(const Player& player, int32_t profession = -1)    // 0: not listed
{
    // Searched in the list as it is sent, so the place agrees with what the client shows. In the
    // list of another profession the player has been filtered out and gets 0.
    const auto entries = ByLevel(player, profession);
    const auto own = std::ranges::find(entries, player.Who.GlobalId, [](const Entry& entry) { return entry.Who.Id; });
    return own == entries.end() ? 0 : own->Place;
}

std::vector<RankCorpsRow> GuildRows(Player& player)
{
    constexpr int64_t Day = 86400;
    std::vector<RankCorpsRow> rows;
    // These guilds have the same ids, names, leaders and levels as RivalKing gives them in
    // Sieges.cpp; a change here belongs there too, or the two screens disagree.
    for (int32_t i = 0; i < RankLimits::CorpsTopNum; i++)
        rows.push_back({.Level = uint8_t(5 - i / 5),
                        .CorpsId = GuildIdAt(i),
                        .Score = 48000 - 2300 * i,
                        .CreateTime = Guilds::Today() - Day * (400 - 17 * i),
                        .Name = GuildNameAt(i),
                        .Leader = RivalAt(40 + i).Name});
    // The asking player's guild is the one real guild in the list. At level 5 it scores 45000,
    // which falls between the made-up 45700 and 43400 and makes it third.
    if (const Guild* own = Guilds::Of(player))
        rows.push_back({.Level = uint8_t(own->Info.Level),
                        .CorpsId = own->Info.CorpsId,
                        .Score = 9000 * own->Info.Level,
                        .CreateTime = own->Info.CreateTime,
                        .Name = own->Info.Name,
                        .Leader = own->Info.LeaderName});
    std::ranges::stable_sort(rows, std::greater(), &RankCorpsRow::Score);
    // There are at least this many rows already, so this can only drop the last one when the
    // player's guild was added.
    rows.resize(RankLimits::CorpsTopNum);
    for (size_t i = 0; i < rows.size(); i++)
        rows[i].Index = uint8_t(i + 1);
    return rows;
}

/// Another one for each other list.
int32_t VersionOf(const std::vector<Entry>& entries)
{
    // Depends on the order as well as on ids and values. The arithmetic is unsigned, so overflow
    // wraps. One entry with id 2 and value 5 gives 2 * 31 + 5 = 67, sent as 33.
    uint32_t version = 0;
    for (const Entry& entry : entries)
        version = (version * 31 + entry.Who.Id) * 31 + uint32_t(entry.Value);
    return int32_t(version >> 1);    // -1 would ask for the list in any case
}

void OnList(Player& player, const HPackMessage& message)
{
    const RankRequest request = *RankRequest::Parse(message);
    // Means something only when IsProf holds for the request; elsewhere it is not used.
    const int32_t profession = request.Op - RankOp::Prof1;
    // Needed before the branches, because the version comes from it.
    const std::vector<Entry> byLevel = ByLevel(player, RankOp::IsProf(request.Op) ? profession : -1);
    const int32_t version = VersionOf(byLevel);
    if (request.Op == ZcRankMessages::OpRealTime) {
        Battlefield::SendReport(player);
    } else if (request.Op == RankOp::Level && request.Version != version) {
        // With an unchanged version none of the branches applies and nothing is sent. The
        // experience is made up from level and place, so that it falls in the order of the list:
        // level 10 at place 1 gives 81 * 950 + 199 = 77149.
        player.Send(RankMessages::Level(version, RowsOf(byLevel, [](const Entry& e) {
                                            return RankLevelRow{.Index = e.Place,
                                                                .Level = uint8_t(e.Value + 1),
                                                                .Pro = e.Who.Profession,
                                                                .RoleId = e.Who.Id,
                                                                .Exp = e.Value * e.Value * 950 + Listed - e.Place,
                                                                .Name = e.Who.Name};
                                        })));
    } else if (request.Op == RankOp::Money) {
        // Sent in full whatever version the client names. The made-up people start at the 30th, so
        // the list is not led by the same one as the level list.
        player.Send(RankMessages::Money(version,
                                        RowsOf(Ranked(player, By::Money, 98'765'432, RankLimits::TopNum, 30), [](const Entry& e) {
                                            return RankMoneyRow{.Index = e.Place,
                                                                .Pro = e.Who.Profession,
                                                                .RoleId = e.Who.Id,
                                                                .Money = uint32_t(e.Value),
                                                                .Name = e.Who.Name};
                                        })));
    } else if (RankOp::IsProf(request.Op) && request.Version == version) {
        // Unlike the level list, an unchanged profession list is answered, with a short message
        // instead of the rows.
        player.Send(RankMessages::ProfUnchanged(profession));
    } else if (RankOp::IsProf(request.Op)) {
        player.Send(RankMessages::Prof(
            profession, version, RowsOf(byLevel, [](const Entry& e) {
                return RankProfRow{.Index = e.Place, .Level = uint8_t(e.Value + 1), .RoleId = e.Who.Id, .Name = e.Who.Name};
            })));
    } else if (request.Op == RankOp::CorpsPower) {
        player.Send(RankMessages::CorpsPower(version, GuildRows(player)));
    }
}

void OnArenaList(Player& player, const HPackMessage&)
{
    constexpr int32_t ALeague = 900;
    player.Send(RankMessages::DragonTiger(
        RowsOf(Ranked(player, By::Honour, 5200, RankLimits::DragonTigerTopNum, 60), [&](const Entry& e) {
            // The league is one step for each 900 of honour, held at 5: 4499 gives 4, and from
            // 4500 on it stays 5.
            const Duels duels = DuelsOf(player.World, e);
            return RankDragonTigerRow{.Index = e.Place,
                                      .League = uint8_t(std::min<int64_t>(e.Value / ALeague, 5)),
                                      .Pro = e.Who.Profession,
                                      .Level = LevelOf(player, e),
                                      .RoleId = e.Who.Id,
                                      .Win = duels.Won,
                                      .Lose = duels.Lost,
                                      .Score = int32_t(e.Value),
                                      .Name = e.Who.Name};
        })));
}

void OnRenownList(Player& player, const HPackMessage&)
{
    player.Send(RankMessages::Reputation(1, RowsOf(Ranked(player, By::Renown, 1900, 20, 110), [&](const Entry& e) {
                                             return ReputationRankRow{.Rank = e.Place,
                                                                      .Level = LevelOf(player, e),
                                                                      .Profession = e.Who.Profession,
                                                                      .Gid = e.Who.Id,
                                                                      .Value = int32_t(e.Value),
                                                                      .Name = e.Who.Name};
                                         })));
}

/// The title that a place in the list earns; only the lists by level have any.
std::optional<int32_t> TitleFor(const Player& player, uint16_t list)
{
    constexpr int32_t ofAll = 2, ofFirstProfession = 10;
    const auto folder = player.World.Rows.Root / "erdata/Data";
    // List 2 is the one of all professions, and from 10 on each number stands for a profession: 12
    // asks for index 2. Other numbers give place 0 and so no title.
    const int32_t place = list == ofAll               ? OwnLevelPlace(player)
                          : list >= ofFirstProfession ? OwnLevelPlace(player, list - ofFirstProfession)
                                                      : 0;
    // Without the prize table in the data folder nobody is eligible, and Load is not tried.
    if (place == 0 || !Zelk::Base::Files::Exists(folder / RankPrizeTable::FileName))
        return std::nullopt;
    return RankPrizeTable::Load(folder).TitleFor(list, place);
}

void OnPrize(Player& player, const HPackMessage& request)
{
    // The client names just the list; the place is worked out here from the current standing.
    const auto title = TitleFor(player, request.Para1);
    if (!title)
        return player.Send(RankMessages::PrizeResult(RankPrizeResult::NotEligible));
    // insert both checks and records: second is false if the title was there already, so a
    // repeated request cannot give it twice.
    if (!player.Who.More.Get<Claimed>().Titles.insert(*title).second)
        return player.Send(RankMessages::PrizeResult(RankPrizeResult::AlreadyGot));
    Titles::Give(player, *title);
    player.Send(RankMessages::PrizeResult(RankPrizeResult::Given));
}

void OnRankCommand(Player& player, const GmWords&)
{
    // 0 means not listed, which has its own answer.
    const int32_t place = OwnLevelPlace(player);
    player.Tell(place ? Zelk::Base::Format("sıralama: seviye {0}. (listede {1} kişi)", place, ByLevel(player).size())
                      : "sıralama: seviye listede değil");
}

const Area ranks("Ranks", {.Requests = {{FmiCmd::FMI_CTOS_ER_HONOR_SORT_OP_MSG, OnList},
                                        {FmiCmd::FMI_CTOS_ER_DRAGONTIGER_SCORE_OP_MSG, OnArenaList},
                                        {FmiCmd::FMI_CTOS_ER_HONOR_REPUTATION_OP_MSG, OnRenownList},
                                        {RankLimits::FmiHonorSortGetPrize, OnPrize}},
                           .GmCommands = {{".rank", OnRankCommand}}});

}

}
