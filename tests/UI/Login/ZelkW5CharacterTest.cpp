/*
 * Covers what plays on the character screen: ZelkW5Media finds the files, ZelkW5Character runs a
 * figure's clips in turn, and ZelkW5Overlay plays an intro and then a loop. Each test writes its
 * own small files under ui-medya, asks for a clip and then steps the world until the expected
 * state is reached. Frames advance by a fixed step, while short sleeps give the decoder real time
 * to work. Found and missing backgrounds are remembered, so files written later need a Reset to be
 * seen.
 */
#include "UI/Login/ZelkW5Character.h"
#include "Base/Program.h"
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/Material.h"
#include "Engine/Ui/Canvas.h"
#include "Engine/Ui/Group.h"
#include "Engine/Ui/RawImage.h"
#include "Engine/Video/VideoPlayer.h"
#include "TestData/AssetFolder.h"
#include "TestData/MediaFile.h"
#include "UI/Login/ZelkW5Media.h"
#include "UI/Login/ZelkW5Overlay.h"
#include "UI/Login/ZelkW5PackedVideo.h"
#include "UI/W5Kit/ZelkW5Time.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace Zelk;
using namespace Zelk::UI;
using Engine::Ui::RawImage;

namespace {

/// Media of a test's own, and a picture to play them in. Videos keep step with the frames.
class LoginMediaTest : public testing::Test, protected TestData::AssetFolder {
protected:
    LoginMediaTest()
    {
        ZelkW5Time::Capture = true;
        ZelkW5Character::StageScale = ZelkW5Character::PxPerMetre;
        // A folder named in the environment would be taken in place of the test's own, and Reset
        // drops what an earlier test had found.
        unsetenv("ZELK_UI_MEDIA");
        ZelkW5Media::Reset();
    }
    ~LoginMediaTest() override
    {
        // These settings are static, so each goes back to its usual value for whatever test runs
        // next.
        ZelkW5Time::Capture = false;
        ZelkW5Character::StageScale = ZelkW5Character::PxPerMetre;
        ZelkW5Media::Reset();
        Base::Program::SetArguments({});
    }

    // The pictures are plain white, because the tests tell clips apart by name and size. A name
    // that doesn't end in mp4 becomes a WebM.
    void PutClip(const std::string& name, int width = 64, int height = 32, int pictures = 6) const
    {
        const TestData::Film film{.Format = name.ends_with("mp4") ? "mp4" : "webm", .Pictures = pictures, .Paint = [=](int) {
                                      return Engine::Picture(width, height, {255, 255, 255, 255});
                                  }};
        Put("ui-medya/" + name, film.Bytes());
    }

    // Steps frames until done() holds or they run out, and returns its last answer. It asks before
    // each frame, so a condition already met costs none. The default of 400 frames is about 13
    // seconds of game time but needs far less real time.
    template <typename Done>
    bool Run(Done done, int frames = 400, float step = 1 / 30.0f)
    {
        for (int i = 0; i < frames && !done(); i++) {
            Engine::World::Frame(step);
            std::this_thread::sleep_for(std::chrono::microseconds(200));    // the decoder's turn
        }
        return done();
    }

    const Ref<Canvas> Paper = Canvas::Create("Canvas");
    const Ref<RawImage> Target = Box::Create("Video", &Paper->Box())->Add<RawImage>();
};

class ZelkW5CharacterTest : public LoginMediaTest {
protected:
    // Player is declared further down, but members are built before this body runs.
    ZelkW5CharacterTest() { Player->target = Target; }

    // Asks for both, since a clip can be chosen before its video is running.
    bool Plays(std::string_view clip)
    {
        return Run([&] { return Player->Playing() == clip && Player->VideoPlaying(); });
    }

    const Ref<ZelkW5Character> Player = Target->MyNode().Add<ZelkW5Character>();
};

}

TEST_F(LoginMediaTest, TheFolderComesFromTheArgumentTheEnvironmentOrThePackage)
{
    Put("ui-medya/x", "");
    EXPECT_TRUE(ZelkW5Media::Root().ends_with("/ui-medya") && ZelkW5Media::Available());
    // Reset has to follow the new arguments, or Root would still give the folder found before.
    const auto with = [](std::vector<std::string> arguments) {
        Base::Program::SetArguments(std::move(arguments));
        ZelkW5Media::Reset();
        return ZelkW5Media::Root();
    };
    setenv("ZELK_UI_MEDIA", "/from/environment", 1);
    // The argument wins over the environment even if its folder doesn't exist. There is no falling
    // back, and Available tells of the lack.
    EXPECT_EQ(with({"-zelkUiMedia", "/no/such"}), "/no/such");
    EXPECT_FALSE(ZelkW5Media::Available());
    EXPECT_EQ(with({"-zelkUiMedia"}), "/from/environment") << "nothing behind it";
    unsetenv("ZELK_UI_MEDIA");
}

TEST_F(LoginMediaTest, FramingsTellHeightAndOffset)
{
    // The two numbers are read independently: "x 1" loses the height but keeps the offset. An
    // unreadable height becomes -1 and an unreadable offset 0, and a decimal comma isn't accepted.
    // The file is rewritten each round without a Reset, so framings are read afresh.
    const std::tuple<const char*, float, float> cases[] = {
        {"1.8 -0.2\n", 1.8f, -0.2f}, {"2e0", 2, 0}, {"x 1", -1, 1}, {"1,8 y", -1, 0}, {"", -1, 0}};
    for (const auto& [text, metres, offset] : cases) {
        Put("ui-medya/karakter/meslek_9_kadraj.txt", text);
        const ZelkW5Media::Framing framing = ZelkW5Media::Frame(9);
        EXPECT_EQ(framing.Metres, metres) << text;
        EXPECT_EQ(framing.Offset, offset) << text;
    }
    EXPECT_EQ(ZelkW5Media::Frame(8).Metres, -1);
}

TEST_F(LoginMediaTest, BackgroundsAreLookedForOnce)
{
    const std::string file = "ui-medya/arkaplan/secim_3840x2160.jpg", picture = Engine::Picture(8, 4).Jpeg();
    Put("ui-medya/arkaplan/bozuk_3840x2160.jpg", "no picture");
    // A miss is remembered, too. The good file put there afterwards stays unseen until Reset.
    EXPECT_FALSE(ZelkW5Media::Background("secim"));
    EXPECT_FALSE(ZelkW5Media::Background("bozuk"));
    Put(file, picture);
    EXPECT_FALSE(ZelkW5Media::Background("secim"));
    ZelkW5Media::Reset();
    const auto found = ZelkW5Media::Background("secim");
    ASSERT_TRUE(found);
    EXPECT_TRUE(found->Mips());
    EXPECT_EQ(found->Anisotropy, 8);
    Remove(file);
    // The same object comes back though its file is gone, so a hit is kept in memory.
    EXPECT_EQ(ZelkW5Media::Background("secim"), found);
}

TEST_F(ZelkW5CharacterTest, GreetsIdlesAndActsInTurns)
{
    // No clip has been written yet, so there is nobody to show.
    EXPECT_FALSE(Player->Show(9));
    for (const char* clip : {"bekleme", "secildi", "saldiri", "beceri"})
        PutClip(Base::Format("karakter/meslek_9_{0}.mp4", clip));
    const double began = Engine::Time::Now();
    ASSERT_TRUE(Player->Show(9));
    EXPECT_FALSE(Player->Ready());
    // The picture stays invisible until there is something to see, and has faded in fully by the
    // time of the check during the idle clip.
    EXPECT_EQ(Target->MyNode().Find<Group>()->Alpha(), 0);
    EXPECT_TRUE(Plays("secildi"));
    EXPECT_TRUE(Player->Show(9));
    EXPECT_EQ(Player->Playing(), "secildi") << "it doesn't start again";
    EXPECT_TRUE(Plays("bekleme"));
    EXPECT_TRUE(Run([&] { return Target->MyNode().Find<Group>()->Alpha() == 1; }, 10));
    // Nobody calls Act here: the attack follows the idle clip by itself, and the figure then idles
    // again.
    EXPECT_TRUE(Plays("saldiri"));
    EXPECT_GT(Engine::Time::Now() - began, 1.5f);
    EXPECT_TRUE(Plays("bekleme"));
    Player->Act();
    EXPECT_TRUE(Plays("beceri"));
    Player->Restart();
    EXPECT_TRUE(Plays("secildi"));

    // Hiding a parent stops the video. When it is shown again, the figure starts over with its
    // greeting and not where it left off.
    Paper->MyNode().SetActive(false);
    EXPECT_FALSE(Player->VideoPlaying());
    Paper->MyNode().SetActive(true);
    EXPECT_TRUE(Plays("secildi")) << "its screen was hidden";
    Player->Stop();
    EXPECT_FALSE(Player->Ready());
}

TEST_F(ZelkW5CharacterTest, MissingClipsFallBackToTheIdleOne)
{
    PutClip("karakter/meslek_0_bekleme.webm");
    // The still is 3 pixels wide and the video 64, so the width of the texture tells which of them
    // is on show.
    Put("ui-medya/karakter/meslek_0_bekleme.png", Engine::Picture(3, 4).Png());
    ASSERT_TRUE(Player->Show(0));
    EXPECT_TRUE(Player->Ready()) << "the still picture";
    EXPECT_EQ(Target->Texture()->Width(), 3);
    EXPECT_EQ(Target->Box().Width(), 600);
    EXPECT_TRUE(Plays("bekleme"));
    EXPECT_TRUE(Run([&] { return Target->Texture()->Width() == 64; }));
    EXPECT_FALSE(Target->Material());
    // There is no clip for acting, so the figure goes on idling.
    Player->Act();
    EXPECT_TRUE(Plays("bekleme"));
    EXPECT_FALSE(Player->Show(1));
    EXPECT_EQ(Player->Profession(), ZelkW5Character::Nobody);
}

TEST_F(ZelkW5CharacterTest, ThePictureFitsItsClip)
{
    // The framing file asks for 1.8 metres and an offset of -0.2. At 330 pixels per metre, as the
    // first row implies, that is 594 high and 66 to the left, and a 64x32 clip is twice as wide,
    // 1188. The narrow clip keeps the 600x800 frame instead. The 48x32 MP4 counts as 24x32 and
    // fits like the row before.
    struct {
        const char* File;
        int Width, Height;
        Vec2 Size, Position;
    } const cases[] = {{"karakter/meslek_1_bekleme.webm", 64, 32, {1188, 594}, {-66, 64.84f}},    // room around the figure
                       {"karakter/meslek_1_bekleme.webm", 24, 32, {600, 800}, {0, 100}},          // none
                       {"karakter/meslek_1_bekleme.mp4", 48, 32, {600, 800}, {0, 100}}};          // half of it is transparency
    Put("ui-medya/karakter/meslek_1_kadraj.txt", "1.8 -0.2");
    for (const auto& c : cases) {
        // Show leaves a figure that is already on stage alone, so without Stop the new clip
        // wouldn't be loaded.
        Player->Stop();
        PutClip(c.File, c.Width, c.Height);
        ASSERT_TRUE(Player->Show(1));
        ASSERT_TRUE(Plays("bekleme")) << c.Width;
        const Box& box = Target->Box();
        EXPECT_NEAR(box.Width(), c.Size.X, 0.01) << c.Width;
        EXPECT_NEAR(box.Height(), c.Size.Y, 0.01) << c.Width;
        EXPECT_NEAR(box.Position().X, c.Position.X, 0.01) << c.Width;
        EXPECT_NEAR(box.Position().Y, c.Position.Y, 0.01) << c.Width;
    }
    // The WebM of the row before still lies in the folder, so this also shows that the MP4 is
    // preferred.
    EXPECT_EQ(Target->Material(), ZelkW5PackedVideo::Material());
}

TEST_F(ZelkW5CharacterTest, ThePictureBeforeFadesOut)
{
    PutClip("karakter/meslek_1_bekleme.webm");
    PutClip("karakter/meslek_2_bekleme.webm");
    // Looked up anew at each call, because the node doesn't exist before the first change of
    // figure.
    const auto ghost = [&] { return Paper->MyNode().FindChild("KarakterEski"); };
    Player->Show(1);
    EXPECT_TRUE(Run([&] { return Target->MyNode().Find<Group>()->Alpha() == 1; }));
    EXPECT_FALSE(ghost());
    Player->Show(2);
    ASSERT_TRUE(ghost());
    // The next sibling is drawn later, so the old picture lies over the new one while it fades.
    EXPECT_EQ(ghost()->SiblingIndex(), Target->MyNode().SiblingIndex() + 1);
    EXPECT_TRUE(ghost()->Find<RawImage>()->Enabled());
    // The fade has to end within 20 frames, about 0.67 seconds. The node stays and its image is
    // switched off.
    EXPECT_TRUE(Run([&] { return !ghost()->Find<RawImage>()->Enabled(); }, 20));
}

TEST_F(ZelkW5CharacterTest, DamagedVideosAreReportedOnce)
{
    // These bytes are no video, so the expected report has the size 0x0 next to the 500 bytes.
    Put("ui-medya/karakter/meslek_5_bekleme.webm", std::string(500, 'x'));
    const auto reports = [this] {
        return std::count_if(Log.begin(), Log.end(), [](const std::string& line) {
            return line.starts_with("[W5] video çözülemedi: meslek_5_bekleme.webm 0x0 500 B paket False: ");
        });
    };
    Player->Show(5);
    EXPECT_TRUE(Run([&] { return reports() == 1; }));
    Player->Restart();
    // The condition can't be met, so this just lets 50 frames pass in which a second report would
    // appear.
    Run([] { return false; }, 50);
    EXPECT_EQ(reports(), 1);
}

TEST_F(LoginMediaTest, OverlaysBeginAndThenLoop)
{
    const auto overlay = Target->MyNode().Add<ZelkW5Overlay>();
    overlay->target = Target;
    overlay->intro = "giris";
    overlay->loop = "bekleme";
    // Neither clip exists yet. The overlay then counts as unavailable and keeps its image off, so
    // that no empty picture shows.
    overlay->Play();
    EXPECT_FALSE(overlay->Available());
    EXPECT_FALSE(Target->Enabled());

    PutClip("arayuz/giris.webm", 64, 32, 4);
    PutClip("arayuz/bekleme.webm", 32, 32, 4);
    overlay->Play();
    EXPECT_TRUE(overlay->Available());
    EXPECT_FALSE(Target->Enabled()) << "nothing to see yet";
    EXPECT_TRUE(Run([&] { return Target->Enabled(); }));
    // The overlay's texture is 1600 wide although the clip has 64, so its size doesn't follow the
    // video.
    EXPECT_EQ(Target->Texture()->Width(), 1600);
    const auto player = Target->MyNode().Find<Engine::VideoPlayer>();
    // The same player serves both clips: Loop is set once the intro is over and the second clip
    // runs.
    EXPECT_TRUE(Run([&] { return player->Loop && player->Playing(); }));
    EXPECT_TRUE(Base::Contains(player->Address, "bekleme"));
    overlay->Stop();
    EXPECT_FALSE(overlay->Playing() || Target->Enabled());
}
