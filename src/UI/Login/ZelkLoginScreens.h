#pragma once

#include "UI/Login/IZelkLoginScreens.h"

namespace Zelk::UI {

/// The login screens that there are now, and which kind of them is wanted.
class ZelkLoginScreens {
public:
    static inline Ref<IZelkLoginScreens> Active;    // each kind sets itself when it is built

    static bool Loading();    // the picture of a map that is loaded covers the game

    static bool Flag();      // somebody asks for the legacy ones; decided once
    static bool Legacy();    // and may have them: only developers do
};

}
