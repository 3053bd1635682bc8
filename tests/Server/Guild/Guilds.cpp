/*
 * Keeps the guilds of a world in one map by id, changes their membership and fund, and sends
 * clients the resulting state. A player holds no link to his guild: Of searches the member lists
 * for his global id. Found, Admit, Appoint and Book change the data without telling anyone, so a
 * caller follows them with Changed, which raises the version and sends the full state to the
 * members in the game. Seed fills a fresh world through the same functions.
 */
#include "Server/Guild/Guilds.h"

#include "Base/Format.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Core/Spoken.h"
#include "Server/Social/People.h"

namespace Server {

using namespace Zelk::Protocol::Game;

// The pointer leads into the Members vector, so it must not be kept across an Admit or an erase,
// which may move the elements.
Guild::Member* Guild::Find(uint32_t gid)
{
    const auto found = std::ranges::find(Members, gid, &Member::RoleId);
    return found == Members.end() ? nullptr : &*found;
}

/// The command and the members' hall are there from the start; each level opens one more.
bool Guild::HasHall(uint32_t type) const
{
    if (type == CorpsHallType::CrossBattle)
        return HallCount() == CorpsHallType::Count;
    // At level 2 HallCount() is 4, so of the types below Common those from 0 to 2 are open. Common
    // is tested by itself because its number doesn't follow the levels.
    return type == CorpsHallType::Common || (type < CorpsHallType::Common && int32_t(type) <= HallCount() - 2);
}

namespace Guilds {

namespace {

constexpr int64_t Day = 86400;

// LastId is raised before use, so the first guild gets 101. A std::map doesn't move its entries,
// which lets Seed hold on to one Guild& while it founds others.
struct Register {
    std::map<uint32_t, Guild> ById;
    uint32_t LastId = 100;
};

// Fills in just what Found and Admit read, for people who have no Player behind them.
Character Absent(uint32_t gid, std::string name, int32_t profession, int32_t level)
{
    Character who;
    who.GlobalId = gid;
    who.Name = std::move(name);
    who.Profession = Profession(profession);
    who.Level = level;
    return who;
}

}

std::map<uint32_t, Guild>& All(GameWorld& world) { return world.More.Get<Register>().ById; }
Guild* Of(const Player& player) { return Of(player.World, player.Who.GlobalId); }
int64_t Today() { return Zelk::Base::DateTime::UtcNow().UnixSeconds(); }

Guild* Of(GameWorld& world, uint32_t gid)
{
    for (auto& [_, guild] : All(world))
        if (guild.Find(gid))
            return &guild;
    return nullptr;
}

// Info has to be set before Admit, which copies the guild's id from it into the member's row. The
// leader should be in no guild yet, since Of stops at the first one that lists him.
Guild& Found(GameWorld& world, const Character& leader, const std::string& name)
{
    const uint32_t id = ++world.More.Get<Register>().LastId;
    Guild& guild = All(world)[id];
    guild.Info = {.CreateTime = Today(),
                  .CorpsId = id,
                  .LeaderId = leader.GlobalId,
                  .FounderName = leader.Name,
                  .LeaderName = leader.Name,
                  .LeaderPro = uint32_t(leader.Profession),
                  .Name = name,
                  .MaxMembers = 30};
    Appoint(Admit(guild, leader), CorpsRank::Leader, CorpsHallType::Command);
    return guild;
}

// The newcomer starts in the common hall without a rank or rights of his own; Appoint gives him
// those. The reference holds until Members grows again.
Guild::Member& Admit(Guild& guild, const Character& who)
{
    return guild.Members.emplace_back(Guild::Member{.JoinTime = Today(),
                                                    .RoleId = who.GlobalId,
                                                    .CorpsId = guild.Info.CorpsId,
                                                    .HallType = CorpsHallType::Common,
                                                    .Profession = uint8_t(who.Profession),
                                                    .Level = uint8_t(who.Level),
                                                    .Name = who.Name});
}

void Appoint(Guild::Member& member, uint16_t rank, uint32_t hall)
{
    member.Rank = rank;
    member.HallType = hall;
    // Rights follow from the rank, so a rank set without going through here would leave the old
    // rights in place.
    member.Rights = CorpsRights::OfRank(rank);
}

void Book(Guild& guild, int32_t moneyOp, uint32_t gold, const std::string& name)
{
    // Whatever isn't Push is taken out of the fund, and the caller has to know beforehand that the
    // fund covers it.
    guild.Info.Money = moneyOp == CorpsMoneyOp::Push ? guild.Info.Money + gold : guild.Info.Money - gold;
    // Keeps the times strictly rising even for several rows within a second: if it is 1000 and the
    // last row has 1001, the new one gets 1002.
    const int64_t time = std::max(Today(), guild.MoneyLog.empty() ? 0 : guild.MoneyLog.back().Time + 1);
    guild.MoneyLog.push_back({{}, uint8_t(moneyOp), gold, time, name});
}

// ---- what members are told

void Tell(GameWorld& world, const Guild& guild, const SPackMessage& message)
{
    for (const Guild::Member& member : guild.Members)
        if (const Player* const player = People::Here(world, member.RoleId))
            player->Send(message);
}

void SendInfo(Player& player, Guild& guild)
{
    // The member count and the rank of the one who asks go into a copy, as the rank differs by
    // recipient and the stored Info shouldn't carry it.
    CorpsInfo info = guild.Info;
    info.MemberCount = uint16_t(guild.Members.size());
    if (const Guild::Member* const member = guild.Find(player.Who.GlobalId))
        info.QueryRank = member->Rank;
    player.Send(CorpsMessages::Info(info));
}

void SendStructure(Player& player, Guild& guild)
{
    constexpr uint16_t hallSize = 10;
    std::vector<CorpsHallInfo> halls;
    for (uint32_t type = 0; type < CorpsHallType::Count; type++)
        if (guild.HasHall(type))
            halls.push_back({{}, guild.Info.CorpsId, type, type, 0, hallSize});
    // Online and Level are brought up to date in the stored rows just before they are sent.
    // Someone who is away keeps the level he was last seen with.
    for (Guild::Member& member : guild.Members) {
        const Player* const there = People::Here(player.World, member.RoleId);
        member.Online = there;
        if (there)
            member.Level = uint8_t(there->Who.Level);
    }
    player.Send(CorpsMessages::Halls(guild.Info.Version, halls));
    player.Send(CorpsMessages::Members(guild.Info.Version, guild.Members));
}

void SendApplies(Player& player, const Guild& guild)
{
    player.Send(CorpsMessages::Applies(guild.Info.Version, guild.Info.CorpsId, guild.Applies));
}

void SendAnnouncements(Player& player, const Guild& guild)
{
    player.Send(CorpsMessages::Announcements(guild.Info.Version, guild.Info.CorpsId, guild.Announcements));
}

void ShowFaction(GameWorld& world, uint32_t gid)
{
    const Player* const player = People::Here(world, gid);
    if (!player)
        return;
    Guild* const guild = Of(*player);
    PropBlock block{.Crid = player->Crid, .SceneRaw = player->SceneId().Raw};
    // Find can't return null here, because Of has just found this guild by the same id.
    CorpsMessages::Faction(block, guild ? guild->Info.CorpsId : NoCorps, guild ? guild->Find(gid)->Rank : 0xFFFFFFFF);
    world.ToAll(*player, CombatMessages::UpdateObj({block}));
}

void Changed(GameWorld& world, Guild& guild)
{
    // The version goes up first so that the messages below carry the new number. Somebody already
    // taken out of Members hears nothing from here.
    guild.Info.Version++;
    for (const Guild::Member& member : guild.Members)
        if (Player* const player = People::Here(world, member.RoleId)) {
            SendInfo(*player, guild);
            SendStructure(*player, guild);
            SendApplies(*player, guild);
            SendAnnouncements(*player, guild);
        }
}

// ---- a world that has guilds already

void Seed(GameWorld& world, Character& first, const std::vector<Player*>& company)
{
    uint32_t gid = 900'000;    // far from those of real characters

    first.FreeMoney += 50 * 10000;    // something to give to the fund
    Guild& own = Found(world, first, "Bozkir");
    own.Info.Level = 2;
    own.Info.MaxMembers = 40;
    own.Info.Honor = 1840;
    own.Info.Activity = 5200;
    own.Info.LevelUpItems = 12;
    own.Proclamation = Spoken("Kapımız her yolcuya açık.", "Our door is open to every traveller.");
    own.Announcements.push_back({{},
                                 1,
                                 Today(),
                                 first.Name,
                                 "",
                                 Spoken("Akşam dokuzda köy meydanında!", "At nine in the evening, on the village square!")});
    if (!company.empty())
        Appoint(Admit(own, company.front()->Who), CorpsRank::Minister, CorpsHallType::Command);
    constexpr struct {
        const char* Name;
        int32_t Profession, Level;
        uint16_t Rank;
        uint32_t Hall;
    } members[] = {{"Çağrı", 9, 34, CorpsRank::HallHead, 1},
                   {"Işıl", 2, 28, CorpsRank::Member, 1},
                   {"Bilge", 5, 31, CorpsRank::HallHead, 2},
                   {"Orhun", 12, 22, CorpsRank::Member, 5},
                   {"Özge", 0, 17, CorpsRank::Member, 5}};
    for (const auto& each : members) {
        // The reference is used up before the next Admit can move the rows.
        Guild::Member& member = Admit(own, Absent(++gid, each.Name, each.Profession, each.Level));
        Appoint(member, each.Rank, each.Hall);
        // The ids run from 900001 to 900005, which gives absences of 1, 2, 3, 4 and 0 days.
        member.LastLeaveTime = Today() - gid % 5 * Day;
        member.Activity = uint32_t(each.Level * 12);
        // The five payments add up to 1320; Book spaces their times a second apart.
        Book(own, CorpsMoneyOp::Push, uint32_t(each.Level * 10), each.Name);
    }
    for (Guild::Member& member : own.Members)
        member.JoinTime -= member.Name == "Özge" ? 0 : 30 * Day;
    own.Applies = {{{}, ++gid, 2, 15, Today(), "Sungur"}, {{}, ++gid, 5, 21, Today(), "Defne"}};

    const char* const others[][2] = {{"Akinci", "Batur"}, {"Gokturna", "Asena"}, {"Demirdag", "Kutlu"}, {"Yildizlar", "Ece"}};
    for (const auto& [name, leader] : others) {
        Guild& guild = Found(world, Absent(++gid, leader, 9, 40), name);
        // Leader ids 900008 to 900011 give 8100, 900, 1800 and 2700, so the list has differing
        // values to show.
        guild.Info.Activity = 900 * (gid % 9 + 1);
        guild.Proclamation =
            Zelk::Base::Format(Spoken("{0} şimdilik yeni üye almıyor.", "{0} isn't taking new members for now."), name);
    }
}

}

}
