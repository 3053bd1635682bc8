#include "Protocol/Game/Contest/OccupyMessages.h"
#include "Server/Contest/Contests.h"
#include "Server/Guild/Guilds.h"

// An occupation: the player's guild attacks the herald's post, which one of the other guilds defends.
namespace Server {

using namespace Contests;
using namespace Zelk::Protocol::Game;

namespace {

constexpr uint32_t NoGuild = UINT32_MAX, Award = 120;

/// The defender and the attacker; each may be missing.
std::pair<uint32_t, uint32_t> Sides(Player& player)
{
    const uint32_t own = Guilds::Of(player) ? Guilds::Of(player)->Info.CorpsId : NoGuild;
    for (const auto& [id, guild] : Guilds::All(player.World))
        if (id != own)
            return {id, own};
    return {NoGuild, own};
}

void Begin(Player& player)
{
    const auto [defender, attacker] = Sides(player);
    player.Send(OccupyMessages::Public(OccupyOp::StartTips0, 1, {Herald, 0}));
    player.Send(OccupyMessages::StartInfo(defender, attacker, NoGuild, NoGuild));
}

void Finish(Player& player, bool attackersWin)
{
    constexpr int32_t Fighters = 18, OwnPlace = 3;
    const auto [defender, attacker] = Sides(player);
    player.Send(
        OccupyMessages::Public(attackersWin ? OccupyOp::AttackSuccess : OccupyOp::AttackFailed, 0,
                               {defender, 900, attacker, attackersWin ? 1250u : 640u, NoGuild, 0, NoGuild, 0, Herald, Award}));
    std::vector<OccupyScoreRow> rows;
    for (int32_t i = 0; i < Fighters; i++)
        rows.push_back({RivalAt(i).Name, GuildNameAt(i % 2), RivalAt(i).Profession, uint8_t(21 - i), uint8_t(2 + i % 5),
                        uint16_t(420 - 21 * i)});
    OccupyScoreRow& own = rows[OwnPlace - 1];
    own.Name = player.Who.Name;
    own.CorpsName = Guilds::Of(player) ? Guilds::Of(player)->Info.Name : "";
    own.Profession = uint8_t(player.Who.Profession);
    player.Send(OccupyMessages::ScoreList(rows));
    player.Send(OccupyMessages::PersonScore(own.Kills, own.Deaths, own.Score));
}

void Occupy(Player& player)
{
    Begin(player);
    Later(player, 4, [](Player& who) { who.Send(OccupyMessages::Public(OccupyOp::KillFlag, 0, {Herald})); });
    Later(player, 8, [](Player& who) { Finish(who, /*attackersWin*/ true); });
}

void OnGm(Player& player, const GmWords& words)
{
    if (words.Text(0) == "gir")
        Begin(player);
    else if (words.Text(0) == "bitir")
        Finish(player, words.Text(2) == "saldiran");
    else if (words.Text(0) == "lonca")
        FoundGuild(player, words.Text(1));
    else
        player.Tell("kullanım: .isgal gir | bitir <npc> saldiran|savunan | lonca <ad>");
}

const Area occupations("Occupations",
                       {.GmCommands = {{".isgal", OnGm}}, .Choices = {{Herald, Asks::Occupation, Chosen<Occupy>}}});

}

}
