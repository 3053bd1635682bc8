/*
 * Defines the season's command numbers, the codes in its parameters, and the records and functions
 * for events, queues, rewards and the last stand. Records describe their layout in a Fields
 * method, which ToBytes and FromBytes run with a writer or a reader. The Add functions put client
 * requests into a chain, the builders make the server's messages, and the parsers turn those back
 * into records. The command numbers, the common results and the Text codec also serve other
 * features of the season.
 */
#pragma once

#include "Protocol/Game/Core/FeatureWire.h"

// The season's messages. A request is {operation, id, 0}; its reply is {result, that id, …}, and a push has the id 0. A server
// without the season answers nothing at all. Here: the events with their queue, rewards, and the last stand.
namespace Zelk::Protocol::Game {

namespace TalvorCmd {
// Client requests have the numbers 199xx and server messages 149xx. Both ends must agree on them,
// so a number in use can't be changed on one side alone.
enum : uint16_t {
    ZELK_CTOS_EVENTS = 19910,
    ZELK_CTOS_BATTLE = 19911,
    ZELK_CTOS_TASKS = 19912,
    ZELK_CTOS_CORPS_TASKS = 19913,
    ZELK_CTOS_COLLECTION = 19914,
    ZELK_CTOS_SEASON = 19915,

    ZELK_STOC_EVENTS = 14910,
    ZELK_STOC_QUEUE = 14911,
    ZELK_STOC_READY = 14912,
    ZELK_STOC_ANNOUNCE = 14913,
    ZELK_STOC_ACTIVITY_COUNTS = 14914,
    ZELK_STOC_DUNGEONS = 14915,
    ZELK_STOC_MATCH_SUMMARY = 14916,
    ZELK_STOC_BATTLE_STATE = 14920,
    ZELK_STOC_FLAG = 14921,
    ZELK_STOC_TASKS = 14930,
    ZELK_STOC_TASK_PROGRESS = 14931,
    ZELK_STOC_LOGIN_CAL = 14932,
    ZELK_STOC_CORPS_TASKS = 14940,
    ZELK_STOC_CORPS_PROGRESS = 14941,
    ZELK_STOC_COLLECTION = 14950,
    ZELK_STOC_PROFILE_LOOK = 14952,
    ZELK_STOC_SEASON = 14960,
    ZELK_STOC_SEASON_PROGRESS = 14961,
    ZELK_STOC_SEASON_RANK = 14962,
    ZELK_STOC_PLAT = 14963,
    ZELK_STOC_REWARD = 14970,
};
}

namespace TalvorResult {    // the results that every feature has
// The result lists of the queue and the guild begin with the same two values, so 0 and 1 keep
// their meaning whichever list a reply uses.
enum : uint16_t { Ok, Unavailable };
}

namespace TalvorEventsOp {
enum : uint16_t { List = 1, Join, Leave, Ready, Counts, Dungeons, LastMatch };
}
namespace TalvorBattleOp {
enum : uint16_t { State = 1 };
}
namespace TalvorActivityKind {
enum : uint8_t { Battlefield = 1, Arena, HellArena };
}
namespace TalvorActivityState {
enum : uint8_t { Closed, QueueOpen, Running, Later };
}
namespace TalvorQueueState {
enum : uint8_t { None, Queued, ReadyCheck, Entered };
}
namespace TalvorQueueResult {
// Numbered by position, so a new reason belongs at the end: one inserted before Cooldown, now 9,
// would shift it and the reasons after it.
enum : uint16_t {
    Ok,
    Unavailable,
    UnknownActivity,
    Level,
    RedName,
    Prison,
    InActivity,
    OtherQueue,
    NoTicket,
    Cooldown,
    Closed,
    ApplyRefused,
    ArenaRefused,
    NotQueued,
    Declined,
    Dropped,
    NotReady,
    InTeam,
};
}
namespace TalvorAnnounceKind {
enum : uint16_t { Soon = 1, Opened, ExtraStarted, ExtraEnded };
}
namespace TalvorExtraKind {
enum : uint8_t { KillExp = 1, BattleScore };
}
namespace TalvorMatch {
// Three separate lists share this namespace: the kinds of match, the outcomes and the kinds of
// reward. Their numbers overlap, with Battlefield, Win and RewardBattleScore all 1, and the record
// fields are plain uint8_t, so the compiler won't notice a mix-up.
enum : uint8_t { Battlefield = 1, DragonTiger };
enum : uint8_t { Draw, Win, Lose };
enum : uint8_t { RewardBattleScore = 1, RewardExp, RewardCardXp, RewardCorps };
}
namespace TalvorFlagState {
enum : uint8_t { None, AtCenter, Carried, OnGround, Respawning };
}
namespace TalvorFlagEvent {
enum : uint16_t { Spawned = 1, Picked, Dropped, Delivered, Returned, Removed };
}

// ---- events

struct TalvorActivityInfo {
    uint16_t Id = 0;
    uint8_t Kind = 0;
    uint16_t MinLevel = 0, MaxLevel = 0;    // MaxLevel 0: any
    uint8_t State = 0;
    int64_t StartUnix = 0, EndUnix = 0;
    uint32_t TicketItem = 0, TicketPrice = 0;
    uint16_t Queued = 0;

    void Fields(ArchiveFields& f) { f(Id, Kind, MinLevel, MaxLevel, State, StartUnix, EndUnix, TicketItem, TicketPrice, Queued); }
};

struct TalvorCalendarSlot {
    uint8_t Weekday = 0;    // 0: Sunday
    uint16_t Minute = 0, Activity = 0, Length = 0;

    void Fields(ArchiveFields& f) { f(Weekday, Minute, Activity, Length); }
};

struct TalvorQueueInfo {
    // The bytes that Fields writes: 2 + 1 + 8 + 8 + 4. sizeof may be larger because of padding.
    // Change it together with Fields, or ParseQueueState will refuse the messages and the Queue
    // reader will take the wrong number of bytes.
    static constexpr size_t Size = 23;

    uint16_t Activity = 0;
    uint8_t State = 0;
    int64_t JoinedUnix = 0, ReadyDeadlineUnix = 0;
    uint32_t Extra = 0;    // with a refusal: the seconds of a cooldown

    void Fields(ArchiveFields& f) { f(Activity, State, JoinedUnix, ReadyDeadlineUnix, Extra); }
    // True while a place in the queue is still pending. A default record has activity 0 and
    // doesn't wait, nor does one that has Entered.
    bool Waits() const { return Activity != 0 && (State == TalvorQueueState::Queued || State == TalvorQueueState::ReadyCheck); }
};

/// A time with a bonus.
struct TalvorExtraInfo {
    uint16_t Id = 0;
    uint8_t Kind = 0;
    uint16_t Percent = 0;
    int64_t StartUnix = 0, EndUnix = 0;
    bool Active = false;

    void Fields(ArchiveFields& f);
};

// The lists are sent with a count of one byte, so none can hold more than 255 entries on the wire.
struct TalvorEventsInfo {
    int64_t ServerNowUnix = 0;
    std::vector<TalvorActivityInfo> Activities = {};
    std::vector<TalvorCalendarSlot> Calendar = {};
    TalvorQueueInfo Queue = {};
    std::vector<TalvorExtraInfo> Extras = {};

    void Fields(ArchiveFields& f);
};

struct TalvorActivityCount {
    // Negative marks, which is why Max is signed. Test for them before comparing: with NoLimit,
    // even a Today of 0 is already above Max.
    static constexpr int16_t NoLimit = -1, ByDungeon = -2;    // of Max

    uint16_t Activity = 0;    // a group of the activity table
    uint16_t Today = 0;
    int16_t Max = 0;

    void Fields(ArchiveFields& f) { f(Activity, Today, Max); }
};

struct TalvorDungeonRow {
    uint16_t Scene = 0;
    uint8_t Today = 0, Limit = 0, GroupLeft = 0;
    uint32_t Fee = 0;
    uint8_t Flags = 0;

    void Fields(ArchiveFields& f) { f(Scene, Today, Limit, GroupLeft, Fee, Flags); }
};

/// What holds until the server's day ends.
template <typename Row>
struct TalvorDayRows {
    // Sent before the rows, so it arrives even when there are none.
    int64_t DayEndUnix = 0;
    std::vector<Row> Rows = {};

    void Fields(ArchiveFields& f)
    {
        f(DayEndUnix);
        f.List<uint8_t>(Rows);
    }
};

struct TalvorMatchReward {
    uint8_t Kind = 0;
    int64_t Amount = 0;

    void Fields(ArchiveFields& f) { f(Kind, Amount); }
};

struct TalvorMatchSummary {
    // A summary without rewards: 34 bytes for the times, result, camp and camp scores, 18 for the
    // player's numbers, and 1 for the reward count. Each reward adds 9.
    static constexpr size_t LeastSize = 53;

    // Kind isn't part of the payload or of LeastSize; it travels in the message's third parameter.
    uint8_t Kind = 0, Result = 0, Camp = 0;
    int64_t BeginUnix = 0, EndUnix = 0, ReturnUnix = 0;
    uint32_t MyCampScore = 0, OtherCampScore = 0, Score = 0;
    uint16_t Rank = 0, Total = 0, Kills = 0, Deaths = 0, Npc = 0, Streak = 0, Flags = 0;
    std::vector<TalvorMatchReward> Rewards = {};

    void Fields(ArchiveFields& f);
};

// ---- rewards

struct TalvorRewardItem {
    uint32_t Id = 0;
    uint16_t Count = 0;
    bool Boxed = false;    // the bag was full

    void Fields(ArchiveFields& f);
};

struct TalvorGrant {
    std::string Source = {};
    int64_t Money = 0, Exp = 0;
    uint16_t Title = 0;
    std::vector<TalvorRewardItem> Items = {};

    void Fields(ArchiveFields& f);
};

// ---- the last stand

/// Its floats are as they were sent: whoever uses them checks them.
struct TalvorBattleState {
    // The whole payload: 16 bytes for the circle, 15 up to the carrier's camp, 8 for the flag's
    // position, and 16 for its time and the scores. ParseBattleState demands exactly this length,
    // so a new field must be added here too.
    static constexpr size_t Size = 55;

    // Sent as the message's first parameter, so ToBytes alone loses it and FromBytes alone leaves
    // it 0.
    uint8_t Phase = 0;
    float CenterX = 0, CenterZ = 0, Radius = 0, TargetRadius = 0;
    int64_t PhaseEndUnix = 0;
    uint8_t DamagePercent = 0, FlagState = 0;
    uint32_t CarrierCrid = 0;
    uint8_t CarrierCamp = 0;
    float FlagX = 0, FlagZ = 0;
    int64_t FlagTimeUnix = 0;
    int32_t RedScore = 0, BlueScore = 0;

    void Fields(ArchiveFields& f);
};

/// Parsers give none for another message, result or length; a payload that ends early throws ArchiveUnderflowException.
namespace TalvorMessages {

// What the codecs of the season share.
constexpr int32_t MaxName = 64;
void Text(ArchiveFields& f, std::string& text, int32_t max = MaxName);    // one that can't be read is empty

template <typename Record>
std::string ToBytes(const Record& record)
{
    ArchiveWriter w;
    ArchiveFields fields(w);
    // The cast is sound only while Fields methods assign nothing when writing, as Text does by
    // checking the direction first. A Fields that changed its record would alter the caller's
    // const object.
    fields(const_cast<Record&>(record));    // writing changes nothing
    return std::move(w).ToArray();
}

template <typename Record>
Record FromBytes(std::string_view data)
{
    // Members that Fields doesn't mention keep their defaults, such as the Kind of a match
    // summary.
    Record record;
    ArchiveReader r(data);
    ArchiveFields fields(r);
    // Throws if data ends too soon. Bytes left over aren't checked here, so a parser that needs an
    // exact length compares it beforehand.
    fields(record);
    return record;
}

// Requests.
void AddList(HPackChainWriter& chain, uint16_t req);
// The activity is a payload of two bytes, as in AddLeave, so ParseActivity reads both requests.
void AddJoin(HPackChainWriter& chain, uint16_t req, uint16_t activity);
void AddLeave(HPackChainWriter& chain, uint16_t req, uint16_t activity);
void AddReady(HPackChainWriter& chain, uint16_t req, bool accept);
void AddCounts(HPackChainWriter& chain, uint16_t req);
void AddDungeons(HPackChainWriter& chain, uint16_t req);
void AddLastMatch(HPackChainWriter& chain, uint16_t req);
void AddBattleQuery(HPackChainWriter& chain, uint16_t req);
// Takes just the payload: the caller must already know from the operation that it holds an
// activity. Any length but two bytes gives none.
std::optional<uint16_t> ParseActivity(std::string_view payload);
std::optional<bool> ParseReady(std::string_view payload);

// What the server says.
SPackMessage Events(uint16_t req, const TalvorEventsInfo& info);
SPackMessage EventsUnavailable(uint16_t req);
// Unlike the replies with rows, this one carries its record whatever the result is.
SPackMessage QueueState(uint16_t result, uint16_t req, const TalvorQueueInfo& queue);
SPackMessage Ready(uint16_t activity, uint16_t seconds, bool over, int64_t deadlineUnix);
SPackMessage Announce(uint16_t kind, uint16_t activity, uint16_t minutes);
SPackMessage ActivityCounts(uint16_t result, uint16_t req, int64_t dayEndUnix, const std::vector<TalvorActivityCount>& rows);
SPackMessage Dungeons(uint16_t result, uint16_t req, int64_t dayEndUnix, const std::vector<TalvorDungeonRow>& rows);
// Ok needs a summary; without one the reply says Unavailable.
SPackMessage MatchSummary(uint16_t result, uint16_t req, const std::optional<TalvorMatchSummary>& summary);
// A push: its parameters are all 0, and ParseReward goes by the command alone.
SPackMessage Reward(std::string_view source, int64_t money, int64_t exp, uint16_t title,
                    const std::vector<TalvorRewardItem>& items);
SPackMessage BattleState(uint16_t req, const TalvorBattleState& state);
SPackMessage Flag(uint16_t kind, int32_t camp, uint32_t crid, float x, float z);

std::optional<TalvorEventsInfo> ParseEvents(const SPackMessage& m);
std::optional<TalvorQueueInfo> ParseQueueState(const SPackMessage& m);
// A refusal gives none, just like a payload that is too short, so the reason has to be read from
// the message itself. ParseDungeons and ParseMatchSummary do the same.
std::optional<TalvorDayRows<TalvorActivityCount>> ParseActivityCounts(const SPackMessage& m);
std::optional<TalvorDayRows<TalvorDungeonRow>> ParseDungeons(const SPackMessage& m);
std::optional<TalvorMatchSummary> ParseMatchSummary(const SPackMessage& m);
std::optional<TalvorGrant> ParseReward(const SPackMessage& m);
std::optional<TalvorBattleState> ParseBattleState(const SPackMessage& m);

// This pair places a queue inside a larger payload, with no length in front: both sides rely on
// TalvorQueueInfo::Size.
void Queue(ArchiveWriter& w, const TalvorQueueInfo& queue);
TalvorQueueInfo Queue(ArchiveReader& r);

}

}
