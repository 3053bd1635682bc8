/*
 * Checks sound from files on disk to the samples a mixer puts out, and how long a source counts as
 * playing. The tests write generated media with Put, load it by name, give voices to a Mixer and
 * compare its output with sums worked out by hand. Flat builds clips in memory, so that the mixing
 * tests need no decoder. Sources are moved on by World::Frame, and complaints are read from Log.
 */
#include "Base/Text.h"
#include "Engine/Audio/AudioClip.h"
#include "Engine/Audio/AudioSource.h"
#include "Engine/Audio/Mixer.h"
#include "Engine/Audio/Speakers.h"
#include "Engine/Audio/Voice.h"
#include "Engine/Core/Node.h"
#include "TestData/AssetFolder.h"
#include "TestData/MediaFile.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

#include <chrono>
#include <cmath>
#include <thread>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

class AudioTest : public testing::Test, protected TestData::AssetFolder {
protected:
    std::shared_ptr<AudioClip> Load(const std::string& name) { return Assets::Load<AudioClip>(name); }

    // Samples are interleaved by channel: four of them with two channels make two frames. Length
    // has to be worked out before the samples are moved away.
    static std::shared_ptr<AudioClip> Flat(std::vector<int16_t> samples, int channels = 1)
    {
        auto clip = std::make_shared<AudioClip>();
        clip->Channels = channels;
        clip->Length = float(samples.size()) / float(channels) / AudioClip::Frequency;
        clip->Samples = std::move(samples);
        return clip;
    }
};

// Returns left and right in turn, so twice as many values as frames. Voices move on with each
// call, and in these tests a glide or fade takes exactly the frames of one call.
std::vector<int16_t> Heard(Mixer& mixer, size_t frames)
{
    std::vector<int16_t> out(frames * 2);
    mixer.Mix(out);
    return out;
}

// A sine of height A has a mean square of A²/2, hence the factor 2: half a full wave gives 0.5.
// Channels are averaged together, and there must be at least one sample to divide by.
double Loudness(std::span<const int16_t> samples)    // 1: a full wave
{
    double sum = 0;
    for (const int16_t sample : samples)
        sum += double(sample) * sample;
    return std::sqrt(2 * sum / double(samples.size())) / 32767;
}

}

TEST_F(AudioTest, ReadsEveryFormat)
{
    const struct {
        const char* Format;
        int Channels, Rate;
        double Seconds;
    } cases[] = {{"wav", 1, 22050, 0.5}, {"ogg", 2, 44100, 0.5}, {"mp3", 2, 44100, 0.5}, {"flac", 1, 48000, 0.5}};
    for (const auto& c : cases) {
        Put(std::string("ZelkAudio/Sfx/") + c.Format + "." + c.Format,
            TestData::Tone{.Format = c.Format, .Seconds = c.Seconds, .Channels = c.Channels, .Rate = c.Rate}.Bytes());
        const auto clip = Load(std::string("ZelkAudio/Sfx/") + c.Format);
        ASSERT_TRUE(clip) << c.Format;
        EXPECT_EQ(clip->Name, c.Format);
        EXPECT_EQ(clip->Channels, c.Channels) << c.Format;
        EXPECT_NEAR(clip->Length, c.Seconds, 0.005) << c.Format;
        EXPECT_NEAR(Loudness(clip->Samples), 0.5, 0.03) << c.Format;
    }
    // Loading a sound that can be read must not leave a message.
    EXPECT_TRUE(Log.empty());
}

TEST_F(AudioTest, DamagedFilesAreNamedAndSilent)
{
    const std::string sound = TestData::Tone{.Format = "flac", .Seconds = 2}.Bytes();
    // Content decides, not the ending: a playlist or a film under a sound's name is refused like
    // noise, and the file which the playlist names isn't played instead.
    const std::pair<const char*, std::string> files[] = {
        {"empty.ogg", ""},
        {"noise.mp3", std::string(5000, '\x5A')},
        {"header.flac", sound.substr(0, 60)},
        {"list.wav", "#EXTM3U\n#EXTINF:1,\nfile:///etc/passwd\n"},
        {"film.ogg", TestData::Film{.Pictures = 1, .Paint = [](int) { return Picture(32, 32); }}.Bytes()},
    };
    for (const auto& [name, bytes] : files) {
        Put(name, bytes);
        // Cleared for each file, so that the one message found below belongs to this load.
        Log.clear();
        EXPECT_FALSE(Load(std::string(name).substr(0, std::string(name).find('.')))) << name;
        ASSERT_EQ(Log.size(), 1) << name;
        EXPECT_TRUE(Base::Contains(Log[0], name)) << Log[0];
    }
    // Two thirds of 2 seconds are about 1.3, so a clip longer than 1 second shows that the part
    // before the cut was kept.
    Put("cut.flac", sound.substr(0, sound.size() * 2 / 3));
    ASSERT_TRUE(Load("cut")) << Log.back();
    EXPECT_GT(Load("cut")->Length, 1) << "what is there is heard";
}

TEST_F(AudioTest, VoicesAreSummedUpWithVolumeAndPan)
{
    Mixer mixer;
    const auto one = std::make_shared<Voice>(Flat(std::vector<int16_t>(1000, 10000)));
    const auto two = std::make_shared<Voice>(Flat({100, -200, 100, -200}, 2));
    one->Volume = 0.5f;
    one->Pan = -1;
    mixer.Add(one);
    mixer.Add(two);
    // The mono voice gives 10000 * 0.5 = 5000, all of it on the left. The stereo voice adds 100
    // and -200 for its two frames and is over before the third.
    EXPECT_EQ(Heard(mixer, 3), (std::vector<int16_t>{5100, -200, 5100, -200, 5000, 0}));
    EXPECT_TRUE(two->Over);

    one->Volume = 1;    // glides there
    one->Pan = 0;
    const auto glide = Heard(mixer, 4);
    // Over four frames the left side climbs from 5000 to 10000 in steps of 1250 and the right side
    // from 0 in steps of 2500. A jump within one frame would click.
    EXPECT_EQ(glide, (std::vector<int16_t>{6250, 2500, 7500, 5000, 8750, 7500, 10000, 10000}));
    one->Over = true;    // fades away
    EXPECT_EQ(Heard(mixer, 2), (std::vector<int16_t>{5000, 5000, 0, 0}));
    EXPECT_EQ(Heard(mixer, 1), (std::vector<int16_t>{0, 0}));

    const auto loud = Flat(std::vector<int16_t>(4, 30000));
    mixer.Add(std::make_shared<Voice>(loud));
    mixer.Add(std::make_shared<Voice>(loud));
    // 30000 + 30000 is beyond 16 bits and has to stop at 32767; wrapped around, it would turn
    // negative.
    EXPECT_EQ(Heard(mixer, 1), (std::vector<int16_t>{32767, 32767})) << "too loud, but no crackling";
}

TEST_F(AudioTest, ALoopGoesRoundUntilItIsToldNotTo)
{
    Mixer mixer;
    const auto voice = std::make_shared<Voice>(Flat({1, 2, 3}));
    voice->Loop = true;
    mixer.Add(voice);
    EXPECT_EQ(Heard(mixer, 5), (std::vector<int16_t>{1, 1, 2, 2, 3, 3, 1, 1, 2, 2}));
    voice->Loop = false;
    // The first call stopped after the 2 of the second round, so the 3 is still played before the
    // voice ends.
    EXPECT_EQ(Heard(mixer, 3), (std::vector<int16_t>{3, 3, 0, 0, 0, 0}));
    EXPECT_TRUE(voice->Over);
}

TEST_F(AudioTest, LongClipsAreReadWhileTheyPlay)
{
    Put("ZelkAudio/Music/long.ogg", TestData::Tone{.Format = "ogg", .Seconds = 11}.Bytes());
    const auto clip = Load("ZelkAudio/Music/long");
    ASSERT_TRUE(clip && clip->Streamed());
    EXPECT_NEAR(clip->Length, 11, 0.01);

    Mixer mixer;
    const auto voice = std::make_shared<Voice>(clip);
    voice->Loop = true;
    mixer.Add(voice);
    size_t sounding = 0;
    // Counts blocks of a hundredth of a second that sound, and goes on until `seconds` more of
    // them were heard or the voice is over. Silent blocks don't count, so a slow disk makes the
    // test longer but doesn't change the sum.
    const auto listen = [&](double seconds) {
        for (size_t wanted = sounding + size_t(seconds * 100); sounding < wanted && !voice->Over;) {
            const bool sounds = Loudness(Heard(mixer, AudioClip::Frequency / 100)) > 0.3;
            sounding += sounds;
            if (!sounds)    // it isn't read yet: silence, and nothing is lost
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    };
    // 15 seconds lie within the second round of 11, so the loop has gone round once when it is
    // switched off.
    listen(15);
    EXPECT_FALSE(voice->Over);
    voice->Loop = false;
    listen(100);
    EXPECT_NEAR(double(sounding) / 100, 22, 0.1) << "the second round ends with the file";

    Put("ZelkAudio/Music/gone.ogg", TestData::Tone{.Format = "ogg", .Seconds = 11}.Bytes());
    const auto gone = std::make_shared<Voice>(Load("ZelkAudio/Music/gone"));
    // Removed after loading but before the mixer gets the voice: a streamed clip still needs its
    // file then, and the voice must end with one message rather than wait for good.
    Remove("ZelkAudio/Music/gone.ogg");
    mixer.Add(gone);
    TestData::Until([&] { return Heard(mixer, 100), bool(gone->Over); });
    ASSERT_EQ(Log.size(), 1);
    EXPECT_TRUE(Base::Contains(Log[0], "gone.ogg is missing")) << Log[0];
}

TEST_F(AudioTest, WithoutSpeakersSoundsEndWithTheGamesTime)
{
    const auto source = Node::Create("Source")->Add<AudioSource>();
    source->Play();
    EXPECT_FALSE(source->Playing()) << "no clip";
    World::Frame(0.1f);
    source->Clip = Flat(std::vector<int16_t>(AudioClip::Frequency));
    source->Play();
    World::Frame(0.9f);
    EXPECT_TRUE(source->Playing());
    // Starts again from the beginning. Without that, the next frame would reach 1.8 seconds of a
    // clip of 1 second; with it, the sound ends at 0.9 + 0.2.
    source->Play();    // anew
    World::Frame(0.9f);
    EXPECT_TRUE(source->Playing());
    World::Frame(0.2f);
    EXPECT_FALSE(source->Playing());

    source->Loop = true;
    source->Play();
    World::Frame(5);
    EXPECT_TRUE(source->Playing());
    // Stops the sound at once, even a loop, without waiting for a frame.
    source->MyNode().SetActive(false);
    EXPECT_FALSE(source->Playing());
}

/// The library asks for its drivers once in a process.
class SpeakersDeathTest : public AudioTest {};

TEST_F(SpeakersDeathTest, SoundsEndWhateverTheMachineHas)
{
    // This style runs the test program anew for the child, so the library there hasn't asked for
    // its drivers yet, and the variable set below doesn't reach the other tests.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    for (const char* drivers : {"null", "none"}) {
        const auto play = [&] {
            // Has to be set before Open, which is when the drivers matter.
            setenv("ALSOFT_DRIVERS", drivers, 1);
            Speakers::Open();
            const auto source = Node::Create("Source")->Add<AudioSource>();
            source->Clip = Flat(std::vector<int16_t>(AudioClip::Frequency / 10));
            const auto start = std::chrono::steady_clock::now();
            source->Play();
            while (source->Playing() && std::chrono::steady_clock::now() - start < std::chrono::seconds(20))
                World::Frame(0.001f);
            const std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
            Speakers::Close();
            // The exit code carries the result out of the child. A sound of 0.1 seconds that is
            // over within 0.04 fails, as does one still playing after the 20 seconds that bound
            // the loop.
            std::exit(!source->Playing() && took.count() > 0.04 ? 0 : 1);
        };
        EXPECT_EXIT(play(), testing::ExitedWithCode(0), "") << drivers;
    }
}
