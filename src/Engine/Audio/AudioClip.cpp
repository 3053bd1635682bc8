/*
 * Decodes sound files into clips and decides which keep their samples. A clip whose reader tells a
 * length over LongestKept returns at once without samples; others are decoded to the end, which
 * also gives their true length.
 */
#include "Engine/Audio/AudioClip.h"

#include "Engine/Assets/AssetKind.h"
#include "Engine/Audio/SoundReader.h"

#include <filesystem>

namespace Zelk::Engine {

namespace {

const Assets::Kind<AudioClip> clips({
    .Extensions = {".ogg", ".wav", ".mp3", ".flac"},
    .Read = [](Assets::File& file) -> Assets::Finish<AudioClip> {
        return [clip = AudioClip::Read(file.FullName)] { return clip; };
    },
    .Bytes = [](const AudioClip& clip) { return clip.Samples.size() * sizeof(int16_t); },
});

}

std::shared_ptr<AudioClip> AudioClip::Read(const std::string& file)
{
    SoundReader reader(file);
    auto clip = std::make_shared<AudioClip>();
    clip->Name = std::filesystem::path(file).stem().string();
    clip->Channels = reader.Channels();
    clip->File = file;
    clip->Length = float(reader.Length());
    if (reader.Length() > LongestKept)
        return clip;

    std::vector<int16_t> samples;
    // Values, not moments: two channels make 96000 a second, so the limit of ten seconds is
    // 960000.
    const auto second = size_t(Frequency * clip->Channels);
    size_t dropped = 0;
    while (reader.Read(samples))
        if (samples.size() > size_t(LongestKept * double(second)))    // it was said to be shorter, or nothing was said
            dropped += std::exchange(samples, {}).size();
    clip->Length = float(double(dropped + samples.size()) / double(second));
    // After a drop only the tail is left. Samples stays empty instead, which makes the clip
    // Streamed.
    if (!dropped)
        clip->Samples = std::move(samples);
    if (clip->Length <= 0)
        throw Base::DataFormatError(file + ": there is nothing to hear in it");
    clip->Samples.shrink_to_fit();
    return clip;
}

}
