/*
 * Builds the forge window, with its tabs and one page for each tab, and fits the whole to its
 * texts. Build makes the frame, the shared page area and then the pages, which start hidden and
 * hold their widgets in a Page: cells by slot, lines of text, a heading, a description and rows of
 * buttons. Clicks go to the forge modules through lambdas. The first coordinates are provisional
 * where texts decide: FixLayout later draws every page, measures captions and paragraphs, and sets
 * the tabs, the buttons and the window's size. It does so once, until _fixed is cleared.
 */
#include "UI/Forge/ZelkW5ZtlUi.h"
#include "Base/Guard.h"
#include "Base/Log.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/EventSystem.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Kit/ZelkLayouts.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5HudKit.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5UiFx.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using Base::Format;
using Engine::Rect;
using Engine::Ui::Overflow;
using ZelkW5Pieces::Caption;
using Kind = ZelkW5Button::Kind;

namespace {

constexpr Vec2 LeastWindow{463, 556}, TabSize{62, 61};
constexpr Rect PageArea{7, 153, 450, 386};
constexpr float TabY = 62, TabLabelY = 123, TabLabelHeight = 21, LeastTabStep = 64, TabGap = 8, TabSide = 16;
// RightEdge is where rows of buttons and paragraphs end. LeastPageHeight is the floor that
// Bottom() starts from.
constexpr float LeftEdge = 18, RightEdge = 432, PlateInset = 12, LeastPageHeight = 300, BottomPad = 12, BottomMargin = 8;
constexpr float TextSize = 15, HeadingSize = 16, CaptionSize = 15.5f, LineHeight = 20, CellSize = 44, FrameSize = 41;
constexpr float ButtonHeight = 28, ButtonGap = 16, LeastButtonWidth = 96, HoleWidth = 104, HoleStep = 110;
constexpr const char* TabLayout = "ZUNTIANLU_NEW";

void Rules(const Ref<Box>& page, float x, float upper, float lower, float width)
{
    for (const float y : {upper, lower})
        ZelkW5Pieces::Patch(page, "Cizgi", {x, y, width, 1}, Th().line.WithAlpha(0.55f));
}

Ref<Label> OneLine(const Ref<Box>& page, std::string_view name, float x, float y, float width, const Color& color = Th().txt)
{
    return Caption(page, name, {x, y, width, LineHeight}, "", {.size = TextSize, .color = color, .cut = true});
}

/// "Ücret:" and, in gold, its value, which reaches as far as the right edge of texts.
std::pair<Ref<Label>, Ref<Label>> Figure(const Ref<Box>& page, const std::string& name, float y, float nameWidth,
                                         float right = 430)
{
    // With a nameWidth of 110 the value starts at 47 + 110 + 3 = 160 and, up to 430, is 270 wide.
    constexpr float x = 47, gap = 3;
    const float valueX = x + nameWidth + gap;
    return {OneLine(page, name + "Etiket", x, y, nameWidth), OneLine(page, name, valueX, y, right - valueX, Th().goldHi)};
}

Ref<Label> Heading(const Ref<Box>& page, float x, float y, float width)
{
    const Ref<Label> label = OneLine(page, "AciklamaBaslik", x, y, width);
    // Taller than the other single lines, as its letters may grow to HeadingSize.
    label->Box().SetHeight(24);
    label->SetAutoSize(TextSize, HeadingSize);
    return label;
}

Ref<Label> Para(const Ref<Box>& page, const Rect& at)
{
    // The width is held back so that no paragraph passes RightEdge: at x 23 there is room for 432
    // - 23 = 409, just what the card page asks for.
    const Ref<Label> label = Caption(page, "Aciklama", {at.X, at.Y, std::min(at.Width, RightEdge - at.X), at.Height}, "",
                                     {.size = TextSize, .color = Th().txt2, .align = Align::TopLeft, .wraps = true});
    label->SetOverflow(Overflow::Cut);
    return label;
}

Ref<Label> PicWord(const Ref<Box>& page, std::string_view name, std::string_view key, float from, float to)
{
    // Fills the gap between two cells, from one x to the other. HeadingSize is only the upper
    // limit here; LayOut() looks for a size that fits the gap.
    return Caption(page, name, {from, 61, to - from, 24}, Capitals(key),
                   {.size = HeadingSize, .color = Th().goldHi, .bold = true, .align = Align::Center});
}

Ref<ZelkW5Button> TextButton(const Ref<Box>& page, std::string_view name, std::string_view key, Kind kind,
                             std::function<void()> click)
{
    const auto button =
        ZelkW5Button::Create(page, name, ZelkUiText::T(key), kind, std::move(click), LeastButtonWidth, ButtonHeight);
    ZelkW5Pieces::SetLetters(*button, {.size = CaptionSize});
    // Until LayOut() has widened the button, a long caption may stick out of it instead of being
    // cut.
    button->label->SetOverflow(Overflow::Show);
    return button;
}

/// For what pays or destroys without a question.
Ref<ZelkW5Button> CostlyButton(const Ref<Box>& page, std::string_view name, std::string_view key, Kind kind,
                               std::function<void()> click)
{
    const auto button = TextButton(page, name, key, kind, std::move(click));
    // Buttons that lead to a question, such as those calling AskCardUp or AskCrystal, are made
    // with TextButton and go without this.
    button->MyNode().Add<Engine::Ui::FirstPressOnly>();
    return button;
}

Ref<ZelkW5Button> BackButton(const Ref<Box>& page, std::function<void()> click)
{
    return TextButton(page, "Geri", "W5.ZTL.BACK", Kind::Ghost, std::move(click));
}

/// How far down its controls reach.
float Bottom(const Ref<Box>& page)
{
    constexpr float longTexts = 1.4f;
    float bottom = LeastPageHeight;
    for (const auto& child : page->MyNode().Children()) {
        // Hidden children don't count, so a page is only as deep as what it shows at the moment.
        const Box* const box = Box::Of(*child);
        if (!box || !child->ActiveSelf())
            continue;
        float height = box->Height();
        // A wrapped text may need more height than its box has. With TextStretch on, 1.4 times the
        // measured height is reserved.
        if (const Ref<Label> text = child->Find<Label>(); text && text->Style().Wrap && !text->Text().empty())
            height = std::max(height, text->PreferredHeight(box->Width()) * (ZelkW5ZtlUi::TextStretch > 0 ? longTexts : 1));
        // Y falls below 0 on the way down, so subtracting it adds the distance from the top: a box
        // 100 high at Y -296 reaches 396.
        bottom = std::max(bottom, height - box->Position().Y);
    }
    return bottom;
}

}

// The index is the slot number. Three places lie in the top row, then two rows of six.
// BuildDecompose sets each cell 2 further left and up, so {111, 29} becomes 109, 27.
const std::array<Vec2, 15> ZelkW5ZtlUi::DecAt = {{{111, 29},
                                                  {199, 28},
                                                  {287, 30},
                                                  {53, 95},
                                                  {107, 95},
                                                  {167, 95},
                                                  {225, 95},
                                                  {283, 95},
                                                  {343, 95},
                                                  {53, 143},
                                                  {107, 143},
                                                  {167, 143},
                                                  {225, 143},
                                                  {284, 143},
                                                  {343, 143}}};

Ref<ZtlCell> ZtlCell::Create(const Ref<Box>& parent, std::string_view name, float x, float y, float size,
                             const Ref<ZelkW5ZtlUi>& owner, int32_t tab, int32_t slot)
{
    const Ref<Box> rect = TL(name, parent, x, y, size, size);
    const Ref<ZtlCell> cell = rect->Add<ZtlCell>();
    Img(rect, Color{0, 0, 0, 0})->PointerTarget = true;    // so that the touch areas of buttons keep off it
    cell->owner = owner;
    cell->tab = tab;
    cell->slot = slot;
    // A cell of 44 has its frame 1.5 inside and its icon 3.5 inside, which leaves the icon 37
    // square. A cell smaller than the frame gets no inset instead of a negative one.
    const float inset = std::max(0.0f, (size - FrameSize) / 2), inner = inset + 2;
    const Ref<Box> well = Stretch("Cerceve", rect, inset, inset, inset, inset);
    cell->frame = Img(well, Th().line);
    cell->frame->PointerTarget = true;
    // Lies 1 inside the well, so the well's own colour is left showing as a thin border.
    Img(Stretch("Zemin", well, 1, 1, 1, 1), Th().inkSolid);
    cell->icon = ZelkW5Pieces::Drawn(Stretch("Simge", rect, inner, inner, inner, inner), nullptr);
    cell->icon->SetKeepsAspect(true);
    cell->count =
        Caption(Stretch("Adet", rect, 2, 2, 4, 2), "", {.size = Th().sizeMin, .color = Th().txt, .align = Align::BottomRight});
    return cell;
}

// ---- the frame

void ZelkW5ZtlUi::Build()
{
    _win = ZelkW5Window::Create(Scaled, "W5Ztl_Pencere", "W5.WIN.ZTL", LeastWindow);
    // The child is dereferenced without a test, so the window kit has to keep a child of this
    // name.
    ZelkW5Pieces::LayGround(Box::Of(*_win->MyNode().FindChild("Cerceve")));
    Place(_win->Rect(), {0.5f, 0.5f}, {1, 0.5f}, {-20, 0});
    // The window's close request takes the same way as Escape, so both leave the forge by the same
    // steps.
    _win->CloseRequest = [this] { PressEsc(); };
    const Ref<Box> content = _win->Whole();
    BuildTabs(content);
    // The page area comes before the Build... calls, because NewPage() stretches every page over
    // it. The plate is its first child and so lies behind the pages.
    _pageArea = ZelkW5Pieces::Area(content, "Sayfa", PageArea);
    _plate = Stretch("Zemin", _pageArea, PlateInset, -4, PlateInset, 0);
    Img(_plate, Th().line.WithAlpha(0.18f));
    BuildIntro();
    BuildCheckup();
    BuildSeal();
    BuildRefine();
    BuildDecompose();
    BuildCard();
    BuildCrystal();
    // Built after the window so that the question lies above it.
    _confirm = ZelkW5ZtlConfirm::Build(Scaled);
    Skin();
    ZelkW5EscOrder::ZtlWin.Set(*this);
    WhenDressed(*this, [this] { ZelkW5KitDress::Root(Scaled); });
    Base::Log::Info("[W5-ZTL] kuruldu");
}

std::shared_ptr<Sprite> ZelkW5ZtlUi::TabArt(const std::shared_ptr<Sprite>& picture, bool gray)
{
    if (!picture)
        return nullptr;
    std::string_view name = picture->Name;
    // The suffix is taken off before the new one goes on: "A_UP" gives "W5Ztl_A_UP", or
    // "W5Ztl_A_GRAY" for the disabled look. A name without it is used whole.
    if (name.ends_with("_UP"))
        name.remove_suffix(3);
    return Engine::Assets::Load<Sprite>(Format("Zelk/W5/Ikon/Ztl/W5Ztl_{0}{1}", name, gray ? "_GRAY" : "_UP"));
}

void ZelkW5ZtlUi::BuildTabs(const Ref<Box>& content)
{
    for (size_t i = 0; i < Tabs.size(); i++) {
        TabView& tab = _tabs[i];
        const Ref<Box> rect = TL(Format("Sekme_{0}", Tabs[i].LegacyButton), content, 0, TabY, TabSize.X, TabSize.Y);
        const auto legacy = ZelkLayouts::SpriteOf(TabLayout, Tabs[i].LegacyButton), art = TabArt(legacy, false);
        const auto& kit = Th().hud;
        // With art, the ground is a slot background and the picture lies 4 inside it. Without art,
        // the ground shows the legacy sprite and is itself the picture.
        const Ref<Image> ground = Img(rect, !art ? legacy : kit ? kit->slotBackground : nullptr);
        ground->SetKind(Engine::Ui::ImageKind::Simple);
        ground->PointerTarget = true;
        tab.Picture = art ? Img(Stretch("Simge", rect, 4, 4, 4, 4), art) : ground;
        tab.Picture->SetKeepsAspect(true);
        tab.Press = rect->Add<Button>();
        tab.Press->SetTarget(tab.Picture);
        tab.Press->Clicked.Add([this, i] { SelectTab(int32_t(i)); });
        if (art) {
            ZelkW5Pieces::Drawn(Stretch("Kaplama", rect), kit ? kit->slotOverlay : nullptr)->SetAlpha(0.5f);
            tab.Press->SetPictures({.Disabled = TabArt(legacy, true)});
            // The glow and the grey picture belong to the new art. A tab without it takes over the
            // pictures of the legacy button, if the layout has one.
            ZelkW5UiFx::HoverGlow(tab.Press, tab.Picture);
        } else if (const Ref<Node> old = ZelkLayouts::Control(TabLayout, Tabs[i].LegacyButton); old && old->Find<Button>()) {
            tab.Press->SetPictures(old->Find<Button>()->Pictures());
        }

        const Ref<Box> holder = TL(Format("Etiket_{0}", i), content, 0, TabLabelY, 60, TabLabelHeight);
        tab.Rule = Img(R("Secili", holder, {0.5f, 0}, {}, {60, 2}, {0.5f, 0}), Th().goldHi);
        tab.Text = Caption(Stretch("Yazi", holder), "", {.size = TextSize, .color = Th().txt2, .align = Align::Center});
        tab.Text->SetCharacterSpacing(-1);
    }
    // The captions are still empty, so this gives the tabs their least step of 64. FixLayout()
    // calls it again once there are texts to measure.
    PlaceTabs();
}

// ---- the pages

ZelkW5ZtlUi::Page& ZelkW5ZtlUi::NewPage(int32_t tab, std::string_view name)
{
    // Call this before AddCell(), which reads the page's Rect and Number.
    Page& page = At(tab);
    page.Number = tab;
    page.Rect = Stretch(name, _pageArea);
    page.Rect->SetActive(false);
    if (tab != Pages::Intro)
        page.Title = OneLine(page.Rect, "Baslik", 47, tab == Pages::Decompose ? 3 : 7, tab == Pages::Crystal ? 370 : 380);
    return page;
}

void ZelkW5ZtlUi::AddCell(Page& page, std::string_view name, float x, float y, int32_t slot)
{
    page.Cells[slot] = ZtlCell::Create(page.Rect, name, x, y, CellSize, this, page.Number, slot);
}

void ZelkW5ZtlUi::BuildIntro()
{
    Page& page = NewPage(Pages::Intro, "Tanitim");
    page.About = Caption(page.Rect, "Yazi", {LeftEdge, 21, 415, 292}, "",
                         {.size = TextSize, .color = Th().txt, .align = Align::TopLeft, .cut = true, .wraps = true});
}

void ZelkW5ZtlUi::BuildCheckup()
{
    Page& page = NewPage(Pages::Checkup, "Tanimlama");
    const Ref<Box>& rect = page.Rect;
    // The rules frame the working part. The buttons end at 228 + 28 = 256, above the lower rule at
    // 266, and the heading at 272 ends where the description starts, at 296.
    Rules(rect, 32, 30, 266, 399);
    AddCell(page, "Hucre", 211, 75, 0);
    page.Lines = {Figure(rect, "Durum", 175, 110), Figure(rect, "Ucret", 199, 110)};
    page.Heading = Heading(rect, 32, 272, 399);
    page.About = Para(rect, {32, 296, 399, 100});
    page.Rows = {{228,
                  {BackButton(rect, [this] { Chk([] { return Rep()->TakeOutOfCheckup(); }); }),
                   CostlyButton(rect, "Tanımla", "W5.ZTL.IDENTIFY", Kind::Primary,
                                [this] { Chk([] { return Rep()->Identify(Rep()->InCheckup()); }); })}}};
}

void ZelkW5ZtlUi::BuildSeal()
{
    Page& page = NewPage(Pages::Compound, "Muhurleme");
    const Ref<Box>& rect = page.Rect;
    Rules(rect, 31, 30, 238, 398);
    // Slot 0 is kept for the cell "Ana", so the stones start at 1: x is 35, 86, 137 and so on,
    // which leaves 7 between cells of 44.
    for (int32_t slot = 1; slot <= ZelkZtlUi::SkinStones; slot++)
        AddCell(page, Format("Tas{0}", slot), 35 + 51 * float(slot - 1), 51, slot);
    AddCell(page, "Ana", 367, 51, 0);
    page.Word = PicWord(rect, "Ac", "W5.ZTL.SEAL_WORD", 289, 362.5f);
    page.Lines = {Figure(rect, "Seviye", 135, 150), Figure(rect, "Ucret", 159, 150)};
    page.Heading = Heading(rect, 25, 244, 405);
    page.About = Para(rect, {25, 268, 405, 128});
    // Makes one click handler for both buttons. The flag is captured by value, since the parameter
    // is gone by the time of the click.
    const auto seal = [this](bool all) { return [this, all] { RunForge([all] { return Z()->Compound(all); }); }; };
    page.Rows = {{200,
                  {BackButton(rect, [this] { RunForge([] { return Z()->CloseCompoundDialog(); }); }),
                   CostlyButton(rect, "Toplu", "W5.ZTL.ALL", Kind::Ghost, seal(true)),
                   CostlyButton(rect, "Tek", "W5.ZTL.ONE", Kind::Primary, seal(false))}}};
}

void ZelkW5ZtlUi::BuildRefine()
{
    Page& page = NewPage(Pages::Refine, "Yukselt");
    const Ref<Box>& rect = page.Rect;
    Rules(rect, 31, 30, 248, 398);
    AddCell(page, "Tas1", 56, 51, 1);
    AddCell(page, "Tas2", 124, 51, 2);
    AddCell(page, "Tas3", 190, 51, 3);
    AddCell(page, "Ana", 333, 51, 0);
    page.Word = PicWord(rect, "Gelistir", "W5.ZTL.REFINE_WORD", 239, 328);
    page.Lines = {Figure(rect, "Seviye", 135, 130), Figure(rect, "Ucret", 159, 130), Figure(rect, "Oran", 183, 130)};
    page.Heading = Heading(rect, 32, 254, 399);
    page.About = Para(rect, {32, 278, 399, 118});
    page.Rows = {
        {212,
         {BackButton(rect, [this] { RunForge([] { return Z()->CloseRefineDialog(); }); }),
          CostlyButton(rect, "Geliştir", "W5.ZTL.REFINE", Kind::Primary, [this] { RunForge([] { return Z()->Refine(); }); })}}};
}

void ZelkW5ZtlUi::BuildDecompose()
{
    Page& page = NewPage(Pages::Decompose, "Ayristirma");
    const Ref<Box>& rect = page.Rect;
    Rules(rect, 23, 24, 238, 400);
    // A line may have one half only. This one has no value, and others further down have no name.
    page.Lines = {{OneLine(rect, "UrunBaslik", 47, 72, 380), {}}};
    for (int32_t slot = 0; const Vec2& at : DecAt) {
        AddCell(page, Format(slot < ZelkZtl::DecomposeProductFirst ? "Malzeme{0}" : "Urun{0}", slot), at.X - 2, at.Y - 2, slot);
        slot++;
    }
    page.Heading = Heading(rect, 35, 244, 395);
    page.About = Para(rect, {35, 268, 395, 128});
    page.Rows = {
        {ZelkW5Mobil::On() ? 204.0f : 198,
         {BackButton(rect, [this] { RunForge([] { return Z()->Close(ZelkZtl::CloseDecompose); }); }),
          CostlyButton(rect, "Ayır", "W5.ZTL.SPLIT", Kind::Primary, [this] { RunForge([] { return Z()->Decompose(); }); })}}};
}

void ZelkW5ZtlUi::BuildCard()
{
    Page& page = NewPage(Pages::Card, "Efsun");
    const Ref<Box>& rect = page.Rect;
    const bool isPhone = ZelkW5Mobil::On();    // a finger needs more between them
    const float blessY = isPhone ? 261 : 254, blessSize = isPhone ? 28 : 20;
    Rules(rect, 22, 30, isPhone ? 301 : 286, 400);
    AddCell(page, "Ekipman", 202, isPhone ? 32 : 40, 0);
    page.Lines = {{OneLine(rect, "OrtaYazi", 47, isPhone ? 76 : 90, 356), {}},
                  {{}, OneLine(rect, "KutsamaHakki", 16 + blessSize, blessY + (blessSize - LineHeight) / 2, 230)}};
    page.Lines[0].first->SetAlign(Align::Center);
    for (int32_t n = 1; n <= ZelkZtlCard::MaxStones; n++) {
        Hole& hole = _holes[size_t(n - 1)];
        // Holes start at x 8, 118, 228 and so on. The cell is centred above its 104 wide buttons,
        // 30 further in.
        const float x = 8 + HoleStep * float(n - 1);
        AddCell(page, Format("Delik{0}", n), x + (HoleWidth - CellSize) / 2, isPhone ? 96 : 116, n);
        // Added to the finished cell, so it covers the icon and the count. It stays switched off
        // until the hole is drawn as locked.
        hole.Lock = Img(R("Kilit", page.Cells[n]->Rect(), {0.5f, 0.5f}, {}, {CellSize, CellSize}),
                        ZelkLayouts::SpriteOf("NUI_EQUIPCARD", "ITEM_LOCK_BK"));
        hole.Lock->SetKeepsAspect(true);
        hole.Lock->SetEnabled(false);
        hole.Action = TextButton(rect, Format("DelikIslem{0}", n), "W5.ZTL.SOCKET", Kind::Ghost, [this, n] { CardHole(n); });
        hole.Upgrade = TextButton(rect, Format("DelikYukselt{0}", n), "W5.ZTL.UPGRADE", Kind::Ghost, [this, n] { AskCardUp(n); });
        // FitHole() may raise a button to 36, and these places allow for it: 166 + 36 = 202 stays
        // above 208, and on a phone 156 + 36 = 192 above 206.
        for (const auto& [button, y] :
             {std::pair(hole.Action, isPhone ? 156.0f : 166), std::pair(hole.Upgrade, isPhone ? 206.0f : 208)}) {
            button->label->SetFontSize(TextSize);
            PlaceTL(button->Rect(), x, y, HoleWidth, ButtonHeight);
        }
    }

    const Ref<Box> bless = TL("Kutsama", rect, 8, blessY, blessSize, blessSize);
    ZelkW5Pieces::Framed(bless, Th().line, Th().inkSolid)->PointerTarget = true;
    _blessTick = Img(Stretch("Isaret", bless, 5, 5, 5, 5), Th().goldHi);
    _blessTick->SetEnabled(false);
    // Flips the wish in _lg and asks for a redraw. The tick isn't touched here, and without _lg
    // the wish stays as it was.
    bless->Add<Button>()->Clicked.Add([this] {
        if (_lg)
            _lg->Bless = !_lg->Bless;
        _refresh.Mark();
    });
    page.About = Para(rect, {23, isPhone ? 308.0f : 294, 409, 90});
    // On a phone the back button shares the height of the tick box. Elsewhere it ends at 250 + 28
    // = 278, above the rule at 286.
    page.Rows = {{isPhone ? blessY : 250, {BackButton(rect, [this] { Card([] { return CardMod()->ReturnToBag(); }); })}}};
}

void ZelkW5ZtlUi::BuildCrystal()
{
    Page& page = NewPage(Pages::Crystal, "Birlestir");
    const Ref<Box>& rect = page.Rect;
    Rules(rect, 29, 30, 234, 400);
    AddCell(page, "Malzeme0", 45, 51, 0);
    AddCell(page, "Malzeme1", 115, 51, 1);
    AddCell(page, "Malzeme2", 190, 51, 2);
    AddCell(page, "Urun", 342, 51, ZelkZtlCrystal::ProductCell);
    page.Word = PicWord(rect, "Su", "W5.ZTL.COMPOSE_WORD", 239, 337);
    const bool isPhone = ZelkW5Mobil::On();
    page.Lines = {Figure(rect, "Oran", isPhone ? 147 : 140, 120, RightEdge),
                  {{}, OneLine(rect, "Ucret", 47, isPhone ? 170 : 164, 385)}};
    page.Heading = Heading(rect, LeftEdge, 240, 414);
    page.About = Para(rect, {LeftEdge, 264, 414, 132});
    // Two rows, because the pair that asks through AskCrystal stands apart from the one that acts
    // at once. Each upper row ends above the "Oran" line: 130 before 140, and 144 before 147 on a
    // phone.
    page.Rows = {{isPhone ? 116.0f : 102,
                  {TextButton(rect, "Yükselt", "W5.ZTL.UPGRADE", Kind::Ghost, [this] { AskCrystal(false); }),
                   TextButton(rect, "Büyüle", "W5.ZTL.ENCHANT", Kind::Ghost, [this] { AskCrystal(true); })}},
                 {198,
                  {BackButton(rect, [this] { Cry([] { return CryMod()->ReturnToBag(); }); }),
                   CostlyButton(rect, "Birleştir", "W5.ZTL.COMPOSE", Kind::Primary,
                                [this] { Cry([] { return CryMod()->Compose(); }); })}}};
}

// ---- fitting it all to the texts

float ZelkW5ZtlUi::NeedW(const Ref<ZelkW5Button>& button)
{
    constexpr float letterRoom = 1.2f, around = 28;
    // A caption of 91 needs 1.2 * 91 + 28 = 137.2, rounded up to 138. One of 50 would need 88 and
    // gets the least width, 96.
    return std::max(LeastButtonWidth, button->label ? std::ceil(letterRoom * button->label->PreferredWidth() + around) : 0);
}

void ZelkW5ZtlUi::FitHole(const Ref<ZelkW5Button>& button)
{
    constexpr float room = 92, twoLines = 36, forFingers = 34;
    // A hole's button can't grow wider, as the next hole follows 110 further on. A caption over 92
    // takes two lines and a height of 36 instead.
    const bool wrap = button->label->PreferredWidth() > room;
    button->label->SetWrap(wrap);
    button->Rect()->SetSize({HoleWidth, wrap ? twoLines : ZelkW5Mobil::On() ? forFingers : ButtonHeight});
}

void ZelkW5ZtlUi::LayOut(const Page& page)
{
    for (const auto& [y, buttons] : page.Rows) {
        float width = 0;
        for (const auto& button : buttons)
            width = std::max(width, NeedW(button));
        // All buttons of a row get the widest one's width, and the row ends at RightEdge. Two of
        // 96 start at 432 + 16 - 2 * 112 = 224 and at 336, and the second ends at 432.
        float x = RightEdge + ButtonGap - float(buttons.size()) * (width + ButtonGap);
        for (const auto& button : buttons) {
            PlaceTL(button->Rect(), x, y, width, ButtonHeight);
            x += width + ButtonGap;
        }
    }
    if (const Ref<Label>& word = page.Word) {
        // Automatic sizing would undo a size set by hand, so it stops first. The tighter spacing
        // must also be in place before the fit is measured.
        word->StopAutoSize();
        word->SetCharacterSpacing(-2);
        word->SetFontSize(word->LargestFontSize(TextSize, word->Style().Size, word->Box().Size()));
    }
    // The holes' buttons aren't in Rows, so the loop above doesn't reach them.
    if (page.Number == Pages::Card)
        for (const Hole& hole : _holes) {
            FitHole(hole.Action);
            FitHole(hole.Upgrade);
        }
}

float ZelkW5ZtlUi::PlaceTabs()
{
    const float gap = ZelkW5Mobil::On() ? 3 : TabGap, side = ZelkW5Mobil::On() ? 8 : TabSide;    // the bag stands beside it
    float step = LeastTabStep;
    // The widest caption sets the step for all tabs: one of 70 with a gap of 8 makes it 78.
    for (const TabView& tab : _tabs)
        step = std::max(step, std::ceil(tab.Text->PreferredWidth()) + gap);
    const float bar = step * float(_tabs.size()), width = std::max(LeastWindow.X, bar + 2 * side);
    // The centre of the first tab: half the space left beside the bar, plus half a step. At a
    // width of 480, a bar of 448 and steps of 64 it is 48.
    float middle = (width - bar + step) / 2;
    for (const TabView& tab : _tabs) {
        PlaceTL(Box::Of(tab.Press->MyNode()), middle - TabSize.X / 2, TabY, TabSize.X, TabSize.Y);
        // Moves the label's parent, so that the text and the rule under the chosen tab go
        // together.
        PlaceTL(tab.Text->Box().Parent(), middle - (step - 2) / 2, TabLabelY, step - 2, TabLabelHeight);
        middle += step;
    }
    return width;
}

void ZelkW5ZtlUi::FixLayout()
{
    // A hidden window is left with _fixed unset, so a later call can still do the work.
    if (_fixed || !_win->MyNode().Active())
        return;
    // Set before the drawing, so a call that comes back here from it ends at the test above.
    _fixed = true;
    // Draws the captions first, because PlaceTabs() measures them.
    DrawTabs();
    const float width = PlaceTabs(), margin = (width - PageArea.Width) / 2;
    float bottom = 0;
    // Goes through every page, not just the open one, so that the window keeps its size when the
    // tab changes. Each is drawn before LayOut() and Bottom() measure its texts.
    for (Page& page : _pages) {
        Base::Guard::Run("W5Ztl", [&] { Draw(page); });    // one bad page must not spoil the window
        LayOut(page);
        bottom = std::max(bottom, Bottom(page.Rect));
    }
    // From a bottom of 396 the page area gets 408, and the window 153 + 408 + 8 = 569.
    const float height = std::ceil(bottom + BottomPad);
    PlaceTL(_pageArea, margin, PageArea.Y, PageArea.Width, height);
    // The page area keeps its width in a wider window, but the plate grows with the window. At 480
    // the margin is 15 and the inset -3, so the plate reaches 3 past the area and stays 12 from
    // the window's edge.
    _plate->Stretch(PlateInset - margin, -4, PlateInset - margin, 0);
    _pageArea->Parent()->Stretch();    // the skin has moved it down, but its header ends above the tabs
    _win->Rect()->SetSize({width, PageArea.Y + height + BottomMargin});
    _refresh.Mark();
}

}
