#pragma once

#include "UI/Login/IZelkLoginScreens.h"

namespace Zelk::UI {

/// The login screens. Not built yet.
class ZelkW5LoginUi : public IZelkLoginScreens {
public:
    static Ref<ZelkW5LoginUi> Build(const Ref<ZelkGameClient>&, const Ref<Canvas>&) { return {}; }    // none without its pictures
};

}
