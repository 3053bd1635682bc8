#pragma once

#include "Engine/Core/Component.h"
#include "Engine/Core/Keys.h"
#include "Engine/Ui/Text/Markup.h"
#include "Net/NetEvent.h"

namespace Zelk::Engine::Ui {
class Label;
}

namespace Zelk::Game {

class ZelkGameClient;

/// A few lines for developers over the game: connection, map, the own character, who is near, the latest line of the log.
class ZelkHud : public Engine::Component {
public:
    // Set in the scene.
    Engine::Ref<ZelkGameClient> client;
    Engine::Ref<Engine::Ui::Label> status, hint;
    Engine::Key toggleKey = Engine::Key::F3;    // with Ctrl
    bool showHint = true;

    static bool DebugVisible();    // other help for developers follows it
    static void SetDebugVisible(bool visible);
    static bool DefaultVisible();
    static void Reset();    // for tests: as if the program had just started

    void ApplyVisible();
    static Engine::Ui::Markup Durum(Net::NetPhase phase);

    void Wake() override;
    void Update() override;
    void LateUpdate() override;

private:
    Engine::Ui::Markup Text() const;

    double _next = 0;    // when the text is made anew
};

}
