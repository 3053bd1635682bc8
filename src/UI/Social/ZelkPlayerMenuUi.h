#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The legacy menu of another player. Not built yet.
class ZelkPlayerMenuUi : public Engine::Component {
public:
    static Ref<ZelkPlayerMenuUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    Ref<Box> Win;
    bool Open() const { return false; }
};

}
