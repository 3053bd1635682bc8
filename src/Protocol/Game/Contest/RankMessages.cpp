/*
 * Packs rank lists into messages and unpacks them. Most lists share one form: a layout byte, the
 * version, a 16-bit count and the rows, written by Versioned and read by ParseVersioned. List then
 * puts the body under the common command with the list's number in the first parameter. The dragon
 * and tiger list leaves out the version, and the page of guilds has the page number in its place.
 * Each row type gives its wire order once, in Fields, for both directions.
 */
#include "Protocol/Game/Contest/RankMessages.h"

#include "Base/Text.h"

namespace Zelk::Protocol::Game {

using namespace FmiCmd;
using ArchiveExtensions::Pack;
using RankMessages::MaxName;

namespace {

constexpr uint8_t Layout = 0;
// One byte of layout, four of version and two of count: 1 + 4 + 2 = 7.
constexpr size_t HeaderSize = 7;

template <typename Row>
std::string Counted(const std::vector<Row>& rows)
{
    ArchiveWriter w;
    // The count has 16 bits, so a list must stay within 65535 rows for the count to match what
    // follows.
    w.U16(uint16_t(rows.size()));
    FeatureWire::WriteList(w, rows);
    return std::move(w).ToArray();
}

template <typename Row>
std::string Versioned(int32_t version, const std::vector<Row>& rows)
{
    return Pack(Layout, version) + Counted(rows);
}

template <typename Row>
RankRows<Row> ParseVersioned(std::string_view data)
{
    ArchiveReader r(data);
    // The layout byte is skipped without being checked.
    r.U8();
    // The braces matter: they fix the order, so the version is taken before the count and the
    // rows. Ordinary call arguments would give no such promise.
    return {r.I32(), FeatureWire::ReadList<Row>(r, r.U16())};
}

// The result is used by the profession lists, which must tell data from no data; the other lists
// leave it unset.
SPackMessage List(int32_t op, std::string data, uint16_t result = NoPara)
{
    return {FMI_STOC_ER_HONOR_SORT_OP_MSG, uint16_t(op), result, NoPara, std::move(data)};
}

}

int32_t RankProfession::IndexOf(int32_t profession)
{
    // Either number of a pair finds the same list: 13 and 5 both give 4, while 3 is in no pair and
    // gives -1.
    const auto found =
        std::ranges::find_if(Pairs, [&](auto pair) { return pair.first == profession || pair.second == profession; });
    return found == Pairs.end() ? -1 : int32_t(found - Pairs.begin());
}

void RankRequest::Add(HPackChainWriter& w, uint16_t op, int32_t version)
{
    // The version doesn't fit one parameter, so it goes as two halves, high half first; Parse
    // joins them in the same order.
    w.Add(FMI_CTOS_ER_HONOR_SORT_OP_MSG, op, VersionHi(version), VersionLo(version));
}

std::optional<RankRequest> RankRequest::Parse(const HPackMessage& m)
{
    if (m.Cmd != FMI_CTOS_ER_HONOR_SORT_OP_MSG)
        return std::nullopt;
    return RankRequest{m.Para1, VersionFromParas(m.Para2, m.Para3)};
}

void RankLevelRow::Fields(ArchiveFields& f)
{
    f(Index, Level, Pro, RoleId, Exp, LevelTime);
    f.ShortText(Name, MaxName);
}

void RankMoneyRow::Fields(ArchiveFields& f)
{
    f(Index, Pro, RoleId, Money);
    f.ShortText(Name, MaxName);
}

void RankProfRow::Fields(ArchiveFields& f)
{
    f(Index, RoleId, Level);
    f.ShortText(Name, MaxName);
}

void RankCorpsRow::Fields(ArchiveFields& f)
{
    f(Index, CorpsId, Level, Score, CreateTime);
    f.ShortText(Name, MaxName);
    f.ShortText(Leader, MaxName);
}

void RankDragonTigerRow::Fields(ArchiveFields& f)
{
    f(Index, League, Pro, Level, RoleId, Win, Lose, Score, Time);
    f.ShortText(Name, MaxName);
}

void ZcRealTimeRow::Fields(ArchiveFields& f)
{
    f(Index, Pro, Side, RoleId, Defeat, BeDefeat, Hits, KillNpc, Score, JoinTime);
    f.ShortText(Name, MaxName);
}

void ZcRealTimeInfo::Fields(ArchiveFields& f)
{
    // The layout byte is written here because this record makes up the whole body and doesn't pass
    // through Versioned.
    f.Constant(Layout);
    f(Version, BattleBeginTime, Side, Index, QueryRoleId, RedScore, BlueScore, PersonalScore, Defeat, KillNpc, Hits, BattleScore);
    f.List<uint16_t>(Rows);
}

void ReputationRankRow::Fields(ArchiveFields& f)
{
    // Rank and Profession are 32-bit in memory but one byte each on the wire, so values above 255
    // don't survive the trip.
    f.As<uint8_t>(Rank);
    f(Level);
    f.As<uint8_t>(Profession);
    f(Gid, Value);
    f.ShortText(Name, MaxName);
}

std::vector<ReputationRankRow> ReputationRankRow::ParseList(std::string_view data)
{
    // Too few bytes for a header count as an empty list; the check must come before
    // ParseVersioned, which reads the header at once.
    return data.size() < HeaderSize ? std::vector<ReputationRankRow>() : ParseVersioned<ReputationRankRow>(data).Rows;
}

SPackMessage ZcRankMessages::RealTime(const ZcRealTimeInfo& info) { return List(OpRealTime, Body(info)); }

namespace RankMessages {

// Cuts by UTF-16 units, not by bytes, so a text may still take more than MaxName bytes.
std::string Clip(std::string_view text) { return Base::Utf16Substring(text, 0, MaxName); }

std::string LevelBody(int32_t version, const std::vector<RankLevelRow>& rows) { return Versioned(version, rows); }

SPackMessage Level(int32_t version, const std::vector<RankLevelRow>& rows)
{
    return List(RankOp::Level, LevelBody(version, rows));
}

SPackMessage Money(int32_t version, const std::vector<RankMoneyRow>& rows)
{
    return List(RankOp::Money, Versioned(version, rows));
}

SPackMessage Prof(int32_t profIndex, int32_t version, const std::vector<RankProfRow>& rows)
{
    // An empty list is told by the result alone, without even a header, which is why ParseProf
    // accepts no bytes. The index is added to the first operation: index 4 gives 9 + 4 = 13.
    if (rows.empty())
        return List(RankOp::Prof1 + profIndex, {}, RankProfResult::Empty);
    return List(RankOp::Prof1 + profIndex, Versioned(version, rows), RankProfResult::Data);
}

SPackMessage ProfUnchanged(int32_t profIndex) { return List(RankOp::Prof1 + profIndex, {}, RankProfResult::Unchanged); }

SPackMessage CorpsPower(int32_t version, const std::vector<RankCorpsRow>& rows)
{
    return List(RankOp::CorpsPower, Versioned(version, rows));
}

SPackMessage DragonTiger(const std::vector<RankDragonTigerRow>& rows)
{
    // This list has its own command and no version, only the layout byte before the count, so
    // ParseVersioned can't read it.
    return {FMI_STOC_ER_DRAGONTIGER_SCORE_OP_MSG, 0, N, N, Pack(Layout) + Counted(rows)};
}

SPackMessage Reputation(int32_t version, const std::vector<ReputationRankRow>& rows)
{
    return List(RankOp::Reputation, Versioned(version, rows));
}

SPackMessage PrizeResult(uint16_t code) { return {FMI_STOC_HONORSORT_PRIZE_RETURN, code, N, N}; }

RankRows<RankLevelRow> ParseLevel(std::string_view data) { return ParseVersioned<RankLevelRow>(data); }

RankRows<RankMoneyRow> ParseMoney(std::string_view data) { return ParseVersioned<RankMoneyRow>(data); }

RankRows<RankProfRow> ParseProf(std::string_view data)
{
    // The empty and unchanged replies carry no data; they give the default version of -1 and no
    // rows.
    return data.empty() ? RankRows<RankProfRow>() : ParseVersioned<RankProfRow>(data);
}

RankRows<RankCorpsRow> ParseCorpsPower(std::string_view data) { return ParseVersioned<RankCorpsRow>(data); }

std::vector<RankDragonTigerRow> ParseDragonTiger(std::string_view data)
{
    ArchiveReader r(data);
    r.U8();
    return FeatureWire::ReadList<RankDragonTigerRow>(r, r.U16());
}

SPackMessage CorpsPage(int32_t page, int32_t totalPages, const std::vector<CorpsPageRow>& rows)
{
    // The header has the usual seven bytes, with the page number where other lists have their
    // version.
    std::string data = Pack(uint8_t(0), page, uint16_t(rows.size()));
    // Each row is copied, so that clipping its texts leaves the caller's list as it was.
    for (CorpsPageRow row : rows) {
        for (std::string* text : {&row.Name, &row.Founder, &row.Leader, &row.Announce})
            *text = Clip(*text);
        // The index is written by hand ahead of the row's own fields; ParseCorpsPage must take it
        // off in the same way.
        data += Pack(row.Index) + row.ToArray();
    }
    // The number of pages travels in a 16-bit parameter and is held at 65535 at most.
    return CorpsMessages::Ok(CorpsOp::AllCorpsPage, std::move(data), uint16_t(std::min<int32_t>(totalPages, UINT16_MAX)));
}

CorpsList<CorpsPageRow> ParseCorpsPage(std::string_view data)
{
    ArchiveReader r(data);
    r.U8();
    CorpsList<CorpsPageRow> page{r.I32()};
    page.Rows = FeatureWire::ReadList(r, r.U16(), [](ArchiveReader& from) {
        const uint16_t index = from.U16();
        CorpsPageRow row = CorpsPageRow::Read(from);
        // The index is set after the row is read, because Read returns a whole new row that would
        // otherwise replace it.
        row.Index = index;
        return row;
    });
    return page;
}

}

}
