/*
 * Holds steps back until ZelkW5Skin::On(), then runs them in the order they were added. A
 * component on the window's node looks each frame and switches itself off once they are done.
 */
#include "UI/W5Kit/ZelkW5WhenDressed.h"

#include "Base/Guard.h"
#include "Engine/Core/Node.h"
#include "UI/W5Kit/ZelkW5KitDress.h"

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
    // Set before the steps run: one that calls Add() is then served at once and doesn't touch the
    // list.
    _done = true;
    for (const auto& step : std::exchange(_steps, {}))
        Base::Guard::Run("ZelkW5SkinSteps", step);
}

void ZelkW5WhenDressed::LateUpdate()
{
    Steps.Look();
    SetEnabled(!Steps.Done());
}

void WhenDressed(Engine::Component& window, std::function<void()> step)
{
    window.MyNode().Get<ZelkW5WhenDressed>()->Steps.Add(std::move(step));
}

bool IsDressed(const Engine::Component& window)
{
    if (const Ref<ZelkW5WhenDressed> waiting = window.MyNode().Find<ZelkW5WhenDressed>())
        return waiting->Steps.Done();
    const Ref<ZelkW5KitKeep> keeper = window.MyNode().FindBelow<ZelkW5KitKeep>(true);
    return keeper ? keeper->Dressed() : ZelkW5Skin::On();
}

}
