/*
 * Fills the pages of the forge window with texts, item cells, prices and chances. Draw writes a
 * page's fixed texts from a table indexed by page number, then hands over to the drawing method
 * for that page. These refill the cells from the game modules and derive the value labels from a
 * preview or from the item itself. Chances appear as words, picked by counting the thresholds that
 * a rate misses. The crystal page also remembers between draws whether its product cell was
 * filled, which decides if boosts count in the rate it shows.
 */
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkTexts.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Wording.h"

namespace Zelk::UI {

using ZelkW5Ui::Th;

namespace {

enum PageText : uint32_t {
    Welcome = 4023,
    Identified = 92030,
    NotIdentified = 92575,
    PutEquipment = 66480,
    ColorsFull = 92218,
    NoFee = 92425,
    NoFigure = 92426,
    NoRefineFee = 92221,
    BlessingsLeft = 90848,
    NoCrystalFee = 92432,
    NoRecipe = 25456,
    FeeLabel = 92431,
    FeeAmount = 92430,
};

// Draw indexes this table with page.Number, so the rows must stay in the order of the page
// numbers. Entries left out of Lines are 0, and a page may have at most three lines.
constexpr struct {
    uint32_t Title, Heading, About;
    std::array<uint32_t, 3> Lines;
} PageTexts[] = {
    {67911, 0, 4184, {92209}},                      // cards
    {70295, 66442, 66447, {92228}},                 // crystals
    {4125, 66439, 66444, {67896, 67897, 92219}},    // refining
    {4120, 66438, 66443, {67895, 67894}},           // sealing
    {25203, 92029, 73740, {92027, 92028}},          // identifying
    {67903, 66440, 66445, {67904}},                 // decomposing
};

Markup Formatted(std::string_view raw) { return Game::ZelkTexts::Format(raw); }
Markup Money(int64_t copper) { return Formatted(ZelkNoticeOut::MoneyJyt(copper)); }
Markup Highlighted(const std::string& text) { return Formatted("&2240255003" + text + "&199"); }

/// Writes a text, and tells whether it is a new one.
bool Set(const Ref<Label>& label, const Markup& text)
{
    // A missing label counts as unchanged, and an equal source text skips SetText. Draw relies on
    // the result to measure the about text again just when it differs.
    const bool changed = label && label->Text() != text.Source();
    if (changed)
        label->SetText(text);
    return changed;
}

/// The word of the first step that a rate reaches; they follow one another from the surest.
template <typename Rate>
uint32_t WordFor(Rate rate, std::initializer_list<Rate> steps, uint32_t surest)
{
    // Counts the steps above the rate, so the text ids must be consecutive. With steps 100, 80,
    // 50, 20 a rate of 60 misses two and gives surest + 2. The steps must have exactly the rate's
    // type, or Rate cannot be deduced.
    return surest + uint32_t(std::ranges::count_if(steps, [rate](Rate step) { return rate < step; }));
}

}

void ZelkW5ZtlUi::Draw(Page& page)
{
    // The intro has no row in PageTexts, so it must leave before the lookup.
    if (page.Number == Pages::Intro)
        return page.About->SetText(Tx(Welcome));

    const auto& texts = PageTexts[page.Number];
    Set(page.Title, Tx(texts.Title));
    Set(page.Heading, Tx(texts.Heading));
    // The box only grows: a shorter text keeps the height that a longer one needed. About is
    // dereferenced here before Set can test it, so it must exist on these pages.
    if (Box& about = page.About->Box(); Set(page.About, Tx(texts.About)))
        about.SetHeight(std::max(about.Height(), page.About->PreferredHeight(about.Width()) + 1));
    // In each pair the first label is the caption, written here, and the second is the value,
    // written by the page's own method.
    for (size_t i = 0; i < page.Lines.size(); i++)
        Set(page.Lines[i].first, ZelkW5Wording::Stretch(Formatted(Base::Replace(Raw(texts.Lines[i]), "&001", "")), TextStretch));

    switch (page.Number) {
    case Pages::Card: return DrawCard(page);
    case Pages::Crystal: return DrawCrystal(page);
    case Pages::Refine: return DrawRefine(page);
    case Pages::Compound: return DrawSeal(page);
    case Pages::Checkup: return DrawCheckup(page);
    default: return DrawCells(page, ZelkZtl::PanelDecompose);
    }
}

void ZelkW5ZtlUi::DrawCells(const Page& page, int32_t panel)
{
    // Without a forge module the cells are emptied rather than left with old items.
    for (const auto& [slot, cell] : page.Cells)
        cell->Set(Z() ? Z()->Items.At(panel, slot, 0) : nullptr);
}

void ZelkW5ZtlUi::DrawCheckup(Page& page)
{
    DrawCells(page, ZelkZtl::PanelCheckup);
    // Reads back what DrawCells has just put into cell 0, so the refill has to come first.
    const ItemPtr item = page.Cells[0]->Item;
    page.Lines[0].second->SetText(item ? Tx(item->IsIdentified() ? Identified : NotIdentified) : Markup());
    // A price appears just for an item still to be identified; an identified item or an empty cell
    // blanks the line.
    page.Lines[1].second->SetText(item && !item->IsIdentified() ? Money(ZelkRepair::IdentifyPrice(item)) : Markup());
}

void ZelkW5ZtlUi::DrawSeal(Page& page)
{
    if (!Z())
        return;
    DrawCells(page, ZelkZtl::PanelCompound);
    const Ztl::ZelkCompoundPreview p = Z()->PreviewCompound();
    // Three cases: no equipment asks for some, a colour below the top shows the score of the
    // inserted rounds against the need, and the top colour shows the full text. With 2 rounds, 16
    // stones a round and a need of 100 the line reads 32/100.
    page.Lines[0].second->SetText(!p.Main ? Tx(PutEquipment)
                                  : p.Color < ZelkZtl::TopColor
                                      ? Markup("{0}/{1}").With(p.Rounds * ZelkZtl::StonesPerRound, p.NeedScore)
                                      : Tx(ColorsFull));
    page.Lines[1].second->SetText(p.Main ? Money(p.CostPerRound.value_or(0)) : Tx(NoFee));
}

float ZelkW5ZtlUi::ClientOdds(const Ztl::ZelkRefinePreview& preview)
{
    const Ztl::ZelkZtlParams& rules = ZelkZtl::Params();
    // Without the gem table no score can be added up, so the preview's own chance stands in.
    if (!rules.GemsLoaded)
        return preview.DisplayChance();
    float score = 0;
    // Empty slots add nothing, a refining gem adds its table score, and another item in a slot
    // adds 1.
    for (const ItemPtr& gem : preview.Gems)
        if (gem)
            score += rules.IsRefineGem(gem->ExcelId) ? float(rules.GemScoreOf(gem->ExcelId)) : 1;
    // The share of the needed score is raised to the configured power. With a power of 2, half the
    // score gives 0.25, which DrawRefine words as sure + 3.
    return Base::Clamp01(float(std::pow(double(score / float(rules.NeedScoreFor(preview.Level))), rules.UpdateScorePow)));
}

void ZelkW5ZtlUi::DrawRefine(Page& page)
{
    constexpr uint32_t sure = 67898;
    if (!Z())
        return;
    DrawCells(page, ZelkZtl::PanelUpdate);
    const Ztl::ZelkRefinePreview p = Z()->PreviewRefine();
    // Level 0 never counts as the top, even if MaxLevel is 0 too. The figure in the third line
    // needs the main item and a gem in every slot.
    const bool atTop = p.Level != 0 && p.Level >= p.MaxLevel, whole = p.Main && !std::ranges::count(p.Gems, nullptr);
    page.Lines[0].second->SetText(p.Main ? Highlighted(Base::Format("[+{0}]", p.Level)) : Tx(NoFigure));
    page.Lines[1].second->SetText(!p.Main ? Tx(NoRefineFee) : atTop ? Tx(NoFee) : Highlighted(ZelkNoticeOut::MoneyJyt(p.Cost)));
    page.Lines[2].second->SetText(Tx(whole && !atTop ? WordFor(ClientOdds(p), {1.0f, 0.8f, 0.4f, 0.2f}, sure) : NoFigure));
}

void ZelkW5ZtlUi::DrawCard(Page& page)
{
    constexpr Color blessed{0.94f, 0, 1, 1};
    const ZelkZtlCard* const cards = CardMod();
    const Ref<Label>& blessings = page.Lines[1].second;
    _blessTick->SetEnabled(Bless());
    // An unknown or negative number of blessings is shown as 0.
    blessings->SetText(
        Formatted(ZelkNotice::Fill(Raw(BlessingsLeft), {cards ? std::max(0, cards->BlessingLeft.value_or(0)) : 0})));
    blessings->SetColor(Bless() ? blessed : Th().txt);

    const ItemPtr main = cards ? cards->Main() : nullptr;
    page.Cells[0]->Set(main);
    // Holes count from 1 and cell 0 holds the main item, so hole n uses cell n but _holes[n - 1].
    for (int32_t n = 1; n <= ZelkZtlCard::MaxStones; n++) {
        Hole& hole = _holes[size_t(n - 1)];
        // The cards module may be null while an open, unfilled hole dereferences it, so HolesOf
        // must report no holes for a null main item.
        const bool open = n <= ZelkZtlCard::HolesOf(main), filled = open && ZelkZtlCard::HoleFilled(main, n);
        if (const auto* const card = filled ? ZelkZtlCard::CardAt(main, n) : nullptr)
            page.Cells[n]->SetIcon(ZelkItemDb::Icon(int32_t(card->ExcelId)));
        else
            page.Cells[n]->Set(open && !filled ? cards->PendingCard(n) : nullptr);
        hole.Lock->SetEnabled(main && !open);
        hole.Upgrade->Rect()->SetActive(filled);
        // The key follows the same states as CardHole: filled removes, open embeds, closed drills.
        // Both must change together, or the button would promise another action than it asks
        // about.
        hole.Key = filled ? "W5.ZTL.REMOVE" : open ? "W5.ZTL.EMBED" : "W5.ZTL.SOCKET";
        // Fits the button again just when its caption changes, as after embedding a card or
        // switching the language.
        if (const std::string caption = ZelkW5Ui::Capitals(hole.Key); caption != hole.Action->label->Text()) {
            hole.Action->label->SetText(caption);
            FitHole(hole.Action);
        }
    }
}

// A rate of 73 misses 100, 90 and 80 and gives 81326. Rates from 0 to 19 share 81332, and a
// negative one gives 81333.
uint32_t ZelkW5ZtlUi::UpWord(int32_t rate) { return WordFor(rate, {100, 90, 80, 70, 60, 50, 40, 30, 20, 0}, 81323); }
// A negative BoostedRate means there is none, while a boosted rate of 0 is still taken.
int32_t ZelkW5ZtlUi::Shown(const Ztl::ZelkCrystalPreview& preview)
{
    return preview.BoostedRate >= 0 ? preview.BoostedRate : preview.Rate;
}

Markup ZelkW5ZtlUi::Fee(int64_t cost)
{
    // Splits the cost into three parts by 10000 and 100: 123456 becomes 12, 34 and 56.
    return Formatted(Raw(FeeLabel) + ZelkNotice::Fill(Raw(FeeAmount), {cost / 10000, cost % 10000 / 100, cost % 100}));
}

/// A crystal that was dragged there shows its rate without the boosts, as in the legacy client.
void ZelkW5ZtlUi::CryCell4Placed(bool filled)
{
    // The choice is made once, when the cell turns from empty to filled, and holds until it is
    // emptied. Taking the drop time also resets it, so one drop cannot count for a later
    // placement.
    constexpr float recently = 5;
    if (!filled)
        _ratePlain = false;
    else if (!_productWasThere)
        _ratePlain = Engine::Time::Unscaled() - std::exchange(_crystalDropAt, Never) < recently;
    _productWasThere = filled;
}

void ZelkW5ZtlUi::DrawCrystal(Page& page)
{
    constexpr uint32_t sure = 67905;
    const ZelkZtlCrystal* const crystals = CryMod();
    if (!crystals)
        return;
    DrawCells(page, ZelkZtlCrystal::Panel);
    // Must run before the rate is chosen below, since it settles _ratePlain for this draw.
    CryCell4Placed(bool(crystals->ProductItem()));
    Markup rate, fee = Tx(NoCrystalFee);
    if (crystals->ProductItem()) {
        // A crystal below the least level, or one without a row, keeps the blank rate and the
        // no-fee text.
        if (const auto p = crystals->PreviewUpLevel(); p.Level >= ZelkZtlCrystal::LeastToUpgrade && p.Row) {
            rate = Tx(UpWord(_ratePlain ? p.Rate : Shown(p)));
            fee = Fee(p.Cost);
        }
    } else if ((crystals->Cell(0) || crystals->Cell(1) || crystals->Cell(2)) && !_rateTip && !_feeTip) {
        // With no product yet, any of the three input cells is enough for a composing preview. A
        // blocked one says there is no recipe and keeps the no-fee text.
        const auto p = crystals->PreviewCompose();
        rate = Tx(p.Block ? NoRecipe : WordFor(p.Rate, {100, 80, 50, 20}, sure));
        fee = p.Block ? fee : Fee(p.Cost);
    }
    // A tip that is set replaces its line whatever was worked out above.
    page.Lines[0].second->SetText(_rateTip.value_or(rate));
    page.Lines[1].second->SetText(_feeTip.value_or(fee));
}

}
