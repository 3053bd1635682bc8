/*
 * Writes and reads the payloads of the season's events, rewards and last stand. A record's Fields
 * method runs in both directions, so its order is the wire format. Builders put the result, kind
 * or phase into the parameters and the record into the payload through ToBytes. Parsers check the
 * command, and in some cases the result or length, before FromBytes reads the record.
 */
#include "Protocol/Game/Season/TalvorMessages.h"

namespace Zelk::Protocol::Game {

using ArchiveExtensions::Pack;
using namespace TalvorCmd;

void TalvorExtraInfo::Fields(ArchiveFields& f)
{
    f(Id, Kind, Percent, StartUnix, EndUnix);
    f.Bool8(Active);
}

void TalvorEventsInfo::Fields(ArchiveFields& f)
{
    f(ServerNowUnix);
    f.List<uint8_t>(Activities);
    f.List<uint8_t>(Calendar);
    f(Queue);
    // Writing always includes the list. Reading leaves Extras empty when nothing follows Queue,
    // which works only while this record is the last thing in its payload.
    if (!f.Reading() || f.Reader().Remaining() > 0)    // older servers end here
        f.List<uint8_t>(Extras);
}

void TalvorMatchSummary::Fields(ArchiveFields& f)
{
    // Kind is left out on purpose: MatchSummary sends it in the third parameter and
    // ParseMatchSummary puts it back.
    f(BeginUnix, EndUnix, ReturnUnix, Result, Camp, MyCampScore, OtherCampScore);
    f(Rank, Total, Score, Kills, Deaths, Npc, Streak, Flags);
    f.List<uint8_t>(Rewards);
}

void TalvorRewardItem::Fields(ArchiveFields& f)
{
    f(Id, Count);
    f.Bool8(Boxed);
}

void TalvorGrant::Fields(ArchiveFields& f)
{
    // Lifts the default limit of 64 that applies to names when they are read.
    TalvorMessages::Text(f, Source, UINT16_MAX);
    f(Money, Exp, Title);
    f.List<uint8_t>(Items);
}

void TalvorBattleState::Fields(ArchiveFields& f)
{
    // The floats go through MayBeEndless one at a time, so the order of this list is their order
    // in the payload. Phase isn't written, since it travels as a message parameter.
    for (float* const value : {&CenterX, &CenterZ, &Radius, &TargetRadius})
        f.MayBeEndless(*value);
    f(PhaseEndUnix, DamagePercent, FlagState, CarrierCrid, CarrierCamp);
    f.MayBeEndless(FlagX);
    f.MayBeEndless(FlagZ);
    f(FlagTimeUnix, RedScore, BlueScore);
}

namespace TalvorMessages {

namespace {

bool IsGood(const SPackMessage& m, uint16_t cmd) { return m.Cmd == cmd && m.Para1 == TalvorResult::Ok; }

template <typename Row>
SPackMessage DayRows(uint16_t cmd, uint16_t result, uint16_t req, const TalvorDayRows<Row>& day)
{
    // Rows are dropped unless the result is Ok, so a refusal has an empty payload even if the
    // caller passed some.
    return {cmd, result, req, 0, result == TalvorResult::Ok ? ToBytes(day) : ""};
}

template <typename Row>
std::optional<TalvorDayRows<Row>> ParseDayRows(const SPackMessage& m, uint16_t cmd)
{
    // The day's end takes 8 bytes and the row count 1, so a day without rows has 9 bytes and
    // passes, while 8 can't be complete.
    if (!IsGood(m, cmd) || m.Data.size() <= sizeof(int64_t))
        return std::nullopt;
    return FromBytes<TalvorDayRows<Row>>(m.Data);
}

// Fixes the events command; AddBattleQuery calls the chain itself because it needs another one.
void Add(HPackChainWriter& chain, uint16_t op, uint16_t req, std::string_view data = {})
{
    chain.Add(ZELK_CTOS_EVENTS, op, req, 0, data);
}

}

// The direction of f decides whether text is assigned or sent. The limit max applies only to
// reading, and a string that Str can't give becomes empty rather than an error.
void Text(ArchiveFields& f, std::string& text, int32_t max)
{
    if (f.Reading())
        text = VoiceMessages::Str(f.Reader(), max).value_or("");
    else
        VoiceMessages::Str(f.Writer(), text);
}

void AddList(HPackChainWriter& chain, uint16_t req) { Add(chain, TalvorEventsOp::List, req); }
void AddJoin(HPackChainWriter& chain, uint16_t req, uint16_t activity) { Add(chain, TalvorEventsOp::Join, req, Pack(activity)); }
void AddLeave(HPackChainWriter& chain, uint16_t req, uint16_t activity)
{
    Add(chain, TalvorEventsOp::Leave, req, Pack(activity));
}
void AddReady(HPackChainWriter& chain, uint16_t req, bool accept)
{
    Add(chain, TalvorEventsOp::Ready, req, Pack(uint8_t(accept)));
}
void AddCounts(HPackChainWriter& chain, uint16_t req) { Add(chain, TalvorEventsOp::Counts, req); }
void AddDungeons(HPackChainWriter& chain, uint16_t req) { Add(chain, TalvorEventsOp::Dungeons, req); }
void AddLastMatch(HPackChainWriter& chain, uint16_t req) { Add(chain, TalvorEventsOp::LastMatch, req); }
void AddBattleQuery(HPackChainWriter& chain, uint16_t req) { chain.Add(ZELK_CTOS_BATTLE, TalvorBattleOp::State, req, 0); }

std::optional<uint16_t> ParseActivity(std::string_view payload)
{
    return payload.size() == sizeof(uint16_t) ? std::optional(ArchiveReader(payload).U16()) : std::nullopt;
}

std::optional<bool> ParseReady(std::string_view payload)
{
    // Any byte other than 0 counts as acceptance, though AddReady sends just 0 or 1.
    return payload.size() == 1 ? std::optional(payload[0] != 0) : std::nullopt;
}

SPackMessage Events(uint16_t req, const TalvorEventsInfo& info)
{
    return {ZELK_STOC_EVENTS, TalvorResult::Ok, req, 0, ToBytes(info)};
}

SPackMessage EventsUnavailable(uint16_t req) { return {ZELK_STOC_EVENTS, TalvorResult::Unavailable, req, 0}; }

SPackMessage QueueState(uint16_t result, uint16_t req, const TalvorQueueInfo& queue)
{
    // The queue is sent with refusals too, because Extra then holds the seconds of a cooldown.
    return {ZELK_STOC_QUEUE, result, req, 0, ToBytes(queue)};
}

SPackMessage Ready(uint16_t activity, uint16_t seconds, bool over, int64_t deadlineUnix)
{
    // The flag over becomes 0 or 1 in the third parameter.
    return {ZELK_STOC_READY, activity, seconds, over, Pack(deadlineUnix)};
}

SPackMessage Announce(uint16_t kind, uint16_t activity, uint16_t minutes)
{
    return {ZELK_STOC_ANNOUNCE, kind, activity, minutes};
}

SPackMessage ActivityCounts(uint16_t result, uint16_t req, int64_t dayEndUnix, const std::vector<TalvorActivityCount>& rows)
{
    return DayRows<TalvorActivityCount>(ZELK_STOC_ACTIVITY_COUNTS, result, req, {dayEndUnix, rows});
}

SPackMessage Dungeons(uint16_t result, uint16_t req, int64_t dayEndUnix, const std::vector<TalvorDungeonRow>& rows)
{
    return DayRows<TalvorDungeonRow>(ZELK_STOC_DUNGEONS, result, req, {dayEndUnix, rows});
}

SPackMessage MatchSummary(uint16_t result, uint16_t req, const std::optional<TalvorMatchSummary>& summary)
{
    if (result == TalvorResult::Ok && summary)
        return {ZELK_STOC_MATCH_SUMMARY, result, req, summary->Kind, ToBytes(*summary)};
    // Ok without a summary must not look like success: max(0, 1) turns it into Unavailable. A
    // refusal such as 3 stays as it is.
    return {ZELK_STOC_MATCH_SUMMARY, std::max<uint16_t>(result, TalvorResult::Unavailable), req, 0};
}

SPackMessage Reward(std::string_view source, int64_t money, int64_t exp, uint16_t title,
                    const std::vector<TalvorRewardItem>& items)
{
    return {ZELK_STOC_REWARD, 0, 0, 0, ToBytes(TalvorGrant{std::string(source), money, exp, title, items})};
}

SPackMessage BattleState(uint16_t req, const TalvorBattleState& state)
{
    // The first parameter holds the phase where other replies have their result, so IsGood can't
    // be used to read this message.
    return {ZELK_STOC_BATTLE_STATE, state.Phase, req, 0, ToBytes(state)};
}

SPackMessage Flag(uint16_t kind, int32_t camp, uint32_t crid, float x, float z)
{
    // A negative camp is sent as 0, since the parameter is unsigned: -1 would otherwise arrive as
    // 65535.
    return {ZELK_STOC_FLAG, kind, uint16_t(std::max(0, camp)), 0, Pack(crid, x, z)};
}

std::optional<TalvorEventsInfo> ParseEvents(const SPackMessage& m)
{
    // No length is checked first, so a truncated payload throws while it is read.
    return IsGood(m, ZELK_STOC_EVENTS) ? std::optional(FromBytes<TalvorEventsInfo>(m.Data)) : std::nullopt;
}

std::optional<TalvorQueueInfo> ParseQueueState(const SPackMessage& m)
{
    // The result isn't checked, so that a refused request still yields its queue. The caller reads
    // it from Para1.
    if (m.Cmd != ZELK_STOC_QUEUE || m.Data.size() != TalvorQueueInfo::Size)
        return std::nullopt;
    return FromBytes<TalvorQueueInfo>(m.Data);
}

std::optional<TalvorDayRows<TalvorActivityCount>> ParseActivityCounts(const SPackMessage& m)
{
    return ParseDayRows<TalvorActivityCount>(m, ZELK_STOC_ACTIVITY_COUNTS);
}

std::optional<TalvorDayRows<TalvorDungeonRow>> ParseDungeons(const SPackMessage& m)
{
    return ParseDayRows<TalvorDungeonRow>(m, ZELK_STOC_DUNGEONS);
}

std::optional<TalvorMatchSummary> ParseMatchSummary(const SPackMessage& m)
{
    if (!IsGood(m, ZELK_STOC_MATCH_SUMMARY) || m.Data.size() < TalvorMatchSummary::LeastSize)
        return std::nullopt;
    auto summary = FromBytes<TalvorMatchSummary>(m.Data);
    // FromBytes leaves Kind at 0, so it has to be filled in after the record is read.
    summary.Kind = uint8_t(m.Para3);
    return summary;
}

std::optional<TalvorGrant> ParseReward(const SPackMessage& m)
{
    return m.Cmd == ZELK_STOC_REWARD ? std::optional(FromBytes<TalvorGrant>(m.Data)) : std::nullopt;
}

std::optional<TalvorBattleState> ParseBattleState(const SPackMessage& m)
{
    // The layout has no variable part, so any length but Size is refused before reading and can't
    // end early.
    if (m.Cmd != ZELK_STOC_BATTLE_STATE || m.Data.size() != TalvorBattleState::Size)
        return std::nullopt;
    auto state = FromBytes<TalvorBattleState>(m.Data);
    state.Phase = uint8_t(m.Para1);
    return state;
}

void Queue(ArchiveWriter& w, const TalvorQueueInfo& queue) { w.Bytes(ToBytes(queue)); }

// Takes exactly the queue's 23 bytes, so whatever follows it in a larger payload is left for the
// caller to read from r.
TalvorQueueInfo Queue(ArchiveReader& r) { return FromBytes<TalvorQueueInfo>(r.View(TalvorQueueInfo::Size)); }

}

}
