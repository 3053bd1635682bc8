#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The VIP badge at the radar. Not built yet.
class ZelkVipBadge : public Engine::Component {
public:
    static Ref<ZelkVipBadge> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&, const Ref<ZelkMainHud>&) { return {}; }
};

}
