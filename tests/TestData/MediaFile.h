#pragma once

#include "Engine/Render/Picture.h"

#include <functional>
#include <string>

namespace TestData {

/// A sound file in memory: a sine wave of 440 Hz at half of full loudness.
struct Tone {
    std::string Format = "wav";    // also ogg, mp3, flac
    double Seconds = 0.1;
    int Channels = 1;
    int Rate = 48000;
    std::string Bytes() const;
};

/// A film in memory.
struct Film {
    std::string Format = "webm";    // or mp4
    int Pictures = 10, Rate = 30;
    bool Alpha = false;
    int BitRate = 4'000'000;
    std::function<Zelk::Engine::Picture(int number)> Paint;
    std::string Bytes() const;
};

}
