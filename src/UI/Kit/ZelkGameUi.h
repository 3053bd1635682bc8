#pragma once

#include "Base/Vector.h"
#include "Engine/Core/Component.h"

#include <string>

namespace Zelk::Engine::Ui {
class Canvas;
}
namespace Zelk::Game {
class ZelkGameClient;
}

namespace Zelk::UI {

class ZelkBagUi;

/// The root of the interface. Not built yet.
class ZelkGameUi : public Engine::Component {
public:
    static void ApplyClientRoot(const std::string&) {}    // for windows that read the legacy client's files
    static Engine::Ref<ZelkGameUi> Bul();                 // the one in the scenes

    Engine::Ref<Game::ZelkGameClient> client;
    Engine::Ref<Engine::Ui::Canvas> canvas;    // of all windows

    // The legacy windows.
    Engine::Ref<Engine::Component> MsgBalls;
    Engine::Ref<ZelkBagUi> Items;

    bool IsOverUi(Base::Vec2) const { return false; }    // whether an open panel is there
    void DispatchTap(Base::Vec2) {}                      // a click on what lies there
};

}
