// What makes controls glitter. Not built yet: nothing does.

#include "UI/W5Kit/ZelkW5UiFx.h"

namespace Zelk::UI::ZelkW5UiFx {

Ref<ZelkW5FxHover> HoverGlow(const Ref<Selectable>&, const Ref<Graphic>&) { return {}; }

}
