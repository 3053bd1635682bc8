/*
 * Builds the window's controls and later gives them the skin's pictures. BuildWindow makes the
 * frame and the tabs, fetches Tip and then runs the builders for the map, the finder, the side
 * panel and the world page. The map picture comes from Legacy and the filter rows from Npcs; both
 * are moved into place here. Controls start out in plain colours, so there is a look without a
 * skin. Dress then goes over the collected _heads, _kinds, _rows and _switches, and rows added
 * afterwards are dressed as they are made.
 */
#include "UI/Map/ZelkW5MapWin.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/ScrollBar.h"
#include "Engine/Ui/ScrollView.h"
#include "Engine/Ui/Text/Label.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Map/ZelkW5MapLive.h"
#include "UI/Map/ZelkW5MapNpcs.h"
#include "UI/Map/ZelkWorldMapUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5TitleCaps.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Window.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;
using ZelkW5Pieces::Caption;
namespace Skin = ZelkW5Skin;
namespace ZelkFindPath = Zelk::World::ZelkFindPath;

namespace {

constexpr float KindsY = 48;
constexpr Color HoverPlate{1, 1, 1, 0.06f};

Ref<Box> Ground(std::string_view name, const Ref<Box>& parent, const Engine::Rect& area, float darkness)
{
    const Ref<Box> box = TL(name, parent, area.X, area.Y, area.Width, area.Height);
    // The image takes the pointer even at darkness 0, which the list area uses to have a surface
    // without a visible ground.
    Img(box, Color{0, 0, 0, darkness})->PointerTarget = true;
    return box;
}

/// Smaller before it is cut.
Ref<Label> Fitted(const Ref<Label>& label)
{
    label->SetAutoSize(Skin::SizeMin, ZelkW5Mobil::Text(Skin::SizeBody));
    label->SetOverflow(Engine::Ui::Overflow::Ellipsis);
    return label;
}

// Made switched off: SelectRow enables the selection marks, and the hover plates are handed to
// ZelkW5SkinRowHover.
Ref<Image> Unlit(const Ref<Box>& box, const Color& color)
{
    const Ref<Image> image = Img(box, color);
    image->SetEnabled(false);
    return image;
}

Ref<Box> Child(const Ref<Box>& parent, std::string_view path)
{
    const Ref<Node> node = parent->MyNode().FindChild(path);
    return node ? Box::Of(*node) : nullptr;
}

}

void ZelkW5MapWin::BuildWindow(const Ref<Box>& parent)
{
    Win = ZelkW5Window::Create(parent, "W5Harita", "W5.TIP.BIGMAP", {W, H});
    Skin::Centre(Win);
    // Closing goes through the legacy map: Toggle shuts it, and the next Tick sees that and makes
    // Win follow. The Open test keeps a request that comes too late from opening the map again.
    Win->CloseRequest = [legacy = Legacy] {
        if (legacy && legacy->Open())
            legacy->Toggle();
    };
    Win->Body->Stretch();
    Title = Win->TitleText;
    if (const auto caps = Title->MyNode().Find<ZelkW5TitleCaps>())
        caps->DestroyNow();
    CloseIsTextless = Win->CloseButton && !Win->CloseButton->MyNode().FindBelow<Label>(true);
    for (const char* name : {"Kapat", "GucHaritasi"})
        if (const Ref<Box> button = Child(Legacy->Win, name))
            button->SetActive(false);

    Tabs = ZelkW5TabBar::Create(
        TL("Sekmeler", Rect(), Gap, TabY, W - 2 * Gap, Skin::TabH),
        {ZelkUiText::T("W5.WIN.MAP_POWER"), ZelkUiText::T("W5.WIN.MAP_REGION"), ZelkUiText::T("W5.WIN.MAP_WORLD")}, Skin::TabH,
        /*minW*/ 140);
    Tabs->Changed.Subscribe<&ZelkW5MapWin::OnTab>(this);
    // TipRoot is set before Tip() is called, and Tip before the builders run, because they pass
    // on, or test, whatever Tip holds at that moment.
    Legacy->TipRoot = _tipRoot = Stretch("W5HaritaIpucuKoku", Rect());
    Tip = Legacy->Tip();

    BuildMap();
    BuildListPanel();
    BuildSidePanel();
    BuildWorldPage();
    // The builders added siblings after the tip root, so it is moved to the end again to be drawn
    // above them.
    _tipRoot->MyNode().SetLastSibling();
}

void ZelkW5MapWin::BuildMap()
{
    // The well shows as a rim of MapWell around the picture: on a desktop it is 640 + 2 * 6 = 652
    // wide.
    _mapWell = Ground("HaritaKuyu", Rect(),
                      {MapArea.X - MapWell, MapArea.Y - MapWell, MapSize + 2 * MapWell, MapSize + 2 * MapWell}, 0.55f);
    const Ref<Box> map = Legacy->MapRect;
    // The legacy picture itself is moved here, not copied, so what Legacy does to MapRect shows in
    // this window.
    map->MyNode().SetParent(&Rect()->MyNode());
    map->SetScale(1);
    PlaceTL(map, MapArea.X, MapArea.Y, MapSize, MapSize);
    map->Get<Image>()->SetColor({0, 0, 0, 0.8f});
    map->Get<ZelkWorldMapClick>()->map = Legacy;
    Adopted.push_back(map->MyNode().Name);

    Npcs = ZelkW5MapNpcs::Create(map);
    Live = ZelkW5MapLive::Create(map, Tip);
    Npcs->Under = Legacy->PlayerMarker;
    Npcs->Over = Child(map, "Resim");
    // A borrowed pointer. Live is declared before Npcs in the class, so Npcs is destroyed first;
    // keep that order.
    Npcs->Live = Live.get();
}

void ZelkW5MapWin::Head(const Ref<Box>& panel, std::string_view textKey, float y)
{
    const Ref<Label> heading = Caption(panel, "Baslik", {16, y + 10, ColumnW - 32, 24}, Capitals(textKey),
                                       {.size = Skin::SizeSmall, .color = Skin::Gold, .bold = true, .cut = true});
    heading->SetCharacterSpacing(1.5f);
    // The pair is kept for Dress, which styles the heading and turns the thin line into a picture.
    _heads.emplace_back(heading, Img(TL("Ayrac", panel, 12, y + 35, ColumnW - 24, 1), Skin::Gold.WithAlpha(0.35f)));
}

// ---- the finder

void ZelkW5MapWin::BuildListPanel()
{
    ListPanel = Ground("W5Bulucu", Rect(), {Gap, Top, ColumnW, BodyH}, 0.35f);
    Head(ListPanel, "W5.TIP.FINDPATH", 0);
    while (_kinds.size() < ListKinds.size())
        AddKindTab();

    // Starts below the tabs, four kinds in two columns and so two lines. On a desktop that is 48 +
    // 2 * 42 + 6 = 138, and the height of 670 - 48 - 84 - 14 = 524 leaves 8 free at the panel's
    // foot.
    const Ref<Box> area = Ground("W5BulucuListe", ListPanel,
                                 {6, KindsY + 2 * (KindH + 6) + 6, ColumnW - 12, BodyH - KindsY - 2 * (KindH + 6) - 14}, 0);
    _listContent = ZelkW5Ui::ScrollView(area, _listScroll, RowH, /*fromTop*/ true);
    _listScroll->Viewport()->Stretch(4, 4, 16, 4);
    if (const Ref<Box> bar = Child(area, "Kaydirma")) {
        bar->SetWidth(10);
        ListBar = bar->Find<ScrollBar>();
    }
    Legacy->ExtraHitPanels.push_back(ListPanel);
    PaintKinds();
}

void ZelkW5MapWin::AddKindTab()
{
    constexpr float margin = 14, between = 8;
    const float width = (ColumnW - 2 * margin - between) / 2;
    const int32_t k = int32_t(_kinds.size());
    // The tab's place k counts along ListKinds, while Caption and Tip are indexed by the kind's
    // enum value, so the two numbers must not be mixed up.
    const size_t kind = size_t(ListKinds[size_t(k)]);
    // On a desktop ColumnW is 278 and a tab is 121 wide, so k = 3 lands at x 14 + 129 = 143 and y
    // 48 + 42 = 90.
    const Ref<Box> box =
        Ground(Base::Format("Tur{0}", k), ListPanel,
               {margin + (width + between) * float(k % 2), KindsY + (KindH + 6) * float(k / 2), width, KindH}, 0.5f);
    const Ref<Label> label =
        Caption(Stretch("Yazi", box, 8, 0, 8, 2), Tx(ZelkFindPath::Caption[kind]),
                {.size = Skin::SizeBody, .color = Skin::TextDim, .bold = true, .align = Align::Center, .minSize = Skin::SizeMin});
    _kinds.push_back({box, box->Find<Image>(), label, MakeClickable(box, [this, k] { SelectListKind(k); })});
    if (Tip)
        ZelkW5TipOn::Add(box, Tip, [kind] { return Tx(ZelkFindPath::Tip[kind]).Shown(); });
}

void ZelkW5MapWin::EnsureRows(size_t n)
{
    while (_rows.size() < n) {
        const int32_t i = int32_t(_rows.size());
        // The reference holds for this turn of the loop alone, since the next emplace_back may
        // move the rows. The click handler therefore captures the index.
        FRow& row = _rows.emplace_back();
        row.rt =
            Box::Create(Base::Format("Satir{0}", i), _listContent, {{0, 1}, {1, 1}, {0, 1}, {0, -RowH * float(i)}, {0, RowH}});
        // Almost transparent: it is there to catch the pointer across the whole row.
        Img(row.rt, Color{0, 0, 0, 0.01f})->PointerTarget = true;
        row.zebra = Img(Stretch("Zebra", row.rt), Color{1, 1, 1, 0.03f});
        row.zebra->SetEnabled(i % 2 == 1);
        row.sel = Unlit(Stretch("Secili", row.rt), Skin::Gold.WithAlpha(0.16f));
        row.accent = Unlit(TL("Vurgu", row.rt, 0, 3, 3, RowH - 6), Skin::GoldHi);
        row.hover = Unlit(Stretch("Ustunde", row.rt), HoverPlate);
        row.text = Caption(Stretch("Yazi", row.rt, 14, 0, 8, 0), "", {.size = Skin::SizeBody, .color = Skin::Text, .cut = true});
        MakeClickable(row.rt, [this, i] {
            SelectRow(i);
            ClickListRow(i);
        });
        row.rt->Add<ZelkW5SkinRowHover>()->plate = row.hover;
        row.rt->Add<ZelkW5HoverRelay>();
        // DressFinder covers the rows that exist when it runs; those made later get their pictures
        // here.
        if (Dressed())
            DressRow(row);
    }
}

// ---- filters, and where one is

void ZelkW5MapWin::BuildSidePanel()
{
    SidePanel = Ground("W5HaritaYan", Rect(), {W - Gap - ColumnW, Top, ColumnW, BodyH}, 0.35f);
    Head(SidePanel, "W5.WIN.MAP_SHOW", 0);
    AdoptFilters();
    Head(SidePanel, "W5.WIN.MAP_PLACE", BodyH - 116);
    PlaceLine = Caption(SidePanel, "Yer", {16, BodyH - 70, ColumnW - 32, 28}, "",
                        {.size = Skin::SizeBody, .color = Skin::Text, .minSize = Skin::SizeMin});
    CursorLine = Caption(SidePanel, "Imlec", {16, BodyH - 42, ColumnW - 32, 28}, "",
                         {.size = Skin::SizeBody, .color = Skin::TextDim, .minSize = Skin::SizeMin});
    Legacy->ExtraHitPanels.push_back(SidePanel);
}

/// In one column, or two on a phone, and without a panel of their own.
void ZelkW5MapWin::AdoptFilters()
{
    const size_t columns = IsPhone ? 2 : 1;
    const float rowW = (ColumnW - 20) / float(columns), labelX = IsPhone ? 60 : 64;
    const Ref<Box> filters = Npcs->BuildFilters(SidePanel, 0, 0);
    PlaceTL(filters, 0, 46, ColumnW, FilterRowH * float(ZelkW5MapNpcs::Filters.size() / columns));
    filters->MyNode().EachChild([](Node& child) {
        if (child.Name.ends_with("_Golge") || child.Name == "Taban" || child.Name == "UstCizgi")
            child.SetActive(false);
    });
    filters->Get<Image>()->SetSprite(nullptr);
    filters->Get<Image>()->SetAlpha(0);

    for (const ZelkW5MapNpcs::Filter& filter : ZelkW5MapNpcs::Filters) {
        const Ref<Box> row = Child(filters, filter.Name);
        // Rows enter _switches in the order of Filters, and DressFinder and RefreshRegion use the
        // same index for FilterBoxes, FilterLabels and FilterMarks. On a phone rowW is (372 - 20)
        // / 2 = 176, so place 3 goes to x 10 + 176 = 186 and y 48.
        const size_t place = _switches.size();
        PlaceTL(row, 10 + rowW * float(place % columns), FilterRowH * float(place / columns), rowW, FilterRowH);
        PlaceTL(Child(row, "Kutu"), 8, (FilterRowH - ZelkW5MapNpcs::BoxPx) / 2, ZelkW5MapNpcs::BoxPx, ZelkW5MapNpcs::BoxPx);
        PlaceTL(Child(row, "Yazi"), labelX, 0, rowW - labelX - 6, FilterRowH);
        const Ref<Image> hover = row->Add<ZelkW5SkinRowHover>()->plate = Unlit(Stretch("Ustunde", row, 0, 2, 0, 2), HoverPlate);
        // Puts the plate behind the box and the text, which it would otherwise cover.
        hover->MyNode().SetFirstSibling();
        _switches.push_back({{}, hover});
    }
    Legacy->ExtraHitPanels.push_back(filters);
}

// ---- the skin

void ZelkW5MapWin::Sl(const Ref<Image>& image, std::string_view sprite, float alpha)
{
    // Nothing changes when the skin is off, the picture is missing or the image is null, so
    // callers set a plain look first and then call this without a test. A picture that is found
    // replaces the image's colour too.
    const auto picture = Skin::On() ? Skin::S(sprite) : nullptr;
    if (!image || !picture)
        return;
    image->SetSprite(picture);
    image->SetKind(Engine::Ui::ImageKind::Sliced);
    image->SetColor(Color().WithAlpha(alpha));
    image->SetPixelsPerUnit(1);
}

void ZelkW5MapWin::Dress()
{
    Skin::DressWindow(Win, "M");
    if (const auto caps = Title->MyNode().Find<ZelkW5TitleCaps>())
        caps->DestroyNow();
    _badge = Child(Rect(), "Cerceve/Baslik/Kisayol");
    // Forgetting the title makes the next RefreshTitle place the badge just found.
    _badgeTitle.reset();
    Skin::DressTabs(Tabs);
    for (const Ref<Box>& panel : {ListPanel, SidePanel})
        Skin::DressPanel(panel->Find<Image>());
    for (const Ref<Box>& well : {_mapWell, WorldPage})
        Skin::DressPanel(well->Find<Image>(), /*light*/ true);
    Skin::DressScroll(ListBar);

    for (const auto& [heading, divider] : _heads) {
        Skin::Style(heading, Skin::SizeSmall, Skin::Gold, /*bold*/ true)->SetCharacterSpacing(1.5f);
        Sl(divider, "ayrac");
        // The line was 1 high at 35 below the heading's start. As a picture 5 high and moved up by
        // 2 it spans 33 to 38, still centred on 35.5.
        divider->Box().SetHeight(5);
        divider->Box().SetPosition(divider->Box().Position() + Vec2{0, 2});
    }
    DressFinder();
    if (const Ref<Box> tip = Child(_tipRoot, ZelkW5Tooltip::BoxName)) {
        Sl(tip->Find<Image>(), "ipucu");
        if (const Ref<Box> text = Child(tip, "Yazi"))
            Skin::Style(text->Find<Label>(), Skin::SizeSmall, Skin::Text);
    }
}

void ZelkW5MapWin::DressFinder()
{
    for (const KindTab& tab : _kinds) {
        Fitted(Skin::Style(tab.label, Skin::SizeBody, Skin::TextDim, /*bold*/ true))->SetWrap(IsPhone);
        Button::Sprites pictures;
        pictures.Highlighted = Skin::S("sekme_h");
        pictures.Pressed = Skin::S("sekme_on");
        tab.btn->SetPictures(pictures);
    }
    // Style has just dimmed each tab's label, so the chosen tab has to be painted again, now with
    // its picture.
    PaintKinds();
    for (const FRow& row : _rows)
        DressRow(row);

    for (size_t i = 0; i < _switches.size(); i++) {
        const Ref<Box> row = Box::Of(Npcs->FilterBoxes[i]->MyNode());
        // The switch takes the place of this box. It starts at x 8, is 46 wide and so ends at 54,
        // short of the label at 64, or at 60 on a phone. RefreshRegion sets its state from the
        // filter's mark.
        Child(row, "Kutu")->SetActive(false);
        _switches[i].parts = Skin::Switch(TL("Anahtar", row, 8, (FilterRowH - 24) / 2, 46, 24));
        _switches[i].parts.Track->PointerTarget = false;    // the whole row takes the click
        Sl(_switches[i].hover, "satir_ustunde", 0.35f);
        Fitted(Skin::Style(Npcs->FilterLabels[i], Skin::SizeBody, Skin::Text));
    }
    Fitted(Skin::Style(PlaceLine, Skin::SizeBody, Skin::Text));
    Fitted(Skin::Style(CursorLine, Skin::SizeBody, Skin::TextDim));
}

void ZelkW5MapWin::DressRow(const FRow& row) const
{
    Sl(row.hover, "satir_ustunde", 0.35f);
    // The same picture as the hover plate but at full strength, so a chosen row stands out from
    // one under the pointer. Sl leaves the enabled flag alone, so dressing lights nothing up.
    Sl(row.sel, "satir_ustunde");
    Sl(row.zebra, "satir_zebra", 0.35f);
    Skin::Style(row.text, ZelkW5Mobil::Text(Skin::SizeBody), Skin::Text);
}

}
