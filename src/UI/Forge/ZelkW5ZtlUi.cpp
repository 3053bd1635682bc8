/*
 * Runs the forge window's shell: its cells, tabs, opening and closing, and the way from a click or
 * a drop to a module. Update fetches the ZelkZtlUi behind the window and redraws while it is open,
 * when _refresh is due. Input handlers don't draw; they pass the request on and mark _refresh.
 * Page and rules live in _lg, so Tab(), Toggle and SwitchTo go through it and must cope with its
 * absence. Redraw brings the four module followers up to date before it draws the tabs and the
 * current page.
 */
#include "UI/Forge/ZelkW5ZtlUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/PointerEvent.h"
#include "Features/Combat/ZelkCombat.h"
#include "Game/Client/ZelkGameClient.h"
#include "Game/Notices/ZelkNotice.h"
#include "Game/Texts/ZelkUiText.h"
#include "UI/Forge/ForgeModules.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5LeftPlace.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Skin.h"
#include "UI/W5Kit/ZelkW5Window.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using Engine::Ui::PointerButton;
using ZelkW5Ui::Th;

namespace {

const UiPart ztlPart = OnOwnRoot<ZelkW5ZtlUi>("W5Ztl");

// Null when the window or its Ui is missing, so callers test the result before using it.
Ref<ZelkBagUi> BagOf(const Ref<ZelkW5ZtlUi>& window) { return window && window->Ui ? window->Ui->Items : nullptr; }

}

// ---- cells

Ref<Box> ZtlCell::Rect() const { return Box::Of(MyNode()); }

// A null item empties the cell. The number shows only for stacks: a count of 1 gives no text, 5
// gives "5".
void ZtlCell::Set(const ZelkZtlUi::ItemPtr& item)
{
    Item = item;
    ZelkW5Pieces::SetDrawn(icon, item ? item->Icon() : nullptr);
    count->SetText(item && item->Count > 1 ? std::to_string(item->Count) : "");
}

// Item is cleared as well, so that hovering doesn't offer the tip of an item shown here before.
void ZtlCell::SetIcon(std::shared_ptr<Sprite> picture)
{
    Item = nullptr;
    ZelkW5Pieces::SetDrawn(icon, std::move(picture));
    count->SetText("");
}

void ZtlCell::PointerClicked(PointerEvent& e)
{
    // A left click counts as a drop, so an item held on the cursor can be placed by clicking as
    // well as by dragging.
    if (e.Button == PointerButton::Left)
        Dropped(e);
    else if (owner && e.Button == PointerButton::Right)
        owner->RightClick(*this);
}

void ZtlCell::Dropped(PointerEvent&)
{
    if (owner)
        owner->DropOn(*this);
}

void ZtlCell::PointerEntered(PointerEvent&)
{
    // The cell passes itself along with the tip, and Disable passes the same pointer to hide it.
    if (const auto bag = BagOf(owner))
        bag->ShowItemTip(Item, Rect(), this, /*extraLines*/ false, {});
}

// Also reached from PointerLeft, so a cell that is disabled under the pointer takes its tip down
// too.
void ZtlCell::Disable()
{
    if (const auto bag = BagOf(owner))
        bag->HideItemTip(this);
}

// ---- the window

const std::array<ZelkW5ZtlUi::TabRow, 6> ZelkW5ZtlUi::Tabs = {{{Pages::Checkup, 3, "bn_func12", 25207},
                                                               {Pages::Compound, 1, "bn_func1", 72520},
                                                               {Pages::Refine, 2, "bn_func2", 72521},
                                                               {Pages::Decompose, 0, "bn_func0", 72522},
                                                               {Pages::Card, 4, "bn_func7", 72523},
                                                               {Pages::Crystal, 5, "bn_func6", 72524}}};

// Each follower gets a getter for its module and a function that subscribes this window to it; the
// getters are asked anew because a module may not be there yet. The handlers are bound to the raw
// this pointer.
ZelkW5ZtlUi::ZelkW5ZtlUi()
    : _forge(Z,
             [this](ZelkZtl& forge) {
                 return AllOf(forge.Refined.Subscribe(std::bind_front(&ZelkW5ZtlUi::FxRefined, this)),
                              forge.Compounded.Subscribe(std::bind_front(&ZelkW5ZtlUi::FxCompounded, this)),
                              forge.Decomposed.Subscribe(std::bind_front(&ZelkW5ZtlUi::FxDecomposed, this)),
                              forge.Items.PanelChanged.Subscribe([this](int32_t) { _refresh.Mark(); }));
             }),
      _cards(CardMod,
             [this](ZelkZtlCard& cards) { return cards.Done.Subscribe(std::bind_front(&ZelkW5ZtlUi::OnCardDone, this)); }),
      _crystals(
          CryMod,
          [this](ZelkZtlCrystal& crystals) { return crystals.Done.Subscribe(std::bind_front(&ZelkW5ZtlUi::OnCryDone, this)); }),
      _repair(
          Rep,
          [this](ZelkRepair& repair) { return repair.IdentifyDone.Subscribe(std::bind_front(&ZelkW5ZtlUi::FxIdentify, this)); }),
      _replaced(ZelkW5LeftPlace::Replaced.Subscribe([this](const Ref<Box>& rect, const ZelkW5LeftPlace::Result& place) {
          // The event can concern other windows, so the rect is compared before the placement is
          // taken over.
          if (_win && rect == _win->Rect())
              std::tie(FitScale, PushedUp, PushLimited) = std::tie(place.FitScale, place.PushedUp, place.PushLimited);
      }))
{}

bool ZelkW5ZtlUi::Ready(const ZelkGameUi& ui) { return bool(ui.Ztl); }
Markup ZelkW5ZtlUi::Tx(uint32_t id) { return ZelkW5Wording::Text(id, TextStretch); }
std::string ZelkW5ZtlUi::Raw(uint32_t id) { return ZelkW5Wording::Raw(id); }

void ZelkW5ZtlUi::Skin()
{
    _lg = Ui->Ztl;
    if (!_lg)
        return;
    // Must come before Wear, so that the window starts from the closed state.
    _lg->CloseWindow();    // if the player was quicker than this window
    _lg->Wear(*this, &_win->MyNode());
}

bool ZelkW5ZtlUi::Open() const { return _win && _win->IsShown(); }
int32_t ZelkW5ZtlUi::Tab() const { return _lg ? _lg->Tab : Pages::Intro; }
std::vector<Ref<Box>> ZelkW5ZtlUi::HitPanels() const { return ZelkW5Pieces::ShownOf({_win->Rect(), _confirm->Catcher()}); }

void ZelkW5ZtlUi::Toggle()
{
    if (_lg)
        _lg->Toggle();
}

bool ZelkW5ZtlUi::PressEsc()
{
    // Read before Toggle, which may change it; the caller learns whether there was a window to
    // close.
    const bool open = Open();
    if (open)
        Toggle();
    return open;
}

void ZelkW5ZtlUi::Show(bool on)
{
    BindConfirm(on);
    // Done on opening as well as closing, so no question from an earlier visit is left standing.
    _confirm->Cancel();
    if (!on)
        return _win->Close();
    OpenedAt = Engine::Time::Unscaled();
    _win->TitleText->SetText(ZelkW5Ui::Capitals("W5.WIN.ZTL"));
    _win->Open();
    // The layout may widen the window, so it is fixed before AvoidChat places the window by its
    // rect.
    FixLayout();
    AvoidChat();
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &_win->MyNode());
    _refresh.Mark();
}

void ZelkW5ZtlUi::AvoidChat()
{
    constexpr Vec2 home{-20, 0};
    constexpr float smallestText = 15;
    const ZelkW5LeftPlace::Result place = ZelkW5LeftPlace::AvoidChat(_win->Rect(), home, smallestText);
    std::tie(FitScale, PushedUp, PushLimited) = std::tie(place.FitScale, place.PushedUp, place.PushLimited);
}

void ZelkW5ZtlUi::Update()
{
    if (!Ui)
        return;
    // Tried again on each update until _lg is there and its SkinShow is set.
    if (!_lg || !_lg->SkinShow)
        Skin();
    if (!Open())
        return Engine::Rest();
    // A dead player's window is closed instead of redrawn.
    if (Ui->client && Ui->client->combat && Ui->client->combat->Dead())
        Toggle();
    else if (_refresh.Due())
        Redraw();
}

void ZelkW5ZtlUi::Redraw()
{
    // The followers come first, so that the drawing below works with the modules as they are now.
    _forge.Now();
    _cards.Now();
    _crystals.Now();
    _repair.Now();
    DrawTabs();
    Page& current = At(Tab());
    // Compared by address, so exactly one page is active. At() falls back to the introduction for
    // a number it doesn't know.
    for (const Page& page : _pages)
        page.Rect->SetActive(&page == &current);
    Draw(current);
}

// ---- tabs

void ZelkW5ZtlUi::DrawTabs()
{
    constexpr float shortestRule = 24;
    // The override wins over the module's flags. With neither, flags is empty and all tabs are
    // enabled.
    const std::optional<uint64_t> flags = FlagsOverride || !Z() ? FlagsOverride : Z()->SpecialFlags;
    for (size_t i = 0; i < Tabs.size(); i++) {
        const TabView& tab = _tabs[i];
        // The shift binds tighter than the &. With flags 8, Checkup (bit 3) gives 8 >> 3 & 1 = 1
        // and is enabled, while Compound (bit 1) gives 4 & 1 = 0.
        const bool enabled = !flags || *flags >> Tabs[i].FlagBit & 1, selected = Tab() == Tabs[i].Page;
        tab.Press->SetInteractable(enabled);
        tab.Rule->SetEnabled(selected);
        tab.Text->SetColor(!enabled ? Th().txt3 : selected ? Th().goldHi : Th().txt2);
        // Text and rule are touched only when the wording changes. The rule follows the measured
        // width, so the text is set first: 40.2 gives 41, and 17.3 gives the least width, 24.
        if (const Markup text = Tx(Tabs[i].TextId); text.Source() != tab.Text->Text()) {
            tab.Text->SetText(text);
            tab.Rule->Box().SetWidth(std::max(shortestRule, std::ceil(tab.Text->PreferredWidth())));
        }
    }
}

bool ZelkW5ZtlUi::TabEnabled(int32_t i) const { return TabAt(i).Press && TabAt(i).Press->Interactable(); }
bool ZelkW5ZtlUi::TabSelected(int32_t i) const { return TabAt(i).Rule && TabAt(i).Rule->Enabled(); }

void ZelkW5ZtlUi::SwitchTo(int32_t page)
{
    if (!_lg || Tab() == page)
        return;
    // A page counts as left only if the window was open to show it.
    if (Open())
        LeftPages.push_back(Tab());
    // The tips and any open question belong to the page being left, so they go before the tab
    // changes.
    _rateTip = _feeTip = std::nullopt;
    _confirm->Cancel();
    _lg->ShowTab(page);
    _refresh.Mark();
}

void ZelkW5ZtlUi::ServerTab(int32_t page)
{
    Toggle();    // one that is open closes, as in the older client
    // Runs after closing too, so the requested page is the current one either way.
    SwitchTo(page);
}

void ZelkW5ZtlUi::SelectTab(int32_t i)
{
    // The cast turns a negative index into a huge one, so a single comparison covers both ends.
    // Whether the tab is enabled is left to ClickTab.
    if (size_t(i) < Tabs.size())
        SwitchTo(Tabs[size_t(i)].Page);
}

void ZelkW5ZtlUi::ClickTab(int32_t i)
{
    if (TabEnabled(i))
        SelectTab(i);
}

// The close button is found by name on whatever tab. Other names are searched on the tab's page,
// but not when the number falls back to the introduction.
Ref<Box> ZelkW5ZtlUi::GuideControl(int32_t tab, std::string_view name) const
{
    const Ref<Node> found = name == "Kapat"    ? Ref<Node>(&_win->CloseButton->MyNode())
                            : IndexOf(tab) > 0 ? PageOf(tab)->MyNode().FindDeep(name)
                                               : nullptr;
    return found ? Box::Of(*found) : nullptr;
}

// ---- items and requests

void ZelkW5ZtlUi::DropOn(ZtlCell& cell)
{
    const ItemPtr held = ZelkCursorItem::Held();
    // The order matters: PutBackOrFree acts on the cursor, so it comes last, once the item's
    // origin and the cell's tab are known to fit. If Tell reports something, the drop ends here.
    if (!_lg || !held || !Items::ZelkPanels::IsCarried(ZelkCursorItem::OldPos.Panel) || Tab() != cell.tab
        || ZelkNotice::Tell("ztl", ZelkCursorItem::PutBackOrFree()))
        return;
    // Looked up again by id, since the cursor has just given the item up.
    const ItemPtr item = ZelkCursorItem::Store()->Find(held->Erid);
    Drops++;
    // Before Put, while ProductItem still shows the state before this drop.
    NoteCrystalDrop(item);
    _lg->Put(item);
    _refresh.Mark();
}

void ZelkW5ZtlUi::NoteCrystalDrop(const ItemPtr& item)
{
    // The time is noted only for a client crystal of at least LeastToUpgrade, dropped on the
    // Crystal tab while there is no product item.
    if (CryMod() && Tab() == Pages::Crystal && item && ZelkZtlCrystal::IsClientCrystal(item->ExcelId)
        && ZelkZtlCrystal::Params().LevelOf(item->ExcelId) >= ZelkZtlCrystal::LeastToUpgrade && !CryMod()->ProductItem())
        _crystalDropAt = Engine::Time::Unscaled();
}

void ZelkW5ZtlUi::RightClick(ZtlCell& cell)
{
    // Only the Checkup cell answers a right click, and only while something is in checkup.
    if (cell.tab == Pages::Checkup && Rep() && Rep()->InCheckup())
        Chk([] { return Rep()->TakeOutOfCheckup(); });
}

// Carries out the request at once and hands its outcome to the notice log. Chk, RunForge, Card and
// Cry check their module first, so op may use it without a test.
void ZelkW5ZtlUi::Run(const Op& op)
{
    ZelkNotice::Log("ztl", op());
    _refresh.Mark();
}

void ZelkW5ZtlUi::Chk(const Op& op)
{
    if (Rep())
        Run(op);
}

void ZelkW5ZtlUi::RunForge(const Op& op)
{
    if (Z())
        Run(op);
}

void ZelkW5ZtlUi::Card(const Op& op)
{
    if (!CardMod())
        return;
    ModuleCalls++;
    Run(op);
}

void ZelkW5ZtlUi::Cry(const Op& op)
{
    if (!CryMod())
        return;
    ModuleCalls++;
    // Cleared before the request runs; afterwards would wipe tips that OnCryDone may have set
    // during the call.
    _rateTip = _feeTip = std::nullopt;
    Run(op);
}

}
