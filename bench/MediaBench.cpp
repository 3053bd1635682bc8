/*
 * Times sound and video: mixing voices, reading a sound file and decoding a film's pictures. The
 * files are generated into a temporary folder before the timing starts.
 */
#include "Base/Files.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/Mixer.h"
#include "Engine/Audio/Voice.h"
#include "Engine/Video/VideoReader.h"
#include "TestData/MediaFile.h"

#include <benchmark/benchmark.h>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

void Mixing(benchmark::State& state)
{
    const auto clip = std::make_shared<AudioClip>();
    // Unscaled, 33 samples of 1000 add up to 33,000, more than the 32,767 that an int16_t holds.
    clip->Samples.assign(AudioClip::Frequency, 1000);
    Mixer mixer;
    for (int i = 0; i < 33; i++) {
        const auto voice = std::make_shared<Voice>(clip);
        // Looping keeps the voices sounding however many passes are run.
        voice->Loop = true;
        mixer.Add(voice);
    }
    // A hundredth of a second, with two values for each moment.
    std::vector<int16_t> out(AudioClip::Frequency / 100 * 2);
    for (auto _ : state)
        mixer.Mix(out);
}
BENCHMARK(Mixing)->Name("10 ms of 33 voices")->Unit(benchmark::kMicrosecond);

void Loading(benchmark::State& state)
{
    const Base::Files::TemporaryFolder folder;
    const auto file = folder.At() / "tone.ogg";
    Base::Files::Write(file, TestData::Tone{.Format = "ogg", .Seconds = 1}.Bytes());
    for (auto _ : state)
        benchmark::DoNotOptimize(AudioClip::Read(file.string()));
}
BENCHMARK(Loading)->Name("a sound of one second, from its file")->Unit(benchmark::kMicrosecond);

void Decoding(benchmark::State& state)
{
    // Declared before the reader, so that the reader is destroyed first and the folder after it.
    const Base::Files::TemporaryFolder folder;
    const auto file = folder.At() / "film.webm";
    // The red differs from one picture to the next; it wraps at 256, so number 26 gets 4.
    const auto paint = [](int number) { return Picture(1080, 1440, {uint8_t(number * 10), 80, 40, 255}); };
    Base::Files::Write(file, TestData::Film{.Alpha = true, .Paint = paint}.Bytes());
    VideoReader reader(file.string());
    for (auto _ : state)
        benchmark::DoNotOptimize(reader.Next());
}
BENCHMARK(Decoding)->Name("a video's picture of 1080 x 1440 with alpha")->Unit(benchmark::kMillisecond)->UseRealTime();

}
