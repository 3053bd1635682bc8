/*
 * Fetches the ranking lists, keeps one board for each, and supplies the prizes and titles that go
 * with a place. Request checks world and gap, then Send or RequestCorpsPage marks the board as
 * pending and sends the command. The reply comes back through OnEvent and OnMessage, is turned
 * into common entries by ByPlace, and is stored by Set or OnCorpsPage, which raise ListChanged. If
 * no answer comes, Tick ends the wait and raises NoReply.
 */
#include "Features/Contest/ZelkRank.h"

#include "Base/Find.h"
#include "Base/Log.h"
#include "Base/Refusal.h"
#include "Formats/IO/CaseInsensitivePath.h"
#include "Game/Client/ZelkClientData.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNotice.h"
#include "GameData/Tables/RankPrizeTable.h"
#include "GameData/Tables/TitleTable.h"
#include "Protocol/Game/Contest/RankMessages.h"
#include "Protocol/Game/World/SoldierInitData.h"

namespace Zelk::Rank {

using namespace Protocol::Game;
using namespace GameData::Tables;
using Base::Format;
using Base::Refusal;
using UI::ZelkNotice::Kind;
namespace ZelkClientData = Game::ZelkClientData;

namespace {

constexpr uint32_t NoPrizesAtNight = 92582, NoTitle = 5214;
constexpr int32_t PrizesFromHour = 2;

// The EntryOf overloads bring each kind of row into one shape. Values go by position, so their
// order must follow the fields of ZelkRankEntry, and a 0 or {} holds the place of something this
// list does not have.
ZelkRankEntry EntryOf(const RankLevelRow& row)
{
    return {row.Index, row.RoleId, row.Name, row.Level, row.Pro, row.Exp, {}, row.LevelTime};
}

ZelkRankEntry EntryOf(const RankMoneyRow& row) { return {row.Index, row.RoleId, row.Name, 0, row.Pro, row.Money}; }

ZelkRankEntry EntryOf(const RankProfRow& row) { return {row.Index, row.RoleId, row.Name, row.Level}; }

ZelkRankEntry EntryOf(const RankCorpsRow& row)
{
    return {row.Index, row.CorpsId, row.Name, row.Level, 0, row.Score, row.Leader, row.CreateTime};
}

ZelkRankEntry EntryOf(const RankDragonTigerRow& row)
{
    return {row.Index, row.RoleId, row.Name, row.Level, row.Pro, row.Score, {}, row.Time};
}

ZelkRankEntry EntryOf(const CorpsPageRow& row)
{
    return {row.Index,    row.CorpsId, row.Name,       row.Level,   0,
            row.Activity, row.Leader,  row.CreateTime, row.Members, row.MaxMembers};
}

// Each entry also keeps its original row in Raw, for details that the common shape leaves out. The
// sort is stable, so rows with an equal place stay in the order in which they arrived.
template <typename Row>
std::vector<ZelkRankEntry> ByPlace(const std::vector<Row>& rows)
{
    std::vector<ZelkRankEntry> entries;
    for (const Row& row : rows)
        entries.emplace_back(EntryOf(row)).Raw = row;
    std::ranges::stable_sort(entries, {}, &ZelkRankEntry::Rank);
    return entries;
}

// A table that cannot be read is logged and becomes nullopt, so titles fall back to a default text
// and the rankings themselves go on working.
template <typename Table>
std::optional<Table> LoadTable()
{
    try {
        return Table::Load(Formats::IO::InAnyCase(ZelkClientData::Folder(), "erdata/Data"));
    } catch (const Base::Error& error) {
        Base::Log::Warning("[ZELK-SYS] {0} okunamadı: {1}", Table::FileName, error.what());
        return std::nullopt;
    }
}

ZelkClientData::Cached<std::optional<RankPrizeTable>> prizes(&LoadTable<RankPrizeTable>);
ZelkClientData::Cached<std::optional<TitleTable>> titles(&LoadTable<TitleTable>);
// Takes precedence over the loaded table while it is set.
std::shared_ptr<const RankPrizeTable> installedPrizes;

}

ZelkRank::ZelkRank(Systems::ZelkLink& link) : ContestModule(link)
{
    // Each board learns which list it holds, because Tick walks the boards and reports them by
    // this field. The values of RankList must therefore run from 0 in the order of _boards.
    for (size_t i = 0; i < _boards.size(); i++)
        _boards[i].List = RankList(i);
}

// Pk and CorpsActivity yield None, since they are asked for with commands of their own. For
// professions, OnProfession does the reverse calculation.
uint16_t ZelkRank::OpOf(RankList list)
{
    switch (list) {
    case RankList::Level: return RankOp::Level;
    case RankList::Money: return RankOp::Money;
    case RankList::CorpsPower: return RankOp::CorpsPower;
    default: return IsProf(list) ? uint16_t(RankOp::Prof1 + ProfIndex(list)) : None;
    }
}

std::string ZelkRank::ListName(RankList list)
{
    switch (list) {
    case RankList::Level: return "seviye";
    case RankList::Money: return "servet";
    case RankList::Pk: return "PK değeri";
    case RankList::CorpsPower: return "lonca gücü";
    case RankList::CorpsActivity: return "lonca etkinliği";
    default: return Format("meslek {0} ({1})", ProfIndex(list), ProfNames.at(size_t(ProfIndex(list))));
    }
}

// Empty when the own character's data is not there yet or its profession has no ranking.
std::optional<RankList> ZelkRank::OwnProfList() const
{
    const int32_t index = Link.SelfInit ? RankProfession::IndexOf(int32_t(Link.SelfInit->Profession)) : -1;
    return index < 0 ? std::nullopt : std::optional(ProfList(index));
}

// ---- asking

void ZelkRank::Asked(RankList list)
{
    // Tick measures the wait for an answer from this time.
    Board(list).RequestedAt = Link.Now();
    Board(list).Pending = true;
}

// The Pk list has its own command and carries no version. For the others the version is split over
// two parameters.
void ZelkRank::Send(RankList list, int32_t version, std::string note)
{
    Asked(list);
    if (list == RankList::Pk)
        Link.Raw(FmiCmd::FMI_CTOS_ER_DRAGONTIGER_SCORE_OP_MSG, None, None, None, {}, std::move(note));
    else
        Link.Raw(FmiCmd::FMI_CTOS_ER_HONOR_SORT_OP_MSG, OpOf(list), RankRequest::VersionHi(version),
                 RankRequest::VersionLo(version), {}, std::move(note));
}

Refusal ZelkRank::Request(RankList list, bool force)
{
    if (Refusal no = InWorld())
        return no;
    // The gap applies to forced requests too: force only changes the version that is sent.
    if (const float left = GapLeft(list); left > 0) {
        const std::string why = Format("{0}: {1:0} sn dolmadı ({2:0.0} sn kaldı)", ListName(list), Gap(list), left);
        Ev(why);
        return Refusal::Told(why);    // the list that he sees is a few seconds old
    }
    // This list is fetched page by page and has no version, so it leaves before the version is
    // worked out.
    if (list == RankList::CorpsActivity)
        return RequestCorpsPage(1);
    // -1 stands for no version held. Otherwise the server learns which version is already here and
    // may leave the list out of its reply.
    const int32_t version = force ? -1 : Board(list).Version;
    Send(list, version,
         list == RankList::Pk ? "sıralama PK listesi (4815)"
                              : Format("sıralama {0} (4703 {{{1}}}, sürüm {2})", ListName(list), OpOf(list), version));
    return {};
}

// Skips the checks for world and gap but still marks the board as pending, so Tick watches this
// request as well.
void ZelkRank::RequestUnchecked(RankList list, int32_t version)
{
    Send(list, version,
         list == RankList::Pk ? "4815 (denetimsiz)" : Format("4703 {{{0}}} sürüm {1} (denetimsiz)", OpOf(list), version));
}

Refusal ZelkRank::RequestCorpsPage(int32_t page)
{
    if (Refusal no = InWorld())
        return no;
    if (page < 1)
        return "sayfa 1'den başlar";
    Asked(RankList::CorpsActivity);
    // The page is limited before the cast: 65536 would otherwise be cut to 0, while now it is sent
    // as 65535.
    Link.Raw(FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG, CorpsOp::AllCorpsPage, uint16_t(std::min<int32_t>(page, UINT16_MAX)), None, {},
             Format("lonca etkinlik sayfası {0} (4685 {{44}})", page));
    return {};
}

void ZelkRank::Tick(double now)
{
    for (ZelkRankBoard& board : _boards) {
        if (!board.Pending || now - board.RequestedAt <= ReplyWaitSeconds)
            continue;
        // Cleared before NoReply is raised, so a wait is reported once, and a listener that asks
        // again from the event keeps its new pending mark.
        board.Pending = false;
        Note("{0}: {1:0} sn cevap yok (sürüm aynı / liste boş / aralık)", ListName(board.List), ReplyWaitSeconds);
        NoReply.Raise(board.List);
    }
}

void ZelkRank::OnLeftWorld()
{
    // Only the waiting ends. Rows and versions stay, so the lists can still be read.
    for (ZelkRankBoard& board : _boards)
        board.Pending = false;
}

// ---- reading

int32_t ZelkRank::PageCount(RankList list, int32_t pageSize) const
{
    // The server gives the page count of this list, so pageSize plays no part. For the others a
    // size below 1 gives 0 pages.
    if (list == RankList::CorpsActivity)
        return Board(list).TotalPages;
    return pageSize < 1 ? 0 : Contest::PagesOf(Rows(list).size(), pageSize);
}

// The result is a view into the board, valid only until a reply replaces the rows or clears the
// pages. An activity page that was not fetched comes back empty.
std::span<const ZelkRankEntry> ZelkRank::Page(RankList list, int32_t page, int32_t pageSize) const
{
    if (list != RankList::CorpsActivity)
        return Contest::PageOf(Rows(list), page, pageSize);
    const auto found = Board(list).Pages.find(page);
    return found == Board(list).Pages.end() ? std::span<const ZelkRankEntry>() : found->second;
}

const ZelkRankEntry* ZelkRank::MyRank(RankList list, uint32_t corpsId) const
{
    const uint32_t id = IsCorps(list) ? corpsId : Link.SelfInit ? Link.SelfInit->IdCard : 0;
    // An id of 0 means there is nobody to look for, and for a corps UINT32_MAX means the same.
    if (id == 0 || (IsCorps(list) && id == UINT32_MAX))
        return nullptr;
    if (list != RankList::CorpsActivity)
        return Base::FindBy(Rows(list), &ZelkRankEntry::Id, id);
    // Only the pages received so far are searched, so nullptr here can also mean that the own
    // corps stands on a page not yet fetched.
    for (const auto& [page, rows] : Board(list).Pages)
        if (const ZelkRankEntry* own = Base::FindBy(rows, &ZelkRankEntry::Id, id))
            return own;
    return nullptr;
}

std::string ZelkRank::MyRankText(RankList list, uint32_t corpsId) const
{
    const ZelkRankEntry* own = MyRank(list, corpsId);
    return own ? Format("{0}.", own->Rank) : "listede değil";
}

// ---- prizes and titles

Refusal ZelkRank::ClaimPrize(uint16_t type)
{
    if (Refusal no = InWorld())
        return no;
    // Claims are turned down in the first two hours of the day: at 01:59 the player sees a notice,
    // at 02:00 the request goes out. LocalNow, when set, replaces the server's clock.
    if ((LocalNow ? LocalNow() : Game::ZelkServerClock::CorrectedNow()).Hour() < PrizesFromHour) {
        Tell(Kind::Floating, "siralama", NoPrizesAtNight, "SR.40");
        return Refusal::Told();
    }
    Link.Raw(RankLimits::FmiHonorSortGetPrize, type, None, None, {}, Format("sıralama ödülü 4744 {{{0}}}", type));
    return {};
}

std::string ZelkRank::PrizeText(int32_t code) { return PrizeTextId(code) ? UI::ZelkNoticeOut::T(PrizeTextId(code)) : ""; }

// Null when no table is installed and loading failed, so callers must check it.
const RankPrizeTable* ZelkRank::Prize() { return installedPrizes ? installedPrizes.get() : *prizes ? &**prizes : nullptr; }

// Passing null brings back the table loaded from the client's data.
void ZelkRank::SetPrizeTable(std::shared_ptr<const RankPrizeTable> table) { installedPrizes = std::move(table); }

int32_t ZelkRank::SortType(RankList list)
{
    constexpr int32_t ByLevel = 2, FirstProfession = 10;
    if (list == RankList::Level)
        return ByLevel;
    // Professions count from 10 by their index, so index 2 gives 12. Prof5 and the remaining lists
    // give -1, which TitleTextId takes as having no titles.
    return IsProf(list) && list != RankList::Prof5 ? FirstProfession + ProfIndex(list) : -1;
}

std::string ZelkRank::TitleText(RankList list, int32_t place) { return UI::ZelkNoticeOut::T(TitleTextId(list, place)); }

// Each step may come up empty: the list has no type, a table is missing, the place earns no title,
// or the title has no name. All of these end in NoTitle.
uint32_t ZelkRank::TitleTextId(RankList list, int32_t place)
{
    const auto id = SortType(list) >= 1 && Prize() ? Prize()->TitleFor(SortType(list), place) : std::nullopt;
    const TitleRow* title = id && *titles ? (*titles)->Find(*id) : nullptr;
    return title && title->NameId >= 1 ? uint32_t(title->NameId) : NoTitle;
}

// ---- replies

void ZelkRank::OnEvent(const Net::NetEvent& e)
{
    const Message* m = Raw(e);
    // Parsing comes before any change to a board, so a message that is cut short leaves the old
    // rows in place. The board also stays pending until Tick gives up on it.
    try {
        if (m)
            OnMessage(*m);
    } catch (const Base::EndOfData& error) {
        Ev(Format("{0} {{{1}, {2}}} ayrıştırılamadı ({3} B): {4}", m->Cmd, m->Para1, m->Para2, m->Data.size(), error.what()),
           true);
    }
}

void ZelkRank::OnMessage(const Message& m)
{
    if (m.Cmd == FmiCmd::FMI_STOC_ER_HONOR_SORT_OP_MSG)
        OnList(m);
    else if (m.Cmd == FmiCmd::FMI_STOC_ER_DRAGONTIGER_SCORE_OP_MSG)
        Set(RankList::Pk, -1, ByPlace(RankMessages::ParseDragonTiger(m.Data)));
    else if (m.Cmd == FmiCmd::FMI_STOC_CORPS_OP_MSG && m.Para1 == CorpsMessages::Succeed && m.Para2 == CorpsOp::AllCorpsPage)
        OnCorpsPage(m);
    else if (m.Cmd == FmiCmd::FMI_STOC_HONORSORT_PRIZE_RETURN)
        OnPrize(m);
}

void ZelkRank::OnList(const Message& m)
{
    const auto store = [this](RankList list, const auto& parsed) { Set(list, parsed.Version, ByPlace(parsed.Rows)); };
    if (m.Para1 == RankOp::Level)
        store(RankList::Level, RankMessages::ParseLevel(m.Data));
    else if (m.Para1 == RankOp::Money)
        store(RankList::Money, RankMessages::ParseMoney(m.Data));
    else if (m.Para1 == RankOp::CorpsPower)
        store(RankList::CorpsPower, RankMessages::ParseCorpsPower(m.Data));
    else if (RankOp::IsProf(m.Para1))
        OnProfession(m);
    else
        Note("13863 {{{0}}} ({1} B) — bu liste istemcide yok, atlandı", m.Para1, m.Data.size());
}

void ZelkRank::OnProfession(const Message& m)
{
    const RankList list = ProfList(m.Para1 - RankOp::Prof1);
    // An empty list is a valid answer: the rows go, but the version held is kept.
    if (m.Para2 == RankProfResult::Empty)
        return Set(list, Board(list).Version, {});
    if (m.Para2 != RankProfResult::Unchanged) {
        const auto parsed = RankMessages::ParseProf(m.Data);
        return Set(list, parsed.Version, ByPlace(parsed.Rows));
    }
    // The rows are still current, so only the wait ends. Listeners get Unchanged here and not
    // ListChanged.
    Answered(Board(list));
    Note("13863 {{{0}, 0}} {1} değişmedi (sürüm {2})", m.Para1, ListName(list), Board(list).Version);
    Unchanged.Raise(list);
}

void ZelkRank::OnCorpsPage(const Message& m)
{
    const auto page = RankMessages::ParseCorpsPage(m.Data);
    ZelkRankBoard& board = Board(RankList::CorpsActivity);
    // A different total means that the division into pages may have shifted, so stored pages are
    // dropped: going from 5 pages to 6 empties the map before the new page is put in.
    if (m.Para3 != board.TotalPages)
        board.Pages.clear();
    board.CurrentPage = page.Version;
    board.TotalPages = m.Para3 == None ? 0 : m.Para3;
    board.Rows = ByPlace(page.Rows);
    // Rows shows the latest page, while Pages collects all those numbered from 1 upwards.
    if (board.CurrentPage >= 1)
        board.Pages[board.CurrentPage] = board.Rows;
    Answered(board);
    Note("13839 {{0, 44, {0}}} lonca etkinlik sayfası {1}: {2} satır", board.TotalPages, board.CurrentPage, board.Rows.size());
    ListChanged.Raise(RankList::CorpsActivity);
}

void ZelkRank::OnPrize(const Message& m)
{
    Note("13203 ödül {{{0}}}", m.Para1);
    // A code without a text is only noted, and the player sees nothing.
    if (const uint32_t text = PrizeTextId(m.Para1))
        Tell(Kind::Floating, "siralama", text, "I.SIRALAMA.ODUL");
}

void ZelkRank::Answered(ZelkRankBoard& board)
{
    board.Loaded = true;
    board.Received++;
    board.Pending = false;
    board.ReceivedAt = Link.Now();
}

// The event comes last, so a listener finds the new rows and version in place and the wait already
// over.
void ZelkRank::Set(RankList list, int32_t version, std::vector<ZelkRankEntry> rows)
{
    ZelkRankBoard& board = Board(list);
    board.Rows = std::move(rows);
    board.Version = version;
    Answered(board);
    Note("{0}: {1} satır{2}", ListName(list), board.Rows.size(), version >= 0 ? Format(", sürüm {0}", version) : "");
    ListChanged.Raise(list);
}

}
