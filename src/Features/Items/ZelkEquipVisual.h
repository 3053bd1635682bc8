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

    // For the figure of a rider, which wears what the one on foot does.
    static Engine::Ref<ZelkEquipVisual> Mirror(const Engine::Ref<Engine::Node>&, const Engine::Ref<ZelkEquipVisual>&) { return {}; }
    int32_t ShapeAt(int32_t) const { return -1; }
    void SetShape(int32_t, int32_t) {}
    bool SyncFrom(const Engine::Ref<ZelkEquipVisual>&) { return false; }
};

}
