/*
 * Plays a guild server towards the client by feeding made-up events into its link. The character's
 * faction property goes first, then the guild's info, its halls and its member list, all built
 * from the same member table and state. Without a rank only the property is sent.
 */
#include "SelfTests/Season/DemoGuild.h"

#include "Game/Modules/ZelkLink.h"
#include "Protocol/Game/Core/ArchiveWriter.h"
#include "Protocol/Game/Social/CorpsMessages.h"
#include "Protocol/Game/World/Nupl.h"

namespace Zelk::SelfTests::DemoGuild {

using namespace Protocol::Game;

void Tell(Systems::ZelkLink& link, std::optional<uint16_t> ownRank, std::span<const Member> members, const State& state)
{
    // Guild id and rank are packed as two 32-bit numbers; eight FF bytes stand for no guild.
    const std::string faction = ownRank ? ArchiveExtensions::Pack(Id, uint32_t(*ownRank)) : std::string(8, '\xFF');
    link.Feed(Net::PropUpdateEvent{.Crid = link.SelfCrid, .Props = {{.Id = Nupl::FACTION_ID, .Raw = faction}}});
    if (!ownRank)
        return;
    const bool leads = *ownRank == Leader;
    // Needs at least two members unless the own character leads, since the index isn't checked.
    const Member& leader = members[leads ? 0 : 1];
    CorpsInfo guild{.CorpsId = Id,
                    .LeaderId = leader.RoleId,
                    .FounderName = std::string(members.back().Name),
                    .LeaderName = std::string(leader.Name)};
    guild.Honor = 1250;
    guild.Activity = 340;
    guild.Level = 3;
    guild.Name = "alacakurt";
    guild.Money = state.Money;
    guild.FriendCorps[0] = state.Friend;
    guild.EnemyCorps = state.Enemy;
    guild.LevelUpItems = 12;
    guild.MemberCount = uint16_t(members.size());
    guild.MaxMembers = 30;
    guild.QueryRank = *ownRank;
    guild.Version = Version;
    std::vector<CorpsMemberInfo> infos;
    for (const Member& member : members) {
        const bool own = member.RoleId == members[0].RoleId;
        // The leader here must match LeaderId above, so the table's rank can be overruled: with
        // ownRank 9 the first member gets 9 and the second 0, even if listed as Vice.
        const uint16_t rank = own ? *ownRank : !leads && member.RoleId == leader.RoleId ? Leader : member.Rank;
        infos.push_back({.RoleId = member.RoleId,
                         .CorpsId = Id,
                         .Activity = member.Activity,
                         .Rights = CorpsRights::OfRank(rank),
                         .HallType = member.Hall,
                         .Rank = rank,
                         .Profession = member.Profession,
                         .Level = member.Level,
                         .Online = member.Online,
                         .Name = std::string(member.Name)});
    }
    link.Feed(Net::RawGameEvent{.Msg = CorpsMessages::Info(guild)});
    link.Feed(Net::RawGameEvent{.Msg = CorpsMessages::Halls(1, state.Halls)});
    link.Feed(Net::RawGameEvent{.Msg = CorpsMessages::Members(1, infos)});
}

}
