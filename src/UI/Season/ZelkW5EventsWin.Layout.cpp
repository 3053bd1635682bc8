// The frame and header of the events window, and what its tabs draw with.

#include "UI/Season/ZelkW5EventsWin.h"

#include "Base/Log.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/ScrollView.h"
#include "UI/Season/TalvorTaskTexts.h"
#include "UI/Season/TalvorTexts.h"
#include "UI/Season/ZelkW5LoginPanel.h"
#include "UI/Season/ZelkW5TalvorUi.h"
#include "UI/Season/ZelkW5TasksPanel.h"
#include "UI/W5Kit/ZelkW5Behaviours.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Windows.h"

namespace Zelk::UI {

using namespace ZelkW5Ui;

namespace {

// Builds the window shell, its header and the empty tab pages, and holds the drawing helpers that
// the tabs share. Build runs the steps in a fixed order: the frame first, then the task and login
// panels, then the content, which also switches those panels' pages on or off. The panels are made
// once, whereas BuildContent may run again with another floor and replaces the header and the
// other three pages. Fresh lets a tab redraw by dropping its whole former layer.
constexpr Vec2 PageSize{ZelkW5EventsWin::Size.X - 2, ZelkW5EventsWin::Size.Y - ZelkW5EventsWin::HeadH - 1};

// The ratio of the real width to the designed one. The head, the close button and the start of the
// pages all use it, so they shrink together; at half width, it is 0.5.
float Narrower(const Ref<ZelkW5Window>& window) { return window->Rect()->Width() / ZelkW5EventsWin::Size.X; }
float HeadHeight(const Ref<ZelkW5Window>& window) { return ZelkW5EventsWin::HeadH * Narrower(window); }

}

// Win, _host and _u have to be set before the steps below, which read them. Opening is called only
// when the window opens; closing has no effect here.
Ref<ZelkW5EventsWin> ZelkW5EventsWin::Build(const Ref<ZelkW5Windows>& host, const Ref<ZelkW5TalvorUi>& u)
{
    const Ref<ZelkW5Window> win =
        ZelkW5Window::Create(host->Scaled, "W5Etkinlikler", "W5.TALVOR.ETK.TITLE", ZelkW5Mobil::WindowSize(host->Scaled, Size));
    win->escCloses = true;
    win->DockAt(ZelkW5Window::Dock::Single);
    const Ref<ZelkW5EventsWin> made = win->Rect()->Add<ZelkW5EventsWin>();
    made->Win = win;
    made->_host = host;
    made->_u = u;
    made->DressFrame();
    made->BuildPanels();
    made->BuildContent(FloorAt(PixelsPerUnit(win->Rect())));
    made->Keep(win->Toggled.Subscribe([made](bool opens) {
        if (opens)
            made->Opening();
    }));
    return made;
}

// Restyles nodes that ZelkW5Window::Create has made, found by name and used without a check, so a
// name changed there must be changed here too.
void ZelkW5EventsWin::DressFrame()
{
    const Node& frame = *MyNode().FindChild("Cerceve");
    frame.Find<Image>()->SetSprite(nullptr);
    frame.Find<Image>()->SetColor(Thm().line);
    const Node& ground = *frame.FindChild("Taban");
    ground.Find<Image>()->SetColor(Ink.WithAlpha(0.95f));
    Box::Of(ground)->Stretch(1, 1, 1, 1);
    frame.FindChild("Baslik")->SetActive(false);
    frame.FindChild("UstCizgi")->SetActive(false);
    // The right end stops 60 units short to leave the close button free, which reaches 44 units in
    // at full width.
    Box::Of(*MyNode().FindChild("Tutamak"))->SetOffsets({0, -HeadHeight(Win)}, {-60, 0});

    const Ref<Box> close = Box::Of(Win->CloseButton->MyNode());
    // Place and scale both follow the width: at half width, the button sits at -8, -5.5 and is
    // drawn 14 units wide.
    Place(close, {1, 1}, {1, 1}, Vec2{-16, -11} * Narrower(Win), Vec2{28, 28});
    close->SetScale(Narrower(Win));
    close->Find<Image>()->SetSprite(nullptr);
    close->Find<Image>()->SetColor(Thm().line);
    DressClose(Win->CloseButton);
}

// These pages hang on the window itself and not on _content, so they outlive a rebuild of the
// content.
void ZelkW5EventsWin::BuildPanels()
{
    const bool isPhone = ZelkW5Mobil::On();    // its rows have no room to spare between their pictures
    // On desktop both panels share one size; on phones the login page is lower, 480 against 560.
    const Vec2 tasks = isPhone ? Vec2{1040, 560} : Vec2{1426, 818}, login = isPhone ? Vec2{1040, 480} : tasks;
    const Ref<Box> panels = Stretch("J65Paneller", Win->Rect(), 1, HeadHeight(Win), 1, 1);
    _regions[TabTasks] = ZelkW5Mobil::Page(Stretch("Gorevler", panels, 16, isPhone ? 18 : 14, 16, 12), tasks, 12);
    _regions[TabLogin] = ZelkW5Mobil::Page(Stretch("GirisTakvimi", panels, 16, 14, 16, 12), login);
    Base::Guard::Run("ZelkW5TasksPanel.Build", [&] { TasksPanel = ZelkW5TasksPanel::Build(_regions[TabTasks], _u, tasks.X); });
    Base::Guard::Run("ZelkW5LoginPanel.Build",
                     [&] { LoginPanel = ZelkW5LoginPanel::Build(_regions[TabLogin], _u, login.X, login.Y); });
}

// Throws away the former content, if there is one, and builds it anew for the given floor. The
// selected Tab survives, and its page is shown again at the end.
void ZelkW5EventsWin::BuildContent(float floor)
{
    if (_content)
        _content->MyNode().Dismiss();
    Cards.clear();
    // _builtFloor remembers which floor this content was made for.
    _floor = _builtFloor = floor;
    _tabsShown.Clear();
    // The new pages are empty. Without forgetting the old keys, a refresh with unchanged data
    // would take them for drawn and leave them so.
    for (auto* const drawn : {&_weekDrawn, &_gridDrawn, &_newsDrawn})
        drawn->Clear();

    _content = Stretch("J71bIcerik", Win->Rect());
    // The content covers the whole window and was added after the button, which would otherwise
    // lie beneath it and get no clicks.
    Win->CloseButton->MyNode().SetLastSibling();
    BuildHeader();
    const Ref<Box> body = Stretch("Govde", _content, 1, HeadHeight(Win), 1, 1);
    BuildToday(_regions[TabToday] = ZelkW5Mobil::Page(Stretch("Bugun", body, 0, ZelkW5Mobil::On() ? 8 : 0), PageSize));
    BuildGrid(_regions[TabBattle] = ZelkW5Mobil::Page(Stretch("HaftalikTakvim", body), PageSize));
    // Unlike the other pages, this one takes no fixed size, which is why BuildNews measures the
    // width it has.
    const Ref<Box> news = _regions[TabNews] = Stretch("Duyurular", body, 8, ZelkW5Mobil::On() ? 16 : 10, 8, 8);
    _news.list = MakeScroll(news, 40, 10, 14, 6);
    _news.empty = TopStrip("Bos", news, 20, 20, 120, 40);
    Tb(Stretch("Y", _news.empty), TalvorTexts::T("NEWS_EMPTY"), 15, Thm().txt, Align::Midline);
    // Covers the task and login pages as well, so BuildPanels must have filled their places in
    // _regions by now.
    for (int32_t k = 0; k < TabCount; k++)
        _regions[size_t(k)]->SetActive(k == Tab);
    Corners(_content);
    Base::Log::Info("[W5-ETKINLIK] J71b içerik kuruldu (en küçük yazı {0:0.0} ref px)", floor);
}

// Laid out in the units of the full width and then scaled as a whole, so the numbers here need no
// thought for phones.
void ZelkW5EventsWin::BuildHeader()
{
    const ZelkW5Theme& look = Thm();
    const Ref<Box> head = TL("Baslik", _content, 1, 1, PageSize.X, HeadH - 1);
    head->SetScale(Narrower(Win));
    Img(head, Grad(Mix(look.goldHi, 0.12f), Ink));
    Img(TopStrip("AltCizgi", head, 0, 0, HeadH - 2, 1), look.line);
    Img(TL("Amblem", head, 16, 8, 34, 34), Art("amblem_etkinlik"))->SetKeepsAspect(true);
    Tc(TL("Ad", head, 68, 0, 180, HeadH), TalvorTexts::T("TITLE"), 19, look.goldHi, 16, Align::MidlineLeft, /*caps*/ true);

    // The order must match the Tab constants, since the same index picks the name, the view, the
    // page and the target of the click.
    const std::string names[TabCount] = {TalvorTexts::T("TAB_TODAY"), ZelkW5EventsModel::T("TAB_WEEK"),
                                         TalvorTaskTexts::T("TAB_TASKS"), TalvorTaskTexts::T("TAB_LOGIN"),
                                         TalvorTexts::T("TAB_NEWS")};
    // On phones the tabs take the full height of the head, as larger targets for the finger; on
    // desktop they are 30 high and centred.
    const float tabH = ZelkW5Mobil::On() ? HeadH : 30;
    const Ref<Box> row = TL("Sekmeler", head, 266, (HeadH - tabH) / 2, 760, tabH);
    for (int32_t k = 0; k < TabCount; k++) {
        TabView& tab = _tabs[size_t(k)];
        // Only a first place: all tabs start at the left edge of the row, 100 wide.
        tab.rect = TL(Base::Format("Sekme{0}", k), row, 0, 0, 100, tabH);
        tab.fill = Img(tab.rect, Color());
        tab.edges = Lines(Stretch("Cerceve", tab.rect), look.line);
        tab.label = Tc(Stretch("Yazi", tab.rect, 0, 0, 0, 1), names[k], 12.5f, look.txt2, 12, Align::Midline);
        Click(tab.rect, [this, k] { ShowTab(k); });
    }
    NewsDot = ZelkW5NotifyDot::Add(_tabs[TabNews].rect, 14, {-4, -4});
    TasksDot = ZelkW5NotifyDot::Add(_tabs[TabTasks].rect, 14, {-4, -4});
    LoginDot = ZelkW5NotifyDot::Add(_tabs[TabLogin].rect, 14, {-4, -4});
    BuildNextPill(head);
    _head.clock = Tb(TR("Saat", head, 246, 0, 320, HeadH), "", 13, look.txt2, Align::MidlineRight);
}

// Makes the pill with empty texts; _head keeps the pill and its two labels so that they can be
// filled later.
void ZelkW5EventsWin::BuildNextPill(const Ref<Box>& head)
{
    const Ref<Box> pill = _head.pill = TR("Siradaki", head, 64, 10, 170, 30);
    ZelkW5Pieces::Framed(pill, ZelkW5EventsModel::H("#e0624f").WithAlpha(0.6f), Mix(Thm().cinnabar, 0.16f));
    Glow(TL("NoktaIsik", pill, 6, 7, 16, 16), Ember.WithAlpha(0.8f));
    Img(TL("Nokta", pill, 10, 11, 8, 8), Circle(), Ember);
    _head.name = Tb(TL("Ad", pill, 26, 0, 100, 30), "", 13, Peach);
    _head.countdown = Tb(TL("Sayac", pill, 100, 0, 60, 30), "", 15, Color(), Align::MidlineLeft, /*bold*/ true);
    _head.countdown->SetCharacterSpacing(4);
}

// Sets every property for both states, because a tab that was current before has to lose its
// gradient, edge and dark letters again.
void ZelkW5EventsWin::PaintTabs()
{
    for (int32_t k = 0; k < TabCount; k++) {
        const TabView& tab = _tabs[size_t(k)];
        const bool current = k == Tab;
        tab.fill->SetSprite(current ? Grad(ZelkW5EventsModel::H("#ffe39f"), Thm().gold) : nullptr);
        tab.fill->SetColor(current ? Color() : Mix({0, 0, 0, 1}, 0.3f, Mix(Thm().goldHi, 0.06f)));
        Edge(tab.edges, current ? ZelkW5EventsModel::H("#ffe7ad") : Thm().line);
        tab.label->SetColor(current ? OnGold : Thm().txt2);
        tab.label->SetUnderlay({});
    }
}

// ---- what the tabs share

std::shared_ptr<Sprite> ZelkW5EventsWin::Art(std::string_view key)
{
    // An empty key gives null instead of a search for the bare folder.
    return key.empty() ? nullptr : ZelkW5ModernLook::Art(std::string("Etkinlik/").append(key));
}

// A key normally gets the prefix: \"kale\" is looked up as \"amblem_kale\", while one under
// \"orijinal/\" stays as it is. If there is no picture, an item with X falls back to its extra
// icon; otherwise the result is null.
std::shared_ptr<Sprite> ZelkW5EventsWin::Emblem(const EvItem& item)
{
    const bool asItIs = item.EmblemKey.empty() || item.EmblemKey.starts_with("orijinal/");
    const std::shared_ptr<Sprite> emblem = Art(asItIs ? item.EmblemKey : "amblem_" + item.EmblemKey);
    return emblem || !item.X ? emblem : TalvorTaskTexts::ExtraIcon(*item.X);
}

void ZelkW5EventsWin::ShowCover(const Ref<Image>& cover, const std::shared_ptr<Sprite>& picture, float aspect, float scale)
{
    const Vec2 room = cover->Box().Parent()->Size();
    // Takes the smallest size that fills the parent both ways, so the picture may stick out on one
    // side. In a room of 300 by 200, an aspect of 2 gives 400 by 200 and an aspect of 1 gives 300
    // by 300. aspect is width by height and must not be zero.
    const float width = std::max(room.X, room.Y * aspect) * scale;
    Place(&cover->Box(), {0.5f, 0.5f}, {0.5f, 0.5f}, {}, Vec2{width, width / aspect});
    cover->SetSprite(picture);
}

ZelkW5EventsWin::Scrolled ZelkW5EventsWin::MakeScroll(const Ref<Box>& area, float step, float left, float right, float bottom)
{
    Scrolled made;
    made.content = ZelkW5Ui::ScrollView(area, made.view, step, /*fromTop*/ true);
    made.view->SetVerticalBar(made.view->VerticalBar(),
                              Engine::Ui::ScrollView::Show::WhenNeeded);    // it has a margin of its own
    // The margins belong to the viewport, so the rows are cut there and the content starts at its
    // edge.
    made.view->Viewport()->Stretch(left, 0, right, bottom);
    Img(made.view->Viewport(), Color{0, 0, 0, 0})->PointerTarget = true;    // the wheel works between the rows too
    return made;
}

// layer is the caller's own field, changed in place: the next call finds the layer made here and
// removes it. References to anything inside the old one are stale afterwards.
Ref<Box> ZelkW5EventsWin::Fresh(Ref<Box>& layer, const Ref<Box>& parent)
{
    if (layer)
        layer->MyNode().Dismiss();
    return layer = Stretch("Cizim", parent);
}

void ZelkW5EventsWin::PaintDays(const std::array<DayHead, 7>& heads, DateTime now)
{
    for (size_t day = 0; day < heads.size(); day++) {
        // The index is unsigned and the weekday signed, hence cmp_equal.
        const bool today = std::cmp_equal(day, TalvorTexts::MondayIndex(now));
        heads[day].ground->SetColor(Thm().goldHi.WithAlpha(today ? 1 : 0));
        heads[day].name->SetColor(today ? OnGold : Thm().txt2);
        heads[day].name->SetUnderlay({});
    }
}

// Negative insets push both outwards: the glow by the given width, the frame by its own thickness
// of 2, so it runs round the box without covering it.
void ZelkW5EventsWin::MarkNext(const Ref<Box>& box, float glow, float alpha) const
{
    Glow(Stretch("Isik", box, -glow, -glow, -glow, -glow), {1, 1, 1, alpha});
    Lines(Stretch("Sec", box, -2, -2, -2, -2), Color(), 2);
}

}
