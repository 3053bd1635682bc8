/*
 * Decides whether a guild action may be offered or requested, and supplies the wording, limits and
 * names that go with it. A check tests its conditions in a fixed order and returns the first
 * refusal as a Verdict, so reordering the tests changes which message the player reads. Ranks
 * count downwards: 0 is the leader, and a smaller number outranks a larger one. Limits and prices
 * come from the client's configuration and level table, with fallbacks when a file or row is
 * absent. The level table is kept after its first load; the settings are looked up anew at each
 * call.
 */
#include "UI/Social/ZelkW5GuildTexts.h"

#include "Base/Files.h"
#include "Base/LocalTime.h"
#include "Base/Numbers.h"
#include "Base/Regex.h"
#include "Base/TextTable.h"
#include "Base/Turkish.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkFormulaCfg.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "Game/Texts/ZelkWordFilter.h"
#include "GameData/Tables/ExcelBinTable.h"
#include "Protocol/Game/Social/CorpsRequests.h"

namespace Zelk::UI::ZelkW5GuildTexts {

using Base::Files::Path;
using Protocol::Game::CorpsMemberInfo;
using Protocol::Game::NoCorps;
namespace CorpsRank = Protocol::Game::CorpsRank;

namespace {

constexpr Verdict Pass = Verdict::Pass;

constexpr Verdict InABox(uint32_t id) { return {id, true}; }
bool IsBlocked(std::string_view text) { return Game::ZelkWordFilter::IsHaveDirtyWords(text, "lonca", true); }
// Counts UTF-16 units, not bytes: a Turkish letter is one, and a character beyond the basic plane
// is two.
int32_t Length(std::string_view text) { return int32_t(Base::Utf16Length(text)); }

/// With "&001", "&002" and so on replaced by the values.
std::string Filled(std::string_view pattern, std::initializer_list<Base::FormatValue> values)
{
    std::string text(pattern);
    int number = 0;
    // The first value replaces "&001", the second "&002", and so on. A placeholder without a value
    // stays in the text, which UpgradeConfirm relies on for "&005".
    for (const Base::FormatValue& value : values)
        text = Base::Replace(text, Base::Format("&{0:000}", ++number), Base::ToText(value));
    return text;
}

/// What all orders about another member have in common.
Verdict OrderCheck(int32_t myRank, bool targetIsSelf, uint32_t targetHall, int32_t targetRank, uint32_t selfText)
{
    // The hall is tested first, so a target without a valid hall is reported as the wrong member
    // whatever the ranks are.
    if (BadHall(targetHall))
        return {LeaderWrongMember};
    // The player must strictly outrank the target: a minister (1) cannot give orders to another
    // minister (1).
    if (myRank >= targetRank)
        return {LeaderNoRight};
    return targetIsSelf ? Verdict{selfText} : Pass;
}

std::map<int32_t, LevelRow> LoadLevels(const Root& root)
{
    enum Column { Level = 0, MaxMembers = 1, Money = 3, MaxHalls = 10, Items = 22, Activity = 23 };
    std::map<int32_t, LevelRow> levels;
    if (!root)
        return levels;
    try {
        const auto table =
            GameData::Tables::ExcelBinTable::Load(Formats::IO::InAnyCase(*root, "erdata/Data/CorpsLevelConfigTable.bin"));
        // A missing level reads as -1 and its row is skipped. When a level occurs twice, emplace
        // keeps the first row. Rows stored before an exception stay in the map.
        for (int32_t row = 0; row < table.RowCount(); row++)
            if (const int32_t level = table.GetInt(row, Level, -1); level >= 0)
                levels.emplace(level, LevelRow{level, table.GetInt(row, MaxMembers, 0), table.GetInt(row, MaxHalls, 0),
                                               table.GetUInt(row, Money, 0), table.GetUInt(row, Items, 0),
                                               table.GetUInt(row, Activity, 0)});
    } catch (const std::exception&) {
        // A level without a row counts as zeros; the server knows the true price.
    }
    return levels;
}

}

std::string Verdict::ToString() const { return Ok() ? "ok" : Base::Format("{0}{1}", Id, Modal ? " (modal)" : ""); }
std::string Appointment::ToString() const { return Base::Format("{0}/{1}", Op, Hall); }

// ---- ranks and halls

uint32_t HallNameId(uint32_t hall)
{
    // Indexed by hall number, so the order must follow the Hall constants. BadHall guards the
    // access below.
    constexpr uint32_t names[HallCount] = {10678, 10628, 10642, 10638, 10630, 10671, 24663};
    return BadHall(hall) ? HallUnknown : names[hall];
}

uint32_t HallNameByCount(int32_t n)
{
    if (n == HallCount)
        return HallNameId(HallCross);
    // Halls open in order of their number, apart from the cross hall, which comes with the
    // seventh. A count of 3 therefore names hall 1 and 6 names hall 4; below 3 or above 7 there is
    // no name.
    constexpr int32_t fromTheStart = 2;    // the command hall and that of the members
    return n > fromTheStart && n < int32_t(HallCount) ? HallNameId(uint32_t(n - fromTheStart)) : HallUnknown;
}

std::string HallHeader(std::string_view template0, std::string_view templateN, uint32_t hall, std::string_view hallName,
                       int32_t count, int32_t max)
{
    // The command hall's template gets no maximum, so it must not contain "&003".
    return hall == HallCommand ? Filled(template0, {hallName, count}) : Filled(templateN, {hallName, count, max});
}

int32_t MemberHallMax(int32_t guildMax, const std::vector<uint32_t>& memberHalls)
{
    // Members in halls 0 to 4 use up places of the guild's total; those in halls 5 and 6 are not
    // subtracted. With a maximum of 50 and 8 members in halls 0 to 4, the result is 42.
    return guildMax - int32_t(std::ranges::count_if(memberHalls, [](uint32_t hall) { return hall < HallMembers; }));
}

uint32_t RankNameId(int32_t rank)
{
    constexpr uint32_t offices[] = {3960, 3959, 43691, 10614}, member = 3961;
    // The cast turns a negative rank into a huge number, so one comparison sends both negative and
    // too large ranks to the plain member's name.
    return uint32_t(rank) < std::size(offices) ? offices[rank] : member;
}

std::string RankName(int32_t rank)
{
    return rank == CorpsRank::Presbyter ? ZelkUiText::T("W5.GUILD.RANK_ELDER") : PT(RankNameId(rank));
}

std::vector<const CorpsMemberInfo*> InRosterOrder(const std::vector<CorpsMemberInfo>& members)
{
    // The pointers refer to the caller's vector, which must outlive the roster and must not be
    // resized while it is in use.
    std::vector<const CorpsMemberInfo*> roster;
    for (const CorpsMemberInfo& member : members)
        roster.push_back(&member);
    std::ranges::stable_sort(roster, [](const CorpsMemberInfo* a, const CorpsMemberInfo* b) {
        if (a->Rank != b->Rank)
            return a->Rank < b->Rank;
        return a->Online != b->Online ? a->Online : Base::Turkish::Compare(a->Name, b->Name) < 0;
    });
    return roster;
}

// ---- proclamation and announcements

Verdict ProclamationOpen(bool inGuild) { return inGuild ? Pass : Verdict{NoGuild}; }

Verdict ProclamationOk(std::string_view text, int64_t corpsMoney, std::string& clean)
{
    // The cleaned text is written even when the verdict is a refusal, so it should be used only
    // after Ok().
    clean = Base::Replace(text, "\r\n", "");
    if (IsBlocked(text))
        return InABox(ProclamationDirty);
    if (text.empty())
        return InABox(ProclamationEmpty);
    // Measured after the line breaks are removed: 100 characters and one "\r\n" still pass.
    if (Length(clean) > ProclamationMaxChars)
        return InABox(ProclamationTooLong);
    return corpsMoney < ProclamationMinMoney ? Verdict{ProclamationNoMoney} : Pass;
}

Verdict AnnounceOpen(int32_t rankLevel, int32_t count)
{
    if (rankLevel > RankMinister)
        return {AnnounceNoRight};
    return count >= AnnounceMaxCount ? Verdict{AnnounceFull} : Pass;
}

Verdict AnnounceOk(std::string_view text, std::string& clean)
{
    clean = Base::Replace(text, "\n", "");
    if (text.empty())
        return {AnnounceEmpty};
    if (text.find_first_of("\"'\\") != text.npos)
        return {AnnounceBadChar};
    // Measured on the text as typed, unlike a proclamation: 30 characters and one "\n" count as 31
    // and are refused.
    if (Length(text) > AnnounceMaxChars)
        return {AnnounceTooLong};
    return IsBlocked(text) ? Verdict{AnnounceDirty} : Pass;
}

Verdict DeleteCheck(int32_t rankLevel, int32_t count, int32_t selected)
{
    if (rankLevel > RankMinister)
        return {DeleteNoRight};
    if (count < 1)
        return {AnnounceNone};
    // The selection is an index from zero, so with 3 announcements the valid values are 0 to 2.
    return selected < 0 || selected >= count ? Verdict{AnnounceNoSelection} : Pass;
}

// ---- offices

bool LeaderMenuShown(int32_t myRank, int32_t targetRank, bool targetIsSelf)
{
    return myRank == RankLeader && targetRank == RankMinister && !targetIsSelf;
}
bool ManageMenuShown(int32_t myRank, int32_t targetRank, bool targetIsSelf)
{
    return myRank <= CorpsRank::HallHead && myRank < targetRank && !targetIsSelf;
}
bool LeaveHallShown(int32_t myRank, bool targetIsSelf) { return targetIsSelf && myRank > RankLeader; }
bool PointMenuShown(int32_t myRank, bool targetIsSelf) { return myRank == RankLeader && !targetIsSelf; }

std::vector<Appointment> AppointMenu(int32_t myRank)
{
    std::vector<Appointment> menu;
    // The tests are not exclusive: a leader gets the minister's entry first and then goes on to
    // collect the entries of the halls.
    if (myRank == RankLeader)
        menu.push_back(Minister);
    if (myRank <= RankMinister)
        menu.insert(menu.end(), std::begin(HallLeaders), std::end(HallLeaders));
    if (myRank <= CorpsRank::HallHead)
        menu.insert(menu.end(), std::begin(HallMembersAdd), std::end(HallMembersAdd));
    return menu;
}

Verdict GiveLeaderCheck(int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall, int32_t targetRank,
                        bool targetOnline)
{
    if (targetHall != HallCommand)
        return {LeaderWrongMember};
    const Verdict verdict = OrderCheck(myRank, selfGid == targetGid, targetHall, targetRank, LeaderSelf);
    // Being offline is reported only when nothing else stands in the way, so an earlier refusal
    // keeps its own text.
    return verdict.Ok() && !targetOnline ? Verdict{LeaderOffline} : verdict;
}

Verdict AppointCheck(const Appointment& a, int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall,
                     int32_t targetRank)
{
    return OrderCheck(myRank, selfGid == targetGid, targetHall, targetRank, a.SelfText);
}

Verdict DismissCheck(int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall, int32_t targetRank)
{
    return OrderCheck(myRank, selfGid == targetGid, targetHall, targetRank, ExpelSelf);
}

Verdict KickCheck(int32_t myRank, uint32_t selfGid, uint32_t targetGid, uint32_t targetHall, int32_t targetRank)
{
    // A target with a bad hall is let through on purpose of order: DismissCheck then answers with
    // the wrong-member text before any question of rank.
    if (!BadHall(targetHall) && myRank > CorpsRank::HallHead)
        return {LeaderNoRight};
    return DismissCheck(myRank, selfGid, targetGid, targetHall, targetRank);
}

Verdict LeaveHallCheck(bool inGuild) { return inGuild ? Pass : Verdict{NotInGuild}; }

// ---- founding and rising

Verdict CreateCheck(bool inGuild, std::string_view name)
{
    if (inGuild)
        return {CreateInGuild};
    if (name.empty())
        return InABox(CreateEmpty);
    // Only ASCII letters and digits pass; a Turkish letter such as "ş" is refused. Beyond this
    // point each byte is one character, so size() below is the true length.
    if (Base::ToLowerAscii(name).find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789") != name.npos)
        return InABox(CreateBadChar);
    return name.size() > Protocol::Game::CorpsRequests::MaxNameChars ? InABox(CreateTooLong) : Pass;
}

const std::map<int32_t, LevelRow>& Levels(const Root& clientRoot)
{
    // The first call decides which root is read, and later arguments are ignored, even if that
    // load came out empty. The map is never destroyed, so references to it stay valid until the
    // process ends.
    static const auto& levels = *new auto(LoadLevels(clientRoot ? clientRoot : ClientRoot()));
    return levels;
}

// The fallback of -1 makes UpgradeCheck skip its limit.
int32_t MaxLevel(const Root& clientRoot) { return CfgInt("CorpsLevelMax"_key, -1, clientRoot); }

Verdict UpgradeCheck(bool inGuild, int32_t rankLevel, int32_t level, int32_t maxLevel)
{
    if (!inGuild)
        return {UpgradeNoGuild};
    if (rankLevel > RankMinister)
        return {UpgradeNoRight};
    return maxLevel >= 0 && level >= maxLevel ? Verdict{UpgradeMaxLevel} : Pass;
}

Wording UpgradeConfirm(const LevelRow* cur, const LevelRow* next, int32_t currentHallCount,
                       const std::function<std::string(int64_t)>& moneyJyt, const TextById& text)
{
    // A missing row counts as zeros, so the question can still be built at the edge of the table.
    const LevelRow from = cur ? *cur : LevelRow(), to = next ? *next : LevelRow();
    // If the next level allows as many halls as the guild has now, no new hall is mentioned.
    const uint32_t id = currentHallCount == to.MaxHalls ? UpgradeConfirmSame : UpgradeConfirmNewHall;
    const std::string question =
        Filled(text(id), {moneyJyt(from.LevelUpMoney), from.LevelUpNeedItems, from.LevelUpNeedActivity, to.MaxMembers});
    // Only the other text names the hall that opens. With 5 halls at the next level,
    // HallNameByCount(5) gives hall 3, and its name replaces "&005".
    return {id, id == UpgradeConfirmSame ? question : Base::Replace(question, "&005", text(HallNameByCount(to.MaxHalls)))};
}

// ---- the fund, and the members' points

int64_t DonateMax(int64_t freeMoneyCopper, int64_t fund)
{
    constexpr int64_t copperInGold = 10000;
    // The smaller of the whole gold pieces owned and the room left in the fund: 123456 copper is
    // 12 gold, but a fund of 99999990 leaves room for 9. An overfull fund gives 0 instead of a
    // negative maximum.
    return std::max<int64_t>(0, std::min(freeMoneyCopper / copperInGold, MaxCorpsMoney - fund));
}

int64_t DonateAmount(std::string_view typed, int64_t max)
{
    // Text that is not a number counts as 0. The lower bound is applied last, so a negative
    // maximum also gives 0.
    return std::max<int64_t>(0, std::min(Base::ParseLong(Base::Trim(typed)).value_or(0), max));
}
int32_t MoneyLogMax(const Root& clientRoot) { return CfgInt("CorpsMoneyLogMax"_key, 500, clientRoot); }
int32_t MoneyCharge(const Root& clientRoot) { return CfgInt("CorpsMoneyCharge"_key, 0, clientRoot); }
Verdict PointManageCheck(int32_t myRank) { return myRank == RankLeader ? Pass : Verdict{PointNoRight}; }
int64_t PointAmount(std::string_view typed, bool subtract, int64_t current)
{
    // Taking points is capped by what the member has, giving them by the overall limit. The result
    // is a magnitude, never negative, also when subtracting.
    return DonateAmount(typed, subtract ? current : MaxCorpsPoint);
}

// ---- alliances

Verdict AllyCheck(bool add, std::string_view typed, uint32_t ownCorps, std::span<const uint32_t> friends, uint32_t& id)
{
    // Set before the first return, so blank or invalid input leaves NoCorps behind. Later refusals
    // leave the parsed number in id.
    id = NoCorps;
    if (Base::IsBlank(typed))
        return {add ? AllyAddEmpty : AllyDelEmpty};
    const auto number = Base::ParseInt(Base::Trim(typed));
    if (!number || *number < 0)
        return {AllyInvalid};
    id = uint32_t(*number);
    if (id == ownCorps)
        return {add ? AllyAddSelf : AllyDelSelf};
    const bool allied = std::ranges::count(friends, id) > 0;
    // Equality covers both refusals: adding a guild that is already allied, and dropping one that
    // is not.
    return add == allied ? Verdict{add ? AllyAlready : AllyNotFriend} : Pass;
}

bool AllyEmptiesBox(Verdict verdict) { return !verdict.Ok() && verdict.Id != AllyAddEmpty && verdict.Id != AllyDelEmpty; }
int32_t AllyCost(bool add, const Root& clientRoot)
{
    return CfgInt(add ? "nCorpsAddFriendCost"_key : "nCorpsDelFriendCost"_key, 0, clientRoot);
}

Wording AllyConfirm(bool add, std::string_view name, uint32_t corpsId, std::string_view money, const TextById& text)
{
    // Only adding has a wording for an unknown name, and it takes the money alone. A break uses
    // the named text even when the name is empty.
    if (add && name.empty())
        return {AllyAddConfirmUnknown, ZelkNoticeOut::CFormat(text(AllyAddConfirmUnknown), {money})};
    const uint32_t id = add ? AllyAddConfirm : AllyDelConfirm;
    return {id, ZelkNoticeOut::CFormat(text(id), {Game::ZelkTexts::Literal(name), int32_t(corpsId), money})};
}

std::string AllyRequestText(std::string_view applicantName, const TextById& text)
{
    return Filled(text(AllyRequestAsk), {Game::ZelkTexts::Literal(applicantName)});
}

std::array<std::string, 3> AllyLabels(std::span<const uint32_t> friends, const TextById& name, const std::string& none)
{
    std::array labels{none, none, none};
    size_t filled = 0;
    // Empty slots are skipped without leaving a gap, and a fourth ally is dropped: 7, NoCorps, 9
    // gives the names of 7 and 9, then the filler.
    for (const uint32_t id : friends)
        if (id != NoCorps && filled < labels.size())
            labels[filled++] = name(id);
    return labels;
}

// ---- texts and settings

std::string PT(uint32_t id)
{
    const std::string text = ZelkNoticeOut::T(id);
    if (text.empty() || !ZelkUiText::Pseudo())
        return text;
    // Placeholders are put in braces while the text is marked and unwrapped afterwards: "%d"
    // becomes "{%d}" and then "%d" again. Other braces in the text stay, as the second pattern
    // matches only around a placeholder.
    static const Base::Regex bare(R"((%I64d|%[sdu]|&\d{3}))"), braced(R"(\{(%I64d|%[sdu]|&\d{3})\})");
    return braced.Replace(ZelkUiText::PseudoLoc(bare.Replace(text, "{$1}")), "$1");
}

Base::DateTime LocalTime(int64_t unixSeconds) { return Base::ToLocal(Game::ZelkServerClock::FromUnix(unixSeconds)); }

std::string Date(int64_t unixSeconds)
{
    const Base::DateTime day = LocalTime(unixSeconds);
    // Zero and negative times give an empty string rather than a date around 1970.
    return unixSeconds < 1 ? "" : Base::Format("{0,4}-{1:00}-{2:00}", day.Year(), day.Month(), day.Day());
}

int32_t GiveLeaderCooldownMinutes(const Root& clientRoot) { return CfgInt("GiveLeaderCoolDownTime"_key, 10, clientRoot); }

int32_t CfgInt(const Base::ConfigKey& key, int32_t def, const Root& clientRoot)
{
    using Base::ConfigText;
    const ConfigText own =
        clientRoot ? ConfigText::Load(Formats::IO::InAnyCase(*clientRoot, "erdata/FormulaParameter.cfg")) : ConfigText("");
    std::optional<int32_t> elsewhere;
    for (const ConfigText::Line& line : (clientRoot ? own : Game::ZelkFormulaCfg::File()).Lines()) {
        // Everything from the first slash on is cut off, so "10 // minutes" reads as 10. A value
        // that is still no number is passed over and the search goes on.
        const auto value = Base::EqualsIgnoreCase(line.Key, key.Name())
                               ? Base::ParseInt(Base::Trim(line.Value.substr(0, line.Value.find('/'))))
                               : std::nullopt;
        // A match in the GLB section wins at once, wherever it stands. Otherwise the first usable
        // match from another section is kept, and the default applies only when there is none.
        if (value && Base::EqualsIgnoreCase(line.Section, "GLB"))
            return *value;
        if (!elsewhere)
            elsewhere = value;
    }
    return elsewhere.value_or(def);
}

Root ClientRoot()
{
    const Path texts = Game::ZelkTexts::Source();    // ROOT/region/LANGUAGE/TxtRes.bin
    if (!Base::Files::Exists(texts))
        return {};
    // Three steps up from the file lead past the language and the region to the root.
    return texts.parent_path().parent_path().parent_path().string();
}

}
