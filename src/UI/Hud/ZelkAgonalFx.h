#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The edges of the screen of who is about to die. Not built yet.
class ZelkAgonalFx : public Engine::Component {
public:
    static Ref<ZelkAgonalFx> Attach(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
};

}
