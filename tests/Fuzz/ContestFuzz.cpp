/*
 * Tries one input in two ways: first as a file, through the picture, arena and reputation parsers,
 * then as a server message to six modules on one link. The seeds hold both kinds, and each run
 * takes both paths, so a text also becomes a message and a message is also parsed as a file. The
 * file parsers come first; an exception from one of them ends the run before any module is made.
 */
#include "Features/Contest/ZelkArena.h"
#include "Features/Contest/ZelkBattlefield.h"
#include "Features/Contest/ZelkRank.h"
#include "Features/Contest/ZelkRepute.h"
#include "Features/Contest/ZelkSiege.h"
#include "Features/Social/ZelkOccupy.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Protocol/Game/Contest/ReputeMessages.h"
#include "UI/Contest/PowerMapImage.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    const SiegeKingInfo king{.KingName = "A"};
    // Needs a name of its own because Result below takes its address; it has to live until the
    // message is built.
    const SiegeResultInfo result{.VictoryCorps = 1, .DefenceCorps = 1};
    // Ten bytes, four numbers of 4 bytes and two of 2 make 30, the value packed first. After them
    // come the points of a 2 by 2 picture with 24 bits each: a row takes 6 bytes, padded to 8 as
    // in a bitmap, and two rows make the 16 bytes.
    std::vector<std::string> seeds = {std::string(10, 'B') + Pack(30, 0, 2, 2, uint16_t(1), uint16_t(24)) + std::string(16, '\1'),
                                      "[PKDragonTiger]\nPKBonus=(1,2,3,4)\nRestDay=(1,2,3)\nEditPraisePrestigeLevel=5f\n"};
    const auto messages = Inputs({
        RankMessages::Level(1, {{.Name = "A"}}),
        RankMessages::Money(1, {{.Name = "A"}}),
        RankMessages::Prof(2, 1, {{.Name = "A"}}),
        RankMessages::CorpsPower(1, {{.Name = "A", .Leader = "B"}}),
        RankMessages::DragonTiger({{.Name = "A"}}),
        RankMessages::Reputation(1, {{.Name = "A"}}),
        ZcRankMessages::RealTime({.Rows = {{.Name = "A"}}}),
        ArenaMessages::End({.Rows = {{.Name = "A"}}}),
        ArenaMessages::TodayScore(5, 1),
        ArenaMessages::ExchangeResult(2, 0, 1, 1),
        ArenaMessages::BattleScoreChanged(1, 2, true),
        SiegeMessages::Countdown(2, 90),
        SiegeMessages::LeaderInfo(king),
        SiegeMessages::Result(83, 1, &result),
        SiegeMessages::OccupyInfo({{83, 1}}),
        SiegeMessages::CorpsName(83, "A"),
        BuildingStateMessages::Update(83, 0, 1, 2, 3, true),
        OccupyMessages::Public(OccupyOp::StartTips30, 1, {1, 2, 3, 4, 5, 6}),
        OccupyMessages::Public(OccupyOp::AttackSuccess, 0, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}),
        OccupyMessages::ScoreList({{"A", "B"}}),
        ReputeMessages::Changed(1, 2, 3),
        ReputeMessages::MasterExchangeResult(5, 1, 2),
        ReputeMessages::UserTitleSet("A"),
    });
    seeds.insert(seeds.end(), messages.begin(), messages.end());
    return seeds;
}

/// As a file of each kind, and as a number, three parameters and a payload to all modules.
void Fuzz::Run(std::string_view input)
{
    // Most inputs are no picture, and Parse then gives nothing; the lookups run only on a picture
    // that was accepted.
    if (const auto map = UI::PowerMapImage::Parse(input)) {
        map->PointOf(89);
        map->Glow(89, {});
    }
    // Settings are text, yet they get any bytes here; what comes out must also stand up to being
    // asked about a time.
    Contest::ZelkArenaParams::Parse(input).InWindow({});
    Repute::ReputeConfig::Parse(input);

    TestData::ModuleLink server;
    Contest::ZelkArena arena(server.Link);
    Contest::ZelkBattlefield battlefield(server.Link);
    Contest::ZelkSiege siege(server.Link);
    Rank::ZelkRank rank(server.Link);
    Repute::ZelkRepute repute(server.Link);
    Social::ZelkOccupy occupy(server.Link);
    // Said last, when all six modules are on the link, so that each of them can hear it.
    server.Say(ToMessage(input));
}
