/*
 * Shows the pet bag window and keeps it in step with the module. Update binds the module and,
 * while the window is open and the player in the world, calls Refresh, which writes the cells,
 * clocks and locks each time but the texts of the copy only when the module's Version has changed.
 * Join ties a module's requests to Show, Hide and Refresh. Hover and Refresh share one tip, and
 * _tipAt tells Refresh when a countdown in it is due to be written again.
 */
#include "UI/Services/ZelkW5QianKunUi.h"

#include "Base/Numbers.h"
#include "Base/Text.h"
#include "Engine/Core/Rest.h"
#include "Engine/Core/Time.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "Features/Forge/ZelkJiLian.h"
#include "Features/Forge/ZelkQianKun.h"
#include "Features/Running.h"
#include "Game/Texts/ZelkTexts.h"
#include "UI/Items/ZelkCursorItem.h"
#include "UI/Items/ZelkItemCell.h"
#include "UI/Items/ZelkW5ItemTip.h"
#include "UI/W5Kit/ZelkW5Pieces.h"
#include "UI/W5Kit/ZelkW5Subscriptions.h"
#include "UI/W5Kit/ZelkW5Ui.h"
#include "UI/W5Kit/ZelkW5Wording.h"
#include "UI/ZelkGameUi.h"

namespace Zelk::UI {

using namespace ZelkW5Pieces;
using JiLian::ZelkJiLian;

const UiPart qianKunPart = OnOwnRoot<ZelkW5QianKunUi>("W5QianKun");

// The follower gets a way to ask for the module, not a pointer, so one that starts or is set later
// can still be joined.
ZelkW5QianKunUi::ZelkW5QianKunUi() : _bound([this] { return Model(); }, std::bind_front(&ZelkW5QianKunUi::Join, this)) {}

ZelkW5QianKunUi::Module* ZelkW5QianKunUi::Model() const { return _module ? _module : Systems::Running<JiLian::ZelkQianKun>(); }
bool ZelkW5QianKunUi::IsDead() const { return Dead ? Dead() : Ui && SoulOwner::Dead(*Ui); }

std::optional<bool> ZelkW5QianKunUi::MayWake() const
{
    // Without a flag or a module the answer is empty, which means unknown and not no.
    const auto* const cimelia = Systems::Running<ZelkJiLian>();
    return WakeFlag ? WakeFlag() : cimelia ? cimelia->WakeFlag() : std::nullopt;
}

std::vector<Base::Subscription> ZelkW5QianKunUi::Join(Module& module)
{
    // Forgets the version last drawn, or a new module that happens to have the same number would
    // keep the old texts.
    _seenVersion = -1;
    _deathTest = std::make_shared<bool>();
    // The module may outlive this window. The weak pointer runs out with _deathTest, and the
    // function then answers false before it touches this. A later Join replaces the token, which
    // silences functions lent earlier too.
    module.Dead = [this, lent = std::weak_ptr(_deathTest)] { return !lent.expired() && IsDead(); };
    return AllOf(module.OpenRequested.Subscribe([this] { Show(); }), module.Destroyed.Subscribe([this] {
        Refresh();
        Hide();
    }));
}

bool ZelkW5QianKunUi::Shown() const { return IsShown(WindowRect); }
std::vector<Ref<Box>> ZelkW5QianKunUi::HitPanels() const { return ShownOf({WindowRect}); }
// Until a module with at least one slot is there, the grid is laid out for 8.
int32_t ZelkW5QianKunUi::GridCount() const { return Model() && Model()->HatchPosNum() >= 1 ? Model()->HatchPosNum() : 8; }
ZelkW5QianKunUi::ItemPtr ZelkW5QianKunUi::ItemOf(int32_t slot) const
{
    return !Model() ? nullptr : slot < 0 ? Model()->CopyItem() : Model()->HatchItem(slot);
}
bool ZelkW5QianKunUi::SlotVisible(size_t i) const { return IsShown(SlotRect(i)); }
std::string ZelkW5QianKunUi::CopyRowText(size_t i) const { return TextOf(_rows.at(i)); }
std::string ZelkW5QianKunUi::TitleText() const { return TextOf(_title); }
std::string ZelkW5QianKunUi::WuXingLabel() const { return TextOf(_wuXing); }

void ZelkW5QianKunUi::Show()
{
    Module* const module = Model();
    // Calls off a close that Hide has begun, before the panels are asked for again.
    if (module)
        module->CancelClose();
    if (!Shown()) {
        WindowRect->SetActive(true);
        WindowRect->MyNode().SetLastSibling();
        Opens++;
        if (module)
            module->RequestPanels();
    }
    Refresh();
}

void ZelkW5QianKunUi::Hide()
{
    if (!Shown())
        return;
    _tip.Hide();
    if (Module* module = Model())
        module->BeginClose();
    WindowRect->SetActive(false);
}

void ZelkW5QianKunUi::Update()
{
    BindNow();
    if (!Shown())
        return Engine::Rest();
    if (Ui && SoulOwner::InWorld(*Ui))
        return Refresh();
    // Reached without Ui or outside the world. Unlike Hide, this does not call BeginClose.
    _tip.Hide();
    WindowRect->SetActive(false);
}

void ZelkW5QianKunUi::Refresh()
{
    const Module* const module = Model();
    if (!module || !WindowRect)
        return;
    Layout(GridCount());
    // Starts at CopySlot, which is -1, so the copy's cell is drawn by the same loop as slots 0 to
    // _laidOut - 1.
    for (int32_t slot = CopySlot; slot < _laidOut; slot++) {
        const SoulCell& cell = CellOf(slot);
        const ItemPtr item = ItemOf(slot);
        cell.Show(item);
        if (!item)
            _tip.HideAt(cell);
        if (slot == CopySlot)
            continue;

        // Both stay 0 for an empty slot or an awakened pet, so a clock left from an earlier item
        // is overwritten.
        float remaining = 0, duration = 0;
        if (item && !ZelkJiLian::IsAwakened(item))
            module->Counting(item->Erid, remaining, duration);
        cell.ShowClock(remaining, duration);
        // Empty slots are locked once the state is past StateSetedCopy, when nothing more can be
        // put in.
        cell.ShowLock(!item && module->State > Module::StateSetedCopy);
        // Rewrites the countdown at most once a second, and only where the tip holds one.
        if (_tip.IsAt(cell) && _tipAt >= 0 && Engine::Time::Unscaled() - _tipAt >= 1)
            ShowTip(slot);
    }
    // The exchange stores the new version and hands back the old one, so the texts are drawn once
    // for each change.
    if (std::exchange(_seenVersion, module->Version) != module->Version)
        DrawCopy(*module);
}

void ZelkW5QianKunUi::DrawCopy(const Module& module)
{
    constexpr int32_t elements = 5;
    // BagType counts from 1: type 3 gives FirstBagId + 2. Without slots the first bag's name
    // stands in.
    const auto* bag = Items::ZelkItemDb::Get(Module::FirstBagId + (module.HatchPosNum() > 0 ? module.BagType - 1 : 0));
    _title->SetText(ZelkW5Ui::Up(bag ? Game::ZelkTexts::Format(bag->Name).Shown() : ""));
    // A value outside 0 to 4 falls back to 0, so the text id stays within its run of five.
    const uint32_t element = module.BagWuXing() < elements ? uint32_t(module.BagWuXing()) : 0;
    _wuXing->SetText(module.State > Module::StateOpen ? ZelkW5Wording::Text(WuXingText0 + element) : Markup());
    for (size_t i = 0; i < _rows.size(); i++) {
        // An effect of -1 marks an unused row; its label is still written, which clears the old
        // text.
        const auto& [effect, value] = module.CopyRows[i];
        const std::string text = effect == -1 ? "" : ZelkW5ItemTip::PetEffectText(effect, value, /*onlyValue*/ false);
        _rows[i]->SetText(Game::ZelkTexts::Format(Base::Trim(text)));
    }
}

void ZelkW5QianKunUi::Hover(int32_t slot, bool on)
{
    const ItemPtr held = ZelkCursorItem::Held();
    if (slot != CopySlot) {
        const Ref<Image>& tint = _tints.at(size_t(slot));
        tint->SetEnabled(on && Model() && (held || !ItemOf(slot)));
        // Asks for slot 0 whichever is hovered, since apart from the slot count the answer is the
        // same for all of them.
        tint->SetColor(!held || CheckPut55(held, 0, /*show*/ false) ? ZelkItemCell::CanPut : ZelkItemCell::CanNotPut);
    }
    if (on)
        ShowTip(slot);
    else
        _tip.HideAt(CellOf(slot));
}

void ZelkW5QianKunUi::ShowTip(int32_t slot)
{
    const ItemPtr item = ItemOf(slot);
    _tipAt = -1;
    if (!item || slot == CopySlot || ZelkJiLian::IsAwakened(item))
        return _tip.Show(Scaled, CellOf(slot), item);

    const Module& module = *Model();
    float remaining = 0, duration = 0;
    // Rounded up, so 12.2 seconds left shows 13 and 0 comes only at the end. A clock that has
    // ended gives 0, and -1 means there is none.
    const int32_t seconds = module.Counting(item->Erid, remaining, duration) ? Base::ToInt(std::ceil(std::max(0.0f, remaining)))
                            : module.ClockEnded(item->Erid)                  ? 0
                                                                             : -1;
    ZelkW5ItemTip::ShowText(Scaled, CellOf(slot).frame, item->ExcelId,
                            ZelkW5ItemTip::WaitActiveLines(item, seconds, module.ClockPaused(item->Erid)));
    // The text was not shown through _tip, so the cell is claimed for it here; Refresh and Hover
    // find the tip by its cell.
    _tip.Claim(CellOf(slot));
    _tipAt = Engine::Time::Unscaled();
}

}
