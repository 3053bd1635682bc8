#pragma once

#include "Engine/Core/Math.h"
#include "Engine/Media/MediaReader.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

struct AVFrame;
struct SwsContext;

namespace Zelk::Engine {

/// One picture of a video as it is stored: brightness, and two colour differences of half its size. The first row is the top.
struct VideoPicture {
    double Time = 0;    // seconds since the first picture; goes on through the rounds
    int Number = 0;     // in its round, from 0
    int Round = 0;      // the file begins anew after the last picture
    int Count = 0;      // of pictures in the file, as far as it tells
    float Rate = 0;     // a second
    int Width = 0, Height = 0;
    std::vector<uint8_t> Brightness, Blue, Red, Alpha;    // no alpha: opaque
    Vec4 Levels;                                          // see Video.shader
    Vec4 Weights;
};

/// The pictures of a file, round after round.
class VideoReader {
public:
    explicit VideoReader(std::string file) : _file(std::move(file)) {}
    VideoReader(const VideoReader&) = delete;
    ~VideoReader();

    VideoPicture Next();    // throws as MediaReader does

private:
    void Begin();
    const AVFrame& Planes(const AVFrame& frame);    // in the one form that is shown

    std::string _file;
    std::optional<MediaReader> _reader;
    SwsContext* _converter = nullptr;
    AVFrame* _converted = nullptr;
    int _round = -1, _number = 0;
    double _roundStart = 0, _end = 0;
};

}
