/*
 * Builds the pieces that the legacy roster windows share, from one-line labels and input fields to
 * tab colours and class names.
 */
#include "UI/Social/RosterPanel.h"

#include "Engine/Ui/Button.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/InputField.h"
#include "Engine/Ui/RectMask.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/Kit/ZelkUiKit.h"
#include "UI/Login/ZelkLoginUi.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI::RosterPanel {

using ZelkW5Ui::Stretch;

Ref<Label> Line(const Ref<Box>& box, std::string_view text, float size, const Color& color, Align align)
{
    const Ref<Label> label = ZelkUiKit::Text(box, text, size, color, align);
    label->SetWrap(false);
    return label;
}

Ref<InputField> Field(const Ref<Box>& box, std::string_view hint, int limit, Align align)
{
    ZelkUiKit::Panel(box, {0, 0, 0, 0.55f}, /*frame*/ false);
    // The second and fourth margins are 2 for top-left text and 1 for other alignments; the first
    // and third stay 4.
    const float inset = align == Align::TopLeft ? 2 : 1;
    const Ref<Box> area = Stretch("Alan", box, 4, inset, 4, inset);
    // The hint and the typed text both lie inside this masked area. Neither wraps, so the mask is
    // what cuts a long text at the edge of the box.
    area->Add<Engine::Ui::RectMask>();
    const Ref<InputField> field = box->Add<InputField>();
    field->SetPlaceholder(Line(Stretch("Ipucu", area), hint, 13, Color().WithAlpha(0.35f), align));
    field->SetTextLabel(Line(Stretch("Metin", area), "", 13, Color(), align));
    field->CharacterLimit = limit;
    return field;
}

void MarkTab(const Ref<Button>& tab, bool chosen)
{
    tab->Target()->SetColor(chosen ? Color{0.55f, 0.4f, 0.15f, 0.9f} : Color{0.2f, 0.16f, 0.12f, 0.9f});
}

std::string ClassName(uint8_t profession) { return profession == UINT8_MAX ? "" : ZelkLoginUi::ClassName(profession); }

}
