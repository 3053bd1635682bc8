/*
 * Turns what players ask about guilds into changes of the world's guilds and into answers to the
 * players. The Area at the end ties incoming messages, talk choices and the GM command to
 * handlers, and Refusing sends a handler's non-zero result back as an error. Answer looks the
 * operation up in one of two tables: some operations are open to everybody, the others need a
 * guild and a right, and get an Order that holds the asker, his guild and the request. What
 * handlers share lives in the Guild objects of All(world): members, applications, invitations and
 * alliance requests that one player leaves there and another answers later.
 */
#include "Base/Bytes.h"
#include "Base/Text.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/Items/ItemMessages.h"
#include "Protocol/Game/Social/CorpsRequests.h"
#include "Protocol/Game/Social/VoiceMessages.h"
#include "Protocol/Game/World/CombatMessages.h"
#include "Protocol/Game/World/PlayerObjectBuilder.h"
#include "Server/Chat/Chat.h"
#include "Server/Core/Area.h"
#include "Server/Core/Company.h"
#include "Server/Core/Npc.h"
#include "Server/Core/Spoken.h"
#include "Server/Core/TextIds.h"
#include "Server/Guild/Guilds.h"
#include "Server/Items/Bag.h"
#include "Server/Social/People.h"
#include "Server/Voice/VoiceServer.h"

/// What players ask of guilds. A request ends with the reason why it is refused, or with Done.
namespace Server {

using namespace Zelk::Protocol::Game;
using namespace Guilds;
using CorpsMessages::Ok;
using CorpsMessages::WithName;
using Zelk::Base::Format;

namespace {

// Has to be 0, because Refusing tests the result as a condition and sends whatever is not zero as
// an error.
constexpr uint16_t Done = 0;
constexpr int32_t FounderLevel = 20, TopLevel = 5;
// Guild funds and the limit MostGold count in gold, while a player's purse counts in copper.
// MoveMoney converts between the two.
constexpr uint32_t Charter = 590208, CopperInGold = 10000, MostGold = 99'999'999, MostPoints = 999'999;
constexpr uint32_t GoldPerLevel = 1000;      // what the sample level table says
constexpr uint32_t GoldPerAlliance = 100;    // as the client's question says
constexpr size_t MostAnnouncements = 6, LogPage = 20;

/// A request of somebody who is in a guild.
struct Order {
    Player& By;
    Guild& Own;
    // A copy, taken before the handler runs. It stays readable after the member has been erased
    // from the guild, but changing it changes nothing there, so a new rank has to go to the entry
    // that Own.Find returns.
    Guild::Member Self;
    const HPackMessage& Request;

    // Reads the request's data as a row of 32-bit words, so word 2 starts at byte 8. A word that
    // isn't there reads as 0xFFFFFFFF, which handlers meet as an id or an amount like any other.
    uint32_t Value(size_t i) const { return Zelk::Base::LoadOr<uint32_t>(Request.Data, 4 * i, 0xFFFFFFFF); }
    // A smaller number is a higher rank. The comparison is strict, so the asker himself and his
    // equals give null just as a stranger does.
    Guild::Member* Below(uint32_t gid) const    // null unless he is of a lower rank
    {
        Guild::Member* const member = Own.Find(gid);
        return member && member->Rank > Self.Rank ? member : nullptr;
    }
    // The usual end of a request that has changed the guild: the asker gets an Ok with the
    // operation he sent. Own must still exist here, so Dissolve can't end this way.
    uint16_t Finish() const
    {
        By.Send(Ok(Request.Para1));
        Changed(By.World, Own);
        return Done;
    }
};

// Null for an unknown id. The pointer leads into the world's own map, so it must not be used after
// that guild is erased.
Guild* ById(GameWorld& world, uint32_t id) { return All(world).contains(id) ? &All(world).at(id) : nullptr; }

void SendTo(GameWorld& world, uint32_t gid, const SPackMessage& message)
{
    // A player who isn't here simply misses the message; nothing is kept for later.
    if (const Player* const player = People::Here(world, gid))
        player->Send(message);
}

// ---- coming and going

uint16_t Enrol(GameWorld& world, Guild& guild, const Character& who)
{
    // Asked again at the moment of joining, since an application can wait long after Apply made
    // the same test.
    if (Of(world, who.GlobalId))
        return CorpsErr::AddMemberInCorps;
    if (guild.Members.size() >= guild.Info.MaxMembers)
        return CorpsErr::MemberFull;
    Admit(guild, who);
    // Withdraws his applications to all guilds, this one included, so that no other guild is left
    // with one it can't accept. This destroys the entry that Decide found, so a caller must not
    // pass anything that refers into Applies.
    for (auto& [_, each] : All(world))
        std::erase_if(each.Applies, [&](const CorpsApplyInfo& apply) { return apply.RoleId == who.GlobalId; });
    ShowFaction(world, who.GlobalId);
    Tell(world, guild, WithName(CorpsOp::Join, who.Name));
    Changed(world, guild);
    return Done;
}

// The member is taken by value because the first step erases him from the list, while his id and
// name are still needed for the messages after it.
uint16_t Release(const Order& order, Guild::Member member, bool expelled)
{
    GameWorld& world = order.By.World;
    std::erase_if(order.Own.Members, [&](const Guild::Member& each) { return each.RoleId == member.RoleId; });
    // He gets his own message with the guild's name, different for an expulsion and a departure.
    // The message for the guild carries his name instead, with 2 for an expulsion and 1 for
    // leaving.
    SendTo(world, member.RoleId, WithName(expelled ? CorpsOp::DeleteMember : CorpsOp::Leave, order.Own.Info.Name));
    ShowFaction(world, member.RoleId);
    VoiceRooms::Bar(world, member.RoleId, VoiceMessages::LeftGuild);
    Tell(world, order.Own, WithName(CorpsOp::DelMemberInfo, member.Name, expelled ? 2 : 1));
    Changed(world, order.Own);
    return Done;
}

// Checks nothing by itself. Create looks at name, level and charter first; the GM command makes
// sure only that the player has no guild yet.
void Establish(Player& player, const std::string& name)
{
    Guild& guild = Found(player.World, player.Who, name);
    player.Send(Ok(CorpsOp::Create));
    ShowFaction(player.World, player.Who.GlobalId);
    Changed(player.World, guild);
}

uint16_t Create(Player& player, const HPackMessage& request)
{
    // A name that can't be read becomes an empty one and is refused as such below.
    const std::string name = CorpsRequests::CreateName(request.Data).value_or("");
    if (Of(player))
        return CorpsErr::AlreadyInCorps;
    if (name.empty())
        return CorpsErr::NameEmpty;
    if (player.Who.Level < FounderLevel)
        return CorpsErr::CreateLowLevel;
    // Upper and lower case count as the same, so "Wolves" can't be founded beside "wolves".
    for (const auto& [_, guild] : All(player.World))
        if (Zelk::Base::EqualsIgnoreCase(guild.Info.Name, name))
            return CorpsErr::NameExists;
    // The charter is taken last, after all other reasons to refuse, so a failed attempt doesn't
    // cost the player his charter.
    if (Bag::Take(player, Charter, 1) < 1)
        return CorpsErr::CreateNoItem;
    Establish(player, name);
    return Done;
}

// An older application of the same player is dropped first. He therefore has at most one in each
// guild, with his present level and today's date, and it moves to the end of the list.
void AddApply(Player& player, Guild& guild)
{
    const Character& who = player.Who;
    std::erase_if(guild.Applies, [&](const CorpsApplyInfo& apply) { return apply.RoleId == who.GlobalId; });
    guild.Applies.push_back({{}, who.GlobalId, uint16_t(who.Profession), uint16_t(who.Level), Today(), who.Name});
    Changed(player.World, guild);
}

uint16_t Apply(Player& player, const HPackMessage& request)
{
    Guild* const guild = ById(player.World, CorpsRequests::Id(request));
    // An unknown guild is reported before the player's own membership, so NoCorps wins if both are
    // true.
    if (!guild || Of(player))
        return guild ? CorpsErr::AlreadyInCorps : CorpsErr::NoCorps;
    if (request.Para1 == CorpsOp::ApplyJoin) {
        AddApply(player, *guild);
        if (Player* const leader = People::Here(player.World, guild->Info.LeaderId))
            leader->Tell(Format(Spoken("{0} veldranına katılmak istiyor.", "{0} asks to join your guild."), player.Who.Name));
        player.Send(CorpsMessages::Applied(guild->Info.CorpsId));
        return Done;
    }
    // Reached for CancelJoin, the other operation that Answer sends here. Cancelling an
    // application that doesn't exist erases nothing and is no error.
    std::erase_if(guild->Applies, [&](const CorpsApplyInfo& apply) { return apply.RoleId == player.Who.GlobalId; });
    Changed(player.World, *guild);
    return Done;
}

uint16_t Decide(const Order& order)
{
    // Approval and refusal share this handler but place the applicant's id differently: word 1 for
    // Join, word 0 for RefuseJoin.
    const bool approves = order.Request.Para1 == CorpsOp::Join;
    const auto apply = std::ranges::find(order.Own.Applies, order.Value(approves ? 1 : 0), &CorpsApplyInfo::RoleId);
    if (apply == order.Own.Applies.end())
        return CorpsErr::AddMemberNoApply;
    if (!approves) {
        if (Player* const refused = People::Here(order.By.World, apply->RoleId))
            refused->Tell(Format(Spoken("{0} veldranı başvurunu geri çevirdi.", "The guild {0} has declined your application."),
                                 order.Own.Info.Name));
        // Comes after the message, because erasing ends the life of the entry whose RoleId was
        // needed to find the player.
        order.Own.Applies.erase(apply);
        return order.Finish();
    }
    // The applicant may be absent, so a Character is put together from what the application
    // recorded. Only these four fields are filled. Being a copy, it also outlives the application,
    // which Enrol deletes.
    Character who;
    who.GlobalId = apply->RoleId;
    who.Name = apply->Name;
    who.Profession = Profession(apply->Profession);
    who.Level = apply->Level;
    return Enrol(order.By.World, order.Own, who);
}

uint16_t Leave(const Order& order)
{
    // The leader has to hand the guild over or dissolve it; if he could leave, Info.LeaderId would
    // name somebody who is no longer a member.
    return order.Self.Rank == CorpsRank::Leader ? uint16_t(CorpsErr::NoRights) : Release(order, order.Self, false);
}

uint16_t Kick(const Order& order)
{
    // Below gives null for a stranger, an equal, a superior and the asker himself, so all of them
    // end in NoRights.
    const Guild::Member* const member = order.Below(order.Value(0));
    return member ? Release(order, *member, true) : uint16_t(CorpsErr::NoRights);
}

uint16_t Dissolve(const Order& order)
{
    GameWorld& world = order.By.World;
    // A full copy, because the next line destroys the guild that order.Own refers to. From there
    // on only this copy may be used, for the name, the id and the members who have to be told.
    const Guild guild = order.Own;
    All(world).erase(guild.Info.CorpsId);
    // Frees the place that this guild held in its allies' lists; otherwise they would keep an
    // alliance with an id that leads nowhere.
    for (auto& [_, other] : All(world))
        std::ranges::replace(other.Info.FriendCorps, guild.Info.CorpsId, NoCorps);
    Tell(world, guild, WithName(CorpsOp::Delete, guild.Info.Name));
    for (const Guild::Member& member : guild.Members)
        VoiceRooms::Bar(world, member.RoleId, VoiceMessages::LeftGuild);
    for (const Guild::Member& member : guild.Members)
        ShowFaction(world, member.RoleId);
    return Done;
}

// ---- offices

uint16_t Assign(const Order& order, Guild::Member* member, uint16_t rank, uint32_t hall)
{
    // Nobody can give a rank equal to or above his own. The member comes from Below and is null if
    // he isn't of a lower rank than the asker.
    if (!member || rank <= order.Self.Rank)
        return CorpsErr::NoRights;
    if (!order.Own.HasHall(hall))
        return CorpsErr::NotExistHall;
    // A hall has one head at most. The test includes the member himself, so naming the present
    // head again is refused too; he has to be given another rank before somebody else can follow
    // him.
    const auto heads = [&](const Guild::Member& each) { return each.Rank == CorpsRank::HallHead && each.HallType == hall; };
    if (rank == CorpsRank::HallHead && std::ranges::any_of(order.Own.Members, heads))
        return CorpsErr::HallHeadExists;
    Appoint(*member, rank, hall);
    ShowFaction(order.By.World, member->RoleId);
    return order.Finish();
}

uint16_t SetMinister(const Order& order)
{
    return Assign(order, order.Below(order.Value(0)), CorpsRank::Minister, CorpsHallType::Command);
}
uint16_t SetElder(const Order& order)
{
    return Assign(order, order.Below(order.Value(0)), CorpsRank::Presbyter, CorpsHallType::Command);
}
uint16_t SetHallHead(const Order& order)
{
    // The hall is word 0 and the member word 1, the reverse of AddToHall.
    return Assign(order, order.Below(order.Value(1)), CorpsRank::HallHead, order.Value(0));
}
// Sets the rank to Member along with the hall, so an elder or hall head who is added to a hall
// gives up his office.
uint16_t AddToHall(const Order& order) { return Assign(order, order.Below(order.Value(0)), CorpsRank::Member, order.Value(1)); }
uint16_t Dismiss(const Order& order)
{
    return Assign(order, order.Below(order.Value(0)), CorpsRank::Member, CorpsHallType::Common);
}

uint16_t LeaveHall(const Order& order)
{
    if (order.Self.Rank == CorpsRank::Leader)
        return CorpsErr::NoRights;
    // Whatever office he held, he ends as a plain member of the common hall. The entry is looked
    // up afresh because order.Self is only a copy.
    Appoint(*order.Own.Find(order.Self.RoleId), CorpsRank::Member, CorpsHallType::Common);
    ShowFaction(order.By.World, order.Self.RoleId);
    return order.Finish();
}

uint16_t HandOver(const Order& order)
{
    // The heir must be in the guild, of lower rank and in the world right now. The last is needed
    // because the next step looks at the Player, not just at the member entry.
    Guild::Member* const heir = order.Below(order.Value(0));
    Player* const there = heir ? People::Here(order.By.World, heir->RoleId) : nullptr;
    if (!there)
        return heir ? CorpsErr::GiveLeaderOffline : CorpsErr::TargetNotInCorps;
    // Ends with Done although nothing changed: the asker has been told in words, and an error code
    // would give him a second message.
    if (IsCompany(*there)) {
        order.By.Tell(Format(Spoken("{0} veldranı yönetmek istemiyor.", "{0} doesn't want to lead the guild."), heir->Name));
        return Done;
    }
    // The two trade places. The old leader takes the heir's rank and hall first; after the next
    // line the heir's entry would already say Leader.
    Appoint(*order.Own.Find(order.Self.RoleId), heir->Rank, heir->HallType);
    Appoint(*heir, CorpsRank::Leader, CorpsHallType::Command);
    // The leader is also recorded in Info, apart from the ranks. Alliance requests and notices of
    // applications find him through LeaderId, so both have to change together.
    order.Own.Info.LeaderId = heir->RoleId;
    order.Own.Info.LeaderName = heir->Name;
    ShowFaction(order.By.World, order.Self.RoleId);
    ShowFaction(order.By.World, heir->RoleId);
    return order.Finish();
}

// ---- words

uint16_t Proclaim(const Order& order)
{
    if (order.Own.Info.Money < 1)
        return CorpsErr::ProclamationNoMoney;
    order.Own.Proclamation = CorpsRequests::Proclamation(order.Request.Data).value_or("");
    return order.Finish();
}

uint16_t Announce(const Order& order)
{
    auto& board = order.Own.Announcements;
    if (board.size() >= MostAnnouncements)
        return CorpsErr::AnnouncementFull;
    // Players see only the one with the lowest id, so a new one takes its place at the front.
    board.insert(board.begin(),
                 {{}, 0, Today(), order.Self.Name, "", CorpsRequests::AnnouncementText(order.Request.Data).value_or("")});
    // With five on the board, the insertion makes six and the last, which is the oldest, falls
    // off. With two it makes three and all stay. The ids are then dealt out again from 1, so an id
    // known from before may now mean another announcement.
    board.resize(std::min(board.size(), MostAnnouncements - 1));
    for (size_t i = 0; i < board.size(); i++)
        board[i].Id = uint32_t(i + 1);
    return order.Finish();
}

uint16_t Unannounce(const Order& order)
{
    // The ids that remain keep their gaps until the next Announce. If 1 is deleted from 1, 2 and
    // 3, then 2 is the lowest and becomes the one that players see.
    std::erase_if(order.Own.Announcements, [&](const CorpsAnnouncementInfo& each) { return each.Id == order.Value(0); });
    return order.Finish();
}

// ---- money and points

uint16_t MoveMoney(const Order& order)
{
    // Whatever isn't Pop counts as a deposit. All members reach this handler, so the rule that
    // only the leader may take money out is kept here and not in Answer's table.
    const bool takes = order.Request.Para2 == CorpsMoneyOp::Pop;
    const uint32_t gold = order.Value(2), fund = order.Own.Info.Money;
    if (takes && order.Self.Rank != CorpsRank::Leader)
        return CorpsErr::NoRights;
    // Only whole gold can be moved: a purse of 25,000 copper allows a deposit of 2 gold, and
    // asking for 3 is refused.
    if (gold > (takes ? fund : order.By.Who.FreeMoney / CopperInGold))
        return CorpsErr::NotEnoughMoney;
    // A withdrawal has to fit the purse, which may not pass INT32_MAX copper. An empty purse takes
    // at most 214,748 gold, which is 2,147,480,000 copper, so the product below still fits a
    // signed 32-bit number. A deposit has to leave the fund at MostGold or less.
    if (gold > (takes ? (INT32_MAX - order.By.Who.FreeMoney) / CopperInGold : MostGold - fund))
        return CorpsErr::TooMuchMoney;
    const int32_t copper = int32_t(gold * CopperInGold) * (takes ? 1 : -1);
    Character& who = order.By.Who;
    // A deposit adds a negative number as unsigned, which wraps round to a subtraction: 50,000
    // with -30,000 gives 20,000. The checks above keep it from going below zero.
    who.FreeMoney += uint32_t(copper);
    order.By.Send(ItemMessages::SetMoneyChanged(0, who.Money, 0, who.FreeMoney, copper));
    const int32_t op = takes ? CorpsMoneyOp::Pop : CorpsMoneyOp::Push;
    // The fund isn't touched directly here, nor in LevelUp or AnswerAlliance; payments go through
    // Book, with the operation that says what they were for.
    Book(order.Own, op, gold, order.Self.Name);
    Tell(order.By.World, order.Own,
         CorpsMessages::BelongingsNotice(CorpsOp::NoticeMoney, order.Own.Info.CorpsId, order.Self.RoleId, gold, op,
                                         order.Self.Name));
    return order.Finish();
}

uint16_t LevelUp(const Order& order)
{
    CorpsInfo& info = order.Own.Info;
    // The price follows the level the guild has now: from 2 to 3 costs 2000 gold. It has to be
    // worked out and booked before Level is raised.
    const uint32_t price = GoldPerLevel * info.Level;
    if (info.Level >= TopLevel || info.Money < price)
        return info.Level >= TopLevel ? CorpsErr::AlreadyMaxLevel : CorpsErr::LevelUpNoMoney;
    Book(order.Own, CorpsMoneyOp::ConsumeLevelUp, price, order.Self.Name);
    info.Level++;
    info.MaxMembers += 10;
    return order.Finish();
}

uint16_t ChangePoints(const Order& order)
{
    const uint16_t op = order.Request.Para1;
    const bool clears = op == CorpsOp::PointClearAll, one = op == CorpsOp::PointChange;
    // With a single member, his id is in word 2 and the amount in word 3; otherwise the amount is
    // in word 2. It is capped before the cast to a signed number, and Para2 of 1 makes it a
    // deduction.
    const int32_t change = int32_t(std::min(order.Value(one ? 3 : 2), MostPoints)) * (order.Request.Para2 == 1 ? -1 : 1);
    for (Guild::Member& member : order.Own.Members) {
        if (one && member.RoleId != order.Value(2))
            continue;
        // The sum is done in 64 bits and kept between 0 and MostPoints, so taking 50 points from a
        // member with 30 leaves 0. Absent members are changed as well; they only miss the notice.
        member.Activity = clears ? 0 : uint32_t(std::clamp<int64_t>(int64_t(member.Activity) + change, 0, MostPoints));
        SendTo(order.By.World, member.RoleId,
               CorpsMessages::PointNotice(order.Own.Info.CorpsId, order.Self.RoleId, member.RoleId, change, member.Name, clears));
    }
    return order.Finish();
}

uint16_t ShowMoneyLog(const Order& order)
{
    const bool older = order.Request.Para1 == CorpsOp::MoneyLogMore;
    const int32_t version = 1;    // rows are only ever added
    // The client's point in time is sent as two words, the high half first.
    const int64_t time = int64_t(order.Value(1)) << 32 | order.Value(2);
    std::vector<CorpsMoneyLogRow> rows;
    for (const CorpsMoneyLogRow& row : order.Own.MoneyLog)
        if (older ? row.Time < time : row.Time > time)
            rows.push_back(row);
    // Rows are in the order they were added, so the newest 20 are at the end. Out of 50 rows, a
    // first request with time 0 gets 31 to 50, and the next older page ends right before them. A
    // request for what is new since a given time isn't cut, as the rows dropped would leave a gap.
    if (rows.size() > LogPage && (older || time == 0))
        rows.erase(rows.begin(), rows.end() - LogPage);
    const SPackMessage page = CorpsMessages::MoneyLogs(order.Request.Para1, version, order.Own.Info.CorpsId, rows);
    // No older rows means the client has reached the beginning, and it is told so by an error. An
    // empty first page is a normal answer, sent between its begin and end messages.
    if (older && rows.empty())
        return CorpsErr::NoMoreMoneyLog;
    order.By.SendAll(older ? std::vector{page}
                           : std::vector{CorpsMessages::MoneyLogBegin(version), page, Ok(CorpsOp::MoneyLogEnd)});
    return Done;
}

// ---- alliances

bool Allied(const Guild& guild, uint32_t id) { return std::ranges::count(guild.Info.FriendCorps, id) > 0; }

// Writes both guilds, so each is in the other's list or neither is. Before it is called, both must
// have an empty place to make an alliance, or list each other to break one, because the result of
// find is used without a test. An empty place is an entry that holds NoCorps.
void SetAlliance(GameWorld& world, Guild& first, Guild& second, bool on)
{
    for (const auto& [guild, other] : {std::pair(&first, second.Info.CorpsId), std::pair(&second, first.Info.CorpsId)}) {
        *std::ranges::find(guild->Info.FriendCorps, on ? NoCorps : other) = on ? other : NoCorps;
        Tell(world, *guild, Ok(on ? CorpsOp::AddFriend : CorpsOp::DelFriend));
        Changed(world, *guild);
    }
}

// Used both for the request and for the answer, as either guild may have gained allies in between.
// The last test looks for NoCorps in both lists, that is, for a free place on each side.
uint16_t WhyNoAlliance(const Guild& own, const Guild* other)
{
    if (!other || other == &own)
        return other ? CorpsErr::FriendSelf : CorpsErr::InvalidCorps;
    if (Allied(own, other->Info.CorpsId))
        return CorpsErr::SameFriend;
    return Allied(own, NoCorps) && Allied(*other, NoCorps) ? Done : uint16_t(CorpsErr::MaxFriends);
}

uint16_t AskAlliance(const Order& order)
{
    Guild* const other = ById(order.By.World, CorpsRequests::Id(order.Request));
    if (const uint16_t error = WhyNoAlliance(order.Own, other))
        return error;
    // The fund is only looked at here. The price is paid when the other side accepts.
    if (order.Own.Info.Money < GoldPerAlliance)
        return CorpsErr::FriendNoMoney;
    const Player* const leader = People::Here(order.By.World, other->Info.LeaderId);
    if (!leader)
        return CorpsErr::FriendLeaderOffline;
    // Remembers who asked; without this entry AnswerAlliance refuses the answer.
    other->AllyAsks.insert(order.Own.Info.CorpsId);
    // The request itself carries only the id, so the name that belongs to it is sent ahead.
    leader->Send(CorpsMessages::Id2Name(CorpsOp::SingleId2Name, {{{}, order.Own.Info.CorpsId, order.Own.Info.Name}}));
    leader->Send(Ok(CorpsOp::ApplyFriend, CorpsRequests::U32Data({order.Own.Info.CorpsId})));
    order.By.Send(Ok(CorpsOp::ApplyFriend));
    return Done;
}

uint16_t AnswerAlliance(const Order& order)
{
    const uint32_t id = CorpsRequests::Id(order.Request);
    // The request is used up by the first answer, whether that is yes, no or an error. An id that
    // never asked gives null and ends in InvalidCorps.
    Guild* const other = order.Own.AllyAsks.erase(id) ? ById(order.By.World, id) : nullptr;
    if (const uint16_t error = WhyNoAlliance(order.Own, other))
        return error;
    if (order.Value(0) != 1) {
        SendTo(order.By.World, other->Info.LeaderId, CorpsMessages::Error(CorpsErr::FriendRefused));
        return Done;
    }
    if (other->Info.Money < GoldPerAlliance)    // it may have spent it since it asked
        return CorpsErr::FriendOtherNoMoney;
    // Only the guild that asked pays; the one that accepts pays nothing.
    Book(*other, CorpsMoneyOp::ConsumeFriendCorps, GoldPerAlliance, other->Info.LeaderName);
    SetAlliance(order.By.World, order.Own, *other, true);
    return Done;
}

uint16_t BreakAlliance(const Order& order)
{
    const uint32_t named = CorpsRequests::Id(order.Request);
    // An id of 0 names no guild in particular, and the smallest entry of the list is taken
    // instead. Breaking an alliance costs nothing and needs no consent.
    const uint32_t id = named != 0 ? named : std::ranges::min(order.Own.Info.FriendCorps);
    Guild* const other = Allied(order.Own, id) ? ById(order.By.World, id) : nullptr;
    if (!other)
        return CorpsErr::NotFriend;
    SetAlliance(order.By.World, order.Own, *other, false);
    return Done;
}

// ---- questions

uint16_t Show(const Order& order)
{
    // The client sends the version it knows. Info and announcements are sent only if that differs,
    // and otherwise no answer goes out; structure and applications are sent regardless. A request
    // without the word reads as -1.
    const bool isNews = int32_t(order.Value(0)) != order.Own.Info.Version;
    if (order.Request.Para1 == CorpsOp::QueryStructure)
        SendStructure(order.By, order.Own);
    else if (order.Request.Para1 == CorpsOp::QueryApply)
        SendApplies(order.By, order.Own);
    else if (isNews && order.Request.Para1 == CorpsOp::QueryInfo)
        SendInfo(order.By, order.Own);
    else if (isNews)
        SendAnnouncements(order.By, order.Own);
    return Done;
}

uint16_t ShowNames(Player& player, const HPackMessage& request)
{
    std::vector<CorpsIdName> names;
    // A single id that no guild has still gets an answer, with an empty list.
    for (const auto& [id, guild] : All(player.World))
        if (request.Para1 == CorpsOp::AllId2Name || id == CorpsRequests::Id(request))
            names.push_back({{}, id, guild.Info.Name});
    player.Send(CorpsMessages::Id2Name(request.Para1, names));
    return Done;
}

uint16_t ShowPage(Player& player, const HPackMessage& request)
{
    std::vector<CorpsPageRow> rows;
    for (const auto& [id, guild] : All(player.World)) {
        const CorpsInfo& info = guild.Info;
        rows.push_back({{},
                        0,
                        info.Level,
                        uint16_t(guild.Members.size()),
                        info.MaxMembers,
                        id,
                        info.EnemyCorps,
                        info.Activity,
                        info.FriendCorps,
                        info.CreateTime,
                        info.Name,
                        info.FounderName,
                        info.LeaderName,
                        guild.Proclamation});
    }
    // The busiest guild comes first. The sort is stable, so guilds with equal activity stay in the
    // map's order and don't jump between pages from one request to the next.
    std::ranges::stable_sort(rows, std::greater(), &CorpsPageRow::Activity);
    const int32_t count = int32_t(rows.size()), size = RankLimits::CorpsPageSize;
    // The division rounds up: if a page held 10, then 21 guilds would make (21 + 9) / 10 = 3
    // pages. There is at least one page even without guilds, which clamp needs for a valid range.
    // A page number outside the range becomes the first or the last.
    const int32_t pages = std::max(1, (count + size - 1) / size), page = std::clamp<int32_t>(request.Para2, 1, pages);
    std::vector<CorpsPageRow> shown;
    // Index is the place in the whole ranking, counted from 1. With 10 to a page, the third page
    // would begin with 21.
    for (int32_t i = (page - 1) * size; i < std::min(count, page * size); i++)
        shown.emplace_back(rows[size_t(i)]).Index = uint16_t(i + 1);
    player.Send(RankMessages::CorpsPage(page, pages, shown));
    return Done;
}

uint16_t Answer(Player& player, const HPackMessage& request)
{
    using namespace CorpsOp;
    // Looked up first, so these work with and without a guild. Their handlers test membership
    // themselves where it matters.
    static const std::map<uint16_t, uint16_t (*)(Player&, const HPackMessage&)> ofAnybody = {
        {CorpsOp::Create, Server::Create}, {ApplyJoin, Apply},         {CancelJoin, Apply},
        {AllId2Name, ShowNames},           {SingleId2Name, ShowNames}, {AllCorpsPage, ShowPage}};
    // This goes by who holds the right Disband, not by the rank of leader.
    constexpr uint32_t leaderOnly = CorpsRights::Disband;
    // Each operation with the right it needs and its handler. A right of 0 asks for nothing beyond
    // membership; handlers such as Leave and MoveMoney then look at the rank themselves.
    static const std::map<uint16_t, std::pair<uint32_t, uint16_t (*)(const Order&)>> byRight = {
        {Delete, {leaderOnly, Dissolve}},
        {RefuseJoin, {CorpsRights::CancelApplyJoin, Decide}},
        {Join, {CorpsRights::Recruit, Decide}},
        {CorpsOp::Leave, {0, Server::Leave}},
        {CorpsOp::LevelUp, {CorpsRights::LevelUp, Server::LevelUp}},
        {CorpsOp::SetMinister, {CorpsRights::SetMinister, Server::SetMinister}},
        {SetPresbyter, {CorpsRights::SetPresbyter, SetElder}},
        {AddHallMember, {CorpsRights::HallAddMember, AddToHall}},
        {DropMember, {CorpsRights::DropMember, Dismiss}},
        {CorpsOp::LeaveHall, {0, Server::LeaveHall}},
        {SetProclamation, {CorpsRights::Proclamation, Proclaim}},
        {AddAnnouncement, {CorpsRights::AddAnnouncement, Announce}},
        {DelAnnouncement, {CorpsRights::DelAnnouncement, Unannounce}},
        {ApplyFriend, {leaderOnly, AskAlliance}},
        {AddFriend, {leaderOnly, AnswerAlliance}},
        {DelFriend, {leaderOnly, BreakAlliance}},
        {PointChange, {leaderOnly, ChangePoints}},
        {PointChangeAll, {leaderOnly, ChangePoints}},
        {PointClearAll, {leaderOnly, ChangePoints}},
        {MoneyChange, {0, MoveMoney}},
        {GiveLeader, {leaderOnly, HandOver}},
        {SetHallLeader, {CorpsRights::HallSetLeader, SetHallHead}},
        {DelHallMember, {CorpsRights::HallDelMember, Kick}},
        {QueryInfo, {0, Show}},
        {QueryApply, {0, Show}},
        {QueryStructure, {0, Show}},
        {QueryAnnouncement, {0, Show}},
        {MoneyLog, {0, ShowMoneyLog}},
        {MoneyLogMore, {0, ShowMoneyLog}},
    };
    if (ofAnybody.contains(request.Para1))
        return ofAnybody.at(request.Para1)(player, request);
    Guild* const guild = Of(player);
    if (!guild || !byRight.contains(request.Para1))
        return guild ? CorpsErr::NoDo : CorpsErr::NotInCorps;
    const auto [right, run] = byRight.at(request.Para1);
    // Self is copied out of the guild here, which lets a handler remove the asker and still read
    // his name and rank.
    const Order order{player, *guild, *guild->Find(player.Who.GlobalId), request};
    return ArchiveExtensions::Has(order.Self.Rights, right) ? run(order) : uint16_t(CorpsErr::NoRights);
}

// Makes a request handler out of a function that returns its reason to refuse. On Done it sends
// nothing, so the function itself has to send any answer to a success.
template <uint16_t (*Run)(Player&, const HPackMessage&)>
void Refusing(Player& player, const HPackMessage& request)
{
    if (const uint16_t error = Run(player, request))
        player.Send(CorpsMessages::Error(error));
}

// ---- invitations and calls

uint16_t Invite(Player& player, const HPackMessage& request)
{
    Guild* const guild = Of(player);
    Player* const guest = People::Here(player.World, CorpsRequests::InviteTarget(request));
    // Goes by rank, not by the rights table: the leader and whoever ranks at least as high as a
    // minister may invite.
    if (!guild || guild->Find(player.Who.GlobalId)->Rank > CorpsRank::Minister)
        return CorpsErr::NoRights;
    if (!guest || Of(*guest))
        return guest ? CorpsErr::TargetInCorps : CorpsErr::TargetNotHere;
    // Joins at once, without an invitation or an application. Enrol still refuses if the guild is
    // full.
    if (IsCompany(*guest))
        return Enrol(player.World, *guild, guest->Who);
    guild->Invited.insert(guest->Who.GlobalId);
    guest->Send(CorpsMessages::Invite({{},
                                       int32_t(player.Who.GlobalId),
                                       int32_t(player.Crid),
                                       player.Who.Name,
                                       player.Who.Level,
                                       int32_t(player.Who.Profession),
                                       player.SceneId().Raw}));
    return Done;
}

uint16_t AnswerInvite(Player& player, const HPackMessage& request)
{
    const auto answer = CorpsRequests::Answer(request);
    // The answer names who invited him, and the invitation is looked for in the guild that person
    // is in now. Erasing it means that one invitation can be answered once.
    Guild* const guild = answer ? Of(player.World, answer->LeaderRoleId) : nullptr;
    // A refusal without a matching invitation changes nothing, so it passes quietly. An acceptance
    // without one, or an answer that can't be read, gets an error.
    if (!guild || !guild->Invited.erase(player.Who.GlobalId))
        return answer && !answer->Accept ? Done : uint16_t(CorpsErr::NoCorps);
    SendTo(player.World, answer->LeaderRoleId, CorpsMessages::InviteAnswered(answer->Accept, player.Crid));
    if (answer->Accept) {
        AddApply(player, *guild);    // whoever invited him has to approve it too
        player.Tell(Format(Spoken("{0} veldranı başvurunu onaylayınca üye olacaksın.",
                                  "You join the guild {0} as soon as it approves your application."),
                           guild->Info.Name));
    }
    return Done;
}

/// A member who comes goes to where the leader called from, whatever place the answer names.
struct Called {
    std::optional<SceneStart> To;
};

void Call(Player& leader, const Guild& guild)
{
    for (const Guild::Member& member : guild.Members)
        if (Player* const player = People::Here(leader.World, member.RoleId); player && player != &leader) {
            // The place is stored with each member as it is at the moment of the call, so it
            // doesn't matter where the caller goes afterwards. A second call replaces the first.
            player->More.Get<Called>().To = SceneStart{leader.Scene, leader.X, leader.Z};
            player->Send(LeaderCallMessages::Apply(leader.Scene, leader.Who.GlobalId, leader.Crid, leader.X, leader.Z,
                                                   guild.Info.CorpsId));
        }
}

void AnswerCall(Player& player, const HPackMessage& request)
{
    // Any answer clears the call, so one call moves a member once at most. Without a stored call
    // the answer does nothing.
    if (const auto to = std::exchange(player.More.Get<Called>().To, {}); to && request.Para1 == 1)
        player.GoTo(to->Scene, to->X, to->Z);
}

// ---- the world around

void Presence(Player& player, bool entered)
{
    Guild* const guild = Of(player);
    if (!guild)
        return;
    // Only a departure is dated. The notice below goes out both for coming and for going.
    if (!entered)
        guild->Find(player.Who.GlobalId)->LastLeaveTime = Today();
    Tell(player.World, *guild, CorpsMessages::MemberOnline(player.Who.GlobalId, guild->Info.CorpsId, entered, player.Who.Name));
}

void OnLoaded(Player& player, const HPackMessage&)
{
    ShowFaction(player.World, player.Who.GlobalId);
    Presence(player, true);
}

void Describe(const Player& player, PlayerSpawn& spawn)
{
    // Without a guild, both fields keep the values the spawn came with.
    if (Guild* const guild = Of(player)) {
        spawn.CorpsId = guild->Info.CorpsId;
        spawn.CorpsRank = guild->Find(player.Who.GlobalId)->Rank;
    }
}

void Command(Player& player, const GmWords& words)    // kur NAME | katilis ben|NAME DAYS | cagir
{
    Guild* const guild = Of(player);
    if (words.Text(0) == "kur" && !guild) {
        Establish(player, words.Text(1));
    } else if (words.Text(0) == "cagir" && guild) {
        Call(player, *guild);
    } else if (words.Text(0) == "katilis" && guild) {
        // Moves the joining date back by whole days of 86,400 seconds: 3 days make it 259,200
        // seconds earlier. The word "ben" stands for the player's own name.
        for (Guild::Member& member : guild->Members)
            if (member.Name == (words.Text(1) == "ben" ? player.Who.Name : words.Text(1)))
                member.JoinTime = Today() - int64_t(words.Int(2)) * 86400;
        Changed(player.World, *guild);
    }
    // Looked up again, since the guild may have been founded just above, when the first pointer
    // was still null.
    const Guild* const now = Of(player);
    player.Tell(now ? Format("lonca #{0} '{1}': {2} üye", now->Info.CorpsId, now->Info.Name, now->Members.size()) : "lonca yok");
}

// Panel and mode are template arguments, so that each choice in the Area below gets a plain
// function of its own. The talk is ended before the panel opens.
template <uint16_t Panel, uint16_t Mode = NoPara>
void OpenPanel(Player& player, Npc& npc)
{
    Talks::End(player);
    player.Send(FeatureWire::OpenPanel(Panel, npc.Crid, Mode));
}

void DissolveOwn(Player& player, Npc&)
{
    Talks::End(player);
    Guild* const guild = Of(player);
    const bool alone = guild && guild->Members.size() == 1;    // a slip in a talk must not cost others their guild
    if (!alone)
        return player.Tell(guild ? Spoken("Veldranı dağıtmak için önce bütün üyeler ayrılmalı.",
                                          "All members must leave before the guild can be dissolved.")
                                 : Spoken("Bir veldranda değilsin.", "You are not in a guild."));
    // Goes through Answer like a request from the client, so the right to dissolve is checked here
    // too and a refusal reaches the player. Dissolve reads no data, so the operation is enough.
    HPackMessage request;
    request.Para1 = CorpsOp::Delete;
    Refusing<Answer>(player, request);
}

void AskToDissolve(Player& player, Npc& scribe)
{
    constexpr uint32_t areYouSure = 50'022'007, yes = 50'022'006;
    // Captured by value below, because the option is clicked after this function has returned.
    const TalkPage::Option leave{{.TextId = TextIds::Farewell}, [](Player& who, Npc&) { Talks::End(who); }};
    const auto askAgain = [leave](Player& who, Npc& npc) {    // the other way round: clicks at one place don't answer both
        Talks::Show(who, npc, {areYouSure, {{{.TextId = yes}, DissolveOwn}, leave}});
    };
    // Here "yes" is second and on the next page it is first. Two quick clicks on the second place
    // therefore choose yes and then leave, and nothing is dissolved.
    Talks::Show(player, scribe, {areYouSure, {leave, {{.TextId = yes}, askAgain}}});
}

void ExplainCharter(Player& player)
{
    player.Call(Spoken("Veldranını kâtibin defterinde kurabilirsin.", "You can found your guild in the scribe's register."));
}

void GiveCharter(Player& player, Npc&)
{
    Talks::End(player);
    if (Of(player))
        return player.Call(Spoken("Zaten bir veldranın var.", "You already have a guild."));
    // Give is tried only if he has no charter yet, so asking again doesn't pile them up. Whoever
    // already has one just hears the explanation.
    if (Bag::Count(player.Who, Charter) == 0 && Bag::Give(player, Charter, 1) == 0)
        return player.Call(Spoken("Belge için çantanda yer yok.", "Your bag has no room for the charter."));
    ExplainCharter(player);
}

// The first test is needed because two players without a guild would both give null and count as
// equal.
const Chat::Group talk(ChatChannel::Corps,
                       [](Player& speaker, Player& other) { return Of(speaker) && Of(speaker) == Of(other); });

// AnswerCall and OnLoaded return no reason, so they stand here without Refusing. Using the charter
// only explains it; Create is what takes it from the bag.
const Area guilds("Guilds", {.Requests = {{FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG, Refusing<Answer>},
                                          {FmiCmd::FMI_CTOS_ER_APPLY_CORPS_ADD, Refusing<Invite>},
                                          {FmiCmd::FMI_CTOS_ER_ANSWER_APPLY_CORPS_ADD, Refusing<AnswerInvite>},
                                          {FmiCmd::FMI_CTOS_ER_ANSWER_CALL_COME, AnswerCall},
                                          {FmiCmd::FMI_CTOS_ER_FINISH_ENTERGAME, OnLoaded}},
                             .GmCommands = {{".lonca", Command}},
                             .ItemUses = {{Charter, ExplainCharter}},
                             .Choices = {{Scribe, 50'022'001, OpenPanel<155>},    // the list of guilds
                                         {Scribe, 50'022'002, GiveCharter},
                                         {Scribe, 50'022'003, OpenPanel<156>},       // the next level
                                         {Scribe, 50'022'004, OpenPanel<163, 1>},    // an alliance, made and broken
                                         {Scribe, 50'022'005, OpenPanel<163, 0>},
                                         {Scribe, 50'022'006, AskToDissolve}},
                             .Left = [](Player& player) { Presence(player, false); },
                             .Describe = Describe});

}

}
