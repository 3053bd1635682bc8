/*
 * Builds the season's rank lists afresh whenever they are asked for, and pays the end rewards from
 * them. Deeds add to a player's Points while the season is open; Standings joins those, or the
 * season XP, of the players in the world with the made-up rows of Rivals, then sorts and numbers
 * them. SendRanking cuts one page out of the result, and GiveEndRewards looks up the player's own
 * place in it.
 */
#include "Features/Season/TalvorSeasonData.h"
#include "Features/Season/TalvorSeasonRules.h"
#include "Protocol/Game/Season/TalvorProfileMessages.h"
#include "Server/Character/Titles.h"
#include "Server/Core/Player.h"
#include "Server/Guild/Guilds.h"
#include "Server/Season/Card.h"

// The season's rank lists: those who are in the game, among rivals who are made up. A test season has no rivals.
namespace Server::Season {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Talvor;
namespace List = TalvorSeasonList;

namespace {

using Points = std::array<uint32_t, List::Arena + 1>;    // by list
Points& PointsOf(Player& player) { return ThisSeason<Points>(player.World, player.Who.More); }

std::vector<TalvorRankRow> Rivals(uint8_t list, uint8_t profession)
{
    constexpr std::string_view First[] = {"Kara", "Ak", "Gök", "Demir", "Tan", "Ay", "Boz", "Er", "Gün"};
    constexpr std::string_view Second[] = {"han", "kurt", "tuğ", "doğan", "su"};
    constexpr std::string_view Guilds[] = {"Kızıl Sancak", "Yeşim Ejder", "Gece Yelleri", "Demir Kapı", "Ay Işığı", "Yedi Tepe"};
    constexpr uint8_t Classes[] = {0, 1, 2, 4, 5, 9, 10};
    constexpr uint32_t FirstId = 900'000, Best[] = {0, 2480, 1350, 41'200, 31'600};
    std::vector<TalvorRankRow> rows(list == List::Corps ? std::size(Guilds) : std::size(First) * std::size(Second));
    for (uint32_t i = 0; i < rows.size(); i++) {
        // Nine first halves and five second ones have no common factor, so 45 rows in a run give
        // 45 different names; the shift starts each list elsewhere among them.
        const uint32_t who = i + 7 * list;
        // The score falls with the row: row 0 has Best, row 4 has 6 / (6 + 4 + 2), half of it, so
        // 2480 becomes 1240.
        rows[i] = {.Id = FirstId + i,
                   .Name = list == List::Corps
                               ? std::string(Guilds[i])
                               : std::string(First[who % std::size(First)]).append(Second[who % std::size(Second)]),
                   .Score = Best[list] * 6 / (6 + i + i * i / 8),
                   .Profession = list == List::Profession ? profession : Classes[who % std::size(Classes)],
                   .Guild = std::string(who % 4 == 3 ? "" : Guilds[who % std::size(Guilds)])};
    }
    return rows;
}

uint32_t IdIn(uint8_t list, const Player& player)
{
    const Guild* const guild = Guilds::Of(player);
    // 0 stands for a player without a guild, whom Standings leaves out of the guild list.
    return list != List::Corps ? player.Who.GlobalId : guild ? guild->Info.CorpsId : 0;
}

std::vector<TalvorRankRow> Standings(Player& viewer, uint8_t list)
{
    auto rows = RunningOf(viewer.World).IsTest() ? std::vector<TalvorRankRow>() : Rivals(list, uint8_t(viewer.Who.Profession));
    for (Player* const player : viewer.World.Players()) {
        const uint32_t id = IdIn(list, *player), score = list <= List::Arena ? PointsOf(*player)[list] : XpOf(*player);
        if (id == 0 || score == 0 || (list == List::Profession && player->Who.Profession != viewer.Who.Profession))
            continue;
        const std::string guild = Guilds::Of(*player) ? Guilds::Of(*player)->Info.Name : "";
        // In the guild list members share the guild's id, so a later member adds his score to the
        // row: 300 and 200 make one row of 500.
        if (const auto listed = std::ranges::find(rows, id, &TalvorRankRow::Id); listed != rows.end())
            listed->Score += score;
        else
            rows.push_back(
                {0, id, list == List::Corps ? guild : player->Who.Name, score, uint8_t(player->Who.Profession), guild});
    }
    // Stable, so on equal scores a rival stays ahead of a player. Equal scores still get different
    // ranks.
    std::ranges::stable_sort(rows, std::greater(), &TalvorRankRow::Score);
    for (size_t i = 0; i < rows.size(); i++)
        rows[i].Rank = uint16_t(i + 1);
    return rows;
}

TalvorRankRow OwnRow(const std::vector<TalvorRankRow>& rows, uint32_t id)
{
    const auto own = std::ranges::find(rows, id, &TalvorRankRow::Id);
    return own == rows.end() ? TalvorRankRow() : *own;
}

// Counts only while the season is open. A deed may stand in both tables and then adds to both
// lists; worth 3 and done twice, it adds 6.
const Zelk::Base::Subscription standingDeeds = Deeds().Subscribe([](Player& player, std::string_view deed, int32_t times) {
    for (const uint8_t list : {List::Battlefield, List::Arena})
        for (const auto& [label, points] : TalvorSeasonData::Points(list))
            if (label == deed && RunningOf(player.World).State == TalvorSeasonState::Open)
                PointsOf(player)[list] += uint32_t(points * times);
});

}

void SendRanking(Player& player, uint16_t req, const TalvorSeasonMessages::RankingRequest& asked)
{
    if (asked.List < List::Battlefield || asked.List > List::Profession)
        return player.Send(
            TalvorSeasonMessages::Bare(TalvorCmd::ZELK_STOC_SEASON_RANK, TalvorSeasonResult::BadList, req, asked.List));
    const auto rows = Standings(player, asked.List);
    const TalvorRankRow own = OwnRow(rows, IdIn(asked.List, player));
    TalvorRankPage page{{}, asked.List, asked.Page, uint16_t(rows.size()), own.Rank, own.Score, Now(player.World), {}};
    // Pages count from 0: at 10 rows a page, rank 10 is on page 0 and rank 11 on page 1. A page
    // past the end goes out empty, still with the player's own rank.
    for (const TalvorRankRow& row : rows)
        if ((row.Rank - 1) / TalvorSeasonRules::RowsPerPage == asked.Page)
            page.Rows.push_back(row);
    player.Send(TalvorSeasonMessages::Ranking(TalvorSeasonResult::Ok, req, page));
}

void GiveEndRewards(Player& player)
{
    for (uint8_t list = List::Battlefield; list <= List::Profession; list++) {
        const TalvorRankRow own = OwnRow(Standings(player, list), IdIn(list, player));
        const auto rewards = TalvorSeasonData::EndRewards(list, RunningOf(player.World).Id);
        // Takes the first reward whose top reaches the rank, so the table must run from the best
        // places down: with tops 1, 3 and 10, rank 2 gets the second.
        const auto best = std::ranges::find_if(rewards, [&](const TalvorEndRewardDef& reward) { return own.Rank <= reward.top; });
        if (own.Rank == 0 || best == rewards.end())
            continue;
        player.Send(TalvorSeasonMessages::Progress(TalvorSeasonProgressKind::EndReward, list, own.Rank, own.Score));
        Titles::Give(player, best->title);
        GiveLook(player, TalvorLookKind::Frame, best->frame);
        GiveLook(player, TalvorLookKind::Badge, best->badge);
    }
}

}
