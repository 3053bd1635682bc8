#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The legacy attributes window. Not built yet.
class ZelkAttribUi : public Engine::Component {
public:
    static Ref<ZelkAttribUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkBagUi>&) { return {}; }

    Ref<Box> Panel;
    bool Visible() const { return false; }
};

}
