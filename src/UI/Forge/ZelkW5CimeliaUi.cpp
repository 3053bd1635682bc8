/*
 * Runs the furnace window and its page of awakening. Update binds the window to the module,
 * redraws it when due and closes it once the player is out of the world. Clicks on slots and in
 * the bag are checked here, then handed to the module, whose answers go through ZelkNotice to the
 * player. Every page change passes through SetTab, and Tab is None while the window is hidden.
 * Events from the module arrive through the subscriptions made in Join and last until Unbind.
 */
#include "UI/Forge/ZelkW5CimeliaUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Items/ZelkFaBaoGuide.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Forge/ZelkW5FaBaoGuide.h"
#include "UI/Items/ZelkBagUi.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5KitDress.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;

namespace {

const UiPart cimeliaPart = OnOwnRoot<ZelkW5CimeliaUi>("W5Pangu");
// The claim's answer is BagClick's: true means the furnace has used the click on that cell.
const ZelkItemClaim cimeliaClaim(ZelkItemClaim::Cimelia,
                                 [](ZelkItemCell& cell) { return ZelkW5CimeliaUi::BagClick(cell.Item()); });

// Reports an attempt to the guide. Both callers do so before the module has accepted the piece, so
// refused ones count too.
void CountPlaced()
{
    if (Items::ZelkFaBaoGuide* guide = ZelkW5FaBaoGuide::Model())
        guide->HatchPlaced();
}

// Sends the piece to the module and lets ZelkNotice tell the answer; a true return is taken as a
// refusal and gets the error sound. BagClick passes slot -1 because a click in the bag names no
// slot.
void Place(Zelk::JiLian::ZelkJiLian& module, const ItemPtr& item, int32_t slot)
{
    if (ZelkNotice::Tell("pangu", module.Place(item, slot, ZelkW5CimeliaUi::SlotCount)))
        ZelkCursorItem::ErrorSound();
}

}

ZelkW5CimeliaUi::ZelkW5CimeliaUi() : _bound([this] { return JiLian(); }, std::bind_front(&ZelkW5CimeliaUi::Join, this)) {}

// A module set by SetJiLian comes before the running one. The result may be null and may change
// between calls, so callers fetch it again instead of keeping it.
ZelkW5CimeliaUi::Module* ZelkW5CimeliaUi::JiLian() const { return _module ? _module : Systems::Running<JiLian::ZelkJiLian>(); }

std::vector<Base::Subscription> ZelkW5CimeliaUi::Join(Module& module)
{
    _deathTest = std::make_shared<bool>();
    // The module may outlive this window, and the lambda holds a plain this. The weak pointer is
    // tested first, so after Unbind the answer is false and this is not touched. Joining again
    // replaces the token and thereby silences the earlier lambda as well.
    module.Dead = [this, lent = std::weak_ptr(_deathTest)] { return !lent.expired() && IsDead(); };
    return AllOf(module.Returned.Subscribe(std::bind_front(&ZelkW5CimeliaUi::OnReturned, this)),
                 module.ComposeDone.Subscribe(std::bind_front(&ZelkW5CimeliaUi::OnComposeDone, this)),
                 module.StarUp.Subscribe(std::bind_front(&ZelkW5CimeliaUi::OnStarUp, this)),
                 module.Items.PanelChanged.Subscribe(std::bind_front(&ZelkW5CimeliaUi::OnItemsPanel, this)));
}

void ZelkW5CimeliaUi::Unbind()
{
    _bound.Leave();
    _deathTest.reset();
}

void ZelkW5CimeliaUi::Destroyed()
{
    ReleaseSubWindows();
    Unbind();
}

// A test's answer comes first; without one and without a Ui, the player counts as alive.
bool ZelkW5CimeliaUi::IsDead() const { return Dead ? Dead() : Ui && SoulOwner::Dead(*Ui); }
void ZelkW5CimeliaUi::Warn(uint32_t id, std::string_view row) { ZelkNotice::Tell(ZelkNotice::Kind::Warning, "pangu", id, row); }
void ZelkW5CimeliaUi::Ball(uint32_t id, std::string_view row) { ZelkNotice::Tell(ZelkNotice::Kind::Floating, "pangu", id, row); }
bool ZelkW5CimeliaUi::Shown() const { return IsShown(WindowRect); }
std::vector<Ref<Box>> ZelkW5CimeliaUi::HitPanels() const { return ShownOf({WindowRect, _preview.Rect, _star.Rect}); }
bool ZelkW5CimeliaUi::TabActive(size_t i) const { return _tabs[i] && _tabs[i]->button->Interactable(); }

// Opens the window, or brings an open one back to the page of awakening. The refusals come before
// anything is changed, so a false return leaves window, tab and bag as they were.
bool ZelkW5CimeliaUi::Show()
{
    Module* const module = JiLian();
    if (!WindowRect)
        return false;
    // Without a module the window still opens; Refresh then simply draws nothing.
    if (module && module->WakeFlag() == false) {
        Warn(NoFlagText, "F2-D1.KAPI");
        return false;
    }
    // The module's Open and the counter belong to the change from hidden to shown; a repeated Show
    // skips them but still opens the bag and resets the tab.
    if (!Shown()) {
        WindowRect->SetActive(true);
        WindowRect->MyNode().SetLastSibling();
        Opens++;
        if (module)
            ZelkNotice::Tell("pangu", module->Open());
    }
    if (OpenBag)
        OpenBag();
    else if (Ui->Items)
        Ui->Items->OpenBag();
    SetTab(Page::Wake);
    Refresh();
    return true;
}

void ZelkW5CimeliaUi::Hide()
{
    if (!Shown())
        return;
    // Leaving the page first hides the tip and the compose page, and sets Tab to None, on which
    // BagClick relies. The two comparison windows stay open.
    SetTab(Page::None);
    WindowRect->SetActive(false);
}

void ZelkW5CimeliaUi::Toggle()
{
    if (Shown())
        Hide();
    else
        Show();
}

bool ZelkW5CimeliaUi::OpenPage(Page page)
{
    if (!Show())
        return false;
    // Show has just chosen the page of awakening, so the wanted page must be set after it.
    SetTab(page);
    return true;
}

void ZelkW5CimeliaUi::SetTab(Page page)
{
    Tab = page;
    _tip.Hide();
    // None leaves the wake parts and the tab styles as they are: the window is about to vanish,
    // and the next Show sets both through Page::Wake.
    if (page != Page::None) {
        for (const Ref<Node>& part : _wakeParts)
            part->SetActive(page == Page::Wake);
        StyleTabs();
    }
    ComposeShow(page == Page::Compose);
}

void ZelkW5CimeliaUi::StyleTabs()
{
    const ZelkW5Theme& look = ZelkW5Ui::Th();
    for (const Page page : {Page::Wake, Page::Compose}) {
        // The comparison serves as the index: false picks tab 0 for Wake, true picks tab 1 for
        // Compose. The third tab is not styled here.
        ZelkW5Button& tab = *_tabs[page == Page::Compose];
        const bool chosen = page == Tab;
        if (ZelkW5Skin::On()) {    // its pictures cover the colours below
            tab.kind = chosen ? ZelkW5Button::Kind::Primary : ZelkW5Button::Kind::Ghost;
            ZelkW5KitDress::Button(&tab, chosen ? ZelkW5Skin::Kademe::Birincil : ZelkW5Skin::Kademe::Ikincil);
            continue;
        }
        tab.MyNode().Find<Image>()->SetColor(chosen ? look.gold : look.line);
        if (const Ref<Node> ground = tab.MyNode().FindChild("W5Zemin"))
            ground->Find<Image>()->SetColor(chosen ? Color{0.35f, 0.24f, 0.08f, 1} : look.ghostFill);
        // The label keeps its own alpha, so whatever set its transparency is not undone by a
        // change of tab.
        tab.label->SetColor((chosen ? look.goldHi : look.txt).WithAlpha(tab.label->Color().A));
    }
}

void ZelkW5CimeliaUi::Update()
{
    // Binding comes before the early return, so that stars and awakenings are heard while all
    // windows are closed.
    Bind();
    // The comparison windows count as well: they can stay open after Hide and must still be closed
    // when the player leaves the world.
    if (!Shown() && !PreviewShown() && !StarShown())
        return Engine::Rest();
    if (!Ui || !SoulOwner::InWorld(*Ui)) {
        CloseSubWindows();
        Hide();
    } else if (Shown() && _refresh.Due())
        Refresh();
}

void ZelkW5CimeliaUi::Refresh()
{
    const Module* const module = JiLian();
    if (!module || !WindowRect)
        return;
    // The tab of awakening is disabled only by a flag equal to false, whereas the compose tab
    // needs one equal to true.
    _tabs[0]->button->SetInteractable(module->WakeFlag() != false);
    _tabs[1]->button->SetInteractable(module->ComposeFlag() == true);
    _tabs[2]->button->SetInteractable(false);
    // The slots below belong to the other page and are not drawn while this one is chosen.
    if (Tab == Page::Compose)
        return RefreshCompose();

    for (int32_t x = 0; const SoulCell& cell : _slots) {
        const Zelk::JiLian::ZelkJiLianSlot slot = module->Slot(x++);
        cell.ShowLock(!slot.Unlocked);
        // A locked slot is drawn empty even if the module reports an item in it.
        cell.Show(slot.Unlocked ? slot.Item : nullptr);
        cell.ShowClock(slot.Remaining, slot.Duration);
        // The piece may have left while the pointer rested on its slot, so the tip for this cell
        // goes with it.
        if (!slot.Item)
            _tip.HideAt(cell);
    }
}

void ZelkW5CimeliaUi::Hover(int32_t x, bool on)
{
    // The cell is named, since the pointer may already have entered another one whose tip should
    // stay.
    if (!on)
        _tip.HideAt(_slots.at(size_t(x)));
    else if (const Module* module = JiLian())
        _tip.Show(Scaled, _slots.at(size_t(x)), module->Slot(x).Item);
}

// With a piece on the cursor, a left click on an empty slot drops it and other clicks do nothing.
// With a free cursor, an awakened piece is taken: left to the cursor, right to the bag. A piece
// still waking needs the player's consent.
void ZelkW5CimeliaUi::ClickSlot(int32_t x, bool right)
{
    if (x < 0 || x >= SlotCount || !JiLian() || IsDead())
        return;
    const Zelk::JiLian::ZelkJiLianSlot slot = JiLian()->Slot(x);
    if (const ItemPtr held = ZelkCursorItem::Held()) {
        if (!right && !slot.Item)
            DropOnSlot(held, x);
        return;
    }
    if (!slot.Unlocked || !slot.Item)
        return;
    // Duration 600 with 0 remaining is up; a negative duration is not, so such a piece goes
    // through the question. A piece whose time is up but that has not awakened yields to a left
    // click, while a right click does nothing.
    const bool timeIsUp = slot.Duration >= 0 && slot.Remaining <= 0;
    if (slot.Awakened || (timeIsUp && !right))
        Take(slot.Item, right);
    else if (!timeIsUp)
        ZelkNotice::Ask("pangu", CancelConfirmText, "F2-D1.IPTAL", {},
                        [self = Ref<ZelkW5CimeliaUi>(this), erid = slot.Item->Erid, right] {
                            if (self)
                                self->CancelConfirmed(erid, right);
                        });
}

void ZelkW5CimeliaUi::DropOnSlot(const ItemPtr& held, int32_t x)
{
    Module& module = *JiLian();
    // The tests run from left to right and the first that fails names the reason; 0 means the
    // piece may go in.
    if (const uint32_t refusal = !Module::IsCimelia(held)   ? NotCimeliaText
                                 : Module::IsAwakened(held) ? AwakenedText
                                 : !module.CanControl(held) ? LevelText
                                                            : 0) {
        ZelkCursorItem::ErrorSound();
        return Warn(refusal, "F2-D1.YUVA");
    }
    // Counted before the slot's lock is looked at, so a drop on a locked slot counts for the guide
    // as well.
    CountPlaced();
    if (module.Slot(x).Unlocked) {
        Place(module, held, x);
    } else {
        ZelkCursorItem::ErrorSound();
        Ball(SlotLockedText, "F2-D1.YUVA");
    }
}

void ZelkW5CimeliaUi::Take(const ItemPtr& item, bool toBag)
{
    // A true from Tell means refusal, as in Place. The module is told to forget the piece only
    // once the cursor has really taken it up.
    if (toBag)
        ZelkNotice::Tell("pangu", JiLian()->TakeOut(item));
    else if (!ZelkNotice::Tell("pangu", ZelkCursorItem::TakeUp(item)))
        JiLian()->Forget(item->Erid);
}

// Everything is checked anew, since time passed while the question stood open: the piece may have
// left the furnace, awakened, or had its roll sent. The first case ends silently, the other two
// with a warning.
void ZelkW5CimeliaUi::CancelConfirmed(uint32_t erid, bool right)
{
    const Module* const module = JiLian();
    const ItemPtr item = module && !IsDead() ? module->Items.Find(erid) : nullptr;
    if (!item || item->Panel != Module::Panel)
        return;
    if (Module::IsAwakened(item))
        Warn(DoneText, "F2-D1.IPTAL");
    else if (module->RollSent(erid))
        Warn(CancelFailText, "F2-D1.IPTAL");
    else
        Take(item, right);
}

void ZelkW5CimeliaUi::ClickPutBack()
{
    // The guide hears of the click even when there is no module or nothing to put back.
    if (Items::ZelkFaBaoGuide* guide = ZelkW5FaBaoGuide::Model())
        guide->HatchPutBackClicked();
    if (!JiLian())
        return;
    bool any = false;
    for (int32_t x = 0; x < SlotCount; x++)
        if (const auto slot = JiLian()->Slot(x); slot.Unlocked && slot.Awakened) {
            any = true;
            Take(slot.Item, /*toBag*/ true);
        }
    if (!any)
        Warn(NoneAwakeText, "F2-D1.GERIAL");
}

// Tells whether the furnace used the click; false leaves it to others. An awakened piece is used
// only on the compose page and from a bag panel. One not yet awakened is used whenever a module
// exists, even if it is then refused.
bool ZelkW5CimeliaUi::BagClick(const ItemPtr& item)
{
    if (!Instance || !Module::IsCimelia(item))
        return false;
    if (Module::IsAwakened(item))
        return Instance->Tab == Page::Compose && ZelkCursorItem::IsBagPanel(item->Panel) && Instance->BagToCompose(item);

    Module* const module = Instance->JiLian();
    if (!module)
        return false;
    if (module->WakeFlag() == false) {
        // Show opens the window and switches to the page of awakening. With no free slot the click
        // ends there, without a word, and is still counted as used.
        Ball(BagNoFlagText, "F2-D1.CANTA");
    } else if (Instance->Show() && module->FreeSlot(SlotCount)) {
        CountPlaced();
        if (module->CanControl(item))
            Place(*module, item, -1);
        else
            Ball(PutLevelText, "F2-D1.CANTA");
    }
    return true;
}

void ZelkW5CimeliaUi::OnReturned(int32_t op, int32_t success, int32_t error, std::optional<uint32_t> erid)
{
    // Only a successful roll of effects is announced; other operations and failures pass in
    // silence here.
    if (op != Protocol::Game::JiLianOp::RandEffect || success != 1 || error != 0)
        return;
    // No id, or the highest possible one, gets the general text. A real id must still be found
    // among the items, and the player must be alive, before the new object is announced.
    if (!erid || erid == UINT32_MAX)
        Warn(BagWakeText, "F2-D1.UYANDI");
    else if (JiLian() && JiLian()->Items.Find(*erid) && !IsDead())
        Warn(NewObjectText, "F2-D1.UYANDI");
}

}
