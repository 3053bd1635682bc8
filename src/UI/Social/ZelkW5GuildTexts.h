#pragma once

#include "Base/ConfigKey.h"
#include "Base/DateTime.h"
#include "Protocol/Game/Social/CorpsMessages.h"

#include <functional>
#include <map>
#include <span>

/// The rules of a guild that the client checks before it asks the server, the texts that go with them, and the payloads of
/// its requests. Nothing here sends or shows anything, but for the word filter's own notice.
namespace Zelk::UI::ZelkW5GuildTexts {

using TextById = std::function<std::string(uint32_t id)>;
using Root = std::optional<std::string>;    // of the legacy client's data; none: where the game's texts came from

struct Verdict {
    uint32_t Id = 0;       // the text of the refusal; 0: passed
    bool Modal = false;    // shown in a box, rather than as a warning

    static const Verdict Pass;
    bool Ok() const { return Id == 0; }
    std::string ToString() const;
    bool operator==(const Verdict&) const = default;
};
inline constexpr Verdict Verdict::Pass{};

/// An office that a member can be given.
struct Appointment {
    uint32_t Label = 0, Confirm = 0;    // texts of the menu's entry and of the question
    uint16_t Op = 0;
    uint32_t Hall = 0;
    uint32_t SelfText = 0;    // the refusal when the player has chosen himself

    std::string ToString() const;
};

struct LevelRow {
    int32_t Level = 0, MaxMembers = 0, MaxHalls = 0;
    int64_t LevelUpMoney = 0, LevelUpNeedItems = 0, LevelUpNeedActivity = 0;    // to rise from this level
};

struct Announcement {
    uint32_t Id = 0;
    int64_t CreateTime = 0;
    std::string Author = {}, Title = {}, Text = {};
};

using MoneyLogRow = Protocol::Game::CorpsMoneyLogRow;

struct Wording {
    uint32_t Id = 0;
    std::string Text;
    bool GuildChannel = false;    // of a line in the chat; otherwise it is the system's
};

// ---- ranks and halls

constexpr float RefreshMinSeconds = 5;
constexpr int32_t RankLeader = 0, RankMinister = 1;
constexpr uint32_t HallCommand = 0, HallMembers = 5, HallCross = 6, HallCount = 7;
constexpr uint32_t HallUnknown = 10682, NoGuild = 91944, NotInGuild = 10616, HallHeaderCommand = 10618, HallHeaderOther = 10690;

constexpr bool BadHall(uint32_t hall) { return hall >= HallCount; }
uint32_t HallNameId(uint32_t hall);
uint32_t HallNameByCount(int32_t n);    // the one that a guild with so many has opened last
std::string HallHeader(std::string_view template0, std::string_view templateN, uint32_t hall, std::string_view hallName,
                       int32_t count, int32_t max);
int32_t MemberHallMax(int32_t guildMax, const std::vector<uint32_t>& memberHalls);
uint32_t RankNameId(int32_t rank);
std::string RankName(int32_t rank);

/// By rank, those in the game first, then as a Turkish dictionary has their names.
std::vector<const Protocol::Game::CorpsMemberInfo*> InRosterOrder(const std::vector<Protocol::Game::CorpsMemberInfo>& members);

// ---- proclamation and announcements

constexpr uint32_t ProclamationHint = 10670, ProclamationDirty = 10842, ProclamationEmpty = 10688, ProclamationTooLong = 10634,
                   ProclamationNoMoney = 11563;
constexpr uint32_t AnnounceNoRight = 10666, AnnounceFull = 11568, AnnounceEmpty = 10674, AnnounceBadChar = 91945,
                   AnnounceTooLong = 10635, AnnounceDirty = 10603, AnnounceHint = 66297;
constexpr uint32_t DeleteNoRight = 10663, AnnounceNone = 10672, AnnounceNoSelection = 10589, DeleteConfirm = 10644;
constexpr int32_t ProclamationMaxChars = 100, AnnounceMaxChars = 30, AnnounceMaxCount = 6;
constexpr int64_t ProclamationMinMoney = 1;

Verdict ProclamationOpen(bool inGuild);
Verdict ProclamationOk(std::string_view text, int64_t corpsMoney, std::string& clean);
Verdict AnnounceOpen(int32_t rankLevel, int32_t count);
Verdict AnnounceOk(std::string_view text, std::string& clean);
Verdict DeleteCheck(int32_t rankLevel, int32_t count, int32_t selected);

// ---- offices

constexpr uint16_t OpSetMinister = 13, OpSetPresbyter = 14, OpAddHallMember = 15, OpDropMember = 16, OpLeaveHall = 17,
                   OpGiveLeader = 31, OpSetHallLeader = 33, OpKick = 35;
constexpr uint32_t LeaderWrongMember = 10598, LeaderNoRight = 11570, LeaderSelf = 91918, LeaderOffline = 25646,
                   LeaderConfirm = 91919, LeaderMenuItem = 91913;
constexpr uint32_t MenuAppoint = 10654, MenuDismiss = 10587, MenuKick = 10665, MenuLeaveHall = 10677;
constexpr uint32_t AppointSelf = 10694, AddMemberSelf = 10648, ExpelSelf = 11581;
constexpr uint32_t KickConfirm = 10590, DismissConfirm = 10653, LeaveHallConfirm = 10623;

constexpr Appointment Minister{3959, 10585, OpSetMinister, 0, AppointSelf};
constexpr Appointment Presbyter{43691, 10667, OpSetPresbyter, 0, AppointSelf};    // no menu offers it
constexpr Appointment HallLeaders[] = {
    {10624, 10640, OpSetHallLeader, 1, AppointSelf},         {10692, 10655, OpSetHallLeader, 2, AppointSelf},
    {10633, 10676, OpSetHallLeader, 3, AppointSelf},         {10599, 10681, OpSetHallLeader, 4, AppointSelf},
    {24664, 91916, OpSetHallLeader, HallCross, AppointSelf},
};
constexpr Appointment HallMembersAdd[] = {
    {10641, 10625, OpAddHallMember, 1, AddMemberSelf},         {10683, 10691, OpAddHallMember, 2, AddMemberSelf},
    {10687, 10693, OpAddHallMember, 3, AddMemberSelf},         {10620, 10607, OpAddHallMember, 4, AddMemberSelf},
    {24665, 91917, OpAddHallMember, HallCross, AddMemberSelf},
};

bool LeaderMenuShown(int32_t myRank, int32_t targetRank, bool targetIsSelf);
bool ManageMenuShown(int32_t myRank, int32_t targetRank, bool targetIsSelf);
bool LeaveHallShown(int32_t myRank, bool targetIsSelf);
bool PointMenuShown(int32_t myRank, bool targetIsSelf);
std::vector<Appointment> AppointMenu(int32_t myRank);
Verdict GiveLeaderCheck(int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall, int32_t targetRank,
                        bool targetOnline);
Verdict AppointCheck(const Appointment& a, int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall,
                     int32_t targetRank);
Verdict DismissCheck(int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall, int32_t targetRank);
Verdict KickCheck(int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall, int32_t targetRank);
Verdict LeaveHallCheck(bool inGuild);

// ---- founding and rising

constexpr uint16_t OpLevelUp = 12;
constexpr int32_t PanelCorpsNpc = 155, PanelCorpsLevelUp = 156;
constexpr uint32_t CreateInGuild = 9426, CreateEmpty = 3085, CreateBadChar = 10842, CreateTooLong = 10841;
constexpr uint32_t UpgradeNoGuild = 10608, UpgradeNoRight = 10626, UpgradeMaxLevel = 11562, UpgradeConfirmSame = 66308,
                   UpgradeConfirmNewHall = 66309;

Verdict CreateCheck(bool inGuild, std::string_view name);
const std::map<int32_t, LevelRow>& Levels(const Root& clientRoot = {});    // read once
int32_t MaxLevel(const Root& clientRoot = {});                             // below 0: there is no limit
Verdict UpgradeCheck(bool inGuild, int32_t rankLevel, int32_t level, int32_t maxLevel);
Wording UpgradeConfirm(const LevelRow* cur, const LevelRow* next, int32_t currentHallCount,
                       const std::function<std::string(int64_t)>& moneyJyt, const TextById& text);

// ---- the fund, and the members' points

constexpr uint16_t OpMoneyChange = 30, OpMoneyLogBegin = 54, OpMoneyLog = 55, OpMoneyLogMore = 56, OpMoneyLogEnd = 57;
constexpr uint16_t OpPointChange = 27, OpPointChangeAll = 28, OpPointClearAll = 29;
constexpr int64_t MaxCorpsMoney = 99999999, MaxCorpsPoint = 999999;
constexpr uint32_t MenuDonate = 91921, MenuMoneyLog = 91922, DonateTitle = 66292, DonateLabel = 91929, DonateUnit = 92515,
                   DonateTip = 66295, MoneyLogTitle = 66293;
constexpr uint32_t MenuPoint = 91912, MenuPointAdd = 91910, MenuPointSub = 91911, MenuAllAdd = 91924, MenuAllSub = 91925,
                   MenuAllClear = 91926;
constexpr uint32_t PointNoRight = 91923, PointAllTitle = 91928, PointOneName = 66283, PointOneCurrent = 66284,
                   PointAddLabel = 66286, PointSubLabel = 66285, PointClearConfirm = 66287;

int64_t DonateMax(int64_t freeMoneyCopper, int64_t fund);    // in gold
int64_t DonateAmount(std::string_view typed, int64_t max);
int32_t MoneyLogMax(const Root& clientRoot = {});
int32_t MoneyCharge(const Root& clientRoot = {});    // percent that a withdrawal pays
Verdict PointManageCheck(int32_t myRank);
int64_t PointAmount(std::string_view typed, bool subtract, int64_t current);

// ---- alliances

constexpr uint16_t OpApplyFriend = 23, OpAddFriend = 24, OpDelFriend = 25;
constexpr int32_t PanelAllyInput = 163, PanelAllyBreak = 167;
constexpr uint32_t AllyAddLabel = 91946, AllyDelLabel = 91947, AllyAddEmpty = 91948, AllyDelEmpty = 91950, AllyInvalid = 92551;
constexpr uint32_t AllyAddSelf = 25640, AllyDelSelf = 91951, AllyAlready = 25644, AllyNotFriend = 91952;
constexpr uint32_t AllyAddConfirmUnknown = 92550, AllyAddConfirm = 91949, AllyDelConfirm = 91953, AllyRequestAsk = 81267,
                   AllyBreakAsk = 81273;

Verdict AllyCheck(bool add, std::string_view typed, uint32_t ownCorps, std::span<const uint32_t> friends, uint32_t& id);
bool AllyEmptiesBox(Verdict verdict);
int32_t AllyCost(bool add, const Root& clientRoot = {});    // in copper
Wording AllyConfirm(bool add, std::string_view name, uint32_t corpsId, std::string_view money, const TextById& text);
std::string AllyRequestText(std::string_view applicantName, const TextById& text);
std::array<std::string, 3> AllyLabels(std::span<const uint32_t> friends, const TextById& name, const std::string& none);

// ---- texts and settings

std::string PT(uint32_t id);                      // a text of the game; its placeholders survive the marking of texts
Base::DateTime LocalTime(int64_t unixSeconds);    // all dates of a guild are those of the player's calendar
std::string Date(int64_t unixSeconds);            // "2024-03-07"; empty for no time
int32_t GiveLeaderCooldownMinutes(const Root& clientRoot = {});
int32_t CfgInt(const Base::ConfigKey& key, int32_t def, const Root& clientRoot = {});
Root ClientRoot();

// ---- payloads and replies: ZelkW5GuildTexts.Wire.cpp

std::string ProclamationData(std::string_view clean);
std::string AnnounceData(std::string_view clean);
std::string U32Data(uint32_t v);
std::string U32Pair(uint32_t a, uint32_t b);
std::string U32s(const std::vector<uint32_t>& v);
std::string VersionData(int32_t version);
std::string AppointData(const Appointment& a, uint32_t targetGid);
std::string DismissData(uint32_t targetGid);
std::string KickData(uint32_t targetGid, uint32_t targetHall);
inline std::string LeaveHallData() { return {}; }
std::string DonateData(uint32_t corpsId, uint32_t selfGid, int64_t gold);
std::string MoneyLogQuery(int32_t version, int64_t time);
std::string PointOneData(uint32_t corps, uint32_t selfGid, uint32_t target, int64_t n);
std::string PointAllData(uint32_t corps, uint32_t selfGid, int64_t n);
std::string PointClearData(uint32_t selfGid);
std::string AllyAnswerData(int32_t accept);

// Nothing for a payload that is too short or too long.
std::optional<Protocol::Game::CorpsList<Announcement>> ParseAnnouncements(std::string_view data);    // the lowest id first
std::optional<Protocol::Game::CorpsList<MoneyLogRow>> ParseMoneyLog(std::string_view data);

std::string Bulletin(const std::vector<Announcement>& announcements);
std::optional<std::string> MoneyLogLine(const MoneyLogRow& r, int32_t charge, const TextById& text);
std::optional<Wording> NoticeLine(int32_t op, int32_t p3, std::string_view d, const TextById& text);

}
