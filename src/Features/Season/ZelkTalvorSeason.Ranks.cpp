/*
 * Pages through the season's rankings, one request at a time, with a separate state for each list.
 * RequestRank marks the list as loading, and OnRank or TimeOutRank ends that wait. _rankList names
 * the list the open request belongs to.
 */
#include "Features/Season/ZelkTalvorSeason.h"
#include "Protocol/Game/Core/ArchiveWriter.h"

namespace Zelk::Talvor {

using namespace Protocol::Game;
using Base::Format;

bool ZelkTalvorSeason::RequestRank(uint8_t list, uint8_t page)
{
    if (list < TalvorSeasonList::Battlefield || list > TalvorSeasonList::Profession || page >= TalvorSeasonRules::MaxPages
        || !Enabled())
        return false;
    // The new request takes the place of the old one, so the old list would otherwise stay loading
    // for good.
    if (_rank)
        Rank(_rankList).Loading = false;    // its answer will be ignored
    RankState& state = Rank(_rankList = list);
    state.PageNo = page;
    state.Loading = true;
    state.Failed = false;
    Version++;
    Ask(_rank, TalvorSeasonOp::Ranking, Format("talvor: sezon sıralaması {0} sayfa {1}", list, page),
        ArchiveExtensions::Pack(list, page, uint8_t(0)));
    Raise();
    return true;
}

void ZelkTalvorSeason::OnRank(const SPackMessage& m)
{
    // Only the latest request counts; a slow answer to an earlier page must not overwrite the one
    // now wanted.
    if (!_rank.AnsweredBy(m))
        return Ev(Format("14962 eski cevap (istek {0}) yok sayıldı", m.Para2));
    Rank(_rankList).Loading = false;    // even if the answer names another list
    // An answer that names no list belongs to the list asked for.
    const uint8_t list = uint8_t(m.Para3) ? uint8_t(m.Para3) : _rankList;
    RankState& state = Rank(list);
    state.Loading = state.Failed = false;
    state.Result = m.Para1;
    if (m.Para1 == TalvorSeasonResult::Unavailable && m.Data.empty()) {
        SwitchOff();
        Ev("14962 {1} → sezon kapalı");
        return Raise();
    }
    // Any failure empties the page, so old rows don't stand beside a new result.
    state.Page = m.Para1 == TalvorSeasonResult::Ok ? TalvorSeasonMessages::ParseRanking(m) : std::nullopt;
    if (const auto& page = state.Page) {
        state.PageNo = page->Page;
        Ev(Format("14962 liste {0} sayfa {1}: {2} satır, toplam {3}, sıram {4} puanım {5}", list, page->Page, page->Rows.size(),
                  page->Total, page->MyRank, page->MyScore));
    } else {
        Ev(Format("14962 liste {0}: sonuç {1}", list, m.Para1));
    }
    Version++;
    Raise();
}

bool ZelkTalvorSeason::TimeOutRank()
{
    if (!TimedOut(_rank))
        return false;
    Rank(_rankList).Loading = false;
    Rank(_rankList).Failed = true;
    Version++;
    return true;
}

}
