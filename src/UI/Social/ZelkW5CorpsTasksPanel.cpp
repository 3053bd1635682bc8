/*
 * Keeps the guild tasks panel in step with its module. Refresh compares a signature of the
 * module's state and calls Rebuild only when it differs; the countdowns have a signature of their
 * own, so a passing clock does not rebuild the rows. Rebuild chooses between a message and the
 * board, then fills rows, goal and side column. Presses go through Act, which runs the request and
 * forces a redraw, so waiting buttons show at once.
 */
#include "UI/Social/ZelkW5CorpsTasksPanel.h"

#include "Engine/Ui/ScrollView.h"
#include "Features/Season/ZelkTalvorCorps.h"
#include "Features/Social/ZelkGuild.h"
#include "UI/Season/TalvorCorpsTexts.h"
#include "UI/Season/TalvorTaskTexts.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using namespace Talvor;
using namespace Protocol::Game;
using TalvorCorpsTexts::Num;

namespace {

// 58 for the row and 4 of space, so 62 from one row to the next.
constexpr float RowStep = ZelkW5CorpsSlotRow::H + 4;

bool ResultIsFresh(const ZelkTalvorCorps& m) { return m.LastResultAge() < ZelkTalvorCorps::ResultSeconds; }

/// What stands in place of the board; empty when there is one.
std::string StateOf(const ZelkTalvorCorps& m, const TalvorCorpsInfo* info)
{
    // Without a state there are two cases: the request failed, or the answer is still awaited.
    if (!info)
        return TalvorTexts::T(m.Failed ? "ERR_TIMEOUT" : "LOADING");
    // The first match wins: when week and day turn together, only the week is mentioned. An empty
    // board is reported only when neither turns.
    return m.WeekTurning()       ? TalvorCorpsTexts::T("WEEK_TURNING")
           : m.DayTurning()      ? TalvorCorpsTexts::T("TURNING")
           : info->Board.empty() ? TalvorCorpsTexts::T("EMPTY")
                                 : "";
}

enum class SlotGroup { ToDeliver, Mine, Open, OfOthers, Delivered };    // in the order of the board

// The result is a sort key, so the order of the enumerators decides the order on screen. Delivered
// is tested first; otherwise one's own delivered tasks would stay among those still to do.
SlotGroup GroupOf(const TalvorCorpsSlotInfo& slot, uint32_t me)
{
    if (slot.State == TalvorCorpsSlotState::Delivered)
        return SlotGroup::Delivered;
    if (TalvorCorpsRules::IsMine(slot, me))
        return slot.State == TalvorCorpsSlotState::Done ? SlotGroup::ToDeliver : SlotGroup::Mine;
    return slot.TakenBy == 0 ? SlotGroup::Open : SlotGroup::OfOthers;
}

}

void ZelkW5CorpsTasksPanel::Act(const std::function<void(Module&)>& request)
{
    if (Module* const m = _module ? _module() : nullptr)
        request(*m);
    // Clearing the signature makes the Refresh below rebuild even if the request left no trace in
    // the values compared.
    _sig.Clear();
    Refresh();
}

void ZelkW5CorpsTasksPanel::OnSlot(uint8_t slot)
{
    // Decided at the press from the module's present board, not from the button's text: one's own
    // slot is delivered, any other is taken. A slot the module does not know also goes to Take.
    Act([slot](Module& m) {
        m.Slot(slot) && TalvorCorpsRules::IsMine(*m.Slot(slot), m.SelfRole()) ? m.Deliver(slot) : m.Take(slot);
    });
}

void ZelkW5CorpsTasksPanel::OnTier(uint8_t tier)
{
    Act([tier](Module& m) { m.ClaimTier(tier); });
}

// Sends the module's Refresh request; the panel's own Refresh only redraws.
void ZelkW5CorpsTasksPanel::OnRefresh() { Act(&Module::Refresh); }

void ZelkW5CorpsTasksPanel::Refresh()
{
    const Module* const m = _module ? _module() : nullptr;
    if (!m)
        return;
    const Social::ZelkGuild* const guild = _guild ? _guild() : nullptr;
    // Lists what a rebuild depends on, so a new input to the Fill methods must be added here or
    // its changes will not show. The member count is included because names come from the guild's
    // member list, which may fill after the board has arrived.
    _sig.Redraw(
        {m, m->Changes, m->DayTurning(), m->WeekTurning(), ResultIsFresh(*m), m->Rank(), guild ? guild->Members.size() : 0},
        [&] { Rebuild(*m, m->Info.get()); });

    const int64_t week = m->WeekLeft(), day = m->DayLeft();    // 0 without a state, and while it turns
    // Comes after the redraw on purpose: Rebuild clears this signature, so both countdowns are
    // written again whenever the state changes, even if the times left are the same.
    if (!_clockSig.Changed({week, day}))
        return;
    _weekLeft->SetText(m->Info && !m->WeekTurning() ? TalvorCorpsTexts::T("WEEK_LEFT", TalvorTaskTexts::Left(week)) : "");
    _dayLeft->SetText(m->Info && !m->DayTurning() ? TalvorCorpsTexts::T("DAY_LEFT", TalvorTaskTexts::Left(day)) : "");
}

void ZelkW5CorpsTasksPanel::Rebuild(const Module& m, const Info* info)
{
    const std::string state = StateOf(m, info);
    _state->SetActive(!state.empty());
    _stateText->SetText(state);
    // Without a state the goal, side and heading are hidden, so the message moves towards the
    // middle of the panel. With one it lies where the rows would be.
    ZelkW5Ui::PlaceTL(_state, info ? 0 : 124, info ? 218 : 145);
    // Offered only after a failure, and withdrawn while a new attempt is loading.
    _retry->Rect()->SetActive(!info && m.Failed && !m.Loading());
    for (const Ref<Box>& region : {_goal, _side, _boardHead})
        region->SetActive(info);
    _clockSig.Clear();
    // Runs before the early return, so that old rows are hidden when the state is gone.
    FillRows(m, info, state.empty());
    if (!info)
        return _boardSub->SetText("");

    FillGoal(m, *info);
    FillSide(m, *info);
    const auto free = std::ranges::count_if(info->Board, TalvorCorpsRules::IsFree);
    Write(_boardSub, TalvorCorpsTexts::T("BOARD_SUB", info->MyTakenToday, info->PerMember, free, info->Board.size()),
          TalvorCorpsRules::AtLimit(info) ? Th().txt2 : Th().txt);
}

void ZelkW5CorpsTasksPanel::FillGoal(const Module& m, const Info& info)
{
    const ZelkW5Theme& look = Th();
    const uint32_t most = TalvorCorpsRules::Max(&info), next = TalvorCorpsRules::Tiers(&info).Next;
    // A next tier of 0 means that none is left. The min keeps the unsigned difference from
    // wrapping: for a next tier at 500, 320 points leave 180, and 520 leave 0 instead of a huge
    // number.
    _points->SetText(next == 0 ? TalvorCorpsTexts::T("POINTS_ALL", Num(info.Points))
                               : TalvorCorpsTexts::T("POINTS", Num(info.Points), Num(most)) + " · "
                                     + TalvorCorpsTexts::T("NEXT", Num(next - std::min(next, info.Points))));
    SetBar(_bar, TalvorCorpsRules::Fill(&info), next == 0 ? look.jade : look.gold);
    const bool enough = info.MyContribution >= info.MinContribution;
    Write(_my,
          TalvorCorpsTexts::T("MY", Num(info.MyContribution)) + " · "
              + TalvorCorpsTexts::T(enough ? "MY_OK" : "MY_MIN", info.MinContribution),
          enough ? look.txt : look.txt2);

    // Sorted as a copy, since info is const, so that marks and cells run by tier number whatever
    // order the message had.
    std::vector<TalvorCorpsTier> tiers = info.Tiers;
    std::ranges::stable_sort(tiers, {}, &TalvorCorpsTier::Tier);
    for (size_t i = 0; i < Tiers.size(); i++) {
        // Cells without a tier are hidden; tiers beyond the number of cells are not drawn.
        _marks[i].Show(i < tiers.size());
        Tiers[i]->Rect->SetActive(i < tiers.size());
        if (i >= tiers.size())
            continue;
        const auto [tier, points] = tiers[i];
        // Both are made float to avoid whole-number division: a tier at 300 of 1200 points puts
        // its mark at 0.25 of the bar.
        _marks[i].Set(BarX, _barW, float(points) / float(most), TalvorCorpsTexts::T("MARK", tier, Num(points)),
                      TalvorCorpsRules::Bit(info.Reached, tier));
        // The tier's own number, which need not equal the index i, is what a claim must name.
        Tiers[i]->Tier = tier;
        Tiers[i]->Fill(&info, points, m.IsPending(TalvorCorpsOp::ClaimTier, tier), m.IsBusy(), m.WeekTurning(), m.DayTurning());
    }
}

void ZelkW5CorpsTasksPanel::FillSide(const Module& m, const Info& info)
{
    const ZelkW5Theme& look = Th();
    for (size_t i = 0; i < _top.size(); i++) {
        _top[i].Name->Box().SetActive(i < info.Top.size());
        _top[i].Value->Box().SetActive(i < info.Top.size());
        if (i >= info.Top.size())
            continue;
        const TalvorCorpsContributor& member = info.Top[i];
        // Places count from 1. A contributor sent without a name gets one from NameOf.
        Write(_top[i].Name, Base::Format("{0}. {1}", i + 1, member.Name.empty() ? NameOf(member.Role, &info) : member.Name),
              member.Role == m.SelfRole() ? look.jade : look.txt);
        _top[i].Value->SetText(Num(member.Points));
    }
    _topEmpty->Box().SetActive(info.Top.empty());

    // Whoever may manage the board keeps seeing the button after the refresh is used up, but
    // greyed by the usable test; others see it only while CanRefresh holds.
    const bool offered = TalvorCorpsRules::CanManageBoard(m.Rank()) || info.CanRefresh;
    SetButton(_refresh, {.shown = offered,
                         .usable = info.CanRefresh && !m.IsBusy() && !m.DayTurning(),
                         .text = TalvorCorpsTexts::T(m.IsPending(TalvorCorpsOp::Refresh, 0) ? "WAIT" : "REFRESH")});
    WriteOrHide(_refreshNote, offered ? TalvorCorpsTexts::T(info.CanRefresh ? "REFRESH_ONCE" : "REFRESHED") : "", look.txt2);

    const auto& last = m.LastResult();
    // last is read for the text only while the result is fresh, so the module must not report a
    // fresh age when it has no result.
    Write(_result, ResultIsFresh(m) ? TalvorCorpsTexts::Result(last->Op, last->Result, &info) : "",
          last && last->Result == TalvorCorpsResult::Ok ? look.jade : look.cinnabar);
    ZelkW5Ui::PlaceTL(&_result->Box(), 12, offered ? ResultY : RefreshY);
}

void ZelkW5CorpsTasksPanel::FillRows(const Module& m, const Info* info, bool listed)
{
    const uint32_t me = m.SelfRole();
    std::vector<TalvorCorpsSlotInfo> slots = listed ? info->Board : std::vector<TalvorCorpsSlotInfo>();
    // Orders by group, then by slot number within it: one's own finished slot 5 comes before one's
    // own unfinished slot 2.
    std::ranges::stable_sort(slots, {},
                             [me](const TalvorCorpsSlotInfo& slot) { return std::pair(GroupOf(slot, me), slot.Slot); });
    // Rows are added but not removed. A shorter board hides the surplus, and a longer one later
    // uses them again.
    while (_rows.size() < slots.size())
        _rows.push_back(ZelkW5CorpsSlotRow::Create(_content, _rows.size(), _listW - 4, [this](uint8_t slot) { OnSlot(slot); }));
    for (size_t i = 0; i < _rows.size(); i++) {
        _rows[i]->Rect->SetActive(i < slots.size());
        if (i >= slots.size())
            continue;
        const bool pending =
            m.IsPending(TalvorCorpsOp::Take, slots[i].Slot) || m.IsPending(TalvorCorpsOp::Deliver, slots[i].Slot);
        // Positions grow downwards as negative numbers: the third row lies at -(2 + 124) = -126.
        _rows[i]->Rect->SetPosition({0, -(2 + RowStep * float(i))});
        // The lambda borrows local variables, which is enough because Fill calls it and does not
        // store it.
        _rows[i]->Fill(info, slots[i], me, [&](uint32_t role) { return NameOf(role, info); }, pending, m.IsBusy());
    }
    // Three rows need 4 + 186 = 190; an empty board keeps a height of 4.
    _content->SetHeight(4 + RowStep * float(slots.size()));
}

std::string ZelkW5CorpsTasksPanel::NameOf(uint32_t role, const Info* info) const
{
    // The member list comes first, then the contributors sent with the board. If neither has a
    // name, the role number stands in, as in #123.
    if (const Social::ZelkGuild* const guild = _guild ? _guild() : nullptr)
        for (const CorpsMemberInfo& member : guild->Members)
            if (member.RoleId == role && !member.Name.empty())
                return member.Name;
    for (size_t i = 0; info && i < info->Top.size(); i++)
        if (info->Top[i].Role == role && !info->Top[i].Name.empty())
            return info->Top[i].Name;
    return "#" + std::to_string(role);
}

std::vector<Ref<ZelkW5CorpsSlotRow>> ZelkW5CorpsTasksPanel::Rows() const
{
    // Works on a copy, so the hidden rows stay in _rows for later use.
    std::vector<Ref<ZelkW5CorpsSlotRow>> shown = _rows;
    std::erase_if(shown, [](const Ref<ZelkW5CorpsSlotRow>& row) { return !IsOn(row->Rect); });
    return shown;
}

Ref<ZelkW5CorpsSlotRow> ZelkW5CorpsTasksPanel::Row(uint8_t slot) const
{
    // Hidden rows keep the Slot of their last Fill, so without the test for being shown an old row
    // could be found.
    const auto row =
        std::ranges::find_if(_rows, [&](const Ref<ZelkW5CorpsSlotRow>& each) { return IsOn(each->Rect) && each->Slot == slot; });
    return row == _rows.end() ? nullptr : *row;
}

std::vector<std::string> ZelkW5CorpsTasksPanel::TopRows() const
{
    std::vector<std::string> rows;
    for (const TopRow& row : _top)
        if (const std::string name = TextOf(row.Name); !name.empty())
            rows.push_back(name + " " + row.Value->Text());
    return rows;
}

void ZelkW5CorpsTasksPanel::ScrollBoard(float position) const { _scroll->SetVerticalPosition(position); }

}
