/*
 * Holds one board for each rank list in an array indexed by the list's enum value, so the asking
 * and the reading side share the same state. A request is measured against the time its board was
 * last asked, and the gap between two requests depends on the kind of list unless one gap is set
 * for them all. Readers get references, spans and pointers instead of copies, so they must not
 * keep them over a reply.
 */
#pragma once

#include "Base/DateTime.h"
#include "Base/Refusal.h"
#include "Features/Contest/ContestModule.h"

#include <any>
#include <map>

namespace Zelk::GameData::Tables {
class RankPrizeTable;
}

namespace Zelk::Rank {

// The values double as indexes into the boards. Prof0 to Prof5 must stay next to each other,
// because the profession helpers work by range and subtraction. The last value sizes the array, so
// a list added behind CorpsActivity needs that size changed too.
enum class RankList : int32_t { Level, Money, Pk, Prof0, Prof1, Prof2, Prof3, Prof4, Prof5, CorpsPower, CorpsActivity };

struct ZelkRankEntry {
    int32_t Rank = 0;
    uint32_t Id = 0;    // of the character or the guild
    std::string Name = {};
    int32_t Level = 0;
    uint8_t Pro = 0;
    int64_t Value = 0;    // what the list measures
    std::string Leader = {};
    int64_t Time = 0;
    int32_t Members = 0, MaxMembers = 0;
    std::any Raw = {};    // the record as it came

    std::string ToString() const { return Base::Format("{0}. {1} sv{2} {3}", Rank, Name, Level, Value); }
};

struct ZelkRankBoard {
    RankList List = RankList::Level;
    int32_t Version = -1;
    std::vector<ZelkRankEntry> Rows;    // by place; of the guilds' activity, the page that came last
    bool Loaded = false, Pending = false;
    int32_t Received = 0;
    // RequestedAt starts far enough back that a board nobody asked for has no gap left: at time 0
    // with a gap of 10, 10 - 1000 is clamped to 0.
    double RequestedAt = -1000, ReceivedAt = -1;

    // The guilds' activity comes page by page.
    int32_t CurrentPage = 0, TotalPages = 0;
    // Keyed by page number, so a walk through the map gives the pages in order, whatever order
    // they came in.
    std::map<int32_t, std::vector<ZelkRankEntry>> Pages;
};

/// The client's copy of the server's rank lists.
class ZelkRank : public Contest::ContestModule {
public:
    static constexpr int32_t CorpsPageSize = 14;
    static constexpr std::array<const char*, 6> ProfNames = {"WuJiang", "ShuShi", "XiaKe", "GongShou", "MouShi", "PoJun"};

    explicit ZelkRank(Systems::ZelkLink& link);

    // What a list is.
    static constexpr bool IsProf(RankList list) { return list >= RankList::Prof0 && list <= RankList::Prof5; }
    static constexpr bool IsCorps(RankList list) { return list == RankList::CorpsPower || list == RankList::CorpsActivity; }
    // Prof0 has the value 3 and Prof2 the value 5, so Prof2 gives 2; a list of another kind gives
    // -1. ProfList goes the other way and doesn't check its range.
    static constexpr int32_t ProfIndex(RankList list) { return IsProf(list) ? int32_t(list) - int32_t(RankList::Prof0) : -1; }
    static constexpr RankList ProfList(int32_t n) { return RankList(n + int32_t(RankList::Prof0)); }
    static constexpr float OriginalGap(RankList list) { return IsProf(list) || list == RankList::Pk ? 0 : 10; }
    static uint16_t OpOf(RankList list);
    static std::string ListName(RankList list);
    std::optional<RankList> OwnProfList() const;

    // Asking.
    float QueryGapSeconds = -1;    // from 0 on, it holds for every list
    float ReplyWaitSeconds = 4;
    Base::Event<RankList> ListChanged, Unchanged, NoReply;

    Base::Refusal Request(RankList list, bool force = false);
    Base::Refusal RequestCorpsPage(int32_t page);
    void RequestUnchecked(RankList list, int32_t version);
    float Gap(RankList list) const { return QueryGapSeconds >= 0 ? QueryGapSeconds : OriginalGap(list); }
    // Asked at 100 with a gap of 10, a list has 6 seconds left at 104; from 110 on the result
    // stays 0 and doesn't turn negative.
    float GapLeft(RankList list) const { return std::max(0.0f, float(Gap(list) - (Link.Now() - Board(list).RequestedAt))); }

    // Reading. What is handed out lasts until the next reply.
    ZelkRankBoard& Board(RankList list) { return _boards.at(size_t(list)); }
    const ZelkRankBoard& Board(RankList list) const { return _boards.at(size_t(list)); }
    const std::vector<ZelkRankEntry>& Rows(RankList list) const { return Board(list).Rows; }
    int32_t PageCount(RankList list, int32_t pageSize) const;
    std::span<const ZelkRankEntry> Page(RankList list, int32_t page, int32_t pageSize) const;
    const ZelkRankEntry* MyRank(RankList list, uint32_t corpsId = UINT32_MAX) const;    // null: not listed
    std::string MyRankText(RankList list, uint32_t corpsId = UINT32_MAX) const;

    // Prizes and titles.
    static inline std::function<Base::DateTime()> LocalNow;    // unset: the server's wall clock
    Base::Refusal ClaimPrize(uint16_t type);
    // Codes 1 to 3 give 92120 to 92122; for other codes 0 stands for no text.
    static uint32_t PrizeTextId(int32_t code) { return code >= 1 && code <= 3 ? uint32_t(92119 + code) : 0; }
    static std::string PrizeText(int32_t code);
    static const GameData::Tables::RankPrizeTable* Prize();                                      // null: there is none
    static void SetPrizeTable(std::shared_ptr<const GameData::Tables::RankPrizeTable> table);    // null: the file's again
    static int32_t SortType(RankList list);
    static uint32_t TitleTextId(RankList list, int32_t place);
    static std::string TitleText(RankList list, int32_t place);

    void Tick(double now) override;

protected:
    void OnEvent(const Net::NetEvent& e) override;
    void OnLeftWorld() override;

private:
    void OnMessage(const Message& m);
    void OnList(const Message& m);
    void OnProfession(const Message& m);
    void OnCorpsPage(const Message& m);
    void OnPrize(const Message& m);
    void Set(RankList list, int32_t version, std::vector<ZelkRankEntry> rows);
    void Asked(RankList list);
    void Answered(ZelkRankBoard& board);
    void Send(RankList list, int32_t version, std::string note);

    std::array<ZelkRankBoard, size_t(RankList::CorpsActivity) + 1> _boards;
};

}
