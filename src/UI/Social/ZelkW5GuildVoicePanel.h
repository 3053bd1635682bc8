#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The guild's voice room, a tab of the guild window. Not built yet.
class ZelkW5GuildVoicePanel : public Engine::Component {
public:
    static Ref<ZelkW5GuildVoicePanel> Build(const Ref<Box>&) { return {}; }

    std::vector<Ref<Label>> Captions;
};

}
