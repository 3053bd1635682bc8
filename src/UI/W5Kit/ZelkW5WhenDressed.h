#pragma once

#include "Engine/Core/Component.h"

#include <functional>
#include <vector>

namespace Zelk::UI {

/// What waits until the skin has come. From then on a step is done at once.
class ZelkW5SkinSteps {
public:
    void Add(std::function<void()> step);
    bool Done() const { return _done; }
    void Look();    // every frame, until they are done

private:
    std::vector<std::function<void()>> _steps;
    bool _done = false;
};

/// The same for a window that is a component, by `WhenDressed`.
class ZelkW5WhenDressed : public Engine::Component {
public:
    ZelkW5SkinSteps Steps;

    static constexpr int Order = 101;    // after the kit has dressed all that it knows
    void LateUpdate() override;
};

/// For what the kit can't dress by itself: once the skin has come, and the kit has done its part.
void WhenDressed(Engine::Component& window, std::function<void()> step);
bool IsDressed(const Engine::Component& window);    // whether it has come, and all is done

}
