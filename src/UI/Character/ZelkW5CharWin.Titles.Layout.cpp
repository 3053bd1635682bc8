/*
 * Lays out the titles page in three columns side by side: the two kinds, the cards of the chosen
 * kind, and the details with the action button. The three Build methods run once, hang their boxes
 * on _titlePage and keep the labels and images that the Paint methods fill later. Cards are not
 * built with the list. MakeCard makes one from an index when the pool needs it, and painting gives
 * it its title. What depends on the skin waits in WhenDressed callbacks.
 */
#include "UI/Character/ZelkW5CharWin.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Engine::Ui::Overflow;
using ZelkUiText::T;
namespace Skin = ZelkW5Skin;

namespace {

// A kind box is 92 high at a pitch of 102, which leaves 10 between the two. A card of 64 at the
// pitch of 70 from the header leaves 6.
constexpr float KindH = 92, KindPitch = 102, CardH = 64, ButtonH = 36;

// Left edges and widths within the page; the details take what is left of its width of 864. That
// is 864 - 552 = 312 normally and 864 - 588 = 276 on a phone, so widening the list narrows the
// details.
struct Columns {
    float KindW, ListX, ListW, DetailX;
    float DetailW() const { return ZelkW5CharWin::PageW - DetailX; }
};
/// A phone's letters are larger: what is written in the first two columns needs more room there.
Columns Shares() { return ZelkW5Mobil::On() ? Columns{238, 246, 334, 588} : Columns{200, 216, 320, 552}; }
constexpr Color Well{0, 0, 0, 0.35f}, Lit{1, 0.85f, 0.4f, 0.18f}, Veiled{1, 1, 1, 0.85f};

// The plate lies over the whole box and starts disabled, so nothing is lit until the hover
// behaviour, which is handed the plate, turns it on.
void LightOnHover(const Ref<Box>& box)
{
    const Ref<Image> plate = Img(Stretch("Ustunde", box), Color{1, 0.9f, 0.6f, 0.07f});
    plate->SetEnabled(false);
    box->Add<ZelkW5SkinRowHover>()->plate = plate;
}

// Returns the label it was given, so that the call can wrap its creation. Text longer than the box
// runs on below it instead of being cut.
Ref<Label> Wrapped(const Ref<Label>& label)
{
    label->SetWrap(true);
    label->SetOverflow(Overflow::Show);
    return label;
}

// The size may move between the two bounds; what does not fit even at the smallest ends in an
// ellipsis.
Ref<Label> Shrinking(const Ref<Label>& label, float least, float most)
{
    label->SetOverflow(Overflow::Ellipsis);
    label->SetAutoSize(least, most);
    return label;
}

}

void ZelkW5CharWin::BuildTitleKinds()
{
    const float width = Shares().KindW, top = ZelkW5Mobil::On() ? 8 : 0;    // clear of the tabs
    const Ref<Box> column = TL("UnvanTuru", _titlePage, 0, 0, width, PageH);
    // The slot number is the index into _tSegs and also the kind of title: 1 takes the sword icon
    // and the politic caption, 0 the crown and the honor caption.
    for (const int32_t slot : {0, 1}) {
        TSeg& kind = _tSegs[slot];
        const Ref<Box> box = TL(Base::Format("Tur{0}", slot), column, 0, top + KindPitch * float(slot), width, KindH);
        SkinImage(box, "yuva", Well, {1, 1, 1, 0.9f});
        kind.on = SkinImage(Stretch("Secili", box), "satir_ustunde", Lit);
        kind.accent = Img(TL("Serit", box, 0, 8, 4, 76), Skin::Gold);
        kind.icon = SkinImage(TL("Ikon", box, 14, 14, 30, 30), slot == 1 ? "ikon_kilic" : "ikon_tac", Unseen);
        kind.cap = SkinText(TL("Baslik", box, 52, 12, width - 60, 26), {16, Skin::GoldHi, Align::MidlineLeft, true});
        kind.cap->SetText(Capitals(slot == 1 ? "W5.WIN.TITLE_POLITIC" : "W5.WIN.TITLE_HONOR"));
        kind.worn = SkinText(TL("Takili", box, 14, 42, width - 18, 20), {14, Skin::Text, Align::MidlineLeft});
        kind.worn->SetOverflow(Overflow::Ellipsis);
        kind.count = SkinText(TL("Sayi", box, 14, 67, width - 24, 18), {13, Skin::TextDim, Align::MidlineLeft});
        // The slot is captured by value, because the loop variable is gone by the time of a click.
        MakeClickable(box, [this, slot] { SelectTitleKind(slot); });
        LightOnHover(box);
    }
    // The second kind box ends at 102 + 92 = 194, or 202 on a phone with its offset of 8, so a
    // hint at 212 is clear of it in both layouts.
    Wrapped(SkinText(TL("Ipucu", column, 4, 212, width - 8, 140), {13, Skin::TextDim, Align::TopLeft}))
        ->SetText(T("W5.WIN.TITLE_HINT"));
}

void ZelkW5CharWin::BuildTitleList()
{
    constexpr float buttonW = 200;
    const float width = Shares().ListW;
    const Ref<Box> list = TL("UnvanListesi", _titlePage, Shares().ListX, 0, width, PageH);
    SkinImage(list, "ipucu", {0, 0, 0, 0.3f}, Veiled)->PointerTarget = true;
    _tListHead = SkinText(TL("Baslik", list, 16, 12, width - 32, 26), {17, Skin::Gold, Align::MidlineLeft, true});
    SkinImage(TL("Ayrac", list, 12, 42, width - 24, 5), "ayrac", Skin::GoldLo.WithAlpha(0.5f));
    _tListContent = ZelkW5Ui::ScrollView(Stretch("Kartlar", list, 10, 52, 6, 8), _tListScroll, 35, true);
    // Shares its place with the cards; PaintTitles shows it when the chosen kind has no entries.
    _tEmpty = Wrapped(SkinText(TL("Bos", list, 24, 150, width - 48, 120), {16, Skin::TextDim, Align::Top}));

    _tGoColl = ZelkW5Button::Create(
        list, "KoleksiyonaGit", Capitals("W5.WIN.TITLE_GO_COLLECTION"), ZelkW5Button::Kind::Ghost, [this] { ShowCollection(); },
        buttonW, ButtonH);
    // Centred in the list: with a width of 320 the left edge is (320 - 200) / 2 = 60, on a phone
    // with 334 it is 67.
    PlaceTL(_tGoColl->Rect(), (width - buttonW) / 2, 290, buttonW, ButtonH);
    // Hidden until PaintTitles finds a known but empty list and a visible collection tab.
    _tGoColl->Rect()->SetActive(false);
    WhenDressed([this] {
        Skin::DressScroll(_tListScroll->VerticalBar());
        Skin::DressButton(_tGoColl, Skin::Kademe::Hayalet, Skin::Boy::M, buttonW);
    });
}

void ZelkW5CharWin::BuildTitleDetail()
{
    // The text starts after the margin of 16, the icon well and a gap of 8: at 84 normally, at 68
    // on a phone. The inset grows with the well, about 13 on each side for 60, so the icon keeps
    // its share of it.
    const float width = Shares().DetailW(), wellSize = ZelkW5Mobil::On() ? 44 : 60, wellInset = wellSize / 4.6f,
                textX = 24 + wellSize;
    // PaintTitles looks up the direct children of this box by the names given below in order to
    // hide them, so a name changed here has to change there as well.
    _tDet = TL("UnvanAyrinti", _titlePage, Shares().DetailX, 0, width, PageH);
    SkinImage(_tDet, "ipucu", {0, 0, 0, 0.3f}, Veiled)->PointerTarget = true;
    const Ref<Box> well = TL("Yuva", _tDet, 16, 16, wellSize, wellSize);
    SkinImage(well, "yuva", {0, 0, 0, 0.4f});
    _tDIcon = SkinImage(Stretch("Ikon", well, wellInset, wellInset, wellInset, wellInset), "ikon_tac", Unseen);
    _tDName = SkinText(TL("Ad", _tDet, textX, 18, width - textX - 16, 30), {20, Skin::GoldHi, Align::MidlineLeft, true});
    _tDKind = SkinText(TL("Tur", _tDet, textX, 50, width - textX - 16, 22), {14, Skin::TextDim, Align::MidlineLeft});
    SkinImage(TL("Ayrac", _tDet, 12, 88, width - 24, 5), "ayrac", Skin::GoldLo.WithAlpha(0.5f));
    // The lower inset of 66 ends the text area at 602 - 66 = 536, which is 14 above the action
    // button.
    _tDBodyContent = ZelkW5Ui::ScrollView(Stretch("Govde", _tDet, 16, 98, 6, 66), _tDetScroll, 24, true);
    _tDBody = Wrapped(SkinText(Stretch("Yazi", _tDBodyContent, 0, 0, 10, 0), {14, Skin::Text, Align::TopLeft}));
    _tDBody->SetLineSpacing(4);
    // Caption and place are left open here; ShowTitleAction sets both.
    _tAct = ZelkW5Button::Create(_tDet, "TakCikar", "", ZelkW5Button::Kind::Primary, [this] { ClickTitleAction(); });
    _tDNone = Wrapped(SkinText(TL("Secilmedi", _tDet, 24, 200, width - 48, 80), {16, Skin::TextDim, Align::Top}));
    // _tActWearing is still empty and therefore differs from false, so this first call does not
    // return early and the button gets its caption and place.
    ShowTitleAction(false);

    Shrinking(_tDName, 16, 20);
    WhenDressed([this] {
        Shrinking(_tDName, 16, 20);
        Skin::DressScroll(_tDetScroll->VerticalBar());
        // Forgetting the state lets the next ShowTitleAction pass its early return and dress the
        // button, and the marked refresh brings about the repaint that calls it.
        _tActWearing.reset();
        _tRefresh.Mark();
    });
}

void ZelkW5CharWin::ShowTitleAction(bool wearing)
{
    const float width = Shares().DetailW() - 32;
    // Stores the new state and compares the old one in a single step. Repaints that change nothing
    // leave the button alone.
    if (std::exchange(_tActWearing, wearing) == wearing)
        return;
    _tAct->label->SetText(Capitals(wearing ? "W5.WIN.TITLE_UNEQUIP" : "W5.WIN.TITLE_EQUIP"));
    if (Dressed())
        Skin::DressButton(_tAct, wearing ? Skin::Kademe::Ikincil : Skin::Kademe::Birincil, Skin::Boy::M, width);
    // The top edge is 602 - 52 = 550 and the height 36, so 16 remain to the bottom of the page.
    PlaceTL(_tAct->Rect(), 16, PageH - 52, width, ButtonH);
}

// Makes the empty shell of card i. Its id stays 0 and its texts blank until PaintCard fills them,
// and the pool may show the same card for another title later.
ZelkW5CharWin::TCard ZelkW5CharWin::MakeCard(size_t i)
{
    TCard card;
    // The place follows from the index alone: card 2 starts at 2 * 70 = 140.
    card.r = TopStrip(Base::Format("Kart{0}", i), _tListContent, 0, 4, TCardPitch * float(i), CardH);
    SkinImage(card.r, "yuva", Well, Veiled);
    card.on = SkinImage(Stretch("Secili", card.r), "satir_ustunde", Lit);
    LightOnHover(card.r);
    card.strip = Img(TL("Nadirlik", card.r, 3, 8, 4, 48), Color());
    const Ref<Box> well = TL("Yuva", card.r, 14, 10, 44, 44);
    SkinImage(well, "yuva", {0, 0, 0, 0.4f});
    card.icon = SkinImage(Stretch("Ikon", well, 10, 10, 10, 10), "ikon_tac", Unseen);
    // This width holds until the first PaintCard, which sets it according to whether the badge is
    // shown.
    card.name = Shrinking(SkinText(TL("Ad", card.r, 68, 9, Shares().ListW - 178, 24), {16, Skin::Text, Align::MidlineLeft, true}),
                          13, ZelkW5Mobil::Grown(16));
    card.sub = SkinText(TL("Alt", card.r, 68, 34, Shares().ListW - 104, 20), {13, Skin::TextDim, Align::MidlineLeft});

    card.badge = TR("Rozet", card.r, 8, 10, 76, 22);
    SkinImage(card.badge, "tus", Skin::Good.WithAlpha(0.22f), {0.75f, 1, 0.7f, 1});
    SkinText(Stretch("Yazi", card.badge), {12, Skin::Good, Align::Center, true})->SetText(Capitals("W5.WIN.TITLE_WORN_BADGE"));
    // Captures the index and not a title, since the card is reused; ClickTitleCard reads the id
    // the card has at the moment of the click.
    MakeClickable(card.r, [this, i] { ClickTitleCard(i); });
    return card;
}

}
