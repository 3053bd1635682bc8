#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// Where the player picks an emoticon. Not built yet.
class ZelkW5ChatGfxPanel : public Engine::Component {
public:
    static Ref<ZelkW5ChatGfxPanel> Get(const Ref<Box>&) { return {}; }
    Ref<Box> Rect() const { return {}; }
    void ShowFor(const Ref<InputField>&, const Ref<Box>& /*opener*/, Vec2 /*topLeft*/, bool /*toggle*/) {}
};

}
