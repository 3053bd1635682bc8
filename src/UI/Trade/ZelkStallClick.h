#pragma once

#include "Engine/Core/Component.h"
#include "UI/W5Kit/ZelkW5Fwd.h"

namespace Zelk::UI {

class ZelkStallSellUi;

/// Clicks on places for stalls in the world. Not built yet.
class ZelkStallClick : public Engine::Component {
public:
    Ref<ZelkGameClient> client;
    Ref<ZelkStallSellUi> sell;
};

}
