/*
 * Builds the season window: frame and tabs, then four pages for card, sources, ranks and plat.
 * Build makes the parts in order and ends with ApplyMode, which gives the card page its final
 * heights and positions. Many parts below the lane are therefore created at height 0 and placed
 * only there. Most labels start empty and are kept in members to be filled later. The rank and
 * plat panels build themselves and get a callback to the model.
 */
#include "UI/Season/ZelkW5SeasonWin.h"
#include "UI/Hud/HudParts.h"
#include "UI/Season/TalvorPieces.h"
#include "UI/Season/TalvorPlatTexts.h"
#include "UI/Season/TalvorSeasonTexts.h"
#include "UI/Season/ZelkW5PlatPanel.h"
#include "UI/Season/ZelkW5SeasonRankPanel.h"
#include "UI/Season/ZelkW5TalvorSeasonUi.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TierLane.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5KitYapi.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace TalvorPieces;
using TalvorSeasonTexts::Num;
using ZelkW5Ui::Panel;
using ZelkW5Ui::PlaceTL;
using ZelkW5Ui::Section;
using ZelkW5Ui::TopStrip;
using ZelkW5Ui::TR;

namespace {

constexpr float LeftW = (ZelkW5SeasonWin::Size.X - 32) * 0.6f;    // of the banner, and of the sources
// The path labels are 128 wide and the lane starts at 136, which leaves a gap of 8.
constexpr float ColumnX = LeftW + 14, LaneX = 136, PathW = 128, PanelH = 560;

// A flat bar without a sprite, on a nearly black trough; the inset shows the trough as a rim
// around the filling.
Ref<ZelkW5Bar> DarkBar(const Ref<Box>& box, const Color& color, float inset)
{
    const Ref<ZelkW5Bar> bar = ZelkW5Bar::Create(box, nullptr, color, 0, inset);
    bar->trough->SetColor({0.04f, 0.03f, 0.02f, 1});
    return bar;
}

// Art is a bare pointer, so give it a literal. Tall is for the card with one path, where a single
// label has the room that two share otherwise.
struct PathLabel {
    const char* Art;
    std::string Name, Sub;
    bool Tall = false;
};

/// Names a row of the lane; returns its count.
Ref<Label> FillPathLabel(const Ref<Box>& panel, const PathLabel& label)
{
    const float y = label.Tall ? 96 : 62;
    FlatPlate(panel);
    ArtIcon(Square("Simge", panel, label.Tall ? 56 : 46, {0, label.Tall ? -60.0f : -32.0f}, TopCenter), label.Art);
    Caption(panel, "Ad", {4, y, PathW - 8, label.Tall ? 24.0f : 22.0f}, label.Name,
            {.size = label.Tall ? 16.0f : 15.0f, .color = Th().goldHi, .align = Align::Midline, .spacing = 3});
    const bool isPhone = ZelkW5Mobil::On();    // larger letters may need two lines
    // The three lines must not touch. On a phone the subtitle runs from 21 to 21 + 44 = 65 and the
    // count starts at 66; elsewhere it ends at 24 + 18 = 42 and the count starts at 46, or 50 when
    // tall.
    const float subY = isPhone ? 21 : 24, subHeight = isPhone ? 44 : 18, countY = isPhone ? 66 : label.Tall ? 50 : 46;
    Caption(panel, "Alt", {4, y + subY, PathW - 8, subHeight}, label.Sub,
            {.size = 12, .color = Th().txt2, .align = Align::Center, .wraps = isPhone});
    return Caption(panel, "Sayi", {4, y + countY, PathW - 8, 18}, "", {.size = 12, .color = Th().txt, .align = Align::Midline});
}

}

Ref<ZelkW5SeasonWin> ZelkW5SeasonWin::Build(const Ref<ZelkW5Windows>& w, const Ref<ZelkW5TalvorSeasonUi>& host)
{
    const auto window =
        ZelkW5Window::Create(w->Scaled, "W5SezonKarti", "W5.TALVOR.SZN.TITLE", ZelkW5Mobil::WindowSize(w->Scaled, Size));
    window->escCloses = true;
    window->DockAt(ZelkW5Window::Dock::Single);
    const auto self = window->MyNode().Add<ZelkW5SeasonWin>();
    self->Win = window;
    self->_host = host;

    const Ref<Box> strip = TopStrip("Sekmeler", window->Body, 0, 0, 0, ZelkW5TabBar::Height());
    // The order of the tabs has to match the Tab constants and the page names below, since one
    // index serves for all of them.
    self->Tabs = ZelkW5TabBar::Create(strip,
                                      {TalvorSeasonTexts::T("TAB_CARD"), TalvorSeasonTexts::T("TAB_SOURCES"),
                                       TalvorSeasonTexts::T("TAB_RANK"), TalvorPlatTexts::T("TAB")},
                                      ZelkW5TabBar::Height(), 112);
    // The plat tab starts hidden, though its page is built below like the others.
    self->Tabs->SetVisible(TabPlat, false);
    // The dot hangs on the first tab's node; should that not be found, CardDot stays unset.
    if (const Ref<Node> first = strip->MyNode().FindChild("Sekme0"))
        self->CardDot = ZelkW5NotifyDot::Add(Box::Of(*first), 14, {-4, -4});

    const float top = ZelkW5TabBar::Height() + 6, height = Size.Y - Th().windowHeaderH - 24 - top;
    const std::array names{"Kart", "Kaynaklar", "Siralama", "Plat"};
    // Only the card page starts active, to agree with the tab bar's first tab.
    for (size_t k = 0; k < names.size(); k++) {
        self->_pages[k] = ZelkW5Mobil::Page(Stretch(names[k], window->Body, 0, top), {Width, height});
        self->_pages[k]->SetActive(k == TabCard);
    }
    self->BuildBanner();
    self->BuildLane();
    self->BuildStateBox();
    self->BuildSources();
    self->BuildRules();
    // Hands out a way to ask for the model instead of the model itself, so the panels see whatever
    // is current.
    const auto model = [self] { return self->Model(); };
    // Each panel is built under its own guard, and its member is set only once Build has returned.
    // Code that uses RankPanel or PlatPanel must allow for null.
    Base::Guard::Run("ZelkW5SeasonRankPanel.Build", [&] {
        self->RankPanel = ZelkW5SeasonRankPanel::Build(self->_pages[TabRank], Width, height, /*wide*/ true, model);
    });
    Base::Guard::Run("ZelkW5PlatPanel.Build",
                     [&] { self->PlatPanel = ZelkW5PlatPanel::Build(self->_pages[TabPlat], Width, height, model); });
    // Needs the banner, the lane and the state box, so it cannot move above their Build calls.
    self->ApplyMode(false);

    // Subscribed last, so no tab change or opening reaches a window that is half built.
    self->_tabChanged = self->Tabs->Changed.Subscribe([self](int k) { self->ShowTab(k); });
    self->_toggled = window->Toggled.Subscribe([self](bool open) { self->OnToggled(open); });
    return self;
}

void ZelkW5SeasonWin::BuildBanner()
{
    constexpr Color Shade{0.03f, 0.02f, 0.015f, 0.8f};
    constexpr float ColumnW = Width - ColumnX - 24;
    _banner = TL("Serit", _pages[TabCard], 0, 0, Width, BannerH);
    ZelkW5Pieces::Drawn(_banner, TalvorTexts::Art("sezon1_serit_kart"));
    Img(Stretch("Golge", _banner, 0, 0, Width * 0.35f), ZelkW5Ui::Fade(), Shade.WithAlpha(0.82f));
    // The scale of -1 mirrors the fade, so that it runs the other way from the one on the left.
    Img(Stretch("Golge2Gecis", _banner, Width * 0.46f, 0, Width * 0.4f), ZelkW5Ui::Fade(), Shade)->MyNode().SetScale({-1, 1, 1});
    Img(Stretch("Golge2", _banner, LeftW), Shade);
    // Kept in a member because ApplyMode moves it when the banner changes height.
    _bannerLine = BoxOf(Patch(_banner, "AltCizgi", {0, BannerH - 1, Width, 1}, Th().goldLo));

    _over = Caption(_banner, "Ust", {28, 20, 520, 20}, "", {.size = 14, .color = Th().gold, .spacing = 6});
    _name = Caption(_banner, "Ad", {26, 42, 640, 46}, "", {.size = 34, .color = Th().goldHi, .spacing = 2});
    _state = Caption(_banner, "Durum", {28, 100, 620, 24}, "", {.size = 16, .color = Th().txt, .cut = true});
    _length = Caption(_banner, "Sure", {28, 128, 620, 20}, "", {.color = Th().txt2, .cut = true});
    BuildDiamond();

    // A rim one unit wide on each side: 33 to 49 around a bar that runs from 34 to 48.
    _xpRim = BoxOf(Patch(_banner, "XpKenar", {ColumnX - 1, 33, ColumnW + 2, 16}, Th().goldLo.WithAlpha(0.8f)));
    _xpBar = DarkBar(TL("XpCubuk", _banner, ColumnX, 34, ColumnW, 14), Th().gold, 1);
    _xp = Caption(_banner, "XpYazi", {ColumnX, 52, ColumnW, 20}, "", {.size = 14, .color = Th().txt, .cut = true});
    _dayBar = DarkBar(TL("GunCubuk", _banner, ColumnX, 80, ColumnW * 0.55f, 6), Th().jade, 0);
    _today = Caption(_banner, "Bugun", {ColumnX, 88, ColumnW, 18}, "", {.size = 12, .color = Th().txt2, .cut = true});

    // The sources button starts 196 further right, so the wider phone button of 186 still leaves a
    // gap of 10.
    _claimAll = ZelkW5KitYapi::Button(
        _banner, "TumunuAl", TalvorSeasonTexts::T("CLAIM_ALL"), /*primary*/ true, [this] { ClaimAll(); }, ColumnX, 126,
        ZelkW5Mobil::On() ? 186 : 170, 34);
    ArtIcon(Square("Simge", _claimAll->Rect(), 24, {18, 0}, MiddleLeft), "ikon_tumunu_al");
    // Keeps 32 free on the left for the icon.
    _claimAll->label->Box().Stretch(32, 0, 6, 0);
    _sources = ZelkW5KitYapi::Button(
        _banner, "Kaynaklar", TalvorSeasonTexts::T("SOURCES_BTN"), /*primary*/ false, [this] { ShowTab(TabSources); },
        ColumnX + 196, 126, 150, 34);
    BuildPill();
}

void ZelkW5SeasonWin::BuildDiamond()
{
    // Centred on the banner's height; ApplyMode sets the y again for the other height but keeps
    // this x.
    _diamond = Square("Kademe", _banner, 118, {LeftW - 80, -BannerH / 2}, TopLeft);
    _diamondGlow = BoxOf(Hoop(Square("Isik", _diamond, 150), 70, Th().goldHi.WithAlpha(0.18f)));
    const Ref<Box> stone = BoxOf(Img(Square("Kutu", _diamond, 84), Th().goldLo));
    // A square of 84 on its corner is about 119 across, which just fills the box of 118. The inner
    // squares are its children and turn with it, while the captions hang on the unturned box and
    // stay upright.
    stone->Turn(45);
    Img(Inset("Ic", stone, 3), {0.13f, 0.09f, 0.05f, 1});
    Img(Inset("Ic2", stone, 7), Th().gold.WithAlpha(0.1f));
    Caption(Pinned("Yazi", _diamond, Middle, {0, 22}, {100, 16}), TalvorSeasonTexts::T("TIER"),
            {.size = ZelkW5Mobil::On() ? 15 : 11.0f, .color = Th().txt2, .align = Align::Midline});
    _tier = Caption(Pinned("Sayi", _diamond, Middle, {0, -6}, {100, 44}), "0",
                    {.size = 36, .color = Th().goldHi, .bold = true, .align = Align::Midline});
}

void ZelkW5SeasonWin::BuildPill()
{
    const bool isPhone = ZelkW5Mobil::On();
    // Lies in the row of the claim button at its plat height of 108 and covers the place of the
    // sources button, which ApplyMode hides in that mode. The claim button ends at 170, or 186 on
    // a phone, so the pill starts at 182 or 192.
    _pill = TL("PlatDurum", _banner, ColumnX + (isPhone ? 192 : 182), 108, isPhone ? 290 : 252, 34);
    Explain(Img(_pill, HudParts::Pill(), Th().goldLo), [this] { return TalvorPlatTexts::PillTip(Model()); });
    MakeClickable(_pill, [this] { ShowTab(TabPlat); });
    Img(Inset("Dolgu", _pill, 1.5f), HudParts::Pill(), {0.06f, 0.045f, 0.03f, 0.96f});
    ZelkW5PlatChip::Create(_pill, isPhone ? 8 : 12, 7, isPhone ? 20 : 18, "PlatCip");
    _pillText = Caption(Stretch("Yazi", _pill, isPhone ? 93 : 90, 0, 4, 1), "",
                        {.size = ZelkW5Mobil::Grown(13), .color = Th().goldHi, .bold = true, .minSize = 10});
    // Starts hidden, and ApplyMode does not change that; it has to be switched on separately from
    // the mode.
    _pill->SetActive(false);
}

void ZelkW5SeasonWin::BuildLane()
{
    _laneArea = Stretch("Yol", _pages[TabCard]);
    _freeLabel = TL("Etiket", _laneArea, 0, 0, PathW, 272);
    // Two short labels for the mode with two paths, one from 4 to 156 and one from 190 to 342.
    // They share the column with the tall label, so ApplyMode shows either that one or these two.
    _platLabels = {TL("EtiketUcretsiz", _laneArea, 0, 4, PathW, 152), TL("EtiketPlat", _laneArea, 0, 190, PathW, 152)};
    _freeCount =
        FillPathLabel(_freeLabel, {"odul_sandik", TalvorSeasonTexts::T("FREE"), TalvorSeasonTexts::T("FREE_SUB"), /*Tall*/ true});
    // The free path has a label in each mode and so two counts; both need the same text.
    _freeCount2 = FillPathLabel(_platLabels[0], {"odul_sandik", TalvorSeasonTexts::T("FREE"), TalvorSeasonTexts::T("FREE_SUB")});
    _platCount = FillPathLabel(_platLabels[1], {"plat_rozet_64", TalvorPlatTexts::T("PATH"), TalvorPlatTexts::T("PATH_SUB")});

    // The lower 22 of the lane's height are left for the range text and the button. ApplyMode
    // subtracts the same 22, so change both together.
    Lane = ZelkW5TierLane::Build(_laneArea, LaneX, 0, Width - LaneX, LaneH - 22, _host);
    _range = Caption(_laneArea, "Aralik", {0, 0, 520, 18}, "", {.size = 12, .color = Th().txt2, .align = Align::MidlineRight});
    _goTo = ZelkW5KitYapi::Button(
        _laneArea, "Kademem", TalvorSeasonTexts::T("GOTO_TIER"), /*primary*/ false, [this] { GoToTier(); }, LaneX, 0, 128, 24);
    _result = Caption(_laneArea, "Sonuc", {0, 0, Width * 0.55f, 22}, "", {.size = 15, .color = Th().goldHi, .cut = true});
    _ruleLine = Caption(_laneArea, "Kural", {0, 0, Width * 0.62f, 36}, "",
                        {.size = 12, .color = Th().txt2, .align = Align::TopLeft, .wraps = true});
    // Lists what ApplyMode moves along under the lane, each with its distance. This assignment
    // replaces the whole list, so BuildLegend, which appends to it, must come after.
    _belowLane = {{BoxOf(_result), 0}, {BoxOf(_ruleLine), 26}};
    BuildLegend();
}

void ZelkW5SeasonWin::BuildLegend()
{
    const std::tuple<float, Color, const char*> entries[] = {{Width - 330, Th().jade, "LEGEND_CLAIMED"},
                                                             {Width - 220, Th().goldHi, "LEGEND_CLAIMABLE"},
                                                             {Width - 100, Th().txt3, "LEGEND_LOCKED"}};
    for (const auto& [x, color, key] : entries) {
        // Distances 7 and 4 put both on one middle line: the patch runs from 7 to 19 and the text
        // from 4 to 22, so both are centred at 13.
        _belowLane.emplace_back(BoxOf(Patch(_laneArea, "Renk", {x, 0, 12, 12}, color)), 7);
        _belowLane.emplace_back(
            BoxOf(Caption(_laneArea, "Ad", {x + 18, 0, 90, 18}, TalvorSeasonTexts::T(key), {.size = 12, .color = Th().txt2})), 4);
    }
}

void ZelkW5SeasonWin::BuildStateBox()
{
    // ApplyMode gives it the same area as the lane. It is opaque, so the message is not mixed with
    // the lane behind it.
    _box = Panel(Stretch("Durum", _pages[TabCard]), /*shadow*/ false, /*opaque*/ true);
    _boxTitle = Caption(_box, "Baslik", {20, 90, Width - 40, 34}, "",
                        {.size = 22, .color = Th().gold, .align = Align::Midline, .spacing = 3});
    _boxBody = Caption(_box, "Yazi", {120, 136, Width - 240, 60}, "",
                       {.size = 15, .color = Th().txt, .align = Align::Top, .wraps = true});
    // Centred by hand: the 140 in the position is the button's width and must change with it.
    _retry = PrimaryButton(_box, "TekrarDene", TalvorTexts::T("RETRY"), {(Width - 140) / 2, 210}, [this] { Retry(); }, 140);
    _box->SetActive(false);
}

void ZelkW5SeasonWin::BuildSources()
{
    _sourceList = FlatPlate(TL("Liste", _pages[TabSources], 0, 0, LeftW, PanelH));
    Section(_sourceList, TalvorSeasonTexts::T("SRC_TITLE"), 6, 30);
    // A highest value of 0 means tasks give nothing, and the row is left out. When both ends are
    // equal, one number is shown instead of a range.
    if (const auto [least, most] = Talvor::TalvorSeasonData::TaskXp(); most > 0)
        AddSource("Tasks", TalvorTexts::Art("gorev_gunluk"), TalvorSeasonTexts::T("SRC_TASKS"),
                  least == most ? TalvorSeasonTexts::T("SRC_TASKS_XP1", Num(least))
                                : TalvorSeasonTexts::T("SRC_TASKS_XP", Num(least), Num(most)));
    for (const auto& [label, points] : Talvor::TalvorSeasonData::Xp())
        AddSource(label, TalvorSeasonTexts::EventIcon(label), TalvorSeasonTexts::EventName(label),
                  TalvorSeasonTexts::T("SRC_XP", Num(points)));
    // The instance is looked up at the click, not now, so the button does nothing while there is
    // none.
    const auto openTasks = [] {
        if (ZelkW5TalvorUi::Instance)
            ZelkW5TalvorUi::Instance->OpenCenter(ZelkW5TalvorUi::TasksTab);
    };
    // Must come after the rows, as their number sets its place. With five rows the last ends at 46
    // + 4 * 52 + 48 = 302 and the button starts at 316.
    _openTasks = ZelkW5KitYapi::Button(_sourceList, "GorevPanosu", TalvorSeasonTexts::T("SRC_OPEN_TASKS"), /*primary*/ true,
                                       openTasks, 14, 56 + 52 * float(_sourceRows.size()), 190, 32);
}

void ZelkW5SeasonWin::AddSource(std::string_view key, std::shared_ptr<Sprite> icon, std::string_view name, std::string_view value)
{
    // The number of rows so far gives the position: 48 high with a gap of 4. Each call must
    // therefore add exactly one entry to _sourceRows, or rows overlap or leave holes.
    const Ref<Box> row = TL("Satir_" + std::string(key), _sourceList, 14, 46 + 52 * float(_sourceRows.size()), LeftW - 28, 48);
    Img(row, Th().ink.WithAlpha(0.55f));
    Img(TopStrip("Cizgi", row, 0, 0, 47, 1), Th().goldLo.WithAlpha(0.4f));
    // The picture is already loaded here, so the icon is made without a name and given its sprite
    // afterwards.
    SetDrawn(ArtIcon(TL("Simge", row, 8, 6, 36, 36), ""), std::move(icon));
    _sourceRows.push_back({Caption(row, "Ad", {56, 0, LeftW - 260, 48}, name, {.size = 15, .color = Th().txt, .cut = true}),
                           Caption(TR("Xp", row, 12, 4, 190, 26), value,
                                   {.size = 15, .color = Th().goldHi, .bold = true, .align = Align::MidlineRight})});
    const ZelkW5Pieces::TextLook unit{.size = 11, .color = Th().txt2, .align = Align::MidlineRight};
    // The unit starts higher on a phone to make room for larger letters, but ends at 44 either
    // way.
    const float above = ZelkW5Mobil::On() ? 25 : 29;
    Grown(Caption(TR("Birim", row, 12, above, 190, 44 - above), TalvorSeasonTexts::T("SRC_UNIT"), unit), unit);
}

void ZelkW5SeasonWin::BuildRules()
{
    constexpr float RightW = Width - LeftW;
    const Ref<Box> panel = FlatPlate(TL("Kurallar", _pages[TabSources], LeftW + 16, 0, RightW - 16, PanelH));
    Section(panel, TalvorSeasonTexts::T("SRC_TODAY"), 6, 30);
    _sourceBar = DarkBar(TL("Cubuk", panel, 16, 52, RightW - 64, 14), Th().jade, 1);
    _sourceToday = Caption(panel, "Bugun", {16, 72, RightW - 64, 20}, "", {.size = 14, .color = Th().txt});
    Section(panel, TalvorSeasonTexts::T("SRC_RULES"), 110, 30);
    // Makes one line for each slot of _rules, with no text yet. Lines are 62 apart and 54 high, so
    // a wrapped rule keeps 8 of space to the next.
    for (size_t i = 0; i < _rules.size(); i++) {
        const std::string number = std::to_string(i + 1);
        const float y = RulesY + 62 * float(i);
        _rules[i] = {Caption(panel, "Kural" + number, {16, y, RightW - 60, 54}, "",
                             {.color = Th().txt, .align = Align::TopLeft, .wraps = true}),
                     BoxOf(Patch(panel, "Nokta" + number, {6, y + 7, 5, 5}, Th().gold))};
    }
}

// Moves what depends on the heights of banner and lane, which differ between the two modes. It
// sets places and visibility but no texts, and may be called again at any time after Build.
void ZelkW5SeasonWin::ApplyMode(bool plat)
{
    PlatMode = plat;
    const float banner = plat ? PBannerH : BannerH, buttons = plat ? 108 : 126, lane = plat ? PLaneH : LaneH;
    _banner->SetHeight(banner);
    // Only the height changes, so the x from BuildDiamond is kept and the y is again half of the
    // banner.
    _diamond->SetPosition({_diamond->Position().X, -banner / 2});
    PlaceTL(_bannerLine, 0, banner - 1);
    PlaceTL(_claimAll->Rect(), ColumnX, buttons);
    PlaceTL(_sources->Rect(), ColumnX + 196, buttons);
    _sources->Rect()->SetActive(!plat);

    // The lane and the state box both start 10 below the banner, so either can take the other's
    // place.
    _laneArea->Stretch(0, banner + 10);
    _box->Stretch(0, banner + 10);
    _freeLabel->SetActive(!plat);
    for (const Ref<Box>& label : _platLabels)
        label->SetActive(plat);
    Lane->SetMode(plat, lane - 22);
    // The text is 520 wide and aligned right, so this x puts its end at the right edge of the
    // page.
    PlaceTL(BoxOf(_range), Width - 520, lane - 18);
    PlaceTL(_goTo->Rect(), LaneX, lane - 22);
    // Each box keeps its own x. The rule line with distance 26, for example, ends up 32 below the
    // lane's height.
    for (const auto& [box, distance] : _belowLane)
        PlaceTL(box, box->Position().X, lane + 6 + distance);
    // Forgets what was last drawn, so that the next refresh fills the labels for the new mode.
    _drawn.Clear();
}

}
