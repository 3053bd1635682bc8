/*
 * Packs the bodies of guild requests, and turns the server's replies and notices into rows and
 * ready lines of text. The packers check no limits and narrow 64-bit amounts to 32 bits, so the
 * caller has to bound these first. The parsers give nothing for a malformed payload, and the line
 * makers give nothing for an operation that has no line. Wordings come through the TextById
 * function passed in, and no state is kept between calls.
 */
#include "UI/Social/ZelkW5GuildTexts.h"

#include "Base/Numbers.h"
#include "Game/Notices/ZelkNoticeOut.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/Social/CorpsRequests.h"

#include <cmath>

namespace Zelk::UI::ZelkW5GuildTexts {

using namespace Protocol::Game;
using ArchiveExtensions::Pack;
using ZelkNoticeOut::CFormat;

namespace {

constexpr uint32_t DepositRow = 91935, WithdrawalRow = 91936, SpendingRow = 91937, RefundRow = 91938;
constexpr uint32_t PointsClearedLine = 25637, OwnPointsLine = 25632, PointsGivenLine = 91870, PointsTakenLine = 91871;
constexpr uint32_t WithdrawnLine = 91872, SpentLine = 91873, ItemsGivenLine = 91874;
constexpr int32_t AllCleared = 1, OwnChange = 2;    // the third parameter of a notice about points

}

std::string ProclamationData(std::string_view clean) { return FeatureWire::PlainText(clean); }
std::string AnnounceData(std::string_view clean) { return FeatureWire::TerminatedText(clean); }
std::string U32Data(uint32_t v) { return Pack(v); }
std::string U32Pair(uint32_t a, uint32_t b) { return Pack(a, b); }
std::string U32s(const std::vector<uint32_t>& v) { return CorpsRequests::U32Data(v); }
std::string VersionData(int32_t version) { return Pack(version); }
std::string DismissData(uint32_t targetGid) { return Pack(targetGid); }
std::string KickData(uint32_t targetGid, uint32_t targetHall) { return Pack(targetGid, targetHall); }
// The cast keeps the low 32 bits. A sum bounded by DonateMax is at most 99999999, so it fits.
std::string DonateData(uint32_t corpsId, uint32_t selfGid, int64_t gold) { return Pack(corpsId, selfGid, uint32_t(gold)); }
// The time travels as two 32-bit halves, the high one first: 0x100000002 is sent as 1, then 2.
std::string MoneyLogQuery(int32_t version, int64_t time) { return Pack(version, uint32_t(time >> 32), uint32_t(time)); }
std::string PointOneData(uint32_t corps, uint32_t selfGid, uint32_t target, int64_t n)
{
    // A negative n wraps in the cast: -5 is packed as 4294967291, the same bits that a signed
    // 32-bit read takes for -5.
    return Pack(corps, selfGid, target, uint32_t(n));
}
std::string PointAllData(uint32_t corps, uint32_t selfGid, int64_t n) { return Pack(corps, selfGid, uint32_t(n)); }
std::string PointClearData(uint32_t selfGid) { return Pack(selfGid); }
std::string AllyAnswerData(int32_t accept) { return Pack(accept); }

std::string AppointData(const Appointment& a, uint32_t targetGid)
{
    // The order of the two numbers depends on the operation: a hall's leader is sent as hall,
    // member, and the others start with the member. The second number is then 0 for a presbyter, 1
    // for a minister and the hall for the rest.
    switch (a.Op) {
    case OpSetHallLeader: return U32Pair(a.Hall, targetGid);
    case OpSetPresbyter: return U32Pair(targetGid, 0);
    case OpSetMinister: return U32Pair(targetGid, 1);
    default: return U32Pair(targetGid, a.Hall);
    }
}

std::optional<CorpsList<Announcement>> ParseAnnouncements(std::string_view data)
{
    CorpsList<CorpsAnnouncementInfo> sent;
    try {
        sent = CorpsMessages::ParseAnnouncements(data);
    } catch (const ArchiveUnderflowException&) {
        return {};
    } catch (const Protocol::ProtocolException&) {
        return {};
    }
    CorpsList<Announcement> list{sent.Version, sent.CorpsId};
    for (const CorpsAnnouncementInfo& row : sent.Rows)
        list.Rows.push_back({row.Id, row.CreateTime, row.Name, row.Title, row.Text});
    // Bulletin takes the first row, so this order decides which announcement it shows.
    std::ranges::stable_sort(list.Rows, {}, &Announcement::Id);
    return list;
}

std::optional<CorpsList<MoneyLogRow>> ParseMoneyLog(std::string_view data)
{
    try {
        ArchiveReader r(data);
        auto page = CorpsMessages::ReadMoneyLogs(r);
        // Bytes left over after the page mean that the layout did not match, so the whole page is
        // refused.
        return r.Remaining() == 0 ? std::optional(std::move(page)) : std::nullopt;
    } catch (const ArchiveUnderflowException&) {
        return {};
    }
}

std::string Bulletin(const std::vector<Announcement>& announcements)
{
    return announcements.empty() ? "" : announcements.front().Text;
}

std::optional<std::string> MoneyLogLine(const MoneyLogRow& r, int32_t charge, const TextById& text)
{
    const Base::DateTime date = LocalTime(r.Time);
    const int year = date.Year(), month = date.Month(), day = date.Day();
    const std::string name = Game::ZelkTexts::Literal(r.Name);
    if (r.Op == CorpsMoneyOp::Push)
        return CFormat(text(DepositRow), {year, month, day, name, r.Money});
    if (r.Op == CorpsMoneyOp::Pop) {
        // The logged sum includes the fee, which is rounded up. With a charge of 10, a sum of 110
        // splits into 100 and 10, and a sum of 100 into 90 and 10, since 9.09 becomes 10.
        const int64_t fee = Base::ToInt(std::ceil(float(charge) * float(r.Money) / (float(charge) + 100)));
        return CFormat(text(WithdrawalRow), {year, month, day, name, r.Money - fee, fee});
    }
    if (CorpsMoneyOp::IsConsume(r.Op) || r.Op == CorpsMoneyOp::ConsumeUndo)
        return CFormat(text(r.Op == CorpsMoneyOp::ConsumeUndo ? RefundRow : SpendingRow), {year, month, day, r.Money});
    return {};
}

std::optional<Wording> NoticeLine(int32_t op, int32_t p3, std::string_view d, const TextById& text)
{
    // Tested before the payload is looked at, so this line appears even when the payload is short
    // or empty.
    if (op == CorpsOp::NoticePoint && p3 == AllCleared)
        return Wording{PointsClearedLine, text(PointsClearedLine)};

    constexpr size_t subjectAt = 9, nameAt = 17;
    // Nine skipped bytes, a 4-byte subject and a 4-byte value make 17, so the two reads below
    // cannot run out of data.
    if (d.size() < nameAt)
        return {};
    ArchiveReader r(d.substr(subjectAt));
    const uint32_t subject = r.U32();
    const int64_t value = r.I32();
    const int32_t nameLength = r.Remaining() > 0 ? r.U8() : 0;
    // The length counts UTF-16 units of two bytes each. A name that is cut short becomes empty,
    // and the notice still gets its line.
    const std::string name = Game::ZelkTexts::Literal(r.Remaining() >= 2 * nameLength ? r.Utf16(nameLength) : "");

    const auto line = [&](uint32_t id, std::initializer_list<Base::FormatValue> values) {
        return Wording{id, CFormat(text(id), values), op == CorpsOp::NoticeLevelUpItem};
    };
    if (op == CorpsOp::NoticeLevelUpItem && value == CorpsMoneyOp::Push)
        return line(ItemsGivenLine, {name, subject});
    if (op == CorpsOp::NoticeMoney && (value == CorpsMoneyOp::Pop || CorpsMoneyOp::IsConsume(int32_t(value))))
        return line(value == CorpsMoneyOp::Pop ? WithdrawnLine : SpentLine, {subject});
    if (op == CorpsOp::NoticePoint && p3 == OwnChange)
        return line(OwnPointsLine, {value});
    // The sign of the value selects the text, and the line shows the amount without it. A change
    // of zero gets no line here, while the player's own change above is worded even at zero.
    if (op == CorpsOp::NoticePoint && value != 0)
        return line(value > 0 ? PointsGivenLine : PointsTakenLine, {name, std::abs(value)});
    return {};
}

}
