#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace Zelk::Engine {

/// A sound of a packaged file: Assets::Load<AudioClip>("ZelkAudio/Sfx/tik"). Short ones are kept in memory, long ones are
/// read from their file while they play.
struct AudioClip {
    static constexpr int Frequency = 48000;      // of every clip, whatever its file has
    static constexpr double LongestKept = 10;    // seconds

    std::string Name;                // "tik"
    int Channels = 1;                // 1 or 2
    float Length = 0;                // seconds
    float Gain = 1;                  // makes up for a quiet recording
    std::vector<int16_t> Samples;    // those of two channels in turn; empty when it is read while it plays
    std::string File;                // in the file system

    bool Streamed() const { return Samples.empty(); }

    static std::shared_ptr<AudioClip> Read(const std::string& file);    // throws DataFormatError
};

}
