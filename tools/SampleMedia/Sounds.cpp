/*
 * Turns the package's Ogg sounds into WAV files of 16-bit samples. For each row of the table,
 * WriteSounds reads a clip, takes its peak, cuts the quiet start and scales the rest. The peak
 * comes first, since both later steps are measured by it.
 */
#include "Sounds.h"

#include "Base/Files.h"
#include "Base/TextTable.h"
#include "Engine/Audio/AudioClip.h"

#include <cmath>
#include <cstdlib>

namespace SampleMedia {

using Zelk::Engine::AudioClip;

namespace {

int Peak(const AudioClip& clip)
{
    // Starts at 1, so that a silent clip doesn't make WriteSounds divide by zero.
    int peak = 1;
    for (const int16_t sample : clip.Samples)
        peak = std::max(peak, std::abs(int(sample)));
    return peak;
}

void CutSilence(AudioClip& clip, int peak)
{
    // Audible is what exceeds a fiftieth of the peak: above 200 for a peak of 10000.
    const auto audible = [&](int16_t sample) { return std::abs(int(sample)) * 50 > peak; };
    const auto first = std::find_if(clip.Samples.begin(), clip.Samples.end(), audible) - clip.Samples.begin();
    // Rounded down to whole frames, or the channels would change places: in stereo, a first of 7
    // removes 6 samples.
    clip.Samples.erase(clip.Samples.begin(), clip.Samples.begin() + first / clip.Channels * clip.Channels);
}

std::string Wav(const AudioClip& clip)
{
    std::string file;
    const auto number = [&](uint32_t value, int bytes) {
        // Lowest byte first, as RIFF wants it.
        for (int i = 0; i < bytes; i++)
            file += char(value >> 8 * i);
    };
    const auto size = uint32_t(clip.Samples.size() * sizeof(int16_t)), frame = uint32_t(clip.Channels) * 2;
    file += "RIFF", number(36 + size, 4), file += "WAVEfmt ", number(16, 4), number(1, 2), number(uint32_t(clip.Channels), 2);
    number(AudioClip::Frequency, 4), number(AudioClip::Frequency * frame, 4), number(frame, 2), number(16, 2);
    file += "data", number(size, 4);
    for (const int16_t sample : clip.Samples)
        number(uint16_t(sample), 2);
    return file;
}

}

void WriteSounds(const Path& data, const Path& package, const Path& out)
{
    using namespace Zelk::Base;
    for (const TextRow& row : TextTable(Files::ReadText(data / "sounds.tsv"))) {
        const Path source = package / "soundfx" / (std::string(row.Text(2)) + ".ogg");
        const auto clip = AudioClip::Read(source.string());
        const int peak = Peak(*clip);
        CutSilence(*clip, peak);
        // The table gives the new peak as a share of full scale, at most 1 for the samples to fit:
        // 0.5 with a peak of 8000 multiplies by about 2.05.
        const float louder = row.Float(1, 1) * 32767 / float(peak);
        for (int16_t& sample : clip->Samples)
            sample = int16_t(std::lround(float(sample) * louder));
        Files::Write(out / "ZelkAudio/Sfx" / (std::string(row.Text(0)) + ".wav"), Wav(*clip));
    }
}

}
