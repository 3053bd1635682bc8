#pragma once

#include "UI/Login/IZelkLoginScreens.h"

namespace Zelk::UI {

/// The legacy login screens. Not built yet.
class ZelkLoginUi : public IZelkLoginScreens {
public:
    static Ref<ZelkLoginUi> Build(const Ref<Canvas>&, const Ref<ZelkGameClient>&) { return {}; }
};

}
