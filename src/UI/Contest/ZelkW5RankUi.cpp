/*
 * Runs the rank window from the moment it is built: it follows the two modules, takes over the
 * legacy window's hooks, and decides which page, tree branch and list are seen. Update carries the
 * rest along each time: it hooks up again if needed, follows the connection, runs the two ticks
 * and redraws when something is due. A click changes the page or the selection first, then calls
 * LayoutTree and ShowList, which work from that state. CurrentPage and the per-page selections
 * decide the view, and through LayOf the board. The string methods at the end describe what is on
 * show.
 */
#include "UI/Contest/ZelkW5RankUi.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Sprite.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/ScrollView.h"
#include "Features/Running.h"
#include "Game/Modules/Requests.h"
#include "UI/Contest/ContestTexts.h"
#include "UI/Contest/ZelkRankUi.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5EscOrder.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Mobil.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"
#include "UI/W5Kit/ZelkW5WhenDressed.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
namespace Time = Engine::Time;
using Zelk::Rank::ZelkRank;
using Zelk::Repute::ZelkRepute;

namespace {

const UiPart rankPart = OnOwnRoot<ZelkW5RankUi>("W5Siralama");

}

ZelkW5RankUi::ZelkW5RankUi()
    : _rank(&Rank,
            [this](ZelkRank& rank) {
                std::vector<Base::Subscription> events;
                // Unchanged and NoReply count as replies too, so the window is redrawn even when
                // no new list has come.
                for (auto* event : {&rank.ListChanged, &rank.Unchanged, &rank.NoReply})
                    events.push_back(event->Subscribe([this](Zelk::Rank::RankList) { _dirty = _replied = true; }));
                // The places remembered belong to the character before; clearing them keeps them
                // from being shown for the new one.
                events.push_back(rank.Link.OtherCharacter.Subscribe([this] {
                    _shown.reset();
                    _myPage = {};
                }));
                return events;
            }),
      _repute(&Repute, [this](ZelkRepute& repute) {
          return AllOf(repute.ReputationRankReceived.Subscribe([this](int32_t) { _dirty = true; }),
                       repute.ReputationChanged.Subscribe([this](int32_t, int32_t) { _dirty = true; }),
                       repute.CampChooseRequested.Subscribe([this] { OpenCampBox(ZelkRepute::EnterSoloOrTeam); }),
                       repute.RankingWindowClosed.Subscribe([this] { Close(); }),
                       repute.BuyReputationAsked.Subscribe([this] { OnBuyAsk(); }),
                       repute.IntoAsked.Subscribe([this](const std::shared_ptr<ZelkRepute::IntoAsk>& ask) { OnIntoAsk(ask); }));
      })
{}

bool ZelkW5RankUi::Ready(const ZelkGameUi& ui) { return bool(ui.Rank); }

ZelkRank* ZelkW5RankUi::Rank() { return Systems::Running<ZelkRank>(); }

ZelkRepute* ZelkW5RankUi::Repute() { return Systems::Running<ZelkRepute>(); }

void ZelkW5RankUi::Build()
{
    // The window comes first, as Skin hands out hooks that ask it whether it is open.
    BuildWindow();
    BuildRule();
    BuildPvpRule();
    BuildCamp();
    Skin();
    WhenDressed(*this, [this] { DressKit(); });
    // Boxes and window are entered separately: PressEscBox hides a box and leaves the window,
    // while PressEsc closes the window.
    ZelkW5EscOrder::RankBox.Set(
        this, [this] { return BoxShown(); }, [this] { return PressEscBox(); }, [this] { return BoxOpenedAt; });
    ZelkW5EscOrder::RankWin.Set(*this);
    ZelkW5EscOrder::Ensure();
    Base::Log::Info("[W5-SIRALAMA] kuruldu");
}

void ZelkW5RankUi::Skin()
{
    _legacy = Ui->Rank;
    // Without the legacy window nothing is hooked; Update tries again for as long as SkinShow is
    // missing.
    if (!_legacy)
        return;
    // The old window is hidden, and from now on its questions and its request to open come here.
    // The hooks capture this object, so Destroyed has to take them back.
    _legacy->Win->SetActive(false);
    _legacy->SkinRoot = &MyNode();
    _legacy->SkinOpen = [this] { return Open(); };
    _legacy->SkinHitPanels = [this] { return HitPanels(); };
    _legacy->SkinShow = [this](bool on) { Show(on); };
}

void ZelkW5RankUi::Destroyed()
{
    // The followers' handlers capture this object, so they are let go before anything else.
    _rank.Leave();
    _repute.Leave();
    // If another root has taken over the legacy window in the meantime, its hooks are left alone.
    if (!_legacy || (_legacy->SkinRoot && _legacy->SkinRoot.Get() != &MyNode()))
        return;
    _legacy->SkinRoot = {};
    _legacy->SkinOpen = {};
    _legacy->SkinHitPanels = {};
    _legacy->SkinShow = {};
}

void ZelkW5RankUi::Update()
{
    constexpr float RedrawEvery = 1;
    if (!Ui)
        return MyNode().Destroy();
    // A changed size closes the open window, as when going from 1280 by 720 to 1920 by 1080. The
    // first pass has only the empty starting size to compare with and does not count as a change.
    if (const Vec2 before = std::exchange(_lastSize, Root->Size()); before != _lastSize && before != Vec2() && Open())
        Close();
    if (!_legacy || !_legacy->SkinShow)
        Skin();
    _rank.Now();
    _repute.Now();
    ArenaTick();
    SeasonTick();
    // News is drawn on the next pass; without news the open window is still redrawn once a second.
    if (Open() && (_dirty || Time::Unscaled() >= _nextDraw)) {
        _nextDraw = Time::Unscaled() + RedrawEvery;
        Redraw();
    }
    if (!Open())
        Engine::Rest();
}

void ZelkW5RankUi::Call(std::string what)
{
    constexpr size_t Kept = 500;
    // The list keeps the latest 500 entries, while ModuleCalls goes on counting past that.
    Systems::Remember(Calls, std::move(what), Kept);
    ModuleCalls++;
}

// ---- opening and closing

bool ZelkW5RankUi::Open() const { return _win && _win->IsShown(); }

void ZelkW5RankUi::Show(bool on)
{
    if (!on) {
        // Done even with the window closed, because the camp box can be opened by the module
        // without it.
        HideBoxes();
        if (Open())
            _win->Close();
        return;
    }
    OpenedAt = Time::Unscaled();
    ZelkW5Skin::Centre(_win);
    _win->Open();
    // _seasonOn outlives closing, so the window reopens on the season page if the season is still
    // on. Otherwise ShowPage clears it and asks for the list anew.
    if (_seasonOn && SeasonOn())
        ShowSeason();
    else
        ShowPage(CurrentPage, true);
}

bool ZelkW5RankUi::PressEsc()
{
    const bool wasOpen = Open();
    if (wasOpen)
        Close();
    // Tells the caller whether this press was used up here.
    return wasOpen;
}

void ZelkW5RankUi::DressKit()
{
    ZelkW5KitDress::Root(Scaled, 1, [](const ZelkW5Button& button) {
        const std::string& name = button.MyNode().Name;
        return name.find("OK") != name.npos || name.find("Onay") != name.npos ? ZelkW5Skin::Kademe::Birincil
                                                                              : ZelkW5Skin::Kademe::Ikincil;
    });
}

std::vector<Ref<Box>> ZelkW5RankUi::HitPanels() const
{
    // The catcher and the boxes lie outside the window's rect and so must be named besides it.
    return ShownOf({WindowRect(), _catcher, RuleRect, PvpRuleRect, CampRect});
}

// ---- pages and trees

void ZelkW5RankUi::Tab::Light(bool on) const
{
    const Ref<Image> image = Rect->Find<Image>();
    image->SetSprite(PeSprite(on ? "SR_tab_down" : "SR_tab_up"));
    image->SetKind(Engine::Ui::ImageKind::Sliced);
    Rect->Find<Button>()->SetPictures({.Highlighted = PeSprite("SR_tab_light"), .Pressed = PeSprite("SR_tab_down")});
    Caption->SetColor(on ? ZelkW5Ui::Th().goldHi : ZelkW5Ui::Th().txt);
}

void ZelkW5RankUi::ShowPage(Page p, bool request)
{
    const bool pvp = p == Page::Pvp;
    // Compared with the old page, so it must come before CurrentPage changes. Staying on the
    // renown page leaves the camp box open.
    if (!pvp && CurrentPage == Page::Pvp && CampShown())
        HideBoxes();
    // Comes before the placing below, since it brings back the tip and the own place that
    // ShowSeason had hidden.
    HideSeason();
    CurrentPage = p;
    for (size_t k = 0; k < _tabs.size(); k++) {
        _pages[k]->SetActive(Page(k) == p);
        _tabs[k].Light(Page(k) == p);
    }
    _bottom->SetActive(!pvp);
    _pvpBottom->SetActive(pvp);
    ZelkW5Ui::PlaceTL(&_sortTip->Box(), pvp ? M::PvpTipX : M::TipX, pvp ? M::PvpTipY : M::TipY);
    ZelkW5Ui::PlaceTL(&_my->Box(), M::MyX, pvp ? M::PvpMyY : M::MyY);
    LayoutTree(p);
    ShowList(request);
}

void ZelkW5RankUi::ClickTab(Page p)
{
    // A second click on the open tab is ignored on the first and last pages, but asks again on the
    // class and guild pages. While the season is shown, any of the four leads back.
    if (_seasonOn || p != CurrentPage || p == Page::Sinif || p == Page::Veldran)
        ShowPage(p, true);
}

void ZelkW5RankUi::ClickRoot(Page p, int32_t r)
{
    if (p != CurrentPage || p == Page::Pvp)
        return;
    if (p == Page::Sinif) {
        // Opens or folds a branch without asking for a list: with 0 open, a click on 0 gives -1
        // and a click on 1 gives 1. The list changes when a leaf is clicked.
        _sinifOpen = _sinifOpen == r ? -1 : r;
        return LayoutTree(p);
    }
    if (p == Page::Sira) {
        _siraView = r == 0 ? View::Level : View::DragonTiger;
    } else {
        _veldranOpen = r;
        _veldranView = r == 0 ? View::CorpsActivity : View::CorpsPower;
    }
    LayoutTree(p);
    ShowList(true);
}

void ZelkW5RankUi::ClickLeaf(int32_t r, int32_t i)
{
    // A negative i becomes a huge size_t and is refused here as well.
    if (CurrentPage != Page::Sinif || size_t(i) >= LeafProf.size())
        return;
    _sinifSelRoot = r;
    _sinifSelLeaf = i;
    LayoutTree(Page::Sinif);
    ShowList(true);
}

void ZelkW5RankUi::LayoutTree(Page p)
{
    if (!TreeOf(p))
        return;
    // The index of the lit root, or -1 for none. On the class page this is the open branch, which
    // need not hold the chosen leaf.
    const int32_t lit = p == Page::Sira ? int32_t(_siraView == View::DragonTiger) : p == Page::Sinif ? _sinifOpen : _veldranOpen;
    const bool isPhone = ZelkW5Mobil::On();    // a finger needs more of both
    float y = 0;
    for (int32_t r = 0; const Branch& root : TreeOf(p)->roots) {
        root.glow->SetEnabled(r == lit);
        ZelkW5Ui::PlaceTL(root.rect, 0, y);
        y += isPhone ? 62 : M::RootH;
        for (int32_t i = 0; const Leaf& leaf : root.leaves) {
            leaf.rect->SetActive(r == lit);
            leaf.glow->SetEnabled(r == lit && r == _sinifSelRoot && i == _sinifSelLeaf);
            ZelkW5Ui::PlaceTL(leaf.rect, 0, y);
            // Leaves of a folded branch add nothing. With the first root open on a desktop, its
            // five leaves stand at 34, 53, 72, 91 and 110 and the second root at 129; on a phone
            // that root stands at 62 + 5 * 46 = 292.
            y += r == lit ? isPhone ? 46 : M::LeafH : 0;
            i++;
        }
        r++;
    }
}

ZelkW5RankUi::View ZelkW5RankUi::ViewOf(Page p) const
{
    switch (p) {
    case Page::Sira: return _siraView;
    // Until a leaf has been chosen there is no view, and so no board for this page.
    case Page::Sinif: return _sinifSelLeaf < 0 ? View::None : _sinifSelRoot == 0 ? View::ProfLevel : View::ProfMoney;
    case Page::Veldran: return _veldranView;
    default: return View::Reputation;
    }
}

ZelkW5RankUi::Lay ZelkW5RankUi::LayOf(View v)
{
    // In the order of View. The entry for None only fills the place; ShownBoard checks for None
    // before it asks. DragonTiger and ProfMoney share a board, as do the two guild views.
    constexpr Lay OfView[] = {Lay::Rep, Lay::Level, Lay::Money, Lay::Prof, Lay::Money, Lay::Corps, Lay::Corps, Lay::Rep};
    return OfView[size_t(v)];
}

// ---- what is seen

Ref<Box> ZelkW5RankUi::WindowRect() const { return _win ? _win->Rect() : nullptr; }

std::string ZelkW5RankUi::TitleText() const { return _win ? TextOf(_win->TitleText) : ""; }

std::string ZelkW5RankUi::TipShown() const { return ZelkW5Tooltip::Of(Scaled)->Shown(); }

Ref<Button> ZelkW5RankUi::ButtonNamed(std::string_view n) const
{
    for (const Ref<Button>& button : Scaled->MyNode().All<Button>(true))
        if (button->MyNode().Name == n)
            return button;
    return nullptr;
}

std::string ZelkW5RankUi::TabState() const
{
    std::vector<std::string> names;
    // A tab without a picture gives an empty piece, so the position in the text still tells which
    // tab is meant.
    for (const Tab& tab : _tabs)
        names.push_back(tab.Rect->Find<Image>()->Sprite() ? tab.Rect->Find<Image>()->Sprite()->Name : "");
    return Base::Join(names, "|");
}

std::string ZelkW5RankUi::TabCaptions() const
{
    std::vector<std::string> names;
    for (const Tab& tab : _tabs)
        names.push_back(IdOf(tab.Caption));
    return Base::Join(names, "|");
}

std::string ZelkW5RankUi::CaptionWords() const
{
    std::vector<std::string> words;
    for (const Ref<CapId>& id : Scaled->MyNode().All<CapId>(true))
        words.push_back(id->pe + "=" + TextOf(id->MyNode().Find<UI::Label>()));
    return Base::Join(words, "|");
}

std::string ZelkW5RankUi::TreeView() const
{
    std::vector<std::string> nodes;
    for (const Branch& root : TreeOf(CurrentPage) ? std::span(TreeOf(CurrentPage)->roots) : std::span<const Branch>()) {
        // A plus marks a lit root, an asterisk the chosen leaf. Leaves of folded branches are left
        // out, and the renown page, which has no tree, gives an empty text.
        nodes.push_back(IdOf(root.cap) + (root.glow->Enabled() ? "+" : ""));
        for (const Leaf& leaf : root.leaves)
            if (IsShown(leaf.rect))
                nodes.push_back("  " + IdOf(leaf.cap) + (leaf.glow->Enabled() ? "*" : ""));
    }
    return Base::Join(nodes, ",");
}

}
