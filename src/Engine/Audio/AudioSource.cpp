/*
 * Plays a clip through a Voice shared with the Speakers: Play makes it, LateUpdate passes on
 * changed settings, Stop marks it as over and lets go.
 */
#include "Engine/Audio/AudioSource.h"

#include "Engine/Assets/KnownComponent.h"
#include "Engine/Audio/Speakers.h"
#include "Engine/Audio/Voice.h"
#include "Engine/Core/Time.h"

namespace Zelk::Engine {

namespace {
const KnownComponent<AudioListener> listener;
}

void AudioSource::Play()
{
    Stop();
    if (!Clip || !Active())
        return;
    _voice = std::make_shared<Voice>(Clip);
    // Before the speakers get the voice, so that it starts with the right volume.
    Turn();
    if (Speakers::IsOpen())
        Speakers::Play(_voice);
}

void AudioSource::Stop()
{
    if (const std::shared_ptr<Voice> voice = std::exchange(_voice, nullptr))
        voice->Over = true;
}

bool AudioSource::Playing() const { return _voice && !_voice->Over; }

void AudioSource::LateUpdate()
{
    if (!Playing())
        return;
    Turn();
    // With no speakers open, time alone moves the voice on.
    if (!Speakers::IsOpen())
        _voice->Skip(Time::UnscaledDelta());
}

void AudioSource::Turn()
{
    _voice->Volume = std::clamp(Volume, 0.0f, 1.0f);
    _voice->Pan = std::clamp(Pan, -1.0f, 1.0f);
    _voice->Loop = Loop;
}

}
