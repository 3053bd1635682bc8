#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Game {
class ZelkAvatar;
}

namespace Zelk::Items {

/// Shows what a character wears. Not built yet: everybody wears what the model has.
class ZelkEquipVisual : public Engine::Component {
public:
    static Engine::Ref<ZelkEquipVisual> For(const Engine::Ref<Game::ZelkAvatar>&) { return {}; }    // added when missing
};

}
