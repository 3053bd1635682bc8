/*
 * Gives the input, as a file on disk, to the audio reader and then to the video reader, whichever
 * format it came from.
 */
#include "Engine/Audio/AudioClip.h"
#include "Engine/Video/VideoReader.h"
#include "Fuzz/Fuzz.h"
#include "TestData/MediaFile.h"

using namespace Zelk::Engine;

std::vector<std::string> Fuzz::Seeds()
{
    std::vector<std::string> seeds;
    for (const char* format : {"wav", "ogg", "mp3", "flac"})
        seeds.push_back(TestData::Tone{.Format = format, .Channels = 2}.Bytes());
    for (const char* format : {"webm", "mp4"})
        seeds.push_back(TestData::Film{.Format = format, .Pictures = 3, .Paint = [](int) { return Picture(32, 16); }}.Bytes());
    return seeds;
}

void Fuzz::Run(std::string_view input)
{
    // One path serves both readers, since a further AsFile call would end its validity.
    const std::string file = AsFile(input);
    MayRefuse([&] { AudioClip::Read(file); });
    MayRefuse([&] {
        VideoReader reader(file);
        // The film seeds have three pictures, so five calls also go past the end.
        for (int i = 0; i < 5; i++)
            reader.Next();
    });
}
