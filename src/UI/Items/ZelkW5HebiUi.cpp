/*
 * Builds and refreshes the three worn-pet slots, their lock and silhouette pictures and their
 * tooltips. Build creates the panel and stores it in Instance, through which the static handlers
 * reach it. Tick asks the server for the panel's items once per stay in the world and redraws
 * while the window is open. Pointer clicks go on to ClickSlot, and a successful equip reply comes
 * back through OnReturned, which redraws and opens the character window.
 */
#include "UI/Items/ZelkW5HebiUi.h"

#include "Engine/Ui/Image.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Game/Modules/ZelkLink.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5F2ItemCell.h"
#include "UI/W5Kit/ZelkW5Slot.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

namespace {

// Any button other than the left is passed on as a right click, which ClickSlot ignores.
class SlotClick : public Engine::Component, public Engine::Ui::ClickHandler {
public:
    int32_t x = 0;
    void PointerClicked(PointerEvent& e) override { ZelkW5HebiUi::ClickSlot(x, e.Button != Engine::Ui::PointerButton::Left); }
};

Ref<Image> Overlay(const Ref<Box>& slot, const char* name, float inset, const std::shared_ptr<Sprite>& picture, float alpha)
{
    const Ref<Image> image = ZelkW5Ui::Img(ZelkW5Ui::Stretch(name, slot, inset, inset, inset, inset), picture, {1, 1, 1, alpha});
    image->SetKeepsAspect(true);
    return image;
}

}

// OnReturned is static, so the subscription holds no pointer to this panel.
ZelkW5HebiUi::ZelkW5HebiUi() : _bound(Model, [](JiLian::ZelkJiLian& module) { return module.Returned.Subscribe(&OnReturned); }) {}

Ref<ZelkW5HebiUi> ZelkW5HebiUi::Build(const Ref<Box>& parent, const Ref<Box>& tipRoot,
                                      const std::array<Engine::Rect, SlotCount>& rects, const std::shared_ptr<Sprite>& lockSprite,
                                      const std::vector<std::shared_ptr<Sprite>>& backs)
{
    const Ref<Box> root = ZelkW5Ui::Stretch("FaBao", parent);
    const Ref<ZelkW5HebiUi> panel = Instance = root->Add<ZelkW5HebiUi>();
    panel->_tipRoot = tipRoot;
    for (size_t i = 0; i < rects.size(); i++) {
        const Engine::Rect& at = rects[i];
        // The slot is a square with the shorter side of its rectangle, rounded: 40 by 37.6 gives
        // 38.
        const auto slot = ZelkW5Slot::Create(root, SlotNames[i], at.X, at.Y, std::rint(std::min(at.Width, at.Height)), {}, true);
        // A missing silhouette is passed as null, and Refresh then keeps that picture disabled.
        panel->_slots[i] = {slot, Overlay(slot->Rect(), "Kilit", 4, lockSprite, 1),
                            Overlay(slot->Rect(), "Siluet", 6, i < backs.size() ? backs[i] : nullptr, 0.75f)};
        const Ref<Box> touch = ZelkW5Ui::Stretch("Tik", slot->Rect());
        // Fully transparent, but it has to exist as an image to be the pointer target of the whole
        // slot.
        ZelkW5Ui::Img(touch, Color{0, 0, 0, 0})->PointerTarget = true;
        touch->Add<SlotClick>()->x = int32_t(i);
        touch->Add<ZelkW5F2Hover>()->On = [panel, i](bool on) {
            if (panel)
                panel->Hover(int32_t(i), on);
        };
        slot->ListenOn(&touch->MyNode());
    }
    panel->Refresh();
    return panel;
}

void ZelkW5HebiUi::Tick(bool open)
{
    JiLian::ZelkJiLian* module = _bound.Now();
    const Systems::ZelkLink* link = ZelkCursorItem::Link();
    // Leaving the world clears the flag, so the next entry asks again, whether the window is open
    // or not.
    if (!link || !link->InWorld) {
        _asked = false;
    } else if (module && !std::exchange(_asked, true)) {
        PanelRequests++;
        module->Items.RequestPanel(Panel);
    }
    if (open)
        Refresh();
}

void ZelkW5HebiUi::Refresh()
{
    for (int32_t x = 0; x < SlotCount; x++) {
        const auto& [slot, lock, back] = _slots[size_t(x)];
        // Locked slots are drawn as empty even if the module holds an item there.
        const bool open = x < OpenSlots();
        const ItemPtr item = open ? ItemAt(x) : nullptr;
        slot->icon->SetSprite(item ? item->Icon() : nullptr);
        slot->icon->SetEnabled(bool(slot->icon->Sprite()));
        slot->ItemState(!item, item ? ZelkW5Slot::QualityOf(item->NameColor()) : std::nullopt, !open, false);
        // The lock needs a closed slot and the silhouette an open, empty one, so the two are never
        // shown together.
        lock->SetEnabled(!open && lock->Sprite());
        back->SetEnabled(open && !item && back->Sprite());
        // Takes away the tooltip of an item that has left the slot under a resting pointer.
        if (!item)
            Hover(x, false);
    }
}

void ZelkW5HebiUi::Hover(int32_t x, bool on)
{
    if (const ItemPtr item = on && x < OpenSlots() && _tipRoot ? ItemAt(x) : nullptr) {
        ZelkW5ItemTip::Show(_tipRoot, SlotRect(size_t(x)), item->ExcelId, ZelkW5ItemTip::Owned(item, ZelkW5ItemTip::Viewer()));
        _tipSlot = x;
    } else if (!on && _tipSlot == x) {
        // Reached only by the slot that owns the tooltip, so a late leave event from slot 0 cannot
        // hide the one just shown for slot 1.
        ZelkW5ItemTip::Hide();
        _tipSlot = -1;
    }
}

void ZelkW5HebiUi::OnReturned(int32_t op, int32_t success, int32_t error, std::optional<uint32_t>)
{
    // Replies to other operations and failed equips change nothing here.
    if (op != OpEquip || success != 1 || error != 0)
        return;
    EquipReturns++;
    if (Instance)
        Instance->Refresh();
    if (OpenCharacter)
        OpenCharacter();
}

void ZelkW5HebiUi::ResetForTest()
{
    // Instance itself stays, and its PanelRequests and _asked keep their values.
    if (Instance)
        Instance->_bound.Leave();
    JiLianOverride = nullptr;
    EquipLockedOverride = {};
    SelfGidOverride.reset();
    OpenCharacter = {};
    FixEmptySlot = true;
    EquipReturns = 0;
}

void ZelkW5HebiUi::Destroyed()
{
    // An old panel destroyed after a new one was built must not clear the callback that now serves
    // the new one.
    if (!Instance || Instance.Get() == this)
        OpenCharacter = {};
}

// As in the accessors below, at() throws std::out_of_range for an index of 3 or more.
bool ZelkW5HebiUi::SlotHasIcon(size_t i) const { return _slots.at(i).slot->icon->Enabled(); }
bool ZelkW5HebiUi::LockShown(size_t i) const { return _slots.at(i).lockIcon->Enabled(); }
bool ZelkW5HebiUi::BackShown(size_t i) const { return _slots.at(i).back->Enabled(); }
std::string ZelkW5HebiUi::SlotState(size_t i) const { return _slots.at(i).slot->State; }
Ref<Box> ZelkW5HebiUi::SlotRect(size_t i) const { return _slots.at(i).slot->Rect(); }

}
