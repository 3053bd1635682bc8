/*
 * Builds a bar from trough, fill and an optional label, and keeps its value. Once Fx has been
 * called, Set passes values to that effect bar and no longer to the fill itself.
 */
#include "UI/W5Kit/ZelkW5Bar.h"

#include "Base/Numbers.h"
#include "Engine/Ui/Image.h"
#include "Engine/Ui/Text/Label.h"
#include "UI/W5Fx/ZelkW5FxBar.h"
#include "UI/W5Kit/ZelkW5Hooks.h"
#include "UI/W5Kit/ZelkW5Ui.h"

namespace Zelk::UI {

Ref<ZelkW5Bar> ZelkW5Bar::Create(const Ref<Box>& r, std::shared_ptr<Sprite> fillSprite, const Color& fillColor, float textSize,
                                 float inset)
{
    const Ref<ZelkW5Bar> bar = r->Add<ZelkW5Bar>();
    bar->trough = ZelkW5Ui::Img(r, Color{0, 0, 0, 0.65f});
    bar->fill = ZelkW5Ui::Filled(ZelkW5Ui::Stretch("Dolgu", r, inset, inset, inset, inset), std::move(fillSprite), fillColor);
    if (textSize > 0)
        bar->label = ZelkW5UiFx::ReadableNumber(
            ZelkW5Ui::Text(ZelkW5Ui::Stretch("Yazi", r, 4, 0, 4, 1), "", textSize, ZelkW5Ui::Th().txt, Align::Midline));
    return bar;
}

Ref<ZelkW5Bar> ZelkW5Bar::Fx(ZelkW5UiFx::BarKind kind)
{
    // Made once; the kind given in a later call is ignored.
    if (!fx)
        fx = ZelkW5UiFx::Bar(fill, kind);
    return this;
}

void ZelkW5Bar::Set(float v, bool instant)
{
    v = Base::Clamp01(v);
    // Clamping comes first, so 1.3 after 1 changes nothing. The first value always gets through,
    // since Value starts at -1.
    if (Base::Approximately(Value, v))
        return;
    const float old = std::exchange(Value, v);
    if (fx)
        fx->Set(v, instant);
    else
        fill->SetFillAmount(v);
    // The first value is shown but not reported: -1 to 0.4 is silent, 0.4 to 0.7 raises both
    // events.
    if (old < 0)
        return;
    OnChanged.Raise(old, v);
    ZelkW5Hooks::RaiseBar(*this, old, v);
}

void ZelkW5Bar::SetText(std::string_view s)
{
    if (label)
        label->SetText(s);
}

}
