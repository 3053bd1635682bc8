#pragma once

#include "Engine/Core/Component.h"

#include <memory>

namespace Zelk::Engine {

struct AudioClip;
class Voice;

/// Plays one clip at a time. Its sound comes from no place: how loud it is and from which side is the game's to say. All
/// sources are heard, so none needs a priority.
class AudioSource : public Component {
public:
    std::shared_ptr<AudioClip> Clip;    // another one is heard from the next Play on
    bool Loop = false;
    float Volume = 1;    // 0 .. 1
    float Pan = 0;       // -1 left .. 1 right

    void Play();    // from the beginning; without a clip: nothing
    void Stop();
    bool Playing() const;

    void LateUpdate() override;
    void Disable() override { Stop(); }

private:
    void Turn();    // the voice's knobs

    std::shared_ptr<Voice> _voice;
};

/// Who listens. Since sounds come from no place it changes nothing that is heard, but the game keeps exactly one.
class AudioListener : public Component {};

}
