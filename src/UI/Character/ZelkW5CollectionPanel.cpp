/*
 * Draws the collection panel from the current data and handles the choice of tab, category and
 * item. Update compares a key of everything the picture depends on and calls Redraw when it
 * differs, while selections call Redraw directly. Redraw switches the views by load state, draws
 * the titles or the grid, and then the preview. That order matters, because drawing a list also
 * repairs a selection that is no longer in it. The methods at the end read back what is shown, for
 * checks.
 */
#include "UI/Character/ZelkW5CollectionPanel.h"

#include "Base/Find.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Character/ZelkTitles.h"
#include "Features/Season/TalvorCollectionRules.h"
#include "Features/Season/ZelkTalvorCollection.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using Protocol::Game::TalvorCatalogItem;
using Protocol::Game::TalvorCatalogTitle;
namespace Data = Talvor::TalvorCollectionData;
namespace Texts = TalvorCollectionTexts;

namespace {

constexpr Color Gray(float light, float alpha) { return {light, light, light, alpha}; }

template <typename View>
const View* WithId(std::span<const View> views, uint16_t id)
{
    return Base::FindBy(views, &View::Id, id);
}

bool IsCut(const Label& label)
{
    // A label that neither wraps nor limits its overflow runs past its box, so its width is
    // measured here as well. Half a unit is tolerated: in a box of 100, a text of 100.4 passes and
    // one of 101 counts as cut.
    const bool unbounded = !label.Style().Wrap && label.Style().Overflow == Engine::Ui::Overflow::Show;
    return label.CutOff() || (unbounded && label.PreferredWidth() > label.Box().Width() + 0.5f);
}

}

// ---- Choosing

void ZelkW5CollectionPanel::ShowSub(int k) { _tabs->Select(k); }

void ZelkW5CollectionPanel::SelectCategory(std::string_view key)
{
    _cat = key;
    // Id 0 is in no listing, so the redraw picks the first title of the new category.
    Select(TabTitles, 0);
    // Comes after the redraw, which gives the content its new height; 1 is the top.
    _listScroll->SetVerticalPosition(1);
}

void ZelkW5CollectionPanel::SelectTitle(uint16_t id)
{
    // Cleared before Select, which redraws at once and would otherwise show the old timeout beside
    // the newly chosen title.
    _titleTimedOut = false;
    Select(TabTitles, id);
}

void ZelkW5CollectionPanel::Select(int tab, uint16_t id)
{
    _selected[size_t(tab)] = id;
    Redraw();
}

void ZelkW5CollectionPanel::ScrollGrid(float v) { _gridScroll->SetVerticalPosition(v); }

void ZelkW5CollectionPanel::ClickRetry()
{
    if (Collection* const m = _module())
        m->RequestInfo();
}

// ---- Drawing

void ZelkW5CollectionPanel::Update()
{
    constexpr float TimesRunDownEvery = 30;
    // Runs before the key is built, so that a wait which ends now is drawn in this same pass.
    SettleTitle();
    const Collection* const m = _module();
    const TitleModule* const titles = _titles();
    // Holds what the drawing reads, with -1 for a missing module. The age test flips when an
    // answer expires, and the redraw then removes its text. The time is divided by 30 and cut to a
    // whole number, so 59 seconds give 1 and 60 give 2, which refreshes remaining times twice a
    // minute. Anything new that the drawing depends on has to be added here, or it will show up
    // late.
    _drawn.Redraw({{m ? m->Version : -1, m ? int32_t(m->Changes) : -1, m && m->LastResultAge() < Collection::ResultSeconds,
                    titles ? titles->ListUpdates : -1, titles ? titles->Main() : -1, titles ? titles->Jh() : -1, _wait.Id,
                    _titleTimedOut, Data::PlatVisible, int32_t(Engine::Time::Real() / TimesRunDownEvery), bool(_portraitOf())}},
                  [this] { Redraw(); });
}

// Three states: without a module there is no status text and no retry; without Info the loading or
// timeout text appears, with retry after a failure; with Info the views are drawn.
void ZelkW5CollectionPanel::Redraw()
{
    const Collection* const m = _module();
    const bool ready = m && m->Info;
    WriteOrHide(_status, m && !ready ? TalvorTexts::T(m->Failed ? "ERR_TIMEOUT" : "LOADING") : "", _status->Color());
    _retry->Rect()->SetActive(m && !ready && m->Failed);
    _titlesView->SetActive(ready && _tab == TabTitles);
    _grid->SetActive(ready && _tab != TabTitles);
    _preview->SetActive(ready);
    _count->SetText(ready ? TalvorCollectionTexts::T("COUNT", m->Info->Collection) : "");
    // The drawing methods below use Info without checking it again.
    if (!ready)
        return;
    _tab == TabTitles ? DrawTitles(*m) : DrawGrid(*m);
    // After the list, because DrawTitles and DrawGrid may still change the selection that the
    // preview reads.
    DrawPreview(*m);
}

void ZelkW5CollectionPanel::DrawCategories(const Collection& m)
{
    for (const CatRow& row : _cats) {
        const auto [owned, total] = Talvor::TalvorCollectionRules::Count(m.Info.get(), row.Key);
        const bool chosen = row.Key == _cat;
        row.Count->SetText(TalvorCollectionTexts::T("CAT_COUNT", owned, total));
        // Unchosen rows keep an invisible ground. A chosen one shows its art in the default
        // colour, or a gold tint where there is no art.
        row.Ground->SetColor(!chosen ? Color{1, 1, 1, 0} : row.Ground->Sprite() ? Color{} : Th().goldHi.WithAlpha(0.18f));
        // Being chosen outranks being empty for the name, while the icon of a category without
        // titles stays grey either way.
        row.Name->SetColor(chosen ? Th().goldHi : total == 0 ? Th().txt3 : Th().txt);
        row.Icon->SetColor(total == 0 ? Gray(0.5f, 0.7f) : Color{});
    }
}

void ZelkW5CollectionPanel::DrawTitles(const Collection& m)
{
    DrawCategories(m);
    const auto listed = Talvor::TalvorCollectionRules::TitlesOf(m.Info.get(), _cat);
    // A reference, so the repair below changes the panel's own selection. If the selected title is
    // not in this category, the first one takes its place, or 0 if there is none.
    uint16_t& selected = _selected[TabTitles];
    if (std::ranges::none_of(listed,
                             [&](const Talvor::TalvorCollectionRules::ListedTitle& each) { return each.Title.Id == selected; }))
        selected = listed.empty() ? 0 : listed.front().Title.Id;
    _rows.Show(listed.size(), [&](TitleRowView& row, size_t i) { DrawRow(row, listed[i].Title); });
    // Uses the pitch by which MakeRow places the rows: 7 titles need 64 * 7 = 448. An empty list
    // keeps a height of 10.
    _listContent->SetHeight(std::max(10.0f, RowPitch() * float(listed.size())));
    WriteOrHide(_empty, !listed.empty() ? "" : TalvorCollectionTexts::T(_cat == "season" ? "EMPTY_SEASON" : "EMPTY"),
                _empty->Color());
}

void ZelkW5CollectionPanel::DrawRow(TitleRowView& row, const TalvorCatalogTitle& title) const
{
    const TitleModule* const titles = _titles();
    const int32_t slot = TitleModule::SlotOfId(title.Id);
    const bool counting = !title.Owned && title.Target > 0;
    // The row's press handler reads this Id, so it must be set at each draw.
    row.Id = title.Id;
    row.Owned = title.Owned;
    Write(row.Name, Texts::TitleName(title.Id), title.Owned ? Th().goldHi : Th().txt2);
    row.Slot->SetText(slot < 0 ? "" : TalvorCollectionTexts::T(slot == 0 ? "SLOT_HONOR" : "SLOT_POLITIC"));
    row.Cond->SetText(Texts::Condition(title.Id));
    SetDrawn(row.Icon, TalvorLookArt::CategoryIcon(Data::CategoryOf(title.Id), /*small*/ false));
    row.Icon->SetColor(title.Owned ? Color{} : Gray(0.32f, 0.85f));
    row.Lock->SetEnabled(!title.Owned);
    BoxOf(row.Bar)->SetActive(counting);
    // Set even while the bar is hidden, so a reused row does not keep the share of its former
    // title.
    row.Bar->Set(Talvor::TalvorCollectionRules::Share(&title), /*instant*/ true);
    row.Selection->SetEnabled(title.Id == _selected[TabTitles]);

    if (!title.Owned)
        return Write(row.State, counting ? Texts::Progress(&title) : TalvorCollectionTexts::T("ST_LOCKED"), Th().txt2);
    const std::string left = TimeLeft(titles, title.Id);
    // Worn comes first, then the remaining time, and plain ownership is named when no time runs.
    Write(row.State,
          titles && titles->Wears(title.Id) ? TalvorCollectionTexts::T("ST_WORN")
          : left.empty()                    ? TalvorCollectionTexts::T("ST_OWNED")
                                            : left,
          Th().jade);
}

void ZelkW5CollectionPanel::DrawGrid(const Collection& m)
{
    const auto items = _tab == TabFrames ? Talvor::TalvorCollectionRules::Frames(m.Info.get())
                                         : Talvor::TalvorCollectionRules::Badges(m.Info.get());
    const auto listed = [&](uint16_t id) { return std::ranges::count(items, id, &TalvorCatalogItem::Id) > 0; };
    const uint16_t worn = m.Equipped(uint8_t(_tab));
    // A selection that is not listed falls back to the worn item, then to the first one, and to 0
    // for an empty list.
    if (uint16_t& selected = _selected[size_t(_tab)]; !listed(selected))
        selected = listed(worn) ? worn : items.empty() ? 0 : items.front().Id;
    // Both pools place their cells in the same content box, so the other kind must be emptied
    // first. Cells relies on this too when it decides which pool is in use.
    Grid(_tab == TabFrames ? TabBadges : TabFrames).Show(0, [](Cell&, size_t) {});
    Grid(_tab).Show(items.size(), [&](Cell& cell, size_t i) { DrawCell(cell, items[i], items[i].Id == worn); });
    // Adding 2 rounds the division up: 7 items make 9 / 3 = 3 lines, for badges off phones 142 * 3
    // + 4 = 430.
    _gridContent->SetHeight(std::max(10.0f, CellHeight(_tab) * float((items.size() + 2) / 3) + 4));
}

void ZelkW5CollectionPanel::DrawCell(Cell& cell, const TalvorCatalogItem& item, bool worn) const
{
    cell.Id = item.Id;
    cell.Owned = item.Owned;
    // Stays null for an id without a definition, and is then passed on as null to SourceShort.
    const Talvor::TalvorLookSource* source = nullptr;
    if (cell.Frame) {
        cell.Frame->Set(item.Id, 0);
        cell.Frame->Dim(!item.Owned);
        source = Data::Frame(item.Id) ? &Data::Frame(item.Id)->source : nullptr;
    } else {
        SetDrawn(cell.Badge, TalvorLookArt::BadgeSprite(Data::Badge(item.Id), /*small*/ false));
        cell.Badge->SetColor(item.Owned ? Color{} : Gray(0.3f, 0.85f));
        source = Data::Badge(item.Id) ? &Data::Badge(item.Id)->source : nullptr;
    }
    cell.Lock->SetEnabled(!item.Owned);
    cell.Selection->SetEnabled(item.Id == _selected[cell.Kind]);
    Write(cell.Name, cell.Frame ? Texts::FrameName(item.Id) : Texts::BadgeName(item.Id), item.Owned ? Th().goldHi : Th().txt2);
    Write(cell.State,
          worn         ? TalvorCollectionTexts::T("ST_WORN")
          : item.Owned ? TalvorCollectionTexts::T("ST_OWNED")
                       : Texts::SourceShort(source),
          worn || item.Owned ? Th().jade : Th().txt2);
    // Must follow the writing of the name, whose height it measures. Off phones, where the name's
    // box is 34 high, a name of 30 puts the state 31 below the name's top; less than 16 counts as
    // 16, and a longer name is held at the box height.
    ZelkW5Ui::PlaceTL(BoxOf(cell.State), 4,
                      CellNameY(cell.Kind) + std::clamp(cell.Name->PreferredHeight(), 16.0f, cell.Name->Box().Height()) + 1);
}

std::string ZelkW5CollectionPanel::CountTip() const
{
    const Collection* const m = _module();
    if (!m || !m->Info)
        return {};
    // The order must match the reward's kind, which is the index here. A kind outside the array
    // makes at() throw instead of reading past its end.
    constexpr std::array NameOf{Texts::TitleName, Texts::FrameName, Texts::BadgeName};    // by kind
    const auto next = Talvor::TalvorCollectionRules::NextReward(m->Info.get());
    return TalvorCollectionTexts::T("COUNT_TIP", m->Info->Collection) + "\n"
           + (next ? TalvorCollectionTexts::T("NEXT", next->Needed, NameOf.at(next->Kind)(next->Id))
                   : TalvorCollectionTexts::T("NEXT_NONE"));
}

// ---- For checks

std::string ZelkW5CollectionPanel::Read(const Ref<Label>& label) { return ZelkW5Pieces::TextOf(label); }
std::string ZelkW5CollectionPanel::ReadIfOn(const Ref<Label>& label) { return TextIfSeen(label); }
bool ZelkW5CollectionPanel::RetryShown() const { return IsSeen(_retry->Rect()); }

std::string ZelkW5CollectionPanel::CategoryCount(std::string_view key) const
{
    const auto row = std::ranges::find(_cats, key, &CatRow::Key);
    // An unknown key gives an empty text.
    return row == _cats.end() ? "" : Read(row->Count);
}

std::span<const ZelkW5CollectionPanel::Cell> ZelkW5CollectionPanel::Cells() const
{
    // At most one pool has cells in use after DrawGrid. If neither has, the badge pool gives an
    // empty span.
    const ZelkW5Pool<Cell>& shown = _frames.Count() > 0 ? _frames : _badges;
    // Made also contains spare cells that are hidden now, so the span is trimmed to the ones in
    // use.
    return std::span(shown.Made()).first(shown.Count());
}

const ZelkW5CollectionPanel::TitleRowView* ZelkW5CollectionPanel::Row(uint16_t id) const { return WithId(Rows(), id); }
const ZelkW5CollectionPanel::Cell* ZelkW5CollectionPanel::CellOf(uint16_t id) const { return WithId(Cells(), id); }

std::vector<std::string> ZelkW5CollectionPanel::Truncated() const
{
    // Collects the preview texts, the count and the labels of the rows and cells in use; the
    // category names and the status are not checked.
    std::vector<Ref<Label>> labels{_pvName, _pvKind, _pvCond, _pvBonus, _result, _count};
    for (const TitleRowView& row : Rows())
        labels.insert(labels.end(), {row.Name, row.Cond, row.State, row.Slot});
    for (const Cell& cell : Cells())
        labels.insert(labels.end(), {cell.Name, cell.State});
    std::vector<std::string> cut;
    // Hidden, empty and disabled labels are skipped, because their measured size says nothing
    // about what the player sees.
    for (const Ref<Label>& label : labels)
        if (!ReadIfOn(label).empty() && label->Enabled() && IsCut(*label))
            cut.push_back(Base::Format("{0}: «{1}»", label->MyNode().Name, Read(label)));
    return cut;
}

}
