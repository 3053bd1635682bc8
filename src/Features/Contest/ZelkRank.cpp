#include "Features/Contest/ZelkRank.h"

#include "Protocol/Game/Contest/RankMessages.h"

namespace Zelk::Rank {

using namespace Protocol::Game;

bool ZelkRank::RequestCorpsPage(int32_t page, std::string& why)
{
    why = !Link.InWorld ? "oyunda değil" : page < 1 ? "sayfa 1'den başlar" : "";
    if (!why.empty())
        return false;
    Board(RankList::CorpsActivity).Pending = true;
    Link.Raw(FmiCmd::FMI_CTOS_ER_CORPS_OP_MSG, CorpsOp::AllCorpsPage, uint16_t(std::min<int32_t>(page, UINT16_MAX)), None, {},
             Base::Format("lonca etkinlik sayfası {0} (4685 {{44}})", page));
    return true;
}

void ZelkRank::OnEvent(const Net::NetEvent& e)
{
    const SPackMessage* m = Is(e, FmiCmd::FMI_STOC_CORPS_OP_MSG);
    if (!m || m->Para1 != CorpsMessages::Succeed || m->Para2 != CorpsOp::AllCorpsPage)
        return;
    const auto page = RankMessages::ParseCorpsPage(m->Data);
    ZelkRankBoard& board = Board(RankList::CorpsActivity);
    board.Rows.clear();
    for (const CorpsPageRow& row : page.Rows)
        board.Rows.push_back({row.Index, row.CorpsId, row.Name, row.Level, row.Activity, row.Leader, row.CreateTime, row.Members,
                              row.MaxMembers, row});
    std::ranges::stable_sort(board.Rows, {}, &ZelkRankEntry::Rank);
    board.CurrentPage = page.Version;
    board.TotalPages = m->Para3 == None ? 0 : m->Para3;
    board.Pending = false;
    Ev(Base::Format("13839 {{0, 44, {0}}} lonca etkinlik sayfası {1}: {2} satır", board.TotalPages, board.CurrentPage,
                    board.Rows.size()));
    ListChanged.Raise(RankList::CorpsActivity);
}

}
