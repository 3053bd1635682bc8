/*
 * Passes a piece's requests on to ZelkW5Hud::Instance, which is not checked here: call these only
 * while that HUD stands.
 */
#include "UI/Hud/HudPiece.h"

#include "UI/Hud/ZelkW5Hud.h"

namespace Zelk::UI {

Ref<Box> HudPiece::Borrow(const Ref<Box>& legacy) const { return ZelkW5Hud::Instance->Borrow(legacy); }
void HudPiece::Conceal(const Ref<Box>& legacy) const { ZelkW5Hud::Instance->Conceal(legacy); }
void HudPiece::Hide(const Ref<Engine::Component>& legacy) const { ZelkW5Hud::Instance->Hide(legacy); }
void HudPiece::AtRestore(std::function<void()> step) const { ZelkW5Hud::Instance->AtRestore(std::move(step)); }

}
