#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Handlers.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>
#include <string>

namespace Zelk::UI {

/// Shows the HUD's tooltip while the pointer is over a control.
class ZelkW5HudTip : public Engine::Component, public Engine::Ui::EnterHandler, public Engine::Ui::ExitHandler {
public:
    std::function<std::string()> text;    // asked each time that the pointer comes

    void PointerEntered(PointerEvent& e) override;
    void PointerLeft(PointerEvent& e) override;
    void Disable() override;

private:
    bool _over = false;
};

/// The tooltip that all controls of the HUD share. Without the HUD there is none.
namespace HudTips {

void Build(const Ref<Box>& scaled);
Ref<ZelkW5HudTip> Tip(const Ref<Box>& control, std::function<std::string()> text);
void ShowTip(const Ref<Box>& at, std::string_view text);
void ShowTip(const Ref<Box>& at, const Markup& text);
void HideTip();
std::string TipShown();

}

}
