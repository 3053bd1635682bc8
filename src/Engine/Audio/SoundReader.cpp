/*
 * Decodes a sound file frame by frame and converts it to interleaved 16-bit samples at the rate of
 * AudioClip, in one or two channels. Read takes a frame, has Follow fit the converter to its form
 * and Convert append the outcome. The first frame settles the channels for the whole file,
 * whatever later frames bring.
 */
#include "Engine/Audio/SoundReader.h"

#include "Base/Errors.h"
#include "Engine/Audio/AudioClip.h"

extern "C" {
#include <libavutil/channel_layout.h>
#include <libavutil/frame.h>
#include <libswresample/swresample.h>
}

namespace Zelk::Engine {

SoundReader::SoundReader(const std::string& file)
    : _file(file),
      _reader(file, MediaReader::Track::Sound),
      _first(_reader.Next()),
      _channels(_first->ch_layout.nb_channels == 1 ? 1 : 2)
{}

SoundReader::~SoundReader() { swr_free(&_converter); }

bool SoundReader::Read(std::vector<int16_t>& samples)
{
    // The frame that the constructor read ahead comes first, and is cleared so that it is used
    // just once.
    const AVFrame* const frame = _first ? std::exchange(_first, nullptr) : _reader.Next();
    const size_t before = samples.size();
    if (frame)
        Follow(*frame);
    Convert(frame, samples);
    // With no frame left, the converter still gives out what it held back. That counts as a
    // success, so the end is told by a later call that adds nothing.
    return frame || samples.size() > before;
}

void SoundReader::Follow(const AVFrame& frame)
{
    const Form form{frame.format, frame.sample_rate, frame.ch_layout.nb_channels};
    if (_converter && form == _form)
        return;
    constexpr int LowestRate = 1000, HighestRate = 768000;    // of a nonsensical one, a second might not fit in memory
    if (form.Rate < LowestRate || form.Rate > HighestRate)
        throw Base::DataFormatError(_file + ": its sound has an unknown form");
    _form = form;
    AVChannelLayout layout;
    av_channel_layout_default(&layout, _channels);
    swr_free(&_converter);
    swr_alloc_set_opts2(&_converter, &layout, AV_SAMPLE_FMT_S16, AudioClip::Frequency,
                        const_cast<AVChannelLayout*>(&frame.ch_layout), AVSampleFormat(frame.format), frame.sample_rate, 0,
                        nullptr);
    if (!_converter || swr_init(_converter) < 0)
        throw Base::DataFormatError(_file + ": its sound has an unknown form");
}

void SoundReader::Convert(const AVFrame* frame, std::vector<int16_t>& samples)
{
    // An upper bound, with what the converter still holds. The vector grows by that much, then
    // shrinks to what was really made; a negative error code counts as no samples.
    const int most = swr_get_out_samples(_converter, frame ? frame->nb_samples : 0);
    const size_t before = samples.size();
    samples.resize(before + size_t(std::max(most, 0)) * size_t(_channels));
    auto* out = reinterpret_cast<uint8_t*>(samples.data() + before);
    const int made = swr_convert(_converter, &out, most, frame ? const_cast<const uint8_t**>(frame->extended_data) : nullptr,
                                 frame ? frame->nb_samples : 0);
    samples.resize(before + size_t(std::max(made, 0)) * size_t(_channels));
}

}
