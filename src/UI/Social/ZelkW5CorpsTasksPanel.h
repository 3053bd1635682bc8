#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <functional>

namespace Zelk::Social {
class ZelkGuild;
}
namespace Zelk::Talvor {
class ZelkTalvorCorps;
}

namespace Zelk::UI {

/// The guild's tasks of the season, a tab of the guild window. Not built yet.
class ZelkW5CorpsTasksPanel : public Engine::Component {
public:
    static Ref<ZelkW5CorpsTasksPanel> Build(const Ref<Box>&, std::function<Talvor::ZelkTalvorCorps*()>,
                                            std::function<Social::ZelkGuild*()>)
    {
        return {};
    }
};

}
