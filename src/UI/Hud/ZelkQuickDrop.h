#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// On a quick slot: takes a skill that is dropped there, and the item or action that hangs on the pointer.
class ZelkQuickDrop : public Engine::Component, public Engine::Ui::DropHandler, public Engine::Ui::ClickHandler {
public:
    int32_t index = 0;

    void Dropped(PointerEvent& e) override;
    void PointerClicked(PointerEvent& e) override;
};

}
