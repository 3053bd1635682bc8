/*
 * Says one message made from the input to the guild and team modules, both already filled with
 * members and ids, and then formats the guild's money log. The payload is afterwards given
 * directly to parsers of lists and of client requests. Nothing is checked for a right answer: a
 * find is a crash or an exception that is no refusal.
 */
#include "Features/Social/ZelkGuild.h"
#include "Features/Social/ZelkTeam.h"
#include "Fuzz/Fuzz.h"
#include "Fuzz/Messages.h"
#include "Protocol/Game/Contest/RankMessages.h"

using namespace Zelk;
using namespace Zelk::Protocol::Game;
using ArchiveExtensions::Pack;

std::vector<std::string> Fuzz::Seeds()
{
    // GlobalId 7 is also one of the two members Run puts into the team, so the seeds about this
    // mate concern somebody the module already has.
    const TeamMemberRecord mate{.GlobalId = 7, .Name = "Ayla"};
    // The casts in the last seed matter: Pack goes by the type of each argument, so the 0 and the
    // 1 take one byte each while the plain numbers are packed as int.
    return Inputs({
        CorpsMessages::Info({.CorpsId = 5, .Name = "Bozkir"}),
        CorpsMessages::Members(1, {{.Name = "A"}, {.Name = "B"}}),
        CorpsMessages::Halls(1, {{}}),
        CorpsMessages::Applies(1, 5, {{.Name = "C"}}),
        CorpsMessages::Announcements(1, 5, {{.Text = "hi"}}),
        CorpsMessages::MoneyLogs(CorpsOp::MoneyLogMore, 1, 5, {{.Op = 1, .Money = 110, .Name = "A"}}),
        CorpsMessages::Id2Name(CorpsOp::AllId2Name, {{.Name = "D"}}),
        CorpsMessages::CorpsList(CorpsOp::AllCorps, 1, {{.Name = "E"}}),
        CorpsMessages::PointNotice(5, 1, 2, -3, "A"),
        CorpsMessages::MemberOnline(1, 5, true, "A"),
        CorpsMessages::Invite({.LeaderName = "F"}),
        RankMessages::CorpsPage(1, 2, {{.Name = "G"}}),
        LeaderCallMessages::Apply(1, 2, 3, 4, 5, 5),
        TeamMessages::TeamInfo({}, {{mate}}),
        TeamMessages::Ask(1, false, mate),
        TeamMessages::AskError(10, {mate}),
        TeamMessages::Change(TeamChange::LeaderLeft, mate, 8),
        TeamMessages::MemberPosList({{7, 2}}),
        TeamMessages::MemberPos({{7, 1, 2}}),
        SPackMessage{13905, 0, 0, 0, Pack(uint8_t(0), 9, uint8_t(1), 7, 50)},
    });
}

/// A number, three parameters and a payload: to both modules, and to the readers that they don't use.
void Fuzz::Run(std::string_view input)
{
    const SPackMessage m = ToMessage(input);

    TestData::ModuleLink server;
    Social::ZelkGuild guild(server.Link);
    Social::ZelkTeam team(server.Link);
    // State is set before the message is said, so that a change to a guild or a team member has
    // something to act on. The 5 is the id used in the corps seeds, and 7 and 8 are the team's
    // members.
    guild.SetFaction(5, 0, "fuzz");
    team.TestSet(1, 7, "", {{.Gid = 7}, {.Gid = 8}}, 8);
    server.Say(m);
    // The rows come from the message, so their operation and amounts may be anything; the pattern
    // takes three numbers, whatever the operation.
    for (const auto& row : guild.MoneyLog)
        UI::ZelkW5GuildTexts::MoneyLogLine(row, 10, [](uint32_t) { return "%d %d %d"; });

    // Separate MayRefuse calls let the later parsers run when an earlier one refuses the payload.
    MayRefuse([&] { CorpsMessages::ParseCorpsList(m.Data); });
    MayRefuse([&] { CorpsMessages::ParseId2Name(m.Data); });
    MayRefuse([&] { CorpsMessages::ParseBelongingsNotice(m.Data); });
    MayRefuse([&] { RankMessages::ParseCorpsPage(m.Data); });
    // Data alone is filled in; the other fields keep their defaults.
    HPackMessage request;
    request.Data = m.Data;
    CorpsRequests::U32s(request, 2);
    CorpsRequests::Answer(request);
    CorpsRequests::CreateName(m.Data);
    CorpsRequests::Proclamation(m.Data);
    CorpsRequests::AnnouncementText(m.Data);
    LeaderCallMessages::Answer(m.Data);
    TeamRequests::Target(request);
    TeamRequests::MemberPos(request);
}
