/*
 * Handles teams from the first ask to the end: invitations, joining, leaving, the leader's
 * settings, lost lines and shared experience. The Area table at the bottom routes client requests
 * and world events to the handlers, which find the team by searching the register for the player.
 * Unite and ComeBack bring players in through Add, Remove takes them out, and Dissolve ends the
 * team. Places kept for players who lost the line count towards the team's size in both
 * directions, for being full and for being too small. A timer for each team, Watch, compares
 * members with what was last told about them.
 */
#include "Server/Guild/Teams.h"

#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Protocol/Game/Social/TeamMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Protocol/Game/World/PropBlock.h"
#include "Server/Chat/Chat.h"
#include "Server/Combat/Monster.h"
#include "Server/Core/Area.h"
#include "Server/Core/Company.h"
#include "Server/Core/Spoken.h"
#include "Server/Season/Card.h"
#include "Server/Social/People.h"

/// Teams last as long as two of their members are in the game.
namespace Server {

using namespace Zelk::Protocol::Game;
using Zelk::Base::Format;

namespace {

constexpr size_t MostMembers = 5;
constexpr float ShareRange = 50, WatchEvery = 0.5f, KeepsPlaceSeconds = 120;
// NotThere is 0, so a code can't stand for success; Unite therefore returns an optional that is
// empty when all went well.
enum Refusal : uint16_t { NotThere = 0, Failed = 1, InATeam = 2, Declined = 10, Full = 22 };

// The pointer stays usable because the Left event removes a player from his team. Told also holds
// the slot, which exists nowhere else.
struct Mate {
    Player* Who;
    TeamMemberRecord Told;    // as the team knows him
};

struct Team {
    TeamInfoHeader Header;
    std::vector<Mate> Members;
    // The values are world time in milliseconds. Somebody listed here is not in Members, so Find
    // and TeamOf don't see him.
    std::map<uint32_t, int64_t> KeptUntil = {};    // places of who has lost the line, by global id

    bool IsLeader(const Player& player) const { return Header.LeaderGlobalId == player.Who.GlobalId; }
    bool HasLeader() { return Find(Header.LeaderGlobalId) || KeptUntil.contains(Header.LeaderGlobalId); }
    Mate* Find(uint32_t gid)
    {
        const auto found = std::ranges::find(Members, gid, [](const Mate& mate) { return mate.Told.GlobalId; });
        return found == Members.end() ? nullptr : &*found;
    }
    // The exception is recognised by its address, so butNot has to point into Members itself; a
    // copy of the Mate would still get the message.
    void Tell(const SPackMessage& message, const Mate* butNot = nullptr) const
    {
        for (const Mate& mate : Members)
            if (&mate != butNot)
                mate.Who->Send(message);
    }
    /// Companions never lead: while only they are left, the place of a leader who has lost the line waits for him.
    Mate* Heir()
    {
        const auto heir = std::ranges::find_if(Members, [](const Mate& mate) { return !IsCompany(*mate.Who); });
        return heir == Members.end() ? nullptr : &*heir;
    }
    SPackMessage Info() const
    {
        std::vector<TeamMemberRecord> records;
        for (const Mate& mate : Members)
            records.push_back(mate.Told);
        return TeamMessages::TeamInfo(Header, records);
    }
};

// Ids start at 1 and aren't given out again, so a timer still waiting for a dissolved team can't
// hit a later one.
struct Register {
    std::map<uint32_t, Team> ById;
    uint32_t LastId = 0;
};

// AskedBy holds the global ids of players whose ask is still open. OnAnswer takes the id out and
// goes on only if it was there.
struct Manners {
    bool TakesAsks = true;
    std::set<uint32_t> AskedBy;
};

std::map<uint32_t, Team>& AllTeams(GameWorld& world) { return world.More.Get<Register>().ById; }

// The pointer is good until Dissolve erases the team from the map.
Team* TeamOf(const Player& player)
{
    for (auto& [_, team] : AllTeams(player.World))
        if (team.Find(player.Who.GlobalId))
            return &team;
    return nullptr;
}

Team* LedBy(const Player& player)
{
    Team* const team = TeamOf(player);
    return team && team->IsLeader(player) ? team : nullptr;
}

// The default slot of 255 serves records of people who have no seat in the team, such as those who
// ask or have just left.
TeamMemberRecord RecordOf(const Player& player, uint8_t slot = 255)
{
    const Character& who = player.Who;
    return {.Crid = player.Crid,
            .GlobalId = who.GlobalId,
            .SceneRaw = player.SceneId().Raw,
            .Face = who.Face,
            .Profession = uint8_t(who.Profession),
            .Level = uint16_t(who.Level),
            .Slot = slot,
            .Name = who.Name};
}

void ShowTeamOf(const Player& player)    // to those who see him
{
    constexpr uint16_t nameProperty = 113, idProperty = 179;
    const Team* const team = TeamOf(player);
    std::string name = FeatureWire::PlainText(team ? team->Header.Name : "");
    // The property has a fixed size of 64 bytes: shorter names are filled up with zeros, longer
    // ones cut. Without a team it is all zeros, and the id below has all its bits set.
    name.resize(64);
    PropBlock block{.Crid = player.Crid, .SceneRaw = player.SceneId().Raw, .Props = {{nameProperty, name}}};
    player.World.ToOthers(player, CombatMessages::UpdateObj({block.Add(idProperty, team ? team->Header.TeamId : 0xFFFFFFFF)}));
}

/// Tells the team when a member has gone elsewhere or has grown.
void Watch(GameWorld& world, uint32_t id)
{
    // A dissolved team ends its own timer here, since nothing is scheduled again.
    if (!AllTeams(world).contains(id))
        return;
    Team& team = AllTeams(world).at(id);
    for (Mate& mate : team.Members) {
        // RecordOf knows nothing of seats, so the slot is handed over from the old record;
        // otherwise it would become 255.
        const TeamMemberRecord before = std::exchange(mate.Told, RecordOf(*mate.Who, mate.Told.Slot));
        // The one who moved is left out of this message, while a new level goes to him as well.
        if (before.SceneRaw != mate.Told.SceneRaw)
            team.Tell(TeamMessages::Change(TeamChange::SceneChanged, mate.Told, team.Header.LeaderGlobalId), &mate);
        if (before.Level != mate.Told.Level)
            team.Tell(TeamMessages::MemberLevel(mate.Told.GlobalId, mate.Told.Level));
    }
    // The id is captured rather than the team, which may be gone by the time the call comes.
    world.After(WatchEvery, [&world, id] { Watch(world, id); });
}

// ---- coming and going

TeamMemberRecord Add(Team& team, Player& guest)
{
    // Takes the lowest free slot: with 0 and 2 in use the guest gets 1. As Unite limits the size
    // to five, the result stays between 0 and 4.
    uint8_t slot = 0;
    while (std::ranges::any_of(team.Members, [&](const Mate& mate) { return mate.Told.Slot == slot; }))
        slot++;
    const TeamMemberRecord record = RecordOf(guest, slot);
    team.KeptUntil.erase(guest.Who.GlobalId);
    // Sent before the guest is in Members, so he doesn't hear of his own arrival; the callers send
    // him the whole team instead.
    team.Tell(TeamMessages::Change(TeamChange::Joined, record, team.Header.LeaderGlobalId));
    team.Members.push_back({&guest, record});
    return record;
}

// The host may be an ordinary member, as whoever calls this has settled who may bring people in.
// An empty result means that the guest has joined.
std::optional<Refusal> Unite(Player& host, Player& guest)
{
    if (TeamOf(guest))
        return InATeam;
    Team* team = TeamOf(host);
    // Kept places count as taken: three present and two who lost the line make a full team.
    if (team && team->Members.size() + team->KeptUntil.size() >= MostMembers)
        return Full;
    // Has to be noted before team is set, because the answer to the host depends on it further
    // down.
    const bool isNew = !team;
    if (isNew) {
        const uint32_t id = ++host.World.More.Get<Register>().LastId;
        team = &AllTeams(host.World)[id];
        *team = {{.TeamId = id, .LeaderGlobalId = host.Who.GlobalId, .Name = host.Who.Name, .ItemPick = 0},
                 {{&host, RecordOf(host, 0)}}};
        // The host learns of his team of one first, so that the Joined message from Add refers to
        // a team he knows.
        host.Send(team->Info());
        Watch(host.World, id);
    }
    const TeamMemberRecord record = Add(*team, guest);
    host.Send(TeamMessages::AskReturn(isNew ? TeamAskResult::Created : TeamAskResult::Joined, 0, {record}));
    guest.Send(team->Info());
    ShowTeamOf(host);
    ShowTeamOf(guest);
    return {};
}

// Takes the team by value on purpose: callers pass a reference into the map, and the erase
// destroys that entry while its members still have to be told.
void Dissolve(GameWorld& world, Team team)
{
    AllTeams(world).erase(team.Header.TeamId);
    team.Tell(TeamMessages::Dismiss());
    // Comes after the erase, so TeamOf finds nothing and the neighbours are sent the empty name.
    for (const Mate& mate : team.Members)
        ShowTeamOf(*mate.Who);
}

void GiveUpPlaces(GameWorld& world, uint32_t id)
{
    const auto team = AllTeams(world).find(id);
    if (team == AllTeams(world).end())
        return;
    // Drops only places that have run out. If a player came back and lost the line again, his time
    // is later and the first timer passes him by.
    std::erase_if(team->second.KeptUntil, [&](const auto& place) { return place.second <= world.Now; });
    if (team->second.Members.size() + team->second.KeptUntil.size() < 2 || !team->second.HasLeader())
        Dissolve(world, team->second);
}

// The player is taken out before anything is counted or sent, so Tell reaches just those who stay
// and he gets his own message. A player without a team is ignored, which lets the Left event call
// this for everyone.
void Remove(Player& player, uint16_t why)
{
    Team* const team = TeamOf(player);
    if (!team)
        return;
    std::erase_if(team->Members, [&](const Mate& mate) { return mate.Who == &player; });
    if (team->Members.empty()) {    // the others have lost their lines, too
        player.Send(TeamMessages::SelfLeave(why));
        Dissolve(player.World, *team);
        return ShowTeamOf(player);
    }
    // Leaving by choice or being expelled gives up the place at once, and companions have none
    // kept either.
    if (why == TeamChange::Offline && !IsCompany(player)) {
        team->KeptUntil[player.Who.GlobalId] = player.World.Now + int64_t(KeepsPlaceSeconds * 1000);
        player.World.After(KeepsPlaceSeconds, [&world = player.World, id = team->Header.TeamId] { GiveUpPlaces(world, id); });
    }
    player.Send(TeamMessages::SelfLeave(why));
    ShowTeamOf(player);
    // When one of two members loses the line, one present and one kept make 2 and the team waits.
    // When he leaves by choice, 1 is left and it ends.
    const bool ends = team->Members.size() + team->KeptUntil.size() < 2;
    if (const Mate* const heir = team->Heir(); heir && !ends && team->IsLeader(player)) {
        team->Header.LeaderGlobalId = heir->Told.GlobalId;
        // Changed only now, because the kept place and the player's own message above need the
        // original reason.
        why = why == TeamChange::Offline ? TeamChange::LeaderOffline : TeamChange::LeaderLeft;
    }
    team->Tell(TeamMessages::Change(why, RecordOf(player), team->Header.LeaderGlobalId));
    // Without an heir the team still goes on if the leader's place is kept. If he left for good
    // and only companions remain, it ends here.
    if (ends || !team->HasLeader())
        Dissolve(player.World, *team);
}

void ComeBack(Player& player)
{
    for (auto& [_, team] : AllTeams(player.World))
        if (team.KeptUntil.contains(player.Who.GlobalId)) {
            // Had another real player been present when the leader went, Remove would have made
            // him the heir. A missing leader thus means that companions alone held the team.
            if (!team.Find(team.Header.LeaderGlobalId))
                team.Header.LeaderGlobalId = player.Who.GlobalId;    // he is the only one who isn't a companion
            Add(team, player);
            player.Send(team.Info());
            return ShowTeamOf(player);
        }
}

// The direction decides who is host: an invitation brings the asked player to the asker, a request
// to join does the reverse. A refusal is told to the asker alone.
void Settle(Player& asked, Player& asker, bool isInvitation, bool yes)
{
    const auto refusal = !yes ? Declined : isInvitation ? Unite(asker, asked) : Unite(asked, asker);
    if (refusal)
        asker.Send(TeamMessages::AskError(*refusal, {RecordOf(asked)}));
}

/// Who has no team is invited; who has one is asked, through his leader, to take the player in.
void OnAsk(Player& player, const HPackMessage& request)
{
    const auto target = TeamRequests::Target(request);
    Player* const other = target ? People::Here(player.World, target->GlobalId) : nullptr;
    if (!other || other == &player)
        return player.Send(TeamMessages::AskError(NotThere));
    Team* theirs = TeamOf(*other);
    if (theirs && !theirs->Find(theirs->Header.LeaderGlobalId)) {    // only companions, who wait for him no longer
        Dissolve(player.World, *theirs);
        theirs = nullptr;
    }
    // A team is asked through its leader, whichever member was named, so the ask is noted in the
    // leader's Manners.
    Player& asked = theirs ? *theirs->Find(theirs->Header.LeaderGlobalId)->Who : *other;
    Manners& manners = asked.More.Get<Manners>();
    // Comes before the checks on teams, so an ask can be withdrawn even after the sender has
    // joined somebody else.
    if (request.Para1 == TeamAskKind::Withdrawn) {
        manners.AskedBy.erase(player.Who.GlobalId);
        return asked.Send(TeamMessages::AskCancel(RecordOf(player)));
    }
    // Someone with a team may only invite, and only as its leader. If both have teams the answer
    // is InATeam; if an ordinary member invites a player without one, it is Failed.
    if (TeamOf(player) && (theirs || !LedBy(player)))
        return player.Send(TeamMessages::AskError(theirs ? InATeam : Failed, {RecordOf(*other)}));
    // Nobody is prompted in these cases: a companion agrees at once, and whoever takes no asks
    // declines at once.
    if (!manners.TakesAsks || IsCompany(asked))
        return Settle(asked, player, !theirs, manners.TakesAsks);
    if (&asked != other)
        player.Send(TeamMessages::AskReturn(TeamAskResult::Forwarded, 0, {RecordOf(asked)}));
    manners.AskedBy.insert(player.Who.GlobalId);
    asked.Send(TeamMessages::Ask(theirs ? TeamAskKind::Join : TeamAskKind::Invite, TeamOf(player), RecordOf(player)));
}

void OnAnswer(Player& player, const HPackMessage& request)
{
    const auto target = TeamRequests::Target(request);
    Player* const asker = target ? People::Here(player.World, target->GlobalId) : nullptr;
    // The erase doubles as the test, so an ask is answered once at most and an answer to a
    // withdrawn one does nothing. Unite checks teams and room again, as both may have changed
    // since.
    if (asker && player.More.Get<Manners>().AskedBy.erase(target->GlobalId))
        Settle(player, *asker, request.Para1 == TeamAskKind::Invite, request.Para2 == 1);
}

// ---- what the leader does

void OnDismiss(Player& player, const HPackMessage& request)
{
    Team* const team = LedBy(player);
    const auto target = TeamRequests::Target(request);
    // A Para1 of 1 ends the whole team; otherwise the named member is expelled, and an id that
    // isn't in the team has no effect.
    if (team && request.Para1 == 1)
        Dissolve(player.World, *team);
    else if (const Mate* const mate = team && target ? team->Find(target->GlobalId) : nullptr)
        Remove(*mate->Who, TeamChange::Expelled);
}

void OnHandover(Player& player, const HPackMessage& request)
{
    Team* const team = LedBy(player);
    // Find looks at present members only, so the lead can't go to somebody whose place is merely
    // kept.
    const Mate* const heir = team ? team->Find(TeamRequests::HandoverTarget(request)) : nullptr;
    if (heir && IsCompany(*heir->Who)) {
        player.Tell(Format(Spoken("{0} takımı yönetmek istemiyor.", "{0} doesn't want to lead the team."), heir->Told.Name));
    } else if (heir) {
        team->Header.LeaderGlobalId = heir->Told.GlobalId;
        team->Tell(TeamMessages::Change(TeamChange::NewLeader, heir->Told, heir->Told.GlobalId));
    }
}

void OnDistribution(Player& player, const HPackMessage& request)
{
    // Values out of range are dropped without an answer. An ExpDistrib of 0 switches Share off,
    // and an ItemPick of 1 makes RollsForLoot true.
    if (Team* const team = LedBy(player); team && request.Para1 <= 1 && request.Para2 <= 3) {
        team->Header.ExpDistrib = request.Para1;
        team->Header.ItemPick = request.Para2;
        team->Tell({FmiCmd::FMI_STOC_SETTEAM_DISTRIBTYPE_RETURN, request.Para1, request.Para2, NoPara});
    }
}

void OnSetInfo(Player& player, const HPackMessage& request)
{
    // A Para1 of 0 sets the player's own willingness to be asked and needs no team. Other values
    // rename the team, which is up to the leader.
    if (request.Para1 == 0) {
        player.More.Get<Manners>().TakesAsks = request.Para2 != 0;
    } else if (Team* const team = LedBy(player)) {
        team->Header.Name = Zelk::Base::Utf16Substring(FeatureWire::ReadTerminatedText(request.Data), 0, 31);
        team->Tell(TeamMessages::TeamInfo(team->Header, {}));
        for (const Mate& mate : team->Members)
            ShowTeamOf(*mate.Who);
    }
}

void OnFormation(Player& player, const HPackMessage& request)
{
    Team* const team = LedBy(player);
    if (!team || request.Para2 >= MostMembers || request.Para3 >= MostMembers)
        return;
    std::vector<TeamMessages::MemberSlot> slots;
    for (Mate& mate : team->Members) {
        uint8_t& slot = mate.Told.Slot;
        // Swaps two seats: with 0 and 3, the member in 0 goes to 3 and the one in 3 to 0. If one
        // seat is empty the other member just moves, so slots stay distinct, as Add needs.
        slot = uint8_t(slot == request.Para2 ? request.Para3 : slot == request.Para3 ? request.Para2 : slot);
        slots.push_back({mate.Told.GlobalId, slot});
    }
    team->Tell(TeamMessages::MemberPosList(slots));
}

// ---- questions

void OnPositions(Player& player, const HPackMessage&)
{
    if (const Team* const team = TeamOf(player)) {
        std::vector<TeamMessages::Position> places;
        // An X of -1 marks a mate who is in another scene than the player who asked.
        for (const Mate& mate : team->Members)
            places.push_back({mate.Told.GlobalId, mate.Who->Scene == player.Scene ? mate.Who->X : -1, mate.Who->Z});
        team->Tell(TeamMessages::MemberPos(places));
    }
}

void OnWhither(Player& player, const HPackMessage& request)
{
    if (const Team* const team = TeamOf(player))
        team->Tell({FmiCmd::FMI_STOC_ER_TEAM_WHITHER, request.Para1, request.Para2, NoPara, request.Data});
}

void OnOwnInfo(Player& player, const HPackMessage&)
{
    if (const Team* const team = TeamOf(player))
        player.Send(team->Info());
}

void OnOtherInfo(Player& player, const HPackMessage& request)
{
    const auto team = AllTeams(player.World).find(Zelk::Base::LoadOr<uint32_t>(request.Data, 0, 0));
    if (team == AllTeams(player.World).end())
        return;
    // The content is the same as for one's own team; the other command tells the client that it is
    // about somebody else's.
    SPackMessage info = team->second.Info();
    info.Cmd = FmiCmd::FMI_STOC_OTHERPLAYER_TEAM_INFO;
    player.Send(info);
}

// ---- the world around

void Share(Fighter& dead, Fighter& by)
{
    const auto* const monster = dynamic_cast<const Monster*>(&dead);
    auto* const killer = dynamic_cast<Player*>(&by);
    // Stays null unless a player has killed a monster, so other deaths end at the check below.
    const Team* const team = monster && killer ? TeamOf(*killer) : nullptr;
    if (!team || team->Header.ExpDistrib == 0)
        return;
    // The experience isn't divided: for a monster worth 100, each mate nearby gets 100 before his
    // own bonus. The killer is skipped because his gain isn't handled here.
    for (Player* const mate : Teams::Near(*killer, dead))    // nobody gains less for having company
        if (mate != killer)
            mate->Gain(Season::WithExpBonus(*mate, monster->Exp()));
}

void DescribeTeam(const Player& player, PlayerSpawn& spawn)
{
    if (const Team* const team = TeamOf(player)) {
        spawn.TeamId = team->Header.TeamId;
        spawn.TeamName = team->Header.Name;
    }
}

void TeamCommand(Player& player, const GmWords& words)    // NAME | off
{
    const std::string name = words.Text(0);
    if (name == "off") {
        const Team* const team = TeamOf(player);
        player.Tell(team ? "takım dağıldı" : "takım yok");
        return team ? Dissolve(player.World, *team) : void();
    }
    for (Player* const other : player.World.Players())
        if (other != &player && other->Who.Name == name) {
            // Chosen before Unite, since after a success the player has a team in both cases.
            const char* const success = TeamOf(player) ? "takıma katıldı" : "ile takım kuruldu";
            const auto refusal = Unite(player, *other);
            return player.Tell(Format("'{0}' {1}", name,
                                      !refusal          ? success
                                      : refusal == Full ? "için yer yok"
                                                        : "zaten takımda"));
        }
    player.Tell(Format("'{0}' yok", name));
}

// The first condition matters: two players without a team would both yield null and count as
// equal.
const Chat::Group teamTalk(ChatChannel::Team,
                           [](Player& speaker, Player& other) { return TeamOf(speaker) && TeamOf(speaker) == TeamOf(other); });

// Leaving by choice and losing the line share Remove; the reason passed in decides whether a place
// is kept, and Entered gives it back through ComeBack.
const Area teams("Teams", {.Requests = {{FmiCmd::FMI_CTOS_ER_ASKTEAM, OnAsk},
                                        {FmiCmd::FMI_CTOS_ER_ASKTEAM_RETURN, OnAnswer},
                                        {FmiCmd::FMI_CTOS_ER_LEAVE_TEAM,
                                         [](Player& player, const HPackMessage&) { Remove(player, TeamChange::Left); }},
                                        {FmiCmd::FMI_CTOS_ER_DISMISS_TEAM, OnDismiss},
                                        {FmiCmd::FMI_CTOS_ER_HANDOVER_CAPTAIN, OnHandover},
                                        {FmiCmd::FMI_CTOS_ER_SETTEAM_DISTRIBTYPE, OnDistribution},
                                        {FmiCmd::FMI_CTOS_ER_SET_TEAM_INFO, OnSetInfo},
                                        {FmiCmd::FMI_CTOS_ER_OPRATE_TEAM, OnFormation},
                                        {FmiCmd::FMI_CTOS_ER_GET_TEAM_MEMBER_POS, OnPositions},
                                        {FmiCmd::FMI_CTOS_ER_TEAM_WHITHER, OnWhither},
                                        {FmiCmd::FMI_CTOS_ER_RESEND_TEAMINFO, OnOwnInfo},
                                        {FmiCmd::FMI_CTOS_ER_GET_TEAM_INFO, OnOtherInfo}},
                           .GmCommands = {{".fbteam", TeamCommand}},
                           .Entered = ComeBack,
                           .Left = [](Player& player) { Remove(player, TeamChange::Offline); },
                           .Killed = Share,
                           .Describe = DescribeTeam});

}

std::vector<Player*> Teams::Near(Player& player, const WorldObject& deed)
{
    // The player is in the list whatever his distance and even without a team, so callers get at
    // least one entry.
    std::vector<Player*> near{&player};
    for (Player* const mate : Of(player))
        if (mate != &player && mate->Scene == deed.Scene && mate->DistanceTo(deed) <= ShareRange)
            near.push_back(mate);
    return near;
}

bool Teams::RollsForLoot(Player& player)
{
    constexpr uint8_t byRoll = 1;
    const Team* const team = TeamOf(player);
    return team && team->Header.ItemPick == byRoll;
}

void Teams::Leave(Player& player) { Remove(player, TeamChange::Left); }

std::vector<Player*> Teams::Of(const Player& player)
{
    std::vector<Player*> members;
    if (const Team* const team = TeamOf(player))
        for (const Mate& mate : team->Members)
            members.insert(team->IsLeader(*mate.Who) ? members.begin() : members.end(), mate.Who);
    return members;
}

}
