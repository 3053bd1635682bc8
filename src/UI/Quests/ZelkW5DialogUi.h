#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

/// The window of talks with NPCs. Not built yet.
class ZelkW5DialogUi : public Engine::Component {
public:
    static inline Ref<ZelkW5DialogUi> Instance;

    Ref<Box> Win;
    bool Open() const { return false; }
    bool FilmOpen() const { return false; }    // shows a film
};

}
