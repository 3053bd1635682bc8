#pragma once

#include "Engine/Media/MediaReader.h"

#include <cstdint>
#include <string>
#include <vector>

struct SwrContext;

namespace Zelk::Engine {

/// The samples of a sound file, in the form of AudioClip.
class SoundReader {
public:
    explicit SoundReader(const std::string& file);    // throws as MediaReader does
    ~SoundReader();

    int Channels() const { return _channels; }
    double Length() const { return _reader.Length(); }

    /// Adds the next few samples; false when there were no more.
    bool Read(std::vector<int16_t>& samples);

private:
    void Follow(const AVFrame& frame);                                    // its form may change in the middle of a file
    void Convert(const AVFrame* frame, std::vector<int16_t>& samples);    // null: what is left

    struct Form {
        int Format = -1, Rate = 0, Channels = 0;
        bool operator==(const Form&) const = default;
    };

    std::string _file;
    MediaReader _reader;
    SwrContext* _converter = nullptr;
    Form _form;
    const AVFrame* _first;    // read ahead, to learn the channels
    int _channels;
};

}
