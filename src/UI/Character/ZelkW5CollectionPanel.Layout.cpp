/*
 * Builds the panel's widgets and hands the pools the factories that make title rows and grid cells
 * on demand. Build creates the tab bar, the titles view, the grid, the status line and the preview
 * side by side on one page, all hidden or empty until the drawing code fills them. A tab change
 * stores the tab index and calls Redraw. Rows and cells are made by index and hold no item of
 * their own: their press handlers look up the Id last drawn into them. Dress puts the kit's skin
 * on what exists and sets a flag, so that items made later dress themselves.
 */
#include "UI/Character/ZelkW5CollectionPanel.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/Text/Font.h"
#include "Features/Season/TalvorCollectionData.h"
#include "UI/Season/TalvorCollectionTexts.h"
#include "UI/Season/TalvorLookArt.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5ProfileFrame.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Kit.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5TabBar.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using ZelkW5Ui::TR;
namespace Skin = ZelkW5Skin;

namespace {

constexpr float Legible = 22;    // on phones: letters of two millimetres

float TabHeight() { return ZelkW5Mobil::On() ? 46 : 28; }
// The body starts below the tabs plus a gap: 46 + 14 = 60 on phones, 28 + 8 = 36 elsewhere.
float BodyY() { return TabHeight() + (ZelkW5Mobil::On() ? 14 : 8); }

// Returns the box of the dark fill, so that a caller can shade a box and go on building in one
// expression. Dress and DressItem look this fill up again with Find<Image> to give it the kit's
// art.
Ref<Box> Shaded(const Ref<Box>& box, float alpha) { return BoxOf(Img(box, {0, 0, 0, alpha})); }
// Null when the theme has no window art; the highlight then has to be a plain colour, as in
// MakeSelectable.
std::shared_ptr<Sprite> ActiveRowArt() { return Th().win ? Th().win->rowActive : nullptr; }

// Attaches the handler in one of two ways, by platform. It is moved on both paths, so nothing
// after either call may use it.
void OnPress(const Ref<Box>& box, std::function<void()> pressed)
{
    if (ZelkW5Mobil::On())    // a finger that draws the list presses a row, too
        return void(MakeClickable(box, std::move(pressed)));
    Catch(box);
    box->Add<ZelkW5RowPress>()->down = std::move(pressed);
}

/// Head and shoulders, for where there is no portrait.
void AddSilhouette(const Ref<Box>& mask, Vec2 body, Vec2 head, float alpha)
{
    // The offsets are shares of the size, so both callers get the same pose: a body 54 high is
    // raised by 5.4, a head 38 high by 11.4.
    Disc(ZelkW5Ui::R("Govde", mask, BottomCenter, {0, body.Y * 0.1f}, body), Th().goldLo.WithAlpha(alpha));
    Disc(ZelkW5Ui::R("Bas", mask, Middle, {0, head.Y * 0.3f}, head), Th().goldLo.WithAlpha(alpha));
}

// Puts the kit's text style on a label but keeps its colour, weight, alignment, wrapping and
// overflow, and raises the size to at least SizeMin.
void KitText(const Ref<Label>& label)
{
    // A copy taken before the restyling, because the settings below are put back from it
    // afterwards.
    const Engine::Ui::TextStyle before = label->Style();
    Skin::Style(label, std::max(Skin::SizeMin, before.Size), label->Color(), before.Bold);
    label->SetAlign(before.Align);
    label->SetWrap(before.Wrap);
    label->SetOverflow(before.Overflow);
    // Automatic sizing is renewed off phones alone, with raised limits: a MinSize of 11.5 becomes
    // 12, and the upper limit is at least SizeMin.
    if (before.AutoSize && !ZelkW5Mobil::On())
        label->SetAutoSize(std::max(12.0f, before.MinSize), std::max(Skin::SizeMin, before.MaxSize));
}

void Reskin(const Ref<Image>& image, std::string_view art, const Color& color)
{
    // The pointer flag is carried across the call to Img, so that a fill which caught presses
    // still catches them and a highlight that let them through does not start to block the row.
    const bool catches = image->PointerTarget;
    Img(&image->Box(), Skin::S(art), color)->PointerTarget = catches;
}

}

// The factories read _listContent and _gridContent, which Build creates, so no pool may be shown
// before Build has run. They also capture this, so the panel must stay at its address. Frames and
// badges share MakeCell and differ by the kind passed in.
ZelkW5CollectionPanel::ZelkW5CollectionPanel()
    : _rows([this](size_t i) { return MakeRow(i); }, &TitleRowView::Rect),
      _frames([this](size_t i) { return MakeCell(TabFrames, i); }, &Cell::Rect),
      _badges([this](size_t i) { return MakeCell(TabBadges, i); }, &Cell::Rect)
{}

// Takes functions instead of objects for the modules, the portrait and the name: they are called
// again at each use, so the panel follows a module that appears late or goes away. The two module
// functions may return null, and the code that uses their results checks for it.
Ref<ZelkW5CollectionPanel> ZelkW5CollectionPanel::Build(const Ref<Box>& page, std::function<Collection*()> module,
                                                        std::function<TitleModule*()> titles,
                                                        std::function<std::shared_ptr<Sprite>()> portrait,
                                                        std::function<std::string()> selfName)
{
    const auto self = page->Add<ZelkW5CollectionPanel>();
    self->_module = std::move(module);
    self->_titles = std::move(titles);
    self->_portraitOf = std::move(portrait);
    self->_selfName = std::move(selfName);
    const float width = page->Width(), height = page->Height() - BodyY();

    // The labels must stand in the order of TabTitles, TabFrames and TabBadges, since the index of
    // the chosen tab becomes _tab. The 150 taken off the width leaves room for the count label,
    // which needs 134 plus its margin of 12.
    self->_tabs = ZelkW5TabBar::Create(TL("AltSekmeler", page, 10, ZelkW5Mobil::On() ? 6 : 2, width - 150, TabHeight()),
                                       {Up(TalvorCollectionTexts::T("TAB_TITLES")), Up(TalvorCollectionTexts::T("TAB_FRAMES")),
                                        Up(TalvorCollectionTexts::T("TAB_BADGES"))},
                                       TabHeight(), 84);
    self->_tabChanged = self->_tabs->Changed.Subscribe([self](int k) {
        self->_tab = k;
        self->Redraw();
    });
    self->_count = Caption(TR("Sayi", page, 12, 4, 134, 24), "",
                           {.size = 14, .color = Th().goldHi, .bold = true, .align = Align::MidlineRight});
    Explain(self->_count, [self] { return self->CountTip(); });

    self->BuildTitles(height);
    // The grid covers the same rectangle as the titles view. It starts switched off, and Redraw
    // turns on at most one of the two.
    self->_grid = Shaded(TL("Izgara", page, 0, BodyY(), PvX - Gap, height), 0.22f);
    self->_gridContent = ZelkW5Ui::ScrollView(self->_grid, self->_gridScroll, 30, /*fromTop*/ true);
    self->_grid->SetActive(false);
    // The status and the retry button hang on the page itself and not in a view, because they are
    // needed just when Redraw has hidden the views and the preview.
    self->_status = Caption(page, "Durum", {10, 150, width - 20, 40}, "",
                            {.size = 14, .color = Th().txt, .align = Align::Center, .wraps = true});
    self->_retry = GhostButton(page, "TekrarDene", TalvorTexts::T("RETRY"), {(width - ButtonWidth) / 2, 196},
                               [self] { self->ClickRetry(); });
    self->_retry->Rect()->SetActive(false);
    // Must exist before BuildLook and BuildDetails, which place their children in it and measure
    // its width and height.
    self->_preview = Shaded(TL("Onizleme", page, PvX, BodyY(), width - PvX, height), 0.3f);
    self->BuildLook();
    self->BuildDetails();
    return self;
}

void ZelkW5CollectionPanel::BuildTitles(float height)
{
    // Everything below hangs in this one box, so Redraw hides the categories, the list and the
    // empty notice with a single switch.
    _titlesView = TL("Unvanlar", Box::Of(MyNode()), 0, BodyY(), PvX - Gap, height);
    _categories = Shaded(TL("Kategoriler", _titlesView, 0, 0, CatW, height), 0.28f);
    const bool isPhone = ZelkW5Mobil::On();
    // The pitch includes a gap of 4, and middle is half of the row itself: 23 of 46, or 32 of 64
    // on phones. The icon, 32 high, is centred on it, from 7 to 39 or from 16 to 48.
    const float pitch = isPhone ? 68 : 50, middle = (pitch - 4) / 2;
    for (const std::string_view key : Talvor::TalvorCollectionData::Categories) {
        // _cats grows by one in each pass, so its size is the index of the row being built: the
        // tops are 8, 58, 108 and so on at a pitch of 50.
        const Ref<Box> row = TL("Kategori_" + std::string(key), _categories, 6, 8 + pitch * float(_cats.size()), 188, pitch - 4);
        // The ground starts with alpha 0, so no category looks chosen until DrawCategories colours
        // it.
        _cats.push_back(
            {.Key = key,
             .Ground = Img(row, ActiveRowArt(), {1, 1, 1, 0}),
             .Icon = Icon(TL("Simge", row, 6, middle - 16, 32, 32), TalvorLookArt::CategoryIcon(key, /*small*/ true)),
             .Name = Caption(row, "Ad", {46, isPhone ? middle - 27 : 3, 136, isPhone ? 26.0f : 22},
                             TalvorCollectionTexts::Category(key), {.size = 14, .color = Th().txt, .bold = true, .cut = true}),
             .Count = Caption(row, "Sayi", {46, middle + 1, 136, isPhone ? 26.0f : 18}, "", {.color = Th().txt2})});
        // The handler holds a string_view into Categories, so that text has to live as long as the
        // rows.
        OnPress(row, [this, key] { SelectCategory(key); });
    }
    _list = Shaded(TL("Liste", _titlesView, CatW + Gap, 0, ListW, height), 0.22f);
    _listContent = ZelkW5Ui::ScrollView(_list, _listScroll, 30, /*fromTop*/ true);
    // Lies over the list's area as a sibling of the list, so it does not scroll and is no part of
    // the row pool.
    _empty = Caption(_titlesView, "Bos", {232, 140, 288, 80}, "",
                     {.size = 14, .color = Th().txt2, .align = Align::Center, .wraps = true});
}

void ZelkW5CollectionPanel::BuildLook()
{
    // The picture and the silhouette both sit inside the round mask, and DrawLook shows one or the
    // other. The profile frame is attached to the disc outside the mask, so the mask does not clip
    // it.
    const Ref<Box> portrait = BoxOf(Disc(Pinned("Portre", _preview, TopCenter, {0, -20}, {92, 92}), {0.05f, 0.04f, 0.03f, 1}));
    const Ref<Box> mask = RoundMask("Maske", portrait, 3);
    _portrait = ArtIcon(Inset("Resim", mask, -6), "");
    _silhouette = Stretch("Siluet", mask);
    AddSilhouette(_silhouette, {66, 54}, {32, 38}, 0.6f);
    PreviewFrame = ZelkW5ProfileFrame::Attach(portrait, 1.3f, 36, BottomRight, {-2, 6});

    _ribbon = ArtIcon(Pinned("Serit", _preview, TopCenter, {0, -RibbonY}, {180, 36}), "");
    _politic = Caption(Pinned("Politik", _preview, TopCenter, {0, -134}, {220, 20}), "",
                       {.color = {0, 1, 0, 1}, .align = Align::Midline});
    _plateRing = Img(Pinned("Levha", _preview, TopCenter, {0, -156}, {152, 26}), TalvorLookArt::StadiumOutline(), {}, 32 / 26.0f);
    _plateName =
        Caption(Stretch("Ad", BoxOf(_plateRing), 8, 0, 8, 1), "", {.color = Th().nameCol, .bold = true, .align = Align::Midline});
    Img(TL("Cizgi", _preview, 12, 190, _preview->Width() - 24, 1), ZelkW5Ui::Fade(), Th().gold.WithAlpha(0.45f));
}

void ZelkW5CollectionPanel::BuildDetails()
{
    // Leaves a margin of 16 on both sides. Texts are placed from the top and the buttons and the
    // result from the bottom, so a change of panel height moves the gap between them.
    const float width = _preview->Width() - 32, bottom = _preview->Height();
    const ZelkW5Pieces::TextLook paragraph{.color = Th().txt, .align = Align::TopLeft, .cut = true, .wraps = true};
    _pvName = Caption(_preview, "Isim", {16, 198, width, 26}, "", {.size = 17, .color = Th().gold, .spacing = 2});
    _pvKind = Caption(_preview, "Tur", {16, 226, width, 20}, "", {.color = Th().txt2});
    _pvCond = Caption(_preview, "Kosul", {16, 250, width, 74}, "", paragraph);
    _pvBar = ZelkW5Bar::Create(TL("Ilerleme", _preview, 16, 334, 150, 10), nullptr, Th().jade);
    // Starts 10 to the right of the bar, which ends at 166, and ends at the same right margin as
    // the other texts: 176 + width - 160 = 16 + width.
    _pvBarText = Caption(_preview, "IlerlemeSayi", {176, 328, width - 160, 20}, "", {.color = Th().txt});
    // Overlaps the progress bar and its text on purpose: DrawPreview shows the bonus when no
    // progress is being counted, and the bar otherwise.
    _pvBonus = Caption(_preview, "Bonus", {16, 328, width, ZelkW5Mobil::On() ? 56.0f : 44}, "", paragraph);
    _equip = ZelkW5KitYapi::Button(
        _preview, "Tak", TalvorCollectionTexts::T("EQUIP"), /*primary*/ true, [this] { ClickEquip(); }, 16, bottom - 52, width,
        ActH);
    // Lies exactly on top of the equip button. DrawPreview ties one to Worn and the other to its
    // opposite, so they are never shown together.
    _unequip = ZelkW5KitYapi::Button(
        _preview, "Cikar", TalvorCollectionTexts::T("UNEQUIP"), /*primary*/ false, [this] { ClickUnequip(); }, 16, bottom - 52,
        width, ActH);
    // Ends at bottom - 58, which is 6 above the buttons.
    _result =
        Caption(_preview, "Sonuc", {16, bottom - 98, width, 40}, "", {.color = Th().jade, .align = Align::Bottom, .wraps = true});
}

// Returns the highlight, which DrawRow and DrawCell switch on for the selected item. It is created
// after the shade and before the caller's icons and texts.
Ref<Image> ZelkW5CollectionPanel::MakeSelectable(const Ref<Box>& box, std::function<void()> pressed)
{
    OnPress(Shaded(box, 0.25f), std::move(pressed));
    // Without art the highlight falls back to a thin gold fill.
    return Img(Stretch("Secim", box), ActiveRowArt(), ActiveRowArt() ? Color{} : Th().goldHi.WithAlpha(0.16f));
}

// The distance from one grid row to the next: 168 for frames and 142 for badges, or 212 and 186 on
// phones. MakeCell places cells with it and DrawGrid sizes the scroll content with it, so both
// must go on using this one method.
float ZelkW5CollectionPanel::CellHeight(int kind) { return (kind == TabFrames ? 168 : 142) + (ZelkW5Mobil::On() ? 44.0f : 0); }

// Includes the gap of 4, so a row is 60 high, or 113 on phones. DrawTitles multiplies the same
// value to get the height of the list.
float ZelkW5CollectionPanel::RowPitch() { return ZelkW5Mobil::On() ? 117 : 64; }

// Makes an empty row whose place depends on its index alone; DrawRow fills it and may give it
// another title at each redraw.
ZelkW5CollectionPanel::TitleRowView ZelkW5CollectionPanel::MakeRow(size_t i)
{
    const ZelkW5Pieces::TextLook note{.size = 12, .color = Th().txt2, .align = Align::MidlineRight};
    const bool isPhone = ZelkW5Mobil::On();    // larger letters need two lines for a condition
    const float textX = isPhone ? 54 : 58;
    TitleRowView row;
    row.Rect = ZelkW5Ui::TopStrip("Satir" + std::to_string(i), _listContent, 0, 0, RowPitch() * float(i), RowPitch() - 4);
    // Captures the index and reads the Id at the moment of the press, because the pooled row may
    // show a different title by then.
    row.Selection = MakeSelectable(row.Rect, [this, i] { SelectTitle(_rows[i].Id); });
    row.Icon = ArtIcon(TL("Simge", row.Rect, 6, 8, 44, 44), "");
    row.Lock = Icon(TL("Kilit", row.Rect, 32, 34, 20, 20), TalvorLookArt::Lock());
    row.Name = Caption(row.Rect, "Ad", {textX, 4, isPhone ? 240.0f : 192, isPhone ? 26.0f : 20}, "",
                       {.size = 13.5f, .color = Th().goldHi, .bold = true, .minSize = 11.5f});
    // On phones the slot moves to the bottom left, under the icon. It ends at x = 88, and the bar
    // starts at 92.
    row.Slot = Caption(isPhone ? TL("Yuva", row.Rect, 8, 86, 80, 24) : TR("Yuva", row.Rect, 6, 5, 54, 18), "",
                       {.size = note.size, .color = note.color, .align = isPhone ? Align::MidlineLeft : note.align});
    // On phones the box runs from 30 to 88, which gives two lines of the larger letters; elsewhere
    // it is a single line cut at the edge.
    row.Cond = Caption(row.Rect, "Kosul", {textX, isPhone ? 30.0f : 23, 246, isPhone ? 58.0f : 18}, "",
                       {.size = isPhone ? Legible : 12,
                        .color = Th().txt,
                        .align = isPhone ? Align::TopLeft : Align::MidlineLeft,
                        .cut = true,
                        .wraps = isPhone});
    row.Bar =
        ZelkW5Bar::Create(TL("Cubuk", row.Rect, isPhone ? 92 : 58, isPhone ? 94 : 45, isPhone ? 92 : 130, 8), nullptr, Th().jade);
    row.State = Caption(row.Rect, "Durum", {160, isPhone ? 86.0f : 39, 136, isPhone ? 24.0f : 18}, "", note);
    // Comes last, since it restyles the labels it finds under the row; a label added later would
    // miss the skin.
    DressItem(row.Rect, row.Selection);
    return row;
}

ZelkW5CollectionPanel::Cell ZelkW5CollectionPanel::MakeCell(uint8_t kind, size_t i)
{
    // A content width of 10 or less is not used, and 460 stands in for it. A column is then about
    // 153 wide and its texts about 141.
    const float column = (_gridContent->Width() > 10 ? _gridContent->Width() : 460) / 3, pitch = CellHeight(kind);
    Cell cell{.Kind = kind};
    cell.Rect = ZelkW5Ui::TopStrip("Hucre" + std::to_string(i), _gridContent, 2, 2, pitch * float(i / 3) + 2, pitch - 4);
    // Cell 7 spans from 1/3 to 2/3 of the content's width and so follows any change of it, unlike
    // the fixed width of its texts.
    cell.Rect->SetAnchors({float(i % 3) / 3, 1}, {float(i % 3 + 1) / 3, 1});    // a scroll bar may come later
    cell.Selection = MakeSelectable(cell.Rect, [this, kind, i] { Select(kind, Grid(kind)[i].Id); });
    // Exactly one of Frame and Badge gets built. DrawCell tests Frame to tell the two kinds apart.
    if (kind == TabFrames) {
        const Ref<Box> portrait =
            BoxOf(Disc(Pinned("Portre", cell.Rect, TopCenter, {0, -16}, {76, 76}), {0.06f, 0.05f, 0.04f, 1}));
        AddSilhouette(RoundMask("Maske", portrait, 3), {54, 44}, {26, 30}, 0.5f);
        cell.Frame = ZelkW5ProfileFrame::Attach(portrait, 1.32f, 0, Middle, {});
    } else {
        cell.Badge = ArtIcon(Pinned("Rozet", cell.Rect, TopCenter, {0, -8}, {62, 62}), "");
    }
    cell.Lock = Icon(TR("Kilit", cell.Rect, 8, 8, 20, 20), TalvorLookArt::Lock());
    cell.Name =
        Caption(cell.Rect, "Ad", {4, CellNameY(kind), column - 12, ZelkW5Mobil::On() ? 56.0f : 34}, "",
                {.size = ZelkW5Mobil::On() ? Legible : 12.5f, .bold = true, .align = Align::Top, .minSize = 12, .wraps = true});
    // This top is provisional: DrawCell moves the label to just below the real height of the name.
    cell.State = Caption(cell.Rect, "Durum", {4, CellNameY(kind) + 18, column - 12, ZelkW5Mobil::On() ? 56.0f : 32}, "",
                         {.size = ZelkW5Mobil::On() ? Legible : 12, .align = Align::Top, .cut = true, .wraps = true});
    DressItem(cell.Rect, cell.Selection);
    return cell;
}

// ---- The skin

void ZelkW5CollectionPanel::DressItem(const Ref<Box>& box, const Ref<Image>& selection) const
{
    // Lets the factories call this for each new item without asking whether the kit's skin is in
    // use.
    if (!Dressed)
        return;
    Reskin(box->Find<Image>(), "yuva", {1, 1, 1, 0.85f});
    Reskin(selection, "satir_ustunde", {});
    for (const Ref<Label>& label : box->MyNode().All<Label>(true))
        KitText(label);
}

// Reskins the finished panel, so it has to run after Build. The general pass over the labels comes
// first, because the title style and the button skins set afterwards would otherwise be
// overwritten by it.
void ZelkW5CollectionPanel::Dress()
{
    using Skin::Kademe;
    // Set here so that rows and cells which the pools make from now on are dressed by their
    // factories.
    Dressed = true;
    for (const Ref<Label>& label : MyNode().All<Label>(true))
        KitText(label);
    Skin::TitleStyle(_pvName, 17, Skin::Gold);
    Skin::DressTabs(_tabs);
    for (const Ref<Box>& panel : {_categories, _list, _grid, _preview})
        Skin::DressPanel(panel->Find<Image>());
    for (const Ref<ScrollBar>& bar : MyNode().All<ScrollBar>(true))
        Skin::DressScroll(bar);
    Skin::DressButton(_equip, Kademe::Birincil, Skin::Boy::M, _preview->Width() - 32);
    Skin::DressButton(_unequip, Kademe::Ikincil, Skin::Boy::M, _preview->Width() - 32);
    Skin::DressButton(_retry, Kademe::Hayalet, Skin::Boy::M);
    // Keeps the current colour, so that the invisible grounds of unchosen categories stay
    // invisible under the new art.
    for (const CatRow& row : _cats)
        Reskin(row.Ground, "satir_ustunde", row.Ground->Color());
    // Made holds the spare rows as well as the ones in use, so a row that is hidden now is already
    // dressed when it is shown again.
    for (const TitleRowView& row : _rows.Made())
        DressItem(row.Rect, row.Selection);
    for (const int tab : {TabFrames, TabBadges})
        for (const Cell& cell : Grid(tab).Made())
            DressItem(cell.Rect, cell.Selection);
    // Forgets the state last drawn, so that the next Update redraws even if no data has changed.
    _drawn.Clear();
}

}
