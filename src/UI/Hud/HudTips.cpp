/*
 * Shares one tooltip among the controls of the HUD. Tip puts a text function on a control, and
 * entering it with the pointer shows the text, leaving or disabling it hides it. Until Build has
 * made the tooltip, showing and hiding do nothing.
 */
#include "UI/Hud/HudTips.h"

#include "Engine/Ui/Box.h"
#include "UI/W5Kit/ZelkW5Tooltip.h"

namespace Zelk::UI {

static Ref<ZelkW5Tooltip> shared;

// A further call replaces the shared tooltip, so that a new HUD gets one under its own root.
void HudTips::Build(const Ref<Box>& scaled) { shared = ZelkW5Tooltip::Create(scaled); }

Ref<ZelkW5HudTip> HudTips::Tip(const Ref<Box>& control, std::function<std::string()> text)
{
    if (!control)
        return {};
    const Ref<ZelkW5HudTip> tip = control->Get<ZelkW5HudTip>();
    // A function rather than a text: it is asked at each entering, so the tip tells the state of
    // that moment. Setting it again replaces the former one.
    tip->text = std::move(text);
    return tip;
}

void HudTips::ShowTip(const Ref<Box>& at, std::string_view text)
{
    if (shared)
        shared->Show(at, text);
}

void HudTips::ShowTip(const Ref<Box>& at, const Markup& text)
{
    if (shared)
        shared->Show(at, text);
}

void HudTips::HideTip()
{
    if (shared)
        shared->Hide();
}

std::string HudTips::TipShown() { return shared ? shared->Shown() : std::string(); }

void ZelkW5HudTip::PointerEntered(PointerEvent&)
{
    // Noted even without a text, so that Disable knows whether the pointer was on this control.
    _over = true;
    if (text)
        HudTips::ShowTip(Box::Of(MyNode()), text());
}

void ZelkW5HudTip::PointerLeft(PointerEvent&)
{
    _over = false;
    HudTips::HideTip();
}

/// Marks of the radar come and go all the time: only the one under the pointer takes the tooltip with it.
void ZelkW5HudTip::Disable()
{
    if (std::exchange(_over, false))
        HudTips::HideTip();
}

}
