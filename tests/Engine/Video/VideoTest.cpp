/*
 * Plays short films made on the spot and checks which events the player tells, in which order, and
 * which pixels arrive in its target. The fixture joins the events into one string, so a test opens
 * a film, moves the world on by a number of frames and compares what was heard. Time is given by
 * hand through World::Frame, while opening a file also needs real time to pass. The last two tests
 * render off screen and read the pictures back.
 */
#include "Base/Text.h"
#include "Engine/Core/Node.h"
#include "Engine/Core/Screen.h"
#include "Engine/Core/Time.h"
#include "Engine/Render/CanvasDrawing.h"
#include "Engine/Render/Material.h"
#include "Engine/Render/RenderTexture.h"
#include "Engine/Video/VideoPlayer.h"
#include "TestData/AssetFolder.h"
#include "TestData/MediaFile.h"
#include "TestData/OffScreen.h"
#include "TestData/Until.h"

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

using namespace Zelk;
using namespace Zelk::Engine;

namespace {

constexpr int Width = 64, Height = 32;

Picture Plain(Pixel color) { return {Width, Height, color}; }

// Ready, Ended, Failed and the number of each picture told are appended to Told, so a single
// comparison checks the events and their order. The subscriptions are declared last and are
// therefore destroyed first, before the string and the player that their callbacks use.
class VideoTest : public testing::Test, protected TestData::AssetFolder {
protected:
    VideoTest()
    {
        const auto told = [this](const char* what) { return [this, what](VideoPlayer&) { Told += what; }; };
        _kept.push_back(Player->Ready.Subscribe(told("ready ")));
        _kept.push_back(
            Player->FrameReady.Subscribe([this](VideoPlayer& player) { Told += std::to_string(player.Frame()) + " "; }));
        _kept.push_back(Player->Ended.Subscribe(told("end ")));
        _kept.push_back(Player->Failed.Subscribe([this](VideoPlayer&, const std::string& why) { Told += why; }));
        Player->TellFrames = true;
    }

    void Open(const std::string& name, const TestData::Film& film) { Open(name, film.Bytes()); }
    // Returns once the player is prepared, has told something (a failure, for instance) or 20
    // seconds have gone by. The frames run here have a length of zero: they let the player report
    // without moving the film on. What was told before is dropped, but the "ready " of this film
    // stays for the test to hear.
    void Open(const std::string& name, const std::string& bytes)
    {
        Told.clear();
        Put(name, bytes);
        Player->Address = "file://" + Assets::Roots()[0] + "/" + name;
        Player->Prepare();
        const auto start = std::chrono::steady_clock::now();
        while (!Player->Prepared() && Told.empty() && std::chrono::steady_clock::now() - start < std::chrono::seconds(20)) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            World::Frame(0);
        }
    }

    // The default step is the length of one picture in a film of 30 a second, so one frame brings
    // one picture.
    void Run(int frames, float step = 1 / 30.0f)
    {
        for (int i = 0; i < frames; i++)
            World::Frame(step);
    }
    // Empties the string as it is read, so each check sees only what came since the last.
    std::string Heard() { return std::exchange(Told, {}); }

    Ref<VideoPlayer> Player = Node::Create("Player")->Add<VideoPlayer>();
    std::string Told;

private:
    std::vector<Base::Subscription> _kept;
};

const TestData::Film Short{.Pictures = 4, .Paint = [](int) { return Plain({}); }};

}

TEST_F(VideoTest, PlaysEveryPictureInItsTime)
{
    Player->SkipLate = false;    // also the test: it never waits for the wall clock
    Open("film.webm", Short);
    EXPECT_EQ(Heard(), "ready ");
    EXPECT_EQ(Player->Width(), Width);
    EXPECT_EQ(Player->Height(), Height);
    EXPECT_EQ(Player->FrameCount(), 4);
    EXPECT_NEAR(Player->FrameRate(), 30, 0.1);
    // No picture has been shown yet, hence -1 and not 0.
    EXPECT_EQ(Player->Frame(), -1);
    Run(3);
    EXPECT_EQ(Heard(), "") << "prepared, not playing";

    Player->Play();
    Run(3);
    EXPECT_EQ(Heard(), "0 1 2 ");
    // Four half steps last as long as two pictures: 3 appears after the first two, and the end
    // comes when it has had its full time.
    Run(4, 1 / 60.0f);
    EXPECT_EQ(Heard(), "3 end ") << "each is shown as long as it should";
    EXPECT_FALSE(Player->Playing());

    Player->Loop = true;
    Player->Play();
    // The fifth frame tells both "end" and the 0 of the next round, so six frames reach picture 1
    // again.
    Run(6);
    EXPECT_EQ(Heard(), "0 1 2 3 end 0 1 ");
    Player->Loop = false;
    // A step of one second is far longer than the film, yet 2 and 3 are still told one by one
    // because SkipLate is off.
    Run(9, 1);
    EXPECT_EQ(Heard(), "2 3 end ") << "late ones are not passed over";
    Player->Stop();
    EXPECT_FALSE(Player->Prepared());
}

TEST_F(VideoTest, LatePicturesArePassedOver)
{
    // At 10 pictures a second each lasts 0.1 s. The first frame shows 0, then a step of 0.25 s
    // lands within picture 2, which runs from 0.2 to 0.3, so 1 is left out.
    const std::string film = TestData::Film{.Pictures = 4, .Rate = 10, .Paint = [](int) { return Plain({}); }}.Bytes();
    std::string heard;
    // How far decoding has come depends on the wall clock. The wait therefore doubles from 50 up
    // to 3200 ms, and the film is opened anew for each try. If none succeeds, the check after the
    // loop fails with what was heard last.
    for (int patience = 50; heard != "ready 0 2 " && patience < 5000; patience *= 2) {    // until all are decoded
        Open("film.webm", film);
        std::this_thread::sleep_for(std::chrono::milliseconds(patience));
        Player->Play();
        Run(1);
        Run(1, 0.25f);
        heard = Heard();
    }
    EXPECT_EQ(heard, "ready 0 2 ");
}

TEST_F(VideoTest, FollowsTheChosenClock)
{
    Player->SkipLate = false;
    Open("film.webm", Short);
    // Game time stands still at scale 0, so five frames bring nothing beyond the first picture.
    // With the other clock the next frame goes on to 1.
    Time::SetScale(0);
    Player->FollowGameTime = true;
    Player->Play();
    Run(5);
    EXPECT_EQ(Heard(), "ready 0 ");
    Player->FollowGameTime = false;
    Run(1);
    EXPECT_EQ(Heard(), "1 ");
}

TEST_F(VideoTest, DamagedFilesAreNamedAndTheFrameGoesOn)
{
    // In turn an empty file, one that is no film, the first 300 bytes of a proper one, and sound
    // without pictures.
    for (const std::string& bytes :
         {std::string(), std::string(9000, 'x'), Short.Bytes().substr(0, 300), TestData::Tone{}.Bytes()}) {
        Open("bad.webm", bytes);
        EXPECT_TRUE(Base::Contains(Heard(), "bad.webm: "));
        Player->Play();    // tries again
        Player->Stop();
    }
    // Open cannot be used here because it would write the file. The failure comes later than the
    // call to Play, so the test waits for it.
    Player->Address = "file:///no/such/film.mp4";
    Player->Play();
    TestData::Until([&] { return !Told.empty(); });
    EXPECT_EQ(Heard(), "/no/such/film.mp4 is missing");
    EXPECT_FALSE(Player->Playing());
}

TEST_F(VideoTest, PicturesReachTheTarget)
{
    const TestData::OffScreen device;
    const auto blueBelow = [](int) {    // red with blue in the lower quarter, half clear on the right
        Picture picture = Plain({200, 40, 30, 255});
        for (int y = 0; y < Height; y++)
            for (int x = 0; x < Width; x++) {
                if (y < Height / 4)
                    picture.At(x, y) = {20, 30, 220, 255};
                picture.At(x, y).A = x < Width / 2 ? 255 : 0;
            }
        return picture;
    };
    // Compression changes colours a little, so each channel may be off by less than 12.
    const auto near = [](const Pixel& a, const Pixel& b) {
        return std::abs(a.R - b.R) < 12 && std::abs(a.G - b.G) < 12 && std::abs(a.B - b.B) < 12 && std::abs(a.A - b.A) < 12;
    };
    const auto expect = [&](const Picture& seen, int x, int y, Pixel pixel, const char* what) {
        const Pixel& p = seen.At(x, y);
        EXPECT_TRUE(near(p, pixel)) << what << ": " << int(p.R) << " " << int(p.G) << " " << int(p.B) << " " << int(p.A);
    };
    Player->Target = std::make_shared<RenderTexture>(Width, Height);
    const auto take = [&] {
        Player->Play();
        Run(2);
        return Player->Target->Read();
    };

    Open("clear.webm", TestData::Film{.Alpha = true, .Paint = blueBelow});
    const Picture clear = take();
    expect(clear, 16, 20, {200, 40, 30, 255}, "picture");
    expect(clear, 16, 3, {20, 30, 220, 255}, "its lower part");
    // The film is red here too, under an alpha of 0. The target must hold the same empty pixel as
    // where no picture lies.
    expect(clear, 50, 20, {}, "its clear part");

    // The target is now 64 by 64 and the picture 64 by 32, which leaves 16 empty rows above and
    // below. Row 40 lies in the picture and row 5 beneath it. Stretched, row 5 comes from row 2 of
    // the film, within the blue quarter.
    Player->Target->Resize(Width, Height * 2);
    Open("opaque.mp4", TestData::Film{.Format = "mp4", .Paint = blueBelow});
    const Picture fitted = take();
    expect(fitted, 50, 40, {200, 40, 30, 255}, "no alpha: opaque");
    expect(fitted, 50, 5, {}, "below a picture that keeps its shape");
    Player->Stretch = true;
    Open("opaque.mp4", TestData::Film{.Format = "mp4", .Paint = blueBelow});
    expect(take(), 50, 5, {20, 30, 220, 255}, "stretched");
}

TEST_F(VideoTest, PackedAlphaIsPutTogetherInTheCanvas)
{
    const TestData::OffScreen device;
    Screen::PutSize(Width / 2, Height);
    Player->Target = std::make_shared<RenderTexture>(Width, Height);
    // The left half holds the colour and the right half its alpha as grey: white below, black
    // above. The window is as wide as one half, since the two become one picture.
    Open("packed.mp4", TestData::Film{.Format = "mp4", .Paint = [](int) {    // opaque below, clear above
                                          Picture picture = Plain({200, 40, 30, 255});
                                          for (int y = 0; y < Height; y++)
                                              for (int x = Width / 2; x < Width; x++)
                                                  picture.At(x, y) =
                                                      y < Height / 2 ? Pixel{255, 255, 255, 255} : Pixel{0, 0, 0, 255};
                                          return picture;
                                      }});
    Player->Play();
    CanvasDrawing canvas;
    constexpr float W = Width / 2, H = Height;
    canvas.SetQuads({{{0, 0}, {0, 0}, {}}, {{0, H}, {0, 1}, {}}, {{W, H}, {1, 1}, {}}, {{W, 0}, {1, 0}, {}}});
    for (CanvasVertex& corner : canvas.Edit(0, 1))
        corner.Look = {{}, {}};
    canvas.Ranges = {
        {.Count = 1, .Material = std::make_shared<Material>(Shader::Find("Zelk/PaketAlfaVideo")), .Texture = Player->Target}};
    canvas.Shown = true;
    Run(2);
    const Picture seen = Graphics::WindowPicture()->Read();
    // Looks near both edges: were the halves merely drawn side by side, the right edge would show
    // the white of the mask.
    for (const int x : {2, int(W) - 2}) {
        EXPECT_NEAR(seen.At(x, 4).R, 200, 12);
        EXPECT_NEAR(seen.At(x, 4).G, 40, 12);
        EXPECT_NEAR(seen.At(x, Height - 4).R, 0, 3);
    }
}
