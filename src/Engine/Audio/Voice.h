#pragma once

#include "Engine/Audio/AudioClip.h"

#include <atomic>
#include <memory>
#include <span>

namespace Zelk::Engine {

/// Anything that the mixer takes.
class Sound {
public:
    virtual ~Sound() = default;
    virtual void Mix(std::span<float> sum) = 0;    // adds what is heard next: left and right in turn

    std::atomic<bool> Over = false;    // set by either side
};

/// A clip that plays. The game turns its knobs, the mixer's thread does the rest.
class Voice : public Sound {
public:
    explicit Voice(std::shared_ptr<const AudioClip> clip);
    ~Voice() override;

    const std::shared_ptr<const AudioClip> Clip;
    std::atomic<float> Volume = 1, Pan = 0;    // pan: -1 left .. 1 right
    std::atomic<bool> Loop = false;

    void Mix(std::span<float> sum) override;
    void Skip(float seconds);    // instead, where nobody listens

private:
    struct Stream;
    struct Loudness {
        float Left = 0, Right = 0;
    };

    std::span<const int16_t> Next();    // samples at hand; none at the end, or while the file isn't read yet
    void Add(std::span<const int16_t> samples, std::span<float> sum, Loudness step);

    std::unique_ptr<Stream> _stream;
    size_t _at = 0;    // in the samples at hand
    float _time = 0;
    bool _ended = false, _begun = false;
    Loudness _now;
};

}
