/*
 * Shows a share of a picture by insetting the mask from the right, and leaves the mask alone while
 * the share stays the same.
 */
#include "UI/Kit/ZelkUiBar.h"

#include "Base/Numbers.h"
#include "Engine/Assets/KnownComponent.h"
#include "Engine/Ui/RectMask.h"

namespace Zelk::UI {

using namespace Engine;

namespace {
const KnownComponent<ZelkUiBar> known;
}

void ZelkUiBar::Set(float v)
{
    value = Base::Clamp01(v);
    Apply();
}

void ZelkUiBar::Enable()
{
    _shown = -1;
    Apply();
}

void ZelkUiBar::Apply()
{
    if (Base::Approximately(value, _shown))
        return;
    const Ref<Engine::Ui::RectMask> mask = MyNode().Find<Engine::Ui::RectMask>();
    if (!mask)
        return;
    // At width 200 and value 0.25 the right inset is 150, so 50 stay visible.
    mask->SetInsets({0, 0, Engine::Ui::Box::Of(MyNode())->Width() * (1 - value), 0});
    _shown = value;
}

}
