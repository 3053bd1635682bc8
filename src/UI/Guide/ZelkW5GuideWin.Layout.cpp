/*
 * Builds the widgets of the guide window and lays out their contents. Build creates the window
 * with its list, page and navigation once; the Lay methods and BuildKeyTable run again whenever
 * the contents change. Rows, dots and key lines are kept and reused, so each laying must set
 * whatever an earlier use may have left behind. Their click handlers hold an index, not a section
 * or page, and look up the contents when clicked. All measures are in units of the fixed Size; on
 * a phone the finished layout is scaled to the window.
 */
#include "UI/Guide/ZelkW5GuideWin.h"

#include "Engine/Ui/Box.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Guide/ZelkW5GuideStage.h"
#include "UI/Guide/ZelkW5GuideTargets.h"
#include "UI/Guide/ZelkW5GuideUi.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5Input.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
namespace Content = ZelkGuideContent;
using Engine::Ui::Overflow;
using ZelkUiText::T;
using ZelkW5Pieces::Caption;
using Kind = ZelkW5Button::Kind;

namespace {

constexpr Color OffColor{0.89f, 0.33f, 0.25f, 1};
constexpr float ScrollStep = 24, KeyStep = 26, KeyColumnGap = 16;

// Taken from the fixed Size and not from the real window, so that a phone, whose window is larger,
// gets the same layout before scaling.
float BodyHeight() { return ZelkW5GuideWin::Size.Y - Th().windowHeaderH - 24; }

Ref<Image> Icon(const Ref<Box>& box, std::shared_ptr<Sprite> sprite = {})
{
    const Ref<Image> icon = Img(box, std::move(sprite));
    icon->SetKeepsAspect(true);
    return icon;
}

/// What the rows of sections and of hits have in common.
void Assign(ZelkW5GuideWin::Row& row, const GuideSection* section, const GuidePage* page, bool current)
{
    // A null page makes a section row, otherwise the row is a hit. The same row may have been the
    // other kind before, so wrapping, overflow, spacing, font size and colours are set for both
    // kinds. The callers adjust sizes and colours afterwards, hence must call this first.
    row.s = section;
    row.p = page;
    row.icon->SetSprite(TalvorTexts::Art(section->Icon));
    // Without art the image is switched off, lest an empty picture be drawn.
    row.icon->SetEnabled(bool(row.icon->Sprite()));
    row.stripe->SetEnabled(current);
    row.bg->SetColor(current ? Th().gold.WithAlpha(0.16f) : Unseen);
    row.title->SetText(page ? page->Title : section->Title);
    row.title->SetColor(current ? Th().goldHi : Th().txt);
    row.title->SetBold(current || page);
    row.title->SetWrap(!page);
    row.title->SetOverflow(page ? Overflow::Ellipsis : Overflow::Show);
    row.title->SetLineSpacing(page ? 0 : -8);
    row.sub->SetWrap(page);
    row.sub->StopAutoSize();
    row.sub->SetFontSize(page ? 12 : 11);
    row.sub->SetColor(page ? Th().txt2 : OffColor);
}

}

Ref<ZelkW5GuideWin> ZelkW5GuideWin::Build(const Ref<ZelkW5Windows>& host, const Ref<ZelkW5GuideUi>& u)
{
    const Ref<ZelkW5Window> win = ZelkW5Window::Create(u->Scaled, "W5Rehber", "W5.REHBER.TITLE",
                                                       ZelkW5Mobil::On() ? ZelkW5Mobil::WindowSize(u->Scaled, Size * 2) : Size);
    win->escCloses = true;
    win->DockAt(ZelkW5Window::Dock::Single);
    if (const Ref<Node> ground = win->MyNode().FindChild("Cerceve/Taban"))
        ground->Find<Image>()->SetAlpha(1);
    Icon(TL("BaslikSimge", win->Rect(), 12, 6, 28, 28), TalvorTexts::Art("ikon_rehber"));
    Box& title = win->TitleText->Box();
    // Only the left edge moves, by 30, to clear the icon; the right edge stays.
    title.SetOffsets(title.OffsetMin() + Vec2{30, 0}, title.OffsetMax());

    const Ref<ZelkW5GuideWin> guide = win->Rect()->Add<ZelkW5GuideWin>();
    guide->Win = win;
    guide->_tip = host->Tip;
    if (ZelkW5Mobil::On()) {    // where the page scrolls, the way to the next one stays in sight
        // The factor that makes list and page together fill the body's width: a body twice as wide
        // as both gives 2. The strip kept free below is then NavH * 2 high.
        const float scale = win->Body->Width() / (PageX + PageW);
        const Ref<Box> above = Stretch("Ust", win->Body, 0, 0, 0, NavH * scale);
        guide->BuildPages(ZelkW5Mobil::Page(above, {PageX + PageW, BodyHeight()}));
        // The place is multiplied by the scale but the size is not, because SetScale enlarges the
        // box itself.
        const Ref<Box> navigation = BL("Gezinti", win->Body, PageX * scale, 0, PageW, NavH);
        navigation->SetScale(scale);
        guide->BuildNavigation(navigation);
    } else {
        guide->BuildPages(win->Body);
        guide->BuildNavigation(TL("Gezinti", win->Body, PageX, BodyHeight() - NavH, PageW, NavH));
    }
    // Comes last, because OnToggled uses Search and Stage, which the steps above create.
    win->Toggled.Subscribe<&ZelkW5GuideWin::OnToggled>(&*guide);
    return guide;
}

void ZelkW5GuideWin::BuildPages(const Ref<Box>& parent)
{
    BuildList(TL("Sol", parent, 0, 0, ListW, BodyHeight()));
    BuildPage(TL("Sag", parent, PageX, 0, PageW, BodyHeight()));
}

// ---- the list

void ZelkW5GuideWin::BuildList(const Ref<Box>& column)
{
    const Ref<Box> search = TL("Arama", column, 0, 0, ListW, SearchH);
    Search = ZelkW5Input::Create(search, T("W5.REHBER.SEARCH"));
    Search->field->Changed.Subscribe<&ZelkW5GuideWin::OnQuery>(this);
    Img(R("Buyutec", search, MiddleRight, {-8, 0}, {14, 14}, MiddleRight), Ring(70), Th().txt3);

    // The list begins at 40 and ends 34 above the column's bottom. The switch below it takes the
    // last 26, which leaves a gap of 8.
    const Ref<Box> list = TL("Liste", column, 0, 40, ListW, BodyHeight() - 74);
    Panel(list, /*shadow*/ false);
    _listContent = ZelkW5Ui::ScrollView(list, _listScroll, ScrollStep, /*fromTop*/ true);
    _empty = TL("Bos", list, 10, 10, 230, 120);
    _emptyText = Caption(_empty, "", {.size = 14, .color = Th().txt2, .align = Align::TopLeft, .wraps = true});
    _empty->SetActive(false);
    BuildIntroSwitch(column);
}

void ZelkW5GuideWin::BuildIntroSwitch(const Ref<Box>& column)
{
    const Ref<Box> row = TL("TanitimAnahtari", column, 0, BodyHeight() - 26, ListW, 26), box = TL("Kutu", row, 2, 4, 18, 18);
    // The HUD art or its sprites may be missing; plain coloured boxes then stand in for frame and
    // tick.
    const auto frame = Th().hud ? Th().hud->tickbox : nullptr, tick = Th().hud ? Th().hud->tickboxCheck : nullptr;
    Img(box, frame, frame ? Color() : Th().line);
    // Paint alone switches the tick, from IntroOn, so it also follows a change made outside this
    // window.
    _introTick = Img(Stretch("Tik", box), tick, tick ? Color() : Th().goldHi);
    Caption(row, "Yazi", {26, 0, 224, 26}, T("W5.REHBER.INTRO_SWITCH"), {.color = Th().txt2});
    MakeClickable(row, [this] { ClickIntroSwitch(); });
    ZelkW5TipOn::Add(row, _tip, [] { return T("W5.REHBER.INTRO_SWITCH_TIP"); });
}

ZelkW5GuideWin::Row ZelkW5GuideWin::MakeRow(size_t index)
{
    const auto& look = Th();
    Row row;
    row.r = TL(Base::Format("Satir{0}", index), _listContent, 0, 0, RowW, 44);
    row.bg = Img(row.r, Unseen);
    // OnRow finds the section or page by the index at the time of the click, since the row's
    // contents change with each list.
    row.b = MakeClickable(row.r, [this, index] { OnRow(index); });
    // A right inset of RowW - 3 leaves a bar 3 wide at the left edge.
    row.stripe = Img(Stretch("Serit", row.r, 0, 4, RowW - 3, 4), look.goldHi);
    row.icon = Icon(TL("Simge", row.r, 6, 6, 32, 32));
    row.title = Caption(row.r, "Ad", {44, 0, 176, 44}, "", {.size = 14, .color = look.txt});
    row.sub =
        Caption(row.r, "Alt", {44, 24, 176, 36}, "", {.size = 12, .color = look.txt2, .align = Align::TopLeft, .cut = true});

    // Places given here are provisional; LaySectionRow moves the chip, and both Lay methods set
    // title and sub anew.
    row.chipR = TL("Yeni", row.r, 150, 13, 44, 18);
    Img(row.chipR, look.lacquer);
    Img(TopStrip("Kenar", row.chipR, 0, 0, 0, 1), look.goldHi);
    row.chip = Caption(Stretch("Yazi", row.chipR), T("W5.REHBER.NEW"),
                       {.size = ZelkW5Mobil::On() ? 13 : 10.0f, .color = look.goldHi, .bold = true, .align = Align::Midline});
    row.chip->SetCharacterSpacing(2);

    const Ref<Box> tick = R("Okundu", row.r, MiddleRight, {-8, 0}, {10, 10}, MiddleRight);
    row.tick = Img(tick, Circle(), look.jade.WithAlpha(0.7f));
    // The image must take the pointer for its tip to appear.
    row.tick->PointerTarget = true;
    ZelkW5TipOn::Add(tick, _tip, [] { return T("W5.REHBER.READ_TIP"); });
    return row;
}

// Returns the height, from which Paint places the next row. A section that is off gets 56 instead
// of 48, for the extra line that says so.
float ZelkW5GuideWin::LaySectionRow(Row& row, const GuideSection* section)
{
    const bool off = Content::Off(section),
               isNew = ZelkW5GuideUi::IntroOn() && Content::IsNew(section, ZelkW5GuideUi::Store.get());
    const float height = off ? 56 : 48;
    Assign(row, section, nullptr, section == Section);
    // Centres the 32 high icon: 12 from the top in a row of 56, 8 in one of 48.
    PlaceTL(&row.icon->Box(), 6, (height - 32) / 2);
    // With the chip shown the title ends at 44 + 126 = 170, clear of the chip at 176.
    PlaceTL(&row.title->Box(), 44, off ? 2 : 0, isNew ? 126 : 160, off ? 36 : 48);
    row.title->SetAutoSize(11, 14);
    // Must follow Assign, which sets the colour for each row; the current section keeps its
    // highlight even when off.
    if (off && section != Section)
        row.title->SetColor(Th().txt2);
    PlaceTL(&row.sub->Box(), 44, 37, 174, 16);
    row.sub->SetText(T("W5.REHBER.OFF"));
    row.sub->Box().SetActive(off);
    PlaceTL(row.chipR, 176, (height - 18) / 2);
    row.chipR->SetActive(isNew);
    // Chip and tick exclude each other: a section marked as new shows no tick, even when all its
    // pages are read.
    row.tick->Box().SetActive(!isNew && AllRead(section));
    return height;
}

float ZelkW5GuideWin::LayHitRow(Row& row, const Content::Hit& hit)
{
    const bool isPhone = ZelkW5Mobil::On();
    // The sub text gets what is left below the title, height - 26: 20 for the section's name
    // alone, 52 with a snippet, 76 on a phone, where the letters are larger.
    const float height = hit.Snippet.empty() ? 46 : isPhone ? 102 : 78;
    Assign(row, hit.Section, hit.Page, hit.Page == Page);
    PlaceTL(&row.icon->Box(), 6, 6);
    PlaceTL(&row.title->Box(), 44, 2, 176, 22);
    row.title->StopAutoSize();
    row.title->SetFontSize(14);
    PlaceTL(&row.sub->Box(), 44, 24, 176, height - 26);
    row.sub->SetText(hit.Section->Title + (Content::Off(hit.Page) ? " · " + T("W5.REHBER.OFF_SHORT") : "")
                     + (hit.Snippet.empty() ? "" : "\n" + hit.Snippet));
    // Overrides the size 12 that Assign has set, so it must come later.
    if (isPhone) {
        row.sub->StopAutoSize();
        row.sub->SetFontSize(16.2f);    // two millimetres
    }
    row.sub->Box().SetActive(true);
    // A reused row may still show the chip or the tick of a section.
    row.chipR->SetActive(false);
    row.tick->Box().SetActive(false);
    return height;
}

// ---- the page

void ZelkW5GuideWin::BuildPage(const Ref<Box>& column)
{
    const auto& look = Th();
    _icon = Icon(TL("Simge", column, 0, 2, 40, 40));
    // No picture until ShowPage sets one.
    _icon->SetEnabled(false);
    _caption = Caption(column, "Bolum", {50, 0, 442, 18}, "", {.color = look.gold, .spacing = 4});
    _title = Caption(column, "Sayfa", {50, 18, 442, 30}, "", {.size = 22, .color = look.goldHi, .bold = true, .cut = true});

    _show = ZelkW5Button::Create(column, "Goster", T("W5.REHBER.SHOW"), Kind::Primary, [this] { DoShow(); }, 150, 34);
    // Asks for the page at the time of the tip, and there may be none yet.
    ZelkW5TipOn::Add(_show->Rect(), _tip, [this] { return Page ? ZelkW5GuideTargets::Tip(Page->Show) : ""; });
    _site = ZelkW5Button::Create(column, "Sitede", T("W5.REHBER.SITE"), Kind::Ghost, [this] { OpenSite(); }, 140, 34);
    ZelkW5TipOn::Add(_site->Rect(), _tip, [this] { return T("W5.REHBER.SITE_TIP", Content::SiteLink(Page)); });

    Stage = ZelkW5GuideStage::Build(TL("Sahne", column, 0, 56, PageW, StageH), PageW, StageH, /*compact*/ false);

    // Ends 46 above the column's bottom, which keeps the text clear of the navigation.
    _textContent =
        ZelkW5Ui::ScrollView(TL("Metin", column, 0, 366, PageW, BodyHeight() - 412), _textScroll, ScrollStep, /*fromTop*/ true);
    // The height of 10 is a placeholder; ShowText measures the text and sets the real one, also
    // for the key table below.
    _body = Caption(TL("Yazi", _textContent, 0, 0, TextW, 10), "",
                    {.size = 16, .color = look.txt, .align = Align::TopLeft, .wraps = true});
    _body->SetLineSpacing(6);
    _body->SetParagraphSpacing(8);
    _keys = TL("Tuslar", _textContent, 0, 0, TextW, 10);
    _keys->SetActive(false);
}

// Uses only PageW and the bar's own coordinates, so the same code fills the plain bar and the
// scaled one of a phone.
void ZelkW5GuideWin::BuildNavigation(const Ref<Box>& bar)
{
    Img(TopStrip("Cizgi", bar, 0, 0, 0, 1), Fade(), Th().goldLo);
    _prev = ZelkW5Button::Create(bar, "Onceki", T("W5.REHBER.PREV"), Kind::Ghost, [this] { Step(-1); }, 120, 30);
    PlaceTL(_prev->Rect(), 0, 8);
    _next = ZelkW5Button::Create(bar, "Sonraki", T("W5.REHBER.NEXT"), Kind::Ghost, [this] { Step(1); }, 120, 30);
    // Buttons take their width from their texts, so the right one is placed by its finished width;
    // the page number likewise starts 10 after the left one.
    PlaceTL(_next->Rect(), PageW - _next->Rect()->Width(), 8);
    _dots = TL("Noktalar", bar, PageW / 2 - 120, 8, 240, 30);
    _pageNo = Caption(bar, "SayfaNo", {_prev->Rect()->Width() + 10, 8, 140, 30}, "", {.color = Th().txt2});
}

Ref<Image> ZelkW5GuideWin::MakeDot(size_t index)
{
    const Ref<Image> dot = Img(TL(Base::Format("Nokta{0}", index), _dots, 0, 0, 10, 10), Circle(), Th().txt3);
    MakeClickable(&dot->Box(), [this, index] { OnDot(index); });
    return dot;
}

void ZelkW5GuideWin::LayDots(size_t count, size_t current)
{
    // The row of dots is centred in its 240 wide box: three dots at a step of 18 take 54 and start
    // at 93. On a phone the step is 44, to give fingers room.
    const float step = ZelkW5Mobil::On() ? 44 : 18, left = (_dots->Width() - float(count) * step) / 2;
    _dotImgs.Show(count, [&](Ref<Image>& dot, size_t i) {
        // The current dot is 12 wide, the others 10 with an inset of 1, so all centres keep the
        // same distance.
        const float inset = i == current ? 0 : 1, size = 12 - 2 * inset;
        PlaceTL(&dot->Box(), left + float(i) * step + inset, 10 + inset, size, size);
        dot->SetColor(i == current ? Th().goldHi : Th().txt3);
    });
}

ZelkW5GuideWin::KeyLine ZelkW5GuideWin::MakeKeyLine(size_t index)
{
    constexpr float width = (TextW - KeyColumnGap) / 2;
    KeyLine line;
    line.r = TL(Base::Format("Satir{0}", index), _keys, 0, 0, width, 24);
    line.bg = Img(line.r, Unseen);
    // The name ends at width - 112 and the key's cap begins at width - 110, so a long name is cut
    // before it reaches the cap.
    line.name = Caption(line.r, "Ad", {8, 0, width - 120, 24}, "", {.size = 14, .color = Th().txt, .cut = true});
    const Ref<Box> cap = TR("Tus", line.r, 6, 3, 104, 18);
    Img(cap, Th().gold.WithAlpha(0.18f));
    Img(TopStrip("Kenar", cap, 0, 0, 17, 1), Th().goldLo);
    line.key = Caption(Stretch("Yazi", cap, 2, 0, 2, 0), "", {.color = Th().goldHi, .align = Align::Midline});
    line.key->SetBold(true);
    line.key->SetAutoSize(9, 13);
    return line;
}

// Fills the left column first, then the right: five rows give perColumn 3, so rows 0 to 2 stand
// left and 3 and 4 right. Returns the height, here 3 * 26 = 78, for ShowText to add up. When off,
// no rows are asked for and the height is 0.
float ZelkW5GuideWin::BuildKeyTable(bool on, float y)
{
    const std::vector<Content::KeyRow> rows = on ? Content::KeyRows() : std::vector<Content::KeyRow>();
    const size_t perColumn = (rows.size() + 1) / 2;
    // With no rows perColumn is 0, but the function is then not called, so nothing is divided by
    // it.
    _keyRows.Show(rows.size(), [&](KeyLine& line, size_t i) {
        PlaceTL(line.r, (line.r->Width() + KeyColumnGap) * float(i / perColumn), KeyStep * float(i % perColumn));
        // The shade goes by the place within the column, so lines side by side match.
        line.bg->SetColor({0, 0, 0, i % perColumn % 2 == 0 ? 0.22f : 0.1f});
        line.name->SetText(rows[i].Label);
        line.key->SetText(rows[i].Key);
    });
    _keys->SetActive(on);
    PlaceTL(_keys, 0, y, TextW, KeyStep * float(perColumn));
    return _keys->Height();
}

}
