#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Ui/Text/Markup.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

#include <vector>

namespace Zelk::UI {

/// The chat. Not built yet.
class ZelkChatBox : public Engine::Component {
public:
    static Ref<ZelkChatBox> Build(const Ref<Box>&, const Ref<ZelkGameClient>&) { return {}; }

    bool Typing() const { return false; }
    void CancelTyping() {}
    void OnChatKey() {}                     // begins a line, or sends it
    void Add(const Markup&, uint16_t) {}    // to a channel
    std::vector<Ref<Box>> HitPanels() const { return {}; }
};

}
