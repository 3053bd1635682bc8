/*
 * Shows the state of the NPC compound module in a window and passes on what the player does there.
 * The module holds the page, the chosen recipe, the count and whether it is open; its events come
 * back through the follower set up in the constructor and lead to OnOpened, OnPage and the like.
 * RedrawAll draws tabs and recipes and goes on to RedrawChoice, which ends in SyncCount and
 * MarkChoice. Build has to run first, since the drawing methods use its widgets unchecked.
 */
#include "UI/Forge/ZelkW5NpcCompoundUi.h"

#include "Base/Log.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/InputField.h"
#include "Features/Items/ZelkInventory.h"
#include "Features/Running.h"
#include "Game/Notices/ZelkNotice.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5BagWin.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/Kit/ZelkUiWindow.h"
#include "UI/Kit/ZelkWindowKinds.h"
#include "UI/W5Fx/ZelkW5UiHox.h"
#include "UI/W5Kit/ZelkW5Button.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5TabBar.h"
#include "UI/W5Kit/ZelkW5UiHoxWiring.h"
#include "UI/W5Kit/ZelkW5Wording.h"

#include <charconv>

namespace Zelk::UI {

using Compound = Craft::ZelkNpcCompound;
using Items::ZelkInventory;

namespace {

const UiPart npcCompoundPart = OnOwnRoot<ZelkW5NpcCompoundUi>("W5NpcSentez");

constexpr int32_t ChoiceEffect = 12100;

void ShowItem(ZelkW5Slot& slot, uint32_t id)
{
    // NoId means no item: the picture goes and the slot is drawn as empty.
    const bool empty = id == Compound::NoId;
    ZelkW5Pieces::SetDrawn(slot.icon, empty ? nullptr : Items::ZelkItemDb::Icon(int32_t(id), /*equipView*/ true));
    slot.ItemState(empty, {}, false, false);
}

}

Compound* ZelkW5NpcCompoundUi::Module() { return Systems::Running<Craft::ZelkNpcCompound>(); }
std::string ZelkW5NpcCompoundUi::Tx(uint32_t id) { return ZelkW5Wording::Text(id).Shown(); }

// Module and inventory are handed over as functions, because either can be missing now and turn up
// later; Update asks for both whenever it runs.
ZelkW5NpcCompoundUi::ZelkW5NpcCompoundUi()
    : _module(Module,
              [this](Compound& compound) {
                  return AllOf(compound.Opened.Subscribe([this] { OnOpened(); }),
                               compound.Closed.Subscribe([this] { OnClosed(); }),
                               compound.PageChanged.Subscribe([this] { OnPage(); }),
                               compound.ChoiceChanged.Subscribe([this] { OnChoice(); }));
              }),
      _inventory(
          [] { return ZelkInventory::Instance.Get(); },
          [this](ZelkInventory& inventory) { return inventory.PanelChanged.Subscribe([this](int32_t panel) { OnBag(panel); }); })
{}

void ZelkW5NpcCompoundUi::Build()
{
    BuildWindow();
    KeepDressed();
    CloseOnEscape([this] { return Open(); }, [this] { Close(); });
    CountAsLeftWindow(&_w->MyNode(), [this] { return Open(); }, [this] { Close(); });
    _module.Now();
    Base::Log::Info("[W5-NPCSENTEZ] kuruldu");
}

void ZelkW5NpcCompoundUi::Update()
{
    const Compound* const compound = _module.Now();
    _inventory.Now();
    // For a module that is gone or no longer open while the window still shows. HideView leaves
    // the module alone, whereas Close would call it.
    if (Open() && (!compound || !compound->IsOpen()))
        HideView();
    // The size is remembered even while the window is closed; OnOpened calls Place itself.
    if (const Vec2 size{Root->Width(), Root->Height()}; std::exchange(_lastSize, size) != size && Open())
        Place();
    if (!Open())
        Engine::Rest();
}

void ZelkW5NpcCompoundUi::Destroyed()
{
    // The handlers hold a bare this, so they must not outlive the window.
    _module.Leave();
    _inventory.Leave();
}

// ---- opening and closing

void ZelkW5NpcCompoundUi::OnOpened()
{
    // An opening while the window is already open only refreshes the contents; its place and order
    // stay.
    if (Open())
        return RedrawAll();
    Place();
    // Comes before RedrawAll, because MarkChoice puts no effect on a closed window and FitTabs
    // moves only an open one.
    WindowRect()->SetActive(true);
    _w->MyNode().SetLastSibling();
    OpenedAt = Engine::Time::Unscaled();
    ZelkWindowKinds::Opened(Ui, ZelkWindowKinds::Kind::Left, &_w->MyNode());
    // Comes before the bag is set beside the window, because FitTabs may still change its width.
    RedrawAll();
    ZelkW5BagWin::Beside(WindowRect());
}

void ZelkW5NpcCompoundUi::Close()
{
    // An open view is reason enough to tell the module, even if that already counts as closed.
    // Without a module the view is hidden all the same.
    if (Compound* const compound = Module(); compound && (compound->IsOpen() || Open()))
        compound->Close();
    HideView();
}

void ZelkW5NpcCompoundUi::HideView()
{
    // Also forgets the marked cell, so that the next opening puts the effect on again.
    FxClear();
    ZelkW5ItemTip::Hide();
    WindowRect()->SetActive(false);
}

// ---- drawing

const Compound::Item* ZelkW5NpcCompoundUi::RecipeAt(int32_t i)
{
    const Compound* const compound = Module();
    // A negative page means that none is chosen yet.
    if (!compound || compound->CurrentPage < 0)
        return nullptr;
    const std::vector<Compound::Item>& recipes = compound->Pages[size_t(compound->CurrentPage)].Items;
    // A negative i turns into a huge size_t and fails the test as well, so it too gives null. The
    // pointer leads into the module's own list.
    return size_t(i) < recipes.size() ? &recipes[size_t(i)] : nullptr;
}

void ZelkW5NpcCompoundUi::OnPage()
{
    FxClear();
    RedrawAll();
}

void ZelkW5NpcCompoundUi::RedrawAll()
{
    const Compound* const compound = Module();
    if (!compound)
        return;
    // Changing the tabs can make the bar report a selection, which OnTab must not take for the
    // player's while this is set.
    _tabSync = true;
    for (int32_t i = 0; i < Compound::Groups; i++) {
        const uint32_t title = compound->Pages[size_t(i)].TitleId;
        TabLabels[size_t(i)]->SetText(title == Compound::NoId ? "" : Tx(title));
        _tabs->SetVisible(i, title != Compound::NoId);
    }
    _tabSync = false;
    // Measures captions and counts visible tabs, so both have to be final by now.
    FitTabs();
    // The module already has this page, so the bar is moved without telling anyone.
    if (compound->CurrentPage >= 0)
        _tabs->Select(compound->CurrentPage, /*notify*/ false);
    // Cells past the last recipe are cleared, or they would keep the items of the page before.
    for (int32_t i = 0; i < std::ssize(_cells); i++)
        ShowItem(*Cell(i), RecipeAt(i) ? RecipeAt(i)->ProductId : Compound::NoId);
    RedrawChoice();
}

void ZelkW5NpcCompoundUi::RedrawChoice()
{
    // Needs a running module; RedrawAll has checked for one before it gets here.
    const Compound& compound = *Module();
    // Without a choice a default Item takes its place, so the loop needs no case of its own: a
    // slot with NoId is drawn empty, with the count 0.
    const Compound::Item chosen = compound.Chosen ? *compound.Chosen : Compound::Item();
    for (size_t i = 0; i < _stuff.size(); i++) {
        const bool used = chosen.StuffIds[i] != Compound::NoId;
        ShowItem(*_stuff[i].Slot, chosen.StuffIds[i]);
        _stuff[i].Tint->SetEnabled(used && !compound.StuffEnough[i]);
        _stuff[i].Count->SetText(std::to_string(used ? chosen.StuffCounts[i] : 0));
    }
    _money->SetText(std::to_string(chosen.Money));
    SyncCount();
    MarkChoice();
}

void ZelkW5NpcCompoundUi::MarkChoice()
{
    // Chosen points into the list of the current page, so its distance from the first recipe is
    // the cell: the third recipe gives 2.
    const int32_t index = Module()->Chosen ? int32_t(Module()->Chosen - RecipeAt(0)) : -1;
    // Leaves a running effect alone instead of starting it over, but puts it on again if it is
    // gone.
    if (index == _fxIndex && (index < 0 || Effect))
        return;
    FxClear();
    // _fxIndex is still -1 here, so a later call with the window open tries again.
    if (!Cell(index) || !Open())
        return;
    _fxIndex = index;
    ZelkW5UiHoxWiring::OnCtrl(ChoiceEffect, WindowRect(), Cell(index)->Rect(), Effect, 8, 6, {1, 1}, FxScale, FxScale,
                              /*repeat*/ true);
}

void ZelkW5NpcCompoundUi::FxClear()
{
    ZelkW5UiHox::Delete(Effect);
    _fxIndex = -1;
}

void ZelkW5NpcCompoundUi::SyncCount()
{
    const std::string count = std::to_string(Module()->InputCount);
    // Equal text isn't written again, which leaves the cursor where the player has it.
    if (_count->Text() == count)
        return;
    const bool wasEmptied = _count->Text().empty();    // the next digit takes the place of what comes back, as after a click
    // Telling would lead back into OnCountEdited, which calls this method.
    _count->SetText(count, /*tell*/ false);
    // If an emptied field gets its 1 back, the 1 is selected, and typing 5 gives 5 rather than 15.
    // Otherwise the cursor goes to the end.
    if (_count->IsFocused())
        _count->SetSelection(wasEmptied ? 0 : int(count.size()), int(count.size()));
}

// ---- what the player does

void ZelkW5NpcCompoundUi::ClickCell(int32_t i)
{
    // With an item held on the cursor, a click chooses nothing.
    if (Module() && Open() && !ZelkCursorItem::Held())
        Module()->Choose(i);
}

void ZelkW5NpcCompoundUi::HoverCell(int32_t i, bool on)
{
    if (!on)
        ZelkW5ItemTip::Hide();
    else if (RecipeAt(i) && Cell(i))
        ZelkW5ItemTip::Show(Scaled, Cell(i)->Rect(), int32_t(RecipeAt(i)->ProductId));
}

void ZelkW5NpcCompoundUi::HoverStuff(int32_t i, bool on)
{
    const Compound::Item* const chosen = Module() ? Module()->Chosen : nullptr;
    const int32_t over = on ? i : -1;
    // Counts anew once per change, on entering a slot and on leaving it. The exchange stands first
    // so that the slot is remembered even with nothing chosen.
    if (std::exchange(_stuffHover, over) != over && chosen) {
        Recounts++;
        Module()->Recount();
    }
    if (!on)
        ZelkW5ItemTip::Hide();
    else if (chosen && chosen->StuffIds.at(size_t(i)) != Compound::NoId)
        ZelkW5ItemTip::Show(Scaled, _stuff[size_t(i)].Slot->Rect(), int32_t(chosen->StuffIds[size_t(i)]));
}

void ZelkW5NpcCompoundUi::OnBag(int32_t panel)
{
    if (panel == Items::ZelkPanels::Bag && Open() && Module())
        Module()->Recount();
}

void ZelkW5NpcCompoundUi::PressTab(int32_t i) { _tabs->Select(i); }

void ZelkW5NpcCompoundUi::OnTab(int32_t i)
{
    Compound* const compound = Module();
    // If the module refuses the page, the bar goes back to the module's own, silently, or this
    // method would be called again.
    if (!_tabSync && compound && !compound->SetPage(i) && compound->CurrentPage >= 0)
        _tabs->Select(compound->CurrentPage, /*notify*/ false);
}

void ZelkW5NpcCompoundUi::TypeCount(std::string_view text) { _count->SetText(text); }

void ZelkW5NpcCompoundUi::OnCountEdited(const std::string& text)
{
    if (!Module())
        return;
    int64_t count = 0;
    const char* const end = text.data() + text.size();
    const bool isNumber = std::from_chars(text.data(), end, count).ptr == end;
    // The whole text must be a number: "12a" gives 0. Empty text gives 0, as does a number too
    // large for int64_t, because count is then left untouched. -5 is raised to 0, and 3000000000
    // is cut to 2147483647.
    Module()->SetCount(isNumber ? int32_t(std::clamp<int64_t>(count, 0, INT32_MAX)) : 0);
    // Shows what the module made of the entry, which may differ from what was typed.
    SyncCount();
}

void ZelkW5NpcCompoundUi::PressStep(bool add)
{
    if (!Module())
        return;
    Module()->Step(add);
    SyncCount();
}

void ZelkW5NpcCompoundUi::PressCompose()
{
    if (Module())
        ZelkNotice::Tell("npcsentez", Module()->Compose());
}

// ---- what is shown

Ref<Box> ZelkW5NpcCompoundUi::WindowRect() const { return _w ? &_w->Rect() : nullptr; }
bool ZelkW5NpcCompoundUi::HasIcon(const Ref<ZelkW5Slot>& slot) { return slot && slot->icon->Enabled() && slot->icon->Sprite(); }
bool ZelkW5NpcCompoundUi::TabShown(int32_t i) const { return _tabs->IsVisible(i); }
// Can be asked before Build: without a tab bar the answer is -1.
int32_t ZelkW5NpcCompoundUi::TabSelected() const { return _tabs ? _tabs->Selected : -1; }
std::string ZelkW5NpcCompoundUi::CountText() const { return _count->Text(); }
std::string ZelkW5NpcCompoundUi::ComposeText() const { return _compose->label->ShownText(); }
std::string ZelkW5NpcCompoundUi::CloseText() const { return _closeBtn->label->ShownText(); }

std::string ZelkW5NpcCompoundUi::Title() const
{
    // The first label below the plate is taken for the title, so one added ahead of it would be
    // read instead.
    const auto labels = _w->MyNode().FindChild("W5Plaka")->All<Label>(true);
    return labels.empty() ? "" : labels.front()->ShownText();
}

}
