#pragma once

#include <memory>
#include <string>

struct AVFrame;

namespace Zelk::Engine {

/// The sound or the pictures of a media file, decoded piece by piece. Belongs to one thread at a time.
class MediaReader {
public:
    enum class Track { Sound, Pictures };

    MediaReader(const std::string& file, Track track);    // throws MissingFile or a DataFormatError that names the file
    MediaReader(MediaReader&&) noexcept;
    MediaReader& operator=(MediaReader&&) noexcept;
    ~MediaReader();

    /// Null at the end. It lasts until the next call. Throws as above when nothing can be decoded; what is damaged between
    /// sound parts is left out.
    const AVFrame* Next();

    double TimeOf(const AVFrame& frame) const;    // seconds from the beginning
    double Length() const;                        // seconds; 0 when the file doesn't tell
    double FrameRate() const;                     // pictures a second; 0 when unknown

private:
    struct State;
    std::unique_ptr<State> _state;
};

}
