#pragma once

#include "Features/Season/TalvorRules.h"
#include "Features/Season/ZelkTalvorEvents.h"
#include "Game/Texts/ZelkUiText.h"
#include "GameData/Tables/ActivityTable.h"
#include "UI/W5Kit/ZelkW5ModernWin.h"

#include <functional>
#include <span>

namespace Zelk::UI {

enum class EvKind : int32_t { Battlefield, Arena, Hell, Veldran, Siege, Original, Extra };    // Original: of the activity table
enum class EvPill : int32_t { None, Queue, Live, Dyn, Soon, Closed, Mine };                   // Dyn: one can register
enum class EvAct : int32_t { None, Join, Leave, Register, Enter, Veldran, Siege, Remind, OriginalInfo };

/// A session that comes every week.
struct EvSlot {
    int32_t Day = 0;               // 0: Monday
    int32_t Start = 0, Len = 0;    // minutes
    std::string Strip = {}, Grid = {}, GridShort = {};
    bool Tint = false;    // a time to register, not a session

    int32_t End() const { return Start + Len; }
};

/// An event as its card shows it. Times are those of the season's wall clock.
struct EvItem {
    std::string Key = {};
    EvKind Kind = {};
    int32_t Headline = -1;    // its place among the great events; negative: it is none
    uint16_t TalvorId = 0, ExtraId = 0;
    int32_t Group = -1;
    std::optional<Protocol::Game::TalvorActivityInfo> A = {};
    std::optional<Protocol::Game::TalvorExtraInfo> X = {};
    std::optional<GameData::Tables::ActivityRow> Row = {};

    std::string Name = {}, Short = {}, Sub = {}, ArtKey = {}, EmblemKey = {};
    Color Col = {}, Dark{0, 0, 0, 1};
    std::vector<EvSlot> Week = {};
    bool Always = false;

    EvPill Pill = {};
    std::string PillText = {};
    std::vector<std::string> Chips = {};
    std::string CountChip = {}, Btn = {};
    EvBtn BtnKind = EvBtn::Off;
    EvAct Act = {};
    bool Dim = false, Locked = false, Mine = false, Pending = false;
    std::optional<Base::DateTime> Start = {}, End = {};
    bool Running = false;
    std::string Block = {};    // why it can't be joined
};

/// What the events window lists: the season's events, the guild's stage, the siege, today's activities and the bonuses.
namespace ZelkW5EventsModel {

using Base::DateTime;
using GameData::Tables::ActivityRow;
using Protocol::Game::TalvorActivityInfo;

constexpr int32_t DayMinutes = 1440, QueueMinutes = 15;
constexpr int32_t VeldranDays[] = {1, 3, 5}, VeldranFrom = 480;
constexpr std::pair<int32_t, std::string_view> SiegeDays[] = {{4, "CAPITAL"}, {5, "PROVINCE"}, {6, "TOWN"}};
constexpr int32_t SiegePrep = 1260, SiegeWar = 1290, SiegeLen = 70, SiegeEnd = SiegeWar + SiegeLen, SiegeLevel = 30;
constexpr int32_t Covered[] = {125, 148, 134, 135};    // groups of the table that the season's own events stand for
constexpr int32_t BossGroup = 142;

struct Input {
    std::shared_ptr<const Protocol::Game::TalvorEventsInfo> Info = {};
    int64_t ServerNow = 0;
    Protocol::Game::TalvorQueueInfo Queue = {};
    bool InQueue = false;
    uint16_t PendingJoin = 0;
    bool PendingLeave = false;
    int64_t CooldownLeft = 0;
    std::optional<Talvor::ZelkTalvorEvents::Refused> Refusal = {};
    std::map<uint16_t, Protocol::Game::TalvorActivityCount> Counts = {};
    bool CountsOn = false;
    const GameData::Tables::ActivityTable* Table = nullptr;
    int32_t Level = 0;    // below 1: unknown
    std::function<int32_t(uint32_t item)> Tickets = [](uint32_t) { return 0; };
    int64_t Money = -1;
    std::function<bool(const EvItem&)> IsReminded = {};
    int32_t DungeonLeft = -1;
    bool InHellArena = false;
};

// ---- ZelkW5EventsModel.cpp

std::vector<EvItem> Build(const Input& input);
EvItem FromTalvor(const TalvorActivityInfo& a, const Input& input, DateTime now);
EvItem Veldran(DateTime now);
EvItem Siege(DateTime now);
std::vector<EvItem> Originals(const Input& input, DateTime now);
EvItem FromExtra(const Protocol::Game::TalvorExtraInfo& x, const Input& input, DateTime now);

using PillWords = std::pair<EvPill, std::string>;
PillWords PillOf(const TalvorActivityInfo* a, bool mine, bool locked, int64_t serverNow);
PillWords SoonPill(std::optional<DateTime> start, DateTime now);
std::string BlockText(Talvor::TalvorRules::Block block, const TalvorActivityInfo& a, const Input& input);
int32_t Rank(const EvItem& item);
std::string EmblemOf(int32_t group);
std::string RemindKey(const EvItem& item);

// ---- words and times: ZelkW5EventsModel.Times.cpp

template <typename... Args>
std::string T(std::string_view key, const Args&... args)
{
    return ZelkUiText::T(std::string("W5.TALVOR.ETK.M.").append(key), args...);
}
std::string TxtRes(int32_t id);
Color H(std::string_view hex);    // transparent when it is no colour

inline DateTime WallOf(int64_t unix) { return Talvor::ZelkTalvorEvents::Wall(unix); }
inline int32_t MinuteOf(DateTime time) { return time.Hour() * 60 + time.Minute(); }
inline std::string Countdown(int64_t seconds) { return Talvor::TalvorRules::Clock(seconds); }
inline std::string Until(DateTime end, DateTime now) { return Countdown(int64_t(end.SecondsSince(now))); }
std::string Hm(int32_t minuteOfDay);
std::string At(int32_t minuteOfDay);    // "20:30'da"
std::string HourRange(int32_t start, int32_t len);
std::string DayTime(DateTime at, DateTime now);
std::string DaysText(int32_t mask);
std::string LevelChip(int32_t min, int32_t max);
std::string CountChip(int32_t today, int32_t max, int32_t dungeonLeft);
std::string TodaySessions(const EvItem& item, DateTime now);
std::string SiegeCity(int32_t day);    // empty on a day without one

DateTime WeekStart(DateTime now);
DateTime SlotAt(DateTime now, const EvSlot& slot);    // in this week
bool Past(DateTime now, const EvSlot& slot);
DateTime RunOf(DateTime now, const EvSlot& slot);    // the one that takes place now, else the next, of any week
DateTime NextDay(DateTime now, std::span<const int32_t> days, int32_t minute);

/// It points into the items.
struct Session {
    const EvItem* Item = nullptr;
    const EvSlot* Slot = nullptr;
    explicit operator bool() const { return Item; }
};
/// What takes place now, else what comes next, among the items that `counts`.
Session Next(std::span<const EvItem> items, DateTime now, bool (*counts)(const EvItem&) = nullptr);
Session InWeek(Session session, DateTime now);    // none if that run belongs to another week than this

/// Minutes from a midnight; the end may lie behind the next one.
struct Minutes {
    int32_t Start = 0, End = 0;
    int32_t Len() const { return End - Start; }
    bool operator==(const Minutes&) const = default;
};
struct Lane {
    int32_t Index = 0, Count = 1;
    bool operator==(const Lane&) const = default;
};
std::vector<Lane> Lanes(const std::vector<Minutes>& blocks);    // so that those which overlap stand side by side

struct Run {
    const ActivityRow* Row;
    Minutes Span;
};
using Rows = std::vector<const ActivityRow*>;
Minutes Span(const ActivityRow& row);
std::vector<Run> RunsOn(const Rows& rows, DateTime day);     // by their start
std::vector<Run> RunsNow(const Rows& rows, DateTime now);    // today's; before them one of yesterday that hasn't ended
std::optional<DateTime> NextOriginal(const Rows& rows, DateTime now);

}

}
