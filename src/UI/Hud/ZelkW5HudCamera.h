#pragma once

#include "Engine/Ui/OnTop.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// Keeps the game's canvas in front of whatever comes near its camera. Graphics keep their materials.
class ZelkW5HudCamera : public Engine::Ui::OnTop {
public:
    static inline Ref<ZelkW5HudCamera> Current;
    static Ref<ZelkW5HudCamera> Attach(const Ref<Canvas>& canvas);    // unset for one on the screen: that is on top anyway

    static bool IsOnTop(const Graphic& graphic);
    bool AllOnTop(std::string& first) const;    // else the name of the first graphic that is not
};

}
