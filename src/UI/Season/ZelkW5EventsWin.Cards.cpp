// The today tab of the events window: its cards.

#include "UI/Season/ZelkW5EventsWin.h"

#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;
using HudParts::IsOn;

namespace {

// UsualCards is five full rows, made ahead in BuildToday. It is no limit: LayoutCards makes more
// when there are more items.
constexpr size_t Columns = 3, UsualCards = 15;
// Texts, chips and the button share one column with the same margin on both sides, and RightEdge
// is where FillChips must break or drop a chip.
constexpr float Margin = 12, TextW = ZelkW5EventsWin::CardW - 2 * Margin, RightEdge = Margin + TextW, ChipGap = 4;

// On phones, a card's letters and its button are larger.
float CardHeight() { return ZelkW5EventsWin::CardH + (ZelkW5Mobil::On() ? 46 : 0); }
float ButtonHeight() { return ZelkW5Mobil::On() ? 38 : 30; }
// Measured from the lower edge, so the button ends 10 above it at either size. MakeCardTexts uses
// this as the limit for the chips.
float ButtonY() { return CardHeight() - 10 - ButtonHeight(); }

// Glows stays false unless a style sets it, which only the Queue pill does.
struct PillLook {
    Color Text, Ground, Line;
    bool Glows = false;
};

// Closed, like a kind not named here, takes the muted default look.
PillLook PillStyle(EvPill pill)
{
    switch (pill) {
    case EvPill::Queue: return {ZelkW5Theme::H("#fff1d0"), ZelkW5Theme::H("#7e1a14", 0.92f), ZelkW5Theme::H("#ff9a6c"), true};
    case EvPill::Live: return {ZelkW5Theme::H("#d2f7e7"), ZelkW5Theme::H("#1f5c4c", 0.92f), ZelkW5Theme::H("#5fd3a8")};
    case EvPill::Dyn: return {ZelkW5Theme::H("#d2f7e7"), ZelkW5Theme::H("#143c32", 0.92f), ZelkW5Theme::H("#3fa38a")};
    case EvPill::Soon: return {ZelkW5Theme::H("#ffe9b8"), ZelkW5Theme::H("#3c2c14", 0.92f), ZelkW5Theme::H("#7A5E33")};
    case EvPill::Mine: return {ZelkW5Theme::H("#2a1406"), ZelkW5Theme::H("#e8c46e"), ZelkW5Theme::H("#ffe7ad")};
    default: return {ZelkW5Theme::H("#b9ad97"), ZelkW5Theme::H("#1e1a16", 0.92f), ZelkW5Theme::H("#4a3d30")};
    }
}

}

// Builds the tab once. The scroll area and the state box come before LayoutCards, which puts its
// cards into that scroll area.
void ZelkW5EventsWin::BuildToday(const Ref<Box>& today)
{
    _today.cards = MakeScroll(TL("Kartlar", today, 0, 0, GridW - 1, BodyH), 60, 0, 12, 14);    // with room for the cards' glow
    Img(TL("SagCizgi", today, GridW - 1, 0, 1, BodyH), Thm().line);
    _today.state = TL("Durum", today, 0, 200, GridW, 200);
    _today.stateText = Tb(TopStrip("Yazi", _today.state, 30, 30, 0, 60), "", 15, Thm().txt, Align::Midline);
    _today.stateText->SetWrap(true);
    // Asks for the module at the click, since it may be absent then; in that case the button does
    // nothing.
    const auto retry = [this] {
        if (Module())
            Module()->RequestList();
    };
    _today.retry =
        ZelkW5KitYapi::Button(_today.state, "TekrarDene", TalvorTexts::T("RETRY"), /*primary*/ true, retry, 349, 80, 140)->Rect();
    _today.state->SetActive(false);
    LayoutCards(UsualCards);    // now, and not when the player waits for the window
    // Hides the cards just made. They stay in the pool until RefreshToday knows how many it needs.
    LayoutCards(0);
    const float below = ZelkW5Mobil::On() ? 20 : 0;    // the lower edge of its page, where a phone shows less
    // On a desktop the panel starts at 0. On a phone it is 46 taller and raised by 20 more, so it
    // starts at -66.
    BuildDetail(TL("Ayrinti", today, GridW, BodyH - DetailHeight() - below, 620, DetailHeight()));
    BuildWeekStrip(TL("BuHafta", today, 0, BodyH, 1458, 241));
}

// Makes an empty card at the fixed place of its index; colours, texts and the widths of pill and
// chips come later from FillCard. The callbacks hold the index and not the card, because this
// local object is moved into Cards and may be moved again as that grows.
ZelkW5EventsWin::Card ZelkW5EventsWin::MakeCard(size_t index)
{
    const ZelkW5Theme& look = Thm();
    // Index 4, for example, is column 1 of row 1: one card and one gap to the right of the margin,
    // and as much below it.
    const float x = 16 + float(index % Columns) * (CardW + CardGap), y = 16 + float(index / Columns) * (CardHeight() + CardGap);
    Card card;
    card.rect = TL(Format("Kart{0}", index), _today.cards.content, x, y, CardW, CardHeight());
    card.glow = Glow(Stretch("Isik", card.rect, -26, -26, -26, -26), look.goldHi.WithAlpha(0));
    card.frame = Img(Stretch("Cerceve", card.rect), look.line);
    // Passes a copy of the key, because selecting refills the cards and writes to this very field.
    Click(&card.frame->Box(), [this, index] { Select(std::string(Cards[index].key)); });
    Img(Stretch("Ic", card.rect, 1, 1, 1, 1), ZelkW5Theme::H("#120d0a"));

    const Ref<Box> picture = TL("Gorsel", card.rect, 1, 1, CardW - 2, ArtH);
    card.picBg = Img(picture, Color{0, 0, 0, 0});
    card.art = Cover(picture, 16 / 9.0f);
    card.shade = Img(Stretch("Golge", picture), Grad(ZelkW5Theme::H("#0a0705", 0), ZelkW5Theme::H("#0a0705", 0.92f), 0.4f, 1));
    Img(TL("AmblemGolge", card.rect, 4, 126, 58, 58), SoftShadow(), {1, 1, 1, 0.8f});
    card.icon = Img(TL("Amblem", card.rect, 10, 122, 46, 46), Color());
    card.icon->SetKeepsAspect(true);

    // The width of 80 is provisional; FillCard fits it to the text. The height follows the letter
    // size.
    card.pillR = TR("Hap", card.rect, 8, 8, 80, F(10.5f) + 9);
    card.pillGlow = Glow(Stretch("Isik", card.pillR, -12, -10, -12, -10), {1, 0.47f, 0.31f, 0});
    card.pillLine = Img(Stretch("Cizgi", card.pillR), look.line);
    card.pillBg = Img(Stretch("Ic", card.pillR, 1, 1, 1, 1), Color{0, 0, 0, 1});
    card.chip = Tb(Stretch("Yazi", card.pillR, 9, 0, 9, 0), "", 10.5f, Color(), Align::Midline, /*bold*/ true);
    card.chip->SetCharacterSpacing(8);
    card.chip->SetUnderlay({});

    MakeCardTexts(card);
    card.button = Btn(card.rect, "Dugme", Margin, ButtonY(), TextW, ButtonHeight(), 12, [this, index] { OnCardButton(index); });
    // The image itself is switched off and only carries the golden lines. FillCard shows or hides
    // it as a whole, along with the corner stroke selB.
    card.selA = Img(Stretch("Secim", card.rect, -1, -1, -1, -1), Color{0, 0, 0, 0});
    card.selA->SetEnabled(false);
    Lines(&card.selA->Box(), look.goldHi, 2);
    card.selB = Img(TL("Kose", card.rect, -1, -1, 70, 2), HGrad(ZelkW5Theme::H("#ffe39f", 0.55f), ZelkW5Theme::H("#ffe39f", 0)));
    return card;
}

// Lays out name, subtitle and chips from their letter heights. The chips are placed first, because
// the button limits them, and the two lines above are then placed back from there.
void ZelkW5EventsWin::MakeCardTexts(Card& card)
{
    // Larger letters stand closer, so that the chips stay above the button.
    const float gap = _floor > 0 ? std::clamp(17 - F(12), -1.0f, 4.0f) : 6;
    // With unscaled letters and a gap of 6, the name is 19.25 high, the subtitle starts at 197.25
    // and the chips would start at 219.45.
    const float nameH = F(15) * 1.15f + 2, subY = 172 + nameH + gap, subH = F(12) * 1.35f, chipH = F(11) * 1.35f + 4;
    // The chips end at least 2 above the button, however large the letters are. FillChips reads
    // chipY later, so it is kept in the card.
    card.chipY = std::min(subY + subH + gap, ButtonY() - 2 - chipH);
    // If the button pushes the chips up by 10 from the example above, the subtitle moves to 187.25
    // and the name from 172 to 168. Without a push the name stays at 172.
    const float subTop = card.chipY - gap - subH, nameY = std::min(172.0f, subTop - nameH);
    card.name = Tc(TL("Ad", card.rect, Margin, nameY, TextW, nameH), "", 15, Cream, 3);
    card.name->SetAutoSize(F(11), F(15));
    card.sub = Tb(TL("Alt", card.rect, Margin, subTop, TextW, subH), "", 12, Thm().txt2);
    card.sub->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    // The width of 60 is a placeholder, as it is for the count chip below; FillChips measures the
    // texts and places both.
    for (size_t k = 0; k < card.chips.size(); k++) {
        const Ref<Box> chip = TL(Format("Cip{0}", k), card.rect, Margin, card.chipY, 60, chipH);
        Plate(chip, FaintLine, FaintFill);
        card.chips[k] = {chip, Tb(Stretch("Y", chip, 7, 0, 7, 0), "", 11, Thm().txt, Align::Midline)};
    }
    // Has the chips' height, which FillChips reads back from this box for all of them.
    card.countR = TL("Bugun", card.rect, Margin, card.chipY, 60, chipH);
    Img(card.countR, ZelkW5Theme::H("#ffe7ad"));
    Img(Stretch("Ic", card.countR, 1, 1, 1, 1), Grad(ZelkW5Theme::H("#ffe39f"), Thm().gold));
    card.count = Tb(Stretch("Y", card.countR, 7, 0, 7, 0), "", 11, OnGold, Align::Midline, /*bold*/ true);
    card.count->SetCharacterSpacing(4);
    card.count->SetUnderlay({});
}

// Shows one of three things: placeholders while the first list is loading, a message, or the cards
// with the selected event's details. Items must be up to date before the call, as the cards keep
// pointers into it.
void ZelkW5EventsWin::RefreshToday(const Events& m, DateTime wall)
{
    // Both need Info to be missing, so a list that is already there stays visible during a reload
    // or after a failed one.
    const bool waiting = m.Loading() && !m.Info, failed = m.LoadFailed && !m.Info;
    const std::string state = waiting                   ? TalvorTexts::T("LOADING")
                              : failed                  ? TalvorTexts::T("ERR_TIMEOUT")
                              : m.Info && Items.empty() ? EmptyText(m)
                                                        : "";
    _today.state->SetActive(!state.empty());
    _today.stateText->SetText(state);
    // Retry is offered for a failed load only, not for an empty list.
    _today.retry->SetActive(failed);
    // Returns before the selection is touched, so the selected key survives the loading.
    if (waiting) {
        constexpr size_t placeholders = 2;
        LayoutCards(placeholders);
        for (size_t i = 0; i < placeholders; i++) {
            FillCard(Cards[i], {});
            // Must follow FillCard, which sets the picture's colour itself.
            Cards[i].art->SetColor(Thm().line.WithAlpha(0.35f));
        }
        // A null item hides the detail panel.
        return ShowDetail(nullptr, wall);
    }

    // When the selected event is no longer in the list, the first one takes its place; an empty
    // list leaves an empty key.
    if (!Selected())
        SelectedKey = Items.empty() ? "" : Items.front().Key;
    // Has to come before the loop, since it makes sure that there is a card for each index used
    // there.
    LayoutCards(Items.size());
    for (size_t i = 0; i < Items.size(); i++) {
        FillCard(Cards[i], Items[i]);
        // Points into Items and holds only until that list is rebuilt; OnCardButton therefore
        // copies the item before it selects.
        Cards[i].item = &Items[i];
    }
    ShowDetail(Selected(), wall);
    RefreshWeek(wall);
}

std::string ZelkW5EventsWin::EmptyText(const Events& m)
{
    std::optional<DateTime> first;
    // The test for a missing first is needed: an empty optional compares less than any value, so
    // without it no slot would ever be taken.
    for (const auto& slot : m.Info->Calendar)
        if (const auto next = Talvor::TalvorRules::NextSlot(slot, m.WallNow()); next && (!first || next < first))
            first = next;
    return TalvorTexts::T("EMPTY") + (first ? "\n" + TalvorTexts::T("EMPTY_NEXT", TalvorTexts::When(*first, m.WallNow())) : "");
}

// The pool only grows; surplus cards are hidden and used again later.
void ZelkW5EventsWin::LayoutCards(size_t count)
{
    while (Cards.size() < count)
        Cards.push_back(MakeCard(Cards.size()));
    for (size_t i = 0; i < Cards.size(); i++)
        Cards[i].rect->SetActive(i < count);
    // Rows are rounded up: 7 cards give (7 + 2) / 3 = 3 rows, and 0 cards give none, leaving a
    // height of 18.
    _today.cards.content->SetHeight(float((count + Columns - 1) / Columns) * (CardHeight() + CardGap) + 18);
}

// Sets every changing part, also those that are empty or off, because the card may have shown
// another event before. The item pointer is left to the caller.
void ZelkW5EventsWin::FillCard(Card& card, const EvItem& it)
{
    card.key = it.Key;
    card.id = it.TalvorId;
    card.extra = it.ExtraId;
    FillPicture(card, it);

    const PillLook pill = PillStyle(it.Pill);
    card.pillR->SetActive(!it.PillText.empty());
    // A closed pill keeps its letters as they are unless the event is locked; the other pills are
    // put through Up.
    card.chip->SetText(it.Pill == EvPill::Closed && !it.Locked ? it.PillText : Up(it.PillText));
    card.chip->SetColor(pill.Text);
    card.pillBg->SetColor(pill.Ground);
    card.pillLine->SetColor(pill.Line);
    card.pillGlow->SetAlpha(pill.Glows ? 0.55f : 0);
    // Measured after the text is set. The 20 covers the insets of 9 on both sides and 2 to spare:
    // a text of 41.3 gives 42 + 20 = 62.
    card.pillR->SetWidth(std::ceil(card.chip->PreferredWidth()) + 20);

    card.name->SetText(SC(it.Name));
    card.name->SetColor(it.Dim ? ZelkW5Theme::H("#cfc3aa") : Cream);
    card.sub->SetText(it.Sub);
    FillChips(card, it);
    card.button->MyNode().SetActive(!it.Btn.empty());
    card.button->Set(it.Btn, it.BtnKind);

    // The empty key is excluded, or the placeholders would look selected while SelectedKey is
    // empty too.
    const bool selected = !it.Key.empty() && it.Key == SelectedKey;
    card.frame->SetColor(selected ? Thm().goldHi : Thm().line);
    card.glow->SetAlpha(selected ? 0.2f : 0);
    card.selA->MyNode().SetActive(selected);
    card.selB->MyNode().SetActive(selected);
}

// Prefers the event's picture, then its emblem on a ground of the event's dark colour, and with
// neither leaves a plain dark area.
void ZelkW5EventsWin::FillPicture(const Card& card, const EvItem& it)
{
    const auto picture = it.ArtKey.empty() ? nullptr : Art("kart_" + it.ArtKey), emblem = Emblem(it);
    ZelkW5Pieces::SetDrawn(card.icon, emblem);
    card.icon->SetColor(it.Dim ? Color{0.62f, 0.6f, 0.56f, 1} : Color());

    const bool byEmblem = !picture && emblem;
    card.picBg->SetSprite(byEmblem ? Grad(it.Dark.WithAlpha(1), ZelkW5Theme::H("#0d0a08")) : nullptr);
    card.picBg->SetColor(Color().WithAlpha(byEmblem ? 1 : 0));
    if (byEmblem) {
        ShowCover(card.art, emblem, 1, 0.46f);
        card.art->SetColor(it.Dim ? Color{0.55f, 0.52f, 0.48f, 1} : Color());
    } else {
        ShowCover(card.art, picture, 16 / 9.0f, 1);
        // A missing picture is tested before Dim, so the plain area has one colour for dimmed and
        // normal events alike.
        card.art->SetColor(!picture ? Color{0.16f, 0.12f, 0.09f, 1} : it.Dim ? Color{0.4f, 0.4f, 0.4f, 1} : Color());
    }
}

// First works out where the chips would stand, then lets the count chip take room from them, and
// only then places them. Showing them at once would be too early, as a chip can still be dropped.
void ZelkW5EventsWin::FillChips(const Card& card, const EvItem& it)
{
    const float height = card.countR->Height();
    float x = Margin, y = card.chipY;
    bool mayWrap = it.Btn.empty();    // into the button's room
    struct Spot {
        bool Shown = false;
        float X = 0, Y = 0, Width = 0;
    };
    std::array<Spot, 3> spots;
    for (size_t k = 0; k < std::min(spots.size(), it.Chips.size()); k++) {
        card.chips[k].label->SetText(it.Chips[k]);
        // Capped at the full text width, so that even a very long chip fits on a line of its own.
        const float width = std::min(std::ceil(card.chips[k].label->PreferredWidth()) + 16, TextW);
        // If RightEdge were 252, chips 100 wide would stand at 12 and 116; a third at 220 would
        // reach 320, so it wraps or is left out.
        if (x + width > RightEdge) {
            // exchange uses up the single wrap, which limits the chips to two lines. A chip
            // without room is skipped, but a narrower one after it may still fit.
            if (!std::exchange(mayWrap, false))
                continue;
            x = Margin;
            y += height + ChipGap;
        }
        spots[k] = {true, x, y, width};
        x += width + ChipGap;
    }

    card.countR->SetActive(!it.CountChip.empty());
    if (!it.CountChip.empty()) {
        card.count->SetText(Up(it.CountChip));
        const float width = std::ceil(card.count->PreferredWidth()) + 18;
        // Drops chips from the last one backwards until the count fits, only on the line where it
        // will stand, and never the first chip. In the example above, a count 80 wide at 220 would
        // reach 300; dropping the second chip moves it to 116, where it ends at 196.
        for (size_t k = spots.size() - 1; k > 0 && x + width > RightEdge; k--)
            if (spots[k].Shown && spots[k].Y == y) {
                spots[k].Shown = false;
                x = spots[k].X;
            }
        PlaceTL(card.countR, x, y, width, height);
    }
    for (size_t k = 0; k < spots.size(); k++) {
        card.chips[k].rect->SetActive(spots[k].Shown);
        if (spots[k].Shown)
            PlaceTL(card.chips[k].rect, spots[k].X, spots[k].Y, spots[k].Width, height);
    }
}

void ZelkW5EventsWin::OnCardButton(size_t index)
{
    // A card that was never given an item, such as a placeholder, ignores the click.
    if (!Cards[index].item)
        return;
    const EvItem item = *Cards[index].item;    // selecting builds the items anew
    Select(item.Key);
    DoAct(&item);
}

// Hidden cards of the pool keep the data of their last event, so only those that are on are
// searched. Returns null when none fits, otherwise a pointer into Cards.
const ZelkW5EventsWin::Card* ZelkW5EventsWin::FindCard(const std::function<bool(const Card&)>& fits) const
{
    const auto card = std::ranges::find_if(Cards, [&](const Card& each) { return IsOn(each.rect) && fits(each); });
    return card == Cards.end() ? nullptr : &*card;
}

// An id of 0 finds nothing, and cards with an extra id are left out even if their id matches.
const ZelkW5EventsWin::Card* ZelkW5EventsWin::CardOf(uint16_t id) const
{
    return FindCard([id](const Card& card) { return card.extra == 0 && card.id != 0 && card.id == id; });
}

// Expects an id other than 0, since ordinary cards carry 0 as their extra id.
const ZelkW5EventsWin::Card* ZelkW5EventsWin::ExtraCardOf(uint16_t id) const
{
    return FindCard([id](const Card& card) { return card.extra == id; });
}

const ZelkW5EventsWin::Card* ZelkW5EventsWin::CardByKey(std::string_view key) const
{
    return FindCard([key](const Card& card) { return card.key == key; });
}

std::string ZelkW5EventsWin::StateText() const { return IsOn(_today.state) ? ZelkW5Pieces::TextOf(_today.stateText) : ""; }

bool ZelkW5EventsWin::RetryShown() const { return ZelkW5Pieces::IsShown(_today.retry); }

}
