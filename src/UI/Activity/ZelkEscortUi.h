#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The box of escorts. Not built yet.
class ZelkEscortUi : public Engine::Component {
public:
    static Ref<ZelkEscortUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
};

}
