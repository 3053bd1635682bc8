#include "Engine/Audio/AudioClip.h"
#include "Engine/Video/VideoReader.h"
#include "Fuzz/Fuzz.h"
#include "TestData/MediaFile.h"

#include <sys/mman.h>
#include <unistd.h>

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
    static const int memory = ::memfd_create("fuzz", 0);    // a file that never sees a disk
    if (::ftruncate(memory, 0) != 0 || ::pwrite(memory, input.data(), input.size(), 0) != ssize_t(input.size()))
        ::abort();
    const std::string file = "/proc/self/fd/" + std::to_string(memory);
    MayRefuse([&] { AudioClip::Read(file); });
    MayRefuse([&] {
        VideoReader reader(file);
        for (int i = 0; i < 5; i++)
            reader.Next();
    });
}
