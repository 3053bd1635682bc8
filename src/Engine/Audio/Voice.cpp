/*
 * Adds the samples of one clip to the mixer's sum, either from memory or from pieces of the file
 * that are read ahead. Mix asks Next for samples until the sum is full or none are at hand, and
 * Add lets the loudness glide to its new value over the whole block. Where nothing is mixed, Skip
 * counts the time instead.
 */
#include "Engine/Audio/Voice.h"

#include "Engine/Audio/SoundReader.h"
#include "Engine/Media/ReadAhead.h"

namespace Zelk::Engine {

namespace {

struct Piece {
    std::vector<int16_t> Samples;
    bool Last = false;    // the file begins anew behind it
};

// Samples of all channels together: a piece lasts at least 0.2 seconds in mono, 0.1 in stereo.
constexpr size_t PieceSamples = AudioClip::Frequency / 5, PiecesAhead = 6;

std::function<std::optional<Piece>()> PiecesOf(const std::string& file)
{
    // The first call opens the file, and so does the one after a last piece: the pieces go round
    // without end, and Next decides whether to follow.
    return [file, reader = std::shared_ptr<SoundReader>()]() mutable -> std::optional<Piece> {
        if (!reader)
            reader = std::make_shared<SoundReader>(file);
        Piece piece;
        while (!piece.Last && piece.Samples.size() < PieceSamples)
            piece.Last = !reader->Read(piece.Samples);
        if (piece.Last)
            reader = nullptr;
        return piece;
    };
}

}

struct Voice::Stream {
    explicit Stream(const std::string& file) : Ahead(PiecesAhead, PiecesOf(file)) {}
    Piece Now;
    ReadAhead<Piece> Ahead;
};

Voice::Voice(std::shared_ptr<const AudioClip> clip) : Clip(std::move(clip)) {}
Voice::~Voice() = default;

void Voice::Mix(std::span<float> sum)
{
    const bool leaving = Over;    // fades away: a sound that breaks off would crack
    const float volume = leaving ? 0 : Volume.load() * Clip->Gain, pan = Pan;
    // In the middle both sides have the full volume, and panning only takes from the far one: 0.5
    // gives left 0.5, right 1.
    const Loudness wanted{volume * std::min(1 - pan, 1.0f), volume * std::min(1 + pan, 1.0f)};
    // The first block starts at its wanted loudness, since a glide from 0 would soften the
    // beginning.
    if (!std::exchange(_begun, true))
        _now = wanted;
    const auto frames = float(sum.size() / 2);
    const Loudness step{(wanted.Left - _now.Left) / frames, (wanted.Right - _now.Right) / frames};

    const auto channels = size_t(Clip->Channels);
    while (!sum.empty()) {
        std::span<const int16_t> samples = Next();
        samples = samples.first(std::min(samples.size() / channels, sum.size() / 2) * channels);
        if (samples.empty())
            break;
        Add(samples, sum, step);
        _at += samples.size();
        sum = sum.subspan(samples.size() / channels * 2);
    }
    _now = wanted;
    if (_ended)
        Over = true;
}

std::span<const int16_t> Voice::Next()
try {
    if (Clip->Streamed() && !_stream)
        _stream = std::make_unique<Stream>(Clip->File);
    const std::vector<int16_t>& samples = _stream ? _stream->Now.Samples : Clip->Samples;
    // Also true at the start of a stream, whose first piece is empty. If no piece is ready, an
    // empty one takes its place; it isn't Last, so the next Mix asks again.
    if (_at + size_t(Clip->Channels) > samples.size()) {
        const bool wasLast = !_stream || _stream->Now.Last;
        if (wasLast && !Loop) {
            _ended = true;
            return {};
        }
        _at = 0;
        if (_stream)
            _stream->Now = _stream->Ahead.Take().value_or(Piece());
    }
    return std::span(samples).subspan(_at);
} catch (...) {
    Base::Guard::Caught("sound");
    _ended = true;
    return {};
}

void Voice::Add(std::span<const int16_t> samples, std::span<float> sum, Loudness step)
{
    // In mono, both sides take the same sample and the loop goes on by one.
    const size_t other = Clip->Channels == 1 ? 0 : 1;
    for (size_t i = 0, at = 0; i < samples.size(); i += other + 1, at += 2) {
        _now.Left += step.Left;
        _now.Right += step.Right;
        sum[at] += float(samples[i]) * _now.Left;
        sum[at + 1] += float(samples[i + other]) * _now.Right;
    }
}

void Voice::Skip(float seconds)
{
    _time += seconds;
    if (!Loop && _time >= Clip->Length)
        Over = true;
}

}
