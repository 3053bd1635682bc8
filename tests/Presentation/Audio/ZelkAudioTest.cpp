/*
 * Plays tones and music from a temporary asset folder and reads back which sources are going, how
 * loud and how far to the side. The fixture writes the common tables and boots the audio; a test
 * that needs scene music or zones adds that table before its first frame or lookup. Time moves
 * when Wait runs frames of the engine, so the moments in the tests are sums of their waits.
 */
#include "Presentation/Audio/ZelkAudio.h"

#include "Engine/Audio/AudioSource.h"
#include "Engine/Core/World.h"
#include "Engine/Render/Camera.h"
#include "Game/Settings/ZelkSettings.h"
#include "Presentation/Audio/ZelkSoundLib.h"
#include "Presentation/Fx/ZelkFxEffect.h"
#include "TestData/AssetFolder.h"
#include "TestData/MediaFile.h"

#include <gtest/gtest.h>

namespace Zelk::Audio {

using namespace Engine;
namespace ZelkSettings = Settings::ZelkSettings;

namespace {

struct Sounds : testing::Test, TestData::AssetFolder {
    Base::Files::TemporaryFolder Player;
    Ref<ZelkAudio> Audio;

    Sounds()
    {
        // The settings and the sound library are static and outlive a test. Both are set up before
        // Boot and put back in the destructor, or one test's volume and tables would reach the
        // next.
        ZelkSettings::SetFilePath((Player.At() / "GameOption.cfg").string());
        ZelkSoundLib::ResetForTests();
        Put("ZelkAudio/Sfx/tone.wav", TestData::Tone{.Format = "wav", .Seconds = 1}.Bytes());
        Put("ZelkAudio/Music/tune.wav", TestData::Tone{.Format = "wav", .Seconds = 12}.Bytes());
        // The first row has no number for its box and must not spoil the second. Box 1 takes two
        // plays at once, and effect 7 leads to it.
        Put("Zelk/ses_kutulari.txt", "x\t1\tBroken\ttone.wav\n1\t2\tTone\ttone.wav\n");
        Put("Zelk/efekt_ses.txt", "7\t1\t0\t1\n");
        Put("Zelk/muzik.txt", "1\ttune.wav\n2\ttune.wav\n");
        ZelkAudio::Boot();
        Audio = ZelkAudio::Instance;
    }
    ~Sounds() override
    {
        ZelkSettings::SetFilePath({});
        ZelkSoundLib::ResetForTests();
    }
    static void Wait(float seconds)
    {
        // The small margin keeps rounding from adding a frame: 0.1 seconds are two frames. Zero or
        // less runs none.
        for (float t = 0; t < seconds - 0.001f; t += 0.05f)
            Engine::World::Frame(0.05f);
    }
    std::vector<Ref<AudioSource>> Heard() const
    {
        // Sources that have ended may still hang on the node, so they are dropped here.
        auto sources = Audio->MyNode().All<AudioSource>();
        std::erase_if(sources, [](const Ref<AudioSource>& source) { return !source->Playing(); });
        return sources;
    }
};

}

TEST_F(Sounds, AFullBoxRefusesUnlessForcedAndMuteSilencesAll)
{
    // The order counts: two plays fill the box, the third is refused and the fourth is forced. Two
    // sources are left after it, so the forced one takes a place instead of adding a third.
    EXPECT_TRUE(Audio->PlayUi(1) && Audio->PlayUi(1) && !Audio->PlayUi(1) && Audio->PlayUi(1, true));
    ASSERT_EQ(Heard().size(), 2u);
    EXPECT_NEAR(Heard()[0]->Volume, 0.178f, 0.001f);
    // The tone lasts 1 second, so the box is free again.
    Wait(1.1f);
    EXPECT_TRUE(Audio->PlayUi(1));
    ZelkSettings::SetMute(true);
    EXPECT_TRUE(!Audio->PlayUi(1) && Heard().empty());
}

TEST_F(Sounds, DistanceAndSideComeFromTheCamera)
{
    Node::Create("Camera")->Add<Camera>()->MainCamera = true;
    ZelkSettings::SetEffectVolume(100);
    // What is 160 away is not begun. The pan is the sideways distance over 160, so 80 to the right
    // gives 0.5.
    EXPECT_FALSE(Audio->PlayInScene({-160, 0, 0}, 1, false, false));
    ASSERT_TRUE(Audio->PlayInScene({0, 0, 40}, 1, false, false) && Audio->PlayInScene({80, 0, 0}, 1, false, false));
    EXPECT_NEAR(Heard()[0]->Volume, 0.237f, 0.001f);
    EXPECT_NEAR(Heard()[1]->Pan, 0.5f, 0.001f);
}

TEST_F(Sounds, ALoopEndsWithItsOwnRunOfItsOwnEffect)
{
    const auto start = [&] {
        const auto fx = Node::Create("Effect")->Add<Fx::ZelkFxEffect>();
        fx->duration = 0.3f;
        fx->autoRestart = true;
        fx->Play();
        Audio->OnEffect(7, fx, false);
        return fx;
    };
    // In 2 seconds both effects restart by themselves several times and keep their loops. A Play
    // from outside begins another run, and the loop that belonged to the old one ends.
    const auto first = start();
    start();
    Wait(2);
    EXPECT_EQ(Heard().size(), 2u);
    first->Play();    // as the pool does for the next who asks
    Wait(0.1f);
    EXPECT_EQ(Heard().size(), 1u);
}

TEST_F(Sounds, ALoopComesBackWithTheSound)
{
    ZelkSettings::SetMute(true);
    const auto fx = Node::Create("Effect")->Add<Fx::ZelkFxEffect>();
    fx->autoRestart = true;
    fx->Play();
    // Reported while muted, so nothing sounds yet; the loop must still be remembered for when the
    // sound returns.
    Audio->OnEffect(7, fx, false);
    for (const bool isMuted : {true, false, true, false}) {
        ZelkSettings::SetMute(isMuted);
        Wait(0.1f);
        EXPECT_EQ(Heard().size(), isMuted ? 0u : 1u);
    }
}

TEST_F(Sounds, ALoopIsHeardFromWhereItsEffectIsNow)
{
    const auto camera = Node::Create("Camera")->Add<Camera>();
    camera->MainCamera = true;
    ZelkSettings::SetEffectVolume(100);
    const auto fx = Node::Create("Effect")->Add<Fx::ZelkFxEffect>();
    fx->autoRestart = true;
    // Too far to be heard at first, but the loop is kept and begins once the effect has come near.
    fx->MyNode().SetWorldPosition({500, 0, 0});
    fx->Play();
    Audio->OnEffect(7, fx, false);
    Wait(0.1f);
    EXPECT_TRUE(Heard().empty());

    fx->MyNode().SetWorldPosition({80, 0, 0});
    Wait(0.1f);
    ASSERT_EQ(Heard().size(), 1u);
    EXPECT_NEAR(Heard()[0]->Pan, 0.5f, 0.001f);
    const float near = Heard()[0]->Volume;
    fx->MyNode().SetWorldPosition({-120, 0, 0});
    Wait(0.1f);
    EXPECT_LT(Heard()[0]->Volume, near);
    EXPECT_NEAR(Heard()[0]->Pan, -0.75f, 0.001f);

    // A loop that is going already keeps its source at volume 0 out here, so there is still a
    // first entry to read. With a view camera set, place no longer matters and the volume is full.
    fx->MyNode().SetWorldPosition({-500, 0, 0});
    Wait(0.1f);
    EXPECT_EQ(Heard()[0]->Volume, 0);
    fx->viewCamera = camera;    // as effects of the interface have it
    Wait(0.1f);
    EXPECT_EQ(Heard()[0]->Volume, 1);
}

TEST_F(Sounds, CountedMusicFadesPausesAndEnds)
{
    Put("Zelk/sahne_muzik.txt", "logo\t1,2,4\n");
    // Track 1 is 12 seconds long and plays twice with a pause of 4: from 0 to 12 and from 16 to
    // 28. The gain climbs from 0.2 to 0.7 in the first 5 seconds and falls back in the last 5, so
    // 2.5 and 9.5 both lie halfway, at 0.45.
    const struct {
        float at;
        int32_t track;
        float gain;
    } moments[] = {{0.05f, 1, 0.2f}, {2.5f, 1, 0.45f}, {6, 1, 0.7f}, {9.5f, 1, 0.45f}, {15, -1, 0}, {22, 1, 0.7f}, {40, -1, 0}};
    float now = 0;
    for (const auto& moment : moments) {
        // The exchange hands back the former moment, so just the difference is waited for: 6 - 2.5
        // = 3.5 seconds.
        Wait(moment.at - std::exchange(now, moment.at));
        ASSERT_EQ(Audio->PlayingMusicId(), moment.track) << now;
        if (moment.track >= 0)
            EXPECT_NEAR(Audio->MusicGain(), moment.gain, 0.02f) << now;
    }
    EXPECT_EQ(Audio->MusicStarts, 2);
}

TEST_F(Sounds, MusicBelowTheFloorOfFadesStopsWhereTheFadeWouldBegin)
{
    Put("Zelk/sahne_muzik.txt", "LOGO\t1,1,600\n");
    // A gain of 0.15 lies below the 0.2 where fades begin and end, so it stays flat. The fade out
    // would begin at 12 - 5 = 7, and there the music stops: it plays at 6.5 and is gone at 7.5.
    ZelkSettings::SetMusicVolume(15);
    Wait(6.5f);
    EXPECT_EQ(Audio->PlayingMusicId(), 1);
    EXPECT_FLOAT_EQ(Audio->MusicGain(), 0.15f);
    Wait(1);
    EXPECT_EQ(Audio->PlayingMusicId(), -1);
}

TEST_F(Sounds, ACountedPlayGivesWayToALoopAlone)
{
    Put("Zelk/sahne_muzik.txt", "LOGO\t1,1,600\n");
    Wait(1);
    // The second number counts the plays, and 0 is a loop. Three plays may not push out the track
    // that is going; the loop may.
    Audio->SetPlayMusicInGame(2, 3, 0, false);
    EXPECT_EQ(Audio->PlayingMusicId(), 1);
    Audio->SetPlayMusicInGame(2, 0, 0, false);
    EXPECT_EQ(Audio->PlayingMusicId(), 2);
}

TEST_F(Sounds, APauseLastsThoughTheMusicIsChosenAnew)
{
    Put("Zelk/sahne_muzik.txt", "LOGO\t1,2,4\n");
    Wait(13);    // its play has ended at 12
    // Mute goes on and off between 13 and 15, inside the pause from 12 to 16. Choosing the music
    // again must not cut the pause short; at 17 the second play is going.
    for (const bool isMuted : {true, false}) {
        ZelkSettings::SetMute(isMuted);
        Wait(1);
        EXPECT_EQ(Audio->PlayingMusicId(), -1);
    }
    Wait(2);
    EXPECT_EQ(Audio->PlayingMusicId(), 1);
}

TEST_F(Sounds, MusicThatIsMissingIsAskedForOnce)
{
    Put("Zelk/sahne_muzik.txt", "LOGO\t9,0,0\n");
    // Twenty frames want track 9, which the table lacks, yet the log gets one line.
    Wait(1);
    EXPECT_EQ(Audio->Log.size(), 1u);
}

TEST_F(Sounds, TheLastZoneAroundACellHasIt)
{
    Put("Zelk/bolge_muzik.txt", "Town\t1\t0\t9\t9\t0\t11\nTown\t2\t5\t6\t6\t5\t12\n");
    int32_t music;
    // Cells are 4 wide and rounded down: -0.5 falls in cell -1, outside, where cutting off the
    // fraction would give 0. 39.9 is still in cell 9, and 21 is in cell 5, which both zones hold,
    // so the later row wins. Case in the name doesn't matter.
    EXPECT_EQ(ZelkSoundLib::ZoneAt("town", {-0.5f, 4}, music), -1);
    EXPECT_EQ(ZelkSoundLib::ZoneAt("town", {39.9f, 4}, music), 1);
    EXPECT_EQ(ZelkSoundLib::ZoneAt("town", {21, 21}, music), 2);
    EXPECT_EQ(music, 12);
}

}
