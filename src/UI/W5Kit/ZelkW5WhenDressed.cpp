#include "UI/W5Kit/ZelkW5WhenDressed.h"

#include "Base/Guard.h"
#include "UI/W5Kit/ZelkW5Skin.h"

namespace Zelk::UI {

void ZelkW5SkinSteps::Add(std::function<void()> step)
{
    if (_done)
        step();
    else
        _steps.push_back(std::move(step));
}

void ZelkW5SkinSteps::Look()
{
    if (_done || !ZelkW5Skin::On())
        return;
    _done = true;
    for (const auto& step : std::exchange(_steps, {}))
        Base::Guard::Run("ZelkW5SkinSteps", step);
}

}
