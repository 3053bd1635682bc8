#pragma once

#include "Engine/Audio/Voice.h"

#include <deque>
#include <functional>
#include <map>
#include <mutex>
#include <string>
#include <vector>

// Speech on its way from a microphone, and to the speakers. One channel, at the frequency of all sound.
namespace Zelk::Engine {

constexpr int SpeechPacketSamples = AudioClip::Frequency / 50;

/// What is spoken into. Belongs to one thread.
class Microphone {
public:
    virtual ~Microphone() = default;
    virtual bool Read(std::span<int16_t> packet) = 0;    // false until so much is there

    /// The system's, unless a test has put others here.
    struct Kind {
        std::function<std::vector<std::string>()> Names;
        std::function<std::unique_ptr<Microphone>(const std::string& name)> Open;    // empty: the usual one. May give null
    };
    static Kind System();
};

/// Tells speech from silence by its level, and holds on over short pauses.
class SpeechDetector {
public:
    bool Hear(std::span<const int16_t> packet);

private:
    int _packetsLeft = 0;
};

class SpeechEncoder {
public:
    SpeechEncoder();
    ~SpeechEncoder();
    std::string Encode(std::span<const int16_t> packet);

private:
    struct Codec;
    std::unique_ptr<Codec> _codec;
};

/// The others, as they are heard. The line's thread adds, the mixer's takes, the game turns the knobs.
class Chorus : public Sound {
public:
    Chorus();
    ~Chorus() override;

    std::atomic<float> Gain = 1;
    void SetGain(uint32_t speaker, float gain);
    void Forget(uint32_t speaker);
    bool Add(uint32_t speaker, std::string_view opus);    // whether it was speech

    void Mix(std::span<float> sum) override;

private:
    struct Speaker;
    Speaker* Find(uint32_t id);    // made when it is new; null when there are too many

    std::mutex _lock;
    std::map<uint32_t, std::unique_ptr<Speaker>> _speakers;
};

}
