/*
 * Builds a hidden question box with two answer buttons, and lets a window that holds one count the
 * open box among its hit panels.
 */
#include "UI/Kit/AskPanel.h"

#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

AskPanel AskPanel::Create(const Ref<Box>& parent, const Look& look, std::function<void(bool accept)> answer)
{
    AskPanel made;
    made.Panel = ZelkW5Ui::R(look.Name, parent, {0.5f, 0.5f}, look.Position, look.Size);
    ZelkUiKit::Panel(made.Panel, ZelkUiKit::PanelColor, /*frame*/ true);
    made.Text = ZelkUiKit::Text(ZelkW5Ui::TopStrip("Metin", made.Panel, 12, 12, 12, look.TextHeight), "", look.TextSize, Color(),
                                Align::Center);
    // The refusing button copies the accepting one's placement with X negated, so an offset of -70
    // becomes 70 and the pair stays symmetrical.
    ZelkUiKit::ButtonPlace refuse = look.Accept;
    refuse.offset.X = -refuse.offset.X;
    ZelkUiKit::PlacedButton(made.Panel, "Kabul", look.Accept, [answer] { answer(true); });
    ZelkUiKit::PlacedButton(made.Panel, "Reddet", refuse, [answer] { answer(false); });
    made.Hide();
    return made;
}

bool AskPanel::IsOpen() const { return Panel->MyNode().ActiveSelf(); }

void AskPanel::Show(const Markup& question) const
{
    Text->SetText(question);
    Panel->SetActive(true);
    Panel->MyNode().SetLastSibling();
}

void AskPanel::Hide() const { Panel->SetActive(false); }

std::vector<Ref<Box>> ZelkAskingWindow::HitPanels() const
{
    std::vector<Ref<Box>> panels = ZelkLegacyWindow::HitPanels();
    // With a skin on, the base call has already returned the skin's own panels, so the legacy box
    // is not added to them.
    if (!SkinHitPanels && AskOpen())
        panels.push_back(_ask.Panel);
    return panels;
}

}
