#pragma once

#include "UI/Login/IZelkLoginScreens.h"

#include <string>

namespace Zelk::UI {

/// The legacy login screens. Not built yet, but for what all of the client asks them.
class ZelkLoginUi : public IZelkLoginScreens {
public:
    static Ref<ZelkLoginUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }

    static std::string ClassName(int32_t profession);
    static bool AutomatedRun();    // a test plays: the player's stored account is none of its business
};

}
