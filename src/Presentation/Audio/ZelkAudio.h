#pragma once

#include "Engine/Core/Component.h"

namespace Zelk::Audio {

/// The game's sounds. Not built yet.
class ZelkAudio : public Engine::Component {
public:
    static inline Engine::Ref<ZelkAudio> Instance;

    bool PlayUi(int32_t, bool) { return false; }    // a sound of the interface; false: it was not played
    static void PlayErrorSound() {}
};

}
