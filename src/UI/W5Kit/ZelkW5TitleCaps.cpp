/*
 * Rewrites a label's text in capitals and remembers the result, so that Apply can run each frame
 * and touch the label only when its text differs from that.
 */
#include "UI/W5Kit/ZelkW5TitleCaps.h"

#include "Engine/Ui/Text/Label.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

void ZelkW5TitleCaps::Attach(const Ref<Label>& t)
{
    if (!t)
        return;
    const Ref<ZelkW5TitleCaps> caps = t->MyNode().Get<ZelkW5TitleCaps>();
    caps->_t = t;
    caps->Apply();
}

void ZelkW5TitleCaps::Apply()
{
    Label* const label = _t.Get();
    if (!label || label->Text() == _last)
        return;
    _last = label->Rich() ? ZelkW5Ui::UpText(label->Text()) : ZelkW5Ui::Up(label->Text());
    if (label->Rich())
        label->SetText(Markup::Trusted(_last));
    else
        label->SetText(_last);
}

}
