/*
 * Fills one slot of the skill bar: a drop brings the skill that is being dragged, and a left click
 * brings the item or action that hangs on the pointer.
 */
#include "UI/Hud/ZelkQuickDrop.h"

#include "Engine/Ui/PointerEvent.h"
#include "Features/Skills/ZelkSkillBar.h"
#include "UI/Character/ZelkSkillUi.h"
#include "UI/Items/ZelkCursorItem.h"

namespace Zelk::UI {

using Skills::ZelkQuickKind;
using Skills::ZelkSkillBar;

void ZelkQuickDrop::Dropped(PointerEvent&)
{
    if (ZelkSkillBar::Instance && ZelkSkillRow::DragSlot >= 0)
        ZelkSkillBar::Instance->Assign(index, ZelkQuickKind::Skill, ZelkSkillRow::DragSlot);
}

void ZelkQuickDrop::PointerClicked(PointerEvent& e)
{
    const Ref<ZelkSkillBar> bar = ZelkSkillBar::Instance;
    if (!bar || e.Button != Engine::Ui::PointerButton::Left)
        return;
    // An action goes before an item; with neither held, the click changes nothing.
    if (ZelkCursorItem::HoldingAction()) {
        bar->Assign(index, ZelkQuickKind::Action, ZelkCursorItem::HeldActionX);
        ZelkCursorItem::DropAction();
    } else if (ZelkCursorItem::Carrying()) {
        ZelkCursorItem::PutShortcut([&](int32_t item) { bar->Assign(index, ZelkQuickKind::Item, item); });
    }
}

}
