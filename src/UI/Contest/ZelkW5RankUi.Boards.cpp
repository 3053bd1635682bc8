/*
 * Chooses, requests and displays the rank lists. ListOf turns the current view into a list,
 * RequestView asks the server for it, and ShowList puts the right board on the page and calls
 * Redraw, which sets the row count and the player's own place. Cell texts are not prepared there:
 * BindRow has WriteCells write one row into the shared _cells and copies it to the labels.
 * Reputation comes from another source and is drawn from _repRows, a sorted copy taken in Redraw.
 */
#include "UI/Contest/ZelkW5RankUi.h"
#include "Base/LocalTime.h"
#include "Base/Text.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Running.h"
#include "Features/Social/ZelkGuild.h"
#include "Game/Modules/ZelkServerClock.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Protocol/Game/World/SoldierInitData.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/W5Kit/ZelkW5LongList.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using namespace Protocol::Game;
using Zelk::Rank::RankList;
using Zelk::Rank::ZelkRank;
using Zelk::Rank::ZelkRankEntry;

namespace {

constexpr uint32_t OwnPlaceText = 92470, UnlistedText = 32966, RenownText = 94740;
constexpr size_t RenownRows = 20;

// A negative index becomes a huge one through the cast and, like any other index past the end,
// gives 0, which Words turns into an empty text.
uint32_t ClassTextId(int32_t list)
{
    return size_t(list) < ZelkW5RankUi::ClassId.size() ? ZelkW5RankUi::ClassId[size_t(list)] : 0;
}

// League 3 gives 92838. From 5 on the id stays at 92840, and a negative league ends there too,
// since it is huge once unsigned.
uint32_t LeagueTextId(int32_t league) { return 92835 + std::min(uint32_t(league), 5u); }

// Places 1 to 3 have a title each, the rest of the first ten share one: 2 gives 94732, 7 gives
// 94736 and 11 gives 94738.
uint32_t PvpTitleId(int32_t place)
{
    constexpr uint32_t Podium[] = {94730, 94732, 94734}, TopTen = 94736, Others = 94738;
    return place >= 1 && place <= 3 ? Podium[place - 1] : place < 11 ? TopTen : Others;
}

// Names the lists that reach the last branch of RequestView. CorpsActivity is dealt with before
// that, so the final case can only be CorpsPower.
std::string EnumName(RankList list)
{
    if (ZelkRank::IsProf(list))
        return Base::Format("Prof{0}", ZelkRank::ProfIndex(list));
    return list == RankList::Level ? "Level" : list == RankList::Pk ? "Pk" : "CorpsPower";
}

}

std::string ZelkW5RankUi::ClassText(int32_t profession) { return Tx(ClassTextId(RankProfession::IndexOf(profession))).Shown(); }

std::string ZelkW5RankUi::League(int32_t league) { return Tx(LeagueTextId(league)).Shown(); }

std::string ZelkW5RankUi::PvpTitle(int32_t place) { return Tx(PvpTitleId(place)).Shown(); }

std::string ZelkW5RankUi::Date(int64_t unixSeconds)
{
    // A time of zero or less counts as not set and leaves the cell empty.
    if (unixSeconds < 1)
        return "";
    const Base::DateTime local = Base::ToLocal(Game::ZelkServerClock::FromUnix(unixSeconds));
    return Base::Format("{0}-{1}-{2}", local.Year(), local.Month(), local.Day());
}

Markup ZelkW5RankUi::Num(uint32_t id, int64_t value)
{
    // The number is put into the raw text before the markup is parsed, so the placeholder is still
    // there to be found.
    return Game::ZelkTexts::Format(Base::Replace(ZelkW5Wording::Raw(id), "%d", std::to_string(value)));
}

// ---- what a view shows

std::optional<RankList> ZelkW5RankUi::ListOf(View v) const
{
    switch (v) {
    case View::Level: return RankList::Level;
    case View::DragonTiger: return RankList::Pk;
    // Without a chosen class there is no list, so no rows are read and no request goes out.
    case View::ProfLevel: return ProfIndex() < 0 ? std::nullopt : std::optional(ZelkRank::ProfList(ProfIndex()));
    case View::CorpsActivity: return RankList::CorpsActivity;
    case View::CorpsPower: return RankList::CorpsPower;
    default: return std::nullopt;
    }
}

// The span owns nothing, so callers ask again rather than keep it. Guild activity comes in pages,
// of which only the first is read.
std::span<const ZelkRankEntry> ZelkW5RankUi::Rows(View v) const
{
    if (!Rank() || !ListOf(v))
        return {};
    return v == View::CorpsActivity ? Rank()->Page(RankList::CorpsActivity, 1, ZelkRank::CorpsPageSize)
                                    : Rank()->Rows(*ListOf(v));
}

std::vector<ReputationRankRow> ZelkW5RankUi::RepRows()
{
    std::vector<ReputationRankRow> rows = Repute() ? Repute()->ReputationRank : std::vector<ReputationRankRow>();
    // Sorted on a copy; the stable sort leaves equal ranks in the order they arrived. Then 35 rows
    // are cut to 20, while 7 stay 7.
    std::ranges::stable_sort(rows, {}, &ReputationRankRow::Rank);
    rows.resize(std::min(rows.size(), RenownRows));
    return rows;
}

int32_t ZelkW5RankUi::RowTotal(View v) const { return int32_t(v == View::Reputation ? RepRows().size() : Rows(v).size()); }

void ZelkW5RankUi::RequestView(View v)
{
    // ProfMoney requests the Pk list although ListOf gives it none, so the view itself has no
    // rows. In the last branch a request is skipped while GapLeft is above zero; the two branches
    // before it have no such check here.
    const std::optional<RankList> list = v == View::ProfMoney ? RankList::Pk : ListOf(v);
    if (v == View::Reputation && Repute()) {
        Call("RequestReputationRank");
        ZelkNotice::Tell("sıralama", Repute()->RequestReputationRank());
    } else if (v == View::CorpsActivity && Rank()) {
        Call("RequestCorpsPage(1)");
        ZelkNotice::Tell("sıralama", Rank()->RequestCorpsPage(1));
    } else if (list && Rank() && Rank()->GapLeft(*list) <= 0) {
        Call(Base::Format("Request({0})", EnumName(*list)));
        ZelkNotice::Tell("sıralama", Rank()->Request(*list));
    }
}

void ZelkW5RankUi::ShowList(bool request)
{
    constexpr size_t PowerHead = 3, ActivityHead = 4;    // they share a column
    const View v = CurrentView();
    for (const ListLay& board : _lists)
        board.holder->SetActive(&board == ShownBoard());
    // A board is shared between pages, so its holder moves to the page now shown. It is placed
    // after the change of parent because the position counts from the parent's corner.
    if (const Ref<UI::Box> holder = ShownBoard() ? ShownBoard()->holder : nullptr;
        holder && holder->Parent() != PageRect(CurrentPage)) {
        holder->MyNode().SetParent(&PageRect(CurrentPage)->MyNode());
        ZelkW5Ui::PlaceTL(holder, CurrentPage == Page::Sinif ? M::ClassSubX : M::SubX, M::SubY);
    }
    if (LayOf(v) == Lay::Corps) {
        ShownBoard()->heads[PowerHead]->MyNode().SetActive(v == View::CorpsPower);
        ShownBoard()->heads[ActivityHead]->MyNode().SetActive(v == View::CorpsActivity);
    }
    if (request)
        RequestView(v);
    // Only a fresh request resets the scroll position; a mere redraw leaves the player where they
    // were reading.
    if (request && ShownBoard())
        ListScroll()->SetVerticalPosition(1);
    _words.clear();    // the language may be another
    Redraw();
}

void ZelkW5RankUi::Redraw()
{
    const View v = CurrentView();
    _dirty = false;
    if (v == View::Reputation) {
        // Has to come before SetCount below, as rows bound from then on read _repRows.
        _repRows = RepRows();
        _repNum->SetText(ZelkW5Wording::Stretch(Num(RenownText, Repute() ? std::max(Repute()->Reputation, 0) : 0), TextStretch));
        SetCaption(_enterCap, InPvpScene() ? "SR_Pvp_Leave" : "SR_Pvp_Enter");
    }
    if (ShownBoard())
        ShownBoard()->list->SetCount(RowTotal(v));
    // MyLabel is more than a getter: it records the view shown and uses up the _replied mark, so
    // call it once per redraw.
    _my->SetText(MyLabel(v));
}

// ---- rows

const std::string& ZelkW5RankUi::Words(uint32_t id)
{
    // One lookup both finds and adds a word; id 0 stays empty. WriteCells holds views of several
    // words at once, so _words must be a container that does not move its entries when one is
    // added.
    const auto [known, isNew] = _words.try_emplace(id);
    if (isNew && id)
        known->second = Tx(id).Shown();
    return known->second;
}

size_t ZelkW5RankUi::WriteCells(int32_t index)
{
    using std::to_string;
    // The texts may be temporaries, since they are copied into _cells before the call's full
    // expression ends. The result is the number of cells written; anything beyond it is left over
    // from an earlier row.
    const auto write = [this](std::initializer_list<std::string_view> texts) {
        std::ranges::copy(texts, _cells.begin());
        return texts.size();
    };
    const View v = CurrentView();
    if (v == View::Reputation && size_t(index) < _repRows.size()) {
        const ReputationRankRow& row = _repRows[size_t(index)];
        return write({to_string(row.Rank), row.Name, to_string(row.Level),
                      Words(ClassTextId(RankProfession::IndexOf(row.Profession))), Words(PvpTitleId(row.Rank)),
                      to_string(row.Value)});
    }
    // Also catches a reputation index past the end, because Rows is empty for that view.
    if (size_t(index) >= Rows(v).size())
        return 0;
    const ZelkRankEntry& entry = Rows(v)[size_t(index)];
    const std::string place = to_string(entry.Rank);
    // The general list takes the class from each entry, the class list from the class chosen, as
    // its rows all belong to it.
    if (v == View::Level || v == View::ProfLevel)
        return write({place, entry.Name, to_string(entry.Level),
                      Words(ClassTextId(v == View::Level ? RankProfession::IndexOf(entry.Pro) : ProfIndex())),
                      Words(ZelkRank::TitleTextId(*ListOf(v), entry.Rank))});
    if (v == View::DragonTiger) {
        // The pointer form of any_cast gives null if the entry holds another type; the win column
        // is then empty and the league counts as 0.
        const auto* fighter = std::any_cast<RankDragonTigerRow>(&entry.Raw);
        const size_t count = write(
            {place, entry.Name, fighter ? to_string(fighter->Win) + "/" + to_string(fighter->Lose) : "", to_string(entry.Value)});
        // The league joins the last cell instead of getting its own: a value of 1500 becomes "1500
        // - " and the league's name. Wins and losses of 7 and 2 read "7/2".
        _cells[count - 1].append(" - ").append(Words(LeagueTextId(fighter ? fighter->League : 0)));
        return count;
    }
    const auto* guild = std::any_cast<CorpsPageRow>(&entry.Raw);
    // The founder is shown when the entry came as a guild page row, otherwise the leader.
    return write({place, entry.Name, guild ? guild->Founder : entry.Leader, to_string(entry.Value), Date(entry.Time)});
}

void ZelkW5RankUi::BindRow(const ZelkW5Cells& row, int32_t index)
{
    const size_t count = WriteCells(index);
    // Labels past the count are blanked, so a row used again keeps nothing from its last content,
    // and an index out of range clears it.
    for (size_t i = 0; i < row.Labels.size(); i++)
        row.Labels[i]->SetText(i < count ? _cells[i] : std::string_view());
}

std::vector<std::string> ZelkW5RankUi::RowCells(int32_t index) { return {_cells.begin(), _cells.begin() + WriteCells(index)}; }

// ---- the own place

Markup ZelkW5RankUi::MyRank(View v) const
{
    if (v == View::None)
        return {};
    int32_t place = 0;
    if (v == View::Reputation) {
        // An id of 0 means the player is not known yet and is never accepted as a match. The
        // search covers the twenty rows of RepRows, so a player further down reads as unlisted.
        const uint32_t self = Link() && Link()->SelfInit ? Link()->SelfInit->IdCard : 0;
        const std::vector<ReputationRankRow> rows = RepRows();
        const auto own = std::ranges::find(rows, self, &ReputationRankRow::Gid);
        place = self && own != rows.end() ? own->Rank : 0;
    } else if (Rank() && ListOf(v)) {
        const ZelkRankEntry* own = Rank()->MyRank(*ListOf(v), Systems::Running<Social::ZelkGuild>()->CorpsId);
        place = own ? own->Rank : 0;
    }
    return place > 0 ? Num(OwnPlaceText, place) : Tx(UnlistedText);
}

Markup ZelkW5RankUi::MyLabel(View v)
{
    if (CurrentPage == Page::Pvp)
        return MyRank(v);
    // The exchange stores the new pair and compares the old one, so isNew is true just once after
    // a change of view or page.
    const bool isNew = std::exchange(_shown, std::pair(v, CurrentPage)) != std::pair(v, CurrentPage);
    // Taken out before the condition below, so the mark is cleared even when the label is not
    // rewritten.
    const bool replied = std::exchange(_replied, false);
    // As in the legacy client, the guild's place goes to the label of the class page, and the arena's stays as it was found.
    if (v != View::None && (isNew || (replied && v != View::DragonTiger)))
        _myPage[size_t(CurrentPage == Page::Veldran ? Page::Sinif : CurrentPage)] = MyRank(v);
    return _myPage[size_t(CurrentPage)];
}

// ---- what is seen

int32_t ZelkW5RankUi::RowCount() const { return ShownBoard() ? ShownBoard()->list->Count() : 0; }

// Goes through RowCells and so overwrites _cells; nothing may rely on their content across this
// call.
std::string ZelkW5RankUi::RowView(int32_t i) { return i < RowCount() ? Base::Join(RowCells(i), "|") : ""; }

Ref<Box> ZelkW5RankUi::RowRect(int32_t i) const { return ShownBoard() ? ShownBoard()->list->RowRect(i) : nullptr; }

Ref<Box> ZelkW5RankUi::ListRect() const { return ShownBoard() ? UI::Box::Of(ShownBoard()->list->MyNode()) : nullptr; }

Ref<Engine::Ui::ScrollView> ZelkW5RankUi::ListScroll() const { return ShownBoard() ? ShownBoard()->list->Scroll : nullptr; }

std::string ZelkW5RankUi::HeadView() const
{
    std::vector<std::string> names;
    for (const Ref<UI::Label>& head : ShownBoard() ? std::span(ShownBoard()->heads) : std::span<const Ref<UI::Label>>())
        if (head->MyNode().Active())
            names.push_back(IdOf(head));
    return Base::Join(names, "|");
}

}
