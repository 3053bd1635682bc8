/*
 * Lays out the body of the entry window: a banner with three figures on top, and below it a row
 * with the cards to choose from and the panel with the two sides. BuildBody first works out how
 * much height has to go and keeps it in _cut, which the later steps read to shrink pictures and
 * texts. The builders store the boxes and labels they make in members or returned structs. Several
 * labels start out empty, so the window has to fill them afterwards.
 */
#include "UI/Season/ZelkW5HellEntryWin.h"

#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;

namespace {

// The index is the kind of the card, so this needs one picture for each of KindCards, in the same
// order.
constexpr const char* Art3[] = {"Cehennem/kart_tek", "Cehennem/kart_takim", "Cehennem/kart_veldran"};
constexpr Color Black{0, 0, 0, 1};
constexpr float Wide = 16 / 9.0f;

/// By how much the page must be lower so that a phone shows its buttons at once.
float MissingHeight(const Box& page)
{
    // However small the screen, no more than this is cut, and the rest is left below the edge.
    constexpr float most = 236;
    // The parent's height is turned into the page's own units: 600 at a scale of 1.2 shows 500, so
    // a page of 700 is 200 too high.
    const float shown = page.Parent()->Height() / page.MyNode().Scale().X;
    return ZelkW5Mobil::On() ? std::clamp(page.Height() - shown, 0.0f, most) : 0;
}

/// For a lower page, where longer texts reach the button.
void LetShrink(const Ref<Label>& text) { text->SetAutoSize(0.8f * text->Style().Size, text->Style().Size); }

}

void ZelkW5HellEntryWin::BuildBody(const Ref<Box>& body)
{
    // Has to come before anything is built, since BuildKind and BuildCamps size their parts by it.
    _cut = MissingHeight(*body);
    const float stepsH = StepsH - _cut;
    // The steps row bears the whole cut and the banner keeps its height, so the page ends up lower
    // by just that amount.
    if (_cut > 0)
        body->SetHeight(TopH + stepsH);
    BuildTop(TL("Ust", body, 0, 0, InW, TopH - 1));
    Img(TL("UstCizgi", body, 0, TopH - 1, InW, 1), Thm().line);
    const Ref<Box> steps = TL("Adimlar", body, 0, TopH, InW, stepsH);
    // Sits in the last unit before the camp panel, which starts at InW - CampW.
    Img(TL("Cizgi", steps, InW - CampW - 1, 0, 1, stepsH), Thm().line);
    H5(steps, "Adim1", 20, 18, 600, T("STEP1"));
    for (size_t kind = 0; kind < KindCards.size(); kind++)
        KindCards[kind] = BuildKind(steps, int32_t(kind));
    BuildCamps(TL("Kamp", steps, InW - CampW, 0, CampW, stepsH));
}

void ZelkW5HellEntryWin::BuildTop(const Ref<Box>& top)
{
    constexpr float split = InW * 0.45f;
    Cover(top, Wide, 0.4f)->SetSprite(Art("Etkinlik/kart_cehennem"));
    // Both gradients have the same colour and an alpha of 0.55 where they meet, so no seam shows
    // at the split.
    Img(TL("KarartmaSol", top, 0, 0, split, TopH - 1), HGrad(ZelkW5Theme::H("#0c0806", 0.95f), ZelkW5Theme::H("#0c0806", 0.55f)));
    Img(TL("KarartmaSag", top, split, 0, InW - split, TopH - 1),
        HGrad(ZelkW5Theme::H("#0c0806", 0.55f), ZelkW5Theme::H("#0c0806", 0.85f)));

    // The title's box is higher than the line it counts for, and is moved up by half the
    // difference to stay centred. With F(34) at 34 the line is 39.7 and the box 49.9, so it starts
    // 5.1 higher, while the text below still goes by the line.
    const float lineY = F(12) + 36, lineH = F(34) * 1.05f + 4, nameH = F(34) * 1.35f + 4;
    Tc(TL("Kucuk", top, 28, 28, 760, F(12) + 4), T("SMALL"), 12, Thm().gold, 30, Align::MidlineLeft, /*caps*/ true);
    Tc(TL("Ad", top, 28, lineY - (nameH - lineH) / 2, 760, nameH), T("TITLE"), 34, ZelkW5Theme::H("#fff2d6"), 0)
        ->SetUnderlay({{.Color = {0, 0, 0, 0.9f}, .Offset = {}, .Dilate = 0.5f, .Softness = 0.9f}});
    Tb(TL("Aciklama", top, 28, lineY + lineH + 2, 860, F(13.5f) * 1.35f), T("LEAD", KillFame, DeathFame), 13.5f,
       ZelkW5Theme::H("#e6d8bc"));

    // FameRow moves y down past the row it has made, so the order of these calls is the order on
    // screen.
    float y = 26;
    _fame = FameRow(top, "Sohret", "FAME", /*asTitle*/ false, y);
    _rank = FameRow(top, "Sira", "DAILY_RANK", /*asTitle*/ false, y);
    _title = FameRow(top, "Unvan", "TITLE_LBL", /*asTitle*/ true, y);
}

// Makes a caption and an empty value beside it and returns both labels.
ZelkW5HellEntryWin::Figure ZelkW5HellEntryWin::FameRow(const Ref<Box>& top, const std::string& name, std::string_view key,
                                                       bool asTitle, float& y)
{
    const float size = asTitle ? 15 : 26;
    const float labelH = std::max(F(size), F(11) + 2) * (asTitle ? 1.2f : 1) + 2;
    const float valueH = std::max(labelH, F(size) * (asTitle ? 1.45f : 1.32f) + 2);
    // The value's box grows upwards, so its bottom edge stays level with the caption's and both
    // texts stand on the same edge. With F(26) at 26 the caption is 28 high and the value 36.3,
    // which therefore starts 8.3 above y.
    const Ref<Box> value = TR(name + "D", top, 28, y + labelH - valueH, 300, valueH);
    const Figure made{Tb(TR(name + "A", top, 148, y, 300, labelH), Up(T(key)), 11, Thm().txt2, Align::BottomRight),
                      asTitle ? Tc(value, "", size, ZelkW5Theme::H("#ff9fd0"), 0, Align::BottomRight)
                              : Tb(value, "", size, Color(), Align::BottomRight, /*bold*/ true)};
    made.label->SetCharacterSpacing(8);
    y += labelH + 6;
    return made;
}

ZelkW5HellEntryWin::KindCard ZelkW5HellEntryWin::BuildKind(const Ref<Box>& steps, int32_t kind)
{
    const ZelkW5Theme& look = Thm();
    // Shared by the card's face and its button, so both choose the same kind. The number is
    // copied, as the handler outlives this call.
    const auto choose = [this, kind] { SelectKind(kind); };
    // The picture gives up 0.8 of the cut and the space above the button the other 0.2. With a cut
    // of 100 the card is 100 lower and its picture 80.
    const float pictureH = PicH - 0.8f * _cut, textY = pictureH + 12;    // and the room above the button
    KindCard card;
    card.r = TL(Format("Tur{0}", kind), steps, 20 + float(kind) * (KindW + 14), 44, KindW, KindH - _cut);
    card.glow = Glow(Stretch("Isik", card.r, -26, -26, -26, -26), look.goldHi.WithAlpha(0));
    card.frame = Img(Stretch("Cerceve", card.r), look.line);
    Click(&card.frame->Box(), choose);
    Img(Stretch("Ic", card.r, 1, 1, 1, 1), ZelkW5Theme::H("#120d0a"));
    const Ref<Box> picture = TL("Gorsel", card.r, 1, 1, KindW - 2, pictureH);
    card.art = Cover(picture, Wide, 0.3f);
    card.art->SetSprite(Art(Art3[kind]));
    Img(Stretch("Golge", picture), Grad(ZelkW5Theme::H("#0a0705", 0), ZelkW5Theme::H("#0a0705", 0.95f), 0.5f, 1));

    card.h = Tc(TL("Ad", card.r, 14, textY, TextW, F(17) * 1.1f + 2), T(Format("K{0}", kind)), 17, ZelkW5Theme::H("#fff0cf"), 0);
    card.p = Tb(TL("Kural", card.r, 14, textY + F(17) * 1.1f + 8, TextW, 120), T(Format("K{0}_P", kind)), 12.5f,
                ZelkW5Theme::H("#d9c9aa"), Align::TopLeft);
    // Wrapping and line spacing have to be set before the height is measured below, as both change
    // it.
    card.p->SetWrap(true);
    card.p->SetLineSpacing(14);
    // The box was made 120 high as a mere start. The measured height replaces it, and the next
    // text follows directly under the rule, however many lines that takes.
    const float ruleH = std::ceil(card.p->PreferredHeight(TextW));
    card.p->Box().SetHeight(ruleH + 2);
    // Positions count upwards, so a box placed 100 down has a Y of -100, and subtracting it adds
    // those 100: the text starts at ruleH + 108.
    card.who = Tb(TL("Kim", card.r, 14, ruleH + 8 - card.p->Box().Position().Y, TextW, 40), "", 11.5f, look.txt2, Align::TopLeft);
    card.who->SetWrap(true);
    // On a page of full height the text keeps its size; on a lower one it may go down to 0.8 of it
    // before it meets the button.
    if (_cut > 0)
        LetShrink(card.who);
    card.btn = Btn(card.r, "Dugme", 14, KindTop(), TextW, 30, 12, choose);
    card.ring = Img(Stretch("Secim", card.r, -1, -1, -1, -1), Unseen);
    Lines(&card.ring->Box(), look.goldHi);
    return card;
}

// Stacks the two sides and the rules in slots 0, 1 and 2 of SideTop, with the button for entering
// below them.
void ZelkW5HellEntryWin::BuildCamps(const Ref<Box>& panel)
{
    Img(panel, Mix(Black, 0.2f));
    H5(panel, "Adim2", 20, 18, 300, T("STEP2"));
    RedSide = BuildSide(panel, /*red*/ true);
    BlueSide = BuildSide(panel, /*red*/ false);

    const Ref<Box> rules = TL("Kurallar", panel, 20, SideTop(2), 320, 140);
    Img(rules, Mix(Thm().goldHi, 0.05f));
    Img(Box::Create("Cizgi", rules, {{0, 0}, {0, 1}, {0, 0.5f}, {}, {3, 0}}), Thm().gold);
    // Left empty here and kept in _rules, with wrapping on, so that a text of several lines can be
    // set later.
    _rules = Tb(Stretch("Yazi", rules, 15, 10, 12, 10), "", 12.5f, ZelkW5Theme::H("#d9c9aa"), Align::TopLeft);
    _rules->SetWrap(true);
    _rules->SetLineSpacing(4);
    if (_cut > 0)
        LetShrink(_rules);
    GoButton = Btn(panel, "Gir", 20, GoTop(), 320, 46, 15, [this] { Go(); });
    GlowBehind(GoButton);
}

ZelkW5HellEntryWin::Side ZelkW5HellEntryWin::BuildSide(const Ref<Box>& panel, bool red)
{
    // The name and the line under it are centred as one block: a side 90 high with lines of 22 and
    // 16 leaves 26 above them.
    const float nameH = F(18) * 1.1f + 2, subH = F(12) * 1.35f, top = (SideHeight() - nameH - subH) / 2;
    Side side;
    // Red takes the upper slot and blue the lower one, whatever the order of the calls.
    side.r = TL(red ? "Kirmizi" : "Mavi", panel, 20, SideTop(red ? 0 : 1), 320, SideHeight());
    Click(side.r, [this, red] { SelectCamp(red); });
    // Made unseen, so neither side looks chosen when it is built.
    side.glow = Glow(Stretch("Isik", side.r, -14, -14, -14, -14), Unseen);
    side.bg = Img(Stretch("Zemin", side.r), Color());
    side.edges = Lines(Stretch("Cerceve", side.r), Thm().line);
    // The flag's box leaves 12 above and 14 below. The picture keeps its shape within the width of
    // 64 and isn't stretched to the box.
    side.flag = ZelkW5Pieces::Drawn(TL("Bayrak", side.r, 12, 12, 64, SideHeight() - 26),
                                    Art(red ? "Cehennem/kamp_kirmizi" : "Cehennem/kamp_mavi"));
    side.flag->SetKeepsAspect(true);
    side.b =
        Tc(TL("Ad", side.r, 88, top, 220, nameH), T(red ? "SUN" : "TIAN"), 18, ZelkW5Theme::H(red ? "#ff9a88" : "#9cc6ff"), 0);
    side.s = Tb(TL("Alt", side.r, 88, top + nameH, 220, subH), T(red ? "SUN_SUB" : "TIAN_SUB"), 12, Thm().txt2);
    return side;
}

}
