/*
 * Keeps one Goal for each guild, with the points of the week, the tasks on the board and the
 * members' shares. GoalOf is the way in for requests, commands and deeds alike: it turns the week
 * or the day over when someone first asks after the change, so no timer is needed. Deeds reach
 * goalCounter, which moves the member's own tasks along through Advance and the guild's points
 * through Contribute. Requests go through Act, which changes the goal or returns a refusal, and
 * after a success the other members who are here get a fresh view.
 */
#include "Features/Season/TalvorCorpsData.h"
#include "Features/Season/TalvorCorpsRules.h"
#include "Server/Guild/Guilds.h"
#include "Server/Season/Tally.h"
#include "Server/Social/People.h"

// A guild's goal of the week and its board of the day. Members who are away have done a little already.
namespace Server::Season {

using namespace Zelk::Protocol::Game;
using namespace Zelk::Talvor;
using Zelk::Base::Format;
namespace SlotState = TalvorCorpsSlotState;

namespace {

struct Share {    // of one member
    uint32_t Contribution = 0;
    // Claimed has a bit for each tier, tier 1 lowest, and lasts the week; TakenToday goes back to
    // 0 in NewDay.
    uint8_t Claimed = 0, TakenToday = 0;
};

struct Goal {
    // Week 0 marks a goal that was never set up; it differs from the current key, so GoalOf resets
    // it.
    uint32_t Week = 0, Day = 0, Points = 0;
    bool Refreshed = false;    // today
    std::vector<TalvorCorpsSlotInfo> Board;
    std::map<uint32_t, Share> Shares;    // by role

    uint8_t Reached() const
    {
        uint8_t reached = 0;
        // Tier n sets bit n-1: with tiers 1 and 2 reached and 3 not, the result is 1 + 2 = 3. A
        // byte has room for eight tiers.
        for (const TalvorCorpsTierDef& tier : TalvorCorpsData::File().tiers)
            reached |= uint8_t((Points >= tier.points) << (tier.tier - 1));
        return reached;
    }
    TalvorCorpsSlotInfo* Slot(int32_t number)
    {
        // Null for a number off the board, negative ones included. The pointer must not be kept
        // over a new day, which clears the board.
        return number >= 0 && std::cmp_less(number, Board.size()) ? &Board[size_t(number)] : nullptr;
    }
};

struct Goals {
    std::map<uint32_t, Goal> ByGuild;
};

void DealFreeSlots(GameWorld& world, Goal& goal)
{
    // A task in a slot that is not free is not offered again, so a refresh cannot put it on the
    // board twice.
    std::vector<const TalvorCorpsBoardDef*> offers;
    for (const TalvorCorpsBoardDef& def : TalvorCorpsData::File().board)
        if (std::ranges::none_of(goal.Board,
                                 [&](const auto& slot) { return !TalvorCorpsRules::IsFree(slot) && slot.Task == def.id; }))
            offers.push_back(&def);
    goal.Board.resize(size_t(TalvorCorpsData::File().dailySlots));
    for (uint8_t number = 0; TalvorCorpsSlotInfo & slot : goal.Board) {
        // Slots that are not free keep their task. A dealt slot is written whole, so holder, state
        // and progress start over.
        if (const TalvorCorpsBoardDef* const def = TalvorCorpsRules::IsFree(slot) ? Draw(world, offers) : nullptr)
            slot = {number, def->id, EventCode(def->event), uint16_t(def->arg), def->target};
        // Counts kept slots too, so that the number written into a slot is its index on the board.
        number++;
    }
}

void NewDay(GameWorld& world, Goal& goal)
{
    goal.Day = DayKey(world);
    goal.Refreshed = false;
    // Emptied before dealing, or yesterday's taken tasks would hold their slots. Points and
    // contributions belong to the week and stay.
    goal.Board.clear();
    DealFreeSlots(world, goal);
    for (auto& [_, share] : goal.Shares)
        share.TakenToday = 0;
}

void Reset(GameWorld& world, Goal& goal)
{
    // Whatever is not named here falls back to its default, so points, shares and claims are gone.
    goal = {.Week = WeekKey(world)};
    NewDay(world, goal);
}

void LetTheAbsentWork(GameWorld& world, const Guild& guild, Goal& goal)
{
    constexpr uint32_t contributions[] = {110, 85, 45};
    for (size_t done = 0; const Guild::Member& member : guild.Members) {
        // Stops helping after three absent members, or earlier if the board has fewer slots.
        if (People::Here(world, member.RoleId) || done >= std::min(std::size(contributions), goal.Board.size()))
            continue;
        TalvorCorpsSlotInfo& slot = goal.Board[done];
        slot.TakenBy = member.RoleId;
        slot.State = done == 0 ? SlotState::Delivered : SlotState::Taken;
        slot.Progress = done == 0 ? slot.Target : slot.Target / 2;
        // done moves on only here, after the lines above have used it as index. Three absent
        // members bring 110 + 85 + 45 = 240 points; the first has delivered his task, the other
        // two stand at half. The share is set, not added to, which fits only a goal that was just
        // reset.
        goal.Points += goal.Shares[member.RoleId].Contribution = contributions[done++];
    }
}

// The player must be a member of this guild, since his rank is read straight from the result of
// Find.
TalvorCorpsInfo InfoOf(Player& player, Guild& guild, Goal& goal)
{
    const TalvorCorpsFile& table = TalvorCorpsData::File();
    // Someone without a share gets an empty one here; the list of contributors leaves it out.
    const Share share = goal.Shares[player.Who.GlobalId];
    TalvorCorpsInfo info{.ServerNowUnix = Now(player.World),
                         .CorpsId = guild.Info.CorpsId,
                         .WeekKey = goal.Week,
                         .DayKey = goal.Day,
                         .WeekEndUnix = WeekEnd(player.World),
                         .DayEndUnix = DayEnd(player.World),
                         .Points = goal.Points,
                         .Reached = goal.Reached(),
                         .MyContribution = share.Contribution,
                         .MyClaimed = share.Claimed,
                         .MinContribution = uint16_t(table.minContribution),
                         .MyTakenToday = share.TakenToday,
                         .PerMember = uint8_t(table.perMember),
                         .CanRefresh = !goal.Refreshed && TalvorCorpsRules::CanManageBoard(guild.Find(player.Who.GlobalId)->Rank),
                         .Board = goal.Board};
    for (const TalvorCorpsTierDef& tier : table.tiers)
        info.Tiers.push_back({tier.tier, tier.points});
    // Those who have left the guild are skipped, though their points still count for the goal.
    for (const auto& [role, each] : goal.Shares)
        if (each.Contribution > 0 && guild.Find(role))
            info.Top.push_back({role, each.Contribution, guild.Find(role)->Name});
    // Stable, so equal contributions stay in the map's order, by role id.
    std::ranges::stable_sort(info.Top, std::greater(), &TalvorCorpsContributor::Points);
    return info;
}

void PushToMembers(GameWorld& world, Guild& guild, Goal& goal, const Player* but = nullptr)
{
    // The view is built anew for each member, because contribution, claims and the right to
    // refresh differ.
    for (const Guild::Member& member : guild.Members)
        if (Player* const player = People::Here(world, member.RoleId); player && player != but)
            player->Send(TalvorCorpsMessages::Info(TalvorCorpsResult::Ok, 0, 0, InfoOf(*player, guild, goal)));
}

uint16_t ClaimTier(Player& player, Guild& guild, Goal& goal, uint8_t tier)
{
    const TalvorCorpsInfo info = InfoOf(player, guild, goal);
    switch (TalvorCorpsRules::TierState(&info, tier)) {
    case TalvorTierState::Locked: return TalvorCorpsResult::TierNotReached;
    case TalvorTierState::TooLittle: return TalvorCorpsResult::TooLittle;
    case TalvorTierState::Claimed: return TalvorCorpsResult::AlreadyClaimed;
    case TalvorTierState::Claimable: break;
    }
    // Tier 3 sets 1 << 2 = 4. It is marked before the reward goes out, so a further claim already
    // finds it.
    goal.Shares[player.Who.GlobalId].Claimed |= uint8_t(1 << (tier - 1));
    Grant(player, Format("ct:{0}:{1}", goal.Week, tier), TalvorCorpsData::Tier(tier)->reward);
    return TalvorCorpsResult::Ok;
}

void EndWeek(GameWorld& world, Guild& guild, Goal& goal)    // who is here gets what he has not claimed
{
    // Claims come before the reset, while points, shares and the old week's number for the grant
    // key are still there. Tiers that are locked or already claimed are refused, and those results
    // are ignored.
    for (const Guild::Member& member : guild.Members)
        if (Player* const player = People::Here(world, member.RoleId))
            for (const TalvorCorpsTierDef& tier : TalvorCorpsData::File().tiers)
                ClaimTier(*player, guild, goal, tier.tier);
    Reset(world, goal);
}

Goal& GoalOf(GameWorld& world, Guild& guild)
{
    Goal& goal = world.More.Get<Goals>().ByGuild[guild.Info.CorpsId];
    // A new week brings a new day with it, so the day is compared only while the week still
    // stands. LetTheAbsentWork comes after EndWeek because it needs the freshly dealt board.
    if (goal.Week != WeekKey(world)) {
        EndWeek(world, guild, goal);
        LetTheAbsentWork(world, guild, goal);
    } else if (goal.Day != DayKey(world)) {
        NewDay(world, goal);
    }
    return goal;
}

void Contribute(Player& player, Guild& guild, Goal& goal, uint32_t points)
{
    // Taken before the points are added, to tell which tiers are new: if the bits go from 1 to 3,
    // 3 & ~1 leaves 2, and only tier 2 is announced.
    const uint8_t before = goal.Reached();
    goal.Points += points;
    goal.Shares[player.Who.GlobalId].Contribution += points;
    for (const TalvorCorpsTierDef& tier : TalvorCorpsData::File().tiers)
        if (TalvorCorpsRules::Bit(goal.Reached() & ~before, tier.tier))
            Guilds::Tell(player.World, guild,
                         TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::TierReached, tier.tier, 0, goal.Points));
    Guilds::Tell(player.World, guild,
                 TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::Goal, goal.Reached(), 0, goal.Points));
}

void Advance(GameWorld& world, const Guild& guild, TalvorCorpsSlotInfo& slot, uint32_t by)
{
    if (slot.State != SlotState::Taken)
        return;
    // Cut off at the target: 4 of 5 plus 3 stops at 5, and the slot is done. From then on the test
    // above ignores further deeds.
    slot.Progress = std::min(slot.Progress + by, slot.Target);
    if (slot.Progress == slot.Target)
        slot.State = SlotState::Done;
    Guilds::Tell(world, guild,
                 TalvorCorpsMessages::Progress(TalvorCorpsProgressKind::Slot, slot.Slot, slot.State, slot.Progress));
}

const auto goalCounter = Deeds().Subscribe([](Player& player, std::string_view deed, int32_t times) {
    // Deeds of players without a guild do not count. A number below 1 is dropped too, since a
    // negative one would become huge when made unsigned.
    Guild* const guild = Guilds::Of(player);
    if (!guild || times < 1)
        return;
    Goal& goal = GoalOf(player.World, *guild);
    for (TalvorCorpsSlotInfo& slot : goal.Board)
        if (TalvorCorpsRules::IsMine(slot, player.Who.GlobalId) && slot.Event == EventCode(deed))
            Advance(player.World, *guild, slot, uint32_t(times));
    // The table gives points for a single deed: one worth 5, done 3 times, brings 15. No task on
    // the board is needed for it.
    if (const int32_t* const points = TalvorCorpsData::File().contribution.Find(std::string(deed)))
        Contribute(player, *guild, goal, uint32_t(*points * times));
});

uint16_t Take(Player& player, Goal& goal, const TalvorCorpsInfo& info, TalvorCorpsSlotInfo* slot)
{
    // 0 means allowed. The slot is null for a number off the board, so nothing of it may be read
    // before this check.
    if (const uint16_t refusal = TalvorCorpsRules::CanTake(&info, slot, player.Who.GlobalId))
        return refusal;
    slot->TakenBy = player.Who.GlobalId;
    slot->State = SlotState::Taken;
    // Comes back through InfoOf as MyTakenToday, next to the daily limit PerMember.
    goal.Shares[player.Who.GlobalId].TakenToday++;
    return TalvorCorpsResult::Ok;
}

uint16_t Deliver(Player& player, Guild& guild, Goal& goal, TalvorCorpsSlotInfo* slot)
{
    if (const uint16_t refusal = TalvorCorpsRules::CanDeliver(slot, player.Who.GlobalId))
        return refusal;
    // Marked before the reward and the points, so that whatever these set off finds the task
    // already delivered.
    slot->State = SlotState::Delivered;
    const TalvorCorpsBoardDef& def = *TalvorCorpsData::Task(slot->Task);
    Grant(player, Format("cg:{0}:{1}", goal.Day, slot->Slot), def.reward);
    Contribute(player, guild, goal, uint32_t(def.contribution));
    Did(player, "CorpsTaskDone");
    return TalvorCorpsResult::Ok;
}

uint16_t Act(Player& player, Guild& guild, Goal& goal, uint16_t op, uint8_t arg)
{
    // Shows the goal before the change and serves the checks only; the reply is built from a new
    // one.
    const TalvorCorpsInfo info = InfoOf(player, guild, goal);
    switch (op) {
    case TalvorCorpsOp::Take: return Take(player, goal, info, goal.Slot(arg));
    case TalvorCorpsOp::Deliver: return Deliver(player, guild, goal, goal.Slot(arg));
    case TalvorCorpsOp::ClaimTier: return ClaimTier(player, guild, goal, arg);
    case TalvorCorpsOp::Refresh:
        // CanRefresh can be false for two reasons. A refresh already used is named first, even to
        // someone who has no right to it.
        if (!info.CanRefresh)
            return goal.Refreshed ? TalvorCorpsResult::RefreshUsed : TalvorCorpsResult::NoRight;
        goal.Refreshed = true;
        DealFreeSlots(player.World, goal);
    }
    // Operations without a case of their own, such as Info, change nothing and count as Ok.
    return TalvorCorpsResult::Ok;
}

void OnGoalRequest(Player& player, const HPackMessage& request)
{
    const uint8_t arg = TalvorCorpsMessages::Arg(request).value_or(0);
    Guild* const guild = Guilds::Of(player);
    if (!guild)
        return player.Send(TalvorCorpsMessages::Bare(TalvorCorpsResult::NoCorps, request.Para2, arg));
    Goal& goal = GoalOf(player.World, *guild);
    const uint16_t result = Act(player, *guild, goal, request.Para1, arg);
    player.Send(TalvorCorpsMessages::Info(result, request.Para2, arg, InfoOf(player, *guild, goal)));
    // The player himself already has his answer, with his request number, and merely looking is no
    // news for the others.
    if (result == TalvorCorpsResult::Ok && request.Para1 != TalvorCorpsOp::Info)
        PushToMembers(player.World, *guild, goal, &player);
}

void OnGoalCommand(Player& player, const GmWords& words)
{
    Guild* const guild = Guilds::Of(player);
    if (!guild || !IsOn(player.World))
        return player.Tell("loncagorev: lonca ya da sezon yok");
    Goal& goal = GoalOf(player.World, *guild);
    const std::string what = words.Text(0);
    // Without a usable number the slot is null, and "yuva" ends at the usage text. Advancing by
    // the whole target finishes a taken task from whatever progress it has; a slot in another
    // state stays as it is.
    if (TalvorCorpsSlotInfo* const slot = goal.Slot(words.Int(1, -1)); what == "yuva" && slot) {
        Advance(player.World, *guild, *slot, slot->Target);
    } else if (what == "ilerlet") {
        // Negative input is raised to 0, because the cast would turn it into a huge number.
        Contribute(player, *guild, goal, uint32_t(std::max(0, words.Int(1))));
    } else if (what == "sifirla" || what == "hafta_bitir") {
        // Both start the week over, but only "hafta_bitir" first hands out the tiers that are
        // still open. Unlike a real change of week, neither lets the absent members work.
        what == "sifirla" ? Reset(player.World, goal) : EndWeek(player.World, *guild, goal);
        PushToMembers(player.World, *guild, goal);
    } else if (what != "durum") {
        return player.Tell("kullanım: .loncagorev [durum|sifirla|yuva <no>|ilerlet <puan>|hafta_bitir]");
    }
    player.Tell(Format("lonca görevleri: hafta {0}, puan {1}, {2} yuva", goal.Week, goal.Points, goal.Board.size()));
}

const Area goals("SeasonGuildGoals", {.Requests = {{TalvorCmd::ZELK_CTOS_CORPS_TASKS, OnGoalRequest}},
                                      .GmCommands = {{".loncagorev", OnGoalCommand}}});

}

}
