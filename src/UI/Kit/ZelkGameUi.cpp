/*
 * Looks up the interface root afresh on each call; nothing is cached here.
 */
#include "UI/Kit/ZelkGameUi.h"

#include "Engine/Core/Scene.h"
#include "Engine/Ui/Canvas.h"

namespace Zelk::UI {

Engine::Ref<ZelkGameUi> ZelkGameUi::Bul() { return Engine::FindAny<ZelkGameUi>(true); }

}
